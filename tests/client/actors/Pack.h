/*
 * Builds a small staged fight that tests can inherit: a flat floor, a still main camera, a player
 * and three monsters two units in front of them. The constructor brings up the managers, enters a
 * map and runs a frame, then Meet empties the world and places everybody. Meet can be called again
 * for a fresh scene, and it refills the same members, so references taken before it belong to the
 * previous pack.
 */
#pragma once

#include <array>

#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/Arrival.h"
#include "client/actors/states/BehitParam.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/SceneMgr.h"
#include "client/world/camera/ICameraBase.h"
#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "tests/support/client/ClientWorld.h"

// Hands back its own node unmoved, so asking for the camera transform never shifts the view.
struct StillCamera : Orvex::ICameraBase {
    engine::Node& UpdateMainCameraTransform() override { return GetNode(); }
};

/// The player, two wolves and a boss from the shipped models, close together.
class Pack : public ClientWorld {
public:
    Pack() {
        Orvex::LuaMgr::Instance();
        Orvex::CoreEntry::CoreInit();
        Orvex::CoreEntry::InitUI();
        Orvex::CoreEntry::gSceneMgr();
        Orvex::Program::NameLayers();
        Orvex::MapMgr::Instance().EnterMapId = 1001;
        Frame();
        Meet();
    }

    /// In a map of its own.
    void Meet() {
        // Actors are recycled while the manager still lists them; after ClearActor this walk would
        // find none. The list may hold empty references.
        for (const Orvex::ActorRef& actor : Orvex::CoreEntry::gActorMgr()->GetAllActors())
            if (actor) actor->RecycleObj();
        Orvex::CoreEntry::gActorMgr()->ClearActor();
        world.ChangeScene("SceneLoad", [] {});
        Frame();
        Orvex::CoreEntry::gObjPoolMgr()->initObjectPool();
        engine::SceneObject& floor = engine::SceneObject::Create("floor");
        floor.layer = engine::LayerIndex("ground");
        // The box is 1 high and centred half a unit down, so its top lies at -0.5 + 0.5 = 0, where
        // the actors stand.
        floor.GetNode().SetPosition({50, -0.5f, 50});
        floor.Add<engine::BoxCollider>().SetSize({200, 1, 200});
        engine::SceneObject& eye = engine::SceneObject::Create("camera");
        eye.tag = "MainCamera";
        eye.Add<engine::Camera>();
        camera = eye.Add<StillCamera>();
        player = Orvex::CoreEntry::gSceneLoader()->LoadPlayer(101)->Get<Orvex::CPlayerObject>();
        player->GetNode().SetPosition({50, 0, 50});
        player->mFaction = 1;
        for (int i = 0; i < 3; ++i) Come(i);
        Pass(0.1f);
    }
    // Indexes 0 and 1 are wolves and 2 is the boss: i = 2 gives server ID 9 at x = 51.
    void Come(int i) {
        const bool isBoss = i == 2;
        auto* monster =
            Orvex::Enter<Orvex::CMonsterObject>({.serverID = 7 + i,
                                                 .configID = isBoss ? 10005 : 10001,
                                                 .modelID = isBoss ? 203 : 201,
                                                 .place = {{49.0f + static_cast<float>(i), 0, 52}, {0, 180, 0}}});
        // Another faction than the player's 1, so the two sides differ.
        monster->mFaction = 2;
        monster->m_ActorType = isBoss ? Orvex::AT_BOSS : Orvex::AT_MONSTER;
        Orvex::CoreEntry::gActorMgr()->AddActorObj(monster);
        monsters[static_cast<size_t>(i)] = monster;
    }

    /// Some coarse frames.
    void Go(int frames) {
        while (frames-- > 0) Frame(0.05f);
    }
    // Hands finished damage straight to the skill manager, without a cast, so no animation or
    // range decides whether it lands.
    static void Hit(Orvex::CActorObject& target, Orvex::CActorObject& by, int damage) {
        Orvex::DamageParam hit;
        hit.skillID = 1002;
        hit.attackActor = by;
        hit.behitActor = target;
        hit.Damage = damage;
        hit.IsClient = false;
        Orvex::CoreEntry::gSkillMgr()->OnSkillDamage(hit);
    }

    engine::Ref<StillCamera> camera;
    engine::LifeRef<Orvex::CPlayerObject> player;
    std::array<Orvex::ActorRef, 3> monsters;
};
