#pragma once

#include <string>

#include "engine/core/SceneObject.h"

/// Pieces that hang on the sockets of a model.
namespace Orvex {

/// Below the socket, at its place and turned as it is.
void Attach(engine::SceneObject& piece, engine::Node* socket, engine::Vec3 scale = engine::Vec3(1));
/// The named half of a pair of weapons goes into the hand. Null when the pair lacks it.
engine::SceneObject* AttachHalf(engine::SceneObject& pair, const std::string& half, engine::Node* hand,
                                float scale = 1);
/// The parts of a model that cast a shadow, which its row names, get that layer.
void SetShadowLayer(engine::SceneObject& model, int modelID, const char* layer);

}  // namespace Orvex
