/*
 * Prepares pools of model copies for the map that is being entered, and lends the copies out.
 * initObjectPool empties the old pools, then walks the map's entities through ForNeedsOf and makes
 * a pool or warms an effect for what they need. LoadAhead makes the same walk but only starts
 * asynchronous loads, so the two agree on the needs of a map. ObtainObject and RecycleObject work
 * on two sets of pools, one for ordinary and one for simplified models. Skills have no pool here:
 * they are passed to the warmSkill callback.
 */
#include "client/world/PreloadPoolManager.h"

#include <algorithm>

#include "client/actors/spawn/MonsterLoaderMgr.h"
#include "client/actors/states/TranformMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/MapMgr.h"
#include "engine/pool/Pooled.h"
#include "engine/text/Split.h"

namespace Orvex {

using engine::Ref;
using engine::SceneObject;

namespace {

constexpr int usualPoolSize = 20;
constexpr const char* commonEffects[] = {"Effect/skill/buff/fx_buff_shengji", "Effect/ui/uf_chibang_vfx",
                                         "Effect/ui/uf_zhanli", "Effect/ui/uf_wanchengrenwu", "Effect/zuoqi/Mount_vfx"};

}  // namespace

SceneObject& PreloadPoolManager::ObjectPoolRoot() {
    if (!m_ObjectPoolRoot) m_ObjectPoolRoot = SceneObject::Create("ObjectPoolRoot");
    return *m_ObjectPoolRoot;
}

void PreloadPoolManager::PushToPool(int resID, int maxNum, bool isPKShow) {
    Pools& pools = PoolsFor(isPKShow);
    // The first call decides the size: a later one with a larger maxNum changes nothing.
    if (pools.contains(resID)) return;
    ConfigRow model = ConfigDataMgr::Instance().Common().GetModelConfig(resID);
    if (!model) return;
    auto path = model.Get<std::string>("skl");
    if (isPKShow) path = CommonTools::AddPvpPostfix(path);
    // A failed load leaves no entry, so the next call for this model tries again.
    if (auto original = CoreEntry::gResLoader()->LoadResource(path))
        pools[resID] = std::make_unique<GameObjectPool>(original, ObjectPoolRoot(), 1, 1, maxNum);
    else
        LogMgr::ErrorLog("Model " + std::to_string(resID) + " has no template at " + path);
}

// Portals share a single pool under PortalPoolId, so the id isn't used and repeated calls do
// nothing.
void PreloadPoolManager::PushPortalToPool(int) {
    if (m_ObjectPool.contains(PortalPoolId)) return;
    // Created here and not loaded, so the manager keeps it as the pool's template and
    // initObjectPool has to destroy it.
    m_portal = SceneObject::Create("Portal", &ObjectPoolRoot().GetNode());
    m_ObjectPool[PortalPoolId] = std::make_unique<GameObjectPool>(m_portal, ObjectPoolRoot(), 1, 1, 5);
}

Ref<SceneObject> PreloadPoolManager::ObtainObject(int iResid, bool isSimple) {
    Pools& pools = PoolsFor(isSimple);
    auto pool = pools.find(iResid);
    return pool == pools.end() ? Ref<SceneObject>() : pool->second->ObtainPrefabInstance();
}

void PreloadPoolManager::RecycleObject(int iResid, engine::LifeRef<SceneObject> obj, bool isSimple) {
    if (!obj) return;
    Pools& pools = PoolsFor(isSimple);
    auto named = pools.find(iResid);
    PrefabPoolBase* pool = named == pools.end() ? nullptr : named->second.get();
    // Replaces the pool found by id even when the result is null. A copy whose own pool is gone is
    // thus destroyed, and doesn't get into a newer pool with the same id.
    if (auto* copy = obj->Get<engine::Pooled>()) pool = dynamic_cast<PrefabPoolBase*>(copy->Pool());
    if (pool)
        pool->RecyclePrefabInstance(*obj);
    else
        engine::Destroy(*obj);
}

void PreloadPoolManager::Clear(Pools& pools) {
    // The scene may stay, and with it what lies in the pools.
    for (auto& [model, pool] : pools) pool->Clear();
    pools.clear();
}

void PreloadPoolManager::initObjectPool() {
    Clear(m_ObjectPool);
    Clear(m_PvpObjectPool);
    // Goes after the pools are cleared, because the portal pool was built on it. PushPortalToPool
    // makes another when the map has portals.
    if (m_portal) engine::Destroy(*m_portal);
    m_MonsterPool.clear();

    ForNeedsOf(MapMgr::Instance().EnterMapId, {[this](int modelID) { PushToPool(modelID, usualPoolSize, false); },
                                               [this](int portalID) { PushPortalToPool(portalID); }, WarmEffect});
    int dress = Sources.dressModel ? Sources.dressModel() : 0;
    if (dress != 0) PushToPool(dress, usualPoolSize, false);
    // Without this reset initSkillPool would return at once on each map after the first that had
    // skills.
    m_skillPoolInit = false;
    initSkillPool();
    for (const char* effect : commonEffects) WarmEffect(effect);
    if (auto morphs = CoreEntry::gMorphMgr()) morphs->PreLoad();
    CoreEntry::gMonsterPoolMgr().InitMonterPool();
}

void PreloadPoolManager::LoadAhead(int mapID) {
    auto load = [this](const std::string& path) {
        // A prefab that isn't ready is passed over. The callback is empty, as nothing here waits
        // for the result.
        if (!path.empty() && ABMgr::Instance().PrefabIsReady(path))
            CoreEntry::gResLoader()->LoadGameObjectAsync(path, {this, [](bool, const auto&) {}});
    };
    auto loadModel = [&load](int modelID) {
        load(ConfigDataMgr::Instance().Common().GetModelConfig(modelID).Get<std::string>("skl"));
    };
    // Portals ask for no model, since their template is an empty object made on the spot; their
    // effects are still loaded.
    ForNeedsOf(mapID, {loadModel, [](int) {}, load});
    if (Sources.dressModel) loadModel(Sources.dressModel());
    for (const char* effect : commonEffects) load(effect);
}

// Passes on the ids as the entities give them. The same model may come up many times, so the
// callbacks have to cope with repeats, as PushToPool does.
void PreloadPoolManager::ForNeedsOf(int mapID, const Needs& needs) {
    auto* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(mapID);
    if (!sets) return;
    ConfigDataMgr& config = ConfigDataMgr::Instance();
    for (const SceneEntitySet& set : *sets) {
        for (const SceneEntityConfig& entity : set.entityList) {
            if (set.type == ECT_PORTAL) {
                ConfigRow portal = config.Map().GetPortalConfig(entity.configID);
                // A portal without a row asks for neither a pool nor an effect.
                if (!portal) continue;
                needs.portal(entity.configID);
                needs.effect(portal.Get<std::string>("pfx"));
            } else if (set.type == ECT_NPC) {
                needs.model(config.Actor().GetNPCConfig(entity.configID).Get<int>("look"));
            } else if (set.type == ECT_COLLECTION) {
                needs.model(config.Map().GetCollectionConfig(entity.configID).Get<int>("modelId"));
            }
        }
    }
}

void PreloadPoolManager::WarmEffect(const std::string& path) {
    Ref<GameObjectPoolMgr> pools = CoreEntry::gGameObjPoolMgr();
    // One copy is made and given back at once, so that the effect's first use falls here and not
    // into play.
    pools->Destroy(pools->Instantiate(path));
}

void PreloadPoolManager::initSkillPool() {
    if (m_skillPoolInit || !Sources.playerSkills) return;
    std::vector<int> skills = Sources.playerSkills();
    // An empty list leaves the flag down, so a later call can try again when there are skills.
    m_skillPoolInit = !skills.empty();
    int transferLv = Sources.transferLevel ? Sources.transferLevel() : 0;
    for (int skill : skills) PreLoadSkill(skill, transferLv);
}

void PreloadPoolManager::PreLoadSkill(int skillID, int transferLv) {
    // Tested before a copy of the skill base is made, because it's warmSkill that ends the skill
    // on it.
    if (!Sources.warmSkill) return;
    Ref<GameObjectPoolMgr> pools = CoreEntry::gGameObjPoolMgr();
    Ref<SceneObject> skillBase = pools->InstantiateSkillBase("Skill/SkillBase");
    if (!skillBase) return;
    Sources.warmSkill(*skillBase, skillID, transferLv);
}

// Gathers the default skill, those of the monster's own list and those of its condition rows, and
// warms each once. With default 5, own list "5,7" and a condition row with "7,9", the skills are
// 5, 7 and 9, in that order.
void PreloadPoolManager::initMonsterSkillPool(int monsterID) {
    ConfigRow monster = ConfigDataMgr::Instance().Actor().GetMonsterConfig(monsterID);
    if (!monster) return;
    std::vector<int> skills;
    auto add = [&skills](int skill) {
        if (std::find(skills.begin(), skills.end(), skill) == skills.end()) skills.push_back(skill);
    };
    add(monster.Get<int>("default_skill_id"));
    auto skillIds = monster.Get<std::string>("skill_id");
    for (std::string_view part : engine::Split(skillIds, ',')) add(ParseNumber<int>(part).value_or(0));
    auto conditions = monster.Get<std::string>("condition_skills");
    for (std::string_view condition : engine::Split(conditions, ',')) {
        auto row = ParseNumber<int>(condition);
        // A condition that isn't a number names no row and is skipped; so is such a part in a
        // row's own list.
        if (!row) continue;
        auto conditionSkills = m_monsterSkill(*row).Get<std::string>("skill_id");
        for (std::string_view part : engine::Split(conditionSkills, ','))
            if (auto skill = ParseNumber<int>(part)) add(*skill);
    }
    for (int skill : skills) PreLoadSkill(skill, 0);
}

}  // namespace Orvex
