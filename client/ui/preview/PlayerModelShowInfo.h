#pragma once

#include "client/config/ConfigRow.h"
#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"
#include "engine/pool/LifeRef.h"
#include "engine/render/Camera.h"

namespace Orvex {

class EventParameter;
enum GameEvent : int;

/// The logged-in role as panels show it: in its clothes, or in others that it tries on. On the rig's template; there is
/// one rig for all panels, which goes with the scene. The static functions do nothing while it isn't shown.
class PlayerModelShowInfo final : public engine::Component {
public:
    inline static const std::string PrefabPath = "UI/Prefabs/RoleInfo/PlayerModelShowInfo";

    /// Parts of the looks, as numbers and as the last figure of a fashion's id.
    enum Part : int { Weapon = 1, Clothes = 2, Wing = 3 };

    inline static engine::Ref<PlayerModelShowInfo> CurModeShow;
    inline static engine::WorldValue<engine::Quat> DefaultRotate = engine::noRotation;  // of ModelParent
    inline static engine::LifeRef<engine::SceneObject> SkillEffect;
    inline static engine::Ref<engine::SceneObject> _objZhenFa;  // the circle at its feet

    static void ShowPlayerModel();
    static void HideModel();
    /// Puts on what the role wears now.
    static void Refresh();
    static void SetCameraPosition(float x, float y, float z);
    static void SetCameraRotation(float x, float y, float z);
    /// Hidden wings stay so, whatever the role puts on.
    static void SetWingVisible(bool visible);
    /// Once; then it stands.
    static void PlayAnimation(const std::string& name);
    static void HangZhenFa(int id);
    static void ShowSkill(int id) { ShowSkillEx(id, 0); }
    static void ShowSkillEx(int id, int transferLv);
    /// `actioncfg` is a row of t_skillaction.
    static void AddSkillEffect(int skillId, const ConfigRow& actioncfg, int transferLv);
    static void Rotate(engine::Vec3 degrees);

    /// The last figure of the fashion's id says which part it is.
    static void TryFashion(int id);
    static void TryGod(int part, int modelid);
    /// The role's own again.
    static void CancelTryFashion(int part);

    void ShowModel();
    void ChangeClothes(int id);
    void ChangeWeapon(int id);
    void ChangeWing(int id);
    void OnBagChange(GameEvent ge, EventParameter* parameter);

    engine::Ref<engine::Camera> mCarmera;
    engine::Ref<engine::Node> CameraT;      // carries the camera, for panels to move it
    engine::Ref<engine::Node> ModelParent;  // a drag turns it

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<PlayerModelShowInfo>& type);

private:
    /// Null while the rig isn't shown.
    static PlayerModelShowInfo* Shown();
    void Change(int part, int modelid);

    engine::Ref<engine::SceneObject> mPlayerObject;
    int mCurClothesID = 0, mCurWeaponID = 0, mCurWing = 0;  // models; 0: none
    engine::Ref<engine::Node> mRightHand, mLeftHand, mBackHolder;
    engine::Ref<engine::SceneObject> mRightWeapon, mLeftWeapon, mWing;
    bool mHideWing = false;
};

}  // namespace Orvex
