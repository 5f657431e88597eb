/*
 * Shows one model at a time in a rig of its own, with the rig's camera picture on the owner's
 * element. SetModelEx is the centre: it makes the rig at first use, finds the model's config row,
 * takes a hidden instance from CacheModel or makes a new one, hangs it below modelParent and
 * starts its first clip. Weapons, wings, footprints and effects hang on that model, so their
 * methods do nothing until it exists. FrameStep returns the model to its standing clip.
 * RemoveModel drops the model but keeps the rig, switched off, for the next SetModelEx.
 */
#include "client/ui/preview/MagicKeyDrag.h"

#include "client/actors/HungEffect.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ItemDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/ui/preview/PreviewRig.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::Node;
using engine::SceneObject;

namespace {

constexpr float turnStep = 6;  // degrees for each drag event

ConfigRow RowOf(int model) { return ConfigDataMgr::Instance().Common().GetModelConfig(model); }

// An empty path gives null, the same result that the callers test for after a failed load, so one
// check covers both cases.
engine::AssetPtr<engine::Template> LoadForPanel(const ConfigRow& row) {
    const auto path = row.Get<std::string>("sklui");
    return path.empty() ? nullptr : CoreEntry::gResLoader()->LoadResource(path);
}

}  // namespace

// An id that is in the map already is skipped, so a second call makes no second instance. A
// missing row or asset is logged and leaves no entry behind.
void MagicKeyDrag::AddCache(int mid) {
    if (CacheModel.contains(mid)) return;
    const ConfigRow row = RowOf(mid);
    if (!row) return LogMgr::ErrorLog("The model config is null. id:{0}", mid);
    auto original = LoadForPanel(row);
    if (!original) return LogMgr::ErrorLog("模型路径错误: {0}", row.Get<std::string>("sklui"));
    SceneObject& model = engine::Instantiate(original->Root());
    // The cache belongs to no panel, so its instances have to outlive a change of scene. They stay
    // inactive until SetModelEx takes one and switches it on.
    model.SurviveSceneLoads();
    model.SetActive(false);
    CacheModel[mid] = model;
}

// Taking the entry out of the map and removing its object go together, so no key stays behind for
// a removed model. An id that is not cached is ignored.
void MagicKeyDrag::RemoveCache(int mid) {
    auto cached = CacheModel.extract(mid);
    if (cached) PreviewRig::Remove(cached.mapped());
}

void MagicKeyDrag::OnCreated() {
    // The handler looks up mRoleModel at each drag, so this one registration also serves models
    // that are set later. It turns the model's own node, so the placement of modelParent is not
    // disturbed.
    PreviewRig::HearFingers(*this, Owner(), [this](engine::Vec2 delta) {
        if (mRoleModel) PreviewRig::Turn(&mRoleModel->GetNode(), PreviewRig::TurnOf(delta, turnStep));
    });
}

// CameraObj is the root of the whole rig, so the model goes on and off together with the camera.
// It is null until LoadParent has run.
void MagicKeyDrag::OnEnabled() {
    if (CameraObj) CameraObj->SetActive(true);
}
void MagicKeyDrag::OnDisabled() {
    if (CameraObj) CameraObj->SetActive(false);
}
void MagicKeyDrag::OnDestroyed() {
    // The effect may hang on the model, and the model hangs in the rig, so the effect is taken off
    // before the rig goes.
    TakeEffectOff(SkillEffect);
    PreviewRig::Remove(CameraObj);
}

// Waits for the end of a clip that Appear or ShowSkillActionAnimation started, then plays the
// standing clip. Clearing the flag makes this happen once for each such clip; while a clip still
// runs the flag stays set and the next frame looks again.
void MagicKeyDrag::FrameStep() {
    if (!bFinishReturn || mStandActionName.empty()) return;
    auto* clips = Animator();
    if (!clips || clips->IsPlaying() || !clips->Has(mStandActionName)) return;
    clips->Play(mStandActionName);
    bFinishReturn = false;
}

engine::ClipPlayer* MagicKeyDrag::Animator() const { return PreviewRig::ClipsOf(mRoleModel.Get()); }

Node* MagicKeyDrag::Socket(const char* name) const {
    return mRoleModel ? mRoleModel->GetNode().DeepFindChild(name) : nullptr;
}

// If the rig has no node called modelParent, that member stays null and SetModelEx gives up after
// this call.
void MagicKeyDrag::LoadParent() {
    SceneObject* rig = PreviewRig::MakeForPanels(modelParentPath);
    if (!rig) return LogMgr::ErrorLog("查找资源失败 {0}", modelParentPath);
    rig->SetActive(true);
    CameraObj = rig;
    mCarmera = rig->GetFirstInTree<engine::Camera>(true);
    if (Node* parent = rig->GetNode().DeepFindChild("modelParent")) modelParent = parent->Owner();
}

// Passes false for bDefault whatever the caller gave, so a missing model is not replaced here;
// SetModelDefault is the variant that passes the choice on.
void MagicKeyDrag::SetModel(int CreatureDisplayId, float scale, bool) {
    SetModelEx(CreatureDisplayId, scale, Vec3(0), Vec3(0), false, 0, 0);
}

void MagicKeyDrag::SetModelDefault(int CreatureDisplayId, float scale, bool bDefault, int type, int iParam) {
    SetModelEx(CreatureDisplayId, scale, Vec3(0), Vec3(0), bDefault, type, iParam);
}

// Asking again for the id that is shown returns early, so the scale, offset and dir of such a call
// are not applied. The other Set methods for models end here too.
void MagicKeyDrag::SetModelEx(int CreatureDisplayId, float scale, Vec3 offset, Vec3 dir, bool bDefault, int type,
                              int iParam) {
    // RemoveModel and OnDisabled switch the rig off, so it comes on again before any early return.
    if (CameraObj) CameraObj->SetActive(true);
    if (!modelParent) LoadParent();
    if (!modelParent || (CreatureDisplayId == preCreatureDisplayId && mRoleModel)) return;

    mModelCfg = RowOf(CreatureDisplayId);
    if (!mModelCfg) {
        // preCreatureDisplayId keeps its old value here. That does not block a later call for that
        // id, because the early return above also needs a living mRoleModel.
        DropModel();
        return LogMgr::Log("CreatureDisplayId : {0}", CreatureDisplayId);
    }
    preCreatureDisplayId = CreatureDisplayId;
    // Load may put the default model's row into mModelCfg. Appear reads that row afterwards, so
    // the clip names belong to the model that was really made.
    SceneObject* model = Load(CreatureDisplayId, bDefault, type, iParam);
    DropModel();
    if (!model) return;
    mRoleModel = model;
    Attach(*model, &modelParent->GetNode());
    // Offset and dir go to the model, but the scale goes to modelParent above it, so the offset is
    // scaled too: an offset of 1 with a scale of 2 moves the model 2 units in the space around
    // modelParent.
    model->GetNode().SetLocalPosition(offset);
    model->GetNode().SetLocalEuler(dir);
    model->SetActive(true);
    modelParent->GetNode().SetLocalScale(Vec3(scale));
    Appear();
    PreviewRig::ShowPicture(Owner(), mCarmera.Get());
}

// A cached instance leaves the map as it is taken, so two previews can't share one object. An
// entry whose object is already gone is dropped as well, and the model is then loaded in the
// normal way.
SceneObject* MagicKeyDrag::Load(int id, bool bDefault, int type, int iParam) {
    if (auto cached = CacheModel.extract(id); cached && cached.mapped()) return cached.mapped().Get();
    auto original = LoadForPanel(mModelCfg);
    // The default model is tried just once. Without bDefault, a missing asset is reported through
    // ShowAssetLoadInfo when IS_SMALL is set, and the result is still null.
    if (!original && bDefault) {
        mModelCfg = RowOf(CommonTools::GetDefaultModelId(type, iParam));
        if (!mModelCfg) return nullptr;
        original = LoadForPanel(mModelCfg);
    } else if (!original && CommonSetting::Instance().GetBoolValue("IS_SMALL")) {
        CommonTools::ShowAssetLoadInfo(mModelCfg.Get<std::string>("sklui"), false);
    }
    if (original) return &engine::Instantiate(original->Root());
    LogMgr::Log("模型路径错误: {0}", mModelCfg.Get<std::string>("sklui"));
    return nullptr;
}

// Picks the first clip from the row. With san_idle empty and san_born "born", the standing name
// becomes "stand", "born" plays and bFinishReturn is set, so FrameStep plays "stand" afterwards.
// With both empty, "stand" plays at once and nothing is left to return from. If the born clip is
// missing, the standing clip takes its place.
void MagicKeyDrag::Appear() {
    mStandActionName = mModelCfg.Get<std::string>("san_idle");
    if (mStandActionName.empty()) mStandActionName = "stand";
    auto born = mModelCfg.Get<std::string>("san_born");
    if (born.empty()) born = mStandActionName;
    bFinishReturn = false;
    auto* clips = Animator();
    if (!clips) return;
    if (clips->Has(born)) {
        clips->Play(born);
        bFinishReturn = born != mStandActionName;
    } else if (born != mStandActionName && clips->Has(mStandActionName)) {
        clips->Play(mStandActionName);
    }
}

void MagicKeyDrag::DropModel() {
    TakeEffectOff(SkillEffect);  // before it goes with the model that it may hang on
    PreviewRig::Remove(mRoleModel);
}

// The id goes back to 0, the value for no model, and the rig is only switched off. Its modelParent
// stays, so the next SetModelEx needs no LoadParent.
void MagicKeyDrag::RemoveModel() {
    DropModel();
    preCreatureDisplayId = 0;
    if (CameraObj) CameraObj->SetActive(false);
}

void MagicKeyDrag::SetCfgPosition() {
    if (mModelCfg && modelParent) PreviewRig::PlaceByRow(modelParent->GetNode(), mModelCfg);
}

// Works on modelParent and sets its scale back to 1, which replaces the scale that SetModelEx gave
// it. Call it after SetModelEx, since it needs both the row and the rig.
void MagicKeyDrag::SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ) {
    if (!mModelCfg || !modelParent) return;
    Node& node = modelParent->GetNode();
    node.SetLocalPosition({x, y, z});
    node.SetLocalEuler({rotateX, rotateY, rotateZ});
    node.SetLocalScale(Vec3(1));
}

// Moves the model itself, not modelParent. x and z become 0, so an offset given to SetModelEx is
// replaced as a whole.
void MagicKeyDrag::SetMagicKeyModelY(float y) {
    if (mRoleModel) mRoleModel->GetNode().SetLocalPosition({0, y, 0});
}

// The return to standing is queued on the clip player here, while ShowSkillActionAnimation leaves
// it to FrameStep through bFinishReturn.
void MagicKeyDrag::PlayAni(const std::string& name) {
    auto* clips = Animator();
    if (!clips) return;
    if (clips->Has(name)) clips->Play(name);
    clips->Queue(mStandActionName);
}

void MagicKeyDrag::ShowSkillActionAnimation(const std::string& actionName) {
    auto* clips = Animator();
    if (!clips || actionName.empty() || !clips->Has(actionName)) return;
    clips->Play(actionName);
    // The standing clip itself needs no return, so the flag is set just for other clips.
    if (!mStandActionName.empty() && mStandActionName != actionName) bFinishReturn = true;
}

void MagicKeyDrag::ShowActionAnimation(const std::string& actionName) {
    auto* clips = Animator();
    if (!clips) return;
    if (actionName.empty()) {
        clips->Stop();
        clips->Play("stand");
    } else if (clips->Has(actionName)) {
        clips->Play(actionName);
    }
}

void MagicKeyDrag::SetWeapon(int fashionWeapon, int shenbing, int weapon, int job) {
    ShowWeapon(ActorLoader::GetWeaponModelID(fashionWeapon, shenbing, weapon, job), job == PreviewWeapons::jobWithPair);
}

// The new weapon is loaded before the old one is removed, so a failed load leaves the model armed
// as it was.
void MagicKeyDrag::ShowWeapon(int id, bool bDoubleWeapon) {
    if (!mRoleModel) return;
    const auto weapons = PreviewWeapons::Load(*mRoleModel, id, bDoubleWeapon, true);
    if (!weapons) return;
    PreviewRig::Remove(mRightWeapon);
    mRightWeapon = weapons->right;
    if (!bDoubleWeapon) return;
    PreviewRig::Remove(mLeftWeapon);
    mLeftWeapon = weapons->left;
}

void MagicKeyDrag::SetWing(int id) { SetWingModel(ConfigDataMgr::Instance().BagItem().GetWingModelID(id)); }

// An id of 0, a model without the E_back node and a failed load all end before Remove, so the
// present wing stays on in each of these cases.
void MagicKeyDrag::SetWingModel(int id) {
    Node* back = id ? Socket("E_back") : nullptr;
    SceneObject* wing = back ? ActorLoader::LoadModelObject(id, true, false) : nullptr;
    if (!wing) return;
    PreviewRig::Remove(mWing);
    mWing = wing;
    Attach(*wing, back);
    wing->SetActive(true);
}

void MagicKeyDrag::SetFootPrint(int id) {
    SetFootPrintModel(ConfigDataMgr::Instance().BagItem().GetFootPrintModelID(id));
}

// Follows the same order as SetWingModel: the old footprint goes once the new one exists. The
// angles are set after Attach has put it below E_Root at 0.7 of full scale.
void MagicKeyDrag::SetFootPrintModel(int id) {
    Node* root = id ? Socket("E_Root") : nullptr;
    SceneObject* print = root ? ActorLoader::LoadModelObject(id, true, false) : nullptr;
    if (!print) return;
    PreviewRig::Remove(mFootPrint);
    mFootPrint = print;
    Attach(*print, root, Vec3(0.7f));
    print->GetNode().SetLocalEuler({90, 180, 0});
    print->SetActive(true);
}

void MagicKeyDrag::HideModelTran(const std::string& objName) {
    Node* part = mRoleModel && !objName.empty() ? mRoleModel->GetNode().FindChild(objName) : nullptr;
    if (part) part->Owner().SetActive(false);
}

// The caller must have checked mRoleModel, which is used here without a test. The path becomes the
// object's name, and by that name the two callers recognise an effect that is already there.
SceneObject* MagicKeyDrag::AddEffect(const std::string& path) const {
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return nullptr;
    SceneObject& effect = engine::Instantiate(original->Root());
    Attach(effect, &mRoleModel->GetNode());
    effect.SetName(path);
    return &effect;
}

// The same name keeps the running effect instead of starting it anew. An empty name, or no model,
// just removes the old one.
void MagicKeyDrag::FootprintTrailingAddPfx(const std::string& strPfxName) {
    const bool isWanted = mRoleModel && !strPfxName.empty();
    if (isWanted && mTrailObjPfx && mTrailObjPfx->Name() == strPfxName) return;
    PreviewRig::Remove(mTrailObjPfx);
    if (!isWanted) return;
    mTrailObjPfx = AddEffect(strPfxName);
    if (!mTrailObjPfx) return;
    mTrailObjPfx->GetNode().SetLocalPosition({0, 0.8f, -0.9f});
    mTrailObjPfx->GetNode().SetLocalEuler({70, 135, 90});
}

SceneObject* MagicKeyDrag::AddPfx(const std::string& strPfxName) {
    if (!mRoleModel || strPfxName.empty() || (mObjPfx && mObjPfx->Name() == strPfxName)) return nullptr;
    if (SceneObject* effect = AddEffect(strPfxName)) mObjPfx = effect;
    return mObjPfx.Get();
}

// The motion sits on modelParent in the rig, so it adds to the turn that a drag gives the model
// below it. A rig without a CurveAnimation is left alone.
void MagicKeyDrag::SetNCAni(bool bAni) {
    if (auto* motion = modelParent ? modelParent->Get<engine::CurveAnimation>() : nullptr) motion->SetEnabled(bAni);
}

// SkillEffect is handed over by reference and shared with AddSkillEffect, DropModel and
// OnDestroyed, which is how the last two can take off what was started here.
void MagicKeyDrag::ShowSkillEx(int id, int transferLv) {
    if (mRoleModel) PreviewSkill::Show(SkillEffect, *mRoleModel, id, transferLv);
}

void MagicKeyDrag::AddSkillEffect(int skillId, const ConfigRow& actioncfg, int transferLv) {
    if (mRoleModel) PreviewSkill::AddEffect(SkillEffect, *mRoleModel, skillId, actioncfg, transferLv);
}

void MagicKeyDrag::Describe(engine::TypeBuilder<MagicKeyDrag>& type) {
    type.Field<&MagicKeyDrag::modelParentPath>()
        .Property<&MagicKeyDrag::CameraObj>()
        .Property<&MagicKeyDrag::mCarmera>()
        .Property<&MagicKeyDrag::modelParent>()
        .Property<&MagicKeyDrag::mRoleModel>()
        .Method<&MagicKeyDrag::AddCache>()
        .Method<&MagicKeyDrag::RemoveCache>()
        .Method<&MagicKeyDrag::LoadParent>()
        .Method<&MagicKeyDrag::SetModel>()
        .Method<&MagicKeyDrag::SetModelDefault>()
        .Method<&MagicKeyDrag::SetModelEx>()
        .Method<&MagicKeyDrag::RemoveModel>()
        .Method<&MagicKeyDrag::SetCfgPosition>()
        .Method<&MagicKeyDrag::SetFixedCfgPosition>()
        .Method<&MagicKeyDrag::SetMagicKeyModelY>()
        .Method<&MagicKeyDrag::PlayAni>()
        .Method<&MagicKeyDrag::ShowSkillActionAnimation>()
        .Method<&MagicKeyDrag::ShowActionAnimation>()
        .Method<&MagicKeyDrag::SetWeapon>()
        .Method<&MagicKeyDrag::ShowWeapon>()
        .Method<&MagicKeyDrag::SetFootPrint>()
        .Method<&MagicKeyDrag::SetOutFootPrint>()
        .Method<&MagicKeyDrag::SetFootPrintModel>()
        .Method<&MagicKeyDrag::SetWing>()
        .Method<&MagicKeyDrag::SetWingModel>()
        .Method<&MagicKeyDrag::HideModelTran>()
        .Method<&MagicKeyDrag::FootprintTrailingAddPfx>()
        .Method<&MagicKeyDrag::AddPfx>()
        .Method<&MagicKeyDrag::SetNCAni>()
        .Method<&MagicKeyDrag::ShowSkill>()
        .Method<&MagicKeyDrag::ShowSkillEx>()
        .Method<&MagicKeyDrag::AddSkillEffect>();
}

}  // namespace Orvex
