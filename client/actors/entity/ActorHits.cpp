/*
 * Turns a hit into lost HP, events, effects and a reaction. OnSkillBeHit is the full path: it
 * counts the damage through OnDamage, then plays the hurt effects, then asks for the state
 * AS_BEHIT. DoSuck takes the counting step alone, and OnHitBack the movement alone. OnDamage works
 * on m_curHP, the actor's own count, which is taken from the attributes before the first hit of a
 * life. Listeners run in the midst of it, so what is needed after them is copied first.
 */
#include <algorithm>
#include <limits>

#include "client/actors/HungEffect.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/BehitState.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/BaseTool.h"
#include "client/world/MapMgr.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/core/Describe.h"
#include "engine/math/Random.h"

namespace Orvex {

namespace {

using engine::Vec3;

constexpr float shortEffect = 1.5f;  // seconds, for one that doesn't tell its own

/// HP as an event holds it. Wrapped round, damage would heal.
int Fitting(int64_t hp) {
    using Limits = std::numeric_limits<int>;
    // With a 32-bit int, 3,000,000,000 becomes 2,147,483,647 here, where a plain cast would give
    // -1,294,967,296.
    return static_cast<int>(std::clamp<int64_t>(hp, Limits::min(), Limits::max()));
}

/// An actor and its object, as both may go while listeners run.
struct Party {
    explicit Party(CActorObject& actor) : go(actor.Owner()), actor(actor) {}
    engine::Ref<engine::SceneObject> go;
    engine::Ref<CActorObject> actor;
};

// The first party goes into the plain slots, the second into those numbered 1. Listeners tell the
// two apart by this order alone.
EventParameterPtr About(int value, const Party& first, const Party& second) {
    EventParameterPtr parameter = EventParameter::Get(value);
    parameter->goParameter = first.go;
    parameter->objParameter = first.actor;
    parameter->goParameter1 = second.go;
    parameter->objParameter1 = second.actor;
    return parameter;
}

// The effect starts with the default time, since its parts can be asked only once it exists. The
// longest part then decides: lives of 0.4 and 2 seconds give 2, and none at all gives the default
// 1.5.
void ShowHurtEffect(const std::string& path, engine::Node& parent) {
    engine::SceneObject* effect = ShowEffectAt(path, parent.Position(), shortEffect);
    if (!effect) return;
    float life = 0;
    for (auto* part : effect->GetInTree<engine::CurveAnimation>(true)) life = std::max(life, part->Life());
    if (life <= 0.001f) life = shortEffect;
    engine::Node& node = effect->GetNode();
    node.SetParent(&parent);
    node.SetLocalScale(Vec3(1));
    node.SetRotation(engine::noRotation);
    const Vec3 place = parent.Position();
    effect->Get<EffectDestroyPool>()->Init(place.x, place.y, place.z, life);
    // The same manager answers BehitEffectLimit, which OnPlayBehitEfx asks before it shows
    // anything.
    CoreEntry::gActorMgr()->AddBehitEffectTime(life);
}

void ShowBlood(Vec3 place) {
    const std::string path = "Effect/skill/hurt/fodder_blood0" + std::to_string(engine::RandomInt(1, 6));
    const Vec3 ground = BaseTool::GetGroundPoint(place);
    // A ground point of exactly zero counts as none found, and the blood then shows at the place
    // itself.
    ShowEffectAt(path, ground == Vec3(0) ? place : ground, shortEffect);
}

}  // namespace

void CActorObject::OnSkillBeHit(const BehitParamPtr& behitParam) {
    if (!behitParam || !behitParam->damgageInfo) return;
    // The argument is a reference and may name a pointer that changes on the way, such as
    // m_behitParam. This copy keeps the hit alive to the end.
    const BehitParamPtr hit = behitParam;
    const DamageParam damage = *hit->damgageInfo;
    const bool isMainPlayer = damage.behitActor && damage.behitActor->IsLocalPlayer();
    // False means that the hit was turned away or that the actor died of it. Neither gets hurt
    // effects or a reaction.
    if (!OnDamage(hit->hp, damage.skillID, isMainPlayer, hit)) return;
    const SkillRow* skill = SkillRow::Find(damage.skillID);
    if (!skill) return;
    const bool isForEnemies = skill->faction_limit == FACTION_ENEMY;
    // OnDamage has already turned away hits of 1 HP or more under this protection. This stops the
    // show for enemy skills that took nothing.
    if (m_isRecoverHealth && isForEnemies) return;
    OnPlayBehitEfx(damage.skillID);
    if (!isForEnemies) return;

    const MapRow* map = MapMgr::Instance().Map();
    // Damage and effects are done by now. Only the reaction is left out, for monsters on a map
    // whose escape is 1, or for everyone without a map row.
    if (!map || (m_ActorType == AT_MONSTER && map->escape == 1)) return;
    // The same hit may come twice. It must not be cleaned then, as it is about to be used again.
    if (m_behitParam && m_behitParam != hit) m_behitParam->clean();
    m_behitParam = hit;
    // When the change is refused, the actor keeps its state but the hit is still heard.
    if (RequestChangeState({.state = AS_BEHIT, .skillID = damage.skillID, .AttackActor = damage.attackActor})) return;
    if (auto* behit = State<BehitState>()) behit->PlayBehitSound(this, damage.attackActor.Get(), skill);
}

// Positive hp is damage and negative hp heals: from 100, a hit of -30 leads to 130. The result is
// true if the caller may go on to effects and reaction.
bool CActorObject::OnDamage(int hp, int skillID, bool bIsMainPlayer, const BehitParamPtr& behitParam) {
    if (!behitParam || !behitParam->damgageInfo || !behitParam->damgageInfo->attackActor) return false;
    const BehitParamPtr hit = behitParam;
    const DamageParam damage = *hit->damgageInfo;
    const Party self(*this), attacker(*damage.attackActor);
    const EventParameterPtr about = About(skillID, self, attacker);
    about->autoRecycle = false;  // for several events
    // A shared_ptr made with a deleter calls it even for a null pointer, so the parameter goes
    // back to its cache on whichever return is taken.
    const std::shared_ptr<void> back(nullptr, [&](void*) { EventParameter::Cache(about); });

    if (hp < 0) Raise(GE_EVENT_CURE, about);
    if (hp >= 1 && m_isRecoverHealth) return false;
    // Later hits go on from the count so far. From 500, hits of 120 and 400 lead to 380 and then
    // to -20, which is below 1 and raises the event of death.
    if (!m_knowsHP) TakeHP();
    m_curHP -= hp;
    if (m_curHP < 1) Raise(GE_EVENT_DIE, about);
    // A hit marked IsClient is counted, but it goes no further here: no DoDamage, no event of
    // change and no OnDead.
    if (damage.IsClient) return true;

    DoDamage(hp, bIsMainPlayer, hit);
    EventParameterPtr change = About(m_nEntity, self, attacker);
    change->intParameter1 = Fitting(m_curHP);
    change->intParameter2 = hp;
    change->objParameter2 = hit;
    Raise(GE_DAMAGE_CHANGE, change);
    if (hit->displayType == DDT_DOUBLE) {
        // Here the attacker comes first. The second pair is overwritten below with the target, or
        // with null if that is gone.
        EventParameterPtr critical = About(skillID, attacker, attacker);
        CActorObject* target = damage.behitActor.Get();
        critical->goParameter1 = target ? &target->Owner() : nullptr;
        critical->objParameter1 = target;
        critical->intParameter1 = Fitting(m_curHP);
        critical->intParameter2 = hp;
        Raise(GE_EVENT_DOUBLEDAMAGE, critical);
    }
    if (!IsDeath()) return true;
    OnDead(skillID, attacker.actor.Get(), hit, about);
    return false;
}

void CActorObject::DoSuck(const BehitParamPtr& behitParam) {
    if (behitParam && behitParam->damgageInfo)
        OnDamage(behitParam->hp, behitParam->damgageInfo->skillID, IsLocalPlayer(), behitParam);
}

// PosX and PosY lie on the ground plane, so PosY becomes z and the height stays. From (2, 5, 3), a
// PosX of 6 and a PosY of 6 aim at (6, 5, 6), a way of 5 if nothing blocks it.
void CActorObject::OnHitBack(CActorObject& attack, int MotionSpeed, double PosX, double PosY, int MotionTime) {
    const Vec3 from = GetPosition();
    const Vec3 to = BaseTool::GetLineReachablePos(from, {static_cast<float>(PosX), from.y, static_cast<float>(PosY)});
    RequestChangeState({.state = AS_BEHIT, .IsHitBack = true, .AttackActor = attack});
    // It slides whether or not its state changes.
    if (auto* behit = State<BehitState>())
        behit->OnBehitMove(glm::distance(from, to), static_cast<float>(MotionTime), to, engine::Normalized(to - from),
                           static_cast<float>(MotionSpeed));
}

// Position 1 looks for E_Root, position 2 for DM_mount and then Bip01. Where none is found, the
// actor's own node serves, so the caller always gets a node.
engine::Node& CActorObject::GetBehitEfxTransform(int skillID) {
    constexpr int feet = 1, body = 2;
    if (m_behitEfxTransform) return *m_behitEfxTransform;
    const SkillRow* skill = SkillRow::Find(skillID);
    if (!skill || (skill->behitEfxPos != feet && skill->behitEfxPos != body)) return GetNode();
    engine::Node* found = GetChildTransform(skill->behitEfxPos == feet ? "E_Root" : "DM_mount");
    if (!found && skill->behitEfxPos == body) found = GetChildTransform("Bip01");
    m_behitEfxTransform = found ? *found : GetNode();
    return *m_behitEfxTransform;
}

void CActorObject::OnPlayBehitEfx(int skillID) {
    const SkillRow* skill = SkillRow::Find(skillID);
    if (!skill || CoreEntry::gActorMgr()->BehitEffectLimit()) return;
    engine::Node& parent = skill->behitEfxPos == 0 ? GetNode() : GetBehitEfxTransform(skillID);
    std::string_view paths = skill->pfx_hurt;
    if (paths.empty() && skill->faction_limit == FACTION_FRIEND) paths = "Effect/skill/hurt/fx_beiji03";
    // Paths are separated by semicolons, and empty ones are skipped: "a;;b" shows a, then nothing,
    // then b. Both uses of min keep the last path, which has no semicolon after it, within the
    // text.
    while (!paths.empty()) {
        const size_t end = std::min(paths.find(';'), paths.size());
        if (end > 0) ShowHurtEffect(std::string(paths.substr(0, end)), parent);
        paths.remove_prefix(std::min(end + 1, paths.size()));
    }
    if (m_ActorType == AT_MONSTER || m_ActorType == AT_BOSS) ShowBlood(GetPosition());
}

// The node is looked up once, in this order of names, but its position is read at each call, so
// the result follows the moving bone.
engine::Vec3 CActorObject::GetBehitEfxPosition() {
    for (const char* name : {"E_Spine", "Bip001", "Bip01", "Bone001"})
        if (!m_behitEfxPosition) m_behitEfxPosition = GetChildTransform(name);
    if (!m_behitEfxPosition) m_behitEfxPosition = GetNode();
    return m_behitEfxPosition->Position();
}

// While this lasts, OnDamage turns away hits of 1 HP or more, but cures still count.
void CActorObject::RecoverHealth(float protectTime) {
    m_isRecoverHealth = true;
    ResetLater("ResetRecoverHealth", protectTime, &CActorObject::ResetRecoverHealth);
}
void CActorObject::ResetRecoverHealth() {
    // Called by hand, this also drops the pending call, which could otherwise cut a later
    // protection short.
    CancelCalls("ResetRecoverHealth");
    m_isRecoverHealth = false;
}
void CActorObject::ResetBehit() { bUserBehit = true; }

bool CActorObject::IsHitDownState() const {
    return curActorState() == AS_BEHIT && State<BehitState>() && State<BehitState>()->m_isHitDownState;
}

// The strings are the names by which these fields are found from outside. Their spelling has to
// stay, even if a field is renamed.
void CActorObject::DescribeHits(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::OnSkillBeHit>()
        .Method<&CActorObject::OnDamage>()
        .Method<&CActorObject::DoSuck>()
        .Method<&CActorObject::DoBonce>()
        .Method<&CActorObject::OnHitBack>()
        .Method<&CActorObject::OnDead>()
        .Method<&CActorObject::IsUseServerDeath>()
        .Method<&CActorObject::Suicide>()
        .Method<&CActorObject::OnPlayBehitEfx>()
        .Method<&CActorObject::GetBehitEfxTransform>()
        .Method<&CActorObject::GetBehitEfxPosition>()
        .Method<&CActorObject::RecoverHealth>()
        .Method<&CActorObject::ResetRecoverHealth>()
        .Method<&CActorObject::ResetBehit>()
        .Method<&CActorObject::IsHitDownState>()
        .Property<&CActorObject::IsRecoverHealth>()
        .Property<&CActorObject::m_curBeHitSkillID>("curBeHitSkillID")
        .Property<&CActorObject::m_behitParam>("damageBebitParam")
        .Property<&CActorObject::StateObject<AS_BEHIT>>("behitState")
        .Property<&CActorObject::m_IsGod>("IsGod");
}

}  // namespace Orvex
