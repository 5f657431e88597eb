/*
 * Keeps a being in m_beings for each role, so that players can be shown to one another.
 * FollowPlayers has Follow copy position, looks and life from the links into these beings and send
 * what changed. HitPlayer takes life from the link, and the next Follow carries it over to the
 * being. Shape and stain live in the being's looks instead, and TellOwnState brings the player's
 * own client up to date with them.
 */
#include <cmath>
#include <utility>

#include "client/net/records/Combat.h"
#include "demo/Attributes.h"
#include "demo/GameMaps.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"

/// How players see one another.
namespace demo {

using namespace Orvex;

namespace {

MsgData_sPlayerShowChanged PKStatusOf(const SceneWorld::Being& player) {
    constexpr int32_t pkStatus = 10;
    MsgData_sPlayerShowChanged change;
    change.RoleID = player.id;
    change.Type = pkStatus;
    change.Value = player.looks.PKStatus;
    return change;
}

// Names no killer: it reports a death after the fact. HitPlayer and Bite build their own record,
// with the killer, for the loser.
MsgData_sObjDeadInfo DeathOf(const SceneWorld::Being& player) {
    MsgData_sObjDeadInfo death;
    death.ID = player.id;
    death.ObjectType = static_cast<int8_t>(player.type);
    return death;
}
MsgData_sRevive RevivalOf(const SceneWorld::Being& player) {
    MsgData_sRevive revival;
    revival.RoleID = player.id;
    revival.PosX = player.x;
    revival.PosY = player.z;
    return revival;
}

}  // namespace

void SceneWorld::AddPlayers() {
    m_server.OnReturn([this](GameLink& link) { TellOwnState(link); });
    m_server.OnEnter([this](GameLink& link) {
        const bool hasPartners = m_tables.Number("t_map", link.view.map, "can_change") != 0;
        // Has to come before TellOwnState, which ends the shape at the client only if ChangeID is
        // 0.
        if (Being* player = Find(link.role); player && !hasPartners) player->looks.ChangeID = 0;
        TellOwnState(link);  // the shape may also have ended on the way
    });
    // Only passes the move on; the position of the being itself comes from the link's view in
    // Follow.
    m_server.After(NetMsgDef::C_MOVETO, [this](GameLink& link, const Request& request) {
        const auto way = Unpacked<MsgData_cMoveTo>(request);
        MsgData_sOtherMoveTo move;
        move.RoleID = link.role;
        move.ObjType = EnEntType_Player;
        move.SrcX = way.SrcX;
        move.SrcY = way.SrcY;
        move.DestX = way.DestX;
        move.DestY = way.DestY;
        if (Being* player = Find(link.role)) Tell(*player, NetMsgDef::S_OTHERMOVETO, move);
    });
    m_server.After(NetMsgDef::C_MOVESTOP, [this](GameLink& link, const Request& request) {
        const auto place = Unpacked<MsgData_cMoveStop>(request);
        MsgData_sOtherMoveStop stop;
        stop.RoleID = link.role;
        stop.ObjType = EnEntType_Player;
        stop.StopX = place.StopX;
        stop.StopY = place.StopY;
        stop.Dir = place.Dir;
        if (Being* player = Find(link.role)) Tell(*player, NetMsgDef::S_OTHERMOVESTOP, stop);
    });
}

// The pointer holds only until m_beings grows, which is why timers keep the id and look again.
SceneWorld::Being* SceneWorld::Find(int64_t id) {
    auto being = std::ranges::find(m_beings, id, &Being::id);
    return being == m_beings.end() ? nullptr : &*being;
}

// Whoever attacks somebody without a stain has one for a while, and can be fought by those who hunt evil.
void SceneWorld::HitPlayer(GameLink& by, GameLink& other, const SkillBook::Skill& skill, int damage) {
    constexpr uint8_t clean = 0, stained = 3;
    constexpr double slack = 3;  // units by which both may have moved since
    constexpr float stainTime = 30;
    const Being* target = Find(other.role);
    if (!target || by.role == other.role || other.life <= 0 || !target->IsIn(by.view) ||
        std::hypot(by.view.x - other.view.x, by.view.z - other.view.z) > skill.reach + slack || !areFoes(by, other))
        return;
    // A hit on a target that is already stained leaves the attacker's status as it was.
    if (target->looks.PKStatus == clean) {
        SetPKStatus(by.role, stained);
        Later(stainTime, [this, role = by.role] { SetPKStatus(role, clean); });
    }
    MsgData_sCastEffect effect;
    effect.CasterID = by.role;
    effect.TargetID = other.role;
    effect.SkillID = effect.EffectID = skill.id;
    effect.DamagaType = 1;
    // One whole number serves both the effect and the loss of life, so that the client shows what
    // is really taken. Unlike in fights with monsters no luck is drawn here: there is neither crit
    // nor miss.
    effect.Damage = damage = static_cast<int>(other.Gained().InFights().Soften(damage));
    Tell(*target, NetMsgDef::S_CASTEFFECT, effect);
    // Tell is for the others, so the struck player's client needs a copy of its own.
    other.Send(NetMsgDef::S_CASTEFFECT, effect);
    other.Heal(-damage);
    if (other.life > 0) return;
    MsgData_sObjDeadInfo death;
    death.ID = other.role;
    death.ObjectType = death.KillerType = EnEntType_Player;
    death.KillerID = by.role;
    death.KillerSkillID = skill.id;
    other.Send(NetMsgDef::S_OBJDEAD, death);
    onDefeat(by.role, other.role);
}
void SceneWorld::SetPKStatus(int64_t role, uint8_t status) {
    Being* player = Find(role);
    // The exchange stores the new status and returns the old one, so a status that was already set
    // is sent to nobody.
    if (!player || std::exchange(player->looks.PKStatus, status) == status) return;
    const MsgData_sPlayerShowChanged change = PKStatusOf(*player);
    Tell(*player, NetMsgDef::S_PLAYER_SHOW_CHANGED, change);
    if (GameLink* own = LinkOf(role)) own->Send(NetMsgDef::S_PLAYER_SHOW_CHANGED, change);
}

// Buffs end by themselves at the client; life, stain and shape only when it hears of it.
void SceneWorld::TellOwnState(GameLink& link) {
    const Being* player = Find(link.role);
    if (!player) return;
    if (link.life <= 0)
        link.Send(DeathOf(*player));
    else if (link.mayLie)
        link.Send(RevivalOf(*player));
    link.Send(NetMsgDef::S_PLAYER_SHOW_CHANGED, PKStatusOf(*player));
    // Brings the link in line with the being. The end is sent only if there is no shape, since it
    // would take away one that still lasts.
    link.hasShape = player->looks.ChangeID != 0;
    if (link.hasShape) return;
    MsgData_sChangeEnd end;
    end.ID = link.role;
    link.Send(NetMsgDef::S_CHANGEEND, end);
}

void SceneWorld::FollowPlayers() {
    // Every role counts as absent until its link says otherwise. Beings of those who left stay,
    // with their looks, and are found again by role on return. This loop has to be over before
    // Follow runs, which may add to m_beings.
    for (Being& being : m_beings)
        if (being.isRole) being.isHere = false;
    m_server.ForEachLink([this](GameLink& link) {
        if (link.role) Follow(link);
    });
}

void SceneWorld::Follow(const GameLink& link) {
    Being* player = Find(link.role);
    if (!player) {
        player = &m_beings.emplace_back();
        player->id = link.role;
        player->type = EnEntType_Player;
        player->isRole = true;
        player->life = player->fullLife = GameLink::fullLife;
        player->looks.CurHp = player->looks.MaxHp = GameLink::fullLife;
        player->looks.Faction = 1;
    }
    player->isHere = link.view.isThere;
    player->map = link.view.map;
    player->visit = VisitOf(link.view);
    player->x = link.view.x;
    player->z = link.view.z;
    // Taken before the looks are overwritten, to see below whether either of them changed.
    const int32_t level = player->looks.Level, speed = player->looks.Speed;
    if (const MsgData_sLoginRole* role = m_server.FindRole(link.role)) {
        player->looks.RoleName = role->Name;
        player->looks.Prof = role->Job;
        player->looks.Level = role->Level;
    }
    using Human = MsgData_sSceneObjectEnterHuman;
    // The number is the key in link.looks and the member is the field that it fills. A key that is
    // missing there leaves the field as it was.
    constexpr std::pair<int32_t, int32_t Human::*> worn[] = {
        {3, &Human::Dress},     {4, &Human::Weapon},        {6, &Human::Ride},      {12, &Human::FashionDress},
        {14, &Human::ShenBin},  {19, &Human::Wing},         {30, &Human::MagicKey}, {42, &Human::MingLun},
        {47, &Human::ZhenfaId}, {51, &Human::FashionState},
    };
    for (auto [what, field] : worn)
        if (auto look = link.looks.find(what); look != link.looks.end()) player->looks.*field = look->second;
    player->looks.Speed = ToServer(link.Speed());
    if (player->looks.Level != level || player->looks.Speed != speed)
        Tell(*player, NetMsgDef::S_ROLEATTRINFO,
             Attributes(
                 player->id, player->type,
                 {{EStatType::eaLevel, player->looks.Level}, {EStatType::eaSpeed, player->looks.Speed / 1000.0}}));
    // What follows is for a change of life. From 40 to 0 the others get the new life and then the
    // death; from 0 upwards, the life and then the revival, at the position copied above.
    if (link.life == player->life) return;
    const bool wasAlive = player->isAlive;
    player->looks.CurHp = player->life = link.life;
    player->isAlive = link.life > 0;
    Tell(*player, NetMsgDef::S_ROLEATTRINFO, Attributes(player->id, player->type, {{EStatType::eaHp, link.life}}));
    if (wasAlive && !player->isAlive)
        Tell(*player, NetMsgDef::S_OBJDEAD, DeathOf(*player));
    else if (!wasAlive && player->isAlive)
        Tell(*player, NetMsgDef::S_REVIVE, RevivalOf(*player));
}

}  // namespace demo
