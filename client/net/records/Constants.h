/*
 * Turns each GROUP of Constants.def into a struct of int32_t constants, with a Describe that is
 * only declared here.
 */
#pragma once

#include <cstdint>

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

#define GROUP(group) \
    struct group {   \
        static void Describe(engine::TypeBuilder<group>& type);
#define VALUE(name, value) static constexpr int32_t name = value;
#define END \
    }       \
    ;
#include "client/net/records/Constants.def"
#undef GROUP
#undef VALUE
#undef END

}  // namespace Orvex
