/*
 * Places pooled skill effects on or near a body and hangs their parts on its nodes, with EffectAim
 * choosing the spot for effects that aren't bound.
 */
#include "client/actors/skills/SkillEffects.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/effects/EffectPointAttach.h"

namespace Orvex {

using engine::Node;
using engine::Vec3;

Vec3 EffectAim(CActorObject& caster, const SkillActionRow& action) {
    // Bound effects follow a body, so the target's place matters only to unbound ones.
    const CActorObject* target = !action.isBind && action.skillEfxPos == 1 ? caster.GetSelTarget() : nullptr;
    return (target ? *target : caster).GetPosition();
}

EffectAttachPool* ShowSkillEffect(CActorObject& caster, const std::string& path, float seconds,
                                  const SkillActionRow& action, const std::string& hangPoint, Vec3 aim) {
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!effect) return nullptr;
    auto& life = effect->GetOrAdd<EffectAttachPool>();
    life.Init(&caster.Owner(), seconds, false);
    Node& node = effect->GetNode();
    if (action.isBind) {
        // A bound effect without a target falls back to the caster's root, and the hang point is
        // then not looked for.
        const CActorObject* target = action.skillEfxPos == 0 ? &caster : caster.GetSelTarget();
        Node& body = (target ? *target : caster).GetNode();
        Node* point = target && !hangPoint.empty() ? CommonTools::DeepFindChild(body, hangPoint) : nullptr;
        node.SetParent(point ? point : &body);
        node.SetLocalPosition(Vec3(0));
    } else {
        node.SetPosition(action.skillEfxPos == 1 ? aim : caster.GetPosition());
    }
    // Set after the parent, since scale and rotation set here count relative to it.
    node.SetLocalScale(Vec3(1));
    if (action.resetRotation)
        node.SetLocalRotation(engine::noRotation);
    else
        node.SetRotation(caster.GetNode().Rotation());
    return &life;
}

void HangParts(engine::SceneObject& effect, const CActorObject& body) {
    for (auto* part : effect.GetInTree<EffectPointAttach>(true)) {
        // Parts that name no point stay inside the effect, as do those whose point the body lacks.
        if (part->m_attachPointEnum == E_None) continue;
        part->Init(false);
        Node* point = body.GetChildTransform(part->PointName());
        if (point) Attach(part->Owner(), point);
    }
}

}  // namespace Orvex
