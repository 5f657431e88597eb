#pragma once

#include <string>
#include <vector>

#include "engine/animation/ClipPlayer.h"
#include "engine/core/Callback.h"
#include "engine/core/SceneObject.h"
#include "engine/resource/Asset.h"
#include "engine/ui/Button.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

/// Small parts of panels.
namespace Orvex {

class SpriteAnimation;

/// Beside a toggle: its word looks different while it is on, and it tells so.
class ToggleText final : public engine::Component {
public:
    int Index = 0;
    engine::Color SelectColor, DefaultColor;
    int SelectFontSize = 20, DefaultFontSize = 18;
    // Where the word has an outline or a gradient.
    engine::Color SelectOutlineColor{0, 0, 0, 0.5f}, DefaultOutlineColor{0, 0, 0, 0.5f};
    engine::Color SelectTopColor, SelectBottomColor, DefaultTopColor, DefaultBottomColor;
    engine::Ref<engine::SceneObject> MarkObj;  // shown while it is on
    engine::Ref<SpriteAnimation> CheckEffect;  // likewise
    /// Gets the index and the new state.
    engine::Callback<void(int, bool)> action;

    void SetText(const std::string& text);

    void OnCreated() override;
    void OnEnabled() override;
    static void Describe(engine::TypeBuilder<ToggleText>& type);

private:
    void OnChanged(bool on);

    bool m_sounds = false;
};

/// A row of stars, of which the first ones shine.
class UIStar final : public engine::Component {
public:
    std::vector<engine::Ref<engine::Image>> StarList;
    std::string strStarImg, strDefaultImg;  // "atlas:sprite"; without one nothing is shown

    void SetCurValue(int value);
    /// The star of that number, from 1, flashes.
    void SetEffectCurValue(int value);

    static void Describe(engine::TypeBuilder<UIStar>& type);

private:
    engine::Ref<engine::SceneObject> m_effect;
};

/// A row of stars that fills up again and again, each time with the next picture.
class UIEquipStar final : public engine::Component {
public:
    std::vector<engine::Ref<engine::Image>> StarList;
    std::vector<engine::AssetPtr<engine::Sprite>> IconList;

    void SetCurValue(int value);

    static void Describe(engine::TypeBuilder<UIEquipStar>& type);
};

/// A button that goes on working while it is held.
class OnButtonPressed final : public engine::Component, public engine::PointerListener {
public:
    float delay = 0.2f;  // seconds from one call to the next
    engine::Callback<void()> action;

    uint32_t TakenEvents() const override { return Down | Over; }
    void OnPointerDown(const engine::PointerEvent&) override;
    void OnPointerUp(const engine::PointerEvent&) override { m_held = false; }
    void OnPointerExit(const engine::PointerEvent&) override { m_held = false; }
    void OnDisabled() override { m_held = false; }
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<OnButtonPressed>& type);

private:
    void Act();

    bool m_held = false;
    double m_lastTime = 0;
};

/// On a button that explains something.
class ButtonRule final : public engine::Component {
public:
    int m_RuleId = 0;

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<ButtonRule>& type);

private:
    void OnClick();
};

/// A chapter that unrolls and is rolled up again.
class ChapterMono final : public engine::Component {
public:
    engine::Ref<engine::ClipPlayer> Player;
    engine::Ref<engine::Button> CloseButton;

    void Open() { Player->Play("zhangjiekaiqi"); }
    void Close() { Player->Play("zhangjiekaiqi_1"); }

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<ChapterMono>& type);

private:
    void OnClose();
};

/// No longer used; scripts may still call it.
class TaskCheckScrollBar final : public engine::Component {
public:
    void SetLightState(int questType);
    static void Describe(engine::TypeBuilder<TaskCheckScrollBar>& type);
};

/// Fills the text beside it with a fixed text of the interface.
class UILocalize final : public engine::Component {
public:
    std::string ID;

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<UILocalize>& type);
};

}  // namespace Orvex
