/*
 * Runs a ladder of duels for each role on a demo server, against rivals that are made up from the
 * role's own power. A challenge is decided at once by comparing powers; it then updates rank,
 * tries and records, pays the role and sends it to the arena map with both fighters' data. The
 * other handlers report this state, pay a single reward, or sell more tries and the end of a
 * pause. The role itself is not in the list of rivals, so list positions depend on its rank.
 */
#include <algorithm>
#include <ctime>
#include <vector>

#include "client/net/records/Arena.h"
#include "demo/Features.h"
#include "demo/GameMaps.h"
#include "demo/RoleState.h"

/// A ladder of duels, each role's own. The stronger one wins; who does so takes the other's rank.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t done = 0, refused = 1, tooOften = 2;
constexpr int32_t won = 0, lost = 1;
constexpr int32_t jobs = 4;
constexpr int64_t step = 60, firstRival = 900001;
constexpr size_t lastRank = 18, shown = 4;  // as many as there are jobs
constexpr int32_t pause = 30;               // seconds after a lost duel

struct Rival {
    int64_t id;
    std::string name;
    int32_t job;
    int64_t power;
};

/// As it was before any duel: a role of that power stands at the end. Two of the rivals that it sees are weaker.
std::vector<Rival> MakeRivals(double ownPower) {
    const char* names[] = {"Tarek", "Mira", "Joss", "Wren", "Odo", "Sela"};
    std::vector<Rival> rivals;
    // For a power of 1000, ranks 14 to 17 get 1090, 1030, 970 and 910. The half step keeps each of
    // them off the role's own power at that time.
    for (size_t rank = 1; rank < lastRank; ++rank)
        rivals.push_back({firstRival + static_cast<int64_t>(rank), names[rank % std::size(names)],
                          static_cast<int32_t>(rank % jobs) + 1,
                          static_cast<int64_t>(ownPower) + step * (16 - static_cast<int64_t>(rank)) - step / 2});
    return rivals;
}

struct Ladder {
    // A rival above the role has its rank minus 1 as index, one below it has its rank minus 2,
    // because the role's own place is left out.
    std::vector<Rival> rivals;  // by rank, the role aside
    size_t rank = lastRank;
    int32_t fought = 0, most = 10, wins = 0;
    bool isRewarded = false;
    std::time_t ready = 0;
    std::vector<MsgData_sResArenaRecordItem> records;

    /// They come with the role's first look at the ladder, and stay as they are.
    std::vector<Rival>& Rivals(const GameLink& link) {
        // The power is read only this once, so a role that grows later gains on its rivals.
        if (rivals.empty()) rivals = MakeRivals(link.Gained().Power());
        return rivals;
    }
    int32_t Pause() const { return static_cast<int32_t>(std::max<std::time_t>(0, ready - std::time(nullptr))); }
};

template <size_t N>
void Write(const std::string& text, std::array<uint8_t, N>& field) {
    // Text longer than the field is cut off, and no end mark is added when it fills the field.
    // Bytes behind a shorter text are left as they were.
    std::copy_n(text.begin(), std::min(text.size(), N), field.begin());
}

void TellInfo(GameLink& link, const MsgData_cReqMeArenaInfo&, Ladder& ladder) {
    MsgData_sResMeArenaInfo info;
    info.Rank = info.RankAt0 = static_cast<int32_t>(ladder.rank);
    info.ChallengeTimes = ladder.fought;
    info.MaxChallengeTimes = ladder.most;
    info.CD = ladder.Pause();
    info.IsRewarded = ladder.isRewarded;
    info.WinTimes = ladder.wins;
    link.Send(info);
}

void TellList(GameLink& link, const MsgData_cReqArenaList& request, Ladder& ladder) {
    MsgData_sResArenaList list;
    list.Type = request.Type;
    const size_t last = ladder.rank - 1;
    // At rank 18 the indices 13 to 16 are shown, which are ranks 14 to 17. At rank 3 there are
    // two, at rank 1 none. The test keeps the unsigned subtraction from wrapping round.
    for (size_t i = last > shown ? last - shown : 0; i < last; ++i) {
        const Rival& rival = ladder.Rivals(link)[i];
        auto& shownRival = list.List.emplace_back();
        shownRival.RoleID = rival.id;
        Write(rival.name, shownRival.Name);
        shownRival.Power = rival.power;
        shownRival.Rank = static_cast<int32_t>(i) + 1;
        shownRival.Job = rival.job;
    }
    list.Size = static_cast<uint32_t>(list.List.size());
    link.Send(list);
}

MsgData_sResArenaMemVo Fighter(int64_t id, const std::string& name, int32_t job, int64_t power) {
    constexpr int32_t skills[][4] = {
        {1001, 1002, 1003, 1009}, {2001, 2002, 2003}, {3001, 3002, 3005}, {1001, 1002, 1009}};
    MsgData_sResArenaMemVo fighter;
    fighter.RoleID = id;
    Write(name, fighter.Name);
    fighter.Power = power;
    // These values are the same for both fighters; the result is already settled by power when
    // this is called.
    fighter.Level = 12;
    fighter.Job = job;
    fighter.Atk = 220;
    fighter.HP = 2600;
    fighter.Def = 100;
    fighter.Cri = fighter.DefCri = 100;
    fighter.CriValue = 0.5;
    // Jobs above 4 start again at the first row, and a row with three skills leaves the fourth as
    // 0.
    std::ranges::copy(skills[(job - 1) % jobs], fighter.SkillIDs.begin());
    return fighter;
}

void Challenge(GameLink& link, const MsgData_cReqArenaChallenge& request, Ladder& ladder) {
    MsgData_sResArenaChallenge reply;
    reply.Rank = static_cast<int32_t>(ladder.rank);
    // A negative rank becomes 0 and is then refused like any other rank below 1.
    const auto rank = static_cast<size_t>(std::max(0, request.Rank));
    // Only the four ranks right above the role can be challenged: from 18, rank 14 passes as 14 +
    // 4 = 18, while 13 fails. The sum avoids an unsigned subtraction that could wrap round.
    if (rank < 1 || rank >= ladder.rank || rank + shown < ladder.rank || ladder.fought >= ladder.most ||
        ladder.Pause() > 0) {
        reply.Result = tooOften;
        return link.Send(reply);
    }
    // A copy, because the rotation below moves the entries and a reference would then name another
    // rival. The call also makes sure that the list is filled before it is used directly.
    const Rival rival = ladder.Rivals(link)[rank - 1];
    const auto ownPower = static_cast<int64_t>(link.Gained().Power());
    // Equal power counts as a win.
    reply.Result = ownPower >= rival.power ? won : lost;
    ++ladder.fought;
    // If a role at 18 beats rank 15, that rival goes from index 14 to 16, which is now rank 18.
    // Those at 16 and 17 move up one index but keep their ranks.
    if (reply.Result == won) {
        // It moves down to where the role was, and all between stay.
        std::rotate(ladder.rivals.begin() + static_cast<ptrdiff_t>(rank) - 1,
                    ladder.rivals.begin() + static_cast<ptrdiff_t>(rank),
                    ladder.rivals.begin() + static_cast<ptrdiff_t>(ladder.rank) - 1);
        // Set after the rotation, which still needs the old rank for its end.
        ladder.rank = rank;
        ++ladder.wins;
        reply.Exp = 300;
        reply.Honor = 20;
    } else {
        // Only a lost duel starts the pause; a try is used up either way.
        ladder.ready = std::time(nullptr) + pause;
        reply.Exp = 60;
        reply.Honor = 5;
    }
    reply.Rank = static_cast<int32_t>(ladder.rank);
    auto& record = ladder.records.emplace_back();
    record.ID = reply.Result == won ? 1 : 2;
    record.Time = std::time(nullptr);
    Write(rival.name, record.Param);
    link.Earn(static_cast<double>(reply.Exp), 0);

    Visit(link, arenaMap, reply);
    MsgData_sResEnterArena duel;
    duel.Result = reply.Result;
    // The role comes first and its rival second.
    duel.List[0] = Fighter(link.role, link.name, link.job, ownPower);
    duel.List[1] = Fighter(rival.id, rival.name, rival.job, rival.power);
    TellVisitor(link, duel);
}

void Reward(GameLink& link, const MsgData_cReqArenaReward&, Ladder& ladder) {
    MsgData_sResArenaReward reply;
    // Read before the flag is set below, so the first request is paid and later ones are refused.
    reply.Result = ladder.isRewarded ? refused : done;
    if (!ladder.isRewarded) link.Earn(0, 100);
    ladder.isRewarded = true;
    link.Send(reply);
}

void TellRecords(GameLink& link, const MsgData_cReqArenaRecord&, Ladder& ladder) {
    MsgData_sResArenaRecord reply;
    reply.List = ladder.records;
    reply.Size = static_cast<uint32_t>(reply.List.size());
    link.Send(reply);
}

void BuyTimes(GameLink& link, const MsgData_cReqBuyArenaTimes&, Ladder& ladder) {
    MsgData_sResBuyArenaTimes reply;
    reply.Result = link.Pay(Price::Entry) ? done : refused;
    // Raises the limit and leaves the count of duels alone: 10 of 10 becomes 10 of 11.
    if (reply.Result == done) ++ladder.most;
    reply.Times = ladder.most;
    link.Send(reply);
}

void BuyPause(GameLink& link, const MsgData_cReqBuyArenaCD&, Ladder& ladder) {
    MsgData_sResBuyArenaCD reply;
    // Without a running pause the role is not charged.
    reply.Result = ladder.Pause() > 0 && link.Pay(Price::EndOfPause) ? done : refused;
    if (reply.Result == done) ladder.ready = 0;
    // Read after the change, so a successful purchase reports 0.
    reply.CD = ladder.Pause();
    link.Send(reply);
}

}  // namespace

void AddArena(GameServer& server) {
    // All handlers below share this table, so a change made by one is seen by the others.
    auto all = MakeRoles<Ladder>();
    Answer(server, all, TellInfo);
    Answer(server, all, TellList);
    Answer(server, all, Challenge);
    Answer(server, all, Reward);
    Answer(server, all, TellRecords);
    Answer(server, all, BuyTimes);
    Answer(server, all, BuyPause);
    server.On(NetMsgDef::C_ARENAEXIT, [](GameLink& link, const Request&) { ComeBack(link); });
}

}  // namespace demo
