/*
 * Turns a template's curves, read at a given time, into the scale of a node and the opacity of its
 * graphic, and lists both curve components for the engine.
 */
#include "client/ui/hud/FlyCurves.h"

#include "engine/core/Describe.h"
#include "engine/ui/Graphic.h"

namespace Orvex {

MotionCurves RestingCurves() {
    using engine::Curve;
    // Place stays at 0 while scale and opacity stay at 1, since place is added to and the other
    // two replace what is there.
    return {.scale = Curve::Line(0, 1, 1, 1),
            .alpha = Curve::Line(0, 1, 1, 1),
            .x = Curve::Line(0, 0, 1, 0),
            .y = Curve::Line(0, 0, 1, 0)};
}

void FlyTextCurve::Show(float time, engine::Node& node, engine::Graphic& graphic) const {
    // An empty scale or opacity curve counts as 1, so a template without them still shows at full
    // size.
    node.SetLocalScale(engine::Vec3(GetAnimationScale(time)));
    graphic.color.a = GetAnimationAlpha(time);
}

void FlyTextCurve::Describe(engine::TypeBuilder<FlyTextCurve>& type) {
    type.Field<&FlyTextCurve::x>("PosXCurve")
        .Field<&FlyTextCurve::y>("PosYCurve")
        .Field<&FlyTextCurve::scale>("ScaleCurve")
        .Field<&FlyTextCurve::alpha>("AlphaCurve")
        .Method<&FlyTextCurve::GetAnimationTime>();
}

TipCurve::TipCurve() : MotionCurves(RestingCurves()) {}

void TipCurve::Describe(engine::TypeBuilder<TipCurve>& type) {
    type.Field<&TipCurve::PosUnit>()
        .Field<&TipCurve::x>("PosXCurve")
        .Field<&TipCurve::y>("PosYCurve")
        .Field<&TipCurve::scale>("ScaleCurve")
        .Field<&TipCurve::alpha>("AlphaCurve")
        .Method<&TipCurve::GetAnimationTime>();
}

}  // namespace Orvex
