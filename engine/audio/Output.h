#pragma once

#include <unordered_map>

#include "engine/audio/Audio.h"
#include "engine/audio/Voice.h"

/// What the sources of this folder share.
namespace engine {

/// A clip that plays, heard or not. Out of earshot it has none of the device's voices.
struct AudioSource::Sound {
    /// Without a source it plays once, the same everywhere.
    Sound(Audio::Output& output, AssetPtr<AudioClip> clip, AudioSource* source, float volume);
    ~Sound();
    Sound(const Sound&) = delete;

    void Step(float seconds);
    void SetPaused(bool paused);
    void GiveVoiceBack();
    double Place() const;
    /// At the ears, from 0 to 1.
    float Loudness() const;
    /// Has a voice, if need be another sound's.
    bool IsVital() const;

    Audio::Output& output;
    const AssetPtr<AudioClip> clip;
    AudioSource* const source;
    std::shared_ptr<Voice> voice;
    bool hasEnded = false;

private:
    void Follow();

    const float m_volume;  // without a source
    double m_place = 0;    // seconds, where its next voice begins
    bool m_isPaused = false;
};

/// The device with all that plays on it.
struct Audio::Output {
    Output(bool speakers, float volume);
    ~Output();

    /// The ears may be none.
    void Step(float seconds, const Node* ears);
    /// None when all are taken, and this sound has to be silent.
    std::shared_ptr<Voice> TakeVoice(const AudioSource::Sound& sound, double place);

    ALCdevice* device = nullptr;  // none: nothing is played
    ALCcontext* context = nullptr;
    bool hasSpeakers = false;
    Vec3 ears{0};
    std::vector<AudioSource::Sound*> sounds;
    std::vector<std::unique_ptr<AudioSource::Sound>> once;
    std::vector<float> lastFrame;

private:
    struct Buffer {
        std::weak_ptr<AudioClip> clip;
        ALuint id;
    };

    ALuint BufferOf(const AssetPtr<AudioClip>& clip);
    ALuint NewSource(const AudioSource::Sound& sound);
    void PlaceListener(const Node* ears);
    void Mix(float seconds);

    std::unique_ptr<VoiceFeeder> m_feeder;
    std::unordered_map<const AudioClip*, Buffer> m_buffers;
};

}  // namespace engine
