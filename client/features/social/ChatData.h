#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/config/ConfigRow.h"
#include "client/core/GameEvent.h"
#include "client/features/social/ChatMessage.h"
#include "engine/core/World.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

struct MsgData_sChatSysNotice;
struct MsgData_sNotice;
struct MsgData_sPrivateChatNotice;

/// What the players and the server say to the role, whom it talks to, and how it wants to hear it.
class ChatData final : public engine::WorldModule {
public:
    using Messages = std::vector<ChatMessagePtr>;  // the newest first

    static ChatData& Instance() { return engine::World::Current().Module<ChatData>(); }

    explicit ChatData(engine::World&) {}
    ChatData(const ChatData&) = delete;

    static constexpr int MessageCacheSize = 100;   // lines in a list
    static constexpr int SpecialNoticeID = 10000;  // its parameter is the text
    /// For whom the last line was, on whichever channel: private notices stand in that talk.
    inline static engine::WorldValue<int64_t> LastPrivateChatID = 0;

    /// Once, when the scripts have started.
    void RegisterNetMsg();

    // The role's own settings, each by its number or its channel's.

    std::string GetFastTalk(int index) { return m_FastTalk.Get(index); }
    void SetFastTalk(int index, const std::string& msg) { m_FastTalk.Set(index, msg); }
    /// Whether the channel's lines are among all.
    bool GetChannelSwitch(int id) { return m_ChannelSwitch.Get(id); }
    void SetChannelSwitch(int id, bool on) { m_ChannelSwitch.Set(id, on); }
    bool GetAutoSoundWifi(int id) { return m_AutoSoundWifi.Get(id); }
    void SetAutoSoundWifi(int id, bool on) { m_AutoSoundWifi.Set(id, on); }
    bool GetAutoSound4G(int id) { return m_AutoSound4G.Get(id); }
    void SetAutoSound4G(int id, bool on) { m_AutoSound4G.Set(id, on); }

    /// Of a ChatChannel; none before its first line.
    std::optional<Messages> GetMessages(int channel) const;
    /// Of all channels that are switched on among the last `num` lines, 0 for all.
    Messages GetAllMessages(int num);
    float GetShowHeight(int channel) const;
    /// The talk with that role, which counts as read from now on; none before its first line. Tells
    /// GE_CC_NewPrivateMsg_Count each time: who hears that asks for the count alone.
    std::optional<Messages> GetPrivateMessage(int64_t id);
    int GetNewPrivateMsgCount(int64_t id) const;
    void AddNewPrivateMsgCount(int64_t id);
    void ClearNewPrivateMsgCount(int64_t id);

    std::vector<RecentPrivateChatInfoPtr> RecentPrivateChatList;  // the latest first, who is away behind them
    RecentPrivateChatInfoPtr GetRecentPrivateChat(int64_t id) const;
    /// Also for one who is there already.
    void AddRecentPrivateChat(int64_t id, int prof, const std::string& name, int level);
    void TopRecentPrivateChat(int64_t id);

    void AddMessage(const ChatMessagePtr& chat);
    void ShowSystemNotice(int id, const std::string& param);
    void ShowNotice(int id, const std::string& param);

    /// On one of the ChatChannel; `toid` is the role that a whisper is for.
    void SendChatMessageRequest(int channel, int64_t toid, const std::string& msg);
    static void SendSetPrivateChatStateRequest(int64_t id, int state);

    // Markup: ChatMarkup.cpp. A parameter is "type,field,...", its type a ChatParamType. One that lacks what its type
    // needs throws std::invalid_argument.

    /// How the parameter is shown.
    static std::string GetParamValue(const std::string& param);
    /// The text of a notice's row with its parameters, which "#" separates, and its link.
    static std::string ParseNotice(const ConfigRow& cfg, const std::string& param);
    /// Each "{parameter}" as it is shown.
    static std::string ParseSpecialNotice(std::string_view text);

    // What a player may type. A tag that means nothing stays as it is.

    /// "{smile}"
    static std::string ParseEmoji(std::string_view input);
    /// "<bag-slot>"
    static std::string ParseItem(std::string_view input);
    /// "(map,x,z)"
    static std::string ParsePosition(std::string_view input);
    /// All of them, as the line is sent.
    static std::string GetSendMessage(const std::string& input);

    static void Describe(engine::TypeBuilder<ChatData>& type);

private:
    /// A stored value for each number, read once for each role.
    template <class V>
    class RoleSettings {
    public:
        RoleSettings(const char* key, V otherwise) : m_key(key), m_otherwise(std::move(otherwise)) {}
        V Get(int id);
        void Set(int id, const V& value);
        void Forget() { m_values.clear(); }

    private:
        const char* m_key;
        V m_otherwise;
        std::map<int, V> m_values;
    };

    void OnChat(const std::shared_ptr<MsgData_sChat>& chat);
    void OnPrivateChatNotice(const MsgData_sPrivateChatNotice& notice);
    void OnSystemNotice(const MsgData_sChatSysNotice& notice);
    void OnNotice(const MsgData_sNotice& notice);
    void OnCleanup();

    void Receive(GameEvent ge, const ChatMessagePtr& chat);

    std::map<int, Messages> mChannelMessage;
    Messages mAllMessage;
    std::map<int64_t, Messages> mPrivateMessage;  // by the other role
    std::map<int64_t, int> mNewPrivateMsgCount;   // unread, likewise

    RoleSettings<std::string> m_FastTalk{"CHAT_FAST_TALK_{0}", {}};
    RoleSettings<bool> m_ChannelSwitch{"CHAT_CHANNEL_SWITCH_{0}", true};
    RoleSettings<bool> m_AutoSoundWifi{"CHAT_AUTO_SOUND_WIFI_{0}", true};
    RoleSettings<bool> m_AutoSound4G{"CHAT_AUTO_SOUND_4G_{0}", false};
};

}  // namespace Orvex
