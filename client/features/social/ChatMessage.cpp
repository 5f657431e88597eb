/*
 * Builds chat lines either from a record of the server or from a bare text such as a notice, and
 * lists the members of lines and recent talks for the engine's type description. What a line says
 * and whose it is are settled at construction; only the shown height and CfgId can change later.
 */
#include "client/features/social/ChatMessage.h"

#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/features/social/ChatData.h"
#include "client/net/records/Chat.h"
#include "client/net/records/Constants.h"
#include "engine/core/Describe.h"

namespace Orvex {

// The content must not be null. The other members read mContent, not the moved-from argument, so
// mContent has to stay declared before them in the class.
ChatMessage::ChatMessage(std::shared_ptr<MsgData_sChat> content)
    : mContent(std::move(content)),
      mShowType(mContent->SenderID == PlayerData::Instance().RoleID ? Own : Other),
      mSenderID(mContent->SenderID),
      mSenderName(UiUtil::GetNetString(mContent->SenderName)),
      mText(UiUtil::GetNetString(mContent->Text)),
      mChannel(mContent->Channel) {}

// A whisper line copies the id of the current talk, so it stays in that talk when
// LastPrivateChatID changes later. Other channels get 0.
ChatMessage::ChatMessage(int showType, int channel, std::string text)
    : mShowType(showType),
      mToID(channel == ChatChannel::CHAT_CHANNEL_WHISPER ? int64_t{ChatData::LastPrivateChatID} : 0),
      mText(std::move(text)),
      mChannel(channel) {}

// Lines built from a bare text have no content and count as VIP 0.
int ChatMessage::SenderVIP() const { return mContent ? mContent->SenderVIP : 0; }

void ChatMessage::Describe(engine::TypeBuilder<ChatMessage>& type) {
    type.Property<&ChatMessage::mContent>("Content")
        .Property<&ChatMessage::mShowHeight>("ShowHeight")
        .Property<&ChatMessage::mShowType>("ShowType")
        .Property<&ChatMessage::mSenderID>("SenderID")
        .Property<&ChatMessage::mToID>("ToID")
        .Property<&ChatMessage::mSenderName>("SenderName")
        .Property<&ChatMessage::mText>("Text")
        .Property<&ChatMessage::CfgId>()
        .Property<&ChatMessage::mChannel>("Channel")
        .Property<&ChatMessage::SenderVIP>();
}

void RecentPrivateChatInfo::Describe(engine::TypeBuilder<RecentPrivateChatInfo>& type) {
    type.Property<&RecentPrivateChatInfo::RoleID>()
        .Property<&RecentPrivateChatInfo::Prof>()
        .Property<&RecentPrivateChatInfo::Name>()
        .Property<&RecentPrivateChatInfo::GuildName>()
        .Property<&RecentPrivateChatInfo::AddTime>()
        .Property<&RecentPrivateChatInfo::Level>()
        .Property<&RecentPrivateChatInfo::LastLoginTime>();
}

}  // namespace Orvex
