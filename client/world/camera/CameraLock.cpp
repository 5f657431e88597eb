/*
 * Keeps an object at an offset from its target, and shows single models before a separate camera
 * rig. The rig is built from its template on the first ShowModel and shared through the static
 * CurModeShow. Later calls switch it on again and replace the model under modelParent, until
 * DestroyNpcCamera ends it.
 */
#include "client/world/camera/CameraLock.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"

namespace Orvex {

void CameraLock::LateStep() {
    // The offset is along the world's axes, so it doesn't turn with the target.
    if (m_TargetObj)
        GetNode().SetPosition(m_TargetObj->GetNode().Position() + engine::Vec3(m_fXOffset, m_fYOffset, m_fZOffset));
}

void NpcCameraShow::ShowModel(const std::string& path) {
    if (!CurModeShow) {
        auto original = CoreEntry::gResLoader()->LoadResource(PrefabPath);
        // Tested on the template, before anything is instantiated: a rig without the component
        // could not be found again through CurModeShow.
        if (!original || !original->Root().Get<NpcCameraShow>()) return;
        engine::SceneObject& rig = engine::Instantiate(original->Root());
        CurModeShow = rig.Get<NpcCameraShow>();
        rig.SurviveSceneLoads();
        rig.GetNode().SetLocalPosition({0, -1000, 0});
        rig.GetNode().SetLocalScale(engine::Vec3(1));
    }
    CommonTools::SetActiveEx(CurModeShow->Owner(), true);
    CurModeShow->Show(path);
}

void NpcCameraShow::Show(const std::string& path) {
    if (!modelParent) return;
    engine::Node& parent = modelParent->GetNode();
    // Cleared before the new model loads, so a path that fails leaves an empty stage rather than
    // the former model.
    UiUtil::ClearAllChild(parent);
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return;
    engine::Node& model = engine::Instantiate(original->Root(), &parent).GetNode();
    model.SetLocalPosition(engine::Vec3(0));
    model.SetLocalScale(engine::Vec3(1));
}

void NpcCameraShow::DestroyNpcCamera() {
    if (CurModeShow) engine::Destroy(CurModeShow->Owner());
    // Makes the next ShowModel build a new rig.
    CurModeShow = nullptr;
}

void CameraLock::Describe(engine::TypeBuilder<CameraLock>& type) {
    type.Field<&CameraLock::m_fXOffset>()
        .Field<&CameraLock::m_fYOffset>()
        .Field<&CameraLock::m_fZOffset>()
        .Property<&CameraLock::m_TargetObj>();
}

void NpcCameraShow::Describe(engine::TypeBuilder<NpcCameraShow>& type) {
    type.Field<&NpcCameraShow::modelParent>()
        .Property<&NpcCameraShow::CurModeShow>()
        .Method<&NpcCameraShow::ShowModel>()
        .Method<&NpcCameraShow::DestroyNpcCamera>()
        .Method<&NpcCameraShow::Show>();
}

}  // namespace Orvex
