/*
 * Turns incoming chat lines and notices into ChatMessage objects, stores them newest first by
 * channel, by private partner and all together, and then raises events for the panels. A private
 * line with content also adds to the partner's unread count and moves the partner up in the recent
 * list. Notices are looked up by id, and their config row decides where the text appears. Outgoing
 * text goes to the server, and outside cross maps a private line is stored here as well. The
 * role's settings are read through a cache, which OnCleanup drops along with the messages.
 */
#include "client/features/social/ChatData.h"

#include <algorithm>
#include <numeric>

#include "client/config/CommonDataConfig.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/PlayerUtil.h"
#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Chat.h"
#include "client/net/records/Constants.h"
#include "client/ui/panels/UITips.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/lua/Stack.h"
#include "engine/text/Format.h"
#include "engine/text/Words.h"

namespace Orvex {

namespace {

constexpr size_t recentPartners = 10;
constexpr int32_t chatIsOpen = 1;  // what the server is told of a private talk

// Puts the line in front and drops the oldest from the back once the list is over its size. One
// drop is enough, since a call adds one line.
void Keep(ChatData::Messages& messages, const ChatMessagePtr& chat) {
    messages.insert(messages.begin(), chat);
    if (messages.size() > ChatData::MessageCacheSize) messages.pop_back();
}

std::string TextOf(engine::ByteView bytes) { return std::string(engine::Trimmed(UiUtil::GetNetString(bytes))); }

}  // namespace

// The first call for an id puts the default into the cache and then replaces it with the stored
// value. Later calls answer from the cache without another read.
template <class V>
V ChatData::RoleSettings<V>::Get(int id) {
    auto [value, isNew] = m_values.try_emplace(id, m_otherwise);
    if (isNew) {
        const std::string key = engine::Format(m_key, id);
        if constexpr (std::is_same_v<V, bool>)
            value->second = PlayerUtil::GetBool(key, m_otherwise);
        else
            value->second = PlayerUtil::GetString(key, m_otherwise);
    }
    return value->second;
}

// Writes to the cache and to the store, so the next Get sees the value at once and it can be read
// again after the cache was dropped.
template <class V>
void ChatData::RoleSettings<V>::Set(int id, const V& value) {
    m_values[id] = value;
    const std::string key = engine::Format(m_key, id);
    if constexpr (std::is_same_v<V, bool>)
        PlayerUtil::SetBool(key, value);
    else
        PlayerUtil::SetString(key, value);
}

// The template's members are defined in this source file, so other files can link only against the
// types instantiated here. A further type needs a line of its own.
template class ChatData::RoleSettings<bool>;
template class ChatData::RoleSettings<std::string>;

void ChatData::RegisterNetMsg() {
    Hear<&ChatData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    Hear<&ChatData::OnChat>(NetMsgDef::S_CHAT_MESSAGE, this);
    Hear<&ChatData::OnPrivateChatNotice>(NetMsgDef::S_CHAT_PRIVATE_MESSAGE, this);
    Hear<&ChatData::OnSystemNotice>(NetMsgDef::S_CHAT_SYSTEM_NOTICE, this);
    Hear<&ChatData::OnNotice>(NetMsgDef::S_NOTICE, this);
}

// None means that the channel has had no line yet, while the list of all is returned even when
// empty. The vector is a copy, but the messages in it are shared.
std::optional<ChatData::Messages> ChatData::GetMessages(int channel) const {
    if (channel == ChatChannel::CHAT_CHANNEL_ALL) return mAllMessage;
    auto found = mChannelMessage.find(channel);
    return found == mChannelMessage.end() ? std::nullopt : std::optional(found->second);
}

ChatData::Messages ChatData::GetAllMessages(int num) {
    Messages messages = mAllMessage;
    // Cuts first and filters after, so fewer than `num` can come back: if 3 of the newest 10 are
    // in channels switched off, 7 remain. With 0 or less nothing is cut.
    if (num > 0 && messages.size() > static_cast<size_t>(num)) messages.resize(static_cast<size_t>(num));
    std::erase_if(messages, [this](const ChatMessagePtr& chat) { return !GetChannelSwitch(chat->mChannel); });
    return messages;
}

float ChatData::GetShowHeight(int channel) const {
    const Messages messages = GetMessages(channel).value_or(Messages());
    return std::accumulate(messages.begin(), messages.end(), 0.0f,
                           [](float height, const ChatMessagePtr& chat) { return height + chat->mShowHeight; });
}

// Fetching the lines counts as reading them: the unread count goes to 0 and its event is raised
// before the search, even for a partner without lines.
std::optional<ChatData::Messages> ChatData::GetPrivateMessage(int64_t id) {
    ClearNewPrivateMsgCount(id);
    auto found = mPrivateMessage.find(id);
    return found == mPrivateMessage.end() ? std::nullopt : std::optional(found->second);
}

int ChatData::GetNewPrivateMsgCount(int64_t id) const {
    auto found = mNewPrivateMsgCount.find(id);
    return found == mNewPrivateMsgCount.end() ? 0 : found->second;
}
void ChatData::AddNewPrivateMsgCount(int64_t id) {
    ++mNewPrivateMsgCount[id];
    RaiseGuarded(GE_CC_NewPrivateMsg_Count);
}
void ChatData::ClearNewPrivateMsgCount(int64_t id) {
    mNewPrivateMsgCount[id] = 0;
    RaiseGuarded(GE_CC_NewPrivateMsg_Count);
}

RecentPrivateChatInfoPtr ChatData::GetRecentPrivateChat(int64_t id) const {
    auto found = std::ranges::find(RecentPrivateChatList, id, &RecentPrivateChatInfo::RoleID);
    return found == RecentPrivateChatList.end() ? nullptr : *found;
}

// A known partner keeps the entry and its `Prof`, while name and level are refreshed. No guild is
// passed in, so the old one is cleared.
void ChatData::AddRecentPrivateChat(int64_t id, int prof, const std::string& name, int level) {
    RecentPrivateChatInfoPtr partner = GetRecentPrivateChat(id);
    const bool isNew = !partner;
    if (isNew) {
        partner = RecentPrivateChatList.emplace_back(std::make_shared<RecentPrivateChatInfo>());
        partner->RoleID = id;
        partner->Prof = prof;
    }
    partner->Name = name;
    partner->GuildName.clear();
    partner->Level = level;
    TopRecentPrivateChat(id);
    // Cut only after the sorting, so that an eleventh partner pushes out the one who is last in
    // order, not simply the one added last.
    if (RecentPrivateChatList.size() > recentPartners) RecentPrivateChatList.resize(recentPartners);
    // Raised once the list has its final order and length, and not for a partner who was already
    // in it.
    if (isNew) RaiseGuarded(GE_CHAT_ADD_RECENT);
}

void ChatData::TopRecentPrivateChat(int64_t id) {
    auto& partners = RecentPrivateChatList;
    auto found = std::ranges::find(partners, id, &RecentPrivateChatInfo::RoleID);
    if (found == partners.end()) return;
    (*found)->AddTime = static_cast<float>(engine::RealNow());
    std::rotate(partners.begin(), found, found + 1);  // in front of others of the same frame
    // Partners whose `LastLoginTime` is 0 come first, then the latest `AddTime`. A partner who is
    // away thus moves up only among the others who are away. The sort has to be stable: with equal
    // times it keeps the one just rotated to the front ahead.
    std::ranges::stable_sort(partners, [](const auto& a, const auto& b) {
        const bool isAway = a->LastLoginTime != 0, isOtherAway = b->LastLoginTime != 0;
        return isAway != isOtherAway ? isOtherAway : a->AddTime > b->AddTime;
    });
}

void ChatData::AddMessage(const ChatMessagePtr& chat) {
    // Thrown before anything is stored, so a missing message leaves all lists as they were.
    if (!chat) throw engine::lua::BadValue("a message is missing");
    const MsgData_sChat* content = chat->mContent.get();
    // A whisper is not filed under its channel but under a partner. One with content belongs to
    // its sender; a notice has no sender, so it goes to the partner in LastPrivateChatID. A
    // whisper that is neither ends up only in the list of all.
    if (chat->mChannel != ChatChannel::CHAT_CHANNEL_WHISPER) {
        Keep(mChannelMessage[chat->mChannel], chat);
    } else if (content || chat->mShowType == ChatMessage::Notice) {
        const int64_t partner = content ? chat->mSenderID : int64_t{LastPrivateChatID};
        // The list has to exist before the count's event goes out: a listener that asks for a new
        // partner's lines then gets an empty list instead of none.
        mPrivateMessage.try_emplace(partner);
        AddNewPrivateMsgCount(partner);
        // A notice carries no icon, name or level of a partner, so it leaves the recent list
        // alone.
        if (content) AddRecentPrivateChat(partner, content->SenderIcon, chat->mSenderName, content->SenderLevel);
        Keep(mPrivateMessage[partner], chat);
    }
    Keep(mAllMessage, chat);
}

// Stores before it raises, so a listener that reads the lists finds the new line there. The event
// carries the channel as its number and the message as its object.
void ChatData::Receive(GameEvent ge, const ChatMessagePtr& chat) {
    AddMessage(chat);
    EventParameterPtr parameter = EventParameter::Get(int32_t{chat->mChannel});
    parameter->objParameter = chat;
    RaiseGuarded(ge, parameter);
}

void ChatData::OnChat(const std::shared_ptr<MsgData_sChat>& chat) {
    Receive(GE_CHAT_MESSAGE, std::make_shared<ChatMessage>(chat));
}

void ChatData::OnPrivateChatNotice(const MsgData_sPrivateChatNotice& notice) {
    // The server is told that the talk is open before the panels hear of the sender.
    SendSetPrivateChatStateRequest(notice.SenderID, chatIsOpen);
    Raise(GE_CHAT_PRIVATE_MESSAGE, EventParameter::Get(notice.SenderID));
}

void ChatData::OnSystemNotice(const MsgData_sChatSysNotice& notice) {
    ShowSystemNotice(notice.ID, TextOf(notice.Param));
}

void ChatData::ShowSystemNotice(int id, const std::string& param) {
    const ConfigRow row = ConfigDataMgr::Instance().Common().GetSystemNoticeConfig(id);
    if (!row) return LogMgr::LogWarning("Unknow system notice id:{0}", id);
    constexpr int tip = 4;
    const std::string text = ParseNotice(row, param);
    // The tip and the chat line are decided apart. Type 4 with channel 0 gives a tip alone, type 4
    // with channel 3 gives both, and another type with channel 0 shows nothing.
    if (row.Get<int>("type") == tip) UITips::ShowTips(text);
    if (const int channel = row.Get<int>("channel"))
        Receive(GE_CHAT_SYSTEM_NOTICE, std::make_shared<ChatMessage>(ChatMessage::Notice, channel, text));
}

void ChatData::OnNotice(const MsgData_sNotice& notice) { ShowNotice(notice.ID, TextOf(notice.Param)); }

void ChatData::ShowNotice(int id, const std::string& param) {
    const ConfigRow row = ConfigDataMgr::Instance().Common().GetNoticeConfig(id);
    if (!row) return LogMgr::LogWarning("Unknow notice id:{0}", id);
    const std::string text = id == SpecialNoticeID ? ParseSpecialNotice(param) : ParseNotice(row, param);
    const auto places = row.Get<std::string>("pos");
    // Each character of `pos` is a place of its own, and one match is enough: "12" asks for 1 or
    // 2, not for twelve. A `pos` of "25" therefore shows the notice and the tip but adds no chat
    // line.
    auto isFor = [&](const char* any) { return places.find_first_of(any) != std::string::npos; };

    const MapMgr::MapType map = MapMgr::Instance().CurMapType;
    // Login and role selection hold back this kind of display alone; the chat line and the tip
    // below still come through.
    if (isFor("12") && map != MapMgr::Map_Login && map != MapMgr::Map_SelectRole) UITips::ShowNotice(text);
    if (isFor("4"))
        Receive(GE_NOTICE, std::make_shared<ChatMessage>(ChatMessage::Notice, row.Get<int>("channel"), text));
    if (isFor("5")) UITips::ShowTips(text);
}

void ChatData::SendChatMessageRequest(int channel, int64_t toid, const std::string& msg) {
    const std::string text = GetSendMessage(msg);
    // Fills the fields that both request types share. The size is taken from the same converted
    // text as the bytes, so the two always match.
    auto send = [&](auto request) {
        request.Channel = channel;
        request.TextSize = static_cast<uint32_t>(text.size());
        request.Text.assign(text.begin(), text.end());
        Send(request);
    };
    // The cross request is sent without `toid`. Returning here also means that LastPrivateChatID
    // stays and no copy of a private line is kept.
    if (MapMgr::Instance().GetCrossFlag() != 0) return send(MsgData_cCrossChat());

    MsgData_cChat request;
    request.ToID = toid;
    send(request);
    // AddMessage files private notices without content under this partner.
    LastPrivateChatID = toid;
    if (channel != ChatChannel::CHAT_CHANNEL_WHISPER) return;

    // The server sends a private line to the other alone.
    auto own = std::make_shared<MsgData_sChat>();
    BaseAttr& role = PlayerData::Instance().Attr();
    own->SenderID = PlayerData::Instance().RoleID;
    NetLogicGame::str2Bytes(role.mName, own->SenderName);
    own->SenderLevel = static_cast<int32_t>(role.Level());
    own->Channel = channel;
    own->TextSize = static_cast<uint32_t>(text.size());
    own->Text.assign(text.begin(), text.end());
    // Goes past AddMessage on purpose: that would file the line under the role's own id, as its
    // sender, and count it as unread. Here it lands with the partner, whose list is created if
    // this is the first line.
    Keep(mPrivateMessage[toid], std::make_shared<ChatMessage>(own));
}

void ChatData::SendSetPrivateChatStateRequest(int64_t id, int state) {
    Send<MsgData_cSetPrivateChatState>("", id, state);
}

void ChatData::OnCleanup() {
    mChannelMessage.clear();
    mAllMessage.clear();
    mPrivateMessage.clear();
    mNewPrivateMsgCount.clear();
    RecentPrivateChatList.clear();
    // Without this, a private notice for the next role would be filed under the last partner of
    // this one.
    LastPrivateChatID = 0;
    // The settings are cached by id, so the next role would otherwise be answered with this one's
    // values.
    m_FastTalk.Forget();
    m_ChannelSwitch.Forget();
    m_AutoSoundWifi.Forget();
    m_AutoSound4G.Forget();
}

void ChatData::Describe(engine::TypeBuilder<ChatData>& type) {
    type.Property<&ChatData::LastPrivateChatID>()
        .Property<&ChatData::MessageCacheSize>()
        .Property<&ChatData::SpecialNoticeID>()
        .Method<&ChatData::GetFastTalk>()
        .Method<&ChatData::SetFastTalk>()
        .Method<&ChatData::GetChannelSwitch>()
        .Method<&ChatData::SetChannelSwitch>()
        .Method<&ChatData::GetAutoSoundWifi>()
        .Method<&ChatData::SetAutoSoundWifi>()
        .Method<&ChatData::GetAutoSound4G>()
        .Method<&ChatData::SetAutoSound4G>()
        .Method<&ChatData::GetMessages>()
        .Method<&ChatData::GetAllMessages>()
        .Method<&ChatData::GetShowHeight>()
        .Method<&ChatData::GetPrivateMessage>()
        .Method<&ChatData::GetNewPrivateMsgCount>()
        .Method<&ChatData::AddNewPrivateMsgCount>()
        .Method<&ChatData::ClearNewPrivateMsgCount>()
        .Property<&ChatData::RecentPrivateChatList>()
        .Method<&ChatData::GetRecentPrivateChat>()
        .Method<&ChatData::AddRecentPrivateChat>()
        .Method<&ChatData::TopRecentPrivateChat>()
        .Method<&ChatData::AddMessage>()
        .Method<&ChatData::ShowSystemNotice>()
        .Method<&ChatData::ShowNotice>()
        .Method<&ChatData::SendChatMessageRequest>()
        .Method<&ChatData::SendSetPrivateChatStateRequest>()
        .Method<&ChatData::GetParamValue>()
        .Method<&ChatData::ParseNotice>()
        .Method<&ChatData::ParseSpecialNotice>()
        .Method<&ChatData::ParseEmoji>()
        .Method<&ChatData::ParseItem>()
        .Method<&ChatData::ParsePosition>()
        .Method<&ChatData::GetSendMessage>();
}

}  // namespace Orvex
