/*
 * Routes calls for the device's side to functions registered by name, and carries messages back to
 * scene objects. Answer() and AnswerOpen() fill the two maps, CallWith() and Open() look names up
 * there, and an unknown name is logged and otherwise ignored. Send() works the other way, posting
 * a message to listeners on a named object.
 */
#include "engine/device/PlatformBridge.h"

#include "engine/core/Log.h"

namespace engine {

PlatformBridge& PlatformBridge::Get() { return World::Current().Module<PlatformBridge>(); }

void PlatformBridge::NoteMissing(const std::string& what) {
    // insert() tells whether the name is new, so a call repeated every frame warns once.
    if (m_missing.insert(what).second) log::Warning("This device has no " + what);
}

PlatformValue PlatformBridge::CallWith(const std::string& type, const std::string& method, const Values& arguments) {
    PlatformBridge& bridge = Get();
    std::string name = type + "." + method;
    auto found = bridge.m_methods.find(name);
    if (found == bridge.m_methods.end()) {
        bridge.NoteMissing(name);
        return {};
    }
    auto answer = found->second;  // it may change what is answered
    return answer(arguments);
}

void PlatformBridge::Open(const std::string& activity, const Extras& extras) {
    PlatformBridge& bridge = Get();
    auto found = bridge.m_activities.find(activity);
    if (found == bridge.m_activities.end()) return bridge.NoteMissing(activity);
    // Copied, so the entry may be replaced while its function runs.
    auto answer = found->second;
    answer(extras);
}

void PlatformBridge::Send(std::string object, std::string method, std::string text) {
    // Copies the three strings, and looks for the object only when the posted call runs.
    Post([=] {
        SceneObject* receiver = World::Current().Find(object);
        // Collected before the first call, since a listener may change the object's components or
        // destroy another listener; the Ref is tested again before each call.
        std::vector<Ref<Component>> listeners;
        if (receiver)
            for (Component* component : receiver->Components())
                if (dynamic_cast<PlatformListener*>(component)) listeners.push_back(component);
        if (listeners.empty()) log::Warning("Nobody takes the device's message " + method + " to \"" + object + "\"");
        for (const Ref<Component>& listener : listeners)
            if (listener) dynamic_cast<PlatformListener&>(*listener).OnPlatformMessage(method, text);
    });
}

void PlatformBridge::Answer(const std::string& type, const std::string& method,
                            std::function<PlatformValue(const Values&)> answer) {
    // Replaces an earlier answer under the same "class.method".
    Get().m_methods[type + "." + method] = std::move(answer);
}

void PlatformBridge::AnswerOpen(const std::string& activity, std::function<void(const Extras&)> answer) {
    Get().m_activities[activity] = std::move(answer);
}

}  // namespace engine
