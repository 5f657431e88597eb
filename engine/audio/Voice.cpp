/*
 * Plays clips through OpenAL sources, either from one buffer or from a queue that is refilled
 * while it sounds. Start() of a queued voice only hands it to the VoiceFeeder, whose thread, or
 * FillAll() without one, calls Fill() again and again to read pieces, queue them and start the
 * source. The owner's calls and the filling meet in the voice's `m_lock`, under which the source,
 * `m_queued` and `m_heard` have to agree.
 */
#include "engine/audio/Voice.h"

#include <chrono>
#include <cmath>
#include <numeric>

namespace engine {

WholeVoice::WholeVoice(ALuint id, ALuint buffer, double place) : Voice(id) {
    alSourcei(id, AL_BUFFER, static_cast<ALint>(buffer));
    if (place > 0) alSourcef(id, AL_SEC_OFFSET, static_cast<float>(place));
}

ALint WholeVoice::State() const {
    ALint state = AL_STOPPED;
    alGetSourcei(id, AL_SOURCE_STATE, &state);
    return state;
}

void WholeVoice::SetPaused(bool paused) {
    if (paused)
        alSourcePause(id);
    else if (State() == AL_PAUSED)
        alSourcePlay(id);  // one that has ended would begin anew
}

double WholeVoice::Place() const {
    float seconds = 0;
    alGetSourcef(id, AL_SEC_OFFSET, &seconds);
    return static_cast<double>(seconds);
}

// A place of 1.5 s at 44100 Hz gives frame 66150 as `m_start`. Nothing is read yet: Fill() opens
// the reader.
QueuedVoice::QueuedVoice(ALuint id, AssetPtr<AudioClip> clip, double place, VoiceFeeder& feeder)
    : Voice(id), m_clip(std::move(clip)), m_start(std::llround(place * m_clip->Rate())), m_feeder(feeder) {
    alGenBuffers(pieces, m_buffers);
    m_free.assign(m_buffers, m_buffers + pieces);
}

QueuedVoice::~QueuedVoice() {
    alSourceStop(id);
    // The source has to let go of its buffers before they can be deleted.
    alSourcei(id, AL_BUFFER, 0);
    alDeleteSources(1, &id);
    alDeleteBuffers(pieces, m_buffers);
}

ALint QueuedVoice::Get(ALenum what) const {
    ALint value = 0;
    alGetSourcei(id, what, &value);
    return value;
}

void QueuedVoice::Start() { m_feeder.Add(shared_from_this()); }

void QueuedVoice::SetPaused(bool paused) {
    std::lock_guard guard(m_lock);
    m_isPaused = paused;
    if (m_isStopped) return;
    if (paused)
        alSourcePause(id);
    else if (Get(AL_SOURCE_STATE) == AL_PAUSED)
        alSourcePlay(id);  // else as soon as something is queued
}

void QueuedVoice::Stop() {
    std::lock_guard guard(m_lock);
    // Fill() looks at this under the same lock and then leaves the source alone, or it would start
    // it again.
    m_isStopped = true;
    alSourceStop(id);
}

bool QueuedVoice::HasEnded() const {
    std::lock_guard guard(m_lock);
    // A source also stops when its queue runs dry, so its state tells the end only once all pieces
    // are queued.
    if (!m_isComplete || m_isPaused) return false;
    const ALint state = Get(AL_SOURCE_STATE);
    return state != AL_PLAYING && state != AL_PAUSED;
}

double QueuedVoice::Place() const {
    std::lock_guard guard(m_lock);
    // The library counts from the queue's beginning, but not once it has come to its end.
    const bool isDry = Get(AL_SOURCE_STATE) == AL_STOPPED;
    const int64_t ofQueue =
        isDry ? std::accumulate(m_queued.begin(), m_queued.end(), int64_t(0)) : Get(AL_SAMPLE_OFFSET);
    // Starting at frame 44100, with 22050 frames taken back and 11025 into the queue, 77175 frames
    // at 44100 Hz are 1.75 s.
    const double seconds = static_cast<double>(m_start + m_heard + ofQueue) / m_clip->Rate();
    return m_loop ? std::fmod(seconds, static_cast<double>(m_clip->Seconds())) : seconds;
}

// `m_lock` has to be held, and the source must be done with `count` pieces. What leaves the queue
// is added to `m_heard`, so Place() doesn't jump back.
void QueuedVoice::TakeBack(size_t count) {
    for (; count > 0; --count) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(id, 1, &buffer);
        m_free.push_back(buffer);
        m_heard += m_queued.front();
        m_queued.pop_front();
    }
}

int64_t QueuedVoice::ReadPiece() {
    // 11025 frames at 44100 Hz, so the four pieces reach about a second ahead.
    const int64_t most = std::llround(m_clip->Rate() * pieceSeconds);
    m_samples.resize(static_cast<size_t>(most * m_clip->Channels()));
    int64_t frames = 0;
    while (frames < most && !m_isRead) {
        const int64_t more =
            m_reader->Read(&m_samples[static_cast<size_t>(frames * m_clip->Channels())], most - frames);
        // Nothing read and no end either means that the reader has no more for now: the piece
        // stays shorter.
        frames += more;
        // A loop goes on within the piece, without a gap.
        if (m_reader->HasEnded())
            m_isRead = !m_loop || !m_reader->GoTo(0);
        else if (more == 0)
            break;
    }
    return frames;
}

void QueuedVoice::Fill() {
    {
        std::lock_guard guard(m_lock);
        if (m_isStopped || m_isPaused) return;
        TakeBack(static_cast<size_t>(Get(AL_BUFFERS_PROCESSED)));
    }
    // Reading happens outside the lock, so that Place() or Stop() needn't wait for it.
    if (!m_reader) {
        m_reader = m_clip->Open();
        if (m_start > 0) m_reader->GoTo(m_start);
    }
    size_t added = 0;
    while (!m_free.empty() && !m_isRead) {
        const int64_t frames = ReadPiece();
        if (frames == 0) break;
        const ALuint buffer = m_free.back();
        m_free.pop_back();
        alBufferData(buffer, m_clip->Channels() == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, m_samples.data(),
                     static_cast<ALsizei>(frames * m_clip->Channels() * static_cast<int64_t>(sizeof(int16_t))),
                     m_clip->Rate());
        std::lock_guard guard(m_lock);
        alSourceQueueBuffers(id, 1, &buffer);
        m_queued.push_back(frames);
        ++added;
    }
    std::lock_guard guard(m_lock);
    // Asked again, as Stop() or SetPaused() may have come while the lock was free.
    if (m_isStopped || m_isPaused) return;
    const ALint state = Get(AL_SOURCE_STATE);
    // It came to its end meanwhile: what had been queued before was heard.
    if (state == AL_STOPPED) TakeBack(m_queued.size() - added);
    if (state != AL_PLAYING && !m_queued.empty()) alSourcePlay(id);
    m_isComplete = m_isRead;
}

VoiceFeeder::~VoiceFeeder() {
    if (!m_thread.joinable()) return;
    {
        std::lock_guard guard(m_lock);
        m_isEnding = true;
    }
    m_wake.notify_one();
    m_thread.join();
}

void VoiceFeeder::StartThread() { m_thread = std::thread(&VoiceFeeder::Run, this); }

void VoiceFeeder::Add(const std::shared_ptr<QueuedVoice>& voice) {
    std::lock_guard guard(m_lock);
    m_voices.push_back(voice);
    m_hasNew = true;
    m_wake.notify_one();
}

void VoiceFeeder::FillAll() {
    // The thread fills already, and a queue may have only one that does.
    if (m_thread.joinable()) return;
    for (auto& voice : Voices()) voice->Fill();
}

std::vector<std::shared_ptr<QueuedVoice>> VoiceFeeder::Voices() {
    std::lock_guard guard(m_lock);
    // Cleared before the filling, so an Add() during it makes the next wait return at once.
    m_hasNew = false;
    std::vector<std::shared_ptr<QueuedVoice>> voices;
    std::erase_if(m_voices, [&](auto& held) {
        // Held strongly from here, so that no voice is deleted during its Fill().
        auto voice = held.lock();
        if (voice) voices.push_back(std::move(voice));
        return held.expired();
    });
    return voices;
}

void VoiceFeeder::Run() {
    constexpr auto pause = std::chrono::milliseconds(50);
    for (bool isEnding = false; !isEnding;) {
        // A voice that its sound has given back meanwhile ends here.
        for (auto& voice : Voices()) voice->Fill();
        std::unique_lock guard(m_lock);
        auto hasWork = [this] { return m_hasNew || m_isEnding; };
        // Without voices it sleeps until Add() or the end; otherwise it looks every 50 ms, about
        // five times for each full piece.
        if (m_voices.empty())
            m_wake.wait(guard, hasWork);
        else
            m_wake.wait_for(guard, pause, hasWork);
        isEnding = m_isEnding;
    }
}

}  // namespace engine
