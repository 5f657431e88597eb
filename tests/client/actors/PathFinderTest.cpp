/*
 * Checks the two path finders, first on small maps drawn as text and on random ones, then on the
 * shipped maps. PathFinderTest fills the shared Grid through a GridMap, asks the finders for a
 * path and compares the cells it names, or holds it against a flood fill of its own.
 * ShippedMapsTest loads a scene, draws pairs of joined places from the same Grid and sends the
 * player from one to the other, in one test with a local server that has to hear of each stop. The
 * scene has to be loaded before places are drawn.
 */
#include <gtest/gtest.h>

#include <random>

#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/pathfinding/AStarPathFinder.h"
#include "client/actors/pathfinding/WayPointPathFinder.h"
#include "client/config/GameDBMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/net/NetMgr.h"
#include "client/net/records/Scene.h"
#include "client/ui/lua/LuaMgr.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"
#include "demo/WayPointBaker.h"
#include "tests/support/client/GridMap.h"

using namespace Orvex;
using engine::Vec3;

namespace {

class PathFinderTest : public testing::Test, public ClientWorld {
protected:
    /// The cells of a path: column and row.
    static std::string Cells(const std::vector<Vec3>& path) {
        // Looks each point up in the current Grid, so the text has to be made while the map that
        // was searched is still loaded. An empty path gives an empty text, which the tests read as
        // "no way".
        std::string text;
        for (const Vec3& point : path) {
            const Node* cell = Grid::Instance().GetNodeByPosition(point);
            text += (text.empty() ? "" : " ") + std::to_string(cell->x) + "," + std::to_string(cell->y);
        }
        return text;
    }

    engine::lua::Environment scripts;
    // One finder serves all the searches of a test, so that whatever a search leaves behind meets
    // the next one.
    AStarPathFinder cells;
    WayPointPathFinder points;
};

}  // namespace

TEST_F(PathFinderTest, BothFindersKnowTheSmallMaps) {
    struct Case {
        const char* name;
        // The last string is row 0. In "round a wall" the "s" of the third string is therefore
        // cell 0,0, and the "1" of the first is 0,2. Digits are the way points.
        std::vector<std::string> map;  // from "s" to "g"; "d" is a closed door
        // A straight way is the goal alone. Otherwise the way over cells begins with the start's
        // own cell, as 0,1 in "round a pillar", while the one over points begins with the first
        // way point to walk to.
        const char *overCells, *overPoints;
    };
    for (const Case& c : std::vector<Case>{
             {"in sight", {".....", "s...g", "....."}, "4,1", "4,1"},
             {"beside each other", {"sg#"}, "1,0", "1,0"},
             {"in the same cell, off its corner", {"#g."}, "1,0", "1,0"},
             {"round a pillar", {"..1..", "s.#.g", "..2.."}, "0,1 1,0 4,1", "2,2 4,1"},
             {"round a wall", {"1....2", ".####.", "s...#g"}, "0,0 1,2 4,2 5,1 5,0", "0,2 5,2 5,0"},
             {"past a closed door", {"s1#...", "..d...", "..#..g", ".2..3."}, "0,3 1,1 2,0 5,1", "1,0 5,1"},
             {"to a goal that is walled in", {"s....", "..###", "1.#g#", "..###"}, "", ""},
             {"to a closed door", {"s...d"}, "", ""},
             {"off the map", {"s....", "....."}, "4,1", "4,1"},
         }) {
        GridMap map(*this, c.map);
        // A map without "s" starts where it ends, and the expected path is then the one cell 1,0
        // rather than nothing.
        const Vec3 start = map.Middle(map.Has('s') ? 's' : 'g');
        // Without "g" the goal is the door, and without a door it is x = 99, far beyond the five
        // columns. The path then has to end in the last cell of the row that z = 1.5 lies in: 4,1.
        const Vec3 goal = map.Has('g') ? map.Middle('g') : map.Has('d') ? map.Middle('d') : Vec3(99, 0, 1.5f);
        // The door is shut only after the map is built, so both finders have to go by what the
        // Grid says at the time of the search.
        if (map.Has('d')) Grid::Instance().SetCanWalk(map.Cell('d'), false);
        EXPECT_EQ(Cells(cells.FindPath(start, goal)), c.overCells) << c.name;
        EXPECT_EQ(Cells(points.FindPath(start, goal)), c.overPoints) << c.name;
    }
}

TEST_F(PathFinderTest, WithoutAMapThereIsNoWay) {
    EXPECT_TRUE(cells.FindPath({1, 0, 1}, {2, 0, 2}).empty() && points.FindPath({1, 0, 1}, {2, 0, 2}).empty());
    EXPECT_FALSE(points.IsBlocked({1, 0, 1}));
}

TEST_F(PathFinderTest, WayPointsSeeWhenADoorOpens) {
    GridMap map(*this, {"s.#.g", "1.d.2", "..#.."});
    // The last round shuts the door again, so a way found while it was open must not be
    // remembered. Open, the way is point "2" at 4,1 and then the goal at 4,2.
    for (bool isOpen : {false, true, false}) {
        Grid::Instance().SetCanWalk(map.Cell('d'), isOpen);
        EXPECT_EQ(Cells(points.FindPath(map.Middle('s'), map.Middle('g'))), isOpen ? "4,1 4,2" : "");
    }
}

TEST_F(PathFinderTest, WayPointsAreNotBakedFromInsideAWall) {
    GridMap map(*this, {"g.#s#", "..###"});
    // The letter "s" marks a place to stand, so the cell has to be blocked by hand before the
    // baker is started from it.
    Grid::Instance().SetCanWalk(map.Cell('s'), false);
    EXPECT_THROW(demo::PlaceWayPoints(map.Middle('s')), std::runtime_error);
}

// Searches leave costs and parents behind: many of them run over each map.
TEST_F(PathFinderTest, AWayOverCellsIsFreeAndFoundWhereThereIsOne) {
    // The fixed seed repeats the same maps and searches, so the round and search numbers in a
    // failure message lead back to the case.
    std::mt19937 random(7);
    for (int round = 0; round < 15; ++round) {
        std::vector<std::string> rows(14, std::string(14, '.'));
        for (std::string& row : rows)
            for (char& cell : row)
                if (random() % 100 < 35) cell = '#';
        GridMap map(*this, rows);
        Grid& grid = Grid::Instance();
        auto any = [&]() -> Node& {
            return *grid.At(static_cast<int>(random() % 14), static_cast<int>(random() % 14));
        };
        for (int search = 0; search < 30; ++search) {
            Node &start = any(), &goal = any();
            // A skipped pair still uses up a search number.
            if (!start.canWalk || !goal.canWalk) continue;
            // A flood fill that owes nothing to the finders: the list is both the queue and the
            // record of visited cells. It is walked by index because push_back may move its
            // storage.
            std::vector<Node*> reached{&start};
            for (size_t i = 0; i < reached.size(); ++i)
                for (Node* near : grid.GetSurroundNodes(*reached[i]))
                    if (near->canWalk && std::find(reached.begin(), reached.end(), near) == reached.end())
                        reached.push_back(near);
            // A clear line counts as a way too, even if steps from neighbour to neighbour don't
            // lead to the goal.
            const bool isThere =
                !grid.HasBarrier(start, goal) || std::find(reached.begin(), reached.end(), &goal) != reached.end();

            // A node's position is the corner of its cell, half a unit from the middle on both
            // axes. Its y is the z of the world.
            auto place = [](const Node& node) { return Vec3(node.position.x + 0.5f, 0, node.position.y + 0.5f); };
            for (bool jumps : {true, false}) {
                const std::vector<Vec3> path = jumps ? cells.FindPath(place(start), place(goal))
                                                     : cells.FindPathByAStar(place(start), place(goal));
                ASSERT_EQ(!path.empty(), isThere) << "map " << round << " search " << search;
                // Starts at the start, so that the first stretch is checked as well.
                const Node* last = &start;
                for (const Vec3& point : path) {
                    const Node* next = grid.GetNodeByPosition(point);
                    // A line may be judged differently from its two ends, so a stretch fails only
                    // if it is blocked both ways.
                    ASSERT_TRUE(next->canWalk && !(grid.HasBarrier(*last, *next) && grid.HasBarrier(*next, *last)))
                        << "map " << round << " search " << search << ": " << Cells(path);
                    last = next;
                }
                if (isThere) ASSERT_EQ(last, &goal);
            }
        }
    }
}

namespace {

/// The player on the shipped maps, as they are with their doors closed.
class ShippedMapsTest : public testing::Test, public ClientWorld {
protected:
    // The player is already made when this body runs, as members are initialised first, but it is
    // set up only after CoreInit.
    ShippedMapsTest() {
        LuaMgr::Instance();
        CoreEntry::CoreInit();
        player.Init(1, 1, 7, "", false, false);
    }

    static void Enter(int map) {
        MapMgr::Instance().EnterMapId = map;
        SceneDataMgr::Instance().LoadSceneData(map);
    }
    /// Two places so far apart, between which some way leads.
    std::pair<Vec3, Vec3> JoinedPlaces(float least, float most) {
        // Draws until a pair fits, so the limits must be ones that some joined pair on the map
        // meets; otherwise this doesn't return.
        Grid& grid = Grid::Instance();
        auto any = [&]() -> Node& {
            return *grid.At(static_cast<int>(random() % 192), static_cast<int>(random() % 192));
        };
        for (;;) {
            const Node &from = any(), &to = any();
            const float far = Grid::GetDistance(from, to);
            if (from.canWalk && far >= least && far <= most && grid.AreJoined(from, to))
                return {{from.position.x, 0, from.position.y}, {to.position.x, 0, to.position.y}};
        }
    }

    CPlayerObject& player = engine::SceneObject::Create("player").Add<CPlayerObject>();
    std::mt19937 random{3};
};

}  // namespace

TEST_F(ShippedMapsTest, ATapLeadsThereWithoutADetourAndTheServerKnows) {
    demo::GameServer server;
    auto net = CoreEntry::netMgr();
    net->connect(NetMgr::game, "127.0.0.1", server.Port());
    ASSERT_TRUE(WaitUntil([&] { return net->IsNetConnectted(); }));
    PlayerData::Instance().Attr().SetSpeed(50000);  // any way takes one frame
    // Both lists hold thousandths of a unit in the order of the taps, so comparing them checks the
    // count, the order and the places at once.
    std::vector<std::pair<int, int>> ends, told;
    for (int map : {1001, 1002, 1003, 1004}) {
        Enter(map);
        int detours = 0;
        for (int tap = 0; tap < 1000; ++tap) {
            // Every other one is on the screen.
            const auto [from, to] = JoinedPlaces(2, tap % 2 == 0 ? 15 : 200);
            player.GetNode().SetPosition(from);
            ASSERT_TRUE(player.MoveToPos(to, true))
                << map << ": from " << from.x << ", " << from.z << " to " << to.x << ", " << to.z;
            // Measured before Frame(), which walks the way to its end.
            const float way = IPathFinder::Length(from, player.GetRestPathPos());
            // A detour is more than twice the straight line and also more than twice the way over
            // cells. For places 10 apart, a way of 25 counts only if the cells need less than
            // 12.5. The straight line is tested first and spares most searches over cells.
            if (way > 2 * glm::distance(from, to) &&
                way > 2 * IPathFinder::Length(from, AStarPathFinder().FindPath(from, to)))
                ++detours;
            Frame();
            const Vec3 end = player.GetPosition();
            EXPECT_LT(glm::distance(end, to), 0.04f);
            ends.emplace_back(engine::ToInt(end.x * 1000), engine::ToInt(end.z * 1000));
        }
        // Up to 20 of the 1000 taps on a map, 2 in 100, may be detours.
        EXPECT_LE(detours, 20) << map;
    }
    const int stops = static_cast<int>(ends.size());
    // The messages travel over a socket, so the list is read only once all 4000 stops have come
    // in.
    ASSERT_TRUE(WaitUntil([&] { return server.CountRequests(NetMsgDef::C_MOVESTOP) == stops; }));
    for (const demo::Request& request : server.Requests()) {
        if (request.id != NetMsgDef::C_MOVESTOP) continue;
        const auto stop = demo::Unpacked<MsgData_cMoveStop>(request);
        told.emplace_back(stop.StopX, stop.StopY);
    }
    EXPECT_EQ(told, ends);
}

// As whoever fights by itself.
TEST_F(ShippedMapsTest, WhoIsSentAnewInEachFrameArrivesAsSoon) {
    PlayerData::Instance().Attr().SetSpeed(10);
    for (int map : {1001, 1002}) {
        Enter(map);
        for (int walk = 0; walk < 30; ++walk) {
            const auto [from, to] = JoinedPlaces(10, 200);
            player.GetNode().SetPosition(from);
            ASSERT_TRUE(player.MoveToPos(to, true));
            // Half as much again as the first way is allowed. Speed 10 over frames of 0.05 makes
            // 0.5 a frame: a way of 40 gets 60, or 120 frames where 80 would do. Being within 0.6
            // is enough, a little more than one step.
            float left = IPathFinder::Length(from, player.GetRestPathPos()) * 1.5f;
            for (; left > 0 && glm::distance(player.GetPosition(), to) > 0.6f; left -= 0.5f) {
                player.MoveToPos(to, true);
                Frame(0.05f);
            }
            EXPECT_GT(left, 0) << map << ": from " << from.x << ", " << from.z << " to " << to.x << ", " << to.z;
        }
    }
}

TEST_F(ShippedMapsTest, EverythingStandsWhereThePlayerCanGo) {
    for (auto [map, birth] : {std::pair{1001, Vec3(48, 0, 48)},
                              {1002, Vec3(48, 0, 41)},
                              {1003, Vec3(48, 0, 48)},
                              {1004, Vec3(48, 0, 24)}}) {
        Enter(map);
        const std::vector<SceneEntitySet>* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(map);
        // The loop below reads through the pointer, and the finder needs the way points of this
        // map.
        ASSERT_TRUE(sets && !WayPoints::Instance().wayPointsData.empty());
        for (const SceneEntitySet& set : *sets)
            for (const SceneEntityConfig& thing : set.entityList)
                EXPECT_FALSE(WayPointPathFinder().FindPath(birth, thing.position).empty())
                    << map << ": " << thing.configID << " at " << thing.position.x << ", " << thing.position.z;
    }
}
