/*
 * Plays cues along a clock that FrameStep advances at its end. Play builds a fresh Run, FrameStep
 * begins, steps and ends its cues, and Stop ends those still active. Since a cue may stop or
 * restart the player, m_run is compared with the local run after each call.
 */
#include "engine/timeline/CuePlayer.h"

#include <algorithm>
#include <utility>

#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace engine {

void CuePlayer::Play() {
    Stop();
    auto run = std::make_shared<Run>();
    run->cues = MakeCues();
    // Cues with the same start keep the order that MakeCues gave them.
    std::ranges::stable_sort(run->cues, {}, [](const auto& cue) { return cue->start; });
    m_run = std::move(run);
    m_time = 0;
}

void CuePlayer::Stop() {
    // m_run and `active` are emptied first, so a cue that calls Stop from its End isn't ended
    // twice.
    auto run = std::exchange(m_run, nullptr);
    if (!run) return;
    for (Cue* cue : std::exchange(run->active, {})) World::Guarded(World::Hook{*this, "End"}, [&] { cue->End(); });
}

float CuePlayer::End(const Run& run) const {
    float end = duration;
    if (end <= 0)
        for (const auto& cue : run.cues) end = std::max(end, cue->start + cue->duration);
    return end;
}

void CuePlayer::FrameStep() {
    const auto run = m_run;  // keeps the cues while one of them ends the run
    if (!run) return;
    auto goesOn = [&](const char* name, auto&& call) {
        World::Guarded(World::Hook{*this, name}, call);
        return m_run == run;
    };
    while (run->next < run->cues.size() && run->cues[run->next]->start <= m_time) {
        Cue* cue = run->cues[run->next++].get();
        run->active.push_back(cue);
        if (!goesOn("Begin", [&] { cue->Begin(); })) return;
    }
    for (size_t i = 0; i < run->active.size();) {
        Cue* cue = run->active[i];
        if (!goesOn("Step", [&] { cue->Step(m_time - cue->start); })) return;
        // A cue of duration 0 gets its Begin, one Step and its End in the same frame.
        if (m_time < cue->start + cue->duration) {
            ++i;
            continue;
        }
        run->active.erase(run->active.begin() + static_cast<std::ptrdiff_t>(i));
        if (!goesOn("End", [&] { cue->End(); })) return;
    }
    if (m_time >= End(*run)) return Stop();
    m_time += World::Current().time.delta;
}

void CuePlayer::Describe(TypeBuilder<CuePlayer>& type) {
    type.Field<&CuePlayer::duration>()
        .Method<&CuePlayer::Play>()
        .Method<&CuePlayer::Stop>()
        .Property<&CuePlayer::IsPlaying>()
        .Property<&CuePlayer::RunningTime>();
}

}  // namespace engine
