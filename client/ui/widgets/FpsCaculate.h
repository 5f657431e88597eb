#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// Writes the frames a second into the upper right corner of the screen.
class FpsCaculate final : public engine::Component {
public:
    float interval = 0.5f;  // seconds of real time

    void OnCreated() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<FpsCaculate>& type);

private:
    double m_since = 0;
    int m_frames = 0;
    double m_fps = 0;
};

}  // namespace Orvex
