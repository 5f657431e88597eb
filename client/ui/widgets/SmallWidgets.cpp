#include "client/ui/widgets/SmallWidgets.h"

#include "client/assets/bundle/AtlasManager.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/ui/panels/GuideElement.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/widgets/ScreenHelpers.h"
#include "client/ui/widgets/SpriteAnimation.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/LocalTexts.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"

namespace Orvex {

using engine::Delegate;
using engine::SceneObject;

void ToggleText::OnCreated() {
    auto* toggle = Owner().Get<engine::Toggle>();
    if (!toggle) return;
    toggle->onValueChanged.Add(Delegate<void(bool)>::Of<&ToggleText::OnChanged>(this));
    OnChanged(toggle->IsOn());
}

void ToggleText::OnEnabled() {
    // What a panel sets while it opens makes no sound.
    m_sounds = false;
    CancelCalls();
    CallLater("Arm", 0.01f, [this] { m_sounds = true; });
}

void ToggleText::OnChanged(bool) {
    const bool on = Owner().Get<engine::Toggle>()->IsOn();  // who heard of it before may have switched back
    if (engine::Node* background = GetNode().FindChild("Background"))
        if (auto* image = background->Owner().Get<engine::Image>()) image->SetEnabled(!on);
    if (CheckEffect) {
        CheckEffect->Owner().SetActive(on);
        if (on) CheckEffect->ReLoad("EffectAnniu:anniufx2_");
    }
    constexpr int clickSound = 900003;
    if (on && m_sounds) CoreEntry::gAudioMgr()->PlayUISound(clickSound, nullptr);
    if (engine::Node* label = GetNode().FindChild("Label")) {
        if (auto* text = label->Owner().Get<engine::Text>()) {
            text->color = on ? SelectColor : DefaultColor;
            text->fontSize = on ? SelectFontSize : DefaultFontSize;
        }
        if (auto* outline = label->Owner().Get<engine::Outline>())
            outline->SetColor(on ? SelectOutlineColor : DefaultOutlineColor);
        if (auto* gradient = label->Owner().Get<UIGradient>()) {
            gradient->SetTopColor(on ? SelectTopColor : DefaultTopColor);
            gradient->SetBottomColor(on ? SelectBottomColor : DefaultBottomColor);
        }
    }
    if (MarkObj) MarkObj->SetActive(on);
    action(Index, on);
}

void ToggleText::SetText(const std::string& text) {
    engine::Node* label = GetNode().FindChild("Label");
    if (auto* shown = label ? label->Owner().Get<engine::Text>() : nullptr) shown->text = text;
}

void ToggleText::Describe(engine::TypeBuilder<ToggleText>& type) {
    type.Field<&ToggleText::Index>()
        .Field<&ToggleText::SelectColor>()
        .Field<&ToggleText::DefaultColor>()
        .Field<&ToggleText::SelectFontSize>()
        .Field<&ToggleText::DefaultFontSize>()
        .Field<&ToggleText::SelectOutlineColor>()
        .Field<&ToggleText::DefaultOutlineColor>()
        .Field<&ToggleText::SelectTopColor>()
        .Field<&ToggleText::SelectBottomColor>()
        .Field<&ToggleText::DefaultTopColor>()
        .Field<&ToggleText::DefaultBottomColor>()
        .Field<&ToggleText::MarkObj>()
        .Field<&ToggleText::CheckEffect>()
        .Property<&ToggleText::action>()
        .Method<&ToggleText::SetText>();
}

void UIStar::SetCurValue(int value) {
    if (m_effect) m_effect->SetActive(false);
    const int count = static_cast<int>(StarList.size());
    for (int i = 0; i < count; ++i) {
        const std::string& sprite = value <= count && i < value ? strStarImg : strDefaultImg;
        engine::Image& star = *StarList[static_cast<size_t>(i)];
        star.SetEnabled(!sprite.empty());
        if (!sprite.empty()) star.sprite = AtlasManager::Instance().GetSprite(sprite);
    }
}

void UIStar::SetEffectCurValue(int value) {
    if (value < 1 || value > static_cast<int>(StarList.size())) return;
    engine::Node& star = StarList[static_cast<size_t>(value - 1)]->GetNode();
    if (!m_effect) {
        auto original = CoreEntry::gResLoader()->LoadResource("Effect/ui/uf_xingji");
        if (!original) return;
        m_effect = engine::AddChild(star, original->Root());
    }
    m_effect->SetActive(false);
    m_effect->GetNode().SetParent(&star, false);
    m_effect->GetNode().ResetLocal();
    m_effect->SetActive(true);  // it begins anew
}

void UIStar::Describe(engine::TypeBuilder<UIStar>& type) {
    type.Field<&UIStar::StarList>()
        .Field<&UIStar::strStarImg>()
        .Field<&UIStar::strDefaultImg>()
        .Method<&UIStar::SetCurValue>()
        .Method<&UIStar::SetEffectCurValue>();
}

void UIEquipStar::SetCurValue(int value) {
    const int count = static_cast<int>(StarList.size());
    if (count == 0) return;
    const int tier = (std::max(value, 0) + count - 1) / count;
    if (tier > static_cast<int>(IconList.size())) return;
    for (int i = 0; i < count; ++i) {
        // The first icon has number 1; below it there is none.
        const int icon = i < value - (tier - 1) * count ? tier : tier - 1;
        engine::Image& star = *StarList[static_cast<size_t>(i)];
        star.SetEnabled(icon > 0);
        if (icon > 0) star.sprite = IconList[static_cast<size_t>(icon - 1)];
    }
}

void UIEquipStar::Describe(engine::TypeBuilder<UIEquipStar>& type) {
    type.Field<&UIEquipStar::StarList>().Field<&UIEquipStar::IconList>().Method<&UIEquipStar::SetCurValue>();
}

void OnButtonPressed::OnPointerDown(const engine::PointerEvent&) {
    m_held = true;
    Act();
    if (auto* guide = Owner().Get<GuideElement>()) guide->OnButtonClick();
}

void OnButtonPressed::Act() {
    m_lastTime = engine::Now();
    action();
}

void OnButtonPressed::FrameStep() {
    if (m_held && engine::Now() - m_lastTime > static_cast<double>(delay)) Act();
}

void OnButtonPressed::Describe(engine::TypeBuilder<OnButtonPressed>& type) {
    type.Field<&OnButtonPressed::delay>().Property<&OnButtonPressed::action>();
}

void ButtonRule::OnCreated() {
    if (auto* button = Owner().Get<engine::Button>())
        button->onClick.Add(Delegate<void()>::Of<&ButtonRule::OnClick>(this));
}

void ButtonRule::OnClick() {
    PanelBase* dialog = MainPanelMgr::Instance()->ShowDialog("UIRule", true, 0);
    if (dialog) dialog->GetEnvTable().Get<engine::lua::Function<void(int)>>("ShowInfo")(m_RuleId);
}

void ButtonRule::Describe(engine::TypeBuilder<ButtonRule>& type) { type.Field<&ButtonRule::m_RuleId>(); }

void ChapterMono::OnCreated() {
    if (CloseButton) CloseButton->onClick.Add(Delegate<void()>::Of<&ChapterMono::OnClose>(this));
}

void ChapterMono::OnClose() {
    auto panels = MainPanelMgr::Instance();
    if (panels->ReturnPrePanel(true)) panels->ShowPanel("UIMain", true);
}

void ChapterMono::Describe(engine::TypeBuilder<ChapterMono>& type) {
    type.Field<&ChapterMono::Player>()
        .Field<&ChapterMono::CloseButton>()
        .Method<&ChapterMono::Open>()
        .Method<&ChapterMono::Close>();
}

void TaskCheckScrollBar::SetLightState(int) { LogMgr::WarningLog("TaskCheckScrollBar.SetLightState 已废弃"); }

void TaskCheckScrollBar::Describe(engine::TypeBuilder<TaskCheckScrollBar>& type) {
    type.Method<&TaskCheckScrollBar::SetLightState>();
}

void UILocalize::OnCreated() {
    if (auto* text = Owner().Get<engine::Text>()) text->text = engine::LocalTexts::Find(ID);
}

void UILocalize::Describe(engine::TypeBuilder<UILocalize>& type) { type.Field<&UILocalize::ID>(); }

}  // namespace Orvex
