#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/core/World.h"
#include "engine/resource/Asset.h"

namespace engine {

/// A sound as it was recorded, with one or two channels.
class AudioClip : public Asset {
public:
    AudioClip(std::string name, int rate, int channels, std::vector<int16_t> samples);
    /// Out of a WAV file with whole-number samples of 8 or 16 bits; throws std::runtime_error for any other.
    static AssetPtr<AudioClip> FromFile(std::string name, const std::vector<uint8_t>& bytes);

    int Rate() const { return m_rate; }
    int Channels() const { return m_channels; }
    const std::vector<int16_t>& Samples() const { return m_samples; }
    float Seconds() const;

private:
    int m_rate, m_channels;
    std::vector<int16_t> m_samples;  // of the channels in turn
};

class AudioListener;

/// What the player hears. Until speakers are opened, and where there are none, all is mixed and played for nobody.
class Audio final : public WorldModule {
public:
    explicit Audio(World& world);
    ~Audio() override;

    /// To be called before the first sound. False, with a line in the log, when there are no speakers.
    static bool OpenSpeakers();

    /// Of all sounds together, from 0 to 1.
    static float Volume();
    static void SetVolume(float volume);
    /// Once, as loud wherever the listener is.
    static void PlayOnce(const AssetPtr<AudioClip>& clip, float volume = 1);

    /// Without speakers, what the last frame sounded like: left and right in turn, 22050 times a second.
    static const std::vector<float>& LastFrame();

    struct Output;  // of this folder's sources
    static Output& GetOutput();

private:
    friend class AudioListener;
    static Audio& Get() { return World::Current().Module<Audio>(); }

    std::unique_ptr<Output> m_output;  // since the first sound
    std::vector<AudioListener*> m_listeners;
    float m_volume = 1;
};

/// Plays clips from its object's place. Changes to the fields are heard from the next frame on, a new clip from the
/// next Play on.
class AudioSource : public Component {
public:
    AudioSource();
    ~AudioSource() override;

    AssetPtr<AudioClip> clip;
    float volume = 1;
    bool loop = false;
    bool mute = false;
    bool playOnStart = true;  // at each activation
    /// From 0, the same everywhere, to 1, from its place in the world.
    float spatial = 0;
    /// As loud as it gets up to the near one, evenly fading, and silent from the far one on.
    float nearDistance = 1, farDistance = 500;

    /// From the beginning.
    void Play();
    void Stop();
    bool IsPlaying() const;

    void OnEnabled() override;
    void OnDisabled() override { Stop(); }
    void OnPause(bool paused) override;
    static void Describe(TypeBuilder<AudioSource>& type);

    struct Voice;

private:
    std::unique_ptr<Voice> m_voice;  // while it plays
};

/// The ears. The one that was enabled last hears; without one they are at the world's origin.
class AudioListener : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
};

/// Makes sounds known to scene files, scripts and resources.
void RegisterAudioTypes();

}  // namespace engine
