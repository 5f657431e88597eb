#include "client/features/player/RideData.h"

#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/net/game/Request.h"
#include "client/net/records/Appearance.h"
#include "client/world/MapMgr.h"

namespace Orvex {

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
