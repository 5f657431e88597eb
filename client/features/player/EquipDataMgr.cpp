#include "client/features/player/EquipDataMgr.h"

#include "client/config/ConfigGetters.h"

namespace Orvex {

int EquipDataMgr::GetEquipStarModelID(int job, int equipstarid) {
    engine::lua::LuaFunction<GetLuaTable> star("ConfigData.EquipConfig.GetEquipstarupCfg");
    return star(equipstarid).Get<int>("model" + std::to_string(job));
}

}  // namespace Orvex
