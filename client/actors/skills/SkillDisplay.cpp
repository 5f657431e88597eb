/*
 * Shows what a skill looks and sounds like: the caster's animation, its effects, the warnings on
 * the ground and the scope shown before a cast. PlayActionEfxSound runs as a routine that may
 * outlive the skill that began it. Boss warnings and scopes share the actor's m_WarningefxObj,
 * which holds one warning at a time. Preload makes a skill's cells and effects once ahead of use
 * and clears them away again.
 */
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/skills/AudioCore.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillEffects.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/MapMgr.h"
#include "engine/core/Type.h"
#include "engine/text/Split.h"
#include "engine/tween/Tween.h"

// What a running skill shows of itself.
namespace Orvex {

namespace {

using engine::LifeRef;
using engine::SceneObject;
using engine::Vec3;

// Lengths in seconds up to this count as not set.
constexpr float noTime = 0.001f;

/// Users can switch the skills of others off.
bool HidesSkills(const CActorObject& caster) {
    // Other players are hidden only where the map's setting and the player's own both say so.
    if (auto* player = dynamic_cast<const COtherPlayer*>(&caster))
        return MapMgr::Instance().IsPKShow() && !player->IsShowSkill();
    // A pet shows its skills only for the local player as master; one without a master is hidden.
    // Bosses, monsters and the local player fall through to false.
    auto* pet = dynamic_cast<const CPetObject*>(&caster);
    return pet && !(pet->m_MasterActor && pet->m_MasterActor->IsLocalPlayer());
}

// The length in the row wins; without one the effect lasts as long as the animation. With 0 in the
// row and a clip of 1.2 seconds it is 1.2. If both are missing the error is logged and the short
// clip length is returned all the same.
float EffectLength(const CActorObject& caster, const SkillRow& skill, const SkillActionRow& action) {
    if (action.skillEfxLength > noTime) return action.skillEfxLength;
    const float clip = caster.GetActionLength(action.animation);
    if (clip <= noTime) LogMgr::LogError("技能 动作时间 没有配置 skillID:{0}", skill.id);
    return clip;
}

/// A warning on the ground: where, how large, and what inside it grows while it lasts.
struct Warning {
    const char* path;
    Vec3 scale;
    // At the selected target instead of the caster; turned as the caster is; growing by a move
    // forward instead of by scale.
    bool isAtTarget = false, isTurned = false, slides = false;
};

// Picks shape and size by the effect's range. Circles are scaled by the diameter, so a distance of
// 4 gives 8 by 8, while the fan takes the distance itself and gives 4 by 4. For range 4 the angle
// field serves as the width. Ranges 1 and 2 lie at the target, 5 is the same circle around the
// caster, and other values have no warning.
std::optional<Warning> WarningFor(const EffectRow& effect) {
    const float distance = effect.distance;
    switch (effect.range) {
        case 1:
        case 2:
            return Warning{"Effect/skill/remain/fx_yujing_yuan", {distance * 2, 1, distance * 2}, true};
        case 3:
            return Warning{"Effect/skill/remain/fx_yujing_shanxing", {distance, 1, distance}, false, true};
        case 4:
            return Warning{"Effect/skill/remain/fx_yujing_changfang", {effect.angle, 1, distance}, false, true, true};
        case 5:
            return Warning{"Effect/skill/remain/fx_yujing_yuan", {distance * 2, 1, distance * 2}};
        default:
            return std::nullopt;
    }
}

// The inner node moves in the space of the scaled warning, so a slide to z 1 covers the whole
// length: with a z scale of 6 that is 6 units. Linear easing keeps what is filled in step with the
// time gone. A template without the inner node just stands still.
void Grow(engine::Node& warning, float seconds, bool slides) {
    engine::Node* inner = CommonTools::DeepFindChild(warning, "liquan");
    if (!inner) return;
    if (slides) {
        inner->SetLocalPosition(Vec3(0));
        engine::Tween::LocalPosition(*inner, {0, 0, 1}, seconds).SetEase(engine::Ease::Linear);
    } else {
        inner->SetLocalScale(Vec3(0));
        engine::Tween::Scale(*inner, Vec3(1), seconds).SetEase(engine::Ease::Linear);
    }
}

}  // namespace

// The skill comes as a weak reference, since it may be gone by the time that the waits are over.
engine::Routine SkillBase::PlayActionEfxSound(LifeRef<SkillBase> skill, ActorRef caster, int skillID, float startTime,
                                              float speed) {
    const SkillRow* row = SkillRow::Find(skillID);
    const SkillActionRow* action = SkillActionRow::Of(skillID);
    if (!row || !action) co_return;
    if (!action->animation.empty()) {
        caster->PlayAction(action->animation, false);
        caster->SetActionTime(action->animation, startTime);
        caster->SetSkillActionSpeed(action->animation, speed, row);
    }
    // Tested after the animation has started, so a hidden skill still moves the body and loses
    // only its sounds and effects.
    if (HidesSkills(*caster)) co_return;
    PlaySkillSounds(*caster, *row);

    // Taken before the waits: an unbound effect lands where the target stood at the start, not
    // where it has run to since.
    const Vec3 aim = EffectAim(*caster, *action);
    constexpr float atOnce = 0.0001f;
    if (action->skillEfxDelay > atOnce) co_await engine::Seconds(action->skillEfxDelay);
    const std::string first = SkillMgr::GetEffectPath(caster.Get(), skillID, action, 0);
    for (bool isFirst : {true, false}) {
        std::string path = isFirst ? first : action->skilleffect2;
        if (path.empty()) continue;
        // Waited for before each effect that has a path. With 0.5 the first comes after half a
        // second and the second half a second later.
        if (caster->m_ActorType == AT_BOSS && caster->NoramalAttackEffectDelayTime > 0)
            co_await engine::Seconds(caster->NoramalAttackEffectDelayTime);
        // Other players' skills use templates of their own, named with this ending.
        if (caster->m_ActorType == AT_REMOTE_PLAYER) path += "_S";
        EffectAttachPool* effect = ShowSkillEffect(*caster, path, EffectLength(*caster, *row, *action), *action,
                                                   isFirst ? action->hangPoint : action->hangPoint2, aim);
        if (!effect) {
            LogMgr::LogError("找不到attackEfxPrefab：{0} {1}", path, row->name);
            // Ends the routine, so a first effect that doesn't load takes the second with it.
            co_return;
        }
        HangParts(effect->Owner(), *caster);
        // The skill keeps hold of the first effect only, and only if it still lives.
        if (isFirst && skill) skill->m_actionEfx = effect;
    }
}

// Lays a warning on the ground for a boss's skill, unless the skill is meant for friends or its
// rows are incomplete.
void SkillBase::ShowBossSkillWarning() {
    constexpr int onFriends = 2, withoutWarning = 2;
    const SkillRow* skill = m_skillDesc();
    const SkillActionRow* action = SkillActionRow::Of(m_skillID);
    const EffectRow* effect = m_skilleffect();
    if (!m_actor || m_actor->m_ActorType != AT_BOSS || !skill || !action || !effect ||
        skill->faction_limit == onFriends)
        return;
    if (skill->subtype < 1 || skill->subtype > 7)
        return LogMgr::LogError("skill:{0} has an invalid skill subtype:{1}", m_skillID, skill->subtype);
    // Subtype 2 passes the check above but has no warning, whatever its range.
    const auto warning = skill->subtype == withoutWarning ? std::nullopt : WarningFor(*effect);
    if (!warning) return;
    // A warning for the target needs a selected one; without it nothing is made.
    const CActorObject* at = warning->isAtTarget ? GetSelTarget() : m_actor.Get();
    SceneObject* object = at ? CoreEntry::gGameObjPoolMgr()->InstantiateEffect(warning->path) : nullptr;
    if (!object) return;
    // Empty again once the effect's time is over.
    m_actor->m_WarningefxObj = object;
    object->GetOrAdd<EffectAttachPool>().Init(nullptr, action->skillWarning, true);
    engine::Node& node = object->GetNode();
    node.SetPosition(at->GetPosition());
    node.SetRotation(warning->isTurned ? m_actor->GetNode().Rotation() : engine::noRotation);
    node.SetLocalScale(warning->scale);
    // Runs as long as the warning itself, so the inside is full just as the warning ends.
    Grow(node, action->skillWarning, warning->slides);
}

// Builds the cells of both stages and lets them show their scope until one has left a warning on
// the actor, which is then made to follow the actor.
void SkillBase::ShowSkillScope() {
    if (!FindDisplay()) return LogMgr::LogError("===skillClass== is null===");
    const EffectRow* effect = EffectRow::Find(m_skillID);
    // Range 1 hits a single target, whatever was set before.
    if (effect && effect->range == 1) m_bIsAoe = false;
    for (const auto* stage : {&m_display->prepareStageDataList, &m_display->castStageDataList})
        for (const auto& data : *stage) CreateCell(*data);
    if (!m_actor) return;
    // The old warning has to go first, since the loop below stops as soon as the field is filled.
    if (m_actor->m_WarningefxObj) CoreEntry::gGameObjPoolMgr()->Destroy(m_actor->m_WarningefxObj);
    m_actor->m_WarningefxObj = nullptr;
    // A copy, as a cell may change the list while it shows its scope.
    for (const LifeRef<SceneObject>& cell : std::vector(m_skillCellObjectlist)) {
        if (m_actor->m_WarningefxObj) break;
        if (cell) cell->Get<ISkillCell>()->ShowSkillScope();
    }
    SceneObject* warning = m_actor->m_WarningefxObj.Get();
    if (!warning) return;
    // It keeps its height over the ground, and its distance.
    auto& follow = warning->GetOrAdd<EffectAttachPool>();
    // With the actor at (10, 0, 5) and the warning at (10, 0.2, 9) the offset is (0, 0.2, 4).
    follow.Offset = warning->GetNode().Position() - m_actor->GetPosition();
    follow.Init(&m_actor->Owner(), EffectAttachPool::Forever, true);
}

void SkillBase::HideSkillScope() {
    if (!m_onlyShowSkillScope) return;  // it is being cast
    // What the skill shows is cleared before its own object goes back to the pool.
    DestroyEfx();
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}

// Leaves the skill marked as only showing its scope, so HideSkillScope can put it away. A missing
// cell of the cast stage is logged, one of the prepare stage is not.
void SkillBase::Preload(CActorObject* own, int skillID, int transferLv) {
    m_actor = own;
    m_skillID = skillID;
    m_onlyShowSkillScope = true;
    const SkillRow* skill = m_skillDesc();
    if (!skill || !FindDisplay()) return;
    for (const auto& data : m_display->prepareStageDataList) PreloadCell(*data);
    for (const auto& data : m_display->castStageDataList) {
        const ISkillCellData& cell = *data;
        if (!PreloadCell(cell))
            LogMgr::LogError("Can not found prefab: {0} ! of skillID {1} : {2}", cell.prefabPath, m_display->skillID,
                             engine::detail::CppName(typeid(cell)));
    }
    auto pools = CoreEntry::gGameObjPoolMgr();
    // Takes one instance and gives it straight back, so that the first real use finds the template
    // loaded. False for an empty path or a failed load.
    auto warm = [&](const std::string& path) {
        SceneObject* effect = path.empty() ? nullptr : pools->InstantiateEffect(path);
        if (effect) pools->Destroy(effect);
        return effect != nullptr;
    };
    if (const SkillActionRow* action = SkillActionRow::Of(skillID)) {
        const std::string path = SkillMgr::GetEffectPath(nullptr, skillID, action, transferLv);
        if (!path.empty() && !warm(path)) LogMgr::LogError("can not find attackEfxPrefab path: {0}", path);
    }
    // Hurt effects are listed with semicolons, so "a;b" warms two. Those that don't load are
    // passed over silently.
    for (std::string_view path : engine::Split(skill->pfx_hurt, ';')) warm(std::string(path));
    DestroyEfx();
}

}  // namespace Orvex
