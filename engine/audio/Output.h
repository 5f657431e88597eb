#pragma once

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <unordered_map>

#include "engine/audio/Audio.h"

/// What the sources of this folder share.
namespace engine {

/// One clip on its way to the ears.
struct AudioSource::Voice {
    Voice(Audio::Output& output, const AssetPtr<AudioClip>& clip);
    ~Voice();
    Voice(const Voice&) = delete;

    void Start(float volume);
    /// Loudness and place as the source has them now.
    void Follow(const AudioSource& source);
    bool IsPlaying() const;

    Audio::Output& output;
    AssetPtr<AudioClip> clip;
    ALuint id = 0;                  // 0: nothing could be had
    AudioSource* source = nullptr;  // none: played once
};

/// The device with all that plays on it.
struct Audio::Output {
    Output(bool speakers, float volume);
    ~Output();

    /// The ears may be none.
    void Step(float seconds, const Node* ears);
    ALuint BufferOf(const AssetPtr<AudioClip>& clip);

    ALCdevice* device = nullptr;  // none: nothing is played
    ALCcontext* context = nullptr;
    bool hasSpeakers = false;
    std::vector<AudioSource::Voice*> voices;
    std::vector<std::unique_ptr<AudioSource::Voice>> once;
    std::vector<float> lastFrame;

private:
    struct Buffer {
        std::weak_ptr<AudioClip> clip;
        ALuint id;
    };

    static void PlaceListener(const Node* ears);
    void Mix(float seconds);

    std::unordered_map<const AudioClip*, Buffer> m_buffers;
};

}  // namespace engine
