/*
 * Connects finger drags on a panel's element with the models that panels share. Each component
 * registers with PreviewRig::HearFingers when created, turns the movement into degrees and passes
 * them to the static Rotate of the matching show class. Two of them also put the rig's camera
 * picture on their element shortly after being enabled.
 */
#include "client/ui/preview/ModelDrags.h"

#include "client/ui/preview/OtherPlayerModelShow.h"
#include "client/ui/preview/PlayerModelShowInfo.h"
#include "client/ui/preview/PreviewRig.h"
#include "client/ui/preview/RideModelShow.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;

namespace {

constexpr float roleStep = 8, rideStep = 4;  // degrees for each drag event
/// The panel may show the model only after it has switched its elements on.
constexpr float pictureDelay = 0.001f;

// Show must have a static CurModeShow with an mCarmera. CurModeShow is read when the delay is
// over, not when the call is planned, so a rig that the panel makes in the meantime is still
// found. Without a rig the element is left unchanged.
template <class Show>
void ShowPictureSoon(engine::Component& drag) {
    drag.CallLater("ShowPicture", pictureDelay, [&drag] {
        if (Show::CurModeShow) PreviewRig::ShowPicture(drag.Owner(), Show::CurModeShow->mCarmera.Get());
    });
}

}  // namespace

void PlayerModelDragInfo::OnCreated() {
    PreviewRig::HearFingers(
        *this, Owner(), [](engine::Vec2 delta) { PlayerModelShowInfo::Rotate(PreviewRig::TurnOf(delta, roleStep)); });
}

void PlayerModelDragInfo::OnEnabled() { ShowPictureSoon<PlayerModelShowInfo>(*this); }

void PlayerModelDragInfo::Describe(engine::TypeBuilder<PlayerModelDragInfo>& type) {
    type.Field<&PlayerModelDragInfo::IsOther>();
}

void PlayerModelDrag::OnCreated() {
    // IsOther is read at each drag, so it may change after creation.
    PreviewRig::HearFingers(*this, Owner(), [this](engine::Vec2 delta) {
        (IsOther ? OtherPlayerModelShow::Rotate : PlayerModelShowInfo::Rotate)(PreviewRig::TurnOf(delta, roleStep));
    });
}

void PlayerModelDrag::Describe(engine::TypeBuilder<PlayerModelDrag>& type) { type.Field<&PlayerModelDrag::IsOther>(); }

void RideModelDrag::OnCreated() {
    // The second function hears the tap. It goes through OnDropEvent to OnClick, which starts the
    // mount's action.
    PreviewRig::HearFingers(
        *this, Owner(), [](engine::Vec2 delta) { RideModelShow::Rotate(PreviewRig::TurnOf(delta, rideStep)); },
        [this] { OnDropEvent(&Owner()); });
}

void RideModelDrag::OnEnabled() { ShowPictureSoon<RideModelShow>(*this); }

// Uses the same step as the handler in OnCreated, so an event passed in here turns the mount by
// the same angle.
void RideModelDrag::OnDragEvent(SceneObject*, const engine::PointerEvent& data) {
    RideModelShow::Rotate(PreviewRig::TurnOf(data.delta, rideStep));
}

void RideModelDrag::OnClick(SceneObject*) { RideModelShow::ShowHorseActionAnimation(); }

void RideModelDrag::Describe(engine::TypeBuilder<RideModelDrag>& type) {
    type.Method<&RideModelDrag::OnDragEvent>().Method<&RideModelDrag::OnDropEvent>().Method<&RideModelDrag::OnClick>();
}

}  // namespace Orvex
