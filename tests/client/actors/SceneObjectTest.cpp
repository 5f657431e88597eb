/*
 * Sets up a small world and checks how the things standing in a map treat the player: portals,
 * traps, things to gather, banners, lifts, statues and markers, along with dungeon preloading and
 * what follows a death. Prefabs come from JSON and configuration from Lua tables, both in place
 * before the client core starts. A typical test has the scene loader build an object from a server
 * record, moves the player, lets time pass and then reads the outcome. That outcome lies in the
 * ids gathered by an event listener, in the Lua string `told` that the stubbed dialogs write to,
 * or in the scene itself.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/CCampObject.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/spawn/CElevatorObject.h"
#include "client/actors/spawn/CPortalObject.h"
#include "client/actors/spawn/CTrapObject.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/spawn/FubenMonsterLoader.h"
#include "client/actors/spawn/MonsterLoaderMgr.h"
#include "client/actors/spawn/PlacementMarkers.h"
#include "client/actors/spawn/StatusObject.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/features/social/GuildData.h"
#include "client/net/records/Scene.h"
#include "client/world/MapMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/core/Layers.h"
#include "engine/lua/Script.h"
#include "engine/physics/Collider.h"
#include "tests/support/client/ClientWorld.h"
#include "tests/support/client/TestDialog.h"

using namespace Orvex;
using engine::SceneObject;
using engine::Vec3;

namespace {

/// Flat ground at height 1, a player on it, and tables for what stands around.
class SceneObjectTest : public testing::Test, public ClientWorld {
protected:
    SceneObjectTest() {
        engine::NameLayers({"Default", "ground", "collect", "portal", "player", "effect", "UI", "outui"});
        Put("Data/UpSetting.txt", "IsTestMode = 1");
        // Every one of these prefabs carries its own path as its tag, so Effect() can find a
        // living copy by the path it was loaded from.
        for (const char* name : {"Effect/swirl", "Effect/skill/remain/fx_yujing_yuan", "Effect/scence/Banner_vfx_G",
                                 "Effect/scence/Banner_vfx_B", "Effect/scence/sf_effect/xianzhi_lv",
                                 "Effect/scence/sf_effect/xianzhi_hong", "Effect/common/fx_select_lv", "Models/Trap",
                                 "Models/Seat", "Models/Body", "Models/Body_pvp", "Skill/SkillBase"})
            Put(std::string(name) + ".json", R"({"name": "part", "tag": ")" + std::string(name) + R"("})");
        // The herb has a child of its own that can be switched on and off apart from the plant,
        // which the gathering test relies on.
        Put("Models/Herb.json", R"({"name": "Herb", "children": [{"name": "shine", "tag": "effect"}]})");
        // Of() turns a list of rows into a getter that yields nil for an unknown id, and a row's
        // place in the list is its id. Portal() lays the given values over shared defaults, so
        // portal 2 is of type 1 with both level limits added. The stubbed dialogs append their
        // text and a space to `told`, while ShowTipDlg also keeps its callback in `agree` for a
        // test to call later.
        scripts.Run(R"(
            told = ''
            local function Of(rows) return function(id) return rows[id] end end
            local function Tell(text) told = told .. text .. ' ' end
            local function Portal(kind, more)
                local row = {type = kind, trigger_dist = 2, pfx = 'Effect/swirl', effect_high = 3, targetActivity = 7}
                for name, value in pairs(more or {}) do row[name] = value end
                return row
            end
            local herb = {name = 'Herb', modelId = 1, scale = 1, taskType = 1}
            ConfigData = {
                LoginConfig = {GetMapCfg = function(id) return {type = id, monsterType = id} end},
                ConstsConfig = {GetNameConsts = Of {zhiyuanfb = {val1 = 3}, relivetime = {val1 = 2}}},
                RoleConfig = {GetModel = Of {{skl = 'Models/Herb'}, {skl = 'Models/Body', castShadow = ''},
                                             [11] = {skl = 'Models/Body'}, [12] = {skl = 'Models/Body'},
                                             [13] = {skl = 'Models/Body'}}},
                DungeonConfig = {GetMonsterCfg = Of {{modelId = 11, default_skill_id = 101, skill_id = '101'},
                                 {modelId = 12, default_skill_id = 102, skill_id = '102'}, {modelId = 13, default_skill_id = 103, skill_id = '103'}}},
                CommonConfig = {GetPortalCfg = Of {Portal(1), Portal(1, {limitLv = 10, dianfengLv = 3}), Portal(3),
                                                   Portal(8), Portal(8, {targetActivity = 99}),
                                                   Portal(1, {modelId = 11})}},
                ActivityConfig = {GetActivityCfg = Of {[7] = {name = 'Lanterns'}}},
                TaskConfig = {GetCollectCfg = Of {herb, {modelId = 2, scale = 1, taskType = 0,
                              distance = 2, cast_time = 500, tips = 'Digging'}, {modelId = 9, taskType = 1}},
                              GetTrapCfg = Of {{model = 'Models/Trap', faction_limit = '4'}, {model = 'Models/Trap'}},
                              GetMainTask = Of {{kind = 4, questGoals = '1,3'}, {kind = 4, questGoals = '3,1'}, {kind = 2}}},
                PlayerInfoConfig = {GetStatusInfoCfg = Of {{nSeatId = 'Models/Seat', posX = 100, posY = 5, posZ = -20,
                                    nAngle = 900, nHint = 20, nHeight = 11, nActionId = 'stand'}}},
            }
            Common = {GetDoc = function(id, param) return id .. param end, ShowTips = Tell,
                      ShowSliderProgress = function(title, time) Tell(title .. time) end,
                      CanCollectByNumLimit = function() return canCollect end,
                      ShowTipDlg = function(_, text, onOk) Tell(text) agree = onOk end}
            CommonReviveSimple = function() Tell('asked') end
            ModelManager = {ActivityModel = {SendActivityEnter = function(id) Tell('activity' .. id) end}})",
                    "@objects");
        CoreEntry::CoreInit();
        // GetMapCfg above returns the id as both type and monsterType, so a test picks the kind of
        // map just by setting EnterMapId.
        MapMgr::Instance().EnterMapId = 1;
        SceneObject& floor = SceneObject::Create("floor");
        floor.layer = engine::LayerIndex("ground");
        // The box is 1 high and centred at 0.5, which puts its top at height 1.
        floor.GetNode().SetPosition({0, 0.5f, 0});
        floor.Add<engine::BoxCollider>().SetSize({400, 1, 400});
        player = SceneObject::Create("player").Add<CPlayerObject>();
        player->m_BaseAttr = std::make_shared<BaseAttr>();
        player->Init(1, 1, 1, "", false, false);
        CoreEntry::gActorMgr()->SetMainPlayer(player.Get());
        // The request to use an object is an event, so listening here stands in for the server's
        // end of the connection.
        CoreEntry::gEventMgr()->AddListener(GE_CS_SEND_COLLECT, EventFunction::Of<&SceneObjectTest::Hear>(this), false);
        // The portals of these tests are entered near the origin with a reach of 2, so the player
        // starts far outside it.
        Stand(50, 50);
    }
    void Hear(GameEvent, EventParameter* parameter) { used.push_back(parameter->longParameter); }
    // Moves the player in one jump, then gives the scene 0.4 seconds to react. Timed tests must
    // count these 0.4 seconds in.
    void Stand(float x, float z) {
        player->SetPosition(x, z);
        Pass(0.4f);
    }
    // Reads and empties the text in one step, so a check sees just what was said since the
    // previous call.
    std::string Told() { return scripts.Run("local text = told told = '' return text", "@").As<std::string>(); }

    // Plays the server's answer to a request. The event is triggered directly, so callers check
    // the outcome without letting a frame pass.
    void TellResult(int result, int64_t object) {
        auto message = std::make_shared<MsgData_sStructDefResult>();
        message->result = result;
        message->cID = object;
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_STRUCT_DEFResult, EventParameter::Get(message));
    }

    // Portals get ids from 100, traps from 200 and things to gather from 300, each plus the config
    // id. An id in an expectation therefore names both: 101 is portal 1 and 302 is thing 2.
    CPortalObject& Portal(int config) {
        MsgData_sSceneObjectEnterStaticObj record;
        record.Guid = 100 + config;
        record.ConfigID = config;
        return *CoreEntry::gSceneLoader()->LoadStaticObj(record)->Get<CPortalObject>();
    }
    CTrapObject& Trap(int config) {
        MsgData_sSceneObjectEnterTrap record;
        record.Guid = 200 + config;
        record.ConfigID = config;
        return *CoreEntry::gSceneLoader()->LoadTrap(record)->Get<CTrapObject>();
    }
    CCollectionObject& Thing(int config) {
        MsgData_sSceneObjectEnterCollection record;
        record.Guid = 300 + config;
        record.ConfigID = config;
        return *CoreEntry::gSceneLoader()->LoadCollection(record)->Get<CCollectionObject>();
    }
    // Gives the first object with that tag, or null if there is none, so tests use it to prove
    // presence as well as absence.
    SceneObject* Effect(const std::string& path) {
        auto shown = world.AllWithTag(path);
        return shown.empty() ? nullptr : shown[0];
    }

    engine::lua::Environment scripts;
    engine::Ref<CPlayerObject> player;
    std::vector<int64_t> used;  // portals
};

}  // namespace

// At (1, 0) the player is within the trigger distance of 2. The further second spent inside must
// add no request; going out to (50, 50) and coming back must add the second one.
TEST_F(SceneObjectTest, APortalTakesWhoStepsInOnceForEachEntry) {
    Portal(1);
    Stand(1, 0);
    Pass(1);
    EXPECT_EQ(used, std::vector<int64_t>{101});
    Stand(50, 50);
    Stand(1, 0);
    EXPECT_EQ(used.size(), 2u);
}

// The player is at the origin before the portal appears, so there is no step from outside to
// inside and no request may follow.
TEST_F(SceneObjectTest, NobodyIsSentWhoStandsInAPortalFromTheStart) {
    Stand(0, 0);
    SceneObject& place = Portal(1).Owner();
    Pass(1);
    EXPECT_TRUE(used.empty());
    ASSERT_TRUE(Effect("Effect/swirl"));
    // The effect hangs 3 above the portal, the effect_high of its row.
    EXPECT_EQ(Effect("Effect/swirl")->GetNode().LocalPosition(), Vec3(0, 3, 0));
    // Recycling has to take the effect along at once: no frame passes before the next check.
    place.Get<CPortalObject>()->RecycleObj();
    EXPECT_FALSE(Effect("Effect/swirl"));
}

TEST_F(SceneObjectTest, APortalAsksAgainAfterALostLinkButNotInAnotherMap) {
    CPortalObject* portal = &Portal(1);
    Stand(1, 0);
    ASSERT_EQ(used.size(), 1u);
    // In the first round the portal is built anew around a player who had already used it, and the
    // count goes from 1 to 2. EndLife is then called on the player, so the second round must leave
    // the count at 2.
    for (size_t times : {2, 2}) {
        portal->RecycleObj();
        CoreEntry::gEntityMgr()->ClearObjs();
        portal = &Portal(1);
        Pass(1);
        EXPECT_EQ(used.size(), times);
        engine::EndLife(player->Owner());  // as with each map
    }
}

TEST_F(SceneObjectTest, APortalGoesBackToThePoolItCameFrom) {
    // Portal 6 names model 11 and so belongs to the pool with that number. Portal 1 names no model
    // and belongs to the pool that such portals share.
    for (auto [portal, pool] : {std::pair(6, 11), {1, int{PreloadPoolManager::PortalPoolId}}}) {
        CoreEntry::gObjPoolMgr()->PushPortalToPool(portal);
        // Holds on to the object through recycling, so that it can be compared with what the pool
        // hands out next.
        engine::Ref<SceneObject> place = Portal(portal).Owner();
        place->Get<CPortalObject>()->RecycleObj();
        EXPECT_EQ(CoreEntry::gObjPoolMgr()->ObtainObject(pool, false), place) << portal;
    }
}

TEST_F(SceneObjectTest, APortalRefusesAsksOrEntersAnActivity) {
    BaseAttr& role = PlayerData::Instance().Attr();
    struct Case {
        int portal, level, peak;
        const char* told;
    };
    // Portal 2 wants level 10 and peak 3. Level 9 yields text 1304 with the limit 10 appended,
    // hence "130410"; peak 2 yields 1305 with 3. When both are met, nothing is said and a request
    // goes out. Portal 3 enters activity 7 directly, portal 4 asks first with text 1109 and the
    // activity's name, and portal 5 points to activity 99, which has no row, and stays silent.
    for (const Case& c : {Case{2, 9, 9, "130410 "}, Case{2, 10, 2, "13053 "}, Case{2, 10, 3, ""},
                          Case{3, 1, 0, "activity7 "}, Case{4, 1, 0, "1109Lanterns "}, Case{5, 1, 0, ""}}) {
        role.SetLevel(c.level);
        role.SetJingJieLevel(c.peak);
        CPortalObject& portal = Portal(c.portal);
        Stand(0, 0);
        EXPECT_EQ(Told(), c.told) << c.portal;
        Stand(50, 50);
        // Portal 2 comes up three times with the same id, so the old one is taken out of the
        // manager and recycled before the next is loaded.
        CoreEntry::gEntityMgr()->RemovePortalByServerID(portal.serverID);
        portal.RecycleObj();
    }
    EXPECT_EQ(used, std::vector<int64_t>{102});
    // `agree` is the callback that portal 4 handed to the dialog. That portal has been recycled by
    // now, so the answer has to work without it.
    scripts.Run("agree()", "@");
    EXPECT_EQ(Told(), "activity7 ");

    // Fetched before any result is sent, so that the task manager exists when the events go out.
    TaskMgr::Instance();
    const int64_t refusing = Portal(2).serverID;  // the server may know better
    // The result carries just a code and the object's id, so the limits 10 and 3 in the texts have
    // to come from the portal's row. Three codes give two messages: one of them is passed over in
    // silence.
    for (int result : {-1, -2, -3}) TellResult(result, refusing);
    EXPECT_EQ(Told(), "130410 13053 ");
}

// Trap 2 has no faction_limit and is visible as soon as it is loaded. Trap 1 has one, so it stays
// inactive behind a warning circle until its time has come.
TEST_F(SceneObjectTest, AHiddenTrapWarnsBeforeItShows) {
    EXPECT_TRUE(Trap(2).Owner().IsActive());
    CTrapObject& hidden = Trap(1);
    EXPECT_FALSE(hidden.Owner().IsActive());
    Pass(1.5f);
    SceneObject* warning = Effect("Effect/skill/remain/fx_yujing_yuan");
    ASSERT_TRUE(warning);
    // The ground is at 1, and the circle lies 0.3 above it.
    EXPECT_NEAR(warning->GetNode().Position().y, 1.3f, 0.01f);
    EXPECT_EQ(warning->GetNode().LocalScale(), Vec3(5));
    // A second InitTrap on the same object must restart the wait. Without that the trap would be
    // out after the next 1.5 seconds, 3 in all; instead it is still hidden then, and appears by
    // 2.2 seconds after the restart, when the warning is gone.
    hidden.InitTrap(hidden.Owner(), Vec3(0));  // and begins anew
    Pass(1.5f);
    EXPECT_FALSE(hidden.Owner().IsActive());
    Pass(0.7f);
    EXPECT_TRUE(hidden.Owner().IsActive());
    EXPECT_FALSE(Effect("Effect/skill/remain/fx_yujing_yuan"));
    hidden.RecycleObj();
    Pass(0.1f);

    // Loaded again under the same id after recycling. Being triggered reveals the trap at once,
    // with no wait for the warning.
    CTrapObject& again = Trap(1);
    again.OnTrigger();
    EXPECT_TRUE(again.Owner().IsActive());
}

TEST_F(SceneObjectTest, AThingCanBeGatheredWhereTheTaskAllows) {
    struct Case {
        int task, map, thing;
        bool can;
    };
    // The empty first place lets the config id serve as the index.
    CCollectionObject* things[] = {nullptr, &Thing(1), &Thing(2)};
    // Thing 1 has taskType 1 and depends on the main task. With no task it is free; task 1 lists
    // it as its first goal, task 2 lists 3 first and so refuses it, and task 3 is of another kind,
    // which refuses it on map 1 but not on map 9. Thing 2 has taskType 0 and stays free even under
    // task 3.
    for (const Case& c : {Case{0, 1, 1, true}, Case{1, 1, 1, true}, Case{2, 1, 1, false}, Case{3, 1, 1, false},
                          Case{3, 9, 1, true}, Case{3, 1, 2, true}}) {
        TaskMgr::Instance().curTaskMainId = c.task;
        MapMgr::Instance().EnterMapId = c.map;
        EXPECT_EQ(things[c.thing]->CanCollect(), c.can) << c.task << c.map << c.thing;
    }
    CCollectionObject& herb = *things[1];
    SceneObject& shine = herb.GetNode().FindChild("shine")->Owner();
    MapMgr::Instance().EnterMapId = 1;
    // Task 2 must put the shine out and task 1 must light it again. The order also leaves the herb
    // available for the steps below.
    for (int task : {2, 1}) {
        TaskMgr::Instance().curTaskMainId = task;
        herb.TriggerCreate();
        EXPECT_EQ(shine.IsActive(), task == 1);
    }
    // `canCollect` is what the stubbed CanCollectByNumLimit answers. While it is true the herb
    // stays available after gathering; once it is false, the server's result 0 for this id closes
    // the herb and puts out its shine.
    scripts.Run("canCollect = true", "@");
    herb.Collect();
    EXPECT_TRUE(herb.CanCollect() && shine.IsActive());
    scripts.Run("canCollect = false", "@");
    TellResult(0, herb.serverID);
    EXPECT_FALSE(herb.CanCollect() || shine.IsActive());
    // The list still holds 301, though that herb can no longer be gathered.
    EXPECT_EQ(CommonTools::GetCollectID(), (std::vector<int64_t>{301, 302}));
}

// An unknown id is turned down at once. Thing 2 has a distance of 2, so at 3 the player is still
// running, and at 1 the gathering starts by itself.
TEST_F(SceneObjectTest, ThePlayerRunsToAThingAndGathersIt) {
    CCollectionObject& herb = Thing(2);
    EXPECT_FALSE(CommonTools::RunToCollect(999));
    EXPECT_TRUE(CommonTools::RunToCollect(herb.serverID));
    player->SetAutoPathFind(true);  // as on a map with a way to it
    Stand(3, 0);
    EXPECT_EQ(player->curActorState(), AS_RUN_TO_COLLECT);
    EXPECT_EQ(Told(), "");
    Stand(1, 0);
    EXPECT_EQ(player->curActorState(), AS_COLLECT);
    EXPECT_EQ(Told(), "Digging500 ") << "once";
    SceneObject* mark = Effect("Effect/common/fx_select_lv");
    EXPECT_TRUE(mark && mark->GetNode().Parent() == &herb.GetNode());
    // The gathering lasts 500 milliseconds. Up to 0.4 seconds went by in Stand, so another 0.2
    // must see it finished and the player standing again.
    Pass(0.2f);
    EXPECT_EQ(player->curActorState(), AS_STAND);
}

TEST_F(SceneObjectTest, BannersAndMarksShowWhoseSideItIs) {
    CCollectionObject& flag = Thing(1);
    GuildData::Instance().GuildID = 5;
    flag.m_OwnType = Belong_Guild;
    flag.m_OwnID = 5;
    // Change() picks the banner from the owner fields set just before it: G if the owning guild is
    // the player's own, guild 5, and B for guild 6.
    flag.Change();
    EXPECT_TRUE(Effect("Effect/scence/Banner_vfx_G"));
    flag.m_OwnID = 6;
    flag.Change();
    EXPECT_TRUE(Effect("Effect/scence/Banner_vfx_B"));
    EXPECT_FALSE(Effect("Effect/scence/Banner_vfx_G"));
    flag.m_OwnType = Belong_None;
    flag.Change();
    EXPECT_TRUE(Effect("Effect/scence/Banner_vfx_B")) << "the old one stays";

    auto& camp = *CoreEntry::gSceneLoader()->LoadCamp(9, Vec3(3, 0, 3), Vec3(4))->Get<CCampObject>();
    camp.ChangeType(CampType::FRIEND);
    ASSERT_TRUE(camp.CampEffect());
    EXPECT_EQ(camp.CampEffect(), Effect("Effect/scence/sf_effect/xianzhi_lv"));
    // The size of 4 applies to x and y, while z keeps its scale of 1.
    EXPECT_EQ(camp.CampEffect()->GetNode().LocalScale(), Vec3(4, 4, 1));
    camp.ChangeType(CampType::ENEMY);
    EXPECT_EQ(camp.CampEffect(), Effect("Effect/scence/sf_effect/xianzhi_hong"));
    // A neutral camp has no effect at all, so the earlier one must go and CampEffect() must return
    // null.
    camp.ChangeType(CampType::NEUTRAL);
    EXPECT_FALSE(camp.CampEffect());
}

/// A lift of four by four: 6 up and 2 ahead within two seconds, and back after one more.
class ElevatorTest : public SceneObjectTest {
protected:
    ElevatorTest() {
        // The curves run from 0 to 1 and are stretched over m_fTime. The last number of each key
        // is its slope, equal to the rise between the keys, so the lift moves at an even speed.
        // The floor is 0.2 thick and centred at 1, which puts its surface at 1.1.
        Put("Models/Lift.json", R"({
            "name": "Lift",
            "components": [{"type": "Orvex.CElevatorObject", "m_fTime": 2, "m_fRadius": 1.5, "m_fStartDelayTime": 1,
                            "m_bLoop": true, "m_fLoopStopTime": 1, "m_ElevatorYCurve": [[0, 0, 6], [1, 6, 6]],
                            "m_ElevatorZCurve": [[0, 0, 2], [1, 2, 2]]}],
            "children": [{"name": "floor", "layer": "ground", "position": [0, 1, 0],
                          "components": [{"type": "BoxCollider", "size": [4, 0.2, 4]}]},
                         {"name": "wall", "active": false}, {"name": "edoor2", "active": false}]})");
        lift = engine::Instantiate(CoreEntry::gResLoader()->LoadResource("Models/Lift")->Root());
        Frame();
    }
    Vec3 Floor() { return lift->GetNode().FindChild("floor")->Position(); }
    bool Shows(const char* part) { return lift->GetNode().FindChild(part)->Owner().IsActive(); }

    engine::Ref<SceneObject> lift;
};

// The first visit lasts 0.8 seconds, then the player leaves and returns. Counted from the return,
// 0.9 seconds have passed at the first check, short of the delay of 1, though more than 2 since
// the first step. Another 0.2 sets the lift going, with its wall and door shown for the ride.
TEST_F(ElevatorTest, TakesThePlayerUpAndDownAgain) {
    Stand(1.9f, 0);
    Pass(0.4f);
    Stand(9, 0);
    Stand(1.9f, 0);
    Pass(0.5f);
    EXPECT_NEAR(Floor().y, 1, 1e-4) << "the delay counts from the last step onto it";
    Pass(0.2f);
    EXPECT_TRUE(Shows("wall") && Shows("edoor2"));
    // The player stood at 1.9, on the floor but beyond the radius of 1.5, and is drawn inwards for
    // the ride.
    EXPECT_NEAR(player->GetPosition().x, 1.3f, 0.01f) << "inside the rim";
    // That makes 3.2 seconds since the return: 1 of delay, 2 of travel and a little of the stop at
    // the top. The next 3.1 seconds cover the rest of the stop and the way down.
    Pass(2.1f);
    EXPECT_FALSE(Shows("wall") || Shows("edoor2"));
    EXPECT_TRUE(engine::Approximately(Floor(), {0, 7, 2}));
    EXPECT_NEAR(player->GetPosition().y, 7.1f, 0.15f);
    Pass(3.1f);
    EXPECT_TRUE(engine::Approximately(Floor(), {0, 1, 0}));
    EXPECT_LT(player->GetPosition().y, 1.3f);
    // It goes on for hours without drifting away, and leaves alone whoever has left it.
    player->SetPosition(20, 0);
    // A full round takes 6 seconds, two trips of 2 and two stops of 1, so this is ten rounds.
    Pass(60);
    EXPECT_NEAR(player->GetPosition().x, 20, 1e-3);
    const Vec3 place = Floor();
    // The lift rises 6 while it moves 2 ahead, so height above the start is three times z at every
    // point of the way. This holds wherever in its round the lift is.
    EXPECT_NEAR((place.y - 1) / 3, place.z, 0.01f);
}

// The player starts the lift and is then put beneath it. Within the 5 seconds the lift comes down
// again, and it must neither lift, push nor carry someone who is under its floor.
TEST_F(ElevatorTest, LeavesAloneWhoStandsBelow) {
    Stand(1, 0);
    Pass(2);
    EXPECT_GT(Floor().y, 3);
    const Vec3 below(0, -1, 1);
    player->SetPosition(below);
    Pass(5);
    EXPECT_TRUE(engine::Approximately(player->GetPosition(), below));
}

TEST_F(SceneObjectTest, WhoDiesIsAskedAsTheMapHasIt) {
    AddDialog(*this, "TipAutoClose", "Orvex.TipAutoClose");
    PlayerData& role = PlayerData::Instance();
    // Makes the death below that of the user's own character, not of some other player.
    role.RoleID = player->serverID;
    scripts.Run(
        "Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_PersonalBossResult,"
        " function(_, parameter) told = 'lost' .. parameter.msgParameter.result .. ' ' end, false)",
        "@");
    struct Case {
        int map, seconds;
        const char* told;
    };
    // The map id doubles as the map type. Type 1 opens the revive dialog; several others start a
    // countdown of 3, the value of zhiyuanfb, and type 19 one of 2, the value of relivetime. Type
    // 20 reports a lost boss fight through the event heard above, and the last two do nothing.
    for (const Case& c : {Case{1, 0, "asked "}, Case{12, 3, ""}, Case{14, 3, ""}, Case{32, 3, ""}, Case{45, 3, ""},
                          Case{49, 3, ""}, Case{19, 2, ""}, Case{20, 0, "lost1 "}, Case{43, 0, ""}, Case{56, 0, ""}}) {
        MapMgr::Instance().EnterMapId = c.map;
        EventParameterPtr death = EventParameter::Get();
        death->goParameter = player->Owner();
        CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_DEATH, death);
        EXPECT_EQ(role.ReviceHideLessTime, c.seconds) << c.map;
        EXPECT_EQ(Told(), c.told) << c.map;
        // Longer than the longest countdown of 3 seconds, so each case begins with the counter at
        // 0.
        Pass(4);
        EXPECT_EQ(role.ReviceHideLessTime, 0);
    }
}

// Their skills go by monster, their pools by model.
TEST_F(SceneObjectTest, ADungeonsMonstersAreLoadedBeforeTheyCome) {
    // The monster lists are text. In the first one, 9 and 77 have no monster row and x is no
    // number; they must be passed over without spoiling the loading of 1 and 2.
    scripts.Run(R"(
        t_dungeon_quest = {[5] = {monster = '1,2#2,9#x#77'}, [6] = {monster = '3'}}
        t_personalboss = {[5] = {bossId = '3,1'}}
        t_cailiaofuben = {{monster = '1'}, {monster = '3'}}
        t_singleshns = {{group = 5, monsterid = '2'}, {group = 5, monsterid = '3'}, {group = 6, monsterid = '1'}})",
                "@");
    std::set<int> warmed;
    // Replaces the warming of skills with a hook that just notes the skill's id and hands the copy
    // back to the pool.
    PreloadPoolManager::Sources.warmSkill = [&](SceneObject& skill, int id, int) {
        warmed.insert(id);
        CoreEntry::gGameObjPoolMgr()->Destroy(skill);
    };
    struct Case {
        SceneMonsterType type;
        int entry;
        std::set<int> monsters;
    };
    // An entry of 5 picks the row or group with that number: group 5 of t_singleshns holds
    // monsters 2 and 3. MONSTER_TYPE_FLOOR_RES with -1 gathers from all rows of its table, whereas
    // a main task with -1 loads nothing, and neither does a common map.
    for (const Case& c : {Case{MONSTER_TYPE_MAINTASK, 5, {1, 2}}, Case{MONSTER_TYPE_PERSONALBOSS, 5, {1, 3}},
                          Case{MONSTER_TYPE_FLOOR_RES, -1, {1, 3}}, Case{MONSTER_TYPE_DEFENSE, 5, {2, 3}},
                          Case{MONSTER_TYPE_MAINTASK, -1, {}}, Case{MONSTER_TYPE_COMMON, 5, {}}}) {
        // Starts from fresh pools, so models left by the case before are not taken for preloaded
        // ones.
        CoreEntry::gObjPoolMgr()->initObjectPool();
        warmed.clear();
        FubenMonsterLoader loader;
        loader.Init(c.type, c.entry);
        loader.Preload();
        std::set<int> models;
        for (int model : {11, 12, 13})
            if (CoreEntry::gObjPoolMgr()->ObtainObject(model, false)) models.insert(model - 10);
        EXPECT_EQ(models, c.monsters) << c.type;
        std::set<int> skills;
        // Monster 1 has model 11 and skill 101, monster 2 has 12 and 102, so both sets can be
        // worked out from the monster's number.
        for (int monster : c.monsters) skills.insert(100 + monster);
        EXPECT_EQ(warmed, skills) << c.type;
    }

    // By the map that is entered, and what the player has chosen there.
    for (int map : {MONSTER_TYPE_PERSONALBOSS, MONSTER_TYPE_COMMON, MONSTER_TYPE_PERSONALBOSS}) {
        // In each round the first filling of the pools must warm nothing, as no dungeon has been
        // chosen yet. The third round repeats the first to show that the earlier EnterID of 5 does
        // not linger. Once 5 is set again, bosses 3 and 1 bring skills 103 and 101.
        MapMgr::Instance().EnterMapId = map;
        warmed.clear();
        CoreEntry::gObjPoolMgr()->initObjectPool();
        EXPECT_EQ(warmed, std::set<int>());
        CoreEntry::gMonsterPoolMgr().EnterID = 5;
        CoreEntry::gObjPoolMgr()->initObjectPool();
        EXPECT_EQ(warmed, map == MONSTER_TYPE_COMMON ? std::set<int>() : (std::set{101, 103})) << map;
    }
}

// The row gives positions in tenths: posX 100 becomes 10, posY 5 becomes 0.5, and nHeight 11 sets
// the model 1.1 above the pedestal.
TEST_F(SceneObjectTest, AStatueShowsAPlayerOnItsPedestal) {
    auto* statue = dynamic_cast<StatusObject*>(CommonTools::LoadStatus(1));
    ASSERT_TRUE(statue);
    EXPECT_EQ(statue->Owner().Name(), "Status1");
    EXPECT_TRUE(engine::Approximately(statue->GetNode().Position(), {10, 0.5f, -2}));
    EXPECT_EQ(statue->GetNode().LocalScale(), Vec3(2));
    // Showing a model twice must leave two children, the seat and the newer model. The frame in
    // between gives the older one time to go.
    for (int i = 0; i < 2; ++i) {
        statue->ShowModel(2, 0, 0, 0, 0, 1);
        Frame();
        ASSERT_TRUE(statue->MdodelGo());
        EXPECT_EQ(statue->GetNode().Children().size(), 2u) << "the last one has gone";
        EXPECT_TRUE(engine::Approximately(statue->MdodelGo()->GetNode().LocalPosition(), {0, 1.1f, 0}));
    }
    // Model 99 has no row, so the statue ends up with no model instead of keeping the last.
    statue->ShowModel(99, 0, 0, 0, 0, 1);
    EXPECT_FALSE(statue->MdodelGo());
}

TEST_F(SceneObjectTest, AMarkerScattersAsManyCopiesAsItsGroupHas) {
    auto& marker = SceneObject::Create("marker").Add<MonsterItem>();
    marker.modelPrefab = SceneObject::Create("model");
    marker.parentTranObj = SceneObject::Create("group");
    auto group = std::make_shared<MonsterInfo>();
    group->enumType = MonsterType::monster;
    group->modelId = 1;
    group->count = 5;
    group->ve3 = {10.4f, 1, 20};
    group->r = 2;
    // Puts one model under modelPrefab; EnemyLoad then makes the copies, and SetEnemyPos spreads
    // them out.
    marker.RefreshData(group, nullptr, {});
    EXPECT_EQ(marker.modelPrefab->GetNode().Children().size(), 1u);
    marker.EnemyLoad();
    marker.SetEnemyPos();
    ASSERT_EQ(marker.childModels.size(), 5u);
    for (const auto& copy : marker.childModels) {
        const Vec3 place = copy->GetNode().Position();
        // Around 10.4 with a radius of 2, copies land on whole numbers from 8 to 11, and no two
        // may share a place.
        EXPECT_TRUE(place.x == std::round(place.x) && place.x >= 8 && place.x < 12) << place.x;
        EXPECT_EQ(std::ranges::count(marker.allPos, place), 1);
    }
    // A smaller group shortens the list of copies, but the surplus ones stay under the parent,
    // switched off.
    group->count = 3;
    marker.EnemyLoad();
    EXPECT_EQ(marker.childModels.size(), 3u);
    EXPECT_FALSE(marker.parentTranObj->GetNode().FindChild("4")->Owner().IsActive());

    MonsterMapArea& area = marker.Owner().Add<MonsterMapArea>();
    // The same point set twice for one area must be kept once.
    for (int i = 0; i < 2; ++i) area.SetArea(1, Vec3(1));
    EXPECT_EQ(area.points2[1].size(), 1u);
}
