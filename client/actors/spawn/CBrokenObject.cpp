/*
 * Runs a breakable object from whole to gone. OnStart freezes its pieces and enters it with the
 * scene manager; DoBroked then works a single time, throwing the pieces, swapping the whole mesh
 * for the broken one, perhaps leaving a bonus and playing a sound. Two delayed calls finish the
 * job: one freezes the pieces again, the other signs the object off and destroys it.
 */
#include "client/actors/spawn/CBrokenObject.h"

#include <array>

#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/world/SceneMgr.h"
#include "client/world/sound/SoundClipMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"

namespace Orvex {

using engine::Vec3;

void CBrokenObject::OnStart() {
    m_isHadBroked = false;
    m_audioSource = Owner().Get<engine::AudioSource>();
    if (!m_audioSource) {
        m_audioSource = Owner().Add<engine::AudioSource>();
        // Set just for a source made here; one that the object brings along keeps its own setting.
        m_audioSource->playOnStart = false;
    }
    if (const int layer = engine::LayerIndex("broked"); layer >= 0) Owner().SetLayerOfTree(layer);
    for (auto* mesh : Owner().GetInTree<engine::MeshCollider>(true)) mesh->SetConvex(true);
    AutoCancelGravity();
    CoreEntry::gSceneMgr()->AddBroked(Owner());
}

void CBrokenObject::DoBroked(const engine::SceneObject& castObject, int skillWeight) {
    constexpr float untilFrozen = 10;
    // The flag is set before the bodies are looked for, so an object without any counts as broken
    // too, and later calls return at once.
    if (std::exchange(m_isHadBroked, true) || !Owner().GetFirstInTree<engine::Body>(true)) return;
    Throw(castObject, skillWeight);
    if (m_staticMesh) m_staticMesh->SetEnabled(false);
    if (m_skinMesh) {
        m_skinMesh->SetEnabled(true);
        m_skinMesh->Owner().SetActive(true);
    }
    LeaveBonus();
    PlaySound("Sound/common/broked/xiangzi01");
    // The freeze matters for objects shown longer than 10 seconds; with the default m_displayTime
    // of 5 the removal comes first.
    CallLater("AutoCancelGravity", untilFrozen, [this] { AutoCancelGravity(); });
    CallLater("AutoDisplay", m_displayTime, [this] { AutoDisplay(); });
}

void CBrokenObject::Throw(const engine::SceneObject& castObject, int skillWeight) {
    constexpr float halfAhead = 0.5f;  // cosine of 60 degrees
    const Vec3 ahead = castObject.GetNode().Forward();
    const Vec3 way = GetNode().Position() - castObject.GetNode().Position();
    const float distance = glm::length(way);
    // Compares without dividing: the dot product is distance times the cosine of the angle, so at
    // distance 4 it must reach 2. Distance 0 counts as ahead, which keeps the division in the next
    // line away from zero.
    const bool isAhead = distance == 0 || glm::dot(ahead, way) >= halfAhead * distance;
    // Within the cone the pieces follow the caster's gaze; outside it they fly straight away from
    // the caster.
    const Vec3 heading = isAhead ? ahead : way / distance;
    const float weight = static_cast<float>(skillWeight) / m_Mass;
    // The constants are what even a weightless skill gives. Skill weight 2 on mass 1 makes up 120
    // and along 140; on mass 4 it is 90 and 125.
    const float up = weight * 20 + 80, along = weight * 10 + 120;
    for (auto* piece : Owner().GetInTree<engine::Body>(true)) {
        // Undoes AutoCancelGravity before the force is added, since a kinematic body doesn't react
        // to forces.
        piece->SetKinematic(false);
        piece->SetGravity(true);
        piece->Wake();
        auto part = [] { return engine::RandomFloat(0.5f, 1); };
        // Drawn anew for each piece, so they scatter. No part is below 0.5, so the vector can't
        // have zero length when it is normalized.
        const Vec3 anywhere = glm::normalize(Vec3(part(), part(), part()));
        piece->AddForce(anywhere * up + heading * along + engine::upAxis * up);
    }
}

void CBrokenObject::LeaveBonus() {
    constexpr std::array bonuses{"Effect/scence/sf_buff_baoji", "Effect/scence/sf_buff_fafang",
                                 "Effect/scence/sf_buff_shanbi"};
    // The index drawn below stays in range if RandomInt leaves out its upper bound; by the same
    // rule this draw is 0 or 1, and a bonus comes about half the time.
    if (engine::RandomInt(0, 2) != 1) return;
    const auto chosen = static_cast<size_t>(engine::RandomInt(0, static_cast<int>(bonuses.size())));
    if (auto bonus = CoreEntry::gResLoader()->Load(bonuses[chosen]))
        engine::Instantiate(bonus->Root()).GetNode().SetPosition(GetNode().Position());
}

void CBrokenObject::PlaySound(const std::string& strClip) {
    if (!m_audioSource) return;
    // Whatever was playing stops even when sound effects are switched off.
    m_audioSource->Stop();
    if (CoreEntry::cfg_bEaxToggle) SoundClipMgr::Instance().PlaySoundEffect(m_audioSource.Get(), strClip);
}

void CBrokenObject::AutoCancelGravity() {
    CancelCalls("AutoCancelGravity");
    for (auto* piece : Owner().GetInTree<engine::Body>(true)) {
        piece->SetKinematic(true);
        piece->SetGravity(false);
        piece->Sleep();
    }
}

void CBrokenObject::AutoDisplay() {
    CancelCalls("AutoDisplay");
    // The counterpart of AddBroked in OnStart; it comes before the destruction so that the scene
    // manager lets go of the object first.
    CoreEntry::gSceneMgr()->RemoveBroked(Owner());
    engine::Destroy(Owner());
}

void CBrokenObject::Describe(engine::TypeBuilder<CBrokenObject>& type) {
    type.Field<&CBrokenObject::m_staticMesh>()
        .Field<&CBrokenObject::m_skinMesh>()
        .Field<&CBrokenObject::m_Mass>()
        .Field<&CBrokenObject::m_displayTime>()
        .Method<&CBrokenObject::DoBroked>();
}

}  // namespace Orvex
