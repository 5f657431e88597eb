/*
 * Fills a freshly loaded map with a few robot players and moves them about. After each load the
 * manager collects the positions of the map's NPCs, then draws robot configs and points in pairs
 * and builds a robot near each point. RobotBehavior later uses the same points as goals: it finds
 * the manager through ModuleMgr, where LoadSrv has entered it. NPC points are thus both the places
 * to go to and the places to keep a little clear of.
 */
#include "client/actors/entity/RobotManager.h"

#include <algorithm>

#include "client/actors/movement/IMoveBase.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/Arrival.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/ParseNumber.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/math/Random.h"
#include "engine/text/Split.h"

namespace Orvex {

namespace {

/// One of the numbers in "3#7"; 0 for what is none.
int OneOf(const std::string& text) {
    // The upper bound of RandomInt is not drawn: "3#7" has two parts, so the index is 0 or 1. The
    // callers have already turned away empty text.
    auto parts = engine::Split(text, '#');
    return ParseNumber<int>(parts[static_cast<size_t>(engine::RandomInt(0, static_cast<int>(parts.size())))])
        .value_or(0);
}

template <class T>
T Draw(std::vector<T>& pool) {
    // The pool must not be empty. Taking the value out means that no config or point is drawn
    // twice on one map.
    auto drawn = pool.begin() + engine::RandomInt(0, static_cast<int>(pool.size()));
    // The value is copied first, as erasing ends the life of the element the iterator points to.
    T value = *drawn;
    pool.erase(drawn);
    return value;
}

}  // namespace

bool RobotManager::LoadSrv(IModuleBaseMgr& registry) {
    static_cast<ModuleMgr&>(registry).GRobotMgr = this;
    return true;
}

void RobotManager::InitializeSrv() {
    CoreEntry::gEventMgr()->AddListener(GE_AFTER_LOADSCENE, EventFunction::Of<&RobotManager::OnSceneLoaded>(this),
                                        false);
}

void RobotManager::OnSceneLoaded(GameEvent, EventParameter*) {
    const MapRow* map = MapMgr::Instance().Map();
    mMaxLevel = map ? map->upperLv : 0;
    mMinLevel = map ? map->limitLv : 0;
    // Clearing comes before the lookup, so a map without entity data keeps no points of the
    // previous one and gets no robots.
    mRoutePosition.clear();
    if (const auto* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(MapMgr::Instance().EnterMapId)) {
        auto people = std::ranges::find(*sets, ECT_NPC, &SceneEntitySet::type);
        if (people != sets->end())
            for (const SceneEntityConfig& one : people->entityList) mRoutePosition.push_back(one.position);
    }
    SwapRobots();
}

void RobotManager::SwapRobots() {
    // Drawing uses up this copy; HasRoom and GetRandomPosition still need the full list.
    std::vector<Vec3> points = mRoutePosition;
    std::vector<int> configs;
    for (int i = 0; i < ConfigDataMgr::Instance().Actor().GetRobotCount(); ++i) configs.push_back(i);
    size_t count = static_cast<size_t>(engine::RandomInt(mMin, mMax + 1));
    // The smallest number wins, so Draw does not meet an empty pool: 4 robots wanted, 10 configs
    // and 3 points make 3 robots.
    for (count = std::min({count, configs.size(), points.size()}); count > 0; --count) {
        int config = Draw(configs);
        SwapRobot(config, Draw(points));
    }
}

bool RobotManager::HasRoom(Vec3 place) const {
    // Without any points every place has room.
    return std::ranges::all_of(mRoutePosition,
                               [&](Vec3 point) { return IMoveBase::XZDistance(place, point) >= besideVillagers; });
}

void RobotManager::SwapRobot(int config, Vec3 point) {
    constexpr float spread = 2;
    constexpr int mostDraws = 50;  // villagers may stand close together
    ConfigRow row = ConfigDataMgr::Instance().Actor().GetRobotConfig(config);
    auto text = [&row](const char* column) { return row.Get<std::string>(column); };
    // A config that lacks one of these columns gives no robot, and no other is drawn in its stead,
    // so a map may get fewer than mMin.
    for (const char* column : {"modelID", "weaponID", "wingID", "magicID"})
        if (text(column).empty()) return;
    Vec3 place = GetRandomPosition(point, spread);
    // The place drawn above counts as the first. After 50 draws the last place is taken even if it
    // has no room, so the loop ends in a crowd too.
    for (int draws = 1; draws < mostDraws && !HasRoom(place); ++draws) place = GetRandomPosition(point, spread);
    // Each list of ids is drawn from separately, so model, weapon, wing and magic mix freely. The
    // + 1 lets the map's highest level be drawn as well.
    LoadRobot({.modelID = OneOf(text("modelID")),
               .position = place,
               .weaponID = OneOf(text("weaponID")),
               .wingID = OneOf(text("wingID")),
               .magicID = OneOf(text("magicID")),
               .magicStar = row.Get<int>("magicStar"),
               .attr = {.name = text("name"),
                        .job = row.Get<int>("job"),
                        .level = engine::RandomInt(mMinLevel, mMaxLevel + 1),
                        .gender = 0,
                        .curHp = 1,
                        .maxHp = 1,
                        .speed = 4}});
}

void RobotManager::LoadRobot(const RobotData& data) {
    engine::SceneObject* model = ActorLoader::LoadRobotPlayer(data.modelID);
    if (!model) return;
    model->SetName(std::to_string(data.modelID) + "_rotbot");
    PutOnGround(*model, {.position = data.position});
    model->GetNode().SetLocalScale(Vec3(1));
    // The model must become an actor before it can be registered and given its equipment.
    auto& robot = Become<CRobotPlayer>(*model, {.modelID = data.modelID, .isSimple = true});
    CoreEntry::gActorMgr()->AddActorObj(&robot);
    robot.ChangeWeapon(data.weaponID);
    // The wing's number is that of an item and is turned into a model's number first, unlike those
    // of the weapon and the magic.
    robot.ChangeWing(ConfigDataMgr::Instance().BagItem().GetWingModelID(data.wingID));
    robot.ChangeFaBao(data.magicID);
    robot.InitAttr(data.attr);
}

engine::Vec3 RobotManager::GetRandomPosition() const {
    if (mRoutePosition.empty()) return Vec3(0);
    return mRoutePosition[static_cast<size_t>(engine::RandomInt(0, static_cast<int>(mRoutePosition.size())))];
}

engine::Vec3 RobotManager::GetRandomPosition(Vec3 p, float r) {
    // The height of p is kept; for a new robot PutOnGround follows.
    return p + Vec3(engine::RandomFloat(-r, r), 0, engine::RandomFloat(-r, r));
}

void RobotManager::Describe(engine::TypeBuilder<RobotManager>& type) {
    type.Method<engine::Overload<>(&RobotManager::GetRandomPosition)>().Property<&RobotManager::RoutePosition>();
}

void RobotBehavior::Init(CRobotPlayer& robotPlayer) { mActor = robotPlayer; }

void RobotBehavior::FrameStep() {
    // The goal is a villager's own point, so the robot halts as soon as it is nearer than 1.5
    // units instead of walking into the villager.
    if (mActor && mGoal && IMoveBase::XZDistance(mActor->GetPosition(), *mGoal) < RobotManager::besideVillagers) {
        // Forgetting the goal makes this stop happen once for each run.
        mGoal.reset();
        mActor->StopMove(false);
    }
    // The interval starts at 0, so the first action does not wait.
    if (engine::Now() - mLastActionTime > mActionInterval) DoAction();
}

void RobotBehavior::DoAction() {
    constexpr int shortest = 3, longest = 10;
    const RobotManager* robots = ModuleMgr::MM().GRobotMgr.Get();
    // No new interval is set here, so the next frame tries again.
    if (!mActor || !robots) return;
    const engine::Vec3 here = mActor->GetPosition();
    // This draws 0, 1 or 2, as NUM is left out. NONE changes nothing, so a running robot runs on.
    switch (engine::RandomInt(NONE, NUM)) {
        case RUN:
            // Who is there already would go a step nearer each time.
            if (const engine::Vec3 goal = robots->GetRandomPosition();
                IMoveBase::XZDistance(here, goal) >= RobotManager::besideVillagers) {
                mGoal = goal;
                mActor->MoveToPos(goal, true);
            }
            break;
        case STAND:
            // Too near a villager it does not stand still but carries on with what it was doing.
            if (robots->HasRoom(here)) mActor->StopMove(false);
            break;
        default:
            break;
    }
    // The pause is 3 to 10 whole seconds, drawn anew after each action.
    mActionInterval = engine::RandomInt(shortest, longest + 1);
    mLastActionTime = engine::Now();
}

}  // namespace Orvex
