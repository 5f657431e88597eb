/*
 * Turns the bytes of a sound file into one of two kinds of clip. A short one is decoded at once
 * and holds its samples; a long one keeps the packed bytes and hands out readers that decode them.
 * The output tells them apart by whether `Samples()` is empty.
 */
#include "engine/audio/Audio.h"
#include "engine/audio/SoundFile.h"

namespace engine {

namespace {

constexpr int mostHeldSeconds = 10;

/// Stays packed.
class LongClip final : public AudioClip {
public:
    LongClip(std::string name, const SoundFile& file, SoundFile::SharedBytes bytes)
        : AudioClip(std::move(name), file.Rate(), file.Channels()),
          m_frames(file.Frames()),
          m_bytes(std::move(bytes)) {}

    float Seconds() const override { return static_cast<float>(m_frames) / static_cast<float>(Rate()); }
    // Each call makes a new reader over the same shared bytes.
    std::unique_ptr<SoundReader> Open() const override { return std::make_unique<SoundFile>(name, m_bytes); }

private:
    int64_t m_frames;
    SoundFile::SharedBytes m_bytes;
};

}  // namespace

AudioClip::AudioClip(std::string name, int rate, int channels) : AudioClip(std::move(name), rate, channels, {}) {}

AudioClip::AudioClip(std::string name, int rate, int channels, std::vector<int16_t> samples)
    : Asset(std::move(name)), m_rate(rate), m_channels(channels), m_samples(std::move(samples)) {}

float AudioClip::Seconds() const {
    // Samples count each channel: 88200 of them at a rate of 44100 with two channels are one
    // second.
    return static_cast<float>(m_samples.size()) / static_cast<float>(m_rate * m_channels);
}

AssetPtr<AudioClip> AudioClip::FromFile(std::string name, std::vector<uint8_t> bytes) {
    auto shared = std::make_shared<const std::vector<uint8_t>>(std::move(bytes));
    SoundFile file(name, shared);
    // At a rate of 44100 the limit is 441000 frames; a sound of exactly that length is still held
    // whole.
    if (file.Frames() > mostHeldSeconds * file.Rate())
        return std::make_shared<LongClip>(std::move(name), file, std::move(shared));
    std::vector<int16_t> samples(static_cast<size_t>(file.Frames() * file.Channels()));
    const int64_t frames = file.Read(samples.data(), file.Frames());
    // A clip without samples would pass for one that is read while it plays, and this kind has no
    // reader to open.
    if (frames == 0) throw std::runtime_error("there are no samples in it");
    // The file may yield fewer frames than it announced; the zeros left over would be heard as
    // silence at the end.
    samples.resize(static_cast<size_t>(frames * file.Channels()));
    return std::make_shared<AudioClip>(std::move(name), file.Rate(), file.Channels(), std::move(samples));
}

}  // namespace engine
