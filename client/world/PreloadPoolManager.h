#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>

#include "client/assets/pool/PrefabPool.h"
#include "client/config/ConfigGetters.h"
#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

/// What other managers know or do when the pools of a map are prepared. Each sets its own; what is missing is skipped.
struct PreloadSources {
    /// Model of the clothes that the player wears; 0: none.
    std::function<int()> dressModel;
    std::function<std::vector<int>()> playerSkills;
    std::function<int()> transferLevel;
    /// Loads all that the skill shows into the object, a copy of "Skill/SkillBase", and ends the skill at once.
    std::function<void(engine::SceneObject& skillBase, int skillID, int transferLv)> warmSkill;
};

/// A pool for each model that a map is known to need, so that none is loaded while the map is being played. Starts over
/// with each map.
class PreloadPoolManager final : public engine::Component {
public:
    /// The pool of portals among the models.
    inline static engine::WorldValue<int32_t> PortalPoolId = 0;
    inline static engine::WorldValue<PreloadSources> Sources;

    void initObjectPool();
    /// Has workers load the models and effects that the pools of that map will be made of, while frames go on.
    void LoadAhead(int mapID);
    /// Makes the model's pool unless there is one. With `isPKShow` for the simplified model that fights of players
    /// show.
    void PushToPool(int resID, int maxNum, bool isPKShow);
    void PushPortalToPool(int resID);
    /// None without a pool for the model.
    engine::Ref<engine::SceneObject> ObtainObject(int iResid, bool isSimple);
    /// Into the pool that it came from, whatever the id; destroyed when that is gone. What no pool has made goes to the
    /// one of that model.
    void RecycleObject(int iResid, engine::LifeRef<engine::SceneObject> obj, bool isSimple);

    /// Holds all pooled copies. Goes with the scene and is made again.
    engine::SceneObject& ObjectPoolRoot();
    std::unordered_map<std::string, engine::Any>& MonsterPool() { return m_MonsterPool; }

    /// Warms up the player's skills, once after each start-over.
    void initSkillPool();
    void PreLoadSkill(int skillID, int transferLv);
    void initMonsterSkillPool(int monsterID);

private:
    using Pools = std::unordered_map<int, std::unique_ptr<GameObjectPool>>;

    Pools& PoolsFor(bool isSimple) { return isSimple ? m_PvpObjectPool : m_ObjectPool; }
    void Clear(Pools& pools);
    /// Models and effects that the map is known to show.
    struct Needs {
        std::function<void(int modelID)> model;
        std::function<void(int portalID)> portal;
        std::function<void(const std::string& path)> effect;
    };
    void ForNeedsOf(int mapID, const Needs& needs);
    static void WarmEffect(const std::string& path);

    bool m_skillPoolInit = false;
    Pools m_ObjectPool, m_PvpObjectPool;  // by model
    std::unordered_map<std::string, engine::Any> m_MonsterPool;
    engine::Ref<engine::SceneObject> m_ObjectPoolRoot, m_portal;

    engine::lua::LuaFunction<GetLuaTable> m_monsterSkill{"ConfigData.SkillConfig.GetMonsterSkillTable"};
};

}  // namespace Orvex
