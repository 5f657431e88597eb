/*
 * Hands a purchase to the scripts' shop model, and does nothing when there is no script
 * environment or no such function.
 */
#include "client/features/items/ShopData.h"

#include "engine/lua/Script.h"

namespace Orvex {

void ShopData::SendShoppingRequest(int id, int num) {
    using engine::lua::Table;
    auto* scripts = engine::lua::Environment::Current();
    if (!scripts) return;
    const Table model(scripts->Find("ModelManager.ShopModel"));
    const engine::lua::Function<void(Table, int, int)> buy(model.Get<engine::lua::Value>("SendShoppingRequest"));
    // The model goes first, as Lua's self.
    if (buy) buy(model, id, num);
}

}  // namespace Orvex
