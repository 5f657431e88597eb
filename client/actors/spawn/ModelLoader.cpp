/*
 * Makes models from their ids, taken from the object pool or instantiated straight from a
 * resource. The pooled way runs through the short CreateGameObject, on which the placing overload,
 * LoadOtherPlayer, LoadMagicKey and MakeModel build; they add a place, a scale, a substitute model
 * or a master to follow. LoadModelTemplate and LoadModelObject read the resource path from the
 * model's row and bypass the pool. A model that can't be had comes back as null, so callers check
 * before they touch it.
 */
#include "client/actors/autofight/ActorAgent.h"
#include "client/actors/entity/FollowPlayer.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/Arrival.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/render/ParticleSystem.h"

/// Models by their ids, for whoever places them.
namespace Orvex {

using engine::SceneObject;

// Asks the pool twice. When the first attempt yields nothing, the pool is told to make room for 20
// and asked again; a second miss is logged and returns null. An id without a row returns before
// that, so no pool is filled for it.
SceneObject* ActorLoader::CreateGameObject(int modelID, bool isPKShow) {
    constexpr int room = 20;
    if (!ConfigDataMgr::Instance().Common().GetModelConfig(modelID)) return nullptr;
    auto pools = CoreEntry::gObjPoolMgr();
    if (auto taken = pools->ObtainObject(modelID, isPKShow)) return taken.Get();
    LogMgr::Log("ObjPoolMgr ObtainObject error: 1 {0}", modelID);
    pools->PushToPool(modelID, room, isPKShow);
    auto taken = pools->ObtainObject(modelID, isPKShow);
    if (!taken) LogMgr::Log("ObjPoolMgr ObtainObject error: 2 {0}", modelID);
    return taken.Get();
}

// The y of the position doesn't survive: PutOnGround replaces it with the terrain's height.
SceneObject* ActorLoader::CreateGameObject(int modelID, Vec3 position, Vec3 eulerAngle, Vec3 scale, bool isPKShow) {
    SceneObject* model = CreateGameObject(modelID, isPKShow);
    if (!model) return nullptr;
    PutOnGround(*model, {position, eulerAngle});
    model->GetNode().SetLocalScale(scale);
    return model;
}

SceneObject* ActorLoader::LoadOtherPlayer(int modelID, bool isPKShow) {
    SceneObject* model = CreateGameObject(modelID, isPKShow);
    if (model) StopAgent(*model);
    return model;
}

SceneObject* ActorLoader::LoadMagicKey(CActorObject* master, int modelID, Vec3 position, Vec3 eulerAngle, Vec3 scale,
                                       bool isPKShow) {
    // With isPKShow set, a master other than the local player gets no magic key, and null is then
    // the intended answer rather than a failure. Without a master the rule doesn't apply.
    if (master && isPKShow && !master->IsLocalPlayer()) return nullptr;
    SceneObject* model = CreateGameObject(modelID, position, eulerAngle, scale, isPKShow);
    if (!model) {
        // The id that failed picks the substitute, which goes to the same place with the same
        // scale.
        int other = CommonTools::GetDefaultModelId(static_cast<int>(DefaultModel::MagicKey), modelID);
        model = CreateGameObject(other, position, eulerAngle, scale, isPKShow);
    }
    // GetOrAdd, because a pooled model can still carry the follower from an earlier use. Its
    // master is overwritten in any case, with null too.
    if (model) model->GetOrAdd<FollowPlayer>().Master = master;
    return model;
}

// The counterpart of LoadMagicKey: the model goes back to the pool. Null is ignored.
void ActorLoader::RecycleMagicKey(int modelID, SceneObject* obj, bool isPKShow) {
    if (obj) CoreEntry::gObjPoolMgr()->RecycleObject(modelID, obj, isPKShow);
}

engine::AssetPtr<engine::Template> ActorLoader::LoadModelTemplate(int id, bool ui, bool isPvp) {
    ConfigRow row = ConfigDataMgr::Instance().Common().GetModelConfig(id);
    if (!row) return nullptr;
    auto path = row.Get<std::string>(ui ? "sklui" : "skl");
    // The postfix is for the "skl" path alone; with ui set, isPvp has no effect.
    if (isPvp && !ui) path = CommonTools::AddPvpPostfix(path);
    return CoreEntry::gResLoader()->LoadResource(path);
}

// Makes a new copy on each call, without the pool.
SceneObject* ActorLoader::LoadModelObject(int id, bool ui, bool isPvp) {
    auto original = LoadModelTemplate(id, ui, isPvp);
    return original ? &engine::Instantiate(original->Root()) : nullptr;
}

// Disables the component but leaves it on the model; a model without one passes unchanged.
void StopAgent(SceneObject& model) {
    if (auto* agent = model.Get<ActorAgent>()) agent->SetEnabled(false);
}

// The wanted height counts for nothing in the result: (10, 50, 4) over terrain of height 3 ends at
// (10, 3, 4).
void PutOnGround(SceneObject& model, const Arrival::Place& place) {
    engine::Vec3 position = place.position;
    position.y = CommonTools::GetTerrainHeight(position);
    model.GetNode().SetPosition(position);
    model.GetNode().SetEuler(place.euler);
}

// Tries the wanted model first, then the substitute if `otherwise` names a kind. Null when both
// fail, or when DefaultModel::None rules out the second try.
SceneObject* MakeModel(const Arrival& arrival) {
    SceneObject* model = ActorLoader::CreateGameObject(arrival.modelID, arrival.isSimple);
    if (!model && arrival.otherwise != DefaultModel::None) {
        // Zero in otherwiseFor means that the missing model's own id picks the substitute.
        int chosenBy = arrival.otherwiseFor ? arrival.otherwiseFor : arrival.modelID;
        int other = CommonTools::GetDefaultModelId(static_cast<int>(arrival.otherwise), chosenBy);
        model = ActorLoader::CreateGameObject(other, arrival.isSimple);
    }
    if (!model) return nullptr;
    PutOnGround(*model, arrival.place);
    // A scale of 0 or less counts as none: the node gets 1, whatever it had before, and the
    // particles are left alone. With 1.5, node and particles both get 1.5.
    model->GetNode().SetLocalScale(engine::Vec3(arrival.scale > 0 ? arrival.scale : 1));
    if (arrival.scale > 0)
        for (auto* particles : model->GetInTree<engine::ParticleScaler>(true)) particles->SetScale(arrival.scale);
    return model;
}

}  // namespace Orvex
