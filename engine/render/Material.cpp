/*
 * Joins a shader with the values, keywords, tags and queue that a material sets over it. Reading
 * asks the material first and the shader second; a vector that neither has comes from the
 * property's own default. A new shader or a changed keyword drops the kept programs and raises
 * m_changes, which tells Look that its stored number is out of date.
 */
#include "engine/render/Material.h"

#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/render/RenderFiles.h"

namespace engine {

AssetPtr<Shader> Material::FindShader(const std::string& name) {
    if (auto found = Shader::Find(name)) return found;
    if (World::Current().Module<ShaderList>().IsNews("shader " + name))
        log::Warning("There is no shader " + name + ": the standard one takes its place");
    return Shader::Standard();
}

// The material keeps the requested name even when the standard shader stands in for a missing one.
AssetPtr<Material> Material::Make(const std::string& shaderName) { return Make(FindShader(shaderName), shaderName); }

AssetPtr<Material> Material::Make(AssetPtr<Shader> shader, std::string name) {
    AssetPtr<Material> material(new Material(std::move(name)));
    material->m_shader = std::move(shader);
    return material;
}

AssetPtr<Material> Material::Copy() const {
    auto copy = Make(m_shader, name);
    // The cast limits the assignment to the values of the base class. Programs and look aren't
    // carried over: m_lookAt starts at ~0, so the copy works out its own look.
    static_cast<ShaderValues&>(*copy) = *this;
    copy->m_keywords = m_keywords;
    copy->m_tags = m_tags;
    copy->m_queue = m_queue;
    return copy;
}

void Material::SetShader(AssetPtr<Shader> shader) {
    m_shader = std::move(shader);
    m_programs = {};
    ++m_changes;
}

bool Material::HasProperty(PropertyId property) const {
    auto has = [property](const ShaderValues& values) {
        return values.FindVector(property) || values.FindTexture(property);
    };
    // The colour and the main texture count for any material, even without a shader. The shader's
    // code is searched last, as a property may be used there without a default.
    return property == properties::color || property == properties::mainTexture || has(*this) ||
           (m_shader && (has(m_shader->defaults) || m_shader->code.find(property.Name()) != std::string::npos));
}

Vec4 Material::GetVector(PropertyId property) const {
    const Vec4* found = FindVector(property);
    if (!found && m_shader) found = m_shader->defaults.FindVector(property);
    return found ? *found : property.Default();
}

Color Material::GetColor(PropertyId property) const {
    Vec4 value = GetVector(property);
    return {value.x, value.y, value.z, value.w};
}

AssetPtr<Texture> Material::GetTexture(PropertyId property) const {
    const AssetPtr<Texture>* found = FindTexture(property);
    // The test is for an entry, not for the texture in it: a found entry that holds null is
    // returned as null.
    if (!found && m_shader) found = m_shader->defaults.FindTexture(property);
    return found ? *found : nullptr;
}

Vec2 Material::MainTextureScale() const { return Vec2(GetVector(properties::mainTextureScaleOffset)); }

// Scale and offset share one vector, so each setter reads the other half and writes it back: (1,
// 1, 0.5, 0) with scale (2, 2) becomes (2, 2, 0.5, 0).
void Material::SetMainTextureScale(Vec2 scale) {
    SetVector(properties::mainTextureScaleOffset, {scale, MainTextureOffset()});
}

Vec2 Material::MainTextureOffset() const {
    Vec4 value = GetVector(properties::mainTextureScaleOffset);
    return {value.z, value.w};
}

void Material::SetMainTextureOffset(Vec2 offset) {
    SetVector(properties::mainTextureScaleOffset, {MainTextureScale(), offset});
}

void Material::SetKeyword(const std::string& keyword, bool on) {
    // Goes on only if the set really changed, so setting the same keyword again keeps the
    // programs.
    if (!(on ? m_keywords.insert(keyword).second : m_keywords.erase(keyword) > 0)) return;
    m_programs = {};
    ++m_changes;
}

uint64_t Material::Look() const {
    if (m_lookAt == m_changes) return m_look;
    m_lookAt = m_changes;
    // The queue goes in as set here: -1 and an explicit 2000 are mixed in as different numbers,
    // even if the shader's queue is 2000. The shader counts by its address, so a look means
    // nothing beyond this run.
    m_look = Digest() + Mixed(reinterpret_cast<uintptr_t>(m_shader.get())) + Mixed(static_cast<uint64_t>(m_queue));
    for (const std::string& keyword : m_keywords) m_look += Mixed(std::hash<std::string>()(keyword));
    return m_look;
}

std::string Material::Tag(const std::string& tag) const {
    for (auto& [name, value] : m_tags)
        if (name == tag) return value;
    if (!m_shader) return "";
    auto found = m_shader->tags.find(tag);
    return found == m_shader->tags.end() ? "" : found->second;
}

// Tags take no part in Look or the programs, so m_changes stays as it is.
void Material::SetTag(const std::string& tag, std::string value) {
    for (auto& [name, old] : m_tags)
        if (name == tag) return void(old = std::move(value));
    m_tags.emplace_back(tag, std::move(value));
}

// Overload picks the GetColor and SetColor that take no property, which work on the main colour.
void Material::Describe(TypeBuilder<Material>& type) {
    type.Method<&Material::Copy>()
        .Property<&Material::GetShader, &Material::SetShader>("shader")
        .Property<&Material::MainTexture, &Material::SetMainTexture>("mainTexture")
        .Property<Overload<>(&Material::GetColor), Overload<Color>(&Material::SetColor)>("color")
        .Property<&Material::Queue, &Material::SetQueue>("renderQueue")
        .Method<Overload<const std::string&, bool>(&Material::SetKeyword)>();
}

}  // namespace engine
