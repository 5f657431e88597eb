#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// Flies from its caster and hits what it meets.
class Bullet : public engine::Component {
public:
    /// Ends now, wherever it is.
    void AutoEnd();
};

}  // namespace Orvex
