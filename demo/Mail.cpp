/*
 * Gives each role a mailbox in memory and lets the client list, open, empty and delete its mails.
 * The handlers share one Post, which fills a box the first time a role's mails are needed, usually
 * at login. The flag head.item ties the steps together: it is set while a mail still holds items,
 * lets them be taken, and keeps the mail from being deleted until they are.
 */
#include <algorithm>
#include <ctime>
#include <map>
#include <memory>
#include <utility>

#include "client/net/records/Chat.h"
#include "demo/Features.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"

/// A mailbox with three mails for every role; two of them hold potions.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t day = 86400;  // seconds
constexpr int32_t smallPotion = 1001, largePotion = 1002;

// The list sends the head alone; the items follow when the mail is opened. The flag head.item must
// be 0 exactly when items is empty.
struct Mail {
    MsgData_sMailVo head;
    std::vector<MsgData_sMailItemVo> items;
};
using Mails = std::vector<Mail>;

MsgData_sMailItemVo Items(int32_t item, int64_t count) {
    MsgData_sMailItemVo items;
    items.itemid = item;
    items.itemcount = count;
    return items;
}

Mails NewMails() {
    Mails mails;
    // Their words are the client's, by these numbers of t_mail.
    auto add = [&mails](int32_t text, std::vector<MsgData_sMailItemVo> items) {
        Mail& mail = mails.emplace_back();
        // The mail is already in the list, so its size counts from 1: the first has id 1 and was
        // sent one day ago, the third has id 3 and three days.
        mail.head.id = static_cast<int64_t>(mails.size());
        mail.head.item = items.empty() ? 0 : 1;
        mail.head.sendTime = std::time(nullptr) - static_cast<int64_t>(mails.size()) * day;
        mail.head.leftTime = 30 * day;
        mail.head.mailTxtId = text;
        mail.items = std::move(items);
    };
    add(1, {Items(smallPotion, 2)});
    add(2, {Items(smallPotion, 3), Items(largePotion, 1)});
    add(3, {});
    return mails;
}

struct Post {
    std::map<int64_t, Mails> boxes;  // by role

    Mails& Of(const GameLink& link) {
        // Only a role without a box gets new mails; a box whose mails were all deleted stays
        // empty.
        auto [box, isNew] = boxes.try_emplace(link.role);
        if (isNew) box->second = NewMails();
        return box->second;
    }
    // The pointer leads into the vector, so it is good only until a mail of this box is deleted.
    Mail* Find(const GameLink& link, int64_t id) {
        Mails& mails = Of(link);
        auto found = std::find_if(mails.begin(), mails.end(), [&](auto& mail) { return mail.head.id == id; });
        return found == mails.end() ? nullptr : &*found;
    }
};

/// What finds no room stays in the mail.
bool Give(GameServer& server, GameLink& link, std::vector<MsgData_sMailItemVo>& items) {
    // Items are handed over while they are erased, each tried once. If the small potions of the
    // second mail fit but the large one doesn't, the large one stays, the result is false, and the
    // next try gives only that.
    std::erase_if(items, [&](auto& item) {
        return server.Give && server.Give(link, item.itemid, static_cast<int32_t>(item.itemcount));
    });
    return items.empty();
}

}  // namespace

void AddMail(GameServer& server) {
    auto post = std::make_shared<Post>();
    server.OnLogin([post](GameLink& link) {
        MsgData_sNotifyMail notice;
        notice.count =
            static_cast<int32_t>(std::ranges::count(post->Of(link), 0, [](auto& mail) { return mail.head.read; }));
        link.Send(NetMsgDef::S_NotifyMail, notice);
        if (notice.count == 0) return;
        MsgData_sChatSysNotice word;
        word.ID = 2;
        link.Send(NetMsgDef::S_CHAT_SYSTEM_NOTICE, word);
    });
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
        // Copies what is left, so the reply needs at least as many slots as a mail has items.
        if (mail->head.item) std::ranges::copy(mail->items, reply.items.begin());
        link.Send(NetMsgDef::S_OpenMailResult, reply);
    });
    server.On(NetMsgDef::C_GetMailItem, [post, &server](GameLink& link, const Request& request) {
        constexpr int8_t taken = 0, refused = -1;
        MsgData_sGetMailItemResult reply;
        for (auto& wish : Unpacked<MsgData_cGetMailItem>(request).items) {
            Mail* mail = post->Find(link, wish.id);
            auto& answer = reply.items.emplace_back();
            answer.id = wish.id;
            // A mail that is unknown or already emptied is refused before Give is called, so
            // naming it twice in a request gives nothing twice.
            const bool isTaken = mail && mail->head.item && Give(server, link, mail->items);
            if (isTaken) mail->head.item = 0;
            answer.result = isTaken ? taken : refused;
        }
        reply.count = static_cast<uint32_t>(reply.items.size());
        link.Send(NetMsgDef::S_GetMailItemResult, reply);
    });
    server.On(NetMsgDef::C_DelMail, [post](GameLink& link, const Request& request) {
        MsgData_sDelMail reply;
        // Mails that still hold items stay, and the reply names only those that were really
        // deleted.
        for (auto& wish : Unpacked<MsgData_cDelMail>(request).items)
            if (std::erase_if(post->Of(link), [&](auto& mail) { return mail.head.id == wish.id && !mail.head.item; }))
                reply.items.emplace_back().id = wish.id;
        reply.count = static_cast<uint32_t>(reply.items.size());
        link.Send(NetMsgDef::S_DelMail, reply);
    });
}

}  // namespace demo
