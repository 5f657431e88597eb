#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"

namespace Orvex {

/// An item in a typed text. Places are UTF-16 units.
struct ExtraInfo {
    int StartIndex = 0, EndIndex = 0;
    std::string ExtraData;  // sent in place of what is shown
};

/// Beside an input field: puts items into the text, which the player sees and edits as short words.
class ChatInput final : public engine::Component {
public:
    /// At the end of the text, wherever the caret is.
    void AddExtraInfo(const std::string& show, const std::string& data);
    /// The text with the data of all items that nobody has touched.
    std::string GetSendText() const;
    /// The field tells it by itself.
    void OnValueChange(const std::string& text);

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<ChatInput>& type);

private:
    std::string m_LastText;
    std::vector<ExtraInfo> m_SendInfo;  // in the order of the text
};

}  // namespace Orvex
