/*
 * Edits UTF-8 text with a caret, a selection and a composition that isn't part of the text yet.
 * TakeTyped fetches the input and Take sorts it into keys, text and compositions; their edits end
 * in Replace, which moves the caret, refreshes the label through Show and tells the listeners.
 * Caret and anchor are byte offsets into m_text and must lie at the start of a character or at the
 * end, while the layout counts UTF-16 units; UnitOf and PlaceOf translate. During an edit LateStep
 * places the marks over the label.
 */
#include "engine/ui/InputField.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/input/Input.h"
#include "engine/render/Window.h"
#include "engine/text/Format.h"
#include "engine/ui/Canvas.h"

namespace engine {

namespace {

constexpr float caretWidth = 2, underline = 2;
constexpr double blinkSeconds = 0.5;
constexpr Color selectionColor{0.35f, 0.6f, 1, 0.45f};

// In UTF-8 the bytes after the first of a character have 10 as their upper bits.
bool Continues(char c) { return (static_cast<uint8_t>(c) & 0xC0) == 0x80; }

}  // namespace

/// Caret, selection and the line under a composition, over the text.
class FieldMarks final : public Graphic {
public:
    struct Box {
        Rect area;
        uint32_t color;
        bool operator==(const Box&) const = default;
    };

    void SetBoxes(std::vector<Box> boxes) {
        // PlaceMarks hands over boxes each time it runs; new triangles are needed only when they
        // differ, as when the caret blinks.
        if (boxes == m_boxes) return;
        m_boxes = std::move(boxes);
        MarkDirty();
    }

protected:
    void BuildMesh(std::vector<UiVertex>& mesh) override {
        for (const auto& [area, color] : m_boxes)
            AddQuad(mesh, {area.x, area.y}, {area.x + area.width, area.y + area.height}, Vec2(0), Vec2(1), color);
    }

private:
    std::vector<Box> m_boxes;
};

void InputField::SetText(std::string text) {
    // Setting the same text again tells nobody, which also ends the round when a listener writes
    // back what it was given.
    if (text == m_text) return;
    m_text = std::move(text);
    m_caret = m_anchor = m_text.size();
    Show();
    onValueChanged(std::string(m_text));  // a listener may set another
}

size_t InputField::Before(size_t place) const {
    // The condition itself steps back, past the continuing bytes to the first one of the
    // character. In a text of one byte and then a character of two, 3 leads to 1. At 0 it stays.
    while (place > 0 && Continues(m_text[--place])) {
    }
    return place;
}

size_t InputField::After(size_t place) const {
    if (place < m_text.size()) ++place;
    while (place < m_text.size() && Continues(m_text[place])) ++place;
    return place;
}

// A character of four bytes counts as two units, one of two or three bytes as one.
int InputField::UnitOf(size_t place) const { return Utf16Length(std::string_view(m_text).substr(0, place)); }

size_t InputField::PlaceOf(int unit) const {
    std::u16string units = ToUtf16(m_text);
    // Turning the units before the place back into UTF-8 gives their length in bytes. A unit past
    // the end gives the end of the text.
    size_t bytes = FromUtf16(units.substr(0, std::min(static_cast<size_t>(unit), units.size()))).size();
    return std::min(bytes, m_text.size());
}

size_t InputField::Beside(size_t place, int lines) {
    if (!label) return place;
    label->UpdateLayout();
    Rect area = label->GetRect().LocalRect();
    TextLayout::Caret from = label->Layout().CaretAt(UnitOf(place), area);
    // Aims at the middle of the other line, with y upwards. At a height of 20, one line down is 30
    // below the caret's top, and one line up is 10 above it.
    return PlaceOf(label->Layout().UnitAt(from.top - Vec2(0, (static_cast<float>(lines) + 0.5f) * from.height), area));
}

size_t InputField::PlaceAt(const PointerEvent& event) {
    if (!label) return m_caret;
    label->UpdateLayout();
    RectNode& rect = label->GetRect();
    auto point = ScreenToLocal(rect, event.position, event.pressCamera.Get());
    // A pointer that can't be brought into the label's plane leaves the caret where it is.
    return point ? PlaceOf(label->Layout().UnitAt(*point, rect.LocalRect())) : m_caret;
}

void InputField::MoveTo(size_t place, bool select) {
    // Caret and anchor span the selection, in either order; when they are equal there is none. The
    // new time makes the caret visible right after a move.
    m_caret = place;
    if (!select) m_anchor = place;
    m_caretSince = World::Current().time.real;
}

void InputField::Insert(std::string text) {
    // Line breaks of other systems, and what has no place in a line.
    for (size_t at; (at = text.find("\r\n")) != std::string::npos;) text.erase(at, 1);
    // Breaks and tabs become blanks before the next step removes control characters, or the words
    // beside them would run together. A carriage return on its own is removed there.
    if (!multiline) std::replace(text.begin(), text.end(), '\n', ' ');
    std::replace(text.begin(), text.end(), '\t', ' ');
    // Compared as unsigned, or the bytes of characters beyond ASCII could count as negative and be
    // lost.
    std::erase_if(text, [](char c) { return (static_cast<uint8_t>(c) < ' ' && c != '\n') || c == 0x7F; });
    // The selection gives way to the text, so an empty text just deletes it; other methods rely on
    // that.
    Replace(std::min(m_caret, m_anchor), std::max(m_caret, m_anchor), text);
}

void InputField::Erase(size_t from, size_t to) {
    // A selection takes precedence over the range given, so Backspace and Delete remove it alone.
    if (m_caret != m_anchor) return Insert("");
    Replace(from, to, "");
}

void InputField::Replace(size_t from, size_t to, const std::string& with) {
    // Backspace at the start or Delete at the end changes nothing, and no listener hears of it.
    if (from == to && with.empty()) return;
    m_text.replace(from, to - from, with);
    // Must come before Show, which inserts the composition at the caret: std::string::insert
    // throws for a place beyond the end.
    m_caret = m_anchor = from + with.size();
    Show();
    onValueChanged(std::string(m_text));  // a listener may set another
}

void InputField::Show() {
    m_caretSince = World::Current().time.real;
    if (label) {
        label->markup = false;
        label->wrap = multiline;
        label->text = m_text;
        // Only the label gets the composition; m_text and the listeners don't see it until it is
        // finished.
        label->text.insert(m_caret, m_composition);
    }
    if (placeholder) placeholder->SetEnabled(m_text.empty() && m_composition.empty());
}

void InputField::OnSelect() {
    m_editing = true;
    Input::SetTyping(true);
    MoveTo(m_text.size(), false);
}

void InputField::OnDeselect() {
    if (!m_editing) return;
    // What was typed before the selection went away still belongs to this field.
    TakeTyped();
    FinishComposition();
    // The input just taken may hold a Return, or run a listener, that ends the edit already. The
    // exchange makes sure that each edit is ended and told of once.
    if (!std::exchange(m_editing, false)) return;
    Input::SetTyping(false);
    if (m_marks) m_marks->SetEnabled(false);
    Slide(Vec2(0));
    onEndEdit(std::string(m_text));
}

void InputField::OnPointerDown(const PointerEvent& event) {
    if (!m_editing) return;
    // Earlier input goes in at the old caret, and the composition becomes text, before the point
    // is looked up. Otherwise the label would hold units that m_text lacks.
    TakeTyped();
    FinishComposition();
    MoveTo(PlaceAt(event), Input::IsShiftDown());
}

void InputField::OnDrag(const PointerEvent& event) {
    // While a composition is shown, places in the label don't match those in m_text.
    if (m_editing && m_composition.empty()) MoveTo(PlaceAt(event), true);
}

void InputField::OnUpdateSelected() { TakeTyped(); }

void InputField::TakeTyped() {
    for (const Typed& typed : Input::TakeTyped())
        if (m_editing) Take(typed);  // Return ends the edit, and a listener may begin the next at once
}

void InputField::Take(const Typed& typed) {
    if (typed.kind == Typed::Kind::Key) return TakeKey(typed);
    if (typed.kind == Typed::Kind::Text) {
        m_composition.clear();
        Insert(typed.text);
        // Needed even after Insert, which returns early when nothing is left to insert; the old
        // composition must still leave the label.
        return Show();
    }
    // A composition that begins replaces the selection, as typed text would.
    if (!typed.text.empty() && m_caret != m_anchor) Insert("");
    m_composition = typed.text;
    Show();
}

void InputField::FinishComposition() {
    if (m_composition.empty()) return;
    Input::EndComposition(m_composition);
    // Emptied before Insert runs, or Show would put the composition into the label a second time.
    Insert(std::exchange(m_composition, {}));
}

void InputField::TakeKey(const Typed& typed) {
    if (typed.control) return TakeCommand(typed);
    // Without Shift, an arrow first collapses the selection to its edge: from 2 to 5, Left goes to
    // 2 and Right to 5.
    bool selected = m_caret != m_anchor && !typed.shift;
    switch (typed.key) {
        case Key::Backspace:
            return Erase(Before(m_caret), m_caret);
        case Key::Delete:
            return Erase(m_caret, After(m_caret));
        case Key::Left:
            return MoveTo(selected ? std::min(m_caret, m_anchor) : Before(m_caret), typed.shift);
        case Key::Right:
            return MoveTo(selected ? std::max(m_caret, m_anchor) : After(m_caret), typed.shift);
        case Key::Up:
        case Key::Down:
            if (multiline) MoveTo(Beside(m_caret, typed.key == Key::Down ? 1 : -1), typed.shift);
            return;
        case Key::Home:
            // The search starts before the caret, so that a caret at the start of a line stays
            // there. In the first line nothing is found, and npos + 1 is 0. At caret 0 the
            // subtraction would wrap around.
            return MoveTo(multiline && m_caret > 0 ? m_text.rfind('\n', m_caret - 1) + 1 : 0, typed.shift);
        case Key::End:
            // Without a further break, find gives npos, and the minimum turns it into the end of
            // the text.
            return MoveTo(std::min(m_text.find('\n', m_caret), m_text.size()), typed.shift);
        case Key::Return:
        case Key::KeypadEnter:
            if (multiline) return Insert("\n");
            // Comes first, so that a listener may select a field without having that undone here.
            Pointers::Select(nullptr);
            return onSubmit(std::string(m_text));
        case Key::Escape:
            return Pointers::Select(nullptr);
        default:
            return;
    }
}

void InputField::TakeCommand(const Typed& typed) {
    size_t from = std::min(m_caret, m_anchor), count = std::max(m_caret, m_anchor) - from;
    if (typed.key == Key::A) {
        // MoveTo keeps the anchor when it selects, so the selection runs from 0 to the end.
        m_anchor = 0;
        return MoveTo(m_text.size(), true);
    }
    if (typed.key == Key::V) return Insert(window::Clipboard());
    // With nothing selected, copying and cutting leave the clipboard as it is.
    if ((typed.key != Key::C && typed.key != Key::X) || count == 0) return;
    window::SetClipboard(m_text.substr(from, count));
    if (typed.key == Key::X) Insert("");
}

void InputField::LateStep() {
    if (m_editing && label) PlaceMarks();
}

void InputField::Slide(Vec2 way) {
    if (way == m_slide || !label) return;
    RectNode& rect = label->GetRect();
    // Takes back the old slide before applying the new one, so the label's own position isn't
    // lost. From 10, a slide of 30 leads to -20, and a slide of 0 back to 10.
    rect.SetAnchoredPosition(rect.AnchoredPosition() + m_slide - way);
    m_slide = way;
}

void InputField::PlaceMarks() {
    RectNode& rect = label->GetRect();
    if (!m_marks) {
        SceneObject& made = SceneObject::CreateElement("Marks", &rect);
        made.layer = label->Owner().layer;
        RectNode& over = *made.GetRect();
        // The same pivot, and anchors that span the whole label, give the marks the label's local
        // coordinates, so boxes from the layout fit without conversion.
        over.SetPivot(rect.Pivot());
        over.SetAnchorMin({0, 0});
        over.SetAnchorMax({1, 1});
        over.SetSizeDelta({0, 0});
        m_marks = made.Add<FieldMarks>();
        m_marks->raycastTarget = false;
    }
    label->UpdateLayout();
    Rect area = rect.LocalRect();
    const TextLayout& layout = label->Layout();
    // The composition begins at m_caret, and the visible caret stands behind it.
    int begin = UnitOf(m_caret), end = begin + Utf16Length(m_composition);
    TextLayout::Caret caret = layout.CaretAt(end, area);
    Rect line{caret.top.x, caret.top.y - caret.height, caretWidth, caret.height};

    // A long text slides along, so that the caret stays in the field.
    auto slide = [](float now, float size, float room, float low, float high) {
        // Moves no further than needed. With a room of 100 and a longer text, a caret from 150 to
        // 152 turns a slide of 0 into 52; when it goes back to 20, the slide becomes 20.
        return size <= room ? 0 : std::max(high - room, std::min(now, low));
    };
    Vec2 size = layout.Size(), low(line.x - area.x, line.y - area.y), high = low + Vec2(caretWidth, caret.height);
    Slide({slide(m_slide.x, size.x + caretWidth, area.width, low.x, high.x),
           multiline ? slide(m_slide.y, size.y, area.height, low.y, high.y) : 0});

    std::vector<FieldMarks::Box> boxes;
    if (m_composition.empty())
        for (Rect box : layout.BoxesOf(std::min(begin, UnitOf(m_anchor)), std::max(begin, UnitOf(m_anchor)), area))
            boxes.push_back({box, selectionColor.Packed()});
    // During a composition these boxes give the line along its lower edge; the selection isn't
    // shown then.
    for (Rect box : layout.BoxesOf(begin, end, area))
        boxes.push_back({{box.x, box.y, box.width, underline}, label->color.Packed()});
    // Visible in the first half of each second since the last edit or move: at 1.2 seconds yes, at
    // 1.7 no.
    if (std::fmod(World::Current().time.real - m_caretSince, 2 * blinkSeconds) < blinkSeconds)
        boxes.push_back({line, label->color.Packed()});
    m_marks->SetBoxes(std::move(boxes));
    // OnDeselect switches the marks off, and the next edit uses the same ones again.
    m_marks->SetEnabled(true);

    const Canvas* canvas = label->GetCanvas();
    Camera* camera = canvas ? canvas->EventCamera() : nullptr;
    auto onScreen = [&](Vec2 point) {
        Vec3 place = rect.ToWorld({point, 0});
        return Vec2(camera ? camera->WorldToScreen(place) : place);
    };
    // Worked out after Slide, so that it is the caret's place in the label's new position. Without
    // a camera, world coordinates serve as those of the screen.
    Vec2 from = onScreen({line.x, line.y}), to = onScreen({line.x + line.width, line.y + line.height});
    Input::SetTypingPlace({from.x, from.y, to.x - from.x, to.y - from.y});
}

// The property writes through SetText, so that caret, label and listeners follow; the field of the
// same name is m_text itself.
void InputField::Describe(TypeBuilder<InputField>& type) {
    type.Field<&InputField::label>()
        .Field<&InputField::placeholder>()
        .Field<&InputField::multiline>()
        .Field<&InputField::m_text>("text")
        .Property<&InputField::GetText, &InputField::SetText>("text")
        .Property<&InputField::Changes>("onValueChanged")
        .Property<&InputField::Ends>("onEndEdit")
        .Property<&InputField::Submits>("onSubmit");
}

}  // namespace engine
