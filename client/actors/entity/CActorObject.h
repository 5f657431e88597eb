#pragma once

#include <array>
#include <initializer_list>
#include <memory>

#include "client/actors/entity/ActorLife.h"
#include "client/actors/entity/CEntity.h"
#include "client/actors/states/IActorState.h"
#include "client/config/ConfigRow.h"

namespace engine {
class AudioSource;
class ClipPlayer;
class Material;
}  // namespace engine

namespace Orvex {

class ActorAgent;
class AnimationCurveBase;
class AnimationMgr;
class BaseAttr;
class Buff;
class EventParameter;
class GravityMotionBase;
class HitFlyMotionBase;
class IMoveBase;
class MaterialQuality;
enum GameEvent : int;
struct BuffData;
struct CurveMoveParam;
struct MsgData_sClientAttr;
struct MsgData_sSceneObjHoneYanLevel;
struct SkillRow;

/// Base of everything that lives: its states, moves, actions and looks, its skills, hits and buffs. The kinds derive
/// from it. A source for each of the groups below.
///
/// A component of a pooled model: `Init` begins a life, `RecycleObj` ends it. States, movers, buffs and listeners call
/// back in the middle of a change, so after such a call look again at what is current.
class CActorObject : public CEntity, public ActorLife {
public:
    CActorObject();
    ~CActorObject() override;

    // Creation and frame: CActorObject.cpp.

    void Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    void OnCreated() override;
    void FrameStep() override;
    void OnDestroyed() override;
    void EventFunction(GameEvent ge, EventParameter* parameter);

    /// False before the model was looked through.
    bool RecoverCollider();
    bool CancelCollider();
    static void PreloadCommonObj();

    bool IsPlayer() const { return m_ActorType == AT_LOCAL_PLAYER || m_ActorType == AT_REMOTE_PLAYER; }
    bool IsLocalPlayer() const { return m_ActorType == AT_LOCAL_PLAYER; }
    /// Units a second.
    virtual float GetSpeed() const;
    /// How long the body lies, in seconds.
    virtual float GetDeathDuration() const { return 0; }
    /// The first node of the model with that name; null without one.
    engine::Node* GetChildTransform(const std::string& name) const;
    engine::Node* GetChestSocket() const { return GetChildTransform("E_Spine"); }
    engine::Node* GetCenterSocket() const { return GetChildTransform("Bip001"); }
    /// Of the model; none without a row.
    ConfigRow ModelConfig() const;
    /// What the local player does by itself now.
    void UpdateAutoState();

    std::shared_ptr<BaseAttr> m_BaseAttr;  // a loader may set it before Init
    std::vector<engine::Ref<engine::Collider>> m_allCollider;

    // States: ActorStates.cpp.

    /// Asks for another state. False when the current state or a limit refuses. A player who attacks gets the fighting
    /// form of standing and running.
    bool RequestChangeState(StateParameter param);
    /// Nothing when the actor is in that state already.
    void RequestChangeState(int stateID);
    /// Leaves and enters the state anew when it is current.
    bool ChangeState(ACTOR_STATE state);
    /// Without asking anyone.
    void EnterState(StateParameter param);
    bool TestCanDo(const StateParameter& param) const;
    bool TestCanDo(int skillID) const;
    bool CanChangeState(const StateParameter& param) const;
    /// A running state was left.
    virtual void OnExitState(ACTOR_STATE) {}

    /// Null for a state that the actor's kind doesn't have.
    IActorState* GetActorState(ACTOR_STATE state) const;
    /// `actor.State<AttackState>()`
    template <class S>
    S* State() const {
        return dynamic_cast<S*>(GetActorState(S::Number));  // scripts may have put another there
    }
    /// Null when there is none: before the first request, and always for an NPC.
    IActorState* mActorState() const { return m_IActorState.Get(); }
    ACTOR_STATE curActorState() const;
    bool IsDeath() const { return curActorState() == AS_DEATH; }
    /// Also without a state.
    bool IsNonControl() const;

    // Moves: ActorMoves.cpp.

    /// With a change of state the actor faces the point and runs; a state that refuses may turn it, or let it move.
    /// False when there is no way.
    virtual bool MoveToPos(Vec3 pos, bool bChangeState);
    bool MoveToActor(const CActorObject& actor, bool bChangeState);
    void MoveToDir(Vec3 dir);
    void StopMove(bool isSendEvent);
    /// Of the mover that stands in; the actor's own goes by GetSpeed.
    void SetMoveSpeed(float fSpeed);
    std::vector<Vec3> GetRestPathPos() const;
    bool CanArrived(Vec3 pos) const;
    void SetServerPosition(engine::Vec2 position);
    void FaceTo(Vec3 facePos);
    /// Radians.
    void OnChangeDir(float dir);
    bool ProcessMoveDirWhenCannotMove(Vec3 dir);
    bool CanMove() const;
    void StateMove();
    /// The player's input doesn't move the actor until as many releases have come.
    void ReqirueCanNotBeControlledByInput();
    void ReleaseCanNotBeControlledByInput();
    bool AutoPathFind() const { return m_AutoPathFind; }
    void SetAutoPathFind(bool value);

    engine::Ref<IMoveBase> m_move;  // none: it can't move

    // Actions and sounds: ActorActions.cpp.

    /// Takes the form for riders and for who flies, and moves the mount or the wing along.
    void PlayAction(const std::string& strAction, bool isCrossFade = true);
    void StopAction(const std::string& strAction);
    void StopAll();
    bool IsPlayingAction(const std::string& strAction) const;
    bool IsHadAction(const std::string& strAction) const;
    static bool IsHadAction(const std::string& strAction, engine::ClipPlayer* anim);
    float GetActionLength(const std::string& strAction) const;
    float GetLeftActionTime(const std::string& strAction) const;
    float GetCurActionTime(const std::string& strAction) const;
    std::string GetCurPlayAction() const;
    void SetActionSpeed(const std::string& strAction, float speed);
    void SetSkillActionSpeed(const std::string& strAction, float speed, const SkillRow* skillDesc);
    void SetActionTime(const std::string& strAction, float timeValue);
    // Two channels: actions and skills, and the body's own sounds.
    void PlaySound(const std::string& strClip);
    void PlaySound2(const std::string& strClip);
    void StopSound();
    void StopSound2();
    bool IsPlayingSound() const;

    std::unique_ptr<AnimationMgr> m_AnimationMgr;
    engine::Ref<engine::AudioSource> m_audioSource, m_audioSourceBody;
    static constexpr float AUDIO_MIN_SOUND = 2.1f, AUDIO_MAX_SOUND = 50;

    // Mount and shadow: ActorMount.cpp.

    /// Of a ride or a ride's skin; 0 gets down.
    void MountRide(int skin);
    /// The mount stays for the next ride.
    void GetDownHorse();
    void LoadMount(int skin);
    /// Asks the server for the mount when the way is long enough, or does so after the fight.
    void ReqRideHorse();
    void MountRun();
    bool IsRiding() const { return mMount && mOnHorse; }
    /// Sizes the round shadow, and lets the model's parts cast real ones.
    void SetShadow(engine::SceneObject& go, int modelID, float cameraSize);

    engine::Ref<engine::SceneObject> mMount;
    engine::Ref<engine::Node> mMountBack;  // the saddle
    engine::Ref<engine::Node> mSelfBone;   // the rider's root bone
    int mCurRideSkin = 0;

    // Looks: ActorLooks.cpp. Ids of models, but where told otherwise; 0 takes the piece off.

    void ChangeWeapon(int id);
    void ChangeWing(int id);
    void ChangeClothes(int id);
    void ChangeFaBao(int id);     // magic treasure
    void ChangeLord(int lordId);  // piece of a rank
    void ChangeMinglun(int id);   // minglun
    void ChangeZhenFa(int id);    // circle under the feet
    void FootPrintStye(int id);   // row of footprints
    void LoadFootPrint();
    void ChangeHeroTitle(int id);
    void ChangeFaction(int iCamp);
    void ChangeMonsterBelong(int nBelongType, int64_t nBelongID);
    bool IsWing() const { return static_cast<bool>(mWing); }

    // What it takes to put a model's clothes on another one.

    /// Of the first direct child that has one; else null.
    static engine::SkinnedRenderer* GetSkinnedMeshRenderer(engine::Node& node);
    /// Beside that one.
    static MaterialQuality* GetMateialSetting(engine::Node& node);
    /// The nodes that move the other part's mesh, found by name below the bone root, or the root without one. The mesh
    /// itself is the caller's to set.
    static void SetBones(engine::SceneObject& goBodyPart, const engine::SceneObject& goAvatarPart, engine::Node& root,
                         engine::Node* boneRoot);
    /// The other's materials for the low quality.
    static void MeterialSet(engine::Node& self, engine::Node& to);

    engine::Ref<engine::Node> mRightHand, mLeftHand, mBackHolder;
    engine::Ref<engine::SceneObject> mRightWeapon, mLeftWeapon, mWing, m_LordGo;
    engine::LifeRef<engine::SceneObject> mFaBao, mMinglun, mZhenFa;
    int mCurWeapon = -1, mCurWing = 0, mClothes = 0, m_LordId = 0;
    int mCurFaBaoID = 0, mCurFaBaoModeId = 0;
    int mCurMinglunID = 0, mCurMinglunModelID = 0;

    // Attributes, visibility, revival and the way out: ActorLife.cpp.

    virtual void UpdateAttr(const std::vector<MsgData_sClientAttr>& attrs);
    virtual void OnUpdateOtherAttr(int /*type*/, double /*value*/) {}
    virtual void UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel&) {}
    virtual void ChangePKStatus(int) {}
    using CEntity::Recover;
    /// A dead actor is whole again, and back in the registry.
    void Recover(bool needResetPos);
    void StartRevive();
    /// The same in two steps, a second apart.
    void ActRevive();
    void StopRevive();
    void ForceToRevive() override;
    void ForceToRebirth() override;

    void SetVisiable();
    void SetInvisiable();
    void ShowHorse();
    void HideHorse();
    void ShowWing();
    void HideWing();
    void ShowMagic();
    void HideMagic();
    void ShowEffect();
    void HideEffect();
    void ShowBody();
    void HideBody();
    void EnableAttachingEffect() { ShowBlobShadow(); }
    void DisableAttachingEffect() { HideBlobShadow(); }

    void RecycleObj() override;
    void SetToRecycle();
    /// Hidden at once, gone a second later.
    void SetToRecycleDelay();
    void BeginRecycleSelf();
    void EndRecycleSelf();
    /// Out of the registry and back, without the pool.
    void DisableInWorld();
    void EnableInWorld();

    /// Neither hidden nor out of sight by stealth.
    bool IsInSight() const { return mVisiable && !m_isUnseen; }

    bool mVisiable = true;

    // Targets and camps: ActorTargets.cpp.

    /// In the arena always the opponent.
    CActorObject* GetSelTarget() override;
    virtual void SelectTarget(CActorObject*) {}
    virtual CActorObject* AutoSelTarget(float /*fSelectDist*/) { return nullptr; }
    void SetTarget(CActorObject* obj) { m_SelectTargetObject = obj; }
    virtual void OnSelectTarget(CActorObject* /*oldobj*/, CActorObject* /*newobj*/) {}
    int GetSelTargetID() const;
    CActorObject* GetAttackObj() { return CActorObject::GetSelTarget(); }
    /// Of a side camp, and the local player too.
    bool IsSameCamp() const;
    bool IsAimActorType(const CActorObject& target) const { return IsAimActorType(mFaction, target.mFaction); }
    static bool IsAimActorType(int faction1, int faction2);
    bool IsSkillAim(int AimType, const CActorObject& target) const;
    /// Whether the local player may touch the monster.
    static bool CheckBelong(const CActorObject& target);
    bool IsInStealthState(const CActorObject* /*target*/) const { return m_bStealthState; }
    /// Fills m_TargetList for the cast.
    void ChooseSkillTarget();
    void SelectNpc(CActorObject& npc, bool bSet);
    /// Degrees.
    void TurnAround(float angle);
    void TurnAround(Vec3 dir);

    // Casting: ActorSkills.cpp.

    /// Casts, or runs to where the skill reaches and casts there.
    void OnRunToAttack(int skillID);
    void OnCastSkill(int skillID);
    /// The server tells of this actor's cast. The point is in thousandths.
    void OnCastSkill(int nSkill, int64_t CasterID, int64_t TargetID, int PosX, int PosY);
    /// A magic key acts beside what its owner does. Only who stands makes a gesture for it.
    bool CastsBeside(const SkillRow* skill) const;
    bool CanCastSkill(int skillID);
    /// 0; -1 for an unknown skill, -7 for a target in a safe area.
    int CheckSkillTarget(int skillID);
    /// The farther skill to cast in its place; -1 for none.
    int CheckSkillChange(int nSrcID);
    void CastAnySkill(int skillID);
    void DelayCastSkill();
    bool RunForAttack(float attackDistance, const CActorObject& target);
    float GetSkillAttackDist(int skillID, const CActorObject* target) const;
    void SkillEnd(int skillID);
    void BreakSkillWhenAttack(int skillID);
    void BreakSkillWhenHit(int skillID);
    bool CanChangeAttack() const;
    bool IsInEndure() const;
    static bool IsActorEndure() { return false; }
    /// Whether the combo may go on, that many seconds into the current attack.
    bool ComposeSkillCanCastSkill(float changeTime) const;
    virtual bool IsCanAttack(const CActorObject&) { return true; }
    static bool IsHadLearnSkill(int) { return true; }
    const SkillRow* GetCurSkillDesc() const;
    int GetNormalAttack() const;
    static int SwitchNormalAttack(int index);
    int GetNextNormalAttack(int& currentIndex) const;
    void CheckNormalAttackNum();
    void ReqirueCanNotBeControlledByInputFromNormalAttack();
    void ReleaseCanNotBeControlledByInputFromNormalAttack();
    void OnShowSkillScope(int skillID);
    void OnHideSkillScope(int skillID);

    static constexpr float MinChangeInterval = 5;

    // Cool-downs: ActorCoolDowns.cpp. Milliseconds, but for the times at which they began.

    void SetCoolDownTime(int skillID);
    void ClearAllSkillCD();
    void SetShareCoolDownTime(int skillID, int GroupId, int GroupCD);
    bool IsInShareCDTime(int nSkillID) const;
    float QueryShareCDOverTime(int skillID) const;
    void UpdateShareCDOverTime();
    double GetShareSkillCDBegin(int skillId) const;
    int GetShareSkillCDTime(int skillId) const;
    float GetSkillCDTime(int nSkillID) const;
    // The local player's, whoever is asked.
    static bool IsInCoolDownTime(int skillID);
    static bool IsInClientCoolDownTime(int skillID);
    static float QuerySkillCDOverTime(int skillID);
    static double GetSkillCDBegin(int skillId);

    // Hits: ActorHits.cpp.

    void OnSkillBeHit(const std::shared_ptr<BehitParam>& behitParam);
    /// False when nothing more is to follow.
    bool OnDamage(int hp, int skillID, bool bIsMainPlayer, const std::shared_ptr<BehitParam>& behitParam);
    void DoSuck(const std::shared_ptr<BehitParam>& behitParam);
    void DoBonce(const std::shared_ptr<BehitParam>& behitParam) { DoSuck(behitParam); }
    /// The server knocks the actor back, to that point of the ground.
    void OnHitBack(CActorObject& attack, int MotionSpeed, double PosX, double PosY, int MotionTime);
    void OnPlayBehitEfx(int skillID);
    engine::Node& GetBehitEfxTransform(int skillID);
    Vec3 GetBehitEfxPosition();
    /// For that many seconds no damage counts.
    void RecoverHealth(float protectTime);
    void ResetRecoverHealth();
    bool IsRecoverHealth() const { return m_isRecoverHealth; }
    void ResetBehit();
    bool IsHitDownState() const;

    // Flash and curve moves: ActorEffects.cpp.

    /// Shared by all who flash.
    static std::shared_ptr<engine::Material> BehitBrightenMaterial();
    void SetBrightenShader();
    void CancelBrightenShader();
    void SetBrightenColor();
    void CancleBrightenColor();
    bool ChangeShader(const std::string& shaderPath);
    bool AddShader(const std::string& shaderPath);
    bool RemoveShader(const std::string& shaderPath);
    void RemoveShader();

    /// Knocks the actor back along the clip's curve.
    void UseCurveData1(const std::string& strClipName, float hitBackDistance, bool bHitBack);
    /// These two give the move's id, or -1.
    int UseCurveData2(const std::string& strClipName, float hitBackDistance, const CurveMoveParam* param);
    int UseCurveData3(const std::string& strClipName, Vec3 dstPos, const CurveMoveParam* param);
    void UseCurveData(const std::string& strClipName, Vec3 dstPos);
    void ExitAnimationCurveMove(int uuid);
    void ExitAnimationCurveMove();
    float GetAnimationCurveLength(const std::string& strClipName) const;
    void CanCurveMove() { m_canCurveMove = true; }
    void CanotCurveMove();
    bool IsCanCurveMove() const { return m_canCurveMove; }
    void DobehitedFly(float time, float distance, CActorObject* attacker);
    void FallDown();
    static float GetBehaviorDeltaTime();

    std::unique_ptr<AnimationCurveBase> m_animationCurveBase;
    engine::Ref<GravityMotionBase> m_gravityMotionBase;
    engine::Ref<HitFlyMotionBase> mHitFlyCurveBase;

    // Control effects: ActorControl.cpp. A record whose time is 0 ends its effect.

    void OnEnterDizzy(const DizzyParam& param);
    void OnEnterFear(FearParamPtr param);
    void OnEnterSheep(SheepParamPtr param);
    void OnEnterLimit(LimitParamPtr param);
    void SetTimerStateParam(ACTOR_STATE state, std::shared_ptr<TimerStateParam> param);
    void OnResetTimerState(int stateFlag);
    /// Takes the actor out of its player's hands, whatever else does so already.
    void HoldBy(LimitParamPtr limit);
    /// Stunned, or held by a limit.
    bool IsHeld() const;
    /// What held the actor is over: the latest buff that still does goes on with it. Without one it stands.
    void LetGo();
    void OnEnterDisarm(const DisarmParam& param);
    void OnEnterCharm(float time);
    virtual void OnStealthState(bool bStealth, bool bAlwayHide);
    bool IsInQiJue() const { return m_bIsInQiJue; }
    void SetQiJue(bool bValue) { m_bIsInQiJue = bValue; }
    bool CheckIfBossNotQiJue() const { return m_ActorType == AT_BOSS && !m_bIsInQiJue; }
    bool CheckIfNotBossOrInQijue() const { return !CheckIfBossNotQiJue(); }
    void AddLimitParam(LimitParamPtr v);
    void RemoveLimiParam(const LimitParamPtr& v);
    /// Until the tag is given back, only normal attacks.
    LimitParamPtr ForbidToUseSkill();
    void AllowToUseSkill(const LimitParamPtr& tag) { RemoveLimiParam(tag); }

    // Death: ActorDeath.cpp.

    void OnDead(int skillID, CActorObject* attackObj, const std::shared_ptr<BehitParam>& behitParam,
                const std::shared_ptr<EventParameter>& eventBuffParam);
    void Suicide();
    static bool IsUseServerDeath() { return false; }

    // Buffs: ActorBuffs.cpp.

    void AddbuffWithTempParameter(const BuffData& buffdata, CActorObject* target, int tempParameter, bool isShowTip);
    void Addbuff(const BuffData& buffdata, CActorObject* target, bool isShowTip) {
        AddbuffWithTempParameter(buffdata, target, 0, isShowTip);
    }
    void UpdateBuff(const BuffData& buffdata);
    /// By the server's instance.
    bool RemoveBuff(int64_t iBuffId);
    /// Up to `count` whose kinds all lie in `iType`; false when there was none.
    bool RemoveBuffs(int iType, int count);
    bool RemoveSpecialTypeBuff(int type, int num);
    bool ReplaceBuffWithType(int iBuffId, CActorObject* giver, int tempParameter);
    void ClearBuff();
    void BuffOnDie();
    void BuffOnStealth();
    Buff* GetBuff(int64_t buffId) const;
    Buff* GetBuffWithCfgId(int configId) const;
    void SetFlyText(const std::string& text, int isGood);
    // For that many seconds.
    void SetBuffDamageReduction(int reduction, float time);
    void SetBuffDuelActor(CActorObject* actor, float time);
    void SetBuffDamageTransfer(CActorObject* actor, float time);

    // For kinds that scripts and stories lead: ActorKinds.cpp.

    /// Led somewhere: it plays its run.
    bool NavGate() const { return m_bNavGate; }
    void SetNavGate(bool value);
    /// Switches the navigation agent as m_bAutoMove says.
    void InitAutoMove();
    /// The agent moves the actor from now on.
    void setAutoMove();
    /// Null without one.
    ActorAgent* PlayerAgent();
    /// The player's character doesn't decide by itself.
    void InitPlayerPVPAgent();
    void DoRevive();

    static void Describe(engine::TypeBuilder<CActorObject>& type);

protected:
    void WalkByItself(Vec3 pos);
    /// Alive again, if its state lets it.
    bool StandUp();
    /// Whatever its state.
    void StandUpAtOnce();
    /// The local player's mark goes with the life that it marks.
    void LeaveSelection();
    /// The shadow follows the picture quality. For as long as the actor is active.
    void HearOfQuality(bool hears);

    /// The states that the kind has, made where the model lacks them.
    void AddStates(std::initializer_list<ACTOR_STATE> states);
    /// Runs `reset` after that time; a pending one of that name is forgotten.
    void ResetLater(const char* name, float seconds, void (CActorObject::*reset)());

private:
    // What each group offers to scripts, in its own source.
    static void DescribeStates(engine::TypeBuilder<CActorObject>& type);
    static void DescribeMoves(engine::TypeBuilder<CActorObject>& type);
    static void DescribeActions(engine::TypeBuilder<CActorObject>& type);
    static void DescribeMount(engine::TypeBuilder<CActorObject>& type);
    static void DescribeLooks(engine::TypeBuilder<CActorObject>& type);
    static void DescribeLife(engine::TypeBuilder<CActorObject>& type);
    static void DescribeTargets(engine::TypeBuilder<CActorObject>& type);
    static void DescribeSkills(engine::TypeBuilder<CActorObject>& type);
    static void DescribeCoolDowns(engine::TypeBuilder<CActorObject>& type);
    static void DescribeHits(engine::TypeBuilder<CActorObject>& type);
    static void DescribeEffects(engine::TypeBuilder<CActorObject>& type);
    static void DescribeControl(engine::TypeBuilder<CActorObject>& type);
    static void DescribeBuffs(engine::TypeBuilder<CActorObject>& type);

    // What scripts know by a name of their own.
    template <ACTOR_STATE state>
    IActorState* StateObject() const {
        return GetActorState(state);
    }
    template <ACTOR_STATE state>
    void SetStateObject(IActorState* value) {
        m_states[static_cast<size_t>(state)] = value;
    }
    const DizzyParam& dizzyParam() const { return m_dizzyParam; }
    LimitParamPtr limitParam() const { return m_limitParam; }
    SheepParamPtr sheepParam() const { return m_SheepParam; }
    FearParamPtr fearParam() const { return m_FearParam; }
    CActorObject* Itself() { return this; }
    std::shared_ptr<BaseAttr> GetBaseAttr() const { return m_BaseAttr; }
    void SetBaseAttr(const std::shared_ptr<BaseAttr>& value);
    int64_t curHp() const;
    void SetcurHp(int64_t value);
    int64_t maxHp() const;
    void SetmaxHp(int64_t value);
    bool bHitTurn() const { return m_iHitTurn == 0; }
    bool IsUpperAndBasePart() const { return static_cast<bool>(upperPart); }
    void SetAutostate(int state) { m_Player_atuostate = static_cast<PLAYER_AUTO_STATE>(state); }

    // The body as its model was made, for the next life.
    void RememberBody();
    void GiveBodyBack();
    void TakeOffPieces();
    /// Halo, aura and circle, which hang beside the body: for as long as the actor is in sight.
    void ShowPieces();
    void ForgetFight();
    /// As the state stands or runs, on wings too.
    void PlayStance();
    void LeaveSaddle();
    void DropMount();
    void ReleaseFaBao();
    void ReleaseMinglun();
    void ReleaseZhenFa();
    /// Others are shown in a simple form on some maps.
    bool ShowsPvpModels() const;
    bool IsInMorph() const;
    void TakeHP();
    void LeaveState(const StateParameter& request);

    void RegisterEvent();
    void UnRegisterEvent();
    void OnChangeGrphicQuality(GameEvent ge, EventParameter* parameter);
    void OnMoveEnded();
    bool RunTo(Vec3 pos, bool stopsWithoutWay);
    void ControlWith(ACTOR_STATE state, std::shared_ptr<TimerStateParam> param);
    LimitParam& RunningLimit();
    void DisarmExitState() { m_bDisarmState = false; }
    void CharmExitState() { m_bCharmState = false; }
    void SetBuffDamageReduction0() { m_BuffDamageReduction = 0; }
    void SetBuffDuelActorNull() { m_BuffDuelActor = nullptr; }
    void SetBuffDamageTransferNull() { m_BuffDamageTransfer = nullptr; }

    std::array<engine::Ref<IActorState>, actorStateCount> m_states;
    engine::Ref<engine::Node> m_behitEfxTransform, m_behitEfxPosition;
    std::vector<std::shared_ptr<const struct BodyPart>> m_ownBody;  // as the model was made
    bool m_isBodyHidden = false;
    bool mIsBehitBrighten = false;
    std::shared_ptr<engine::Material> mDefaultMaterial;
};

}  // namespace Orvex
