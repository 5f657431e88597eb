/*
 * Sends agents and the player through shipped maps and through one small scene built here, and
 * checks that their ways go round walls and closed doors and end where they should. Load brings a
 * scene with its navigation mesh, Enter adds a map's grid and doors; where a test needs both, Load
 * comes first. Tests then ask for a way, look at its length and completeness, and in part run
 * frames until the walker stands. SolidAt asks the physics world instead of mesh or grid, so it
 * can contradict either of them.
 */
#include <gtest/gtest.h>

#include <random>

#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/pathfinding/AStarPathFinder.h"
#include "client/actors/pathfinding/AutoPathFindMgr.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/DoorObjectMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/PlayerData.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "engine/core/Layers.h"
#include "engine/navigation/Bake.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/Surface.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::CurrentSurface;
using engine::NavMesh;
using engine::NavMeshAgent;
using engine::NavMeshObstacle;
using engine::Vec3;

namespace {

/// Agents in the shipped scenes.
class WaysTest : public testing::Test, public ClientWorld {
protected:
    WaysTest() {
        // The names must be set before anything looks a layer up by name, as SolidAt and the last
        // test do.
        Program::NameLayers();
        LuaMgr::Instance();
        CoreEntry::CoreInit();
    }

    void Load(const char* scene) {
        ASSERT_TRUE(engine::Resources::Current().LoadScene(scene));
        Frame();
        Frame();
        ASSERT_TRUE(CurrentSurface::Get());
    }
    /// With its doors, which are closed.
    void Enter(int map) {
        MapMgr::Instance().EnterMapId = map;
        SceneDataMgr::Instance().LoadSceneData(map);
        Pass(0.5f);
    }
    static NavMeshAgent& Walker(Vec3 place) {
        auto& agent = engine::SceneObject::Create("walker").Add<NavMeshAgent>();
        agent.GetNode().SetPosition(place);
        // At this acceleration the full speed is reached in 6 / 1000 of a second, less than a
        // frame, so starting and turning hardly affect the way.
        agent.speed = 6, agent.acceleration = 1000;
        return agent;
    }
    /// What stands on the ground there, seen from above.
    static std::string SolidAt(Vec3 place) {
        constexpr float sky = 100;
        const Vec3 above(place.x, sky, place.z);
        // The first ray finds the ground, the second stops 0.05 above it, so that what is flush
        // with the ground doesn't count. Ground at distance 98 gives a second ray of 97.95. Where
        // there is no ground, height 0 takes its place. Walls and trees at any height above that
        // count, up to the sky at 100.
        auto ground = engine::Physics::Raycast(above, -engine::upAxis, engine::unlimited, engine::LayerMask("ground"));
        const uint32_t solid = engine::LayerMask("wall") | engine::LayerMask("tree");
        auto hit = engine::Physics::Raycast(above, -engine::upAxis, (ground ? ground->distance : sky) - 0.05f, solid);
        return hit ? hit->object->Name() : "";
    }
    /// Until it stands, and never inside of anything.
    void Walk(NavMeshAgent& walker, const char* where) {
        // The limit ends the loop for a walker that never arrives, and the check after it then
        // fails. The place is tested after each frame, so cutting a corner on the way is noticed
        // too.
        for (int frames = 0; walker.RemainingDistance() > 0 && frames < 2000; ++frames) {
            Frame();
            ASSERT_EQ(SolidAt(walker.GetNode().Position()), "") << where;
        }
        EXPECT_EQ(walker.RemainingDistance(), 0) << where;
    }
};

// Height is left out because the goals are given at height 0, whatever the ground there is.
float LevelDistance(Vec3 a, Vec3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

}  // namespace

TEST_F(WaysTest, AgentsGoRoundWhatStandsInTheVillage) {
    struct Case {
        const char* name;
        Vec3 from, to;
    };
    Load("Field");
    for (const Case& c :
         {Case{"a house", {38.4f, 0, 53.5f}, {38.4f, 0, 62}}, Case{"the southern fence", {39, 0, 31}, {39, 0, 37}},
          Case{"to the other side of the fence, close to it", {39, 0, 31}, {39, 0, 34.3f}}}) {
        NavMeshAgent& walker = Walker(c.from);
        // A hit means that the straight line is barred. Without it the case would say nothing
        // about going round.
        EXPECT_TRUE(NavMesh::Raycast(c.from, c.to)) << c.name;
        ASSERT_TRUE(walker.SetDestination(c.to)) << c.name;
        EXPECT_TRUE(walker.IsPathComplete()) << c.name;
        // The way must be a tenth longer than the straight line: past the house, with 8.5 between
        // the ends, more than 9.35.
        EXPECT_GT(walker.RemainingDistance(), glm::distance(c.from, c.to) * 1.1f) << c.name;
        Walk(walker, c.name);
        EXPECT_LT(LevelDistance(walker.GetNode().Position(), c.to), 0.1f) << c.name;
    }
}

TEST_F(WaysTest, AWayIntoAHouseEndsBeforeItAndOneOffTheMapIsRefused) {
    Load("Field");
    const Vec3 middle(38.4f, 0, 57.5f);
    NavMeshAgent& walker = Walker({38.4f, 0, 50});
    // A goal inside the house is accepted, but the way to it is incomplete and ends at a place
    // that can be reached, less than 6 from the middle. A goal far off the map is refused
    // outright.
    EXPECT_TRUE(walker.SetDestination(middle));
    EXPECT_FALSE(walker.IsPathComplete());
    Walk(walker, "a house");
    EXPECT_LT(LevelDistance(walker.GetNode().Position(), middle), 6);
    EXPECT_FALSE(walker.SetDestination({48, 0, 200}));
}

TEST_F(WaysTest, AgentsGoRoundClosedDoorsAndThroughOpenOnes) {
    Load("Field");
    Enter(1001);
    constexpr int orchard = 50002;
    CDoorObject* door = DoorObjectMgr::Instance().GetDoor(orchard);
    ASSERT_TRUE(door);
    // Turning (0, 0, 2) by the door's angle gives a step of two units through the doorway. One
    // step to either side puts from and to 4 apart, with the door between them.
    const Vec3 at = door->GetNode().Position(),
               aside = engine::AngleAxis(door->Anlge(), engine::upAxis) * Vec3(0, 0, 2);
    const Vec3 from = at - aside, to = at + aside;
    EXPECT_TRUE(NavMesh::Raycast(from, to));
    NavMeshAgent& walker = Walker(from);
    ASSERT_TRUE(walker.SetDestination(to));
    EXPECT_TRUE(walker.IsPathComplete());
    // The straight way is 4 long, so more than 4.5 means a detour, and less than 4.1 after the
    // opening means a way through the doorway.
    EXPECT_GT(walker.RemainingDistance(), 4.5f);
    door->Open();
    Frame();
    EXPECT_FALSE(NavMesh::Raycast(from, to));
    EXPECT_LT(walker.RemainingDistance(), 4.1f) << "it takes the new way by itself";
}

TEST_F(WaysTest, WhereTheGridHasAWayTheMeshHasOne) {
    for (auto [scene, map] : {std::pair{"Field", 1001}, {"Map1002", 1002}}) {
        Load(scene);
        Enter(map);
        Grid& grid = Grid::Instance();
        // A fixed seed draws the same cells in each run, so a pair named in a failure comes up
        // again.
        std::mt19937 random{5};
        auto any = [&]() -> Node& {
            return *grid.At(static_cast<int>(random() % 192), static_cast<int>(random() % 192));
        };
        // A node's position is its corner, so half a cell is added to reach the middle. The height
        // comes from the terrain there.
        auto place = [&grid](const Node& node) {
            const engine::Vec2 middle = node.position + engine::Vec2(grid.nodeSize / 2);
            return Vec3(middle.x, CommonTools::GetTerrainHeight(middle), middle.y);
        };
        for (int pairs = 0; pairs < 1000;) {
            const Node &start = any(), &goal = any();
            // Only pairs of two different free cells that the grid itself calls joined are
            // counted, so the loop goes on until it has tested 1000 real ones.
            if (!start.canWalk || !goal.canWalk || &start == &goal || !grid.AreJoined(start, goal)) continue;
            ++pairs;
            NavMeshAgent& walker = Walker(place(start));
            const std::string pair = std::to_string(map) + ": from " + std::to_string(start.position.x) + ", " +
                                     std::to_string(start.position.y) + " to " + std::to_string(goal.position.x) +
                                     ", " + std::to_string(goal.position.y);
            // The grid's own search must find a way first; after that a refused or incomplete way
            // can only be the mesh's doing.
            ASSERT_FALSE(AStarPathFinder().FindPath(place(start), place(goal)).empty()) << pair;
            ASSERT_TRUE(walker.SetDestination(place(goal))) << pair;
            ASSERT_TRUE(walker.IsPathComplete()) << pair;
            const std::vector<Vec3> way = walker.Corners();
            for (size_t i = 1; i < way.size(); ++i) {
                // Checks lie less than 0.25 apart: a leg of 1.1 gives 1 + 4 = 5 steps of 0.22. The
                // added 1 keeps the division valid for a leg of no length.
                const int steps = 1 + static_cast<int>(LevelDistance(way[i - 1], way[i]) / 0.25f);
                for (int step = 1; step <= steps; ++step) {
                    const Vec3 at = glm::mix(way[i - 1], way[i], static_cast<float>(step) / static_cast<float>(steps));
                    ASSERT_EQ(SolidAt(at), "") << pair << ", at " << at.x << ", " << at.z;
                }
            }
            engine::Destroy(walker.Owner());
        }
    }
}

TEST_F(WaysTest, EverybodyIsReachedFromAllSides) {
    PlayerData::Instance().Attr().SetSpeed(6);
    auto& player = engine::SceneObject::Create("player").Add<CPlayerObject>();
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    player.Init(1, 1, 7, "", true, false);
    for (int map : {1001, 1002, 1004, 1005, 1006, 1008, 1009, 1010}) {
        Enter(map);
        Grid& grid = Grid::Instance();
        for (const SceneEntitySet& set : *CoreEntry::gGameDBMgr()->GetEnityConfigInfo(map)) {
            if (set.type != ECT_NPC && set.type != ECT_MONSTER && set.type != ECT_COLLECTION) continue;
            for (const SceneEntityConfig& entity : set.entityList) {
                const Node& place = *grid.GetNodeByPosition(entity.position);
                // The player is tried from the four diagonal directions, starting 2 units away
                // along both axes.
                for (Vec3 side : {Vec3(1, 0, 1), Vec3(1, 0, -1), Vec3(-1, 0, 1), Vec3(-1, 0, -1)}) {
                    Vec3 from = entity.position + side * 2.0f;
                    // If that place isn't joined to the entity's cell, it moves outward by 0.5 on
                    // each axis, at most 20 times and so up to 12 units away. If no place fits,
                    // the last one is tried anyway and the check below decides.
                    for (int i = 0; i < 20 && !grid.AreJoined(*grid.GetNodeByPosition(from), place); ++i)
                        from += side * 0.5f;
                    player.GetNode().SetPosition(from);
                    CoreEntry::gAutoPathFindMgr()->AutoMoveToPos(entity.position, 0, {}, nullptr, 1);
                    // No frame runs between the order and this question, so it shows that a way
                    // was taken up, not that the player arrives.
                    EXPECT_TRUE(player.AutoPathFind())
                        << entity.configID << " in " << map << " from " << from.x << ", " << from.z;
                }
            }
        }
    }
}

TEST_F(WaysTest, ADoorLetsGoOfWhomItHasClosedOver) {
    PlayerData::Instance().Attr().SetSpeed(4);
    auto& player = engine::SceneObject::Create("player").Add<CPlayerObject>();
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    player.Init(1, 1, 7, "", true, false);
    for (auto [map, id] : {std::pair{1001, 50002}, {1001, 50003}, {1002, 50013}}) {
        Enter(map);
        const CDoorObject& wall = *DoorObjectMgr::Instance().GetDoor(id);
        const Vec3 door = wall.GetNode().Position();
        // A step of one unit through the doorway. Both it and its opposite are tried, since the
        // door must let go of the player to either side.
        const Vec3 ahead = engine::AngleAxis(wall.Anlge(), engine::upAxis) * Vec3(0, 0, 1);
        for (const Vec3& way : {ahead, -ahead}) {
            // The player is put right onto the closed door, where the grid is blocked, and counts
            // as held until it stands in a free cell.
            auto isHeld = [&] { return SceneDataMgr::Instance().IsBlocked(player.GetPosition()); };
            player.SetPosition(door);
            ASSERT_TRUE(isHeld());
            // One order is enough for a tap: the goal, 3 units off, is given once and the frames
            // do the rest.
            player.MoveToPos(door + way * 3.0f, true);
            EXPECT_TRUE(RunUntil([&] { return !isHeld(); }, 100)) << id << ": a tap";
            player.StopMove(true);
            player.SetPosition(door);
            // The stick gives a direction, not a goal, so the comma calls MoveToDir anew before
            // each look at the cell. The player was put back on the door first, so this try starts
            // out held as well.
            EXPECT_TRUE(RunUntil([&] { return player.MoveToDir(way), !isHeld(); }, 100)) << id << ": the stick";
            player.StopMove(true);
        }
    }
}

TEST_F(WaysTest, AClosedDoorBarsTheOnlyWayUntilItOpens) {
    auto box = [](const char* layer, Vec3 position, Vec3 size) {
        engine::SceneObject& object = engine::SceneObject::Create(layer);
        object.layer = engine::LayerIndex(layer);
        object.GetNode().SetPosition(position);
        object.Add<engine::BoxCollider>().SetSize(size);
    };
    box("ground", {0, -0.5f, 0}, {40, 1, 40});
    // The walls reach from -21.5 to -1.5 and from 1.5 to 21.5 on a ground that ends at 20 on both
    // sides. That leaves one gap, 3 wide, in the middle.
    box("wall", {-11.5f, 1, 0}, {20, 2, 0.4f});
    box("wall", {11.5f, 1, 0}, {20, 2, 0.4f});
    Frame();
    const engine::Bytes baked = engine::BakeNavMesh();
    // Baking the same scene twice must give the same bytes.
    EXPECT_EQ(engine::BakeNavMesh(), baked);
    // A single flipped bit, near the start, a little further in or halfway through, must make the
    // surface refuse the data, and so must a file cut off after 50 bytes.
    for (size_t at : {size_t{3}, size_t{70}, baked.size() / 2}) {
        engine::Bytes damaged = baked;
        damaged[at] ^= 1;
        EXPECT_THROW(engine::Surface{damaged}, std::runtime_error) << at;
    }
    EXPECT_THROW(engine::Surface{engine::ByteView(baked).first(50)}, std::runtime_error);
    // From here on agents find their ways on this mesh, so it is set before the walker is made.
    CurrentSurface::Get() = std::make_shared<engine::Surface>(baked);

    const Vec3 goal(-8, 0, 8);
    NavMeshAgent& walker = Walker({-8, 0, -8});
    ASSERT_TRUE(walker.SetDestination(goal));
    EXPECT_TRUE(walker.IsPathComplete());
    auto& door = engine::SceneObject::Create("door").Add<NavMeshObstacle>();
    // Scaled by 2 and turned by 90 degrees, the depth of 1.5 becomes 3 along x and just fills the
    // gap. If scale or turn were ignored, there would be room to pass.
    door.size = {0.4f, 2, 1.5f};
    door.GetNode().SetLocalScale({1, 1, 2});
    door.GetNode().SetLocalEuler({0, 90, 0});
    Pass(0.5f);
    // The goal wasn't set again: the obstacle alone has turned the complete way into an incomplete
    // one. The walker then has to stay on its own side, below z = 0.
    EXPECT_FALSE(walker.IsPathComplete());
    Pass(5);
    EXPECT_LT(walker.GetNode().Position().z, 0);
    door.Owner().SetActive(false);
    ASSERT_TRUE(walker.SetDestination(goal));
    EXPECT_TRUE(walker.IsPathComplete());
    // At speed 6 half a second is at most 3 units, so the walker is still far from its goal when
    // it is moved to the other end of the wall. It must get there without being given the goal
    // again.
    Pass(0.5f);
    walker.GetNode().SetPosition({8, 0, -8});  // pushed aside
    EXPECT_TRUE(RunUntil([&] { return walker.RemainingDistance() == 0; }, 600));
    EXPECT_LT(LevelDistance(walker.GetNode().Position(), goal), 0.1f);
}
