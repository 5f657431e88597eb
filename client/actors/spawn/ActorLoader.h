#pragma once

#include "engine/core/Component.h"
#include "engine/core/Routine.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tree.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

class CActorObject;
class COtherPlayer;
class CPlayerObject;
struct MsgData_sSceneObjectEnterBiaoChe;
struct MsgData_sSceneObjectEnterCollection;
struct MsgData_sSceneObjectEnterHuman;
struct MsgData_sSceneObjectEnterMonster;
struct MsgData_sSceneObjectEnterNPC;
struct MsgData_sSceneObjectEnterPatrolObj;
struct MsgData_sSceneObjectEnterPet;
struct MsgData_sSceneObjectEnterStaticObj;
struct MsgData_sSceneObjectEnterTrap;

/// Brings the map's objects into the scene, and dresses players.
class ActorLoader final : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    // Out of what the server tells: ActorLoader.cpp for what lives, SceneObjectLoader.cpp for things. All end in their
    // registry and give the model's object; null without a row or a model, and for who is there already.

    engine::SceneObject* LoadMonster(const MsgData_sSceneObjectEnterMonster& record);
    engine::SceneObject* LoadNPC(const MsgData_sSceneObjectEnterNPC& record);
    engine::SceneObject* LoadPet(const MsgData_sSceneObjectEnterPet& record);
    engine::SceneObject* LoadOtherPlayer(const MsgData_sSceneObjectEnterHuman& humanStruct);
    engine::SceneObject* LoadBiaoChe(const MsgData_sSceneObjectEnterBiaoChe& record);
    engine::SceneObject* LoadPatrol(const MsgData_sSceneObjectEnterPatrolObj& record);
    engine::SceneObject* LoadCollection(const MsgData_sSceneObjectEnterCollection& record);
    engine::SceneObject* LoadStaticObj(const MsgData_sSceneObjectEnterStaticObj& record);
    engine::SceneObject* LoadTrap(const MsgData_sSceneObjectEnterTrap& record);
    engine::SceneObject* LoadCamp(int64_t serverID, Vec3 pos, Vec3 scale);
    /// The local player at the map's start point, which the server is told.
    engine::SceneObject* LoadPlayer();
    /// Where its model stands.
    engine::SceneObject* LoadPlayer(int modelID);

    // Models without a kind: ModelLoader.cpp. Out of the model's pool, in its simple form with `isPKShow`. Null without
    // such a model.

    static engine::SceneObject* CreateGameObject(int modelID, bool isPKShow);
    /// On the ground there.
    static engine::SceneObject* CreateGameObject(int modelID, Vec3 position, Vec3 eulerAngle, Vec3 scale,
                                                 bool isPKShow);
    static engine::SceneObject* CreateGameObject(int modelID, Vec3 position, Vec3 eulerAngle) {
        return CreateGameObject(modelID, position, eulerAngle, Vec3(1), false);
    }
    /// A player's, which doesn't fight by itself.
    static engine::SceneObject* LoadOtherPlayer(int modelID, bool isPKShow);
    static engine::SceneObject* LoadRobotPlayer(int modelID) { return LoadOtherPlayer(modelID, true); }
    /// What follows a player. Null for other players where they are shown in the simple form.
    static engine::SceneObject* LoadMagicKey(CActorObject* master, int modelID, Vec3 position, Vec3 eulerAngle,
                                             Vec3 scale, bool isPKShow);
    static void RecycleMagicKey(int modelID, engine::SceneObject* obj, bool isPKShow);
    static engine::SceneObject* LoadMinglun(const CActorObject&, int modelID, Vec3 position, Vec3 eulerAngle,
                                            Vec3 scale, bool isPKShow) {
        return CreateGameObject(modelID, position, eulerAngle, scale, isPKShow);
    }
    /// A copy of the model with that id, as panels or fights of players show it; null without one.
    static engine::SceneObject* LoadModelObject(int id, bool ui, bool isPvp);
    /// The same model itself, of which no copy is made.
    static engine::AssetPtr<engine::Template> LoadModelTemplate(int id, bool ui, bool isPvp);

    // What is worn, as the id of its model: ActorDress.cpp. Of the fashion item, else of the equipment, else the job's
    // own; 0 when the tables have none.

    static int GetClothesModelID(int fashion, int equip, int job, int equipStarMin);
    static int GetWingModelID(int fashion, int equip, int job);
    /// A special weapon goes before the equipment.
    static int GetWeaponModelID(int fashion, int magicweapon, int equip, int job);

    static void Describe(engine::TypeBuilder<ActorLoader>& type);

private:
    // One piece a frame.
    engine::Routine ChangePlayerShow(engine::LifeRef<CPlayerObject> player);
    /// By the record as it is at each step: the player may change clothes meanwhile.
    engine::Routine ChangeOtherPlayerShow(engine::LifeRef<COtherPlayer> player,
                                          std::shared_ptr<const MsgData_sSceneObjectEnterHuman> hes);
};

}  // namespace Orvex
