/*
 * Checks the texts, labels and bars of the HUD by raising game events or calling its classes, then
 * reading back the words that appear. The fixture's helpers build an event parameter and raise it;
 * Flying, Labels and Texts collect the strings of the widgets that result, while Frame and Pass
 * move time on. Texts outlive the step that made them, so several cases wait for old ones to
 * vanish before they count new ones. Later cases follow dropped things from fall to label to bag.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/assets/pool/PrefabPool.h"
#include "client/core/tools/CommonTools.h"
#include "client/net/records/Combat.h"
#include "client/ui/hud/CommonProgress.h"
#include "client/ui/hud/DropItemShow.h"
#include "client/ui/hud/DropTipMgr.h"
#include "client/ui/hud/FixedFlyManager.h"
#include "client/ui/hud/FlyAttrManager.h"
#include "client/ui/hud/FlyTextManager.h"
#include "client/ui/input/UIEventMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/Tree.h"
#include "tests/client/ui/HudStage.h"

using namespace Orvex;
using Strings = std::vector<std::string>;

namespace {

class FlyTextTest : public testing::Test, public HudStage {
protected:
    FlyTextTest() { world.First<FlyTextManager>()->ActiveFlyTextCountLimit = 100; }

    static void Hit(int64_t target, int flags, double damage, int64_t caster = playerID) {
        auto hit = std::make_shared<MsgData_sCastEffect>();
        hit->CasterID = caster;
        hit->TargetID = target;
        hit->Flags = flags;
        hit->Damage = damage;
        Raise(GE_SC_SKILLEFFECT, EventParameter::Get(std::static_pointer_cast<MsgData>(hit)));
    }
    /// Over actors, without those at fixed places.
    static Strings Flying() {
        Strings texts;
        // Object names carry an eight-character prefix before the kind of text, which substr cuts
        // off; a shorter name would make it throw.
        for (const FlyText* text : engine::World::Current().All<FlyText>())
            texts.push_back(text->Owner().Name().substr(8) + " " + (text->ShowText ? text->ShowText->text : ""));
        return texts;
    }
    /// The names of what lies on the ground.
    static Strings Labels() {
        Strings texts;
        for (const auto* label : engine::World::Current().All<DropTipMgr::DropText>())
            texts.push_back(label->text->text);
        return texts;
    }
    static Strings Flying(const char* parent) { return Texts(UiUtil::GetFlyRoot()->FindChild(parent)); }
    /// The attributes as the role had them and has them.
    static void Change(BaseAttrType type, double from, double to) {
        // GetShowAttr turns a set with one attribute filled in into the list that the event
        // carries. Old values go into objParameter and new ones into objParameter1; swapped, a
        // gain would read as a loss.
        auto values = [&](double value) {
            BaseAttr attributes;
            attributes.SetBasicAttrValue(static_cast<int>(type), value);
            return std::make_shared<std::vector<double>>(FlyAttrManager::GetShowAttr(attributes));
        };
        EventParameterPtr parameter = EventParameter::Get();
        parameter->objParameter = values(from);
        parameter->objParameter1 = values(to);
        Raise(GE_FLY_ATTR, parameter);
    }
};

}  // namespace

TEST_F(FlyTextTest, EachFlagOfAHitHasItsText) {
    Monster(10001, 5.0f);
    struct Case {
        int flags;
        double damage;
        Strings texts;
    };
    // Damage is cut to whole numbers, 99.9 giving 99; a negative amount reads as healing and 0
    // shows nothing. 5e9 doesn't fit into 32 bits and must come through whole. Flags may add a
    // text, change its kind or, like STIFF, leave none: CRIT with KILL gives one text, SUPER with
    // IGDEF and KILL two.
    const Case cases[] = {{0, 120, {"Monster 120"}},
                          {0, 99.9, {"Monster 99"}},
                          {0, -250, {"HP +250"}},
                          {0, 0, {}},
                          {0, 5e9, {"Monster 5000000000"}},
                          {MISS, 100, {"Miss Miss"}},
                          {CRIT, 100, {"Crit 100"}},
                          {CRIT | KILL, 100, {"Crit 100"}},
                          {KILL, 100, {"Monster 100"}},
                          {BLOCKED | KNOCKBACK, 30, {"Miss Blocked", "Monster 30"}},
                          {STIFF, 100, {}},
                          {SUPER | IGDEF | KILL, 100, {"Special Crushing 100", "Special Piercing 100"}},
                          {KING, 100, {"VipEquip King", "VipEquipNum 100"}},
                          {SUPREME, -100, {"VipEquip Supreme"}},
                          {PALSY, 1, {"Miss Paralysed"}}};
    for (const Case& at : cases) {
        SCOPED_TRACE(&at - cases);
        Hit(10001, at.flags, at.damage);
        Strings texts = Flying(), wanted = at.texts;
        // The order of texts that one hit makes doesn't matter here, so both sides are sorted
        // before the comparison.
        std::ranges::sort(texts);
        std::ranges::sort(wanted);
        EXPECT_EQ(texts, wanted);
        Pass(1.2f);
        EXPECT_EQ(Flying(), Strings());
    }
}

TEST_F(FlyTextTest, ATextOverAnActorKnowsItsSide) {
    engine::RectNode& root = *engine::SceneObject::CreateElement("text", UiUtil::GetFlyRoot()).GetNode().AsRect();
    auto place = [&](CActorObject& actor) {
        engine::SceneObject::Create("hand", &actor.GetNode());
        const bool isLeft = CommonTools::SetFlyTextRootPos(nullptr, &actor.Owner(), "hand", root);
        return std::pair(isLeft, root.AnchoredPosition().x);
    };
    // The player's own x on the screen serves as the middle, with monsters at 17 and 23 on either
    // side. Asking for one left result in all, not for a particular one, keeps the check
    // independent of which way the camera looks.
    const auto [isPlayerLeft, middle] = place(*player);
    EXPECT_FALSE(isPlayerLeft);
    int left = 0;
    for (float x : {17.0f, 23.0f}) {
        const auto [isLeft, at] = place(Monster(10000 + static_cast<int64_t>(x), {x, 0, 22}));
        EXPECT_EQ(isLeft, at < middle);
        left += isLeft;
    }
    EXPECT_EQ(left, 1);
    EXPECT_FALSE(CommonTools::SetFlyTextRootPos(nullptr, nullptr, "", root));
}

TEST_F(FlyTextTest, ThePlayersTextsWaitForTheirTurn) {
    Monster(10001, 5.0f);
    // Hits on the player queue up instead of flying at once: nothing shows before the next frame,
    // and the second text follows the first after 0.08 to 0.12 s.
    Hit(playerID, 0, 1, 10001);
    Hit(playerID, CRIT, 2, 10001);
    Hit(playerID, SUPER, 3, 10001);
    Hit(playerID, 0, 4, 10001);
    EXPECT_EQ(Flying(), Strings());
    Frame();
    EXPECT_EQ(Flying(), Strings{"Player 1"});
    Pass(0.08f);
    EXPECT_EQ(Flying().size(), 1u);
    Pass(0.04f);
    EXPECT_EQ(Flying(), (Strings{"Player 1", "Player 2"})) << "a monster's critical hit looks like any other";
    // Two of the four hits still wait here. The player's death must drop them, so the count stays
    // at 2.
    auto dead = std::make_shared<MsgData_sObjDeadInfo>();
    dead->ID = playerID;
    Raise(GE_SC_OBJ_DEAD, EventParameter::Get(std::static_pointer_cast<MsgData>(dead)));
    Pass(0.3f);
    EXPECT_EQ(Flying().size(), 2u) << "the dead feel nothing";
}

TEST_F(FlyTextTest, AFightMakesNoMoreWidgetsThanAreSeenAtOnce) {
    auto& wolf = Monster(10001, 5.0f);
    auto fight = [&] {
        for (int i = 0; i < 40; ++i) {
            Hit(10001, i % 3 ? 0 : CRIT, 10 + i);
            Hit(playerID, 0, 5, 10001);
            wolf.mHealth->ShowHPBar(5);
            Pass(0.1f);
        }
    };
    auto made = [&] { return UiUtil::GetFlyRoot()->All().size() + bars.HPBarRoot()->All().size(); };
    // The first fight fills the pools; the second has the same rhythm and must get by with what
    // they hold.
    fight();
    const size_t before = made();
    fight();
    EXPECT_EQ(made(), before);
    world.First<FlyTextManager>()->ActiveFlyTextCountLimit = 10;
    // Texts left from the fight have to be gone first, or they would be among the 10 counted
    // below.
    Pass(1.2f);
    for (int i = 0; i < 20; ++i) Hit(10001, 0, 1);
    EXPECT_EQ(Flying().size(), 10u);
}

TEST_F(FlyTextTest, GainsOfExperienceFormAColumn) {
    // The 0 gets no line. Larger gains are shortened, 1,234,567 to 1230 k and 1,203,456,789 to
    // 1203 m, and each line comes about a third of a second after the one before.
    for (int gain : {12, 0, 1'234'567, 1'203'456'789}) {
        EventParameterPtr parameter = EventParameter::Get(gain);
        parameter->intParameter1 = 15;
        Raise(GE_TYPE_EXP, parameter);
    }
    Frame();
    EXPECT_EQ(Flying("ExpParent"), Strings{"+12 experience (+15%)"});
    Pass(0.34f);
    EXPECT_EQ(Flying("ExpParent"), (Strings{"+12 experience (+15%)", "+1230 k experience (+15%)"}));
    Pass(0.34f);
    EXPECT_EQ(Flying("ExpParent").back(), "+1203 m experience (+15%)");
    Pass(2);
    EXPECT_EQ(Flying("ExpParent"), Strings());
}

TEST_F(FlyTextTest, ChangesThatFollowOnAreOneLine) {
    MapMgr::Instance().CurMapType = MapMgr::Map_Common;
    auto lines = [&] { return Texts(&world.Find("FlyAttrRoot")->GetNode()); };
    auto values = [&] {
        Strings all;
        for (const ItemFlyAttr* item : world.All<ItemFlyAttr>())
            all.push_back((item->ValueText ? item->ValueText : item->ChangeText)->text);
        return all;
    };
    Change(BaseAttrType::Speed, 4, 5);
    EXPECT_EQ(values(), Strings()) << "no scene is there";
    engine::lua::Environment::Current()->Run("Login.role = {name = 'Mira'}", "@test");  // whom the scripts greet
    Raise(GE_LOADSCENE_FINISH);
    Change(BaseAttrType::Speed, 4, 5);
    Frame();
    EXPECT_EQ(values(), Strings{"+1"});
    // Changes close together are summed per attribute: Attack goes from 100 over 120 to 150 and
    // shows +50, while Hit goes from 1 to 2 and back, adds up to 0 and gets no line.
    Change(BaseAttrType::Attack, 100, 120);
    Change(BaseAttrType::Defence, 50, 40);
    Change(BaseAttrType::Attack, 120, 150);
    Change(BaseAttrType::Hit, 1, 2);
    Change(BaseAttrType::Hit, 2, 1);
    Pass(1);
    EXPECT_EQ(values(), (Strings{"+1", "+50", "-10"}));
    EXPECT_EQ(lines().size(), 3u);

    // Power isn't summed: the later change replaces the earlier. Near 5e9 a float moves in steps
    // of 512, so a change of 30 survives only in doubles.
    Change(BaseAttrType::Power, 5e9, 5e9 + 1000);
    Change(BaseAttrType::Power, 5e9, 5e9 - 30);
    Pass(2);
    EXPECT_EQ(values(), Strings{"-30"}) << "the latest power alone";
    Pass(1);
    EXPECT_EQ(values(), Strings());
}

TEST_F(FlyTextTest, AThingThatIsPickedUpFliesToTheBag) {
    using enum UIEventParam;
    engine::Ref<engine::SceneObject> thing = engine::SceneObject::Create("thing");
    thing->GetNode().SetPosition({20, 0, 22});
    auto lines = [&] {
        Strings texts;
        for (const DropItemGet* line : world.All<DropItemGet>()) texts.push_back(line->mItemText->text);
        return texts;
    };
    auto tell = [](const char* notice, std::initializer_list<engine::Any> arguments) {
        // Arguments fill the event's slots from 0 upwards, so their order in the list must match
        // what the receiver reads.
        int slot = 0;
        for (const engine::Any& argument : arguments) UIEventMgr::SetArg(static_cast<UIEventParam>(slot++), argument);
        UIEventMgr::SendEvent(notice);
    };
    tell("EU_ADD_DROPITEMTEXT", {thing.Get(), "Ringx1", 7, false});
    // The -1 in the third place keeps a label from being made.
    tell("EU_ADD_DROPITEMTEXT", {thing.Get(), "nothing", -1, false});
    EXPECT_EQ(Labels(), Strings{"Ringx1"});
    tell("EU_REMOVE_DROPITEMTEXT", {thing.Get()});
    EXPECT_EQ(Labels(), Strings());

    auto place = std::make_shared<engine::Vec3>(20, 0, 22), bag = std::make_shared<engine::Vec3>(300, -200, 0);
    // Both things leave together, but their lines take turns: Ring x1 stands alone after 1 s and
    // Coat x1 alone 1.4 s later.
    for (const char* name : {"Ring x1", "Coat x1"}) tell("EU_SHOW_DROPFLY", {"ItemIco:ring", place, bag, name, 2});
    tell("EU_SHOW_DROPGOLDGFLY", {25, place});
    Frame();
    EXPECT_EQ(world.All<DropItemFly>().size(), 2u);
    EXPECT_EQ(world.First<DropGoldFly>()->mItemText->text, "+ 25");
    EXPECT_EQ(lines(), Strings());
    Pass(1);
    EXPECT_TRUE(world.All<DropItemFly>().empty());
    EXPECT_EQ(lines(), Strings{"Ring x1"});
    Pass(1.4f);
    EXPECT_EQ(lines(), Strings{"Coat x1"});
    Raise(GE_BEGIN_LOADSCENE);
    EXPECT_EQ(lines(), Strings());
}

TEST_F(FlyTextTest, WhatFliesToTheBagEndsInItsPool) {
    GameObjectPool pool(engine::SceneObject::Create("thing"), nullptr);
    const engine::Vec3 ground{20, 0, 22};
    auto fly = [&] {
        auto thing = pool.ObtainPrefabInstance();
        // A reused instance already has its DropPickFly, so GetOrAdd starts that one again instead
        // of stacking a second.
        thing->GetOrAdd<DropPickFly>().Init(ground, {300, -200, 0});
        return thing;
    };
    const auto thing = fly();
    Pass(0.1f);
    EXPECT_NE(thing->GetNode().Position(), ground);
    EXPECT_EQ(pool.UnrecycledPrefabCount, 1);
    // Nobody recycles the thing by hand; the end of its flight does, which brings the count back
    // to 0.
    Pass(4);
    EXPECT_EQ(pool.UnrecycledPrefabCount, 0);

    EXPECT_EQ(fly(), thing);
    pool.RecyclePrefabInstance(thing);
    EXPECT_EQ(pool.ObtainPrefabInstance(), thing);
    thing->GetNode().SetPosition(ground);
    Pass(0.1f);
    EXPECT_EQ(thing->GetNode().Position(), ground) << "a flight that was broken off goes on for its next user";
}

TEST_F(FlyTextTest, NamesOfThingsThatLieTogetherStandOneOverTheOther) {
    for (const char* name : {"Ringx1", "Goldx3", "Coatx1"}) {
        engine::SceneObject& thing = engine::SceneObject::Create(name);
        thing.GetNode().SetPosition({20, 0, 22});
        ModuleMgr::MM().GDropTextMgr->Create(&thing, name, 1, false);
    }
    Frame();
    std::vector<float> heights;
    for (const auto* label : world.All<DropTipMgr::DropText>())
        heights.push_back(label->GetNode().AsRect()->AnchoredPosition().y);
    // The order in which labels are listed says nothing of their height, so the heights are sorted
    // before neighbours are compared.
    std::ranges::sort(heights);
    ASSERT_EQ(heights.size(), 3u);
    EXPECT_NEAR(heights[1] - heights[0], 35, 0.5f);
    EXPECT_NEAR(heights[2] - heights[1], 35, 0.5f);
}

TEST_F(FlyTextTest, NoNameOfAThingLiesOverAPanel) {
    engine::SceneObject& thing = engine::SceneObject::Create("thing");
    thing.GetNode().SetPosition({20, 2, 22});
    ModuleMgr::MM().GDropTextMgr->Create(&thing, "Ringx1", 1, false);
    engine::SceneObject& question =
        engine::Instantiate(engine::Resources::Current().Load<engine::Template>("UI/Prefabs/Question")->Root());
    for (bool isAsked : {false, true, false}) {
        question.SetActive(isAsked);
        // Each state gets 0.3 s to take effect; the last round proves that the label returns once
        // the panel is gone.
        Pass(0.3f);
        EXPECT_EQ(Labels(), isAsked ? Strings() : Strings{"Ringx1"});
    }
}

TEST_F(FlyTextTest, ADropFallsThenLiesThereAndCanBePickedUp) {
    engine::SceneObject& object = engine::SceneObject::Create("drop");
    for (const char* part : {"fallObj", "dropItem"}) engine::SceneObject::Create(part, &object.GetNode());
    auto& drop = object.Add<DropItemShow>();
    drop.Init(DROPTYPE_COMMON, "Ring", 2, "ItemIco:ring", 1);
    auto look = [&](const char* part) { return object.GetNode().FindChild(part)->Owner().IsActive(); };
    // The checks come 0.9, 1.1 and 1.6 s after Init: falling, lying with its label, and free to be
    // picked up. At 1.1 s the label already shows though the drop can't be taken yet.
    Pass(0.9f);
    EXPECT_TRUE(look("fallObj") && !look("dropItem") && !drop.CanPick);
    Pass(0.2f);
    EXPECT_TRUE(!look("fallObj") && look("dropItem") && !drop.CanPick);
    EXPECT_EQ(Labels(), Strings{"Ringx2"});
    Pass(0.5f);
    EXPECT_TRUE(drop.CanPick);
}

TEST_F(FlyTextTest, AProgressBarFollowsRealTimeAndEndsOnce) {
    struct Ear : engine::Component {
        int heard = 0;
        void Hear(GameEvent, EventParameter*) { ++heard; }
    };
    auto& ear = engine::SceneObject::Create("ear").Add<Ear>();
    CoreEntry::gEventMgr()->AddListener(GE_CC_SliderTimeOver, EventFunction::Of<&Ear::Hear>(&ear), false);
    CommonProgress::Instance().SetInfo(1000);  // nobody sees that one
    Pass(1.5f);
    EXPECT_EQ(ear.heard, 0);
    auto original = engine::Resources::Current().Load<engine::Template>("UI/Prefabs/Common/Progress");
    ASSERT_TRUE(original);
    engine::Instantiate(original->Root());
    CommonProgress& bar = CommonProgress::Instance();
    ASSERT_TRUE(bar.sliderImage);
    // With the scale at 0 game time stands still, so only real time can fill the bar. SetInfo
    // takes milliseconds: of 1000, half has passed after 0.5 s.
    world.time.scale = 0;
    bar.SetInfo(1000);
    Pass(0.5f);
    EXPECT_NEAR(bar.sliderImage->fillAmount, 0.5f, 0.03f);
    EXPECT_EQ(ear.heard, 0);
    Pass(1);
    // Only 0.5 s was left and 1 s has gone by, so an end told repeatedly would show as more than
    // 1.
    EXPECT_EQ(ear.heard, 1);
}
