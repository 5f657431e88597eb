#include <gtest/gtest.h>

#include "client/actors/entity/CActorObject.h"
#include "client/features/player/PlayerData.h"
#include "engine/lua/Script.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// The client's types as scripts see them.
struct OfferedTypesTest : testing::Test, ClientWorld {
    OfferedTypesTest() { scripts.OfferTypes(); }
    std::string Result(const std::string& expression) {
        return scripts.Run("return tostring(" + expression + ")", "@test").As<std::string>();
    }
    engine::lua::Environment scripts;
};

}  // namespace

TEST_F(OfferedTypesTest, AMethodsFormIsTheOneForTheArgumentsThatWereGiven) {
    scripts.Run(
        "core, sprites = Orvex.CoreEntry, Orvex.AtlasManager.Instance "
        "archer = SceneObject.Instantiate(core.gResLoader:Load('Models/Archer')) "
        "clips = archer:GetComponentInChildren('ClipPlayer') "
        "function After(...) return clips:IsPlaying('stand') end",
        "@test");
    struct {
        const char *call, *result;
    } cases[] = {
        {"sprites:GetSprite('ItemIco:sword') == sprites:GetSprite('ItemIco', 'sword')", "true"},
        {"sprites:GetSprite('ItemIco:sword') == sprites:GetSprite('ItemIco', 'Default')", "false"},
        {"core.gResLoader:Load('UI/Prefabs/Button') ~= nil", "true"},
        {"core.gResLoader:Load('Data/ServerList', 'TextAsset') ~= nil", "true"},
        {"After(clips:Stop())", "false"},
        {"After(clips:Play())", "true"},
        {"After(clips:Stop('stand'))", "false"},
        {"After(clips:Play('stand'))", "true"},
        {"CommonTools.SetLayer(archer, 5) or archer.layer", "5"},
        {"CommonTools.SetLayer(archer, 6, {}) or archer.layer", "5"},
        {"SceneObject.Instantiate(archer).name", "Archer(Clone)(Clone)"},
        {"Orvex.EventParameter.Get().intParameter", "0"},
        {"Orvex.EventParameter.Get(5).intParameter", "5"},
        {"Orvex.EventParameter.Get('text').stringParameter", "text"},
    };
    for (auto& c : cases) EXPECT_EQ(Result(c.call), c.result) << c.call;
}

TEST_F(OfferedTypesTest, AWrongArgumentIsAnErrorThatNamesTheMethod) {
    scripts.Globals().Set("actor", engine::SceneObject::Create("actor").Add<CActorObject>());
    scripts.Run("data = Orvex.PlayerData.Instance panels = Orvex.MainPanelMgr.Instance", "@test");
    struct {
        const char *method, *call;
    } cases[] = {
        {"UiUtil.AlignNumber", "Orvex.UiUtil.AlignNumber(7, 0, 1)"},
        {"UIEventMgr.SetArg", "Orvex.UIEventMgr.SetArg(5, 1)"},
        {"UIEventMgr.GetArg", "Orvex.UIEventMgr.GetArg(-1)"},
        {"PanelManager.LoadPanel", "panels:LoadPanel(nil, 'UIBag')"},
        {"ChatData.AddMessage", "data.ChatData:AddMessage(nil)"},
        {"BagInfo.AddItem", "Orvex.BagData.Instance:GetBagInfo(0):AddItem(nil)"},
        {"CActorObject.OnEnterFear", "actor:OnEnterFear(nil)"},
        {"CActorObject.OnEnterSheep", "actor:OnEnterSheep(nil)"},
        {"CActorObject.OnEnterLimit", "actor:OnEnterLimit(nil)"},
    };
    for (auto& c : cases) {
        const std::string error = Result("select(2, pcall(function() return " + std::string(c.call) + " end))");
        EXPECT_NE(error.find(std::string(c.method) + ": "), std::string::npos) << c.call << ": " << error;
    }
}

TEST_F(OfferedTypesTest, AScriptMayKeepTheRolesAttributes) {
    scripts.Run("kept = Orvex.PlayerData.Instance.BaseAttr", "@test");
    PlayerData::Instance().Attr().mName = "Mira";
    EXPECT_EQ(Result("kept.Name"), "Mira");
}
