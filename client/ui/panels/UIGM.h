#pragma once

#include <string>

#include "client/ui/panels/PanelBase.h"

namespace engine {
class Button;
class InputField;
class Text;
}  // namespace engine

namespace Orvex {

/// The dialog of the game masters: tells the server's times, counts frames, and sends orders to the server.
class UIGM final : public PanelBase {
public:
    engine::Ref<engine::Button> Btn_ServerOpenTime, Btn_ServerCurrTime, Btn_FPS, Btn_Close, Bnt_Send;
    engine::Ref<engine::Text> ShowText;
    engine::Ref<engine::InputField> inputField;

    void OnStart() override;
    static void Describe(engine::TypeBuilder<UIGM>& type);

protected:
    void OnShow() override;

private:
    void ShowTime(const std::string& label, int64_t stamp);

    void OnClickServerOpenTime();
    void OnClickServerCurrTime();
    void OnClickFPS();
    void OnClickClose();
    void OnClickSend();
};

}  // namespace Orvex
