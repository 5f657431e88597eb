/*
 * Shows the player's own role in one shared rig and lets panels try on clothes, weapons and wings.
 * ShowPlayerModel makes or wakes the rig, and ShowModel brings the model in line with PlayerData.
 * The Change methods compare the wanted id with the current one and swap just that part, so the
 * body object is kept between shows. TryFashion and TryGod put on other ids, and CancelTryFashion
 * or Refresh goes back to PlayerData. While the rig is enabled, bag events update the parts as
 * well.
 */
#include "client/ui/preview/PlayerModelShowInfo.h"

#include "client/actors/HungEffect.h"
#include "client/actors/MainPlayer.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/actors/states/TranformMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/BagType.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ItemDataConfig.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/ui/preview/PreviewRig.h"
#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"

namespace Orvex {

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

// Null while the rig is hidden as well as before it is made. Callers that use it therefore do
// nothing until ShowPlayerModel has switched the rig on.
PlayerModelShowInfo* PlayerModelShowInfo::Shown() {
    PlayerModelShowInfo* show = CurModeShow.Get();
    return show && show->Owner().IsActive() ? show : nullptr;
}

void PlayerModelShowInfo::ShowPlayerModel() {
    if (!CurModeShow) {
        SceneObject* rig = PreviewRig::MakeBelowWorld(PrefabPath);
        if (!rig) return;
        CurModeShow = rig->Get<PlayerModelShowInfo>();
        if (!CurModeShow) return engine::DestroyNow(*rig);
        // The rotation is taken once, before any drag, and is restored below when a hidden rig is
        // shown again. A rig that is already visible keeps its turn.
        DefaultRotate = CurModeShow->ModelParent->Rotation();
        CurModeShow->mCarmera = rig->GetFirstInTree<engine::Camera>(true);
    }
    if (!CurModeShow->Owner().IsActive()) {
        CurModeShow->Owner().SetActive(true);
        CurModeShow->ModelParent->SetRotation(DefaultRotate);
    }
    CurModeShow->ShowModel();
}

void PlayerModelShowInfo::HideModel() {
    if (!CurModeShow) return;
    CurModeShow->Owner().SetActive(false);
    // The effect is taken off here because the model itself stays in the hidden rig and would
    // otherwise keep it for the next show.
    TakeEffectOff(SkillEffect);
}

void PlayerModelShowInfo::ShowModel() {
    PlayerData& role = PlayerData::Instance();
    if (!mPlayerObject) {
        // The id is stored with the new model, so ChangeClothes below finds it equal and does
        // nothing. On later calls the body exists, and ChangeClothes does the work if the dress
        // has changed.
        mCurClothesID = role.GetDressModelID();
        SceneObject* model = ActorLoader::LoadModelObject(mCurClothesID, true, false);
        if (!model) return LogMgr::WarningLog("加载衣服id:{0}失败", mCurClothesID);
        mPlayerObject = model;
        // A new body carries nothing yet. With both ids at 0, the calls below see a difference for
        // any other id and load the parts.
        mCurWeaponID = mCurWing = 0;
        Attach(*model, ModelParent.Get());
        mRightHand = model->GetNode().DeepFindChild("DM_R_Hand");
        mLeftHand = model->GetNode().DeepFindChild("DM_L_Hand");
    }
    // Must come before ChangeWing, which returns early while the wing is hidden.
    mHideWing = false;
    ChangeClothes(role.GetDressModelID());
    ChangeWeapon(role.GetWeaponModelID());
    ChangeWing(role.GetWingModelID());
    if (auto* clips = PreviewRig::ClipsOf(mPlayerObject.Get())) clips->Play("stand");
    SetCameraPosition(0, 0, 0);
    SetCameraRotation(0, 0, 0);
}

// Dresses the existing body instead of replacing it, so the hand nodes, weapon and wing hanging on
// it stay valid. The new clothes are loaded as a template and never put into the scene.
void PlayerModelShowInfo::ChangeClothes(int id) {
    if (id == mCurClothesID || !mPlayerObject) return;
    const CPlayerObject* player = MainPlayer();
    // mCurClothesID is left as it was during a morph, so a later call with the same id still makes
    // the change.
    if (player && CoreEntry::gMorphMgr()->IsInMorph(player->serverID)) return;
    auto original = ActorLoader::LoadModelTemplate(id, true, false);
    if (!original) return LogMgr::WarningLog("加载衣服id:{0}失败", id);
    Node &model = mPlayerObject->GetNode(), &clothes = original->Root().GetNode();
    auto *body = CActorObject::GetSkinnedMeshRenderer(model), *dress = CActorObject::GetSkinnedMeshRenderer(clothes);
    if (!body || !dress) return;
    // A skinned mesh refers to its bones by index, so bones, mesh and materials have to change
    // together, all from the same dress.
    CActorObject::SetBones(body->Owner(), dress->Owner(), model, model.FindChild("DM_mount"));
    body->mesh = dress->mesh;
    body->SetMaterials(dress->Materials());
    CActorObject::MeterialSet(model, clothes);
    mCurClothesID = id;
}

// The old weapon is removed after the new one has loaded. If the load fails, both the weapon and
// mCurWeaponID stay, so the same id can be tried again.
void PlayerModelShowInfo::ChangeWeapon(int id) {
    if (id == mCurWeaponID) return;
    SceneObject* model = ActorLoader::LoadModelObject(id, true, false);
    if (!model) return LogMgr::WarningLog("加载武器id:{0}失败", id);
    const bool isPair = PlayerData::Instance().Job() == PreviewWeapons::jobWithPair;
    PreviewRig::Remove(mRightWeapon);
    if (isPair) PreviewRig::Remove(mLeftWeapon);
    const auto weapons = PreviewWeapons::Take(*model, isPair, mRightHand.Get(), mLeftHand.Get());
    mRightWeapon = weapons.right;
    if (isPair) mLeftWeapon = weapons.left;
    mCurWeaponID = id;
}

// An id of 0 skips the load and leaves wing null, which takes the present wing off. For other ids
// a missing E_back or a failed load returns before anything is removed. From wing 7, ChangeWing(0)
// removes it and sets mCurWing to 0, so a later ChangeWing(7) loads it again.
void PlayerModelShowInfo::ChangeWing(int id) {
    if (id == mCurWing || mHideWing) return;
    if (!mBackHolder) mBackHolder = GetNode().DeepFindChild("E_back");
    SceneObject* wing = nullptr;
    if (id != 0) {
        wing = mBackHolder ? ActorLoader::LoadModelObject(id, true, false) : nullptr;
        if (!wing) return LogMgr::WarningLog("加载翅膀id:{0}失败", id);
        Attach(*wing, mBackHolder.Get());
        wing->SetActive(true);
    }
    PreviewRig::Remove(mWing);
    mWing = wing;
    mCurWing = id;
}

void PlayerModelShowInfo::Change(int part, int modelid) {
    if (part == Weapon) ChangeWeapon(modelid);
    if (part == Clothes) ChangeClothes(modelid);
    if (part == Wing) ChangeWing(modelid);
}

void PlayerModelShowInfo::Refresh() {
    for (int part : {Clothes, Weapon, Wing}) CancelTryFashion(part);
}

// The last digit of the id names the part: 1203 gives part 3. Change ignores a digit that is none
// of its three parts.
void PlayerModelShowInfo::TryFashion(int id) {
    PlayerModelShowInfo* show = Shown();
    if (!show) return;
    const int job = PlayerData::Instance().Job();
    show->Change(id % 10, ConfigDataMgr::Instance().BagItem().GetFashionModelID(id, job, 0));
}

// A modelid of 0 is ignored, so this can't be used to take a part off.
void PlayerModelShowInfo::TryGod(int part, int modelid) {
    PlayerModelShowInfo* show = Shown();
    if (show && modelid != 0) show->Change(part, modelid);
}

void PlayerModelShowInfo::CancelTryFashion(int part) {
    PlayerModelShowInfo* show = Shown();
    if (!show) return;
    PlayerData& role = PlayerData::Instance();
    if (part == Weapon) show->ChangeWeapon(role.GetWeaponModelID());
    if (part == Clothes) show->ChangeClothes(role.GetDressModelID());
    if (part == Wing) show->ChangeWing(role.GetWingModelID());
}

// The flag is cleared before ChangeWing when showing and set after it when hiding, since
// ChangeWing does nothing while it is set. Hiding wing 7 calls ChangeWing(0) and then sets the
// flag; a bag event that asks for 7 is now refused. Showing clears the flag and loads the wing
// that PlayerData has by then.
void PlayerModelShowInfo::SetWingVisible(bool visible) {
    PlayerModelShowInfo* show = Shown();
    if (!show) return;
    if (visible) show->mHideWing = false;
    show->ChangeWing(visible ? PlayerData::Instance().GetWingModelID() : 0);
    show->mHideWing = !visible;
}

void PlayerModelShowInfo::SetCameraPosition(float x, float y, float z) {
    if (PlayerModelShowInfo* show = Shown()) show->CameraT->SetLocalPosition({x, y, z});
}

void PlayerModelShowInfo::SetCameraRotation(float x, float y, float z) {
    if (PlayerModelShowInfo* show = Shown()) show->CameraT->SetLocalEuler({x, y, z});
}

void PlayerModelShowInfo::Rotate(Vec3 degrees) {
    if (PlayerModelShowInfo* show = Shown()) PreviewRig::Turn(show->ModelParent.Get(), degrees);
}

void PlayerModelShowInfo::PlayAnimation(const std::string& name) {
    PlayerModelShowInfo* show = Shown();
    auto* clips = show ? PreviewRig::ClipsOf(show->mPlayerObject.Get()) : nullptr;
    if (!clips) return;
    clips->Play(name);
    clips->Queue("stand");
}

// The old circle goes before the lookup, so an id without a row or asset leaves none. The path
// takes two steps: ui_show_sen of the t_zhenfa row is the id of a t_model row, whose skl is the
// asset.
void PlayerModelShowInfo::HangZhenFa(int id) {
    if (!CurModeShow || !CurModeShow->mPlayerObject) return;
    PreviewRig::Remove(_objZhenFa);
    LuaDataConfig& rows = LuaDataConfig::Instance();
    const ConfigRow row = rows.GetRowData("t_zhenfa", id);
    const ConfigRow model = row ? rows.GetRowData("t_model", row.Get<int>("ui_show_sen")) : ConfigRow();
    auto original = model ? CoreEntry::gResLoader()->LoadResource(model.Get<std::string>("skl")) : nullptr;
    if (!original) return;
    SceneObject& circle = engine::Instantiate(original->Root());
    circle.SetActive(true);
    // Its own scale is passed to Attach, so the circle keeps the size set in its template.
    Attach(circle, &CurModeShow->mPlayerObject->GetNode(), circle.GetNode().LocalScale());
    _objZhenFa = circle;
}

void PlayerModelShowInfo::ShowSkillEx(int id, int transferLv) {
    PlayerModelShowInfo* show = Shown();
    if (show && show->mPlayerObject) PreviewSkill::Show(SkillEffect, *show->mPlayerObject, id, transferLv);
}

// Asks for a model but not for a visible rig, unlike ShowSkillEx.
void PlayerModelShowInfo::AddSkillEffect(int skillId, const ConfigRow& actioncfg, int transferLv) {
    if (CurModeShow && CurModeShow->mPlayerObject)
        PreviewSkill::AddEffect(SkillEffect, *CurModeShow->mPlayerObject, skillId, actioncfg, transferLv);
}

namespace {

// One list for adding and removing, so the two loops below can't drift apart.
constexpr GameEvent bagEvents[] = {GE_BAG_INFO, GE_BAG_ITEM_ADD, GE_BAG_ITEM_DEL, GE_BAG_ITEM_UPDATE};

}  // namespace

void PlayerModelShowInfo::OnEnabled() {
    for (GameEvent ge : bagEvents)
        CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&PlayerModelShowInfo::OnBagChange>(this), true);
}

void PlayerModelShowInfo::OnDisabled() {
    for (GameEvent ge : bagEvents)
        CoreEntry::gEventMgr()->RemoveListener(ge, EventFunction::Of<&PlayerModelShowInfo::OnBagChange>(this));
}

// The event tells just which bag changed; the ids are read anew from PlayerData. A part that was
// being tried on therefore gives way to the real one when its bag changes.
void PlayerModelShowInfo::OnBagChange(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    PlayerData& role = PlayerData::Instance();
    if (parameter->intParameter == ITEM_BAG_TYPE_EQUIP) {
        ChangeClothes(role.GetDressModelID());
        ChangeWeapon(role.GetWeaponModelID());
    } else if (parameter->intParameter == ITEM_BAG_TYPE_ROLEITEM) {
        ChangeWing(role.GetWingModelID());
    }
}

void PlayerModelShowInfo::Describe(engine::TypeBuilder<PlayerModelShowInfo>& type) {
    type.Field<&PlayerModelShowInfo::CameraT>()
        .Field<&PlayerModelShowInfo::ModelParent>()
        .Property<&PlayerModelShowInfo::PrefabPath>()
        .Property<&PlayerModelShowInfo::CurModeShow>()
        .Property<&PlayerModelShowInfo::SkillEffect>()
        .Property<&PlayerModelShowInfo::mCarmera>()
        .Method<&PlayerModelShowInfo::ShowPlayerModel>()
        .Method<&PlayerModelShowInfo::HideModel>()
        .Method<&PlayerModelShowInfo::Refresh>()
        .Method<&PlayerModelShowInfo::SetCameraPosition>()
        .Method<&PlayerModelShowInfo::SetCameraRotation>()
        .Method<&PlayerModelShowInfo::SetWingVisible>()
        .Method<&PlayerModelShowInfo::PlayAnimation>()
        .Method<&PlayerModelShowInfo::HangZhenFa>()
        .Method<&PlayerModelShowInfo::ShowSkill>()
        .Method<&PlayerModelShowInfo::ShowSkillEx>()
        .Method<&PlayerModelShowInfo::AddSkillEffect>()
        .Method<&PlayerModelShowInfo::Rotate>()
        .Method<&PlayerModelShowInfo::TryFashion>()
        .Method<&PlayerModelShowInfo::TryGod>()
        .Method<&PlayerModelShowInfo::CancelTryFashion>()
        .Method<&PlayerModelShowInfo::ShowModel>()
        .Method<&PlayerModelShowInfo::ChangeClothes>()
        .Method<&PlayerModelShowInfo::ChangeWeapon>()
        .Method<&PlayerModelShowInfo::ChangeWing>();
}

}  // namespace Orvex
