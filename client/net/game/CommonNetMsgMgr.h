#pragma once

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "engine/core/World.h"

namespace Orvex {

/// Brings the equipment slots up to date when the server has levelled one up.
class CommonNetMsgMgr final : public engine::WorldModule {
public:
    static CommonNetMsgMgr& Instance() { return engine::World::Current().Module<CommonNetMsgMgr>(); }

    explicit CommonNetMsgMgr(engine::World&) {}
    CommonNetMsgMgr(const CommonNetMsgMgr&) = delete;

    void ResisterMsg();

private:
    void OnEquipPosLevelUp(GameEvent, EventParameter* parameter);
};

}  // namespace Orvex
