/*
 * Connects the world's sound output with the components that use it. The output is made when it is
 * first needed, and a step in the drawing stage moves it on, heard from the listener that was
 * enabled last. Sources and one-time sounds each create a sound on that output; a source owns its
 * own, while the others belong to the output until they have ended.
 */
#include "engine/audio/Audio.h"

#include <algorithm>

#include "engine/audio/Output.h"
#include "engine/core/Describe.h"
#include "engine/resource/Resources.h"

namespace engine {

Audio::Audio(World& world) {
    world.AddStep(Stage::Drawing, "sound", [this, &world](float) {
        // Until something has asked for the output there is nothing to step, and a world without
        // sounds opens no device.
        if (!m_output) return;
        m_output->Step(world.time.unscaledDelta, m_listeners.empty() ? nullptr : &m_listeners.back()->GetNode());
    });
}

Audio::~Audio() = default;

Audio::Output& Audio::GetOutput() {
    Audio& audio = Get();
    // The first call decides: an output made here has no speakers, and a later `OpenSpeakers`
    // finds it and doesn't replace it.
    if (!audio.m_output) audio.m_output = std::make_unique<Output>(false, audio.m_volume);
    return *audio.m_output;
}

bool Audio::OpenSpeakers() {
    Audio& audio = Get();
    if (!audio.m_output) audio.m_output = std::make_unique<Output>(true, audio.m_volume);
    return audio.m_output->hasSpeakers;
}

float Audio::Volume() { return Get().m_volume; }

void Audio::SetVolume(float volume) {
    Audio& audio = Get();
    // Kept here as well, since an output that is made later starts with this volume.
    audio.m_volume = std::clamp(volume, 0.0f, 1.0f);
    if (audio.m_output && audio.m_output->device) alListenerf(AL_GAIN, audio.m_volume);
}

void Audio::PlayOnce(const AssetPtr<AudioClip>& clip, float volume) {
    if (!clip) return;
    Output& output = GetOutput();
    // It has no source to stop it, so the output drops it from this list in the step that finds it
    // ended.
    output.once.push_back(std::make_unique<AudioSource::Sound>(output, clip, nullptr, volume));
}

const std::vector<float>& Audio::LastFrame() { return GetOutput().lastFrame; }

AudioSource::AudioSource() = default;
AudioSource::~AudioSource() = default;

void AudioSource::Play() {
    // Comes before the checks, so a call without a clip or on a disabled source still ends what
    // was playing.
    Stop();
    if (!clip || !IsActiveAndEnabled()) return;
    m_sound = std::make_unique<Sound>(Audio::GetOutput(), clip, this, 0.0f);
}

void AudioSource::Stop() { m_sound.reset(); }

double AudioSource::Place() const { return m_sound ? m_sound->Place() : 0; }

void AudioSource::OnEnabled() {
    if (playOnStart) Play();
}

void AudioSource::OnPause(bool paused) {
    if (m_sound) m_sound->SetPaused(paused);
}

void AudioSource::Describe(TypeBuilder<AudioSource>& type) {
    type.Field<&AudioSource::clip>()
        .Field<&AudioSource::volume>()
        .Field<&AudioSource::loop>()
        .Field<&AudioSource::mute>()
        .Field<&AudioSource::playOnStart>()
        .Field<&AudioSource::spatial>()
        .Field<&AudioSource::nearDistance>()
        .Field<&AudioSource::farDistance>()
        .Method<&AudioSource::Play>()
        .Method<&AudioSource::Stop>()
        .Property<&AudioSource::IsPlaying>("isPlaying");
}

void AudioListener::OnEnabled() { Audio::Get().m_listeners.push_back(this); }
// It is taken out wherever it stands in the list. When it was the last, the one enabled before it
// hears again.
void AudioListener::OnDisabled() { std::erase(Audio::Get().m_listeners, this); }

void RegisterAudioTypes() {
    RegisterTypes<AudioSource, AudioListener, AudioClip>();
    // Without a world the types are known all the same; only the decoders need its resources.
    if (!World::Exists()) return;
    Resources& resources = World::Current().Module<Resources>();
    const std::vector<std::string> extensions{".wav", ".ogg", ".flac", ".opus"};
    for (const std::string& extension : extensions)
        resources.AddDecoder<AudioClip>(extension, [](const std::string& file, Bytes bytes, AssetSource&) {
            // The clip is named without the extension: "Sounds/Hit.wav" becomes "Sounds/Hit".
            return DecodedFile{AudioClip::FromFile(file.substr(0, file.rfind('.')), std::move(bytes)), {}};
        });
    resources.AddKind<AudioClip>(extensions, [](const AssetFile& file) { return file.Decoded<AudioClip>(); });
}

}  // namespace engine
