/*
 * Takes effects from the object pool, either as children of a body's node or free at a place for
 * some seconds, and gives the hung ones back.
 */
#include "client/actors/HungEffect.h"

#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/CoreEntry.h"

namespace Orvex {

engine::SceneObject* HangEffect(const std::string& path, engine::Node& body, engine::Vec3 place, float scale) {
    if (path.empty()) return nullptr;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!effect) return nullptr;
    engine::Node& node = effect->GetNode();
    // The parent comes first, so that the place and rotation set below count from the body.
    node.SetParent(&body, false);
    node.SetLocalPosition(place);
    node.SetLocalRotation(engine::noRotation);
    if (scale > 0) node.SetLocalScale(engine::Vec3(scale));
    return effect;
}

engine::SceneObject* ShowEffectAt(const std::string& path, engine::Vec3 place, float seconds) {
    if (path.empty()) return nullptr;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (effect) effect->GetOrAdd<EffectDestroyPool>().Init(place.x, place.y, place.z, seconds);
    return effect;
}

void TakeEffectOff(engine::LifeRef<engine::SceneObject>& effect) {
    if (effect) CoreEntry::gGameObjPoolMgr()->Destroy(effect);
    // Forgotten even when its life was already over, so a second call finds nothing to destroy.
    effect = nullptr;
}

}  // namespace Orvex
