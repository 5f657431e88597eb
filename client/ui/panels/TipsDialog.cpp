/*
 * Shows a text with buttons and runs the action of the one that is clicked, in two independent
 * windows. TipsDialog is opened by its static setters through the panel manager: Open shows it and
 * picks the buttons, the setter then fills in labels and actions, and a click ends in Answer.
 * UIpermissionTips is a plain component that gets its content from Init and destroys its own
 * object when its button is clicked.
 */
#include "client/ui/panels/TipsDialog.h"

#include "client/config/LocalizeDocument.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/core/Describe.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex {

namespace {

constexpr const char* dialogName = "TipsDialog";
constexpr int okDoc = 2, cancelDoc = 3;

// A label that isn't set is passed over, so a layout may do without some of them.
void Write(const engine::Ref<engine::Text>& label, const std::string& text) {
    if (label) label->text = text;
}

// The handler is a template argument and the owner a plain pointer, so one helper serves both
// classes here. A button that isn't set gets no listener.
template <auto Handler, class T>
void Bind(const engine::Ref<engine::Button>& button, T* owner) {
    if (button) button->onClick.Add(engine::Delegate<void()>::Of<Handler>(owner));
}

}  // namespace

void TipsDialog::OnStart() {
    PanelBase::OnStart();
    Bind<&TipsDialog::OnClickOK>(mOKButton, this);
    Bind<&TipsDialog::OnClickCanel>(mCancelButton, this);
    Bind<&TipsDialog::OnClickMidle>(mMidleButton, this);
}

// Hides first and calls afterwards: an action that opens this dialog again would otherwise have
// its new question closed by the hide.
void TipsDialog::Answer(const Action& action) {
    const auto answer = Action(action);  // the dialog forgets it as it closes
    MainPanelMgr::Instance()->HideDialog(dialogName, true);
    answer();
}

// Does what both kinds have in common: with isQuestion the OK and cancel buttons are active,
// without it only the middle one. Both groups are set each time because the same dialog may have
// been used for the other kind before. Null when the manager gives no such dialog; the setters
// then return and their actions are dropped.
TipsDialog* TipsDialog::Open(const std::string& text, bool isQuestion) {
    auto* dialog = dynamic_cast<TipsDialog*>(MainPanelMgr::Instance()->ShowDialog(dialogName, true, 0));
    if (!dialog) return nullptr;
    Write(dialog->mContextText, text);
    for (auto& button : {dialog->mOKButton, dialog->mCancelButton})
        if (button) button->Owner().SetActive(isQuestion);
    if (dialog->mMidleButton) dialog->mMidleButton->Owner().SetActive(!isQuestion);
    return dialog;
}

void TipsDialog::SetTipsDialog(const std::string& text, Action okAction, Action cancelAction) {
    SetTipsDialog(text, LocalizeDocument::GetDoc(okDoc), LocalizeDocument::GetDoc(cancelDoc), std::move(okAction),
                  std::move(cancelAction));
}

void TipsDialog::SetTipsDialog(const std::string& text, const std::string& okText, const std::string& cancelText,
                               Action okAction, Action cancelAction) {
    // Open has to come first, since the labels and actions belong to the dialog that it returns.
    // Only the two actions of a question are replaced here; mButtonAction keeps what it had, but
    // its button is inactive.
    TipsDialog* dialog = Open(text, true);
    if (!dialog) return;
    Write(dialog->mOKText, okText);
    Write(dialog->mCancelText, cancelText);
    dialog->mOKAction = std::move(okAction);
    dialog->mCancelAction = std::move(cancelAction);
}

void TipsDialog::SetSimpleTipsDialog(const std::string& text, Action clickAction) {
    SetSimpleTipsDialog(text, LocalizeDocument::GetDoc(okDoc), std::move(clickAction));
}

void TipsDialog::SetSimpleTipsDialog(const std::string& text, const std::string& buttonText, Action clickAction) {
    TipsDialog* dialog = Open(text, false);
    if (!dialog) return;
    Write(dialog->mMidleText, buttonText);
    dialog->mButtonAction = std::move(clickAction);
}

void TipsDialog::Describe(engine::TypeBuilder<TipsDialog>& type) {
    using Text = const std::string&;
    type.Base<PanelBase>()
        .Field<&TipsDialog::mContextText>()
        .Field<&TipsDialog::mOKText>()
        .Field<&TipsDialog::mCancelText>()
        .Field<&TipsDialog::mMidleText>()
        .Field<&TipsDialog::mOKButton>()
        .Field<&TipsDialog::mCancelButton>()
        .Field<&TipsDialog::mMidleButton>()
        .Method<engine::Overload<Text, Action, Action>(&TipsDialog::SetTipsDialog)>()
        .Method<engine::Overload<Text, Text, Text, Action, Action>(&TipsDialog::SetTipsDialog)>()
        .Method<engine::Overload<Text, Action>(&TipsDialog::SetSimpleTipsDialog)>()
        .Method<engine::Overload<Text, Text, Action>(&TipsDialog::SetSimpleTipsDialog)>();
}

// Replaces each text in the tree by what its present content finds as a key. It must therefore run
// before Init, whose ready-made content would otherwise be looked up too.
void UIpermissionTips::OnCreated() {
    // There may be no scripts yet, which would have the texts.
    for (engine::Text* text : Owner().GetInTree<engine::Text>()) text->text = engine::LocalTexts::Find(text->text);
}

void UIpermissionTips::OnStart() { Bind<&UIpermissionTips::HideSelf>(btn_sure, this); }

void UIpermissionTips::Init(const std::string& content, const std::string& title, engine::Callback<void()> callback) {
    if (!content.empty()) Write(txt_content, content);
    if (!title.empty()) Write(txt_title, title);
    // An empty callback doesn't clear one that an earlier call stored.
    if (callback) click = std::move(callback);
}

// The callback runs while the window still exists; the object is destroyed after it returns.
void UIpermissionTips::HideSelf() {
    click();
    engine::Destroy(Owner());
}

void UIpermissionTips::Describe(engine::TypeBuilder<UIpermissionTips>& type) {
    type.Field<&UIpermissionTips::btn_sure>()
        .Field<&UIpermissionTips::txt_content>()
        .Field<&UIpermissionTips::txt_title>()
        .Method<&UIpermissionTips::Init>()
        .Method<&UIpermissionTips::HideSelf>();
}

}  // namespace Orvex
