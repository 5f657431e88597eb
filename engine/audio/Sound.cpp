/*
 * Carries one clip from its beginning to its end, whether or not the device has a voice for it.
 * Step() asks Loudness() first: what can be heard takes a voice and has its settings renewed by
 * Follow(), while the rest gives its voice back and counts time in `m_place`. The next voice
 * begins there, so a sound that comes into earshot again goes on where it would have been.
 */
#include <algorithm>
#include <cmath>

#include "engine/audio/LiveClip.h"
#include "engine/audio/Output.h"

namespace engine {

AudioSource::Sound::Sound(Audio::Output& output, AssetPtr<AudioClip> clip, AudioSource* source, float volume)
    : output(output), clip(std::move(clip)), source(source), m_volume(volume) {
    // The list holds bare pointers, so the destructor has to take this one out again.
    output.sounds.push_back(this);
}

AudioSource::Sound::~Sound() {
    GiveVoiceBack();
    std::erase(output.sounds, this);
}

float AudioSource::Sound::Loudness() const {
    if (!source) return m_volume;
    if (source->mute) return 0;
    const float spatial = std::clamp(source->spatial, 0.0f, 1.0f), nearest = std::max(source->nearDistance, 0.0f);
    if (spatial <= 0) return source->volume;
    const float farthest = std::max(source->farDistance, nearest + 0.01f);
    const float distance = glm::distance(source->GetNode().Position(), output.ears);
    // With volume 0.8, spatial 0.5, distances 2 and 10 and the ears 6 away, half the span is
    // covered: 0.8 * (1 - 0.5 * 0.5) = 0.6.
    return source->volume * (1 - spatial * std::clamp((distance - nearest) / (farthest - nearest), 0.0f, 1.0f));
}

bool AudioSource::Sound::IsVital() const {
    return source && ((source->loop && source->spatial <= 0) || dynamic_cast<const LiveClip*>(clip.get()));
}

void AudioSource::Sound::Step(float seconds) {
    if (m_isPaused || hasEnded) return;
    if (voice && voice->HasEnded()) return void(hasEnded = true);
    // What is made while it plays can't be found again at a later place.
    const bool isHeard = Loudness() > 0 || dynamic_cast<const LiveClip*>(clip.get());
    if (!isHeard) {
        GiveVoiceBack();
    } else if (voice) {
        Follow();
    } else if ((voice = output.TakeVoice(*this, m_place))) {
        // Before Start(), or the first samples would come with the wrong gain and position.
        Follow();
        voice->Start();
    }
    if (voice) return;
    m_place += static_cast<double>(seconds);
    const auto length = static_cast<double>(clip->Seconds());
    // A clip of 4 s at 3.9 that steps by 0.25 comes to 4.15: a loop goes on at 0.15, others end.
    if (m_place < length) return;
    if (source && source->loop)
        m_place = std::fmod(m_place, length);
    else
        hasEnded = true;
}

void AudioSource::Sound::SetPaused(bool paused) {
    m_isPaused = paused;
    if (voice) voice->SetPaused(paused);
}

void AudioSource::Sound::GiveVoiceBack() {
    if (!voice) return;
    // Place and end are asked before Stop(), after which a whole voice would count as ended and
    // its place be lost.
    m_place = voice->Place();
    hasEnded = voice->HasEnded();
    // Whoever fills its queue may hold it a little longer.
    voice->Stop();
    voice.reset();
}

double AudioSource::Sound::Place() const { return voice ? voice->Place() : m_place; }

void AudioSource::Sound::Follow() {
    const ALuint id = voice->id;
    const bool isFlat = !source || source->spatial <= 0;
    alSourcei(id, AL_SOURCE_RELATIVE, isFlat);
    alSourcef(id, AL_GAIN, !source ? m_volume : source->mute ? 0 : std::max(source->volume, 0.0f));
    if (!source) return;
    voice->SetLoop(source->loop);
    // Two channels keep their own places unless told otherwise.
    alSourcei(id, AL_SOURCE_SPATIALIZE_SOFT, isFlat ? AL_AUTO_SOFT : AL_TRUE);
    // The library's z points towards the listener's back.
    const Vec3 position = isFlat ? Vec3(0) : source->GetNode().Position();
    alSource3f(id, AL_POSITION, position.x, position.y, -position.z);
    alSourcef(id, AL_ROLLOFF_FACTOR, std::clamp(source->spatial, 0.0f, 1.0f));
    const float nearest = std::max(source->nearDistance, 0.0f);
    alSourcef(id, AL_REFERENCE_DISTANCE, nearest);
    alSourcef(id, AL_MAX_DISTANCE, std::max(source->farDistance, nearest + 0.01f));
}

}  // namespace engine
