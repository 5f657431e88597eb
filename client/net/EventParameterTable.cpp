/*
 * Registers the fields and functions of EventParameter with the engine's type builder, in one
 * chained statement.
 */
#include "client/core/EventParameter.h"
#include "client/net/MsgData.h"
#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"

/// The argument of an event for the scripts, with the record that it carries.
namespace Orvex {

void EventParameter::Describe(engine::TypeBuilder<EventParameter>& type) {
    // Get is listed six times, from no argument to a shared record. The bare name
    // &EventParameter::Get would not tell which function is meant, so engine::Overload picks each
    // one by its parameter list. A new overload needs a row of its own, and a changed parameter
    // type has to be changed here as well. Fields and functions without a row are not described by
    // this chain.
    type.Property<&EventParameter::intParameter>()
        .Property<&EventParameter::intParameter1>()
        .Property<&EventParameter::intParameter2>()
        .Property<&EventParameter::longParameter>()
        .Property<&EventParameter::longParameter1>()
        .Property<&EventParameter::longParameter2>()
        .Property<&EventParameter::stringParameter>()
        .Property<&EventParameter::floatParameter>()
        .Property<&EventParameter::goParameter>()
        .Property<&EventParameter::goParameter1>()
        .Property<&EventParameter::msgParameter>()
        .Property<&EventParameter::objParameter>()
        .Property<&EventParameter::objParameter1>()
        .Property<&EventParameter::objParameter2>()
        .Property<&EventParameter::autoRecycle>()
        .Method<engine::Overload<>(&EventParameter::Get)>()
        .Method<engine::Overload<int32_t>(&EventParameter::Get)>()
        .Method<engine::Overload<int64_t>(&EventParameter::Get)>()
        .Method<engine::Overload<float>(&EventParameter::Get)>()
        .Method<engine::Overload<const std::string&>(&EventParameter::Get)>()
        .Method<engine::Overload<std::shared_ptr<MsgData>>(&EventParameter::Get)>()
        .Method<&EventParameter::Cache>()
        .Method<&EventParameter::Reset>();
}

}  // namespace Orvex
