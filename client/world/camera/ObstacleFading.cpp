/*
 * Fades things on the "tree" layer that block the view of the player, and brings them back
 * afterwards. CheckObstacle casts a ray from the target towards the camera, lets RestoreObstacles
 * fade in what no longer blocks, then fades out what newly does. rendererDict links the checks: it
 * keeps the first shader of a renderer and whether it is hidden now. CheckModelTran is a separate
 * way that swaps the material of a single object and shares none of this state.
 */
#include <algorithm>

#include "client/core/CoreEntry.h"
#include "client/world/camera/CameraFollow.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/core/Layers.h"
#include "engine/physics/Physics.h"
#include "engine/tween/Tween.h"

/// What stands between the camera and the player.
namespace Orvex {

using engine::Ref;
using engine::Renderer;

namespace {

constexpr const char* seeThrough = "Legacy Shaders/Transparent/Diffuse";
constexpr float reach = 1000;

// Empty without a material or a shader.
std::string ShaderOf(const Renderer& renderer) {
    auto material = renderer.GetMaterial();
    return material && material->GetShader() ? material->GetShader()->name : "";
}

/// Others may share the materials, so all changes go to copies.
void ChangeMaterial(Renderer& renderer) {
    // Searches for a part of the name, so it matches with or without the "Legacy Shaders/" prefix,
    // and a renderer that is see-through already isn't changed again.
    if (!renderer.GetMaterial() || ShaderOf(renderer).find("Transparent/Diffuse") != std::string::npos) return;
    renderer.OwnMaterial()->SetShader(engine::Material::FindShader("Transparent/Diffuse"));
}

void ResetMaterial(Renderer& renderer, const std::string& shader) {
    if (auto material = renderer.OwnMaterial()) material->SetShader(engine::Material::FindShader(shader));
}

void SetMaterialsAlpha(Renderer& renderer, float alpha) {
    std::string shader = ShaderOf(renderer);
    // Other shaders are left alone, so a fade has no effect on them.
    if (shader != seeThrough && shader != "Legacy Shaders/Transparent/Cutout/Diffuse") return;
    for (auto& material : renderer.OwnMaterials()) {
        if (!material) continue;
        engine::Color color = material->GetColor();
        color.a = alpha;
        material->SetColor(color);
    }
}

/// Ends the fade that the renderer is in.
engine::Tween Fade(Renderer& renderer, float from, float to) {
    // Two fades on one renderer would both write its alpha in turn.
    engine::Tween::KillAll(renderer);
    return engine::Tween::Float(from, to, 1,
                                {&renderer, [&renderer](float alpha) { SetMaterialsAlpha(renderer, alpha); }})
        .SetOwner(renderer);
}

}  // namespace

void CameraFollow::CheckObstacle() {
    engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera || !m_target) return;
    // Runs against the camera's line of sight, starting at the target. The reach of 1000 isn't cut
    // at the camera, so things behind it count too.
    auto hits = engine::Physics::RaycastAll(m_target->Position(), -camera->GetNode().Forward(), reach,
                                            engine::LayerMask("tree"));
    std::vector<Renderer*> hidden;
    for (const engine::RayHit& hit : hits) {
        auto* renderer = hit.object->Get<Renderer>();
        if (!renderer) {
            LogMgr::ErrorLog("{0}no renderer attached！！！", hit.object->Name());
            break;
        }
        hidden.push_back(renderer);
    }
    // Gets the present hits, so that what still blocks the view isn't faded in.
    RestoreObstacles(hidden);
    for (Renderer* renderer : hidden) {
        // One that is hidden already is skipped below; otherwise its fade would start over at full
        // alpha with each check.
        auto known = std::ranges::find(rendererDict, Ref(renderer), &Obstacle::renderer);
        if (known == rendererDict.end())
            known = rendererDict.insert(known, {renderer, ShaderOf(*renderer)});
        else if (known->isHidden)
            continue;
        // The first shader is stored before ChangeMaterial replaces it. It isn't read again later,
        // as a renderer caught on its way back would still have the see-through one.
        known->isHidden = true;
        ChangeMaterial(*renderer);
        Fade(*renderer, 1, 0);
    }
}

void CameraFollow::RestoreObstacles(const std::vector<Renderer*>& hidden) {
    for (Obstacle& obstacle : rendererDict) {
        Renderer* renderer = obstacle.renderer.Get();
        // The order matters: the flag is cleared last, just for renderers that exist and no longer
        // block. Those never hidden, or shown again already, stop here, or they would blink from 0
        // to 1. Entries of destroyed renderers stay in the list and are passed over.
        if (!renderer || std::ranges::count(hidden, renderer) || !std::exchange(obstacle.isHidden, false)) continue;
        // Whoever fades it again ends this way back, and so keeps it from its old shader.
        Fade(*renderer, 0, 1).OnDone({renderer, [renderer, shader = obstacle.shader] {
                                          ResetMaterial(*renderer, shader);
                                      }});
    }
}

void CameraFollow::CheckModelTran() {
    auto hit = engine::Physics::Raycast(GetNode().Position(), GetNode().Forward(), reach, engine::LayerMask("tree"));
    if (!hit) {
        auto* renderer = m_GameObj ? m_GameObj->Get<engine::MeshRenderer>() : nullptr;
        if (renderer && ResaveMaterial) renderer->SetMaterial(ResaveMaterial);
        m_GameObj = nullptr;
        return;
    }
    // Still the same object. Going on would save the transparent copy as ResaveMaterial and lose
    // the one to put back.
    if (m_GameObj == hit->object) return;
    m_GameObj = hit->object;
    auto* renderer = hit->object->Get<engine::MeshRenderer>();
    if (!renderer || !renderer->GetMaterial() || !TransparentMaterial) return;
    ResaveMaterial = renderer->GetMaterial();
    // The texture goes into a copy, so TransparentMaterial itself stays unchanged for the next
    // object.
    auto material = TransparentMaterial->Copy();
    material->SetMainTexture(ResaveMaterial->MainTexture());
    renderer->SetMaterial(material);
}

}  // namespace Orvex
