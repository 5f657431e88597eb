#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "client/config/ConfigGetters.h"
#include "client/net/records/Activities.h"
#include "engine/core/World.h"

namespace Orvex {

/// The treasures that the player finds on the maps and hands in. A logout clears nothing: the next role's messages take
/// its place.
class TreasureMgr final : public engine::WorldModule {
public:
    static TreasureMgr& Instance() { return engine::World::Current().Module<TreasureMgr>(); }

    explicit TreasureMgr(engine::World&);
    TreasureMgr(const TreasureMgr&) = delete;

    std::map<int32_t, std::shared_ptr<MsgData_sZhenBaoGeList>> list;  // what was handed in, by treasure
    int64_t Power = 0;

    /// The treasure's row; none without one.
    ConfigRow GetTitleTable(int32_t id) { return m_GetZhenBaoCfg(id); }
    /// None for a treasure that the server hasn't told of.
    std::shared_ptr<MsgData_sZhenBaoGeList> GetCurMsg(int32_t id) const;
    /// The map's treasures; none without such a map.
    std::optional<std::vector<int32_t>> GetCurMapInfo(int32_t zhenbaoMapId);
    /// The player is up to the map and carries one of its treasures that can still be handed in.
    bool IsHaveSubmitItem(int32_t mapId);

    /// Hands all of the map's treasures in.
    void Send_CS_ZhenBaoGeSubmit(int32_t mapId);
    static void Send_CS_ZhenBaoGeSpeItem(int32_t id, int32_t itemId);

    static void Describe(engine::TypeBuilder<TreasureMgr>& type);

private:
    void OnZhenBaoGe(const std::shared_ptr<MsgData_sZhenBaoGe>& message);
    bool CanSubmit(int32_t treasure);

    std::optional<std::map<int, ConfigRow>> CacheExtConfig;  // by map
    std::map<int32_t, std::vector<int32_t>> mapIdsList;      // its treasures
    engine::lua::LuaFunction<GetLuaTable> m_GetZhenBaoCfg{"ConfigData.TreasureConfig.GetZhenBaoCfg"};
};

}  // namespace Orvex
