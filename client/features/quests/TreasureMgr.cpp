/*
 * Tells which treasures belong to a map and whether one of them can be handed in now, and sends
 * the hand-in requests. The server's messages fill `list`, while the map table is read on first
 * need and split into `mapIdsList`. IsHaveSubmitItem puts both together with the player's level
 * and the bag.
 */
#include "client/features/quests/TreasureMgr.h"

#include <algorithm>

#include "client/core/ParseNumber.h"
#include "client/features/items/BagDataLua.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "engine/core/Describe.h"
#include "engine/text/Split.h"

namespace Orvex {

TreasureMgr::TreasureMgr(engine::World&) { Hear<&TreasureMgr::OnZhenBaoGe>(GE_SC_ZhenBaoGe, this); }

void TreasureMgr::OnZhenBaoGe(const std::shared_ptr<MsgData_sZhenBaoGe>& message) {
    // Merges by id: a treasure that this message leaves out keeps its earlier entry. Each entry is
    // a new object, so a pointer that GetCurMsg gave out before keeps the old values.
    for (const MsgData_sZhenBaoGeList& treasure : message->list)
        list[treasure.id] = std::make_shared<MsgData_sZhenBaoGeList>(treasure);
    Raise(GE_CC_ZhenBaoGeUpdate, EventParameter::Get(message));
}

std::shared_ptr<MsgData_sZhenBaoGeList> TreasureMgr::GetCurMsg(int32_t id) const {
    auto found = list.find(id);
    return found == list.end() ? nullptr : found->second;
}

std::optional<std::vector<int32_t>> TreasureMgr::GetCurMapInfo(int32_t zhenbaoMapId) {
    if (!CacheExtConfig) {
        CacheExtConfig = ReadRows("t_zhenbaoMap");
        // A failed read leaves the cache empty, so the next call tries again.
        if (!CacheExtConfig) return std::nullopt;
        for (const auto& [number, row] : *CacheExtConfig) {
            std::vector<int32_t>& treasures = mapIdsList[row.Get<int32_t>("id")];
            const auto ids = row.Get<std::string>("zhenbaoID");
            // A text of "3#5#3" gives 3 and 5: repeats and parts that aren't numbers are skipped,
            // and the order stays.
            for (std::string_view part : engine::Split(ids, '#'))
                if (auto id = ParseNumber<int32_t>(part); id && !std::ranges::count(treasures, *id))
                    treasures.push_back(*id);
        }
    }
    auto found = mapIdsList.find(zhenbaoMapId);
    return found == mapIdsList.end() ? std::nullopt : std::optional(found->second);
}

bool TreasureMgr::CanSubmit(int32_t treasure) {
    constexpr int bag = 0;
    const ConfigRow row = GetTitleTable(treasure);
    const auto state = GetCurMsg(treasure);
    // The row and the state are tested before they are used. With a `maxSubmit` of 10, 9 handed in
    // still passes and 10 doesn't. The bag is searched for the number in `imgUrl`.
    return row && state && state->submitNum < row.Get<int32_t>("maxSubmit") &&
           BagDataLua::Instance().GetItemNumber(bag, row.Get<int32_t>("imgUrl")) > 0;
}

bool TreasureMgr::IsHaveSubmitItem(int32_t mapId) {
    // Has to come first: this call fills CacheExtConfig, which is dereferenced below.
    const auto treasures = GetCurMapInfo(mapId);
    if (!treasures) return false;
    auto map = CacheExtConfig->find(mapId);
    // The cache goes by the table's row key and the treasures by its `id` column, so finding one
    // doesn't prove the other.
    return map != CacheExtConfig->end() &&
           PlayerData::Instance().Attr().Level() >= map->second.Get<int32_t>("unlockLvl") &&
           std::ranges::any_of(*treasures, [this](int32_t treasure) { return CanSubmit(treasure); });
}

void TreasureMgr::Send_CS_ZhenBaoGeSubmit(int32_t mapId) {
    MsgData_cZhenBaoGeSubmit request;
    // An unknown map still sends a request, with an empty list and a count of 0.
    if (const auto treasures = GetCurMapInfo(mapId))
        for (int32_t treasure : *treasures) request.list.emplace_back().id = treasure;
    request.count = static_cast<uint32_t>(request.list.size());
    Send(request);
}
void TreasureMgr::Send_CS_ZhenBaoGeSpeItem(int32_t id, int32_t itemId) {
    Send<MsgData_cZhenBaoGeSpeItem>("", id, itemId);
}

void TreasureMgr::Describe(engine::TypeBuilder<TreasureMgr>& type) {
    type.Property<&TreasureMgr::Instance>()
        .Property<&TreasureMgr::list>()
        .Property<&TreasureMgr::Power>()
        .Method<&TreasureMgr::GetTitleTable>()
        .Method<&TreasureMgr::GetCurMsg>()
        .Method<&TreasureMgr::GetCurMapInfo>()
        .Method<&TreasureMgr::IsHaveSubmitItem>()
        .Method<&TreasureMgr::Send_CS_ZhenBaoGeSubmit>()
        .Method<&TreasureMgr::Send_CS_ZhenBaoGeSpeItem>();
}

}  // namespace Orvex
