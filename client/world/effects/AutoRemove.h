#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// Destroys its object after a while.
class AutoRemove final : public engine::Component {
public:
    float Delay = 2;  // seconds

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<AutoRemove>& type);

private:
    float m_passed = 0;
};

}  // namespace Orvex
