#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/math/Math.h"
#include "engine/render/Mesh.h"

/// A glTF file as the engine needs it: +x to the right, textures from the lowest row up. For Model.cpp.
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

struct Surface {
    std::string name, shader;
    Color color;
    std::vector<uint8_t> image;  // an encoded file; empty: none
    bool blended = false, cutOut = false, bothSides = false;
};

enum class Path { Position, Rotation, Scale };
struct Channel {
    int node = -1;
    Path path = Path::Position;
    std::vector<float> times;
    std::vector<Vec4> values;
    bool steps = false;
};
struct Animation {
    std::string name;
    bool loops = false;
    std::vector<Channel> channels;
};

struct File {
    std::vector<Node> nodes;
    std::vector<NamedMesh> meshes;
    std::vector<Skin> skins;
    std::vector<Surface> surfaces;
    std::vector<Animation> animations;
};

/// Gives the files that this one refers to.
using FileReader = std::function<std::optional<std::vector<uint8_t>>(const std::string& path)>;

/// Throws std::runtime_error with what is wrong.
File Read(std::span<const uint8_t> bytes, const std::string& folder, const FileReader& files);

}  // namespace engine::gltf
