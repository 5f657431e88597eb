#include "client/core/EventParameter.h"

#include <mutex>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

namespace {

struct Pool {
    std::mutex lock;
    RecyclePool<EventParameter> cache{20};
};

Pool& Parameters() {
    static Pool pool;
    return pool;
}

template <auto Slot, class V>
EventParameterPtr With(V&& value) {
    EventParameterPtr parameter = EventParameter::Get();
    (*parameter).*Slot = std::forward<V>(value);
    return parameter;
}

}  // namespace

EventParameterPtr EventParameter::Get() {
    Pool& pool = Parameters();
    std::lock_guard guard(pool.lock);
    return pool.cache.Get();
}

EventParameterPtr EventParameter::Get(int32_t value) { return With<&EventParameter::intParameter>(value); }
EventParameterPtr EventParameter::Get(int64_t value) { return With<&EventParameter::longParameter>(value); }
EventParameterPtr EventParameter::Get(float value) { return With<&EventParameter::floatParameter>(value); }
EventParameterPtr EventParameter::Get(const std::string& value) {
    return With<&EventParameter::stringParameter>(value);
}
EventParameterPtr EventParameter::Get(std::shared_ptr<MsgData> message) {
    return With<&EventParameter::msgParameter>(std::move(message));
}

void EventParameter::Cache(const EventParameterPtr& parameter) {
    Pool& pool = Parameters();
    std::lock_guard guard(pool.lock);
    pool.cache.Cache(parameter);
}

void EventParameter::Reset() {
    intParameter = intParameter1 = intParameter2 = 0;
    longParameter = longParameter1 = longParameter2 = 0;
    stringParameter.clear();
    floatParameter = 0;
    goParameter = goParameter1 = nullptr;
    msgParameter = nullptr;
    objParameter = objParameter1 = objParameter2 = nullptr;
    autoRecycle = true;
}

void EventParameter::Describe(engine::TypeBuilder<EventParameter>& type) {
    type.Name("Orvex.EventParameter")
        .Field<&EventParameter::intParameter>("intParameter")
        .Field<&EventParameter::intParameter1>("intParameter1")
        .Field<&EventParameter::intParameter2>("intParameter2")
        .Field<&EventParameter::longParameter>("longParameter")
        .Field<&EventParameter::longParameter1>("longParameter1")
        .Field<&EventParameter::longParameter2>("longParameter2")
        .Field<&EventParameter::stringParameter>("stringParameter")
        .Field<&EventParameter::floatParameter>("floatParameter")
        .Field<&EventParameter::goParameter>("goParameter")
        .Field<&EventParameter::goParameter1>("goParameter1")
        .Field<&EventParameter::msgParameter>("msgParameter")
        .Field<&EventParameter::objParameter>("objParameter")
        .Field<&EventParameter::objParameter1>("objParameter1")
        .Field<&EventParameter::objParameter2>("objParameter2")
        .Field<&EventParameter::autoRecycle>("autoRecycle")
        .Method<static_cast<EventParameterPtr (*)()>(&EventParameter::Get)>("Get")
        .Method<static_cast<EventParameterPtr (*)(int32_t)>(&EventParameter::Get)>("Get")
        .Method<static_cast<EventParameterPtr (*)(int64_t)>(&EventParameter::Get)>("Get")
        .Method<static_cast<EventParameterPtr (*)(float)>(&EventParameter::Get)>("Get")
        .Method<static_cast<EventParameterPtr (*)(const std::string&)>(&EventParameter::Get)>("Get")
        .Method<static_cast<EventParameterPtr (*)(std::shared_ptr<MsgData>)>(&EventParameter::Get)>("Get")
        .Method<&EventParameter::Cache>("Cache")
        .Method<&EventParameter::Reset>("Reset");
}

}  // namespace Orvex
