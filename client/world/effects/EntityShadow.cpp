#include "client/world/effects/EntityShadow.h"

#include "client/actors/entity/CPlayerObject.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/features/settings/SettingMgr.h"
#include "engine/core/Describe.h"
#include "engine/render/Camera.h"

namespace Orvex {

namespace {

constexpr float usualSize = 4.8f;

int Wanted() { return SettingMgr::Instance().PicSetting() - 1; }

}  // namespace

void EntityShadow::Init(CEntity& entity, int) {
    m_entity = entity;
    shadowType = Wanted();
}

void EntityShadow::ShowShadow() {
    bool isPlayer = dynamic_cast<CPlayerObject*>(m_entity.Get());
    if (shadowType == 2 && isPlayer)
        Show(shadowPro, "Effect/common/fx_shadow_pro", 1, engine::Vec3(0));
    else if (shadowType > 0)
        Show(blob, "Effect/common/fx_shadow", 3, {90, 0, 0});
}

void EntityShadow::Show(Shadow& shadow, const char* path, float scale, engine::Vec3 euler) {
    if (shadow) return;
    shadow = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!shadow) return LogMgr::ErrorLog("There is no {0}", path);
    engine::Node& node = shadow->GetNode();
    node.SetParent(&GetNode(), false);
    node.SetLocalPosition(engine::Vec3(0));
    node.SetLocalScale(engine::Vec3(scale));
    node.SetLocalEuler(euler);
}

void EntityShadow::HideShadow() {
    for (Shadow* shadow : {&blob, &shadowPro}) {
        if (*shadow) CoreEntry::gGameObjPoolMgr()->Destroy(shadow->Get());
        *shadow = nullptr;
    }
}

void EntityShadow::ChangeShow(int) {
    if (int wanted = Wanted(); wanted != shadowType) {
        HideShadow();
        shadowType = wanted;
    }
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
