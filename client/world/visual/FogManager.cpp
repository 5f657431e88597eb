/*
 * Keeps the fog in the shaders' globals up to date and lets gates in the scene change it. The
 * manager writes its own fields to the globals each frame; a gate never touches the shaders' fog
 * but blends those fields between its own fog and the one it saved. Gates find the manager by the
 * tag that it takes when created, so it must exist before they start.
 */
#include "client/world/visual/FogManager.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"

namespace Orvex {

using engine::Lerp;

namespace {

Fog Blend(const Fog& from, const Fog& to, float part) {
    return {Lerp(from.heightFogColor, to.heightFogColor, part),
            Lerp(from.top, to.top, part),
            Lerp(from.bottom, to.bottom, part),
            Lerp(from.distanceFogColor, to.distanceFogColor, part),
            Lerp(from.near, to.near, part),
            Lerp(from.far, to.far, part)};
}

void SwitchFog(bool on) { engine::ShaderGlobals::Current().SetKeyword("_FOG_ON", on); }

// Both components inherit the fields of Fog, so one template registers them for either type.
template <class T>
void DescribeFog(engine::TypeBuilder<T>& type) {
    type.template Field<&Fog::heightFogColor>()
        .template Field<&Fog::top>()
        .template Field<&Fog::bottom>()
        .template Field<&Fog::distanceFogColor>()
        .template Field<&Fog::near>()
        .template Field<&Fog::far>();
}

}  // namespace

void FogManager::OnCreated() {
    Owner().tag = "fogManager";
    SwitchFog(false);
}

void FogManager::FrameStep() {
    SwitchFog(bFog);
    if (!bFog) return;
    static const engine::PropertyId height("_HeightFogColor"), distance("_DistanceFogColor"), param("_FogParam");
    auto& globals = engine::ShaderGlobals::Current();
    globals.SetColor(height, heightFogColor);
    globals.SetColor(distance, distanceFogColor);
    globals.SetVector(param, {top, bottom, near, far});
}

// The keyword is global and would outlast the manager.
void FogManager::OnDestroyed() { SwitchFog(false); }

void FogTriggerObject::OnCreated() {
    if (auto* renderer = Owner().Get<engine::MeshRenderer>()) renderer->SetEnabled(false);
    CoreEntry::gEventMgr()->AddListener(GE_BEGIN_LOADSCENE, EventFunction::Of<&FogTriggerObject::OnMapLeft>(this),
                                        true);
}

void FogTriggerObject::OnDestroyed() {
    // The event manager may already be gone at this point.
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_BEGIN_LOADSCENE, EventFunction::Of<&FogTriggerObject::OnMapLeft>(this));
}

void FogTriggerObject::OnMapLeft(GameEvent, EventParameter*) {
    // In any other state the manager already has its own fog, and before the first entry "old"
    // holds nothing that was saved.
    if (m_fogManager && (m_isEnter || m_startChange)) {
        m_fogManager->bFog = old_bFog;
        // The cast limits the assignment to the Fog part of the manager.
        static_cast<Fog&>(*m_fogManager) = old;
    }
    m_isEnter = m_startChange = false;
}

void FogTriggerObject::OnStart() {
    auto* manager = engine::World::Current().FindWithTag("fogManager");
    if (manager)
        m_fogManager = manager->Get<FogManager>();
    else
        engine::Destroy(Owner());
}

void FogTriggerObject::OnTriggerEnter(engine::Collider& other) {
    if (other.Owner().layer != engine::LayerIndex("mainplayer")) return;
    // Leaving the volume has no effect; each entry flips the side. During a blend only this flag
    // changes, so two more entries cancel out.
    m_isEnter = !m_isEnter;
    if (!m_startChange) StartChange(m_isEnter);
}

void FogTriggerObject::StartChange(bool isEnter) {
    if (!m_fogManager) return;
    m_startChange = true;
    m_curEnter = isEnter;
    m_startTime = engine::Now();
    // The way back needs what was saved on the way in. Saving here again would store the gate's
    // fog as the scene's.
    if (!isEnter) return;
    old_bFog = m_fogManager->bFog;
    old = *m_fogManager;
}

void FogTriggerObject::FrameStep() {
    if (!m_startChange || !m_fogManager) return;
    float passed = static_cast<float>(engine::Now() - m_startTime);
    // With 2 seconds needed and 0.5 passed, the part is 0.25. A time of zero or less completes the
    // blend in one step and avoids the division.
    float part = m_needTime > 0 ? passed / m_needTime : 1;
    m_startChange = passed < m_needTime;
    // Towards the gate the fog is on at once; on the way back the saved switch counts from the
    // first frame.
    m_fogManager->bFog = m_curEnter || old_bFog;
    static_cast<Fog&>(*m_fogManager) = m_curEnter ? Blend(old, *this, part) : Blend(*this, old, part);
    // The player has crossed again meanwhile.
    if (!m_startChange && m_isEnter != m_curEnter) StartChange(m_isEnter);
}

void FogManager::Describe(engine::TypeBuilder<FogManager>& type) {
    DescribeFog(type);
    type.Field<&FogManager::bFog>();
}

void FogTriggerObject::Describe(engine::TypeBuilder<FogTriggerObject>& type) {
    DescribeFog(type);
    type.Field<&FogTriggerObject::m_needTime>();
}

}  // namespace Orvex
