#pragma once

#include "engine/core/World.h"
#include "engine/math/Math.h"

namespace Orvex {

struct MsgData_sChangeRideState;

/// The role's mounts.
class RideData final : public engine::WorldModule {
public:
    static RideData& Instance() { return engine::World::Current().Module<RideData>(); }

    explicit RideData(engine::World&) {}
    RideData(const RideData&) = delete;

    void RegisterNetMsg();

    /// Whether the player is to ride there: to another map, or far enough on this one.
    static bool CheckMountDistance(int map, engine::Vec3 pos);
    /// 1 rides, 0 is on foot; nothing when it is so already.
    void SendChangeRideStateRequest(int state);

    int mRideState = 0;
    int RideID = 0;           // the mount that is ridden next
    bool IsDataInit = false;  // the server has told of the mounts
    bool IsRideCall = false;  // the player was to mount at its arrival

private:
    void OnChangeRideState(const MsgData_sChangeRideState& change);
    void OnCleanup();
};

}  // namespace Orvex
