#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/core/World.h"
#include "engine/resource/Asset.h"

namespace engine {

/// The samples of a sound that isn't held whole, one after another. Only one thread uses it at a time.
class SoundReader {
public:
    virtual ~SoundReader() = default;
    /// Up to so many frames, of the channels in turn, and how many these are. None isn't the end: `HasEnded` tells.
    virtual int64_t Read(int16_t* to, int64_t frames) = 0;
    virtual bool HasEnded() const = 0;
    /// To that frame; false when it can't.
    virtual bool GoTo(int64_t frame) = 0;
};

/// A sound with one or two channels. A short one is held whole, a long one is read while it plays.
class AudioClip : public Asset {
public:
    AudioClip(std::string name, int rate, int channels, std::vector<int16_t> samples);
    /// WAV, FLAC, Ogg Vorbis or Opus; throws std::runtime_error for what can't be played.
    static AssetPtr<AudioClip> FromFile(std::string name, std::vector<uint8_t> bytes);

    int Rate() const { return m_rate; }
    int Channels() const { return m_channels; }
    virtual float Seconds() const;
    /// Of the channels in turn; empty for one that is read while it plays.
    const std::vector<int16_t>& Samples() const { return m_samples; }
    /// None for one that is held whole.
    virtual std::unique_ptr<SoundReader> Open() const { return nullptr; }

protected:
    AudioClip(std::string name, int rate, int channels);

private:
    int m_rate, m_channels;
    std::vector<int16_t> m_samples;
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
/// next Play on. Out of earshot it plays on unheard. When more sounds can be heard than the device has voices for, the
/// latest are silent, but never one that loops the same everywhere: a map's music.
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
    bool IsPlaying() const { return m_sound != nullptr; }
    /// Seconds of the clip that have been heard since Play: the clock for what goes with a sound.
    double Place() const;

    void OnEnabled() override;
    void OnDisabled() override { Stop(); }
    void OnPause(bool paused) override;
    static void Describe(TypeBuilder<AudioSource>& type);

    struct Sound;  // of this folder's sources

private:
    std::unique_ptr<Sound> m_sound;  // while it plays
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
