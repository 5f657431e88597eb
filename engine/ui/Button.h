#pragma once

#include "engine/core/Component.h"
#include "engine/core/Listeners.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"

namespace engine {

/// Tells of clicks, and darkens its graphic while it is held or disabled.
class Button : public Component, public PointerListener {
public:
    Color pressedTint{0.75f, 0.75f, 0.75f, 1}, disabledTint{0.6f, 0.6f, 0.6f, 0.6f};
    Listeners<void()> onClick;

    uint32_t TakenEvents() const override { return Down | Over | Click; }
    void OnPointerDown(const PointerEvent&) override { Tint(pressedTint); }
    void OnPointerUp(const PointerEvent&) override { Tint({}); }
    void OnPointerExit(const PointerEvent&) override { Tint({}); }
    void OnPointerClick(const PointerEvent&) override { onClick(); }
    void OnCreated() override { OnDisabled(); }
    void OnEnabled() override { Tint({}); }
    void OnDisabled() override { Tint(Enabled() ? Color() : disabledTint); }
    static void Describe(TypeBuilder<Button>& type);

private:
    Listeners<void()> Clicks() const { return onClick; }
    void Tint(Color tint);
};

/// Is on or off, and changes with each click.
class Toggle : public Component, public PointerListener {
public:
    Ref<Graphic> mark;  // shown while it is on
    /// Told the new state.
    Listeners<void(bool)> onValueChanged;

    bool IsOn() const { return m_on; }
    void SetOn(bool on);

    uint32_t TakenEvents() const override { return Click; }
    void OnPointerClick(const PointerEvent&) override { SetOn(!m_on); }
    void OnCreated() override { ShowMark(); }
    static void Describe(TypeBuilder<Toggle>& type);

private:
    Listeners<void(bool)> Changes() const { return onValueChanged; }
    void ShowMark();

    bool m_on = false;
};

}  // namespace engine
