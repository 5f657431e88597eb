/*
 * Turns the first use of textures, materials and meshes into small steps that can run before they
 * are really drawn. AddWarmUps registers a function for each type of asset; these append closures
 * to SmallSteps, and the device does its work when the steps run. A template leads to its
 * materials, and a material to its textures, mesh and programs. The closures hold shared pointers,
 * so the assets live as long as their steps. Without a device nothing is appended.
 */
#include <set>

#include "engine/core/Tree.h"
#include "engine/render/Device.h"
#include "engine/render/Model.h"
#include "engine/render/Picture.h"
#include "engine/render/RenderFiles.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace engine {

namespace {

constexpr size_t sliceOfTexture = 1 << 20;  // bytes that are uploaded at once

void WarmUpTexture(const AssetPtr<Texture>& texture, SmallSteps& steps) {
    if (!texture || texture->IsTarget() || !Device::Current()) return;
    // With its smaller versions.
    const size_t size = static_cast<size_t>(texture->Width()) * static_cast<size_t>(texture->Height()) * 16 / 3;
    for (size_t done = 0; done < size; done += sliceOfTexture)
        steps.push_back([texture] { Device::Current()->UploadRows(*texture, sliceOfTexture); });
    // Makes the smaller versions, where they are missing.
    steps.push_back([texture] { Device::Current()->BindTexture(0, texture.get()); });
}

/// False when its code is wrong.
bool UseProgram(const Material& material, Form form) {
    Device& device = *Device::Current();
    device.BindTarget(*Picture::Current().TemporaryTarget(16, 16, true));
    const Program* program = device.FindProgram(material, form);
    if (!program) return false;
    Mat4 away(0);
    // With the rest of the matrix zero, a point (x, y, z, 1) lands at (2, 2, 2, 1) wherever it
    // was. That is outside the clip space, which ends at 1, so no pixel is drawn.
    away[3] = {2, 2, 2, 1};
    device.Use(*program, away, Mat4(1), Vec4(0));
    device.ApplyValues(*program, material, nullptr, nullptr);
    device.SetState(material.GetShader()->state, false);
    return true;
}

/// It can't be seen.
void DrawOnce(const Material& material, const Mesh* mesh, Form form) {
    if (!UseProgram(material, form)) return;
    Device& device = *Device::Current();
    // Without a mesh, or with one that has no parts, three zeroed vertices stand in.
    if (mesh && !mesh->Data().parts.empty()) {
        device.SetPoses(std::array{Vec4(0)});
        device.SetRecords(std::array{0u});
        device.DrawMesh(*mesh, 0, 0, 1);
    } else {
        device.SetLoose(std::array<UiVertex, 3>());
        device.DrawLoose(0, 3);
    }
}

void WarmUpMaterial(const AssetPtr<Material>& material, const AssetPtr<Mesh>& mesh, Form form, SmallSteps& steps) {
    if (!material || !material->GetShader() || !Device::Current()) return;
    for (auto& [property, texture] : material->Textures()) WarmUpTexture(texture, steps);
    if (mesh) steps.push_back([mesh] { Device::Current()->Upload(*mesh); });
    // The scene that it comes into may have fog.
    auto foggy = material->Copy();
    // Set on a copy, so that the material itself keeps its keywords.
    foggy->SetKeyword("_FOG_ON", true);
    for (auto& look : {material, foggy}) {
        // The driver puts off a part of its work until each of these.
        steps.push_back([look, form] { Device::Current()->FindProgram(*look, form); });
        // Steps may run far apart with other drawing between them, so DrawOnce calls UseProgram
        // again rather than count on the state left here.
        steps.push_back([look, form] { UseProgram(*look, form); });
        steps.push_back([look, mesh, form] { DrawOnce(*look, mesh.get(), form); });
    }
}

void WarmUpTemplate(const AssetPtr<Template>& made, SmallSteps& steps) {
    std::set<std::pair<const Material*, const Mesh*>> known;
    auto add = [&](const Renderer& renderer, const AssetPtr<Mesh>& mesh, Form form) {
        for (auto& material : renderer.Materials())
            if (known.emplace(material.get(), mesh.get()).second) WarmUpMaterial(material, mesh, form, steps);
    };
    for (Node* node : made->Root().GetNode().All())
        for (Component* component : node->Owner().Components()) {
            // The two special renderers are tested first, since both are also a Renderer and the
            // last test would take them as loose.
            if (auto* still = dynamic_cast<MeshRenderer*>(component))
                add(*still, still->mesh, Form::Still);
            else if (auto* skinned = dynamic_cast<SkinnedRenderer*>(component))
                add(*skinned, skinned->mesh, Form::Skinned);
            else if (auto* loose = dynamic_cast<Renderer*>(component))
                add(*loose, nullptr, Form::Loose);
        }
}

}  // namespace

void WarmUpDriver() {
    // Once for the process, as the driver's own state.
    static const bool done = [] {
        // Needs a device, as UseProgram takes the current one without asking.
        DrawOnce(*Material::Make(Shader::Standard()), Mesh::Quad().get(), Form::Still);
        return true;
    }();
    static_cast<void>(done);
}

void AddWarmUps(Resources& resources) {
    resources.AddWarmUp<Texture>(WarmUpTexture);
    resources.AddWarmUp<Sprite>([](auto& sprite, SmallSteps& steps) { WarmUpTexture(sprite->texture, steps); });
    resources.AddWarmUp<SpriteAtlas>([](auto& atlas, SmallSteps& steps) {
        // An atlas file names a single texture, so the first sprite's stands for all of them.
        if (!atlas->sprites.empty()) WarmUpTexture(atlas->sprites.begin()->second->texture, steps);
    });
    resources.AddWarmUp<Material>(
        [](auto& material, SmallSteps& steps) { WarmUpMaterial(material, Mesh::Quad(), Form::Still, steps); });
    resources.AddWarmUp<Template>(WarmUpTemplate);
    resources.AddWarmUp<Model>([](auto& model, SmallSteps& steps) { WarmUpTemplate(model->body, steps); });
}

}  // namespace engine
