#include "client/features/player/RideData.h"

#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Appearance.h"
#include "client/world/MapMgr.h"
#include "client/world/sound/SoundMgr.h"

namespace Orvex {

void RideData::RegisterNetMsg() {
    Hear<&RideData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    Hear<&RideData::OnChangeRideState>(NetMsgDef::S_CHANGE_RIDE_STATE, this);
}

void RideData::OnCleanup() {
    mRideState = RideID = 0;
    IsDataInit = IsRideCall = false;
}

void RideData::OnChangeRideState(const MsgData_sChangeRideState& change) {
    constexpr int mounts = 900009, dismounts = 900010;
    if (change.RideState == mRideState) return;
    mRideState = change.RideState;
    Raise(GE_RIDE_STAGE_CHANGE, EventParameter::Get(mRideState));
    CoreEntry::gAudioMgr()->PlayUISound(mRideState == 1 ? mounts : dismounts, nullptr);
    LogMgr::Log("OnChangeRideState state:{0}", mRideState);
}

bool RideData::CheckMountDistance(int map, engine::Vec3 pos) {
    if (map != 0 && map != MapMgr::Instance().EnterMapId) return true;
    CPlayerObject* player = CoreEntry::gActorMgr()->MainPlayer();
    float least = ConfigDataMgr::Instance().Ride().AutoMountDistance();
    return player && IMoveBase::XZDistanceSqr(player->GetPosition(), pos) >= least * least;
}

void RideData::SendChangeRideStateRequest(int state) {
    if (state != mRideState) Send<MsgData_cChangeRideState>("", state);
}

}  // namespace Orvex
