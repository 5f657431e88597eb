#include <algorithm>
#include <ctime>
#include <map>
#include <memory>
#include <utility>

#include "client/net/records/Chat.h"
#include "demo/Features.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"

/// A mailbox with three mails for every account; two of them hold an item.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t day = 86400;  // seconds
constexpr int32_t gift = 1001;  // the item in the mails

struct Mail {
    MsgData_sMailVo head;
    std::string content;
};
using Mails = std::vector<Mail>;

template <size_t size>
void Write(std::array<uint8_t, size>& field, const std::string& text) {
    std::copy_n(text.begin(), std::min(size, text.size()), field.begin());
}

Mails NewMails() {
    Mails mails;
    for (const char* title : {"Welcome", "A gift", "News"}) {
        Mail& mail = mails.emplace_back();
        mail.head.id = static_cast<int64_t>(mails.size());
        mail.head.item = mails.size() < 3;
        mail.head.sendTime = std::time(nullptr);
        mail.head.leftTime = 30 * day;
        Write(mail.head.mailtitle, title);
        mail.content = std::string(title) + " from the other side of the bridge.";
    }
    return mails;
}

struct Post {
    std::map<std::string, Mails> boxes;  // by account

    Mails& Of(const GameLink& link) {
        auto [box, isNew] = boxes.try_emplace(link.account);
        if (isNew) box->second = NewMails();
        return box->second;
    }
    Mail* Find(const GameLink& link, int64_t id) {
        Mails& mails = Of(link);
        auto found = std::find_if(mails.begin(), mails.end(), [&](auto& mail) { return mail.head.id == id; });
        return found == mails.end() ? nullptr : &*found;
    }
};

}  // namespace

void AddMail(GameServer& server) {
    auto post = std::make_shared<Post>();
    server.On(NetMsgDef::C_GetMailList, [post](GameLink& link, const Request&) {
        MsgData_sGetMailResult reply;
        for (const Mail& mail : post->Of(link)) reply.items.push_back(mail.head);
        reply.count = static_cast<uint32_t>(reply.items.size());
        link.Send(NetMsgDef::S_GetMailResult, reply);
    });
    server.On(NetMsgDef::C_OpenMail, [post](GameLink& link, const Request& request) {
        Mail* mail = post->Find(link, Unpacked<MsgData_cOpenMail>(request).id);
        if (!mail) return;
        mail->head.read = 1;
        MsgData_sOpenMailResult reply;
        reply.id = mail->head.id;
        reply.item = mail->head.item;
        Write(reply.contnet, mail->content);
        if (mail->head.item) {
            reply.items[0].itemid = gift;
            reply.items[0].itemcount = 1;
        }
        link.Send(NetMsgDef::S_OpenMailResult, reply);
    });
    server.On(NetMsgDef::C_GetMailItem, [post](GameLink& link, const Request& request) {
        constexpr int8_t taken = 0, nothingThere = 1;
        MsgData_sGetMailItemResult reply;
        for (auto& wish : Unpacked<MsgData_cGetMailItem>(request).items) {
            Mail* mail = post->Find(link, wish.id);
            auto& answer = reply.items.emplace_back();
            answer.id = wish.id;
            answer.result = mail && std::exchange(mail->head.item, int8_t{0}) ? taken : nothingThere;
        }
        reply.count = static_cast<uint32_t>(reply.items.size());
        link.Send(NetMsgDef::S_GetMailItemResult, reply);
    });
    server.On(NetMsgDef::C_DelMail, [post](GameLink& link, const Request& request) {
        MsgData_sDelMail reply;
        for (auto& wish : Unpacked<MsgData_cDelMail>(request).items)
            if (std::erase_if(post->Of(link), [&](auto& mail) { return mail.head.id == wish.id; }))
                reply.items.emplace_back().id = wish.id;
        reply.count = static_cast<uint32_t>(reply.items.size());
        link.Send(NetMsgDef::S_DelMail, reply);
    });
}

}  // namespace demo
