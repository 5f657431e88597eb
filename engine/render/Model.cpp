#include "engine/render/Model.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/core/Log.h"
#include "engine/render/Gltf.h"
#include "engine/render/Material.h"
#include "engine/render/RenderFiles.h"

namespace engine {

namespace {

using Json = nlohmann::json;

constexpr float longestClip = 600;  // seconds

/// What animations don't say about themselves: "Models/Clips.json" has {"loops": [names], "first": [names]}.
struct ClipHabits {
    std::vector<std::string> loops, first;

    explicit ClipHabits(Resources& resources) {
        auto text = resources.Load<TextAsset>("Models/Clips");
        if (!text) return;
        auto bytes = text->Bytes();
        Json json = Json::parse(bytes, nullptr, true, true);
        loops = json.value("loops", loops);
        first = json.value("first", first);
    }
};

/// The channel's value at a time, between its keys.
Vec4 ValueAt(const gltf::Channel& channel, float time) {
    const auto& times = channel.times;
    auto next = static_cast<size_t>(std::upper_bound(times.begin(), times.end(), time) - times.begin());
    if (next == 0) return channel.values.front();
    if (next == times.size() || channel.steps) return channel.values[next - 1];
    float part = (time - times[next - 1]) / (times[next] - times[next - 1]);
    Vec4 from = channel.values[next - 1], to = channel.values[next];
    if (channel.path != gltf::Path::Rotation) return from + (to - from) * part;
    Quat turn = Slerp(Quat(from.w, from.x, from.y, from.z), Quat(to.w, to.x, to.y, to.z), part);
    return {turn.x, turn.y, turn.z, turn.w};
}

template <class V>
void DropRepeats(std::vector<V>& samples) {
    if (std::all_of(samples.begin(), samples.end(), [&](const V& sample) { return sample == samples.front(); }))
        samples.resize(std::min(samples.size(), size_t{1}));
}

AssetPtr<Clip> MakeClip(const gltf::Animation& from, const gltf::File& file, const std::string& name,
                        WrapMode wrapMode) {
    float length = 0;
    for (const gltf::Channel& channel : from.channels) length = std::max(length, channel.times.back());
    if (!(length <= longestClip)) throw std::runtime_error("the animation " + name + " is too long");
    auto count = static_cast<size_t>(std::ceil(length * Clip::samplesPerSecond - 1e-3f)) + 1;
    std::map<int, Clip::Track> tracks;
    for (const gltf::Channel& channel : from.channels) {
        Clip::Track& track = tracks[channel.node];
        track.node = file.nodes[static_cast<size_t>(channel.node)].name;
        for (size_t i = 0; i < count; ++i) {
            Vec4 value = ValueAt(channel, std::min(static_cast<float>(i) / Clip::samplesPerSecond, length));
            if (channel.path == gltf::Path::Position) {
                track.positions.emplace_back(value);
            } else if (channel.path == gltf::Path::Scale) {
                track.scales.emplace_back(value);
            } else {
                Quat turn(value.w, value.x, value.y, value.z);
                if (!track.rotations.empty() && glm::dot(track.rotations.back(), turn) < 0) turn = -turn;
                track.rotations.push_back(turn);
            }
        }
        DropRepeats(track.positions);
        DropRepeats(track.scales);
        DropRepeats(track.rotations);
    }
    std::vector<Clip::Track> list;
    for (auto& [node, track] : tracks) list.push_back(std::move(track));
    return std::make_shared<Clip>(name, length, std::move(list), wrapMode);
}

template <class V>
void Append(std::vector<V>& to, const std::vector<V>& from, size_t before, size_t count, V otherwise) {
    if (from.empty() && to.empty()) return;
    to.resize(before, otherwise);
    to.insert(to.end(), from.begin(), from.end());
    to.resize(before + count, otherwise);
}

/// One mesh with a list of triangles for each of the file's parts.
MeshData Join(const std::vector<gltf::MeshPart>& parts) {
    MeshData all;
    for (const gltf::MeshPart& part : parts) {
        size_t before = all.positions.size(), count = part.data.positions.size();
        Append(all.positions, part.data.positions, before, count, Vec3(0));
        Append(all.normals, part.data.normals, before, count, Vec3(0));
        Append(all.uvs, part.data.uvs, before, count, Vec2(0));
        Append(all.colors, part.data.colors, before, count, Color());
        Append(all.weights, part.data.weights, before, count, BoneWeights());
        std::vector<uint32_t> triangles = part.data.parts.front();
        for (uint32_t& index : triangles) index += static_cast<uint32_t>(before);
        all.parts.push_back(std::move(triangles));
    }
    return all;
}

AssetPtr<Material> MakeMaterial(const gltf::Surface& surface, const std::string& path) {
    auto shader = surface.shader.empty() ? Shader::Standard(surface.blended, surface.bothSides)
                                         : Material::FindShader(surface.shader);
    auto material = Material::Make(shader, surface.name);
    material->SetColor(surface.color);
    material->SetKeyword("CUT_OUT", surface.cutOut);
    if (surface.image.empty()) return material;
    try {
        auto texture = Texture::FromFile(path + ":" + surface.name, surface.image);
        texture->wrap = Texture::Wrap::Repeat;
        texture->mipmaps = true;
        material->SetMainTexture(texture);
    } catch (const std::exception& e) {
        log::Error("The texture of " + surface.name + " in the model " + path + " is damaged: " + e.what());
    }
    return material;
}

/// Turns the parts of a file into assets and a template that refers to them.
class Builder {
public:
    Builder(Model& model, gltf::File file) : m_model(model), m_file(std::move(file)) {}

    void Build(const ClipHabits& habits) {
        // The same names below one parent would make a path lead to the wrong node.
        std::map<std::pair<int, std::string>, int> used;
        for (gltf::Node& node : m_file.nodes)
            if (int before = used[{node.parent, node.name}]++) node.name += "_" + std::to_string(before + 1);
        for (const gltf::Surface& surface : m_file.surfaces) m_materials.push_back(MakeMaterial(surface, m_model.name));
        std::string own = m_model.name.substr(m_model.name.rfind('/') + 1);
        for (const gltf::Animation& animation : m_file.animations) {
            std::string name = animation.name.empty() ? own : animation.name;
            bool loops =
                animation.loops || std::find(habits.loops.begin(), habits.loops.end(), name) != habits.loops.end();
            m_model.clips.push_back(MakeClip(animation, m_file, name, loops ? WrapMode::Loop : WrapMode::Once));
        }
        Json root{{"name", own}, {"children", Json::array()}};
        if (!m_model.clips.empty()) root["components"] = Json::array({PlayerJson(habits)});
        std::vector<Json> nodes;
        for (const gltf::Node& node : m_file.nodes) nodes.push_back(NodeJson(node));
        // A node is complete before it moves into its parent's list: parents come first, so from the last one on.
        for (size_t i = nodes.size(); i-- > 0;) {
            int parent = m_file.nodes[i].parent;
            Json& list = (parent < 0 ? root : nodes[static_cast<size_t>(parent)])["children"];
            list.insert(list.begin(), std::move(nodes[i]));
        }
        m_model.body = ReadTemplate(m_model.name, root.dump(), [this](const std::string& name, const std::type_info&) {
            return m_assets.at(name);
        });
    }

private:
    std::string Name(AssetPtr<Asset> asset) {
        std::string name = std::to_string(m_assets.size());
        m_assets[name] = std::move(asset);
        return name;
    }

    Json PlayerJson(const ClipHabits& habits) {
        Json clips = Json::array();
        std::string first = m_model.clips.front()->name;
        for (auto name = habits.first.rbegin(); name != habits.first.rend(); ++name)
            for (auto& clip : m_model.clips)
                if (clip->name == *name) first = *name;
        for (auto& clip : m_model.clips) clips.push_back(Name(clip));
        return {{"type", "ClipPlayer"}, {"clips", clips}, {"defaultClip", first}};
    }

    std::string PathOf(int index) const {
        const gltf::Node& node = m_file.nodes[static_cast<size_t>(index)];
        return node.parent < 0 ? node.name : PathOf(node.parent) + "/" + node.name;
    }

    /// A mesh with another skin is another mesh.
    std::string MeshName(const gltf::Node& node) {
        std::string& name = m_meshes[{node.mesh, node.skin}];
        if (!name.empty()) return name;
        const gltf::NamedMesh& from = m_file.meshes.at(static_cast<size_t>(node.mesh));
        std::vector<Bone> bones;
        if (node.skin >= 0) {
            const gltf::Skin& skin = m_file.skins.at(static_cast<size_t>(node.skin));
            for (size_t i = 0; i < skin.joints.size(); ++i)
                bones.push_back({m_file.nodes[static_cast<size_t>(skin.joints[i])].name, skin.fromMesh[i]});
        }
        MeshData data = Join(from.parts);
        if (bones.empty()) data.weights.clear();
        m_model.meshes.push_back(
            std::make_shared<Mesh>(from.name.empty() ? node.name : from.name, std::move(data), bones));
        return name = Name(m_model.meshes.back());
    }

    Json NodeJson(const gltf::Node& node) {
        Vec3 turn = ToEuler(node.rotation);
        Json json{{"name", node.name},
                  {"position", {node.position.x, node.position.y, node.position.z}},
                  {"rotation", {turn.x, turn.y, turn.z}},
                  {"scale", {node.scale.x, node.scale.y, node.scale.z}},
                  {"children", Json::array()}};
        if (node.mesh < 0) return json;
        Json renderer{{"type", node.skin < 0 ? "MeshRenderer" : "SkinnedRenderer"}, {"mesh", MeshName(node)}};
        for (const gltf::MeshPart& part : m_file.meshes.at(static_cast<size_t>(node.mesh)).parts)
            renderer["materials"].push_back(MaterialName(part.material));
        if (node.skin >= 0)
            for (int joint : m_file.skins.at(static_cast<size_t>(node.skin)).joints)
                renderer["bones"].push_back(PathOf(joint));
        json["components"].push_back(std::move(renderer));
        return json;
    }

    std::string MaterialName(int index) {
        if (index >= static_cast<int>(m_materials.size())) throw std::runtime_error("there is no material");
        if (index < 0) return Name(Material::Make(Shader::Standard()));
        std::string& name = m_materialNames[index];
        return name.empty() ? name = Name(m_materials[static_cast<size_t>(index)]) : name;
    }

    Model& m_model;
    gltf::File m_file;
    std::vector<AssetPtr<Material>> m_materials;
    std::map<std::string, AssetPtr<Asset>> m_assets;  // by the names that the template's text uses
    std::map<std::pair<int, int>, std::string> m_meshes;
    std::map<int, std::string> m_materialNames;
};

}  // namespace

AssetPtr<Model> ReadModel(const std::string& path, std::span<const uint8_t> bytes, Resources& resources,
                          AssetSource& source) {
    auto model = std::make_shared<Model>(path);
    gltf::File file =
        gltf::Read(bytes, FolderOf(path), [&source](const std::string& name) { return source.Read(name); });
    Builder(*model, std::move(file)).Build(ClipHabits(resources));
    return model;
}

}  // namespace engine
