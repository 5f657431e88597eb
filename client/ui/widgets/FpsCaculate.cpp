/*
 * Counts frames over a span of real time and draws their mean rate, which stays on screen until
 * the next span ends and is 0 before the first has.
 */
#include "client/ui/widgets/FpsCaculate.h"

#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/device/Application.h"
#include "engine/text/Format.h"
#include "engine/ui/Ui.h"

namespace Orvex {

void FpsCaculate::OnCreated() { m_since = engine::RealNow(); }

void FpsCaculate::FrameStep() {
    ++m_frames;
    const double now = engine::RealNow();
    // Divides by the time that really passed, not by the interval: 31 frames in 0.52 seconds give
    // 59.62.
    if (now > m_since + static_cast<double>(interval)) {
        m_fps = m_frames / (now - m_since);
        m_since = now;
        m_frames = 0;
    }
    constexpr float size = 200, fromRight = 200, fromTop = 20;
    constexpr engine::Color red{1, 0, 0, 1};
    const auto width = static_cast<float>(engine::Application::ScreenWidth());
    engine::Ui::Current().DrawText(engine::Format("FPS:{0:0.00}", m_fps), {width - fromRight, fromTop, size, size}, 30,
                                   red);
}

void FpsCaculate::Describe(engine::TypeBuilder<FpsCaculate>& type) { type.Field<&FpsCaculate::interval>(); }

}  // namespace Orvex
