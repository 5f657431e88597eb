#pragma once

#include <map>

#include "client/config/ConfigGetters.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"
#include "engine/pool/LifeRef.h"
#include "engine/render/Camera.h"
#include "engine/ui/Pointer.h"

namespace Orvex {

/// Shows any model on a panel's element, by its row in t_model: magic keys, mounts, wings, footprints, skills. The rig
/// is its own; a drag turns the model.
class MagicKeyDrag final : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    /// Models that were made in advance, hidden, by their ids. The first preview that wants one takes it.
    inline static engine::WorldValue<std::map<int, engine::Ref<engine::SceneObject>>> CacheModel;
    static void AddCache(int mid);
    static void RemoveCache(int mid);

    std::string modelParentPath;  // the rig's template
    engine::Ref<engine::SceneObject> CameraObj;
    engine::Ref<engine::Camera> mCarmera;
    engine::Ref<engine::SceneObject> modelParent;

    void LoadParent();
    void SetModel(int CreatureDisplayId, float scale, bool bDefault);
    void SetModelDefault(int CreatureDisplayId, float scale, bool bDefault, int type, int iParam);
    /// With `bDefault` the one of that type comes in place of a missing model, as CommonTools::GetDefaultModelId has
    /// it.
    void SetModelEx(int CreatureDisplayId, float scale, Vec3 offset, Vec3 dir, bool bDefault, int type, int iParam);
    void RemoveModel();

    // Where the model stands; SetCfgPosition as its row says.

    void SetCfgPosition();
    void SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ);
    void SetMagicKeyModelY(float y);

    /// Then it stands again.
    void PlayAni(const std::string& name);
    void ShowSkillActionAnimation(const std::string& actionName);
    /// Without a name it stands.
    void ShowActionAnimation(const std::string& actionName);

    // What hangs on its sockets.

    void SetWeapon(int fashionWeapon, int shenbing, int weapon, int job);
    void ShowWeapon(int id, bool bDoubleWeapon);
    void SetFootPrint(int id);
    void SetOutFootPrint(int id) { SetFootPrintModel(id); }
    void SetFootPrintModel(int id);
    void SetWing(int id);
    void SetWingModel(int id);
    void HideModelTran(const std::string& objName);

    /// One at a time; none without a name.
    void FootprintTrailingAddPfx(const std::string& strPfxName);
    /// Null when nothing was added, because it is there already.
    engine::SceneObject* AddPfx(const std::string& strPfxName);
    /// The rig's own motion of the model.
    void SetNCAni(bool bAni);
    void ShowSkill(int id) { ShowSkillEx(id, 0); }
    void ShowSkillEx(int id, int transferLv);
    void AddSkillEffect(int skillId, const ConfigRow& actioncfg, int transferLv);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<MagicKeyDrag>& type);

private:
    /// With `mModelCfg`, which may become that of the default model. Null when neither has one.
    engine::SceneObject* Load(int id, bool bDefault, int type, int iParam);
    void Appear();
    void DropModel();
    engine::ClipPlayer* Animator() const;
    engine::Node* Socket(const char* name) const;
    /// By its path, below the model, named after it; null without such an asset.
    engine::SceneObject* AddEffect(const std::string& path) const;

    engine::Ref<engine::SceneObject> mRoleModel;
    ConfigRow mModelCfg;
    int preCreatureDisplayId = 0;  // 0: none
    std::string mStandActionName;
    bool bFinishReturn = false;  // it stands again once its clip has ended
    engine::Ref<engine::SceneObject> mLeftWeapon, mRightWeapon, mWing, mFootPrint;
    engine::Ref<engine::SceneObject> mObjPfx, mTrailObjPfx;
    engine::LifeRef<engine::SceneObject> SkillEffect;
};

}  // namespace Orvex
