/*
 * Carries an actor through its life. OnCreated finds the sound sources and colliders, Init
 * prepares a life and may run again on the same object, FrameStep advances it, and OnDestroyed
 * takes it out of the event and head displays. Init ends up in AS_STAND through the state machine,
 * whose countdowns for fight, flight and stance are run down in FrameStep. Events about finished
 * moves and deaths arrive in EventFunction. Describe collects the script bindings from here and
 * from the other parts of the class.
 */
#include "client/actors/entity/CActorObject.h"

#include "client/actors/autofight/ActorAgent.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/skills/SummonCell.h"
#include "client/actors/states/AnimationCurveBase.h"
#include "client/actors/states/AnimationMgr.h"
#include "client/actors/states/BehitState.h"
#include "client/actors/states/Buff.h"
#include "client/actors/states/GravityMotionBase.h"
#include "client/actors/states/RunToStates.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/quests/TaskMgr.h"
#include "client/ui/hud/NPCHeadMgr.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"

namespace Orvex {

namespace {

// Shared by RegisterEvent and UnRegisterEvent, so an event added here is also removed again.
constexpr GameEvent heard[] = {GE_ACTOR_MOVE_STOP, GE_ACTOR_MOVE_END, GE_PLAYER_MOVE_STOP,
                               GE_PLAYER_MOVE_END, GE_MONSTER_DEATH,  GE_PLAYER_DEATH};

engine::AudioSource& AddSource(engine::SceneObject& object) {
    auto& source = object.Add<engine::AudioSource>();
    source.playOnStart = false;
    source.nearDistance = CActorObject::AUDIO_MIN_SOUND;
    source.farDistance = CActorObject::AUDIO_MAX_SOUND;
    return source;
}

// For scripts.

engine::Node* RecursiveFindChild(engine::Node& node, const std::string& name) { return node.DeepFindChild(name); }
/// What scripts may call, with whatever they give, and no kind of actor does anything about.
void NoEffect() {}
bool NeedAIMode() { return false; }

}  // namespace

CActorObject::CActorObject() = default;
// Defined where AnimationMgr and AnimationCurveBase are included, because destroying a unique_ptr
// needs the complete type.
CActorObject::~CActorObject() = default;

void CActorObject::OnCreated() {
    auto* source = Owner().Get<engine::AudioSource>();
    m_audioSource = source ? source : &AddSource(Owner());
    // The body's sound comes from the node E_top if that has a source. Otherwise the actor itself
    // gets a further one, so the two sounds do not share a source.
    engine::Node* top = GetChildTransform("E_top");
    source = top ? top->Owner().Get<engine::AudioSource>() : nullptr;
    m_audioSourceBody = source ? source : &AddSource(Owner());
    m_audioSource->spatial = m_audioSourceBody->spatial = 1;
    m_gravityMotionBase = Owner().GetOrAdd<GravityMotionBase>();
    auto colliders = Owner().GetInTree<engine::Collider>(true);
    // The list must be filled before RecoverCollider, which walks it.
    m_allCollider.assign(colliders.begin(), colliders.end());
    RecoverCollider();
    RememberBody();
}

void CActorObject::Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool isNpc,
                        bool isSimple) {
    CEntity::Init(resID, configID, ServerID, strEnterAction, isNpc, isSimple);
    // Attributes and animation manager outlive a life and are created just once, while the curve
    // helper and the health display further down are made anew.
    if (!m_BaseAttr) m_BaseAttr = std::make_shared<BaseAttr>();
    if (!m_AnimationMgr) m_AnimationMgr = std::make_unique<AnimationMgr>();
    m_AnimationMgr->Init(*this);

    // The last life may have ended unseen.
    if (m_isBodyHidden) ShowBody();
    engine::Node* center = GetCenterSocket();
    // The exchange has to stand first: behind the other test it could be skipped, and mVisiable
    // would stay false.
    if (!std::exchange(mVisiable, true) || (center && !center->Owner().IsActive())) {
        ShowEffect();
        CommonTools::SetTagActive(Owner(), "effect", true);
    }
    RegisterEvent();

    // Without a model row the error is logged and Init goes on, with m_ActorType as it was.
    if (ConfigRow model = ConfigDataMgr::Instance().Common().GetModelConfig(resID)) {
        m_strEnterAction = "idle";
        CheckNormalAttackNum();
        m_ActorType = static_cast<ActorType>(model.Get<int>("type"));
    } else {
        LogMgr::LogError("找不对模型配置 id：{0}", resID);
    }
    m_animationCurveBase = std::make_unique<AnimationCurveBase>(*this);
    m_bUseBehitColor = !m_allSkinnedMesh.empty() && m_ActorType != AT_BROKED && Owner().tag != "broked";
    // For anything but a split monster both parts are set to null, which also clears those of an
    // earlier life.
    auto* monster = dynamic_cast<CMonsterObject*>(this);
    bool isSplit = monster && monster->m_IsUpperAndBasePart;
    m_AnimationMgr->upperPart = upperPart = isSplit ? GetChildTransform("upper") : nullptr;
    m_AnimationMgr->basePart = basePart = isSplit ? GetChildTransform("base") : nullptr;
    // Comes after the actor type, the animation parts and the curve helper are set, since entering
    // a state runs that state's code on this actor.
    ChangeState(AS_STAND);
    Raise(GE_ACTOR_CAN_BEHIT, EventParameter::Get(m_nEntity));
    RecoverCollider();
    if (m_gravityMotionBase) m_gravityMotionBase->Init();
    for (auto* obstacle : Owner().GetInTree<engine::NavMeshObstacle>(true)) obstacle->SetEnabled(true);
    mHealth = std::make_shared<PlayerHP>(*this);
    if (NPCHeadMgr::Instance) NPCHeadMgr::Instance->OnModelEventUpdate(*this);
}

void CActorObject::FrameStep() {
    if (IsDeath()) return;
    // The reference turns empty when the actor goes, so it is tested before members are touched
    // again.
    ActorRef self = this;  // each of these steps can end this life
    float seconds = engine::World::Current().time.delta;
    if (IActorState* state = m_IActorState.Get()) state->FrameUpdate();
    if (auto* behit = self ? State<BehitState>() : nullptr) behit->FrameUpdate();
    if (self && m_animationCurveBase) m_animationCurveBase->UpdateFrame();
    if (self) Buff::OnBuffUpdateAll(*this);
    if (!self) return;
    SummonCell::OnSummonUpdate(*this);
    if (mHealth) mHealth->Update(seconds);

    // In a fight, a countdown of 0 means that it has not started and the fight goes on. With 0.01
    // left and a frame of 0.016 the result is below 0, so the fight ends and a postponed ride is
    // asked for once.
    if (m_IsInFight && m_OutFightCD > 0 && (m_OutFightCD -= seconds) <= 0) {
        m_OutFightCD = 0;
        m_IsInFight = false;
        if (std::exchange(m_RideOnOutFight, false)) ReqRideHorse();
    }
    if (mWing && m_FlyCD > 0 && (m_FlyCD -= seconds) <= 0) {
        m_FlyCD = 0;
        m_IsInFly = true;
        // The action is asked for again because the actor is already running when m_IsInFly
        // changes.
        if (IsPlayingAction(StateParameter::ANI_NAME_RUN)) PlayAction(StateParameter::ANI_NAME_RUN);
    }
    // Returns while the stance lasts, so a step added below this line would be skipped during that
    // time.
    if (m_IsInAttack && m_AttackCD > 0 && (m_AttackCD -= seconds) > 0) return;
    m_AttackCD = 0;
    m_IsInAttack = false;
}

void CActorObject::RegisterEvent() {
    for (GameEvent ge : heard)
        CoreEntry::gEventMgr()->AddListener(ge, Orvex::EventFunction::Of<&CActorObject::EventFunction>(this), true);
}

void CActorObject::UnRegisterEvent() {
    for (GameEvent ge : heard)
        CoreEntry::gEventMgr()->RemoveListener(ge, Orvex::EventFunction::Of<&CActorObject::EventFunction>(this));
}

void CActorObject::EventFunction(GameEvent ge, EventParameter* parameter) {
    if (!parameter) return;
    if (ge != GE_MONSTER_DEATH && ge != GE_PLAYER_DEATH) {
        // Moves are matched by scene object, deaths by entity number.
        if (parameter->goParameter == &Owner()) OnMoveEnded();
        return;
    }
    bool isThis = parameter->intParameter == m_nEntity;
    // Another monster's death ends here. Another player's goes on, as that player may be the duel
    // partner to forget.
    if (ge == GE_MONSTER_DEATH && !isThis) return;
    if (m_BuffDuelActor && parameter->goParameter == &m_BuffDuelActor->Owner()) m_BuffDuelActor = nullptr;
    if (!isThis || !m_WarningefxObj) return;
    CoreEntry::gGameObjPoolMgr()->Destroy(m_WarningefxObj.Get());
    m_WarningefxObj = nullptr;
}

void CActorObject::SetBaseAttr(const std::shared_ptr<BaseAttr>& value) {
    // Scripts can assign this property, so null is answered with an error instead of leaving the
    // actor without attributes. The object is shared, not copied.
    if (!value) throw engine::lua::BadValue("an actor has attributes");
    m_BaseAttr = value;
}

void CActorObject::OnMoveEnded() {
    // Reaching the target of a run to attack starts the skill that the run was for; any other
    // finished move leads to standing.
    const auto* run = curActorState() == AS_RUN_TO_ATTACK ? State<RunToAttackState>() : nullptr;
    if (run)
        OnRunToAttack(run->m_curSkillID);
    else
        ChangeState(AS_STAND);
}

void CActorObject::OnDestroyed() {
    // UnRegisterEvent would use the manager without a test, so this must come first.
    if (!CoreEntry::gEventMgr()) return;  // the world ends
    UnRegisterEvent();
    if (mHealth) mHealth->OnRemoveHPBar(true);
    if (NPCHeadMgr::Instance) NPCHeadMgr::Instance->OnModelRemoveUpdate(*this);
}

bool CActorObject::RecoverCollider() {
    for (auto& collider : m_allCollider)
        if (collider) collider->SetEnabled(true);
    return IsCreated();
}

bool CActorObject::CancelCollider() {
    for (auto& collider : m_allCollider)
        if (collider) collider->SetEnabled(false);
    return IsCreated();
}

void CActorObject::PreloadCommonObj() {
    auto pool = CoreEntry::gGameObjPoolMgr();
    // Each of the five effects is made once and handed straight back to the pool, so the loading
    // is done before a fight needs them.
    for (int i = 1; i <= 5; ++i)
        pool->Destroy(pool->InstantiateEffect("Effect/skill/hurt/fodder_blood0" + std::to_string(i)));
}

int64_t CActorObject::curHp() const { return m_BaseAttr ? m_BaseAttr->CurHP() : 0; }
void CActorObject::SetcurHp(int64_t value) {
    if (m_BaseAttr) m_BaseAttr->SetCurHP(value);
}
int64_t CActorObject::maxHp() const { return m_BaseAttr ? m_BaseAttr->MaxHP() : 0; }
void CActorObject::SetmaxHp(int64_t value) {
    if (m_BaseAttr) m_BaseAttr->SetMaxHP(value);
}

// An actor without attributes still gets a usable speed.
float CActorObject::GetSpeed() const { return m_BaseAttr ? m_BaseAttr->Speed() : 4; }

// Gives the first match in the order of All, so of several nodes with one name the later ones are
// not found.
engine::Node* CActorObject::GetChildTransform(const std::string& name) const {
    for (engine::Node* node : GetNode().All())
        if (node->Owner().Name() == name) return node;
    return nullptr;
}

ConfigRow CActorObject::ModelConfig() const { return ConfigDataMgr::Instance().Common().GetModelConfig(m_resID); }

void CActorObject::UpdateAutoState() {
    auto fights = CoreEntry::gAutoAIMgr();
    // Without automatic fighting the state is left as it is, not reset.
    if (fights && fights->AutoFight())
        m_Player_atuostate = TaskMgr::RunTaskType == 0 ? M_PLAYER_AUTO_GUAJI : M_PLAYER_AUTO_TASK;
}

void CActorObject::ResetLater(const char* name, float seconds, void (CActorObject::*reset)()) {
    // Restarts the wait instead of adding a second one: a reset of 2 seconds asked for at 0 and
    // again at 1.5 runs once, at 3.5. Two resets under one name would cancel each other.
    CancelCalls(name);
    CallLater(name, seconds, [this, reset] { (this->*reset)(); });
}

void CActorObject::Describe(engine::TypeBuilder<CActorObject>& type) {
    type.Base<CEntity>()
        .Method<&CActorObject::GetChildTransform>()
        .Method<&CActorObject::GetChestSocket>()
        .Method<&CActorObject::GetCenterSocket>()
        .Method<&RecursiveFindChild>()
        .Property<&CoreEntry::gEventMgr>()
        .Method<&CActorObject::PreloadCommonObj>()
        .Method<&CActorObject::GetSpeed>()
        .Method<&CActorObject::GetDeathDuration>()
        .Property<&CActorObject::IsLocalPlayer>()
        .Property<&CActorObject::IsLocalPlayer>("IsMainPlayer")
        .Property<&CActorObject::GetBaseAttr, &CActorObject::SetBaseAttr>("mBaseAttr")
        .Property<&CActorObject::mHealth>("Health")
        .Method<&CActorObject::Owner>("GetOwnObject")
        .Method<&CActorObject::SetAutostate>()
        .Method<&CActorObject::UpdateAutoState>()
        .Method<&CActorObject::RecoverCollider>()
        .Method<&CActorObject::CancelCollider>()
        .Property<&CActorObject::Itself>("mActorBase")
        .Property<&CActorObject::ModelConfig>()
        .Property<&CActorObject::curHp, &CActorObject::SetcurHp>()
        .Property<&CActorObject::maxHp, &CActorObject::SetmaxHp>()
        .Property<&CActorObject::mBelongType>("BelongType")
        .Property<&CActorObject::mBelongID>("BelongID")
        .Property<&CActorObject::mFaction>("Faction")
        .Property<&CActorObject::m_TeamType>("TeamType")
        .Property<&CActorObject::bHitTurn>()
        .Property<&CActorObject::IsUpperAndBasePart>()
        .Property<&CActorObject::m_bodyType>("BodyType")
        .Property<&CActorObject::upperPart>("UpperPart")
        .Property<&CActorObject::basePart>("BasePart")
        .Method<&CActorObject::InitAutoMove>()
        .Method<&CActorObject::setAutoMove>()
        .Method<&CActorObject::InitPlayerPVPAgent>()
        .Method<&CActorObject::DoRevive>()
        .Method<&NeedAIMode>()
        .Method<&NoEffect>("SetBehaviorPause")
        .Method<&NoEffect>("OnAttachAnimation")
        .Method<&NoEffect>("InitRigidbody")
        .Method<&NoEffect>("PlayRigidbodyDeath")
        .Method<&NoEffect>("PlayerRunSound")
        .Method<&NoEffect>("setAudioListenerEnabled")
        .Property<&CActorObject::PlayerAgent>()
        .Property<&CActorObject::NavGate, &CActorObject::SetNavGate>();
    // These add to the same builder, so a script name used in one of them shares its space with
    // the names above.
    DescribeStates(type);
    DescribeMoves(type);
    DescribeActions(type);
    DescribeMount(type);
    DescribeLooks(type);
    DescribeLife(type);
    DescribeTargets(type);
    DescribeSkills(type);
    DescribeCoolDowns(type);
    DescribeHits(type);
    DescribeEffects(type);
    DescribeControl(type);
    DescribeBuffs(type);
}

}  // namespace Orvex
