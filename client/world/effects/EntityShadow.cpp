/*
 * Lends an entity a shadow effect from the object pool. Init stores the entity and the type that
 * the picture setting asks for, ShowShadow takes the matching effect, and HideShadow gives back
 * whatever is held. Call Init before ShowShadow: without it the type is still 1, whatever the
 * setting.
 */
#include "client/world/effects/EntityShadow.h"

#include "client/actors/entity/CPlayerObject.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/features/settings/SettingMgr.h"
#include "client/world/camera/CameraLock.h"
#include "engine/core/Describe.h"
#include "engine/render/Camera.h"

namespace Orvex {

namespace {

constexpr float usualSize = 4.8f;

// Setting 1 gives type 0, 2 gives 1 and 3 gives 2.
int Wanted() { return SettingMgr::Instance().PicSetting() - 1; }

}  // namespace

void EntityShadow::Init(CEntity& entity, int) {
    m_entity = entity;
    shadowType = Wanted();
}

void EntityShadow::ShowShadow() {
    // An entity of another class with type 2 falls through to the round shadow, as the second test
    // asks only for a type above 0.
    if (shadowType == 2 && dynamic_cast<CPlayerObject*>(m_entity.Get())) {
        if (!Take(shadowPro, "Effect/common/fx_shadow_pro")) return;
        shadowPro->GetNode().ResetLocal();
        // This shadow isn't made a child of the entity; its CameraLock is given the owner as
        // target instead.
        if (auto* lock = shadowPro->Get<CameraLock>()) lock->m_TargetObj = Owner();
    } else if (shadowType > 0 && Take(blob, "Effect/common/fx_shadow")) {
        engine::Node& node = blob->GetNode();
        node.SetParent(&GetNode(), false);
        node.SetLocalPosition(engine::Vec3(0));
        node.SetLocalScale(engine::Vec3(3));
        node.SetLocalEuler({90, 0, 0});
    }
}

bool EntityShadow::Take(Shadow& shadow, const char* path) {
    // False for a shadow already held makes ShowShadow skip the placing, so repeated calls take no
    // second effect.
    if (shadow) return false;
    shadow = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!shadow) LogMgr::ErrorLog("There is no {0}", path);
    return bool{shadow};
}

void EntityShadow::HideShadow() {
    auto pools = CoreEntry::gGameObjPoolMgr();
    for (Shadow* shadow : {&blob, &shadowPro}) {
        // This also runs on destruction, so a pool manager that is gone is allowed for; the
        // references are cleared either way.
        if (pools && *shadow) pools->Destroy(*shadow);
        *shadow = nullptr;
    }
}

void EntityShadow::ChangeShow(int) {
    if (int wanted = Wanted(); wanted != shadowType) {
        HideShadow();
        shadowType = wanted;
    }
    // Also runs when the type is unchanged: a shadow that is there stays as it is, a missing one
    // is tried again.
    ShowShadow();
}

void EntityShadow::SetSize(float size) {
    if (!shadowPro) return;
    if (auto* camera = shadowPro->GetFirstInTree<engine::Camera>(true))
        camera->orthographicSize = size;
    else
        shadowPro->GetNode().SetLocalScale(engine::Vec3(size / usualSize));
}

void EntityShadow::Describe(engine::TypeBuilder<EntityShadow>&) {}

}  // namespace Orvex
