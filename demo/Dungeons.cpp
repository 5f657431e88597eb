/*
 * Keeps the state of three solo dungeons for each role and answers their messages. AddDungeons
 * registers the handlers; those of one dungeon share one collection of states and pick the entry
 * of the role on the link. Entering checks the request and resets the run, kills in the dungeon's
 * own map move it on and pay rewards, and the Tell functions send the state after changes. Team
 * rooms and the route get simple answers without stored state.
 */
#include <algorithm>
#include <ctime>

#include "client/net/records/Dungeons.h"
#include "client/net/records/StageDungeons.h"
#include "demo/Features.h"
#include "demo/GameMaps.h"
#include "demo/RoleState.h"

/// Dungeons that a role fights alone, each in a map of its own: a secret one with layers and waves, one for experience,
/// and one with treasure and so much time a day. Besides, team rooms.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t done = 0, refused = 1;

int32_t Column(const GameLink& link, const char* table, int32_t row, const char* column) {
    return static_cast<int32_t>(link.Rows().Number(table, row, column));
}
int32_t SecondsSince(std::time_t time) { return static_cast<int32_t>(std::time(nullptr) - time); }

constexpr const char* layers = "t_secretdupl";

// A run and a sweep are independent of each other: `layer` marks a run that is on, `swept` a sweep
// that hasn't been collected.
struct Secret {
    int32_t stamina = 100;               // for sweeps
    int32_t left = 3;                    // entries of today
    int32_t open = 1;                    // the deepest layer that the role can enter
    std::map<int32_t, int32_t> ratings;  // of cleared layers
    // Of the run.
    int32_t layer = 0, wave = 0, worst = 0;  // 0: none
    std::time_t since = 0;                   // this wave
    // Of the sweep.
    int32_t swept = 0, sweeps = 0;  // 0: none
    std::time_t sweptAt = 0;

    int32_t SweepLeft() const {
        constexpr int32_t time = 15;
        // 15 seconds a sweep: 4 sweeps take 60, so 35 are left after 25. The result is 0 both for
        // a finished sweep and for none; callers look at `swept` to tell them apart.
        return swept ? std::max(0, time * sweeps - SecondsSince(sweptAt)) : 0;
    }
};

void TellSweep(GameLink& link, const Secret& secret) {
    MsgData_sSecretDungeonSweepInfo sweep;
    sweep.id = secret.swept;
    sweep.num = secret.sweeps;
    // A finished sweep that waits to be collected is told as 1 second, because 0 would say that
    // there is none.
    sweep.second = secret.swept ? std::max(1, secret.SweepLeft()) : 0;  // 0: none
    link.Send(sweep);
}

void TellSecret(GameLink& link, const Secret& secret) {
    MsgData_sResSimpleSecrectDuplInfo info;
    info.tili = secret.stamina;
    info.counts = secret.left;
    info.simpleMaxLayerCount = secret.open;
    for (auto [layer, rating] : secret.ratings) {
        auto& known = info.list.emplace_back();
        known.dupid = layer;
        known.nGrade = rating;
    }
    info.count = static_cast<uint32_t>(info.list.size());
    link.Send(info);
}

void EnterSecret(GameLink& link, const MsgData_cReqEnterSimpleSecrectDupl& request, Secret& secret) {
    MsgData_sResEnterSimpleSecrectDupl reply;
    reply.id = request.id;
    // Checks `left` but doesn't lower it: an entry is used up when the last wave falls, so a run
    // that is left early costs nothing.
    reply.result = request.id >= 1 && request.id <= secret.open && secret.left > 0 ? done : refused;
    if (reply.result != done) return link.Send(reply);
    secret.layer = request.id;
    secret.wave = 0;
    // Starts at the best rating, since each wave can only lower it.
    secret.worst = 3;
    secret.since = std::time(nullptr);
    Visit(link, secretMap, reply);
}

/// Each wolf is a wave. The slower it falls, the worse the rating.
void OnSecretKill(GameLink& link, Secret& secret) {
    constexpr int32_t waves = 5, quick = 20, slow = 40;  // seconds
    // After the last wave or an exit no run is on, and further kills in the map bring nothing.
    if (!secret.layer) return;
    // Reads how long this wave took and starts the clock of the next in one step.
    const int32_t time = SecondsSince(std::exchange(secret.since, std::time(nullptr)));
    MsgData_sSimpleSecrectDuplTrace trace;
    trace.num = trace.wave = ++secret.wave;
    // Both limits are inclusive: 20 seconds still give 3, 40 give 2, 41 give 1. Waves of 15, 30,
    // 10, 50 and 18 seconds rate the run 1, as the worst wave counts.
    trace.value = time <= quick ? 3 : time <= slow ? 2 : 1;
    secret.worst = std::min(secret.worst, trace.value);
    TellVisitor(link, trace);
    if (secret.wave < waves) return;
    // Ends the run but keeps its number for the rewards below.
    const int32_t layer = std::exchange(secret.layer, 0);
    --secret.left;
    // On a first clear the map supplies 0, so the new rating wins; later a worse run doesn't spoil
    // a better rating.
    secret.ratings[layer] = std::max(secret.ratings[layer], secret.worst);
    // Only clearing the deepest open layer opens another, and only if the table has an id other
    // than 0 for it. With 3 open, clearing 2 changes nothing.
    if (layer == secret.open && Column(link, layers, layer + 1, "id")) ++secret.open;
    link.Earn(Column(link, layers, layer, "exp"), Column(link, layers, layer, "gold"));
    TellSecret(link, secret);
    TellVisitor(link, MsgData_sSimpleSecrectDuplCom());
}

void SweepSecret(GameLink& link, const MsgData_cSecretDungeonSweep& request, Secret& secret) {
    const int32_t price = Column(link, layers, request.id, "tili");
    MsgData_sSecretDungeonSweep reply;
    reply.id = request.id;
    reply.num = request.num;
    // A sweep needs a layer that has been cleared, and no other sweep, not even a finished one
    // that waits for collection. The number is limited before it is multiplied with the price.
    // Three sweeps at a price of 10 need 30 stamina.
    const bool isFine = !secret.swept && secret.ratings.contains(request.id) && request.num >= 1 && request.num <= 10 &&
                        secret.stamina >= price * request.num;
    reply.result = isFine ? done : refused;
    if (isFine) {
        secret.stamina -= price * request.num;
        secret.swept = request.id;
        secret.sweeps = request.num;
        secret.sweptAt = std::time(nullptr);
        // Read just after the start, so it is the full time, 45 seconds for three sweeps.
        reply.second = secret.SweepLeft();
    }
    link.Send(reply);
    if (!isFine) return;
    TellSecret(link, secret);
    TellSweep(link, secret);
}

void TakeSweep(GameLink& link, const MsgData_cSecretDungeonSweepReward& request, Secret& secret) {
    MsgData_sSecretDungeonSweepReward reply;
    reply.id = request.id;
    reply.num = secret.sweeps;
    // `swept` is checked for itself, or a request for id 0 would match when there is no sweep.
    reply.result = secret.swept && secret.swept == request.id && secret.SweepLeft() == 0 ? done : refused;
    if (reply.result == done) {
        link.Earn(Column(link, layers, reply.id, "exp") * reply.num,
                  Column(link, layers, reply.id, "gold") * reply.num);
        // Clearing the sweep makes a repeated request fail, so the reward is paid once. The reply
        // has taken the number before.
        secret.swept = secret.sweeps = 0;
        TellSweep(link, secret);
    }
    link.Send(reply);
}

void BuyStamina(GameLink& link, const MsgData_cReqBuySecrectDuplTili& request, Secret& secret) {
    constexpr int32_t most = 100;
    // Pay is called only when there is room for more, so a full role isn't charged. From 80 a
    // purchase leads to 100, not 120. The update goes out either way and then shows the old value.
    if (secret.stamina < most && link.Pay(Price::Stamina)) secret.stamina = std::min(most, secret.stamina + 40);
    MsgData_sUpdateSecrectDuplTili update;
    update.type = request.type;
    update.param = secret.stamina;
    link.Send(update);
}

void AddSecretDungeon(GameServer& server) {
    auto all = MakeRoles<Secret>();
    server.On(NetMsgDef::C_ReqSimpleSecrectDuplInfo, [all](GameLink& link, const Request&) {
        TellSecret(link, (*all)[link.role]);
        TellSweep(link, (*all)[link.role]);
    });
    Answer(server, all, EnterSecret);
    Answer(server, all, SweepSecret);
    Answer(server, all, TakeSweep);
    Answer(server, all, BuyStamina);
    // Drops the run without a rating, a reward or the loss of an entry.
    server.On(NetMsgDef::C_ReqExitSimpleSecrectDupl, [all](GameLink& link, const Request&) {
        (*all)[link.role].layer = 0;
        link.Send(MsgData_sResExitSimpleSecrectDupl());
        ComeBack(link);
    });
    server.OnKill([all](GameLink& link, int32_t) {
        // The three dungeons all listen for kills; the map decides which of them a kill belongs
        // to.
        if (link.view.map == secretMap) OnSecretKill(link, (*all)[link.role]);
    });
}

/// The dungeon of experience, which the messages call water dungeon: each wolf is worth more than the one before.
struct Water {
    int32_t used = 0;  // entries of today
    int32_t best = 0;  // wolves of the best run
    double bestExp = 0;
    int32_t killed = 0;  // of this run
    double exp = 0;
    bool isOn = false;
};
constexpr int32_t waterWolves = 5;

void TellWater(GameLink& link, const Water& water) {
    MsgData_sWaterDungeonInfo info;
    // One wolf is one wave here, so both fields carry the same number.
    info.wave = info.monster = water.best;
    info.exp = water.bestExp;
    info.time = static_cast<int8_t>(water.used);
    link.Send(info);
}

void EnterWater(GameLink& link, Water& water) {
    constexpr int32_t entries = 8;  // among the constants
    MsgData_sWaterDungeonEnterResult reply;
    // The number of entries a day comes from the table of constants, row 8.
    reply.result = static_cast<int8_t>(water.used < Column(link, "t_consts", entries, "val1") ? done : refused);
    reply.rightTime = static_cast<int32_t>(std::time(nullptr));
    if (reply.result != done) return link.Send(reply);
    water.killed = 0;
    water.exp = 0;
    water.isOn = true;
    // Here entering itself uses up an entry, unlike the secret dungeon, where clearing does.
    ++water.used;
    Visit(link, waterMap, reply);
}

void OnWaterKill(GameLink& link, Water& water) {
    if (!water.isOn) return;
    ++water.killed;
    // The n-th wolf gives n times the base: with a base of 100, five wolves give 100, 200, 300,
    // 400 and 500, together 1500. Each share is earned at once, so a role that leaves early keeps
    // it.
    const double exp = Column(link, "t_liushuifuben", 1, "exp") * water.killed;
    water.exp += exp;
    link.Earn(exp, 0);
    MsgData_sWaterDungeonProgress progress;
    progress.wave = progress.monster = water.killed;
    progress.exp = water.exp;
    TellVisitor(link, progress);
    // Compared after each wolf rather than at the end, so an unfinished run can be the best one
    // too.
    if (water.exp > water.bestExp) {
        water.best = water.killed;
        water.bestExp = water.exp;
    }
    if (water.killed < waterWolves) return;
    // Set before the result is told; later kills in this map then count for nothing.
    water.isOn = false;
    TellWater(link, water);
    MsgData_sWaterDungeonResult end;
    end.wave = water.killed;
    end.exp = water.exp;
    end.grade = 1;
    TellVisitor(link, end);
}

void AddWaterDungeon(GameServer& server) {
    auto all = MakeRoles<Water>();
    server.On(NetMsgDef::C_WaterDungeonInfo,
              [all](GameLink& link, const Request&) { TellWater(link, (*all)[link.role]); });
    server.On(NetMsgDef::C_WaterDungeonEnter,
              [all](GameLink& link, const Request&) { EnterWater(link, (*all)[link.role]); });
    server.On(NetMsgDef::C_WaterDungeonExit, [all](GameLink& link, const Request&) {
        (*all)[link.role].isOn = false;
        TellWater(link, (*all)[link.role]);
        link.Send(MsgData_sWaterDungeonExitResult());
        ComeBack(link);
    });
    server.OnKill([all](GameLink& link, int32_t) {
        if (link.view.map == waterMap) OnWaterKill(link, (*all)[link.role]);
    });
}

constexpr const char* woods = "t_treasuredupl";
// The one row of the table that this code uses; EnterTreasure refuses other ids.
constexpr int32_t wood = 1;

struct Treasure {
    int32_t left = -1;  // seconds of today; -1: the whole day's
    int32_t added = 0;  // of them, bought
    std::time_t counted = 0;
    bool isBossBeaten = false;
};

void TellTreasure(GameLink& link, Treasure& treasure) {
    // Turns the -1 into the day's time from the table. Since linking calls this, the value is
    // known before EnterTreasure, which would refuse -1, or AddTime looks at it.
    if (treasure.left < 0) treasure.left = Column(link, woods, wood, "time");
    MsgData_sTreasureTodayAddedTimer added;
    added.addedTimer = treasure.added;
    link.Send(added);
    MsgData_sTreasureRemainTime time;
    time.remainTime = treasure.left;
    link.Send(time);
    MsgData_sTreasureUpdateBoss bosses;
    auto& boss = bosses.items.emplace_back();
    boss.id = Column(link, woods, wood, "bossId");
    boss.bossState = treasure.isBossBeaten;
    bosses.count = 1;
    link.Send(bosses);
}

void EnterTreasure(GameLink& link, const MsgData_cEnterTreasureDupl& request, Treasure& treasure) {
    MsgData_sEnterTreasureDupl reply;
    reply.id = request.id;
    reply.result = request.id == wood && treasure.left > 0 ? done : refused;
    if (reply.result != done) return link.Send(reply);
    // Starts the clock now; otherwise the first CountTime would also charge the time spent
    // outside.
    treasure.counted = std::time(nullptr);
    treasure.isBossBeaten = false;
    TellTreasure(link, treasure);
    Visit(link, treasureMap, reply);
}

void LeaveTreasure(GameLink& link, Treasure& treasure) {
    treasure.isBossBeaten = false;  // others come once the role has left
    TellTreasure(link, treasure);
    link.Send(MsgData_sQuitTreasureDupl());
    ComeBack(link);
}

/// With each heartbeat: the time runs only while the role is there.
void CountTime(GameLink& link, Treasure& treasure) {
    if (link.view.map != treasureMap) return;
    // Charges the seconds since the last count and moves the mark, so no second is charged twice:
    // with 100 left, a heartbeat 12 seconds later leaves 88. It stops at 0, where the role has to
    // leave.
    treasure.left = std::max(0, treasure.left - SecondsSince(std::exchange(treasure.counted, std::time(nullptr))));
    if (treasure.left == 0) LeaveTreasure(link, treasure);
}

void OnTreasureKill(GameLink& link, int32_t monster, Treasure& treasure) {
    const bool isBoss = monster == Column(link, woods, wood, "bossId");
    // The boss pays from a column of its own, other monsters from the common one; neither gives
    // experience.
    link.Earn(0, Column(link, woods, wood, isBoss ? "bossGold" : "gold"));
    if (!isBoss) return;
    treasure.isBossBeaten = true;
    TellTreasure(link, treasure);
}

void AddTime(GameLink& link, const MsgData_cReqTreasureAddTime& request, Treasure& treasure) {
    constexpr int32_t piece = 300, most = 2 * piece;
    // Pay comes last, so a refused request costs nothing. Pieces of 300 seconds up to 600 allow
    // two purchases; the third finds `added` at 600 and fails.
    if (request.count == 1 && treasure.added < most && link.Pay(Price::DungeonTime)) {
        treasure.added += piece;
        treasure.left += piece;
    }
    TellTreasure(link, treasure);  // also that nothing has changed
}

void AddTreasureDungeon(GameServer& server) {
    auto all = MakeRoles<Treasure>();
    // Counts first, so that a role that links again in this map is told a time from which the
    // seconds since the last count are already taken.
    server.OnLink([all](GameLink& link) {
        CountTime(link, (*all)[link.role]);
        TellTreasure(link, (*all)[link.role]);
    });
    Answer(server, all, EnterTreasure);
    Answer(server, all, AddTime);
    server.On(NetMsgDef::C_QuitTreasureDupl, [all](GameLink& link, const Request&) {
        CountTime(link, (*all)[link.role]);
        // CountTime may just have made the role leave because the time ran out, so the map is
        // looked at again before leaving.
        if (link.view.map == treasureMap) LeaveTreasure(link, (*all)[link.role]);
    });
    server.After(NetMsgDef::C_HEART_BEAT,
                 [all](GameLink& link, const Request&) { CountTime(link, (*all)[link.role]); });
    server.OnKill([all](GameLink& link, int32_t monster) {
        if (link.view.map == treasureMap) OnTreasureKill(link, monster, (*all)[link.role]);
    });
}

}  // namespace

void AddDungeons(GameServer& server) {
    AddSecretDungeon(server);
    AddWaterDungeon(server);
    AddTreasureDungeon(server);
    // The same answer for every role: two entries and the stages 101 and 102.
    server.On(NetMsgDef::C_DominateRoute, [](GameLink& link, const Request&) {
        MsgData_sDominateRouteData route;
        route.enterNum = 2;
        for (int32_t stage : {101, 102}) route.items.emplace_back().ID = stage;
        route.count = static_cast<uint32_t>(route.items.size());
        link.Send(route);
    });
    // Sends the wishes for the room back as its settings. Nothing is kept, so no later message can
    // refer to the room here.
    server.On(NetMsgDef::C_CreateRoom, [](GameLink& link, const Request& request) {
        auto wish = Unpacked<MsgData_cCreateRoom>(request);
        MsgData_sTimeDungeonRoomInfo room;
        room.dungeonIndex = wish.dungeonIndex;
        room.lockAttrNum = wish.attrLimit;
        room.autoStart = wish.autoStart;
        link.Send(NetMsgDef::S_TimeDungeonRoomInfo, room);
    });
}

}  // namespace demo
