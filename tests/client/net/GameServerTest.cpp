/*
 * Tests the demo server that the client tests run against: how it treats a receiver that doesn't
 * read, where it places arriving players, and how it moves them on between requests. Plain sockets
 * serve as extra players where only a link is needed, while the walking test plays through the
 * real client and steps the server's clock by hand.
 */
#include "demo/GameServer.h"

#include "client/net/records/Dungeons.h"
#include "client/net/records/Scene.h"
#include "demo/GameMaps.h"
#include "engine/io/Tcp.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

class GameServerTest : public NetFixture {
protected:
    /// Others, who only connect.
    void Join(size_t count) {
        for (size_t i = 0; i < count; ++i) {
            others.push_back(std::make_unique<engine::TcpSocket>());
            others.back()->Connect("127.0.0.1", server.Port(), 5);
        }
        // A finished Connect doesn't mean that the server already has its link object, so wait
        // until all are listed. The count is exact, so no other links may be open.
        ASSERT_TRUE(WaitUntil([&] { return Links().size() == count; }));
    }
    // The pointers belong to the server and are good only as long as it keeps the links.
    std::vector<demo::GameLink*> Links() {
        std::vector<demo::GameLink*> links;
        server.ForEachLink([&](demo::GameLink& link) { links.push_back(&link); });
        return links;
    }
    template <class Record>
    void Ask(const Record& record) {
        const int16_t id = record.Layout()->id;
        // Counted before sending, so that an earlier request with the same ID isn't taken for this
        // one.
        const int before = server.CountRequests(id);
        net->send(id, record);
        ASSERT_TRUE(Wait([&] { return server.CountRequests(id) > before; }));
    }

    std::vector<std::unique_ptr<engine::TcpSocket>> others;
};

}  // namespace

TEST_F(GameServerTest, WhoTakesNothingLosesTheLinkInsteadOfHoldingUpEverybody) {
    server.Patience = 0.1f;
    Join(1);
    // 64 MiB for a socket that never reads: more than the buffers on the way take, so sending
    // stalls until the patience of 0.1 seconds runs out.
    server.SendBytes(engine::Bytes(64 << 20));
    EXPECT_TRUE(WaitUntil([&] { return Links().empty(); }));
}

TEST_F(GameServerTest, PlayersArriveBesideOneAnotherOnOpenGround) {
    constexpr double wall = 48.5;
    server.IsOpen = [](int32_t, double x, double) { return x < wall; };
    Join(5);
    // Held while the test reads and changes links, which the server's own threads use as well.
    auto lock = server.Lock();
    for (demo::GameLink* link : Links()) {
        link->EnterMap(demo::EntryOf(demo::firstMap));
        EXPECT_LT(link->view.x, wall);
        // The place the client is told and the one the server keeps must be the same.
        EXPECT_EQ(link->view.x, link->entry.PosX);
        for (demo::GameLink* other : Links())
            if (other != link) EXPECT_GE(std::hypot(other->view.x - link->view.x, other->view.z - link->view.z), 1.5);
    }
    demo::GameLink& last = *Links().back();
    last.life = 50;
    // A visit to another map also restores full life, and the players left on the first map don't
    // push the arrival aside.
    demo::Visit(last, demo::bossMap, MsgData_sBackEnterResultPersonalBoss());
    EXPECT_EQ(last.life, demo::GameLink::fullLife);
    EXPECT_EQ(last.view.x, demo::WithPlace(demo::EntryOf(demo::bossMap), last.Rows()).PosX) << "nobody else is there";
}

TEST_F(GameServerTest, PlayersAreWhereTheirWayHasLedThemMeanwhile) {
    ASSERT_TRUE(Connect());
    ASSERT_NE(Play("ann"), 0);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_MAINPLAYERENTERSCEN) > 0; }));
    demo::GameLink& ann = *Links().at(0);
    constexpr int32_t ride = 6;
    struct Case {
        const char* what;
        std::function<void()> happens;
        double z;  // after two seconds
    };
    // Each case walks again from z 10 towards 40 for two seconds. On foot that makes 6 a second,
    // hence 22; mounted 8, hence 26. The dead stay at 10, and a stop holds the place it names, 11.
    for (const Case& c : {Case{"on foot", [] {}, 22},
                          {"mounted", [&] { ann.Show(ride, 1); }, 26},
                          {"on foot again", [&] { ann.Show(ride, 0); }, 22},
                          {"dead", [&] { ann.life = 0; }, 10},
                          {"revived", [&] { ann.life = 1; }, 22},
                          {"stopped",
                           [&] {
                               MsgData_cMoveStop stop;
                               stop.StopX = 10000;
                               stop.StopY = 11000;
                               Ask(stop);
                           },
                           11}}) {
        SCOPED_TRACE(c.what);
        MsgData_cMoveTo way;
        way.SrcX = way.SrcY = way.DestX = 10000;
        way.DestY = 40000;
        Ask(way);
        c.happens();
        server.WalkPlayers(2);
        EXPECT_DOUBLE_EQ(ann.view.z, c.z);
    }
    MsgData_cMoveTo way;
    way.DestX = 5000;
    Ask(way);
    // Three seconds at 6 a second would reach 18, but the way ends at 5.
    for (int i = 0; i < 3; ++i) server.WalkPlayers(1);
    EXPECT_EQ(ann.view.x, 5) << "no farther than it leads";
}
