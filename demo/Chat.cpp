/*
 * Passes chat lines to the links that may hear them and keeps whispers until the listener's client
 * has confirmed them. Say builds a line and sends it; a whisper is also noted in m_said, or put
 * into m_waiting when no link took it. On a return, TellWaiting moves the unconfirmed lines to the
 * waiting ones and announces them by sender. The client's answer reaches Open, which sends what
 * waits or drops one line as heard.
 */
#include <algorithm>
#include <ctime>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "client/net/records/Chat.h"
#include "client/net/records/Constants.h"
#include "demo/Features.h"
#include "demo/GameMaps.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"

/// Carries what the players say. Private lines wait for who isn't there, and come again after a lost link.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t welcome = 1, arrival = 2;  // notices

class Chat {
public:
    Chat(GameServer& server, Director direct) : m_server(server), m_direct(std::move(direct)) {}

    void Greet(GameLink& link) {
        Send<MsgData_sChatSysNotice>(link, NetMsgDef::S_CHAT_SYSTEM_NOTICE, welcome, "");
        const MsgData_sLoginRole* role = m_server.FindRole(link.role);
        if (!role) return;
        // For role 42 with the name Ann this is `1,42,Ann`. The name ends at its first zero.
        const std::string who =
            "1," + std::to_string(role->ID) + "," + std::string(role->Name.begin(), std::ranges::find(role->Name, 0));
        // A link with role 0 has nobody logged in and is skipped, as is the newcomer's own.
        m_server.ForEachLink([&](GameLink& other) {
            if (other.role && &other != &link) Send<MsgData_sNotice>(other, NetMsgDef::S_NOTICE, arrival, who);
        });
    }
    void TellWaiting(GameLink& link) {
        // exchange empties m_said for the role while its lines move over, so none is kept twice.
        // They join behind those of the same sender that wait already.
        for (MsgData_sChat& line : std::exchange(m_said[link.role], {}))
            m_waiting[link.role][line.SenderID].push_back(std::move(line));
        // front() needs a line in each list. That holds because lists are created by a push_back
        // and Open takes them out whole.
        for (auto& [sender, lines] : m_waiting[link.role]) Announce(link, lines.front(), lines.size());
    }

    void Say(GameLink& link, const MsgData_cChat& said) {
        constexpr int32_t whisper = ChatChannel::CHAT_CHANNEL_WHISPER;
        // A whisper to 0 has no role as its listener: the text goes to m_direct, and no chat line
        // is made of it.
        if (said.Channel == whisper && said.ToID == 0) return m_direct(link, {said.Text.begin(), said.Text.end()});
        const MsgData_sLoginRole* role = m_server.FindRole(link.role);
        if (!role) return;
        MsgData_sChat line;
        // Who speaks is taken from the server's role, so the request can't choose another name or
        // level.
        line.SenderID = role->ID;
        line.SenderName = role->Name;
        line.SenderLevel = role->Level;
        line.SenderIcon = static_cast<int8_t>(role->Job);
        line.SenderTime = std::time(nullptr);
        line.Channel = said.Channel;
        line.SendtoID = said.ToID;
        line.TextSize = said.TextSize;
        line.Text = said.Text;

        bool isHeard = false;
        m_server.ForEachLink([&](GameLink& listener) {
            if (!IsFor(listener, link, said)) return;
            isHeard = true;
            if (said.Channel == whisper) return Whisper(listener, line);
            listener.Send(NetMsgDef::S_CHAT_MESSAGE, line);
        });
        // A whisper waits only if no link took it, the listener's role exists and it may hear the
        // speaker. Otherwise it is dropped.
        if (said.Channel == whisper && !isHeard && m_server.FindRole(said.ToID) && Hears(said.ToID, role->ID, whisper))
            m_waiting[said.ToID][role->ID].push_back(std::move(line));
    }

    /// The client's answer to each announcement: it wants the lines that wait, or has heard the one before.
    void Open(GameLink& link, const MsgData_cSetPrivateChatState& talk) {
        // extract removes the sender's whole list, so the next answer finds none and confirms
        // instead. Whisper notes each line in m_said, where it stays until its own confirmation.
        if (auto lines = m_waiting[link.role].extract(talk.RoleID)) {
            for (const MsgData_sChat& line : lines.mapped()) Whisper(link, line);
            return;
        }
        std::vector<MsgData_sChat>& said = m_said[link.role];
        auto heard = std::ranges::find(said, talk.RoleID, &MsgData_sChat::SenderID);
        // One answer clears one line, the oldest from that sender.
        if (heard != said.end()) said.erase(heard);
    }

private:
    void Whisper(GameLink& link, const MsgData_sChat& line) {
        link.Send(NetMsgDef::S_CHAT_MESSAGE, line);
        m_said[link.role].push_back(line);
        // 0, because the line itself has just been sent; TellWaiting passes the number that still
        // wait.
        Announce(link, line, 0);
    }
    static void Announce(GameLink& link, const MsgData_sChat& line, size_t waiting) {
        MsgData_sPrivateChatNotice notice;
        notice.SenderID = line.SenderID;
        notice.SenderName = line.SenderName;
        notice.SenderLevel = line.SenderLevel;
        notice.SenderIcon = line.SenderIcon;
        notice.Num = static_cast<int32_t>(waiting);
        link.Send(NetMsgDef::S_CHAT_PRIVATE_MESSAGE, notice);
    }
    template <class Notice>
    static void Send(GameLink& link, int16_t message, int32_t id, const std::string& parameter) {
        Notice notice;
        notice.ID = id;
        notice.ParamSize = static_cast<uint32_t>(parameter.size());
        notice.Param.assign(parameter.begin(), parameter.end());
        link.Send(message, notice);
    }

    bool Hears(int64_t listener, int64_t speaker, int32_t channel) const {
        if (listener == speaker) return true;
        // Without this hook nothing here knows who shares a team or guild, so such lines reach
        // only the speaker.
        if (m_server.Hears) return m_server.Hears(listener, speaker, channel);
        return channel != ChatChannel::CHAT_CHANNEL_TEAM && channel != ChatChannel::CHAT_CHANNEL_GUILD;
    }
    bool IsFor(const GameLink& listener, const GameLink& speaker, const MsgData_cChat& said) const {
        if (listener.role == 0) return false;
        if (said.Channel == ChatChannel::CHAT_CHANNEL_WHISPER && listener.role != said.ToID) return false;
        if (said.Channel == ChatChannel::CHAT_CHANNEL_SCENE && !IsSamePlace(listener.view, speaker.view)) return false;
        return Hears(listener.role, speaker.role, said.Channel);
    }

    GameServer& m_server;
    const Director m_direct;
    std::map<int64_t, std::map<int64_t, std::vector<MsgData_sChat>>> m_waiting;  // by listener and speaker
    std::map<int64_t, std::vector<MsgData_sChat>> m_said;  // whispers that the listener may not have heard
};

}  // namespace

void AddChat(GameServer& server, Director direct) {
    // The handlers share the Chat, which lives as long as one of them is kept. It holds a
    // reference to the server, which has to be there whenever a handler runs.
    auto chat = std::make_shared<Chat>(server, std::move(direct));
    server.OnLogin([chat](GameLink& link) { chat->Greet(link); });
    server.OnReturn([chat](GameLink& link) { chat->TellWaiting(link); });
    server.On(NetMsgDef::C_CHAT_SEND_MESSAGE,
              [chat](GameLink& link, const Request& r) { chat->Say(link, Unpacked<MsgData_cChat>(r)); });
    server.On(NetMsgDef::C_CHAT_SET_PRIVATE_CHAT_STATE, [chat](GameLink& link, const Request& r) {
        chat->Open(link, Unpacked<MsgData_cSetPrivateChatState>(r));
    });
}

}  // namespace demo
