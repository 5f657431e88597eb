/*
 * Answers a look at another player with the records that the bits of the request's Type ask for.
 * TellAbout finds the being and sends the result first; About makes each record and sets its id.
 * For a traveller, Basics and Slots fill in the gear from the tables and from fixed numbers, while
 * for a real role the server adds gear and mount.
 */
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
    // The records spell this field in two ways, and the compiler keeps the branch that fits the
    // record.
    if constexpr (requires { record.RoleID; })
        record.RoleID = being.id;
    else
        record.roleID = being.id;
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
    // Follows from the level alone: level 10 gives 1200.
    basics.Power = 120 * looks.Level;
    basics.GuildName = looks.GuildName;
    basics.Dress = looks.Dress;
    basics.Weapon = looks.Weapon;
    basics.ShenBing = looks.ShenBin;
    basics.FashionDress = looks.FashionDress;
    basics.Wing = looks.Wing;
    basics.MoveSpeed = looks.Speed / 1000;
    // For a real role TellAbout has the server add the gear afterwards; the rest is for
    // travellers.
    if (being.isRole) return basics;
    const auto number = [&](const char* table, int32_t row, const char* column) {
        return static_cast<int32_t>(tables.Number(table, row, column));
    };
    // If the profession has an atk of 20 and the two pieces 5 and 10, Att becomes 35. Def is added
    // up from the pieces alone.
    basics.Att = number("t_playerinfo", looks.Prof, "atk");
    for (const char* column : {"dress", "arm"}) {
        const int32_t piece = number("t_playerinfo", looks.Prof, column);
        basics.ItemEquipList.emplace_back().TID = piece;
        basics.Att += number("t_equip", piece, "atk");
        basics.Def += number("t_equip", piece, "def");
    }
    basics.ItemEquipCount = static_cast<uint32_t>(basics.ItemEquipList.size());
    return basics;
}

/// A traveller's.
MsgData_sOtherEquipPos Slots(const SceneWorld::Being& being) {
    auto slots = About<MsgData_sOtherEquipPos>(being);
    // Gives positions 0, 1 and 2 the levels 3, 4 and 5.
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
    // Whether the being is here is not asked, so a role that has left is still found through the
    // being that Follow keeps.
    answer.Result = being != m_beings.end() && being->type == EnEntType_Player ? fine : unknown;
    link.Send(answer);
    if (answer.Result != fine) return;
    auto basics = Basics(*being, m_tables);
    auto slots = being->isRole ? About<MsgData_sOtherEquipPos>(*being) : Slots(*being);
    // Has to run before anything below is sent, as it is handed both records, whichever of them
    // was asked for.
    if (being->isRole) m_server.TellGear(being->id, basics, slots);
    if (asked.Type & INFO_TYPE_BASIC) link.Send(basics);
    if (asked.Type & INFO_TYPE_DETAIL) link.Send(About<MsgData_sOtherHumanXXInfoRet>(*being));
    if (asked.Type & INFO_TYPE_MOUNT) {
        auto mount = About<MsgData_sOtherMountInfoRet>(*being);
        if (being->isRole)
            m_server.TellMount(being->id, mount);
        else
            mount.RideLevel = mount.RideSelect = 1;
        link.Send(mount);
    }
    if (asked.Type & INFO_TYPE_BODY_TOOL) link.Send(About<MsgData_sOtherBodyTool>(*being));
    if (asked.Type & INFO_TYPE_EQUIP_POS) link.Send(slots);
}

}  // namespace demo
