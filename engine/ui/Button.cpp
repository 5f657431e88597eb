#include "engine/ui/Button.h"

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"

namespace engine {

void Button::Tint(Color tint) {
    if (auto* graphic = Owner().Get<Graphic>()) graphic->SetTint(tint);
}

void Button::Describe(TypeBuilder<Button>& type) {
    type.Name("Button")
        .Base<Component>()
        .Field<&Button::pressedTint>("pressedTint")
        .Field<&Button::disabledTint>("disabledTint")
        .Property<&Button::Clicks>("onClick");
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
    type.Name("Toggle")
        .Base<Component>()
        .Field<&Toggle::mark>("mark")
        .Field<&Toggle::m_on>("isOn")
        .Property<&Toggle::IsOn, &Toggle::SetOn>("isOn")
        .Property<&Toggle::Changes>("onValueChanged");
}

}  // namespace engine
