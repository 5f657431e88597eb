#pragma once

namespace engine::lua {
class Table;
}

namespace Orvex {

/// A row of a configuration table: the scripts' own table, read by field. An absent field reads as 0, false, empty or
/// none. ConfigGetters.h has what it takes to read one.
using ConfigRow = engine::lua::Table;

}  // namespace Orvex
