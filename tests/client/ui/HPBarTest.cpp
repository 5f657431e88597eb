/*
 * Checks the bars over actors' heads, the boss bar at the top of the screen and the marks over
 * villagers. Actors are put on the stage and their PlayerHP is told to create, remove or change a
 * bar; the result is read through bars, which finds a bar by serverID, and through world, which
 * lists widgets. Removed bars stay behind inactive and serve again, so All gives those in use and
 * All(true) the idle ones too. What depends on camera, overlap or panels is checked after a frame
 * or a short wait.
 */
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/ui/hud/HPBarBoss.h"
#include "client/ui/hud/NPCHeadMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/Tree.h"
#include "tests/client/ui/HudStage.h"

using namespace Orvex;

namespace {

class HPBarTest : public testing::Test, public HudStage {
protected:
    /// One with a bar over its head, too.
    CMonsterObject& Boss() {
        LuaMgr::DoString("t_monster[9] = {id = 9, hpCount = 3, hpNormal = 1}");
        auto& boss = Monster(9, 8.0f);
        boss.m_ActorType = AT_BOSS;
        return boss;
    }
    std::vector<HPBar*> Seen() { return world.All<HPBar>(); }
    const std::string& NameOver(const CActorObject& actor) { return bars.GetCurObjBar(actor.serverID)->NameText->text; }
};

}  // namespace

TEST_F(HPBarTest, ABossHasABarOverItsHeadAndOneAtTheTop) {
    PlayerHP& health = *Boss().mHealth;
    health.OnRemoveHPBar(true);
    // With true only the bar over the head is made; false asks for the one at the top as well.
    // Repeated calls must not bring the total above 2.
    health.OnCreateHPBar(true);
    EXPECT_TRUE(bars.GetCurObjBar(9));
    EXPECT_FALSE(bars.IsHaveBossBar());
    health.OnCreateHPBar(false);
    health.OnCreateHPBar(false);
    ASSERT_EQ(Seen().size(), 2u);
    auto* top = world.First<HPBarBoss>();
    ASSERT_TRUE(bars.IsHaveBossBar() && top);
    EXPECT_EQ(top->LastText->text, "x3");
    Frame();
    const engine::Vec3 place = top->GetNode().Position();
    health.Actor()->GetNode().SetPosition({30, 0, 30});
    Frame();
    EXPECT_EQ(top->GetNode().Position(), place) << "it follows its boss";

    // Removal has the same kind of flag: false takes the top bar and leaves a living boss the one
    // over its head, true takes both.
    health.OnRemoveHPBar(false);
    EXPECT_TRUE(bars.GetCurObjBar(9)) << "it stays over a living boss";
    EXPECT_FALSE(bars.IsHaveBossBar());
    health.OnCreateHPBar(false);
    health.OnRemoveHPBar(true);
    EXPECT_TRUE(Seen().empty());

    health.OnCreateHPBar(true);
    health.OnCreateHPBar(false);
    Raise(GE_BEGIN_LOADSCENE);
    EXPECT_TRUE(Seen().empty());
    EXPECT_FALSE(bars.IsHaveBossBar());
    EXPECT_EQ(world.All<HPBar>(true).size(), 2u) << "the same ones serve again";
}

TEST_F(HPBarTest, ABarGoesWhateverKindAScriptMakesOfIt) {
    auto& wolf = Monster(10001, 5.0f);
    for (const int kind : {99, int{AT_NPC}, int{AT_MONSTER}}) {
        wolf.mHealth->OnCreateHPBar(false);
        // The type changes between creation and removal, so removal can't rely on BarType to find
        // where the bar belongs. A bar lost that way would show as a second one in the last count.
        bars.GetCurObjBar(10001)->BarType = static_cast<ActorType>(kind);
        wolf.mHealth->OnRemoveHPBar(false);
        EXPECT_TRUE(Seen().empty()) << kind;
    }
    EXPECT_EQ(world.All<HPBar>(true).size(), 1u) << "the same one serves again";
}

TEST_F(HPBarTest, AScriptMayPutHealthWhereNoFrameIs) {
    PlayerHP& health = *Make<COtherPlayer>(55, 5.0f).mHealth;
    health.OnCreateHPBar(false);
    // The new image is made without a parent, so there is nothing above it to treat as a frame.
    // Updates and a second OnCreateHPBar must cope with that and keep the name visible.
    bars.GetCurObjBar(55)->ValueImage = engine::SceneObject::CreateElement("health").Add<engine::Image>();
    Pass(0.3f);
    health.OnCreateHPBar(false);
    EXPECT_TRUE(bars.GetCurObjBar(55)->NameRT->Owner().IsActive());
}

TEST_F(HPBarTest, AThousandActorsLeaveNoBarBehind) {
    std::mt19937 random(7);
    // std::mt19937 yields the same numbers on every standard library, but the standard
    // distributions needn't, so taking the remainder keeps the run repeatable.
    auto draw = [&](int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); };
    std::map<int64_t, ActorRef> living;
    auto leave = [&](int64_t id) {
        // The actor has to be destroyed while the map still holds it: after erase, living[id]
        // would insert an empty reference.
        engine::DestroyNow(living[id]->Owner());
        living.erase(id);
    };
    for (int i = 0; i < 1000; ++i) {
        const int64_t id = 3000 + i;
        CActorObject* actor = nullptr;
        switch (draw(4)) {
            case 0:
                actor = &Make<COtherPlayer>(id, 5.0f);
                break;
            case 1:
                actor = &Make<CNpcObject>(id, 5.0f);
                break;
            default:
                actor = &Monster(id, 5.0f);
                actor->m_ActorType = draw(3) ? AT_MONSTER : AT_BOSS;
                actor->mFaction = 1 + draw(2);
        }
        living[id] = actor;
        for (int events = draw(4); events > 0; --events) {
            // Events go to anyone alive, not just the newest, and create about twice as often as
            // they remove. So a bar may be asked for twice, or removed where there is none.
            PlayerHP& health = *std::next(living.begin(), draw(static_cast<int>(living.size())))->second->mHealth;
            draw(3) ? health.OnCreateHPBar(draw(4) == 0) : health.OnRemoveHPBar(draw(2));
        }
        while (living.size() > 20u) leave(std::next(living.begin(), draw(20))->first);
        if (i % 50 == 0) Frame();
    }

    std::multiset<std::string> names;
    // The bars at the top are told apart by AT_BOSS. The others, counted under an empty name, must
    // match the living actors that have a bar, plus the player's own.
    for (HPBar* bar : Seen()) names.insert(bar->BarType == AT_BOSS ? "boss" : "");
    size_t overHeads = 0;
    std::set<HPBar*> distinct;
    for (auto& [id, actor] : living)
        if (HPBar* bar = bars.GetCurObjBar(id)) distinct.insert(bar), ++overHeads;
    EXPECT_EQ(distinct.size(), overHeads) << "two share one";
    EXPECT_EQ(names.count(""), overHeads + (bars.GetCurObjBar(playerID) ? 1 : 0)) << "one has no actor";
    while (!living.empty()) leave(living.begin()->first);
    EXPECT_LE(Seen().size(), 1u) << "but the player's";
    // At most 21 of these actors live at once, so with reuse the total stays far below the
    // thousand that were made.
    EXPECT_LE(world.All<HPBar>(true).size(), 120u) << "they aren't used again";
}

TEST_F(HPBarTest, ATrailShowsWhatWasLost) {
    auto& wolf = Monster(10001, 5.0f);
    wolf.m_BaseAttr->SetMaxHP(100);
    wolf.m_BaseAttr->SetCurHP(100);
    wolf.mHealth->OnCreateHPBar(false);
    HPBar& bar = *bars.GetCurObjBar(10001);
    // The value drops to 0.5 at once, while the trail slides from 1 to 0.5 in about 0.4 s and so
    // stands near 0.75 after 0.2 s.
    wolf.m_BaseAttr->SetCurHP(50);
    wolf.mHealth->OnHPChange();
    EXPECT_FLOAT_EQ(bar.ValueImage->fillAmount, 0.5f);
    EXPECT_FLOAT_EQ(bar.MoveImage->fillAmount, 1);
    Pass(0.2f);
    EXPECT_NEAR(bar.MoveImage->fillAmount, 0.75f, 0.03f);
    Pass(0.24f);
    EXPECT_FLOAT_EQ(bar.MoveImage->fillAmount, 0.5f);
    wolf.m_BaseAttr->SetCurHP(80);
    wolf.mHealth->OnHPChange();
    EXPECT_FLOAT_EQ(bar.MoveImage->fillAmount, 0.8f) << "healing leaves none";
}

TEST_F(HPBarTest, ABossLosesLayerAfterLayer) {
    auto& boss = Boss();
    boss.mHealth->OnRemoveHPBar(true);
    boss.mHealth->OnCreateHPBar(false);
    HPBarBoss& top = *world.All<HPBarBoss>().back();
    auto width = [](const engine::Ref<engine::Image>& image) { return image->GetRect().Size().x; };
    struct Case {
        float health;
        const char* left;
        float value, back;
    };
    // Each of the 5 layers holds 0.2 of the health and is 300 wide when full. Health 0.9 makes 4.5
    // layers: x5, with 150 of the front one left and a full one behind. At 0.1 half of the last
    // layer remains and nothing lies behind it.
    for (const Case& at : {Case{1, "x5", 300, 300},
                           {0.9f, "x5", 150, 300},
                           {0.5f, "x3", 150, 300},
                           {0.1f, "x1", 150, 0},
                           {0, "", 0, 0}}) {
        top.Init(&boss.Owner(), at.health, 5, false);
        SCOPED_TRACE(at.health);
        EXPECT_EQ(top.LastText->text, at.left);
        EXPECT_NEAR(width(top.ValueImage), at.value, 0.1f);
        EXPECT_NEAR(width(top.BackImage), at.back, 0.1f);
        EXPECT_NEAR(width(top.MoveImage), at.value, 0.1f);
        EXPECT_EQ(width(top.TopMoveImage), 0);
    }
    top.Init(&boss.Owner(), 1, 5, false);
    // From 5 layers down to 0.5 the trail crosses layer borders, so TopMoveImage carries it first;
    // it must be empty after 0.7 s, with MoveImage at rest on the value.
    top.SetValue(0.1f, true);
    Frame();
    EXPECT_GT(width(top.TopMoveImage), 250) << "the trail begins one layer above, full";
    Pass(0.7f);
    EXPECT_EQ(width(top.TopMoveImage), 0);
    EXPECT_NEAR(width(top.MoveImage), 150, 0.1f);
}

TEST_F(HPBarTest, APlayersColourTellsWhetherToFight) {
    PlayerData& role = PlayerData::Instance();
    struct Case {
        int faction, otherFaction;
        PKModeType mode;
        int state;
        const char* color;
        bool isRed;
    };
    // A shared faction gives green even for a red player in PK_MODE_ALL, and different factions
    // give red even in peace. At faction 0 mode and state decide: a gray player's name is gray in
    // the peace and evil modes but red in PK_MODE_ALL, and the bar is red in all three.
    static constexpr Case cases[] = {
        {14, 14, PK_MODE_ALL, PK_STATE_RED, "35E40C", false},  {11, 12, PK_MODE_PEACE, PK_STATE_NONE, "F91515", true},
        {0, 0, PK_MODE_PEACE, PK_STATE_NONE, "35E40C", false}, {0, 0, PK_MODE_PEACE, PK_STATE_RED, "F91515", true},
        {0, 0, PK_MODE_PEACE, PK_STATE_GRAY, "ABABAB", true},  {0, 0, PK_MODE_EVIL, PK_STATE_GRAY, "ABABAB", true},
        {0, 0, PK_MODE_ALL, PK_STATE_GRAY, "F91515", true},    {0, 0, PK_MODE_ALL, PK_STATE_NEW, "35E40C", false}};
    auto& other = Make<COtherPlayer>(55, 5.0f);
    other.m_BaseAttr->mName = "Ben";
    for (const Case& at : cases) {
        SCOPED_TRACE(&at - cases);
        role.Attr().Faction = at.faction;
        other.mFaction = at.otherFaction;
        role.CurPKMode = at.mode;
        other.ChangePKStatus(at.state);
        other.mHealth->OnCreateHPBar(false);
        const HPBar& bar = *bars.GetCurObjBar(55);
        EXPECT_NE(bar.NameText->text.find(at.color), std::string::npos) << bar.NameText->text;
        EXPECT_EQ(bar.ValueImage->sprite->name, at.isRed ? "NewCommonHP_Red" : "NewCommonHP_Green");
    }
}

TEST_F(HPBarTest, ANameCantHideItsColour) {
    auto& other = Make<COtherPlayer>(55, 5.0f);
    // Tags typed into a name must be shown as written, not obeyed. Size is the proof: the label
    // must measure the same as these characters with markup off, and the guild name must add
    // nothing to it.
    other.m_BaseAttr->mName = "<size=99>Ben</size>";
    other.m_BaseAttr->mGuildName = "<color=#00000000>x</color>";
    other.mHealth->OnCreateHPBar(false);
    engine::Text& name = *bars.GetCurObjBar(55)->NameText;
    engine::Text& plain = engine::SceneObject::CreateElement("plain").Add<engine::Text>();
    static_cast<engine::TextSettings&>(plain) = name;
    plain.markup = false;
    plain.text = " <size=99>Ben</size>";
    EXPECT_FLOAT_EQ(name.PreferredHeight(), plain.PreferredHeight());
    EXPECT_NEAR(name.PreferredWidth(), plain.PreferredWidth(), 0.5f) << name.text;
}

TEST_F(HPBarTest, NothingHangsInTheSkyForWhoIsBehindTheCamera) {
    auto& wolf = Monster(10001, 5.0f);
    wolf.mHealth->OnCreateHPBar(false);
    const HPBar& bar = *bars.GetCurObjBar(10001);
    Frame();
    EXPECT_TRUE(IsInSight(bar));
    // This place is behind the camera. Dividing by a negative depth mirrors such a point back onto
    // the screen, so its screen position alone can't tell that it is out of view.
    wolf.GetNode().SetPosition({20, 0, 4});
    Frame();
    EXPECT_FALSE(IsInSight(bar));
    wolf.GetNode().SetPosition({20, 0, 24});
    Frame();
    EXPECT_TRUE(IsInSight(bar));
}

TEST_F(HPBarTest, TheNearerBarCoversTheOther) {
    auto &near = Monster(10001, 3.0f), &far = Monster(10002, 6.0f);
    for (const CActorObject* wolf : {&near, &far}) wolf->mHealth->OnCreateHPBar(false);
    auto isInFront = [&](const CActorObject& one, const CActorObject& other) {
        Pass(0.3f);
        // Later siblings are drawn over earlier ones, so the higher index is in front; the wait
        // above lets the order follow the actors.
        return bars.GetCurObjBar(one.serverID)->GetNode().SiblingIndex() >
               bars.GetCurObjBar(other.serverID)->GetNode().SiblingIndex();
    };
    EXPECT_TRUE(isInFront(near, far));
    near.SetPosition({20, 0, 30});
    EXPECT_TRUE(isInFront(far, near));
}

TEST_F(HPBarTest, NoNameLiesOverAnotherOrBehindAPanel) {
    auto &near = Monster(10001, 3.0f), &far = Monster(10002, 3.3f);
    auto& villager = Make<CNpcObject>(20001, 3.6f);
    for (const CActorObject* actor : std::initializer_list<CActorObject*>{&near, &far, &villager}) {
        actor->m_BaseAttr->mName = "Somebody";
        actor->mHealth->OnCreateHPBar(false);
    }
    // Gives one sign each for near, far, the villager and the leaf, in that order: + where the
    // name shows, - where it is hidden.
    auto named = [&] {
        Pass(0.3f);
        std::string names;
        for (const CActorObject* actor : std::initializer_list<CActorObject*>{&near, &far, &villager})
            names += bars.GetCurObjBar(actor->serverID)->NameRT->Owner().IsActive() ? '+' : '-';
        return names + (world.First<CollectionInfo>()->NameRT->Owner().IsActive() ? '+' : '-');
    };
    auto& leaf = engine::SceneObject::Create("leaf").Add<CCollectionObject>();
    leaf.Init(401, 30001, 7, "", false, false);
    leaf.SetPosition(near.GetPosition() + engine::Vec3(0, 2, 0));
    leaf.TriggerCreate();
    EXPECT_EQ(named(), "--++") << "a villager's before all others";
    // With the villager aside the two monsters still overlap, and only the nearer keeps its name.
    // Once far has moved to the other side as well, all four fit.
    villager.SetPosition({26, 0, 23});
    EXPECT_EQ(named(), "+-++") << "then the nearest";
    far.SetPosition({14, 0, 23});
    EXPECT_EQ(named(), "++++");
    auto question = engine::Resources::Current().Load<engine::Template>("UI/Prefabs/Question");
    // The panel covers the middle, where near and the leaf are; the two that moved aside keep
    // their names.
    engine::Instantiate(question->Root()).SetActive(true);
    EXPECT_EQ(named(), "-++-") << "its shade hides nobody";
}

TEST_F(HPBarTest, HealthEndsWhereAPanelLies) {
    auto &near = Monster(10001, 3.0f), &aside = Monster(10002, 3.0f);
    near.GetNode().SetPosition({20, 3, 23});
    aside.GetNode().SetPosition({26, 3, 23});
    for (const CActorObject* wolf : {&near, &aside}) wolf->mHealth->OnCreateHPBar(false);
    auto seen = [&] {
        Pass(0.3f);
        std::string bars;
        // The local string hides the fixture's member of the same name, hence this->.
        for (const CActorObject* wolf : {&near, &aside})
            bars += Part(*this->bars.GetCurObjBar(wolf->serverID), "Health")->Owner().Get<engine::CanvasGroup>()->alpha
                        ? '+'
                        : '-';
        return bars;
    };
    EXPECT_EQ(seen(), "++");
    engine::SceneObject& question =
        engine::Instantiate(engine::Resources::Current().Load<engine::Template>("UI/Prefabs/Question")->Root());
    question.SetActive(true);
    EXPECT_EQ(seen(), "-+");
    question.SetActive(false);
    EXPECT_EQ(seen(), "++");
}

TEST_F(HPBarTest, AnActorThatIsGoneGetsNone) {
    // The handle is copied because the member goes with its actor. The count is taken after the
    // destruction, so only the call to OnCreateHPBar could change it.
    auto health = Monster(10001, 5.0f).mHealth;
    engine::DestroyNow(health->Actor()->Owner());
    const size_t before = Seen().size();
    health->OnCreateHPBar(false);
    EXPECT_EQ(Seen().size(), before);
}

TEST_F(HPBarTest, AMapShowsTitlesOrBuffs) {
    auto& other = Make<COtherPlayer>(55, 5.0f);
    auto title = [&] { return bars.GetCurObjBar(55)->ImageHeroTitle->Owner().IsActive(); };
    auto killer = [&] { return bars.GetCurObjBar(55)->BuffImages[0]->Owner().IsActiveInTree(); };
    auto tell = [&] {
        // A title and a buff are both offered each time, and the map decides which shows: the
        // title on 1001, the buff on 1002. EnterMapId must therefore be set before tell runs.
        other.mHealth->OnCreateHPBar(false);
        other.mHealth->OnHeroTitleChange(2);
        EventParameterPtr parameter = EventParameter::Get(int64_t{55});
        parameter->intParameter = 1;
        parameter->stringParameter = "ItemIco:fang";
        Raise(GE_CC_UpdateKiller, parameter);
    };
    MapMgr::Instance().EnterMapId = 1001;
    tell();
    EXPECT_TRUE(title() && !killer());
    MapMgr::Instance().EnterMapId = 1002;
    tell();
    EXPECT_TRUE(!title() && killer());
}

TEST_F(HPBarTest, AnNpcHasAMarkWhileAQuestCanBeHandedIn) {
    auto original = engine::Resources::Current().Load<engine::Template>("UI/Prefabs/HPBar/NPCHeads");
    ASSERT_TRUE(original);
    engine::Instantiate(original->Root());
    Frame();
    auto& elder = Make<CNpcObject>(20001, 5.0f);
    ASSERT_EQ(world.All<NPCHeadIcon>().size(), 1u);
    const NPCHeadIcon& icon = *world.First<NPCHeadIcon>();
    // No quest is set up here, so the mark stays hidden although the icon itself exists.
    EXPECT_FALSE(icon.wenhao->IsActive());
    elder.RecycleObj();
    EXPECT_TRUE(world.All<NPCHeadIcon>().empty());
    Make<CNpcObject>(20001, 6.0f);
    // Idle ones count here: the instantiated pattern and a single icon, though two villagers were
    // made one after the other.
    EXPECT_EQ(world.All<NPCHeadIcon>(true).size(), 2u) << "the icon serves again, beside the pattern";
}
