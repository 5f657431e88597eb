/*
 * Runs both sides of a fight between players and monsters. Hit applies a player's skill to a
 * monster, or passes it to HitPlayer if the target has a link. The other way round, Fight looks
 * for a foe and casts or walks closer, and Cast schedules Bite for the moment of the hit. Effect
 * draws the luck for both. State in Being ties the sides together: Hit sets the foe that FindFoe
 * looks for, and sums up the hurt that Cast clears and Bite weighs.
 */
#include <cmath>

#include "client/net/records/Combat.h"
#include "client/ui/hud/FlyTextManager.h"
#include "demo/Attributes.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"

/// How monsters fight with players.
namespace demo {

using namespace Orvex;

namespace {

constexpr int peaceful = 10001;  // this kind only hits back
constexpr double attention = 6, leash = 25;
constexpr double slack = 3;                         // units by which both may have moved since
constexpr float thinkTime = 0.5f, clipTime = 1.5f;  // seconds

double Distance(const SceneWorld::Being& being, const View& view) {
    return std::hypot(view.x - being.x, view.z - being.z);
}

/// How a hit can fall out. The client has a word or a number for nearly each of these flags.
struct Outcome {
    int flags;
    double damage;  // times the usual
    int chance;     // of a thousand; what remains are plain hits
};
// The chances add up to 330, so 670 of a thousand are plain hits before crit and dodge are added.
constexpr Outcome outcomes[] = {
    {CRIT, 2, 130},    {MISS, 0, 40},      {BLOCKED, 0.5, 40}, {SUPER, 3, 15},   {IGDEF, 1.5, 15}, {IGNORE, 1.2, 10},
    {IMMUNITY, 0, 10}, {REFLEX, 0.5, 10},  {RAMPAGE, 1.5, 10}, {REALM, 1.2, 10}, {STIFF, 1, 5},    {PULL, 1, 5},
    {HORSE, 1, 5},     {DIAMONDS, 1.2, 5}, {KING, 1.4, 5},     {SUPREME, 2, 5},  {PALSY, 1, 5},    {REBIRTH, 1, 5}};

/// `crit` and `dodge`, of a thousand, are the striker's and the target's own.
MsgData_sCastEffect Effect(int64_t by, int64_t target, int skill, double usual, std::mt19937& random, double crit,
                           double dodge) {
    constexpr int normal = 1;
    MsgData_sCastEffect effect;
    auto chance = static_cast<int>(random() % 1000);
    // Each entry takes its share off the draw until one covers it. A draw of 150 without extras
    // passes CRIT (130) with 20 left and falls into MISS (40); with a crit of 50, CRIT covers 180
    // and takes it. After a match the rest is negative, so no second entry can match.
    for (Outcome outcome : outcomes) {
        outcome.chance += static_cast<int>(outcome.flags == CRIT ? crit : outcome.flags == MISS ? dodge : 0);
        if (chance >= 0 && chance < outcome.chance) {
            effect.Flags = outcome.flags;
            usual *= outcome.damage;
        }
        chance -= outcome.chance;
    }
    effect.CasterID = by;
    effect.TargetID = target;
    effect.SkillID = effect.EffectID = skill;
    effect.DamagaType = normal;
    effect.Damage = std::floor(usual);
    return effect;
}

}  // namespace

void SceneWorld::Hit(GameLink& by, int64_t target, const SkillBook::Skill& skill, int damage) {
    if (GameLink* other = LinkOf(target)) return HitPlayer(by, *other, skill, damage);

    auto being = std::ranges::find(m_beings, target, &Being::id);
    if (being == m_beings.end() || being->type != EnEntType_Monster || !being->isHere || !being->isAlive ||
        !being->IsIn(by.view) || Distance(*being, by.view) > skill.reach + slack)
        return;
    MsgData_sCastEffect effect = Effect(by.role, target, skill.id, damage, m_luck, by.Gained().InFights().crit, 0);
    const int hurt = static_cast<int>(effect.Damage);
    being->life = std::max(0, being->life - hurt);
    being->hurt += hurt;
    // Both flags have to be set before the effect is sent below.
    if (being->life == 0) effect.Flags |= KILL;
    if (skill.push != 0 && hurt > 0) effect.Flags |= KNOCKBACK;
    Tell(*being, NetMsgDef::S_CASTEFFECT, effect);
    Tell(*being, NetMsgDef::S_ROLEATTRINFO, Attributes(target, being->type, {{EStatType::eaHp, being->life}}));
    if (being->life == 0) {
        const int exp = m_book.OfMonster(being->config).exp;
        by.Earn(exp, 0);  // its gold lies on the ground
        // Foe, buff and push are for survivors.
        return Die(*being, by.role, skill.id);
    }
    // A monster keeps the foe it has. With a new one its rest is cut to 0 so that it can react at
    // once, and even a miss is enough for that.
    if (!being->foe) being->foe = by.role, being->rest = 0;
    if (hurt == 0) return;
    if (skill.buff) GiveBuff(target, by.role, skill);
    const double away = Distance(*being, by.view);
    // Without a distance there is no direction, and the division below would be by zero. Otherwise
    // a push of 2 from (0, 0) moves a monster at (3, 4), which is 5 away, by (1.2, 1.6) to (4.2,
    // 5.6).
    if (skill.push == 0 || away == 0) return;
    const double x = being->x + (being->x - by.view.x) / away * skill.push;
    const double z = being->z + (being->z - by.view.z) / away * skill.push;
    if (!IsOpen(being->map, x, z)) return;
    MsgData_sKnockBack push;
    push.CasterID = by.role;
    push.TargetID = target;
    push.MotionSpeed = 10;
    push.MotionTime = 300;
    push.PosX = being->x = x;
    push.PosY = being->z = z;
    being->toX = being->toZ = 0;
    Tell(*being, NetMsgDef::S_KNOCKBACK, push);
}

// The timer holds its own copy of the end record, tied to the beginning by the instance id. A buff
// that is given again gets a new id and an end of its own.
void SceneWorld::GiveBuff(int64_t target, int64_t caster, const SkillBook::Skill& skill) {
    MsgData_sAddBuffer buff;
    buff.TargetID = target;
    buff.CasterID = caster;
    buff.BufferInstanceID = m_nextBuff++;
    buff.BufferTemplateID = skill.buff;
    buff.Life = ToServer(skill.buffTime);
    m_server.Send(NetMsgDef::S_ADDBUFF, buff);
    MsgData_sDelBuffer end;
    end.BufferInstanceID = buff.BufferInstanceID;
    end.TargetID = target;
    end.BufferTemplateID = skill.buff;
    Later(skill.buffTime, [this, end] { m_server.Send(NetMsgDef::S_DELBUFF, end); });
}

void SceneWorld::Transform(int64_t role, const SkillBook::Skill& skill) {
    Being* player = Find(role);
    if (!player) return;
    // Nobody sees itself as one of the others.
    auto tell = [this](const Being& changed, int16_t id, const MsgData& record) {
        if (GameLink* link = LinkOf(changed.id)) {
            link->hasShape = changed.looks.ChangeID != 0;
            link->Send(id, record);
        }
        Tell(changed, id, record);
    };
    MsgData_sChangeBegin change;
    change.ID = role;
    change.ChangeID = player->looks.ChangeID = static_cast<uint32_t>(skill.shape);
    change.ChangeTime = ToServer(skill.shapeTime);
    tell(*player, NetMsgDef::S_CHANGEBEGIN, change);
    // The role is captured and not the pointer, because m_beings may have grown by then and moved
    // its elements.
    Later(skill.shapeTime, [this, tell, role] {
        Being* changed = Find(role);
        if (!changed) return;
        changed->looks.ChangeID = 0;
        MsgData_sChangeEnd end;
        end.ID = role;
        tell(*changed, NetMsgDef::S_CHANGEEND, end);
    });
}

// A monster with a foe looks for that role alone; without one it takes a player within its
// attention, unless it is of the peaceful kind. The leash is measured from its home and not from
// where it stands, so a player 25 or more from there is let go. If several match, the last link
// visited wins.
GameLink* SceneWorld::FindFoe(Being& being) {
    GameLink* found = nullptr;
    m_server.ForEachLink([&](GameLink& link) {
        const View& view = link.view;
        if (!view.isThere || !being.IsIn(view) || link.life <= 0) return;
        const bool isFoe = link.role == being.foe;
        const bool isNoticed = !being.foe && being.config != peaceful && Distance(being, view) < attention;
        if ((isFoe || isNoticed) && std::hypot(view.x - being.homeX, view.z - being.homeZ) < leash) found = &link;
    });
    return found;
}

// True as long as there is a foe, even if this turn only goes into waiting or walking.
bool SceneWorld::Fight(Being& being) {
    GameLink* foe = FindFoe(being);
    if (!foe) {
        being.foe = 0;
        return false;
    }
    being.foe = foe->role;
    const double distance = Distance(being, foe->view);
    const std::vector<int> skills = m_book.OfMonster(being.config).skills;
    // The rarest that is ready comes first.
    for (auto id = skills.rbegin(); id != skills.rend(); ++id) {
        const SkillBook::Skill* skill = m_book.Find(*id);
        if (!skill || distance > skill->reach || m_now < being.ready[*id]) continue;
        Cast(being, *foe, *skill);
        return true;
    }
    being.rest = thinkTime;
    const SkillBook::Skill* usual = m_book.Find(skills.front());
    const double near = 0.6 * (usual ? usual->reach : 0);
    if (distance <= near) return true;
    // With a reach of 5, near is 3: from 9 away the part is 2/3, and the walk ends 3 from the foe.
    // The return above also keeps a distance of 0 out of this division.
    const double part = 1 - near / distance;
    Walk(being, being.x + (foe->view.x - being.x) * part, being.z + (foe->view.z - being.z) * part);
    return true;
}

void SceneWorld::Cast(Being& being, GameLink& foe, const SkillBook::Skill& skill) {
    being.toX = being.toZ = 0;
    being.ready[skill.id] = m_now + skill.coolDown;
    being.rest = skill.prepare + clipTime;
    // Only what it suffers from here on counts against breakLife.
    being.hurt = 0;
    MsgData_sCastBegan cast;
    cast.CasterID = being.id;
    cast.SkillID = skill.id;
    cast.TargetID = foe.role;
    cast.PosX = ToServer(foe.view.x);
    cast.PosY = ToServer(foe.view.z);
    cast.CasterPosX = ToServer(being.x);
    cast.CasterPosY = ToServer(being.z);
    Tell(being, NetMsgDef::S_CASTBEGIN, cast);
    // The timer looks up caster and target again, since either may be gone by then, and casts
    // shows whether a newer cast has replaced this one. The skill is held by reference, so the
    // book has to keep it in place until then.
    Later(skill.hitTime, [this, id = being.id, count = ++being.casts, role = foe.role, &skill] {
        auto caster = std::ranges::find(m_beings, id, &Being::id);
        GameLink* target = LinkOf(role);
        if (target && caster != m_beings.end() && caster->isAlive && caster->casts == count)
            Bite(*caster, *target, skill);
    });
}

void SceneWorld::Bite(const Being& being, GameLink& foe, const SkillBook::Skill& skill) {
    // With a breakLife of 50, hits of 30 and 20 since the cast began break it; at 0 it cannot be
    // broken.
    const bool isBroken = skill.breakLife > 0 && being.hurt >= skill.breakLife;
    if (isBroken || foe.life <= 0 || !being.IsIn(foe.view) || Distance(being, foe.view) > skill.reach + slack) return;
    const double usual = m_book.OfMonster(being.config).attack * skill.power;
    const Strength own = foe.Gained().InFights();
    const MsgData_sCastEffect effect = Effect(being.id, foe.role, skill.id, own.Soften(usual), m_luck, 0, own.dodge);
    Tell(being, NetMsgDef::S_CASTEFFECT, effect);
    foe.Heal(-static_cast<int>(effect.Damage));
    if (skill.buff) GiveBuff(foe.role, being.id, skill);
    // Only the loser is told here, with the killer's id. The others hear of the death from Follow,
    // once it sees the life change.
    if (foe.life > 0) return;
    MsgData_sObjDeadInfo death;
    death.ID = foe.role;
    death.ObjectType = EnEntType_Player;
    death.KillerID = being.id;
    death.KillerType = EnEntType_Monster;
    death.KillerSkillID = skill.id;
    foe.Send(NetMsgDef::S_OBJDEAD, death);
}

void SceneWorld::AnswerQuery(GameLink& link, const Request& request) const {
    constexpr double near = 10;
    const auto place = Unpacked<MsgData_cQueryMonsterByPosition>(request);
    MsgData_sQueryMonsterByPosition reply;
    reply.x = place.x;
    reply.y = place.y;
    // The place comes in thousandths of a unit, so 12500 is 12.5. Each being that passes adds 1.
    for (const Being& being : m_beings)
        reply.num += being.type == EnEntType_Monster && being.IsIn(link.view) && being.isHere && being.isAlive &&
                     std::hypot(being.x - place.x / 1000.0, being.z - place.y / 1000.0) < near;
    link.Send(NetMsgDef::S_QueryMonsterByPosition, reply);
}

}  // namespace demo
