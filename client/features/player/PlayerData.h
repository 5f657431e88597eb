#pragma once

#include <cstdint>
#include <vector>

#include "client/actors/entity/BaseAttr.h"
#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "client/net/NetClientThread.h"
#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sClientAttr;

/// The logged-in role.
class PlayerData final : public engine::WorldModule {
public:
    static PlayerData& Instance() { return engine::World::Current().Module<PlayerData>(); }

    explicit PlayerData(engine::World&);
    PlayerData(const PlayerData&) = delete;

    int64_t RoleID = 0;  // its server id
    BaseAttr& Attr() { return mBasicAttr; }

    // Models of what the role wears: PlayerLooks.cpp.

    int GetDressModelID();
    int GetWeaponModelID();
    int GetWingModelID();
    int GetWeddingID() const { return mBasicAttr.WeddingId; }
    /// The server tells of another look; `type` is its number for what has changed.
    void OnShowChanged(int type, int value);

    int ReviceHideLessTime = 0;  // seconds left of the revive prompt

    /// Takes the server's changes over.
    void OnUpdateAttr(const std::vector<MsgData_sClientAttr>& changes);

    /// The server has loaded all of the role; until it leaves the game.
    bool DataIsInited() const { return m_DataIsInited; }
    void SetDataInited() { m_DataIsInited = true; }

    /// Once, when the scripts have started.
    void RegisterNetMsg();

    static void Describe(engine::TypeBuilder<PlayerData>& type);

private:
    void OnMeInfo(const MsgDataPtr& message);
    void OnCleanup(GameEvent, EventParameter*) { m_DataIsInited = false; }

    BaseAttr mBasicAttr;
    bool m_DataIsInited = false;
};

}  // namespace Orvex
