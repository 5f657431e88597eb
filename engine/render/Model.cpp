#include "engine/render/Model.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "engine/animation/ClipHabits.h"
#include "engine/core/Log.h"
#include "engine/render/Gltf.h"
#include "engine/render/Material.h"
#include "engine/render/RenderFiles.h"

namespace engine {

namespace {

using Json = nlohmann::json;

constexpr float longestClip = 600;  // seconds

/// The channel's value at a time, between its keys.
Vec4 ValueAt(const gltf::Channel& channel, float time) {
    const auto& times = channel.times;
    auto next = static_cast<size_t>(std::upper_bound(times.begin(), times.end(), time) - times.begin());
    if (next == 0) return channel.values.front();
    if (next == times.size() || channel.steps) return channel.values[next - 1];
    float seconds = times[next] - times[next - 1], part = (time - times[next - 1]) / seconds;
    Vec4 from = channel.values[next - 1], to = channel.values[next];
    if (!channel.before.empty()) {
        float square = part * part, cube = square * part, share = 3 * square - 2 * cube;
        Vec4 slopes = channel.after[next - 1] * (cube - 2 * square + part) + channel.before[next] * (cube - square);
        return from * (1 - share) + to * share + slopes * seconds;
    }
    if (channel.path != gltf::Path::Rotation) return from + (to - from) * part;
    Quat turn = Slerp(Quat(from.w, from.x, from.y, from.z), Quat(to.w, to.x, to.y, to.z), part);
    return {turn.x, turn.y, turn.z, turn.w};
}

std::string PathOf(const gltf::File& file, int index) {
    const gltf::Node& node = file.nodes[static_cast<size_t>(index)];
    return node.parent < 0 ? node.name : PathOf(file, node.parent) + "/" + node.name;
}

template <class V>
void DropRepeats(std::vector<V>& samples) {
    if (std::all_of(samples.begin(), samples.end(), [&](const V& sample) { return sample == samples.front(); }))
        samples.resize(std::min(samples.size(), size_t{1}));
}

AssetPtr<Clip> MakeClip(const gltf::Animation& from, const gltf::File& file, const std::string& name,
                        WrapMode wrapMode) {
    float start = from.channels.front().times.front(), end = start;
    for (const gltf::Channel& channel : from.channels) {
        start = std::min(start, channel.times.front());
        end = std::max(end, channel.times.back());
    }
    float length = end - start;
    if (!(length <= longestClip)) throw std::runtime_error("the animation " + name + " is too long");
    auto steps = static_cast<size_t>(std::ceil(length * Clip::samplesPerSecond - 1e-3f));
    float step = steps ? length / static_cast<float>(steps) : 0;
    std::map<int, Clip::Track> tracks;
    for (const gltf::Channel& channel : from.channels) {
        Clip::Track& track = tracks[channel.node];
        track.node = file.nodes[static_cast<size_t>(channel.node)].name;
        track.path = PathOf(file, channel.node);
        for (size_t i = 0; i <= steps; ++i) {
            Vec4 value = ValueAt(channel, start + static_cast<float>(i) * step);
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

/// Turns the parts of a file into assets and a template that refers to them.
class Builder {
public:
    Builder(Model& model, gltf::File file, Resources& resources, AssetSource& source)
        : m_model(model), m_file(std::move(file)), m_resources(resources), m_source(source) {}

    void Build() {
        const ClipHabits& habits = ClipHabits::Current();
        TellWhatIsMissing();
        GiveNames();
        m_textures.resize(m_file.pictures.size());
        for (const gltf::Surface& surface : m_file.surfaces) m_materials.push_back(MakeMaterial(surface));
        std::string own = m_model.name.substr(m_model.name.rfind('/') + 1);
        for (const gltf::Animation& animation : m_file.animations) {
            std::string name = animation.name.empty() ? own : animation.name;
            bool loops = animation.loops || habits.Loops(name);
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
        m_model.body = MakeTemplate(
            m_model.name, root, [this](const std::string& name, const std::type_info&) { return m_assets.at(name); });
    }

private:
    void TellWhatIsMissing() const {
        for (const std::string& part : m_file.missing) log::Warning("The model " + m_model.name + " lacks " + part);
        std::string features;
        for (const std::string& feature : m_file.ignored) features += (features.empty() ? "" : ", ") + feature;
        if (!features.empty()) log::Warning("The model " + m_model.name + " is shown without its " + features);
    }

    /// The same names below one parent would make a path lead to the wrong node. Bones keep theirs: clips know them.
    void GiveNames() {
        std::vector<bool> isBone(m_file.nodes.size());
        for (const gltf::Skin& skin : m_file.skins)
            for (int joint : skin.joints)
                if (joint >= 0) isBone[static_cast<size_t>(joint)] = true;
        std::map<std::pair<int, std::string>, int> used;
        for (bool bones : {true, false})
            for (size_t i = 0; i < m_file.nodes.size(); ++i) {
                gltf::Node& node = m_file.nodes[i];
                if (isBone[i] != bones) continue;
                if (int before = used[{node.parent, node.name}]++) node.name += "_" + std::to_string(before + 1);
            }
    }

    /// Null for one that can't be had.
    AssetPtr<Texture> TextureOf(int picture) {
        if (picture < 0) return nullptr;
        auto& texture = m_textures[static_cast<size_t>(picture)];
        if (!texture) texture = LoadTexture(m_file.pictures[static_cast<size_t>(picture)], picture);
        return *texture;
    }

    AssetPtr<Texture> LoadTexture(const gltf::Picture& picture, int number) {
        std::string file = picture.file.empty() ? "" : FolderOf(m_model.name) + picture.file;
        // Models that lie beside the same picture share it.
        if (file.ends_with(".png") || file.ends_with(".jpg")) {
            auto shared = m_resources.LoadFor(m_source, file.substr(0, file.size() - 4), typeid(Texture));
            if (!shared) log::Error("The model " + m_model.name + " misses its picture " + picture.file);
            return std::static_pointer_cast<Texture>(shared);
        }
        try {
            auto bytes = file.empty() ? std::optional(picture.bytes) : m_source.Read(file);
            if (!bytes) throw std::runtime_error("there is no such file");
            auto texture = Texture::FromFile(m_model.name + ":" + std::to_string(number), *bytes);
            texture->wrap = Texture::Wrap::Repeat;
            texture->mipmaps = true;
            return texture;
        } catch (const std::exception& e) {
            std::string which = file.empty() ? "number " + std::to_string(number) : picture.file;
            log::Error("The model " + m_model.name + " misses its picture " + which + ": " + e.what());
            return nullptr;
        }
    }

    AssetPtr<Material> MakeMaterial(const gltf::Surface& surface) {
        static const PropertyId cutoff("_Cutoff"), emission("_EmissionColor"), emissionTexture("_EmissionTex");
        auto shader = surface.shader.empty() ? Shader::Standard(surface.blended, surface.bothSides)
                                             : Material::FindShader(surface.shader);
        auto material = Material::Make(shader, surface.name);
        material->SetColor(surface.color);
        if (auto texture = TextureOf(surface.picture)) material->SetMainTexture(texture);
        if (surface.cutoff > 0) {
            material->SetKeyword("CUT_OUT", true);
            material->SetFloat(cutoff, surface.cutoff);
        }
        if (surface.emission == Color{0, 0, 0, 1}) return material;
        material->SetKeyword("GLOWING", true);
        material->SetColor(emission, surface.emission);
        if (auto texture = TextureOf(surface.emissionPicture)) material->SetTexture(emissionTexture, texture);
        return material;
    }

    std::string Name(AssetPtr<Asset> asset) {
        std::string name = std::to_string(m_assets.size());
        m_assets[name] = std::move(asset);
        return name;
    }

    Json PlayerJson(const ClipHabits& habits) {
        Json clips = Json::array();
        std::string first;
        for (auto name = habits.first.rbegin(); name != habits.first.rend(); ++name)
            for (auto& clip : m_model.clips)
                if (clip->name == *name) first = *name;
        for (auto& clip : m_model.clips) clips.push_back(Name(clip));
        return {{"type", "ClipPlayer"}, {"clips", clips}, {"defaultClip", first}};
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
        if (node.mesh < 0 || m_file.meshes[static_cast<size_t>(node.mesh)].parts.empty()) return json;
        Json renderer{{"type", node.skin < 0 ? "MeshRenderer" : "SkinnedRenderer"}, {"mesh", MeshName(node)}};
        for (const gltf::MeshPart& part : m_file.meshes.at(static_cast<size_t>(node.mesh)).parts)
            renderer["materials"].push_back(MaterialName(part.material));
        if (node.skin >= 0)
            for (int joint : m_file.skins.at(static_cast<size_t>(node.skin)).joints)
                renderer["bones"].push_back(PathOf(m_file, joint));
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
    Resources& m_resources;
    AssetSource& m_source;
    std::vector<std::optional<AssetPtr<Texture>>> m_textures;  // by picture, once asked for
    std::vector<AssetPtr<Material>> m_materials;
    std::map<std::string, AssetPtr<Asset>> m_assets;  // by the names that the template uses
    std::map<std::pair<int, int>, std::string> m_meshes;
    std::map<int, std::string> m_materialNames;
};

}  // namespace

AssetPtr<Model> ReadModel(const std::string& path, std::span<const uint8_t> bytes, Resources& resources,
                          AssetSource& source) {
    auto model = std::make_shared<Model>(path);
    gltf::File file =
        gltf::Read(bytes, FolderOf(path), [&source](const std::string& name) { return source.Read(name); });
    Builder(*model, std::move(file), resources, source).Build();
    return model;
}

}  // namespace engine
