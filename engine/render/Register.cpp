/*
 * Registers the types for drawing, then those for animation, and asks an existing world for its
 * Picture, whose constructor adds asset kinds and the steps of a frame.
 */
#include "engine/animation/ClipPlayer.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Picture.h"
#include "engine/render/Sprite.h"

namespace engine {

void RegisterRenderTypes() {
    RegisterTypes<Texture, Sprite, Shader, Material, Mesh, Camera, Light, MeshRenderer, SkinnedRenderer, LineRenderer,
                  TrailRenderer, ParticleSystem, ParticleScaler>();
    RegisterAnimationTypes();
    if (World::Exists()) World::Current().Module<Picture>();
}

}  // namespace engine
