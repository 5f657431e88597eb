#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "engine/core/World.h"
#include "engine/math/Math.h"

namespace Orvex {

class EventParameter;
struct MsgData_sChangeRideId;
struct MsgData_sChangeRideState;
struct MsgData_sFeatureRide;
struct MsgData_sRideInfo;
struct MsgData_sRideLvlUpInfo;
struct MsgData_sRideSpecial;

/// The slots of a mount's harness. A slot is `EnumToPosOffset` below its number among the role's.
struct RideEquipPos {
    enum : int { Saddlery, Rein, HeadWear, Settle, EnumToPosOffset = -20 };
    static void Describe(engine::TypeBuilder<RideEquipPos>& type);
};

using FeatureRideInfo = MsgData_sFeatureRide;

/// The role's mounts: how far they have grown, which one is used, and whether the role rides.
class RideData final : public engine::WorldModule {
public:
    static RideData& Instance() { return engine::World::Current().Module<RideData>(); }

    explicit RideData(engine::World&) {}
    RideData(const RideData&) = delete;

    void RegisterNetMsg();

    int32_t Stage = 0, StarProgress = 0;  // of the common mount
    int32_t PillNum = 0, PillNumPercent = 0, UpLevelNum = 0;
    int32_t RideID = 0;      // the mount that is ridden next
    int32_t mRideState = 0;  // 1: the role rides
    int64_t Power = 0;
    std::map<int32_t, std::shared_ptr<FeatureRideInfo>> FeatureRides;  // special mounts
    bool IsDataInit = false;                                           // the server has told of the mounts
    bool IsRideCall = false;                                           // the player was to mount at its arrival

    /// Null when the role has no such special mount.
    std::shared_ptr<FeatureRideInfo> GetFeatureRideInfo(int32_t id) const;
    /// There is a next stage, and the bag holds what it costs.
    bool IsCanAdvance() const;
    /// Whether the player is to ride there: to another map, or far enough on this one.
    static bool CheckMountDistance(int map, engine::Vec3 pos);

    /// 1 rides, 0 is on foot; nothing when it is so already.
    void SendChangeRideStateRequest(int state);
    static void SendLevelUpRequest(int type, int autoBuy);
    static void SendChangeRideRequest(int id);

    static void TriggerEventRideInfo();
    static void TriggerEventRideStageChange(int state);
    static void TriggerEventRideUseAttrDan(int type);
    /// `old` is "stage#star" of before.
    static void TriggerEventLevelUp(int result, int type, const std::string& old);
    static void TriggerEventChangeID(int id, int state);

    static void Describe(engine::TypeBuilder<RideData>& type);

private:
    void OnRideInfo(const MsgData_sRideInfo& info);
    void OnRideSpecial(const MsgData_sRideSpecial& ride);
    void OnChangeRideState(const MsgData_sChangeRideState& change);
    void OnRideLevelUp(const MsgData_sRideLvlUpInfo& up);
    void OnChangeRide(const MsgData_sChangeRideId& change);
    void OnCastSkill(const EventParameter& cast);
    void OnCleanup();
};

}  // namespace Orvex
