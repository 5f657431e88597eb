/*
 * Copies rig templates into the scene, shows what their cameras draw on panel elements, turns
 * drags into fixed rotation steps, and hangs weapons and skill effects on preview models. The
 * functions keep no state of their own: callers hold the rig, the pieces and the effect reference
 * and pass them in. A weapon goes through Load, which checks the hands and loads it, and then
 * Take, which hangs it up and destroys what is left over. A skill goes through Show, which finds
 * its row and starts the clip, and then AddEffect, which swaps the effect.
 */
#include "client/ui/preview/PreviewRig.h"

#include <cmath>

#include "client/actors/HungEffect.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/assets/bundle/AtlasManager.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/ParseNumber.h"
#include "client/ui/input/UIEventListener.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/ui/Image.h"

namespace Orvex {

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

namespace {

// The position is set after the parent because it is local to that parent; with a null parent, (0,
// -1000, 0) is a place in the world. The caller owns the copy and must check for null.
SceneObject* MakeRig(const std::string& path, Node* parent, Vec3 place) {
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return nullptr;
    SceneObject& rig = engine::Instantiate(original->Root());
    Attach(rig, parent);
    rig.GetNode().SetLocalPosition(place);
    return &rig;
}

}  // namespace

SceneObject* PreviewRig::MakeBelowWorld(const std::string& path) { return MakeRig(path, nullptr, {0, -1000, 0}); }

// Without a 3D root the rig is still made, only with no parent, and stands at the origin.
SceneObject* PreviewRig::MakeForPanels(const std::string& path) {
    SceneObject* root = MainPanelMgr::Instance()->UIRoot3d();
    return MakeRig(path, root ? &root->GetNode() : nullptr, Vec3(0));
}

void PreviewRig::ShowPicture(const SceneObject& element, const engine::Camera* camera) {
    auto* image = element.Get<engine::RawImage>();
    if (!image || !camera) return;
    image->SetEnabled(true);  // without a picture it would be a white area
    image->texture = camera->target;
    image->material = AtlasManager::Instance().RTMaterial();
}

void PreviewRig::HearFingers(engine::Component& component, SceneObject& element, std::function<void(engine::Vec2)> drag,
                             std::function<void()> tap) {
    UIEventListener& fingers = UIEventListener::Get(element);
    fingers.onDrag = {&component,
                      [drag = std::move(drag)](SceneObject*, const engine::PointerEvent& event) { drag(event.delta); }};
    // Without a tap function the down, drag-begin and click handlers of the element are left as
    // they were.
    if (!tap) return;
    // The three handlers below share this flag, and it must outlive this call, so it lives on the
    // heap and goes with the last of them. Down, drag begin, click leaves it true and the click is
    // dropped; the next down clears it, so a plain down and click calls tap.
    auto isDragged = std::make_shared<bool>(false);
    fingers.onPointerDown = {&component, [isDragged](SceneObject*) { *isDragged = false; }};
    fingers.onDragBegin = {&component, [isDragged](SceneObject*) { *isDragged = true; }};
    fingers.onPointerClick = {&component, [isDragged, tap = std::move(tap)](SceneObject*) {
                                  if (!*isDragged) tap();
                              }};
}

Vec3 PreviewRig::TurnOf(engine::Vec2 drag, float step) {
    // NaN fails every comparison, so without this test it would fall through to the second branch
    // and turn the model by +step. With a step of 6, a drag.x of 15 gives -6 degrees about y, and
    // a drag.x of -2 gives +6.
    if (drag.x == 0 || std::isnan(drag.x)) return Vec3(0);
    return {0, drag.x > 0 ? -step : step, 0};
}

void PreviewRig::Turn(Node* node, Vec3 degrees) {
    // The step is multiplied on the right of the present rotation, so that it applies in the
    // node's own frame; steps add up from call to call.
    if (node && degrees != Vec3(0)) node->SetLocalRotation(node->LocalRotation() * engine::FromEuler(degrees));
}

void PreviewRig::PlaceByRow(Node& node, const ConfigRow& row) {
    node.SetLocalPosition({row.Get<float>("posX"), row.Get<float>("posY"), row.Get<float>("posZ")});
    node.SetLocalEuler({row.Get<float>("rotateX"), row.Get<float>("rotateY"), row.Get<float>("rotateZ")});
    node.SetLocalScale({row.Get<float>("scaleX"), row.Get<float>("scaleY"), row.Get<float>("scaleZ")});
}

engine::ClipPlayer* PreviewRig::ClipsOf(const SceneObject* model) {
    return model ? model->GetFirstInTree<engine::ClipPlayer>(true) : nullptr;
}

// The reference is cleared along with the piece, so a second call finds nothing to do.
void PreviewRig::Remove(engine::Ref<SceneObject>& piece) {
    if (piece) engine::DestroyNow(*piece);
    piece = nullptr;
}

// Takes over the weapon: afterwards the caller may use only what is returned. A single weapon
// looks at the right hand alone and stays whole. A single one without a right hand skips all three
// branches and is destroyed at the end.
PreviewWeapons PreviewWeapons::Take(SceneObject& weapon, bool isPair, Node* rightHand, Node* leftHand) {
    PreviewWeapons held;
    if (!isPair && rightHand) {
        Attach(weapon, rightHand);
        weapon.SetActive(true);
        held.right = &weapon;
        return held;
    }
    if (isPair && rightHand) held.right = AttachHalf(weapon, "DM_R_wuqi01", rightHand);
    if (isPair && leftHand) held.left = AttachHalf(weapon, "DM_L_wuqi01", leftHand);
    // The halves must have been moved to their hands before this, or they would be destroyed with
    // the object that they came in.
    engine::DestroyNow(weapon);
    return held;
}

std::optional<PreviewWeapons> PreviewWeapons::Load(SceneObject& model, int id, bool isPair, bool ui) {
    const auto fail = [](const std::string& line) {
        LogMgr::ErrorLog(line);
        return std::nullopt;
    };
    Node *rightHand = model.GetNode().DeepFindChild("DM_R_Hand"),
         *leftHand = model.GetNode().DeepFindChild("DM_L_Hand");
    // Checked before loading, so that this failure leaves nothing to destroy. The left hand
    // matters only for a pair and is checked after loading, which is why that branch has to
    // destroy the weapon itself.
    if (!rightHand) return fail("no DM_R_Hand point!!!");
    SceneObject* weapon = ActorLoader::LoadModelObject(id, ui, false);
    if (!weapon) return fail("no weapon:id " + std::to_string(id));
    if (isPair && !leftHand) {
        engine::DestroyNow(*weapon);
        return fail("no DM_L_Hand point!!!");
    }
    return Take(*weapon, isPair, rightHand, leftHand);
}

void PreviewSkill::Show(engine::LifeRef<SceneObject>& effect, SceneObject& model, int id, int transferLv) {
    const SkillDataConfig& skills = ConfigDataMgr::Instance().Skill();
    // The column holds text. If it isn't a number, the empty row ends the call below, and the
    // effect of the skill before stays as it is.
    const auto number = ParseNumber<int>(skills.GetSkillConfig(id).Get<std::string>("skill_action"));
    const ConfigRow action = number ? skills.GetSkillActionConfig(*number) : ConfigRow();
    if (!action) return;
    if (auto* clips = PreviewRig::ClipsOf(&model)) {
        clips->Play(action.Get<std::string>("animation"));
        clips->Queue("stand");
    }
    AddEffect(effect, model, id, action, transferLv);
}

// The old effect goes before the row is checked, so an empty row, an empty path or a failed pool
// request leaves the model with no effect at all.
void PreviewSkill::AddEffect(engine::LifeRef<SceneObject>& effect, SceneObject& model, int skillId,
                             const ConfigRow& action, int transferLv) {
    TakeEffectOff(effect);
    if (!action) return;
    const SkillActionRow row(action);
    const std::string path = SkillMgr::GetEffectPath(nullptr, skillId, &row, transferLv);
    SceneObject* shown = path.empty() ? nullptr : CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!shown) return;
    effect = shown;
    shown->GetOrAdd<EffectAttachPool>().Init(&model, row.skillEfxLength, false);
    // A bound effect hangs below the model and moves with it. A hang point that is unnamed or not
    // found falls back to the model's root.
    if (row.isBind) {
        Node* point = row.hangPoint.empty() ? nullptr : model.GetNode().DeepFindChild(row.hangPoint);
        return Attach(*shown, point ? point : &model.GetNode());
    }
    // An unbound effect becomes a sibling of the model and takes its position and rotation once,
    // so later turns of the model's own node don't move it. A previewSize of 0 or less counts as
    // 1.
    const auto size = action.Get<float>("previewSize");
    Attach(*shown, model.GetNode().Parent(), Vec3(size > 0 ? size : 1));
    shown->GetNode().SetPosition(model.GetNode().Position());
    shown->GetNode().SetRotation(model.GetNode().Rotation());
}

}  // namespace Orvex
