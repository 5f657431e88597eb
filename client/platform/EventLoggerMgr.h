#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/World.h"

namespace Orvex {

/// An analytics service.
class IEventLogger {
public:
    virtual ~IEventLogger() = default;
    virtual void Event(const std::string& eventId, const std::string& label) = 0;
    virtual void Level_Begin(const std::string& levelId) = 0;
    virtual void Level_Over(const std::string& levelId) = 0;
};

/// Hands what the game reports to every analytics service in its list.
class EventLoggerMgr final : public engine::WorldModule {
public:
    static EventLoggerMgr& Instance() { return engine::World::Current().Module<EventLoggerMgr>(); }

    explicit EventLoggerMgr(engine::World&) {}
    EventLoggerMgr(const EventLoggerMgr&) = delete;

    std::vector<std::shared_ptr<IEventLogger>> loggerList;

    void OnEvent(const std::string& eventId, const std::string& label) {
        for (auto& logger : loggerList) logger->Event(eventId, label);
    }
    void Level_Begin(const std::string& levelId) {
        for (auto& logger : loggerList) logger->Level_Begin(levelId);
    }
    void Level_Complete(const std::string& levelId) {
        for (auto& logger : loggerList) logger->Level_Over(levelId);
    }
};

}  // namespace Orvex
