/*
 * Sends the player along routes, within a map and through portals, and checks what the callback of
 * an order is told: 0 for arrival, 1 for a route that ended early. Orders mostly go through the
 * Lua function Go to the AutoPathFindMgr, and the callback leaves its answer in Lua globals, which
 * the tests read after letting frames pass. Enter plays the change of map: it replaces the player
 * and reports the scene as loaded, after which a pending route may go on. The map files and the
 * scripts must be in place before the first Enter.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/pathfinding/AutoPathFindMgr.h"
#include "client/actors/pathfinding/CrossScenePathFinder.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/CPortalObject.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/spawn/MoveMsgHub.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "tests/support/client/GridMap.h"

using namespace Orvex;
using engine::Vec3;

namespace {

/// Maps in a row, 5, 6 and 7, with portals between neighbours, and 8, to which nothing leads. They look alike. A portal
/// in 5 has no goal.
class RouteTest : public testing::Test, public ClientWorld {
protected:
    // The last digit of a portal's id is the map it leads to, as GetPortalCfg below takes id % 10:
    // 56 leads from 5 to 6, 67 on to 7, and 50 to 0, which is no map.
    RouteTest() {
        for (const auto& [map, portals] :
             std::map<int, std::string>{{5, R"(<p id="50" wave_index="0" index="1" x="1" y="0" z="1"/>
                        <p id="56" wave_index="0" index="2" x="18" y="0" z="1"/>)"},
                                        {6, R"(<p id="65" wave_index="0" index="1" x="1" y="0" z="1"/>
                        <p id="67" wave_index="0" index="2" x="10" y="0" z="1"/>)"},
                                        {7, R"(<p id="76" wave_index="0" index="1" x="1" y="0" z="1"/>)"},
                                        {8, ""}})
            Put("Data/MapData/" + std::to_string(map) + ".xml",
                "<root><First><portal>" + portals + "</portal></First></root>");
        // One grid of 20 by 3 open cells stands for all four maps.
        grid.emplace(*this, std::vector<std::string>(3, std::string(20, '.')));
        scripts.OfferTypes();
        // Go clears the result and the count before it orders, so what is read afterwards belongs
        // to that order. The callback joins its type to the "!" of the data: "0!" or "1!".
        scripts.Run(
            "ConfigData.CommonConfig = {GetPortalCfg = function(id)"
            "    return {targetMap = id % 10, trigger_dist = 1}"
            "end}"
            "function Go(x, map)"
            "    result, answers = nil, 0 "
            "    return Orvex.CoreEntry.gAutoPathFindMgr:AutoMoveToPos({x = x, y = 0, z = 1}, map,"
            "        function(type, data) result, answers = type .. data.stringParameter, answers + 1 end,"
            "        Orvex.EventParameter.Get('!'))"
            "end",
            "@route");
        PlayerData::Instance().Attr().SetSpeed(5);
        Enter(5, 3);
    }

    CPlayerObject& Player() { return *CoreEntry::gActorMgr()->MainPlayer(); }
    /// The player is made anew in the map, as the server has it.
    void Enter(int map, float x, int reports = 1) {
        // The old player goes at once, before its successor is registered as the main player.
        if (CPlayerObject* old = CoreEntry::gActorMgr()->MainPlayer()) engine::DestroyNow(old->Owner());
        MapMgr::Instance().EnterMapId = map;
        CPlayerObject& player = engine::SceneObject::Create("player").Add<CPlayerObject>();
        CoreEntry::gActorMgr()->SetMainPlayer(&player);
        player.Init(1, 1, 7, "", false, false);
        player.GetNode().SetPosition({x, 0, 1});
        // The event comes when the new player stands in its place, because a route goes on from
        // there. It may be reported more than once, and the route has to bear that.
        for (; reports > 0; --reports) CoreEntry::gEventMgr()->TriggerEvent(GE_LOADSCENE_FINISH);
        Frame();
    }
    /// What the next portal does with who comes near.
    bool ReachPortal(float x) {
        // Less than 1 away is within the trigger_dist of every portal. Stopping here must leave
        // the route alive, while a stop on the way ends it.
        const bool isThere = RunUntil([&] { return std::abs(Player().GetPosition().x - x) < 1; }, 400);
        Player().StopMove(true);
        Frame();
        return isThere;
    }
    bool Go(float x, int map) { return engine::lua::LuaFunction<bool(float, int)>("Go")(x, map); }
    // Reads as empty while the Lua global is nil, which the tests take for "not answered yet".
    std::string Result() { return scripts.Globals().Get<std::string>("result"); }

    engine::lua::Environment scripts;
    std::optional<GridMap> grid;
};

}  // namespace

TEST_F(RouteTest, APlaceOnThisMapIsReachedAndTold) {
    EXPECT_TRUE(Go(12, 0));
    Pass(1);
    EXPECT_EQ(Result(), "");
    EXPECT_TRUE(RunUntil([&] { return !Result().empty(); }, 100));
    EXPECT_EQ(Result(), "0!");
    // The player stops at a corner beside the place, one unit short of it: 12 - 1 = 11.
    EXPECT_NEAR(Player().GetPosition().x, 11, 0.5f);
    EXPECT_EQ(Player().curActorState(), AS_STAND);
}

TEST_F(RouteTest, TheWayLeadsThroughPortals) {
    EXPECT_TRUE(Go(15, 7));
    ASSERT_TRUE(ReachPortal(18));
    // Nothing is ordered again after a change of map: the route itself has to find the portal at
    // 10 here, and the place at 15 in map 7. Both times the scene is reported twice.
    Enter(6, 3, 2);
    ASSERT_TRUE(ReachPortal(10));
    Enter(7, 3, 2);
    EXPECT_EQ(Result(), "");
    EXPECT_TRUE(RunUntil([&] { return !Result().empty(); }, 400));
    EXPECT_EQ(Result(), "0!");
}

TEST_F(RouteTest, APortalTakesWhoStandsInItAlready) {
    Player().GetNode().SetPosition({18, 0, 1});
    auto& portal = engine::SceneObject::Create("portal").Add<CPortalObject>();
    portal.GetNode().SetPosition({18, 0, 1});
    portal.Init(1, 56, 9, "", false, false);
    CoreEntry::gEntityMgr()->AddPortal(portal);
    // Counts the requests that the portal sends off.
    struct Ear : engine::Component {
        int asked = 0;
        void Hear(GameEvent, EventParameter*) { ++asked; }
    };
    auto& ear = engine::SceneObject::Create("ear").Add<Ear>();
    CoreEntry::gEventMgr()->AddListener(GE_CS_SEND_COLLECT, EventFunction::Of<&Ear::Hear>(&ear), false);
    Pass(1);
    // Standing in a portal is not enough; it asks only once a route leads through it, and then
    // once rather than in each frame.
    EXPECT_EQ(ear.asked, 0);
    EXPECT_TRUE(Go(15, 7));
    Pass(1);
    EXPECT_EQ(ear.asked, 1);
}

TEST_F(RouteTest, WhatEndsARouteIsTold) {
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"the player taps elsewhere", [&] { Player().MoveToPos({2, 0, 1}, true); }},
        {"the player stops", [&] { Player().StopMove(true); }},
        {"the player takes the stick",
         [&] {
             // The stick is first reported as pressed, then gives a direction, as in play.
             CoreEntry::gEventMgr()->TriggerEvent(GE_JOYSTICK_DOWN);
             Player().MoveToDir({-1, 0, 0});
         }},
        {"another map", [&] { Enter(8, 3); }},
        {"the next order", [&] { CoreEntry::gAutoPathFindMgr()->AutoMoveToPos({9, 0, 1}, 0, {}, nullptr, 1); }},
    };
    for (const auto& [name, interrupt] : cases) {
        Enter(5, 3);
        EXPECT_TRUE(Go(15, 7));
        Pass(1);
        EXPECT_EQ(Result(), "") << name;
        interrupt();
        // No frame is passed after the interruption, so the answer has to be given within the call
        // that ends the route.
        EXPECT_EQ(Result(), "1!") << name;
        // Nor does it go on later.
        Enter(6, 3);
        EXPECT_FALSE(Player().AutoPathFind()) << name;
    }
}

TEST_F(RouteTest, EachOrderIsAnsweredOnce) {
    auto& cells = Grid::Instance();
    // The test itself opens no cell again. Cases that close some therefore stand near the end, and
    // those after the four corners expect "1!" in any event.
    auto close = [&](int x, int z) { cells.SetCanWalk(*cells.At(x, z), false); };
    struct Case {
        const char* name;
        int map;
        // The first runs between the arrival in map 5 and the order, the second half a second into
        // the walk.
        std::function<void()> before, during;
        const char* answer;
    };
    // The corners are the cells diagonal to 12,1. With 11,2 closed another one serves; with all
    // four closed there is nowhere to stop.
    const Case cases[] = {
        {"arrives", 5, [] {}, [] {}, "0!"},
        {"is there already", 5, [&] { Player().GetNode().SetPosition({12, 0, 1}); }, [] {}, "0!"},
        {"is dead", 5, [&] { Player().EnterState({.state = AS_DEATH}); }, [] {}, "1!"},
        {"dies", 5, [] {}, [&] { Player().ChangeState(AS_DEATH); }, "1!"},
        {"is stunned", 5, [] {}, [&] { Player().ChangeState(AS_DIZZY); }, "1!"},
        {"isn't taken by the portal", 6, [] {}, [] {}, "1!"},
        {"is sent elsewhere", 5, [] {}, [&] { Player().MoveToPos({1, 0, 1}, true); }, "1!"},
        {"finds the nearest corner blocked", 5, [&] { close(11, 2); }, [] {}, "0!"},
        {"finds all four blocked", 5, [&] { close(11, 0), close(11, 2), close(13, 0), close(13, 2); }, [] {}, "1!"},
        {"finds no portal to that map", 8, [] {}, [] {}, "1!"},
        {"finds no way", 5, [&] { close(8, 0), close(8, 1), close(8, 2); }, [] {}, "1!"},
    };
    for (const Case& c : cases) {
        Enter(5, 3);
        c.before();
        EXPECT_TRUE(Go(12, c.map)) << c.name;
        // Even an order that is bound to fail, or is fulfilled already, returns true and is
        // answered later, not from within the call.
        EXPECT_EQ(Result(), "") << c.name;
        Pass(0.5f);
        c.during();
        // Long enough for a route that waits at a portal to give up: the 15 units from 3 to 18
        // take some 3 seconds at speed 5.
        Pass(14);
        EXPECT_EQ(Result(), c.answer) << c.name;
        // Checked at the end of the wait, so that a second answer after the first would show.
        EXPECT_EQ(scripts.Globals().Get<int>("answers"), 1) << c.name;
    }
}

TEST_F(RouteTest, AScriptMayOrderTheNextMoveWithTheSameData) {
    // The first call is made by hand and adds "!" alone; the arrivals at 12 and 6 add "0!" each,
    // and the empty list then ends the chain. The callback passes its own data on, so that must
    // still hold the "!" at the second arrival.
    scripts.Run(
        "places, heard = {12, 6}, ''"
        "function Next(type, data)"
        "    heard = heard .. type .. data.stringParameter "
        "    local x = table.remove(places, 1)"
        "    if x then Orvex.CoreEntry.gAutoPathFindMgr:AutoMoveToPos({x = x, y = 0, z = 1}, 0, Next, data, 1.5) end "
        "end "
        "Next('', Orvex.EventParameter.Get('!'))",
        "@next");
    auto heard = [&] { return scripts.Globals().Get<std::string>("heard"); };
    // Five characters are the whole of "!0!0!".
    EXPECT_TRUE(RunUntil([&] { return heard().size() == 5; }, 400));
    EXPECT_EQ(heard(), "!0!0!");
}

TEST_F(RouteTest, ATeleportLeadsToWholeUnits) {
    scripts.Run(
        "function Fly(x)"
        "    result = nil "
        "    return Orvex.CoreEntry.gAutoPathFindMgr:AutoFlyToPos({x = x, y = 0, z = 1.9}, 0,"
        "        function(type, data) result = type .. data.stringParameter end, Orvex.EventParameter.Get('!'))"
        "end",
        "@fly");
    auto fly = [](float x) { return engine::lua::LuaFunction<bool(float)>("Fly")(x); };
    EXPECT_TRUE(fly(15.9f));
    Pass(1);
    EXPECT_EQ(Result(), "");
    // The test puts the player down itself. 15.9 and 1.9 count as 15 and 1, and 14,0 is a corner
    // beside that place, so this is an arrival.
    Player().GetNode().SetPosition({14, 0, 0});
    Frame();
    EXPECT_EQ(Result(), "0!");

    // The flag marks a teleport under way and is cleared before the next order. From 14 to 11 no
    // teleport is needed, and the answer is there without a frame.
    MoveMsgHub::bFly = false;
    EXPECT_TRUE(fly(11));
    EXPECT_EQ(Result(), "0!") << "near enough to stay";
}

TEST_F(RouteTest, TheNextRoleDoesntGoOn) {
    EXPECT_TRUE(Go(15, 7));
    Pass(1);
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    Enter(6, 3);
    EXPECT_FALSE(Player().AutoPathFind());
    // Unlike the other endings, this one drops the route without a word, as the callback belonged
    // to the role that left.
    EXPECT_EQ(Result(), "");
}

TEST_F(RouteTest, OnlyAWayOfPortalsIsTaken) {
    auto& route = CrossScenePathFinder::Instance();
    EXPECT_TRUE(route.AnalysePath(5, 7));
    EXPECT_FALSE(route.AnalysePath(5, 8));
    // Portal 50 does lead to "map 0", so the search has to refuse 0 itself rather than rely on
    // finding no portal.
    EXPECT_FALSE(route.AnalysePath(5, 0)) << "a portal without a goal";
    // While a teleport is under way an order to walk is refused, and a route started directly
    // doesn't move the player either.
    MoveMsgHub::bFly = true;
    EXPECT_FALSE(Go(12, 0));
    route.StartPathFinder(5, {12, 0, 1}, false);
    EXPECT_FALSE(Player().AutoPathFind());
}
