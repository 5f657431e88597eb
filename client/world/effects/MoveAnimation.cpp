/*
 * Runs an object's clip player only while a scene is loading or one of the renderers below the
 * object is visible.
 */
#include "client/world/effects/MoveAnimation.h"

#include <algorithm>

#include "client/core/CoreEntry.h"
#include "client/world/SceneMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/render/Renderer.h"

namespace Orvex {

void MoveAnimation::OnStart() {
    ani = Owner().Get<engine::ClipPlayer>();
    auto found = Owner().GetInTree<engine::Renderer>(true);
    renders.assign(found.begin(), found.end());
}

void MoveAnimation::FrameStep() {
    if (!ani) return;
    // The renderers were gathered once at the start. Destroyed ones are skipped, and with none
    // left the player runs during loading alone.
    ani->SetEnabled(CoreEntry::gSceneMgr()->IsLoading() ||
                    std::ranges::any_of(renders, [](const auto& r) { return r && r->IsVisible(); }));
}

}  // namespace Orvex
