#pragma once

#include "client/config/ConfigRow.h"
#include "engine/core/World.h"

namespace Orvex {

/// Plays the cut-scenes that the table ties to what happens in the game. So far to quests that are handed in.
class PlotAniMgr final : public engine::WorldModule {
public:
    static PlotAniMgr& Instance() { return engine::World::Current().Module<PlotAniMgr>(); }

    explicit PlotAniMgr(engine::World&) {}
    PlotAniMgr(const PlotAniMgr&) = delete;

    /// One that is still to be played.
    bool IsHaveTaskSubmitAnimation(int taskId);
    void ChechSubmitTaskPlayAni(int taskId);
    /// Of the cut-scene that runs; 0 without one.
    int CurID() const { return m_CurID; }

private:
    static ConfigRow SubmitRow(int taskId);
    void TryPlayerCutScene(const ConfigRow& row);
    engine::Routine Play(int id, engine::Ref<engine::SceneObject> scene);

    int m_CurID = 0;
};

}  // namespace Orvex
