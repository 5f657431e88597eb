/*
 * Divides the frames counted by the real time they took, at least half a second: 31 frames in 0.5
 * s give 62, kept as 620 tenths to compare with.
 */
#include "client/ui/widgets/UIFPS.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"

namespace Orvex {

void UIFPS::FrameStep() {
    if (!LogMgr::GMSwitch()) return;
    ++m_frames;
    double now = engine::RealNow(), passed = now - m_since;
    if (passed < interval) return;
    double rate = m_frames / passed;
    m_since = now;
    m_frames = 0;
    if (int tenths = engine::ToInt(rate * 10); std::exchange(m_tenths, tenths) != tenths)
        Raise(GE_FPS, EventParameter::Get(static_cast<float>(rate)));
}

}  // namespace Orvex
