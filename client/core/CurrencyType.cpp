#include "client/core/CurrencyType.h"

#include <utility>

#include "engine/core/Describe.h"

namespace Orvex {

int CurrencyType::GetCurrencyTypeFromStatType(int8_t type) {
    static constexpr std::pair<int8_t, int> StatTypeToCurrencyType[] = {
        {10, CURRENCY_TYPE_BIND_GOLD},   {11, CURRENCY_TYPE_UNBIND_GOLD},   {13, CURRENCY_TYPE_BIND_MONEY},
        {51, CURRENCY_TYPE_HONOR_MONEY}, {54, CURRENCY_TYPE_LingZhi_MONEY}, {12, CURRENCY_TYPE_UNBIND_MONEY},
        {62, CURRENCY_TYPE_CROSS_SCORE}, {86, CURRENCY_TYPE_GLORY_POINTS},  {112, CURRENCY_TYPE_TRADE_GOLD},
    };
    for (auto& [stat, currency] : StatTypeToCurrencyType)
        if (stat == type) return currency;
    return -1;
}

void CurrencyType::Describe(engine::TypeBuilder<CurrencyType>& type) {
    type.Name("Orvex.CurrencyType")
        .Constant("CURRENCY_TYPE_BIND_GOLD", CURRENCY_TYPE_BIND_GOLD)
        .Constant("CURRENCY_TYPE_UNBIND_GOLD", CURRENCY_TYPE_UNBIND_GOLD)
        .Constant("CURRENCY_TYPE_BIND_MONEY", CURRENCY_TYPE_BIND_MONEY)
        .Constant("CURRENCY_TYPE_UNBIND_MONEY", CURRENCY_TYPE_UNBIND_MONEY)
        .Constant("CURRENCY_TYPE_HONOR_MONEY", CURRENCY_TYPE_HONOR_MONEY)
        .Constant("CURRENCY_TYPE_LingZhi_MONEY", CURRENCY_TYPE_LingZhi_MONEY)
        .Constant("CURRENCY_TYPE_CROSS_SCORE", CURRENCY_TYPE_CROSS_SCORE)
        .Constant("CURRENCY_TYPE_GUILD_POINT", CURRENCY_TYPE_GUILD_POINT)
        .Constant("CURRENCY_TYPE_GLORY_POINTS", CURRENCY_TYPE_GLORY_POINTS)
        .Constant("CURRENCY_TYPE_TRADE_GOLD", CURRENCY_TYPE_TRADE_GOLD)
        .Constant("CURRENCY_TYPE_NUMBER", CURRENCY_TYPE_NUMBER)
        .Method<&CurrencyType::GetCurrencyTypeFromStatType>("GetCurrencyTypeFromStatType");
}

}  // namespace Orvex
