/*
 * Delivers numbered events to native and script listeners, in the order in which they were added.
 * TriggerEvent calls them at once; TriggerEventThread queues the event, and FrameStep later
 * triggers it. Listeners may add, remove or trigger while an event is being delivered: a list in
 * use is not changed but replaced by a changed copy, and the old one is kept in m_replaced until
 * its last dispatch ends. Parameters count their dispatches in the same way, which decides when
 * they can be recycled.
 */
#include "client/core/EventMgr.h"

#include <algorithm>
#include <utility>

#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

void EventNode::Trigger(int ge, EventParameter* parameter) const {
    if (function)
        function(static_cast<GameEvent>(ge), parameter);
    else
        functionLua.Raw(ge, parameter);
}

// Compares the native function if there is one, else the script function; two empty nodes are
// equal. removeOnLoadScene doesn't count, so adding a known listener with another flag leaves the
// first flag in force.
bool EventNode::IsEqual(const EventNode& node) const {
    if (function) return function == node.function;
    if (functionLua) return functionLua == node.functionLua;
    return !node.function && !node.functionLua;
}

void EventNode::Dispose() {
    function = nullptr;
    functionLua = {};
}

// Each change to a list must go through here. During a dispatch the caller gets a fresh copy, so
// references and iterators into the old list don't point into the returned one.
std::vector<EventNode>& EventMgr::Writable(TriggerlistPtr& list) {
    if (!list) list = std::make_unique<Triggerlist>();
    if (list->dispatches > 0) {
        auto copy = std::make_unique<Triggerlist>(Triggerlist{list->Nodes});
        m_replaced.push_back(std::exchange(list, std::move(copy)));
    }
    return list->Nodes;
}

void EventMgr::AddListener(GameEvent ge, EventFunction function, bool removeOnLoadScene) {
    AddListener(int{ge}, EventNode{std::move(function), {}, removeOnLoadScene});
}

void EventMgr::AddListener(int ge, EventFunctionLua function, bool removeOnLoadScene) {
    AddListener(ge, EventNode{{}, std::move(function), removeOnLoadScene});
}

void EventMgr::AddListener(int ge, const EventNode& node) {
    // Creates an empty slot for a new event, which Writable then fills. RemoveListener relies on
    // this when it uses a found list without a null check.
    TriggerlistPtr& list = eventMap[ge];
    if (list && std::any_of(list->Nodes.begin(), list->Nodes.end(), [&](auto& known) { return known.IsEqual(node); }))
        return;
    Writable(list).push_back(node);
}

void EventMgr::RemoveListener(GameEvent ge, EventFunction function) {
    RemoveListener(int{ge}, EventNode{std::move(function), {}, false});
}

void EventMgr::RemoveListener(int ge, EventFunctionLua function) {
    RemoveListener(ge, EventNode{{}, std::move(function), false});
}

void EventMgr::RemoveListener(int ge, const EventNode& node) {
    auto found = eventMap.find(ge);
    if (found == eventMap.end()) return;
    auto& known = found->second->Nodes;
    auto at = std::find_if(known.begin(), known.end(), [&](const EventNode& entry) { return entry.IsEqual(node); });
    if (at == known.end()) return;
    // Taken as an index because Writable may swap the list, and the iterator would then belong to
    // the old one.
    auto index = at - known.begin();
    auto& nodes = Writable(found->second);
    nodes.erase(nodes.begin() + index);
}

void EventMgr::CallListeners(Triggerlist& list, int ge, EventParameter* parameter) {
    // Counts a dispatch for as long as it lives, so the counts also fall when a listener's
    // exception leaves the loop.
    struct Use {
        int& count;
        explicit Use(int& c) : count(c) { ++count; }
        ~Use() { --count; }
    };
    // Stands in for the parameter's count when the event has none.
    int none = 0;
    Use nodes(list.dispatches), slots(parameter ? parameter->m_dispatches : none);
    // Runs over the list as it was at the start: a listener added meanwhile waits for the next
    // event, and one removed meanwhile is still called in this round.
    for (const EventNode& node : list.Nodes) {
        try {
            node.Trigger(ge, parameter);
        } catch (const engine::EmptyReference& e) {
            // A reference that was never set is an error for the caller and ends the dispatch. One
            // that was set and is now empty means its object is gone, so just this listener is
            // dropped and the others still run.
            if (!e.wasSet) throw;
            if (!node.function.IsGone())
                LogMgr::ErrorLog("A listener of event " + std::to_string(ge) + " is dropped: " + e.what());
            // Safe for the loop and for `node`, since the list is in use and the removal works on
            // a copy.
            RemoveListener(ge, node);
        }
    }
}

void EventMgr::TriggerEvent(int ge, const EventParameterPtr& given) {
    const EventParameterPtr parameter = given;  // a listener may change the caller's pointer
    auto found = eventMap.find(ge);
    bool known = found != eventMap.end();
    if (known) {
        CallListeners(*found->second, ge, parameter.get());
        // Lists that an outer dispatch still walks through have a count above 0 and stay.
        if (!m_replaced.empty()) std::erase_if(m_replaced, [](auto& list) { return list->dispatches == 0; });
    }
    // A listener may trigger another event with the same parameter. The inner call then finds the
    // count above 0 and leaves the recycling to the outermost one.
    if (parameter && parameter->autoRecycle && parameter->m_dispatches == 0) EventParameter::Cache(parameter);
    // Comes after the dispatch, so listeners bound to the scene still receive this event.
    if (ge == GE_BEFORE_LOADSCENE && known) OnLoadSceneRecycle();
}

void EventMgr::TriggerEventThread(GameEvent ge, EventParameterPtr parameter) {
    eventQueue.Put({ge, std::move(parameter)});
}

void EventMgr::OnLoadSceneRecycle() {
    for (auto& [ge, list] : eventMap) {
        auto bound = [](const EventNode& node) { return node.removeOnLoadScene; };
        // Looks before it calls Writable, which would copy a list in use even if nothing had to
        // go.
        if (std::any_of(list->Nodes.begin(), list->Nodes.end(), bound)) std::erase_if(Writable(list), bound);
    }
}

void EventMgr::FrameStep() {
    for (EventData& data : eventQueue.TakeAll())
        engine::World::Guarded(GameEventName(data.gameevent), [&] { TriggerEvent(data.gameevent, data.parameter); });
}

void Raise(GameEvent ge, const EventParameterPtr& parameter) {
    // Without an event manager the event is dropped silently.
    if (auto events = CoreEntry::gEventMgr()) events->TriggerEvent(ge, parameter);
}

void RaiseGuarded(GameEvent ge, const EventParameterPtr& parameter) {
    engine::World::Guarded(GameEventName(ge), [&] { Raise(ge, parameter); });
}

void EventNode::Describe(engine::TypeBuilder<EventNode>& type) {
    type.Property<&EventNode::functionLua>()
        .Property<&EventNode::removeOnLoadScene>()
        .Method<&EventNode::Trigger>()
        .Method<&EventNode::IsEqual>()
        .Method<&EventNode::Dispose>();
}

// Scripts pass the event as a plain number, which is cast here to the enum that the queue takes.
static void TriggerFromThread(EventMgr& events, int ge, const EventParameterPtr& parameter) {
    events.TriggerEventThread(static_cast<GameEvent>(ge), parameter);
}

void EventMgr::Describe(engine::TypeBuilder<EventMgr>& type) {
    type.Method<engine::Overload<int, EventFunctionLua, bool>(&EventMgr::AddListener)>()
        .Method<engine::Overload<int, const EventNode&>(&EventMgr::AddListener)>()
        .Method<engine::Overload<int, EventFunctionLua>(&EventMgr::RemoveListener)>()
        .Method<engine::Overload<int, const EventNode&>(&EventMgr::RemoveListener)>()
        .Method<engine::Overload<int, const EventParameterPtr&>(&EventMgr::TriggerEvent)>()
        .Method<&TriggerFromThread>("TriggerEventThread")
        .Method<&EventMgr::OnLoadSceneRecycle>();
}

}  // namespace Orvex
