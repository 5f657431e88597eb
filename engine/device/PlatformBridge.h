#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "engine/core/World.h"

namespace engine {

/// The program's activity on the device or its application context, where a method wants one.
enum class PlatformObject { Activity, Context };

using PlatformValue = std::variant<std::monostate, int, float, std::string, PlatformObject>;

/// A component that takes the messages which the device's side sends to its object.
class PlatformListener {
public:
    virtual ~PlatformListener() = default;
    virtual void OnPlatformMessage(const std::string& method, const std::string& text) = 0;
};

/// The device's own side: static methods of its classes, activities of its own, and messages back from them. Here a
/// stand-in answers as it was told; what it was not told gives 0 or an empty text, and a line in the log the first
/// time.
class PlatformBridge final : public WorldModule {
public:
    explicit PlatformBridge(World&) {}

    using Values = std::vector<PlatformValue>;
    using Extras = std::vector<std::pair<std::string, std::string>>;

    /// `PlatformBridge::Call<int>("com.example.Tools", "GetLevel", PlatformObject::Activity)`. What the device's method
    /// throws reaches the caller.
    template <class R = void, class... A>
    static R Call(const std::string& type, const std::string& method, A&&... arguments) {
        PlatformValue result = CallWith(type, method, {PlatformValue(std::forward<A>(arguments))...});
        if constexpr (!std::is_void_v<R>) {
            R* value = std::get_if<R>(&result);
            return value ? std::move(*value) : R{};
        }
    }
    static PlatformValue CallWith(const std::string& type, const std::string& method, const Values& arguments);
    /// Opens an activity of the device's side, with its extras in order. Its answer comes as a message.
    static void Open(const std::string& activity, const Extras& extras);

    /// To the listeners on the object of that name, in the next frame. From any thread.
    static void Send(std::string object, std::string method, std::string text);

    // What the stand-in does.
    static void Answer(const std::string& type, const std::string& method,
                       std::function<PlatformValue(const Values&)> answer);
    static void AnswerOpen(const std::string& activity, std::function<void(const Extras&)> answer);

private:
    static PlatformBridge& Get();
    void NoteMissing(const std::string& what);

    std::map<std::string, std::function<PlatformValue(const Values&)>> m_methods;  // by "class.method"
    std::map<std::string, std::function<void(const Extras&)>> m_activities;
    std::set<std::string> m_missing;
};

}  // namespace engine
