#pragma once

#include "engine/math/Math.h"

namespace Orvex {

/// Takes the server's moves of one actor. Points are world x and z, angles radians.
class IMoveHandler {
public:
    virtual void OnMoveTo(engine::Vec2 from, engine::Vec2 to) = 0;
    virtual void OnChangeDir(float dir) = 0;
    virtual void OnMoveStop(engine::Vec2 stopPos, float stopDir) = 0;
    virtual void OnMonsterMoveTo(engine::Vec2 to) = 0;

protected:
    ~IMoveHandler() = default;
};

}  // namespace Orvex
