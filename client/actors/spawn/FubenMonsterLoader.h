#pragma once

#include <vector>

#include "client/actors/spawn/MonsterLoaderBase.h"

namespace Orvex {

/// Knows which table and columns name the monsters of each kind of dungeon.
class FubenMonsterLoader final : public MonsterLoaderBase {
public:
    /// `id`: the entry of the kind's table that the player has chosen; -1 for none.
    void Init(SceneMonsterType type, int id) override;
    void PreloadData() override;

private:
    static constexpr int MAX_POOL_NUM = 20;

    std::string mConfigName;            // the table's
    int mConfigID = -1;                 // the entry
    std::string mConfigKey;             // the column that the rows of an entry have in common
    std::vector<std::string> mKeyName;  // columns with monsters
    int mAddType = 0;                   // how they are read
};

}  // namespace Orvex
