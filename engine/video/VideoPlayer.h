#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Listeners.h"
#include "engine/render/Texture.h"
#include "engine/resource/Asset.h"

namespace engine {

class AudioSource;

/// A film as it was recorded, still packed: "Movies/Opening" is content/Movies/Opening.webm.
class VideoClip : public Asset {
public:
    VideoClip(std::string name, std::vector<uint8_t> bytes) : Asset(std::move(name)), bytes(std::move(bytes)) {}

    const std::vector<uint8_t> bytes;

    static void Describe(TypeBuilder<VideoClip>& type);
};

/// Plays a clip with its sound and paints it on a texture, which a `RawImage` or a material shows. It runs in real
/// time, also while the game's stands still, and is unpacked by a thread of its own.
class VideoPlayer : public Component {
public:
    VideoPlayer();
    ~VideoPlayer() override;

    AssetPtr<VideoClip> clip;
    float volume = 1;
    bool playOnStart = true;  // at each activation, where there is a clip

    // One of the two is called once for each clip that was neither stopped nor replaced: in a frame, never inside Play.
    Listeners<void()> onEnd, onError;

    /// From the beginning. Without a clip, or with a damaged one, `onError` is called in a frame to come.
    void Play();
    /// Nobody hears of it. The picture stays.
    void Stop();
    bool IsPlaying() const { return m_film != nullptr; }
    /// Seconds since the clip began.
    double Time() const { return m_time; }

    /// What is to be seen now; none before a clip's first picture. Each clip has a texture of its own.
    const AssetPtr<Texture>& Picture() const { return m_picture; }

    void OnEnabled() override;
    void OnDisabled() override { Stop(); }
    void OnPause(bool paused) override { m_isPaused = paused; }
    void FrameStep() override;
    static void Describe(TypeBuilder<VideoPlayer>& type);

private:
    Listeners<void()> EndCalls() const { return onEnd; }
    Listeners<void()> ErrorCalls() const { return onError; }
    void Advance();
    void Show(const struct FilmPicture& picture);
    /// The film is over before anybody hears of it: they may play another.
    void Leave(const Listeners<void()>& calls);

    std::unique_ptr<class Film> m_film;  // while it plays
    Ref<AudioSource> m_sound;
    AssetPtr<Texture> m_picture;
    double m_time = 0;
    float m_halted = 0;  // seconds without any progress
    bool m_isPaused = false;
};

/// Makes films known to scene files, scripts and resources.
void RegisterVideoTypes();

}  // namespace engine
