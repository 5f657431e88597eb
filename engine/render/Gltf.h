#pragma once

#include <functional>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/math/Math.h"
#include "engine/render/Mesh.h"

/// A glTF file as the engine needs it: +x to the right, textures from the lowest row up, colours as a screen shows
/// them. For Model.cpp.
namespace engine::gltf {

struct Node {
    std::string name;
    int parent = -1;  // always an earlier one
    Vec3 position{0}, scale{1};
    Quat rotation = noRotation;
    int mesh = -1, skin = -1;
};

struct MeshPart {
    MeshData data;  // with one list of triangles
    int material = -1;
};
struct NamedMesh {
    std::string name;
    std::vector<MeshPart> parts;
};

struct Skin {
    std::vector<int> joints;  // nodes
    std::vector<Mat4> fromMesh;
};

/// An encoded image: within the file, or a file beside it.
struct Picture {
    std::string file;
    std::vector<uint8_t> bytes;
};

struct Surface {
    std::string name, shader;
    Color color, emission{0, 0, 0, 1};
    int picture = -1, emissionPicture = -1;
    float cutoff = 0;  // what is less opaque is left out
    bool blended = false, bothSides = false;
};

enum class Path { Position, Rotation, Scale };
struct Channel {
    int node = -1;
    Path path = Path::Position;
    std::vector<float> times;
    std::vector<Vec4> values;
    std::vector<Vec4> before, after;  // of a spline: its slopes at each key
    bool steps = false;
};
struct Animation {
    std::string name;
    bool loops = false;
    std::vector<Channel> channels;  // at least one
};

struct File {
    std::vector<Node> nodes;
    std::vector<NamedMesh> meshes;
    std::vector<Skin> skins;
    std::vector<Picture> pictures;
    std::vector<Surface> surfaces;
    std::vector<Animation> animations;
    std::set<std::string> ignored;     // features that the engine doesn't have
    std::vector<std::string> missing;  // parts that can't be shown, and why
};

/// Gives the files that this one refers to.
using FileReader = std::function<std::optional<std::vector<uint8_t>>(const std::string& path)>;

/// The name of a file in an address, where "%20" stands for a space.
std::string FileNameOf(const std::string& address);

/// Throws std::exception with what is wrong.
File Read(std::span<const uint8_t> bytes, const std::string& folder, const FileReader& files);

}  // namespace engine::gltf
