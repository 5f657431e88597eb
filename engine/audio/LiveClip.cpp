/*
 * Passes samples from whoever makes them to the voice that plays them, through one queue under a
 * lock. The clip and its readers share the queue, so a reader can go on when the clip is gone.
 * Reading takes samples out for good, which is why there is no going back and a second reader
 * would get only what the first left.
 */
#include "engine/audio/LiveClip.h"

#include <algorithm>
#include <limits>

namespace engine {

class LiveClip::Reader final : public SoundReader {
public:
    Reader(std::shared_ptr<Queue> queue, int channels) : m_queue(std::move(queue)), m_channels(channels) {}

    int64_t Read(int16_t* to, int64_t frames) override {
        std::lock_guard guard(m_queue->lock);
        auto& samples = m_queue->samples;
        // It never waits: it gives the whole frames that are there, and 0 from an empty queue.
        frames = std::min(frames, static_cast<int64_t>(samples.size()) / m_channels);
        const auto end = samples.begin() + frames * m_channels;
        std::copy(samples.begin(), end, to);
        samples.erase(samples.begin(), end);
        return frames;
    }
    bool HasEnded() const override {
        std::lock_guard guard(m_queue->lock);
        // An empty queue alone only means that the next samples are late.
        return m_queue->finished && m_queue->samples.empty();
    }
    bool GoTo(int64_t) override { return false; }

private:
    std::shared_ptr<Queue> m_queue;
    int m_channels;
};

LiveClip::LiveClip(std::string name, int rate, int channels)
    : AudioClip(std::move(name), rate, channels), m_queue(std::make_shared<Queue>()) {}

void LiveClip::Add(std::span<const int16_t> samples) {
    std::lock_guard guard(m_queue->lock);
    // Nothing comes after the end, so the length that `Seconds` tells from then on stays true.
    if (m_queue->finished) return;
    // Cuts off an incomplete frame: of 7 samples for two channels 6 are taken. An odd one would
    // swap left and right for all that follows.
    samples = samples.first(samples.size() - samples.size() % static_cast<size_t>(Channels()));
    m_queue->samples.insert(m_queue->samples.end(), samples.begin(), samples.end());
    m_queue->added += static_cast<int64_t>(samples.size()) / Channels();
}

void LiveClip::Finish() {
    std::lock_guard guard(m_queue->lock);
    m_queue->finished = true;
}

double LiveClip::Ahead() const {
    std::lock_guard guard(m_queue->lock);
    return static_cast<double>(m_queue->samples.size()) / (Rate() * Channels());
}

float LiveClip::Seconds() const {
    std::lock_guard guard(m_queue->lock);
    if (!m_queue->finished) return std::numeric_limits<float>::infinity();
    // Counts all frames ever added, also those that a reader has already taken out.
    return static_cast<float>(m_queue->added) / static_cast<float>(Rate());
}

std::unique_ptr<SoundReader> LiveClip::Open() const { return std::make_unique<Reader>(m_queue, Channels()); }

}  // namespace engine
