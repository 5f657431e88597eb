/*
 * Plays the poses in a cycle and queues the standing clip behind the one that runs; a tap before
 * its end is dropped.
 */
#include "client/ui/preview/RolePoses.h"

#include "client/core/LogMgr.h"

namespace Orvex {

void RolePoses::Next(engine::ClipPlayer* clips) {
    constexpr float fade = 0.2f;
    if (!clips || engine::Now() < m_lastActionOverTime) return;
    const auto first = clips->DefaultClip();
    LogMgr::Log("mAnimator.clip.name:{0}", first ? first->name : "");
    const std::string name = actionNames[actionNameIndex];
    // Moves on before the check, so a missing clip costs one tap and doesn't block the rest.
    actionNameIndex = (actionNameIndex + 1) % actionNames.size();
    if (!clips->Has(name)) return LogMgr::ErrorLog("没有找到 clip : " + name);
    m_lastActionOverTime = engine::Now() + clips->State(name)->Length();
    clips->CrossFade(name, fade);
    clips->QueueCrossFade(stand);
}

}  // namespace Orvex
