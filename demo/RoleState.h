#pragma once

#include <map>
#include <memory>

#include "client/net/records/Record.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"

namespace demo {

/// What a feature keeps of each role, by its id.
template <class State>
using OfRoles = std::shared_ptr<std::map<int64_t, State>>;
template <class State>
OfRoles<State> MakeRoles() {
    return std::make_shared<std::map<int64_t, State>>();
}

/// `answer` gets each request with that record, and what the feature keeps of the role that sent it.
template <class Record, class State>
void Answer(GameServer& server, const std::shared_ptr<std::map<int64_t, State>>& all,
            void (*answer)(GameLink&, const Record&, State&)) {
    server.On(Record().Layout()->id, [all, answer](GameLink& link, const Request& request) {
        answer(link, Unpacked<Record>(request), (*all)[link.role]);
    });
}

}  // namespace demo
