#include <atomic>
#include <thread>

#include "bench/Compare.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"

using namespace Orvex;

namespace {

constexpr int many = 10000;

struct Ear final : engine::Component {
    int heard = 0;
    [[gnu::noinline]] void Hear(GameEvent ge, EventParameter* parameter) { heard += ge + parameter->intParameter; }
};

/// Eight listeners of one event.
struct Ears {
    Ears() {
        // As in the client, which has threads: without any the library counts references more cheaply.
        std::thread([] {}).join();
        for (Ear*& ear : all) {
            ear = &engine::SceneObject::Create("ear").Add<Ear>();
            bus.AddListener(GE_FPS, EventFunction::Of<&Ear::Hear>(ear), false);
        }
    }
    void CallDirectly(EventParameter& parameter) {
        for (Ear* ear : all) ear->Hear(GE_FPS, &parameter);
    }

    engine::World world;
    EventMgr& bus = engine::SceneObject::Create("bus").Add<EventMgr>();
    Ear* all[8];
};

}  // namespace

/// Raising an event with eight listeners, against calling them directly. At most 3.
static void RaiseEvent(benchmark::State& state) {
    Ears ears;
    EventParameterPtr parameter = EventParameter::Get(1);
    parameter->autoRecycle = false;
    Compare(
        state,
        [&] {
            for (int i = 0; i < many; ++i) ears.bus.TriggerEvent(GE_FPS, parameter);
        },
        [&] {
            for (int i = 0; i < many; ++i) ears.CallDirectly(*parameter);
        });
}
BENCHMARK(RaiseEvent)->UseManualTime();

/// The same with a parameter for each event: out of the pool, against a new one. At most 3.
static void RaiseEventWithParameter(benchmark::State& state) {
    Ears ears;
    Compare(
        state,
        [&] {
            for (int i = 0; i < many; ++i) ears.bus.TriggerEvent(GE_FPS, EventParameter::Get(i));
        },
        [&] {
            for (int i = 0; i < many; ++i) {
                auto parameter = std::make_unique<EventParameter>();
                parameter->intParameter = i;
                ears.CallDirectly(*parameter);
            }
        });
}
BENCHMARK(RaiseEventWithParameter)->UseManualTime();

/// Two lines for a log that is off, against two branches on a flag. At most 5: each world has a flag of its own.
static void DisabledLogLines(benchmark::State& state) {
    LogMgr::EnableLog = LogMgr::m_isDebug = false;
    std::atomic<bool> on = false;
    std::string name = "a name too long to be kept inside the text itself";
    int written = 0;
    benchmark::DoNotOptimize(on);  // somebody might switch it
    Compare(
        state,
        [&] {
            for (int i = 0; i < many; ++i) {
                LogMgr::Log("{0} came {1} times", name, i);
                LogMgr::DebugLog("A text without values that is longer than what a string keeps inside itself");
            }
        },
        [&] {
            for (int i = 0; i < many; ++i) {
                if (on) ++written;
                if (on) ++written;
            }
            benchmark::DoNotOptimize(written);
        });
}
BENCHMARK(DisabledLogLines)->UseManualTime();

BENCHMARK_MAIN();
