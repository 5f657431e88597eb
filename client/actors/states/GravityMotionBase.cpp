/*
 * Flies an actor by a formula of time and ends the flight with a landing clip. SetOriginV begins a
 * new stretch of flight from wherever the actor is, and FrameStep works out the height from the
 * time since then, so the peak, the height limit and hits in the air all restart the motion
 * through it. LateStep then checks whether the new place counts as landed. Both depend on
 * m_isUseGravity, without which SetOriginV does nothing either. BehitState is left by a timer as
 * long as the landing clip.
 */
#include "client/actors/states/GravityMotionBase.h"

#include <cmath>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AnimationCurveBase.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/BehitState.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/BaseTool.h"
#include "engine/core/Layers.h"
#include "engine/core/World.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"

namespace Orvex {

using engine::Vec3;

namespace {

constexpr float highest = 5;       // above where the actor was launched
constexpr float onGround = 0.01f;  // a little above it, so that the ground stays below
constexpr int mostHits = 3;        // in the air, before the actor falls

bool IsHero(const CActorObject& actor) {
    return actor.IsLocalPlayer() || actor.m_ActorType == AT_PVP_PLAYER || actor.m_ActorType == AT_BOSS;
}

void EnableAgent(engine::SceneObject& actor, bool enabled) {
    if (auto* agent = actor.Get<engine::NavMeshAgent>()) agent->SetEnabled(enabled);
}

}  // namespace

void GravityMotionBase::Init() {
    // The end of a landing from the former life must not fire in the new one.
    CancelCalls();
    m_actor = Owner().Get<CActorObject>();
    m_isUseGravity = false;
    m_gravityMotionType = GMT_NONE;
    F_ACCE = m_speedUp = 0;
    nCount = 0;
    m_startPos = m_startToSkyPos = GetNode().Position();
}

// Only the vertical part of the speed is used: 3 at 75 degrees gives about 2.9 upwards, 1 at 270
// gives -1. The agent goes off because FrameStep writes the position itself.
void GravityMotionBase::SetOriginV(float value, float angle) {
    if (!m_isUseGravity || !m_actor) return;
    angle = std::fmod(angle, 360.0f);
    m_speedUp = std::sin(angle * 0.017453292f) * value;
    m_startMotionTime = engine::Now();
    m_startPos = GetNode().Position();
    m_gravityMotionType = angle == 0 || angle == 180 ? GMT_PUSH : angle < 180 ? GMT_UP : GMT_DOWN;
    EnableAgent(Owner(), false);
    if (auto* hit = m_actor->State<BehitState>()) hit->m_isNonControl = true;
}

void GravityMotionBase::Play(const char* clip) {
    m_actor->StopAll();
    m_actor->PlayAction(clip, false);
}

void GravityMotionBase::StartHitToSky(float value, float angle) {
    if (!m_actor) return;
    SetEnabled(true);
    // Set before SetOriginV, which returns at once without it.
    m_isUseGravity = true;
    F_ACCE = 0;
    SetOriginV(value, angle);
    Play(IsHero(*m_actor) ? "hit011" : "hit010");
    // Stays fixed for the whole flight, while m_startPos moves with each new stretch; the height
    // limit is measured from here.
    m_startToSkyPos = GetNode().Position();
}

void GravityMotionBase::Fall(float speed) {
    F_ACCE = 0;
    SetOriginV(speed, 270);
}

void GravityMotionBase::FrameStep() {
    if (!m_actor) return;
    if (m_actor->IsDeath() || m_actor->m_IgnoredGravityMotion) m_isUseGravity = false;
    if (!m_isUseGravity) {
        nCount = 0;
        return;
    }
    auto time = static_cast<float>(engine::Now() - m_startMotionTime);
    float acceleration = G_ACCE - F_ACCE;
    // Launched at 2.9 against an acceleration of 8, the actor peaks after about 0.36 seconds, some
    // 0.52 units up.
    float rise = time * (m_speedUp - 0.5f * acceleration * time);
    if (m_gravityMotionType == GMT_DOWN) rise *= 0.8f;
    Vec3 place = m_startPos + Vec3(0, std::min(rise, highest), 0);
    float height = place.y, ground = GroundHeight();
    // The clamp leaves the actor 0.01 above the ground, just inside the 0.011 that LateStep and
    // IsStandInGround accept as standing.
    if (height < ground) place.y = ground + onGround;
    GetNode().SetPosition(place);

    // Hits in the air can start a stretch high up, so the limit is checked against the first
    // launch and not against m_startPos.
    if (height >= m_startToSkyPos.y + highest) {
        Fall(1);
    } else if (m_gravityMotionType == GMT_UP && m_speedUp - time * acceleration <= 0.0001f) {
        Fall(0);
        Play("hit011");
    }
}

void GravityMotionBase::LateStep() {
    if (!m_actor) return;
    if (m_actor->IsDeath()) m_isUseGravity = false;
    // A rising actor is passed over, since a launch begins on the ground and would count as a
    // landing at once.
    if (!m_isUseGravity || m_gravityMotionType == GMT_UP || GetHeightToGround() > 0.011f) return;
    m_isUseGravity = false;
    DoOnGround();
}

void GravityMotionBase::DoOnGround() {
    nCount = 0;
    if (!m_actor || m_actor->IsDeath()) {
        m_isUseGravity = false;
        return;
    }
    Play("hit012");
    if (auto* hit = m_actor->State<BehitState>()) {
        if (m_actor->IsLocalPlayer() || m_actor->m_ActorType == AT_BOSS) hit->m_isNonControlProtect = true;
        hit->m_isHitDownState = true;
    }
    EnableAgent(Owner(), true);
    ExitLater("hit012");
}

// An all-zero point is read as no ground found.
float GravityMotionBase::GroundHeight() const {
    Vec3 ground = BaseTool::GetGroundPoint(GetNode().Position());
    return ground == Vec3(0) ? m_startToSkyPos.y : ground.y;
}
float GravityMotionBase::GetHeightToGround() const { return GetNode().Position().y - GroundHeight(); }
// Also forgets the hits in the air when the answer is true.
bool GravityMotionBase::IsStandInGround() {
    if (GetHeightToGround() > 0.011f) return false;
    nCount = 0;
    return true;
}

// The first three hits in the air count up and may relaunch the actor; the fourth brings it down
// with "hit006" at double speed. A weight in the damage itself goes before that of the skill.
void GravityMotionBase::DoBehit() {
    if (!m_actor) return;
    auto* hit = m_actor->State<BehitState>();
    if (hit) hit->m_isNonControl = true;
    if (nCount >= mostHits) {
        Play("hit006");
        m_actor->SetActionSpeed("hit006", 2);
        FallWithCurve("hit006");
        nCount = 0;
        return;
    }
    ++nCount;
    const BehitParam* param = m_actor->m_behitParam.get();
    if (!param || !param->damgageInfo) return;
    const DamageParam& damage = *param->damgageInfo;
    const SkillRow* skill = SkillRow::Find(damage.skillID);
    int weight = skill ? skill->skillweight : 0;
    if (damage.weight > 0) {
        weight = damage.weight;
        LogMgr::Log("Gravity dobehit skillid={0}, reset weight={1}", damage.skillID, weight);
    }
    auto display = CoreEntry::gGameDBMgr()->GetSkillBehitDisplayDesc(weight, m_actor->m_bodyType);
    if (!display || !display->isNonControl) return;
    std::string clip = display->actionList.empty() ? "" : display->actionList.front();
    bool isPushed = false;
    switch (display->behitType) {
        case BT_HITDOWN:
            Play(clip.c_str());
            return FallWithCurve(clip);
        case BT_HITSKY:
            // Keeps the present stretch of flight and only gives gravity its full force back.
            F_ACCE = 0;
            break;
        case BT_HITBACK:
            isPushed = !damage.isNotUseCurveMove && m_actor->GetAnimationCurveLength(clip) > 0.001f;
            isPushed ? SetOriginV(3, 75) : SetOriginV(1, 90);
            break;
        case BT_NORMAL:
            SetOriginV(3, 75);
            break;
        default:
            SetOriginV(1, 90);
    }
    Play("hit013");
}

void GravityMotionBase::FallWithCurve(const std::string& clip) {
    m_actor->UseCurveData1(clip, 2.5f, false);
    // From here the curve moves the actor, so FrameStep must no longer write its height. Where no
    // curve is running or the clip is missing, the actor is set straight onto ground found within
    // 10 units below.
    m_isUseGravity = false;
    EnableAgent(Owner(), true);
    bool isOnCurve = m_actor->m_animationCurveBase && m_actor->m_animationCurveBase->IsMoving();
    if (!isOnCurve || !m_actor->IsHadAction(clip))
        if (auto ground =
                engine::Physics::Raycast(GetNode().Position(), -engine::upAxis, 10, engine::LayerMask("ground")))
            GetNode().SetPosition(ground->point);
    ExitLater(clip);
}

void GravityMotionBase::ExitLater(const std::string& clip) {
    // Only the latest clip may end the state; an older timer would cut it short.
    BreakExitBehitState();
    CallLater("ExitBehitState", m_actor->GetActionLength(clip), [this] { ExitBehitState(); });
}
void GravityMotionBase::ExitBehitState() {
    BreakExitBehitState();
    if (auto* hit = m_actor ? m_actor->State<BehitState>() : nullptr) hit->ExitBehitState();
}
void GravityMotionBase::BreakExitBehitState() { CancelCalls("ExitBehitState"); }

// Cancels gravity out, 8 against 8, with no speed, so the actor hangs where it is until a new
// stretch begins. Fall sets F_ACCE back to 0.
void GravityMotionBase::MoveDistanceEnd() {
    F_ACCE = G_ACCE;
    SetOriginV(0, 0);
}
void GravityMotionBase::AutoCancelStatic() {
    Fall(0);
    if (m_isUseGravity && m_actor) Play("hit011");
}

void GravityMotionBase::OnDisabled() { m_isUseGravity = false; }

}  // namespace Orvex
