#pragma once

#include <string>

#include "engine/core/SceneObject.h"

namespace engine {
class AudioSource;
class MeshRenderer;
class SkinnedRenderer;
}  // namespace engine

namespace Orvex {

/// A thing that skills break: a whole model over loose pieces, which fly off and vanish after a while.
class CBrokenObject final : public engine::Component {
public:
    /// Once. The pieces fly away from who cast the skill, the farther the more weight that has.
    void DoBroked(const engine::SceneObject& castObject, int skillWeight);

    void OnStart() override;
    static void Describe(engine::TypeBuilder<CBrokenObject>& type);

private:
    void Throw(const engine::SceneObject& castObject, int skillWeight);
    void LeaveBonus();
    void PlaySound(const std::string& strClip);
    /// The pieces stay where they lie.
    void AutoCancelGravity();
    void AutoDisplay();

    engine::Ref<engine::MeshRenderer> m_staticMesh;   // while it is whole
    engine::Ref<engine::SkinnedRenderer> m_skinMesh;  // and of its pieces
    float m_Mass = 1;
    float m_displayTime = 5;  // seconds until it is gone
    engine::Ref<engine::AudioSource> m_audioSource;
    bool m_isHadBroked = false;
};

}  // namespace Orvex
