#pragma once

#include <string_view>

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

enum GameEvent : int {
#define GAME_EVENT(name) name,
#include "client/core/GameEvents.def"
#undef GAME_EVENT
};

/// The events as the scripts see them: numbers by name.
struct GameEventNames {
    static void Describe(engine::TypeBuilder<GameEventNames>& type);
};

/// "GE_NONE" and so on; empty for a number outside the list.
std::string_view GameEventName(int event);

}  // namespace Orvex
