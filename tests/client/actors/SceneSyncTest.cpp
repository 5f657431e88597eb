/*
 * Feeds the client the messages a server would send and checks that the scene ends up matching
 * them. Entering objects are packed into bytes and read back by the client, while other messages
 * travel as records inside events. What arrives too early has to wait, be it for the map, for a
 * free place among the players shown or for a dungeon's countdown, and later changes must still
 * reach the waiting object. Results are read from the actor manager for players, monsters and
 * NPCs, and from the entity manager for portals, traps and things to gather. Further tests cover a
 * player's looks and the refreshing of health bars.
 */
#include <gtest/gtest.h>

#include <random>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/AttrTypes.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/CRobotPlayer.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorMsgMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/states/MorphModels.h"
#include "client/actors/states/TranformMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/net/records/Combat.h"
#include "client/net/records/Scene.h"
#include "client/ui/hud/FubenTimeDown.h"
#include "client/world/MapMgr.h"
#include "engine/pool/Pooled.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// A map in which the test plays the server.
class SceneSyncTest : public testing::Test, public ClientWorld {
protected:
    // The local player's id. The objects that tests let in are numbered from 10, so they never
    // clash with it.
    static constexpr int64_t role = 1;

    SceneSyncTest() {
        Put("Data/UpSetting.txt", "IsTestMode = 1");
        // Each model exists in a second form with _pvp at the end of its name, for the maps whose
        // row sets show_pvp.
        for (const char* model : {"Body", "Wolf", "Herb"})
            for (const char* form : {"", "_pvp"})
                Put("Models/" + std::string(model) + form + ".json", R"({"name": ")" + std::string(model) + R"("})");
        // The four maps share one scene and differ in their rules: map 1 is plain, map 2 shows at
        // most 2 players, map 3 has show_pvp without a number, and map 4 is of type 31, where
        // monsters wait for a countdown.
        scripts.Run(R"(
            local function Of(rows) return function(id) return rows[id] end end
            local wolf = {name = 'Wolf', level = 3, modelId = 2, scale = 1.5, lying_time = 0.1}
            ConfigData = {
                RoleConfig = {GetModel = Of {{skl = 'Models/Body', type = 1}, {skl = 'Models/Wolf', type = 2},
                                             {skl = 'Models/Herb', type = 6}},
                              GetEquipCfg = Of {[50] = {vmesh1 = 1, vmesh2 = 12}, [51] = {vmesh1 = 3}},
                              GetShenBingCfg = Of {[102] = {model = 74}, [103] = {model = 75}},
                              GetShenBingSkinCfg = Of {[3] = {model = 76}},
                              GetNewWingCfg = Of {[1002] = {modelID = 77}},
                              GetFashionsCfg = Of {[60] = {vmesh1 = 61}},
                              GetPlayerInfoCfg = Of {{dress = 50, arm = 70}}},
                ItemConfig = {GetItemCfg = Of {[70] = {vmesh1 = 71}, [72] = {vmesh1 = 73}}},
                DungeonConfig = {GetMonsterCfg = Of {wolf}},
                AngelConfig = {GetChangeCfg = Of {{model_id = 2, scale = 1, scale_hb = 1}}},
                NpcConfig = {GetNPCCfg = Of {{name = 'Mei', look = 1, scale = 1}}},
                TaskConfig = {GetCollectCfg = Of {{name = 'Herb', modelId = 3, scale = 1}},
                              GetTrapCfg = Of {{model = 'Models/Herb', faction_limit = '4'}}},
                CommonConfig = {GetPortalCfg = Of {{modelId = 1}}},
                LoginConfig = {GetMapCfg = Of {{res = 'Vale', type = 1}, {res = 'Vale', type = 1, show_pvp = true, maxPersons = 2},
                                            {res = 'Vale', type = 1, show_pvp = true}, {res = 'Vale', type = 31}}},
            }
            Common = {GetDefaultModelId = function() return 1 end})",
                    "@rows");
        Put("Scenes/SceneLoad.json",
            R"({"objects": [{"name": "load", "components": [{"type": "Orvex.ScenLoadMgr"}]}]})");
        Put("Scenes/Vale.json", R"({"objects": [{"name": "ground"}]})");
        // The files and tables above come first, then the core and the map manager. The role gets
        // its id before GoTo(1) brings it into the first map, so each test starts inside a loaded
        // map.
        CoreEntry::CoreInit();
        CoreEntry::gSceneMgr();
        map.Init();
        PlayerData::Instance().RoleID = role;
        PlayerData::Instance().SetDataInited();
        Frame();
        GoTo(1);
    }

    void Tell(GameEvent ge, const EventParameterPtr& parameter = nullptr) {
        CoreEntry::gEventMgr()->TriggerEvent(ge, parameter);
    }
    template <class Record>
    void Tell(GameEvent ge, const Record& record) {
        // The handler gets a copy of the record, held as its base type MsgData, so the caller may
        // change its own and send it again.
        Tell(ge, EventParameter::Get(std::static_pointer_cast<MsgData>(std::make_shared<Record>(record))));
    }
    void GoTo(int mapID) {
        MsgData_sEnterScene entry;
        entry.MapID = mapID;
        // Each entry gets a new instance id, even into the same map. Enter() stamps objects with
        // the current one.
        entry.MapUID = map.EnterMapUId + 1;
        Tell(GE_SC_ENTER_SCENE, entry);
        // Loading runs over several frames, so the test keeps running them until the map reports
        // that it is done.
        ASSERT_TRUE(RunUntil([&] { return !map.IsLoading; }));
    }

    template <class Record>
    void Enter(EntityType type, int64_t id, Record record) {
        record.ObjType = type;
        record.Guid = id;
        record.Mapid = map.EnterMapUId;
        NetWriteBuffer body;
        record.pack(body);
        NetReadBuffer buffer;
        buffer.Init(body.Written(), 0, body.Length());
        EventParameterPtr parameter = EventParameter::Get();
        // This pointer shares no ownership: it is built on an empty one and never deletes the
        // buffer, which lives on the stack. The handler must therefore have read all it needs by
        // the time Tell() returns.
        parameter->objParameter = std::shared_ptr<NetReadBuffer>(std::shared_ptr<void>(), &buffer);
        Tell(GE_OBJ_ENTER_SCENE, parameter);
    }
    // Sends the least that each kind needs: job 1 for a player, config row 1 for the rest, and 100
    // of 100 life for players and monsters. A kind not named here is sent as a monster.
    void Enter(EntityType type, int64_t id) {
        if (type == EnEntType_Player) {
            MsgData_sSceneObjectEnterHuman human;
            human.Prof = 1;
            human.MaxHp = human.CurHp = 100;
            return Enter(type, id, human);
        }
        if (type == EnEntType_NPC) return Enter(type, id, EnterOf<MsgData_sSceneObjectEnterNPC>());
        if (type == EnEntType_GatherObj) return Enter(type, id, EnterOf<MsgData_sSceneObjectEnterCollection>());
        if (type == EnEntType_StaticObj) return Enter(type, id, EnterOf<MsgData_sSceneObjectEnterStaticObj>());
        if (type == EnEntType_Trap) return Enter(type, id, EnterOf<MsgData_sSceneObjectEnterTrap>());
        auto monster = EnterOf<MsgData_sSceneObjectEnterMonster>();
        monster.MaxHp = monster.CurHp = 100;
        Enter(type, id, monster);
    }
    template <class Record>
    static Record EnterOf() {
        Record record;
        record.ConfigID = 1;
        return record;
    }
    void Leave(EntityType type, int64_t id) {
        MsgData_sSceneObjectLeaveNotify leave;
        leave.ObjectID = static_cast<uint64_t>(id);
        leave.ObjectType = static_cast<int8_t>(type);
        Tell(GE_OBJ_LEAVE_SCENE, leave);
    }
    void Kill(int64_t id) {
        MsgData_sObjDeadInfo death;
        death.ID = id;
        Tell(GE_SC_OBJ_DEAD, death);
    }
    void Revive(int64_t id) {
        MsgData_sRevive revive;
        revive.RoleID = id;
        Tell(GE_SC_REVIVE, revive);
    }
    // Meant for the three kinds kept by the entity manager; whatever is neither a gathered thing
    // nor a static object is looked up as a trap. Players, monsters and NPCs are found with
    // Actor() instead.
    static CEntity* Thing(EntityType type, int64_t id) {
        auto things = CoreEntry::gEntityMgr();
        return type == EnEntType_GatherObj   ? things->GetCollectionByServerID(id)
               : type == EnEntType_StaticObj ? things->GetPortalByServerID(id)
                                             : things->GetTrapByServerID(id);
    }
    CActorObject* Actor(int64_t id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }

    engine::lua::Environment scripts;
    MapMgr& map = MapMgr::Instance();
};

}  // namespace

// Whatever the server sends in whatever order: after a pause the scene holds what it says, each in a model of its own.
TEST_F(SceneSyncTest, TheSceneEndsUpAsTheServerHasIt) {
    struct Object {
        EntityType type;
        bool isAlive = true;
    };
    // The truth that the scene is compared with. Each step changes this map and sends the matching
    // message.
    std::map<int64_t, Object> server;
    // A fixed seed makes every run take the same steps, so a failure can be repeated.
    std::mt19937 random(7);
    // Gives 0 to count - 1. The plain remainder yields the same numbers with every standard
    // library, which the standard distributions do not promise.
    auto pick = [&random](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    constexpr EntityType types[] = {EnEntType_Monster,   EnEntType_Player,    EnEntType_NPC,
                                    EnEntType_GatherObj, EnEntType_StaticObj, EnEntType_Trap};
    // Sends everything afresh, as after a reconnect. Enter() reports full life, so the dead need
    // their death told again.
    auto tellAll = [&] {
        for (auto& [id, object] : server) {
            Enter(object.type, id);
            if (!object.isAlive) Kill(id);
        }
    };
    for (int step = 1; step <= 6000; ++step) {
        // With just 40 ids the same ones keep coming back, often before the client has dealt with
        // their last message.
        const int64_t id = 10 + pick(40);
        auto found = server.find(id);
        const int what = pick(1000);
        // Out of 1000, 2 draws change the map and 3 lose the link. Otherwise an absent id enters,
        // while a present one leaves on a draw below 400 and else dies or revives if it can.
        if (what < 2) {
            server.clear();
            GoTo(1);
        } else if (what < 5) {
            Tell(GE_OBJ_CLEAR);  // the link was lost
            tellAll();
        } else if (found == server.end()) {
            // The same id keeps its kind, as it would with the server's own objects.
            const EntityType type = types[id % 6];
            // The remainder picks the kind: id 10 gives 10 % 6 = 4, a static object, each time it
            // appears.
            server[id] = {type};
            Enter(type, id);
        } else if (Object& object = found->second; what < 400) {
            Leave(object.type, id);
            server.erase(found);
        } else if (object.type == EnEntType_Monster || object.type == EnEntType_Player) {
            // Players can be revived, but a dead monster stays dead until it leaves. In that case
            // the step ends here, before the frame and the check.
            if (object.isAlive)
                Kill(id);
            else if (object.type == EnEntType_Player)
                Revive(id);
            else
                continue;
            object.isAlive = !object.isAlive;
        }
        // About one step in four runs a frame, so several messages for one object can pile up
        // within the same frame.
        if (pick(4) == 0) Frame();
        if (step % 100 != 0) continue;

        // Time for everything still waiting to load, since the client may lag behind the server
        // between the checks.
        Pass(3);
        size_t things = 0;
        for (auto& [serverID, object] : server) {
            // Kinds numbered above EnEntType_Player are held by the entity manager; the others,
            // NPCs among them, are actors.
            if (object.type > EnEntType_Player) {
                ++things;
                EXPECT_TRUE(Thing(object.type, serverID)) << serverID << " of kind " << object.type << " at " << step;
                continue;
            }
            CActorObject* actor = Actor(serverID);
            ASSERT_TRUE(actor) << serverID << " of kind " << object.type << " at step " << step;
            EXPECT_EQ(actor->IsDeath(), !object.isAlive) << serverID << " of kind " << object.type << " at " << step;
        }
        EXPECT_EQ(CoreEntry::gEntityMgr()->GetAllEntities().size(), things);
        auto actors = CoreEntry::gActorMgr()->GetAllActors();
        EXPECT_EQ(actors.size(), server.size() - things + 1) << "the local player is one more";
        // A set of owners is smaller than the list of actors if two of them share one object.
        std::set<const engine::SceneObject*> models;
        for (const ActorRef& actor : actors) models.insert(&actor->Owner());
        EXPECT_EQ(models.size(), actors.size());
        // Counts pooled copies that are out and carry an entity. More than expected means that a
        // departed object kept its model, fewer that a model went back while still in use.
        auto pooled = world.All<engine::Pooled>(true);
        auto used = std::ranges::count_if(
            pooled, [](const engine::Pooled* copy) { return copy->IsOut() && copy->Owner().Get<CEntity>(); });
        EXPECT_EQ(static_cast<size_t>(used), actors.size() + things) << "a model was lost or kept";
        // Later checks would mostly repeat the first mismatch, so the run stops there.
        if (HasFailure()) break;
    }
}

TEST_F(SceneSyncTest, WhatHappensBeforeAnObjectIsLoadedCountsAfterwards) {
    // From here until GE_AFTER_LOADSCENE the map counts as loading, so the messages below concern
    // objects that do not exist yet and have to be kept in order.
    Tell(GE_BEGIN_LOADSCENE);
    Enter(EnEntType_Monster, 10);
    Enter(EnEntType_Player, 11);
    Enter(EnEntType_Monster, 12);
    MsgData_sMonsterBelong belong;
    belong.RoleID = 10;
    belong.BelongType = 1;
    belong.BelongID = 5;
    Tell(GE_MONSTER_BELONG, belong);
    Kill(10);
    Kill(11);
    // Player 11 dies and is revived before it is ever built, so it must appear alive. Monster 10
    // is just killed and must appear dead, and 12 has left and must not appear.
    Revive(11);
    Leave(EnEntType_Monster, 12);
    constexpr int camp = 15;
    MsgData_sPlayerShowChanged change;
    change.RoleID = 11;
    change.Type = camp;
    change.Value = 3;
    Tell(GE_SC_PLAYER_SHOW_CHANGED, change);
    MsgData_sRoleAttrInfoNotify life;
    life.RoleID = 11;
    // One entry with default values, filled in below.
    life.AttrList = {{}};
    life.AttrList[0].AttrType = static_cast<int8_t>(EStatType::eaHp);
    life.AttrList[0].AttrValue = 40;
    Tell(GE_SC_ATTRINFO, life);
    // Positions arrive in thousandths: 2000 and 3000 become x 2 and z 3.
    CoreEntry::gSceneObjMgr()->UpdateActorPos(11, 2000, 3000, 0);
    Frame();
    EXPECT_FALSE(Actor(10)) << "before the map is there";
    // One frame after this event must be enough to build both objects and apply all that was kept
    // for them.
    Tell(GE_AFTER_LOADSCENE);
    Frame();
    ASSERT_TRUE(Actor(10) && Actor(11));
    EXPECT_EQ(Actor(10)->mBelongID, 5);
    EXPECT_TRUE(Actor(10)->IsDeath());
    EXPECT_FALSE(Actor(11)->IsDeath());
    EXPECT_EQ(Actor(11)->mFaction, 3);
    EXPECT_EQ(Actor(11)->m_BaseAttr->CurHP(), 40);
    EXPECT_TRUE(engine::Approximately(Actor(11)->GetPosition(), {2, 0, 3}));
    EXPECT_FALSE(Actor(12));
    EXPECT_FALSE(Actor(10)->mBelongID == 0);
    // Name and scale come from the monster's row, not from the message.
    EXPECT_EQ(Actor(10)->m_BaseAttr->mName, "Wolf");
    EXPECT_EQ(Actor(10)->GetNode().LocalScale(), engine::Vec3(1.5f));
}

// A stroller is added by the client itself, so the server would not send it again after a lost
// link. GE_OBJ_CLEAR must spare it while removing player 10; GE_OBJ_CLEAR_ALL takes both kinds.
TEST_F(SceneSyncTest, StrollersOutliveALostLink) {
    auto& stroller = engine::SceneObject::Create("stroller").Add<CRobotPlayer>();
    stroller.Init(1, 0, 0, "", false, true);
    CoreEntry::gActorMgr()->AddActorObj(&stroller);
    Enter(EnEntType_Player, 10);
    Frame();
    Tell(GE_OBJ_CLEAR);
    EXPECT_FALSE(Actor(10));
    EXPECT_EQ(CoreEntry::gActorMgr()->GetAllRobotActors().size(), 1u);
    Tell(GE_OBJ_CLEAR_ALL);
    EXPECT_TRUE(CoreEntry::gActorMgr()->GetAllRobotActors().empty());
}

// One player enters before the cleanup and one after it. Neither may be there a frame later.
TEST_F(SceneSyncTest, NobodyFollowsThePlayerOutOfTheGame) {
    Enter(EnEntType_Player, 10);
    Tell(GE_CLEANUP_USER_DATA);
    Enter(EnEntType_Player, 11);
    Frame();
    EXPECT_FALSE(Actor(10) || Actor(11));
}

TEST_F(SceneSyncTest, OnlySoManyPlayersAreShownWhereTheyFight) {
    for (int mapID : {2, 3}) {  // the second names no number
        GoTo(mapID);
        // Map 2 sets its own limit of 2, while map 3 falls back to 50. The 60 players sent below
        // exceed both.
        const int room = mapID == 2 ? 2 : 50;
        for (int64_t id = 100; id < 160; ++id) Enter(EnEntType_Player, id);
        // The local player is in this list too but takes up no place, hence the 1 taken off.
        auto shown = [] { return std::ssize(CoreEntry::gActorMgr()->GetAllPlayerActors()) - 1; };
        RunUntil([&] { return shown() == room; });  // a slow machine loads some of them later
        EXPECT_EQ(shown(), room);
        // Ids 100 up to this one fill the places, so this is the first in the queue: 102 on map 2
        // and 150 on map 3.
        const int64_t next = 100 + room;
        // Morphs a player who is not shown yet; the change has to be remembered until it appears.
        CoreEntry::gMorphMgr()->DoMorphing(next, 1);
        Leave(EnEntType_Player, 159);  // one who waits
        // Frees one place. The next in the queue must take it, which keeps the number shown the
        // same, and 159 must be forgotten though it never appeared.
        Leave(EnEntType_Player, 100);
        Frame();
        EXPECT_EQ(shown(), room);
        ASSERT_TRUE(Actor(next));
        EXPECT_EQ(Actor(next)->m_resID, 2) << "in the shape that it took meanwhile";
    }
}

TEST_F(SceneSyncTest, MonstersOfSomeDungeonsWaitForTheCountdown) {
    constexpr int64_t early = 10, gone = 11, late = 12;
    GoTo(4);
    scripts.Run(
        "counted = '' Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_CC_DungeonStartTimeDown,"
        " function(_, parameter) counted = counted .. parameter.intParameter end, false)",
        "@");
    FubenMsgMgr::bLoadFirstUI = true;
    auto& countdown = engine::SceneObject::Create("countdown").Add<FubenTimeDown>();
    // Both monsters come while the countdown holds them back. The one that leaves meanwhile must
    // not turn up when the wait is over.
    Enter(EnEntType_Monster, early);
    Enter(EnEntType_Monster, gone);
    Leave(EnEntType_Monster, gone);
    Pass(5);
    // The count has run down to 0, but bStart is not yet set, so the early monster is still held
    // back.
    scripts.Run("assert(counted == '3210', counted)", "@");
    EXPECT_FALSE(Actor(early));
    // From now on a new monster appears at once, without even a frame, while the one that waited
    // follows within 1.1 seconds.
    countdown.bStart = true;
    Enter(EnEntType_Monster, late);
    EXPECT_TRUE(Actor(late));
    Pass(1.1f);
    EXPECT_TRUE(Actor(early));
    EXPECT_FALSE(Actor(gone));

    engine::SceneObject& again = engine::SceneObject::Create("closed early");
    again.Add<FubenTimeDown>();
    // Switching the countdown off before it has run out must still turn on automatic fighting.
    again.SetActive(false);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    again.SetActive(true);  // and with the world's end
}

// The actor exists after one frame, but its dressing goes on for a while. The camp must count at
// once, whereas the suit may follow within 0.3 seconds, and neither may be lost.
TEST_F(SceneSyncTest, APlayerKeepsWhatChangesWhileItIsDressed) {
    constexpr int lordSuit = 54, camp = 15;
    Enter(EnEntType_Player, 100);
    Frame();
    ASSERT_TRUE(Actor(100));
    MsgData_sPlayerShowChanged change;
    change.RoleID = 100;
    change.Type = lordSuit;
    change.Value = 9;
    Tell(GE_SC_PLAYER_SHOW_CHANGED, change);
    change.Type = camp;
    change.Value = 3;
    Tell(GE_SC_PLAYER_SHOW_CHANGED, change);
    EXPECT_EQ(Actor(100)->mFaction, 3) << "who may fight it goes by that";
    // Life set during the dressing must not be reset when the dressing ends or when the body is
    // exchanged below.
    Actor(100)->m_BaseAttr->SetCurHP(40);
    Pass(0.3f);
    EXPECT_EQ(Actor(100)->m_LordId, 9);
    // Notes where the player is at the very moment its body is reported as loaded; a check
    // afterwards could not tell whether the place was set too late.
    struct Ear : engine::Component {
        engine::Vec3 place{0};
        void OnLoaded(GameEvent, EventParameter*) {
            place = CoreEntry::gActorMgr()->GetActorByServerID(100)->GetPosition();
        }
    };
    auto& ear = engine::SceneObject::Create("ear").Add<Ear>();
    CoreEntry::gEventMgr()->AddListener(GE_OTHERPLAYER_LOAD_OVER, EventFunction::Of<&Ear::OnLoaded>(&ear), false);
    Actor(100)->SetPosition(20, 30);
    // The new body must already stand at z 30 when the event goes out, not at some starting place.
    MorphOther(100, 1);  // and after its body was changed twice
    EXPECT_NEAR(ear.place.z, 30, 0.01f) << "who seems far away is hidden";
    // Going back to the own body is the second exchange, and suit and life must survive that as
    // well.
    UnmorphOther(100, true);
    Pass(0.3f);
    EXPECT_EQ(Actor(100)->m_LordId, 9);
    EXPECT_EQ(Actor(100)->m_BaseAttr->CurHP(), 40);
}

TEST_F(SceneSyncTest, ClothesAreThoseOfFashionEquipmentOrJob) {
    struct Case {
        int fashion, equip, job, model;
    };
    // Fashion wins over equipment, and with neither the job's own dress 50 is used. The column
    // goes by job: equipment 50 gives 1 for job 1 and 12 for job 2. Unknown equipment 99 gives 0
    // and does not fall back to the dress, and job 3 has no row at all.
    for (const Case& c : {Case{60, 50, 1, 61}, Case{0, 51, 1, 3}, Case{0, 0, 1, 1}, Case{0, 50, 2, 12},
                          Case{0, 99, 1, 0}, Case{0, 0, 3, 0}})
        EXPECT_EQ(ActorLoader::GetClothesModelID(c.fashion, c.equip, c.job, 0), c.model) << c.fashion << c.equip;
    // Weapons follow the same order, with item 70 as the default of job 1: 70 gives 71, and 72
    // gives 73. Job 5 has no model for item 72, so the result is 0.
    for (const Case& c :
         {Case{60, 72, 1, 61}, Case{0, 72, 1, 73}, Case{0, 0, 1, 71}, Case{0, 72, 5, 0}, Case{0, 99, 1, 0}})
        EXPECT_EQ(ActorLoader::GetWeaponModelID(c.fashion, 0, c.equip, c.job), c.model) << c.fashion << c.equip;
    // Wing 2 for job 1 is found in row 1002. With no wing there is no default, so the result is 0.
    for (const Case& c : {Case{60, 2, 1, 61}, Case{0, 2, 1, 77}, Case{0, 0, 1, 0}})
        EXPECT_EQ(ActorLoader::GetWingModelID(c.fashion, c.equip, c.job), c.model) << c.fashion << c.equip;
    // Special weapon 2 is found in row 102 and gives 74. For 3 the skin's 76 wins over the 75 of
    // row 103. For 4 neither table has a row, so the equipped item 72 decides with 73.
    for (auto [special, model] : {std::pair(2, 74), {3, 76}, {4, 73}})
        EXPECT_EQ(ActorLoader::GetWeaponModelID(0, special, 72, 1), model) << special;
}

TEST_F(SceneSyncTest, AllPlayersBarsFollowTheOwnTeamAndGuild) {
    struct Bars : engine::Component {
        int refreshed = 0;
        void OnStatus(GameEvent, EventParameter*) { ++refreshed; }
    };
    auto& bars = engine::SceneObject::Create("bars").Add<Bars>();
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_PKSTATUS, EventFunction::Of<&Bars::OnStatus>(&bars), false);
    for (int64_t id : {10, 11}) Enter(EnEntType_Player, id);
    // Lets both players finish loading, so that no refresh of their own arrival is counted below.
    Pass(1);
    for (GameEvent event : {GE_PLAYER_PK_MODE, GE_TEAM_INFO, GE_TEAM_JOIN, GE_TEAM_EXIT, GE_GUILD_MEMBER_LIST,
                            GE_GUILD_KICK_MEMBER, GE_GUILD_QUIT, GE_GUILD_DISMISS}) {
        // Each event comes without a record and must refresh three bars: those of players 10 and
        // 11 and the local player's.
        bars.refreshed = 0;
        Tell(event);
        EXPECT_EQ(bars.refreshed, 3) << GameEventName(event) << ": the own one, too";
    }
}
