#include "demo/Sparring.h"

#include <algorithm>
#include <chrono>
#include <string_view>

#include "client/net/NetWriteBuffer.h"
#include "client/net/records/Combat.h"
#include "client/net/records/Scene.h"
#include "demo/Attributes.h"
#include "demo/GameServer.h"

namespace demo {

using namespace Orvex;

namespace {

constexpr int64_t wolf = 50001, guest = 50002;
constexpr int8_t monsterKind = 2, playerKind = 4;
constexpr int fullHP = 100, cut = 1001, mend = 1004, stunned = 2, giant = 101;
constexpr int normal = 1, critical = 2;  // kinds of damage
/// What a player wears.
enum Looks {
    weaponItem = 4,
    ride = 6,
    title = 8,
    fashionDress = 12,
    wingItem = 19,
    footprints = 29,
    follower = 30,
    aura = 42,
    circle = 47,
    halo = 54
};

std::array<uint8_t, 32> Name(std::string_view text) {
    std::array<uint8_t, 32> field{};
    std::copy(text.begin(), text.end(), field.begin());
    return field;
}

/// The record begins with the count of the bytes that follow.
template <class Record>
void Enter(GameLink& link, Record& record) {
    record.Mapid = link.view.instance;
    NetWriteBuffer buffer(4096);
    record.pack(buffer);
    record.DataSize = static_cast<uint32_t>(buffer.Length() - sizeof(record.DataSize));
    link.Send(NetMsgDef::S_OBJENTERSCENE, record);
}

MsgData_sRoleAttrInfoNotify HP(int64_t id, int8_t kind, int hp) {
    return Attributes(id, static_cast<EntityType>(kind), {{EStatType::eaMaxHp, fullHP}, {EStatType::eaHp, hp}});
}

}  // namespace

const std::array<Sparring::Step, 16> Sparring::steps = {
    &Sparring::Hit,         &Sparring::HitHard, &Sparring::Push,   &Sparring::Stun,
    &Sparring::ProlongStun, &Sparring::EndStun, &Sparring::Heal,   &Sparring::Grow,
    &Sparring::Dress,       &Sparring::Adorn,   &Sparring::Mount,  &Sparring::Walk,
    &Sparring::Dismount,    &Sparring::Kill,    &Sparring::Revive, &Sparring::Undress};

Sparring::Sparring(GameServer& server, float period) : m_server(server) {
    server.OnEnter([this](GameLink& link) { Welcome(link); });
    if (period <= 0) return;
    m_clock = std::thread([this, period] {
        std::unique_lock lock(m_lock);
        while (!m_wake.wait_for(lock, std::chrono::duration<float>(period), [this] { return m_ends; })) {
            lock.unlock();
            Next();
            lock.lock();
        }
    });
}

Sparring::~Sparring() {
    {
        std::lock_guard guard(m_lock);
        m_ends = true;
    }
    m_wake.notify_all();
    if (m_clock.joinable()) m_clock.join();
}

template <class Record>
void Sparring::Place(Record& record, const Fighter& fighter) {
    record.Guid = fighter.id;
    record.ObjType = fighter.kind;
    record.PosX = static_cast<int32_t>(fighter.x * 1000);  // thousandths, as all places of those who enter
    record.PosY = static_cast<int32_t>(fighter.z * 1000);
    record.CurHp = record.MaxHp = fullHP;
    record.Speed = 4000;
}

void Sparring::SendWolf(GameLink& link, const Fighter& fighter) {
    MsgData_sSceneObjectEnterMonster beast;
    Place(beast, fighter);
    beast.ConfigID = 10002;
    beast.Faction = 2;
    Enter(link, beast);
}

void Sparring::Welcome(GameLink& link) {
    const double x = link.view.x, z = link.view.z;
    const Fighters fighters = {{{link.role, playerKind, x, z, fullHP},
                                {wolf, monsterKind, x + 2, z + 3, fullHP},
                                {guest, playerKind, x - 2, z + 3, fullHP}}};
    link.Send(NetMsgDef::S_ROLEATTRINFO, HP(link.role, playerKind, fullHP));
    SendWolf(link, fighters[1]);

    MsgData_sSceneObjectEnterHuman human;
    Place(human, fighters[2]);
    human.RoleName = Name("Ren");
    human.Prof = 4;  // a weapon in each hand
    human.Level = 1;
    human.Weapon = 5204;
    human.Faction = 1;
    Enter(link, human);

    std::lock_guard guard(m_lock);
    m_newcomers = fighters;
}

void Sparring::Next() {
    {
        std::lock_guard guard(m_lock);
        if (m_newcomers) {
            m_fighters = *m_newcomers;
            m_newcomers.reset();
            m_step = 0;
        }
    }
    if (m_fighters[0].id == 0) return;
    const Step step = steps[m_step++ % steps.size()];
    for (size_t i = 0; i < m_fighters.size(); ++i)
        (this->*step)(m_fighters[i], m_fighters[(i + 1) % m_fighters.size()]);
}

void Sparring::Damage(Fighter& target, const Fighter& by, int skill, int kind, int amount) {
    MsgData_sCastEffect effect;
    effect.CasterID = by.id;
    effect.TargetID = target.id;
    effect.SkillID = effect.EffectID = skill;
    effect.DamagaType = kind;
    effect.Damage = amount;
    m_server.Send(NetMsgDef::S_CASTEFFECT, effect);
    target.hp = std::clamp(target.hp - amount, 0, fullHP);
    m_server.Send(NetMsgDef::S_ROLEATTRINFO, HP(target.id, target.kind, target.hp));
}

void Sparring::Hit(Fighter& target, const Fighter& by) { Damage(target, by, cut, normal, 20); }
void Sparring::HitHard(Fighter& target, const Fighter& by) { Damage(target, by, cut, critical, 45); }
void Sparring::Heal(Fighter& target, const Fighter& by) { Damage(target, by, mend, normal, -30); }

void Sparring::Push(Fighter& target, const Fighter& by) {
    MsgData_sKnockBack push;
    push.CasterID = by.id;
    push.TargetID = target.id;
    push.MotionSpeed = 10;
    push.MotionTime = 300;
    push.PosX = target.x;
    push.PosY = target.z + 2;
    m_server.Send(NetMsgDef::S_KNOCKBACK, push);
}

void Sparring::Buff(const Fighter& target, const Fighter& by, int type, int life) {
    MsgData_sAddBuffer buff;
    buff.TargetID = target.id;
    buff.CasterID = by.id;
    buff.BufferInstanceID = target.id * 1000 + type;
    buff.BufferTemplateID = type;
    buff.Life = life;
    m_server.Send(NetMsgDef::S_ADDBUFF, buff);
}

void Sparring::Stun(Fighter& target, const Fighter& by) { Buff(target, by, stunned, 3000); }
void Sparring::Grow(Fighter& target, const Fighter& by) { Buff(target, by, giant, 5000); }
void Sparring::ProlongStun(Fighter& target, const Fighter&) {
    MsgData_sUpdateBuffer buff;
    buff.BufferInstanceID = target.id * 1000 + stunned;
    buff.Life = 5000;
    buff.Count = 1;
    m_server.Send(NetMsgDef::S_UPDATEBUFF, buff);
}
void Sparring::EndStun(Fighter& target, const Fighter&) {
    MsgData_sDelBuffer buff;
    buff.TargetID = target.id;
    buff.BufferInstanceID = target.id * 1000 + stunned;
    buff.BufferTemplateID = stunned;
    m_server.Send(NetMsgDef::S_DELBUFF, buff);
}

void Sparring::Show(const Fighter& target, int type, int value) {
    if (target.kind != playerKind) return;
    MsgData_sPlayerShowChanged change;
    change.RoleID = target.id;
    change.Type = type;
    change.Value = value;
    m_server.Send(NetMsgDef::S_PLAYER_SHOW_CHANGED, change);
}

void Sparring::Dress(Fighter& target, const Fighter&) {
    Show(target, weaponItem, target.id == guest ? 5204 : 5301);
    Show(target, fashionDress, 1);
    Show(target, wingItem, target.id == guest ? 2 : 1);
}
void Sparring::Adorn(Fighter& target, const Fighter&) {
    for (int type : {title, footprints, follower, aura, circle, halo}) Show(target, type, 1);
}
void Sparring::Undress(Fighter& target, const Fighter&) {
    for (int type : {fashionDress, wingItem, title, footprints, follower, aura, circle, halo}) Show(target, type, 0);
}
void Sparring::Mount(Fighter& target, const Fighter&) { Show(target, ride, 1); }
void Sparring::Walk(Fighter& target, const Fighter&) {
    const auto x = static_cast<int32_t>(target.x * 1000), z = static_cast<int32_t>(target.z * 1000);
    constexpr int32_t way = 6000;
    if (target.kind == monsterKind) {
        MsgData_sMonsterMoveTo move;
        move.RoleID = target.id;
        move.DestX = x;
        move.DestY = z + way;
        return m_server.Send(NetMsgDef::S_MONSTERMOVETO, move);
    }
    MsgData_sOtherMoveTo move;  // the player's own client walks by itself
    move.RoleID = target.id;
    move.ObjType = target.kind;
    move.SrcX = move.DestX = x;
    move.SrcY = z;
    move.DestY = z + way;
    m_server.Send(NetMsgDef::S_OTHERMOVETO, move);
}
void Sparring::Dismount(Fighter& target, const Fighter&) { Show(target, ride, 0); }

void Sparring::Kill(Fighter& target, const Fighter& by) {
    Damage(target, by, cut, normal, target.hp);
    MsgData_sObjDeadInfo death;
    death.ID = target.id;
    death.ObjectType = target.kind;
    death.KillerID = by.id;
    death.KillerType = by.kind;
    death.KillerSkillID = cut;
    m_server.Send(NetMsgDef::S_OBJDEAD, death);
}

void Sparring::Revive(Fighter& target, const Fighter&) {
    target.hp = fullHP;
    if (target.kind == monsterKind) {  // another one comes in its place
        MsgData_sSceneObjectLeaveNotify leave;
        leave.ObjectID = static_cast<uint64_t>(target.id);
        leave.ObjectType = target.kind;
        m_server.Send(NetMsgDef::S_OBJLEAVESCENE, leave);
        return m_server.ForEachLink([&](GameLink& link) { SendWolf(link, target); });
    }
    MsgData_sRevive revival;
    revival.RoleID = target.id;
    revival.PosX = target.x;
    revival.PosY = target.z;
    m_server.Send(NetMsgDef::S_REVIVE, revival);
    m_server.Send(NetMsgDef::S_ROLEATTRINFO, HP(target.id, target.kind, target.hp));
}

}  // namespace demo
