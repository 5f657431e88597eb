/*
 * Puts the local player into the map with a default model, registers it as the main player and
 * tells the server of its entry. The body is held by a world module rather than by the loader, so
 * the next load in the same world finds it and can replace it.
 */
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/NetLogicGame.h"
#include "client/world/MapMgr.h"
#include "engine/core/Layers.h"

/// The local player, undressed.
namespace Orvex {

namespace {

struct PlainPlayer final : engine::WorldModule {
    explicit PlainPlayer(engine::World&) {}
    engine::Ref<engine::SceneObject> body;
};

}  // namespace

engine::SceneObject* ActorLoader::LoadPlayer() {
    constexpr int player = 1, warrior = 1;
    auto& body = engine::World::Current().Module<PlainPlayer>().body;
    // The earlier body goes first; if the new model then fails to load, the module holds null and
    // so does the caller.
    if (body) engine::DestroyNow(*body);
    const int model = CommonTools::GetDefaultModelId(player, warrior);
    body = LoadModelObject(model, false, false);
    if (!body) return nullptr;
    MapMgr& map = MapMgr::Instance();
    const engine::Vec2 place = map.PlayerInitPos;
    engine::Node& node = body->GetNode();
    // PlayerInitPos is a point on the ground plane: its y becomes the node's z, and the height
    // comes from the terrain.
    node.SetPosition({place.x, CommonTools::GetTerrainHeight(place), place.y});
    node.SetEuler(map.PlayerInitDir);
    body->SetLayerOfTree(engine::LayerIndex("mainplayer"));
    auto& actor = body->GetOrAdd<CPlayerObject>();
    actor.Init(model, model, PlayerData::Instance().RoleID, "", false, false);
    CoreEntry::gActorMgr()->SetMainPlayer(&actor);
    actor.setMainPlayer(true);
    CoreEntry::gActorMgr()->AddActorObj(&actor);
    NetLogicGame::Instance().SendReqMainPlayerEnterScene(map.EnterType);
    // The type just sent was for this entry alone; later entries send 1 unless it is set again.
    map.EnterType = 1;
    return body.Get();
}

}  // namespace Orvex
