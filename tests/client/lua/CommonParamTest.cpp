/*
 * Checks that CommonParam gives back the value set last, in its own type, and that copies are
 * independent.
 */
#include "client/ui/lua/CommonParam.h"

#include <gtest/gtest.h>

#include "tests/support/engine/TestWorld.h"

using Orvex::CommonParam;

TEST(CommonParamTest, ANodeIsNoFlag) {
    TestWorld world;
    engine::Node& node = engine::SceneObject::Create("a").GetNode();
    CommonParam param;
    // A pointer converts to bool implicitly in C++, so an overload for bool could swallow the
    // node; the same holds for the text literal below.
    param.SetValue(&node);
    EXPECT_EQ(param.GetValue().As<engine::Node*>(), &node);
}

TEST(CommonParamTest, TheLastValueSetCounts) {
    CommonParam param;
    EXPECT_EQ(param.GetValue().As<std::string>(), "NoValue");
    param.SetValue(3);
    param.SetValue(2.5f);
    EXPECT_EQ(param.GetValue().As<float>(), 2.5f);
    param.SetValue("a");
    CommonParam copy = param;
    copy.SetValue(7);
    EXPECT_EQ(copy.GetValue().As<int>(), 7);
    EXPECT_EQ(copy.mObjValue.As<std::string>(), "a");
    EXPECT_EQ(param.GetValue().As<std::string>(), "a");
    param.SetValue(true);
    EXPECT_TRUE(param.GetValue().As<bool>());
    // A type that matches no stored value reads like a parameter never set.
    param.mValueType = static_cast<Orvex::ValueType>(9);
    EXPECT_EQ(param.GetValue().As<std::string>(), "NoValue");
}
