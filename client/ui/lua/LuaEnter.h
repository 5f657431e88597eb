#pragma once

#include "client/ui/lua/LuaInit.h"

namespace Orvex {

/// The bar of the way into the world.
class UILuaEnter final : public engine::Component {
public:
    engine::Ref<engine::RectNode> m_Fill, m_Thumb;  // the thumb may be missing
    float m_MaxProgress = 699;

    /// From 0 to 1.
    void SetProgress(float value);
    void OnCreated() override { SetProgress(0); }

    static void Describe(engine::TypeBuilder<UILuaEnter>& type);
};

/// Gets the scripts ready for the world and then enters it with the chosen role.
class LuaEnter final : public SlicedStart {
public:
    engine::Ref<UILuaEnter> EnterUI;
    float m_Param = 0.3f;  // the part of the bar that is the scripts'

    void DoLoad();

    static void Describe(engine::TypeBuilder<LuaEnter>& type);

protected:
    void SetProgress(float value) override;
    void InitEnd() override;
};

}  // namespace Orvex
