/*
 * Turns a decoded glTF file into a Model whose template can be instantiated. DecodeModel does the
 * parsing and lists the textures that lie beside the model; ReadModel then lets a Builder make
 * materials, take over the meshes and clips, and describe the nodes as JSON. Assets enter that
 * JSON as short names handed out by Name, and MakeTemplate looks them up again in m_assets while
 * it builds the body.
 */
#include "engine/render/Model.h"

#include <nlohmann/json.hpp>

#include <map>
#include <set>

#include "engine/animation/ClipHabits.h"
#include "engine/core/Log.h"
#include "engine/render/Material.h"
#include "engine/render/ModelData.h"
#include "engine/render/RenderFiles.h"

namespace engine {

namespace {

using Json = nlohmann::json;

/// Turns the parts of a file into assets and a template that refers to them.
class Builder {
public:
    Builder(Model& model, const ModelData& data, Resources& resources, AssetSource& source)
        : m_model(model), m_data(data), m_file(data.file), m_resources(resources), m_source(source) {}

    // Materials come first because MaterialName looks them up by index while the nodes are
    // described. All names must be handed out before MakeTemplate runs, since its lookup throws
    // for an unknown one.
    void Build() {
        const ClipHabits& habits = ClipHabits::Current();
        TellWhatIsMissing();
        for (const gltf::Surface& surface : m_file.surfaces) m_materials.push_back(MakeMaterial(surface));
        m_model.meshes = m_data.inOrder;
        m_model.clips = m_data.clips;
        // The clips are shared with the decoded data and changed in place. Habits can only switch
        // looping on; a clip that the file already marked as looping stays so.
        for (auto& clip : m_model.clips)
            if (habits.Loops(clip->name)) clip->wrapMode = WrapMode::Loop;
        // "Models/Hero" gives "Hero". Without a slash rfind returns npos, and npos + 1 is 0, so
        // the whole name is kept.
        std::string own = m_model.name.substr(m_model.name.rfind('/') + 1);
        Json root{{"name", own}, {"children", Json::array()}};
        if (!m_model.clips.empty()) root["components"] = Json::array({PlayerJson(habits)});
        std::vector<Json> nodes;
        for (const gltf::Node& node : m_file.nodes) nodes.push_back(NodeJson(node));
        // A node is complete before it moves into its parent's list: parents come first, so from the last one on.
        for (size_t i = nodes.size(); i-- > 0;) {
            int parent = m_file.nodes[i].parent;
            Json& list = (parent < 0 ? root : nodes[static_cast<size_t>(parent)])["children"];
            // Inserting at the front makes up for walking backwards: if nodes 3 and 5 share a
            // parent, 5 goes in first and 3 lands before it, which restores the file's order.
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

    /// Null for one that can't be had.
    AssetPtr<Texture> TextureOf(int number) {
        // A negative number means that the surface names no picture. One with a shared path comes
        // through Resources, the others were decoded with the model and may be null, in which case
        // the error has been logged already.
        if (number < 0) return nullptr;
        const ModelData::Picture& picture = m_data.pictures[static_cast<size_t>(number)];
        if (picture.shared.empty()) return picture.texture;
        auto shared = m_resources.LoadFor(m_source, picture.shared, typeid(Texture));
        // Several surfaces can show the same picture, so m_missing lets the error through once for
        // each number.
        if (!shared && m_missing.insert(number).second)
            log::Error("The model " + m_model.name + " misses its picture " +
                       m_file.pictures[static_cast<size_t>(number)].file);
        return std::static_pointer_cast<Texture>(shared);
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
        // Black emission ends the work here: the material gets neither the keyword nor the
        // emission picture, even if the surface names one.
        if (surface.emission == Color{0, 0, 0, 1}) return material;
        material->SetKeyword("GLOWING", true);
        material->SetColor(emission, surface.emission);
        if (auto texture = TextureOf(surface.emissionPicture)) material->SetTexture(emissionTexture, texture);
        return material;
    }

    std::string Name(AssetPtr<Asset> asset) {
        // The count of assets so far is the name: the first gets "0", the next "1". Nothing is
        // ever removed from m_assets, so no name comes twice.
        std::string name = std::to_string(m_assets.size());
        m_assets[name] = std::move(asset);
        return name;
    }

    Json PlayerJson(const ClipHabits& habits) {
        Json clips = Json::array();
        std::string first;
        // Walking the preferences from last to first lets the earliest one that the model has win.
        // With "idle" before "run" and both present, "run" is stored and then replaced by "idle".
        // If none matches, the default stays empty.
        for (auto name = habits.first.rbegin(); name != habits.first.rend(); ++name)
            for (auto& clip : m_model.clips)
                if (clip->name == *name) first = *name;
        for (auto& clip : m_model.clips) clips.push_back(Name(clip));
        return {{"type", "ClipPlayer"}, {"clips", clips}, {"defaultClip", first}};
    }

    std::string MeshName(const gltf::Node& node) {
        // An empty entry means that this pair has no name yet. Nodes with the same mesh and skin
        // get the same name and so share one mesh.
        std::string& name = m_meshes[{node.mesh, node.skin}];
        return name.empty() ? name = Name(m_data.meshes.at({node.mesh, node.skin})) : name;
    }

    Json NodeJson(const gltf::Node& node) {
        Vec3 turn = ToEuler(node.rotation);
        Json json{{"name", node.name},
                  {"position", {node.position.x, node.position.y, node.position.z}},
                  {"rotation", {turn.x, turn.y, turn.z}},
                  {"scale", {node.scale.x, node.scale.y, node.scale.z}},
                  {"children", Json::array()}};
        // Must skip the same nodes as ModelData::MakeMesh, which makes no mesh for them; otherwise
        // the lookup in MeshName would throw.
        if (node.mesh < 0 || m_file.meshes[static_cast<size_t>(node.mesh)].parts.empty()) return json;
        Json renderer{{"type", node.skin < 0 ? "MeshRenderer" : "SkinnedRenderer"}, {"mesh", MeshName(node)}};
        // One material for each part, in the order in which Join lays out the mesh's triangle
        // lists, so that list i is drawn with material i.
        for (const gltf::MeshPart& part : m_file.meshes.at(static_cast<size_t>(node.mesh)).parts)
            renderer["materials"].push_back(MaterialName(part.material));
        // The paths follow the order of the skin's joints, as the mesh's bones do, because vertex
        // weights refer to bones by their place in that list.
        if (node.skin >= 0)
            for (int joint : m_file.skins.at(static_cast<size_t>(node.skin)).joints)
                renderer["bones"].push_back(PathOf(m_file, joint));
        json["components"].push_back(std::move(renderer));
        return json;
    }

    std::string MaterialName(int index) {
        if (index >= static_cast<int>(m_materials.size())) throw std::runtime_error("there is no material");
        // A part without a material gets a new standard one each time, whereas those from the file
        // are registered once and shared.
        if (index < 0) return Name(Material::Make(Shader::Standard()));
        std::string& name = m_materialNames[index];
        return name.empty() ? name = Name(m_materials[static_cast<size_t>(index)]) : name;
    }

    Model& m_model;
    const ModelData& m_data;
    const gltf::File& m_file;
    Resources& m_resources;
    AssetSource& m_source;
    std::set<int> m_missing;  // pictures
    std::vector<AssetPtr<Material>> m_materials;
    std::map<std::string, AssetPtr<Asset>> m_assets;  // by the names that the template uses
    std::map<std::pair<int, int>, std::string> m_meshes;
    std::map<int, std::string> m_materialNames;
};

}  // namespace

DecodedFile DecodeModel(const std::string& file, Bytes bytes, AssetSource& source) {
    // The extension is cut off: "Models/Hero.glb" becomes "Models/Hero", from which asset names
    // and the folder are derived.
    auto data = std::make_shared<ModelData>(file.substr(0, file.rfind('.')), bytes, source);
    std::vector<AssetNeed> needs;
    for (const ModelData::Picture& picture : data->pictures)
        if (!picture.shared.empty()) needs.push_back({picture.shared, &typeid(Texture)});
    return {std::move(data), std::move(needs)};
}

AssetPtr<Model> ReadModel(const AssetFile& file, Resources& resources) {
    auto model = std::make_shared<Model>(file.path);
    Builder(*model, *file.Decoded<ModelData>(), resources, file.source).Build();
    return model;
}

}  // namespace engine
