#pragma once

#include <memory>
#include <vector>

#include "engine/lua/Script.h"

namespace Orvex {

/// Records as a list that an event hands to the scripts; none while there are no scripts.
template <class T>
engine::Any ScriptList(const std::vector<T>& records) {
    auto* scripts = engine::lua::Environment::Current();
    if (!scripts) return {};
    engine::lua::Table list = scripts->NewTable();
    for (size_t i = 0; i < records.size(); ++i)
        list.SetAt(static_cast<int64_t>(i) + 1, std::make_shared<T>(records[i]));
    return list;
}

}  // namespace Orvex
