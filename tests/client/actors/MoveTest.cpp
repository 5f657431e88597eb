/*
 * Drives actors over small drawn maps and checks where they go, which state they are in and what
 * the server is told. PlayerMoveTest works with a connected server: the player's mover sends a
 * report for each leg and stop, and Sent turns these into text. RemoteMoveTest goes the other way
 * and feeds server records through events into the movers of other actors. The last tests cover
 * agents that walk by themselves and a tap on the ground. Reports count in thousandths of a unit
 * and of a radian.
 */
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/movement/LocalPlayerMove.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/movement/MonsterMove.h"
#include "client/actors/movement/PlayerMove.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/actors/movement/TouchMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/MoveMsgHub.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RideData.h"
#include "client/net/records/Appearance.h"
#include "client/net/records/Scene.h"
#include "demo/Unpack.h"
#include "engine/core/Layers.h"
#include "engine/input/Input.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "tests/client/net/NetFixture.h"
#include "tests/support/client/GridMap.h"

using namespace Orvex;
using engine::Vec2;
using engine::Vec3;

namespace {

// The mover comes last, when the actor already has its ID and its place. Movers are found by ID,
// so two actors with the default 7 compete for the same records.
template <class Mover, class Kind>
Kind& MakeActor(Vec3 place, int64_t serverID = 7) {
    Kind& actor = engine::SceneObject::Create("actor").Add<Kind>();
    actor.Init(1, 1, serverID, "", false, false);
    actor.GetNode().SetPosition(place);
    UseMover<Mover>(actor);
    return actor;
}

// The box is 1 high and its centre lies half a unit lower, so its top is at `height`: for 2 the
// centre is at 1.5. It reaches from -10 to 30 in x and from -15 to 25 in z; beyond that there is
// no ground.
void AddGround(float height) {
    engine::NameLayers({"Default", "ignore", "ground"});
    engine::SceneObject& ground = engine::SceneObject::Create("ground");
    ground.layer = engine::LayerIndex("ground");
    ground.GetNode().SetPosition({10, height - 0.5f, 5});
    ground.Add<engine::BoxCollider>().SetSize({40, 1, 40});
}

/// Walks along corners end that near.
bool IsAt(const CActorObject& actor, Vec3 place) { return glm::distance(actor.GetPosition(), place) < 0.032f; }

/// The local player, and a server that hears of its moves.
class PlayerMoveTest : public NetFixture {
protected:
    PlayerMoveTest() { PlayerData::Instance().Attr().SetSpeed(5); }

    /// What the server has heard up to that many more stops.
    std::string Sent(int stops = 1) {
        std::string text;
        m_stops += stops;
        EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_MOVESTOP) >= m_stops; }));
        const std::vector<demo::Request> requests = server.Requests();
        for (; m_read < requests.size(); ++m_read) {
            const demo::Request& request = requests[m_read];
            if (request.id != NetMsgDef::C_MOVETO && request.id != NetMsgDef::C_MOVESTOP) continue;
            text += request.id == NetMsgDef::C_MOVETO ? "go" : "stop";
            // The body is read as 32-bit integers. A "go" gives the start and the goal, each as x
            // and z; a "stop" gives x, z and the direction.
            for (size_t at = 0; at + 4 <= request.body.size(); at += 4) {
                int32_t value;
                std::memcpy(&value, request.body.data() + at, 4);
                text += " " + std::to_string(value);
            }
            text += "\n";
        }
        return text;
    }

    engine::lua::Environment scripts;

private:
    int m_stops = 0;
    size_t m_read = 0;
};

}  // namespace

TEST_F(PlayerMoveTest, APathIsWalkedLegByLegAndReported) {
    ASSERT_TRUE(Connect());
    // The first row has the largest z, so '1' lies at z = 2.5 when the cells are one unit wide.
    // The block in the middle forces a way round it in two legs.
    GridMap map(*this, {"..1..", "s.#.g", "....."});
    AddGround(2);
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>(map.Corner('s'));
    ASSERT_TRUE(player.MoveToPos(map.Middle('g'), true));
    EXPECT_TRUE(player.AutoPathFind());
    EXPECT_EQ(player.curActorState(), AS_RUN);
    EXPECT_EQ(player.GetRestPathPos().size(), 2u);
    // 2.9 and 2.7 units at 5 a second.
    Pass(1);
    EXPECT_EQ(player.curActorState(), AS_RUN);
    EXPECT_NEAR(player.GetPosition().y, 2, 0.01f);
    EXPECT_TRUE(RunUntil([&] { return player.curActorState() == AS_STAND; }, 10));
    // The goal was the middle of the cell, (4.5, 1.5), but the way ends at the cell's corner, (4,
    // 1).
    EXPECT_TRUE(IsAt(player, {4, 2, 1}));
    EXPECT_FALSE(player.AutoPathFind());
    // The second leg is reported from 2486, 2492 and not from 2500, 2500, because a corner counts
    // as reached a little early. The final direction of 2.349 radians follows from that leg: about
    // 1.5 units along x and as many against z.
    EXPECT_EQ(Sent(), "go 0 1000 2500 2500\ngo 2486 2492 4000 1000\nstop 3982 1017 2349\n");
}

TEST_F(PlayerMoveTest, TheStickLeadsAheadAndAlongAWall) {
    ASSERT_TRUE(Connect());
    GridMap map(*this, {"....................", "s...................", "####################"}, 0.5f);
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>(map.Middle('s'));
    // A stick at rest must not start a walk.
    player.MoveToDir({0, 0, 0});
    EXPECT_EQ(static_cast<int>(player.m_move->Status()), static_cast<int>(MoveStatus::Stopped));
    // Fifty frames of 0.02 s are one second, so 5 units at a speed of 5.
    for (int frame = 0; frame < 50; ++frame) {
        player.MoveToDir({1, 0, 0});
        Frame(0.02f);
    }
    EXPECT_NEAR(player.GetPosition().x, 5.5f, 0.5f);
    // The direction points into the wall below, and just the part along it can be walked: about 2
    // units in this second.
    for (int frame = 0; frame < 50; ++frame) {
        player.MoveToDir({0.6f, 0, -0.8f});
        Frame(0.02f);
    }
    // At two fifths of the speed.
    EXPECT_GT(player.GetPosition().x, 6);
    EXPECT_LT(player.GetPosition().x, 8);
    EXPECT_GT(player.GetPosition().z, 0.5f);
    player.StopMove(true);
    const std::string sent = Sent();
    // The number of reports depends on how the way is cut up, so the test asks for a minimum of
    // four lines, the stop included.
    EXPECT_GE(std::count(sent.begin(), sent.end(), '\n'), 4) << sent;
}

TEST_F(PlayerMoveTest, InADeadEndTheStickIsNotReported) {
    ASSERT_TRUE(Connect());
    GridMap map(*this, {"#####", "#s...", "#####"});
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>(map.Middle('s'));
    // The cell to the left is blocked, so a second of steering must neither start a run nor send a
    // "go". The one report is the stop that the test orders itself, at the middle of the cell (1,
    // 1).
    for (int frame = 0; frame < 50; ++frame) {
        player.MoveToDir({-1, 0, 0});
        Frame(0.02f);
    }
    EXPECT_EQ(player.curActorState(), AS_STAND);
    player.m_move->Stop();
    EXPECT_EQ(Sent(), "stop 1500 1500 0\n");
}

TEST_F(PlayerMoveTest, LongWaysAreRiddenAndADeathEndsTheRide) {
    ASSERT_TRUE(Connect());
    scripts.Run("ConfigData = {ConstsConfig = {NameToValue = {mountDistance = {val1 = 20}}}}", "@mounts");
    GridMap map(*this, {std::string(60, '.')});
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>({40.5f, 0, 0.5f});
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    // Searches from the newest request backwards. -1 means that no change of riding has been asked
    // for yet.
    auto lastAsked = [&] {
        const auto requests = server.Requests();
        auto last =
            std::ranges::find(requests.rbegin(), requests.rend(), NetMsgDef::C_CHANGE_RIDE_STATE, &demo::Request::id);
        return last == requests.rend() ? -1 : int{demo::Unpacked<MsgData_cChangeRideState>(*last).RideState};
    };
    // The limit is 20 units. From 40.5 the first goal is 2 away and brings no request; the second
    // is 25 away and asks for the mount with state 1.
    for (auto [x, state] : {std::pair{42.5f, -1}, {15.5f, 1}}) {
        ASSERT_TRUE(player.MoveToPos({x, 0, 0.5f}, true));
        player.ReqRideHorse();
        player.m_move->Stop();
        Sent();  // the server has heard all before the stop
        EXPECT_EQ(lastAsked(), state) << x;
    }
    // Puts the player on a mount without the server's part, so that the death has a ride to end;
    // the request must then carry the state 0.
    RideData::Instance().mRideState = 1;
    player.mMount = engine::SceneObject::Create("horse");
    player.mOnHorse = true;
    player.OnDead(0, nullptr, nullptr, nullptr);
    EXPECT_TRUE(Wait([&] { return lastAsked() == 0; }));
}

// Tries five directions at six combinations of frame rate and speed. The pace along the wall may
// depend on the angle but not on the length of a frame.
TEST_F(PlayerMoveTest, AlongAWallTheSpeedIsEven) {
    std::vector<std::string> rows(6, std::string(60, '.'));
    rows.push_back("s" + std::string(59, '.'));
    rows.push_back(std::string(60, '#'));
    GridMap map(*this, rows, 0.5f);
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>(map.Middle('s'));
    // Degrees by which the stick turns from along the wall towards it, with the part of the full
    // speed that is expected. Up to 20 degrees nothing is lost; from 45 on it is 0.43, so 2.15 of
    // 5 and 3.44 of 8.
    const std::pair<float, float> cases[] = {{0, 1}, {20, 1}, {45, 0.43f}, {60, 0.43f}, {85, 0.43f}};
    const std::pair<int, float> paces[] = {{4, 5}, {10, 5}, {30, 5}, {144, 5}, {4, 8}, {30, 8}};  // on foot, and riding
    for (auto [degrees, part] : cases) {
        for (auto [frames, full] : paces) {
            PlayerData::Instance().Attr().SetSpeed(full);
            // Ends the run of the case before, so that the new one starts from rest at the same
            // cell.
            player.StopMove(true);
            player.GetNode().SetPosition(map.Middle('s'));
            const float seconds = 1 / static_cast<float>(frames);
            // The start values lie outside what can be measured: the fastest pace is 8. The first
            // measured frame replaces both.
            float least = 10, most = 0;
            for (int frame = 0; frame < 2 * frames; ++frame) {
                const Vec3 before = player.GetPosition();
                // The turn is made from a yaw of 90 degrees, which looks along x; a larger yaw
                // leans towards negative z, where the wall is.
                player.MoveToDir(engine::FromEuler({0, 90 + degrees, 0}) * engine::forwardAxis);
                Frame(seconds);
                EXPECT_EQ(player.curActorState(), AS_RUN) << degrees << " degrees, " << frames << " frames";
                if (frame < frames) continue;  // it has still to come to the wall
                const float speed = glm::distance(before, player.GetPosition()) / seconds;
                least = std::min(least, speed);
                most = std::max(most, speed);
            }
            EXPECT_NEAR(least, full * part, 0.1f) << degrees << " degrees, " << frames << " frames";
            EXPECT_NEAR(most, full * part, 0.1f) << degrees << " degrees, " << frames << " frames";
        }
    }
}

TEST_F(PlayerMoveTest, TheStickLeadsOnFromWhereverThePlayerIs) {
    GridMap map(*this, std::vector<std::string>(40, std::string(40, '.')), 0.5f);
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>({3, 0, 3});
    // Steers along z for the given time at 50 frames a second and returns where the player ends
    // up; 0.4 s are 20 frames and about 2 units.
    auto steer = [&](float seconds) {
        for (int frame = 0; frame < static_cast<int>(seconds * 50); ++frame) {
            player.MoveToDir({0, 0, 1});
            Frame();
        }
        return player.GetPosition();
    };
    // After a tap into the same direction, and after a way round the corner.
    ASSERT_TRUE(player.MoveToPos({3, 0, 12}, true));
    Pass(0.1f);
    EXPECT_LT(glm::distance(steer(0.4f), {3, 0, 5.5f}), 0.4f);
    EXPECT_LE(player.GetRestPathPos().back().z, 9);
    // Something places it elsewhere, while it runs and after a stop.
    player.GetNode().SetPosition({9, 0, 4});
    EXPECT_LT(glm::distance(steer(0.4f), {9, 0, 6}), 0.4f);
    player.StopMove(true);
    player.GetNode().SetPosition({15, 0, 4});
    EXPECT_LT(glm::distance(steer(0.4f), {15, 0, 6}), 0.4f);
}

TEST_F(PlayerMoveTest, WhoIsNoLongerSteeredStops) {
    GridMap map(*this, std::vector<std::string>(40, std::string(40, '.')), 0.5f);
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>({3, 0, 3});
    for (int frames : {4, 10, 60}) {
        player.GetNode().SetPosition({3, 0, 3});
        // A single push of the stick. With no further one the run must end within the second that
        // follows, after less than 2.3 units, whatever the frame rate.
        player.MoveToDir({0, 0, 1});
        for (int frame = 0; frame < frames; ++frame) Frame(1 / static_cast<float>(frames));
        EXPECT_EQ(player.curActorState(), AS_STAND) << frames << " frames a second";
        EXPECT_LT(player.GetPosition().z, 5.3f) << frames << " frames a second";
    }
}

// The link brings the reports each tenth of a second.
TEST_F(PlayerMoveTest, AnotherFollowsItsReportsInOneRun) {
    ASSERT_TRUE(Connect());
    std::vector<std::string> rows(20, std::string(80, '.'));
    rows.push_back("s" + std::string(79, '.'));
    rows.push_back(std::string(80, '#'));
    GridMap map(*this, rows, 0.5f);
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>(map.Middle('s'));
    auto& other = MakeActor<ServerPlayerMove, COtherPlayer>(map.Middle('s'), 8);
    other.m_BaseAttr->SetSpeed(5);
    // What the server heard before the run is skipped.
    size_t read = server.Requests().size();
    std::vector<demo::Request> told;
    int changes = 0;
    double brought = 0;
    ACTOR_STATE state = AS_RUN;
    for (int frame = 0; frame < 200; ++frame) {
        player.MoveToDir(frame < 100 ? Vec3(1, 0, 0) : Vec3(0.6f, 0, -0.8f));  // then along the wall
        // Sent after the frame's moves on the same connection, so once the server has counted this
        // frame's turn it has the moves as well.
        Frame();
        // The turn comes after all that was reported in this frame.
        player.m_move->SendDirection2Server(engine::noRotation);
        ASSERT_TRUE(WaitUntil([&] { return server.CountRequests(NetMsgDef::C_CHANGEDIR) > frame; }, 5));
        const std::vector<demo::Request> requests = server.Requests();
        for (; read < requests.size(); ++read)
            if (requests[read].id == NetMsgDef::C_MOVETO) told.push_back(requests[read]);
        // Hands over what has gathered in the meantime, at most every 0.1 s. The other player thus
        // has to bridge several frames without news.
        if (engine::Now() - brought >= 0.1) {
            brought = engine::Now();
            for (const demo::Request& request : std::exchange(told, {})) {
                const auto move = demo::Unpacked<MsgData_cMoveTo>(request);
                // The report's thousandths become units: 12000 is 12.
                dynamic_cast<ServerPlayerMove&>(*other.m_move).OnMoveTo({}, Vec2(move.DestX, move.DestY) * 0.001f);
            }
        }
        // The first frames are left out, as the other can't run before the first reports arrive.
        // After that each change of state would be a visible stumble between running and standing.
        if (frame > 10 && std::exchange(state, other.curActorState()) != state) ++changes;
    }
    EXPECT_EQ(changes, 0);
    EXPECT_LT(glm::distance(player.GetPosition(), other.GetPosition()), 2);
}

TEST_F(PlayerMoveTest, WhoIsPlacedElsewhereStopsThere) {
    ASSERT_TRUE(Connect());
    MoveMsgHub::Instance().Init();
    GridMap map(*this, {"s........"});
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>(map.Corner('s'));
    CoreEntry::gActorMgr()->AddActorObj(&player);
    ASSERT_TRUE(player.MoveToPos({8, 0, 0}, true));
    Frame();
    // Acts as the server's order to put the role 7 elsewhere. PosX is given in units, while the
    // reports count thousandths: 5 comes back as 5000.
    auto place = [](double x) {
        auto change = std::make_shared<MsgData_sChangePos>();
        change->RoleID = 7;
        change->PosX = x;
        CoreEntry::gEventMgr()->TriggerEvent(GE_CHANGE_POS, EventParameter::Get(change));
    };
    place(5);
    // The walk along x was under way, so its "go" comes first; the stop then carries the new place
    // and the old direction, a quarter turn.
    EXPECT_EQ(Sent(), "go 0 0 8000 0\nstop 5000 0 1570\n");
    place(3);
    EXPECT_EQ(Sent(), "stop 3000 0 1570\n") << "though it stood: its last stop may still be under way";
}

TEST_F(PlayerMoveTest, WhereWayPointsGiveNothingTheCellsLeadOn) {
    // The way from 's' to 'g' leads up or down and around through the fifth column. The sixth
    // column is blocked in every row, so 'h' can't be reached at all.
    GridMap map(*this, {".....#...", ".###.#...", "s#g..#.h.", ".###.#...", ".....#..."});
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>(map.Middle('s'));
    // Sent anew in each frame, as who fights by itself is.
    EXPECT_TRUE(RunUntil([&] { return player.MoveToPos(map.Middle('g'), true), IsAt(player, map.Corner('g')); }, 300));
    EXPECT_FALSE(player.MoveToPos(map.Middle('h'), true));
    EXPECT_EQ(player.curActorState(), AS_STAND);
    // A move that fails leaves the actor standing, but in the stance that fits: the fighting one
    // while an attack goes on.
    player.m_IsInAttack = true;
    EXPECT_FALSE(player.MoveToPos(map.Middle('h'), true));
    EXPECT_EQ(player.curActorState(), AS_STAND_ATTACK);
}

TEST_F(PlayerMoveTest, NobodyReportsTheOpponent) {
    ASSERT_TRUE(Connect());
    GridMap map(*this, {"s...g"});
    // This one has the mover that reports for the local player, yet on an actor of another kind;
    // the kind must keep it from reporting. The robot uses a purely local mover.
    auto& opponent = MakeActor<MainPlayerMove, COtherPlayer>(map.Middle('s'), 8);
    auto& robot = MakeActor<LocalPlayerMove, COtherPlayer>(map.Middle('s'), 9);
    for (CActorObject* actor : std::initializer_list<CActorObject*>{&opponent, &robot}) {
        EXPECT_TRUE(actor->MoveToPos(map.Middle('g'), true));
        EXPECT_TRUE(RunUntil([&] { return actor->curActorState() == AS_STAND; }, 200));
        EXPECT_TRUE(IsAt(*actor, map.Corner('g')));
    }
    // The player's stop is the first that the server hears.
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>({1, 0, 0.25f});
    // If either walk had been reported, its lines would stand before this stop in the text.
    player.m_move->Stop();
    EXPECT_EQ(Sent(), "stop 1000 250 0\n");
}

TEST_F(PlayerMoveTest, WhoHearsOfTheEndMayOrderTheNextMove) {
    ASSERT_TRUE(Connect());
    GridMap map(*this, {"s...g...h"});
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>(map.Corner('s'));
    struct Next : engine::Component {
        CPlayerObject* player;
        Vec3 place;
        int ends = 0;
        void Hear(GameEvent, EventParameter*) {
            // Counts just those events that come with the path ended and the mover at rest. On the
            // second one it orders a new move from within the event, so the mover must already
            // have finished its own stop by then.
            if (!player->AutoPathFind() && player->m_move->Status() == MoveStatus::Stopped && ++ends == 2)
                player->MoveToPos(place, true);
        }
    };
    Next& next = engine::SceneObject::Create("next").Add<Next>();
    next.player = &player;
    next.place = map.Middle('h');
    CoreEntry::gEventMgr()->AddListener(GE_AUTO_PATH_FIND_STATE, EventFunction::Of<&Next::Hear>(&next), false);
    ASSERT_TRUE(player.MoveToPos(map.Middle('g'), true));
    EXPECT_TRUE(RunUntil([&] { return IsAt(player, map.Corner('h')); }, 200));
    // The new leg starts at 3999, where the first one ended, and each walk has its own stop; that
    // is why two are awaited.
    EXPECT_EQ(Sent(2), "go 0 0 4000 0\nstop 3999 0 1570\ngo 3999 0 8000 0\nstop 7999 0 1570\n");
}

namespace {

class RemoteMoveTest : public testing::Test, public ClientWorld {
protected:
    RemoteMoveTest() { MoveMsgHub::Instance().Init(); }

    /// The server tells of the actor 7. The values are the record's last fields.
    template <class Record>
    static void Get(GameEvent ge, std::initializer_list<int32_t> values) {
        auto record = std::make_shared<Record>();
        MoveOf(*record, std::data(values));
        CoreEntry::gEventMgr()->TriggerEvent(ge, EventParameter::Get(record));
    }

private:
    static void MoveOf(MsgData_sOtherMoveTo& move, const int32_t* value) {
        move.RoleID = 7;
        move.DestX = value[0];
        move.DestY = value[1];
    }
    static void MoveOf(MsgData_sMonsterMoveTo& move, const int32_t* value) {
        move.RoleID = 7;
        move.DestX = value[0];
        move.DestY = value[1];
    }
    static void MoveOf(MsgData_sOtherMoveStop& stop, const int32_t* value) {
        stop.RoleID = 7;
        stop.StopX = value[0];
        stop.StopY = value[1];
        stop.Dir = value[2];
    }
    static void MoveOf(MsgData_sOtherChangeDir& turn, const int32_t* value) {
        turn.GUID = 7;
        turn.Dir = value[0];
    }
};

}  // namespace

TEST_F(RemoteMoveTest, ActorsGoWhereTheServerSays) {
    AddGround(1);
    auto& actor = MakeActor<ServerPlayerMove, COtherPlayer>({1, 1, 1}, 7);
    actor.m_BaseAttr->SetSpeed(5);
    // The goal comes in thousandths, so the actor heads for x = 12, z = 1.
    Get<MsgData_sOtherMoveTo>(GE_OTHER_MOVE_TO, {12000, 1000});
    EXPECT_EQ(actor.curActorState(), AS_RUN);
    Pass(1);
    EXPECT_NEAR(actor.GetPosition().x, 6.5f, 0.01f);  // 1.1 times its speed
    actor.GetNode().SetPosition({6.5f, 1, 4});        // pushed aside
    // Pushed to z = 4, it must steer back to its goal from there instead of keeping its old
    // heading.
    Pass(0.5f);
    EXPECT_LT(actor.GetPosition().z, 3);
    EXPECT_TRUE(RunUntil([&] { return actor.curActorState() == AS_STAND; }, 100));
    EXPECT_TRUE(IsAt(actor, {12, 1, 1}));

    Get<MsgData_sOtherMoveStop>(GE_OTHER_MOVE_STOP, {12000, 1000, 1571});
    Frame();
    EXPECT_EQ(actor.curActorState(), AS_STAND);
    EXPECT_NEAR(actor.GetNode().Euler().y, 90, 0.1f);
    // The turn gives its direction in whole radians, so 1 is 57.3 degrees, while the stop above
    // gives thousandths: 1571 is 90 degrees.
    Get<MsgData_sOtherChangeDir>(GE_OTHER_CHANGE_DIR, {1});
    EXPECT_NEAR(actor.GetNode().Euler().y, 57.3f, 0.1f);

    // As exactly as a float has it, it isn't quite there.
    actor.GetNode().SetPosition({12, 1, 81});
    ASSERT_NE(81000 * 0.001f, 81.0f);
    // The stop lies a rounding error away from where the actor stands. That must not count as a
    // way still to go and set it running.
    Get<MsgData_sOtherMoveStop>(GE_OTHER_MOVE_STOP, {12000, 81000, 0});
    Pass(0.1f);
    EXPECT_EQ(actor.curActorState(), AS_STAND);
}

TEST_F(RemoteMoveTest, OnlyPlayersRunOnForTheNextWord) {
    for (bool isPlayer : {true, false}) {
        CActorObject& actor = isPlayer
                                  ? static_cast<CActorObject&>(MakeActor<ServerPlayerMove, COtherPlayer>({1, 0, 1}))
                                  : MakeActor<ServerPlayerMove, CMonsterObject>({1, 0, 1});
        actor.m_BaseAttr->SetSpeed(5);
        // A way of 0.1 units is done in far less than 0.1 s. A player then stays in its run for a
        // moment, a monster stands at once, and after 0.4 s both stand.
        Get<MsgData_sOtherMoveTo>(GE_OTHER_MOVE_TO, {1100, 1000});
        Pass(0.1f);
        EXPECT_EQ(actor.curActorState(), isPlayer ? AS_RUN : AS_STAND);
        Pass(0.3f);
        EXPECT_EQ(actor.curActorState(), AS_STAND);
        // Frees the ID 7 right away; otherwise the next round's records would go to this actor.
        engine::DestroyNow(actor.Owner());
    }
}

TEST_F(RemoteMoveTest, TheDeadStayWhereTheyAre) {
    auto& monster = MakeActor<ServerPlayerMove, CMonsterObject>({1, 0, 1}, 7);
    // Death comes before the order to move. The order must change neither the state nor the place.
    monster.EnterState({.state = AS_DEATH});
    Get<MsgData_sMonsterMoveTo>(GE_MONSTER_MOVE_TO, {9000, 1000});
    Pass(0.5f);
    EXPECT_EQ(monster.curActorState(), AS_DEATH);
    EXPECT_EQ(monster.GetPosition(), Vec3(1, 0, 1));
}

TEST_F(RemoteMoveTest, AnIdKeepsItsFirstMoverUntilThatIsDisabled) {
    auto& first = MakeActor<ServerPlayerMove, CMonsterObject>({1, 0, 1}, 7);
    auto& second = MakeActor<ServerPlayerMove, CMonsterObject>({1, 0, 1}, 7);
    // Sends one move to the ID 7 and tells which of the two actors runs afterwards.
    auto order = [&] {
        Get<MsgData_sMonsterMoveTo>(GE_MONSTER_MOVE_TO, {9000, 1000});
        return std::pair(first.curActorState() == AS_RUN, second.curActorState() == AS_RUN);
    };
    EXPECT_EQ(order(), std::pair(true, false));
    // Switching off the second must not take the ID from the first, which holds it.
    second.Owner().SetActive(false);
    first.m_move->Stop();
    EXPECT_EQ(order(), std::pair(true, false));
    second.Owner().SetActive(true);
    first.Owner().SetActive(false);
    // The ID is free once the first is disabled, and the second claims it by being given its mover
    // again.
    UseMover<ServerPlayerMove>(second);
    EXPECT_TRUE(order().second);
}

TEST_F(RemoteMoveTest, AgentsTellOfTheirWalks) {
    struct Listener : engine::Component {
        std::string heard;
        void Hear(GameEvent ge, EventParameter*) { heard += ge == GE_ACTOR_MOVE_BEGIN ? "begin " : "end "; }
    };
    AddGround(0);
    Listener& listener = engine::SceneObject::Create("listener").Add<Listener>();
    for (GameEvent ge : {GE_ACTOR_MOVE_BEGIN, GE_ACTOR_MOVE_END})
        CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&Listener::Hear>(&listener), false);
    // Runs the same walk with both kinds of agent mover. The cast to the common base gives the
    // conditional expression one type.
    for (bool byItself : {false, true}) {
        engine::SceneObject& object = engine::SceneObject::Create("monster");
        object.GetNode().SetPosition({1, 0, 1});
        object.Add<engine::NavMeshAgent>();
        IMove& mover = byItself ? static_cast<IMove&>(object.Add<MonsterMoveEx>()) : object.Add<MonsterMove>();
        mover.Init();
        Frame();
        mover.MovePos({4, 0, 1});
        EXPECT_TRUE(RunUntil([&] { return listener.heard == "begin end "; }, 200)) << byItself << listener.heard;
        EXPECT_NEAR(object.GetNode().Position().x, 4, 0.1f);
        listener.heard.clear();

        // A walk of 3 units that is broken off after 0.5 s. The stop must send the end event
        // itself, and in the following second neither another event nor a step may come.
        mover.MovePos({1, 0, 1});
        Pass(0.5f);
        mover.Stop(true);
        const float stoppedAt = object.GetNode().Position().x;
        Pass(1);
        EXPECT_EQ(listener.heard, "begin end ") << byItself;
        EXPECT_GT(stoppedAt, 1.2f);
        EXPECT_EQ(object.GetNode().Position().x, stoppedAt);
        listener.heard.clear();
    }
}

TEST_F(RemoteMoveTest, AFingerOnTheGroundCallsForThePlayer) {
    AddGround(0);
    CoreEntry::SetInFightScene(true);
    auto& player = MakeActor<MainPlayerMove, CPlayerObject>({1, 0, 1});
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    engine::SceneObject& eye = engine::SceneObject::Create("MainCamera");
    eye.tag = "MainCamera";
    eye.GetNode().SetPosition({5, 20, 5});
    // The camera looks straight down from a height of 20, so that the point on the screen leads
    // back to the chosen point on the ground.
    eye.GetNode().SetEuler({90, 0, 0});
    auto& camera = eye.Add<engine::Camera>();
    engine::lua::Environment scripts;
    scripts.OfferTypes();
    // Stores the place only when the second argument is true.
    scripts.Run("function Tapped(pos, changes) place = changes and pos end", "@tap");
    TouchMove& touch = engine::SceneObject::Create("taps").Add<TouchMove>();
    touch.SetCallbackMoveFun(TouchMove::gc_MoveToPos(scripts.Find("Tapped")));
    Frame();
    EXPECT_TRUE(player.m_bAutoMove);

    // Worked out backwards: the screen point is the one under which (7, 0, 3) lies, and the script
    // must get that place back within 0.1 units.
    const Vec3 onScreen = camera.WorldToScreen({7, 0, 3});
    engine::Input::FeedTouch(1, engine::TouchPhase::Began, {onScreen.x, onScreen.y});
    Frame();
    EXPECT_LT(glm::distance(scripts.Globals().Get<Vec3>("place"), Vec3(7, 0, 3)), 0.1f);
    // A finger on the screen takes the player out of its automatic movement; two frames after the
    // finger has lifted it must be on again.
    EXPECT_FALSE(player.m_bAutoMove);
    engine::Input::FeedTouch(1, engine::TouchPhase::Ended, {onScreen.x, onScreen.y});
    Frame();
    Frame();
    EXPECT_TRUE(player.m_bAutoMove);
}
