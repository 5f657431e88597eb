/*
 * A dialog of buttons for game masters whose handlers append their results to one text. OnStart
 * connects the buttons, and OnShow empties the text, so lines gather only while the dialog stays
 * open. The two time buttons share ShowTime; sending goes through the chat data.
 */
#include "client/ui/panels/UIGM.h"

#include <algorithm>

#include "client/core/tools/UiUtil.h"
#include "client/features/social/ChatData.h"
#include "client/net/records/Constants.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/widgets/FpsCaculate.h"
#include "engine/core/Describe.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"

namespace Orvex {

void UIGM::OnStart() {
    PanelBase::OnStart();
    using Click = engine::Delegate<void()>;
    Btn_ServerOpenTime->onClick.Add(Click::Of<&UIGM::OnClickServerOpenTime>(this));
    Btn_ServerCurrTime->onClick.Add(Click::Of<&UIGM::OnClickServerCurrTime>(this));
    Btn_FPS->onClick.Add(Click::Of<&UIGM::OnClickFPS>(this));
    Btn_Close->onClick.Add(Click::Of<&UIGM::OnClickClose>(this));
    Bnt_Send->onClick.Add(Click::Of<&UIGM::OnClickSend>(this));
}

void UIGM::OnShow() { ShowText->text.clear(); }

void UIGM::ShowTime(const std::string& label, int64_t stamp) {
    std::string date = UiUtil::GetDateTimeString(stamp);
    // Gives the date dashes for dots, so 2024.01.02 would read 2024-01-02.
    std::replace(date.begin(), date.end(), '.', '-');
    ShowText->text += "\n" + label + std::to_string(stamp) + " 日期：" + date;
}

void UIGM::OnClickServerOpenTime() {
    const auto* scripts = engine::lua::Environment::Current();
    // The opening time is known to the scripts only. Without a script environment the stamp is 0,
    // and the line is still written.
    ShowTime("服务器开服时间戳:", scripts ? scripts->Find("ModelManager.AuxModel.iOpenServTime").As<int64_t>() : 0);
}

void UIGM::OnClickServerCurrTime() { ShowTime("服务器当前时间戳:", UiUtil::GetNowTimeStamp()); }

// A second click finds the counter already on the root object and adds no other.
void UIGM::OnClickFPS() { CoreEntry::CoreRootObj().GetOrAdd<FpsCaculate>(); }

void UIGM::OnClickClose() { MainPanelMgr::Instance()->HideDialog("UIGM", true); }

void UIGM::OnClickSend() {
    const std::string& text = inputField->GetText();
    // Echoes the order before it is sent, so the line shows what was typed and not what the server
    // made of it. The input field keeps its text.
    ShowText->text += "\n" + text;
    ChatData::Instance().SendChatMessageRequest(ChatChannel::CHAT_CHANNEL_WHISPER, 0, text);
}

void UIGM::Describe(engine::TypeBuilder<UIGM>& type) {
    type.Base<PanelBase>()
        .Field<&UIGM::Btn_ServerOpenTime>()
        .Field<&UIGM::Btn_ServerCurrTime>()
        .Field<&UIGM::Btn_FPS>()
        .Field<&UIGM::Btn_Close>()
        .Field<&UIGM::Bnt_Send>()
        .Field<&UIGM::ShowText>()
        .Field<&UIGM::inputField>();
}

}  // namespace Orvex
