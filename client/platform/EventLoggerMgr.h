#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/core/EventMgr.h"
#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sCreateRole;
struct MsgData_sLogin;

enum DAAccountType : int {
    DA_Anonymous,
    DA_Registered,
    DA_SianWeibo,
    DA_QQ,
    DA_TencentWeibo,
    DA_ND91,
    DA_Type1,
    DA_Type2,
    DA_Type3,
    DA_Type4,
    DA_Type5,
    DA_Type6,
    DA_Type7,
    DA_Type8,
    DA_Type9,
    DA_Type10
};
enum DAGender : int { DA_UNKNOWN, DA_MALE, DA_FEMALE };
enum DATaskType : int { DA_GuideLine = 1, DA_MainLine, DA_BranchLine, DA_Daily, DA_Activity, DA_Other };

/// An analytics service: it takes what it wants.
class IEventLogger {
public:
    using Text = const std::string&;
    using Attributes = std::map<std::string, std::string>;

    virtual ~IEventLogger() = default;
    virtual void Init() {}
    virtual void CreateAccount(Text /*accountId*/, Text /*accountType*/, Text /*roleName*/) {}
    virtual void Login(Text /*accountId*/) {}
    virtual void Logout() {}
    virtual void Pay(int /*id*/, int /*money*/) {}
    virtual void Pay(double /*cash*/, int /*source*/, Text /*item*/, int /*amount*/, double /*price*/) {}
    virtual void Buy(Text /*item*/, int /*amount*/, double /*nPrice*/) {}
    virtual void Buy(Text /*item*/, int /*amount*/, Text /*shopId*/, double /*nPrice*/) {}
    virtual void Use(Text /*itemId*/, int /*itemCount*/, Text /*reason*/) {}
    virtual void Use(Text /*item*/, int /*amount*/) {}
    virtual void Bonus(Text /*item*/, int /*amount*/) {}
    virtual void Item_Get(const Attributes& /*attributes*/) {}
    virtual void SetUserLevel(int /*nLevel*/, Text /*accountId*/) {}
    virtual void Event(Text /*eventId*/, Text /*label*/) {}
    virtual void Event(Text /*eventId*/, const Attributes& /*attributes*/) {}
    virtual void Level_Begin(Text /*levelId*/) {}
    virtual void Level_Over(Text /*levelId*/) {}
};

/// Hands what the game reports to every analytics service in its list, which is empty until somebody adds one.
class EventLoggerMgr final : public engine::WorldModule {
public:
    using Text = const std::string&;

    static EventLoggerMgr& Instance() { return engine::World::Current().Module<EventLoggerMgr>(); }

    explicit EventLoggerMgr(engine::World&);
    EventLoggerMgr(const EventLoggerMgr&) = delete;

    std::vector<std::shared_ptr<IEventLogger>> loggerList;

    void Init();
    void Logout();
    void LogPaySuccess(int id, int money);
    void OnEvent(Text eventId, Text label);
    void Level_Begin(Text levelId);
    void Level_Complete(Text levelId);
    void Item_Buy(int shopID, int itemCnt, int nItemID, int price);
    /// The item's id is in the parameter's text, the count in its intParameter2.
    void Item_Get(int ge, EventParameter* parameter);
    /// Id and amount are in intParameter1 and intParameter2.
    void Item_Use(int ge, EventParameter* parameter);

    static void Describe(engine::TypeBuilder<EventLoggerMgr>& type);

private:
    template <class... P, class... A>
    void Forward(void (IEventLogger::*report)(P...), const A&... values) {
        for (auto& logger : loggerList)
            if (logger) (logger.get()->*report)(values...);
    }
    /// What scripts may report and no service is told.
    template <class... A>
    static void Ignore(A...) {}

    void OnLevel();
    void OnCreateRole(const MsgData_sCreateRole& role);
    void OnLogin(const MsgData_sLogin& login);
};

}  // namespace Orvex
