/*
 * Makes one cue for each clip of the enabled tracks in the player's tree, and names and registers
 * the timeline types. A track makes fresh behaviours from its clips, and the player fills in
 * itself and the track's bound object before it hands them on.
 */
#include "engine/timeline/Timeline.h"

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/timeline/Sequencer.h"

namespace engine {

CuePlayer::Cues TimelinePlayer::MakeCues() {
    Cues cues;
    for (const TimelineTrack* track : Owner().GetInTree<TimelineTrack>(true)) {
        if (!track->Enabled()) continue;
        for (auto& behaviour : track->MakeBehaviours()) {
            behaviour->player = this;
            behaviour->bound = track->bound;
            cues.push_back(std::move(behaviour));
        }
    }
    return cues;
}

void TimelineTrack::Describe(TypeBuilder<TimelineTrack>& type) { type.Field<&TimelineTrack::bound>(); }

std::string KindName(const std::type_info& behaviour, std::string_view ending) {
    std::string name = detail::CppName(behaviour);
    constexpr std::string_view own = "Behaviour";
    // LampBehaviour with the ending "Clip" becomes LampClip; a name without this suffix just gets
    // the ending added.
    if (name.ends_with(own)) name.resize(name.size() - own.size());
    return name.append(ending);
}

void ActivationBehaviour::SetActive(bool active) {
    if (bound) bound->SetActive(active);
}

void RegisterTimelineTypes() {
    RegisterTypes<TimelinePlayer, ClipTrack<ActivationBehaviour>, Sequencer, ActivationEvent>();
}

}  // namespace engine
