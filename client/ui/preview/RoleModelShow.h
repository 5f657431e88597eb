#pragma once

#include "client/config/ConfigGetters.h"
#include "client/ui/preview/RolePoses.h"
#include "engine/audio/Audio.h"
#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

/// The role that the player picks or makes, on a platform of the scene: it enters with its own sound, then it waits. A
/// tap lets it pose, a drag turns it.
class RoleModelShow final : public engine::Component {
public:
    inline static const std::string Path = "UIRoot3D/RoleUI/cs_juese_pingtai001/modelParent";  // the platform

    /// In place of the one before. Without its model that of the job comes.
    void SetModel(const std::string& showSkills, int mainModelID, int weaponModelId, int wingModelID, bool doubleBlade,
                  int audioID, int enterAudioID, int job);
    /// Not before the last pose is over.
    void OnClick();
    /// Not while it enters.
    void OnDrag(engine::Vec2 delta);
    void Do3DModleStandbyAni();

    engine::Ref<engine::SceneObject> modelParent;
    engine::Ref<engine::SceneObject> mModelDragUI;  // the element that fingers meet

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<RoleModelShow>& type);

private:
    static constexpr const char* standy = "enter001_standby";

    void HangWeapon(int weaponModelId, bool doubleBlade, int mainModelID);
    void HangWing(int wingModelID);
    void Enter();
    void PlayEnterSound(int enterAudioID);

    engine::Ref<engine::SceneObject> mRoleModel;
    ConfigRow mModelCfg;
    engine::Ref<engine::AudioSource> mAudioSource;
    RolePoses m_poses{.actionNames = {"skill003", "skill002", "skill001"}, .stand = standy};
    double m_enterFinishTime = 0;  // game time
};

}  // namespace Orvex
