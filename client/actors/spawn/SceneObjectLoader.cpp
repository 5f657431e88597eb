/*
 * Makes the gathering objects, portals, traps and camps that the server places. The first three
 * read a config row by the record's ConfigID, get a model or an effect, turn it into its component
 * with BecomeNew and register that with the entity manager. Camps need no row: they start as a
 * bare object, and the caller sets their type. A null result means that nothing new was
 * registered.
 */
#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/Arrival.h"
#include "client/actors/spawn/CCampObject.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/spawn/CPortalObject.h"
#include "client/actors/spawn/CTrapObject.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/ParseNumber.h"
#include "client/net/records/Scene.h"
#include "client/world/PreloadPoolManager.h"

/// What the server places in the map, but for what lives.
namespace Orvex {

using engine::SceneObject;

namespace {

MapDataConfig& Rows() { return ConfigDataMgr::Instance().Map(); }

SceneObject* MakeEffect(const std::string& path) {
    if (path.empty()) return nullptr;
    // The pool is asked first; only when it has nothing is the original loaded and copied. An
    // empty path or a failed load gives null, which lets LoadTrap try its default.
    if (SceneObject* pooled = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path)) return pooled;
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    return original ? &engine::Instantiate(original->Root()) : nullptr;
}

}  // namespace

SceneObject* ActorLoader::LoadCollection(const MsgData_sSceneObjectEnterCollection& record) {
    ConfigRow row = Rows().GetCollectionConfig(record.ConfigID);
    if (!row) return nullptr;
    const Arrival arrival{.serverID = record.Guid,
                          .configID = record.ConfigID,
                          .modelID = row.Get<int>("modelId"),
                          .place = PlaceOf(record),
                          .scale = row.Get<float>("scale"),
                          .otherwise = DefaultModel::Collection};
    SceneObject* model = MakeModel(arrival);
    if (!model) return nullptr;
    model->SetName(std::to_string(record.Guid));
    auto& thing = BecomeNew<CCollectionObject>(*model, arrival);
    // Owner and registration come before Change and TriggerCreate, so both work on a complete
    // object.
    thing.m_OwnType = static_cast<ObjBelongType>(record.OwnType);
    thing.m_OwnID = record.OwnId;
    CoreEntry::gEntityMgr()->AddCollection(thing);
    thing.Change();
    thing.TriggerCreate();
    return model;
}

SceneObject* ActorLoader::LoadStaticObj(const MsgData_sSceneObjectEnterStaticObj& record) {
    // A portal that is told again keeps its present object; the caller gets null, as for a missing
    // row.
    if (CoreEntry::gEntityMgr()->GetPortalByServerID(record.Guid)) return nullptr;
    ConfigRow row = Rows().GetPortalConfig(record.ConfigID);
    if (!row) return nullptr;
    const Arrival arrival{.serverID = record.Guid,
                          .configID = record.ConfigID,
                          .modelID = row.Get<int>("modelId"),
                          .place = PlaceOf(record)};
    SceneObject* model = MakeModel(arrival);
    if (!model) {
        // Most have only their effect.
        auto pooled = CoreEntry::gObjPoolMgr()->ObtainObject(PreloadPoolManager::PortalPoolId, false);
        // With the pool empty, a bare object serves instead, so a portal with a config row does
        // get loaded. MakeModel was given the place through arrival, but an object from here must
        // be placed by hand.
        model = pooled ? pooled.Get() : &SceneObject::Create("Portal");
        PutOnGround(*model, arrival.place);
    }
    CoreEntry::gEntityMgr()->AddPortal(BecomeNew<CPortalObject>(*model, arrival));
    return model;
}

SceneObject* ActorLoader::LoadTrap(const MsgData_sSceneObjectEnterTrap& record) {
    ConfigRow row = Rows().GetTrapConfig(record.ConfigID);
    if (!row) return nullptr;
    const CPlayerObject* player = MainPlayer();
    // The player's own trap uses the "caster" effect and others use "model". While there is no
    // main player, each trap counts as another's.
    const bool isOwn = player && record.Owner == player->serverID;
    SceneObject* model = MakeEffect(row.Get<std::string>(isOwn ? "caster" : "model"));
    if (!model) model = MakeEffect(CommonTools::GetDefaultModelPath(static_cast<int>(DefaultModel::Trap)));
    if (!model) return nullptr;
    const Arrival arrival{.serverID = record.Guid, .configID = record.ConfigID, .place = PlaceOf(record)};
    PutOnGround(*model, arrival.place);
    // Sets a known scale, whatever the pooled or copied effect came with.
    model->GetNode().SetLocalScale(engine::Vec3(1));

    constexpr int hidden = 4;
    // The column is text, so it is parsed first; only 4 hides the trap.
    const bool isHidden = ParseNumber<int>(row.Get<std::string>("faction_limit")) == hidden;
    auto& trap = BecomeNew<CTrapObject>(*model, arrival);
    if (isHidden) {
        model->SetActive(false);
        trap.InitTrap(*model, model->GetNode().Position());
    }
    // Hidden traps are registered too, since ActorMsgMgr::OnTriggerTrap finds them by their server
    // ID.
    CoreEntry::gEntityMgr()->AddTrap(trap);
    return model;
}

SceneObject* ActorLoader::LoadCamp(int64_t serverID, Vec3 pos, Vec3 scale) {
    const Arrival arrival{.serverID = serverID, .place = {pos, Vec3(0)}};
    SceneObject& mark = SceneObject::Create("Camp", &CoreEntry::gObjPoolMgr()->ObjectPoolRoot().GetNode());
    PutOnGround(mark, arrival.place);
    auto& camp = BecomeNew<CCampObject>(mark, arrival);
    // The size is kept for the camp's effect; the node's own scale is not changed here.
    camp.m_EffectSize = scale;
    CoreEntry::gEntityMgr()->AddCamp(camp);
    return &mark;
}

}  // namespace Orvex
