#pragma once

#include "engine/core/Component.h"
#include "engine/core/Listeners.h"
#include "engine/core/Node.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"

namespace engine {

/// Tells of clicks, and darkens its graphic while it is held or disabled. Disabled, what lies on it fades, too.
class Button : public Component, public PointerListener {
public:
    Color pressedTint{0.75f, 0.75f, 0.75f, 1}, disabledTint{0.6f, 0.6f, 0.6f, 0.6f};
    Listeners<void()> onClick;

    uint32_t TakenEvents() const override { return Down | Over | Click; }
    void OnPointerDown(const PointerEvent&) override { Tint(pressedTint); }
    void OnPointerUp(const PointerEvent&) override { Tint({}); }
    void OnPointerExit(const PointerEvent&) override { Tint({}); }
    void OnPointerClick(const PointerEvent&) override { onClick(); }
    void OnCreated() override { ShowState(); }
    void OnEnabled() override { ShowState(); }
    void OnDisabled() override { ShowState(); }
    static void Describe(TypeBuilder<Button>& type);

private:
    Listeners<void()> Clicks() const { return onClick; }
    void Tint(Color tint);
    void ShowState();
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

/// A value from 0 to 1 that a finger sets anywhere along the element.
class Slider : public Component, public PointerListener {
public:
    Ref<RectNode> fill;  // reaches up to the value: its right anchor follows
    Ref<RectNode> knob;  // its anchors follow
    /// Told the new value.
    Listeners<void(float)> onValueChanged;

    float Value() const { return m_value; }
    void SetValue(float value);

    uint32_t TakenEvents() const override { return Down | Drag; }
    void OnPointerDown(const PointerEvent& event) override { OnDrag(event); }
    void OnDrag(const PointerEvent& event) override;
    void OnCreated() override { Show(); }
    static void Describe(TypeBuilder<Slider>& type);

private:
    Listeners<void(float)> Changes() const { return onValueChanged; }
    void Show();

    float m_value = 0;
};

}  // namespace engine
