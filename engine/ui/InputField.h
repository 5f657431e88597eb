#pragma once

#include <string>

#include "engine/core/Component.h"
#include "engine/core/Listeners.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"

namespace engine {

class FieldMarks;
struct Typed;

/// Takes typed text while it is selected: from the press on it until another place is pressed, Return or Escape.
class InputField : public Component, public PointerListener {
public:
    Ref<Text> label;           // shows the text
    Ref<Graphic> placeholder;  // shown while there is none
    /// Return begins a new line instead of ending the edit.
    bool multiline = false;
    /// Told the new text after each change.
    Listeners<void(const std::string&)> onValueChanged;
    /// Told the text when the edit ends.
    Listeners<void(const std::string&)> onEndEdit;
    /// Told the text when Return has ended the edit.
    Listeners<void(const std::string&)> onSubmit;

    /// Without what an input method is still putting together.
    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);

    // In bytes of the text. What lies between them is selected.
    size_t Caret() const { return m_caret; }
    size_t Anchor() const { return m_anchor; }

    uint32_t TakenEvents() const override { return Down | Click | Drag | Selection; }
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnUpdateSelected() override;
    void OnCreated() override { Show(); }
    void OnDisabled() override { OnDeselect(); }
    void LateStep() override;
    static void Describe(TypeBuilder<InputField>& type);

private:
    Listeners<void(const std::string&)> Changes() const { return onValueChanged; }
    Listeners<void(const std::string&)> Ends() const { return onEndEdit; }
    Listeners<void(const std::string&)> Submits() const { return onSubmit; }

    size_t Before(size_t place) const;
    size_t After(size_t place) const;
    /// The place a line higher or lower.
    size_t Beside(size_t place, int lines);
    size_t PlaceAt(const PointerEvent& event);
    size_t PlaceOf(int unit) const;
    int UnitOf(size_t place) const;

    void TakeTyped();
    void Take(const Typed& typed);
    void TakeKey(const Typed& typed);
    void TakeCommand(const Typed& typed);
    void FinishComposition();
    void MoveTo(size_t place, bool select);
    /// In place of what is selected.
    void Insert(std::string text);
    void Erase(size_t from, size_t to);
    void Replace(size_t from, size_t to, const std::string& with);
    void Show();
    void PlaceMarks();
    void Slide(Vec2 way);

    std::string m_text;
    size_t m_caret = 0, m_anchor = 0;
    std::string m_composition;  // of an input method, shown at the caret
    Ref<FieldMarks> m_marks;
    double m_caretSince = 0;  // it blinks from its last move on
    Vec2 m_slide{0};          // how far a long text is moved to the left and down
    bool m_editing = false;
};

}  // namespace engine
