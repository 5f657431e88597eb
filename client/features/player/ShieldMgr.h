#pragma once

#include <cstdint>
#include <memory>

#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sPiFengChangeModel;
struct MsgData_sPiFengInfo;

/// The role's cape.
class ShieldMgr final : public engine::WorldModule {
public:
    static ShieldMgr& Instance() { return engine::World::Current().Module<ShieldMgr>(); }

    explicit ShieldMgr(engine::World&);
    ShieldMgr(const ShieldMgr&) = delete;

    std::shared_ptr<MsgData_sPiFengInfo> info;  // none before the server has sent it
    int32_t curId = 0;
    int64_t Power = 0;

    /// 0 without such a row.
    static int GetShieldModelId(int id);
    static void Send_CS_PiFengLevelUp(int autoBuy, int upType);
    static void Send_CS_PiFengChangeModel(int level);
    /// The role leaves.
    void ReSet();

    static void Describe(engine::TypeBuilder<ShieldMgr>& type);

private:
    void OnInfo(const std::shared_ptr<MsgData_sPiFengInfo>& cape);
    void OnChangeModel(const MsgData_sPiFengChangeModel& change);
};

}  // namespace Orvex
