/*
 * Exercises the life of the client's core objects: singletons placed in scenes, managers that
 * CoreEntry makes on the CoreRoot object, and modules started through a registry. Much of it
 * concerns order, such as asking before CoreInit, after a manager was destroyed, or while one is
 * being created. The fight and settings tests also listen for game events and count them, to show
 * when a call really changed something.
 */
#include <gtest/gtest.h>

#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/ArborSystem.h"
#include "client/core/EventMgr.h"
#include "client/core/GameTimeMgr.h"
#include "client/core/ModuleMgr.h"
#include "client/core/tools/BaseTool.h"
#include "client/world/GameActionMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/io/Settings.h"
#include "engine/render/Camera.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

struct Lonely final : SingletonComponent<Lonely> {
    // Counts Init calls. Being static it outlives a test, so the test sets it back to 0 first.
    inline static int made = 0;
    void Init() override { ++made; }
    static void Describe(engine::TypeBuilder<Lonely>& type) { type.Name("Test.Lonely"); }
};

/// Asks for the other before that one's turn has come.
struct Early final : engine::Component {
    void OnCreated() override { Lonely::Instance(); }
    static void Describe(engine::TypeBuilder<Early>& type) { type.Name("Test.Early"); }
};

struct CoreEntryTest : testing::Test, ClientWorld {
    void Listen(GameEvent ge) {
        CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&CoreEntryTest::Hear>(this), false);
    }
    // A count starts at 0 on first access, so heard[ge] can be compared even for an event that did
    // not come.
    void Hear(GameEvent ge, EventParameter*) { ++heard[ge]; }
    std::map<int, int> heard;
};

}  // namespace

TEST_F(CoreEntryTest, ASingletonIsFoundBeforeItsTurnAndASecondOneGoes) {
    engine::RegisterTypes<Lonely, Early>();
    Lonely::made = 0;
    // The object 'early' comes first and asks for Lonely in its creation hook. The component on
    // 'lonely' must answer, be initialised once, and win over the one on 'second', whose whole
    // object goes.
    engine::BuildScene("test",
                       R"({"objects": [{"name": "early", "components": [{"type": "Test.Early"}]},
                                       {"name": "lonely", "components": [{"type": "Test.Lonely"}]},
                                       {"name": "second", "components": [{"type": "Test.Lonely"}]}]})",
                       {});
    Frame();
    EXPECT_EQ(Lonely::made, 1);
    EXPECT_EQ(Lonely::Instance()->Owner().Name(), "lonely");
    EXPECT_EQ(world.Find("second"), nullptr);
    engine::DestroyNow(Lonely::Instance()->Owner());
    // Has to be asked before Instance(), which makes a new singleton on an object named after the
    // type.
    EXPECT_FALSE(Lonely::IsInit());
    EXPECT_TRUE(log.Has("[SingletonComponent] destory singleton. type=Test.Lonely")) << log.All();
    EXPECT_EQ(Lonely::Instance()->Owner().Name(), "Test.Lonely");
}

TEST_F(CoreEntryTest, ManagersAreMadeOnceAndOnlySomeAnew) {
    // Asking for this manager before CoreInit gives nothing and does not create the CoreRoot
    // object either.
    EXPECT_FALSE(CoreEntry::gArborSystem());
    EXPECT_EQ(world.Find("CoreRoot"), nullptr);
    auto tool = CoreEntry::gBaseTool();
    auto pools = CoreEntry::gGameObjPoolMgr();
    EXPECT_EQ(&tool->Owner(), world.Find("CoreRoot"));
    EXPECT_EQ(CoreEntry::gBaseTool(), tool);
    engine::DestroyNow(*tool);
    engine::DestroyNow(*pools);
    // The two differ after destruction: gBaseTool stays empty until CoreInit runs again, while
    // gGameObjPoolMgr makes a new manager on request.
    EXPECT_FALSE(CoreEntry::gBaseTool());
    EXPECT_TRUE(CoreEntry::gGameObjPoolMgr());
    CoreEntry::CoreInit();
    EXPECT_TRUE(CoreEntry::gBaseTool());
    EXPECT_TRUE(CoreEntry::gArborSystem());
}

TEST_F(CoreEntryTest, TheMainCameraStaysTheOneThatAFullPanelSwitchesOff) {
    engine::SceneObject& object = engine::SceneObject::Create("camera");
    object.tag = "MainCamera";
    auto& camera = object.Add<engine::Camera>();
    EXPECT_EQ(CoreEntry::GetMainCamera(), &camera);
    camera.SetEnabled(false);
    EXPECT_EQ(CoreEntry::GetMainCamera(), &camera);
}

TEST_F(CoreEntryTest, EveryManagerIsRegisteredUnlessStillToCome) {
// Managers.def is expanded with this macro, so an entry of type BaseTool becomes a check for
// "Orvex.BaseTool", the adjacent literals being joined.
#define MANAGER(accessor, type, fill) EXPECT_TRUE(engine::FindType("Orvex." #type)) << #type ": in no list of types";
// Expands to nothing, so managers still to come are not checked.
#define MANAGER_TO_COME(accessor, type, fill)
#include "client/core/Managers.def"
#undef MANAGER
}

TEST_F(CoreEntryTest, AManagerMayAskForItselfWhileItIsMade) {
    // As it stands when its creation hook runs: on the root, and its slot still empty.
    BaseTool& tool = CoreEntry::CoreRootObj().Add<BaseTool>();
    EXPECT_EQ(CoreEntry::gBaseTool(), &tool);
}

TEST_F(CoreEntryTest, FightScenesSwitchTheFightManagers) {
    Listen(GE_FuBen_enter);
    // Without CoreInit this does nothing. The single GE_FuBen_enter counted below confirms that no
    // event was sent here.
    CoreEntry::enterFight();
    EXPECT_FALSE(CoreEntry::InFightScene());
    CoreEntry::CoreInit();
    CoreEntry::InitUI();
    CoreEntry::leaveFight();
    EXPECT_FALSE(CoreEntry::gBaseTool()->Enabled() || CoreEntry::gGameMgr()->Enabled() || CoreEntry::GetInitUI());
    CoreEntry::gTimeMgr()->GlobalScale = 0.5f;
    CoreEntry::enterFight();
    EXPECT_TRUE(CoreEntry::gBaseTool()->Enabled() && CoreEntry::gGameMgr()->Enabled() && CoreEntry::InFightScene());
    // Entering a fight puts the global scale back from 0.5 to 1.
    EXPECT_EQ(CoreEntry::gTimeMgr()->GlobalScale, 1);
    EXPECT_EQ(heard[GE_FuBen_enter], 1);
    // Calling InitUI a second time must not leave a second ModuleRoot in the scene.
    CoreEntry::InitUI();
    EXPECT_EQ(
        std::count_if(world.Roots().begin(), world.Roots().end(), [](auto* r) { return r->Name() == "ModuleRoot"; }),
        1);
}

TEST_F(CoreEntryTest, WhatAMomentWantsIsScaledByTheFight) {
    auto time = CoreEntry::gTimeMgr();
    time->GlobalScale = 0.5f;
    // Setting GlobalScale alone does not touch the world's time. It takes effect with the next
    // SetTimeScale: 3 * 0.5 = 1.5.
    EXPECT_EQ(world.time.scale, 1);
    time->SetTimeScale(3);
    EXPECT_EQ(world.time.scale, 1.5f);
}

TEST_F(CoreEntryTest, SwitchesTakeTheStoredSoundAndTellOfChanges) {
    // Stored before CoreEntry::Instance() is called, because the switches take their sound setting
    // from there.
    engine::Settings::Current().SetInt("set_sound", 0);
    CoreEntry::Instance();
    EXPECT_FALSE(CoreEntry::bMusicToggle() || CoreEntry::cfg_bEaxToggle);
    Listen(GE_SETTING_ACTORDISPLAYNUM);
    CoreEntry::SetbModelShow(true);
    // The switch was already true, so no event is sent; the change to false sends one.
    EXPECT_EQ(heard[GE_SETTING_ACTORDISPLAYNUM], 0);
    CoreEntry::SetbModelShow(false);
    EXPECT_EQ(heard[GE_SETTING_ACTORDISPLAYNUM], 1);
    engine::lua::Environment lua;
    lua.OfferTypes();
    // Index 3 means the same element in Lua and C++, with no shift by one.
    lua.Run("Orvex.CoreEntry.cfg_bPushToggles[3] = true", "@test");
    EXPECT_TRUE(CoreEntry::cfg_bPushToggles.At<bool>(3));
}

TEST_F(CoreEntryTest, ModulesAreInitialisedInTheOrderOfTheirAcceptance) {
    struct Module : IModuleBase {
        bool accepts = true;
        std::string* order = nullptr;
        bool LoadSrv(IModuleBaseMgr&) override { return accepts; }
        void InitializeSrv() override { *order += Owner().Name(); }
    };
    std::string order;
    IModuleBaseMgr registry;
    for (const char* name : {"a", "b", "c"}) {
        auto& module = engine::SceneObject::Create(name).Add<Module>();
        module.order = &order;
        // Module b refuses in LoadSrv, so InitializeSrv skips it and the order reads "ac".
        module.accepts = name[0] != 'b';
        registry.RegisterClassFactory(module);
    }
    registry.InitializeAllModules();
    EXPECT_EQ(order, "ac");
}
