/*
 * Drives the client from the server's message naming a map to the finished scene and checks the
 * events heard on the way. The fixture writes small scenes and a Lua table of maps, starts the
 * client and notes events as words in one string, which most tests compare as a whole. A map
 * normally goes through the loading scene, but one that shares the scene already open is entered
 * in place. A load also needs the role's data to finish, so the tests choose when these arrive.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/settings/SettingMgr.h"
#include "client/net/records/Scene.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneMgr.h"
#include "client/world/camera/CameraLock.h"
#include "engine/text/Format.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// Three maps with two scenes, and a note of each event on the way into them.
class MapEntryTest : public testing::Test, public ClientWorld {
protected:
    MapEntryTest() {
        Put("Data/UpSetting.txt", "IsTestMode = 1");
        Put("Scenes/SceneLoad.json",
            R"({"objects": [{"name": "load", "components": [{"type": "Orvex.ScenLoadMgr"}]}]})");
        // A map's res may be a path, but the scene goes by its last part: 'Scene/allMap/Vale'
        // leads to Vale.
        for (const char* scene : {"Vale", "Hollow", "SceneLogin"})
            Put("Scenes/" + std::string(scene) + ".json", R"({"objects": [{"name": "ground"}]})");
        Put("Models/Body.json", R"({"name": "Body"})");
        // Lua counts from 1, so these rows are maps 1 to 5. Maps 1 and 2 share a scene, map 3 is
        // the one the tests try to push into a running load, map 4 names a scene that doesn't
        // exist and map 5 names none.
        scripts.Run(
            "maps = {{res = 'Scene/allMap/Vale', type = 1, can_change = true, can_changePK = '0'},"
            "              {res = 'Scene/allMap/Vale', type = 16, can_changePK = '0,1'},"
            "              {res = 'Hollow', type = 15}, {res = 'Scene/Nowhere', type = 1}, {res = ''}}"
            "ConfigData = {LoginConfig = {GetMapCfg = function(id) return maps[id] end},"
            "              RoleConfig = {GetModel = function() return {skl = 'Models/Body'} end}}"
            "Common = {GetDefaultModelId = function() return 1 end}",
            "@maps");
        for (GameEvent ge : {GE_BEGIN_LOADSCENE, GE_LOADSCENE_PROGRESS, GE_AFTER_LOADSCENE, GE_FRIST_UI_LOADED,
                             GE_LOADSCENE_FINISH, GE_INIT_DATA_LOAD, GE_OBJ_CLEAR, GE_OBJ_CLEAR_ALL})
            CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&MapEntryTest::Hear>(this), false);
        CoreEntry::CoreInit();
        CoreEntry::gSceneMgr();
        MapMgr::Instance().Init();
        Frame();
    }

    // Progress must not fall within one load. A run of progress events becomes a single word, so
    // the expected texts don't depend on how many there are. The after event carries the map's
    // number, as in after1.
    void Hear(GameEvent ge, EventParameter* parameter) {
        if (ge == GE_LOADSCENE_PROGRESS) {
            EXPECT_GE(parameter->floatParameter, progress);
            progress = parameter->floatParameter;
            if (heard.ends_with("progress ")) return;
        }
        if (ge == GE_BEGIN_LOADSCENE) progress = 0;
        frames[ge] = world.time.frame;
        const std::map<int, std::string> names = {{GE_BEGIN_LOADSCENE, "begin"},   {GE_LOADSCENE_PROGRESS, "progress"},
                                                  {GE_AFTER_LOADSCENE, "after"},   {GE_FRIST_UI_LOADED, "interface"},
                                                  {GE_LOADSCENE_FINISH, "finish"}, {GE_INIT_DATA_LOAD, "data"},
                                                  {GE_OBJ_CLEAR, "clear"},         {GE_OBJ_CLEAR_ALL, "clearAll"}};
        heard += names.at(ge);
        if (ge == GE_AFTER_LOADSCENE) heard += std::to_string(parameter->intParameter);
        heard += " ";
    }
    /// The server names a map.
    void Enter(int map, double x = 3, double z = 4) {
        // PosX and PosY become x and z of the player, whose height is 0 here, and a Dir of 90
        // makes the player look along the positive x axis.
        auto message = std::make_shared<MsgData_sEnterScene>();
        message->MapID = map;
        message->PosX = x;
        message->PosY = z;
        message->Dir = 90;
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_ENTER_SCENE, EventParameter::Get(message));
    }
    void SendRoleData() {
        PlayerData::Instance().SetDataInited();
        CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
    }
    /// With the server naming another map before each frame.
    bool Arrive() {
        // Map 3 is named only while a load is running, when the message has to be dropped. If it
        // were let through, the notes would show another begin or an after3.
        return RunUntil([&] {
            if (!map.IsLoading) return true;
            Enter(3);
            return false;
        });
    }
    /// Where the local player stands and looks.
    static engine::Node& Player() { return CoreEntry::gActorMgr()->MainPlayer()->GetNode(); }
    static bool IsAt(engine::Vec3 place) { return engine::Approximately(Player().Position(), place); }

    engine::lua::Environment scripts;
    MapMgr& map = MapMgr::Instance();
    std::string heard;
    std::map<int, int64_t> frames;
    float progress = 0;
};

}  // namespace

TEST_F(MapEntryTest, AMapIsLoadedBehindTheLoadingSceneOnceEveryOtherMessageIsDropped) {
    Enter(1);
    EXPECT_TRUE(map.IsLoading);
    EXPECT_TRUE(RunUntil([&] { return heard.ends_with("after1 progress "); })) << heard;
    EXPECT_EQ(world.SceneName(), "Vale");
    // The scene is there, but no number of frames may finish the load without the role's data.
    // SendRoleData then ends it at once, with no further frame.
    for (int i = 0; i < 100; ++i) Enter(3), Frame();
    EXPECT_EQ(heard, "begin progress interface after1 progress ");  // the role's data are still missing
    EXPECT_FALSE(CoreEntry::bLoadSceneComplete());
    SendRoleData();
    EXPECT_EQ(heard, "begin progress interface after1 progress data finish ");
    EXPECT_EQ(progress, 1);
    EXPECT_TRUE(CoreEntry::bLoadSceneComplete());
    EXPECT_FALSE(map.IsLoading);
    EXPECT_TRUE(map.EnterMapId == 1 && map.EnterType == 1 && map.GetCurSceneID() == 1);
    ASSERT_TRUE(CoreEntry::gActorMgr()->MainPlayer());
    EXPECT_TRUE(IsAt({3, 0, 4}));
    EXPECT_TRUE(engine::Approximately(Player().Forward(), {1, 0, 0}));
}

TEST_F(MapEntryTest, ThePanelsOfTheLastMapEndWithIt) {
    Put("Panel.json", R"({"name": "p", "active": false, "rect": {}, "components": [{"type": "Orvex.PanelBase"}]})");
    for (const char* root : {"UIRoot3D", "uUIRoot"})
        Put(engine::Format("UI/Prefabs/root/{0}.json", root), R"({"name": "root"})");
    auto panels = MainPanelMgr::Instance();
    for (const char* name : {"PanelLoadingWindow", "UIMain", "Bag"}) {
        const UIPanelConfig row{.panelName = name, .type = UIPanelConfig::Panel, .prefabPath = "Panel"};
        panels->RegPanel(std::make_shared<UIPanelConfig>(row), name);
    }
    PlayerData::Instance().SetDataInited();
    panels->Open("UIMain");
    // The Ref turns false when the panel's object is gone, so the check below tells a destroyed
    // panel from one merely closed.
    const engine::Ref<PanelBase> last = panels->Open("Bag");
    Enter(1);
    Frame();
    EXPECT_TRUE(panels->IsShow("PanelLoadingWindow"));
    EXPECT_FALSE(last || panels->IsOpen("UIMain"));
    ASSERT_TRUE(Arrive()) << heard;
    EXPECT_TRUE(panels->IsShow("UIMain"));
    EXPECT_FALSE(panels->IsShow("PanelLoadingWindow"));
    SendRoleData();
    EXPECT_TRUE(panels->IsShow("UIMain"));
}

TEST_F(MapEntryTest, WithTheRolesDataThereAlreadyTheSceneEndsTheLoad) {
    PlayerData::Instance().SetDataInited();
    Enter(1);
    ASSERT_TRUE(Arrive()) << heard;
    EXPECT_EQ(heard, "begin progress interface after1 progress finish ");
}

TEST_F(MapEntryTest, TheSameSceneIsEnteredAnewInPlaceStepByStep) {
    // With both offsets at 0 the shadow lies exactly where its player stands, so its position
    // tells whom it follows.
    Put("Effect/common/fx_shadow_pro.json",
        R"({"name": "shadow", "components": [{"type": "Orvex.CameraLock", "m_fYOffset": 0, "m_fZOffset": 0}]})");
    SettingMgr::Instance().SetPicSetting(3);
    PlayerData::Instance().SetDataInited();
    Enter(1);
    ASSERT_TRUE(Arrive());
    heard.clear();
    // Whoever fails meanwhile leaves nobody outside.
    scripts.Run(
        "Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_CAMERA_EVENT_HEIGHT_DISABLE,"
        "function() error('it fails') end, false)",
        "@listener");
    // Map 2 has the scene that is already open, so no progress is heard. The data event in the
    // expected text comes from the entry itself, as the test set the flag without raising the
    // event.
    Enter(2, 7, 8);
    const int64_t start = world.time.frame;
    ASSERT_TRUE(Arrive()) << heard;
    EXPECT_EQ(heard, "clear begin clearAll after2 data finish interface ");
    EXPECT_GE(frames[GE_OBJ_CLEAR] - start, 50);  // a second
    EXPECT_EQ(frames[GE_FRIST_UI_LOADED] - frames[GE_OBJ_CLEAR], 10);
    EXPECT_EQ(world.All<CPlayerObject>().size(), 1u);
    EXPECT_TRUE(IsAt({7, 0, 8}));
    // The shadow, which is no part of the player, is the new one's.
    const auto shadows = world.All<CameraLock>();
    ASSERT_EQ(shadows.size(), 1u);
    Frame();
    EXPECT_TRUE(engine::Approximately(shadows[0]->GetNode().Position(), {7, 0, 8}));

    // After the player has left, everything is loaded again.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    heard.clear();
    PlayerData::Instance().SetDataInited();
    Enter(1);
    ASSERT_TRUE(Arrive());
    EXPECT_EQ(heard, "begin progress interface after1 progress finish ");
}

TEST_F(MapEntryTest, TheRolesDataEndsNoEntryBeforeItsLastStep) {
    SendRoleData();
    Enter(1);
    ASSERT_TRUE(Arrive());
    heard.clear();
    Enter(2);
    // The order of the two calls matters: if the data ended the load too early, map 3 would be let
    // in right behind them and its events would show in the notes.
    ASSERT_TRUE(RunUntil([&] {
        if (!map.IsLoading) return true;
        SendRoleData();
        Enter(3);
        return false;
    }));
    // Each data event is heard with finish right behind it, once per frame of the load. Removing
    // these pairs of 12 characters leaves the events of the entry's own steps.
    for (size_t at; (at = heard.find("data finish ")) != std::string::npos;) heard.erase(at, 12);
    EXPECT_EQ(heard, "clear begin clearAll after2 interface ");
    EXPECT_EQ(world.All<CPlayerObject>().size(), 1u);
}

TEST_F(MapEntryTest, WhoLeavesForTheLoginWhileAMapLoadsStaysThere) {
    PlayerData::Instance().SetDataInited();
    // Leaving after 3 frames meets the beginning of the load, after 60 a later moment. The four
    // seconds that follow give any step still pending the time to bring the map back, which must
    // not happen.
    for (int before : {3, 60}) {
        Enter(1);
        for (int i = 0; i < before; ++i) Frame();
        map.EnterLoginScene();
        Pass(4);
        EXPECT_EQ(world.SceneName(), "SceneLogin") << before;
        EXPECT_EQ(map.GetCurSceneID(), 0);
        map.IsLoading = false;  // as the login does
    }
    // The map's scene has to come back with it.
    Enter(1);
    ASSERT_TRUE(Arrive()) << heard;
    EXPECT_EQ(world.SceneName(), "Vale");
    // This entry happens in place and spends its first 50 frames or more waiting, so after 3
    // frames it is still under way and has to be given up.
    Enter(2);
    for (int i = 0; i < 3; ++i) Frame();
    map.EnterLoginScene();
    Pass(4);
    EXPECT_EQ(world.SceneName(), "SceneLogin");
    EXPECT_EQ(map.GetCurSceneID(), 0);
}

TEST_F(MapEntryTest, AMapWithoutASceneLeadsBackToTheLogin) {
    Enter(4);
    EXPECT_TRUE(RunUntil([&] { return world.SceneName() == "SceneLogin"; })) << heard;
    EXPECT_TRUE(log.Has("The scene Scene/Nowhere of map 4 can't be loaded")) << log.All();
    EXPECT_EQ(map.CurMapRes, "");
    // Cleared so that the next messages are judged by their rows and not dropped because of a
    // running load.
    map.IsLoading = false;
    for (int refused : {5, 99}) {  // without a scene, without a row
        Enter(refused);
        EXPECT_FALSE(map.IsLoading) << refused;
    }
}

TEST_F(MapEntryTest, TheRowTellsWhoMayFightAndWhereOneIsSafe) {
    EXPECT_EQ(MapMgr::GetMapType(50), MapMgr::Map_CrossServer);
    for (int type : {15, 30, 39}) EXPECT_EQ(MapMgr::GetMapType(type), MapMgr::Map_Common) << type;
    // DoEnterScene is called directly and no frame passes before the checks. Rows 1 and 2 differ
    // in type, can_change and can_changePK, and all three answers turn from false to true between
    // them.
    map.DoEnterScene(1);
    EXPECT_FALSE(map.IsPKMode() || map.IsCrossMap() || map.BeautyLock);
    map.IsLoading = false;
    map.DoEnterScene(2);
    EXPECT_TRUE(map.IsPKMode() && map.IsCrossMap() && map.BeautyLock);

    // Areas are separated by # and hold nine numbers: whom the area is for, then four corners as x
    // and z. The first one spans 0 to 10 both ways. The third lacks a number and the fourth begins
    // with a letter, so neither counts.
    scripts.Run(
        "maps[9] = {safearea = '2,0,0,0,10,10,10,10,0#0,20,0,20,10,30,10,30,0#0,40,0,40,10,50,10,50#"
        "x,60,0,60,10,70,10,70,0'}",
        "@areas");
    map.EnterMapId = 8;
    EXPECT_FALSE(map.IsInSafeArea(2, {5, 0, 5}));
    map.EnterMapId = 9;
    // Height plays no part. The area that begins with 2 holds for 2 but not for 1, while the one
    // that begins with 0 holds for 1 as well.
    EXPECT_TRUE(map.IsInSafeArea(2, {5, 100, 5}));
    EXPECT_FALSE(map.IsInSafeArea(1, {5, 0, 5}));
    EXPECT_TRUE(map.IsInSafeArea(1, {25, 0, 5}));
    EXPECT_FALSE(map.IsInSafeArea(1, {45, 0, 5}) || map.IsInSafeArea(1, {65, 0, 5}));
}
