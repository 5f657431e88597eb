#include "engine/ui/Button.h"

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"

namespace engine {

void Button::Tint(Color tint) {
    if (auto* graphic = Owner().Get<Graphic>()) graphic->SetTint(tint);
}

void Button::Describe(TypeBuilder<Button>& type) {
    type.Field<&Button::pressedTint>().Field<&Button::disabledTint>().Property<&Button::Clicks>("onClick");
}

void Toggle::SetOn(bool on) {
    if (on == m_on) return;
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

}  // namespace engine
