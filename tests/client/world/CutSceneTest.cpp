/*
 * Plays cut scenes and boss entrances in a client world with an open field and checks what starts
 * them, what they do to the game meanwhile and what they leave behind. Rows of the Lua table
 * t_animation tie a scene to an event; the tests rewrite these rows, raise the event as the game
 * would and let time pass. PlotAniMgr holds the id of the running scene, and the overlay, the
 * joystick and the player's automatic fight have to agree with it. Later tests drive the single
 * clips and sequence events directly.
 */
#include <gtest/gtest.h>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/core/Tell.h"
#include "client/features/quests/DungeonData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/records/Dungeons.h"
#include "client/ui/hud/DropTipMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/cutscene/PlotAniMgr.h"
#include "client/world/cutscene/SequencerEvents.h"
#include "client/world/cutscene/StoryClips.h"
#include "client/world/cutscene/StoryTools.h"
#include "engine/io/Settings.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "tests/client/ui/OpenField.h"

using namespace Orvex;
using engine::SceneObject;
using engine::Vec3;

namespace {

// The NPC gets this config id, and story clips find their actor by it.
constexpr int elder = 20001;

class CutSceneTest : public testing::Test, public OpenField {
protected:
    // The listeners have to be registered before a test raises an event. The box is one unit thick
    // and centred at -0.5, so its upper side, on which the actors walk, lies at height 0.
    CutSceneTest() {
        SceneObject& floor = SceneObject::Create("floor");
        floor.layer = engine::LayerIndex("ground");
        floor.GetNode().SetPosition({0, -0.5f, 0});
        floor.Add<engine::BoxCollider>().SetSize({400, 1, 400});
        // The qualified name calls PanelManager's own Init(), even if MainPanelMgr overrides it.
        MainPanelMgr::Instance()->PanelManager::Init();
        PlotAniMgr::Instance().RegisterGameEventListener();
        npc = Make<CNpcObject>(30, Vec3(51, 0, 52));
        npc->m_ConfigID = elder;
        Frame();
    }

    /// In cut-scene mode the player has no stick and no fight of its own, and can skip.
    bool IsOn() {
        // Asking is also checking: whichever way the answer goes, the overlay, the fight and the
        // stick are compared with the manager's current id. A missing overlay counts as a hidden
        // one.
        const SceneObject* overlay = world.Find("TipCutScene");
        const bool isOn = PlotAniMgr::Instance().CurID() != 0;
        EXPECT_EQ(overlay && overlay->IsActiveInTree(), isOn);
        EXPECT_EQ(CoreEntry::gAutoAIMgr()->IsSuspend(), isOn);
        EXPECT_EQ(CoreEntry::gJoystickMgr()->IsShow, !isOn);
        return isOn;
    }
    int Timelines() { return static_cast<int>(world.All<engine::TimelinePlayer>(true).size()); }

    template <class Behaviour>
    static void Do(Behaviour behaviour) {
        behaviour.Begin();
    }

    engine::Ref<CNpcObject> npc;
};

// Reads a global string of the Lua side and empties it, so that the next call sees just what was
// added since. The name becomes part of a Lua statement and has to be a plain identifier.
std::string Take(const char* name) {
    const auto value = engine::lua::Environment::Current()->Find(name).As<std::string>();
    LuaMgr::DoString(std::string(name) + " = ''");
    return value;
}

}  // namespace

TEST_F(CutSceneTest, EachRowWaitsForItsEvent) {
    // The video player is replaced by one that notes what it is asked to play, each name followed
    // by a space. In a position the second and third numbers are x and z, and the fourth is the
    // radius, which is 3 where it is left out. The rows for places go in from the last to the
    // first, so that the broken place 3 stands ahead of the good ones and must not keep them from
    // playing. The old rows are removed from the table itself, which keeps other references to it
    // valid.
    LuaMgr::DoString(R"(
        played = ''
        VideoPlayerManager = {PlayVideoByURL = function(_, url) played = played .. url .. ' ' end}
        for i, pos in ipairs {'5,10,20', '5,40,20,6', '5,70'} do t_position[i] = {pos = pos} end
        local function Row(animation, row)
            row.id, row.time, row.animationtype, row.animation = #t_animation + 1, 2, 2, animation
            t_animation[row.id] = row
        end
        for id in pairs(t_animation) do t_animation[id] = nil end
        Row('entered', {sceneid = 1001, scene = 1})
        for i = 3, 1, -1 do Row('place' .. i, {sceneid = 1001, scene = 2, positionid = i}) end
        Row('nowhere', {sceneid = 1001, scene = 2, positionid = 9})
        Row('elsewhere', {monsterid = 10001, monster = 1, sceneid = 1002})
        Row('born', {monsterid = 10001, monster = 1})
        Row('died', {monsterid = 10001, monster = 2, sceneid = 1001})
        Row('taken', {questid = 2, quest = 1})
        Row('finished', {questid = 3, quest = 2})
        Row('lair', {dungeonid = 1, dungeontype = 1})
        Row('beaten', {dungeonid = 1, dungeontype = 2})
        Row('cleared', {dungeonid = 77, dungeontype = 2})
        Row('no dungeon', {dungeonid = 1001}))");
    // The rows for the lair mean dungeon 1, so that has to be the one entered. It stays set for
    // the whole test, which also shows that an ordinary map isn't taken for a dungeon because of
    // it.
    BossFuBenDataMgr::Instance().EnterId = 1;
    auto& wolf = Monster(40, 5);
    wolf.m_ConfigID = 10001;
    // The height of 7 is far from the ground, yet the places below are reached: the distance is
    // measured in x and z.
    auto at = [](float x, float z) {
        auto parameter = EventParameter::Get();
        parameter->objParameter = std::make_shared<Vec3>(x, 7, z);
        Raise(GE_PLAYER_MOVE_POSITION, parameter);
    };
    // The event carries both the scene object and the actor itself, the latter as a pointer in
    // objParameter.
    auto tell = [](GameEvent event, CActorObject& who) {
        auto parameter = EventParameter::Get(who.Owner());
        parameter->objParameter = &who;
        Raise(event, parameter);
    };
    auto quest = [](TaskMgr::TaskEnum kind, int id) { Tell(GE_CC_TaskUpdate, static_cast<int>(kind), id); };
    // State 0 stands for a quest that is done, as the two cases in the lair show.
    auto dungeon = [](uint8_t state) {
        auto record = std::make_shared<MsgData_sDungeonQuestStateUpdate>();
        record->state = state;
        Raise(GE_CC_DungeonQuestUpdate, EventParameter::Get(std::static_pointer_cast<MsgData>(record)));
    };
    struct Case {
        const char* what;
        int map;
        std::function<void()> happens;
        const char* played;
    };
    // Cases come in pairs, one that just meets a row's condition and one that just misses it. From
    // x = 7.1 the first place at 10 is 2.9 away and within 3; from 6.9 it is 3.1 and too far. The
    // wolf's birth must start one of its two rows, as the other asks for map 1002.
    const Case cases[] = {
        {"a map", 1001, [] { Tell(GE_AFTER_LOADSCENE); }, "entered "},
        {"another map", 1002, [] { Tell(GE_AFTER_LOADSCENE); }, ""},
        {"within 3 of a place", 1001, [&] { at(7.1f, 20); }, "place1 "},
        {"farther", 1001, [&] { at(6.9f, 20); }, ""},
        {"within its own 6", 1001, [&] { at(40, 25.9f); }, "place2 "},
        {"a place without its second number", 1001, [&] { at(70, 0); }, ""},
        {"a monster, in a map that one row doesn't mean", 1001, [&] { tell(GE_MONSTER_LOADED, wolf); }, "born "},
        {"a monster's death", 1001, [&] { tell(GE_MONSTER_DEATH, wolf); }, "died "},
        {"in another map", 1002, [&] { tell(GE_MONSTER_DEATH, wolf); }, ""},
        {"somebody else's", 1001, [&] { tell(GE_MONSTER_DEATH, *npc); }, ""},
        {"a quest is taken", 1001, [&] { quest(TaskMgr::TaskEnum::add, 2); }, "taken "},
        {"it goes on", 1001, [&] { quest(TaskMgr::TaskEnum::update, 2); }, ""},
        {"it ends", 1001, [&] { quest(TaskMgr::TaskEnum::finish, 2); }, ""},
        {"one ends that has a row for that", 1001, [&] { quest(TaskMgr::TaskEnum::finish, 3); }, "finished "},
        {"a boss's lair", 1005, [] { Tell(GE_AFTER_LOADSCENE); }, "lair "},
        {"its quest goes on", 1005, [&] { dungeon(1); }, ""},
        {"its quest is done", 1005, [&] { dungeon(0); }, "beaten "},
        {"where there is no dungeon", 1001, [&] { dungeon(0); }, ""},
        {"a stage is cleared", 1006, [] { Tell(GE_RESLEVEL_END, 1, 77); }, "cleared "},
        {"a stage is lost", 1006, [] { Tell(GE_RESLEVEL_END, 0, 77); }, ""},
        {"asked for", 1001, [] { PlotAniMgr::PlayCutScene(1, {}); }, "entered "},
        {"asked for in vain", 1001, [] { PlotAniMgr::PlayCutScene(99, {}); }, ""},
    };
    for (const Case& one : cases) {
        // The map has to be set before the event, because the rows are matched against it while
        // the event is handled.
        MapMgr::Instance().EnterMapId = one.map;
        one.happens();
        EXPECT_EQ(Take("played"), one.played) << one.what;
    }
}

TEST_F(CutSceneTest, TheGameComesBackHoweverItsSceneEnds) {
    auto& events = Recorder::Of({GE_CC_StoryStart, GE_CC_StoryEnd});
    LuaMgr::DoString(
        "t_animation[1].time = 2 t_animation[2] = {id = 2, time = 2, animationtype = 1,"
        " animation = 'Story/WolfQuest'}");
    // Where the elder stood before the first scene; after each ending he has to be back here.
    const Vec3 home = npc->GetPosition();
    using Notes = std::vector<Recorder::Note>;
    struct Case {
        const char* how;
        std::function<void()> end;
        float seconds;  // until it is over
        Notes notes;
        int calls;
    };
    const Notes once = {{GE_CC_StoryStart, 1}, {GE_CC_StoryEnd, 1}};
    // The first four endings give one start, one end and one call of the callback. When another
    // scene takes over, the first one gets neither an end note nor its callback, and the single
    // end belongs to the second.
    const Case cases[] = {
        {"to its end", [] {}, 8, once, 1},
        {"skipped by its button",
         [&] { world.Find("TipCutScene")->GetNode().FindChild("Skip")->Owner().Get<engine::Button>()->onClick(); }, 0,
         once, 1},
        {"its scene is gone", [&] { engine::DestroyNow(*world.Find("WolfQuest(Clone)")); }, 0.1f, once, 1},
        {"another map is entered", [] { Tell(GE_BEGIN_LOADSCENE); }, 0, once, 1},
        {"another begins", [&] { PlotAniMgr::PlayCutScene(2, {}); }, 9,
         Notes{{GE_CC_StoryStart, 1}, {GE_CC_StoryStart, 2}, {GE_CC_StoryEnd, 2}}, 0},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.how);
        int calls = 0;
        // The callback is counted to make sure that an ending doesn't run it twice, for instance
        // once for the skip and once more when the scene is cleared away.
        PlotAniMgr::PlayCutScene(1, {&events, [&] { ++calls; }});
        EXPECT_TRUE(IsOn());
        Pass(1);
        // The scene has moved the elder by now; without this check his return at the end would
        // prove nothing.
        EXPECT_NE(npc->GetPosition(), home);
        // In all cases but the first the stick is left disabled at this point, so it can work
        // again afterwards only if the ending enables it. The takeover is exempt from that check,
        // and the stick is enabled by hand for the next case.
        CoreEntry::gJoystickMgr()->SetEnabled(std::string_view(one.how) == "to its end");  // as a clip may do
        one.end();
        Pass(one.seconds);
        EXPECT_FALSE(IsOn());
        EXPECT_TRUE(CoreEntry::gJoystickMgr()->Enabled() || one.calls == 0);
        CoreEntry::gJoystickMgr()->SetEnabled(true);
        EXPECT_EQ(events.Take(), one.notes);
        EXPECT_EQ(calls, one.calls);
        EXPECT_LT(glm::distance(npc->GetPosition(), home), 0.1f) << "the elder is where he belongs";
        // The objects of a scene may go a little after the scene itself, so they get some time
        // before the count.
        Pass(0.2f);
        EXPECT_EQ(Timelines(), 0);
    }
}

TEST_F(CutSceneTest, NothingLiesOverIt) {
    LuaMgr::DoString("t_animation[1].time = 2");
    auto panels = MainPanelMgr::Instance();
    panels->InitBase();
    const engine::Node* drops = ModuleMgr::MM().GDropTextMgr->DropTextRoot();
    // The three flags are the main panel's canvas, the canvas of the dropped texts and the result
    // panel.
    auto seen = [&] {
        return std::vector{panels->GetPanel("UIMain")->Canvas()->Enabled(),
                           drops->Owner().Get<engine::Canvas>()->Enabled(), panels->IsShow("UITrialResult")};
    };
    PlotAniMgr::PlayCutScene(1, {});
    panels->Open("UIMain");  // as after the way into a map whose scene is there already
    // The result is asked for while the scene runs. It must not appear then, but it must not be
    // lost either: after the scene it has to be open.
    Tell(GE_RESLEVEL_END, 1, 10001);
    Pass(1);
    // The round brackets matter: they make three flags of the same value, where braces would list
    // 3 and false as elements.
    EXPECT_EQ(seen(), std::vector(3, false));
    Pass(8);
    EXPECT_EQ(seen(), std::vector(3, true));
}

TEST_F(CutSceneTest, EachRoleSeesItOnce) {
    PlotAniMgr& scenes = PlotAniMgr::Instance();
    // Takes quest 2 as the given role and tells whether a scene began. The answer is read at once,
    // and the nine seconds then let the scene end, so that it can't be mistaken for a new one in
    // the next call.
    auto takes = [&](int64_t role) {
        PlayerData::Instance().RoleID = role;
        Tell(GE_CC_TaskUpdate, static_cast<int>(TaskMgr::TaskEnum::add), 2);
        const bool plays = scenes.CurID() != 0;
        Pass(9);
        return plays;
    };
    EXPECT_TRUE(takes(1));
    EXPECT_FALSE(takes(1));
    EXPECT_TRUE(takes(2)) << "on the same device";
    // Role 1 comes back after role 2, so remembering just the last role would not be enough.
    EXPECT_FALSE(takes(1));
}

TEST_F(CutSceneTest, ABrokenRowIsToldAndChangesNothing) {
    // The first path leads to nothing. The second is a model that can be loaded but isn't a cut
    // scene, so the row fails at a later step, after something has been made.
    LuaMgr::DoString(
        "for i, path in ipairs {'Story/Nowhere', 'Models/Coins'} do"
        " t_animation[i] = {id = i, time = 2, animationtype = 1, animation = path} end");
    PlotAniMgr::PlayCutScene(1, {});
    EXPECT_TRUE(log.Has("加载过场动画失败 path:Story/Nowhere"));
    PlotAniMgr::PlayCutScene(2, {});
    EXPECT_TRUE(log.Has("Models/Coins"));
    // Neither attempt may leave the game in cut-scene mode, with the overlay up and the stick
    // gone.
    EXPECT_FALSE(IsOn());
}

TEST_F(CutSceneTest, ActorsDoWhatClipsAsk) {
    engine::Node& place = SceneObject::Create("place").GetNode();
    // The place hangs nine units above the ground and is turned by 90 degrees: moves have to
    // manage with its x and z, and the clip that sets an actor down takes over its direction too.
    place.SetPosition({54, 9, 52});
    place.SetEuler({0, 90, 0});
    StoryMoveToBehaviour move;
    // Nobody has this id, so the clip has to say so in the log and do nothing else.
    move.ConfigID = 77;
    move.DstPos = place;
    move.Begin();
    EXPECT_TRUE(log.Has("播放动画，找不到角色 cfgid:77"));

    move.ConfigID = elder;
    move.Begin();
    Pass(0.2f);
    EXPECT_TRUE(npc->NavGate()) << "an NPC has no states that would run";
    // The way is 3 units long, from x = 51 to 54, and has to be done within 1.2 s in all.
    Pass(1);
    EXPECT_FALSE(npc->NavGate());
    EXPECT_NEAR(npc->GetPosition().x, 54, 0.01f);

    // Without a config id the clips mean the player, here and for the animation below.
    StorySetPositoinBehaviour put;
    put.DstPos = place;
    put.Begin();
    EXPECT_EQ(player->GetPosition().x, 54);
    EXPECT_NEAR(player->GetNode().Euler().y, 90, 0.01f);

    StoryFindActorPlayAnimBehaviour act;
    act.AnimName = "talk";
    act.Begin();
    EXPECT_EQ(player->curActorState(), AS_STORY_PLAY_ANIM);
    act.IsLoop = true;
    act.Begin();
    EXPECT_EQ(player->curActorState(), AS_STORY_PLAY_ANIM_LOOP);

    auto& stick = *CoreEntry::gJoystickMgr();
    SceneObject::Create("event").Add<StoryEnableJoyStick>().FireEvent();
    EXPECT_TRUE(stick.Enabled() && stick.IsShow) << "only the clip takes it away";
    StoryEnableJoyStickBehaviour hold;
    hold.Begin();
    EXPECT_FALSE(stick.Enabled() || stick.IsShow);
    // IsEnable is false unless set, which is why the clip took the stick away before; the same
    // clip with true gives it back.
    hold.IsEnable = true;
    hold.Begin();
    EXPECT_TRUE(stick.Enabled() && stick.IsShow);
}

TEST_F(CutSceneTest, AMoveOfASequenceStopsWhoArrivesAndForgetsWhoIsHeldUp) {
    auto& move = SceneObject::Create("sequence").Add<StoryMoveTo>();
    move.DstPos = SceneObject::Create("place").GetNode();
    // The same component serves both rounds, so what it remembers of the first move must not
    // disturb the second.
    for (const bool isHeldUp : {false, true}) {
        player->SetPosition(Vec3(20, 0, 20));
        // The first round ends in the state that the check looks for, so the player is put back
        // into the ordinary one.
        player->ChangeState(AS_STAND);
        move.DstPos->SetPosition({20, 0, 24});
        move.FireEvent();
        Pass(0.2f);
        // The move is broken off after 0.2 s, well short of its goal 4 units away.
        if (isHeldUp) player->StopMove(false);
        Pass(1.5f);
        EXPECT_EQ(player->curActorState() == AS_STORY_STAND, !isHeldUp);
        if (!isHeldUp) continue;
        // This way of the player's own leads from short of z = 24 to 27 and so across the old
        // goal. If the broken move were still waiting for an arrival, it would stop him there.
        player->MoveToPos({20, 0, 27}, true);
        Pass(0.9f);
        EXPECT_EQ(player->curActorState(), AS_RUN) << "it only comes past";
    }
}

TEST_F(CutSceneTest, AnEffectEndsWithItsActor) {
    auto& add = SceneObject::Create("sequence").Add<StoryAddActorEffect>();
    add.ConfigId = elder;
    add.EffectPath = "Models/Coins";
    auto effects = [&] {
        return std::ranges::count_if(npc->GetNode().All(),
                                     [](engine::Node* node) { return node->Name() == "Coins(Clone)"; });
    };
    add.FireEvent();
    add.FireEvent();
    // Replaced objects may go at the end of a frame, so one has to run before the count.
    Frame();
    EXPECT_EQ(effects(), 1) << "the next one replaces it";
    Tell(GE_CC_StoryEnd);
    Frame();
    EXPECT_EQ(effects(), 0);
    add.FireEvent();
    // The end of another actor leaves the effect alone; that of its own actor removes it at once,
    // without a frame in between.
    StoryCommonDataPool::OnActorGone(*player);
    EXPECT_EQ(effects(), 1);
    StoryCommonDataPool::OnActorGone(*npc);
    EXPECT_EQ(effects(), 0);
}

TEST_F(CutSceneTest, ABossEntersOnceThePlayerCanSeeIt) {
    auto& events = Recorder::Of({GE_FuBen_BossRefresh});
    MapMgr::Instance().CurMapType = MapMgr::Map_Common;
    auto& boss = Make<CMonsterObject>(10006, 5);
    // Tells that the boss is loaded and returns how many entrances this brought. Count() starts
    // over with each call, or the zeros that follow an entrance below couldn't come out.
    auto load = [&] {
        auto parameter = EventParameter::Get(boss.Owner());
        parameter->objParameter = &boss;
        Raise(GE_MONSTER_LOADED, parameter);
        return events.Count();
    };
    auto show = [&] {
        Tell(GE_FRIST_UI_LOADED);
        return events.Count();
    };
    // The entrance needs both the boss and the first UI, in whichever order they come. Each map is
    // tried both ways, and GE_BEGIN_LOADSCENE in between has to forget what had already come. In
    // map 1001 there is no entrance either way.
    for (const auto& [map, entrances] : {std::pair{1005, 1}, {1001, 0}}) {
        MapMgr::Instance().EnterMapId = map;
        Tell(GE_BEGIN_LOADSCENE);
        EXPECT_EQ(load(), 0) << "nothing is seen yet";
        EXPECT_EQ(show(), entrances) << map;
        Tell(GE_BEGIN_LOADSCENE);
        EXPECT_EQ(show(), 0) << "it isn't there yet";
        EXPECT_EQ(load(), entrances) << map;
    }
}

TEST_F(CutSceneTest, EachRoleMeetsABossOnce) {
    auto& scene = SceneObject::Create("entrance");
    auto& sequence = scene.Add<engine::Sequencer>();
    // Shorter than the 0.3 s that pass after each event, so a sequence still playing can't be
    // taken for a new start.
    sequence.duration = 0.1f;
    scene.Add<StoryTriggerOnBossBorn>();
    scene.Add<StoryPlayCountSave>().StoryName = "Wolf";
    StoryTriggerOnBossBorn::CheckRegister();
    // Registering a second time must not add a second listener, which would count one entrance
    // twice; the count of 1 at the end depends on it.
    StoryTriggerOnBossBorn::CheckRegister();
    // Role 1 comes again after role 2 and still doesn't see the entrance, so the count is kept for
    // each role.
    for (const auto& [role, plays] : {std::pair{1, true}, {1, false}, {2, true}, {1, false}}) {
        PlayerData::Instance().RoleID = role;
        Tell(GE_FuBen_BossRefresh);
        EXPECT_EQ(sequence.IsPlaying(), plays) << role;
        Pass(0.3f);
    }
    // The key is made of the role's id and the story's name, so role 2 has a count of its own.
    EXPECT_EQ(engine::Settings::Current().GetInt("2-StoryPlayCount-Wolf", 0), 1);
}
