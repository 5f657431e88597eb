#include "client/actors/spawn/ActorLoader.h"
#include "client/core/tools/CommonTools.h"
#include "client/net/game/NetLogicGame.h"
#include "client/world/MapMgr.h"
#include "engine/core/Layers.h"

/// The local player as a plain body.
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
    if (body) engine::DestroyNow(*body);
    body = LoadModelObject(CommonTools::GetDefaultModelId(player, warrior), false, false);
    if (!body) return nullptr;
    MapMgr& map = MapMgr::Instance();
    const engine::Vec2 place = map.PlayerInitPos;
    engine::Node& node = body->GetNode();
    node.SetPosition({place.x, CommonTools::GetTerrainHeight(place), place.y});
    node.SetEuler(map.PlayerInitDir);
    body->SetLayerOfTree(engine::LayerIndex("mainplayer"));
    NetLogicGame::Instance().SendReqMainPlayerEnterScene(map.EnterType);
    map.EnterType = 1;
    return body.Get();
}

}  // namespace Orvex
