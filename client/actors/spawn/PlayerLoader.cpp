/*
 * Builds the local player from its role data and brings it into the map. The overload without
 * arguments chooses a model and calls the one with a model ID, which makes the object, registers
 * it as the main player and raises the event that loading is over. Only then does the first
 * overload place and scale the player, turn the camera to it and tell the server.
 */
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/Arrival.h"
#include "client/actors/states/TranformMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/NetLogicGame.h"
#include "client/world/MapMgr.h"
#include "client/world/camera/CameraFollow.h"
#include "client/world/camera/CameraMgr.h"

/// The local player.
namespace Orvex {

using engine::SceneObject;

namespace {

/// The model of the job's own clothes, for a player whom no pool can show.
SceneObject* MakePlainModel(int job) {
    auto& config = ConfigDataMgr::Instance();
    int dress = config.Actor().GetPlayerInfoConfig(job).Get<int>("dress");
    // Each job has its own column in the equipment row: job 2 reads "vmesh2".
    int model = config.BagItem().GetEquipConfig(dress).Get<int>("vmesh" + std::to_string(job));
    auto path = config.Common().GetModelConfig(model).Get<std::string>("skl");
    // A model without a path gets this fixed one, whatever the job.
    if (path.empty()) path = "Animation/player/zhanshi/zhanshi_M_1/zhanshi_M_1_pre";
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    return original ? &engine::Instantiate(original->Root()) : nullptr;
}

}  // namespace

SceneObject* ActorLoader::LoadPlayer(int modelID) {
    PlayerData& role = PlayerData::Instance();
    const Arrival arrival{.serverID = role.RoleID,
                          .configID = modelID,
                          .modelID = modelID,
                          .otherwise = DefaultModel::Player,
                          .otherwiseFor = role.Attr().Prof()};
    SceneObject* model = MakeModel(arrival);
    // Second try, by the job's configured clothes; null is returned only when this fails too,
    // before anything is registered.
    if (!model) model = MakePlainModel(role.Attr().Prof());
    if (!model) return nullptr;
    auto& player = BecomeNew<CPlayerObject>(*model, arrival);
    player.m_BaseAttr->mName = role.Attr().mName;
    player.SetShadow(*model, modelID, 4.8f);
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    player.mFaction = role.Attr().Faction;
    player.setMainPlayer(true);
    StopAgent(*model);
    CoreEntry::gActorMgr()->AddActorObj(&player);
    StartRoutine(ChangePlayerShow(player));
    Raise(GE_PLAYER_LOADING_OVER);
    return model;
}

SceneObject* ActorLoader::LoadPlayer() {
    PlayerData& role = PlayerData::Instance();
    auto morph = CoreEntry::gMorphMgr();
    const bool isMorphed = morph && morph->IsMorphing();
    // A wedding model goes before the dress, and a morph before both: with wedding 0 and dress 500
    // the player gets 500, unless it is morphed.
    const int own = role.GetWeddingID() ? role.GetWeddingID() : role.GetDressModelID();
    SceneObject* model = LoadPlayer(isMorphed ? morph->MorphModelID() : own);
    if (!model) return nullptr;
    MapMgr& map = MapMgr::Instance();
    PutOnGround(*model, {Vec3(map.PlayerInitPos.x, 0, map.PlayerInitPos.y), map.PlayerInitDir});
    // The scale is set in both cases; morph is read only under isMorphed, which already implies
    // that it is not null.
    model->GetNode().SetLocalScale(Vec3(isMorphed ? morph->Scale() : 1));
    if (auto* camera = CoreEntry::gCameraMgr()->Mode<CameraFollow>()) camera->jumpToTarget(&model->GetNode());
    // Sent once the player stands in its place. A failed load returns earlier, so it sends nothing
    // and leaves EnterType for the next try.
    NetLogicGame::Instance().SendReqMainPlayerEnterScene(map.EnterType);
    map.EnterType = 1;
    return model;
}

}  // namespace Orvex
