#pragma once

#include <string>

#include "engine/core/Type.h"

namespace Orvex {

/// Numbers in Chinese numerals.
class NumGetString {
public:
    /// To two decimals, which follow without a point. Debts and more than 13 digits get an answer of their own.
    static std::string NumGetStr(double x);
    /// Digit by digit or, with units, as a whole number. What has other characters or, with units, more than 13 digits
    /// gives a text that says so.
    static std::string LowercaseGetCap(const std::string& s, bool withUnits);
    static std::string Reversion_Str(const std::string& s);

    static void Describe(engine::TypeBuilder<NumGetString>& type);
};

}  // namespace Orvex
