#include "engine/audio/Output.h"

#include <dlfcn.h>
#include <cmath>

#include <algorithm>
#include <cstdlib>

#include "engine/core/Log.h"

namespace engine {

namespace {

constexpr int silentRate = 22050;
constexpr float longestMix = 1;  // seconds; what a longer frame would have sounded like is skipped

void SayNothing(const char*, int, const char*, int, const char*, ...) {}

/// What the libraries under the device have to say about a machine without speakers is one line of ours.
void SilenceLibraries() {
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    void* library = dlopen("libasound.so.2", RTLD_NOW);
    auto set = library ? reinterpret_cast<int (*)(decltype(&SayNothing))>(dlsym(library, "snd_lib_error_set_handler"))
                       : nullptr;
    if (set) set(&SayNothing);
}

// The library's z points towards the listener's back.
void SetVector(ALuint source, ALenum what, Vec3 v) { alSource3f(source, what, v.x, v.y, -v.z); }

}  // namespace

AudioSource::Voice::Voice(Audio::Output& output, const AssetPtr<AudioClip>& clip) : output(output), clip(clip) {
    if (!output.device) return;
    ALuint buffer = output.BufferOf(clip);
    alGetError();
    alGenSources(1, &id);
    // The device plays a limited number at once; one more is not heard.
    if (alGetError() != AL_NO_ERROR) id = 0;
    if (!id) return;
    alSourcei(id, AL_BUFFER, static_cast<ALint>(buffer));
    output.voices.push_back(this);
}

AudioSource::Voice::~Voice() {
    if (!id) return;
    alDeleteSources(1, &id);
    std::erase(output.voices, this);
}

void AudioSource::Voice::Start(float volume) {
    if (!id) return;
    alSourcef(id, AL_GAIN, volume);
    if (!source) alSourcei(id, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcePlay(id);
}

void AudioSource::Voice::Follow(const AudioSource& from) {
    if (!id) return;
    bool flat = from.spatial <= 0;
    alSourcef(id, AL_GAIN, from.mute ? 0 : std::max(from.volume, 0.0f));
    alSourcei(id, AL_LOOPING, from.loop);
    alSourcei(id, AL_SOURCE_RELATIVE, flat);
    // Two channels keep their own places unless told otherwise.
    alSourcei(id, AL_SOURCE_SPATIALIZE_SOFT, flat ? AL_AUTO_SOFT : AL_TRUE);
    SetVector(id, AL_POSITION, flat ? Vec3(0) : from.GetNode().Position());
    alSourcef(id, AL_ROLLOFF_FACTOR, std::clamp(from.spatial, 0.0f, 1.0f));
    float nearest = std::max(from.nearDistance, 0.0f);
    alSourcef(id, AL_REFERENCE_DISTANCE, nearest);
    alSourcef(id, AL_MAX_DISTANCE, std::max(from.farDistance, nearest + 0.01f));
}

bool AudioSource::Voice::IsPlaying() const {
    if (!id) return false;
    ALint state = AL_STOPPED;
    alGetSourcei(id, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING || state == AL_PAUSED;
}

Audio::Output::Output(bool speakers, float volume) {
    SilenceLibraries();
    // Nor does a device for nobody look for sound servers.
    if (!speakers) setenv("ALSOFT_DRIVERS", "null", 0);
    if (speakers) device = alcOpenDevice(nullptr);
    hasSpeakers = device != nullptr;
    if (speakers && !hasSpeakers) log::Warning("There are no speakers: the sound is played for nobody");
    const ALCint silent[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                             ALC_FLOAT_SOFT,           ALC_FREQUENCY,   silentRate,
                             ALC_OUTPUT_LIMITER_SOFT,  ALC_FALSE,       0};
    if (!device) device = alcLoopbackOpenDeviceSOFT(nullptr);
    context = device ? alcCreateContext(device, hasSpeakers ? nullptr : silent) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) {
        log::Warning("There is no sound device of any kind");
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
        context = nullptr;
        device = nullptr;
        return;
    }
    alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
    alListenerf(AL_GAIN, volume);
}

Audio::Output::~Output() {
    once.clear();
    if (!device) return;
    for (auto& [clip, buffer] : m_buffers) alDeleteBuffers(1, &buffer.id);
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
}

ALuint Audio::Output::BufferOf(const AssetPtr<AudioClip>& clip) {
    std::erase_if(m_buffers, [](auto& entry) {
        if (!entry.second.clip.expired()) return false;
        alDeleteBuffers(1, &entry.second.id);
        return true;
    });
    auto [entry, isNew] = m_buffers.try_emplace(clip.get(), Buffer{clip, 0});
    if (isNew) {
        alGenBuffers(1, &entry->second.id);
        alBufferData(entry->second.id, clip->Channels() == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16,
                     clip->Samples().data(), static_cast<ALsizei>(clip->Samples().size() * sizeof(int16_t)),
                     clip->Rate());
    }
    return entry->second.id;
}

void Audio::Output::Step(float seconds, const Node* ears) {
    if (!device) return;
    PlaceListener(ears);
    std::vector<AudioSource*> finished;
    for (AudioSource::Voice* voice : voices) {
        if (!voice->source) continue;
        if (voice->IsPlaying())
            voice->Follow(*voice->source);
        else
            finished.push_back(voice->source);
    }
    for (AudioSource* source : finished) source->Stop();
    std::erase_if(once, [](auto& voice) { return !voice->IsPlaying(); });
    if (!hasSpeakers) Mix(seconds);
}

void Audio::Output::PlaceListener(const Node* ears) {
    Vec3 position(0), forward = forwardAxis, up = upAxis;
    if (ears) position = ears->Position(), forward = ears->Forward(), up = ears->Up();
    const float directions[] = {forward.x, forward.y, -forward.z, up.x, up.y, -up.z};
    alListener3f(AL_POSITION, position.x, position.y, -position.z);
    alListenerfv(AL_ORIENTATION, directions);
}

void Audio::Output::Mix(float seconds) {
    auto frames = static_cast<size_t>(std::lround(std::min(seconds, longestMix) * silentRate));
    lastFrame.assign(frames * 2, 0);
    alcRenderSamplesSOFT(device, lastFrame.data(), static_cast<ALCsizei>(frames));
}

}  // namespace engine
