/*
 * Turns a hit into what its victim shows and suffers: a flash, a turn towards the attacker, a
 * clip, a sound, a launch or a knock-down. OnEnter takes skill and attacker from CurParam and
 * hands over to the gravity motion if that already has the actor; otherwise DoBehitEx gets the
 * reaction from GetBeHitInfo and schedules ExitBehitState. The knock-back slide runs apart from
 * this: OnBehitMove starts it, FrameUpdate steps it, and leaving the state doesn't stop it.
 * CanChangeState reads m_isNonControl and m_isNonControlProtect to decide what may interrupt.
 */
#include "client/actors/states/BehitState.h"

#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/states/AttackState.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/GravityMotionBase.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/BaseTool.h"
#include "client/features/player/PlayerData.h"
#include "engine/core/World.h"

namespace Orvex {

using engine::Vec3;

namespace {

constexpr const char* hitClip = "hit001";

/// These show a reaction among themselves even where the tables have none.
bool IsFighter(const CActorObject* actor) {
    return actor && (actor->IsLocalPlayer() || actor->m_ActorType == AT_BOSS || actor->m_ActorType == AT_PVP_PLAYER);
}

// The point looked at takes the actor's own height, so it turns without tilting when the other one
// stands higher or lower.
void LookAt(CActorObject& actor, const CActorObject& other) {
    Vec3 point = other.GetPosition();
    actor.GetNode().LookAt({point.x, actor.GetPosition().y, point.z});
}

}  // namespace

void BehitState::OnEnter(CActorObject& actor) {
    Stamp(AS_BEHIT, actor);
    // A hit can arrive while the last one is still being shown; the exit pending from that one
    // would cut this reaction short.
    CancelCalls("ExitBehitState");
    auto* monster = dynamic_cast<CMonsterObject*>(&actor);
    if (monster && monster->IsVip) monster->VipIsUnderAttack();
    m_curSkillID = CurParam.skillID;
    // A request without an attacker keeps the previous one, and the code below then works with
    // that.
    if (CurParam.AttackActor) m_attack = CurParam.AttackActor;
    CActorObject* attacker = m_attack.Get();
    GravityMotionBase* gravity = actor.m_gravityMotionBase.Get();
    if (gravity) gravity->SetEnabled(true);

    if (!actor.m_bIsTower && actor.m_bUseBehitColor && actor.m_ActorType == AT_MONSTER && attacker &&
        attacker->IsLocalPlayer()) {
        actor.SetBrightenShader();
        // A further hit within the 0.2 seconds starts them over, so the flash ends 0.2 seconds
        // after the last hit.
        CancelCalls("RecoverShader");
        CallLater("RecoverShader", 0.2f, [this] { RecoverShader(); });
    }
    if (actor.m_ActorType == AT_BOSS && actor.IsInQiJue()) Raise(GE_Boss_QiJue);
    if (gravity && gravity->isUseGravityState()) return gravity->DoBehit();

    // Has to come before DoBehitEx, since GetBeHitInfo sets the knock-down flags for the new hit.
    // It also ends a slide that is still under way.
    m_isHitDownState = m_bHitBack = m_isNonControl = m_isNonControlProtect = false;
    if (gravity) gravity->BreakExitBehitState();
    bool turns = !actor.IsLocalPlayer() && actor.m_ActorType != AT_MECHANICS && (!monster || monster->m_iHitTurn == 0);
    if (turns && attacker) {
        if (attacker->IsLocalPlayer()) Raise(GE_AutoUseMagicKeySkill);
        LookAt(actor, *attacker);
    }
    DoBehitEx();
}

void BehitState::DoBehitEx() {
    CActorObject& actor = *m_actor;
    // More than a lookup: the call may launch the actor, break its skill and set the knock-down
    // flags, so it belongs here once per hit.
    BehitInfo info = GetBeHitInfo(m_curSkillID);
    if (auto param = actor.m_behitParam) {
        if (param->displayType == DDT_BUFF) return;
        if (param->damgageInfo)
            PlayBehitSound(param->damgageInfo->behitActor.Get(), param->damgageInfo->attackActor.Get(),
                           SkillRow::Find(m_curSkillID));
    }
    if (info.isInSky) return;  // the reaction ends with the landing
    exitStateTime = actor.GetActionLength(hitClip);
    if (!actor.IsPlayer()) {
        actor.StopAll();
        actor.PlayAction(hitClip, false);
    }
    if (actor.m_ActorType == AT_MONSTER) {
        m_isNonControl = true;  // a mover that stops asks its actor to stand
        actor.StopMove(true);
    }
    // Lifts the lock that was needed for StopMove. m_isNonControlProtect keeps what GetBeHitInfo
    // set, so a knock-down goes on refusing further hits.
    m_isNonControl = false;
    if (exitStateTime > 0 && info.NonControlTime == 0 && actor.m_ActorType == AT_BOSS && actor.IsInQiJue()) {
        m_isNonControl = true;
        CancelCalls("NonControlEnd");
        CallLater("NonControlEnd", 0.3f, [this] { NonControlEnd(); });
    }
    if (exitStateTime > 0 && exitStateTime <= 0.001f) return ExitBehitState();
    // A clip of 0.6 seconds ends the state after 0.6 seconds; a length of 0 gives 0.1, so the
    // state ends even then.
    CallLater("ExitBehitState", exitStateTime > 0 ? exitStateTime : 0.1f, [this] { ExitBehitState(); });
}

// Finds the display record by weight and body type and fills the reaction from it. An unknown
// skill, or a state that has no actor yet, gives an empty reaction with all times 0.
BehitState::BehitInfo BehitState::GetBeHitInfo(int skillID) {
    BehitInfo info;
    const SkillRow* skill = SkillRow::Find(skillID);
    if (!skill || !m_actor) return info;
    CActorObject& actor = *m_actor;
    CActorObject* attacker = m_attack.Get();
    const BehitParam* param = actor.m_behitParam.get();
    const DamageParam* damage = param && param->damgageInfo ? &*param->damgageInfo : nullptr;
    auto react = [&](const std::string& clip) {
        float length = actor.GetActionLength(clip);
        info.strActionArry.push_back({clip, length});
        info.exitStateTime = length;
    };
    auto breakSkill = [&] {
        if (auto* attack = actor.State<AttackState>()) attack->BreakSkill({.state = AS_BEHIT, .skillID = skillID});
    };

    // A weight in the hit wins over the table: 30 in the hit and 10 in the skill's row give 30,
    // while 0 in the hit gives 10.
    int weight = damage && damage->weight > 0 ? damage->weight : skill->skillweight;
    auto display = CoreEntry::gGameDBMgr()->GetSkillBehitDisplayDesc(weight, actor.m_bodyType);
    if (!display) {
        // Without a record there is no reaction, unless both sides are fighters; those get the
        // common clip and a short move time.
        if (!IsFighter(&actor) || !IsFighter(attacker)) return info;
        react(hitClip);
        info.moveTime = 0.1f;
        return info;
    }
    // Milliseconds in the table, seconds here. With canReset the clip's length is added at the
    // end: 500 ms and a clip of 0.8 seconds make 1.3.
    info.NonControlTime = static_cast<float>(display->nonControlSet.keepTime) / 1000;
    std::string clip = display->actionList.empty() ? "" : display->actionList.front();
    bool isBoss = actor.m_ActorType == AT_BOSS;
    switch (display->behitType) {
        case BT_NORMAL:
            react(hitClip);
            info.moveTime = 0.5f;
            if (isBoss) breakSkill();
            break;
        case BT_HITBACK: {
            react(clip);
            const SkillRow* own = actor.GetCurSkillDesc();
            if (attacker && attacker->m_ActorType == AT_BOSS && own && own->showtype == SST_NORMAL_ATTACK) breakSkill();
            // Any value above 0 also makes a player face the attacker further down.
            info.hitDistance = damage && damage->isNotUseCurveMove ? 0 : 1;
            break;
        }
        case BT_HITSKY:
            // A launch returns at once, without clip or turn. An actor that has no gravity motion,
            // or ignores it, is knocked down instead.
            if (actor.m_gravityMotionBase && !actor.m_IgnoredGravityMotion) {
                actor.m_gravityMotionBase->StartHitToSky(5, 75);
                breakSkill();
                info.isInSky = true;
                return info;
            }
            [[fallthrough]];
        case BT_HITDOWN:
            react(clip);
            // The reported time is shorter than the clip: 1.2 seconds become 0.7 for a boss and
            // 1.0 for others.
            info.exitStateTime -= isBoss ? 0.5f : 0.2f;
            m_isHitDownState = true;
            if (isBoss || actor.IsLocalPlayer()) m_isNonControlProtect = true;
            break;
        default:
            break;
    }
    bool isPlayer = actor.IsLocalPlayer() || actor.m_ActorType == AT_PVP_PLAYER;
    if (isPlayer && attacker && (info.hitDistance > 0 || info.moveDistance > 0)) LookAt(actor, *attacker);
    if (display->nonControlSet.canReset)
        for (const ActionAndTime& action : info.strActionArry) info.NonControlTime += action.needTime;
    return info;
}

void BehitState::PlayBehitSound(CActorObject* BeHitActor, CActorObject* AttackActor, const SkillRow* skillDesc) {
    if (!BeHitActor || !AttackActor || !skillDesc) return;
    if (!BeHitActor->IsLocalPlayer() && !AttackActor->IsLocalPlayer()) return;
    // The sound can be asked for without entering the state, so the actor is set here as well.
    m_actor = BeHitActor;
    const char* clip = "Sound/hit/hurt";
    if (AttackActor->IsLocalPlayer()) {
        // The local player's own hits sound by profession: 1 and 3 have a clip, the others stay
        // silent. Being hit by somebody else plays the hurt sound.
        int job = PlayerData::Instance().Attr().Prof();
        clip = job == 1 ? "Sound/hit/behit_2" : job == 3 ? "Sound/hit/behit" : nullptr;
    }
    if (!clip) return;
    BeHitActor->StopSound2();
    BeHitActor->PlaySound2(clip);
}

void BehitState::ExitBehitState() {
    CancelCalls("ExitBehitState");
    // The locks go first; with them still set, CanChangeState would refuse any ordinary state that
    // follows.
    m_isNonControl = m_isNonControlProtect = false;
    if (!m_actor) return;
    if (m_actor->IsDeath())
        m_actor->ChangeState(AS_DEATH);
    else
        m_actor->LetGo();
}

// Only direction, distance and speed shape the slide; the destination is ignored and `backTime` is
// handed back as it came. 3 units at speed 10 take 0.3 seconds.
float BehitState::OnBehitMove(float backDistance, float backTime, Vec3, Vec3 vDir, float nSpeed) {
    auto* actor = Owner().Get<CActorObject>();
    if (backDistance <= 0 || nSpeed <= 0 || !actor) return 0;
    m_actor = actor;
    m_backDistance = backDistance;
    m_backSrcPos = actor->GetPosition();
    m_backDir = engine::Normalized(vDir);
    m_backSpeed = nSpeed;
    m_backBeginTime = engine::Now();
    m_bHitBack = true;
    return backTime;
}

void BehitState::FrameUpdate() {
    if (m_actor) UpdateHitMove();
}

void BehitState::UpdateHitMove() {
    if (!m_bHitBack) return;
    // Measured from the start and not added up frame by frame, so the frame rate doesn't change
    // the path. At speed 10 over 3 units, 0.2 seconds give 2 units, and 0.35 seconds are capped at
    // 3.
    float way = m_backSpeed * static_cast<float>(engine::Now() - m_backBeginTime);
    if (way >= m_backDistance) {
        way = m_backDistance;
        m_bHitBack = false;
    }
    Vec3 ground = BaseTool::GetGroundPoint(m_backSrcPos + m_backDir * way);
    // A ground point of zero counts as no ground. That or a blocked way ends the slide at the last
    // good position.
    if (ground != Vec3(0) && BaseTool::CanMoveToPos(GetNode().Position(), ground, 0))
        GetNode().SetPosition(ground);
    else
        m_bHitBack = false;
}

void BehitState::OnExit(const StateParameter&) {
    m_isNonControl = m_isNonControlProtect = false;
    // When something else ends the state early, the timed exit must not fire into the state that
    // follows.
    CancelCalls("ExitBehitState");
    if (!m_actor) return;
    m_actor->ExitAnimationCurveMove(m_uuid);
    m_actor->StopSound();
    // Who is still in the air comes down first.
    GravityMotionBase* gravity = m_actor->m_gravityMotionBase.Get();
    if (gravity && !gravity->isUseGravityState()) gravity->SetEnabled(false);
}

bool BehitState::CanChangeState(const StateParameter& request) {
    // A new hit is judged by the knock-down protection alone, so it gets through while
    // m_isNonControl holds off other states. Death is never refused.
    if (request.state == AS_BEHIT) return !m_isNonControlProtect;
    return request.state == AS_DEATH || !m_isNonControl;
}

void BehitState::NonControlEnd() {
    CancelCalls("NonControlEnd");
    if (m_actor && m_actor->IsLocalPlayer()) m_isNonControl = false;
}
void BehitState::RecoverShader() {
    CancelCalls("RecoverShader");
    if (m_actor) m_actor->CancelBrightenShader();
}
void BehitState::RemoveShader() {
    if (m_actor) m_actor->RemoveShader("YY/VNContour");
}
CActorObject* BehitState::AttackerActor() const { return m_attack.Get(); }

void BehitState::OnDisabled() {
    // This drops the pending RecoverShader too, which is why the flash is taken back by hand
    // below. The actor comes from Owner(), since m_actor may never have been set.
    CancelCalls();
    Reset();
    m_isNonControlProtect = m_isHitDownState = m_bHitBack = false;
    m_attack = nullptr;
    if (auto* actor = Owner().Get<CActorObject>()) actor->CancelBrightenShader();
}

}  // namespace Orvex
