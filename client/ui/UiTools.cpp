/*
 * Places interface elements over points of the scene and hides elements by their depth. PlaceOver
 * does the projection: the scene's camera turns the point into a place on the screen, and the UI
 * camera turns that into a position for the element. Its callers choose the point and the cameras.
 * Hiding writes hiddenDepth as z instead of deactivating the object, and IsRenderActive reads the
 * local z back.
 */
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/ui/OverScene.h"
#include "client/ui/UiCamera.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"

/// UI elements over the scene.
namespace Orvex {

using engine::Node;
using engine::Vec3;

namespace {

constexpr float hiddenDepth = -100000;

void Place(Node& node, Vec3 point, bool isHidden = false) {
    node.SetPosition(point);
    // SetPosition has settled the anchored x and y; only the depth is replaced. A node without a
    // rect keeps the depth of the point.
    if (engine::RectNode* rect = node.AsRect())
        rect->SetAnchoredPosition3D({rect->AnchoredPosition(), isHidden ? hiddenDepth : 0});
}

/// Where the UI camera sees the point that the scene's camera sees there. What lies behind that one would appear
/// mirrored in the sky.
bool PlaceOver(Node& node, Vec3 point, const engine::Camera& scene, const engine::Camera& ui) {
    const Vec3 place = scene.WorldToScreen(point);
    // A point exactly in the camera's plane, z = 0, counts as behind too.
    const bool isBehind = place.z <= 0;
    Place(node, ui.ScreenToWorld(place), isBehind);
    return !isBehind;
}

}  // namespace

bool PlaceOverScene(Node& element, Vec3 point) {
    const engine::Camera *ui = UiCamera(), *scene = CoreEntry::GetMainCamera().Get();
    return ui && scene && PlaceOver(element, point, *scene, *ui);
}

void CommonTools::SetAnchoredPosition3D(engine::RectNode* rt, float x, float y, float z) {
    if (rt) rt->SetAnchoredPosition3D({x, y, z});
}

void CommonTools::ConvertToUICoords(Node* sceneTarget, engine::RectNode* uiTarget, engine::Camera& sceneCamera,
                                    engine::Camera& uiCamera) {
    if (sceneTarget && uiTarget) PlaceOver(*uiTarget, sceneTarget->Position(), sceneCamera, uiCamera);
}

void CommonTools::SetBindPosition(Node& root, Node* owner, const std::string& bindName) {
    if (!owner) return;
    Node* bind = bindName.empty() ? nullptr : owner->FindChild(bindName);
    // E_top is the fallback for an empty or unknown name; without it the world's origin is used.
    if (!bind) bind = owner->FindChild("E_top");
    Vec3 point = bind ? bind->Position() : Vec3(0);
    engine::Camera *ui = UiCamera(), *scene = CoreEntry::GetMainCamera().Get();
    // With a camera missing, the position in the scene is taken as it is.
    if (ui && scene)
        PlaceOver(root, point, *scene, *ui);
    else
        Place(root, point);
}

void CommonTools::MoveFromTo(Node& tran, Vec3 from, Vec3 to, float time) {
    tran.SetPosition(from);
    engine::Tween::Position(tran, to, time);
}

void CommonTools::SetRenderActive(Node& tran, bool flag) {
    Vec3 position = tran.LocalPosition();
    // Showing sets 0, not the depth from before.
    tran.SetLocalPosition({position.x, position.y, flag ? 0 : hiddenDepth});
}

void CommonTools::SetSubRenderActive(Node& tran, bool flag) {
    SetRenderActive(tran, flag);
    if (auto* group = tran.Owner().Get<engine::CanvasGroup>()) group->alpha = flag ? 1.0f : 0.0f;
}

// The exact comparison holds because SetRenderActive writes this same constant, which a float
// stores exactly.
bool CommonTools::IsRenderActive(Node& tran) { return tran.LocalPosition().z != hiddenDepth; }

bool CommonTools::CheckGuiRaycastObjects() { return engine::Pointers::IsPointerOverUi(); }

}  // namespace Orvex
