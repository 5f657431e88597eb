/*
 * Translates the server's attribute numbers into currencies through one table, which serves both
 * the C++ lookup and the map that scripts read.
 */
#include "client/core/CurrencyType.h"

#include <map>
#include <utility>

#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// Attribute 12, for example, gives CURRENCY_TYPE_UNBIND_MONEY, which is 3.
// CURRENCY_TYPE_GUILD_POINT has no entry. The keys are int8_t, so none can exceed 127.
constexpr std::pair<int8_t, int> currencies[] = {
    {10, CurrencyType::CURRENCY_TYPE_BIND_GOLD},     {11, CurrencyType::CURRENCY_TYPE_UNBIND_GOLD},
    {13, CurrencyType::CURRENCY_TYPE_BIND_MONEY},    {51, CurrencyType::CURRENCY_TYPE_HONOR_MONEY},
    {54, CurrencyType::CURRENCY_TYPE_LingZhi_MONEY}, {12, CurrencyType::CURRENCY_TYPE_UNBIND_MONEY},
    {62, CurrencyType::CURRENCY_TYPE_CROSS_SCORE},   {86, CurrencyType::CURRENCY_TYPE_GLORY_POINTS},
    {112, CurrencyType::CURRENCY_TYPE_TRADE_GOLD},
};

std::map<int, int> StatTypeToCurrencyType() { return {std::begin(currencies), std::end(currencies)}; }

}  // namespace

int CurrencyType::GetCurrencyTypeFromStatType(int8_t type) {
    for (auto& [stat, currency] : currencies)
        if (stat == type) return currency;
    // Not 0, since that is CURRENCY_TYPE_BIND_GOLD.
    return -1;
}

void CurrencyType::Describe(engine::TypeBuilder<CurrencyType>& type) {
    type.Constants<decltype(CURRENCY_TYPE_NUMBER)>()
        .Method<&CurrencyType::GetCurrencyTypeFromStatType>()
        .Property<&StatTypeToCurrencyType>();
}

}  // namespace Orvex
