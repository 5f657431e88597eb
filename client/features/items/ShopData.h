#pragma once

namespace Orvex {

/// The shops, which the scripts keep.
class ShopData {
public:
    /// Buys so many of a shop's item. Nothing before the scripts know shops.
    static void SendShoppingRequest(int id, int num);
};

}  // namespace Orvex
