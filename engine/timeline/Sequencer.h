#pragma once

#include "engine/core/Ref.h"
#include "engine/timeline/CuePlayer.h"

namespace engine {

/// Fires the events on its object and below it, each at its time.
class Sequencer final : public CuePlayer {
public:
    static void Describe(TypeBuilder<Sequencer>& type);

private:
    Cues MakeCues() override;
};

/// Base of what a sequence does. A disabled one is left out.
class SequencerEvent : public Component {
public:
    float fireTime = 0, duration = 0;  // seconds
    Ref<SceneObject> AffectedObject;   // none: it is about somebody whom it finds itself

    virtual void FireEvent() = 0;
    /// In each frame from then on to its end, with the seconds since it fired.
    virtual void ProcessEvent(float) {}
    virtual void EndEvent() {}

    /// That runs it.
    Sequencer* Sequence() const;

    static void Describe(TypeBuilder<SequencerEvent>& type);
};

/// The affected object is active for the event's duration alone.
class ActivationEvent final : public SequencerEvent {
public:
    void FireEvent() override;
    void EndEvent() override;
};

}  // namespace engine
