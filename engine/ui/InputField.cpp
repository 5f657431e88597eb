#include "engine/ui/InputField.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/input/Input.h"
#include "engine/text/Format.h"
#include "engine/ui/Canvas.h"

namespace engine {

namespace {

constexpr float caretWidth = 2;
constexpr double blinkSeconds = 0.5;

bool Continues(char c) { return (static_cast<uint8_t>(c) & 0xC0) == 0x80; }

}  // namespace

void InputField::SetText(std::string text) {
    if (text == m_text) return;
    m_text = std::move(text);
    m_caret = m_text.size();
    Show();
    onValueChanged(std::string(m_text));  // a listener may set another
}

size_t InputField::Before(size_t place) const {
    while (place > 0 && Continues(m_text[--place])) {
    }
    return place;
}

size_t InputField::After(size_t place) const {
    if (place < m_text.size()) ++place;
    while (place < m_text.size() && Continues(m_text[place])) ++place;
    return place;
}

void InputField::Replace(size_t from, size_t to, const std::string& with) {
    if (from == to && with.empty()) return;
    m_text.replace(from, to - from, with);
    m_caret = from + with.size();
    Show();
    onValueChanged(std::string(m_text));  // a listener may set another
}

void InputField::Show() {
    m_caretSince = World::Current().time.real;
    if (label) {
        label->markup = false;
        label->wrap = multiline;
        label->text = m_text;
    }
    if (placeholder) placeholder->SetEnabled(m_text.empty());
}

void InputField::OnSelect() {
    m_editing = true;
    m_caret = m_text.size();
    Show();
}

void InputField::OnDeselect() {
    if (!std::exchange(m_editing, false)) return;
    if (m_caretImage) m_caretImage->SetEnabled(false);
    Slide(0);
    onEndEdit(std::string(m_text));
}

void InputField::OnPointerClick(const PointerEvent& event) {
    if (!label) return;
    RectNode& rect = label->GetRect();
    auto point = ScreenToLocal(rect, event.position, event.pressCamera.Get());
    if (!point) return;
    std::u16string units = ToUtf16(m_text);
    auto unit = static_cast<size_t>(label->Layout().UnitAt(*point, rect.LocalRect()));
    m_caret = FromUtf16(units.substr(0, std::min(unit, units.size()))).size();
    m_caretSince = World::Current().time.real;
}

void InputField::OnUpdateSelected() {
    if (!m_editing) return;
    std::string typed = Input::TypedText();
    std::erase_if(typed, [](char c) { return static_cast<uint8_t>(c) < ' ' || c == 0x7F; });
    size_t caret = m_caret;
    if (!typed.empty()) Replace(m_caret, m_caret, typed);
    if (Input::KeyTyped(Key::Backspace)) Replace(Before(m_caret), m_caret, "");
    if (Input::KeyTyped(Key::Delete)) Replace(m_caret, After(m_caret), "");
    if (Input::KeyTyped(Key::Left)) m_caret = Before(m_caret);
    if (Input::KeyTyped(Key::Right)) m_caret = After(m_caret);
    if (Input::KeyTyped(Key::Home)) m_caret = 0;
    if (Input::KeyTyped(Key::End)) m_caret = m_text.size();
    if (m_caret != caret) m_caretSince = World::Current().time.real;
    bool enter = Input::KeyTyped(Key::Return) || Input::KeyTyped(Key::KeypadEnter);
    if (enter && multiline) return Replace(m_caret, m_caret, "\n");
    if (enter || Input::KeyDown(Key::Escape)) Pointers::Select(nullptr);
    if (enter) onSubmit(std::string(m_text));
}

void InputField::LateStep() {
    if (m_editing && label) PlaceCaret();
}

void InputField::Slide(float way) {
    if (way == m_slide || !label) return;
    RectNode& rect = label->GetRect();
    rect.SetAnchoredPosition(rect.AnchoredPosition() + Vec2(m_slide - way, 0));
    m_slide = way;
}

void InputField::PlaceCaret() {
    RectNode& rect = label->GetRect();
    if (!m_caretImage) {
        SceneObject& made = SceneObject::CreateElement("Caret", &rect);
        made.layer = label->Owner().layer;
        m_caretImage = made.Add<Image>();
        m_caretImage->raycastTarget = false;
    }
    label->UpdateLayout();
    Rect area = rect.LocalRect();
    TextLayout::Caret caret = label->Layout().CaretAt(Utf16Length(std::string_view(m_text).substr(0, m_caret)), area);
    // A long line slides along, so that the caret stays in the field.
    float left = caret.top.x - area.x, right = left + caretWidth - area.width;
    Slide(label->Layout().Size().x + caretWidth <= area.width ? 0 : std::clamp(m_slide, right, left));
    RectNode& place = m_caretImage->GetRect();
    place.SetSize({caretWidth, caret.height});
    place.SetLocalPosition({caret.top + Vec2(0, -caret.height) + place.Size() * place.Pivot(), 0});
    bool shown = std::fmod(World::Current().time.real - m_caretSince, 2 * blinkSeconds) < blinkSeconds;
    m_caretImage->color = label->color;
    if (!shown) m_caretImage->color.a = 0;
    m_caretImage->SetEnabled(true);
}

void InputField::Describe(TypeBuilder<InputField>& type) {
    type.Name("InputField")
        .Base<Component>()
        .Field<&InputField::label>("label")
        .Field<&InputField::placeholder>("placeholder")
        .Field<&InputField::multiline>("multiline")
        .Field<&InputField::m_text>("text")
        .Property<&InputField::GetText, &InputField::SetText>("text")
        .Property<&InputField::Changes>("onValueChanged")
        .Property<&InputField::Ends>("onEndEdit")
        .Property<&InputField::Submits>("onSubmit");
}

}  // namespace engine
