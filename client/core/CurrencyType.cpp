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
    type.Constants<decltype(CURRENCY_TYPE_NUMBER)>().Method<&CurrencyType::GetCurrencyTypeFromStatType>();
}

}  // namespace Orvex
