#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "client/actors/ActorRef.h"
#include "client/actors/skills/ISkillCell.h"

namespace Orvex {

class Bullet;
class EffectAttachPool;
class EventParameter;
enum GameEvent : int;
struct EffectRow;
struct SkillActionRow;
struct SkillClassDisplayDesc;
struct SkillRow;
struct StateParameter;

/// One skill that an actor is playing: the component of the pooled object "Skill/SkillBase". Begins by itself in the
/// frame after Init, and gives itself and all it made back to the pools.
class SkillBase final : public engine::Component {
public:
    void Init(CActorObject& attackObj, CActorObject* beHitObj, int skillID, bool onlyShowSkillScope);
    void SkillEnd();
    void BreakSkill(const StateParameter& stateParm);
    /// The cast doesn't follow.
    void BreakPrepareSkill() { CancelCalls("CastSkill"); }
    bool CanBreakSkill(const StateParameter&) const { return canBeBroke; }
    bool CanBeBroke() const { return canBeBroke; }
    bool CanMove() const { return canMove; }
    bool IsSubSkill(int skillId) const;
    /// The area preview, on an object that was initialised for it alone.
    void ShowSkillScope();
    void HideSkillScope();
    /// Loads what the skill will need. The caller then breaks it.
    void Preload(CActorObject* own, int skillID, int transferLv);

    /// The clip, sounds and effects of a cast, also of one without a skill object. It belongs to the caster, as what it
    /// shows does: an effect may be due after the skill's end.
    static engine::Routine PlayActionEfxSound(engine::LifeRef<SkillBase> skill, ActorRef caster, int skillID,
                                              float startTime, float speed);

    /// The log names a skill once whose tables lack something: it ends by what its caster does next.
    static void TellLack(int skillID, const char* what);

    // For its cells.

    /// Makes a further cell out of its record, which has to live as long as this skill. Null without its template.
    ISkillCell* CreateCell(const ISkillCellData& cellData);
    ISkillCell* CreateCell(const ISkillCellData& cellData, CActorObject& actorBase);
    /// False without its template.
    bool PreloadCell(const ISkillCellData& cellData);
    /// Into the list, at the skill's place.
    void AddSkillCell(engine::SceneObject& skillCell);
    /// The bullet moves with the skill and ends with it.
    void AttachABullet(Bullet& bullet);
    /// A skill that this one has cast as its own part breaks off with it.
    void AddPart(SkillBase& part);
    void SendEvent(SkilCellActionType eventType, std::span<const CommonParam> valueArgs = {});
    /// Seconds into the caster's current clip.
    float GetCurActionTime() const;
    CActorObject* GetSelTarget() const;
    engine::Node* FindChildTransform(const std::string& transformName) const;
    void HideSelf();
    /// To the caster's place.
    void Syncm_transform();
    void SkillIsOver() { IsOver = true; }

    ActorRef m_actor;     // who casts
    ActorRef m_hitActor;  // whom the skill was aimed at; may be none
    int m_skillID = 0;
    float m_speed = 1;
    bool m_onlyShowSkillScope = false;
    bool IsOver = false;
    bool SubSkill = false;                                                    // of a composite skill
    bool shouldUpdatePositionToCastObj = true;                                // follows its caster
    float m_overTime = 0;                                                     // seconds from the cast to the end
    float m_prepareKeepTime = 0;                                              // and of the stage before
    std::shared_ptr<std::vector<ActorRef>> m_AttackList;                      // who its bullets have hit already
    std::vector<engine::LifeRef<engine::SceneObject>> m_skillCellObjectlist;  // in the order in which they came

    const SkillRow* m_skillDesc() const;
    /// Of its first effect; null when that has none.
    const EffectRow* m_skilleffect() const;

    void OnEnabled() override;
    void OnDisabled() override;
    void LateStep() override;

private:
    void Start();
    void AutoLookatTarget();
    void CastSkill();
    void ShowBossSkillWarning();
    void SkillAnimationIsOver();
    /// Its caster is in the attack state for it, and does nothing else by now.
    bool IsBeingCast() const;
    /// Its caster plays the next skill already.
    bool IsFollowed() const;
    void DestroyEfx();
    void EndBullets();
    void EventFunction(GameEvent ge, EventParameter* parameter);
    bool FindDisplay();
    ISkillCell* MakeCell(const ISkillCellData& cellData, const std::function<void(ISkillCell&)>& init);
    /// Only the user's own actors dash by themselves: the server moves the others.
    bool IsLeftOut(const ISkillCellData& cellData) const;

    bool m_bIsAoe = true;
    bool canMove = false, canBeBroke = true;
    float m_startPlayTimeSet = 0;  // seconds into the clip
    std::string m_strActionName;
    std::shared_ptr<const SkillClassDisplayDesc> m_display;  // until the next use: its cells read it
    engine::LifeRef<ISkillCell> compositedSkillCell;
    engine::LifeRef<EffectAttachPool> m_actionEfx;
    engine::RoutineRef m_actionRoutine;
    std::vector<engine::LifeRef<Bullet>> attachingBulletList;
    std::vector<engine::LifeRef<SkillBase>> m_parts;
};

}  // namespace Orvex
