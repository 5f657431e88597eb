#pragma once

#include <cstdint>

#include "engine/core/Type.h"

namespace Orvex {

/// The role's currencies.
struct CurrencyType {
    enum : int {
        CURRENCY_TYPE_BIND_GOLD,
        CURRENCY_TYPE_UNBIND_GOLD,
        CURRENCY_TYPE_BIND_MONEY,
        CURRENCY_TYPE_UNBIND_MONEY,
        CURRENCY_TYPE_HONOR_MONEY,
        CURRENCY_TYPE_LingZhi_MONEY,
        CURRENCY_TYPE_CROSS_SCORE,
        CURRENCY_TYPE_GUILD_POINT,
        CURRENCY_TYPE_GLORY_POINTS,
        CURRENCY_TYPE_TRADE_GOLD,
        CURRENCY_TYPE_NUMBER,
    };

    /// The currency behind an attribute number of the server; -1 when it is none.
    static int GetCurrencyTypeFromStatType(int8_t type);

    static void Describe(engine::TypeBuilder<CurrencyType>& type);
};

}  // namespace Orvex
