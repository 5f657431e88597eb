/*
 * Holds the plain records that the skill documents are turned into. The pieces of a skill derive
 * from one polymorphic base and hang as shared pointers in two lists of SkillClassDisplayDesc, one
 * for each stage, so code that walks a list must find out the concrete type of a cell. The default
 * values are part of the format: an optional attribute that is missing leaves them standing. Rules
 * for combining and changing skills, reactions to hits and action voices are separate records.
 */
#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/core/ActorType.h"
#include "engine/math/Math.h"

namespace engine {
// A declaration is enough, since the clip is only held through a shared_ptr.
class AudioClip;
}

/// How skills look and hit, as the skill documents tell. Times are seconds, angles degrees.
namespace Orvex {

/// Data of one skill cell: a piece of a skill that is spawned in its prepare stage (0) or its cast stage (1).
struct ISkillCellData {
    // The virtual destructor also makes the cells polymorphic, which dynamic_cast needs to tell
    // them apart in a SkillCellList.
    virtual ~ISkillCellData() = default;
    std::string prefabPath;
    // An element without a stage therefore belongs to the cast stage.
    int stage = 1;
};
using SkillCellList = std::vector<std::shared_ptr<ISkillCellData>>;

// Documents store these numbers, so they must not change. A value-initialised type is 0 and means
// neither shape.
enum DamageTypeID : int { DTID_FUN = 1, DTID_RECT = 2 };  // a sector or circle, a rectangle

struct FunDamageNode {
    float angle, radius, offDistance, offDistanceX;
};
struct RectDamageNode {
    float width, length, offDistance, offDistanceX;
};
// The union doesn't know which member it holds; the `type` beside it in the owning cell does. Both
// shapes are four floats, so reading the wrong one would take an angle for a width. It starts as a
// sector of zeros.
union DamageNodeUnion {
    FunDamageNode funDamage{};
    RectDamageNode rectDamage;
};

struct FrameStopCellDesc : ISkillCellData {
    float frameStopTime = 0;
};
struct CameraShakeCellDesc : ISkillCellData {
    float playTime = 0;
    // The blur pair is filled only for the shake of a damage cell; the shake of a flying attack
    // keeps these defaults.
    bool activeWhenHit = false;
    bool bBlur = false;
    float fBlurTime = 0;
};
struct CameraZoomCellDesc : ISkillCellData {
    float playTime = 0, distance = 0;
    // The reader writes -1 into blurStart when the document gives none, so 0 there means a real
    // start at once.
    float blurStart = 0, blurDuration = 0;
};
struct DizzyParamDesc {
    float keepTime = 0;
};
struct OneDamageInfo : ISkillCellData {
    DamageTypeID type{};
    std::vector<ActorType> aimActorTypeList;
    float hitTime = 0;
    bool isRepeatedly = false;
    float damageDiff = 0;
    int keepTime = 0;
    int resetSkillWeight = 0;
    bool isNotUseCurveMove = false;
    // The three extras are absent unless the damage has a matching child element, so test each
    // before use.
    std::optional<DizzyParamDesc> dizzyParamDesc;
    std::shared_ptr<FrameStopCellDesc> frameStopDesc;
    std::shared_ptr<CameraShakeCellDesc> cameraShakeDesc;
    DamageNodeUnion damageNode;
    bool m_bUseRemain = true;
    std::string efxWarning;
};
struct MovePosAttackDesc : ISkillCellData {
    bool isCarryOffTarget = false, isStopForTarget = false;
    // Has three states: no value when the document doesn't ask for a reset, an empty list when it
    // does, and a filled list. Test has_value(), not just emptiness.
    std::optional<std::vector<ActorType>> resetAimActorTypeList;
    std::string efxPrefab;
    float moveDistance = 0;
};
struct FireFlyAttackDesc : ISkillCellData {
    float flySpeed = 0, flyTime = 0;
    std::string firePos;
    float fireTime = 0, neerDistance = 0;
    std::vector<ActorType> aimActorTypeList;
    std::string bulletPrefab;
    int bulletNum = 0;
    float fAngle = 0;
    bool bThroughFlag = false, bOnGound = false;
    float projectile = 0;
    int TanTanLeCount = 0;
    float TanTanLeDis = 0, dizzyTime = 0;
    bool bTakeAwayTarget = false, disappearWhenTouchWall = true, bCanNotMoveWhenTakenAway = false, bTraceTarget = false;
    bool bAttachToSkill = false, bAttackMoreThanOnce = false, bEndTheSkillWhenDisappear = false;
    float displayWidth = 1, displayLength = 8;
    std::shared_ptr<CameraShakeCellDesc> cameraShakeDesc;
};
struct CollideDamageDesc : ISkillCellData {
    float endCarryOffTargetTime = 0;
    // Plain ints here, whereas the other cells list ActorType values.
    std::vector<int> aimActorTypeList;
};
struct OneCurveDamageInfo {
    float offsetAngle = 0, length = 0, hitTime = 0, damageWidth = 0, damageLength = 0;
};
struct CurveDamageCellDesc : ISkillCellData {
    std::vector<OneCurveDamageInfo> curveDamageInfoList;
    std::vector<ActorType> aimActorTypeList;
};
struct ImmuneCellDesc : ISkillCellData {
    float startTime = 0, keepTime = 0;
};
struct BreakPrepareDesc : ISkillCellData {
    int breakDamageHP = 0;
    std::string behitAction;
    bool isUsedUI = false;
};
struct BossDeathFromSkyDesc : ISkillCellData {
    float riseTime = 0, prepareDownTime = 0, downTime = 0;
    std::string efxPrefab;
};
struct ActionCellDesc : ISkillCellData {
    DamageTypeID type{};
    float playTime = 0, delayTime = 0;
    std::string name, efx;
    float setStartTime = 0, speed = 1;
    int sound1 = 0, sound2 = 0;
    DamageNodeUnion damageNode;
    std::string efxWarning;
    bool shouldAttachToOwner = true;
};
struct SummonCellDesc : ISkillCellData {
    int npcPosType = 0, npcID = 0, npcCount = 1;
    float npcDis = 3;
    int killBefore = 0, buffID = 0;
    // Without a lifeTime in the document the summoned creature has the largest float, about 3.4e38
    // seconds, so no ordinary time reaches it. Adding to it or converting it to an integer needs
    // care.
    float lifeTime = std::numeric_limits<float>::max();
    bool deadthToKill = false;
    int summonType = 0;
    bool followMe = false;
};
struct PointDesc {
    engine::Vec3 Point{0};
    bool BackToActor = false, EndSkill = false, SkipWhenTouch = false;
};
struct RotationDesc {
    float BeginRadius = 1, EndRadius = 2, Duration = 2, Speed = 1;
};
struct PositionCellDesc : ISkillCellData {
    // The reader sets the first four from attributes and leaves Static as it is here.
    bool AttachToActor = false, SyncRotation = false, SyncOwnerPosition = false, LookAtActor = true, Static = true;
    float Speed = 0, DelayMovingTime = 0;
    engine::Vec3 AttachOffset{0};
    int BehaviorSkillId = -1;
    std::vector<PointDesc> PointList;
    std::vector<RotationDesc> RotationList;
};
struct BuffFactoryCellDesc : ISkillCellData {
    float Radius = 10, Delay = 0;
};
struct ForceFactoryCellDesc : ISkillCellData {
    float Radius = 10, Speed = 10, Delay = 0;
    bool IsAoe = true;
    float LastTime = 1;
};
struct SubSkillDesc {
    int SkillId = 0;
    float DelayTime = 0;
};
struct CompositedSkillCellDesc : ISkillCellData {
    std::vector<SubSkillDesc> SkillList;
};
struct StealthCellDesc : ISkillCellData {
    float startTime = 0, durationTime = 0;
};

struct PrepareStage {
    bool open = false;
    float keepTime = 0;
    bool isLookAtTarget = false;
};

/// One skill display id.
struct SkillClassDisplayDesc {
    int skillID = 0;
    std::string prefabPath;
    // Copied from the skill's flying attack, the last one if there are several; 0 without one.
    float neerDistance = 0;
    int classID = 0;
    // A separate object from the move cell in the stage lists, with fewer fields filled; null when
    // the skill has no move attack.
    std::shared_ptr<MovePosAttackDesc> movePosAttackDesc;
    // No value means that the document has no such element, which differs from a stage that is
    // there with `open` false.
    std::optional<PrepareStage> prepareStage;
    SkillCellList prepareStageDataList, castStageDataList;
};

/// `composeSkillID` is played when `dstSkillID` is cast right after `srcSkillID`.
struct ComposeSkillDesc {
    int srcSkillID = 0, dstSkillID = 0, composeSkillID = 0;
    int ratio = 0, order = 0, defaultorder = 0;
    // Tells an order of 0 that was written down from one that is missing, as both leave `order` at
    // 0.
    bool isOrder = false;
    float changeTime = 0, startTime = 0;
};

struct ChangeSkillDesc {
    // The reader fills this by position, so the order of the fields matters.
    int srcSkillID = 0, dstSkillID = 0, changeType = 0;
};

// Documents store the position, so new kinds go just before BT_MAX: 3 is BT_HITDOWN.
enum BehitType : int { BT_NONE, BT_NORMAL, BT_HITBACK, BT_HITDOWN, BT_HITSKY, BT_MAX };

/// What a hit of some weight does to a body of some class.
struct SkillBehitDisplayDesc {
    struct NonControlSet {
        int keepTime = 0;
        bool canReset = false;
    };
    int16_t skillWeight = 0, creatureBody = 0;
    // When false, the reader leaves everything below at its defaults.
    bool isNonControl = false;
    BehitType behitType = BT_NONE;
    NonControlSet nonControlSet;
    std::vector<std::string> actionList;
};

/// The voices of a model's actions.
struct ActionVoiceDesc {
    struct OneVoiceInfo {
        float playTime = 0;  // into the action
        std::string assetPath, resourcePath;
        std::shared_ptr<engine::AudioClip> voiceObj;  // once it is loaded
    };
    struct ActionVoiceInfo {
        std::string actionName;
        std::vector<OneVoiceInfo> voiceInfoList;
    };
    int resID = 0;
    std::vector<ActionVoiceInfo> actionVoiceInfoList;

    /// Without the loaded sounds.
    ActionVoiceDesc DeepCopy() const {
        // Strings and vectors are copied by value, but the copied shared_ptrs still point to the
        // original's clips. Clearing them in the copy alone lets it load its own sounds while the
        // original keeps its clips.
        ActionVoiceDesc copy = *this;
        for (ActionVoiceInfo& action : copy.actionVoiceInfoList)
            for (OneVoiceInfo& voice : action.voiceInfoList) voice.voiceObj = nullptr;
        return copy;
    }
};

}  // namespace Orvex
