/*
 * Runs scripts against the client's types as OfferTypes puts them into a Lua environment, and
 * checks what the scripts get back. A test first runs a script that leaves objects in globals,
 * then evaluates expressions on them through Result or looks at the C++ side. Two tests walk
 * engine::AllTypes() instead, so that types added later are checked as well. The environment
 * belongs to the fixture, so globals last for one test and carry over from row to row within it.
 */
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AttackState.h"
#include "client/features/player/PlayerData.h"
#include "engine/lua/Script.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// The client's types as scripts see them.
struct OfferedTypesTest : testing::Test, ClientWorld {
    OfferedTypesTest() { scripts.OfferTypes(); }
    // The text lands inside a call's parentheses, so it has to be an expression, not a statement.
    // Since tostring makes the result a text, booleans and numbers can share one table of cases,
    // and a float shows itself as 7.0 instead of 7.
    std::string Result(const std::string& expression) {
        return scripts.Run("return tostring(" + expression + ")", "@test").As<std::string>();
    }
    engine::lua::Environment scripts;
};

}  // namespace

TEST_F(OfferedTypesTest, AMethodsFormIsTheOneForTheArgumentsThatWereGiven) {
    // Lua evaluates the arguments of After before its body, so the clip is asked about once the
    // call under test is done.
    scripts.Run(
        "core, sprites = Orvex.CoreEntry, Orvex.AtlasManager.Instance "
        "archer = SceneObject.Instantiate(core.gResLoader:Load('Models/Archer')) "
        "clips = archer:GetComponentInChildren('ClipPlayer') "
        "function After(...) return clips:IsPlaying('stand') end",
        "@test");
    // The rows build on each other: each Play follows a Stop, and the row with layer 6 expects the
    // 5 that the row before it has set, since the form with a third argument leaves the layer as
    // it was. A call without a result counts as nil before "or", so the expression goes on to the
    // layer.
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
        // pcall returns false and the error, of which select takes the second. Only the method's
        // name with its colon is looked for, so the position in front and the words behind may
        // change.
        const std::string error = Result("select(2, pcall(function() return " + std::string(c.call) + " end))");
        EXPECT_NE(error.find(std::string(c.method) + ": "), std::string::npos) << c.call << ": " << error;
    }
}

TEST_F(OfferedTypesTest, NoMethodTakesAWrongObjectAndNothingGivesItsMetatableAway) {
    std::string methods, types;
    for (const engine::TypeInfo* type : engine::AllTypes()) {
        if (type->name.find_first_of("<(") != std::string::npos) continue;  // no name that a script could write
        types += type->name + " ";
        // The static names are gathered in a pass of their own, because a static form may stand
        // behind a member form of the same name. Such names are left out below, as a static form
        // may rightly succeed without an object.
        std::set<std::string> statics;
        for (const engine::Method& method : type->methods)
            if (method.function.signature->isStatic) statics.insert(method.name);
        for (const engine::Method& method : type->methods)
            if (!statics.contains(method.name)) methods += type->name + "." + method.name + " ";
    }
    scripts.Globals().Set("methods", methods);
    scripts.Globals().Set("types", types);
    // At follows a dotted path from the globals and fails for a missing name, so a type that isn't
    // offered can't slip through. Each method is then called with nothing and with each wrong
    // object, and a pcall that succeeds is a find; event is left out for its own type, where it is
    // the right object. ipairs stops at the first nil, so no entry of wrong may be nil. An empty
    // text is true in Lua, so the last line gives "only" and the count just when too few methods
    // were tried.
    const auto found = scripts.Run(R"(
        local found, tried = {}, 0
        local function At(path)
            local at = _G
            for name in path:gmatch('[^.]+') do at = at and at[name] end
            return at or error(path .. ' is missing')
        end
        for name in types:gmatch('%S+') do
            if type(getmetatable(At(name))) == 'table' then found[#found + 1] = name end
        end
        local event = Orvex.EventParameter()
        local wrong = {5, 'text', {}, print, coroutine.create(print), Orvex.ServerList.Instance.ServersList, event}
        for name in methods:gmatch('%S+') do
            local method = At(name)
            tried = tried + 1
            if pcall(method) then found[#found + 1] = name end
            for _, self in ipairs(wrong) do
                if not (self == event and name:find('^Orvex.EventParameter')) and pcall(method, self) then
                    found[#found + 1] = name
                end
            end
        end
        return tried > 500 and table.concat(found, ' ') or 'only ' .. tried
    )",
                                   "@test");
    EXPECT_EQ(found.As<std::string>(), "");
}

TEST_F(OfferedTypesTest, NoTypesMethodHidesAnotherFormOfItsBase) {
    // A method of a type hides those of the same name in its bases. If a base had Load with one
    // and with two arguments and the type only the one with one, the form with two would be
    // reported. The inner loop climbs the whole chain, not just the direct base.
    for (const engine::TypeInfo* type : engine::AllTypes()) {
        std::map<std::string, std::set<int>> own;  // how many arguments each takes
        for (const engine::Method& method : type->methods) own[method.name].insert(method.function.signature->count);
        for (const engine::TypeInfo* base = type->base; base; base = base->base)
            for (const engine::Method& method : base->methods)
                if (auto found = own.find(method.name); found != own.end())
                    EXPECT_TRUE(found->second.contains(method.function.signature->count))
                        << type->name << "." << method.name << " of " << base->name;
    }
}

TEST_F(OfferedTypesTest, WhatAScriptWritesIsThere) {
    scripts.Run(
        "data, equips = Orvex.PlayerData.Instance, Orvex.EquipDataMgr.Instance "
        "other, chat, piece = Orvex.OtherPlayerData.Instance, data.ChatData, Orvex.EquipAttInfo() "
        "super, new = Orvex.MsgData_sSuperVO(), Orvex.MsgData_sNewSuperVO() super.uid, new.id = 7, 21 "
        "piece:AddEquipSuperVO(super) piece:AddEquipNewSuperVO(new)",
        "@test");
    // What is written by one way is read by another where there is one, so a getter that gave a
    // copy would be caught. The list in recent is taken before the chat is added and must still
    // show it. In the last row type 8, id 5, count 4 and index 3 join to 8543.
    struct {
        const char *write, *read, *result;
    } cases[] = {
        {"equips:GetEquipPosInfo(3).level = 5", "equips:GetEquipPosInfo(3).level", "5"},
        {"equips.mEquipPosInfoData[3].level = 6", "equips:GetEquipPosInfo(3).level", "6"},
        {"other:GetOtherEquipPosInfo(3).level = 5", "other:GetOtherEquipPosInfo(3).level", "5"},
        {"piece:GetEquipSuperVO(7).val = 9", "piece.Superitems[1].val", "9"},
        {"piece:GetEquipNewSuperVO(21).wash = 8", "piece.NewSuperitems[1].wash", "8"},
        {"recent = chat.RecentPrivateChatList chat:AddRecentPrivateChat(5, 1, 'Ben', 3)", "#recent", "1"},
        {"attributes = Orvex.BaseAttr() attributes.Level = 7", "attributes.Attrs[4]", "7.0"},
        {"attributes.Attrs[4] = 9", "attributes.Level", "9"},
        {"task = Orvex.DailyActivyTaskData(8, 5, Orvex.MsgData_sDailyActivyItem(), 3) task.info.count = 4",
         "task.type .. task.id .. task.info.count .. task.index", "8543"},
    };
    // Each write runs as a chunk of its own, so whatever its read or a later row needs must be
    // global.
    for (auto& c : cases) {
        scripts.Run(c.write, "@test");
        EXPECT_EQ(Result(c.read), c.result) << c.write;
    }
}

TEST_F(OfferedTypesTest, AMissingRecordChangesNothing) {
    scripts.Run("piece = Orvex.EquipAttInfo() piece.uid = 7", "@test");
    for (const std::string method :
         {"AddEquipSuperVO", "UpdateEquipSuperVO", "AddEquipNewSuperVO", "UpdateEquipNewSuperVO", "UpdateEquipItemInfo",
          "UpdateExtra", "UpdateOtherHumanEquipVO"})
        scripts.Run("piece:" + method + "(nil)", "@test");
    // One sum covers three checks: the uid is still 7 and both lists add 0.
    EXPECT_EQ(Result("piece.uid + #piece.Superitems + #piece.NewSuperitems"), "7");
}

TEST_F(OfferedTypesTest, AScriptMayKeepTheRolesAttributes) {
    // Taken before the name is set below, so a copy would miss the change.
    scripts.Run("kept = Orvex.PlayerData.Instance.BaseAttr", "@test");
    PlayerData::Instance().Attr().mName = "Mira";
    EXPECT_EQ(Result("kept.Name"), "Mira");
}

TEST_F(OfferedTypesTest, WhatAScriptKeepsOutlivesItsList) {
    // The script holds one entry of each list, then puts empty lists in their place. The entries
    // must live on because the script still refers to them.
    scripts.Run(
        "data, roles = Orvex.PlayerData.Instance, Orvex.RoleMgr.Instance "
        "roles.RoleInfoList = {Orvex.MsgData_sLoginRole()} "
        "role, stage = roles:GetRoleInfo(0), data.LevelFuBenDataMgr:GetStagevo(7) "
        "roles.RoleInfoList, data.LevelFuBenDataMgr.Stage = {}, {}",
        "@test");
    EXPECT_EQ(Result("role.Level"), "0");
    EXPECT_EQ(Result("stage.ID"), "7");

    // The reader gets a text that no variable of the script keeps, and CacheDst is emptied
    // afterwards. Its bytes must still be there when it reads.
    scripts.Run(
        "codec = Orvex.EquipTipInfo codec.CacheWriter:Reset() codec.CacheWriter:WriteInt32(7) "
        "codec.InitCacheReader(codec.ConvertWriterToString()) codec.CacheDst = ''",
        "@test");
    EXPECT_EQ(Result("codec.CacheReader:ReadInt32()"), "7");
}

TEST_F(OfferedTypesTest, AnotherStateInAStatesPlaceCountsAsNone) {
    auto& actor = engine::SceneObject::Create("actor").Add<CActorObject>();
    scripts.Globals().Set("actor", &actor);
    scripts.Globals().Set("stand", GetOrAddState(actor.Owner(), AS_STAND));
    // A standing state goes where an attack state belongs. The place then counts as filled when
    // asked by number, but the typed lookup must give null instead of a pointer to the wrong
    // class.
    scripts.Run("actor.m_AttackState = stand", "@test");
    EXPECT_TRUE(actor.GetActorState(AS_ATTACK));
    EXPECT_FALSE(actor.State<AttackState>());
}

TEST_F(OfferedTypesTest, WhatAScriptSpoilsIsAnErrorAtMost) {
    scripts.Run("role = Orvex.MsgData_sTeamRole", "@test");
    // An error is demanded here, not just allowed: a script that runs through fails the test too.
    // The first one empties a place in front of an entry that remains, the second sets a negative
    // index, the third hands over no monster.
    const char* const cases[] = {
        "local list = Orvex.PlayerData.Instance.TeamData.Members list[1], list[2] = role(), role() list[1] = nil",
        "Orvex.ArenaMgr.Instance.LocalIndex = -3 Orvex.ArenaMgr.Instance:DoFight()",
        "Orvex.FubenMsgMgr.Instance:AddMonster(nil)",
    };
    for (const char* script : cases) EXPECT_THROW(scripts.Run(script, "@test"), engine::lua::ScriptError) << script;
}
