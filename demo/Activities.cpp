/*
 * Answers a client's requests about bounty orders, treasures and the day's activities for a demo
 * server. Each role has its own board and its own treasure counts, held in tables that the
 * registered handlers share. An order goes from open to accepted, becomes fulfilled through kills
 * and is paid on request, after which the next one is drawn. Changes that affect the whole board
 * are followed by a full report of it.
 */
#include <algorithm>
#include <ctime>
#include <map>

#include "client/net/records/Activities.h"
#include "demo/Features.h"
#include "demo/RoleState.h"

/// The bounty board and the day's activities.
namespace demo {

using namespace Orvex;

namespace {

constexpr const char* orders = "t_tongjitask";
constexpr int32_t done = 0, refused = 1;
constexpr int32_t daily = 5, pause = 900;  // orders, and seconds between two that are drawn
// The numbers are sent to the client as they stand, so their order matters.
enum State : int32_t { open, accepted, fulfilled };

struct Board {
    int32_t id = 101, state = open;
    int32_t killed = 0;
    int32_t finished = 0, score = 0;
    std::vector<int32_t> boxes;  // opened ones, by the score that they ask for
    // Counted from the moment the role's board is made, so the first free draw also has to wait.
    std::time_t ready = std::time(nullptr) + pause;

    int32_t Pause() const { return static_cast<int32_t>(std::max<std::time_t>(0, ready - std::time(nullptr))); }
};

int32_t GroupOf(const GameLink& link, int32_t id) {
    return static_cast<int32_t>(link.Rows().Number(orders, id, "group"));
}

// The request is not read, which lets other handlers call this with an empty one after a change.
void TellBoard(GameLink& link, const MsgData_cTongJiInfo&, Board& board) {
    MsgData_sTongJiInfo info;
    info.Group = GroupOf(link, board.id);
    info.id = board.id;
    info.state = board.state;
    info.finishCount = board.finished;
    info.curScore = board.score;
    info.coolTime = board.Pause();
    for (int32_t box : board.boxes) info.boxList.emplace_back().boxId = box;
    info.count = static_cast<uint32_t>(info.boxList.size());
    link.Send(info);
}

/// The next order of the table; behind the last one comes the first.
void Draw(const GameLink& link, Board& board) {
    std::vector<int> all = link.Rows().Rows(orders);
    std::ranges::sort(all);
    // With orders 101, 102 and 105, 102 leads to 105 and 105 back to 101. An id that isn't in the
    // table also leads to the first, and an empty table leaves the id alone.
    auto next = std::ranges::find(all, board.id);
    if (next == all.end() || ++next == all.end()) next = all.begin();
    if (next != all.end()) board.id = *next;
    board.state = open;
    board.killed = 0;
}

void DrawAnother(GameLink& link, const MsgData_cTongJiLvlRefresh&, Board& board) {
    MsgData_sTongJiLvlRefreshResult reply;
    // An accepted or fulfilled order can't be swapped for another.
    reply.result = board.state == open && board.Pause() == 0 ? done : refused;
    if (reply.result == done) {
        Draw(link, board);
        board.ready = std::time(nullptr) + pause;
    }
    reply.id = board.id;
    reply.Group = GroupOf(link, board.id);
    link.Send(reply);
    if (reply.result == done) TellBoard(link, {}, board);
}

void Accept(GameLink& link, const MsgData_cAcceptTongJi& request, Board& board) {
    // A request that doesn't fit gets no reply at all. Once the daily number is finished, orders
    // can still be drawn but not accepted.
    if (request.id != board.id || board.state != open || board.finished >= daily) return;
    board.state = accepted;
    MsgData_sAcceptTongJiResult reply;
    reply.id = board.id;
    link.Send(reply);
}

void OnKill(GameLink& link, int32_t monster, Board& board) {
    const Tables& rows = link.Rows();
    // The order of the tests matters: a kill is counted only for an accepted order and the right
    // monster. With a count of 3, the first two kills return here and the third goes on.
    if (board.state != accepted || rows.Number(orders, board.id, "monster_id") != monster ||
        ++board.killed < rows.Number(orders, board.id, "count", 1))
        return;
    board.state = fulfilled;
    MsgData_sFinishTongJi end;
    end.id = board.id;
    link.Send(end);
}

void Pay(GameLink& link, const MsgData_cGetTongJiReward& request, Board& board) {
    constexpr int32_t score = 10;
    MsgData_sGetTongJiReward reply;
    reply.id = request.id;
    // Drawing the next order resets the state to open, so a repeated request for the same reward
    // is refused.
    reply.result = request.id == board.id && board.state == fulfilled ? done : refused;
    if (reply.result == done) {
        board.score += score;
        ++board.finished;
        // Must come before Draw, which changes the id that the reward is looked up by.
        link.Earn(link.Rows().Number(orders, board.id, "exp"), link.Rows().Number(orders, board.id, "gold"));
        Draw(link, board);
    }
    reply.curScore = board.score;
    link.Send(reply);
    if (reply.result == done) TellBoard(link, {}, board);
}

void GiveUp(GameLink& link, const MsgData_cGiveupTongJi& request, Board& board) {
    MsgData_sGiveupTongJiResult reply;
    reply.id = request.id;
    // A fulfilled order can't be given up, only paid.
    reply.result = request.id == board.id && board.state == accepted ? done : refused;
    if (reply.result == done) board.state = open;
    link.Send(reply);
}

void OpenBox(GameLink& link, const MsgData_cGetTongJiBox& request, Board& board) {
    constexpr int32_t boxes[] = {10, 30, 50};
    MsgData_sGetTongJiBoxResult reply;
    reply.boxId = request.boxId;
    // A box's id is also the score that it asks for. It must be one of the three and not opened
    // before.
    const bool isClosed = std::ranges::count(boxes, request.boxId) && !std::ranges::count(board.boxes, request.boxId);
    reply.result = isClosed && board.score >= request.boxId ? done : refused;
    if (reply.result == done) {
        board.boxes.push_back(request.boxId);
        // The score is only compared, not spent: at 30, box 10 pays 50 gold and box 30 pays 150.
        link.Earn(0, 5 * request.boxId);
    }
    link.Send(reply);
}

void BuyPause(GameLink& link, const MsgData_cTongJiRefreshState&, Board& board) {
    MsgData_sTongJiRefreshState reply;
    // The pause is tested first, so that nothing is paid when there is none left.
    reply.result = board.Pause() > 0 && link.Pay(Price::EndOfPause) ? done : refused;
    // Zero lies far in the past, so Pause gives 0 until the next draw sets a new time.
    if (reply.result == done) board.ready = 0;
    link.Send(reply);
}

using Treasures = std::map<int32_t, int32_t>;  // handed in, by treasure

void TellTreasures(GameLink& link, const MsgData_cZhenBaoGe&, Treasures& treasures) {
    MsgData_sZhenBaoGe reply;
    for (int id : link.Rows().Rows("t_zhenbao")) {
        auto& treasure = reply.list.emplace_back();
        treasure.id = id;
        // Indexing adds a zero for a treasure that was never handed in, so the list has an entry
        // for every row of the table.
        treasure.submitNum = treasures[id];
    }
    reply.count = static_cast<uint32_t>(reply.list.size());
    link.Send(reply);
}

/// One of them, if the role carries it and can still hand it in; else false.
bool TakeTreasure(GameServer& server, GameLink& link, int32_t id, Treasures& treasures) {
    auto column = [&](const char* name) { return static_cast<int32_t>(link.Rows().Number("t_zhenbao", id, name)); };
    // The limit is tested before Take, so that no item is taken from a role that has reached it.
    // The item's id comes from the column "imgUrl".
    if (treasures[id] >= column("maxSubmit") || !server.Take(link, column("imgUrl"), 1)) return false;
    ++treasures[id];
    link.Earn(column("exp"), 0);
    return true;
}

}  // namespace

void AddActivities(GameServer& server) {
    auto all = MakeRoles<Board>();
    Answer(server, all, TellBoard);
    Answer(server, all, DrawAnother);
    Answer(server, all, Accept);
    Answer(server, all, Pay);
    Answer(server, all, GiveUp);
    Answer(server, all, OpenBox);
    Answer(server, all, BuyPause);
    // The table is captured by value as a shared handle, so it lives on after this function
    // returns.
    server.OnKill([all](GameLink& link, int32_t monster) { OnKill(link, monster, (*all)[link.role]); });
    auto treasures = MakeRoles<Treasures>();
    server.OnLink([treasures](GameLink& link) { TellTreasures(link, {}, (*treasures)[link.role]); });
    Answer(server, treasures, TellTreasures);
    server.On(NetMsgDef::C_ZhenBaoGeSubmit, [treasures, &server](GameLink& link, const Request& request) {
        // Hands in as many of each as the role carries and the limit allows; the first failure
        // ends the inner loop.
        for (const auto& treasure : Unpacked<MsgData_cZhenBaoGeSubmit>(request).list)
            while (TakeTreasure(server, link, treasure.id, (*treasures)[link.role])) continue;
        TellTreasures(link, {}, (*treasures)[link.role]);
    });
    server.On(NetMsgDef::C_ZhenBaoGeSpeItem, [treasures, &server](GameLink& link, const Request& request) {
        TakeTreasure(server, link, Unpacked<MsgData_cZhenBaoGeSpeItem>(request).id, (*treasures)[link.role]);
        TellTreasures(link, {}, (*treasures)[link.role]);
    });
    server.OnEnter([](GameLink& link) {
        MsgData_sDailyActivyList day;
        for (int32_t id : {14, 39, 88}) {  // bounties, experience dungeon, secret dungeon
            auto& activity = day.list.emplace_back();
            activity.id = id;
            activity.count = 3;
        }
        day.count = static_cast<uint32_t>(day.list.size());
        link.Send(NetMsgDef::S_DailyActivy, day);
    });
}

}  // namespace demo
