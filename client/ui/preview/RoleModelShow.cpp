/*
 * Shows a role with weapon and wings at a node of the scene, using the models meant for the login.
 * SetModel does the whole change in order: it clears the old model and its pending call, loads the
 * new one or the job's default, hangs the pieces on, and starts the entrance clip with its sound.
 * Enter sets the times that hold back drags and are handed to the poses, and schedules the change
 * to the standby clip. The weapon, the wings and the audio source all sit on the model, so they go
 * when it is removed.
 */
#include "client/ui/preview/RoleModelShow.h"

#include "client/actors/spawn/Arrival.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/ui/preview/PreviewRig.h"
#include "client/world/sound/SoundClipMgr.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::Node;
using engine::SceneObject;

namespace {

constexpr float turnStep = 4;  // degrees for each drag event

ConfigRow RowOf(int model) { return ConfigDataMgr::Instance().Role().GetModelConfig(model); }

// An empty row or an empty path gives null without asking the loader, so callers need only one
// check.
engine::AssetPtr<engine::Template> LoadForLogin(const ConfigRow& row) {
    const auto path = row ? row.Get<std::string>("skllogin") : "";
    return path.empty() ? nullptr : CoreEntry::gResLoader()->LoadResource(path);
}

/// A copy with its shadow; null without such a model.
SceneObject* MakePiece(int id) {
    auto original = LoadForLogin(RowOf(id));
    if (!original) return nullptr;
    SceneObject& piece = engine::Instantiate(original->Root());
    CommonTools::SetMainLayer(piece, id);
    return &piece;
}

void TellMissing(int modelID, const std::string& prefab, const char* point) {
    LogMgr::ErrorLog("modelID:{0} prefab:{1} has no point:{2}", modelID, prefab, point);
}

}  // namespace

// The node may not be in the scene yet; SetModel looks again if it wasn't found here.
void RoleModelShow::OnCreated() {
    modelParent = engine::World::Current().Find(Path);
    if (mModelDragUI) PreviewRig::HearFingers(*this, *mModelDragUI, [this](engine::Vec2 delta) { OnDrag(delta); });
}

void RoleModelShow::SetModel(const std::string&, int mainModelID, int weaponModelId, int wingModelID, bool doubleBlade,
                             int audioID, int enterAudioID, int job) {
    constexpr int player = 1;  // kind of the default model
    // The old model goes first, so every early return below leaves the place empty.
    PreviewRig::Remove(mRoleModel);
    // Without this, the standby call of the old model could fire during the new model's entrance
    // and cut it short.
    CancelCalls("Do3DModleStandbyAni");
    CoreEntry::gAudioMgr()->PlayUISound(audioID, nullptr);
    mModelCfg = RowOf(mainModelID);
    if (!mModelCfg) return LogMgr::Log("CreatureDisplayId : {0}", mainModelID);
    auto original = LoadForLogin(mModelCfg);
    if (!original) {
        // The default stands in only for a row whose model doesn't load; an id without a row has
        // already returned. mModelCfg changes along with it, so that later log lines name the
        // prefab that is really shown.
        mModelCfg = RowOf(CommonTools::GetDefaultModelId(player, job));
        original = LoadForLogin(mModelCfg);
    }
    if (!original) return;
    if (!modelParent) modelParent = engine::World::Current().Find(Path);
    if (!modelParent) return LogMgr::ErrorLog("The scene has no " + Path);
    SceneObject& model = engine::Instantiate(original->Root());
    mRoleModel = model;
    StopAgent(model);
    Attach(model, &modelParent->GetNode());
    CommonTools::SetMainLayer(model, mainModelID);
    // Weapon and wings look for their points in mRoleModel, so it has to be set by now.
    HangWeapon(weaponModelId, doubleBlade, mainModelID);
    HangWing(wingModelID);
    Enter();
    PlayEnterSound(enterAudioID);
}

void RoleModelShow::HangWeapon(int weaponModelId, bool doubleBlade, int mainModelID) {
    SceneObject* weapon = MakePiece(weaponModelId);
    if (!weapon) return;
    // Hangs a piece on the named point of the model with the scale that it has now. If the point
    // is missing, that is logged and the piece stays where it was, for the check at the end to
    // deal with.
    const auto put = [&](Node* piece, const char* hand) {
        Node* socket = mRoleModel->GetNode().DeepFindChild(hand);
        if (!socket) return TellMissing(mainModelID, mModelCfg.Get<std::string>("skllogin"), hand);
        Attach(piece->Owner(), socket, piece->LocalScale());
    };
    if (doubleBlade) {
        // The halves are handled one by one: if one of them or its hand is missing, the other is
        // still put in place. What is left of the weapon is then not below the model and is
        // destroyed.
        for (auto [half, hand] : {std::pair{"DM_R_wuqi01", "DM_R_Hand"}, {"DM_L_wuqi01", "DM_L_Hand"}}) {
            if (Node* piece = weapon->GetNode().FindChild(half))
                put(piece, hand);
            else
                TellMissing(weaponModelId, weapon->Name(), half);
        }
    } else {
        // Here the weapon itself moves below the model, and so passes the check that follows. With
        // no right hand it stays outside and is destroyed.
        put(&weapon->GetNode(), "DM_R_Hand");
    }
    // The rest of a pair, or what found no hand.
    if (!weapon->GetNode().IsBelow(mRoleModel->GetNode())) engine::DestroyNow(*weapon);
}

void RoleModelShow::HangWing(int wingModelID) {
    // The point is looked up before the wings are made, so a model without E_back leaves no loose
    // copy behind.
    Node* back = mRoleModel->GetNode().DeepFindChild("E_back");
    SceneObject* wing = back ? MakePiece(wingModelID) : nullptr;
    if (!wing) return;
    Attach(*wing, back);
    wing->SetActive(true);
}

// A model without the entrance clip gets neither a delayed call nor a new waiting time.
void RoleModelShow::Enter() {
    const char* enter = "enter001";
    auto* clips = PreviewRig::ClipsOf(mRoleModel.Get());
    if (!clips || !clips->Has(enter)) return;
    clips->Play(enter);
    const float length = clips->State(enter)->Length();
    CallLater("Do3DModleStandbyAni", length, [this] { Do3DModleStandbyAni(); });
    // Both times are the moment when the clip ends: started at 10 with a length of 2.5, they are
    // 12.5, the same moment for which the standby call is set.
    m_poses.m_lastActionOverTime = m_enterFinishTime = engine::Now() + length;
}

void RoleModelShow::PlayEnterSound(int enterAudioID) {
    mAudioSource = mRoleModel->Get<engine::AudioSource>();
    if (!mAudioSource) {
        mAudioSource = mRoleModel->Add<engine::AudioSource>();
        // A source added here must not start by itself, as its clip is only set further down. One
        // that the model brings along keeps its own setting.
        mAudioSource->playOnStart = false;
    }
    // With sound switched off the method ends here, but the model has its audio source already.
    if (!CoreEntry::cfg_bEaxToggle) return;
    const auto path = SoundMgr::GetAudioPath(enterAudioID);
    if (!path) return LogMgr::ErrorLog("无效音效ID:" + std::to_string(enterAudioID));
    auto clip = SoundClipMgr::Instance().GetAudioClip(*path);
    if (!clip) return LogMgr::ErrorLog("音效配置错误 路径:" + *path + "  id" + std::to_string(enterAudioID));
    mAudioSource->clip = clip;
    mAudioSource->spatial = 0;
    mAudioSource->nearDistance = 1;
    mAudioSource->farDistance = 5000;
    mAudioSource->Play();
}

// Runs when the entrance is over, and looks the clip player up again instead of keeping it from
// Enter; without a model it does nothing.
void RoleModelShow::Do3DModleStandbyAni() {
    if (auto* clips = PreviewRig::ClipsOf(mRoleModel.Get())) clips->Play(standy);
}

void RoleModelShow::OnClick() { m_poses.Next(PreviewRig::ClipsOf(mRoleModel.Get())); }

// Drags during the entrance are dropped and not added up. After it, each event turns the model by
// 4 degrees, so two events to the left make +8.
void RoleModelShow::OnDrag(engine::Vec2 delta) {
    if (mRoleModel && engine::Now() >= m_enterFinishTime)
        PreviewRig::Turn(&mRoleModel->GetNode(), PreviewRig::TurnOf(delta, turnStep));
}

void RoleModelShow::Describe(engine::TypeBuilder<RoleModelShow>& type) {
    type.Field<&RoleModelShow::mModelDragUI>()
        .Property<&RoleModelShow::Path>()
        .Property<&RoleModelShow::modelParent>()
        .Method<&RoleModelShow::SetModel>()
        .Method<&RoleModelShow::OnClick>()
        .Method<&RoleModelShow::OnDrag>()
        .Method<&RoleModelShow::Do3DModleStandbyAni>();
}

}  // namespace Orvex
