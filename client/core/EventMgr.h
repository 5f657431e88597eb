#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "engine/core/Component.h"
#include "engine/core/Delegate.h"
#include "engine/core/Inbox.h"
#include "engine/lua/Script.h"

namespace Orvex {

/// `EventFunction::Of<&Class::OnEvent>(this)`.
using EventFunction = engine::Delegate<void(GameEvent ge, EventParameter* parameter)>;
using EventFunctionLua = engine::lua::Function<void(int ge, EventParameter* parameter)>;

/// One listener: a native function or a script's.
struct EventNode {
    EventFunction function;
    EventFunctionLua functionLua;
    /// Goes when the scene-bound listeners are removed.
    bool removeOnLoadScene = false;

    void Trigger(int ge, EventParameter* parameter) const;
    /// By function alone.
    bool IsEqual(const EventNode& node) const;
    void Dispose();

    static void Describe(engine::TypeBuilder<EventNode>& type);
};

/// The bus on which most subsystems talk. Listeners are called at once, in the order in which they registered.
/// Main thread only, but for TriggerEventThread.
class EventMgr final : public engine::Component {
public:
    /// A function that listens to the event already stays as it is.
    void AddListener(GameEvent ge, EventFunction function, bool removeOnLoadScene);
    void AddListener(int ge, EventFunctionLua function, bool removeOnLoadScene);
    void AddListener(int ge, const EventNode& node);
    void RemoveListener(GameEvent ge, EventFunction function);
    void RemoveListener(int ge, EventFunctionLua function);
    void RemoveListener(int ge, const EventNode& node);

    /// An error of a listener reaches the caller; the listeners after it are not called.
    void TriggerEvent(GameEvent ge, const EventParameterPtr& parameter = nullptr) { TriggerEvent(int{ge}, parameter); }
    void TriggerEvent(int ge, const EventParameterPtr& parameter);
    /// For a listener that passes its own parameter on.
    void TriggerEvent(GameEvent ge, EventParameter& parameter) { TriggerEvent(int{ge}, parameter.shared_from_this()); }
    /// Any thread: the event is raised in the next frame.
    void TriggerEventThread(GameEvent ge, EventParameterPtr parameter);
    /// Removes every scene-bound listener. Runs after GE_BEFORE_LOADSCENE, too.
    void OnLoadSceneRecycle();

    void FrameStep() override;

    static void Describe(engine::TypeBuilder<EventMgr>& type);

private:
    /// The listeners of one event. While they are being called, changes are made on a copy.
    struct Triggerlist {
        std::vector<EventNode> Nodes;
        int dispatches = 0;  // that walk these nodes
    };
    using TriggerlistPtr = std::unique_ptr<Triggerlist>;
    struct EventData {
        int gameevent;
        EventParameterPtr parameter;
    };

    std::vector<EventNode>& Writable(TriggerlistPtr& list);
    void CallListeners(Triggerlist& list, int ge, EventParameter* parameter);

    std::unordered_map<int, TriggerlistPtr> eventMap;
    std::vector<TriggerlistPtr> m_replaced;  // while they were walked
    engine::Inbox<EventData> eventQueue;
};

/// Raises an event on the client's bus; nothing once the world ends. A listener's error reaches the caller.
void Raise(GameEvent ge, const EventParameterPtr& parameter = nullptr);
/// For a listener that passes its own parameter on.
inline void Raise(GameEvent ge, EventParameter& parameter) { Raise(ge, parameter.shared_from_this()); }
/// For who has to go on: a listener's error is logged.
void RaiseGuarded(GameEvent ge, const EventParameterPtr& parameter = nullptr);

}  // namespace Orvex
