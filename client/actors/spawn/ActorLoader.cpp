#include "client/actors/spawn/ActorLoader.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"

namespace Orvex {

using engine::lua::Table;

int ActorLoader::GetWeaponModelID(int fashion, int magicweapon, int equip, int job) {
    auto& items = ConfigDataMgr::Instance().BagItem();
    if (fashion) return items.GetFashionModelID(fashion, job, 0);
    if (magicweapon) LogMgr::DebugLog("模型配置表有误,找不到神兵模型id {0}", magicweapon + job * 100);
    if (!equip) {
        static engine::lua::LuaFunction<Table(int)> playerInfo("ConfigData.ActorConfig.GetPlayerInfoCfg");
        int arm = playerInfo(job).Get<int>("arm");
        if (!arm) LogMgr::ErrorLog("角色职业默认武器配置错误，武器编号为0");
        return arm;
    }
    Table row = items.GetItemConfig(equip);
    if (!row) LogMgr::ErrorLog("没有找到编号为{0}的武器", equip);
    return row && job >= 1 && job <= 4 ? row.Get<int>("vmesh" + std::to_string(job)) : 0;
}

engine::SceneObject* ActorLoader::LoadModelObject(int id, bool ui, bool isPvp) {
    Table row = ConfigDataMgr::Instance().Common().GetModelConfig(id);
    if (!row) return nullptr;
    std::string path = row.Get<std::string>(ui ? "sklui" : "skl");
    if (isPvp && !ui) path = CommonTools::AddPvpPostfix(path);
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    return original ? &engine::Instantiate(original->Root()) : nullptr;
}

void ActorLoader::Describe(engine::TypeBuilder<ActorLoader>& type) {
    type.Name("Orvex.ActorLoader")
        .Base<engine::Component>()
        .Method<&ActorLoader::GetWeaponModelID>("GetWeaponModelID")
        .Method<&ActorLoader::LoadModelObject>("LoadModelObject");
}

}  // namespace Orvex
