#pragma once

#include <sndfile.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/audio/Audio.h"

namespace engine {

/// The samples of a sound's file, which stays packed in memory and may be shared.
class SoundFile final : public SoundReader {
public:
    using SharedBytes = std::shared_ptr<const std::vector<uint8_t>>;

    /// Throws std::runtime_error when it is none, or has a form that isn't played.
    SoundFile(std::string name, SharedBytes bytes);

    int Rate() const { return m_info.samplerate; }
    int Channels() const { return m_info.channels; }
    int64_t Frames() const { return m_info.frames; }

    /// Damage is logged, and ends the sound.
    int64_t Read(int16_t* to, int64_t frames) override;
    bool HasEnded() const override { return m_hasEnded; }
    bool GoTo(int64_t frame) override;

private:
    static SF_VIRTUAL_IO Access();

    std::string m_name;
    SharedBytes m_bytes;
    sf_count_t m_at = 0;  // byte
    SF_INFO m_info{};
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> m_file{nullptr, sf_close};
    int64_t m_frame = 0;
    bool m_hasEnded = false, m_isDamaged = false;
    std::vector<float> m_samples;
};

}  // namespace engine
