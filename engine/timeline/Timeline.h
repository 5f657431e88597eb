#pragma once

#include <string>

#include "engine/core/Ref.h"
#include "engine/core/Type.h"
#include "engine/timeline/CuePlayer.h"

namespace engine {

/// Plays the clips of the tracks on its object and below it.
class TimelinePlayer final : public CuePlayer {
public:
    static void Describe(TypeBuilder<TimelinePlayer>& type) { type.Base<CuePlayer>(); }

private:
    Cues MakeCues() override;
};

/// What a clip does while it is played. Each time that the timeline plays, each clip makes one with its own fields.
class ClipBehaviour : public Cue {
public:
    Ref<TimelinePlayer> player;
    Ref<SceneObject> bound;  // as the clip's track has it
};

/// A list of clips of one kind. A disabled track is left out.
class TimelineTrack : public Component {
public:
    Ref<SceneObject> bound;  // whom its clips are about, where their kind asks for that

    virtual std::vector<std::shared_ptr<ClipBehaviour>> MakeBehaviours() const = 0;
    static void Describe(TypeBuilder<TimelineTrack>& type);
};

/// "Orvex.StoryMoveToTrack" for the track of a StoryMoveToBehaviour.
std::string KindName(const std::type_info& behaviour, std::string_view ending);

/// A new kind of clip is a behaviour B that lists its fields:
///
///     struct LampBehaviour : ClipBehaviour {
///         float brightness = 1;
///         void Begin() override;
///         static void Fields(auto& type) { type.template Field<&LampBehaviour::brightness>(); }
///     };
///
/// RegisterTypes<ClipTrack<LampBehaviour>>() makes it known as "LampTrack".
template <class B>
struct TimelineClip : B {
    std::shared_ptr<B> MakeBehaviour() const { return std::make_shared<B>(*this); }

    static void Describe(TypeBuilder<TimelineClip>& type) {
        type.Name(KindName(typeid(B), "Clip"));
        type.template Field<&TimelineClip::start>().template Field<&TimelineClip::duration>();
        B::Fields(type);
    }
};

template <class B>
class ClipTrack final : public TimelineTrack {
public:
    std::vector<TimelineClip<B>> clips;

    std::vector<std::shared_ptr<ClipBehaviour>> MakeBehaviours() const override {
        std::vector<std::shared_ptr<ClipBehaviour>> made;
        for (const auto& clip : clips) made.push_back(clip.MakeBehaviour());
        return made;
    }
    static void Describe(TypeBuilder<ClipTrack>& type) {
        type.Name(KindName(typeid(B), "Track")).template Base<TimelineTrack>();
        type.template Field<&ClipTrack::clips>();
    }
};

/// The track's object is active during the clip alone: a camera, a prop.
struct ActivationBehaviour : ClipBehaviour {
    void Begin() override { SetActive(true); }
    void End() override { SetActive(false); }
    static void Fields(auto&) {}

private:
    void SetActive(bool active);
};

/// Makes timelines and sequences known to scene files and scripts.
void RegisterTimelineTypes();

}  // namespace engine
