/*
 * Starts the log: OnStart runs init, then copies the switches from the settings, where IS_DEBUG
 * decides both EnableLog and the outputs.
 */
#include "client/assets/settings/CommonSetting.h"
#include "client/core/LogMgr.h"

/// How the log starts: switched by the settings.
namespace Orvex {

void LogMgr::LoginInit() {
    CommonSetting& settings = CommonSetting::Instance();
    mGMSwitch = settings.GetBoolValue("GMSwitch");
    mDebugInfo = settings.GetBoolValue("DebugInfo");
    m_isDebug = settings.GetBoolValue("IS_DEBUG");
    EnableLog = m_isDebug.load();
    SetOutputs(m_isDebug);
    // IS_PT_ERROR counts only with debug off.
    if (!m_isDebug && settings.GetBoolValue("IS_PT_ERROR")) OutputError = engine::log::Error;
}

void LogMgr::OnStart() {
    init();
    LoginInit();
}

}  // namespace Orvex
