/*
 * Copies a map's row into typed fields once, so that later readers need no lookups by column name.
 * Most columns go straight into their field; the list of modes is split in the body.
 */
#include "client/config/MapRow.h"

#include "client/config/ConfigGetters.h"
#include "client/core/ParseNumber.h"
#include "engine/text/Split.h"

namespace Orvex {

// maxPersons falls back to 50.
MapRow::MapRow(const ConfigRow& row)
    : res(row.Get<std::string>("res")),
      path(row.Get<std::string>("path")),
      type(row.Get<int>("type")),
      monsterType(row.Get<int>("monsterType")),
      can_change(row.Get<bool>("can_change")),
      changePK(row.Get<int>("changePK")),
      show_pvp(row.Get<bool>("show_pvp")),
      maxPersons(row.Get("maxPersons", 50)),
      escape(row.Get<int>("escape")),
      limitLv(row.Get<int>("limitLv")),
      upperLv(row.Get<int>("upperLv")),
      showTitle(row.Get<int>("showTitle")),
      showBuff(row.Get<int>("showBuff")),
      camera_free(row.Get<int>("camera_free")),
      safearea(row.Get<std::string>("safearea")),
      doors(row.Get<std::string>("doors")) {
    const auto modes = row.Get<std::string>("can_changePK");
    // "1,x,3" gives {1, 0, 3}: a field that is no number still keeps its place.
    if (!modes.empty())
        for (std::string_view mode : engine::Split(modes, ','))
            can_changePK.push_back(ParseNumber<int>(mode).value_or(0));
}

}  // namespace Orvex
