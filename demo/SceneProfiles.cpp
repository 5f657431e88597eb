#include <algorithm>

#include "client/features/player/OtherPlayerData.h"
#include "client/net/records/OtherPlayer.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"

/// What players learn of the travellers that they look at.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t fine = 0, unknown = 1;

template <class Record>
Record About(const SceneWorld::Being& being) {
    Record record;
    record.RoleID = being.id;
    return record;
}

MsgData_sOtherHumanBSInfoRet Basics(const SceneWorld::Being& being, const Tables& tables) {
    auto basics = About<MsgData_sOtherHumanBSInfoRet>(being);
    const MsgData_sSceneObjectEnterHuman& looks = being.looks;
    basics.RoleName = looks.RoleName;
    basics.Prof = looks.Prof;
    basics.Level = looks.Level;
    basics.HP = looks.CurHp;
    basics.MaxHP = looks.MaxHp;
    basics.Power = 120 * looks.Level;
    basics.Weapon = looks.Weapon;
    basics.FashionDress = looks.FashionDress;
    basics.Wing = looks.Wing;
    for (const char* column : {"dress", "arm"})
        basics.ItemEquipList.emplace_back().TID =
            static_cast<int32_t>(tables.Number("t_playerinfo", looks.Prof, column));
    basics.ItemEquipCount = static_cast<uint32_t>(basics.ItemEquipList.size());
    return basics;
}

MsgData_sOtherEquipPos Slots(int64_t role) {
    MsgData_sOtherEquipPos slots;
    slots.roleID = role;
    for (int32_t pos = 0; pos < 3; ++pos) {
        MsgData_sOtherEquipPosItem& slot = slots.items.emplace_back();
        slot.pos = pos;
        slot.level = 3 + pos;
    }
    slots.count = static_cast<uint32_t>(slots.items.size());
    return slots;
}

}  // namespace

void SceneWorld::TellAbout(GameLink& link, const Request& request) const {
    const auto asked = Unpacked<MsgData_cOtherHumanInfo>(request);
    auto being = std::ranges::find(m_beings, asked.RoleID, &Being::id);
    MsgData_sOtherHumanInfoRet answer;
    answer.Result = being != m_beings.end() && being->type == EnEntType_Player ? fine : unknown;
    link.Send(answer);
    if (answer.Result != fine) return;
    if (asked.Type & INFO_TYPE_BASIC) link.Send(Basics(*being, m_tables));
    if (asked.Type & INFO_TYPE_DETAIL) link.Send(About<MsgData_sOtherHumanXXInfoRet>(*being));
    if (asked.Type & INFO_TYPE_MOUNT) {
        auto mount = About<MsgData_sOtherMountInfoRet>(*being);
        mount.RideLevel = mount.RideSelect = 1;
        link.Send(mount);
    }
    if (asked.Type & INFO_TYPE_BODY_TOOL) link.Send(About<MsgData_sOtherBodyTool>(*being));
    if (asked.Type & INFO_TYPE_EQUIP_POS) link.Send(Slots(being->id));
}

}  // namespace demo
