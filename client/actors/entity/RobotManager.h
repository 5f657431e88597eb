#pragma once

#include <optional>
#include <string>
#include <vector>

#include "client/actors/entity/CRobotPlayer.h"
#include "client/core/ModuleMgr.h"

namespace Orvex {

struct RobotData {
    int modelID = 0;
    engine::Vec3 position{0};
    int weaponID = 0, wingID = 0, magicID = 0, magicStar = 0;
    RobotAttr attr;
};

/// Peoples some maps with players whom only this client knows.
class RobotManager final : public IModuleBase {
public:
    using Vec3 = engine::Vec3;

    /// One of the map's points; (0, 0, 0) without any.
    Vec3 GetRandomPosition() const;
    /// In a square round the place, `r` to each side.
    static Vec3 GetRandomPosition(Vec3 p, float r);
    const std::vector<Vec3>& RoutePosition() const { return mRoutePosition; }
    /// Villagers stand at the points, and nobody else so near.
    static constexpr float besideVillagers = 1.5f;
    bool HasRoom(Vec3 place) const;
    static void LoadRobot(const RobotData& data);

    bool LoadSrv(IModuleBaseMgr& registry) override;
    void InitializeSrv() override;
    static void Describe(engine::TypeBuilder<RobotManager>& type);

private:
    void OnSceneLoaded(GameEvent ge, EventParameter* parameter);
    void SwapRobots();
    void SwapRobot(int config, Vec3 point);

    int mMinLevel = 0, mMaxLevel = 0;  // on this map
    int mMin = 2, mMax = 5;            // robots on a map
    std::vector<Vec3> mRoutePosition;
};

/// Every few seconds the robot goes somewhere, stands or goes on.
class RobotBehavior final : public engine::Component {
public:
    void Init(CRobotPlayer& robotPlayer);
    void DoAction();

    void FrameStep() override;

private:
    enum RobotAction : int { NONE, RUN, STAND, NUM };

    engine::LifeRef<CRobotPlayer> mActor;
    double mLastActionTime = 0;
    int mActionInterval = 0;            // seconds
    std::optional<engine::Vec3> mGoal;  // where it runs to
};

}  // namespace Orvex
