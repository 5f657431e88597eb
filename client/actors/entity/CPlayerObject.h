#pragma once

#include <map>
#include <set>

#include "client/actors/entity/CActorObject.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

/// The character that the user controls. There is one, the registry's main player.
class CPlayerObject final : public CActorObject {
public:
    // Life, controls and effects: CPlayerObject.cpp.

    void Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    void NavigateTo(Vec3 pos) override;
    float GetColliderRadius() const override;
    void ForceToRevive() override;
    bool MoveToPos(Vec3 pos, bool bChangeState) override;
    float GetDeathDuration() const override { return 1; }
    void ChangePKStatus(int value) override;
    void OnExitState(ACTOR_STATE state) override;
    void RecycleObj() override;

    /// Binds the character to the joystick, or lets it walk by itself.
    void setMainPlayer(bool isMainPlayer);
    /// Which learned skill stands on which button; the second tells the buttons.
    void ReBindSkill();
    void RebindSkillButton();
    bool PlayerMoveToDir(Vec3 dir);
    void PlayerStopMove();
    void ShowMoveArrow(Vec3 pos);
    void HideMoveArrow();
    static void StartRide();
    /// By the map that was entered last.
    static bool IsInDungeon();
    void ShowEquipChange();
    void ShowEnterEfx();
    // Sounds of riding and running, drawn once.
    const std::string& RideClip();
    const std::string& RunClip();
    /// Steers by keyboard, for tests.
    bool OnAccelerator();

    /// Map types that count as dungeons; read at the first question.
    inline static engine::WorldValue<std::set<int>> DungeonType;
    inline static engine::WorldValue<std::string> EqupChangeEffect = "Effect/skill/remain/fx_zhuangzhuangbei";

    std::map<int, int> m_skillBindsDict;  // skill by button
    bool m_bUseAI = false;                // the behaviour tree may drive the player too
    bool m_EditTest = false;              // OnAccelerator moves by keys
    bool m_bWuDi = false;                 // for scripts
    int LoadIndex = 0;                    // likewise

    // Targets: CPlayerTargets.cpp.

    void SelectTarget(CActorObject* selObject) override;
    void OnSelectTarget(CActorObject* oldobj, CActorObject* newobj) override;
    CActorObject* GetSelTarget() override;
    /// The nearest one in plain sight that may be attacked. Doesn't select it.
    CActorObject* AutoSelTarget(float fSelectDist) override;
    bool IsCanAttack(const CActorObject& obj) override;
    /// The selected target, or the nearest when there was none.
    CActorObject* CheckSkillTarget();
    using CActorObject::CheckSkillTarget;
    /// Keeps a selected monster of the kind `mid`, or selects the nearest enemy; 0: any.
    CActorObject* FindTarget(float dis, int mid);
    CActorObject* GetNearestActor(const std::vector<ActorRef>& objList, float& dis, bool direct, int mid);
    /// Drops a target that is dead, gone or far.
    void UpdateSelectTarget();
    void AutoCancelTarget();

    // Units.
    float m_CancelPlayerTargetDis = 18, m_CancelMonsterTargetDis = 18;
    float m_SkillSelectDis = 10;

    void OnEnabled() override;
    void OnDisabled() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<CPlayerObject>& type);

private:
    void EventFunction(GameEvent ge, EventParameter* parameter);
    void ReadSettings();
    /// On the body, for that many seconds. Null without such an effect.
    engine::SceneObject* ShowEffectFor(const std::string& path, float seconds);
    void OnLevelUp();
    void ReportPosition();
    void UpdateRunSound();
    void UpdateRideSound();
    void UpdateAutoFight();
    bool SteerInEditor();
    bool IsEnemy(const CActorObject& target);

    double lastTime = 0;                                 // of the last look at the target
    float AUTO_PLAYER_TIME = 8, m_auto_player_time = 8;  // seconds until auto-fight begins in a dungeon
    double lastCheckTime = 0;                            // of the run sound
    int RunType = 0;                                     // which one runs: 1 riding, 2 flying, 3 on foot
    std::string mRideClip, mRunClip;
    Vec3 m_LastMovePosition{0};  // that was reported
    Vec3 mDestPos{0};            // marked by the arrow; (0, 0, 0): none
    engine::Ref<engine::SceneObject> arrowObj;
};

}  // namespace Orvex
