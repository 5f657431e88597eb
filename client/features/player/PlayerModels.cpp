/*
 * Expands the list in PlayerModels.def three times, with another macro defined just before each
 * include, so a model is listed once and is created, registered and shown to scripts from there. A
 * model added to the list needs its header among these includes.
 */
#include "client/actors/entity/NPCTools.h"
#include "client/features/items/BagData.h"
#include "client/features/items/BagDataLua.h"
#include "client/features/items/EquipDataMgr.h"
#include "client/features/player/FashionData.h"
#include "client/features/player/FunctionData.h"
#include "client/features/player/MagicKeyDataMgr.h"
#include "client/features/player/NeiGonginDataMgr.h"
#include "client/features/player/PerfusionMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RideData.h"
#include "client/features/player/ShenBingMgr.h"
#include "client/features/player/ShieldMgr.h"
#include "client/features/player/SkillData.h"
#include "client/features/player/StoneData.h"
#include "client/features/player/TitleMgr.h"
#include "client/features/quests/DungeonData.h"
#include "client/features/quests/ResLevelData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/features/quests/TongJiMgr.h"
#include "client/features/quests/TreasureMgr.h"
#include "client/features/social/ChatData.h"
#include "client/features/social/FriendData.h"
#include "client/features/social/GuildData.h"
#include "client/features/social/MailDataMgr.h"
#include "client/features/social/TeamData.h"
#include "client/net/game/DailyMsgMgr.h"
#include "client/net/game/FubenMsgMgr.h"
#include "engine/core/Describe.h"

/// The models of the role's data: all that PlayerModels.def lists.
namespace Orvex {

void PlayerData::MakeModels() {
// Instance is called for its effect alone and the result is dropped. The list has to undefine
// MODEL when it ends, since DescribeModels defines it again with another body.
#define MODEL(name, type) type::Instance();
#include "client/features/player/PlayerModels.def"
}

void PlayerData::RegisterModels() {
// Each entry names its own method, so models need not agree on what their registration is called.
#define REGISTER(type, method) type::Instance().method();
#include "client/features/player/PlayerModels.def"
}

void PlayerData::DescribeModels(engine::TypeBuilder<PlayerData>& type) {
// The first column, unused in MakeModels, becomes the property name in scripts; changing it breaks
// scripts that use it.
#define MODEL(name, model) type.Property<&model::Instance>(#name);
#include "client/features/player/PlayerModels.def"
}

}  // namespace Orvex
