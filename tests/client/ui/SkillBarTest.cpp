/*
 * Tests the skill bar through touches and through the events that reach it in play: a new level, a
 * cooldown, an upgrade, a change of shape. The fixture sets profession and level before it builds
 * the bar, so the bar starts with slot 2 open and the others locked. The tests bind skills, feed
 * touches or events, let time pass, and then read the bar's images and labels or the cast requests
 * that a Recorder has heard. One of them sends the skill list over a real connection to a demo
 * server.
 */
#include <gtest/gtest.h>

#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/states/TranformMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/features/player/SkillData.h"
#include "client/net/NetMgr.h"
#include "client/net/records/Combat.h"
#include "client/ui/input/SkillButtonImpl.h"
#include "client/ui/input/SkillUIParentImpl.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "demo/GameServer.h"
#include "engine/core/Tree.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "tests/client/ui/OpenField.h"

using namespace Orvex;
using engine::SceneObject;
using engine::TouchPhase;
using engine::Vec2;

namespace {

/// The skill bar that ships, on a screen of 1136 x 640. The warrior's levels open slots 2 to 5 at 1, 3, 6 and 10.
class SkillBarTest : public testing::Test, public Battlefield {
protected:
    SkillBarTest() {
        MainPanelMgr::Instance()->InitBase();
        PlayerData::Instance().Attr().SetProf(1);
        PlayerData::Instance().Attr().SetLevel(1);
        SceneObject& screen = SceneObject::CreateElement("screen");
        screen.Add<engine::Canvas>();
        screen.Add<engine::Raycaster>();
        auto original = engine::Resources::Current().Load<engine::Template>("UI/Prefabs/UIMain/SkillUIParent");
        bar = engine::Instantiate(original->Root(), &screen.GetNode());
        Frame();
        Frame();
    }

    template <class T>
    T& Part(const std::string& path) {
        // The path has to exist below the bar, and its object has to carry a T.
        return *bar->GetNode().FindChild(path)->Owner().Get<T>();
    }
    bool IsShown(const std::string& path) { return bar->GetNode().FindChild(path)->Owner().IsActive(); }
    /// Of the slots 2 to 5.
    std::string Locks() {
        std::string locks;
        for (const char* slot : {"2", "3", "4", "5"})
            locks += IsShown(std::string("Row/Slot") + slot + "/Image_Disable") ? '#' : '.';
        return locks;
    }
    // Slots 2 to 5 are in the row; 6 is the partner's button.
    void Bind(int slot, int skill) { casts->SetBtnSkillID(player->m_nEntity, slot, skill); }
    void Touch(TouchPhase phase, Vec2 at) {
        engine::Input::FeedTouch(1, phase, at);
        Frame();
    }
    void Reach(int level) {
        // The event carries the old level and goes out when the new one is already set, so a
        // listener can tell which levels were passed: from 2 to 6 these are 3 and 6.
        const int before = PlayerData::Instance().Attr().Level();
        PlayerData::Instance().Attr().SetLevel(level);
        Raise(GE_PLAYER_LV, EventParameter::Get(before));
    }
    void CoolDown(int skill, int milliseconds) {
        // Takes the place of the server's message. The caster is the player, and the rest is in
        // milliseconds while the labels count seconds.
        auto rest = std::make_shared<MsgData_sCooldown>();
        rest->CasterID = player->serverID;
        rest->SkillID = skill;
        rest->CD = milliseconds;
        Raise(GE_SKILL_MAGICCOLLDOWN, EventParameter::Get(std::shared_ptr<MsgData>(rest)));
    }

    engine::Ref<SkillCastMgr> casts = ModuleMgr::MM().GSkillCastMgr;
    engine::Ref<SceneObject> bar;
    static constexpr Vec2 slot2{945, 53};
};

}  // namespace

TEST_F(SkillBarTest, ATapCastsAndAHeldButtonGoesOn) {
    Recorder& requests = Recorder::Of({GE_NOTIFY_CAST_SKILL});
    Bind(2, 1002);
    Touch(TouchPhase::Began, slot2);
    Touch(TouchPhase::Ended, slot2);
    EXPECT_EQ(requests.Take(), (std::vector<Recorder::Note>(2, {GE_NOTIFY_CAST_SKILL, 1002}))) << "up, and click";

    Touch(TouchPhase::Began, slot2);
    // About five requests in half a second mean that a held button repeats roughly every 0.1 s.
    // One more or less is allowed.
    Pass(0.5f);
    EXPECT_NEAR(requests.Count(), 5, 1);
    Touch(TouchPhase::Ended, slot2);
    // Drops what the release sends, so that the count during the cooldown starts from nothing.
    requests.Take();

    CoolDown(1002, 3000);
    Touch(TouchPhase::Began, slot2);
    Touch(TouchPhase::Ended, slot2);
    EXPECT_EQ(requests.Count(), 0) << "while it cools down";
    EXPECT_TRUE(Part<engine::Image>("Row/Slot2/Image_Cd").Enabled());
    EXPECT_EQ(Part<engine::Text>("Row/Slot2/Label_CD").text, "3");
    Pass(1.6f);
    // About 1.4 of the 3 seconds are left. The label rounds this to 1, and the fill is 1.4 / 3,
    // about 0.46.
    EXPECT_EQ(Part<engine::Text>("Row/Slot2/Label_CD").text, "1");
    EXPECT_NEAR(Part<engine::Image>("Row/Slot2/Image_Cd").fillAmount, 0.46f, 0.02f);
    Pass(1.5f);
    EXPECT_FALSE(Part<engine::Image>("Row/Slot2/Image_Cd").Enabled());
    // After 3.1 s in all the cooldown is over. A short effect marks its end and has to be gone 0.6
    // s later.
    EXPECT_TRUE(IsShown("Row/Slot2/CooolEffect"));
    Pass(0.6f);
    EXPECT_FALSE(IsShown("Row/Slot2/CooolEffect"));
}

TEST_F(SkillBarTest, LevelsOpenTheSlotsOneAfterTheOther) {
    EXPECT_EQ(Locks(), ".###");
    Reach(2);
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("UISkillOpenTips"));
    // This passes 3 and 6 at once, so slots 3 and 4 open together, while slot 5 waits for level
    // 10.
    Reach(6);
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("UISkillOpenTips"));
    Pass(3.5f);
    EXPECT_EQ(Locks(), ".###") << "with the end of the announcement";
    // The announcement still runs after 3.5 s and is closed after 4.5 s; the locks go with it, not
    // with the event.
    Pass(1);
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("UISkillOpenTips"));
    EXPECT_EQ(Locks(), "...#");
}

TEST_F(SkillBarTest, AnUnopenedSlotStaysLockedAndCountsNothingWhateverIsBound) {
    EXPECT_EQ(Part<engine::Text>("Row/Slot3/OpenLevel").text, LocalizeDocument::GetDoc(127, std::string("3")));
    // A bound skill and a running cooldown would both show on an open slot. Here neither may
    // replace the level text or bring up the seconds.
    Bind(3, 1003);
    CoolDown(1003, 3000);
    Frame();
    EXPECT_EQ(Locks(), ".###");
    EXPECT_EQ(Part<engine::Text>("Row/Slot3/OpenLevel").text, LocalizeDocument::GetDoc(127, std::string("3")));
    EXPECT_FALSE(Part<engine::Text>("Row/Slot3/Label_CD").Enabled());
}

TEST_F(SkillBarTest, ABetterSkillOpensNoSlot) {
    demo::GameServer server;
    auto net = CoreEntry::netMgr();
    // Registered before the connection is made, so that the list finds its handler when it
    // arrives.
    SkillData::Instance().RegisterNetMsg();
    net->connect(NetMgr::game, "127.0.0.1", server.Port());
    ASSERT_TRUE(WaitUntil([&] { return net->IsNetConnectted(); }));
    MsgData_sSkillListResult list;
    for (int skill : {1001, 1002, 1003}) {
        MsgData_sSkillInfo& known = list.Skills.emplace_back();
        known.ID = skill;
        known.Level = 1;
    }
    // The count travels beside the list and has to agree with its length, here 3.
    list.Count = static_cast<uint32_t>(list.Skills.size());
    server.Send(NetMsgDef::S_SKILL_LIST_RESULT, list);
    // The message comes over a socket at no fixed time, so the test waits for its effect, a skill
    // bound to slot 3.
    ASSERT_TRUE(WaitUntil([&] { return player->m_skillBindsDict.contains(3); }));
    EXPECT_EQ(Locks(), ".###") << "learned, but of level 3";

    Recorder& requests = Recorder::Of({GE_NOTIFY_CAST_SKILL});
    Raise(GE_SKILL_UPGRADE);
    EXPECT_EQ(Locks(), ".###");
    // The player is still at level 1, so the tap may send nothing even with the skill bound and an
    // upgrade announced.
    Touch(TouchPhase::Began, {958, 125});
    Touch(TouchPhase::Ended, {958, 125});
    EXPECT_EQ(requests.Count(), 0);
}

TEST_F(SkillBarTest, AnotherShapeHasAnotherRow) {
    auto places = [&] {
        // Both rows exist all the time: the one in use stands at 0, the other 400 aside. No frame
        // passes between the change of shape and this look, so the rows have to move within the
        // call.
        return std::pair(bar->Get<SkillUIParentImpl>()->SillUI->AnchoredPosition().x,
                         bar->Get<SkillUIParentImpl>()->SillUIHiti->AnchoredPosition().x);
    };
    EXPECT_EQ(places(), std::pair(0.0f, 400.0f));
    CoreEntry::gMorphMgr()->DoMorphing(player->serverID, 1);
    EXPECT_EQ(places(), std::pair(400.0f, 0.0f));
    CoreEntry::gMorphMgr()->DoMorphingFinish(player->serverID);
    EXPECT_EQ(places(), std::pair(0.0f, 400.0f));
}

TEST_F(SkillBarTest, APartnerThatHasRestedIsReadyWhateverTheShape) {
    auto isReady = [&] { return IsShown("Partner/CellEffect"); };
    Bind(6, 1002);
    EXPECT_TRUE(isReady());
    CoreEntry::gMorphMgr()->DoMorphing(player->serverID, 1);
    // The cooldown starts while the player has another shape, and the partner's button has to
    // follow it there: not ready after 0.5 s, ready after 1.2 s.
    CoolDown(1002, 1000);
    Pass(0.5f);
    EXPECT_FALSE(isReady());
    Pass(0.7f);
    EXPECT_TRUE(isReady());
}

TEST_F(SkillBarTest, ThePartnerCountsItsRealSecondsAndNoneWhereItIsLocked) {
    auto& label = Part<engine::Text>("Partner/Label_CD");
    Bind(6, 1011);
    CoolDown(1011, 60000);
    Pass(21);
    EXPECT_EQ(label.text, "00:39");
    Pass(10);
    EXPECT_EQ(label.text, "00:29");

    // About 29 s are still left, so the label would show if the lock did not keep it off. The map
    // is set before ResetInfo so that the button is set up for it, and the skill is bound again
    // afterwards.
    MapMgr::Instance().EnterMapId = 1005;
    Part<SkillButtonImpl>("Partner").ResetInfo();
    Bind(6, 1011);
    casts->UpdateSkillCD();
    Frame();
    EXPECT_FALSE(label.Enabled());
}
