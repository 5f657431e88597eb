#pragma once

#include "engine/core/Component.h"

namespace engine {
class RectNode;
}

namespace Orvex {

/// Calls a function of the scripts until it says that it is done, in slices, so that a bar moves meanwhile.
class SlicedStart : public engine::Component {
protected:
    /// A global function by its name; without one there is nothing to wait for.
    engine::Routine Run(std::string step);
    /// From 0 to 1.
    virtual void SetProgress(float value) = 0;
    virtual void InitEnd() = 0;
};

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

/// Starts the game's scripts and then enters the login scene.
class LuaInit final : public SlicedStart {
public:
    engine::Ref<UILuaInit> InitUI;

    void OnStart() override;

    static void Describe(engine::TypeBuilder<LuaInit>& type);

protected:
    void SetProgress(float value) override;
    void InitEnd() override;
};

}  // namespace Orvex
