#pragma once

#include <cstdint>
#include <string>

#include "engine/core/World.h"
#include "engine/lua/Script.h"

namespace Orvex {

/// The role's bag, which the scripts keep in "ModelManager.BagDataModel". Each question is a method there, of the same
/// name; what the scripts lack gives an empty answer and is looked for again.
class BagDataLua final : public engine::WorldModule {
public:
    using Table = engine::lua::Table;

    static BagDataLua& Instance() { return engine::World::Current().Module<BagDataLua>(); }

    explicit BagDataLua(engine::World&) {}
    BagDataLua(const BagDataLua&) = delete;

    /// True while there is no such model.
    bool IsInvalid();

    std::string GetEquipName(int equipPos) { return Ask(m_GetEquipName, equipPos); }
    std::string GetChatDataItemInfoString(int bag, int pos) { return Ask(m_GetChatDataItemInfoString, bag, pos); }
    int GetItemNumber(int bag, int pos) { return Ask(m_GetItemNumber, bag, pos); }
    Table GetItemInfo(int bag, int pos) { return Ask(m_GetItemInfo, bag, pos); }
    Table GetItemInfoByUID(int64_t uid) { return Ask(m_GetItemInfoByUID, uid); }
    int GetEquipCurGroupNum(int groupId) { return Ask(m_GetEquipCurGroupNum, groupId); }
    /// Seconds until the item may be used.
    float GetItemInfoCD(int64_t uid) { return Ask(m_GetItemInfoCD, uid); }
    /// One in the bag.
    Table GetPotion() { return Ask(m_GetPotion); }
    /// The one to drink.
    Table GetPropPotion() { return Ask(m_GetPropPotion); }
    void SendUseItemRequest(int bag, int pos, int count, int xuanZiID) {
        Ask(m_SendUseItemRequest, bag, pos, count, xuanZiID);
    }
    /// The item to buy when there is none; 0: none.
    int GetBuyPotionID() { return Ask(m_GetBuyPotionID); }

private:
    template <class F>
    struct Method;
    template <class R, class... A>
    struct Method<R(A...)> {
        const char* name;
        engine::lua::Function<R(Table, A...)> function;
    };

    template <class R, class... A>
    R Ask(Method<R(A...)>& method, A... arguments) {
        if (IsInvalid()) return R();
        if (!method.function) {
            method.function = engine::lua::Function<R(Table, A...)>(m_Model.Get<engine::lua::Value>(method.name));
            method.function.name = method.name;
        }
        return method.function(m_Model, arguments...);
    }

    Table m_Model;
    Method<std::string(int)> m_GetEquipName{"GetEquipName", {}};
    Method<std::string(int, int)> m_GetChatDataItemInfoString{"GetChatDataItemInfoString", {}};
    Method<int(int, int)> m_GetItemNumber{"GetItemNumber", {}};
    Method<Table(int, int)> m_GetItemInfo{"GetItemInfo", {}};
    Method<Table(int64_t)> m_GetItemInfoByUID{"GetItemInfoByUID", {}};
    Method<int(int)> m_GetEquipCurGroupNum{"GetEquipCurGroupNum", {}};
    Method<float(int64_t)> m_GetItemInfoCD{"GetItemInfoCD", {}};
    Method<Table()> m_GetPotion{"GetPotion", {}};
    Method<Table()> m_GetPropPotion{"GetPropPotion", {}};
    Method<void(int, int, int, int)> m_SendUseItemRequest{"SendUseItemRequest", {}};
    Method<int()> m_GetBuyPotionID{"GetBuyPotionID", {}};
};

}  // namespace Orvex
