/*
 * Puts buffs into practice on their actor: a visual on a bone, a changed size, a revival,
 * protection, or a state that holds the actor. CreateBuffEffect picks the class by the row's
 * action_type and calls Init; the buff then calls OnEnter, which sets ownerBuff and shows the
 * visual, and OnExit undoes both. Effects with a time of their own derive from TimeBuffEffect:
 * Begin notes the end and calls Hold, and HoldOn repeats Hold for what is left. Since several
 * buffs can act on one actor, an effect checks that a state or size is still its own before it
 * takes it back.
 */
#include "client/actors/states/BuffEffects.h"

#include <array>

#include "client/actors/HungEffect.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/Buff.h"
#include "client/actors/states/ControlStates.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/ParseNumber.h"
#include "client/world/MapMgr.h"
#include "engine/core/World.h"

namespace Orvex {

using engine::Vec3;

namespace {

constexpr int alwaysSeen = 209002;  // a buff that fights of players show too
// In milliseconds, like mLife: a million seconds, so that timers need no special case for buffs
// without an end.
constexpr float endless = 1e9f;

using Make = std::shared_ptr<BaseBuffEffect> (*)();
template <class Effect>
std::shared_ptr<BaseBuffEffect> New() {
    return std::make_shared<Effect>();
}

// By BuffEffectType.
constexpr std::array<Make, 15> effects{
    nullptr,                    // none
    New<SizeBuffEffect>,        // SCALE
    New<BaseBuffEffect>,        // EFFECT
    New<RebirthBuffEffect>,     // REBORN
    New<LimitBuffEffect>,       // LIMIT
    New<InvincibleBuffEffect>,  // RECOVER
    New<BaseBuffEffect>,        // STEALTH
    New<SheepBuffEffect>,       // SHEEP
    New<BaseBuffEffect>,        // MAT
    New<ScareBuffEffect>,       // FEAR
    New<BaseBuffEffect>,        // CHARM
    New<DisarmBuffEffect>,      // DISARM
    New<BaseBuffEffect>,        // ATT
    New<DisarmBuffEffect>,      // ICE
    New<DisarmBuffEffect>,      // FLAG
};

template <class Number>
Number NumberIn(const std::string& text) {
    // Text that gives no number counts as 0, which callers treat as not set.
    return ParseNumber<Number>(text).value_or(Number{});
}

std::string PathOf(const std::string& effect) { return effect.empty() ? "" : "Effect/skill/buff/" + effect; }

bool IsHeldBy(const CActorObject& actor, const LimitParamPtr& limit) {
    // Compares the record itself and not its values: an equal limit from another buff doesn't
    // count.
    const auto* state = actor.curActorState() == AS_LIMIT ? actor.State<LimitState>() : nullptr;
    return state && state->Param == limit;
}

const char* NodeOf(int bindPoint) {
    switch (bindPoint) {
        case BUFF_E_TOP:
            return "E_top";
        case BUFF_E_SPINE:
            return "E_Spine";
        case BUFF_E_ROOT:
            return "E_Root";
        case BUFF_E_BACK:
            return "E_back";
        default:
            return nullptr;
    }
}

}  // namespace

std::shared_ptr<BaseBuffEffect> BaseBuffEffect::CreateBuffEffect(const BuffRow* desc, const Buff& buff) {
    // A negative action_type becomes a huge size_t and fails the range check below. A missing row
    // becomes 0, which has no effect, so `desc` isn't null past that check.
    auto kind = desc ? static_cast<size_t>(desc->action_type) : 0;
    if (kind >= effects.size() || !effects[kind]) return nullptr;
    auto effect = effects[kind]();
    // Runs before ownerBuff is set, so no Init may use KeepTime.
    effect->Init(*desc, buff.mAttack.Get(), buff.mTarget.Get());
    return effect;
}

void BaseBuffEffect::Init(const BuffRow& desc, CActorObject* _owner, CActorObject* _giver) {
    effectDesc = &desc;
    owner = _owner;
    giver = _giver;
}

float BaseBuffEffect::KeepTime() const { return ownerBuff->mLife > 0 ? static_cast<float>(ownerBuff->mLife) : endless; }

void BaseBuffEffect::OnEnter(Buff& _ownerBuff) {
    ownerBuff = &_ownerBuff;
    Show();
}

void BaseBuffEffect::Show() {
    std::string path = PathOf(effectDesc->buff_param3);
    if (!owner || owner->IsDeath() || path.empty()) return;
    // In PK mode only negative buffs and the one exception are shown.
    if (MapMgr::Instance().IsPKMode() && effectDesc->buff_type != EBBT_NEGATIVE && ownerBuff->mBuffType != alwaysSeen)
        return;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!effect) return;
    boneEffect = effect;
    const char* bone = NodeOf(NumberIn<int>(effectDesc->buff_param4));
    // An unknown bind point means the actor's own node. If the parent turns out null, the visual
    // stays unattached, 0.1 above the actor's position.
    engine::Node* parent = bone ? owner->GetChildTransform(bone) : &owner->GetNode();
    engine::Node& node = effect->GetNode();
    if (parent) node.SetParent(parent, false);
    node.SetLocalPosition(parent ? Vec3(0) : owner->GetPosition() + Vec3(0, 0.1f, 0));
    node.SetLocalRotation(engine::noRotation);
    // An actor that is already in stealth must not be given away by a new visual.
    OnStealth(owner->m_bStealthState);
}

void BaseBuffEffect::OnExit() {
    if (auto pool = CoreEntry::gGameObjPoolMgr()) pool->Destroy(boneEffect);
    boneEffect = nullptr;
}

void BaseBuffEffect::OnStealth(bool bStealth) {
    if (boneEffect) boneEffect->SetActive(!bStealth);
}

void BaseBuffEffect::Stacking() {
    if (!ownerBuff || effectDesc->buff_type <= 0) return;
    // Removing the effect may release the last pointer to it, so from then on only this local one
    // is used and no member. The buff then makes a fresh effect from the same row.
    auto buff = ownerBuff->shared_from_this();
    buff->RemoveEffect(*this);
    buff->AddEffect();
}

void SizeBuffEffect::Init(const BuffRow& desc, CActorObject* _owner, CActorObject* _giver) {
    BaseBuffEffect::Init(desc, _owner, _giver);
    if (!owner) return;
    SizeBuffEffect* other = Other();
    // The original size comes from another size effect if there is one, since the node already
    // shows that one's scale. At size 1, buffs of 2 and then 0.5 both remember 1; when the first
    // ends, 0.5 stays, and when the second ends, 1 returns.
    fOldScale = other ? other->fOldScale : owner->GetNode().LocalScale();
    auto scale = NumberIn<float>(desc.buff_param);
    // A scale of 0 or less, or one that can't be read, means the original size.
    fBuffScale = scale > 0 ? Vec3(scale) : fOldScale;
    owner->GetNode().SetLocalScale(fBuffScale);
}

SizeBuffEffect* SizeBuffEffect::Other() const {
    // Walks from the newest buff back, so the latest size wins.
    for (auto buff = owner->buffList.rbegin(); buff != owner->buffList.rend(); ++buff)
        if (auto* size = (*buff)->GetBuffEffect<SizeBuffEffect>(); size && size != this) return size;
    return nullptr;
}

void SizeBuffEffect::OnExit() {
    BaseBuffEffect::OnExit();
    if (!owner) return;
    SizeBuffEffect* other = Other();
    owner->GetNode().SetLocalScale(other ? other->fBuffScale : fOldScale);
}

// The listener is bound to this object and must not outlive it, even when OnExit was never called.
RebirthBuffEffect::~RebirthBuffEffect() { StopListening(); }

void RebirthBuffEffect::OnEnter(Buff& _ownerBuff) {
    BaseBuffEffect::OnEnter(_ownerBuff);
    CoreEntry::gEventMgr()->AddListener(GE_EVENT_DIE, EventFunction::Of<&RebirthBuffEffect::OnEventDie>(this), true);
}
void RebirthBuffEffect::StopListening() {
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_EVENT_DIE, EventFunction::Of<&RebirthBuffEffect::OnEventDie>(this));
}
void RebirthBuffEffect::OnExit() {
    BaseBuffEffect::OnExit();
    bFinished = true;  // the death that is being told may still reach it
    StopListening();
}
void RebirthBuffEffect::OnEventDie(GameEvent, EventParameter* parameter) {
    // The event tells of every death; only the owner's counts, and only once.
    if (!parameter || bFinished || !owner || parameter->goParameter != &owner->Owner()) return;
    // Keeps the buff alive through the revival, whatever that does to the actor's list.
    auto buff = ownerBuff->shared_from_this();
    owner->ForceToRevive();
    buff->FinishEffect();
}

void InvincibleBuffEffect::OnEnter(Buff& _ownerBuff) {
    BaseBuffEffect::OnEnter(_ownerBuff);
    Protect();
}
void InvincibleBuffEffect::Protect() {
    int own = NumberIn<int>(effectDesc->buff_param);
    // The row's own time wins over the buff's: 3000 gives 3 seconds, and 0 falls back to KeepTime.
    if (owner) owner->RecoverHealth((own ? static_cast<float>(own) : KeepTime()) / 1000);
}
void InvincibleBuffEffect::OnExit() {
    BaseBuffEffect::OnExit();
    // The buff may be removed before the protection has run out.
    if (owner) owner->ResetRecoverHealth();
}

void DisarmBuffEffect::OnEnter(Buff& _ownerBuff) {
    BaseBuffEffect::OnEnter(_ownerBuff);
    // Entering and renewing are the same request with the full time, so a renewed disarm starts
    // over.
    ReplaceBuff();
}
void DisarmBuffEffect::ReplaceBuff() {
    if (owner) owner->OnEnterDisarm({.keepTime = KeepTime(), .iState = 1});
}
/// Only a disarm without an end of its own ends here.
void DisarmBuffEffect::OnExit() {
    BaseBuffEffect::OnExit();
    if (owner && ownerBuff->mLife <= 0) owner->OnEnterDisarm({});
}

void TimeBuffEffect::Begin() {
    // Kept in seconds of the engine's clock, while KeepTime and Hold use milliseconds: 4000 ends 4
    // seconds from now.
    m_end = engine::Now() + KeepTime() / 1000;
    Hold(KeepTime());
}
// Holds the actor again for the rest of the time, 1.5 seconds left becoming 1500 ms. The answer
// tells whether the actor really is held afterwards; it is false once the effect is finished or
// its time is up.
bool TimeBuffEffect::HoldOn() {
    const double left = m_end - engine::Now();
    if (bFinished || !owner || left <= 0) return false;
    Hold(static_cast<float>(left * 1000));
    return owner && (owner->IsHeld() || owner->curActorState() == RelativeState);  // not everybody knows each state
}
void TimeBuffEffect::ReplaceBuff() {
    // Above 0 only after Begin, so an effect that never held anything gets no end.
    if (m_end > 0) m_end = engine::Now() + KeepTime() / 1000;
    if (!owner || owner->curActorState() != RelativeState) return;
    auto* state = dynamic_cast<TimerState*>(owner->mActorState());
    // The running state is prolonged through its own record and not entered again.
    if (state && state->Param) state->Param->keepTime = KeepTime();
    owner->OnResetTimerState(RelativeState);
}

namespace {

enum LimitType : int {
    LT_STUN = 1,
    LT_FREEZE = 2,
    LT_ROOT = 4,
    LT_NO_ATTACK = 5,
    LT_UNTIL_HIT = 6,
    LT_NO_SKILL = 7,
    LT_LYING = 8,
    LT_THROW = 9
};

// Types that neither this nor Forbids names put no limit on the actor; such a buff just shows its
// visual.
bool Holds(int type) {
    return type == LT_STUN || type == LT_FREEZE || type == LT_UNTIL_HIT || type == LT_LYING || type == LT_THROW;
}
bool Forbids(int type) { return type == LT_ROOT || type == LT_NO_ATTACK || type == LT_NO_SKILL; }

LimitParamPtr Limit(int type, float keepTime) {
    // A new record each time, because IsHeldBy and EndState recognise their own by its address.
    auto limit = std::make_shared<LimitParam>();
    limit->keepTime = keepTime;
    limit->iState = type;
    return limit;
}

}  // namespace

void LimitBuffEffect::OnEnter(Buff& _ownerBuff) {
    TimeBuffEffect::OnEnter(_ownerBuff);
    if (!owner) return;
    if (Forbids(effectDesc->limitType)) return Forbid();
    if (Holds(effectDesc->limitType)) Begin();
}

void LimitBuffEffect::Forbid() {
    // Two records: what the actor's state does with its own one doesn't lift the ban.
    m_ban = Limit(effectDesc->limitType, KeepTime());
    owner->AddLimitParam(m_ban);
    // The ban stands from here on; only the change of state is left out while something else holds
    // the actor.
    if (owner->IsHeld()) return;
    m_limit = Limit(effectDesc->limitType, KeepTime());
    owner->OnEnterLimit(m_limit);
}

void LimitBuffEffect::Hold(float keepTime) {
    const int type = effectDesc->limitType;
    // A stun has no limit record; EndState recognises it by the buff's id.
    if (type == LT_STUN) return owner->OnEnterDizzy({.keepTime = keepTime, .buffid = ownerBuff->mBuffId});
    m_limit = Limit(type, keepTime);
    m_limit->bStopActor = type == LT_FREEZE;
    if (type == LT_UNTIL_HIT) m_limit->buffid = ownerBuff->mBuffId;
    // Only the first hold throws. Later calls, such as from HoldOn, hold the actor without the
    // giver and without a second flight. The parameter is in milliseconds: 250 gives 0.25.
    if (type == LT_THROW && !std::exchange(m_hasThrown, true)) {
        m_limit->originalActor = giver;
        m_limit->param = NumberIn<float>(effectDesc->buff_param4) / 1000;
    }
    owner->HoldBy(m_limit);
}

void LimitBuffEffect::OnExit() {
    TimeBuffEffect::OnExit();
    if (owner) {
        // The ban goes even when another effect's state is running, which EndState leaves alone.
        if (m_ban) owner->RemoveLimiParam(m_ban);
        EndState();
    }
    m_limit = m_ban = nullptr;
}

/// Only what this effect brought: another one may have taken its place.
void LimitBuffEffect::EndState() {
    const ACTOR_STATE state = owner->curActorState();
    bool runs = false;
    if (effectDesc->limitType == LT_STUN) {
        runs = state == AS_DIZZY && owner->m_dizzyParam.buffid == ownerBuff->mBuffId;
    } else if (m_limit) {
        // Read before the blank limit is entered below, as that may replace the record that is
        // compared.
        runs = IsHeldBy(*owner, m_limit);
        if (owner->m_limitParam == m_limit) owner->OnEnterLimit(std::make_shared<LimitParam>());
    }
    if (!runs) return;
    owner->mActorState()->Reset();
    owner->LetGo();
}

void LimitBuffEffect::ReplaceBuff() {
    BaseBuffEffect::OnExit();
    // OnEnter makes a new ban and overwrites m_ban, so the old one would otherwise stay on the
    // actor for good.
    if (owner && m_ban) owner->RemoveLimiParam(m_ban);
    // A hold that still runs gets its visual anew and more time. Bans, stuns and holds that
    // something else has replaced are entered from the start.
    const bool runs = !m_ban && m_limit && owner && IsHeldBy(*owner, m_limit);
    if (!runs) return OnEnter(*ownerBuff);
    // Entered anew, a throw would end where it is.
    BaseBuffEffect::OnEnter(*ownerBuff);
    TimeBuffEffect::ReplaceBuff();
}

void ScareBuffEffect::OnEnter(Buff& _ownerBuff) {
    TimeBuffEffect::OnEnter(_ownerBuff);
    // HoldOn and ReplaceBuff compare the actor's state with this to see whether the fear is
    // running.
    RelativeState = AS_FEAR;
    if (owner) Begin();
}
void ScareBuffEffect::Hold(float keepTime) {
    auto fear = std::make_shared<FearParam>();
    fear->keepTime = keepTime;
    fear->iState = 1;
    fear->minDistance = NumberIn<float>(effectDesc->buff_param);
    fear->maxDistance = NumberIn<float>(effectDesc->buff_param2);
    owner->OnEnterFear(fear);
}
void ScareBuffEffect::OnExit() {
    TimeBuffEffect::OnExit();
    // A blank record takes the place of the running fear; Hold marks a real one with iState 1.
    if (owner) owner->OnEnterFear(std::make_shared<FearParam>());
}

void SheepBuffEffect::OnEnter(Buff& _ownerBuff) {
    TimeBuffEffect::OnEnter(_ownerBuff);
    RelativeState = AS_SHEEP;
    // Lets OnExit do its work again after the effect is entered anew.
    m_isExit = false;
    if (owner) Begin();
}
void SheepBuffEffect::Hold(float keepTime) {
    auto sheep = std::make_shared<SheepParam>();
    sheep->keepTime = keepTime;
    sheep->iState = 1;
    sheep->iResID = NumberIn<int>(effectDesc->buff_param);
    owner->OnEnterSheep(sheep);
}

void SheepBuffEffect::OnExit() {
    TimeBuffEffect::OnExit();
    // OnDie already calls OnExit, and the buff does so again when it leaves the list; the flag
    // keeps the second call from changing the actor back and showing the closing effect twice.
    if (std::exchange(m_isExit, true) || !owner) return;
    owner->OnEnterSheep(std::make_shared<SheepParam>());
    if (owner) ShowEffectAt(PathOf(effectDesc->buff_param2), owner->GetPosition(), 3);
}
void SheepBuffEffect::OnDie() {
    TimeBuffEffect::OnDie();
    // The actor gets its shape back at death, without waiting for the buff to leave the list.
    OnExit();
}

}  // namespace Orvex
