/*
 * Unpacks a sound from bytes in memory into 16-bit samples. The library gets at the bytes through
 * the callbacks of Access(), which keep their position in `m_at`. Read() moves `m_frame` on and
 * knows the end by getting less than it asked for; GoTo() takes that end back, unless the file
 * turned out damaged.
 */
#include "engine/audio/SoundFile.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "engine/core/Log.h"
#include "engine/text/Format.h"

namespace engine {

SF_VIRTUAL_IO SoundFile::Access() {
    return {
        [](void* self) { return static_cast<sf_count_t>(static_cast<SoundFile*>(self)->m_bytes->size()); },
        [](sf_count_t offset, int from, void* self) {
            auto& file = *static_cast<SoundFile*>(self);
            const auto size = static_cast<sf_count_t>(file.m_bytes->size());
            const sf_count_t base = from == SEEK_SET ? 0 : from == SEEK_CUR ? file.m_at : size;
            // Compared by differences, so a huge offset can't overflow. With 100 bytes and the
            // position at 40, offsets from -40 to 60 are taken; the very end counts as a place.
            if (offset < -base || offset > size - base) return sf_count_t(-1);
            return file.m_at = base + offset;
        },
        [](void* to, sf_count_t count, void* self) {
            auto& file = *static_cast<SoundFile*>(self);
            count = std::clamp<sf_count_t>(count, 0, static_cast<sf_count_t>(file.m_bytes->size()) - file.m_at);
            if (count > 0) std::memcpy(to, file.m_bytes->data() + file.m_at, static_cast<size_t>(count));
            file.m_at += count;
            return count;
        },
        nullptr,
        [](void* self) { return static_cast<SoundFile*>(self)->m_at; },
    };
}

SoundFile::SoundFile(std::string name, SharedBytes bytes) : m_name(std::move(name)), m_bytes(std::move(bytes)) {
    SF_VIRTUAL_IO access = Access();
    // The library calls back with `this`, so the object has to stay at its address while the file
    // is open.
    m_file.reset(sf_open_virtual(&access, SFM_READ, &m_info, this));
    if (!m_file) throw std::runtime_error(sf_strerror(nullptr));
    constexpr int64_t day = 24 * 60 * 60;
    if (Channels() < 1 || Channels() > 2 || Rate() < 1000 || Rate() > 192000 || Frames() > day * Rate())
        throw std::runtime_error("its samples have a form that isn't played");
    if (Frames() <= 0) throw std::runtime_error("there are no samples in it");
}

int64_t SoundFile::Read(int16_t* to, int64_t frames) {
    if (m_hasEnded) return 0;
    // Packed sounds may go beyond what 16 bits hold: as whole numbers they would come out turned over.
    m_samples.resize(static_cast<size_t>(frames * Channels()));
    const int64_t got = std::max<int64_t>(sf_readf_float(m_file.get(), m_samples.data(), frames), 0);
    // Full scale is 32768: 0.5 becomes 16384, and 1.0 is held at 32767, the highest that fits.
    std::transform(m_samples.begin(), m_samples.begin() + got * Channels(), to, [](float sample) {
        return static_cast<int16_t>(std::lrint(std::clamp(sample * 32768, -32768.0f, 32767.0f)));
    });
    m_frame += got;
    if (got == frames) return got;
    // Unless the library reports an error, a quarter of a second may be missing without a warning:
    // 11025 frames at 44100 Hz.
    m_hasEnded = true;
    // Files made by cutting others may be short by one of their blocks.
    m_isDamaged = sf_error(m_file.get()) != SF_ERR_NO_ERROR || m_frame < Frames() - Rate() / 4;
    if (m_isDamaged)
        log::Warning(Format("{0} is damaged: it ends after {1:F1} s", m_name, static_cast<double>(m_frame) / Rate()));
    return got;
}

bool SoundFile::GoTo(int64_t frame) {
    // A damaged file refuses, so a loop ends there instead of starting over.
    if (m_isDamaged || sf_seek(m_file.get(), frame, SEEK_SET) != frame) return false;
    m_frame = frame;
    m_hasEnded = false;
    return true;
}

}  // namespace engine
