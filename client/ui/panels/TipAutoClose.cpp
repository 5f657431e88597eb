/*
 * Counts seconds down in a dialog and hides it at zero. Show opens the dialog through the panel
 * manager and hands the values to Init, after which FrameStep takes off the frame time and calls
 * Tell when the whole second changes. Tell writes the text and mirrors the seconds left into
 * PlayerData.
 */
#include "client/ui/panels/TipAutoClose.h"

#include "client/features/player/PlayerData.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {
constexpr const char* dialogName = "TipAutoClose";
}

void TipAutoClose::Show(int sec, const std::string& title, GetTimerNoteDelegate notecall) {
    auto* tip = dynamic_cast<TipAutoClose*>(MainPanelMgr::Instance()->ShowDialog(dialogName, true, 0));
    if (tip) tip->Init(sec, title, std::move(notecall));
}

void TipAutoClose::Init(int sec, const std::string&, GetTimerNoteDelegate notecall) {
    m_Count = static_cast<float>(sec);
    m_Runs = true;
    m_NoteCall = std::move(notecall);
    Tell(sec);
}

void TipAutoClose::Tell(int seconds) {
    m_LastSecond = seconds;
    PlayerData::Instance().ReviceHideLessTime = seconds;
    std::string text = m_NoteCall ? m_NoteCall(seconds) : "";
    if (Note) Note->text = text;
}

void TipAutoClose::FrameStep() {
    PanelBase::FrameStep();
    // While m_Runs holds, a hidden panel still counts. One that is shown again after its end gets
    // past this line and is hidden once more below.
    if (!m_Runs && !IsShown()) return;  // it may be brought back when it is over
    if (m_Count > 0) m_Count -= engine::World::Current().time.delta;
    // A long frame can carry m_Count below zero; this still gives 0, so the text function never
    // gets a negative second from here.
    int second = m_Count > 0 ? engine::ToInt(m_Count) : 0;
    if (second != m_LastSecond) Tell(second);
    if (m_Count > 0) return;
    m_Runs = false;
    MainPanelMgr::Instance()->HideDialog(dialogName, true);
    PlayerData::Instance().ReviceHideLessTime = 0;
}

void TipAutoClose::Describe(engine::TypeBuilder<TipAutoClose>& type) {
    type.Base<PanelBase>()
        .Field<&TipAutoClose::Note>()
        .Method<engine::Overload<>(&TipAutoClose::Show)>()
        .Method<engine::Overload<int, const std::string&, GetTimerNoteDelegate>(&TipAutoClose::Show)>()
        .Method<&TipAutoClose::Init>();
}

}  // namespace Orvex
