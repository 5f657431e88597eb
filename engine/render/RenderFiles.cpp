/*
 * Teaches Resources to load textures, atlases, sprites, materials, models, their parts and
 * templates. AddRenderKinds registers decoders, which turn the bytes of a file into a tree or a
 * finished object, and readers, which make the asset from that. Sprites, meshes and clips are
 * parts of a larger file, which their readers load first. ShaderList fills its table from one list
 * of shaders. Malformed content throws, while a missing texture of a material or missing shader
 * code is a warning and the asset is still made.
 */
#include "engine/render/RenderFiles.h"

#include <nlohmann/json.hpp>

#include "engine/core/Log.h"
#include "engine/core/Tree.h"
#include "engine/render/Material.h"
#include "engine/render/Model.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"

namespace engine {

namespace {

using Json = nlohmann::json;

/// From one number to four.
Vec4 ReadVector(const Json& json) {
    // What isn't given stays 0, so 0.5 becomes (0.5, 0, 0, 0), and true counts as 1. An empty list
    // or one with more than four numbers throws.
    Vec4 value(0);
    if (json.is_number())
        value.x = json.get<float>();
    else if (json.is_boolean())
        value.x = json.get<bool>() ? 1.0f : 0.0f;
    else if (json.is_array() && !json.empty() && json.size() <= 4)
        for (size_t i = 0; i < json.size(); ++i) value[static_cast<int>(i)] = json[i].get<float>();
    else
        throw std::runtime_error("numbers were expected, not " + json.dump().substr(0, 60));
    // Three numbers are taken as a colour without alpha: [1, 0, 0] becomes (1, 0, 0, 1), while [1,
    // 0] keeps a w of 0.
    if (json.is_array() && json.size() == 3) value.w = 1;
    return value;
}

// A text names a texture, anything else has to be numbers. A texture that isn't found is entered
// as null, and ApplyValues then goes on to the next source.
void ReadValues(ShaderValues& values, const Json& json,
                const std::function<AssetPtr<Texture>(const std::string&)>& texture) {
    for (auto& [name, value] : json.items()) {
        if (value.is_string())
            values.SetTexture(name, texture(value.get<std::string>()));
        else
            values.SetVector(name, ReadVector(value));
    }
}

Blend ReadBlend(const std::string& name) {
    static const std::map<std::string, Blend> blends{{"none", Blend::None},
                                                     {"alpha", Blend::Alpha},
                                                     {"premultiplied", Blend::Premultiplied},
                                                     {"add", Blend::Add},
                                                     {"multiply", Blend::Multiply}};
    auto found = blends.find(name);
    if (found == blends.end()) throw std::runtime_error("there is no blend \"" + name + "\"");
    return found->second;
}

AssetPtr<Shader> ReadShader(const std::string& name, const Json& json, Resources& resources) {
    auto shader = std::make_shared<Shader>(name);
    shader->state.blend = ReadBlend(json.value("blend", "none"));
    // The blend decides what the file leaves open: opaque shaders get queue 2000 and write depth,
    // the others get 3000 and don't.
    bool opaque = shader->state.blend == Blend::None;
    shader->state.queue = json.value("queue", opaque ? 2000 : 3000);
    shader->state.depthWrite = json.value("depthWrite", opaque);
    shader->state.depthTest = json.value("depthTest", true);
    shader->state.bothSides = json.value("bothSides", false);
    shader->state.backSides = json.value("backSides", false);
    shader->detail = json.value("detail", 0);
    shader->tags = json.value("tags", std::map<std::string, std::string>());
    // Adds the tag only where the file hasn't set it, as emplace leaves an existing entry alone.
    shader->tags.emplace("RenderType", opaque ? "Opaque" : "Transparent");
    if (json.contains("values"))
        ReadValues(shader->defaults, json["values"],
                   [&](const std::string& path) { return resources.Load<Texture>(path); });
    if (json.contains("code")) {
        // The file gives the bare name: "Water" stands for "Shaders/Water.glsl".
        std::string file = "Shaders/" + json["code"].get<std::string>() + ".glsl";
        if (auto code = resources.Load<TextAsset>(file))
            shader->code = AsText(code->Bytes());
        else
            log::Warning("The shader " + name + " has no code: there is no " + file);
    }
    return shader;
}

// Only parses the file and lists the textures it names, with their type; ReadMaterial makes the
// material from the tree.
DecodedFile DecodeMaterial(const std::string& file, Bytes bytes, AssetSource&) {
    auto json = std::make_shared<Json>(ParseTree(file, AsText(bytes)));
    std::vector<AssetNeed> needs;
    if (json->contains("values"))
        for (auto& [name, value] : (*json)["values"].items())
            if (value.is_string()) needs.push_back({value.get<std::string>(), &typeid(Texture)});
    return {std::move(json), std::move(needs)};
}

AssetPtr<Material> ReadMaterial(const AssetFile& file, Resources& resources) {
    const std::string& path = file.path;
    const Json json = *file.Decoded<Json>();
    std::string shaderName = json.value("shader", std::string("Standard"));
    auto material = Material::Make(Material::FindShader(shaderName), path);
    material->SetQueue(json.value("queue", -1));
    for (const std::string& keyword : json.value("keywords", std::vector<std::string>()))
        material->SetKeyword(keyword, true);
    for (auto& [tag, value] : json.value("tags", std::map<std::string, std::string>())) material->SetTag(tag, value);
    // The test is needed because the tree is const, where [] must not be used with a key that
    // doesn't exist.
    if (json.contains("values"))
        ReadValues(*material, json["values"], [&](const std::string& texture) {
            // The cast isn't checked at run time, so the type asked for has to be the one cast to.
            // The same holds for the other loads here.
            auto found = std::static_pointer_cast<Texture>(resources.LoadFor(file.source, texture, typeid(Texture)));
            if (!found) log::Warning("The material " + path + " misses its texture " + texture);
            return found;
        });
    return material;
}

// A name without a dot comes back whole, since substr then takes everything.
std::string WithoutExtension(const std::string& file) { return file.substr(0, file.rfind('.')); }

DecodedFile DecodeTexture(const std::string& file, Bytes bytes, AssetSource&) {
    auto texture = Texture::FromFile(WithoutExtension(file), bytes);
    texture->wrap = Texture::Wrap::Repeat;
    texture->MakeMipmaps();
    return {std::move(texture), {}};
}

DecodedFile DecodeAtlas(const std::string& name, Bytes text, AssetSource& source) {
    Json json = ParseTree(name, AsText(text));
    // The texture is looked up beside the atlas: "ui/icons.atlas" with "icons.png" reads
    // "ui/icons.png".
    std::string file = FolderOf(name) + json.at("texture").get<std::string>();
    auto bytes = source.Read(file);
    if (!bytes) throw std::runtime_error("there is no texture " + file);
    auto texture = Texture::FromFile(file, *bytes);
    auto scale = json.value("scale", 1.0f);
    if (!(scale > 0)) throw std::runtime_error("the scale has to be above 0");
    if (scale > 1) texture->MakeMipmaps();
    auto atlas = std::make_shared<SpriteAtlas>(WithoutExtension(name));
    for (auto& [sprite, values] : json.at("sprites").items()) {
        auto box = values.at("rect").get<std::array<float, 4>>();
        auto borders = values.value("borders", std::array<float, 4>{});
        auto pivot = values.value("pivot", std::array<float, 2>{0.5f, 0.5f});
        // The rect is a corner followed by width and height. In a texture 256 wide, a sprite at
        // 200 with width 64 would end at 264 and throws, which rejects the whole atlas.
        if (box[0] < 0 || box[1] < 0 || box[0] + box[2] > texture->Size().x || box[1] + box[3] > texture->Size().y)
            throw std::runtime_error("the sprite " + sprite + " lies outside the texture");
        atlas->sprites[sprite] = std::make_shared<Sprite>(sprite, texture, Rect{box[0], box[1], box[2], box[3]},
                                                          Vec4(borders[0], borders[1], borders[2], borders[3]),
                                                          Vec2(pivot[0], pivot[1]), scale);
    }
    return {std::move(atlas), {}};
}

// Splits at the first colon: "ui/icons:sword" is the sprite "sword" of the atlas "ui/icons".
// Without the atlas the result is null.
AssetPtr<Sprite> ReadSprite(const AssetFile& file, Resources& resources) {
    const std::string& path = file.path;
    size_t colon = path.find(':');
    if (colon == std::string::npos) throw std::runtime_error("a sprite is named like \"atlas:sprite\"");
    auto atlas = std::static_pointer_cast<SpriteAtlas>(
        resources.LoadFrom(file.source, path.substr(0, colon), typeid(SpriteAtlas)));
    return atlas ? atlas->Find(path.substr(colon + 1)) : nullptr;
}

// One list for the decoder and all kinds read from models, so that an extension added here reaches
// each of them.
const std::vector<std::string> modelFiles{".glb", ".gltf"};

AssetPtr<Model> LoadModel(const AssetFile& file, Resources& resources) {
    // Without a colon, find gives npos and substr keeps the whole path, so this serves plain model
    // names too.
    return std::static_pointer_cast<Model>(
        resources.LoadFrom(file.source, file.path.substr(0, file.path.find(':')), typeid(Model)));
}

/// "Model:part", or the first part.
template <class T>
AssetReader PartOf(std::vector<AssetPtr<T>> Model::* list, Resources& resources) {
    // The member pointer picks the list, so meshes and clips share this reader. Of parts with the
    // same name the first wins, and a name that fits none gives null. Resources is captured by
    // reference and has to outlive the reader.
    return [list, &resources](const AssetFile& file) -> AssetPtr<Asset> {
        auto model = LoadModel(file, resources);
        size_t colon = file.path.find(':');
        if (model)
            for (auto& part : (*model).*list)
                if (colon == std::string::npos || part->name == file.path.substr(colon + 1)) return part;
        return nullptr;
    };
}

/// What a decoder has made is the asset.
template <class T>
AssetPtr<Asset> AsDecoded(const AssetFile& file) {
    return file.Decoded<T>();
}

}  // namespace

// Keeps the slash at the end, "ui/icons.atlas" giving "ui/". Without a slash, npos + 1 wraps to 0
// and the result is empty, so it can be put before a file name in either case.
std::string FolderOf(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

ShaderList::ShaderList(World& world) {
    auto& resources = world.Module<Resources>();
    auto list = resources.Load<TextAsset>("Shaders/Shaders");
    // Without a list there are simply no shaders here; that isn't reported as an error.
    if (!list) return;
    try {
        Json shaders = ParseTree(list->name, AsText(list->Bytes()));
        // Two rounds, because a second name may stand before the shader it means, and Find sees
        // only what has been entered. Each shader is read under a guard of its own, so that
        // messages name the one concerned. A second name whose shader isn't found is left out.
        for (auto& [name, json] : shaders.items())
            if (!json.is_string())
                World::Guarded("The shader " + name + " in Shaders/Shaders.json", [&, &name = name, &json = json] {
                    m_shaders[name] = ReadShader(name, json, resources);
                });
        // A text is a second name for that shader.
        for (auto& [name, json] : shaders.items())
            if (json.is_string())
                if (auto shader = Find(json.get<std::string>())) m_shaders[name] = shader;
    } catch (const std::exception& e) {
        log::Error(std::string("Shaders/Shaders.json is damaged: ") + e.what());
    }
}

AssetPtr<Shader> ShaderList::Find(const std::string& name) const {
    auto found = m_shaders.find(name);
    return found == m_shaders.end() ? nullptr : found->second;
}

void AddRenderKinds(Resources& resources) {
    for (const char* extension : {".png", ".jpg"}) resources.AddDecoder<Texture>(extension, DecodeTexture);
    resources.AddDecoder<SpriteAtlas>(".atlas", DecodeAtlas);
    resources.AddDecoder<Material>(".material", DecodeMaterial);
    for (const std::string& extension : modelFiles) resources.AddDecoder<Model>(extension, DecodeModel);

    resources.AddKind<Texture>({".png", ".jpg"}, AsDecoded<Texture>);
    resources.AddKind<SpriteAtlas>({".atlas"}, AsDecoded<SpriteAtlas>);
    // Sprites come from the same files as atlases, but by way of the atlas asset, so the sprites
    // of one atlas share its texture.
    resources.AddKind<Sprite>({".atlas"}, [&resources](const AssetFile& file) { return ReadSprite(file, resources); });
    resources.AddKind<Material>({".material"},
                                [&resources](const AssetFile& file) { return ReadMaterial(file, resources); });
    resources.AddKind<Model>(modelFiles, [&resources](const AssetFile& file) { return ReadModel(file, resources); });
    resources.AddKind<Mesh>(modelFiles, PartOf(&Model::meshes, resources));
    resources.AddKind<Clip>(modelFiles, PartOf(&Model::clips, resources));
    std::vector<std::string> templateFiles{".json"};
    templateFiles.insert(templateFiles.end(), modelFiles.begin(), modelFiles.end());
    // A template is either a tree in a .json file or the body of a model, told apart by the file's
    // name. Assets named in the tree are loaded with the template's own source. A model that can't
    // be had gives null.
    resources.AddKind<Template>(templateFiles, [&resources](const AssetFile& file) -> AssetPtr<Asset> {
        if (file.name.ends_with(".json"))
            return MakeTemplate(file.path, *file.Decoded<Json>(),
                                [&](const std::string& asset, const std::type_info& kind) {
                                    return resources.LoadFor(file.source, asset, kind);
                                });
        auto model = LoadModel(file, resources);
        return model ? model->body : nullptr;
    });
    AddWarmUps(resources);
}

}  // namespace engine
