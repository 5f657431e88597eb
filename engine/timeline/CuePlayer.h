#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"

namespace engine {

/// Something that happens in a scene that is played: from `start` on, in seconds since the scene's own.
class Cue {
public:
    virtual ~Cue() = default;

    virtual void Begin() = 0;
    /// In each frame from its begin to its end, with the seconds that it lasts by then.
    virtual void Step(float) {}
    /// Also when the scene is stopped in the middle of it.
    virtual void End() {}

    float start = 0, duration = 0;
};

/// Base of what plays a scene in game time: begins its cues in their order, and stops after the last. A cue may stop
/// the scene, play it anew or remove it.
class CuePlayer : public Component {
public:
    float duration = 0;  // seconds; 0: to the end of the last cue

    /// From the beginning, as it stands now. The first cues begin in the next step.
    void Play();
    void Stop();
    bool IsPlaying() const { return m_run != nullptr; }
    /// Seconds since its start.
    float RunningTime() const { return m_time; }

    void FrameStep() override;
    void OnDisabled() override { Stop(); }
    static void Describe(TypeBuilder<CuePlayer>& type);

protected:
    using Cues = std::vector<std::shared_ptr<Cue>>;
    /// All that it plays, in any order.
    virtual Cues MakeCues() = 0;

private:
    struct Run {
        Cues cues;  // by their start
        size_t next = 0;
        std::vector<Cue*> active;
    };
    float End(const Run& run) const;

    std::shared_ptr<Run> m_run;
    float m_time = 0;
};

}  // namespace engine
