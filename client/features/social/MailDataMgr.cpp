/*
 * Keeps the role's mails in mMail, keyed by id, and answers questions about their order and state
 * from there. ResisterMsg must have run first, since the events it hears are what fill the map. A
 * list answer puts a fresh record under each listed id, an open answer adds the content, and item
 * and delete answers then change or erase records. A notice of new mail changes nothing itself but
 * asks for the list again.
 */
#include "client/features/social/MailDataMgr.h"

#include <algorithm>

#include "client/core/tools/UiUtil.h"
#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/records/Chat.h"
#include "engine/core/Describe.h"

namespace Orvex {

std::string OpenMailResult::GetContnet() const { return UiUtil::GetNetString(contnet); }

// A place counts when both its id and its number are set, so {7, 3}, {7, 0} and {0, 0} give 1.
int OpenMailResult::GetItemCount() const {
    return static_cast<int>(std::count_if(
        items.begin(), items.end(), [](const MailItemVo& item) { return item.itemid != 0 && item.itemcount != 0; }));
}

std::string MailVo::GetTitle() const { return UiUtil::GetNetString(mailtitle); }

std::string MailVo::GetSendTime() const {
    std::string time = UiUtil::GetDateTimeString(sendTime);
    std::replace(time.begin(), time.end(), '.', '-');
    return time;
}

void MailDataMgr::ResisterMsg() {
    Hear<&MailDataMgr::ReSet>(GE_CLEANUP_USER_DATA, this);
    Hear<&MailDataMgr::UpdateMailVo>(GE_GetMailResult, this);
    Hear<&MailDataMgr::OnOpenMail>(GE_OpenMailResult, this);
    Hear<&MailDataMgr::OnGetMailItem>(GE_GetMailItemResult, this);
    Hear<&MailDataMgr::OnDelMail>(GE_DelMail, this);
    Hear<&MailDataMgr::OnNotifyMail>(GE_NotifyMail, this);
}

// The result is never null, so the handlers below write to it without a check. For a known id it
// is the record in mMail itself, and changes show there; for an unknown one they go with the
// temporary record.
MailVoPtr MailDataMgr::GetMailVo(int64_t id) const {
    auto found = mMail.find(id);
    if (found != mMail.end()) return found->second;
    auto mail = std::make_shared<MailVo>();
    mail->id = id;
    return mail;
}

std::vector<int64_t> MailDataMgr::GetMail() const {
    std::vector<const MailVo*> mails;
    for (const auto& [id, mail] : mMail) mails.push_back(mail.get());
    std::sort(mails.begin(), mails.end(), [](const MailVo* a, const MailVo* b) {
        // Unread is 0, so the lower `read` goes first. Mails as (read, sendTime) of (1, 300), (0,
        // 100), (0, 200) come out as (0, 200), (0, 100), (1, 300). Equal pairs have no fixed
        // order.
        return a->read != b->read ? a->read < b->read : a->sendTime > b->sendTime;
    });
    std::vector<int64_t> ids;
    for (const MailVo* mail : mails) ids.push_back(mail->id);
    return ids;
}

bool MailDataMgr::IsCanEnclosure() const {
    return std::any_of(mMail.begin(), mMail.end(), [](const auto& mail) { return mail.second->item == itemsWait; });
}
bool MailDataMgr::IsHaveUnRead() const {
    return std::any_of(mMail.begin(), mMail.end(), [](const auto& mail) { return mail.second->read == 0; });
}

void MailDataMgr::UpdateMailVo(const MsgData_sGetMailResult& list) {
    for (const MsgData_sMailVo& listed : list.items) {
        // The old record is replaced, not changed, so whoever still holds its pointer keeps the
        // old values.
        auto mail = std::make_shared<MailVo>();
        mail->id = listed.id;
        mail->read = listed.read;
        mail->item = listed.item;
        mail->sendTime = listed.sendTime;
        mail->leftTime = listed.leftTime;
        mail->mailtitle.assign(listed.mailtitle.begin(), listed.mailtitle.end());
        mail->mailTxtId = listed.mailTxtId;
        mMail[listed.id] = std::move(mail);
    }
}

void MailDataMgr::OnOpenMail(const MsgData_sOpenMailResult& opened) {
    const MailVoPtr mail = GetMailVo(opened.id);
    // Made anew each time, so opening a mail twice doesn't double its items.
    mail->openMail = std::make_shared<OpenMailResult>();
    mail->openMail->contnet.assign(opened.contnet.begin(), opened.contnet.end());
    for (const MsgData_sMailItemVo& item : opened.items) mail->openMail->items.push_back({item.itemid, item.itemcount});
    mail->read = 1;
    mail->item = opened.item;
}

void MailDataMgr::OnGetMailItem(const MsgData_sGetMailItemResult& taken) {
    constexpr int8_t refused = -1;
    // A refusal leaves the mail as it was. Other results become its item state, and with anything
    // but 1 the mail no longer counts for IsCanEnclosure.
    for (const MsgData_sMailRespItemVo& answer : taken.items)
        if (answer.result != refused) GetMailVo(answer.id)->item = answer.result;
}

void MailDataMgr::OnDelMail(const MsgData_sDelMail& deleted) {
    for (const MsgData_sRespMailDelVo& mail : deleted.items) mMail.erase(mail.id);
}

void MailDataMgr::OnNotifyMail(const MsgData_sNotifyMail& notice) {
    // The count isn't stored; the mails themselves come with the list answer, in UpdateMailVo.
    if (notice.count > 0) NetLogicGame::Instance().SendReqGetMailList();
}

void MailItemVo::Describe(engine::TypeBuilder<MailItemVo>& type) {
    type.Property<&MailItemVo::itemid>().Property<&MailItemVo::itemcount>();
}

void OpenMailResult::Describe(engine::TypeBuilder<OpenMailResult>& type) {
    type.Property<&OpenMailResult::contnet>()
        .Property<&OpenMailResult::items>()
        .Method<&OpenMailResult::GetContnet>()
        .Method<&OpenMailResult::GetItemCount>();
}

void MailVo::Describe(engine::TypeBuilder<MailVo>& type) {
    type.Property<&MailVo::id>()
        .Property<&MailVo::read>()
        .Property<&MailVo::item>()
        .Property<&MailVo::sendTime>()
        .Property<&MailVo::leftTime>()
        .Property<&MailVo::mailtitle>()
        .Property<&MailVo::mailTxtId>()
        .Property<&MailVo::openMail>()
        .Method<&MailVo::GetTitle>()
        .Method<&MailVo::GetSendTime>();
}

void MailDataMgr::Describe(engine::TypeBuilder<MailDataMgr>& type) {
    // mMail goes by the name "Mail" here, so renaming the field leaves that name intact.
    type.Property<&MailDataMgr::Instance>()
        .Property<&MailDataMgr::mMail>("Mail")
        .Method<&MailDataMgr::GetMailVo>()
        .Method<&MailDataMgr::GetMail>()
        .Method<&MailDataMgr::MainRed>()
        .Method<&MailDataMgr::IsCanEnclosure>()
        .Method<&MailDataMgr::IsHaveUnRead>()
        .Method<&MailDataMgr::IsOneEnclosure>()
        .Method<&MailDataMgr::ReSet>();
}

}  // namespace Orvex
