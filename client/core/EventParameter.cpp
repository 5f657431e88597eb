/*
 * Keeps event parameters in one pool that all threads share. The Get overloads take an object from
 * it and fill the one slot that fits the argument's type, leaving the other slots alone. Cache
 * gives an object back, and Reset returns the slots to their defaults. A single lock guards both
 * taking and giving back.
 */
#include "client/core/EventParameter.h"

#include <mutex>

#include "engine/core/SceneObject.h"

namespace Orvex {

namespace {

struct Pool {
    std::mutex lock;
    RecyclePool<EventParameter> cache{20};
};

// The static is built once, at the first call, even when several threads arrive together.
Pool& Parameters() {
    static Pool pool;
    return pool;
}

template <auto Slot, class V>
EventParameterPtr With(V&& value) {
    // Get has let go of the lock again by the time the slot is written.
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

EventParameterPtr EventParameter::Get(engine::SceneObject& object) {
    return With<&EventParameter::goParameter>(&object);
}

void EventParameter::Cache(const EventParameterPtr& parameter) {
    Pool& pool = Parameters();
    std::lock_guard guard(pool.lock);
    pool.cache.Cache(parameter);
}

// autoRecycle is true again afterwards, so whoever keeps a parameter has to clear the flag each
// time it takes one.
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

}  // namespace Orvex
