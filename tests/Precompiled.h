// On top of engine/Precompiled.h, for the tests.
#include <gtest/gtest.h>
