/*
 * Adds the height of a looping curve to an element's place until it is stopped.
 */
#include "client/ui/hud/JumpMark.h"

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"

namespace Orvex {

void JumpMark::OnCreated() {
    initPosition = GetNode().LocalPosition();
    JumpCurve.loops = true;
}

void JumpMark::FrameStep() {
    timeCount += engine::World::Current().time.delta;
    // Measured from the first place, so offsets do not add up over the frames. With the default
    // curve and range it is 5 units up at 0.3 s.
    GetNode().SetLocalPosition(initPosition + engine::Vec3(0, JumpCurve.At(timeCount) * Range, 0));
}

void JumpMark::Stop(bool resetpos) {
    if (resetpos) {
        timeCount = 0;
        GetNode().SetLocalPosition(initPosition);
    }
    SetEnabled(false);
}

void JumpMark::Describe(engine::TypeBuilder<JumpMark>& type) {
    type.Field<&JumpMark::JumpCurve>().Field<&JumpMark::Range>().Method<&JumpMark::Stop>();
}

}  // namespace Orvex
