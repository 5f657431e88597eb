/*
 * Keeps a text in which some stretches stand for other data. AddExtraInfo appends a stretch and
 * notes its place, OnValueChange moves or drops the noted places as the player edits, and
 * GetSendText swaps in the data. The places hold only for m_LastText, so both must change
 * together.
 */
#include "client/ui/widgets/ChatInput.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/ui/InputField.h"

namespace Orvex {

void ChatInput::OnCreated() {
    if (auto* field = Owner().Get<engine::InputField>())
        field->onValueChanged.Add(engine::Delegate<void(const std::string&)>::Of<&ChatInput::OnValueChange>(this));
}

void ChatInput::AddExtraInfo(const std::string& show, const std::string& data) {
    if (show.empty()) return;  // nobody could see what is sent
    const int start = engine::Utf16Length(m_LastText);
    m_SendInfo.push_back({start, start + engine::Utf16Length(show), data});
    // Set before the field is, so that OnValueChange finds no difference if the field reports this
    // text.
    m_LastText += show;
    if (auto* field = Owner().Get<engine::InputField>()) field->SetText(m_LastText);
}

void ChatInput::OnValueChange(const std::string& text) {
    if (text == m_LastText) return;
    const std::u16string before = engine::ToUtf16(m_LastText), after = engine::ToUtf16(text);
    m_LastText = text;
    // What is the same at both ends was not edited.
    const size_t shorter = std::min(before.size(), after.size());
    const auto begin =
        std::mismatch(before.begin(), before.begin() + static_cast<std::ptrdiff_t>(shorter), after.begin());
    const auto sameBegin = begin.first - before.begin();
    // The end may only match what the beginning has left over. From "aa" to "aaa" the beginning
    // takes both units, rest is 0 and the edit is an insertion at 2.
    const auto rest = static_cast<std::ptrdiff_t>(shorter) - sameBegin;
    const auto end = std::mismatch(before.rbegin(), before.rbegin() + rest, after.rbegin());
    const auto editEnd = before.rend() - end.first;

    const int longer = static_cast<int>(after.size()) - static_cast<int>(before.size());
    // Take an item at 3 to 6: a unit typed at 0 moves it to 4 to 7, one typed at 4 drops it.
    std::erase_if(m_SendInfo, [&](ExtraInfo& item) {
        if (item.EndIndex <= sameBegin) return false;
        if (item.StartIndex < editEnd) return true;
        item.StartIndex += longer;
        item.EndIndex += longer;
        return false;
    });
}

std::string ChatInput::GetSendText() const {
    const std::u16string shown = engine::ToUtf16(m_LastText);
    std::string text;
    size_t sent = 0;
    auto sendUpTo = [&](size_t end) { text += engine::FromUtf16(std::u16string_view(shown).substr(sent, end - sent)); };
    // Needs items in order and without overlap. "hi [A]!" with the data "#7" at 3 to 6 gives "hi
    // #7!".
    for (const ExtraInfo& item : m_SendInfo) {
        sendUpTo(static_cast<size_t>(item.StartIndex));
        text += item.ExtraData;
        sent = static_cast<size_t>(item.EndIndex);
    }
    sendUpTo(shown.size());
    return text;
}

void ChatInput::Describe(engine::TypeBuilder<ChatInput>& type) {
    type.Method<&ChatInput::OnValueChange>().Method<&ChatInput::AddExtraInfo>().Method<&ChatInput::GetSendText>();
}

}  // namespace Orvex
