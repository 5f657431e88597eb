#pragma once

#include <string>

namespace Orvex {

/// An action of a body with its rank among the others, and what is heard with it.
struct ActionLevel {
    std::string strAction;
    char level = 0;
    std::string strSound, strSound2;
};

}  // namespace Orvex
