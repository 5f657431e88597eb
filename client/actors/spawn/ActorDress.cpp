/*
 * Works out which models players wear and puts them on. The three Get methods turn item ids into
 * model ids by a fixed precedence: fashion first, then equipment, and for clothes and weapons the
 * default of the job. The two routines apply the looks step by step, with frames in between, to
 * spread the work. The player can be gone after each wait, so the routines test the reference
 * again before using it.
 */
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/states/TranformMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ItemDataConfig.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/features/items/EquipDataMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RideData.h"
#include "client/features/player/ShenBingMgr.h"
#include "client/net/records/Scene.h"

/// What players wear.
namespace Orvex {

namespace {

// The weapon lookup checks the job against this number before it builds a column name from it.
constexpr int jobs = 4;

/// The column of that job: "vmesh1".
int MeshOf(const ConfigRow& row, int job) { return row.Get<int>("vmesh" + std::to_string(job)); }

// The player info row of a job names the dress and the weapon to use when nothing is equipped.
int FromJob(int job, const char* column) {
    return ConfigDataMgr::Instance().Actor().GetPlayerInfoConfig(job).Get<int>(column);
}

}  // namespace

// Fashion wins over equipment, and equipment over the job's default dress. Without a usable row
// the result is 0, even if a star model exists, because the row is checked first.
int ActorLoader::GetClothesModelID(int fashion, int equip, int job, int equipStarMin) {
    auto& items = ConfigDataMgr::Instance().BagItem();
    if (fashion) return items.GetFashionModelID(fashion, job, equipStarMin);
    if (!equip) equip = FromJob(job, "dress");
    if (!equip) {
        LogMgr::ErrorLog("角色职业默认衣服配置错误，衣服编号为0");
        return 0;
    }
    ConfigRow row = items.GetEquipConfig(equip);
    if (!row) {
        LogMgr::ErrorLog("没有找到编号为{0}的衣服", equip);
        return 0;
    }
    // A star model replaces the mesh of the dress. When it is 0, job 2 reads the column "vmesh2"
    // of the equipment row.
    int star = EquipDataMgr::Instance().GetEquipStarModelID(job, equipStarMin);
    return star ? star : MeshOf(row, job);
}

// Unlike clothes and weapons, wings have no default by job: an `equip` of 0 goes to the lookup as
// it is.
int ActorLoader::GetWingModelID(int fashion, int equip, int job) {
    auto& items = ConfigDataMgr::Instance().BagItem();
    return fashion ? items.GetFashionModelID(fashion, job, 0) : items.GetWingModelID(equip);
}

// The order is fashion, magicweapon, equipment, then the job's default weapon. A magicweapon
// without a model is only logged, and the ordinary weapon is shown instead.
int ActorLoader::GetWeaponModelID(int fashion, int magicweapon, int equip, int job) {
    auto& items = ConfigDataMgr::Instance().BagItem();
    if (fashion) return items.GetFashionModelID(fashion, job, 0);
    if (magicweapon) {
        // The job is added in hundreds: weapon 5 for job 2 gives 205. The skin is looked up by the
        // plain id and tried first; the model uses the combined one.
        const auto ofJob = static_cast<int>(magicweapon + int64_t{job} * 100);
        if (int skin = ShenBingMgr::GetShenBingSkinModelID(magicweapon); skin > 0) return skin;
        if (int model = ShenBingMgr::GetShenBingModelId(ofJob); model > 0) return model;
        LogMgr::DebugLog("模型配置表有误,找不到神兵模型id {0}", ofJob);
    }
    if (!equip) equip = FromJob(job, "arm");
    if (!equip) {
        LogMgr::ErrorLog("角色职业默认武器配置错误，武器编号为0");
        return 0;
    }
    ConfigRow row = items.GetItemConfig(equip);
    if (!row) LogMgr::ErrorLog("没有找到编号为{0}的武器", equip);
    // A job outside 1 to 4 has no mesh column and gives 0.
    return row && job >= 1 && job <= jobs ? MeshOf(row, job) : 0;
}

// Dresses the local player from PlayerData. The values are read after the waits, so changes made
// in the meantime are included.
engine::Routine ActorLoader::ChangePlayerShow(engine::LifeRef<CPlayerObject> player) {
    co_await engine::NextFrame();
    PlayerData& role = PlayerData::Instance();
    // While the player is morphed, the mount, weapon and wing are left out; the remaining looks
    // are applied all the same.
    if (!CoreEntry::gMorphMgr()->IsMorphing()) {
        if (!player) co_return;
        RideData& ride = RideData::Instance();
        if (ride.IsDataInit && ride.mRideState == 1) {
            // The flag is set before the call, so code that runs during mounting already finds it.
            ride.IsRideCall = true;
            player->MountRide(ride.RideID);
        }
        co_await engine::NextFrame();
        if (!player) co_return;
        player->ChangeWeapon(role.GetWeaponModelID());
        co_await engine::NextFrame();
        if (!player) co_return;
        player->ChangeWing(role.GetWingModelID());
        co_await engine::NextFrame();
    }
    const BaseAttr& attr = role.Attr();
    // No frame passes between these calls, yet each tests the player anew, since a previous change
    // can run code that ends its life.
    if (player) player->FootPrintStye(attr.Footprints);
    if (player) player->ChangeFaBao(attr.FaBao);
    if (player) player->ChangeZhenFa(attr.ZhenFa);
    if (player) player->ChangeLord(attr.LordSuitId);
    if (player) player->ChangeMinglun(attr.MinglunID);
}

// The record is passed as a shared pointer by value, so the routine keeps it alive over all its
// waits, whatever the caller does with its own.
engine::Routine ActorLoader::ChangeOtherPlayerShow(engine::LifeRef<COtherPlayer> player,
                                                   std::shared_ptr<const MsgData_sSceneObjectEnterHuman> hes) {
    // A FashionState other than 0 switches fashion off. The item then counts as 0, and the lookup
    // falls back to the equipment.
    const auto fashion = [&hes](int item) { return hes->FashionState ? 0 : item; };
    co_await engine::NextFrame();
    if (!player) co_return;
    player->ChangeWing(GetWingModelID(fashion(hes->FashionWing), hes->Wing, hes->Prof));
    co_await engine::NextFrame();
    if (!player) co_return;
    player->MountRide(hes->Ride);
    co_await engine::NextFrame();
    if (!player) co_return;
    player->ChangeWeapon(GetWeaponModelID(fashion(hes->FashionWeapon), hes->ShenBin, hes->Weapon, hes->Prof));
    co_await engine::NextFrame();
    if (!player) co_return;
    player->ChangeFaBao(hes->MagicKey);
    co_await engine::NextFrame();
    if (!player) co_return;
    player->ChangeZhenFa(hes->ZhenfaId);
    co_await engine::NextFrame();
    if (player) player->FootPrintStye(hes->Footprints);
    if (player) player->ChangeLord(hes->LordSuitId);
    if (player) player->ChangeMinglun(hes->MingLun);
}

}  // namespace Orvex
