#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sDelMail;
struct MsgData_sGetMailItemResult;
struct MsgData_sGetMailResult;
struct MsgData_sNotifyMail;
struct MsgData_sOpenMailResult;

class MailItemVo {
public:
    int32_t itemid = 0;
    int64_t itemcount = 0;

    static void Describe(engine::TypeBuilder<MailItemVo>& type);
};

/// What an opened mail holds.
class OpenMailResult {
public:
    std::vector<uint8_t> contnet;   // as it came
    std::vector<MailItemVo> items;  // 8 places, some of them without an item

    std::string GetContnet() const;
    int GetItemCount() const;

    static void Describe(engine::TypeBuilder<OpenMailResult>& type);
};

class MailVo {
public:
    int64_t id = 0;
    int8_t read = 0;
    int8_t item = 0;       // 1: items wait to be taken
    int64_t sendTime = 0;  // Unix seconds
    int64_t leftTime = 0;
    std::vector<uint8_t> mailtitle;  // as it came
    int32_t mailTxtId = 0;
    std::shared_ptr<OpenMailResult> openMail;  // none until it is opened, and again after each new list

    std::string GetTitle() const;
    /// "2026-01-31 09:05:00" in the device's time.
    std::string GetSendTime() const;

    static void Describe(engine::TypeBuilder<MailVo>& type);
};
using MailVoPtr = std::shared_ptr<MailVo>;

/// The role's mailbox. NetLogicGame has the requests.
class MailDataMgr final : public engine::WorldModule {
public:
    static MailDataMgr& Instance() { return engine::World::Current().Module<MailDataMgr>(); }

    explicit MailDataMgr(engine::World&) {}
    MailDataMgr(const MailDataMgr&) = delete;

    /// Once, when the scripts have started.
    void ResisterMsg();

    /// A new one for an unknown id, which isn't kept.
    MailVoPtr GetMailVo(int64_t id) const;
    /// The unread first, then the newest.
    std::vector<int64_t> GetMail() const;
    bool MainRed() const { return IsCanEnclosure(); }
    /// Whether items wait in any mail.
    bool IsCanEnclosure() const;
    bool IsHaveUnRead() const;
    bool IsOneEnclosure(int64_t id) const { return GetMailVo(id)->item == itemsWait; }
    void ReSet() { mMail.clear(); }

    /// Takes the listed mails over; others stay.
    void UpdateMailVo(const MsgData_sGetMailResult& list);

    std::map<int64_t, MailVoPtr> mMail;

    static void Describe(engine::TypeBuilder<MailDataMgr>& type);

private:
    static constexpr int8_t itemsWait = 1;

    void OnOpenMail(const MsgData_sOpenMailResult& opened);
    void OnGetMailItem(const MsgData_sGetMailItemResult& taken);
    void OnDelMail(const MsgData_sDelMail& deleted);
    void OnNotifyMail(const MsgData_sNotifyMail& notice);
};

}  // namespace Orvex
