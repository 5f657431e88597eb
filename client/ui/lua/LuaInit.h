#pragma once

#include "engine/core/Component.h"
#include "engine/lua/Script.h"

namespace engine {
class RectNode;
}

namespace Orvex {

/// The bar that shows how far the scripts have started.
class UILuaInit final : public engine::Component {
public:
    engine::Ref<engine::RectNode> Progress;
    float ProgresXStart = 0, ProgresXEnd = 828;

    /// From 0 to 1.
    void SetProgress(float value);
    void OnCreated() override { SetProgress(0); }

    static void Describe(engine::TypeBuilder<UILuaInit>& type);
};

/// Starts the game's scripts in slices, so that the bar moves meanwhile, and then enters the login scene.
class LuaInit final : public engine::Component {
public:
    engine::Ref<UILuaInit> InitUI;

    void OnStart() override;

    static void Describe(engine::TypeBuilder<LuaInit>& type);

private:
    engine::Routine Run();
    void InitEnd();

    engine::lua::LuaFunction<bool()> m_LuaInitCall{"InitGame", true};  // without one there is nothing to wait for
    engine::lua::LuaFunction<float()> m_LuaGetInitProCall{"GetInitProgress"};
    engine::lua::LuaFunction<void()> m_PlayVideoAtBeginningGameCall{"VideoPlayerManager.PlayVideoAtBeginningGame"};
};

}  // namespace Orvex
