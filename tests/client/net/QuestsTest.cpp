/*
 * Plays against the in-process demo server and checks its quest bookkeeping as the client sees it.
 * The quest messages all end in one component that holds only the last quest told, so the test
 * sends a request and then runs frames until that component shows the expected id, state and
 * count. Kills are reported to the server directly instead of being fought.
 */
#include "demo/Quests.h"

#include "client/net/records/Quests.h"
#include "demo/SceneWorld.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

/// The quest as the server tells of it.
struct Quest : engine::Component {
    int id = 0, state = -1, count = 0;

    void OnList(const MsgDataPtr& message) { Take(dynamic_cast<MsgData_sQueryQuestResult&>(*message).questList.at(0)); }
    void OnAdd(const MsgDataPtr& message) { Take(dynamic_cast<MsgData_sQueryAdd&>(*message)); }
    void OnUpdate(const MsgDataPtr& message) { Take(dynamic_cast<MsgData_sQueryUpdate&>(*message)); }
    template <class Record>
    void Take(const Record& record) {
        id = static_cast<int>(record.id);
        state = record.state;
        // Only the first goal is watched, which is enough for quests that count one thing.
        count = record.goalsList[0].curCount;
    }
};

class QuestsTest : public NetFixture {};

}  // namespace

TEST_F(QuestsTest, TheServerCountsForEachRole) {
    demo::SceneWorld scene(server, "content");
    demo::AddQuests(server, scene);
    auto& quest = engine::SceneObject::Create("quest").Add<Quest>();
    ASSERT_TRUE(Connect());
    net->bindMsgHandler(NetMsgDef::S_QueryQuestResult, MsgHandler::Of<&Quest::OnList>(&quest));
    net->bindMsgHandler(NetMsgDef::S_QuestAdd, MsgHandler::Of<&Quest::OnAdd>(&quest));
    net->bindMsgHandler(NetMsgDef::S_QuestUpdate, MsgHandler::Of<&Quest::OnUpdate>(&quest));
    enum State { offered, underWay, isMet };
    // The count must match exactly, so leaving it out also demands that no progress has been made.
    auto comes = [&](int id, State state, int count = 0) {
        return Wait([&] { return quest.id == id && quest.state == state && quest.count == count; });
    };
    auto ask = [&]<class Record>(int16_t id, Record request, int questId) {
        request.questId = questId;
        net->send(id, request);
    };
    const int64_t role = Play("ann");
    net->send(NetMsgDef::C_QueryQuest, MsgData_cQueryQuest());
    ASSERT_TRUE(comes(1, underWay));
    // Had this been accepted, quest 1 would be over and the wait for its met state below would
    // fail.
    ask(NetMsgDef::C_FinishQuest, MsgData_cFinishQuest(), 1);  // too early
    ask(NetMsgDef::C_QuestClick, MsgData_cQuestClick(), 1);
    ASSERT_TRUE(comes(1, isMet, 1));
    ask(NetMsgDef::C_FinishQuest, MsgData_cFinishQuest(), 1);
    ASSERT_TRUE(comes(2, offered));

    // Wolves count from now on, and no others.
    auto beat = [&](int monster) {
        // The server works on threads of its own, so a direct call from the test needs its lock.
        auto lock = server.Lock();
        server.TellKill(*scene.LinkOf(role), monster);
    };
    // Quest 2 is not accepted yet, so this kill must not count: the wait below expects 0.
    beat(10001);
    ask(NetMsgDef::C_AcceptQuest, MsgData_cAcceptQuest(), 2);
    ASSERT_TRUE(comes(2, underWay));
    // Five kills, one of them another monster, make 4; the next wolf makes 5 and meets the goal.
    for (int monster : {10001, 10002, 10001, 10001, 10001}) beat(monster);
    EXPECT_TRUE(comes(2, underWay, 4));
    beat(10001);
    EXPECT_TRUE(comes(2, isMet, 5));

    net->send(NetMsgDef::C_LEAVE_GAME, MsgData_cQueryQuest());
    ASSERT_NE(Play("bea"), 0);
    net->send(NetMsgDef::C_QueryQuest, MsgData_cQueryQuest());
    // The component still holds quest 2 with a count of 5, so only a new answer from the server
    // can match.
    EXPECT_TRUE(comes(1, underWay)) << "another role has its own";
}
