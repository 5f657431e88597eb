#pragma once

#include <array>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Math.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"
#include "engine/resource/Asset.h"

namespace engine {

/// How a surface is drawn: a shader with its values.
class Material : public Asset, public ShaderValues {
public:
    /// A name that no shader has gives the standard look, and is logged once.
    static AssetPtr<Material> Make(const std::string& shaderName);
    static AssetPtr<Material> Make(AssetPtr<Shader> shader, std::string name = "");
    /// The standard shader, after a line in the log, for a name that no shader has.
    static AssetPtr<Shader> FindShader(const std::string& name);
    AssetPtr<Material> Copy() const;

    const AssetPtr<Shader>& GetShader() const { return m_shader; }
    /// Keeps the values. Without a shader nothing is drawn.
    void SetShader(AssetPtr<Shader> shader);

    /// Set here or declared by the shader.
    bool HasProperty(PropertyId property) const;
    // Values of the shader where the material has none.
    float GetFloat(PropertyId property) const { return GetVector(property).x; }
    int GetInt(PropertyId property) const { return ToInt(static_cast<double>(GetVector(property).x)); }
    Vec4 GetVector(PropertyId property) const;
    Color GetColor(PropertyId property) const;
    AssetPtr<Texture> GetTexture(PropertyId property) const;

    // "_Color" and "_MainTex" with its "_MainTex_ST".
    Color GetColor() const { return GetColor(properties::color); }
    void SetColor(Color color) { ShaderValues::SetColor(properties::color, color); }
    using ShaderValues::SetColor;
    AssetPtr<Texture> MainTexture() const { return GetTexture(properties::mainTexture); }
    void SetMainTexture(AssetPtr<Texture> texture) { SetTexture(properties::mainTexture, std::move(texture)); }
    Vec2 MainTextureScale() const;
    void SetMainTextureScale(Vec2 scale);
    Vec2 MainTextureOffset() const;
    void SetMainTextureOffset(Vec2 offset);

    void SetKeyword(const std::string& keyword, bool on);
    bool HasKeyword(const std::string& keyword) const { return m_keywords.contains(keyword); }
    const std::set<std::string>& Keywords() const { return m_keywords; }

    /// The shader's own where the material has none; "RenderType" is "Opaque" or "Transparent".
    std::string Tag(const std::string& tag) const;
    void SetTag(const std::string& tag, std::string value);

    /// Surfaces are drawn in the order of their queues: 2000 is opaque, from 2501 on they are sorted from far to near.
    int Queue() const { return m_queue >= 0 ? m_queue : m_shader ? m_shader->state.queue : 2000; }
    /// -1 gives the order back to the shader.
    void SetQueue(int queue) {
        m_queue = queue;
        ++m_changes;
    }

    /// The same for all that look alike now, which are drawn together.
    uint64_t Look() const;

    static void Describe(TypeBuilder<Material>& type);

private:
    friend class Device;

    explicit Material(std::string name) : Asset(std::move(name)) {}

    AssetPtr<Shader> m_shader;
    std::set<std::string> m_keywords;
    std::vector<std::pair<std::string, std::string>> m_tags;
    int m_queue = -1;
    mutable uint64_t m_look = 0;
    mutable uint32_t m_lookAt = ~0u;  // changes
    // The programs for shader and keywords, kept until either changes; Device tells which is which.
    mutable std::array<const class Program*, 6> m_programs{};
    mutable uint32_t m_keywordChanges = 0;
};

}  // namespace engine
