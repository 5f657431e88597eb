/*
 * Gives the current World an analytics object and turns reports into lines of text. The holder
 * module starts with a SilentAnalytics, Use() exchanges it and Current() looks it up at every
 * call. In the silent one a report method builds its line and passes it to Keep(), which holds a
 * bounded history.
 */
#include "engine/device/Analytics.h"

#include "engine/core/World.h"
#include "engine/text/Format.h"

namespace engine {

namespace {

struct AnalyticsHolder final : WorldModule {
    explicit AnalyticsHolder(World&) : analytics(std::make_unique<SilentAnalytics>()) {}
    std::unique_ptr<Analytics> analytics;
};

constexpr size_t mostReports = 100;

}  // namespace

Analytics& Analytics::Current() { return *World::Current().Module<AnalyticsHolder>().analytics; }

void Analytics::Use(std::unique_ptr<Analytics> analytics) {
    World::Current().Module<AnalyticsHolder>().analytics = std::move(analytics);
}

void SilentAnalytics::Keep(std::string report) {
    reports.push_back(std::move(report));
    // With 100 lines kept, the next makes 101 and the oldest goes. A call adds one line, so one
    // pop is enough.
    if (reports.size() > mostReports) reports.pop_front();
}

void SilentAnalytics::Start(const std::optional<AnalyticsConfig>& config) {
    // Only the token is written; the secret fields of the config don't reach the text.
    Keep(config ? "Start " + config->appToken : "Start");
}

void SilentAnalytics::Track(const AnalyticsEvent& event) {
    std::string report = "Track " + event.token;
    // Pairs are written in the vector's order, a repeated key as often as it occurs.
    for (auto& [key, value] : event.parameters) report += " " + key + "=" + value;
    if (event.revenue) report += Format(" {0} {1}", event.revenue->amount, event.revenue->currency);
    Keep(std::move(report));
}

void SilentAnalytics::Levelup(const std::string& roleId, int level) { Keep(Format("Levelup {0} {1}", roleId, level)); }

void SilentAnalytics::PaySuccess(float value, const std::string& currencyName, const std::string& currency) {
    Keep(Format("PaySuccess {0} {1} {2}", value, currencyName, currency));
}

void SilentAnalytics::PayTotal(const std::string& eventName, float value, const std::string& currencyName,
                               const std::string& currency) {
    Keep(Format("PayTotal {0} {1} {2} {3}", eventName, value, currencyName, currency));
}

void SilentAnalytics::Spend(const std::string& itemName, float value, const std::string& currencyName,
                            const std::string& currency) {
    Keep(Format("Spend {0} {1} {2} {3}", itemName, value, currencyName, currency));
}

}  // namespace engine
