/*
 * Drives the alpha of the renderer's own material along a curve, starting over whenever the object
 * is enabled; without a material nothing is shown.
 */
#include "client/world/effects/AlphaCurve.h"

#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/render/Renderer.h"

namespace Orvex {

void AlphaCurve::OnCreated() {
    auto* renderer = Owner().Get<engine::Renderer>();
    m_material = renderer ? renderer->OwnMaterial() : nullptr;
    if (!m_material) return;
    // Preferred over "_TintColor", the default, if the material has both.
    if (m_material->HasProperty("_Color")) colorName = "_Color";
    m_color = colorName;
    cl = m_material->GetColor(m_color);
    initA = cl.a;
    if (ani.Keys().empty()) return;
    firstFrameTime = ani.Keys().front().time;
    // With the first key at 0 and a length of 1.5 this is 3 seconds.
    lastFrameTime = 2 * ani.Length() - firstFrameTime;
}

void AlphaCurve::OnEnabled() {
    time = 0;
    stop = false;
    Show(initA);
}

void AlphaCurve::FrameStep() {
    if (stop) return;
    time += engine::World::Current().time.delta;
    if (time > lastFrameTime) {
        // A curve that doesn't repeat is shown once more at this time, then rests.
        stop = !ani.loops && !ani.pingPong;
        if (!stop) time = firstFrameTime;
    }
    Show(ani.At(time));
}

void AlphaCurve::Show(float alpha) {
    if (!m_material) return;
    cl.a = alpha;
    m_material->SetColor(m_color, cl);
}

void AlphaCurve::Describe(engine::TypeBuilder<AlphaCurve>& type) {
    type.Field<&AlphaCurve::ani>().Property<&AlphaCurve::stop>();
}

}  // namespace Orvex
