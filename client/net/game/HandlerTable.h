#pragma once

#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "client/net/MsgData.h"

namespace Orvex {

using MsgDataPtr = std::shared_ptr<MsgData>;

/// What follows a message of the server: a row of Handlers.def. Most log a line and raise an event with the record.
struct MessageHandler {
    using Own = void(const MessageHandler& row, const MsgDataPtr& message);

    int16_t id = 0;  // none when only scripts call it
    std::string_view name;
    GameEvent event = GE_NONE;
    std::string_view line, fields;  // see LogRecord
    Own* own = nullptr;             // for those that do more
    void (*bind)() = nullptr;       // binds handlers of another class; such a row has nothing else

    /// Throws when the message is none, or another than what the handler reads.
    void Handle(const MsgDataPtr& message) const;

    // The steps, for those that do more.
    void Log(const MsgData& message) const;
    void Raise(const EventParameterPtr& parameter) const;
    /// Logs and raises.
    void Pass(const MsgDataPtr& message) const;
    template <class T>
    T& Read(const MsgDataPtr& message) const {
        if (auto* record = dynamic_cast<T*>(message.get())) return *record;
        ThrowOther();
    }

private:
    [[noreturn]] void ThrowOther() const;
};

/// In the order in which they are bound.
std::span<const MessageHandler> HandlerTable();
const MessageHandler* FindHandler(std::string_view name);
/// Binds all of them to the link.
void BindHandlers();

/// One line with the fields of these names, separated by blanks, in its places {0}, {1} ... After the name of a list
/// and a colon they are those of its items, with a line for each; "#" is the item's index.
void LogRecord(const MsgData& message, std::string_view line, std::string_view fields);

/// Those that do more, beside the requests of their group.
namespace handlers {
#define HANDLER(id, name, event, ...)
#define OWN(id, name, event, ...) MessageHandler::Own name;
#define SCRIPT(name, event)
#define BIND(call)
#include "client/net/game/Handlers.def"
#undef HANDLER
#undef OWN
#undef SCRIPT
#undef BIND
}  // namespace handlers

}  // namespace Orvex
