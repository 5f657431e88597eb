/*
 * Defines the interface through which a program reports what the player does, and an
 * implementation that only remembers it. Callers take Analytics::Current() and call one method per
 * step; the two structs carry the arguments of Start() and Track(). SilentAnalytics turns each
 * call into one line for the private Keep(), so its public deque shows the latest calls in the
 * order they were made.
 */
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace engine {

// Start() takes it as an optional, so a program can start without one.
struct AnalyticsConfig {
    std::string appToken;
    bool production = true;
    int64_t secretId = 0;
    uint32_t secret[4] = {};
};

// The parameters are a list of pairs rather than a map, so their order and repeated keys survive.
struct AnalyticsEvent {
    std::string token;
    std::vector<std::pair<std::string, std::string>> parameters;  // in order
    struct Revenue {
        double amount;
        std::string currency;
    };
    // Empty for an event without money. Amount and currency share one optional, so neither comes
    // without the other.
    std::optional<Revenue> revenue;
};

/// Where the player's steps are reported: events by token, and some under names of their own.
class Analytics {
public:
    virtual ~Analytics() = default;

    /// The one in use: a SilentAnalytics until another is put in its place.
    static Analytics& Current();
    // Destroys the one before, so don't hold a reference from Current() across this call. Null
    // must not be passed, as Current() dereferences what is stored.
    static void Use(std::unique_ptr<Analytics> analytics);

    virtual void Start(const std::optional<AnalyticsConfig>& config) = 0;
    virtual void Track(const AnalyticsEvent& event) = 0;

    virtual void Init() = 0;
    virtual void SignUp(const std::string& type) = 0;
    virtual void Login(const std::string& type) = 0;
    virtual void CustomEvent(const std::string& eventName) = 0;
    virtual void TutorialBegin() = 0;
    virtual void TutorialComplete() = 0;
    virtual void Levelup(const std::string& roleId, int level) = 0;
    virtual void PaySuccess(float value, const std::string& currencyName, const std::string& currency) = 0;
    virtual void PayTotal(const std::string& eventName, float value, const std::string& currencyName,
                          const std::string& currency) = 0;
    virtual void Spend(const std::string& itemName, float value, const std::string& currencyName,
                       const std::string& currency) = 0;
    virtual void PayFirst(const std::string& eventName) = 0;
};

/// Sends nothing. Keeps the last reports as text: "Login guest", "Track token key=value 1.5 USD".
class SilentAnalytics final : public Analytics {
public:
    // Oldest first. Lines enter at the back and leave at the front.
    std::deque<std::string> reports;

    void Start(const std::optional<AnalyticsConfig>& config) override;
    void Track(const AnalyticsEvent& event) override;
    void Init() override { Keep("Init"); }
    void SignUp(const std::string& type) override { Keep("SignUp " + type); }
    void Login(const std::string& type) override { Keep("Login " + type); }
    void CustomEvent(const std::string& eventName) override { Keep("CustomEvent " + eventName); }
    void TutorialBegin() override { Keep("TutorialBegin"); }
    void TutorialComplete() override { Keep("TutorialComplete"); }
    void Levelup(const std::string& roleId, int level) override;
    void PaySuccess(float value, const std::string& currencyName, const std::string& currency) override;
    void PayTotal(const std::string& eventName, float value, const std::string& currencyName,
                  const std::string& currency) override;
    void Spend(const std::string& itemName, float value, const std::string& currencyName,
               const std::string& currency) override;
    void PayFirst(const std::string& eventName) override { Keep("PayFirst " + eventName); }

private:
    void Keep(std::string report);
};

}  // namespace engine
