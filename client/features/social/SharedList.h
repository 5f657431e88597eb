#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

namespace Orvex {

/// Records that events hand out and panels keep.
template <class T>
using SharedList = std::vector<std::shared_ptr<T>>;

template <class T>
SharedList<T> Share(const std::vector<T>& records) {
    SharedList<T> list;
    for (const T& record : records) list.push_back(std::make_shared<T>(record));
    return list;
}

/// `FindIn(Members, &MsgData_sTeamRole::RoleID, id)`: the first one; null when there is none.
template <class T>
std::shared_ptr<T> FindIn(const SharedList<T>& list, int64_t T::* key, int64_t id) {
    auto found = std::ranges::find_if(list, [&](const auto& item) { return item.get()->*key == id; });
    return found == list.end() ? nullptr : *found;
}

/// The same, and it goes from the list.
template <class T>
std::shared_ptr<T> TakeFrom(SharedList<T>& list, int64_t T::* key, int64_t id) {
    std::shared_ptr<T> taken = FindIn(list, key, id);
    if (taken) list.erase(std::ranges::find(list, taken));
    return taken;
}

}  // namespace Orvex
