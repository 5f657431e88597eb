/*
 * Registers the data classes, managers and enumerations of the features with the engine, in one
 * function that takes them by type. A new feature type needs its header included above and its
 * name in one of the lists; without the latter this function does not register it. The types are
 * grouped by call, and within each call they stand in alphabetical order.
 */
#include "client/features/FeatureTypes.h"

#include "client/features/items/BagData.h"
#include "client/features/items/DropMgr.h"
#include "client/features/items/EquipDataMgr.h"
#include "client/features/items/EquipTipInfo.h"
#include "client/features/player/FashionData.h"
#include "client/features/player/FunctionData.h"
#include "client/features/player/MagicKeyDataMgr.h"
#include "client/features/player/NeiGonginDataMgr.h"
#include "client/features/player/OtherPlayerData.h"
#include "client/features/player/PerfusionMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/PlayerUtil.h"
#include "client/features/player/RideData.h"
#include "client/features/player/RoleMgr.h"
#include "client/features/player/ShenBingMgr.h"
#include "client/features/player/ShieldMgr.h"
#include "client/features/player/SkillData.h"
#include "client/features/player/StoneData.h"
#include "client/features/player/TitleMgr.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/features/quests/DungeonData.h"
#include "client/features/quests/ResLevelData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/features/quests/TongJiMgr.h"
#include "client/features/quests/TreasureMgr.h"
#include "client/features/settings/SettingMgr.h"
#include "client/features/social/ChatData.h"
#include "client/features/social/FriendData.h"
#include "client/features/social/GuildData.h"
#include "client/features/social/MailDataMgr.h"
#include "client/features/social/TeamData.h"

namespace Orvex {

void RegisterFeatureTypes() {
    engine::RegisterTypes<ChatData, OtherPlayerData, PlayerData, PlayerUtil, RoleMgr, SettingMgr, SkillData>();
    // These come from the player headers too, as do most of the types in the call before.
    engine::RegisterTypes<FashionData, MagicKeyDataMgr, NeiGonginDataMgr, PerfusionMgr, RideData, ShenBingMgr,
                          ShieldMgr, StoneData, TitleMgr>();
    engine::RegisterTypes<AttrDanType, OtherPlayerInfoType, PKModeType, PKStateType, RideEquipPos, TitleEnum>();
    // TaskMgr::TaskEnum is nested in TaskMgr but is still named by itself, as a separate type
    // argument.
    engine::RegisterTypes<DailyActivyTaskData, OtherTaskData, OtherTaskType, TaskMgr, TaskMgr::TaskEnum>();
    // BagData stands beside the types its methods hand out, BagInfo and ItemInfo, and BagType,
    // whose values they take as the bag number.
    engine::RegisterTypes<BagData, BagInfo, BagType, DropMgr, EquipAttInfo, EquipDataMgr, EquipNewSuperVO, EquipPosInfo,
                          EquipSuperVO, EquipTipInfo, ItemInfo, PlayerEquipPos>();
    engine::RegisterTypes<FriendData, GuildData, MailDataMgr, TeamData>();
    // FunctionData is the one type here whose name matches a header of the player folder; the
    // others go with the quests.
    engine::RegisterTypes<ArenaMgr, BossFuBenDataMgr, ExpFuBenDataMgr, FunctionData, LevelFuBenDataMgr, ResLevelData,
                          SecretDuplDataMgr, TongJiEnum, TongJiMgr, TreasureFuBenDataMgr, TreasureMgr>();
}

}  // namespace Orvex
