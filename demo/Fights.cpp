/*
 * Keeps what each role has learnt and when it may cast again, and carries a cast from the request
 * to the hit. Cast checks the skill, the caster's life, the level and the cooldown, answers,
 * starts the cooldown, and shows the cast to others through the SceneWorld. The skill then
 * transforms the caster, gives a buff, or hits its targets after a delay. The Fighters are shared
 * by the handlers that AddFights registers, by role, so a new link of the same role finds its
 * skills and cooldowns again.
 */
#include "demo/Fights.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <map>
#include <memory>

#include "client/net/records/Combat.h"
#include "client/net/records/Scene.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"

namespace demo {

using namespace Orvex;

namespace {

using Clock = std::chrono::steady_clock;
using Skill = SkillBook::Skill;

constexpr int32_t fine = 0, refused = 1;
constexpr const char* skillLevels = "t_skilllevel";

// The clock counts in whole ticks, to which fractional seconds don't convert by themselves; the
// cast cuts off what is less than a tick.
Clock::duration Seconds(float seconds) {
    return std::chrono::duration_cast<Clock::duration>(std::chrono::duration<float>(seconds));
}

/// What a role knows, and when it can cast it again.
struct Fighter {
    std::map<int, int> skills;  // with their levels
    // A skill or group not cast yet gets a default time point, the clock's epoch, and so counts as
    // ready.
    std::map<int, Clock::time_point> ready, groupReady;

    /// The level at which it casts that skill, 0 for one that it doesn't know. A part has that of the whole, and the
    /// usual chain that of the job's first skill.
    int LevelOf(int skill, int job, const SkillBook& book) const {
        constexpr int usual = 3000001, lastUsual = 3000003, ofMagicKey = 5001;  // everybody's
        if (skill == ofMagicKey) return 1;
        // The usual chain isn't among the learnt skills, so it is looked up as the job's first
        // skill and grows with that one.
        if (skill >= usual && skill <= lastUsual) skill = book.SkillsOf(job).at(0);
        for (auto [known, level] : skills) {
            const Skill* whole = book.Find(known);
            // The first match in order of id wins. The book may lack a known skill, which then
            // still matches by its own id.
            if (known == skill || (whole && std::ranges::count(whole->parts, skill) > 0)) return level;
        }
        return 0;
    }
    bool IsReady(const Skill& skill) {
        constexpr auto latency = std::chrono::milliseconds(300);  // by which a client's clock may be ahead
        // A skill that is ready at 10.0 seconds is thus accepted from 9.7 seconds on.
        const auto now = Clock::now() + latency;
        return now >= ready[skill.id] && now >= groupReady[skill.coolDownGroup];
    }
    void Rest(const Skill& skill) {
        ready[skill.id] = Clock::now() + Seconds(skill.coolDown);
        // Group 0 stands for no group. If it were given a time, all skills without a group would
        // wait for each other.
        if (skill.coolDownGroup) groupReady[skill.coolDownGroup] = Clock::now() + Seconds(skill.groupCoolDown);
    }
};

void Teach(GameLink& link, Fighter& fighter, const SkillBook& book) {
    // Only a role without any skill gets those of its job, each at level 1; later calls just send
    // the list.
    if (fighter.skills.empty())
        for (int skill : book.SkillsOf(link.job)) fighter.skills[skill] = 1;
    MsgData_sSkillListResult list;
    for (auto [skill, level] : fighter.skills) {
        MsgData_sSkillInfo& known = list.Skills.emplace_back();
        known.ID = skill;
        known.Level = level;
    }
    list.Count = static_cast<uint32_t>(list.Skills.size());
    link.Send(NetMsgDef::S_SKILL_LIST_RESULT, list);
}

void Learn(GameLink& link, Fighter& fighter, const SkillBook& book, int id) {
    const Skill* skill = book.Find(id);
    MsgData_sSkillLearnResult answer;
    answer.ID = id;
    answer.Level = 1;
    // The order matters: emplace runs only for a skill that the book has and players may learn. It
    // reports false for one already known, which keeps its level and is refused.
    answer.Result = skill && skill->isForPlayers && fighter.skills.emplace(id, 1).second ? fine : refused;
    link.Send(NetMsgDef::S_SKILL_LEARN_RESULT, answer);
    if (answer.Result == fine) Teach(link, fighter, book);  // the list puts it onto its button
}

/// Skills that hit nobody gain nothing by it.
void Raise(GameLink& link, Fighter& fighter, const SkillBook& book, int id) {
    const auto known = fighter.skills.find(id);
    const Skill* skill = book.Find(id);
    MsgData_sSkillLevelUp answer;
    answer.OldID = answer.NewID = id;
    const bool canRise = known != fighter.skills.end() && skill && !skill->isOnSelf;
    // Pay is asked only if the skill can rise, so nothing is taken in vain and known is not read
    // when it is the end. From level 2, row 3 is paid.
    answer.Result = canRise && link.Pay(skillLevels, known->second + 1) ? fine : refused;
    if (answer.Result == fine) answer.Level = ++known->second;
    link.Send(NetMsgDef::S_SKILL_LEVEL_UP_RESULT, answer);
}

/// The client that casts moves its player by itself. Some dashes lead on through the target to which the cast points.
void Dash(GameLink& link, const SceneWorld::Being& player, const MsgData_cCastMagic& cast, SceneWorld& world) {
    const auto effect = static_cast<int>(link.Rows().Number("t_skill", cast.SkillID, "effect_2"));
    // Measured from the position that Cast has just taken over from the request. The message's Y
    // is the scene's z.
    const double x = cast.PosX - link.view.x, z = cast.PosY - link.view.z, way = std::hypot(x, z);
    double length = 1;             // times that way
    constexpr double least = 0.5;  // before a wall the cast points to where the caster stands, about
    // A cast that points 4 away with a rush of 10 gets 10 / 4 = 2.5 times the way, multiplied by
    // what OpenPart returns for that end. At the rush or beyond, the dash ends at the point
    // itself. The least way also keeps the division from a way near zero.
    if (const double rush = link.Rows().Number("t_effect", effect, "rush"); way > least && way < rush)
        length = rush / way * link.OpenPart({link.view.x + x * rush / way, link.view.z + z * rush / way});
    MsgData_sCastMoveEffect dash;
    dash.caseterID = link.role;
    dash.skillID = cast.SkillID;
    dash.Level = cast.Level;
    // Moves the server's view of the player and fills the message in one step, so both hold the
    // same end.
    dash.posX = link.view.x += x * length;
    dash.posY = link.view.z += z * length;
    world.Tell(player, NetMsgDef::S_MOVE_EFFECT, dash);
}

void Cast(GameLink& link, Fighter& fighter, const MsgData_cCastMagic& cast, SceneWorld& world) {
    if (!link.view.isThere) return;  // on the way to another map
    const Skill* skill = world.Book().Find(cast.SkillID);
    MsgData_sCastMagic answer;
    answer.SkillID = cast.SkillID;
    answer.Level = cast.Level;
    // The level comes from what the role has learnt and is used for the damage; the one in the
    // request is only passed on in messages.
    const int level = fighter.LevelOf(cast.SkillID, link.job, world.Book());
    answer.ResultCode = skill && link.life > 0 && level > 0 && fighter.IsReady(*skill) ? fine : refused;
    // This message goes out for successful casts too; the result code tells them apart.
    link.Send(NetMsgDef::S_CASTSKILL_FAILD, answer);
    if (answer.ResultCode != fine) return;

    link.view.x = cast.SelfPosX;
    link.view.z = cast.SelfPosY;
    fighter.Rest(*skill);
    MsgData_sCooldown pause;
    pause.CasterID = link.role;
    pause.SkillID = skill->id;
    pause.CD = SceneWorld::ToServer(skill->coolDown);
    pause.GroupID = skill->coolDownGroup;
    pause.GroupCD = SceneWorld::ToServer(skill->groupCoolDown);
    link.Send(NetMsgDef::S_MAGICCOOLDOW, pause);
    // A caster that the world doesn't have is shown to nobody, but its cast goes on.
    if (const SceneWorld::Being* player = world.Find(link.role)) {
        MsgData_sCastBegan shown;
        shown.CasterID = link.role;
        shown.SkillID = cast.SkillID;
        shown.Level = cast.Level;
        shown.TargetID = cast.TargetID;
        shown.PosX = SceneWorld::ToServer(cast.PosX);
        shown.PosY = SceneWorld::ToServer(cast.PosY);
        shown.CasterPosX = SceneWorld::ToServer(cast.SelfPosX);
        shown.CasterPosY = SceneWorld::ToServer(cast.SelfPosY);
        world.Tell(*player, NetMsgDef::S_CASTBEGIN, shown);
        if (skill->dashes) Dash(link, *player, cast, world);
    }
    // The whole does nothing itself. Its parts are skills that can be cast in their turn, at the
    // level that LevelOf finds for the whole.
    if (!skill->parts.empty()) return;
    if (skill->shape) return world.Transform(link.role, *skill);
    if (skill->isOnSelf) return world.GiveBuff(link.role, link.role, *skill);

    std::vector<int64_t> targets = cast.TargetList;
    // A main target missing from the list goes to the front, so that the cut below spares it: with
    // room for 3, target 9 and the list 4, 5, 6 become 9, 4, 5.
    if (cast.TargetID && std::ranges::find(targets, cast.TargetID) == targets.end())
        targets.insert(targets.begin(), cast.TargetID);
    if (targets.size() > skill->mostTargets) targets.resize(skill->mostTargets);
    // The gain is in percent: a power of 1.5 with a gain of 20 becomes 1.8.
    const double power = skill->power * (1 + link.Rows().Number(skillLevels, level, "gain") / 100);
    // Keeps the role's id instead of the link, which may be gone when the hit is due. The skill is
    // a pointer into the book, so the book must stay unchanged until then.
    world.Later(skill->hitTime, [&world, role = link.role, targets, skill, power] {
        GameLink* caster = world.LinkOf(role);
        if (!caster || caster->life <= 0) return;
        // The attack is that of the moment of the hit, not of the cast. Fractions are dropped: 105
        // * 1.5 gives 157.
        const int damage = static_cast<int>(caster->Gained().InFights().attack * power);
        for (int64_t target : targets) world.Hit(*caster, target, *skill, damage);
    });
}

void Revive(GameLink& link, const MsgData_cRevive& request) {
    MsgData_sRevive revival;
    revival.RoleID = link.role;
    revival.ReviveType = request.ReviveType;
    // The player gets up where the server last saw it; the type asked for is only sent back.
    revival.PosX = link.view.x;
    revival.PosY = link.view.z;
    link.Send(NetMsgDef::S_REVIVE, revival);
    link.mayLie = true;
    link.Heal(GameLink::fullLife);
}

}  // namespace

void AddFights(GameServer& server, SceneWorld& world) {
    // Each handler holds a share, so the map lives as long as they do. The world is held by
    // reference and must outlive them.
    auto fighters = std::make_shared<std::map<int64_t, Fighter>>();  // by role
    server.OnLink([fighters, &world](GameLink& link) { Teach(link, (*fighters)[link.role], world.Book()); });
    server.On(NetMsgDef::C_SKILL_LEARN, [fighters, &world](GameLink& link, const Request& request) {
        Learn(link, (*fighters)[link.role], world.Book(), Unpacked<MsgData_cSkillLearn>(request).ID);
    });
    server.On(NetMsgDef::C_SKILL_LEVEL_UP, [fighters, &world](GameLink& link, const Request& request) {
        Raise(link, (*fighters)[link.role], world.Book(), Unpacked<MsgData_cSkillLevelUp>(request).ID);
    });
    server.On(NetMsgDef::C_CASTSKILL, [fighters, &world](GameLink& link, const Request& request) {
        Cast(link, (*fighters)[link.role], Unpacked<MsgData_cCastMagic>(request), world);
    });
    server.On(NetMsgDef::C_REVIVE,
              [](GameLink& link, const Request& request) { Revive(link, Unpacked<MsgData_cRevive>(request)); });
}

}  // namespace demo
