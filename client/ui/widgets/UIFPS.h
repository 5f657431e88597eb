#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// Counts the frames a second while the GM switch is on, and raises GE_FPS when their tenths have changed.
class UIFPS final : public engine::Component {
public:
    void FrameStep() override;

private:
    static constexpr double interval = 0.5;  // seconds of real time

    double m_since = 0;
    int m_frames = 0;
    int m_tenths = 0;
};

}  // namespace Orvex
