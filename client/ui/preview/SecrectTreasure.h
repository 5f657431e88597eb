#pragma once

#include <array>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/core/WorldValue.h"
#include "engine/ui/Pointer.h"

namespace Orvex {

/// Up to four models side by side, each in its slot, from 0 on. All panels share the rig: it goes with the first of
/// them that is destroyed, and is made anew for the next.
class SecrectTreasure final : public engine::Component {
public:
    using Models = std::vector<engine::Ref<engine::SceneObject>>;

    static constexpr size_t slots = 4;
    inline static engine::Ref<engine::SceneObject> CameraObj;
    inline static engine::WorldValue<Models> modelParentList, RoleModelList;  // of each slot
    /// Nothing while there is a rig.
    static void LoadParent(const std::string& modelpath);

    std::string modelParentPath;  // the rig's template

    void SetModel(int CreatureDisplayId, int index);
    void RemoveModel(int index);

    // For the model that was set last.

    void SetMagicKeyModelY(float y);
    /// Then it stands again.
    void ShowSkillActionAnimation(const std::string& actionName);
    void SetWeapon(int fashionWeapon, int shenbing, int weapon, int job);
    void ShowWeapon(int id, bool bDoubleWeapon);
    void SetWing(int id);
    /// For the panel's script to bind.
    void OnDragEvent(engine::SceneObject* go, const engine::PointerEvent& data);

    void FrameStep() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<SecrectTreasure>& type);

private:
    inline static engine::WorldValue<std::array<int, slots>> preCreatureDisplayId{};  // what each slot shows

    engine::Ref<engine::SceneObject> modelParent, mRoleModel;
    std::string mStandActionName;
    bool bFinishReturn = false;  // it stands again once its clip has ended
};

}  // namespace Orvex
