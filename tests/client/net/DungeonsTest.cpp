/*
 * Plays the demo server's dungeons through a connected client. Requests go out through net, the
 * server's link tells where the role is and what it has gained, and Last keeps the newest answer
 * of a kind. SetUp brings the role to the first map, where each test starts. Hear has to come
 * before the request whose answer is awaited, or the answer finds no handler.
 */
#include "client/net/records/Dungeons.h"
#include "demo/GameMaps.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

/// The last record of its kind that came.
template <class Record>
struct Last : engine::Component {
    Record record;
    int count = 0;

    // A record of another type throws std::bad_cast here. The count tells a new answer from an old
    // one with the same content.
    void On(const MsgDataPtr& message) {
        record = dynamic_cast<Record&>(*message);
        ++count;
    }
};

class DungeonsTest : public NetFixture {
protected:
    void SetUp() override {
        ASSERT_TRUE(Connect());
        ASSERT_TRUE(Play("ann"));
        ASSERT_TRUE(Wait([&] { return Map() == demo::firstMap; }));
    }

    /// While the client is on the way into a map, too.
    template <class Call>
    auto With(Call call) {
        // The call runs under the server's lock, so it should be short and must not wait for the
        // server. It needs a link, which SetUp has made.
        demo::GameLink* own = nullptr;
        auto lock = server.Lock();
        server.ForEachLink([&](demo::GameLink& link) { own = &link; });
        return call(*own);
    }
    int32_t Map() {
        return With([](demo::GameLink& link) { return link.view.map; });
    }
    double Gold() {
        return With([](demo::GameLink& link) { return link.Gained().gold; });
    }
    void Beat(int monster) {
        With([&](demo::GameLink& link) { server.TellKill(link, monster); });
    }
    // Messages sent without a record of their own, such as those for leaving, go out with the
    // default one.
    template <class Record = MsgData_cQueryMonsterByPosition>
    bool Go(int16_t message, int32_t map, const Record& request = {}) {
        net->send(message, request);
        return Wait([&] { return Map() == map; });
    }

    template <class Record>
    Last<Record>& Hear() {
        auto& last = engine::SceneObject::Create("last").Add<Last<Record>>();
        net->bindMsgHandler(Record().Layout()->id, MsgHandler::Of<&Last<Record>::On>(&last));
        return last;
    }
};

}  // namespace

TEST_F(DungeonsTest, ALayerOfTheSecretOneOpensTheNext) {
    auto& info = Hear<MsgData_sResSimpleSecrectDuplInfo>();
    auto& end = Hear<MsgData_sSimpleSecrectDuplCom>();
    MsgData_cReqEnterSimpleSecrectDupl entry;
    // Layer 2 is asked for while it is closed, and layer 1 right behind it without a wait in
    // between.
    entry.id = 2;
    net->send(NetMsgDef::C_ReqEnterSimpleSecrectDupl, entry);
    entry.id = 1;
    ASSERT_TRUE(Go(NetMsgDef::C_ReqEnterSimpleSecrectDupl, demo::secretMap, entry)) << "the first alone is open";
    for (int wave = 0; wave < 5; ++wave) Beat(10001);
    ASSERT_TRUE(Wait([&] { return end.count == 1; }));
    EXPECT_EQ(info.record.counts, 2);
    EXPECT_EQ(info.record.simpleMaxLayerCount, 2);
    ASSERT_EQ(info.record.list.size(), 1u);
    EXPECT_EQ(info.record.list[0].nGrade, 3) << "nobody was faster";
    ASSERT_TRUE(Go(NetMsgDef::C_ReqExitSimpleSecrectDupl, demo::firstMap));

    // A cleared layer can be swept, for stamina.
    auto& sweep = Hear<MsgData_sSecretDungeonSweep>();
    MsgData_cSecretDungeonSweep request;
    // Only the sweep of layer 1 twice succeeds, with 0. Layer 2 isn't cleared, -1 and 9 are no
    // valid numbers of times, and after the two sweeps even one more is refused.
    for (auto [layer, times, result] : {std::tuple(2, 1, 1), {1, -1, 1}, {1, 9, 1}, {1, 2, 0}, {1, 1, 1}}) {
        request.id = layer;
        request.num = times;
        // Results repeat from row to row, so the answer is known by the count, which must be read
        // before sending.
        const int before = sweep.count;
        net->send(NetMsgDef::C_SecretDungeonSweep, request);
        ASSERT_TRUE(Wait([&] { return sweep.count > before; }));
        EXPECT_EQ(sweep.record.result, result) << layer << " x " << times;
    }
    EXPECT_EQ(info.record.tili, 60);
}

TEST_F(DungeonsTest, ExperienceGrowsWithEachMonsterAndEntriesEnd) {
    auto& info = Hear<MsgData_sWaterDungeonInfo>();
    auto& entry = Hear<MsgData_sWaterDungeonEnterResult>();
    // The nth monster of a run gives 25 * n, so five give 375 and the second run's two give 75,
    // which must not replace the better result.
    for (int monsters : {5, 2}) {
        ASSERT_TRUE(Go(NetMsgDef::C_WaterDungeonEnter, demo::waterMap));
        for (int i = 0; i < monsters; ++i) Beat(10001);
        ASSERT_TRUE(Go(NetMsgDef::C_WaterDungeonExit, demo::firstMap));
    }
    net->send(NetMsgDef::C_WaterDungeonEnter, MsgData_cQueryMonsterByPosition());
    ASSERT_TRUE(Wait([&] { return entry.count == 3; }));
    EXPECT_EQ(entry.record.result, 1) << "twice a day";
    EXPECT_EQ(info.record.exp, 25 * (1 + 2 + 3 + 4 + 5)) << "the best run stays";
}

TEST_F(DungeonsTest, TreasureIsInTheWoodAlone) {
    MsgData_cEnterTreasureDupl entry;
    entry.id = 1;
    // This kill is outside and comes before the gold is read, so the 315 are from the two kills
    // inside.
    Beat(10006);
    const double gold = Gold();
    ASSERT_TRUE(Go(NetMsgDef::C_EnterTreasureDupl, demo::treasureMap, entry));
    auto& bosses = Hear<MsgData_sTreasureUpdateBoss>();
    Beat(10001);
    Beat(10006);
    EXPECT_EQ(Gold(), gold + 315);
    // The count is checked first because items is empty until a record has come.
    EXPECT_TRUE(Wait([&] { return bosses.count > 0 && bosses.record.items[0].bossState == 1; })) << "it is beaten";
    EXPECT_TRUE(Go(NetMsgDef::C_QuitTreasureDupl, demo::firstMap));
}
