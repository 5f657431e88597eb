#pragma once

#include <cstdint>
#include <memory>

#include "client/net/records/Scene.h"

namespace Orvex {

/// What another player looked like when it came into view.
struct ActorMsgData {
    std::shared_ptr<MsgData_sSceneObjectEnterHuman> EnterData;
    /// 0 without data.
    int64_t Guid() const { return EnterData ? EnterData->Guid : 0; }
};

/// An object that the server has announced, kept until it leaves.
struct SceneObj {
    uint8_t ObjType = 0;  // as the server numbers the kinds
    int64_t ObjGuid = 0;
    std::shared_ptr<MsgData> ObjData;          // the message that announced it
    std::shared_ptr<ActorMsgData> PlayerData;  // of players alone
};

}  // namespace Orvex
