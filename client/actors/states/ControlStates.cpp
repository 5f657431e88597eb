/*
 * Runs the states in which an actor is dizzy, limited, an animal, frightened or stone. Entering a
 * timed one starts a delayed call that ends it after keepTime, and until then CanChangeState
 * decides what may interrupt it. TimerState works on a shared record whose iState of 0 means that
 * the effect is over, so the timer zeroes it before it lets the actor go. DizzyState keeps a copy
 * of its parameters instead and plays hit reactions inside itself. Delayed calls can outlive the
 * actor, hence the checks on m_actor.
 */
#include "client/actors/states/ControlStates.h"

#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/BehitState.h"
#include "client/actors/states/HitFlyMotionBase.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/effects/EffectPointAttach.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/math/Random.h"

namespace Orvex {

using engine::Vec3;

namespace {

constexpr const char *stand = StateParameter::ANI_NAME_STAND, *stunned = "hit014", *lying = "hit011";

// These kinds take control by themselves and have a pose. Any other kind stands, and takes control
// only with bStopActor.
enum LimitKind : int { LK_CONTROL = 1, LK_UNTIL_HIT = 6, LK_LYING = 8, LK_THROWN = 9 };

// Only a COtherPlayer can be culled; for any other actor this is false.
bool IsCulled(const CActorObject& actor) {
    auto* player = dynamic_cast<const COtherPlayer*>(&actor);
    return player && player->IsCulled();
}

}  // namespace

void TimerState::OnEnter(CActorObject& actor) {
    m_actor = actor;
    deltime = 0;
    ResetTimer();
}
// Without a record or a positive keepTime no call is set, and the state lasts until something else
// ends it. The old call is cancelled first, so a renewed 1500 ms effect ends 1.5 s from now and
// not at its earlier time.
void TimerState::ResetTimer() {
    if (!Param || Param->keepTime <= 0) return;
    CancelCalls("ExitingTimer");
    CallLater("ExitingTimer", Param->keepTime / 1000, [this] { ExitingTimer(); });
}
// The effect can run out after the actor has gone on to another state, as LimitState::OnExit
// leaves the timer running. The record is closed either way, but LetGo must not throw the actor
// out of that other state.
void TimerState::ExitingTimer() {
    PreExiting();
    if (m_actor && m_actor->mActorState() == this) m_actor->LetGo();
}
void TimerState::PreExiting() {
    CancelCalls("ExitingTimer");
    if (Param) Param->iState = 0;
}
void TimerState::FrameUpdate() {
    deltime += engine::World::Current().time.delta;
    if (deltime <= RunFreq) return;
    // Subtracting keeps the overshoot: with RunFreq 1, a deltime of 1.03 runs once and leaves 0.03
    // towards the next run.
    deltime -= RunFreq;
    OnRun();
}
void TimerState::OnExit(const StateParameter&) { PreExiting(); }
// A hit shows its reaction through OnBeHit and is then judged like any other request: refused
// while iState isn't 0.
bool TimerState::CanChangeState(const StateParameter& request) {
    if (request.state == AS_DEATH) return true;
    if (request.state == AS_BEHIT) OnBeHit();
    return !Param || Param->iState == 0;
}
void TimerState::OnBeHit() {
    if (m_actor) m_actor->PlayAction("hit002");
}

void DizzyState::OnEnter(CActorObject& actor) {
    // Clears what an earlier dizziness left, its stars and its pending calls. It has to come
    // first, because End also resets m_isNonControl and would cancel the AutoExitState call set
    // below.
    End();
    Stamp(AS_DIZZY, actor);
    m_dizzyParam = actor.m_dizzyParam;
    // A renewed dizziness doesn't start the clip again while it is still playing.
    if (!actor.IsPlayingAction(stunned)) {
        actor.StopAll();
        actor.PlayAction(stunned);
    }
    ShowStars();
    m_isNonControl = true;
    CallLater("AutoExitState", m_dizzyParam.keepTime / 1000, [this] { AutoExitState(); });
}

void DizzyState::ShowStars() {
    engine::SceneObject* stars = CoreEntry::gGameObjPoolMgr()->InstantiateEffect("Effect/skill/buff/fx_bf_xuanyun");
    if (!stars) return;
    m_stars = stars;
    stars->GetNode().SetPosition(m_actor->GetPosition());
    for (auto* part : stars->GetInTree<EffectPointAttach>(true)) {
        if (part->m_attachPointEnum == E_None) continue;
        part->Init(false);
        engine::Node* point = m_actor->GetChildTransform(part->PointName());
        if (!point) continue;
        // They come back to their effect when its use ends.
        engine::Node& node = part->GetNode();
        // The part hangs on the actor's own node and takes just the local height of its attach
        // point, so it doesn't sway with the bone: a point at (0.1, 1.8, 0.2) gives (0, 1.8, 0).
        node.SetParent(&m_actor->GetNode(), false);
        node.ResetLocal();
        node.SetLocalPosition({0, point->LocalPosition().y, 0});
    }
}

// During a hit the actor's state is still this one, so the hit state gets its frames from here.
void DizzyState::FrameUpdate() {
    if (!m_isHit || !m_actor) return;
    if (auto* hit = m_actor->State<BehitState>()) hit->FrameUpdate();
}

// End comes first, since CanChangeState lets only death pass while m_isNonControl is set.
void DizzyState::AutoExitState() {
    End();
    if (m_actor) m_actor->LetGo();
}

// A hit doesn't replace the dizziness. BehitState is entered by hand and left again after its
// NonControlTime, while the request itself is still refused. As long as m_isHit is set, a further
// hit starts nothing new.
bool DizzyState::CanChangeState(const StateParameter& request) {
    if (request.state == AS_DEATH) return true;
    auto* hit = request.state == AS_BEHIT && !m_isHit && m_actor ? m_actor->State<BehitState>() : nullptr;
    if (hit) {
        m_isHit = true;
        hit->CurParam = request;
        hit->OnEnter(*m_actor);
        auto param = m_actor->m_behitParam;
        int skillID = param && param->damgageInfo ? param->damgageInfo->skillID : request.skillID;
        CancelCalls("ExitBehitState");
        CallLater("ExitBehitState", hit->GetBeHitInfo(skillID).NonControlTime, [this] { ExitBehitState(); });
    }
    return !m_isNonControl;
}

// The flag is taken down before the hit state is left, so the hit is closed once, here or in End.
// Then the stunned clip returns.
void DizzyState::ExitBehitState() {
    CancelCalls("ExitBehitState");
    if (!std::exchange(m_isHit, false) || !m_actor) return;
    if (auto* hit = m_actor->State<BehitState>()) hit->OnExit({});
    m_actor->StopAll();
    m_actor->PlayAction(stunned);
}

void DizzyState::End() {
    CancelCalls();
    m_isNonControl = false;
    if (std::exchange(m_isHit, false) && m_actor)
        if (auto* hit = m_actor->State<BehitState>()) hit->OnExit({});
    if (auto pool = CoreEntry::gGameObjPoolMgr()) pool->Destroy(m_stars);
    m_stars = nullptr;
}
void DizzyState::OnExit(const StateParameter&) { End(); }
void DizzyState::OnDisabled() { End(); }

void LimitState::OnEnter(CActorObject& actor) {
    Stamp(AS_LIMIT, actor);
    actor.StopAll();
    // Held by its own pointer, so the record stays alive even if a call below gives the actor
    // another one.
    LimitParamPtr limit = actor.m_limitParam;
    int kind = limit ? limit->iState : 0;
    bool isPosed = kind == LK_CONTROL || kind == LK_UNTIL_HIT || kind == LK_LYING || kind == LK_THROWN;
    m_isNonControl = isPosed || (limit && limit->bStopActor);
    const char* pose = kind == LK_LYING ? lying : isPosed ? stunned : stand;
    bool mayLack = kind == LK_LYING || kind == LK_THROWN;
    // Lying and thrown actors may have no such clip and then stand. Kind 8 plays "hit011" if the
    // actor has it, kind 9 "hit014".
    actor.PlayAction(mayLack && !actor.IsHadAction(pose) ? stand : pose);
    if (limit && limit->bStopActor) actor.StopAll();
    // A throw takes the whole hold: keepTime 800 and param 5 mean a flight of 5 in 0.8 s.
    if (kind == LK_THROWN && limit->param > 0)
        actor.DobehitedFly(limit->keepTime / 1000, limit->param, limit->originalActor.Get());
    TimerState::OnEnter(actor);
}

// Death frees from any limit, a hit only from kind 6. Zeroing iState closes the record at once,
// before the timer would.
bool LimitState::CanChangeState(const StateParameter& request) {
    LimitParam* limit = m_actor ? m_actor->m_limitParam.get() : nullptr;
    bool frees = request.state == AS_DEATH || (request.state == AS_BEHIT && limit && limit->iState == LK_UNTIL_HIT);
    if (frees && limit) limit->iState = 0;
    return frees || !m_isNonControl;
}

// ExitingTimer comes through here too, so control is given back before LetGo.
void LimitState::PreExiting() {
    m_isNonControl = false;
    TimerState::PreExiting();
}

/// The time goes on: an actor that may do other things meanwhile keeps its limit.
void LimitState::OnExit(const StateParameter& request) {
    // TimerState::OnExit isn't called: it would cancel the timer and zero iState, and the limit
    // would end with the state.
    m_isNonControl = false;
    if (auto* slide = Owner().Get<HitFlyMotionBase>()) slide->StopMove();
    // What takes over the hold may leave some of it.
    if (request.state == AS_DIZZY || request.state == AS_LIMIT || request.state == AS_SHEEP || request.state == AS_FEAR)
        return;
    LimitParamPtr limit = m_actor ? m_actor->m_limitParam : nullptr;
    if (limit && limit->buffid) m_actor->RemoveBuff(limit->buffid);
}

void SheepState::OnEnter(CActorObject& actor) {
    TimerState::OnEnter(actor);
    Stamp(AS_SHEEP, actor);
    RunFreq = 2;
    // The old animal goes back before resID changes, because the pool is given the number it was
    // made from.
    GiveBack();
    actor.SetInvisiable();
    resID = actor.m_SheepParam ? actor.m_SheepParam->iResID : 0;
    engine::SceneObject* animal = ActorLoader::CreateGameObject(resID, false);
    if (!animal) return;
    m_SheepObj = animal;
    ShowAnimal(!IsCulled(actor));
    animal->GetNode().SetParent(&actor.GetNode(), false);
    animal->GetNode().ResetLocal();
    if (ConfigRow model = ConfigDataMgr::Instance().Common().GetModelConfig(resID))
        animal->GetNode().SetLocalScale(
            {model.Get<float>("scaleX"), model.Get<float>("scaleY"), model.Get<float>("scaleZ")});
}

void SheepState::Play(const char* clip) {
    auto* player = m_SheepObj ? m_SheepObj->Get<engine::ClipPlayer>() : nullptr;
    if (player && player->Has(clip)) player->Play(clip);
}

void SheepState::OnMove() { Play("run"); }
// The actor itself is hidden, so the animal answers the hit in place of the base's "hit002" clip.
void SheepState::OnBeHit() {
    Play(stand);
    if (m_actor) m_actor->StopMove(false);
}
// The stand request is refused while the effect lasts, yet it still tells the animal to stop
// running.
bool SheepState::CanChangeState(const StateParameter& request) {
    if (request.state == AS_STAND) Play(stand);  // the mover has stopped
    return TimerState::CanChangeState(request);
}
void SheepState::ShowEffect() {
    if (m_actor) m_actor->ShowEffect();
}

void SheepState::ShowAnimal(bool shown) {
    if (m_SheepObj) m_SheepObj->SetActive(shown);
}

void SheepState::GiveBack() {
    auto pool = CoreEntry::gObjPoolMgr();
    if (m_SheepObj && pool) pool->RecycleObject(resID, m_SheepObj, false);
    m_SheepObj = nullptr;
}

void SheepState::OnExit(const StateParameter& request) {
    TimerState::OnExit(request);
    // Done before the check on m_actor, so the animal returns to the pool even when the actor is
    // gone.
    GiveBack();
    if (!m_actor) return;
    // A culled player stays hidden; only its animal is taken away.
    if (!IsCulled(*m_actor)) m_actor->SetVisiable();
    m_actor->StopMove(false);
}
void SheepState::OnDisabled() {
    if (!m_SheepObj.WasSet()) return;
    GiveBack();
    // The next life shows the model's renderers itself.
    if (auto* actor = Owner().Get<CActorObject>()) actor->ShowEffect();
    CommonTools::SetTagActive(Owner(), "effect", true);
}

void FearState::OnEnter(CActorObject& actor) {
    TimerState::OnEnter(actor);
    Stamp(AS_FEAR, actor);
    RunFreq = 1;
    // The first flight starts at once instead of after RunFreq.
    OnRun();
}

void FearState::OnExit(const StateParameter& request) {
    TimerState::OnExit(request);
    // Otherwise the actor would go on to the last random goal.
    if (m_actor) m_actor->StopMove(false);
}

void FearState::OnRun() {
    if (!m_actor || !m_actor->m_FearParam) return;
    const FearParam& fear = *m_actor->m_FearParam;
    Vec3 way = engine::RandomInSphere();
    // The flight stays level. A direction of (0.3, 0, 0.4) is normalized to (0.6, 0, 0.8), and a
    // distance of 5 puts the goal at (3, 0, 4) from the actor.
    way.y = 0;
    Vec3 goal =
        m_actor->GetPosition() + engine::Normalized(way) * engine::RandomFloat(fear.minDistance, fear.maxDistance);
    m_actor->FaceTo(goal);
    if (m_actor->m_move) m_actor->m_move->MovePosition(goal);
    m_actor->PlayAction(StateParameter::ANI_NAME_RUN);
}

void StoneState::OnEnter(CActorObject& actor) {
    Stamp(AS_STONE, actor);
    if (auto* player = actor.Owner().Get<engine::ClipPlayer>()) player->Stop();
}

void TimerStateParam::Describe(engine::TypeBuilder<TimerStateParam>& type) {
    type.Property<&TimerStateParam::keepTime>().Property<&TimerStateParam::iState>();
}
void LimitParam::Describe(engine::TypeBuilder<LimitParam>& type) {
    type.Base<TimerStateParam>()
        .Property<&LimitParam::bStopActor>()
        .Property<&LimitParam::buffid>()
        .Property<&LimitParam::originalActor>()
        .Property<&LimitParam::param>();
}
void FearParam::Describe(engine::TypeBuilder<FearParam>& type) {
    type.Base<TimerStateParam>().Property<&FearParam::minDistance>().Property<&FearParam::maxDistance>();
}
void SheepParam::Describe(engine::TypeBuilder<SheepParam>& type) {
    type.Base<TimerStateParam>().Property<&SheepParam::iResID>();
}
void DizzyParam::Describe(engine::TypeBuilder<DizzyParam>& type) { type.Property<&DizzyParam::keepTime>(); }
void DisarmParam::Describe(engine::TypeBuilder<DisarmParam>& type) {
    type.Property<&DisarmParam::keepTime>().Property<&DisarmParam::iState>();
}

}  // namespace Orvex
