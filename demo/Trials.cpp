/*
 * Runs the two kinds of solo dungeon and keeps each role's progress in them. A request to enter
 * checks the entries left and moves the role to the map; the entry is used up when the fight is
 * won, not on the way in. Kills arrive through the one handler at the end of AddTrials, which goes
 * by the map the role is on. A won stage gets a rating, which opens the next stage's daily entries
 * and allows sweeping, that is, taking the reward without a fight.
 */
#include <algorithm>
#include <ctime>

#include "client/net/records/Dungeons.h"
#include "client/net/records/StageDungeons.h"
#include "demo/Features.h"
#include "demo/GameMaps.h"
#include "demo/RoleState.h"

/// Dungeons that a role fights alone: a boss, and two stages of a chapter.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t done = 0, refused = 1;

struct Lair {
    int32_t left = 3;  // entries of today
    bool wasBeaten = false;
};

void TellBosses(GameLink& link, const Lair& lair) {
    MsgData_sPersonalBossList list;
    MsgData_sPersonalBossVO& boss = list.items.emplace_back();
    boss.id = 1;
    boss.num = boss.leftNum = lair.left;
    boss.isfirst = !lair.wasBeaten;
    boss.passFlag = lair.wasBeaten;
    list.count = 1;
    link.Send(list);
}

void EnterLair(GameLink& link, const MsgData_cEnterPersonalBoss& request, Lair& lair) {
    MsgData_sBackEnterResultPersonalBoss reply;
    reply.id = request.id;
    reply.num = lair.left;
    // Tests the entries without taking one: OnBossKill does that, so leaving early costs nothing.
    reply.result = request.id == 1 && lair.left > 0 ? done : refused;
    if (reply.result != done) return link.Send(reply);
    Visit(link, bossMap, reply);
}

void OnBossKill(GameLink& link, Lair& lair) {
    MsgData_sPersonalBossResult result;
    // Read before the flag is set below, or no kill would ever count as the first.
    result.isfirst = !lair.wasBeaten;
    lair.wasBeaten = true;
    --lair.left;
    link.Earn(500, 200);
    TellVisitor(link, result);
    TellBosses(link, lair);
}

struct Stage {
    int32_t id, wolves;
};
constexpr Stage stages[] = {{10001, 3}, {10002, 5}};  // each opens the next
constexpr int32_t bestRating = 3;

struct Chapter {
    int32_t used = 0, bought = 0;
    std::map<int32_t, MsgData_sStagevo> states;  // by stage
    // Points into the table of stages; null while no stage is being fought, and then kills don't
    // count.
    const Stage* stage = nullptr;                // that is being fought
    int32_t killed = 0;

    /// Each stage that is open brings some a day.
    bool HasEntries(const GameLink& link, int32_t count) {
        // Starts from the balance of bought and used entries and adds the daily ones of each open
        // stage. With 1 bought, 2 used and, say, 5 a day for the first stage, 4 are left; the
        // second stage adds its own once the first is rated.
        double left = bought - used;
        bool isOpen = true;
        for (const Stage& stage : stages) {
            if (isOpen) left += link.Rows().Number("t_zhiyuanfb", stage.id, "daliyNum");
            isOpen = At(stage.id).Evaluate > 0;
        }
        // Refusing counts below 1 matters to Sweep, which multiplies the reward by a number from
        // the request.
        return count > 0 && count <= left;
    }
    // Makes the entry when it is missing, so an id from a request has to pass FindStage first.
    MsgData_sStagevo& At(int32_t id) {
        states[id].ID = id;
        return states[id];
    }
};

const Stage* FindStage(int32_t id) {
    auto found = std::ranges::find(stages, id, &Stage::id);
    return found == std::end(stages) ? nullptr : found;
}

void TellChapter(GameLink& link, const MsgData_cZhiYuanFb&, Chapter& chapter) {
    MsgData_sZhiYuanFbData data;
    // Two counts packed into one number, written as text: 1 bought and 2 used give 1 * 16 + 2, so
    // "18".
    const std::string entries = std::to_string(chapter.bought * 16 + chapter.used);
    std::ranges::copy(entries, data.EnterNumList.begin());
    for (const Stage& stage : stages) data.StageList.push_back(chapter.At(stage.id));
    data.StageListCount = static_cast<uint32_t>(data.StageList.size());
    link.Send(data);
}

void TellStage(GameLink& link, const MsgData_sStagevo& stage) {
    MsgData_sZhiYuanFbUpDate update;
    update.Num = stage.Num;
    update.State = stage.State;
    update.TimeNum = stage.TimeNum;
    update.ID = stage.ID;
    update.RewardType = stage.RewardType;
    update.FinishTime = stage.FinishTime;
    link.Send(update);
}

void FightStage(GameLink& link, const MsgData_cZhiYuanFbChallenge& request, Chapter& chapter) {
    constexpr int32_t begins = 1, no = 0;
    const Stage* stage = FindStage(request.ID);
    MsgData_sBackZhiYuanFbChallenge reply;
    reply.ID = request.ID;
    reply.Result = stage && chapter.HasEntries(link, 1) ? begins : no;
    if (reply.Result != begins) return link.Send(reply);
    chapter.stage = stage;
    // Wolves killed in an attempt that was given up don't count for this one.
    chapter.killed = 0;
    Visit(link, trialMap, reply);
}

void OnWolfKill(GameLink& link, Chapter& chapter) {
    // For a stage with 3 wolves the first two kills return here and the third goes on.
    if (!chapter.stage || ++chapter.killed < chapter.stage->wolves) return;
    // Clears the stage while reading it, so that further kills on the map can't finish it a second
    // time.
    MsgData_sStagevo& state = chapter.At(std::exchange(chapter.stage, nullptr)->id);
    MsgData_sBackZhiYuanFbEnd end;
    end.Result = 1;
    end.Level = bestRating;
    // An unrated stage has not been won before; it must be read ahead of the new rating below.
    end.First = state.Evaluate == 0;
    ++chapter.used;
    ++state.Num;
    state.Evaluate = end.Level;
    state.FinishTime = static_cast<int32_t>(std::time(nullptr));
    link.Earn(200, 80);
    TellVisitor(link, end);
    TellStage(link, state);
}

void Sweep(GameLink& link, const MsgData_cZhiYuanFbWipe& request, Chapter& chapter) {
    MsgData_sBackZhiYuanFbWipe reply;
    reply.ID = request.ID;
    reply.Num = request.Num;
    // FindStage comes first, so that At makes no entry for an unknown stage.
    const bool isRated = FindStage(request.ID) && chapter.At(request.ID).Evaluate > 0;
    reply.Result = isRated && chapter.HasEntries(link, request.Num) ? done : refused;
    link.Send(reply);
    if (reply.Result != done) return;
    MsgData_sStagevo& state = chapter.At(request.ID);
    chapter.used += request.Num;
    state.Num += request.Num;
    // The same reward for each entry as a won fight: a sweep of 3 earns 600 and 240.
    link.Earn(200 * request.Num, 80 * request.Num);
    MsgData_sBackZhiYuanFbMopupEnd end;
    end.ID = request.ID;
    end.Num = request.Num;
    link.Send(end);
    TellStage(link, state);
}

void BuyEntry(GameLink& link, const MsgData_cZhiYuanFbVigor& request, Chapter& chapter) {
    constexpr int32_t most = 3;
    MsgData_sBackZhiYuanFbVigor reply;
    reply.CID = request.CID;
    // Paying stands last, so nothing is charged when the chapter is wrong or three entries are
    // already bought.
    reply.Result = request.CID == 1 && chapter.bought < most && link.Pay(Price::Entry) ? done : refused;
    if (reply.Result == done) ++chapter.bought;
    link.Send(reply);
}

}  // namespace

void AddTrials(GameServer& server) {
    auto lairs = MakeRoles<Lair>();
    server.OnLink([lairs](GameLink& link) { TellBosses(link, (*lairs)[link.role]); });
    Answer(server, lairs, EnterLair);
    server.On(NetMsgDef::C_QuitPersonalBoss, [](GameLink& link, const Request&) {
        link.Send(MsgData_sBackQuitPersonalBoss());
        ComeBack(link);
    });

    auto chapters = MakeRoles<Chapter>();
    Answer(server, chapters, TellChapter);
    Answer(server, chapters, FightStage);
    Answer(server, chapters, Sweep);
    Answer(server, chapters, BuyEntry);
    // Dropping the stage ends the attempt without using an entry.
    server.On(NetMsgDef::C_RESLEVEL_QUIT, [chapters](GameLink& link, const Request&) {
        (*chapters)[link.role].stage = nullptr;
        link.Send(MsgData_sBackZhiYuanFbQuit());
        ComeBack(link);
    });
    // On the boss's map just the first monster listed in the table counts, while on the trial map
    // any kill counts as a wolf.
    server.OnKill([lairs, chapters](GameLink& link, int32_t monster) {
        if (link.view.map == bossMap && monster == link.Rows().List("t_personalboss", 1, "bossId").front())
            OnBossKill(link, (*lairs)[link.role]);
        if (link.view.map == trialMap) OnWolfKill(link, (*chapters)[link.role]);
    });
}

}  // namespace demo
