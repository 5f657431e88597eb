/*
 * Keeps one current quest for each role and moves it on as requests, kills and gains come in.
 * Accept starts an offered quest, Talk and the callbacks for kills and gains feed Count, and
 * Finish pays for a quest that is met and puts the table's next one in its place. The callbacks
 * that need it hold the same Quests object by shared pointer, so it lives as long as they do.
 */
#include "demo/Quests.h"

#include <map>
#include <memory>

#include "client/net/records/Quests.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"

namespace demo {

using namespace Orvex;

namespace {

constexpr const char* table = "t_maintask";
constexpr int32_t first = 1;
constexpr int32_t talking = 1;  // a kind of quest
// These values go to the client as they are, so their order is part of the messages.
enum State : int32_t { offered, underWay, isMet };
constexpr uint32_t done = 0, refused = 1;

struct Quest {
    int32_t id = first;  // 0: there is no more
    int32_t state = underWay;
    int32_t count = 0;  // of what it asks for
};

class Quests {
public:
    explicit Quests(const Tables& tables) : m_tables(tables) {}

    // After the last quest the id is 0, and the list goes out empty with a count of 0.
    void List(GameLink& link) {
        const Quest& quest = Of(link);
        MsgData_sQueryQuestResult list;
        if (quest.id) {
            MsgData_sQuestInfo& info = list.questList.emplace_back();
            info.id = quest.id;
            info.state = quest.state;
            info.goalsList[0] = GoalOf(quest);
        }
        list.questListCount = static_cast<uint32_t>(list.questList.size());
        link.Send(NetMsgDef::S_QueryQuestResult, list);
    }

    void Accept(GameLink& link, int32_t id) {
        Quest& quest = Of(link);
        if (quest.id != id || quest.state != offered) return;
        quest.state = underWay;
        Tell<MsgData_sQueryUpdate>(link, NetMsgDef::S_QuestUpdate);
        Tell<MsgData_sQueryAdd>(link, NetMsgDef::S_QuestAdd);  // what is only offered was never added
    }

    // Talking hands Count the quest's own goal, so the comparison there holds and the state still
    // decides.
    void Talk(GameLink& link, int32_t id) {
        const Quest& quest = Of(link);
        if (quest.id == id && m_tables.Number(table, id, "kind") == talking) Count(link, GoalOf(quest).goalId);
    }

    /// The player has talked with, beaten or gathered one of that kind.
    void Count(GameLink& link, int32_t config) {
        Quest& quest = Of(link);
        if (!quest.id || quest.state != underWay || GoalOf(quest).goalId != config) return;
        // The list holds the goal's id and then how many it takes, 1 if that is left out. With {7,
        // 3} the third matching call makes the quest met, and the check of the state above stops
        // further counting.
        const std::vector<int> goal = m_tables.List(table, quest.id, "questGoals");
        if (++quest.count >= (goal.size() > 1 ? goal[1] : 1)) quest.state = isMet;
        Tell<MsgData_sQueryUpdate>(link, NetMsgDef::S_QuestUpdate);
    }

    // A refusal is answered too, but pays nothing and leaves the quest as it was.
    void Finish(GameLink& link, int32_t id) {
        Quest& quest = Of(link);
        MsgData_sFinishQuestResult result;
        result.id = static_cast<uint32_t>(id);
        result.result = quest.id == id && quest.state == isMet ? done : refused;
        link.Send(NetMsgDef::S_FinishQuestResult, result);
        if (result.result != done) return;
        link.Earn(m_tables.Number(table, id, "exp"), 0);
        MsgData_sQuestDele gone;
        gone.id = result.id;
        link.Send(NetMsgDef::S_QuestDel, gone);
        // Only id and state are given, so the count falls back to 0. The next quest stays offered
        // until Accept; a next of 0 ends the chain, and no list follows.
        quest = {static_cast<int32_t>(m_tables.Number(table, id, "next")), offered};
        if (quest.id) List(link);
    }

private:
    // The first access creates the entry with the defaults of Quest, so a new role has its first
    // quest under way without an Accept.
    Quest& Of(const GameLink& link) { return m_quests[link.role]; }

    MsgData_sQuestGoalInfo GoalOf(const Quest& quest) const {
        MsgData_sQuestGoalInfo goal;
        goal.goalId = m_tables.List(table, quest.id, "questGoals").front();
        goal.curCount = quest.count;
        return goal;
    }

    template <class Record>
    void Tell(GameLink& link, int16_t message) {
        const Quest& quest = Of(link);
        Record record;
        record.id = static_cast<uint32_t>(quest.id);
        record.state = quest.state;
        record.goalsList = {GoalOf(quest)};
        record.goalListCount = 1;
        link.Send(message, record);
    }

    // Held by reference: the tables have to outlive this object, and with it the callbacks.
    const Tables& m_tables;
    std::map<int64_t, Quest> m_quests;  // by role
};

}  // namespace

void AddQuests(GameServer& server, SceneWorld& world) {
    auto quests = std::make_shared<Quests>(world.Rows());
    server.On(NetMsgDef::C_QueryQuest, [quests](GameLink& link, const Request&) { quests->List(link); });
    server.On(NetMsgDef::C_AcceptQuest, [quests](GameLink& link, const Request& request) {
        quests->Accept(link, Unpacked<MsgData_cAcceptQuest>(request).questId);
    });
    server.On(NetMsgDef::C_QuestClick, [quests](GameLink& link, const Request& request) {
        quests->Talk(link, Unpacked<MsgData_cQuestClick>(request).questId);
    });
    server.On(NetMsgDef::C_GiveupQuest, [](GameLink& link, const Request& request) {
        MsgData_sGiveupQuestResult reply;
        reply.result = refused;  // the next ones follow from it
        reply.id = static_cast<uint32_t>(Unpacked<MsgData_cGiveUpQuest>(request).questId);
        link.Send(NetMsgDef::S_GiveupQuestResult, reply);
    });
    server.On(NetMsgDef::C_FinishQuest, [quests](GameLink& link, const Request& request) {
        quests->Finish(link, Unpacked<MsgData_cFinishQuest>(request).questId);
    });
    auto count = [quests](GameLink& link, int32_t config) { quests->Count(link, config); };
    server.OnKill(count);
    world.onGain = count;
}

}  // namespace demo
