/*
 * Collects monsters and the models they use, then has the object pool filled for them. The text
 * forms all come down to AddMonster by id, which notes the monster for its skills and its model
 * for the room; PreloadObjects later hands both collections to the pool. Preload runs the two
 * halves in that order. PreloadData here just empties the collections, so a derived class calls it
 * first and then adds its own.
 */
#include "client/actors/spawn/MonsterLoaderBase.h"

#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/ParseNumber.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/text/Split.h"

namespace Orvex {

namespace {

ConfigRow RowOf(int monster) { return ConfigDataMgr::Instance().Actor().GetMonsterConfig(monster); }

}  // namespace

void MonsterLoaderBase::PreloadData() {
    modelDict.clear();
    m_monsters.clear();
}

void MonsterLoaderBase::PreloadObjects() {
    // Both loops walk copies, so that a change to the collections during a call can't upset them.
    // The collections themselves are kept until the next PreloadData.
    for (auto [model, room] : std::map(modelDict)) PreloadModel(model, room);
    for (int monster : std::set(m_monsters)) PreLoadMonsterSkill(monster);
}

void MonsterLoaderBase::Preload() {
    PreloadData();
    PreloadObjects();
}

void MonsterLoaderBase::AddMonsters(const std::map<int, int>& monsters) {
    for (auto [monster, count] : monsters) AddMonster(monster, count);
}
void MonsterLoaderBase::AddMonsters(const std::string& montersStr, int maxNum) {
    for (std::string_view monster : engine::Split(montersStr, '#')) AddMonster(std::string(monster), maxNum);
}
// A piece that isn't a number becomes 0, which adds nothing unless the table has a row 0.
void MonsterLoaderBase::AddMonstersExtra(const std::string& montersStr, int maxNum) {
    for (std::string_view monster : engine::Split(montersStr, ','))
        AddMonster(ParseNumber<int>(monster).value_or(0), maxNum);
}
// From "10001,5" the first piece gives the monster; the 5 is dropped, and maxNum decides the room.
void MonsterLoaderBase::AddMonster(const std::string& monsterStr, int maxNum) {
    AddMonster(ParseNumber<int>(engine::Split(monsterStr, ',').front()).value_or(0), maxNum);
}

// An id without a row is skipped whole, model and skills alike.
void MonsterLoaderBase::AddMonster(int monsterID, int maxNum) {
    ConfigRow row = RowOf(monsterID);
    if (!row) return;
    m_monsters.insert(monsterID);
    AddModel(row.Get<int>("modelId"), maxNum);
}
void MonsterLoaderBase::AddModel(int modelID, int maxNum) {
    int& room = modelDict[modelID];
    // The largest wish wins, not the sum: two monsters that share a model and ask for 20 and 5
    // leave 20. A new model starts from 0.
    room = std::max(room, maxNum);
}

// Goes straight to the pool and leaves the collections alone, so it needs no PreloadData.
void MonsterLoaderBase::PreloadMonster(int monsterID, int maxNum) {
    if (ConfigRow row = RowOf(monsterID)) PreloadModel(row.Get<int>("modelId"), maxNum);
}
void MonsterLoaderBase::PreloadModel(int modelID, int maxNum) {
    CoreEntry::gObjPoolMgr()->PushToPool(modelID, maxNum, false);
}
void MonsterLoaderBase::PreLoadMonsterSkill(int monster) { CoreEntry::gObjPoolMgr()->initMonsterSkillPool(monster); }

}  // namespace Orvex
