/*
 * Expands the list behind the enum a second time, as strings, so an event's number is the index of
 * its name.
 */
#include "client/core/GameEvent.h"

#include <iterator>

#include "engine/core/Describe.h"

namespace Orvex {

std::string_view GameEventName(int event) {
    static constexpr std::string_view names[] = {
#define GAME_EVENT(name) #name,
#include "client/core/GameEvents.def"
#undef GAME_EVENT
    };
    return event >= 0 && event < static_cast<int>(std::size(names)) ? names[event] : std::string_view{};
}

void GameEventNames::Describe(engine::TypeBuilder<GameEventNames>& type) {
    type.Name("Orvex.GameEvent");
    // The bound is inclusive: NUM_EVENTS becomes a constant too.
    for (int event = GE_NONE; event <= NUM_EVENTS; ++event) type.Constant(std::string(GameEventName(event)), event);
}

}  // namespace Orvex
