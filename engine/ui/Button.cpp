/*
 * Shows and changes the state of buttons, toggles and sliders. A toggle or slider takes each new
 * value from pointer or code through one setter, which returns when nothing changes, and otherwise
 * stores it, updates the look and tells the listeners last.
 */
#include "engine/ui/Button.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace engine {

void Button::Tint(Color tint) {
    if (auto* graphic = Owner().Get<Graphic>()) graphic->SetTint(tint);
}

void Button::ShowState() {
    Color tint = Enabled() ? Color() : disabledTint;
    // The tree gets only the alpha. The button's own graphic gets its full tint afterwards, so
    // this order matters.
    for (auto* graphic : Owner().GetInTree<Graphic>(true)) graphic->SetTint({1, 1, 1, tint.a});
    Tint(tint);
}

void Button::Describe(TypeBuilder<Button>& type) {
    type.Field<&Button::pressedTint>().Field<&Button::disabledTint>().Property<&Button::Clicks>("onClick");
}

void Toggle::SetOn(bool on) {
    if (on == m_on) return;
    // Stored before the listeners are told, so one that sets the same state again ends at the test
    // above.
    m_on = on;
    ShowMark();
    onValueChanged(on);
}

void Toggle::ShowMark() {
    if (mark) mark->SetEnabled(m_on);
}

void Toggle::Describe(TypeBuilder<Toggle>& type) {
    type.Field<&Toggle::mark>()
        .Field<&Toggle::m_on>("isOn")
        .Property<&Toggle::IsOn, &Toggle::SetOn>("isOn")
        .Property<&Toggle::Changes>("onValueChanged");
}

void Slider::SetValue(float value) {
    // Not a number fails the comparison and becomes 0, too.
    value = value > 0 ? std::min(value, 1.0f) : 0;
    if (value == m_value) return;
    m_value = value;
    Show();
    onValueChanged(value);
}

void Slider::OnDrag(const PointerEvent& event) {
    const RectNode& rect = *Owner().GetRect();
    auto point = ScreenToLocal(rect, event.position, event.pressCamera.Get());
    Rect box = rect.LocalRect();
    // Measured from the left edge: in a box from -50 with width 100, a point at 25 gives 0.75.
    // Drags past the ends are clamped by SetValue.
    if (point && box.width > 0) SetValue((point->x - box.x) / box.width);
}

void Slider::Show() {
    if (fill) fill->SetAnchorMax({m_value, fill->AnchorMax().y});
    if (!knob) return;
    knob->SetAnchorMin({m_value, knob->AnchorMin().y});
    knob->SetAnchorMax({m_value, knob->AnchorMax().y});
}

void Slider::Describe(TypeBuilder<Slider>& type) {
    type.Field<&Slider::fill>()
        .Field<&Slider::knob>()
        .Field<&Slider::m_value>("value")
        .Property<&Slider::Value, &Slider::SetValue>("value")
        .Property<&Slider::Changes>("onValueChanged");
}

}  // namespace engine
