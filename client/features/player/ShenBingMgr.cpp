/*
 * Keeps the server's latest weapon record and passes it on to the client's own listeners. The
 * handlers are bound in the constructor, so the module must have been made before the server's
 * messages can reach it. A changed model is stored in PlayerData and not here; the requests change
 * nothing locally.
 */
#include "client/features/player/ShenBingMgr.h"

#include <cmath>

#include "client/config/ConfigDataMgr.h"
#include "client/config/ItemDataConfig.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Appearance.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

ShenBingMgr::ShenBingMgr(engine::World&) {
    Hear<&ShenBingMgr::OnInfo>(GE_SC_MagicWeaponInfo, this);
    Hear<&ShenBingMgr::OnChangeModel>(GE_SC_MagicWeaponChangeModel, this);
}

// The record is stored before the event is raised, so a listener that reads `info` finds the new
// one. Both share one object.
void ShenBingMgr::OnInfo(const std::shared_ptr<MsgData_sMagicWeaponInfo>& weapon) {
    info = weapon;
    Raise(GE_CC_MagicWeaponInfo, EventParameter::Get(weapon));
}

// A level of 0 or less leaves the present weapon as it is.
void ShenBingMgr::OnChangeModel(const MsgData_sMagicWeaponChangeModel& change) {
    if (change.level > 0) PlayerData::Instance().ShenBingId = change.level;
}

int ShenBingMgr::GetShenBingModelId(int id) {
    return ConfigDataMgr::Instance().BagItem().GetShenBingConfig(id).Get<int>("model");
}
int ShenBingMgr::GetShenBingSkinModelID(int id) {
    return ConfigDataMgr::Instance().BagItem().GetShenBingSkinConfig(id).Get<int>("model");
}

void ShenBingMgr::Send_CS_MagicWeaponLevelUp(int autoBuy) { Send<MsgData_cMagicWeaponLevelUp>("", autoBuy); }
void ShenBingMgr::Send_CS_MagicWeaponChangeModel(int level) { Send<MsgData_cMagicWeaponChangeModel>("", level); }

// The counter lives inside the returned function, so each maker counts by itself: prefix "a" and
// start 5 give "a5", then "a6".
std::function<std::string()> ShenBingMgr::SerialMaker(const std::string& prefix, int start) {
    return [prefix, next = int64_t{start}]() mutable { return prefix + std::to_string(next++); };
}

// Tries the units from the largest down. 1572864 bytes are about 0.001 GB, which is under 0.6, but
// 1.5 MB, so "1.5 MB" is given. 700 bytes give "0.68 KB", while 600 are under 0.6 KB and stay "600
// Byte", as do 0 and negative sizes.
std::string ShenBingMgr::ParseUnitOfByte(int64_t size) {
    constexpr float least = 0.6f;
    constexpr std::pair<int, const char*> units[] = {{30, "{0} GB"}, {20, "{0} MB"}, {10, "{0} KB"}};
    for (auto [power, text] : units) {
        const float count = std::ldexp(static_cast<float>(size), -power);
        // Rounds to hundredths: 0.6836 becomes 68.36, then 68, then 0.68.
        if (count >= least) return engine::Format(text, std::nearbyint(count * 100.0) / 100);
    }
    return engine::Format("{0} Byte", size);
}

void ShenBingMgr::Describe(engine::TypeBuilder<ShenBingMgr>& type) {
    type.Property<&ShenBingMgr::Instance>()
        .Property<&ShenBingMgr::info>()
        .Property<&ShenBingMgr::Power>()
        .Method<&ShenBingMgr::GetShenBingModelId>()
        .Method<&ShenBingMgr::GetShenBingSkinModelID>()
        .Method<&ShenBingMgr::Send_CS_MagicWeaponLevelUp>()
        .Method<&ShenBingMgr::Send_CS_MagicWeaponChangeModel>()
        .Method<&ShenBingMgr::SerialMaker>()
        .Method<&ShenBingMgr::ParseUnitOfByte>();
}

}  // namespace Orvex
