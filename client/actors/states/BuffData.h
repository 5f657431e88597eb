#pragma once

#include <array>
#include <cstdint>

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

/// `buff_type` of a buff's row.
enum BuffCategory : int { EBBT_NEUTRAL, EBBT_POSITIVE, EBBT_NEGATIVE };

/// One buff as the server describes it.
struct BuffData {
    int64_t TargetID = 0;          // the actor that carries it
    int buffType = 0;              // its row
    int64_t BufferInstanceID = 0;  // its key everywhere
    int Life = 0;                  // milliseconds; 0 or less: until it is removed
    int Count = 0;
    std::array<int, 3> Param{};

    static void Describe(engine::TypeBuilder<BuffData>& type);
};

}  // namespace Orvex
