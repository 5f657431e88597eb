/*
 * Hangs pieces such as weapon halves on a model's sockets, and moves the parts that a model's row
 * names to another layer.
 */
#include "client/actors/spawn/ModelParts.h"

#include "client/config/ConfigDataMgr.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/Layers.h"
#include "engine/text/Split.h"

namespace Orvex {

using engine::Node;
using engine::SceneObject;

void Attach(SceneObject& piece, Node* socket, engine::Vec3 scale) {
    piece.GetNode().SetParent(socket, false);
    piece.GetNode().ResetLocal();
    // Comes after the reset, so that the wanted scale is the one that stays.
    piece.GetNode().SetLocalScale(scale);
}

SceneObject* AttachHalf(SceneObject& pair, const std::string& half, Node* hand, float scale) {
    Node* piece = pair.GetNode().FindChild(half);
    if (!piece) return nullptr;
    // Moves the node itself, not a copy, so the half leaves its place in the pair.
    Attach(piece->Owner(), hand, engine::Vec3(scale));
    piece->Owner().SetActive(true);
    return &piece->Owner();
}

// No row or an empty "castShadow" leaves the layers as they are. "body#head" would name two parts.
void SetShadowLayer(SceneObject& model, int modelID, const char* layer) {
    ConfigRow row = ConfigDataMgr::Instance().Common().GetModelConfig(modelID);
    if (!row) return;
    auto parts = row.Get<std::string>("castShadow");
    if (parts.empty()) return;
    auto names = engine::Split(parts, '#');
    CommonTools::SetLayer(model, engine::LayerIndex(layer), {names.begin(), names.end()});
}

}  // namespace Orvex
