/*
 * Checks how an event bus delivers to its listeners: order, changes in mid-dispatch, dead or
 * failing listeners, the life of a parameter, events raised by threads, and use from scripts. The
 * fixture makes a bus and two listening components on separate scene objects. A listener notes
 * what it hears as text and then runs a hook, through which a test interferes while a dispatch is
 * running. TriggerEvent delivers before it returns, whereas TriggerEventThread queues until the
 * next Frame().
 */
#include <gtest/gtest.h>

#include <thread>

#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"
#include "tests/support/engine/TestWorld.h"

using namespace Orvex;

namespace {

// Appends to heard before the hook runs, so a call whose hook throws still leaves its trace. An
// event without a parameter gives "293 ", one with intParameter 7 gives "293(7) "; the trailing
// space separates the calls and lets a test count them.
struct Ear : engine::Component {
    std::string heard;
    std::function<void(EventParameter*)> then;

    void Hear(GameEvent ge, EventParameter* parameter) {
        heard += std::to_string(ge) + (parameter ? "(" + std::to_string(parameter->intParameter) + ")" : "") + " ";
        if (then) then(parameter);
    }
    EventFunction Function() { return EventFunction::Of<&Ear::Hear>(this); }
};

class EventTest : public testing::Test, public TestWorld {
protected:
    engine::Ref<EventMgr> bus = engine::SceneObject::Create("bus").Add<EventMgr>();
    engine::Ref<Ear> a = engine::SceneObject::Create("a").Add<Ear>();
    engine::Ref<Ear> b = engine::SceneObject::Create("b").Add<Ear>();
};

}  // namespace

TEST_F(EventTest, ListenersAreCalledInOrderAndOnlyOnce) {
    std::string order;
    a->then = [&](EventParameter*) { order += "a"; };
    b->then = [&](EventParameter*) { order += "b"; };
    bus->AddListener(GE_FPS, b->Function(), true);
    bus->AddListener(GE_FPS, a->Function(), false);
    // b's function is added a second time with the other flag. The order "ba" shows that this
    // neither calls b twice nor moves it behind a.
    bus->AddListener(GE_FPS, b->Function(), false);
    bus->TriggerEvent(GE_FPS);
    EXPECT_EQ(order, "ba");
    // Drops b, whose first registration passed true (the later false did not change that), and
    // keeps a, which passed false. So the next trigger adds a single "a" to "ba".
    bus->OnLoadSceneRecycle();
    bus->TriggerEvent(GE_FPS);
    EXPECT_EQ(order, "baa");
    bus->RemoveListener(GE_FPS, a->Function());
    bus->TriggerEvent(GE_FPS);
    EXPECT_EQ(order, "baa");
}

TEST_F(EventTest, ChangesDuringADispatchHoldFromTheNextOneOn) {
    bus->AddListener(GE_FPS, a->Function(), false);
    bus->AddListener(GE_FPS, b->Function(), false);
    // The first listener removes itself and the one after it and adds 200 registrations, which
    // would upset a dispatch that walks the live list. b still hears the first event, and the
    // second trigger reaches neither.
    a->then = [&](EventParameter*) {
        bus->RemoveListener(GE_FPS, a->Function());
        bus->RemoveListener(GE_FPS, b->Function());
        for (int other = 1000; other < 1200; ++other)
            bus->AddListener(static_cast<GameEvent>(other), a->Function(), false);
    };
    bus->TriggerEvent(GE_FPS);
    bus->TriggerEvent(GE_FPS);
    EXPECT_EQ(a->heard, "293 ");
    EXPECT_EQ(b->heard, "293 ");
}

TEST_F(EventTest, AListenerWhoseObjectIsGoneIsDropped) {
    bus->AddListener(GE_FPS, a->Function(), false);
    bus->AddListener(GE_FPS, b->Function(), false);
    // The object goes without a RemoveListener, so the bus has to notice by itself, and without a
    // line in the log.
    engine::DestroyNow(a->Owner());
    bus->TriggerEvent(GE_FPS);
    EXPECT_EQ(b->heard, "293 ");
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(EventTest, AListenerThatUsesSomethingDestroyedIsDroppedWithALine) {
    bus->AddListener(GE_FPS, a->Function(), false);
    bus->AddListener(GE_FPS, b->Function(), false);
    engine::Ref<engine::SceneObject> gone = engine::SceneObject::Create("gone");
    engine::DestroyNow(*gone);
    // a itself is alive, yet the failure inside its call costs it its place: a hears one event, b
    // both.
    a->then = [&](EventParameter*) { gone->SetActive(false); };
    bus->TriggerEvent(GE_FPS);
    bus->TriggerEvent(GE_FPS);
    EXPECT_EQ(a->heard, "293 ");
    EXPECT_EQ(b->heard, "293 293 ");
    EXPECT_EQ(log.Count({"listener of event 293"}), 1) << log.All();
}

TEST_F(EventTest, AParameterPassedOnComesBackWhenTheOutermostDispatchEnds) {
    bus->AddListener(GE_FPS, a->Function(), false);
    bus->AddListener(GE_FLYTEXT, b->Function(), false);
    a->then = [&](EventParameter* parameter) {
        // The same parameter goes through an inner dispatch, whose end must not reset it: a still
        // reads 7 afterwards, which gives "293(7) 7".
        bus->TriggerEvent(GE_FLYTEXT, *parameter);
        a->heard += std::to_string(parameter->intParameter);
    };
    EventParameterPtr parameter = EventParameter::Get(7);
    bus->TriggerEvent(GE_FPS, parameter);
    EXPECT_EQ(a->heard, "293(7) 7");
    EXPECT_EQ(b->heard, "320(7) ");
    EXPECT_EQ(parameter->intParameter, 0);
    // Back in the pool, the next Get() hands out the very same object.
    EXPECT_EQ(EventParameter::Get(), parameter);
    // Without autoRecycle the value outlives the dispatch, and the holder gives the parameter back
    // through Cache.
    parameter->autoRecycle = false;
    parameter->intParameter = 3;
    bus->TriggerEvent(GE_FPS, parameter);
    EXPECT_EQ(parameter->intParameter, 3);
    EventParameter::Cache(parameter);
}

TEST_F(EventTest, AListenerMayDropTheRaisersParameter) {
    bus->AddListener(GE_FPS, a->Function(), false);
    bus->AddListener(GE_FPS, b->Function(), false);
    EventParameterPtr parameter = std::make_shared<EventParameter>();
    parameter->intParameter = 7;
    // Clears the last pointer outside the bus, so b can read 7 only if the dispatch holds a share
    // of its own.
    a->then = [&](EventParameter*) { parameter = nullptr; };
    bus->TriggerEvent(GE_FPS, parameter);
    EXPECT_EQ(b->heard, "293(7) ");
}

TEST_F(EventTest, AnErrorReachesTheRaiserButNotTheOtherQueuedEvents) {
    bus->AddListener(GE_FPS, a->Function(), false);
    bus->AddListener(GE_FLYTEXT, b->Function(), false);
    a->then = [](EventParameter*) { throw std::runtime_error("deaf"); };
    EXPECT_THROW(bus->TriggerEvent(GE_FPS), std::runtime_error);
    // Queued events have no caller to throw to, so Frame() logs the error with the event's name
    // and goes on to GE_FLYTEXT.
    bus->TriggerEventThread(GE_FPS, nullptr);
    bus->TriggerEventThread(GE_FLYTEXT, nullptr);
    Frame();
    EXPECT_EQ(b->heard, "320 ");
    EXPECT_EQ(log.Count({"GE_FPS", "deaf"}), 1) << log.All();
}

TEST_F(EventTest, ThreadsRaiseEventsForTheNextFrame) {
    bus->AddListener(GE_CONNECT_IOError, a->Function(), false);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            // Get runs on four threads at once, just like the raising. Nothing may reach a before
            // Frame(); then 4 x 50 calls leave 200 spaces.
            for (int k = 0; k < 50; ++k) bus->TriggerEventThread(GE_CONNECT_IOError, EventParameter::Get(k));
        });
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(a->heard, "");
    Frame();
    EXPECT_EQ(std::count(a->heard.begin(), a->heard.end(), ' '), 200);
}

TEST_F(EventTest, ScriptsListenRaiseAndReadEverySlot) {
    engine::RegisterTypes<EventMgr, EventParameter, EventNode>();
    engine::lua::Environment lua;
    lua.Globals().Set("bus", bus);
    // The integer 1 << 62 has to come back digit for digit; as a floating-point number Lua would
    // print it with an exponent.
    lua.Run(R"(
        function OnFps(ge, p) heard = ge .. ':' .. p.longParameter .. p.stringParameter end
        bus:AddListener(293, OnFps, true)
        bus:AddListener(293, OnFps, false)
        local p = Orvex.EventParameter.Get(8)
        p.longParameter, p.stringParameter = 1 << 62, 'x'
        bus:TriggerEvent(293, p)
    )",
            "@test");
    EXPECT_EQ(lua.Globals().Get<std::string>("heard"), "293:4611686018427387904x");
    lua.Run("heard = Orvex.EventParameter.Get(1 << 40).longParameter", "@test");
    EXPECT_EQ(lua.Globals().Get<int64_t>("heard"), int64_t{1} << 40);
    // One removal is enough for the two additions; heard stays nil, which reads as an empty
    // string.
    lua.Run("heard = nil; bus:RemoveListener(293, OnFps); bus:TriggerEvent(293, nil)", "@test");
    EXPECT_EQ(lua.Globals().Get<std::string>("heard"), "");
    EXPECT_EQ(GameEventName(639), "NUM_EVENTS");
}
