#pragma once

#include <string>

#include "engine/core/Component.h"
#include "engine/core/Listeners.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"

namespace engine {

/// Takes typed text while it is selected: from the click on it until another place is clicked, Return or Escape.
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

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);

    uint32_t TakenEvents() const override { return Click | Selection; }
    void OnPointerClick(const PointerEvent& event) override;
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
    void Replace(size_t from, size_t to, const std::string& with);
    void Show();
    void PlaceCaret();
    void Slide(float way);

    std::string m_text;
    size_t m_caret = 0;  // in bytes
    Ref<Image> m_caretImage;
    double m_caretSince = 0;  // it blinks from its last move on
    float m_slide = 0;        // how far a long line is moved to the left
    bool m_editing = false;
};

}  // namespace engine
