#include "engine/render/Gltf.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <stdexcept>

#define TINYGLTF_IMPLEMENTATION
#define TINYGLTF_NO_STB_IMAGE
#define TINYGLTF_NO_STB_IMAGE_WRITE
#define TINYGLTF_NO_FS
#define TINYGLTF_NO_EXTERNAL_IMAGE
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <tiny_gltf.h>
#pragma GCC diagnostic pop

namespace engine::gltf {

namespace {

[[noreturn]] void Fail(const std::string& what) { throw std::runtime_error(what); }

template <class V>
const V& At(const std::vector<V>& list, int index, const char* what) {
    if (index < 0 || static_cast<size_t>(index) >= list.size()) Fail(std::string("there is no ") + what);
    return list[static_cast<size_t>(index)];
}

struct Numbers {
    int each = 1;  // of one element
    std::vector<float> list;
};

/// Whole numbers that stand for fractions become fractions.
Numbers ReadNumbers(const tinygltf::Model& model, int index) {
    const auto& accessor = At(model.accessors, index, "accessor");
    const auto& view = At(model.bufferViews, accessor.bufferView, "buffer view");
    const auto& buffer = At(model.buffers, view.buffer, "buffer").data;
    int each = tinygltf::GetNumComponentsInType(static_cast<uint32_t>(accessor.type));
    int size = tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(accessor.componentType));
    int stride = accessor.ByteStride(view);
    if (each < 1 || size < 1 || stride < each * size) Fail("an accessor has an unknown form");
    size_t start = view.byteOffset + accessor.byteOffset, element = static_cast<size_t>(each * size);
    if (accessor.count > 0 && (start > buffer.size() || buffer.size() - start < element ||
                               (buffer.size() - start - element) / static_cast<size_t>(stride) < accessor.count - 1))
        Fail("an accessor reaches beyond its buffer");

    Numbers numbers{each, {}};
    numbers.list.reserve(accessor.count * static_cast<size_t>(each));
    auto read = [&]<class T>(T, float whole) {
        for (size_t i = 0; i < accessor.count; ++i)
            for (size_t k = 0; k < static_cast<size_t>(each); ++k) {
                T number;
                std::memcpy(&number, &buffer[start + i * static_cast<size_t>(stride) + k * sizeof(T)], sizeof(T));
                numbers.list.push_back(static_cast<float>(number) / (accessor.normalized ? whole : 1));
            }
    };
    switch (accessor.componentType) {
        case TINYGLTF_COMPONENT_TYPE_FLOAT:
            read(float(), 1);
            break;
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
            read(uint8_t(), 255);
            break;
        case TINYGLTF_COMPONENT_TYPE_BYTE:
            read(int8_t(), 127);
            break;
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
            read(uint16_t(), 65535);
            break;
        case TINYGLTF_COMPONENT_TYPE_SHORT:
            read(int16_t(), 32767);
            break;
        default:
            Fail("an accessor has an unknown kind of numbers");
    }
    return numbers;
}

/// Up to four numbers each; missing ones are 0.
std::vector<Vec4> Vectors(const tinygltf::Model& model, int index) {
    auto [each, list] = ReadNumbers(model, index);
    if (each > 4) Fail("an accessor has too many numbers");
    std::vector<Vec4> vectors;
    for (size_t i = 0; i < list.size(); i += static_cast<size_t>(each)) {
        Vec4 vector(0);
        for (int k = 0; k < each; ++k) vector[k] = list[i + static_cast<size_t>(k)];
        vectors.push_back(vector);
    }
    return vectors;
}

std::vector<uint32_t> Indices(const tinygltf::Model& model, int index) {
    const auto& accessor = At(model.accessors, index, "accessor");
    std::vector<uint32_t> indices;
    if (accessor.componentType != TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT) {
        if (accessor.componentType == TINYGLTF_COMPONENT_TYPE_FLOAT) Fail("an index is no whole number");
        for (Vec4 value : Vectors(model, index)) indices.push_back(static_cast<uint32_t>(value.x));
        return indices;
    }
    // Floats can't hold all of them.
    const auto& view = At(model.bufferViews, accessor.bufferView, "buffer view");
    const auto& buffer = At(model.buffers, view.buffer, "buffer").data;
    size_t start = view.byteOffset + accessor.byteOffset;
    if (start > buffer.size() || (buffer.size() - start) / 4 < accessor.count)
        Fail("an accessor reaches beyond its buffer");
    indices.resize(accessor.count);
    if (accessor.count) std::memcpy(indices.data(), &buffer[start], accessor.count * 4);
    return indices;
}

/// glTF has +x to the left.
Vec3 Mirrored(Vec3 v) { return {-v.x, v.y, v.z}; }
Quat MirroredTurn(Vec4 q) { return Normalized(Quat(q.w, q.x, -q.y, -q.z)); }
Mat4 Mirrored(Mat4 matrix) {
    Mat4 mirror(1);
    mirror[0][0] = -1;
    return mirror * matrix * mirror;
}

std::vector<Mat4> Matrices(const tinygltf::Model& model, int index, size_t count) {
    auto [each, list] = ReadNumbers(model, index);
    if (each != 16 || list.size() < count * 16) Fail("a skin has too few matrices");
    std::vector<Mat4> matrices(count);
    for (size_t i = 0; i < count; ++i) {
        std::memcpy(&matrices[i][0][0], &list[i * 16], sizeof(Mat4));
        matrices[i] = Mirrored(matrices[i]);
    }
    return matrices;
}

BoneWeights Weights(Vec4 joints, Vec4 shares) {
    BoneWeights weights;
    float sum = shares.x + shares.y + shares.z + shares.w;
    if (sum <= 0) return weights;
    int rest = 255;
    for (int i = 3; i >= 0; --i) {
        auto k = static_cast<size_t>(i);
        if (!(joints[i] >= 0 && joints[i] <= 255)) Fail("a mesh has more than 256 bones");
        weights.bones[k] = static_cast<uint8_t>(joints[i]);
        int share = i == 0 ? rest : std::min(static_cast<int>(std::lround(shares[i] / sum * 255)), rest);
        weights.weights[k] = static_cast<uint8_t>(std::max(share, 0));
        rest -= share;
    }
    return weights;
}

void AddNormals(MeshData& data) {
    data.normals.assign(data.positions.size(), Vec3(0));
    const auto& triangles = data.parts.front();
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
        Vec3 out = glm::cross(data.positions[b] - data.positions[a], data.positions[c] - data.positions[a]);
        for (uint32_t corner : {a, b, c}) data.normals[corner] += out;
    }
    for (Vec3& normal : data.normals) normal = Normalized(normal);
}

MeshPart ReadPart(const tinygltf::Model& model, const tinygltf::Primitive& primitive) {
    if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1) Fail("only triangles can be drawn");
    auto list = [&](const char* name) {
        auto found = primitive.attributes.find(name);
        return found == primitive.attributes.end() ? std::vector<Vec4>() : Vectors(model, found->second);
    };
    MeshPart part;
    part.material = primitive.material;
    MeshData& data = part.data;
    for (Vec4 position : list("POSITION")) data.positions.push_back(Mirrored(Vec3(position)));
    for (Vec4 normal : list("NORMAL")) data.normals.push_back(Mirrored(Vec3(normal)));
    for (Vec4 uv : list("TEXCOORD_0")) data.uvs.emplace_back(uv.x, 1 - uv.y);
    for (Vec4 color : list("COLOR_0")) data.colors.push_back({color.x, color.y, color.z, color.w > 0 ? color.w : 1});
    auto joints = list("JOINTS_0"), shares = list("WEIGHTS_0");
    for (size_t i = 0; i < std::min(joints.size(), shares.size()); ++i)
        data.weights.push_back(Weights(joints[i], shares[i]));
    std::vector<uint32_t> triangles;
    if (primitive.indices >= 0) {
        triangles = Indices(model, primitive.indices);
    } else {
        triangles.resize(data.positions.size());
        for (size_t i = 0; i < triangles.size(); ++i) triangles[i] = static_cast<uint32_t>(i);
    }
    triangles.resize(triangles.size() / 3 * 3);
    // A front is counter-clockwise there, clockwise here.
    for (size_t i = 0; i < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
    for (uint32_t index : triangles)
        if (index >= data.positions.size()) Fail("a triangle has a corner that isn't there");
    data.parts.push_back(std::move(triangles));
    if (data.normals.empty()) AddNormals(data);
    return part;
}

Node ReadNode(const tinygltf::Node& from, size_t index) {
    Node node{from.name.empty() ? "Node" + std::to_string(index) : from.name};
    std::replace(node.name.begin(), node.name.end(), '/', '_');
    node.mesh = from.mesh;
    node.skin = from.skin;
    auto number = [](const std::vector<double>& list, size_t i) { return static_cast<float>(list[i]); };
    if (from.matrix.size() == 16) {
        Mat4 matrix(1);
        for (int i = 0; i < 16; ++i) matrix[i / 4][i % 4] = number(from.matrix, static_cast<size_t>(i));
        matrix = Mirrored(matrix);
        node.position = Vec3(matrix[3]);
        glm::mat3 turn(matrix);
        for (int axis = 0; axis < 3; ++axis) {
            node.scale[axis] = std::max(glm::length(turn[axis]), 1e-12f);
            turn[axis] /= node.scale[axis];
        }
        node.rotation = Normalized(glm::quat_cast(turn));
        return node;
    }
    const auto &t = from.translation, &r = from.rotation, &s = from.scale;
    if (t.size() == 3) node.position = Mirrored(Vec3(number(t, 0), number(t, 1), number(t, 2)));
    if (r.size() == 4) node.rotation = MirroredTurn({number(r, 0), number(r, 1), number(r, 2), number(r, 3)});
    if (s.size() == 3) node.scale = {number(s, 0), number(s, 1), number(s, 2)};
    return node;
}

/// Parents before children, and each node once; `places` tells where a node of the file has gone.
void AddNodes(const tinygltf::Model& model, int index, int parent, File& file, std::vector<int>& places,
              int depth = 0) {
    if (depth > 200) Fail("its nodes are nested too deeply");
    const auto& from = At(model.nodes, index, "node");
    int& place = places[static_cast<size_t>(index)];
    if (place >= 0) Fail("a node has two parents");
    place = static_cast<int>(file.nodes.size());
    Node node = ReadNode(from, static_cast<size_t>(index));
    node.parent = parent;
    file.nodes.push_back(std::move(node));
    int own = place;
    for (int child : from.children) AddNodes(model, child, own, file, places, depth + 1);
}

Surface ReadSurface(const tinygltf::Model& model, const tinygltf::Material& from) {
    Surface surface{from.name};
    const auto& color = from.pbrMetallicRoughness.baseColorFactor;
    if (color.size() == 4)
        surface.color = {static_cast<float>(color[0]), static_cast<float>(color[1]), static_cast<float>(color[2]),
                         static_cast<float>(color[3])};
    if (int texture = from.pbrMetallicRoughness.baseColorTexture.index; texture >= 0)
        surface.image = At(model.images, At(model.textures, texture, "texture").source, "image").image;
    surface.blended = from.alphaMode == "BLEND";
    surface.cutOut = from.alphaMode == "MASK";
    surface.bothSides = from.doubleSided;
    if (from.extras.Has("shader") && from.extras.Get("shader").IsString())
        surface.shader = from.extras.Get("shader").Get<std::string>();
    return surface;
}

Channel ReadChannel(const tinygltf::Model& model, const tinygltf::Animation& animation,
                    const tinygltf::AnimationChannel& from, const std::vector<int>& places) {
    Channel channel;
    if (from.target_node < 0 || from.target_path == "weights") return channel;
    channel.node = At(places, from.target_node, "node");
    channel.path = from.target_path == "translation" ? Path::Position
                   : from.target_path == "rotation"  ? Path::Rotation
                                                     : Path::Scale;
    const auto& sampler = At(animation.samplers, from.sampler, "sampler");
    for (Vec4 time : Vectors(model, sampler.input)) channel.times.push_back(time.x);
    auto values = Vectors(model, sampler.output);
    channel.steps = sampler.interpolation == "STEP";
    // A spline's keys have a slope before and after the value.
    size_t each = sampler.interpolation == "CUBICSPLINE" ? 3 : 1;
    if (channel.times.empty() || values.size() < channel.times.size() * each) Fail("an animation has too few values");
    if (!std::is_sorted(channel.times.begin(), channel.times.end())) Fail("the times of an animation are out of order");
    for (size_t i = 0; i < channel.times.size(); ++i) {
        Vec4 value = values[i * each + each / 2];
        if (channel.path == Path::Position) value.x = -value.x;
        if (channel.path == Path::Rotation) value = {value.x, -value.y, -value.z, value.w};
        channel.values.push_back(value);
    }
    return channel;
}

tinygltf::Model Parse(std::span<const uint8_t> bytes, const std::string& folder, const FileReader& files) {
    tinygltf::TinyGLTF loader;
    // Images are decoded where the textures are made.
    loader.SetImageLoader(
        [](tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* data, int size,
           void*) {
            image->image.assign(data, data + size);
            return true;
        },
        nullptr);
    tinygltf::FsCallbacks disk{};
    disk.user_data = const_cast<FileReader*>(&files);
    disk.FileExists = [](const std::string& path, void* reader) {
        return (*static_cast<const FileReader*>(reader))(path).has_value();
    };
    disk.ExpandFilePath = [](const std::string& path, void*) { return path; };
    disk.ReadWholeFile = [](std::vector<unsigned char>* out, std::string* error, const std::string& path,
                            void* reader) {
        auto read = (*static_cast<const FileReader*>(reader))(path);
        if (read)
            *out = std::move(*read);
        else if (error)
            *error += "there is no file " + path;
        return read.has_value();
    };
    disk.WriteWholeFile = [](std::string*, const std::string&, const std::vector<unsigned char>&, void*) {
        return false;
    };
    loader.SetFsCallbacks(disk);

    tinygltf::Model model;
    std::string error, warning;
    auto size = static_cast<unsigned int>(bytes.size());
    bool binary = bytes.size() >= 4 && std::memcmp(bytes.data(), "glTF", 4) == 0;
    bool good = binary ? loader.LoadBinaryFromMemory(&model, &error, &warning, bytes.data(), size, folder)
                       : loader.LoadASCIIFromString(&model, &error, &warning,
                                                    reinterpret_cast<const char*>(bytes.data()), size, folder);
    if (!good) Fail(error.empty() ? "it is no glTF file" : error.substr(0, error.find('\n')));
    return model;
}

}  // namespace

File Read(std::span<const uint8_t> bytes, const std::string& folder, const FileReader& files) {
    tinygltf::Model model = Parse(bytes, folder, files);
    File file;
    std::vector<int> places(model.nodes.size(), -1);
    if (!model.scenes.empty()) {
        for (int root : At(model.scenes, std::max(model.defaultScene, 0), "scene").nodes)
            AddNodes(model, root, -1, file, places);
    }
    for (const auto& from : model.meshes) {
        NamedMesh mesh{from.name, {}};
        for (const auto& primitive : from.primitives) mesh.parts.push_back(ReadPart(model, primitive));
        file.meshes.push_back(std::move(mesh));
    }
    for (const auto& from : model.skins) {
        Skin skin;
        for (int joint : from.joints) {
            skin.joints.push_back(At(places, joint, "joint"));
            if (skin.joints.back() < 0) Fail("a joint lies outside the scene");
        }
        skin.fromMesh.assign(from.joints.size(), Mat4(1));
        if (from.inverseBindMatrices >= 0)
            skin.fromMesh = Matrices(model, from.inverseBindMatrices, from.joints.size());
        file.skins.push_back(std::move(skin));
    }
    for (const auto& material : model.materials) file.surfaces.push_back(ReadSurface(model, material));
    for (const auto& from : model.animations) {
        Animation animation{from.name};
        animation.loops =
            from.extras.Has("loop") && from.extras.Get("loop").IsBool() && from.extras.Get("loop").Get<bool>();
        for (const auto& channel : from.channels) {
            Channel read = ReadChannel(model, from, channel, places);
            if (read.node >= 0) animation.channels.push_back(std::move(read));
        }
        file.animations.push_back(std::move(animation));
    }
    return file;
}

}  // namespace engine::gltf
