#include "client/features/social/ChatData.h"

#include "client/net/game/Request.h"
#include "client/net/records/Chat.h"
#include "engine/core/Describe.h"

namespace Orvex {

void ChatData::SendChatMessageRequest(int32_t channel, int64_t toid, const std::string& msg) {
    MsgData_cChat request;
    request.Channel = channel;
    request.ToID = toid;
    request.TextSize = static_cast<uint32_t>(msg.size());
    request.Text.assign(msg.begin(), msg.end());
    Send(request);
}

void ChatData::Describe(engine::TypeBuilder<ChatData>& type) { type.Method<&ChatData::SendChatMessageRequest>(); }

}  // namespace Orvex
