#include "engine/core/Delegate.h"

#include <gtest/gtest.h>

using namespace engine;

// In DelegateTwin.cpp, with a class of the same name.
Delegate<std::string()> TwinsDelegate();

namespace {
struct Local {
    std::string Name() { return "this one"; }
} local;
}  // namespace

TEST(DelegateTest, LikeNamedClassesOfTwoSourcesAreTwo) {
    auto own = Delegate<std::string()>::Of<&Local::Name>(&local);
    EXPECT_EQ(own(), "this one");
    EXPECT_EQ(TwinsDelegate()(), "the other");
}
