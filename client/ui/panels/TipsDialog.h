#pragma once

#include "client/ui/panels/PanelBase.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace Orvex {

/// A question with two buttons, or a message with one.
class TipsDialog final : public PanelBase {
public:
    using Action = engine::Callback<void()>;

    engine::Ref<engine::Text> mContextText, mOKText, mCancelText, mMidleText;
    engine::Ref<engine::Button> mOKButton, mCancelButton, mMidleButton;

    // Without texts for the buttons those of every dialog. An action may open the dialog again.

    static void SetTipsDialog(const std::string& text, Action okAction, Action cancelAction);
    static void SetTipsDialog(const std::string& text, const std::string& okText, const std::string& cancelText,
                              Action okAction, Action cancelAction);
    static void SetSimpleTipsDialog(const std::string& text, Action clickAction);
    static void SetSimpleTipsDialog(const std::string& text, const std::string& buttonText, Action clickAction);

    void OnClickOK() { Answer(mOKAction); }
    void OnClickCanel() { Answer(mCancelAction); }
    void OnClickMidle() { Answer(mButtonAction); }

    void OnStart() override;
    static void Describe(engine::TypeBuilder<TipsDialog>& type);

private:
    static TipsDialog* Open(const std::string& text, bool isQuestion);
    void Answer(const Action& action);

    Action mOKAction, mCancelAction, mButtonAction;
};

/// A window of the publisher's service that tells why a permission is asked for. Nobody manages it. The texts of its
/// template are keys of LocalTexts.
class UIpermissionTips final : public engine::Component {
public:
    engine::Ref<engine::Button> btn_sure;
    engine::Ref<engine::Text> txt_content, txt_title;

    /// What is empty stays as the template has it.
    void Init(const std::string& content, const std::string& title, engine::Callback<void()> callback);
    /// Tells the callback, and is gone.
    void HideSelf();

    void OnCreated() override;
    void OnStart() override;
    static void Describe(engine::TypeBuilder<UIpermissionTips>& type);

private:
    engine::Callback<void()> click;
};

}  // namespace Orvex
