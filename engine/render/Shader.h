#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/World.h"
#include "engine/math/Math.h"
#include "engine/render/Texture.h"
#include "engine/resource/Asset.h"

namespace engine {

/// The number of a shader property's name. Keep one where a property is set each frame.
class PropertyId {
public:
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}
    explicit PropertyId(int number) : number(number) {}

    const std::string& Name() const;
    /// What a shader reads where nobody has set the property.
    Vec4 Default() const;
    bool operator==(const PropertyId&) const = default;

    int number;
};

namespace properties {
extern const PropertyId color, mainTexture, mainTextureScaleOffset;
}

/// Values for shaders by property: of a material, of one renderer, or of all.
class ShaderValues {
public:
    void SetFloat(PropertyId property, float value) { SetVector(property, Vec4(value, 0, 0, 0)); }
    void SetInt(PropertyId property, int value) { SetFloat(property, static_cast<float>(value)); }
    void SetColor(PropertyId property, Color value) { SetVector(property, {value.r, value.g, value.b, value.a}); }
    void SetVector(PropertyId property, Vec4 value);
    void SetTexture(PropertyId property, AssetPtr<Texture> texture);

    /// Null when it isn't set.
    const Vec4* FindVector(PropertyId property) const;
    const AssetPtr<Texture>* FindTexture(PropertyId property) const;
    const std::vector<std::pair<PropertyId, AssetPtr<Texture>>>& Textures() const { return m_textures; }
    bool IsEmpty() const { return m_vectors.empty() && m_textures.empty(); }
    void Clear();

protected:
    /// Equal for equal values, in whatever order they were set.
    uint64_t Digest() const;
    uint32_t m_changes = 0;  // grows with every change

private:
    // Few enough to be walked.
    std::vector<std::pair<PropertyId, Vec4>> m_vectors;
    std::vector<std::pair<PropertyId, AssetPtr<Texture>>> m_textures;
};

enum class Blend { None, Alpha, Premultiplied, Add, Multiply };

/// What a shader wants beside its colours.
struct DrawState {
    int queue = 2000;
    Blend blend = Blend::None;
    bool depthWrite = true;
    bool depthTest = true;
    bool bothSides = false;
    bool backSides = false;  // only what faces away, as outlines do
};

/// A named way of drawing surfaces. "Shaders/Shaders.json" lists all names that the game uses; one without code of its
/// own there gets the standard look: lit, textured and tinted.
class Shader : public Asset {
public:
    explicit Shader(std::string name) : Asset(std::move(name)) {}

    /// Null for a name that is in no list.
    static AssetPtr<Shader> Find(const std::string& name);
    /// Lit by the scene's light. With the keyword "CUT_OUT" it leaves out what is less opaque than "_Cutoff", with
    /// "GLOWING" it adds "_EmissionColor" and "_EmissionTex".
    static const AssetPtr<Shader>& Standard();
    /// The same for other needs: blended with what lies behind, seen from both sides.
    static const AssetPtr<Shader>& Standard(bool blended, bool bothSides);
    /// Only texture times colour, as the UI needs it.
    static const AssetPtr<Shader>& Plain();

    /// Body of `vec4 Surface(Point p)` with what it needs before it; empty for the standard look. Blended surfaces may
    /// read what lies behind them: `sampler2D _Depth` is the picture's depth, and `mat4 _FromPicture` leads from the
    /// picture, -1 to 1 in each direction, into the world.
    std::string code;
    DrawState state;
    std::map<std::string, std::string> tags;
    ShaderValues defaults;
    /// Not used while the limit for all shaders is lower.
    int detail = 0;

    static void Describe(TypeBuilder<Shader>& type);
};

/// What all shaders see beside their material's values.
class ShaderGlobals final : public WorldModule, public ShaderValues {
public:
    explicit ShaderGlobals(World&) { ++m_keywordChanges; }
    static ShaderGlobals& Current() { return World::Current().Module<ShaderGlobals>(); }

    void SetKeyword(const std::string& keyword, bool on);
    bool HasKeyword(const std::string& keyword) const { return m_keywords.contains(keyword); }
    const std::set<std::string>& Keywords() const { return m_keywords; }

    /// Shaders that ask for more detail than this give way to the standard one.
    int DetailLimit() const { return m_detailLimit; }
    void SetDetailLimit(int limit);

    /// Grows whenever another program may be needed for a material, also with a new world.
    static uint32_t KeywordChanges() { return m_keywordChanges; }

private:
    std::set<std::string> m_keywords;
    int m_detailLimit = 1000;
    inline static uint32_t m_keywordChanges = 0;
};

}  // namespace engine
