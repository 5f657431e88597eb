#pragma once

#include <optional>
#include <string>

#include "engine/audio/Audio.h"

namespace Orvex {

/// The sounds of the interface, by the numbers of the sound table.
class SoundMgr final : public engine::Component {
public:
    /// One of the row's clips, drawn anew each time; none without a row, or when the draw says that nothing is heard.
    static std::optional<std::string> GetAudioPath(int audioID);
    /// From the object, which gets a source of its own for it; without one from here.
    void PlayUISound(int id, engine::SceneObject* obj);
    bool IsPlaying(engine::SceneObject* obj) const;

    static float Volume() { return engine::Audio::Volume(); }
    static void SetVolume(float value) { engine::Audio::SetVolume(value); }

    static void Describe(engine::TypeBuilder<SoundMgr>& type);
};

}  // namespace Orvex
