#pragma once

#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

/// How many other players are shown, and how near they must be.
class PlayerDisplayMgr : public engine::Component {
public:
    inline static engine::WorldValue<int> MAX_SHOW_NUM = 10;
    inline static engine::WorldValue<int> MAX_SHOW_RADUIS = 8;
    /// From here on players are hidden unranked.
    inline static engine::WorldValue<int> MAX_VISIBLE_RADUIS = 30;
    inline static engine::WorldValue<int> MAX_VISIBLE_NUM = 30;
};

}  // namespace Orvex
