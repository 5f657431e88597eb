/*
 * Turns game events into analytics reports. SetExtData finds the event's row in the reports table,
 * completes the name and parameters, checks whether the report is due, and then looks up the token
 * for the player's store. Tokens come from the table built in here or from the config tables, as
 * the row says. Track adds the ids of the player and sends the event. curPayType, curConfigId,
 * Percent, errorMsg and curLoginType are read at the time of the call, so they must be set before.
 */
#include <algorithm>

#include "client/config/ConfigDataMgr.h"
#include "client/config/ConfigGetters.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/platform/DeviceInfo.h"
#include "client/platform/FirebaseEvent.h"
#include "client/platform/GPSDK.h"
#include "engine/io/Settings.h"
#include "engine/text/Format.h"

namespace Orvex {

using std::string, std::to_string;

namespace {

struct Tokens {
    const char* event;
    const char* slots[3];  // Google and Apple, ONE store, Samsung
};
// The names must match those SetExtData puts together. Download steps exist for 10 to 90 in tens;
// another name finds no row and gets an empty token.
constexpr Tokens builtIn[] = {
    {"net_state_wifi", {"kq3zt8", "mv7pw2", ""}},     {"net_state_data", {"rx4ny6", "ts9hb1", ""}},
    {"resource_d_s", {"jd2lf5", "wq8ck3", "zn5vr7"}}, {"resource_d_10p", {"hp1mx4", "fy6gs9", ""}},
    {"resource_d_20p", {"bt3kq0", "cw7ze2", ""}},     {"resource_d_30p", {"dl4nj8", "gx9rt5", ""}},
    {"resource_d_40p", {"ku2pb7", "lm6yh3", ""}},     {"resource_d_50p", {"bm4sv9", "cn8ty1", ""}},
    {"resource_d_60p", {"nr1vd9", "pz8cf4", ""}},     {"resource_d_70p", {"qs3wm6", "vb7tk1", ""}},
    {"resource_d_80p", {"xh5jn2", "yc9qd8", ""}},     {"resource_d_90p", {"zf2lw5", "ak7rx3", ""}},
    {"resource_d_c", {"dp5uz6", "eq1vw4", "fr6xa2"}},
};

// The source decides which table gives the token, and the last field when the report may go out.
struct Report {
    Submit_Type type;
    enum { BuiltIn, Configured } source;
    const char* name;
    enum { Always, OncePerInstallation, OncePerRole, WithPackage } when;
};
// Half of the download and a percentage of 50 end up with the same name, "resource_d_50p". They
// therefore share one mark in the settings, and only the first of them is sent.
constexpr Report reports[] = {
    {ST_NETWORK_STATE, Report::BuiltIn, "net_state_data", Report::Always},
    {ST_DOWNLOAD_BEGIN, Report::BuiltIn, "resource_d_s", Report::OncePerInstallation},
    {ST_DOWNLOAD_PERCENT, Report::BuiltIn, "resource_d_{0}p", Report::OncePerInstallation},
    {ST_DOWNLOAD_HALF, Report::BuiltIn, "resource_d_50p", Report::OncePerInstallation},
    {ST_DOWNLOAD_FINISH, Report::BuiltIn, "resource_d_c", Report::Always},
    {ST_LOGIN_FAIL, Report::Configured, "loginFailMessage", Report::Always},
    {ST_REGISTER, Report::Configured, "registration", Report::Always},
    {ST_LOGINTYPE, Report::Configured, "loginType", Report::Always},
    {ST_LOGIN_NEXTDAY, Report::Configured, "next_day_login", Report::Always},
    {ST_CREATE, Report::Configured, "createdRole", Report::Always},
    {ST_CREATE_ENTER, Report::Configured, "moveToCreatedRole", Report::Always},
    {ST_LV, Report::Configured, "upgradeRole_lv", Report::Always},
    {ST_PAY_BEGIN, Report::Configured, "initiatedPurchase", Report::WithPackage},
    {ST_PAY_SUCCESS, Report::Configured, "finishPurchase", Report::WithPackage},
    {ST_PAY_FIRST, Report::Configured, "firstTimeBuyer", Report::OncePerRole},
};

/// Prices are in hundredths of a won, and 1100 won are a dollar.
engine::AnalyticsEvent::Revenue RevenueOf(const ConfigRow& package, int store) {
    constexpr double perWon = 100, perDollar = 110000;
    // A double, so that the divisions keep their fractions. A price of 110000 becomes 1 USD in
    // store 1 and 1100 KRW in stores 2 and 4; other stores take the price from buy_ios.
    const double android = package.Get<int>("buy_android");
    if (store == 1) return {android / perDollar, "USD"};
    if (store == 2 || store == 4) return {android / perWon, "KRW"};
    return {package.Get<int>("buy_ios") / perDollar, "USD"};
}

}  // namespace

string GPSDK::GetSubmitEventTokenEx(const string& eventName) const {
    const auto* row = std::ranges::find(builtIn, eventName, [](const Tokens& tokens) { return string(tokens.event); });
    if (row == std::end(builtIn)) return {};
    // Stores 1 and 3 share the first slot and 4 has the last. Store 2 and any unknown number use
    // the middle one.
    return row->slots[curPayType == 1 || curPayType == 3 ? 0 : curPayType == 4 ? 2 : 1];
}

string GPSDK::GetSbubmitEventToken(const string& eventName) const {
    constexpr const char* columns[] = {"", "googletoken", "onetoken", "googletoken", "samsungtoken"};
    const ConfigRow row = ConfigDataMgr::Instance().Common().GetEventTokenConfig(eventName);
    // An unknown store gets no token here, while the built-in table falls back to a slot.
    if (!row || curPayType < 1 || curPayType >= static_cast<int>(std::size(columns))) return {};
    return row.Get<string>(columns[curPayType]);
}

// Works on its own copy, to which it adds the ids.
void GPSDK::Track(engine::AnalyticsEvent event) const {
    event.parameters.emplace_back("sdkUserId", GetExtName(TP_UID));
    event.parameters.emplace_back("userId", to_string(RoleData::Instance().serverID));
    engine::Analytics::Current().Track(event);
}

void GPSDK::SetExtData(Submit_Type type) {
    const auto* report = std::ranges::find(reports, type, &Report::type);
    // Types without a row are ignored, so callers may pass any.
    if (report == std::end(reports)) return;
    string name = report->name;
    engine::AnalyticsEvent event;
    switch (type) {
        case ST_NETWORK_STATE:
            // The row's name stands for mobile data, and every state but Wifi keeps it.
            if (PlatformTool::GetNetState() == PlatformTool::Wifi) name = "net_state_wifi";
            break;
        case ST_DOWNLOAD_PERCENT:
            // A Percent of 30 gives "resource_d_30p". This has to come before the check for the
            // first time, because the finished name is the key: each step is then sent once.
            name = engine::Format(name, static_cast<int>(Percent));
            break;
        case ST_LOGIN_FAIL:
            event.parameters = {{"message", errorMsg}};
            break;
        case ST_LOGINTYPE:
            event.parameters = {{"loginType", FirebaseEvent::GetLoginTypeName(curLoginType)}};
            break;
        case ST_LV: {
            constexpr int guided = 50;
            const int level = PlayerData::Instance().Attr().Level();
            if (level < 1) return;
            // Level 50 sends two events, "finishGuide" at once and "upgradeRole_lv50" at the end.
            if (level == guided) Track({GetSbubmitEventToken("finishGuide")});
            name += to_string(level);
            break;
        }
        default:
            break;
    }
    // Asking IsFirst uses up the key, so it is called only for rows that need it.
    if (report->when == Report::OncePerInstallation && !IsFirst(name)) return;
    // The key begins with the role's number, such as "7_fp", so each role on the device has its
    // own first purchase.
    if (report->when == Report::OncePerRole && !IsFirst(to_string(RoleData::Instance().serverID) + "_fp")) return;
    if (report->when == Report::WithPackage) {
        const ConfigRow package = ConfigDataMgr::Instance().Common().GetRechargeConfig(curConfigId);
        // Without a row for curConfigId nothing is sent. The begin of a purchase needs the row as
        // well, though only a success carries an amount.
        if (!package) return;
        if (type == ST_PAY_SUCCESS) event.revenue = RevenueOf(package, curPayType);
    }
    // The lookup goes by the name, so it waits until the switch has completed it.
    event.token = report->source == Report::BuiltIn ? GetSubmitEventTokenEx(name) : GetSbubmitEventToken(name);
    Track(std::move(event));
}

// A question with a side effect: a true answer marks the key, and the same question is false from
// then on.
bool GPSDK::IsFirst(const string& key) {
    engine::Settings& settings = engine::Settings::Current();
    if (settings.GetInt(key) == 1) return false;
    settings.SetInt(key, 1);
    return true;
}

}  // namespace Orvex
