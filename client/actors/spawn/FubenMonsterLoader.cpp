/*
 * Turns a dungeon kind and an entry number into the monsters to preload. Init looks the kind up in
 * a fixed list and copies the table, columns and way of reading into the members; PreloadData then
 * walks the table's rows, picks those that concern the entry and hands their texts to the parsers
 * of the base class. Init has to come first, since PreloadData works from what it left.
 */
#include "client/actors/spawn/FubenMonsterLoader.h"

#include <algorithm>

#include "client/config/ConfigGetters.h"
#include "engine/text/Format.h"

namespace Orvex {

namespace {

// Decides two things at once: which rows count and which parser reads their text. Ids splits at
// commas alone, so groups read that way would take the 5 of "10001,5" for a monster.
enum AddType {
    Groups,       // of the entry's row: "10001,5#10002,3"
    Ids,          // of the entry's row: "10001,10002"
    GroupsByKey,  // of each row that belongs to the entry
    GroupsOfAll,  // of each row, whichever the entry
};

struct Source {
    SceneMonsterType type;
    const char* table;
    AddType how;
    // A name without {0} is used as it stands and goes with columns = 1; a higher number would
    // list the same column repeatedly.
    const char* column;  // with {0} for the numbers from 1 to `columns`
    int columns = 1;
    const char* more = nullptr;  // one more column, before the others
    const char* key = nullptr;
};
// MONSTER_TYPE_NONE and MONSTER_TYPE_COMMON have no source. "monster0{0}" with 5 columns stands
// for monster01 to monster05.
constexpr Source sources[] = {
    {MONSTER_TYPE_FLOOR_PET, "t_lingshoumudi", Groups, "monster"},
    {MONSTER_TYPE_FLOOR_EQUIP, "t_zhuangbeifuben", Groups, "monster"},
    {MONSTER_TYPE_FLOOR_RES, "t_cailiaofuben", GroupsOfAll, "monster"},
    {MONSTER_TYPE_PERSONALBOSS, "t_personalboss", Ids, "bossId"},
    {MONSTER_TYPE_VIPBOSS, "t_vipboss", Ids, "bossId"},
    {MONSTER_TYPE_MAINTASK, "t_dungeon_quest", Groups, "monster"},
    {MONSTER_TYPE_EQUIP_TEAM, "t_TeamInstanceZones", Groups, "MonsterGroup{0}", 5},
    {MONSTER_TYPE_GUILD_HELL, "t_guildHell", Ids, "bossid"},
    {MONSTER_TYPE_ELITE_BOSS, "t_eliteboss", Ids, "monster"},
    {MONSTER_TYPE_HOME_BOSS, "t_elitebosshome", Ids, "monster"},
    {MONSTER_TYPE_WORLD_BOSS, "t_elitebosshome", Ids, "monster"},
    {MONSTER_TYPE_MOSHEN, "t_heroexpedition", GroupsByKey, "monster0{0}", 5, nullptr, "heroExpeditionId"},
    {MONSTER_TYPE_DEFENSE, "t_singleshns", GroupsByKey, "monsterid", 1, nullptr, "group"},
    {MONSTER_TYPE_DEMON, "t_sgmwboss", GroupsByKey, "monsterid{0}", 3, nullptr, "level"},
    {MONSTER_TYPE_EXP, "t_liushuifuben", Ids, "water_monster{0}", 6},
    {MONSTER_TYPE_GOLD, "t_golddungeon", Ids, "water_monster{0}", 6},
    {MONSTER_TYPE_EQUIP, "t_EquipDungeon", Groups, "MonsterGroup{0}", 5},
    {MONSTER_TYPE_EXP_BOSS, "t_jingyanboss", Groups, "bossId"},
    {MONSTER_TYPE_GOLD_BOSS, "t_fieldboss", Groups, "bossId"},
    {MONSTER_TYPE_EQUIP_BOSS, "t_EquipBoss", Groups, "monster"},
    {MONSTER_TYPE_RES, "t_zhiyuanfb", Groups, "boss", 1, "monster"},
    {MONSTER_TYPE_HERO_FUBEN, "t_shouhufb", Groups, "water_monster{0}", 3, "boss_id"},
    {MONSTER_TYPE_HERO_CELL, "t_HeroCellDungeon", Groups, "water_monster"},
};

}  // namespace

// Can be called again for another kind: name and columns are emptied first, so a kind without a
// source leaves an empty table name, at which PreloadData stops.
void FubenMonsterLoader::Init(SceneMonsterType type, int id) {
    mAddType = Groups;
    mConfigID = id;
    mConfigName.clear();
    mKeyName.clear();
    auto source = std::ranges::find(sources, type, &Source::type);
    if (source == std::end(sources)) return;
    mConfigName = source->table;
    mAddType = source->how;
    // Kinds without a key leave the earlier one in place. GroupsByKey alone reads it, and its
    // sources all have one.
    if (source->key) mConfigKey = source->key;
    if (source->more) mKeyName.push_back(source->more);
    // For MONSTER_TYPE_HERO_FUBEN the list becomes boss_id, water_monster1, water_monster2,
    // water_monster3.
    for (int i = 1; i <= source->columns; ++i) mKeyName.push_back(engine::Format(source->column, i));
}

void FubenMonsterLoader::PreloadData() {
    // Runs before the checks, so that the last dungeon's monsters are gone even when this one adds
    // none.
    MonsterLoaderBase::PreloadData();
    // GroupsOfAll compares no numbers, so it can do without an entry.
    if (mConfigName.empty() || (mConfigID == -1 && mAddType != GroupsOfAll)) return;
    auto rows = ReadRows(mConfigName.c_str());
    if (!rows) return;
    for (const auto& [id, row] : *rows) {
        // With entry 3, GroupsByKey takes the rows whose key column holds 3, while Groups and Ids
        // take the row whose own id is 3.
        const bool isWanted =
            mAddType == GroupsOfAll || (mAddType == GroupsByKey ? row.Get<int>(mConfigKey) : id) == mConfigID;
        if (!isWanted) continue;
        for (const std::string& column : mKeyName) {
            auto monsters = row.Get<std::string>(column);
            // Both ways ask for the same room per monster, whatever count a group's text gives.
            if (mAddType == Ids)
                AddMonstersExtra(monsters, MAX_POOL_NUM);
            else
                AddMonsters(monsters, MAX_POOL_NUM);
        }
    }
}

}  // namespace Orvex
