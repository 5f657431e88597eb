/*
 * Turns what happens in the game into calls on the analytics services in loggerList. Reports come
 * in two ways: scripts and game code call the public methods, and the constructor subscribes to
 * the events for level, new role and login. Both end in Forward, which calls the services in list
 * order and at once, passing over null entries. An exception from one service therefore keeps the
 * later ones from hearing of the report.
 */
#include "client/platform/EventLoggerMgr.h"

#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/net/game/Hear.h"
#include "client/net/records/Login.h"
#include "engine/core/Describe.h"

namespace Orvex {

using std::string, std::to_string;

// The handlers take different arguments: OnLevel gets none and reads the player's data itself, the
// other two get the server's message.
EventLoggerMgr::EventLoggerMgr(engine::World&) {
    Hear<&EventLoggerMgr::OnLevel>(GE_PLAYER_LV, this);
    Hear<&EventLoggerMgr::OnCreateRole>(GE_SC_CREATE_ROLE, this);
    Hear<&EventLoggerMgr::OnLogin>(GE_LOGIN_MSG, this);
}

void EventLoggerMgr::Init() { Forward(&IEventLogger::Init); }
void EventLoggerMgr::Logout() { Forward(&IEventLogger::Logout); }
// Pay has two overloads; the types given to Forward pick the one with two ints. Buy, Use and Event
// are chosen in the same way.
void EventLoggerMgr::LogPaySuccess(int id, int money) { Forward<int, int>(&IEventLogger::Pay, id, money); }
void EventLoggerMgr::OnEvent(Text eventId, Text label) { Forward<Text, Text>(&IEventLogger::Event, eventId, label); }
void EventLoggerMgr::Level_Begin(Text levelId) { Forward(&IEventLogger::Level_Begin, levelId); }
void EventLoggerMgr::Level_Complete(Text levelId) { Forward(&IEventLogger::Level_Over, levelId); }

// Each service gets both forms of Buy, with the shop and without it, so one that overrides both
// hears of a purchase twice. The price turns from int into double on the way.
void EventLoggerMgr::Item_Buy(int shopID, int itemCnt, int nItemID, int price) {
    const string item = to_string(nItemID);
    Forward<Text, int, Text, double>(&IEventLogger::Buy, item, itemCnt, to_string(shopID), price);
    Forward<Text, int, double>(&IEventLogger::Buy, item, itemCnt, price);
}

// A count below 1 isn't reported. The rest goes out twice, as Bonus and as a map, where 3 of item
// "12" become itemId "12" and count "3".
void EventLoggerMgr::Item_Get(int, EventParameter* parameter) {
    if (!parameter || parameter->intParameter2 < 1) return;
    const string& item = parameter->stringParameter;
    const int count = parameter->intParameter2;
    Forward(&IEventLogger::Bonus, item, count);
    Forward(&IEventLogger::Item_Get, IEventLogger::Attributes{{"itemId", item}, {"count", to_string(count)}});
}

// The id comes as a number here, not as text, and the amount is passed on unchecked. Both forms of
// Use are called, the second with the fixed reason ItemUse.
void EventLoggerMgr::Item_Use(int, EventParameter* parameter) {
    if (!parameter) return;
    const string item = to_string(parameter->intParameter1);
    Forward<Text, int>(&IEventLogger::Use, item, parameter->intParameter2);
    Forward<Text, int, Text>(&IEventLogger::Use, item, parameter->intParameter2, string("ItemUse"));
}

// The server's id goes where IEventLogger names an account id, so a service must not take it for
// the player's.
void EventLoggerMgr::OnLevel() {
    Forward(&IEventLogger::SetUserLevel, PlayerData::Instance().Attr().Level(),
            to_string(RoleData::Instance().serverID));
}

// Only a Result of 0 is reported. The role's ID serves as the account and its Job as the account
// type.
void EventLoggerMgr::OnCreateRole(const MsgData_sCreateRole& role) {
    if (role.Result == 0)
        Forward(&IEventLogger::CreateAccount, to_string(role.ID), to_string(role.Job), UiUtil::GetNetString(role.Name));
}

// Both 0 and -1 are reported as a login; other codes are dropped without notice.
void EventLoggerMgr::OnLogin(const MsgData_sLogin& login) {
    if (login.ResultCode == 0 || login.ResultCode == -1)
        Forward(&IEventLogger::Login, UiUtil::GetNetString(login.Account));
}

// Ignore is registered under names that also have a working method, so a script can use those
// further argument lists without anything being reported.
void EventLoggerMgr::Describe(engine::TypeBuilder<EventLoggerMgr>& type) {
    type.Property<&EventLoggerMgr::Instance>()
        .Method<&EventLoggerMgr::Init>()
        .Method<&EventLoggerMgr::Logout>()
        .Method<&EventLoggerMgr::LogPaySuccess>()
        .Method<&EventLoggerMgr::Ignore<double, int, string, int, double>>("LogPaySuccess")
        .Method<&EventLoggerMgr::OnEvent>()
        .Method<&EventLoggerMgr::Ignore<string>>("OnEvent")
        .Method<&EventLoggerMgr::Ignore<string, IEventLogger::Attributes>>("OnEvent")
        .Method<&EventLoggerMgr::Level_Begin>()
        .Method<&EventLoggerMgr::Level_Complete>()
        .Method<&EventLoggerMgr::Item_Buy>()
        .Method<&EventLoggerMgr::Ignore<int, int, int>>("Item_Buy")
        .Method<&EventLoggerMgr::Item_Get>()
        .Method<&EventLoggerMgr::Item_Use>();
    // These names share one empty function, which keeps them callable from scripts. To make one
    // work, take it off this list and register a real method under the name.
    for (const char* name : {
             "Register",
             "Exit",
             "Version",
             "PayStart",
             "LogPayFail",
             "LogPayCanel",
             "OnEventCount",
             "OnEventDuration",
             "OnEventBegin",
             "OnEventEnd",
             "OnEventBeforeLogin",
             "SetAccountType",
             "SetGender",
             "SetAge",
             "SetGameServer",
             "AddTag",
             "RemoveTag",
             "Level_Fail",
             "Task_Begin",
             "Task_Complete",
             "Task_Fail",
             "Item_BuyInLevel",
             "Item_GetInLevel",
             "Item_UseInLevel",
             "Coin_Use",
             "Coin_Get",
             "Coin_SetCoinNum",
             "ConfigParams_SetUpdateCallBack",
             "ConfigParams_Update",
             "ConfigParams_GetParameterString",
             "ConfigParams_GetParameterInt",
             "ConfigParams_GetParameterLong",
             "ConfigParams_GetParameterBoolean",
             "Agent_OpenAdTracking",
             "Agent_SetUploadInterval",
             "Agent_UploadNow",
             "Agent_GetUID",
         })
        type.Method<&EventLoggerMgr::Ignore<>>(name);
}

}  // namespace Orvex
