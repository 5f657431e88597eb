/*
 * Looks up clothing models in the scripts' star table and describes the equipment types. Slots are
 * held by value in the map, without shared pointers.
 */
#include "client/features/player/EquipDataMgr.h"

#include "client/config/ConfigGetters.h"
#include "engine/core/Describe.h"

namespace Orvex {

int EquipDataMgr::GetEquipStarModelID(int job, int equipstarid) {
    engine::lua::LuaFunction<GetLuaTable> star("ConfigData.EquipConfig.GetEquipstarupCfg");
    // The column's name ends in the job's number: job 2 reads model2 from the row of that star
    // level.
    return star(equipstarid).Get<int>("model" + std::to_string(job));
}

void EquipDataMgr::Describe(engine::TypeBuilder<EquipDataMgr>& type) {
    type.Property<&EquipDataMgr::selectstar>().Property<&EquipDataMgr::mEquipPosInfoData>();
}

void EquipPosInfo::Describe(engine::TypeBuilder<EquipPosInfo>& type) {
    type.Property<&EquipPosInfo::level>()
        .Property<&EquipPosInfo::exp>()
        .Property<&EquipPosInfo::starLevel>()
        .Property<&EquipPosInfo::vip1>()
        .Property<&EquipPosInfo::vip2>()
        .Property<&EquipPosInfo::vip3>()
        .Property<&EquipPosInfo::madness>();
}

}  // namespace Orvex
