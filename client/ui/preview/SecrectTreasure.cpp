/*
 * Puts models into the slots of one preview rig, whose object, slot parents and models are static
 * and thus common to the panels. SetModel comes first: it makes the rig if there is none, fills a
 * slot and notes its model in mRoleModel. Height, clips, weapon, wing and drag then act on that
 * model and do nothing without one. FrameStep brings the standing clip back after an action has
 * ended.
 */
#include "client/ui/preview/SecrectTreasure.h"

#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ItemDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/ui/preview/PreviewRig.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::Node;
using engine::SceneObject;

namespace {

constexpr float turnStep = 6;  // degrees for each drag event

}  // namespace

void SecrectTreasure::LoadParent(const std::string& modelpath) {
    if (CameraObj) return;
    SceneObject* rig = PreviewRig::MakeForPanels(modelpath);
    if (!rig) return;
    rig->SetActive(true);
    CameraObj = rig;
    modelParentList.clear();
    // The rig counts its parents from 1, the slots from 0: modelParent1 belongs to slot 0. A
    // missing one is kept as null, so that those behind it don't move up.
    for (size_t i = 1; i <= slots; ++i) {
        Node* parent = rig->GetNode().DeepFindChild("modelParent" + std::to_string(i));
        modelParentList.push_back(parent ? &parent->Owner() : nullptr);
    }
    RoleModelList = Models(slots);
}

void SecrectTreasure::SetModel(int CreatureDisplayId, int index) {
    // Has to come before the range check: without a rig RoleModelList is empty and no index
    // passes.
    LoadParent(modelParentPath);
    if (index < 0 || index >= std::ssize(RoleModelList)) return;
    const auto slot = static_cast<size_t>(index);
    auto& model = RoleModelList[slot];
    mRoleModel = model;
    modelParent = modelParentList[slot];
    // The id alone doesn't prove that the slot is filled, because RemoveModel and OnDestroyed
    // leave it as it was. So the model must be there, too.
    if (!modelParent || (preCreatureDisplayId[slot] == CreatureDisplayId && model)) return;

    const ConfigRow row = ConfigDataMgr::Instance().Common().GetModelConfig(CreatureDisplayId);
    if (!row) return LogMgr::Log("CreatureDisplayId : {0}", CreatureDisplayId);
    const auto path = row.Get<std::string>("skl");
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return LogMgr::Log("模型路径错误: {0}", path);
    // Noted only after the resource has loaded. A failed call thus keeps the slot's old model and
    // id, and the same request tries again next time.
    preCreatureDisplayId[slot] = CreatureDisplayId;
    PreviewRig::Remove(model);
    model = engine::Instantiate(original->Root());
    // The assignment further up took the model that has just been removed, so the new one must be
    // noted here.
    mRoleModel = model;
    Attach(*model, &modelParent->GetNode());
    modelParent->GetNode().SetLocalScale(engine::Vec3(1));
    if (mStandActionName.empty()) mStandActionName = "stand";
    if (auto* clips = PreviewRig::ClipsOf(model.Get())) clips->Play(mStandActionName);
}

void SecrectTreasure::RemoveModel(int index) {
    if (index >= 0 && index < std::ssize(RoleModelList)) PreviewRig::Remove(RoleModelList[static_cast<size_t>(index)]);
}

void SecrectTreasure::SetMagicKeyModelY(float y) {
    if (mRoleModel) mRoleModel->GetNode().SetLocalPosition({0, y, 0});
}

void SecrectTreasure::ShowSkillActionAnimation(const std::string& actionName) {
    auto* clips = PreviewRig::ClipsOf(mRoleModel.Get());
    if (!clips || actionName.empty()) return;
    clips->Play(actionName);
    // With the standing clip itself there is nothing to return to.
    if (!mStandActionName.empty() && mStandActionName != actionName) bFinishReturn = true;
}

void SecrectTreasure::FrameStep() {
    if (!bFinishReturn || mStandActionName.empty()) return;
    auto* clips = PreviewRig::ClipsOf(mRoleModel.Get());
    // The flag stays set while the clip runs, so this is asked again in the next frame.
    if (!clips || clips->IsPlaying()) return;
    clips->Play(mStandActionName);
    bFinishReturn = false;
}

void SecrectTreasure::SetWeapon(int fashionWeapon, int shenbing, int weapon, int job) {
    ShowWeapon(ActorLoader::GetWeaponModelID(fashionWeapon, shenbing, weapon, job), job == PreviewWeapons::jobWithPair);
}

void SecrectTreasure::ShowWeapon(int id, bool bDoubleWeapon) {
    if (mRoleModel) PreviewWeapons::Load(*mRoleModel, id, bDoubleWeapon, false);
}

void SecrectTreasure::SetWing(int id) {
    Node* back = mRoleModel ? mRoleModel->GetNode().DeepFindChild("E_back") : nullptr;
    // 0 means no wing here, be it that there is no model, no E_back on it or no entry for the id.
    const int model = back ? ConfigDataMgr::Instance().BagItem().GetWingModelID(id) : 0;
    SceneObject* wing = model ? ActorLoader::LoadModelObject(model, false, false) : nullptr;
    if (!wing) return;
    Attach(*wing, back);
    wing->SetActive(true);
}

void SecrectTreasure::OnDragEvent(SceneObject*, const engine::PointerEvent& data) {
    if (mRoleModel) PreviewRig::Turn(&mRoleModel->GetNode(), PreviewRig::TurnOf(data.delta, turnStep));
}

void SecrectTreasure::OnDestroyed() {
    if (!CameraObj) return;
    PreviewRig::Remove(CameraObj);
    modelParentList.clear();
    RoleModelList.clear();
}

void SecrectTreasure::Describe(engine::TypeBuilder<SecrectTreasure>& type) {
    type.Field<&SecrectTreasure::modelParentPath>()
        .Property<&SecrectTreasure::CameraObj>()
        .Property<&SecrectTreasure::mRoleModel>()
        .Method<&SecrectTreasure::LoadParent>()
        .Method<&SecrectTreasure::SetModel>()
        .Method<&SecrectTreasure::RemoveModel>()
        .Method<&SecrectTreasure::SetMagicKeyModelY>()
        .Method<&SecrectTreasure::ShowSkillActionAnimation>()
        .Method<&SecrectTreasure::SetWeapon>()
        .Method<&SecrectTreasure::ShowWeapon>()
        .Method<&SecrectTreasure::SetWing>()
        .Method<&SecrectTreasure::OnDragEvent>();
}

}  // namespace Orvex
