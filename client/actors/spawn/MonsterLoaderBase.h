#pragma once

#include <map>
#include <set>
#include <string>

namespace Orvex {

/// The kind of a dungeon, as its map's row has it under "monsterType".
enum SceneMonsterType : int {
    MONSTER_TYPE_NONE,
    MONSTER_TYPE_COMMON,
    MONSTER_TYPE_FLOOR_PET,
    MONSTER_TYPE_FLOOR_EQUIP,
    MONSTER_TYPE_FLOOR_RES,
    MONSTER_TYPE_PERSONALBOSS,
    MONSTER_TYPE_VIPBOSS,
    MONSTER_TYPE_MAINTASK,
    MONSTER_TYPE_EQUIP_TEAM,
    MONSTER_TYPE_GUILD_HELL,
    MONSTER_TYPE_ELITE_BOSS,
    MONSTER_TYPE_HOME_BOSS,
    MONSTER_TYPE_WORLD_BOSS,
    MONSTER_TYPE_MOSHEN,
    MONSTER_TYPE_DEFENSE,
    MONSTER_TYPE_DEMON,
    MONSTER_TYPE_EXP,
    MONSTER_TYPE_GOLD,
    MONSTER_TYPE_EQUIP,
    MONSTER_TYPE_EXP_BOSS,
    MONSTER_TYPE_GOLD_BOSS,
    MONSTER_TYPE_EQUIP_BOSS,
    MONSTER_TYPE_RES,
    MONSTER_TYPE_HERO_FUBEN,
    MONSTER_TYPE_HERO_CELL,
    MONSTER_MAX,
};

/// Fills the pools with a dungeon's monsters and their skills before they come.
class MonsterLoaderBase {
public:
    virtual ~MonsterLoaderBase() = default;

    virtual void Init(SceneMonsterType, int /*id*/) {}
    /// Collects the monsters; the derived class knows where from.
    virtual void PreloadData();
    virtual void PreloadObjects();
    void Preload();

    /// How many of each monster.
    void AddMonsters(const std::map<int, int>& monsters);
    /// "10001,5#10002,3": what follows the first comma of each is not for here.
    void AddMonsters(const std::string& montersStr, int maxNum);
    /// "10001,10002"
    void AddMonstersExtra(const std::string& montersStr, int maxNum);
    void AddMonster(const std::string& monsterStr, int maxNum);
    void AddMonster(int monsterID, int maxNum);
    void AddModel(int modelID, int maxNum);

    static void PreloadMonster(int monsterID, int maxNum);
    static void PreloadModel(int modelID, int maxNum);
    static void PreLoadMonsterSkill(int monster);

protected:
    std::map<int, int> modelDict;  // room in each model's pool

private:
    std::set<int> m_monsters;
};

}  // namespace Orvex
