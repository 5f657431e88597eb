/*
 * Shows another player's role in one shared rig, built from what OtherPlayerData holds at that
 * moment. ShowOtherPlayerModel makes the rig at first use, keeps it across scenes and then has
 * ShowModel build body, weapon and wing from scratch. HideModel merely switches the rig off, and
 * Rotate works while it is on.
 */
#include "client/ui/preview/OtherPlayerModelShow.h"

#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/core/LogMgr.h"
#include "client/features/player/OtherPlayerData.h"
#include "client/ui/preview/PreviewRig.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::Node;
using engine::SceneObject;

void OtherPlayerModelShow::ShowOtherPlayerModel() {
    if (!CurModeShow) {
        SceneObject* rig = PreviewRig::MakeBelowWorld(PrefabPath);
        if (!rig) return;
        CurModeShow = rig->Get<OtherPlayerModelShow>();
        // A rig without the component could not be found again through CurModeShow, so it is
        // destroyed at once; otherwise each call would leave one more behind.
        if (!CurModeShow) return engine::DestroyNow(*rig);
        rig->SurviveSceneLoads();
        // Read before any drag can have turned the node.
        DefaultRotate = CurModeShow->ModelParent->Rotation();
    }
    // The turn is reset only when the rig was hidden. A call while it is visible renews the model
    // but keeps the angle the player has dragged it to.
    if (!CurModeShow->Owner().IsActive()) {
        CurModeShow->Owner().SetActive(true);
        CurModeShow->ModelParent->SetRotation(DefaultRotate);
    }
    CurModeShow->ShowModel();
}

void OtherPlayerModelShow::HideModel() {
    if (CurModeShow) CurModeShow->Owner().SetActive(false);
}

void OtherPlayerModelShow::Rotate(engine::Vec3 degrees) {
    if (CurModeShow && CurModeShow->Owner().IsActive()) PreviewRig::Turn(CurModeShow->ModelParent.Get(), degrees);
}

void OtherPlayerModelShow::ShowModel() {
    const OtherPlayerData& role = OtherPlayerData::Instance();
    // The old model goes first, so when the dress id is 0 or the load fails the rig stands empty
    // and does not show the previous role.
    PreviewRig::Remove(mPlayerObject);
    const int clothes = role.GetDressModelID();
    if (clothes == 0) return;
    SceneObject* model = ActorLoader::LoadModelObject(clothes, false, false);
    if (!model) return LogMgr::WarningLog("加载衣服id:{0}失败", clothes);
    mPlayerObject = model;
    Node& body = model->GetNode();
    Attach(*model, ModelParent.Get());

    // An id of 0 means no weapon and is passed over without a warning.
    if (const int id = role.GetWeaponModelID()) {
        if (SceneObject* weapon = ActorLoader::LoadModelObject(id, false, false))
            PreviewWeapons::Take(*weapon, role.Prof() == PreviewWeapons::jobWithPair, body.DeepFindChild("DM_R_Hand"),
                                 body.DeepFindChild("DM_L_Hand"));
        else
            LogMgr::WarningLog("加载武器id:{0}失败", id);
    }
    if (const int id = role.GetWingModelID()) {
        // The search starts at the rig's node, so the body must be attached before it. A body
        // without E_back ends in the same warning as a failed load.
        Node* back = GetNode().DeepFindChild("E_back");
        SceneObject* wing = back ? ActorLoader::LoadModelObject(id, false, false) : nullptr;
        if (wing) {
            Attach(*wing, back);
            wing->SetActive(true);
        } else {
            LogMgr::WarningLog("加载翅膀id:{0}失败", id);
        }
    }
    if (auto* clips = PreviewRig::ClipsOf(model)) clips->Play("stand");
}

void OtherPlayerModelShow::Describe(engine::TypeBuilder<OtherPlayerModelShow>& type) {
    type.Field<&OtherPlayerModelShow::ModelParent>()
        .Property<&OtherPlayerModelShow::PrefabPath>()
        .Property<&OtherPlayerModelShow::CurModeShow>()
        .Method<&OtherPlayerModelShow::ShowOtherPlayerModel>()
        .Method<&OtherPlayerModelShow::HideModel>()
        .Method<&OtherPlayerModelShow::Rotate>()
        .Method<&OtherPlayerModelShow::ShowModel>();
}

}  // namespace Orvex
