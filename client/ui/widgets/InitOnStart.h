#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// Fills the looping list on its object when it starts.
class InitOnStart final : public engine::Component {
public:
    void OnStart() override;
};

}  // namespace Orvex
