#pragma once

#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"
#include "engine/lua/Script.h"

namespace Orvex {

/// Lives through all scenes: calls the scripts' update function each frame, and hosts the routines of plain classes.
class MonoHelper final : public engine::Component {
public:
    /// The live one, made when there is none.
    static engine::Ref<MonoHelper> Instance();
    /// The scripts have started: their update function may be called.
    inline static engine::WorldValue<bool> LuaInit = false;

    void OnCreated() override;
    void FrameStep() override;

private:
    inline static engine::Ref<MonoHelper> instance;

    engine::lua::Table luaTbl;
    engine::lua::Function<void(engine::lua::Table)> luaUpdateFunc;
};

}  // namespace Orvex
