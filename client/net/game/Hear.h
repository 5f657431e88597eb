#pragma once

#include <memory>
#include <type_traits>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/net/NetMgr.h"

/// Binds methods that take what they need: nothing, a record (`const MsgData_sRideInfo&`), one to keep
/// (`const std::shared_ptr<MsgData_sRideInfo>&`), or an event's parameter (`const EventParameter&`). Whatever comes
/// without it is left out.
namespace Orvex {

namespace detail {

template <class C>
std::type_identity<void> ArgumentOfMethod(void (C::*)());
template <class C, class A>
std::type_identity<std::remove_cvref_t<A>> ArgumentOfMethod(void (C::*)(A));
template <auto Method>
using ArgumentOf = typename decltype(ArgumentOfMethod(Method))::type;

template <auto Method, class T>
void Take(T& model, const MsgDataPtr& message) {
    using Argument = ArgumentOf<Method>;
    if constexpr (std::is_void_v<Argument>) {
        (model.*Method)();
    } else if constexpr (requires { typename Argument::element_type; }) {
        if (auto record = std::dynamic_pointer_cast<typename Argument::element_type>(message)) (model.*Method)(record);
    } else {
        if (auto* record = dynamic_cast<const Argument*>(message.get())) (model.*Method)(*record);
    }
}

template <auto Method, class T>
void TakeEvent(T& model, GameEvent, EventParameter* parameter) {
    if constexpr (std::is_same_v<ArgumentOf<Method>, EventParameter>) {
        if (parameter) (model.*Method)(*parameter);
    } else {
        Take<Method>(model, parameter ? parameter->msgParameter : nullptr);
    }
}

}  // namespace detail

template <auto Method, class T>
EventFunction EventFor(T* model) {
    return EventFunction::Of<&detail::TakeEvent<Method, T>>(model);
}
/// For who binds anew with each link, as Handlers.def does.
template <auto Method, class T>
MsgHandler HandlerFor(T* model) {
    return MsgHandler::Of<&detail::Take<Method, T>>(model);
}

/// `Hear<&RideData::OnRideInfo>(NetMsgDef::S_RIDE_INFO, this)`: a message, through all connects.
template <auto Method, class T>
void Hear(int16_t message, T* model) {
    CoreEntry::netMgr()->AddHandler(message, HandlerFor<Method>(model));
}
/// An event, or the record that it carries.
template <auto Method, class T>
void Hear(GameEvent ge, T* model) {
    CoreEntry::gEventMgr()->AddListener(ge, EventFor<Method>(model), true);
}

}  // namespace Orvex
