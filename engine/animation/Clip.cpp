/*
 * Turns recorded samples into a clip that is ready to play: rotations get length 1, each track
 * learns its farthest position and largest scale, and the sample rate follows from the longest
 * track.
 */
#include "engine/animation/Clip.h"

#include <algorithm>

#include "engine/core/Describe.h"

namespace engine {

Clip::Clip(std::string name, float length, std::vector<Track> tracks, WrapMode wrapMode)
    : Asset(std::move(name)), wrapMode(wrapMode), m_length(std::max(length, 0.0f)), m_tracks(std::move(tracks)) {
    // Starting at 1 keeps the subtraction below from wrapping when there are no samples.
    size_t most = 1;
    for (Track& track : m_tracks) {
        for (Quat& rotation : track.rotations) rotation = Normalized(rotation);
        for (Vec3 position : track.positions) track.farthest = std::max(track.farthest, glm::length(position));
        for (Vec3 scale : track.scales)
            track.largest = std::max({track.largest, std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
        most = std::max({most, track.positions.size(), track.rotations.size(), track.scales.size()});
    }
    // 31 samples over 1 second are 30 steps, so the rate is 30. With length 0 it stays 0.
    if (m_length > 0) m_rate = static_cast<float>(most - 1) / m_length;
}

AssetPtr<Clip> Clip::Copy(std::string newName) const {
    return std::make_shared<Clip>(std::move(newName), m_length, m_tracks, wrapMode);
}

void Clip::Describe(TypeBuilder<Clip>& type) { type.Property<&Clip::Length>("length").Field<&Clip::wrapMode>(); }

}  // namespace engine
