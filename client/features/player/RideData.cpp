/*
 * Holds the role's mounts as the server reports them and turns each report into an event.
 * OnRideInfo replaces the whole state, while the other message handlers change parts of it. The
 * Send methods do not touch the fields; these follow when the server answers. mRideState, where 1
 * means mounted, also serves as the filter that drops repeated requests and reports, so it has to
 * match the server.
 */
#include "client/features/player/RideData.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/config/BagType.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/RideDataConfig.h"
#include "client/core/LogMgr.h"
#include "client/features/items/BagDataLua.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/game/RoleReport.h"
#include "client/net/records/Appearance.h"
#include "client/ui/preview/MagicKeyDrag.h"
#include "client/world/MapMgr.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

void RideData::RegisterNetMsg() {
    Hear<&RideData::OnRideInfo>(NetMsgDef::S_RIDE_INFO, this);
    Hear<&RideData::OnRideSpecial>(NetMsgDef::S_CHANGE_RIDESPECIAL, this);
    Hear<&RideData::OnChangeRideState>(NetMsgDef::S_CHANGE_RIDE_STATE, this);
    Hear<&RideData::OnRideLevelUp>(NetMsgDef::S_RIDE_LEVEL_UP, this);
    Hear<&RideData::OnChangeRide>(NetMsgDef::S_CHANGE_RIDE, this);
    Hear<&RideData::OnCastSkill>(GE_NOTIFY_CAST_SKILL, this);
    Hear<&RideData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
}

void RideData::OnCleanup() {
    // A state of 1 left over from the former role would make the next role's mounting look like no
    // change.
    Stage = StarProgress = PillNum = PillNumPercent = UpLevelNum = RideID = mRideState = 0;
    Power = 0;
    FeatureRides.clear();
    IsDataInit = IsRideCall = false;
}

void RideData::OnRideInfo(const MsgData_sRideInfo& info) {
    Stage = info.Stage;
    StarProgress = info.StarProgress;
    PillNum = info.PillNum;
    PillNumPercent = info.PillNumPercent;
    RideID = info.RideID;
    mRideState = info.RideState;
    UpLevelNum = info.UpLevelNum;
    // The list is rebuilt, so mounts absent from the message disappear. Records handed out earlier
    // by GetFeatureRideInfo live on with their old contents.
    FeatureRides.clear();
    for (const FeatureRideInfo& ride : info.FeatureRideList)
        FeatureRides[ride.RideID] = std::make_shared<FeatureRideInfo>(ride);
    // On the first message this is raised while IsDataInit is still false.
    TriggerEventRideInfo();
    // For panels that show the first mount before the role has one.
    if (Stage == 0) MagicKeyDrag::AddCache(ConfigDataMgr::Instance().Ride().GetModelID(1));
    IsDataInit = true;
    CPlayerObject* player = MainPlayer();
    // Catches up on mounting when it was called for, the server says the role rides and its object
    // exists.
    if (IsRideCall && mRideState == 1 && player) player->MountRide(RideID);
}

void RideData::OnRideSpecial(const MsgData_sRideSpecial& ride) {
    // For an unknown id the lookup inserts an empty pointer, which the next line must fill before
    // it is used. A known record is changed in place, so whoever holds it sees the new time and
    // level.
    auto& held = FeatureRides[ride.RideID];
    if (!held) held = std::make_shared<FeatureRideInfo>();
    held->RideID = ride.RideID;
    held->Time = ride.Time;
    held->Level = ride.Level;
    TriggerEventRideInfo();
}

void RideData::OnChangeRideState(const MsgData_sChangeRideState& change) {
    constexpr int mounts = 900009, dismounts = 900010;
    // OnChangeRide sets the state too. If it has just brought 1, a following report of 1 ends
    // here, without event or sound.
    if (change.RideState == mRideState) return;
    mRideState = change.RideState;
    TriggerEventRideStageChange(mRideState);
    CoreEntry::gAudioMgr()->PlayUISound(mRideState == 1 ? mounts : dismounts, nullptr);
    LogMgr::Log("OnChangeRideState state:{0}", mRideState);
}

void RideData::OnRideLevelUp(const MsgData_sRideLvlUpInfo& up) {
    LogMgr::Log("OnRideLevelUp result:{0} uptype:{1}", up.Result, up.UpType);
    // Has to be taken before the fields change: stage 3 with progress 20 gives "3#20", which lets
    // listeners compare before and after.
    const std::string old = engine::Format("{0}#{1}", Stage, StarProgress);
    // Result 0 is success. Any other result leaves the fields alone, but the event below still
    // goes out with it.
    if (up.Result == 0) {
        // Must precede the assignment to Stage. Going from stage 3 to 4 also switches to mount 4,
        // as stage numbers serve as mount ids here; a gain in stars alone keeps the mount that was
        // chosen.
        if (up.RideLevel > Stage) RideID = up.RideLevel;
        Stage = up.RideLevel;
        StarProgress = up.StarProgress;
        UpLevelNum = up.UpLevelNum;
        ReportRole(
            "RideSystem", "RideSystem_Level",
            engine::Format(";  rideLevel:{0};  mStarProgress:{1};  mUpLevelNum:{2}", Stage, StarProgress, UpLevelNum));
    }
    TriggerEventLevelUp(up.Result, up.UpType, old);
}

// Mount and state arrive together and go out in one event; the sound and the event of
// OnChangeRideState are not used.
void RideData::OnChangeRide(const MsgData_sChangeRideId& change) {
    RideID = change.ID;
    mRideState = change.State;
    TriggerEventChangeID(RideID, mRideState);
}

void RideData::OnCastSkill(const EventParameter& cast) {
    CPlayerObject* player = MainPlayer();
    // The event also comes for casts of others, so the caster is compared with the role's own
    // object.
    if (mRideState != 1 || !player || cast.goParameter.Get() != &player->Owner()) return;
    SendChangeRideStateRequest(0);
    // The role gets down at once, without waiting for the server. This method leaves mRideState at
    // 1 until the answer comes.
    player->GetDownHorse();
}

// Null for a mount that the role does not have; unlike the lookup in OnRideSpecial, this one adds
// no entry.
std::shared_ptr<FeatureRideInfo> RideData::GetFeatureRideInfo(int32_t id) const {
    auto found = FeatureRides.find(id);
    return found == FeatureRides.end() ? nullptr : found->second;
}

bool RideData::IsCanAdvance() const {
    RideDataConfig& rides = ConfigDataMgr::Instance().Ride();
    const ConfigRow row = rides.GetRideConfig(Stage);
    // At the last stage there is no next row, so the answer is false however many items are in the
    // bag.
    if (!row || !rides.GetRideConfig(Stage + 1)) return false;
    const auto price = row.Get<std::vector<int>>("consume_item");  // the item and how many
    // The price is that of the current stage: with {5001, 10} the common bag must hold at least 10
    // of item 5001. A list of fewer than two numbers counts as not payable.
    return price.size() >= 2 && BagDataLua::Instance().GetItemNumber(ITEM_BAG_TYPE_COMMON, price[0]) >= price[1];
}

bool RideData::CheckMountDistance(int map, engine::Vec3 pos) {
    // Another map is always far enough, even without a player; 0 stands for the current map.
    if (map != 0 && map != MapMgr::Instance().EnterMapId) return true;
    CPlayerObject* player = MainPlayer();
    float least = ConfigDataMgr::Instance().Ride().AutoMountDistance();
    // Squares are compared, which saves the root, and height does not count. With a least distance
    // of 15, offsets of 9 and 12 give 81 + 144 = 225, which just suffices.
    return player && IMoveBase::XZDistanceSqr(player->GetPosition(), pos) >= least * least;
}

void RideData::SendChangeRideStateRequest(int state) {
    // Asking for the state already held sends nothing.
    if (state != mRideState) Send<MsgData_cChangeRideState>("", state);
}
void RideData::SendLevelUpRequest(int type, int autoBuy) { Send<MsgData_cRideLvlUp>("", type, autoBuy); }
void RideData::SendChangeRideRequest(int id) { Send<MsgData_cChangeRide>("", id); }

void RideData::TriggerEventRideInfo() { Raise(GE_RIDE_INFO); }
void RideData::TriggerEventRideStageChange(int state) { Raise(GE_RIDE_STAGE_CHANGE, EventParameter::Get(state)); }
void RideData::TriggerEventRideUseAttrDan(int type) { Raise(GE_RIDE_USE_ATTR_DAN, EventParameter::Get(type)); }
// The result is the event's main value, followed by the type and by the old stage and progress as
// one text.
void RideData::TriggerEventLevelUp(int result, int type, const std::string& old) {
    EventParameterPtr parameter = EventParameter::Get(result);
    parameter->intParameter1 = type;
    parameter->stringParameter = old;
    Raise(GE_RIDE_LEVEL_UP, parameter);
}
void RideData::TriggerEventChangeID(int id, int state) {
    EventParameterPtr parameter = EventParameter::Get(id);
    parameter->intParameter1 = state;
    Raise(GE_RIDE_CHANGE_RIDE, parameter);
}

void RideData::Describe(engine::TypeBuilder<RideData>& type) {
    // IsCanAdvance looks like a plain value to scripts but reads the configuration and the bag
    // each time.
    type.Property<&RideData::Instance>()
        .Property<&RideData::Stage>()
        .Property<&RideData::StarProgress>()
        .Property<&RideData::PillNum>()
        .Property<&RideData::PillNumPercent>()
        .Property<&RideData::UpLevelNum>()
        .Property<&RideData::RideID>()
        .Property<&RideData::mRideState>("RideState")
        .Property<&RideData::Power>()
        .Property<&RideData::FeatureRides>()
        .Property<&RideData::IsDataInit>()
        .Property<&RideData::IsRideCall>()
        .Property<&RideData::IsCanAdvance>()
        .Method<&RideData::GetFeatureRideInfo>()
        .Method<&RideData::CheckMountDistance>()
        .Method<&RideData::SendChangeRideStateRequest>()
        .Method<&RideData::SendLevelUpRequest>()
        .Method<&RideData::SendChangeRideRequest>()
        .Method<&RideData::TriggerEventRideInfo>()
        .Method<&RideData::TriggerEventRideStageChange>()
        .Method<&RideData::TriggerEventRideUseAttrDan>()
        .Method<&RideData::TriggerEventLevelUp>()
        .Method<&RideData::TriggerEventChangeID>();
}

void RideEquipPos::Describe(engine::TypeBuilder<RideEquipPos>& type) {
    // The script names are spelt out, so renaming a C++ constant does not change them.
    type.Constant("Saddlery", Saddlery)
        .Constant("Rein", Rein)
        .Constant("HeadWear", HeadWear)
        .Constant("Settle", Settle)
        .Constant("EnumToPosOffset", EnumToPosOffset);
}

}  // namespace Orvex
