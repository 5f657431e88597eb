/*
 * Puts a role's model on a rig that this component makes when a model is first asked for. SetModel
 * loads the model by its row, replaces the old one and starts the standby clip; taps then go to
 * m_poses and drags turn the model. The rig follows the component: it is switched on and off with
 * it and destroyed with it.
 */
#include "client/ui/preview/RoleDrag.h"

#include <algorithm>

#include "client/actors/spawn/ModelParts.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/ui/preview/PreviewRig.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;

namespace {

constexpr float turnStep = 6;  // degrees for each drag event

}  // namespace

void RoleDrag::OnCreated() {
    PreviewRig::HearFingers(*this, Owner(), [this](engine::Vec2 delta) { OnDrag(delta); }, [this] { OnClick(); });
}

// The rig hangs below the interface's 3D root and not below this element, so switching the element
// doesn't reach it and has to be passed on by hand. The same holds for destroying it. Before the
// first SetModel there is no rig to switch.
void RoleDrag::OnEnabled() {
    if (CameraObj) CameraObj->SetActive(true);
}
void RoleDrag::OnDisabled() {
    if (CameraObj) CameraObj->SetActive(false);
}
void RoleDrag::OnDestroyed() { PreviewRig::Remove(CameraObj); }

void RoleDrag::LoadParent() {
    SceneObject* rig = PreviewRig::MakeForPanels(modelParentPath);
    if (!rig) return;
    rig->SetActive(true);
    CameraObj = rig;
    if (engine::Node* parent = rig->GetNode().FindChild("modelParent")) modelParent = parent->Owner();
}

void RoleDrag::SetModel(int CreatureDisplayId) {
    if (!modelParent) LoadParent();
    // Asking for the id that is already set changes nothing, so the model keeps its turn and its
    // pose.
    if (!modelParent || CreatureDisplayId == preCreatureDisplayId) return;
    const ConfigRow row = ConfigDataMgr::Instance().Common().GetModelConfig(CreatureDisplayId);
    if (!row) return LogMgr::Log("CreatureDisplayId : {0}", CreatureDisplayId);
    preCreatureDisplayId = CreatureDisplayId;
    const auto path = row.Get<std::string>("skl");
    auto loader = CoreEntry::gResLoader();
    // The variant with the suffix has precedence: for a skl of "a/b" the loader is asked for
    // "a/b_DL" first and for "a/b" only if that is missing.
    auto original = loader->LoadResource(path + "_DL");
    if (!original) original = loader->LoadResource(path);
    if (!original) return LogMgr::Log("模型路径错误: {0}", path);
    PreviewRig::Remove(mRoleModel);
    mRoleModel = engine::Instantiate(original->Root());
    Attach(*mRoleModel, &modelParent->GetNode());
    // The index counts through the poses of the old model; the new one starts over.
    m_poses.actionNameIndex = 0;
    auto* clips = PreviewRig::ClipsOf(mRoleModel.Get());
    // The names are copied for findAction. A model without clips empties the list, so that no
    // names of the old model remain.
    mAnimationClips = clips ? clips->Names() : std::vector<std::string>();
    if (clips) clips->Play(mStandActionName);
}

// Matches parts of names: "skill00" finds "skill001". An empty actionName matches as soon as the
// model has a clip at all.
bool RoleDrag::findAction(const std::string& actionName) const {
    return std::ranges::any_of(mAnimationClips,
                               [&](const std::string& name) { return name.find(actionName) != std::string::npos; });
}

// The clip player is looked up for each tap, since SetModel may have replaced the model since the
// last one.
void RoleDrag::OnClick() { m_poses.Next(PreviewRig::ClipsOf(mRoleModel.Get())); }

// Each event turns by one step whatever its length, so three events to the right make -18 degrees.
// The model itself is turned and not modelParent, so the next model doesn't take over the turn.
void RoleDrag::OnDrag(engine::Vec2 delta) {
    if (mRoleModel) PreviewRig::Turn(&mRoleModel->GetNode(), PreviewRig::TurnOf(delta, turnStep));
}

void RoleDrag::Describe(engine::TypeBuilder<RoleDrag>& type) {
    type.Field<&RoleDrag::modelParentPath>()
        .Property<&RoleDrag::CameraObj>()
        .Property<&RoleDrag::modelParent>()
        .Method<&RoleDrag::LoadParent>()
        .Method<&RoleDrag::SetModel>()
        .Method<&RoleDrag::OnClick>()
        .Method<&RoleDrag::OnDrag>()
        .Method<&RoleDrag::findAction>();
}

}  // namespace Orvex
