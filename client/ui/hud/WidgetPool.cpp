/*
 * Makes the canvas that widgets hang under, and lends out widgets made from a template. TakeObject
 * prefers an idle object and instantiates only when none is left; ReturnObject puts it back on the
 * idle list or destroys it, as its Pooled component decides.
 */
#include "client/ui/hud/WidgetPool.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/ui/UiCamera.h"
#include "engine/core/Tree.h"
#include "engine/pool/Pooled.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

engine::Node* HudRoot(engine::Ref<engine::SceneObject>& root, const std::string& path) {
    if (!root) {
        auto original = CoreEntry::gResLoader()->LoadResource(path);
        if (!original) return nullptr;
        root = engine::Instantiate(original->Root());
        root->SetName(original->Root().Name());
        root->SetActive(true);
        root->SurviveSceneLoads();
    }
    // Looked at in every call, not just when the root is made, so a canvas that found no camera
    // gets one later.
    if (auto* canvas = root->Get<engine::Canvas>(); canvas && !canvas->camera) {
        canvas->camera = UiCamera();
        canvas->Place();  // widgets find their places at once
    }
    return &root->GetNode();
}

engine::SceneObject* WidgetPoolBase::TakeObject(engine::Node* parent) {
    if (!parent) return nullptr;
    engine::Ref<engine::SceneObject> object;
    // Idle objects can have been destroyed in the meantime; their empty references are dropped
    // here.
    while (!object && !m_idle.empty()) {
        object = m_idle.back();
        m_idle.pop_back();
    }
    if (!object) {
        auto original = CoreEntry::gResLoader()->LoadResource(m_path);
        if (!original) return nullptr;
        object = engine::Instantiate(original->Root(), parent);
        // Some widgets look for what has their name.
        object->SetName(original->Root().Name());
        if (engine::RectNode* rect = object->GetRect()) rect->SetAnchoredPosition3D(engine::Vec3(0));
        // Both BeginUse and EndUse rely on this component, so it has to be there before the first
        // use.
        object->Add<engine::Pooled>().Init(*parent);
    }
    object->Get<engine::Pooled>()->BeginUse();
    object->SetActive(true);
    return object.Get();
}

void WidgetPoolBase::ReturnObject(engine::SceneObject& object) {
    // Tells after EndUse whether the object still exists, so that one already gone is not
    // destroyed again.
    const engine::Ref<engine::SceneObject> self = object;
    if (object.Get<engine::Pooled>()->EndUse())
        m_idle.push_back(self);
    else if (self)
        engine::DestroyNow(object);
}

}  // namespace Orvex
