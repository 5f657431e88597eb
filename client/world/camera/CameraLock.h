#pragma once

#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

/// Stays at one offset from another object.
class CameraLock final : public engine::Component {
public:
    engine::LifeRef<engine::SceneObject> m_TargetObj;
    float m_fXOffset = 0, m_fYOffset = 2, m_fZOffset = 1;

    /// Late, or a shadow would trail behind who runs.
    void LateStep() override;
    static void Describe(engine::TypeBuilder<CameraLock>& type);
};

/// A camera far below the world that shows one model, for talks with NPCs.
class NpcCameraShow final : public engine::Component {
public:
    static constexpr const char* PrefabPath = "UI/Prefabs/NPC/NpcTkCamera";
    inline static engine::Ref<NpcCameraShow> CurModeShow;

    engine::Ref<engine::SceneObject> modelParent;

    /// In place of the one before. Nothing without the camera's template.
    static void ShowModel(const std::string& path);
    static void DestroyNpcCamera();
    /// No model when there is none at the path.
    void Show(const std::string& path);

    static void Describe(engine::TypeBuilder<NpcCameraShow>& type);
};

}  // namespace Orvex
