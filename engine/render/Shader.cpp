/*
 * Numbers the names of shader properties, stores values under these numbers and provides the
 * built-in shaders. The table of names is shared by all worlds and only grows, so a number keeps
 * its meaning; listed shaders are looked up in the current world. Changes to values, keywords and
 * the detail limit are counted, so that users can compare a number instead of the contents.
 */
#include "engine/render/Shader.h"

#include <nlohmann/json.hpp>

#include <bit>
#include <deque>
#include <mutex>
#include <unordered_map>

#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/render/RenderFiles.h"
#include "engine/resource/Resources.h"

namespace engine {

namespace {

struct Names {
    struct Property {
        std::string name;
        Vec4 otherwise;
    };
    std::unordered_map<std::string, int> numbers;
    // A deque doesn't move its elements when it grows at the end, so the references that Name()
    // returns stay valid.
    std::deque<Property> list;  // by number
};

// Made on first use, so that constants in any source file can register names before main, and
// never destroyed, so that they still work at exit.
Names& AllNames() {
    static Names& names = *new Names;
    return names;
}

}  // namespace

PropertyId::PropertyId(std::string_view name) {
    Names& names = AllNames();
    // The next free number is the list's length: the third new name gets 2. For a known name
    // emplace changes nothing and yields its old number.
    auto [entry, isNew] = names.numbers.emplace(name, static_cast<int>(names.list.size()));
    number = entry->second;
    if (!isNew) return;
    float otherwise = name == "_Color" || name == "_TintColor" ? 1.0f : name == "_Cutoff" ? 0.5f : 0.0f;
    // Scale 1 and offset 0 leave texture coordinates as they are, and a colour of ones leaves a
    // product unchanged.
    names.list.push_back({std::string(name), name.ends_with("_ST") ? Vec4(1, 1, 0, 0) : Vec4(otherwise)});
}

// A number that was never given out, negative ones included, makes at() throw.
const std::string& PropertyId::Name() const { return AllNames().list.at(static_cast<size_t>(number)).name; }
Vec4 PropertyId::Default() const { return AllNames().list.at(static_cast<size_t>(number)).otherwise; }

namespace properties {
const PropertyId color("_Color"), mainTexture("_MainTex"), mainTextureScaleOffset("_MainTex_ST");
}

void ShaderValues::SetVector(PropertyId property, Vec4 value) {
    for (auto& [known, old] : m_vectors) {
        if (known != property) continue;
        // Setting an equal value again, as may happen each frame, doesn't count as a change.
        if (old != value) ++m_changes;
        old = value;
        return;
    }
    ++m_changes;
    m_vectors.emplace_back(property, value);
}

void ShaderValues::SetTexture(PropertyId property, AssetPtr<Texture> texture) {
    ++m_changes;
    for (auto& [known, old] : m_textures)
        if (known == property) return void(old = std::move(texture));
    m_textures.emplace_back(property, std::move(texture));
}

// The pointer leads into the vector: adding another property or clearing may invalidate it.
const Vec4* ShaderValues::FindVector(PropertyId property) const {
    for (auto& [known, value] : m_vectors)
        if (known == property) return &value;
    return nullptr;
}

const AssetPtr<Texture>* ShaderValues::FindTexture(PropertyId property) const {
    for (auto& [known, texture] : m_textures)
        if (known == property) return &texture;
    return nullptr;
}

// Adding up the entries makes their order irrelevant, while mixing in the number tells equal
// values of different properties apart. Inverting it for textures keeps them from resembling
// vectors of the same property. Textures count by address, so a digest means nothing in another
// run.
uint64_t ShaderValues::Digest() const {
    uint64_t digest = 0;
    for (auto& [property, value] : m_vectors) {
        uint64_t own = Mixed(static_cast<uint64_t>(property.number));
        for (int i = 0; i < 4; ++i) own = Mixed(own ^ std::bit_cast<uint32_t>(value[i]));
        digest += own;
    }
    for (auto& [property, texture] : m_textures)
        digest += Mixed(Mixed(~static_cast<uint64_t>(property.number)) ^ reinterpret_cast<uintptr_t>(texture.get()));
    return digest;
}

void ShaderValues::Clear() {
    ++m_changes;
    m_vectors.clear();
    m_textures.clear();
}

const AssetPtr<Shader>& Shader::Standard() { return Standard(false, false); }

const AssetPtr<Shader>& Shader::Standard(bool blended, bool bothSides) {
    auto make = [](const char* name, bool blends, bool both) {
        auto shader = std::make_shared<Shader>(name);
        shader->state.bothSides = both;
        shader->tags["RenderType"] = blends ? "Transparent" : "Opaque";
        if (!blends) return shader;
        shader->state.queue = 3000;
        shader->state.blend = Blend::Alpha;
        shader->state.depthWrite = false;
        return shader;
    };
    static const AssetPtr<Shader> shaders[] = {make("Standard", false, false), make("Standard Both Sides", false, true),
                                               make("Standard Blended", true, false),
                                               make("Standard Blended Both Sides", true, true)};
    // The order of the array must fit this sum: blended and seen from both sides is 2 + 1 = 3, the
    // last one.
    return shaders[(blended ? 2 : 0) + (bothSides ? 1 : 0)];
}

const AssetPtr<Shader>& Shader::Plain() {
    static const auto shader = [] {
        auto made = std::make_shared<Shader>("Plain");
        made->code = "vec4 Surface(Point p) { return MainTexture(p.uv) * _Color * p.color; }\n";
        made->state = {.queue = 3000, .blend = Blend::Alpha, .depthWrite = false, .bothSides = true};
        made->tags["RenderType"] = "Transparent";
        return made;
    }();
    return shader;
}

// The built-in names come first, so a listed shader of the same name isn't reached from here.
AssetPtr<Shader> Shader::Find(const std::string& name) {
    for (auto& shader : {Standard(), Standard(false, true), Standard(true, false), Standard(true, true), Plain()})
        if (name == shader->name) return shader;
    return World::Current().Module<ShaderList>().Find(name);
}

void ShaderGlobals::SetKeyword(const std::string& keyword, bool on) {
    // Only a real switch counts: turning on a keyword that is already on changes nothing.
    if (on ? m_keywords.insert(keyword).second : m_keywords.erase(keyword) > 0) ++m_keywordChanges;
}

void ShaderGlobals::SetDetailLimit(int limit) {
    // Counted with the keywords, because a new limit can also call for another program.
    if (limit != m_detailLimit) ++m_keywordChanges;
    m_detailLimit = limit;
}

void Shader::Describe(TypeBuilder<Shader>& type) { type.Method<&Shader::Find>(); }

}  // namespace engine
