/*
 * Turns the enabled events found in the tree of the sequencer's object into cues for CuePlayer.
 * Each cue copies its event's times when it is made, then passes Begin, Step and End on to the
 * event, whose reference it tests before each use. ActivationEvent switches its affected object on
 * and off this way.
 */
#include "engine/timeline/Sequencer.h"

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"

namespace engine {

namespace {

struct EventCue final : Cue {
    explicit EventCue(SequencerEvent& from) : event(from) {
        start = from.fireTime;
        duration = from.duration;
    }
    void Begin() override {
        if (event) event->FireEvent();
    }
    void Step(float seconds) override {
        if (event) event->ProcessEvent(seconds);
        // Tested again, since ProcessEvent may have done away with its own event. A changed
        // duration moves the cue's end while it is already running.
        if (event) duration = event->duration;  // some find out how long they take
    }
    void End() override {
        if (event) event->EndEvent();
    }

    Ref<SequencerEvent> event;
};

void Activate(SceneObject* object, bool active) {
    if (object) object->SetActive(active);
}

}  // namespace

CuePlayer::Cues Sequencer::MakeCues() {
    Cues cues;
    for (SequencerEvent* event : Owner().GetInTree<SequencerEvent>(true))
        if (event->Enabled()) cues.push_back(std::make_shared<EventCue>(*event));
    return cues;
}

void Sequencer::Describe(TypeBuilder<Sequencer>& type) { type.Base<CuePlayer>(); }

Sequencer* SequencerEvent::Sequence() const { return Owner().GetInParents<Sequencer>(); }

void SequencerEvent::Describe(TypeBuilder<SequencerEvent>& type) {
    type.Field<&SequencerEvent::fireTime>().Field<&SequencerEvent::duration>().Field<&SequencerEvent::AffectedObject>();
}

void ActivationEvent::FireEvent() { Activate(AffectedObject.Get(), true); }
void ActivationEvent::EndEvent() { Activate(AffectedObject.Get(), false); }

}  // namespace engine
