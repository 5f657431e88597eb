#include "client/ui/panels/TipAutoClose.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/features/player/PlayerData.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/core/World.h"

namespace Orvex {

void TipAutoClose::Show(int sec, const std::string&, GetTimerNoteDelegate notecall) {
    engine::Ref<TipAutoClose> tip;
    for (auto* open : engine::World::Current().All<TipAutoClose>()) tip = open;
    if (!tip)
        if (auto panel = CoreEntry::gResLoader()->LoadResource("UI/Prefabs/TipAutoClose"))
            tip = engine::Instantiate(panel->Root()).Get<TipAutoClose>();
    if (!tip) return;
    tip->m_Count = static_cast<float>(sec);
    tip->m_NoteCall = std::move(notecall);
    tip->Tell(sec);
}

void TipAutoClose::Tell(int seconds) {
    m_LastSecond = seconds;
    PlayerData::Instance().ReviceHideLessTime = seconds;
    std::string text = m_NoteCall ? m_NoteCall(seconds) : "";
    if (Note) Note->text = text;
}

void TipAutoClose::FrameStep() {
    if (m_Count > 0) m_Count -= engine::World::Current().time.delta;
    int second = m_Count > 0 ? static_cast<int>(m_Count) : 0;
    if (second != m_LastSecond) Tell(second);
    if (m_Count <= 0) engine::Destroy(Owner());
}

void TipAutoClose::Describe(engine::TypeBuilder<TipAutoClose>& type) { type.Field<&TipAutoClose::Note>(); }

}  // namespace Orvex
