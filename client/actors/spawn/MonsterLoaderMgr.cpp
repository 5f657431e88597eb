/*
 * Reads the dungeon kind of the current map and has the fitting monsters pooled; the chosen entry
 * must be in EnterID before InitMonterPool runs.
 */
#include "client/actors/spawn/MonsterLoaderMgr.h"

#include <utility>

#include "client/core/CoreEntry.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

MonsterLoaderMgr& CoreEntry::gMonsterPoolMgr() { return MonsterLoaderMgr::Instance(); }

void MonsterLoaderMgr::InitMonterPool() {
    // Taken and reset ahead of the checks, so that an entry chosen for one map can't reach the
    // next when this one preloads nothing.
    const int entry = std::exchange(EnterID, -1);
    const MapRow* map = MapMgr::Instance().Map();
    // MONSTER_TYPE_NONE and MONSTER_TYPE_COMMON lie below the range, so such maps preload nothing
    // here.
    if (!map || map->monsterType < MONSTER_TYPE_FLOOR_PET || map->monsterType >= MONSTER_MAX) return;
    mFubenPreloader.Init(static_cast<SceneMonsterType>(map->monsterType), entry);
    mFubenPreloader.Preload();
}

void MonsterLoaderMgr::Describe(engine::TypeBuilder<MonsterLoaderMgr>& type) {
    type.Property<&MonsterLoaderMgr::Instance>()
        .Property<&MonsterLoaderMgr::EnterID>()
        .Method<&MonsterLoaderMgr::InitMonterPool>();
}

}  // namespace Orvex
