#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "client/core/RecyclePool.h"
#include "engine/core/Any.h"

namespace engine {
class SceneObject;
}

namespace Orvex {

class EventParameter;
class MsgData;
using EventParameterPtr = std::shared_ptr<EventParameter>;

/// The argument of a game event: slots that the raiser fills and the listeners read. It goes back to its pool after the
/// dispatch, so a listener keeps none of it; who still needs it afterwards clears `autoRecycle` and later calls Cache.
class EventParameter final : public RecycleObject, public std::enable_shared_from_this<EventParameter> {
public:
    int32_t intParameter = 0, intParameter1 = 0, intParameter2 = 0;
    int64_t longParameter = 0, longParameter1 = 0, longParameter2 = 0;
    std::string stringParameter;
    float floatParameter = 0;
    engine::Ref<engine::SceneObject> goParameter, goParameter1;
    std::shared_ptr<MsgData> msgParameter;
    engine::Any objParameter, objParameter1, objParameter2;
    bool autoRecycle = true;

    // Any thread.
    static EventParameterPtr Get();
    static EventParameterPtr Get(int32_t value);
    static EventParameterPtr Get(int64_t value);
    static EventParameterPtr Get(float value);
    static EventParameterPtr Get(const std::string& value);
    static EventParameterPtr Get(std::shared_ptr<MsgData> message);
    static EventParameterPtr Get(engine::SceneObject& object);
    static void Cache(const EventParameterPtr& parameter);

    void Reset();
    void OnRecycle() override { Reset(); }

    /// The record as what the event carries; null when it is another.
    template <class T>
    T* Message() const {
        return dynamic_cast<T*>(msgParameter.get());
    }

    static void Describe(engine::TypeBuilder<EventParameter>& type);

private:
    friend class EventMgr;
    int m_dispatches = 0;  // under way: a listener may pass its parameter on to another event
};

}  // namespace Orvex
