#include "demo/Sparring.h"

#include <algorithm>
#include <chrono>
#include <string_view>

#include "client/actors/entity/AttrTypes.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/records/Combat.h"
#include "client/net/records/Scene.h"
#include "demo/GameServer.h"

namespace demo {

using namespace Orvex;

namespace {

constexpr int64_t wolf = 50001, guest = 50002;
constexpr int8_t monsterKind = 2, playerKind = 4;
constexpr int fullHP = 100, cut = 1001, stunned = 2;
constexpr int normal = 1, critical = 2;  // kinds of damage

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
    MsgData_sRoleAttrInfoNotify change;
    change.RoleID = id;
    change.ObjectType = kind;
    for (auto [type, value] : {std::pair{EStatType::eaMaxHp, fullHP}, {EStatType::eaHp, hp}}) {
        MsgData_sClientAttr& attr = change.AttrList.emplace_back();
        attr.AttrType = static_cast<int8_t>(type);
        attr.AttrValue = value;
    }
    change.AttrCount = static_cast<uint32_t>(change.AttrList.size());
    return change;
}

}  // namespace

const std::array<Sparring::Step, 12> Sparring::steps = {&Sparring::Hit,      &Sparring::HitHard,     &Sparring::Push,
                                                        &Sparring::Stun,     &Sparring::ProlongStun, &Sparring::EndStun,
                                                        &Sparring::Heal,     &Sparring::Dress,       &Sparring::Mount,
                                                        &Sparring::Dismount, &Sparring::Kill,        &Sparring::Revive};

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

void Sparring::Welcome(GameLink& link) {
    link.Send(NetMsgDef::S_ROLEATTRINFO, HP(link.role, playerKind, fullHP));

    MsgData_sSceneObjectEnterMonster beast;
    beast.Guid = wolf;
    beast.ObjType = monsterKind;
    beast.PosX = 3000;  // thousandths, as all places of those who enter
    beast.ConfigID = 10002;
    beast.CurHp = beast.MaxHp = fullHP;
    beast.Faction = 2;
    Enter(link, beast);

    MsgData_sSceneObjectEnterHuman human;
    human.Guid = guest;
    human.ObjType = playerKind;
    human.PosX = -3000;
    human.Speed = 4000;
    human.RoleName = Name("Ren");
    human.Prof = 1;
    human.Level = 1;
    human.Weapon = 5201;
    human.CurHp = human.MaxHp = fullHP;
    human.Faction = 1;
    Enter(link, human);
    m_newcomer = link.role;
}

void Sparring::Next() {
    if (int64_t player = m_newcomer.exchange(0)) {
        m_fighters = {{{player, playerKind, 0, 0, fullHP},
                       {wolf, monsterKind, 3, 0, fullHP},
                       {guest, playerKind, -3, 0, fullHP}}};
        m_step = 0;
    }
    if (m_fighters[0].id == 0) return;
    const Step step = steps[m_step++ % steps.size()];
    for (size_t i = 0; i < m_fighters.size(); ++i)
        (this->*step)(m_fighters[i], m_fighters[(i + 1) % m_fighters.size()]);
}

void Sparring::Damage(Fighter& target, const Fighter& by, int kind, int amount) {
    MsgData_sCastEffect effect;
    effect.CasterID = by.id;
    effect.TargetID = target.id;
    effect.SkillID = effect.EffectID = cut;
    effect.DamagaType = kind;
    effect.Damage = amount;
    m_server.Send(NetMsgDef::S_CASTEFFECT, effect);
    target.hp = std::clamp(target.hp - amount, 0, fullHP);
    m_server.Send(NetMsgDef::S_ROLEATTRINFO, HP(target.id, target.kind, target.hp));
}

void Sparring::Hit(Fighter& target, const Fighter& by) { Damage(target, by, normal, 20); }
void Sparring::HitHard(Fighter& target, const Fighter& by) { Damage(target, by, critical, 45); }
void Sparring::Heal(Fighter& target, const Fighter& by) { Damage(target, by, normal, -30); }

void Sparring::Push(Fighter& target, const Fighter& by) {
    MsgData_sKnockBack push;
    push.CasterID = by.id;
    push.TargetID = target.id;
    push.MotionSpeed = 10;
    push.MotionTime = 300;
    push.PosX = target.x;
    push.PosY = target.z += 2;
    m_server.Send(NetMsgDef::S_KNOCKBACK, push);
}

void Sparring::Stun(Fighter& target, const Fighter& by) {
    MsgData_sAddBuffer buff;
    buff.TargetID = target.id;
    buff.CasterID = by.id;
    buff.BufferInstanceID = target.id;  // each has one at a time
    buff.BufferTemplateID = stunned;
    buff.Life = 3000;
    m_server.Send(NetMsgDef::S_ADDBUFF, buff);
}
void Sparring::ProlongStun(Fighter& target, const Fighter&) {
    MsgData_sUpdateBuffer buff;
    buff.BufferInstanceID = target.id;
    buff.Life = 5000;
    buff.Count = 1;
    m_server.Send(NetMsgDef::S_UPDATEBUFF, buff);
}
void Sparring::EndStun(Fighter& target, const Fighter&) {
    MsgData_sDelBuffer buff;
    buff.BufferInstanceID = buff.TargetID = target.id;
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
    for (auto [type, value] : {std::pair{4, 5301}, {12, 1}, {19, 1001}})
        Show(target, type, value);  // weapon, dress, wings
}
void Sparring::Mount(Fighter& target, const Fighter&) { Show(target, 6, 1); }
void Sparring::Dismount(Fighter& target, const Fighter&) { Show(target, 6, 0); }

void Sparring::Kill(Fighter& target, const Fighter& by) {
    Damage(target, by, normal, target.hp);
    MsgData_sObjDeadInfo death;
    death.ID = target.id;
    death.ObjectType = target.kind;
    death.KillerID = by.id;
    death.KillerType = by.kind;
    death.KillerSkillID = cut;
    m_server.Send(NetMsgDef::S_OBJDEAD, death);
}

void Sparring::Revive(Fighter& target, const Fighter&) {
    MsgData_sRevive revival;
    revival.RoleID = target.id;
    revival.PosX = target.x;
    revival.PosY = target.z = 0;
    m_server.Send(NetMsgDef::S_REVIVE, revival);
    target.hp = fullHP;
    m_server.Send(NetMsgDef::S_ROLEATTRINFO, HP(target.id, target.kind, target.hp));
}

}  // namespace demo
