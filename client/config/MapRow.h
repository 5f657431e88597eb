#pragma once

#include <string>
#include <vector>

#include "client/config/ConfigRow.h"

namespace Orvex {

/// The columns of a map's row, as typed values. `MapMgr::Map()` has that of the current map.
struct MapRow {
    explicit MapRow(const ConfigRow& row);

    std::string res;   // its scene
    std::string path;  // its grid
    int type, monsterType;
    bool can_change;                // the companion
    int changePK;                   // 0: the player may change the mode
    std::vector<int> can_changePK;  // the modes
    bool show_pvp;
    int maxPersons;  // players that are shown
    int escape;      // 1: nothing interrupts its monsters
    int limitLv, upperLv;
    int showTitle;    // 0: players show their titles
    int showBuff;     // 1: else their buffs
    int camera_free;  // 1: the player turns and zooms it
    std::string safearea;
    std::string doors;  // rows of them, separated by '#'
};

}  // namespace Orvex
