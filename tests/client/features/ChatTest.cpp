/*
 * Checks the client's chat from text to screen: how typed tags and notice parameters become label
 * text, how lines are stored and counted, and how the chat panel and the scripts treat them. Some
 * tests call the static text functions directly or hand finished lines to AddMessage, while others
 * log roles in at the demo server and wait for what comes back over the link. The chat, player and
 * map data and the Lua state are singletons, so a test writes straight into them and into script
 * tables before it looks. Login changes the role by closing the link and raising the cleanup event
 * before it connects again.
 */
#include <random>
#include <regex>

#include "client/features/player/PlayerData.h"
#include "client/features/social/ChatData.h"
#include "client/net/records/Chat.h"
#include "client/net/records/Constants.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/text/Format.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

constexpr int32_t everybody = ChatChannel::CHAT_CHANNEL_WORLD, whisper = ChatChannel::CHAT_CHANNEL_WHISPER;

/// The shipped scripts and tables, and the demo server.
class ChatTest : public NetFixture {
protected:
    // The folder is set before the Lua manager is first asked for, so that whatever its creation
    // loads comes from the shipped content.
    ChatTest() {
        engine::Resources::Current().SetFolder("content");
        LuaMgr::Instance();
        PlayerData::Instance().RegisterNetMsg();
    }

    /// Another role, by a link of its own.
    int64_t Login(const std::string& name) {
        // The link is closed before the cleanup event, so the data is cleared while the previous
        // role has no link that could bring more.
        net->disconnect();
        CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
        net->unbindMsgHandler(NetMsgDef::S_CREATEROLE);
        if (!Connect()) return 0;
        const int64_t role = Play(name);
        // The role counts as logged in once PlayerData carries its id. A failed connection or a
        // timeout gives 0, so callers compare with 0 before they go on.
        return Wait([&] { return PlayerData::Instance().RoleID == role; }) ? role : 0;
    }

    static ChatMessagePtr Line(int64_t sender, int32_t channel, const std::string& text) {
        auto record = std::make_shared<MsgData_sChat>();
        record->SenderID = sender;
        record->Channel = channel;
        record->Text.assign(text.begin(), text.end());
        return std::make_shared<ChatMessage>(record);
    }
    // A list that doesn't exist gives "none" and an empty one gives "", so the two can be told
    // apart. The semicolon after each line makes "all;" mean exactly one line.
    static std::string Texts(const std::optional<ChatData::Messages>& lines) {
        if (!lines) return "none";
        std::string texts;
        for (const ChatMessagePtr& line : *lines) texts += line->mText + ";";
        return texts;
    }
    std::string Recent() const {
        std::string ids;
        for (const auto& partner : chat.RecentPrivateChatList) ids += std::to_string(partner->RoleID) + " ";
        return ids;
    }

    ChatData& chat = ChatData::Instance();
};

/// Without times, and without what a link tells of its item.
std::string WithoutDetails(const std::string& text) {
    // The first pattern keeps the item's id and drops the rest up to the closing bracket. The
    // second replaces a number of exactly ten digits between commas, the length of a present Unix
    // time in seconds; shorter numbers such as the map 1001 stay.
    const std::string linked = std::regex_replace(text, std::regex("(param=2,[0-9]+),[^>]+"), "$1,...");
    return std::regex_replace(linked, std::regex(",[0-9]{10},"), ",now,");
}

}  // namespace

TEST_F(ChatTest, TagsAndParametersBecomeWhatTheLabelShows) {
    // This number comes back as the second field of the position link, the 3 in
    // param=4,3,1001,5,6.
    MapMgr::Instance().Line = 3;
    // Bag 0 has an item in slot 4 and none in slot 5. So <0-4> becomes a link, <0-5> vanishes, and
    // <0-4294967296>, whose slot is 2^32 and fits no 32-bit number, stays as typed.
    LuaMgr::DoString("ModelManager.BagDataModel.items[0] = {[4] = {ID = 1005, Count = 1}}");
    const std::string place = "<href param=4,3,1001,5,6,0,now,0><color=#00FF00>Willow Vale(5,6)</color></href>";
    // A coordinate too large for its type leaves its tag as it was, and the scan goes on to the
    // next one. In "(ha) (1001,5,6)" the tag begins at the first parenthesis and runs to the last,
    // so what stands before the numbers is no map and the whole stays.
    const struct {
        const char* typed;
        std::string sent;
    } tags[] = {
        {"hi {smile}{frown}", "hi <image name=Emoji:smile,2.9/>{frown}"},
        {"<0-4> <0-5>|<0-4294967296>",
         "<href param=2,1005,...><color=#B57FFF>[Feather of the heron]</color></href> |<0-4294967296>"},
        {"at (1001,5,6)", "at " + place},
        {"(1001,99999999999,6)) (1001,5,6)", "(1001,99999999999,6)) " + place},
        {"(ha) (1001,5,6)", "(ha) (1001,5,6)"},
        {"<color=#FF0000>red</color>", "<color=#FF0000>red</color>"},
    };
    for (auto& [typed, sent] : tags) EXPECT_EQ(WithoutDetails(ChatData::GetSendMessage(typed)), sent);

    // The first number chooses how the rest is shown. Names written by players lose what could
    // break a label: '<' turns into '‹' and a line break into a space. An item that the tables
    // don't know is shown by its number.
    const std::pair<const char*, const char*> parameters[] = {
        {"hello, you", "hello, you"},
        {"1,7,Ann", "Ann"},
        {"1,7,<size=300>A\nB", "‹size=300>A B"},
        {"62,7,<b", "<href param=62,7,‹b><color=#00FF00>‹b</color></href>"},
        {"3,1001", "<color=#FFFFFF>Small potion</color>"},
        {"2,1001", "<href param=2,1001><color=#FFFFFF>Small potion</color></href>"},
        {"2,999999", "999999"},
        {"11,1", "Old Greymane"},
        {"17,1", "Night of lanterns"},
        {"38,1", "Little fox"},
        {"61,5", "61,5"},
        {"43,1,2", "<href param=43,1,2><color=#00FF00>(1,2)</color></href>"},
    };
    for (auto [param, shown] : parameters) EXPECT_EQ(ChatData::GetParamValue(param), shown);
    // Missing fields and words in place of numbers throw instead of giving half a text: "1,7" has
    // no name, and "4,1,x,5,6,0" has a letter for the map.
    for (const char* damaged : {"1,7", "8,wolf", "4,1,1001,5,6", "4,1,x,5,6,0"})
        EXPECT_THROW(ChatData::GetParamValue(damaged), std::invalid_argument) << damaged;
    // A placeholder in braces is replaced by what its parameter shows, so {5,b} gives b and {}
    // gives nothing. One that is never closed stays as it is.
    EXPECT_EQ(ChatData::ParseSpecialNotice("a{5,b}{}c{5,d"), "abc{5,d");
}

// The patterns themselves say which parts of a line are tags, as long as it is short.
TEST_F(ChatTest, ScannersFindTheSameTagsAsThePatternsAndTakeLinesOfAnyLength) {
    // The bag's answer is replaced by one that names bag and slot, so a tag read with wrong
    // numbers shows up in the text and no items are needed.
    LuaMgr::DoString(
        "function ModelManager.BagDataModel:GetChatDataItemInfoString(bag, pos) "
        "return '[' .. bag .. ' ' .. pos .. ']' end");
    // Builds the expected text from the pattern alone: it copies what lies between the matches and
    // gives the parser one match at a time. The parser then has no say in where a tag begins or
    // ends.
    const auto replaced = [](const std::string& line, const std::regex& tags, std::string (*parse)(std::string_view)) {
        std::string text;
        auto rest = line.begin();
        for (std::sregex_iterator tag(line.begin(), line.end(), tags), end; tag != end; ++tag) {
            text.append(rest, (*tag)[0].first).append(parse(tag->str()));
            rest = (*tag)[0].second;
        }
        return text.append(rest, line.end());
    };
    const std::regex items("<([0-9]+)-([0-9]+)>"), positions(R"(\([^]*?,([0-9]+),([0-9]+)\))");
    // Fragments of tags instead of single letters, so that random lines hold many whole, nested
    // and nearly finished tags.
    const char* pieces[] = {"(", "((", ")", ",", ",1", ",2)", "<", "<1", "-", "-2>", ">", "1", "x"};
    // The seed is fixed and the remainder is taken by hand, which gives the same lines with any
    // standard library; the results of the library's distributions may differ between them.
    std::mt19937 random(7);
    for (int i = 0; i < 1000; ++i) {
        std::string line;
        for (int k = 0; k < 14; ++k) line += pieces[random() % std::size(pieces)];
        EXPECT_EQ(ChatData::ParseItem(line), replaced(line, items, &ChatData::ParseItem)) << line;
        // Position links carry the time, and the two calls may fall into different seconds, so
        // both sides lose it before they are compared.
        EXPECT_EQ(WithoutDetails(ChatData::ParsePosition(line)),
                  WithoutDetails(replaced(line, positions, &ChatData::ParsePosition)))
            << line;
    }

    const auto start = std::chrono::steady_clock::now();
    // None of these pieces makes a complete tag when repeated, so the line must come back
    // unchanged. Looking ahead to the end from each of a million opening letters would take about
    // 5 * 10^11 steps.
    for (const char* piece : {"(", "(1,", "(1,1,1", "<1-", "{a", ",1,1)", "()"}) {
        std::string line;
        while (line.size() < 1'000'000) line += piece;
        EXPECT_EQ(ChatData::GetSendMessage(line), line);
    }
    // Once more for each letter would take hours.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(60));
}

TEST_F(ChatTest, ListsKeepTheLastHundredLinesAndTheLastTenPartners) {
    // Odd numbers go to everybody and even ones are whispers. With 101 lines for 100 places the
    // oldest, 1, drops out, and as the newest stands in front, 2 is at the back.
    for (int i = 1; i <= 101; ++i) chat.AddMessage(Line(5, i % 2 ? everybody : whisper, std::to_string(i)));
    EXPECT_EQ(chat.GetMessages(ChatChannel::CHAT_CHANNEL_ALL)->size(), 100u);
    EXPECT_EQ(chat.GetMessages(ChatChannel::CHAT_CHANNEL_ALL)->back()->mText, "2");
    // The count limits the lines looked at, not those shown: of the newest four, 101 100 99 98,
    // the two whispers are hidden and two lines remain.
    chat.SetChannelSwitch(whisper, false);
    EXPECT_EQ(Texts(chat.GetAllMessages(4)), "101;99;");

    for (int i = 1; i <= 11; ++i) chat.AddMessage(Line(i, whisper, "hi"));  // within one frame
    EXPECT_EQ(Recent(), "11 10 9 8 7 6 5 4 3 2 ");
    // The early login time sends 9 to the end once the list is sorted again, while 4 moves to the
    // front and the others keep their order.
    chat.GetRecentPrivateChat(9)->LastLoginTime = 1;
    Frame(0.5f);
    chat.TopRecentPrivateChat(4);
    EXPECT_EQ(Recent(), "4 11 10 8 7 6 5 3 2 9 ");
}

TEST_F(ChatTest, ALineIsKeptWhateverAListenerDoesWithTheNews) {
    LuaMgr::DoString(
        "Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_CC_NewPrivateMsg_Count, "
        "function() error('broken') end, false)");
    // The error of the script's listener ends up in the log and must not leave AddMessage. The
    // count has to be read before the messages, because GetPrivateMessage sets it back to 0.
    chat.AddMessage(Line(5, whisper, "hi"));
    EXPECT_TRUE(log.Has("broken"));
    EXPECT_EQ(chat.GetNewPrivateMsgCount(5), 1);
    EXPECT_EQ(Texts(chat.GetPrivateMessage(5)), "hi;");
    EXPECT_EQ(chat.GetNewPrivateMsgCount(5), 0);
}

TEST_F(ChatTest, NobodyWhoWhispersGetsWhatIsWrittenToAnother) {
    ASSERT_NE(Login("ann"), 0);
    Program::NameLayers();
    MainPanelMgr::Instance()->InitBase();
    // The line doesn't come over the link here, so the test raises the event itself, with the
    // channel as its parameter.
    auto whispers = [&](int64_t sender) {
        chat.AddMessage(Line(sender, whisper, "hi"));
        CoreEntry::gEventMgr()->TriggerEvent(GE_CHAT_MESSAGE, EventParameter::Get(whisper));
    };
    // Types and presses Send as a player would, then reads who was written to; 0 means nobody. The
    // words go between single quotes in Lua, so they mustn't contain one.
    auto whoGets = [](const char* words) -> int64_t {
        LuaMgr::DoString(engine::Format(R"(
            local input = Panel.Part(Orvex.MainPanelMgr.Instance:GetPanel('UIChat').object, 'Frame/Input')
            Panel.Part(input, 'Field'):GetComponent('InputField').text = '{0}'
            Panel.Part(input, 'Send'):GetComponent('Button').onClick:Invoke())",
                                        words));
        return ChatData::LastPrivateChatID;
    };
    for (int64_t stranger : {5, 6}) whispers(stranger);
    LuaMgr::DoString("Panel.Open('UIChat').OpenPrivate()");
    whispers(7);
    EXPECT_EQ(whoGets("to nobody yet"), 0);
    LuaMgr::DoString("Panel.Open('UIChat').Talk {id = 7, name = 'Bo', job = 1, level = 1}");
    // Twelve strangers are more than the ten recent partners that are kept, so Bo would be pushed
    // off that list. The choice must outlast this, and opening the private page again as well.
    for (int64_t stranger = 10; stranger < 22; ++stranger) whispers(stranger);
    EXPECT_EQ(whoGets("to Bo"), 7);
    LuaMgr::DoString("Panel.Open('UIChat').OpenPrivate()");
    EXPECT_EQ(whoGets("to Bo again"), 7);

    ASSERT_NE(Login("eve"), 0);
    for (int64_t stranger : {5, 6}) whispers(stranger);
    // Counts the marked rows among the two partners. GetChild counts from 0, and the result is
    // global so that the next call of DoString can read it.
    LuaMgr::DoString(R"(
        local chat = Panel.Open('UIChat')
        chat.OpenPrivate()
        marked = 0
        for i = 0, 1 do
            local row = Panel.Part(chat.partners, 'Viewport/Content').node:GetChild(i).object
            if Panel.Part(row, 'On'):GetComponent('Image').enabled then marked = marked + 1 end
        end)");
    EXPECT_EQ(LuaMgr::DoString("return marked")[0].As<int>(), 0) << "the next role has chosen nobody";
}

TEST_F(ChatTest, WhoWritesGoesOnWritingAndCanShowAllThatTheBagHolds) {
    ASSERT_NE(Login("ann"), 0);
    Program::NameLayers();
    MainPanelMgr::Instance()->InitBase();
    // Slots count from 0, so 79 is the last of 80, and the grid must show both items. Look notes
    // whether the field is selected and the choice is open, then clears the selection, so that a
    // later "writes" can come only from the press after it.
    const auto done = LuaMgr::DoString(R"(
        Orvex.BagData.Instance:GetBagInfo(0).Size = 80
        ModelManager.BagDataModel.items[0] = {[4] = {ID = 1005, Count = 1}, [79] = {ID = 1001, Count = 1}}
        Panel.Open('UIChat')
        local frame = Panel.Part(Orvex.MainPanelMgr.Instance:GetPanel('UIChat').object, 'Frame')
        local field, choice, done = Panel.Part(frame, 'Input/Field'), Panel.Part(frame, 'Choice'), ''
        local function Press(button) Panel.Part(frame, 'Input/' .. button):GetComponent('Button').onClick:Invoke() end
        local function Look()
            done = done .. (Pointers.selected == field and 'writes ' or '') .. (choice.active and 'chooses ' or '')
            Pointers.Select(nil)
        end
        Press 'Items'
        Look()
        done = done .. Panel.Part(choice, 'Grid/Viewport/Content'):GetComponent('Orvex.ReuseTable').Count .. ' '
        field:GetComponent('InputField').text = 'one'
        Press 'Send'
        Look()
        return done)");
    EXPECT_EQ(done[0].As<std::string>(), "chooses 2 writes ");
}

TEST_F(ChatTest, WhatIsSaidReachesTheOthersAndNothingStaysForTheNextRole) {
    const int64_t ann = Login("ann");
    const int64_t ben = Login("ben");
    ASSERT_TRUE(ann && ben) << log.All();
    EXPECT_TRUE(Wait([&] { return Texts(chat.GetMessages(1)).find("Welcome to Willow Vale.") != std::string::npos; }));
    chat.SendChatMessageRequest(everybody, 0, "all");
    ASSERT_TRUE(Wait([&] { return Texts(chat.GetMessages(everybody)) == "all;"; }));
    EXPECT_EQ(chat.GetMessages(everybody)->front()->mShowType, ChatMessage::Own);
    chat.SendChatMessageRequest(whisper, ann, "{smile}");
    // There is no wait here: a whisper that was sent stands in the sender's own list at once,
    // while the line to everybody above had to come back from the server.
    EXPECT_EQ(Texts(chat.GetPrivateMessage(ann)), "<image name=Emoji:smile,2.9/>;");
    EXPECT_EQ(ChatData::LastPrivateChatID, ann);
    chat.SetAutoSoundWifi(everybody, false);

    ASSERT_EQ(Login("cid") != 0, true);
    EXPECT_EQ(Texts(chat.GetMessages(everybody)), "none");
    EXPECT_EQ(ChatData::LastPrivateChatID, 0);
    EXPECT_TRUE(chat.GetAutoSoundWifi(everybody));
}

TEST_F(ChatTest, AWhisperThatWasHeardDoesntComeAgainWithTheNextLink) {
    net->AddBinder([] {
        RoleMgr::Instance().RegisterNetMsg();  // for the cookie
        NetReconnect::Current()->RegisterNetMsg();
    });
    const int64_t ann = Login("ann");  // she talks to herself
    ASSERT_TRUE(ann && Wait([] { return !RoleMgr::Instance().Cookie.empty(); }));
    RoleMgr::Instance().AccountIDBytes = {'a', 'n', 'n'};
    MapMgr::Instance().CurMapType = MapMgr::Map_Common;
    // Ann is sender and receiver, so a whisper appears twice, once when she sends it and once when
    // the server delivers it.
    auto isAllHeard = [&](const char* all) { return Wait([&] { return Texts(chat.GetPrivateMessage(ann)) == all; }); };
    chat.SendChatMessageRequest(whisper, ann, "before");
    EXPECT_TRUE(isAllHeard("before;before;"));
    // This request tells the server that the whisper was heard. It has to arrive before the link
    // is cut, or the whisper would still be waiting there.
    EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_CHAT_SET_PRIVATE_CHAT_STATE) == 1; }));

    net->disconnect();
    LuaMgr::DoString("Quests.OnLinkBack = function() isBack = true end");
    ASSERT_TRUE(Connect());
    NetReconnect::Current()->ReqReconnect();
    ASSERT_TRUE(Wait([] { return LuaMgr::DoString("return isBack == true")[0].As<bool>(); }));
    chat.SendChatMessageRequest(whisper, ann, "after");
    // Two lines for each whisper make four; a second delivery of the first would add another
    // "before;".
    EXPECT_TRUE(isAllHeard("after;after;before;before;")) << Texts(chat.GetPrivateMessage(ann));
}

TEST_F(ChatTest, NoticesAppearWhereTheirRowsSay) {
    // ShowTips keeps the text as it is and ShowNotice writes it in capitals, so one string tells
    // which of the two was called.
    LuaMgr::DoString(
        "tips = '' function Common.ShowTips(text) tips = tips .. text end Common.ShowNotice = function(text) "
        "tips = tips .. text:upper() end "
        "t_sysnotice[7] = {text = '{1} and {2}', type = 4, channel = 0} "
        "t_notice[7] = {text = '{1}', pos = '45', channel = 1, prefix = '! '} "
        "t_notice[8] = {text = '{1}', pos = '1', channel = 1, link = '[Go]', linkScript = 'A.B', linkParam = 'c'}");
    auto tips = [] { return LuaMgr::DoString("local all = tips tips = '' return all")[0].As<std::string>(); };
    MapMgr::Instance().CurMapType = MapMgr::Map_Common;
    // Parameters are separated by '#'. The third has no placeholder and is dropped, and channel 0
    // in the row keeps the text out of the chat.
    chat.ShowSystemNotice(7, "5,a#5,b#5,c");
    EXPECT_EQ(tips(), "a and b");
    EXPECT_EQ(Texts(chat.GetMessages(1)), "none");
    chat.ShowNotice(7, "1,7,Ann");
    EXPECT_EQ(tips(), "! Ann");
    EXPECT_EQ(Texts(chat.GetMessages(1)), "! Ann;");
    chat.ShowNotice(8, "5,x");
    EXPECT_EQ(tips(), "X<HREF PARAM=101,A.B,C><COLOR=#00FF00>[GO]</COLOR></HREF>");
    MapMgr::Instance().CurMapType = MapMgr::Map_Login;
    chat.ShowNotice(8, "5,x");
    EXPECT_EQ(tips(), "");
    chat.ShowNotice(99, "");
    EXPECT_TRUE(log.Has("Unknow notice id:99"));
}

TEST_F(ChatTest, LinesOfOthersCallNoScriptsAndKeepTheirLetters) {
    // Evil would add 100 and Good adds 1, so a sum of 1 means a single call of Good. It belongs to
    // "101,Good.Call,5,6", the one link whose script and parameter both match the row; the others
    // must do nothing.
    LuaMgr::DoString(
        "called = 0 Evil = {Call = function() called = called + 100 end} "
        "Good = {Call = function() called = called + 1 end} "
        "t_notice[7] = {linkScript = 'Good.Call', linkParam = '5,6'}");
    for (const char* link :
         {"101,Evil.Call,1", "101,Good.Call,7", "101,Good.Call,5,6", "101", "", "4,1,x", "2,,", "8,1"})
        LuaMgr::DoString(engine::Format("Chat.Follow('{0}')", link));
    EXPECT_EQ(LuaMgr::DoString("return called")[0].As<int>(), 1);

    // Size tags are removed, and an image's own measures give way to the size passed in. Where
    // removing the inner tag would leave a new one, as in "<si<size=1>ze=400>", the bracket
    // becomes '‹', so the result is never read as a tag.
    const std::pair<const char*, const char*> lines[] = {
        {"<size=400>A</size>", "A"},
        {"<si<size=1>ze=400>A</size>", "‹size=400>A"},
        {"<im<color=#FFFFFF></color>age name=a:b,10,,10/>", "‹im<color=#FFFFFF></color>age name=a:b,10,,10/>"},
        {"<image name=a:b,10,,10/>!", "<image name=a:b,1.5/>!"},
        {"a\\nb", "a b"},
        {"<image name=a:b>", "‹image name=a:b>"},
    };
    for (auto [sent, shown] : lines)
        EXPECT_EQ(LuaMgr::DoString(engine::Format("return Chat.Words('{0}', 1.5)", sent))[0].As<std::string>(), shown);
    EXPECT_EQ(LuaMgr::DoString("return Chat.Words('<image name=Emoji:smile/><image name=Common:scroll/>', 1, true)")[0]
                  .As<std::string>(),
              "<image name=Emoji:smile,1/>‹image name=Common:scroll/>");
}

TEST_F(ChatTest, NoLineTakesLongerThanItsLengthAllows) {
    // The slowest line is measured against one of 500 size tags, 500 * 8 = 4000 letters and so
    // about as long, which cancels out the speed of the machine. The lower bound of 0.0001 keeps a
    // coarse clock from dividing by zero.
    const auto times = LuaMgr::DoString(R"(
        -- The quickest of ten: a busy machine holds up others.
        local function Time(line)
            local least = math.huge
            for _ = 1, 10 do
                local start = os.clock()
                Chat.Words(line, 1)
                least = math.min(least, os.clock() - start)
            end
            return least
        end
        local slowest = 0
        for _, piece in ipairs {'a', 'a,', '/', ' ', '\xC3', '<', '</', '<image name=a', '<size', '<color=#'} do
            for _, start in ipairs {'', '<image name=', '<size', '<href param='} do
                slowest = math.max(slowest, Time(start .. piece:rep(4000 // #piece)))
            end
        end
        return slowest / math.max(Time(('<size=1>'):rep(500)), 0.0001))");
    EXPECT_LT(times[0].As<double>(), 40) << "times what a line of tags takes";
}
