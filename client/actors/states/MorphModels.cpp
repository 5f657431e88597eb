/*
 * Swaps a player's body for another model by loading a new one and recycling the old. Place,
 * rotation, death and unfinished buffs are handed over, so they are read before the old body is
 * gone. The local player is loaded by model number through ChangePlayer. Others are loaded from
 * their scene record, which is changed first, so that a player not yet loaded gets its shape from
 * the record alone.
 */
#include "client/actors/states/MorphModels.h"

#include "client/actors/HungEffect.h"
#include "client/actors/MainPlayer.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/pathfinding/AutoPathFindMgr.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorMsgMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/Buff.h"
#include "client/actors/states/BuffMgr.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RideData.h"
#include "client/net/records/Scene.h"
#include "client/world/camera/CameraFollow.h"
#include "client/world/camera/CameraMgr.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/core/World.h"

namespace Orvex {

using engine::Vec3;

namespace {

constexpr float effectTime = 2;
constexpr int morphSound = 900034;

/// By which the player is loaded, now or later.
std::shared_ptr<MsgData_sSceneObjectEnterHuman> EnterRecord(int64_t serverID) {
    // Null also when the entity is no human player, and callers then do nothing.
    auto scene = CoreEntry::gSceneObjMgr();
    return scene ? std::dynamic_pointer_cast<MsgData_sSceneObjectEnterHuman>(scene->GetEntityData(serverID)) : nullptr;
}

void CarryBuffs(const std::vector<BuffPtr>& buffs, CActorObject& to) {
    for (const BuffPtr& buff : buffs) {
        if (buff->IsFinished()) continue;
        // A buff with a life keeps at least 1: with 0.3 left, a plain conversion would give 0, the
        // value passed for buffs that have no life set.
        int left = buff->mLife > 0 ? std::max(engine::ToInt(buff->BuffLife), 1) : 0;
        CoreEntry::gBuffMgr()->AddBuff({.TargetID = to.serverID,
                                        .buffType = buff->mBuffType,
                                        .BufferInstanceID = buff->mBuffId,
                                        .Life = left,
                                        .Count = 1,
                                        .Param = {buff->mParam[0]}},
                                       &to);
    }
}

void ShowMorph(Vec3 place) {
    engine::SceneObject* panel = engine::World::Current().Find("UIMain");
    if (engine::SceneObject* effect = panel ? ShowEffectAt(morphUIEffect, Vec3(0), effectTime) : nullptr) {
        // The effect is attached without keeping its world placement, so its local position and
        // scale are set to fit the panel.
        effect->GetNode().SetParent(&panel->GetNode(), false);
        effect->GetNode().SetLocalPosition(Vec3(0));
        effect->GetNode().SetLocalScale(Vec3(1));
    }
    ShowEffectAt(morphPlayerEffect, place, effectTime);
}

/// Puts the local player onto another model, with all that it carries. Null
/// when there is no such model.
CPlayerObject* ChangePlayer(CPlayerObject& old, int modelID, float scale) {
    auto actors = CoreEntry::gActorMgr();
    Vec3 place = old.GetPosition();
    engine::Quat rotation = old.GetNode().Rotation();
    bool wasDead = old.IsDeath();
    // The old body leaves the actor list before the new one is loaded, and is put back if there is
    // no usable model. Until then nothing of it has been recycled, so the player simply goes on in
    // it.
    actors->RemoveActor(old);
    engine::SceneObject* model = CoreEntry::gSceneLoader()->LoadPlayer(modelID);
    auto* player = model ? model->Get<CPlayerObject>() : nullptr;
    if (!player) {
        actors->AddActorObj(&old);
        return nullptr;
    }
    model->GetNode().SetPosition(place);
    model->GetNode().SetRotation(rotation);
    model->GetNode().SetLocalScale(Vec3(scale));
    // The camera is given the new node before the old body is recycled.
    if (auto* camera = CoreEntry::gCameraMgr()->Mode<CameraFollow>()) camera->jumpToTarget(&model->GetNode());
    Raise(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);
    // A new body starts alive, so the death is repeated on it.
    if (wasDead) player->OnDead(0, nullptr, nullptr, nullptr);
    // The loop runs over a copy, which stays whole whatever adding buffs does to the old list.
    CarryBuffs(std::vector(old.buffList), *player);
    old.HideBlobShadow();
    // The old body must not be used after this; the skills are bound to the new one.
    old.RecycleObj();
    player->ReBindSkill();
    player->RebindSkillButton();
    return player;
}

/// Loads another player, if it is in the scene, anew by the record, as it now is.
void ReloadOther(int64_t serverID, MsgData_sSceneObjectEnterHuman& record) {
    auto* old = dynamic_cast<COtherPlayer*>(CoreEntry::gActorMgr()->GetActorByServerID(serverID));
    if (!old) return;
    // Reset first, so that the scale of a shape does not go along with the recycled body.
    old->GetNode().SetLocalScale(Vec3(1));
    Vec3 place = old->GetPosition();
    // Positions and speed are stored in thousandths: x = 12.5 becomes 12500. PosY takes the z of
    // the scene, not the height.
    engine::Quat rotation = old->GetNode().Rotation();
    // Its place, too: who seems far away is hidden at first.
    record.PosX = engine::ToInt(place.x * 1000);
    record.PosY = engine::ToInt(place.z * 1000);
    record.Level = old->m_BaseAttr->Level();
    record.CurHp = engine::ToInt(static_cast<double>(old->m_BaseAttr->CurHP()));
    record.MaxHp = engine::ToInt(static_cast<double>(old->m_BaseAttr->MaxHP()));
    record.Speed = engine::ToInt(old->GetSpeed() * 1000);
    const bool wasDead = old->IsDeath();
    // Copied, because here the old body is recycled before the new one is loaded.
    const std::vector<BuffPtr> buffs = old->buffList;
    CoreEntry::gActorMgr()->RemoveActor(*old);
    old->RecycleObj();
    engine::SceneObject* model = CoreEntry::gSceneLoader()->LoadOtherPlayer(record);
    if (!model) return;
    model->GetNode().SetPosition(place);
    model->GetNode().SetRotation(rotation);
    auto& player = *model->Get<COtherPlayer>();
    if (wasDead) player.OnDead(0, nullptr, nullptr, nullptr);
    CarryBuffs(buffs, player);
}

}  // namespace

// Movement and mount are ended on the old body, before the swap. The effects and AS_FIT need a new
// body, but the sound is played even when the model could not be loaded.
void MorphPlayer(int modelID, float scale) {
    CPlayerObject* old = MainPlayer();
    if (!old) return;
    old->StopMove(true);
    if (RideData::Instance().mRideState == 1) {
        RideData::Instance().SendChangeRideStateRequest(0);
        old->GetDownHorse();
    }
    if (CPlayerObject* player = ChangePlayer(*old, modelID, scale)) {
        ShowMorph(player->GetPosition());
        player->ChangeState(AS_FIT);
    }
    if (auto sounds = CoreEntry::gAudioMgr()) sounds->PlayUISound(morphSound, nullptr);
}

void UnmorphPlayer() {
    CPlayerObject* old = MainPlayer();
    if (!old) return;
    // The rest of the route has to be read from the old body. Only its last point is used
    // afterwards: the new body looks for its own way there, and the route manager is told of the
    // new body first and of a refusal after.
    std::vector<Vec3> way = old->AutoPathFind() ? old->GetRestPathPos() : std::vector<Vec3>();
    CPlayerObject* player = ChangePlayer(*old, PlayerData::Instance().GetDressModelID(), 1);
    if (!player || way.empty()) return;
    auto routes = CoreEntry::gAutoPathFindMgr();
    routes->OnNewBody();
    if (!player->MoveToPos(way.back(), true)) routes->OnRefused();
}

void MorphOther(int64_t serverID, int changeID) {
    auto record = EnterRecord(serverID);
    if (!record) return;
    // The changed shape is loaded without a mount.
    record->Ride = 0;
    record->ChangeID = changeID;
    ReloadOther(serverID, *record);
}

// The record is corrected in either case, so a later load from it brings the player's own shape.
void UnmorphOther(int64_t serverID, bool reloads) {
    auto record = EnterRecord(serverID);
    if (!record) return;
    record->ChangeID = 0;
    if (reloads) ReloadOther(serverID, *record);
}

}  // namespace Orvex
