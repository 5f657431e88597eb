#pragma once

#include <deque>
#include <mutex>
#include <span>

#include "engine/audio/Audio.h"

namespace engine {

/// A sound that is made while it plays, such as a movie's. An `AudioSource` plays it like any other; samples come from
/// any thread, somewhat ahead of what is heard:
///
///     auto sound = std::make_shared<LiveClip>("Movies/Opening", 48000, 2);
///     source.clip = sound;
///     source.Play();
///     while (sound->Ahead() < 0.5) sound->Add(nextSamples);  // over and over
///     sound->Finish();                                       // with the last
///
/// Without samples it is silent and waits; the source ends once what came before `Finish` was heard. `source.Place()`
/// is the clock for the pictures. It plays once, neither from the beginning again nor for two sources.
class LiveClip final : public AudioClip {
public:
    LiveClip(std::string name, int rate, int channels);

    /// Of the channels in turn.
    void Add(std::span<const int16_t> samples);
    void Finish();
    /// Seconds that no voice has taken yet. A voice takes up to a second ahead of what is heard.
    double Ahead() const;

    /// Without end until it is finished.
    float Seconds() const override;
    std::unique_ptr<SoundReader> Open() const override;

private:
    class Reader;
    struct Queue {
        mutable std::mutex lock;
        std::deque<int16_t> samples;
        int64_t added = 0;  // frames
        bool finished = false;
    };

    std::shared_ptr<Queue> m_queue;
};

}  // namespace engine
