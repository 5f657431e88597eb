/*
 * Checks how the native panel manager opens, hides, restores and frees panels, and how dialogs,
 * motions and tutorial marks behave with it. The fixture writes small templates, a Lua table of
 * panels and one script that these panels share, then starts Lua and the manager on them. That
 * script adds what it hears to the global `said` and runs hooks that a test has set. Tests open
 * and close panels by name and compare Said and Shown with what they expect. The last test leaves
 * these panels aside and loads the shipped templates.
 */
#include <gtest/gtest.h>

#include "client/core/EventMgr.h"
#include "client/core/MonoHelper.h"
#include "client/features/player/PlayerData.h"
#include "client/ui/lua/LuaEnter.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/GuideElement.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/TipAutoClose.h"
#include "client/ui/panels/TipsDialog.h"
#include "client/ui/panels/UIAnimationMgr.h"
#include "client/ui/widgets/SmallWidgets.h"
#include "client/world/MapMgr.h"
#include "client/world/camera/BossCameras.h"
#include "client/world/camera/CameraFollow.h"
#include "engine/core/Layers.h"
#include "engine/core/Tree.h"
#include "engine/io/Files.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// Panels whose script tells what it hears, and does what a test puts into `hooks`: "A OnHide" and the like.
class PanelTest : public testing::Test, public ClientWorld {
protected:
    PanelTest() {
        Put("Data/UpSetting.txt", "IsTestMode = 1");
        Put("Layers.json", R"(["Default", "ignore", "ground", "wall", "water", "UI", "outui"])");
        Put("UI/Prefabs/root/UIRoot3D.json", R"({"name": "UIRoot3D"})");
        Put("UI/Prefabs/root/uUIRoot.json",
            R"({"name": "uUIRoot", "layer": "UI", "children": [{"name": "c", "components": [{"type": "Camera"}]}]})");
        Put("Panel.json",
            R"({"name": "p", "active": false, "rect": {}, "components": [{"type": "Canvas"}, {"type": "Raycaster"},
                {"type": "Orvex.PanelBase", "LuaPath": "Panel.lua"}], "children": [{"name": "Frame", "rect": {},
                "children": [{"name": "Title", "rect": {}, "components": [{"type": "Text"}]},
                             {"name": "Close", "rect": {}, "components": [{"type": "Button"}, {"type": "Orvex.PanelCloser"}]},
                             {"name": "ToggleGroup", "rect": {"at": [30, 40]}}]}]})");
        // `said` is written through _G so that it reaches the string that Said reads. A hook is
        // removed before it is called, so one that sets off the same message again doesn't run
        // without end. OnLoadLogic speaks up only for a row with a logicPath, which here is Aaa.
        Put("Panel.lua", R"(
            local function Tell(what)
                local name = self.PanelName .. ' ' .. what
                _G.said = said .. name .. ', '
                local hook = hooks[name]
                hooks[name] = nil
                if hook then hook() end
            end
            function OnLoadLogic(path) if path ~= '' then Tell('load ' .. path) end end
            function OnShow() Tell('OnShow') end
            function OnHide() Tell('OnHide') end
            function AniCallFun() Tell('AniCallFun') end)");
        // The curves are pairs of time and value: the scale goes from 0.5 to 1 in 0.1 seconds, and
        // the alpha from 0 to 1 in half that time.
        Put("Pop.json", R"({"name": "a", "rect": {}, "components": [{"type": "Orvex.UIAnimationPopup",
            "ScaleAnimation": [[0, 0.5], [0.1, 1]], "AlphaAnimation": [[0, 0], [0.05, 1]]}]})");
        // The values are added to the place of the element: one that lies at 30 begins at 90 and
        // comes to rest at 30.
        Put("Slide.json", R"({"name": "a", "rect": {}, "components": [{"type": "Orvex.UIAnimationPopup",
            "PosXAnimation": [[0, 60], [0.1, 0]]}]})");
        engine::NameLayers({"Default", "ignore", "ground", "wall", "water", "UI", "outui"});
        Put("Lua/Dispose.lua", "");
        // Rows of type 1 are panels that take each other's place, those of type 2 dialogs that lie
        // over them. Lost names a template that doesn't exist, and No is a panel without a layer,
        // so neither can be shown. The id of a row is its place in the table. The twelve Old rows
        // serve to have more hidden dialogs than are kept.
        Put("Lua/main.lua", R"(
            said, hooks, panels = '', {}, Orvex.MainPanelMgr.Instance
            Common = {GetDoc = function(id) return '#' .. id end}
            function GetAnimationCfg(type) return ({[1] = 'Pop', [20] = 'Slide'})[type] end
            t_MainPanelUI = {}
            local function Row(name, type, more)
                local row = {id = #t_MainPanelUI + 1, panelName = name, type = type, prefabPath = 'Panel'}
                for column, value in pairs(more or {}) do row[column] = value end
                t_MainPanelUI[row.id] = row
            end
            Row('UIMain', 1, {cache = true, needPull = 1, enumLayerType = 9})
            Row('Aaa', 1, {fullview = true, logicPath = 'x', title = 7, enumLayerType = 4})
            Row('Bbb', 1, {enumLayerType = 4, AnimationType = 2})
            Row('Ccc', 1, {enumLayerType = 4})
            Row('Lost', 1, {prefabPath = 'Nowhere'})
            Row('No', 1)
            Row('Ask', 2, {enumLayerType = 2, AnimationType = 1})
            Row('Back', 2, {needPull = 1, enumLayerType = 3})
            Row('Cover', 2, {fullview = true})
            Row('Ready', 2, {preload = true, ignoreguide = true})
            Row('UIWaitDialog', 2, {ignoreguide = true, enumLayerType = 1})
            for i = 1, 12 do Row('Old' .. i, 2) end)");
        // Lua comes first, since main.lua fills the table of panels that the manager works from.
        LuaMgr::Instance();
        panels->InitBase();
    }
    ~PanelTest() override { engine::NameLayers({"Default"}); }

    static void Run(const std::string& chunk) { LuaMgr::DoString(chunk); }
    /// What the panels' scripts heard since the last call.
    static std::string Said() {
        return LuaMgr::DoString("local all = said said = '' return all").at(0).As<std::string>();
    }
    /// Names of all that is shown.
    std::string Shown() const {
        std::string all;
        // The names come in the order of this list and not in that of opening. Panels that aren't
        // listed, such as the Old ones, never appear in the result.
        for (const char* name : {"UIMain", "Aaa", "Bbb", "Ccc", "Ask", "Back", "Cover", "Ready", "UIWaitDialog"})
            if (panels->IsShow(name)) all += std::string(all.empty() ? "" : " ") + name;
        return all;
    }
    // For panels that are loaded and paths that exist in them; hidden panels will do, too.
    engine::SceneObject& Part(const std::string& panel, const std::string& path) const {
        return panels->GetLoadedPanel(panel)->GetNode().FindChild(path)->Owner();
    }

    // Set before the constructor's body runs, so the manager is there before the files are;
    // InitBase at the end of the body sets it to work on them.
    engine::Ref<MainPanelMgr> panels = MainPanelMgr::Instance();
};

}  // namespace

TEST_F(PanelTest, OnePanelAtATimeAndTheWayBack) {
    int done = 0;
    EXPECT_TRUE(panels->ShowPanel("UIMain", true, [&] { ++done; }));
    EXPECT_TRUE(panels->ShowPanel("Aaa", true, [&] { ++done; }));
    // Aaa is loaded before UIMain is hidden, and shown after it. So a panel that can't be loaded
    // leaves the old one in place, as is checked further down.
    EXPECT_EQ(Said(), "UIMain OnShow, Aaa load x, UIMain OnHide, Aaa OnShow, ");
    EXPECT_EQ(Part("Aaa", "Frame/Title").Get<engine::Text>()->text, "#7");
    EXPECT_EQ(panels->GetLoadedPanel("Aaa")->SortOrder(), 600);
    EXPECT_EQ(panels->GetLoadedPanel("Aaa")->Canvas()->camera.Get(), panels->uiCamera());
    // A hidden panel stays active. It is out of sight because its parts are moved to another
    // layer, and out of reach because its raycaster is off.
    const engine::SceneObject& hidden = panels->GetLoadedPanel("UIMain")->Owner();
    EXPECT_TRUE(hidden.IsActive());
    EXPECT_EQ(hidden.GetNode().Child(0).Owner().layer, engine::LayerIndex("outui"));
    EXPECT_FALSE(hidden.Get<engine::Raycaster>()->Enabled());

    EXPECT_TRUE(panels->ShowPanel("Aaa", true, [&] { ++done; }));
    EXPECT_EQ(done, 2) << "it was shown already";
    panels->Open("Bbb");
    // Three ways to fail: a template that is missing, a row without a layer, and a name without a
    // row.
    for (const char* name : {"Lost", "No", "Nobody"}) EXPECT_FALSE(panels->ShowPanel(name, true)) << name;
    EXPECT_EQ(Shown(), "Bbb") << "what can't be shown takes nothing away";
    EXPECT_TRUE(log.Has("没有找到 界面路径:Nowhere") && log.Has("has not pannel:Nobody"));

    Frame();
    // The close button takes the way back, unlike Close, which leaves nothing in its place at the
    // end of this test. The way leads from Bbb over Aaa to UIMain, and the panels that failed are
    // no stops on it.
    Part("Bbb", "Frame/Close").Get<engine::Button>()->onClick();
    EXPECT_EQ(Shown(), "Aaa");
    panels->ReturnPrePanel(true);
    EXPECT_EQ(Shown(), "UIMain");
    panels->ReturnPrePanel(true);
    EXPECT_EQ(Shown(), "UIMain") << "that is where all ways end";
    panels->Open("Ccc");
    panels->Close("Ccc");
    EXPECT_EQ(Shown(), "") << "closing alone shows nothing in its place";
}

TEST_F(PanelTest, DialogsCloseWithTheirPanelAndSomeComeBack) {
    panels->Open("UIMain");
    // Back is opened twice, which must not make two of it.
    for (const char* name : {"Ask", "Back", "Back"}) panels->Open(name);
    EXPECT_EQ(panels->GetDialog("Back"), panels->GetLoadedPanel("Back"));
    EXPECT_TRUE(panels->HasDialog() && panels->HasDialogShow("Ask"));
    panels->Open("Aaa");
    EXPECT_EQ(Shown(), "Aaa");
    EXPECT_FALSE(panels->HasDialog());
    // Back returns with UIMain as both rows have needPull set, while Ask has not and stays closed.
    panels->ReturnPrePanel(true);
    EXPECT_EQ(Shown(), "UIMain Back");

    // Opened twice and closed once, it is closed.
    panels->Open("Back");
    panels->Close("Back");
    panels->Open("Aaa");
    panels->Open("UIMain");
    EXPECT_EQ(Shown(), "UIMain");

    // The next role gets none of them.
    panels->Open("Back");
    panels->Open("Aaa");
    // Back was hidden by Aaa and would return with UIMain, had this event not made the manager
    // forget it.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    panels->Open("UIMain");
    EXPECT_EQ(Shown(), "UIMain");
}

TEST_F(PanelTest, ScriptsOpenAndCloseOthersWhileTheyAreTold) {
    struct Case {
        const char *hook, *shown;
    };
    // Each hook runs while the manager is in the middle of opening Bbb. What Aaa opens as it is
    // hidden is overtaken by Bbb, which is shown afterwards; what Bbb opens as it is shown comes
    // later and wins. An error in a script must not stop the change of panels.
    for (const Case& c : {
             Case{"['Aaa OnHide'] = function() panels:Open('Ccc') end", "Bbb"},
             Case{"['Bbb OnShow'] = function() panels:Open('Ccc') end", "Ccc"},
             Case{"['Bbb OnShow'] = function() panels:Close('Bbb') end", ""},
             Case{"['Ask OnHide'] = function() panels:Close('Back') panels:Open('Ccc') end", "Ccc"},
             Case{"['Aaa OnHide'] = function() panels:Release() end", "Bbb"},
             Case{"['Aaa OnHide'] = function() error('broken') end", "Bbb"},
         }) {
        // Each case starts afresh, without the panels and dialogs of the one before.
        panels->Release();
        panels->Open("Aaa");
        panels->Open("Ask");
        panels->Open("Back");
        Run("hooks = {" + std::string(c.hook) + "}");
        panels->Open("Bbb");
        EXPECT_EQ(Shown(), c.shown) << c.hook;
        // Whatever the hook did, the next panel must open as usual, which shows that the manager
        // wasn't left halfway through a change.
        panels->Open("UIMain");
        EXPECT_EQ(panels->CurPanelName(), "UIMain") << c.hook;
        // Back was opened over Aaa, yet it returns with UIMain. It stays away in two cases: when
        // Ask's hook closed it, and when the hook released everything.
        EXPECT_EQ(panels->IsShow("Back"), !std::string_view(c.hook).starts_with("['Ask") &&
                                              !std::string_view(c.hook).ends_with("Release() end"))
            << c.hook;
        Frame();
    }
}

TEST_F(PanelTest, ASecondManagerGoesAndTheFirstOneStays) {
    engine::Ref<engine::SceneObject> second = engine::SceneObject::Create("second");
    second->Add<MainPanelMgr>();
    Frame();
    // The reference turns false once its object is destroyed, so the second manager has taken its
    // whole object with it.
    EXPECT_FALSE(second);
    EXPECT_EQ(MainPanelMgr::Instance(), panels);
}

TEST_F(PanelTest, HiddenPanelsGoWhenTheyAreTooManyOrIdle) {
    for (int i = 1; i <= 11; ++i) {
        const std::string name = "Old" + std::to_string(i);
        panels->Open(name);
        Pass(1);
        panels->Close(name);
        // Ten hidden dialogs are kept. Closing the eleventh is one too many, and the one hidden
        // longest, Old1, has to go.
        EXPECT_EQ(panels->IsOpen("Old1"), i <= 10);
    }
    EXPECT_TRUE(panels->IsOpen("Old2"));
    // Old2 has now been shown three times in all, and one Close is enough to hide it although it
    // was opened twice in a row.
    panels->Open("Old2");
    panels->Open("Old2");
    panels->Close("Old2");
    // Twenty calls are more than there are panels, so even a check that looks at one panel a time
    // would get to each. None has been idle long enough yet.
    for (int i = 0; i < 20; ++i) panels->CheckDestroyMemery();
    EXPECT_TRUE(panels->IsOpen("Old2") && panels->IsOpen("Old11"));
    // The more often a panel was shown, the longer it is kept. Old11 was shown once and is gone
    // after 21 seconds. Old2 was shown three times, so it outlasts these and is gone only after 42
    // more, 63 in all.
    Pass(21);
    for (int i = 0; i < 20; ++i) panels->CheckDestroyMemery();
    EXPECT_FALSE(panels->IsOpen("Old11"));
    EXPECT_TRUE(panels->IsOpen("Old2")) << "it was shown three times";
    Pass(42);
    panels->CheckDestroyMemery();
    EXPECT_FALSE(panels->IsOpen("Old2"));
}

TEST_F(PanelTest, WhatIsLoadedAheadSurvivesTheScene) {
    EXPECT_FALSE(panels->IsOpen("Ready")) << "nobody has entered the world yet";
    // Loading ahead needs both Lua to be ready and a role that has entered.
    LuaMgr::SetIsLuaInit(true);
    PlayerData::Instance().RoleID = 1;
    panels->Init();
    // IsOpen tells that a panel is loaded, not that it is shown: the object is still inactive.
    ASSERT_TRUE(panels->IsOpen("Ready"));
    EXPECT_FALSE(panels->GetLoadedPanel("Ready")->Owner().IsActive());
    panels->Open("Ready");
    const PanelBase* ready = panels->GetLoadedPanel("Ready");
    panels->Release();
    EXPECT_EQ(Shown(), "");
    EXPECT_FALSE(panels->IsOpen("UIMain"));
    // The same object must survive, not a new one loaded in its stead, while UIMain isn't loaded
    // any more.
    EXPECT_EQ(panels->GetLoadedPanel("Ready"), ready);
    panels->Open("Ready");
    EXPECT_EQ(Shown(), "Ready");

    MapMgr::Instance().CurMapType = MapMgr::Map_SelectRole;
    // The panel asked for here is shown by the next Init and then forgotten, so the Init after
    // that shows UIMain again.
    MainPanelMgr::gotoPanel("Aaa");
    panels->Init();
    EXPECT_EQ(Shown(), "Aaa");
    panels->Init();
    EXPECT_EQ(Shown(), "UIMain");
}

TEST_F(PanelTest, AnAsyncOpenAlwaysAnswersAndTakesItsWaitDialogAway) {
    // The callback notes the name of the panel, or none, and adds a ! if the wait dialog is still
    // shown at that moment. So the endings expected below also prove that the dialog is gone
    // before the callback runs.
    Run("function Open(name) panels:OpenAsyn(name, function(panel) "
        "said = said .. (panel and panel.PanelName or 'none') .. (panels:IsShow('UIWaitDialog') and '!' or '') .. ' ' "
        "end) end");
    // Aaa comes twice, to be loaded first and found loaded the second time. Lost can't be loaded,
    // and its callback must come all the same, without a panel.
    for (const char* name : {"Aaa", "Aaa", "Ask", "Lost"}) {
        Run("said = '' Open('" + std::string(name) + "')");
        ASSERT_TRUE(WaitUntil([&] { return Frame(), !panels->IsShow("UIWaitDialog"); })) << name;
        const std::string said = Said();
        // Only the end is compared, since the scripts may have told of showing and hiding before
        // it.
        EXPECT_TRUE(said.ends_with(std::string(name) == "Lost" ? "none " : std::string(name) + " ")) << said;
    }
}

TEST_F(PanelTest, MotionsEndWithTheirCallbackAndKeepTheLastPose) {
    PanelBase& dialog = *panels->Open("Ask");
    auto scale = [&] { return Part("Ask", "Frame").GetNode().LocalScale().x; };
    auto alpha = [&] { return dialog.Owner().Get<engine::CanvasGroup>()->alpha; };
    // The first pose is set on opening, before a frame has passed, so the dialog never flashes up
    // in full size.
    EXPECT_FLOAT_EQ(scale(), 0.5f);
    EXPECT_FLOAT_EQ(alpha(), 0);
    // The next one can begin where the last ends. A long frame is a short step.
    Run("hooks['Ask AniCallFun'] = function() "
        "Orvex.UIAnimationMgr.Instance:PlayAnimation(panels:GetPanel('Ask').object, nil, 1, 0, 0) end");
    // Three of these frames leave the motion of 0.1 seconds unfinished and the fourth ends it. So
    // a frame of five seconds counts for at least 0.025 and less than 0.034 seconds.
    for (int i = 0; i < 3; ++i) Frame(5);
    EXPECT_GT(scale(), 0.9f);
    EXPECT_EQ(Said(), "Ask OnShow, ");
    Frame(5);
    EXPECT_EQ(Said(), "Ask AniCallFun, ");
    // The hook has started the motion anew from within the callback, and its first pose must not
    // be overwritten by the last pose of the one that just ended.
    EXPECT_FLOAT_EQ(scale(), 0.5f);
    for (int i = 0; i < 9; ++i) Frame(0.03f);
    EXPECT_FLOAT_EQ(scale(), 1);
    // The motion has long ended and kept its last pose, but StopAni goes back to the first one.
    UIAnimationMgr::Instance().StopAni(dialog.Owner());
    EXPECT_FLOAT_EQ(scale(), 0.5f);

    panels->Open("Bbb");
    auto place = [&] { return Part("Bbb", "Frame/ToggleGroup").GetRect()->AnchoredPosition(); };
    // The second round shows that the offset is added to the element's own place again: 30 + 60 =
    // 90, with nothing left over from the first motion.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(place(), engine::Vec2(90, 40)) << i;
        for (int frame = 0; frame < 6; ++frame) Frame(0.03f);
        EXPECT_EQ(place(), engine::Vec2(30, 40));
        panels->Close("Bbb");
        panels->Open("Bbb");
    }
}

TEST_F(PanelTest, TheTutorialHearsOfItsElements) {
    // Each of the four events is noted in `said` with its text and its number, among the words of
    // the panels' scripts.
    Run("for _, name in ipairs {'OPEN', 'CLOSE', 'GUIDE_CLICK', 'GUIDE_ENABLE_CHANGE'} do"
        " Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent['GE_UI_' .. name], function(_, event)"
        "  said = said .. name .. ' ' .. event.stringParameter .. ' ' .. event.intParameter .. ', ' end, false) end");
    panels->Open("Ccc");
    panels->Open("Ready");
    // Throws away what was said while the two panels opened.
    Said();
    engine::SceneObject& part = Part("Ccc", "Frame/Close");
    part.Add<GuideElement>();
    Frame();
    // The element is named by its panel and itself, parted by a comma; the number is 1 when it
    // appears and 0 when it goes.
    EXPECT_EQ(Said(), "GUIDE_ENABLE_CHANGE Ccc,Close 1, ");
    EXPECT_EQ(panels->GetLoadedPanel("Ccc")->GetGuideWidget("Close"), part.Get<GuideElement>());
    EXPECT_EQ(panels->GetLoadedPanel("Ccc")->GetGuideWidget("Other"), nullptr);
    part.Get<GuideElement>()->OnButtonClick();
    part.SetActive(false);
    Frame();
    EXPECT_EQ(Said(), "GUIDE_CLICK Ccc,Close 0, GUIDE_ENABLE_CHANGE Ccc,Close 0, ");
    // An element outside any panel only has to get through its click, as what is said up to the
    // next Said is thrown away.
    engine::SceneObject::CreateElement("alone").Add<GuideElement>().OnButtonClick();

    // A button that works while it is held is clicked once, by the press.
    engine::SceneObject& held = engine::SceneObject::CreateElement("Held", part.GetNode().Parent());
    auto& button = held.Add<engine::Button>();
    auto& press = held.Add<OnButtonPressed>();
    held.Add<GuideElement>();
    Frame();
    Said();
    press.OnPointerDown({});
    press.OnPointerUp({});
    button.onClick();
    // The press already counted as the click, so the button's own click after it adds no second
    // one.
    EXPECT_EQ(Said(), "GUIDE_CLICK Ccc,Held 0, ");
    engine::DestroyNow(held);
    panels->Close("Ready");
    panels->Close("Ccc");
    Frame();
    // Both panels hear that they are hidden, but the tutorial is told of Ccc alone, because the
    // row of Ready has ignoreguide set.
    EXPECT_EQ(Said(), "Ready OnHide, Ccc OnHide, CLOSE Ccc 0, ");
}

TEST_F(PanelTest, NativeDialogsAskAndCountDown) {
    // Writes a template with two buttons and the given component, then registers a dialog for it.
    // needPull is set, so such a dialog may come back with UIMain, on which the last check of this
    // test rests.
    auto put = [&](const std::string& name, const std::string& component) {
        Put(name + ".json",
            R"({"name": "d", "active": false, "rect": {}, "components": [{"type": "Canvas"}, )" + component +
                R"(], "children": [{"name": "ok", "rect": {}, "components": [{"type": "Button"}, {"type": "Text"}]},
                                {"name": "middle", "rect": {}, "components": [{"type": "Button"}, {"type": "Text"}]}]})");
        const UIPanelConfig row{.panelName = name, .type = 2, .prefabPath = name, .needPull = 1};
        panels->RegPanel(std::make_shared<UIPanelConfig>(row), name);
    };
    put("TipsDialog", R"({"type": "Orvex.TipsDialog", "mOKButton": "ok", "mOKText": "ok", "mMidleButton": "middle",
                          "mMidleText": "middle"})");
    put("TipAutoClose", R"({"type": "Orvex.TipAutoClose", "Note": "ok"})");
    auto press = [&](const char* button) { Part("TipsDialog", button).Get<engine::Button>()->onClick(); };
    // An answer may ask the next question.
    TipsDialog::SetTipsDialog("Leave?", {panels.Get(), [] { TipsDialog::SetSimpleTipsDialog("Gone", "Fine", {}); }},
                              {});
    Frame();
    // GetDoc in the fixture answers with # and the id, so the button has got text 2 where the
    // caller gave none.
    EXPECT_EQ(Part("TipsDialog", "ok").Get<engine::Text>()->text, "#2");
    EXPECT_FALSE(Part("TipsDialog", "middle").IsActive());
    press("ok");
    // The answer opened the same dialog again. Closing must therefore come before the callback, or
    // it would take the new question away.
    EXPECT_TRUE(panels->IsShow("TipsDialog"));
    EXPECT_EQ(Part("TipsDialog", "middle").Get<engine::Text>()->text, "Fine");
    EXPECT_FALSE(Part("TipsDialog", "ok").IsActive());
    press("middle");
    EXPECT_FALSE(panels->IsShow("TipsDialog"));

    std::string told;
    // The function is called with the seconds left, notes them and gives the words to show. For 2
    // seconds it hears 2, 1 and 0.
    TipAutoClose::Show(2, "", [&](int left) { return told += std::to_string(left), "in " + std::to_string(left); });
    EXPECT_EQ(Part("TipAutoClose", "ok").Get<engine::Text>()->text, "in 2");
    Pass(1.5f);
    EXPECT_EQ(PlayerData::Instance().ReviceHideLessTime, 0);
    EXPECT_TRUE(panels->IsShow("TipAutoClose"));
    Pass(1);
    EXPECT_FALSE(panels->IsShow("TipAutoClose"));
    Pass(1);
    // One more second has passed since the dialog closed, and the function wasn't called again
    // after 0.
    EXPECT_EQ(told, "210");
    TipAutoClose::Show(2, "", [&](int left) { return told += std::to_string(left), ""; });
    panels->Open("Aaa");
    EXPECT_FALSE(panels->IsShow("TipAutoClose"));
    Pass(3);
    EXPECT_EQ(told, "210210") << "though another panel hides it";
    // UIMain would bring a hidden dialog of this kind back, but a countdown that ran out behind
    // another panel must not return.
    panels->Open("UIMain");
    Frame();
    EXPECT_FALSE(panels->IsShow("TipAutoClose")) << "it is over";
}

TEST_F(PanelTest, TheWayIntoTheWorldFillsAPartOfItsBar) {
    engine::SceneObject& screen = engine::SceneObject::CreateElement("screen");
    auto& bar = screen.Add<UILuaEnter>();
    bar.m_Fill = engine::SceneObject::CreateElement("fill", &screen.GetNode()).GetRect();
    auto& enter = screen.Add<LuaEnter>();
    enter.EnterUI = &bar;
    // The script is busy for 0.06 seconds at a time and is done at the third call. It reports half
    // of its work as done throughout.
    Run("steps = 0 function InitEnter() local till = os.clock() + 0.06 while os.clock() < till do end "
        "steps = steps + 1 return steps >= 3 end function GetInitProgress() return 0.5 end");
    enter.DoLoad();
    // This part of the way owns 0.3 of a bar 699 wide. At a progress of 0.5 that makes 0.15 of the
    // bar, about 105; once the script is done, it is 0.3, about 210.
    EXPECT_NEAR(bar.m_Fill->Size().x, 0.15f * 699, 0.1f);
    EXPECT_FALSE(LuaMgr::IsLuaInit());
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_NEAR(bar.m_Fill->Size().x, 0.3f * 699, 0.1f);
    for (int i = 0; i < 2; ++i) Frame();
    EXPECT_TRUE(LuaMgr::IsLuaInit());
    // The next role finds all messages bound.
    enter.DoLoad();
    for (int i = 0; i < 6; ++i) Frame();
    // The message searched for is the one about a double registration, which a second run over the
    // same messages might cause.
    EXPECT_FALSE(log.Has("重复注册")) << log.All();
}

TEST_F(PanelTest, TheWorldIsDrawnOnlyWhereItCanBeSeen) {
    engine::SceneObject& eye = engine::SceneObject::Create("Main Camera");
    eye.tag = "MainCamera";
    auto& camera = eye.Add<engine::Camera>();
    eye.Add<CameraFollow>();
    panels->Open("Bbb");
    EXPECT_TRUE(camera.Enabled());
    panels->Open("Aaa");
    EXPECT_FALSE(camera.Enabled());
    // Whether the world is drawn depends on whether a panel that covers all is still there, not on
    // which one was closed last.
    panels->Open("Cover");
    panels->Close("Aaa");
    EXPECT_FALSE(camera.Enabled()) << "the other one covers all, too";
    panels->Release();
    EXPECT_TRUE(camera.Enabled());

    panels->Open("Aaa");
    // The boss camera needs the world's camera even though Aaa still covers it, so it switches it
    // on itself.
    CameraBossProcess::FollowToFocus();
    EXPECT_TRUE(camera.Enabled()) << "nobody would switch it on again";
}

/// A misspelt part, field, colour or sprite only shows in the log, and then on the screen.
TEST(InterfaceTest, AllShippedTemplatesAreWhole) {
    ClientWorld world;
    engine::NameLayers({"Default", "ignore", "ground", "wall", "water", "UI", "outui"});
    for (const std::string& file : engine::files::List("content/UI"))
        if (file.ends_with(".json")) {
            // Five is the length of ".json": a file a/b.json is loaded as UI/a/b.
            std::string path = "UI/" + file.substr(0, file.size() - 5);
            EXPECT_TRUE(engine::Resources::Current().Load<engine::Template>(path)) << path;
        }
    // A template can load and still have something wrong in it, so the log has to be empty as
    // well.
    EXPECT_EQ(world.log.lines.size(), 0u) << world.log.All();
    engine::NameLayers({"Default"});
}
