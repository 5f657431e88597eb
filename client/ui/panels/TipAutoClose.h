#pragma once

#include <functional>
#include <string>

#include "client/ui/panels/PanelBase.h"
#include "engine/ui/Text.h"

namespace Orvex {

/// A note that counts down and then closes by itself. It goes on while a panel hides it.
class TipAutoClose final : public PanelBase {
public:
    /// The text for so many seconds left; it is asked at the start, at each second and at the end, for 0.
    using GetTimerNoteDelegate = std::function<std::string(int seconds)>;

    using PanelBase::Show;
    static void Show(int sec, const std::string& title, GetTimerNoteDelegate notecall);
    void Init(int sec, const std::string& title, GetTimerNoteDelegate notecall);

    engine::Ref<engine::Text> Note;

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<TipAutoClose>& type);

private:
    void Tell(int seconds);

    float m_Count = 0;  // seconds left
    int m_LastSecond = 0;
    bool m_Runs = false;
    GetTimerNoteDelegate m_NoteCall;
};

}  // namespace Orvex
