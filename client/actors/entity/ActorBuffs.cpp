/*
 * Keeps the list of buffs on an actor and the short-lived fields that buffs set on it. A buff
 * enters through AddbuffWithTempParameter, takes updates by its instance id, and ends in two
 * steps: OnDie finishes it, OnExit goes with its leaving buffList. The removing methods do just
 * the first step, while replacing, clearing and BuffOnDie also take buffs off the list. Loops that
 * call into buffs walk a copy, since such a call may change the list.
 */
#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/Buff.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"
#include "engine/math/Random.h"

namespace Orvex {

void CActorObject::AddbuffWithTempParameter(const BuffData& buffdata, CActorObject* target, int tempParameter,
                                            bool isShowTip) {
    const BuffRow* row = BuffRow::Find(buffdata.buffType);
    // Instance id 0 and types without a row are dropped silently.
    if (buffdata.BufferInstanceID == 0 || !row) return;
    // The name floats up only when the local player is the bearer or the target, and the row asks
    // for it with buffword 1. Without a target nothing is shown.
    if (isShowTip && !row->name.empty() && target && (IsLocalPlayer() || target->IsLocalPlayer()) && row->buffword == 1)
        SetFlyText(row->name, row->buff_type);
    auto buff = std::make_shared<Buff>(buffdata, this, target);
    buff->TempParameter = tempParameter;
    // The buff must be in the list before OnEnter, so that whatever OnEnter sets off can already
    // find it.
    buffList.push_back(buff);
    buff->OnEnter();
}

namespace {

/// One that was removed stays for the rest of the frame, and may have come again meanwhile. Null without one.
std::shared_ptr<Buff> Running(const std::vector<std::shared_ptr<Buff>>& buffs, int64_t buffId) {
    for (const auto& buff : buffs)
        if (buff->mBuffId == buffId && !buff->IsFinished()) return buff;
    return nullptr;
}

}  // namespace

void CActorObject::UpdateBuff(const BuffData& buffdata) {
    // An update for a buff that is unknown or already finished is dropped.
    if (auto buff = Running(buffList, buffdata.BufferInstanceID)) buff->Take(buffdata);
}

// The buff stays in buffList after OnDie. The result says whether a running one was found, so a
// second call for the same id returns false once the buff counts as finished.
bool CActorObject::RemoveBuff(int64_t iBuffId) {
    const auto buff = Running(buffList, iBuffId);
    if (buff) buff->OnDie();
    return buff != nullptr;
}

// Ends up to count buffs in list order. A count of 0 ends none, and a negative one sets no limit,
// because ended never equals it.
bool CActorObject::RemoveBuffs(int iType, int count) {
    int ended = 0;
    for (auto& buff : std::vector(buffList)) {
        if (ended == count) break;
        // iType is a mask, and a buff goes when its type has no bit outside it. With iType 6 the
        // types 2, 4 and 6 match, while 1 and 3 do not; type 0 fits every mask.
        if (const BuffRow* row = buff->desc(); row && (row->buff_type & ~iType) == 0) buff->OnDie(), ++ended;
    }
    return ended > 0;
}

// Ends up to num randomly chosen buffs of one action type. The result is true if there was at
// least one candidate and num was positive.
bool CActorObject::RemoveSpecialTypeBuff(int type, int num) {
    auto candidates = buffList;
    // Both sides are compared as signed bytes, so a type of 257 matches an action_type of 1.
    std::erase_if(candidates, [type](auto& buff) {
        return !buff->desc() || static_cast<int8_t>(buff->desc()->action_type) != static_cast<int8_t>(type);
    });
    bool any = !candidates.empty() && num > 0;
    for (; num > 0 && !candidates.empty(); --num) {
        auto picked = candidates.begin() + engine::RandomInt(0, static_cast<int>(candidates.size()));
        (*picked)->OnDie();
        // Taken out of the candidates, so that no buff is picked twice.
        candidates.erase(picked);
    }
    return any;
}

// Makes room for a buff of config id iBuffId among those with the same buff_type. The new one is
// not added here, and the actor argument is not used. An unknown id gives false and changes
// nothing.
bool CActorObject::ReplaceBuffWithType(int iBuffId, CActorObject*, int tempParameter) {
    const BuffRow* next = BuffRow::Find(iBuffId);
    if (!next) return false;
    bool isHeld = false;  // as the last buff of its kind says
    std::vector<std::shared_ptr<Buff>> replaced;
    for (auto& buff : std::vector(buffList)) {
        const BuffRow* row = buff->desc();
        if (!row || row->buff_type != next->buff_type) continue;
        // The same id is renewed in place. Otherwise a next with mutex 1 or more ousts its own
        // mutex group and ignores the rest, and one below 1 goes by priority: with priority 3 it
        // ousts 1 to 3, but a 4 stays and sets isHeld.
        if (row->id == next->id) {
            buff->ReplaceBuff();
            buff->TempParameter = tempParameter;
            isHeld = true;
        } else if (next->mutex >= 1 ? row->mutex == next->mutex : row->priority <= next->priority) {
            replaced.push_back(buff);
            isHeld = false;
        } else if (next->mutex < 1) {
            isHeld = true;
        }
    }
    // Runs after the loop, and erase guards OnExit: a buff that an earlier OnExit already took off
    // the list is not left twice.
    for (auto& buff : replaced)
        if (std::erase(buffList, buff)) buff->OnExit();
    return isHeld;
}

// The list is emptied before the first OnExit, so code called from there sees no old buffs, and
// one added meanwhile survives.
void CActorObject::ClearBuff() {
    for (auto& buff : std::exchange(buffList, {})) buff->OnExit();
}

// Buffs that are not finished by OnDie outlast the death and stay in the list; the others leave at
// once.
void CActorObject::BuffOnDie() {
    for (auto& buff : std::vector(buffList)) {
        buff->OnDie();
        if (buff->IsFinished() && std::erase(buffList, buff)) buff->OnExit();
    }
}
void CActorObject::BuffOnStealth() {
    for (auto& buff : std::vector(buffList)) buff->OnStealth(m_bStealthState);
}

// Unlike Running this also finds finished buffs that are still listed. The list owns the result,
// so don't keep the pointer.
Buff* CActorObject::GetBuff(int64_t buffId) const {
    for (auto& buff : buffList)
        if (buff->mBuffId == buffId) return buff.get();
    return nullptr;
}
Buff* CActorObject::GetBuffWithCfgId(int configId) const {
    for (auto& buff : buffList)
        if (buff->mBuffType == configId) return buff.get();
    return nullptr;
}

void CActorObject::SetFlyText(const std::string& text, int isGood) {
    constexpr int buffText = 4;
    EventParameterPtr parameter = EventParameter::Get(buffText);
    parameter->intParameter2 = isGood;
    parameter->goParameter = Owner();
    parameter->objParameter = text;
    Raise(GE_FLYTEXT, parameter);
}

// A reduction of 0 takes hold at once and needs no timer; another value is handed to ResetLater
// with the method that ends it after time.
void CActorObject::SetBuffDamageReduction(int reduction, float time) {
    m_BuffDamageReduction = reduction;
    if (reduction) ResetLater("SetBuffDamageReduction0", time, &CActorObject::SetBuffDamageReduction0);
}
// A null actor ends the duel at once, without a timer. SetBuffDamageTransfer works the same way.
void CActorObject::SetBuffDuelActor(CActorObject* actor, float time) {
    m_BuffDuelActor = actor;
    if (actor) ResetLater("SetBuffDuelActorNull", time, &CActorObject::SetBuffDuelActorNull);
}
void CActorObject::SetBuffDamageTransfer(CActorObject* actor, float time) {
    m_BuffDamageTransfer = actor;
    if (actor) ResetLater("SetBuffDamageTransferNull", time, &CActorObject::SetBuffDamageTransferNull);
}

namespace {

// Hands scripts a copy, so they can end buffs while they walk it.
std::vector<std::shared_ptr<Buff>> Held(const CActorObject& actor) { return actor.buffList; }
/// The server alone knows.
bool ResetBuffState() { return false; }

}  // namespace

void CActorObject::DescribeBuffs(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::Addbuff>()
        .Method<&CActorObject::AddbuffWithTempParameter>()
        .Method<&CActorObject::UpdateBuff>()
        .Method<&CActorObject::BuffOnDie>()
        .Method<&CActorObject::BuffOnStealth>()
        .Method<&ResetBuffState>()
        .Method<&CActorObject::RemoveBuff>()
        .Method<&CActorObject::RemoveBuffs>("RemoveBuff")
        .Method<&CActorObject::RemoveSpecialTypeBuff>()
        .Method<&CActorObject::ReplaceBuffWithType>()
        .Method<&CActorObject::ClearBuff>()
        .Method<&CActorObject::GetBuff>()
        .Method<&CActorObject::GetBuffWithCfgId>()
        .Method<&Held>("GetBufflist")
        .Method<&CActorObject::SetFlyText>()
        .Method<&CActorObject::SetBuffDamageReduction>()
        .Method<&CActorObject::SetBuffDuelActor>()
        .Method<&CActorObject::SetBuffDamageTransfer>()
        .Property<&CActorObject::buffList>();
}

}  // namespace Orvex
