/*
 * Plays one action of a skill: first a warning on the ground if there is one, then, at once or
 * after a delay, the caster's animation, up to two sounds and an effect. Begin starts this and
 * DoAction carries out the second part. The warning object belongs to the cell and is used again,
 * while the effect comes from a pool and is kept only as a reference, so the two are let go in
 * different ways.
 */
#include "client/actors/skills/ActionCell.h"

#include <algorithm>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/AudioCore.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillEffects.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/BaseTool.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/render/ParticleSystem.h"

namespace Orvex {

using engine::SceneObject;
using engine::Vec3;

void ActionCell::Begin(SkillBase& skill, CActorObject& caster) {
    auto* action = Data<ActionCellDesc>();
    if (!action) return;
    if (!action->efxWarning.empty()) ShowWarning(skill, caster);
    // The name is what DoAction cancels by, so the two must stay the same.
    if (action->delayTime > 0)
        CallLater("DoAction", action->delayTime, [this] { DoAction(); });
    else
        DoAction();
}

void ActionCell::ShowWarning(SkillBase& skill, CActorObject& caster) {
    constexpr float wholeCircle = 360, margin = 1.1f, overGround = 0.4f, rectangleOverGround = 0.3f;
    const auto& action = *Data<ActionCellDesc>();
    // The object stays from one run to the next and is replaced only when the path differs. If
    // loading fails it is null, so the next run tries again.
    if (m_WarningefxObj && m_warningPath != action.efxWarning) engine::Destroy(*m_WarningefxObj);
    if (!m_WarningefxObj || m_warningPath != action.efxWarning) {
        m_WarningefxObj = nullptr;
        const auto original = CoreEntry::gResLoader()->Load(action.efxWarning);
        if (!original) return;
        m_WarningefxObj = engine::Instantiate(original->Root());
        m_warningPath = action.efxWarning;
    }
    m_WarningefxObj->SetActive(true);
    engine::Node& node = m_WarningefxObj->GetNode();
    const Vec3 ground =
        BaseTool::GetGroundPoint(action.shouldAttachToOwner ? caster.GetPosition() : skill.GetNode().Position());
    const Vec3 ahead = caster.GetNode().Forward();
    auto& scaler = m_WarningefxObj->GetOrAdd<engine::ParticleScaler>();
    float distance = 0;
    if (action.type == DTID_FUN) {
        const FunDamageNode& fan = action.damageNode.funDamage;
        // A radius of 5 gives 5.5, and 11 for the whole circle.
        scaler.SetScale(fan.radius * margin * (fan.angle == wholeCircle ? 2 : 1));
        node.SetLocalScale(Vec3(scaler.Scale()));
        if (fan.angle <= wholeCircle) {
            node.SetPosition(ground + engine::upAxis * overGround);
            node.SetForward(ahead);
        }
        distance = fan.offDistance;
    } else if (action.type == DTID_RECT) {
        const RectDamageNode& rectangle = action.damageNode.rectDamage;
        // The height is scaled to 0, which flattens it; 3 by 8 becomes 3.3 by 8.8.
        node.SetLocalScale({rectangle.width * margin, 0, rectangle.length * margin});
        node.SetForward(ahead);
        node.SetPosition(ground + engine::upAxis * rectangleOverGround);
        distance = rectangle.offDistance;
    }
    // This has to follow the placing above, which would overwrite it. A negative distance moves
    // the warning behind.
    if (distance != 0) node.SetLocalPosition(node.LocalPosition() + ahead * distance);
}

void ActionCell::DoAction() {
    // If this runs before the delay is over, the call still waiting would play the action a second
    // time.
    CancelCalls("DoAction");
    auto* action = Data<ActionCellDesc>();
    CActorObject* caster = Caster();
    // The caster is looked up anew, as it may be gone after the delay.
    if (!caster || !action) return;
    if (!action->name.empty()) {
        caster->PlayAction(action->name, false);
        caster->SetActionTime(action->name, action->setStartTime);
        caster->SetActionSpeed(action->name, action->speed);
    }
    std::string sound;
    if (AudioCore::GenerateAudio(action->sound1, sound) && !sound.empty()) {
        caster->StopSound();
        caster->PlaySound(sound);
    }
    // Without this, the first sound could be played again as the second if nothing new is written.
    sound.clear();
    if (AudioCore::GenerateAudio(action->sound2, sound) && !sound.empty()) {
        caster->StopSound2();
        caster->PlaySound2(sound);
    }
    if (!action->efx.empty()) ShowEffect(*m_skillBase, *caster);
}

void ActionCell::ShowEffect(SkillBase& skill, CActorObject& caster) {
    constexpr float noTime = 0.001f, otherwise = 5;
    const auto& action = *Data<ActionCellDesc>();
    SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(action.efx);
    if (!effect) return;
    float life = 0;
    for (auto* part : effect->GetInTree<engine::CurveAnimation>(true)) {
        part->speed = action.speed;
        // The longest part decides, and a length in the skill's row overrides it. Parts of 1.2 and
        // 2.5 give 2.5, or 4 if the row says 4; without either it is 5.
        life = std::max(life, part->Life());
    }
    const SkillActionRow* row = SkillActionRow::Of(skill.m_skillID);
    if (row && row->skillEfxLength > 0) life = row->skillEfxLength;
    if (life <= noTime) life = otherwise;
    auto& attached = effect->GetOrAdd<EffectAttachPool>();
    m_actionEfx = attached;
    if (action.shouldAttachToOwner) {
        attached.Init(&caster.Owner(), life, true);
        HangParts(*effect, caster);
    } else {
        attached.Init(&skill.Owner(), life, false);
        // An effect that isn't attached to the caster sits at the origin of the skill's node and
        // moves with it.
        effect->GetNode().SetParent(&skill.GetNode());
        effect->GetNode().ResetLocal();
    }
}

void ActionCell::OnEvent(SkilCellActionType eventType, std::span<const CommonParam>) {
    if (eventType != SE_DESTROY_ACTION_EFX) return;
    if (m_actionEfx) m_actionEfx->DestoryObject();
    // Forgotten here, so that OnDestroyed doesn't touch an effect that was already ended.
    m_actionEfx = nullptr;
}

void ActionCell::OnDisabled() {
    DelayedCell::OnDisabled();
    // Only hidden, as the next Begin can show the same object again.
    if (m_WarningefxObj) m_WarningefxObj->SetActive(false);
}

void ActionCell::OnDestroyed() {
    // The effect is merely detached, while the warning was made by this cell and is destroyed with
    // it.
    if (m_actionEfx) m_actionEfx->DetachObject();
    if (m_WarningefxObj) engine::Destroy(*m_WarningefxObj);
}

void ActionCell::Preload(const ISkillCellData& cellData, SkillBase&) {
    auto* action = dynamic_cast<const ActionCellDesc*>(&cellData);
    if (!action || action->efx.empty()) return;
    auto pools = CoreEntry::gGameObjPoolMgr();
    // Taking one out and giving it straight back has the effect loaded before the skill is first
    // used. Warnings and sounds aren't covered.
    if (SceneObject* effect = pools->InstantiateEffect(action->efx)) pools->Destroy(effect);
}

}  // namespace Orvex
