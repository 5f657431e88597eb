#pragma once

#include <memory>

#include "client/net/records/Activities.h"
#include "engine/core/World.h"

namespace Orvex {

/// The role's bounty quests.
class TongJiMgr final : public engine::WorldModule {
public:
    static TongJiMgr& Instance() { return engine::World::Current().Module<TongJiMgr>(); }

    explicit TongJiMgr(engine::World&) {}
    TongJiMgr(const TongJiMgr&) = delete;

    std::shared_ptr<MsgData_sTongJiInfo> info;  // none before the server has sent it
};

}  // namespace Orvex
