#pragma once

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/audio/Audio.h"

/// The device's voices, of which it has a limited number.
namespace engine {

class Voice {
public:
    explicit Voice(ALuint id) : id(id) {}
    virtual ~Voice() = default;
    Voice(const Voice&) = delete;

    virtual void Start() = 0;
    virtual void SetPaused(bool paused) = 0;
    virtual void SetLoop(bool loop) = 0;
    /// For good.
    virtual void Stop() = 0;
    virtual bool HasEnded() const = 0;
    /// Seconds of the clip that have been heard.
    virtual double Place() const = 0;

    const ALuint id;
};

/// Plays what is held whole.
class WholeVoice final : public Voice {
public:
    WholeVoice(ALuint id, ALuint buffer, double place);
    ~WholeVoice() override { alDeleteSources(1, &id); }

    void Start() override { alSourcePlay(id); }
    void SetPaused(bool paused) override;
    void SetLoop(bool loop) override { alSourcei(id, AL_LOOPING, loop); }
    void Stop() override { alSourceStop(id); }
    bool HasEnded() const override { return State() == AL_STOPPED; }
    double Place() const override;

private:
    ALint State() const;
};

class VoiceFeeder;

/// Plays pieces that are queued ahead of what is heard. An empty queue isn't the end: it goes on with the next piece.
class QueuedVoice final : public Voice, public std::enable_shared_from_this<QueuedVoice> {
public:
    QueuedVoice(ALuint id, AssetPtr<AudioClip> clip, double place, VoiceFeeder& feeder);
    ~QueuedVoice() override;

    void Start() override;
    void SetPaused(bool paused) override;
    void SetLoop(bool loop) override { m_loop = loop; }
    void Stop() override;
    bool HasEnded() const override;
    double Place() const override;

    /// Queues what there is room for. Only one thread does.
    void Fill();

private:
    static constexpr int pieces = 4;
    static constexpr double pieceSeconds = 0.25;

    ALint Get(ALenum what) const;
    /// Frames that are in `m_samples` then; none when there are none by now.
    int64_t ReadPiece();
    /// The first of the queue, which have been heard.
    void TakeBack(size_t count);

    const AssetPtr<AudioClip> m_clip;
    const int64_t m_start;  // frame
    VoiceFeeder& m_feeder;
    std::atomic<bool> m_loop = false;

    // The filling thread's own.
    std::unique_ptr<SoundReader> m_reader;
    std::vector<int16_t> m_samples;
    std::vector<ALuint> m_free;  // of m_buffers
    bool m_isRead = false;       // to its end

    mutable std::mutex m_lock;     // never held for long
    std::deque<int64_t> m_queued;  // frames of each piece
    int64_t m_heard = 0;           // frames of the pieces that were taken back
    bool m_isPaused = false, m_isStopped = false;
    bool m_isComplete = false;  // nothing more will be queued
    ALuint m_buffers[pieces]{};
};

/// Fills the queues of all voices that have one.
class VoiceFeeder {
public:
    ~VoiceFeeder();
    /// On a thread of its own from now on, so that sounds go on while a frame takes long.
    void StartThread();
    void Add(const std::shared_ptr<QueuedVoice>& voice);
    /// Without a thread, by who mixes.
    void FillAll();

private:
    void Run();

    std::vector<std::shared_ptr<QueuedVoice>> Voices();

    std::mutex m_lock;
    std::vector<std::weak_ptr<QueuedVoice>> m_voices;  // guarded by m_lock, as are the next two
    bool m_hasNew = false, m_isEnding = false;
    std::condition_variable m_wake;
    std::thread m_thread;
};

}  // namespace engine
