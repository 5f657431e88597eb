#pragma once

#include <algorithm>
#include <chrono>
#include <string>
#include <thread>
#include <vector>

#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestFolder.h"

/// Collects the log of a test, which the test then asks for; nothing is printed.
class ListeningLog {
public:
    ListeningLog() {
        engine::log::SetConsole(false);
        m_listener = engine::log::AddListener([this](engine::log::Kind kind, const std::string& text,
                                                     const std::string&) { lines.push_back({kind, text}); });
    }
    ~ListeningLog() {
        engine::log::RemoveListener(m_listener);
        engine::log::SetConsole(true);
    }

    /// How many lines hold all of the texts.
    int Count(std::initializer_list<std::string_view> texts) const {
        return static_cast<int>(std::count_if(lines.begin(), lines.end(), [&](const Line& line) {
            return std::all_of(texts.begin(), texts.end(),
                               [&](std::string_view text) { return line.text.find(text) != std::string::npos; });
        }));
    }
    bool Has(std::string_view text) const { return Count({text}) > 0; }
    std::string All() const {
        std::string all;
        for (const Line& line : lines) all += line.text + "\n";
        return all;
    }

    struct Line {
        engine::log::Kind kind;
        std::string text;
    };
    std::vector<Line> lines;

private:
    int m_listener;
};

/// A world whose clock the test turns, with a data folder of its own.
class TestWorld {
public:
    TestWorld() { engine::files::SetDataFolder(dataFolder.Path()); }

    TestFolder dataFolder;
    ListeningLog log;  // hears how the world ends, too
    engine::World world;

    /// Loads come as far as they can in each, however short it really was.
    void Frame(float seconds = 0.02f) {
        engine::Resources::Current().WaitForWorkers();
        world.Frame(seconds);
    }
    /// Frames of 1/50 s until that much time has passed.
    void Pass(float seconds) {
        for (int frames = static_cast<int>(seconds / 0.02f + 0.5f); frames > 0; --frames) Frame();
    }
    /// Frames until the condition holds; false when it doesn't within that many.
    template <class Condition>
    bool RunUntil(Condition&& condition, int frames = 500) {
        while (!condition() && frames-- > 0) Frame();
        return condition();
    }
    /// Frames in real time, for what other threads or servers do; false when the condition doesn't hold in that many
    /// seconds.
    template <class Condition>
    bool WaitUntil(Condition&& condition, double seconds = 30) {
        auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (!condition()) {  // never again once it is true: it may be an act
            if (std::chrono::steady_clock::now() >= end) return false;
            world.Frame(0.001f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
};
