/*
 * Owns the sound device and everything that is played on it. It opens the speakers or, failing
 * that, a loopback device that mixes into memory; when neither works, `device` stays null, sounds
 * are still stepped and `TakeVoice` gives them nothing. Each step places the listener, moves the
 * sounds on, lets go of those that have ended and, without speakers, mixes the frame.
 */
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
    // The last argument leaves a value alone that the environment already has. It has to be set
    // before a device is opened.
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    // Looked up at run time, so a machine without this library just skips the rest.
    void* library = dlopen("libasound.so.2", RTLD_NOW);
    auto set = library ? reinterpret_cast<int (*)(decltype(&SayNothing))>(dlsym(library, "snd_lib_error_set_handler"))
                       : nullptr;
    if (set) set(&SayNothing);
}

}  // namespace

Audio::Output::Output(bool speakers, float volume) {
    SilenceLibraries();
    // Nor does a device for nobody look for sound servers.
    if (!speakers) setenv("ALSOFT_DRIVERS", "null", 0);
    if (speakers) device = alcOpenDevice(nullptr);
    hasSpeakers = device != nullptr;
    if (speakers && !hasSpeakers) log::Warning("There are no speakers: the sound is played for nobody");
    // Pairs of a key and a value, ended by 0. A loopback device has no format of its own, so the
    // context must name one, and `Mix` relies on it: stereo, as floats, at `silentRate`.
    const ALCint silent[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                             ALC_FLOAT_SOFT,           ALC_FREQUENCY,   silentRate,
                             ALC_OUTPUT_LIMITER_SOFT,  ALC_FALSE,       0};
    if (!device) device = alcLoopbackOpenDeviceSOFT(nullptr);
    context = device ? alcCreateContext(device, hasSpeakers ? nullptr : silent) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) {
        log::Warning("There is no sound device of any kind");
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
        // Null is what the other methods and the destructor test for. There is no feeder in that
        // case either, so whatever uses it must come after a check of `device`.
        context = nullptr;
        device = nullptr;
        return;
    }
    // Full volume up to a source's reference distance, then evenly down to its maximum distance,
    // where a rolloff of 1 makes it silent.
    alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
    alListenerf(AL_GAIN, volume);
    m_feeder = std::make_unique<VoiceFeeder>();
    // Without speakers there is no thread: `Mix` fills the queues itself, in step with the frames.
    if (hasSpeakers) m_feeder->StartThread();
}

Audio::Output::~Output() {
    // The order matters: sounds go before the feeder that their voices were given, and both go
    // while the context still exists.
    once.clear();
    m_feeder.reset();
    if (!device) return;
    for (auto& [clip, buffer] : m_buffers) alDeleteBuffers(1, &buffer.id);
    // A context must not be current when it is destroyed.
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
}

// Uploads a clip's samples once, and all its voices share the buffer. Buffers of clips that are
// gone are deleted first, at each call: the key is the clip's address, and a new clip at the same
// address would otherwise be played with the old samples.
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

// The id stays 0 when the device has no source left. An ordinary sound then goes without; a vital
// one takes the voice of the quietest sound that isn't vital, and tries again. It gets 0 as well
// when only vital ones hold voices.
ALuint Audio::Output::NewSource(const AudioSource::Sound& sound) {
    ALuint id = 0;
    alGenSources(1, &id);
    if (id || !sound.IsVital()) return id;
    AudioSource::Sound* quietest = nullptr;
    for (AudioSource::Sound* other : sounds)
        if (other->voice && !other->IsVital() && (!quietest || other->Loudness() < quietest->Loudness()))
            quietest = other;
    if (!quietest) return 0;
    quietest->GiveVoiceBack();
    alGenSources(1, &id);
    return id;
}

std::shared_ptr<Voice> Audio::Output::TakeVoice(const AudioSource::Sound& sound, double place) {
    const ALuint id = device ? NewSource(sound) : 0;
    if (!id) return nullptr;
    // A clip with samples plays from one shared buffer; one without them is read piece by piece,
    // with the feeder's help.
    if (!sound.clip->Samples().empty()) return std::make_shared<WholeVoice>(id, BufferOf(sound.clip), place);
    return std::make_shared<QueuedVoice>(id, sound.clip, place, *m_feeder);
}

void Audio::Output::Step(float seconds, const Node* listener) {
    if (device) PlaceListener(listener);
    std::vector<AudioSource*> finished;
    for (AudioSource::Sound* sound : sounds) {
        sound->Step(seconds);
        if (sound->hasEnded && sound->source) finished.push_back(sound->source);
    }
    // Stopping a source destroys its sound, so this waits until the loop above no longer walks
    // over the pointers.
    for (AudioSource* source : finished) source->Stop();
    std::erase_if(once, [](auto& sound) { return sound->hasEnded; });
    if (device && !hasSpeakers) Mix(seconds);
}

void Audio::Output::PlaceListener(const Node* listener) {
    ears = listener ? listener->Position() : Vec3(0);
    const Vec3 forward = listener ? listener->Forward() : forwardAxis, up = listener ? listener->Up() : upAxis;
    // The library's z points towards the listener's back.
    const float directions[] = {forward.x, forward.y, -forward.z, up.x, up.y, -up.z};
    alListener3f(AL_POSITION, ears.x, ears.y, -ears.z);
    alListenerfv(AL_ORIENTATION, directions);
}

void Audio::Output::Mix(float seconds) {
    // A frame of 0.02 seconds has 441 frames of sound, thus 882 floats for left and right.
    auto frames = static_cast<size_t>(std::lround(std::min(seconds, longestMix) * silentRate));
    lastFrame.assign(frames * 2, 0);
    // No longer at once than queues last.
    constexpr size_t most = silentRate / 4;
    // A full second of 22050 frames is rendered in four pieces of 5512 and one of 2. The queues
    // are filled up before each, or long sounds would run dry in the middle of a slow frame.
    for (size_t at = 0; at < frames; at += most) {
        m_feeder->FillAll();
        alcRenderSamplesSOFT(device, &lastFrame[at * 2], static_cast<ALCsizei>(std::min(most, frames - at)));
    }
}

}  // namespace engine
