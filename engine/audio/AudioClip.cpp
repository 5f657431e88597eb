#include <stdexcept>

#include "engine/audio/Audio.h"

namespace engine {

namespace {

/// Little-endian numbers; what lies beyond the end reads as 0.
uint32_t NumberAt(const std::vector<uint8_t>& bytes, size_t at, size_t size) {
    uint32_t number = 0;
    for (size_t i = 0; i < size && at + i < bytes.size(); ++i)
        number |= static_cast<uint32_t>(bytes[at + i]) << (8 * i);
    return number;
}

constexpr uint32_t Tag(const char (&name)[5]) {
    uint32_t tag = 0;
    for (size_t i = 0; i < 4; ++i) tag |= static_cast<uint32_t>(static_cast<uint8_t>(name[i])) << (8 * i);
    return tag;
}

}  // namespace

AudioClip::AudioClip(std::string name, int rate, int channels, std::vector<int16_t> samples)
    : Asset(std::move(name)), m_rate(rate), m_channels(channels), m_samples(std::move(samples)) {}

float AudioClip::Seconds() const {
    return static_cast<float>(m_samples.size()) / static_cast<float>(m_rate * m_channels);
}

AssetPtr<AudioClip> AudioClip::FromFile(std::string name, const std::vector<uint8_t>& bytes) {
    if (NumberAt(bytes, 0, 4) != Tag("RIFF") || NumberAt(bytes, 8, 4) != Tag("WAVE"))
        throw std::runtime_error("no WAV file");
    uint32_t channels = 0, rate = 0, bits = 0;
    for (size_t at = 12; at + 8 <= bytes.size();) {
        uint32_t kind = NumberAt(bytes, at, 4);
        size_t start = at + 8, size = std::min<size_t>(NumberAt(bytes, at + 4, 4), bytes.size() - start);
        if (kind == Tag("fmt ") && NumberAt(bytes, start, 2) == 1) {
            channels = NumberAt(bytes, start + 2, 2);
            rate = NumberAt(bytes, start + 4, 4);
            bits = NumberAt(bytes, start + 14, 2);
        }
        if (kind == Tag("data")) {
            if ((channels != 1 && channels != 2) || (bits != 8 && bits != 16) || rate < 1000 || rate > 192000)
                throw std::runtime_error("its samples have a form that isn't played");
            size_t width = bits / 8, count = size / width / channels * channels;
            std::vector<int16_t> samples(count);
            for (size_t i = 0; i < count; ++i)
                samples[i] = bits == 8 ? static_cast<int16_t>((bytes[start + i] - 128) * 256)
                                       : static_cast<int16_t>(NumberAt(bytes, start + i * 2, 2));
            return std::make_shared<AudioClip>(std::move(name), static_cast<int>(rate), static_cast<int>(channels),
                                               std::move(samples));
        }
        at = start + size + size % 2;
    }
    throw std::runtime_error("there are no samples in it");
}

}  // namespace engine
