/*
 * Leads from the permissions to the running service. Init either explains the permissions first or
 * checks them at once; CheckPermissions asks for what is missing, and the answers return through
 * OnPlatformMessage to PerCallback. Once no base permission is outstanding, InitSDK starts the
 * service and the analytics. A refused base permission leads back through Explain to another
 * check.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "client/assets/settings/UpSetting.h"
#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "client/platform/DeviceClasses.h"
#include "client/platform/GPSDK.h"
#include "client/ui/panels/TipsDialog.h"
#include "client/ui/panels/UIUpdate.h"
#include "engine/core/Tree.h"
#include "engine/io/Settings.h"
#include "engine/resource/Resources.h"
#include "engine/text/Split.h"
#include "engine/ui/LocalTexts.h"

/// From the permissions to the running service.
namespace Orvex {

using engine::LocalTexts, engine::PlatformBridge, engine::Settings;
using std::string;

namespace {

constexpr const char* allpermissions = "android.permission.WRITE_EXTERNAL_STORAGE#android.permission.RECORD_AUDIO";
constexpr std::string_view basePermission = "android.permission.WRITE_EXTERNAL_STORAGE";  // nothing goes on without

}  // namespace

void GPSDK::Init(const string& goName) {
    _goName = goName;
    Settings& settings = Settings::Current();
    isFirstRun = settings.GetInt("IsFirstRun") != 1;
    // Written right away, so the next start is no first run even if the player leaves during the
    // explanation.
    settings.SetInt("IsFirstRun", 1);
    if (isFirstRun && UIUpdate::AsksPlayer)
        Explain("", "이용 접근 권한");
    else
        CheckPermissions();
}

void GPSDK::Explain(const string& content, const string& title) {
    auto original = engine::Resources::Current().Load<engine::Template>("UI/Prefabs/UIpermission/UIpermissiontips");
    if (!original) return;
    engine::SceneObject& window = engine::Instantiate(original->Root());
    window.SetActive(true);
    // Closing the window goes on with the check, both at the first start and after a refusal. An
    // empty content is passed on without a lookup.
    window.Get<UIpermissionTips>()->Init(content.empty() ? content : LocalTexts::Find(content), LocalTexts::Find(title),
                                         {this, [this] { CheckPermissions(); }});
}

void GPSDK::CheckPermissions() {
    CurRequestBasePermissions.clear();  // one may have been given in the system's settings
    const auto missing = PlatformBridge::Call<string>(permissionClass, "CheckPermission", allpermissions);
    if (missing.empty()) return InitSDK();
    for (std::string_view name : engine::Split(missing, '#'))
        if (name == basePermission) CurRequestBasePermissions.emplace(name);
    PlatformBridge::Call(permissionClass, "RequestPermissions", _goName, missing);
    // If just the audio permission is missing, the set is empty and the service starts while the
    // player is still being asked.
    if (CurRequestBasePermissions.empty()) InitSDK();
}

void GPSDK::OnPlatformMessage(const string& method, const string& text) {
    if (method == "PerCallback") PerCallback(text);
}

void GPSDK::PerCallback(const string& data) {
    // Expects an object with the permission's name in "per" and a whole number in "re"; parse and
    // at throw on anything else.
    const auto answer = nlohmann::json::parse(data);
    const auto permission = answer.at("per").get<string>();
    // Skips answers nobody waits for, such as the audio one, which would otherwise find the set
    // empty and start the service again.
    if (!CurRequestBasePermissions.contains(permission)) return;
    // Only 1 counts as granted.
    if (answer.at("re").get<int>() != 1)
        return Explain(
            "권한 설정\n게임 설치를 위해 기기, 사진, 미디어, 파일 엑세스 권한(필수)이 필요합니다. "
            "필수 권한을 거부하는 경우 설치가 진행되지 않습니다",
            "권한 설정");
    CurRequestBasePermissions.erase(permission);
    if (CurRequestBasePermissions.empty()) InitSDK();
}

void GPSDK::InitSDK() {
    // Comes first because StartAnalytics chooses its keys by the store.
    curPayType = UpSetting::Instance().GetIntValue("Recharge");
    auto& service = engine::PlatformService::Current();
    service.initPlugin();
    service.setListener(this);
    StartAnalytics();
    Raise(GE_THIRDPARTY_INIT, EventParameter::Get(1));
    isAgree = Settings::Current().GetInt("isAgree") == 1;
}

void GPSDK::StartAnalytics() const {
    if (curPayType < 1 || curPayType > 4) {
        LogMgr::ErrorLog("没有这样的配置");
        return engine::Analytics::Current().Start(std::nullopt);
    }
    const UpSetting& settings = UpSetting::Instance();
    // The keys end in the store's number: store 2 reads "AdjustSecret2" and "AdjustToken2".
    const string store = std::to_string(curPayType), secret = settings.GetStringValue("AdjustSecret" + store);
    engine::AnalyticsConfig config{.appToken = settings.GetStringValue("AdjustToken" + store), .secretId = 1};
    size_t part = 0;
    // A part that is no number becomes 0 and keeps its place, so "12,x,7" gives 12, 0, 7. Parts
    // beyond the array are dropped.
    for (std::string_view number : engine::Split(secret, ','))
        if (part < std::size(config.secret)) config.secret[part++] = ParseNumber<uint32_t>(number).value_or(0);
    engine::Analytics::Current().Start(config);
}

}  // namespace Orvex
