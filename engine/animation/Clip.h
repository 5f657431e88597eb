#pragma once

#include <string>
#include <vector>

#include "engine/math/Math.h"
#include "engine/resource/Asset.h"

namespace engine {

template <class T>
class TypeBuilder;

/// What a clip does at its end.
enum class WrapMode { Once, Loop, PingPong, Hold };

/// A recorded motion of nodes, found by their names.
class Clip : public Asset {
public:
    static constexpr float samplesPerSecond = 30;  // or a little more, so that the last one is the end

    /// Samples from the start to the end at even steps; one sample stands for all, none leaves that part to the node.
    struct Track {
        std::string node;
        std::vector<Vec3> positions;
        std::vector<Quat> rotations;  // each nearer to the one before than its opposite is
        std::vector<Vec3> scales;
        std::string path;  // of the node in its own file: tells nodes of one name apart
        // Of all samples: from the parent, and the largest scale. The clip finds them.
        float farthest = 0, largest = 0;
    };

    Clip(std::string name, float length, std::vector<Track> tracks, WrapMode wrapMode = WrapMode::Once);
    AssetPtr<Clip> Copy(std::string newName) const;

    float Length() const { return m_length; }
    float SampleRate() const { return m_rate; }
    const std::vector<Track>& Tracks() const { return m_tracks; }

    WrapMode wrapMode;  // unless the player's state says otherwise

    static void Describe(TypeBuilder<Clip>& type);

private:
    float m_length, m_rate = 0;
    std::vector<Track> m_tracks;
};

}  // namespace engine
