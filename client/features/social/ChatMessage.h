#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

struct MsgData_sChat;

/// One line of the chat. Panels keep it, and write into it how high they show it.
class ChatMessage {
public:
    enum ShowType : int { Notice = 1, Other = 2, Own = 3 };

    explicit ChatMessage(std::shared_ptr<MsgData_sChat> content);
    ChatMessage(int showType, int channel, std::string text);

    const std::shared_ptr<MsgData_sChat> mContent;  // none for notices
    float mShowHeight = 0;
    const int mShowType;
    const int64_t mSenderID = 0;
    const int64_t mToID = 0;  // of a notice on the private channel: in whose talk it stands
    const std::string mSenderName;
    const std::string mText;
    int CfgId = 0;
    const int mChannel;

    int SenderVIP() const;

    static void Describe(engine::TypeBuilder<ChatMessage>& type);
};
using ChatMessagePtr = std::shared_ptr<ChatMessage>;

/// Somebody with whom the role has talked in private.
class RecentPrivateChatInfo {
public:
    int64_t RoleID = 0;
    int Prof = 0;
    std::string Name, GuildName;
    float AddTime = 0;  // of the last word, in seconds since the start of the program
    int Level = 0;
    int64_t LastLoginTime = 0;  // 0 while online

    static void Describe(engine::TypeBuilder<RecentPrivateChatInfo>& type);
};
using RecentPrivateChatInfoPtr = std::shared_ptr<RecentPrivateChatInfo>;

}  // namespace Orvex
