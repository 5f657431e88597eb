/*
 * Gives panels short calls to colour, grey, measure, empty and fill their elements, and hands out
 * the root nodes of the flying texts and of HPBarManager. Greying is done by swapping the
 * element's material. The root of the flying texts is made on the first request and kept in
 * s_FlyTextRoot; it survives scene loads, so later calls get the same node.
 */
#include "client/assets/bundle/AtlasManager.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"
#include "client/ui/UiCamera.h"
#include "client/ui/hud/HPBarManager.h"
#include "engine/core/Tree.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

/// The part of UiUtil that colours, measures and fills the elements of panels.
namespace Orvex {

constexpr int flyTextOrder = 502;

void UiUtil::SetTextColor(engine::Text& txt, float r, float g, float b, float a) { txt.color = {r, g, b, a}; }
void UiUtil::SetImageColor(engine::Image& img, float r, float g, float b, float a) { img.color = {r, g, b, a}; }

// Turning grey off clears the material; one that the image had before isn't brought back.
void UiUtil::SetImageGrey(engine::Image& img, bool grey) {
    img.material = grey ? AtlasManager::Instance().UIGrey() : nullptr;
}

void UiUtil::SetRawImageGrey(engine::RawImage& img, bool grey) {
    img.material = grey ? AtlasManager::Instance().UIGrey() : nullptr;
}

void UiUtil::SetParentGrey(engine::Node& trs, bool grey) {
    auto material = grey ? AtlasManager::Instance().UIGrey() : nullptr;
    for (auto* image : trs.Owner().GetInTree<engine::Image>()) image->material = material;
    for (auto* text : trs.Owner().GetInTree<engine::Text>()) text->material = material;
}

void UiUtil::ClearAllChild(engine::Node& parent) { CommonTools::CleanUpChild(parent); }

void UiUtil::ClearAllChildImmediate(engine::Node& t) {
    // Once each: the caller may be a child that is being destroyed, which stays until that is done.
    std::vector<engine::Ref<engine::Node>> children(t.Children().begin(), t.Children().end());
    // The reference may have become empty when an earlier child was destroyed.
    for (auto& child : children)
        if (child) engine::DestroyNow(child->Owner());
}

// Position and scale are reset, the rotation stays as it was copied. Without a parent the copy is
// made with none.
engine::SceneObject& UiUtil::CreatItem(engine::SceneObject& itemPrefab, engine::SceneObject* parent) {
    engine::SceneObject& item = engine::Instantiate(itemPrefab, parent ? &parent->GetNode() : nullptr);
    item.GetNode().SetLocalPosition(engine::Vec3(0));
    item.GetNode().SetLocalScale(engine::Vec3(1));
    return item;
}

void UiUtil::SetAnchoredPosition(engine::RectNode& rt, float x, float y) { rt.SetAnchoredPosition({x, y}); }
void UiUtil::SetRotate(engine::RectNode& rt, float x, float y, float z) { rt.SetLocalEuler({x, y, z}); }

// The cast cuts the fraction off: 120.9 becomes 120.
int UiUtil::GetTextCurPrefWidht(engine::Text* text) { return text ? static_cast<int>(text->PreferredWidth()) : 0; }
int UiUtil::GetTextCurPrefHeight(engine::Text* text) { return text ? static_cast<int>(text->PreferredHeight()) : 0; }

// Counts the text's own scale but not that of its parents: 40 at scale 0.5 gives 20.
float UiUtil::GetTextHeight(engine::Text* tt) { return tt ? tt->PreferredHeight() * tt->GetNode().LocalScale().y : 0; }

float UiUtil::GetHeight(engine::RectNode& rt) { return rt.Size().y; }

engine::Node* UiUtil::GetFlyRoot() {
    if (!s_FlyTextRoot) {
        auto original = CoreEntry::gResLoader()->LoadResource("UI/Prefabs/FlyText/FlyTextRoot");
        // s_FlyTextRoot stays empty then, so the next call tries again.
        if (!original) return nullptr;
        s_FlyTextRoot = engine::Instantiate(original->Root());
        s_FlyTextRoot->SetName("FlyTextRoot");
        s_FlyTextRoot->SetActive(true);
        s_FlyTextRoot->SurviveSceneLoads();
        // A root without a canvas is still used, just without camera and order.
        if (auto* canvas = s_FlyTextRoot->Get<engine::Canvas>()) {
            canvas->camera = UiCamera();
            canvas->sortingOrder = flyTextOrder;
        }
    }
    return &s_FlyTextRoot->GetNode();
}

engine::Node* UiUtil::GetHPBarRoot() { return HPBarManager::Instance().HPBarRoot(); }

}  // namespace Orvex
