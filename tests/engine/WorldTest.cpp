/*
 * Puts small worlds through a few frames each and checks what callers may rely on: when hooks run,
 * what destroying does and when, delayed calls, routines, scene changes, posted work, tags, search
 * and layout. The helper components write into a shared list of events, count their steps, keep a
 * trace or run what a test hands them. A test builds objects, moves time on with Frame or Pass,
 * and then compares the list, the counters or the log. Several tests end by expecting an empty
 * log, so an error that was caught and merely logged still fails them.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "engine/core/Describe.h"
#include "engine/core/Listeners.h"
#include "engine/core/WorldValue.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

// Shared by the tests of this file, so SetUp empties it; otherwise what one test left behind would
// turn up in the next one's comparison.
std::vector<std::string> events;

// Gives the events since the last call, one space between them, and forgets them. Each comparison
// thus covers only its own stretch, and a bare call throws away what the setup has written.
std::string Joined() {
    std::string all;
    for (auto& event : events) all += (all.empty() ? "" : " ") + event;
    events.clear();
    return all;
}

struct Recorder : Component {
    void Say(const char* what) { events.push_back(Owner().Name() + "." + what); }
    void OnCreated() override { Say("created"); }
    void OnEnabled() override { Say("enabled"); }
    void OnStart() override { Say("start"); }
    void FixedStep() override { Say("fixed"); }
    void FrameStep() override { Say("frame"); }
    void LateStep() override { Say("late"); }
    void FollowStep() override { Say("follow"); }
    void OnDisabled() override { Say("disabled"); }
    void OnDestroyed() override { Say("destroyed"); }
};

/// Does in each hook what a test tells it.
struct Told : Component {
    std::function<void()> created, enabled, disabled, destroyed;
    void OnCreated() override { Do(created); }
    void OnEnabled() override { Do(enabled); }
    void OnDisabled() override { Do(disabled); }
    void OnDestroyed() override { Do(destroyed); }

private:
    // A hook that no test has set is an empty std::function, and calling that would throw
    // std::bad_function_call.
    static void Do(const std::function<void()>& call) {
        if (call) call();
    }
};

struct Faulty : Component {
    void FrameStep() override { throw std::runtime_error("broken wheel"); }
};

struct Counter : Component {
    int steps = 0;
    void FrameStep() override { ++steps; }
};

// The digits in trace tell how far a routine has come: 1 is written as it starts, 2 a frame later,
// 3 after another 0.05 seconds, 4 once gate is true. The mark tells routines of one component
// apart.
struct Worker : Component {
    std::string trace;
    bool gate = false;

    // The mark is taken by value because a coroutine keeps copies of its parameters in its own
    // frame. A reference to the caller's temporary would dangle after the first co_await.
    Routine Work(std::string mark) {
        trace += mark + "1";
        co_await NextFrame();
        trace += mark + "2";
        co_await Seconds(0.05f);
        trace += mark + "3";
        co_await Until([this] { return gate; });
        trace += mark + "4";
    }
    Routine After(RoutineRef other) {
        co_await EndOf(other);
        trace += "!";
    }
    // The wait comes first so that the exception leaves a resumed routine and not the call that
    // starts it.
    Routine Fails() {
        co_await NextFrame();
        throw std::runtime_error("lost the thread");
    }
};

class WorldTest : public testing::Test, public TestWorld {
protected:
    void SetUp() override { events.clear(); }
};

}  // namespace

TEST_F(WorldTest, HooksRunInTheOrderOfTheFrame) {
    SceneObject& a = SceneObject::Create("a");
    a.Add<Recorder>();
    EXPECT_EQ(Joined(), "a.created a.enabled");
    world.AddStep(Stage::Input, "input", [](float) { events.push_back("input"); });
    world.AddStep(Stage::Physics, "physics", [](float) { events.push_back("physics"); });
    world.AddStep(Stage::Animation, "animation", [](float) { events.push_back("animation"); });
    world.AddStep(Stage::Drawing, "drawing", [](float) { events.push_back("drawing"); });
    a.Get<Recorder>()->CallLater("later", 0, [] { events.push_back("call"); });
    Post([] { events.push_back("posted"); });
    Frame();
    // Even with a delay of 0 the call waits for the frame, where its place is after the frame
    // steps and before the animation. Posted work comes before the input.
    EXPECT_EQ(Joined(), "posted input a.start a.fixed physics a.frame call animation a.late a.follow drawing");
    Frame(0.01f);
    // Start, the posted work and the delayed call were due once. In a frame of only 0.01 seconds
    // neither a.fixed nor the physics gets a turn.
    EXPECT_EQ(Joined(), "input a.frame animation a.late a.follow drawing");
}

TEST_F(WorldTest, AnInactiveObjectIsCreatedAtItsFirstActivation) {
    SceneObject& root = SceneObject::Create("r");
    root.SetActive(false);
    SceneObject& child = SceneObject::Create("c", &root.GetNode());
    child.Add<Recorder>();
    Frame();
    // Not even "created" is written while a parent keeps the object inactive.
    EXPECT_EQ(Joined(), "");
    root.SetActive(true);
    // The repeated call changes nothing, so created and enabled appear once each.
    root.SetActive(true);
    root.SetActive(false);
    EXPECT_EQ(Joined(), "c.created c.enabled c.disabled");
    // The child's own switch stays on; it is the root that makes it inactive in the tree.
    EXPECT_TRUE(child.IsActive());
    EXPECT_FALSE(child.IsActiveInTree());
}

TEST_F(WorldTest, ADestroyedThingReadsAsEmptyOnceItIsReallyGone) {
    SceneObject& a = SceneObject::Create("a");
    a.Add<Recorder>();
    Ref<SceneObject> object = a;
    Ref<Recorder> part = a.Get<Recorder>();
    Ref<SceneObject> never;
    Joined();
    Destroy(a);
    // Destroy leaves the object in place until the coming frame, so references to it hold up to
    // then.
    EXPECT_TRUE(object);
    Frame();
    EXPECT_FALSE(object);
    EXPECT_FALSE(part);
    // Both references read as false, but WasSet tells the one whose object has gone from the one
    // that never had any.
    EXPECT_TRUE(object.WasSet());
    EXPECT_FALSE(never.WasSet());
    EXPECT_THROW(object->Name(), EmptyReference);
    EXPECT_NE(Joined().find("a.disabled a.destroyed"), std::string::npos);
    // Its slot's next life is another object.
    SceneObject::Create("b");
    EXPECT_FALSE(object);
}

TEST_F(WorldTest, DestroyingAfterSomeTimeFollowsTheGamesClock) {
    Ref<SceneObject> a = SceneObject::Create("a");
    Destroy(*a, 0.1f);
    world.time.scale = 0;
    // At scale 0 a whole second of frames adds nothing to the game's time, so the 0.1 seconds
    // don't run out. At scale 1 the 0.2 seconds below are more than enough.
    Pass(1);
    EXPECT_TRUE(a);
    world.time.scale = 1;
    Pass(0.2f);
    EXPECT_FALSE(a);
}

TEST_F(WorldTest, AnObjectMayDestroyItselfAtOnceInsideItsHook) {
    struct Suicide : Component {
        // Too long for a string's inline buffer, so the text lies on the heap, and reading it
        // after the component's destructor would touch freed memory.
        std::string kept = "a text that must still be there after the call, longer than a short one";
        void FrameStep() override {
            Ref<SceneObject> self = Owner();
            DestroyNow(Owner());
            // The reference is empty at once, while the component itself has to last until its
            // hook returns.
            EXPECT_FALSE(self);
            EXPECT_EQ(kept.substr(0, 6), "a text");
        }
    };
    SceneObject::Create("a").Add<Suicide>();
    Frame();
    EXPECT_EQ(world.Find("a"), nullptr);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(WorldTest, OneFaultyComponentStopsNoOther) {
    SceneObject& a = SceneObject::Create("a");
    auto& before = a.Add<Counter>();
    a.Add<Faulty>();
    auto& after = a.Add<Counter>();
    Frame();
    Frame();
    EXPECT_EQ(before.steps, 2);
    EXPECT_EQ(after.steps, 2);
    // Two frames give two log entries: a component that throws keeps its turn in the next frame
    // and isn't switched off.
    EXPECT_EQ(log.Count({"a/", "Faulty", "FrameStep", "broken wheel"}), 2) << log.All();
}

TEST_F(WorldTest, HooksMayAddRemoveAndDestroyWhileListsAreWalked) {
    struct Busy : Component {
        void FrameStep() override {
            // Each of the five destroys the victim that the one before it made and then makes
            // another, so there is one to find every time. Its own removal goes through Destroy,
            // which leaves it intact for the rest of the hook.
            DestroyNow(*Owner().GetNode().FindChild("victim"));
            SceneObject::Create("victim", &GetNode()).Add<Counter>();
            Destroy(*this);
        }
        // Within the struct the name finds this member, which takes a Node, before the engine's
        // function, so the call inside has to be qualified.
        static void DestroyNow(Node& node) { engine::DestroyNow(node.Owner()); }
    };
    SceneObject& a = SceneObject::Create("a");
    for (int i = 0; i < 5; ++i) a.Add<Busy>();
    SceneObject::Create("victim", &a.GetNode()).Add<Counter>();
    Frame();
    EXPECT_EQ(a.GetAll<Busy>().size(), 0u);
    Frame();
    // The last victim is the one left. It was made while the first frame walked its lists and took
    // no step then, so after the second frame it has 1 step and not 2.
    EXPECT_EQ(a.GetFirstInTree<Counter>()->steps, 1);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(WorldTest, AHookMayDestroyAndExtendWhatIsBeingDestroyed) {
    // Four cases: each of the two hooks, once with the component alone being removed and once with
    // its whole object.
    for (auto hook : {&Told::disabled, &Told::destroyed})
        for (bool wholeObject : {false, true}) {
            SceneObject& parent = SceneObject::Create("parent");
            SceneObject& child = SceneObject::Create("child", &parent.GetNode());
            Told& told = child.Add<Told>();
            Ref<SceneObject> gone = parent;
            // The hook destroys the parent of what is already being destroyed, and the reference
            // has to be empty before the hook returns. The Counter and the object "late", added in
            // the middle of it, have to go as well, so that no root is left after the frame.
            told.*hook = [&] {
                parent.Add<Counter>();
                SceneObject::Create("late", &child.GetNode()).Add<Counter>();
                DestroyNow(parent);
                EXPECT_FALSE(gone);
            };
            wholeObject ? DestroyNow(child) : DestroyNow(told);
            Frame();
            EXPECT_EQ(world.Roots().size(), 0u);
        }
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(WorldTest, WhatIsBeingRemovedCantBeSwitchedOnAgain) {
    for (bool wholeObject : {false, true}) {
        SceneObject& a = SceneObject::Create("a");
        Told& told = a.Add<Told>();
        // Starts at 1 for the enabling inside Add, which came before the hook was set. Removal
        // takes it to 0; if switching the component off and on again still called enabled, it
        // would end at 1.
        int registered = 1;
        told.enabled = [&] { ++registered; };
        told.disabled = [&] {
            --registered;
            told.SetEnabled(false);
            told.SetEnabled(true);
        };
        wholeObject ? DestroyNow(a) : DestroyNow(told);
        EXPECT_EQ(registered, 0);
    }
}

TEST_F(WorldTest, WhatIsPutOnADestroyedObjectGoesWithIt) {
    struct Late : Component {
        void FrameStep() override {
            DestroyNow(Owner());
            Owner().Add<Counter>();
            // The effect was a root of its own until now. Under a parent that is already destroyed
            // it must not live on, and neither may the Counter added above.
            World::Current().Find("effect")->GetNode().SetParent(&GetNode());
        }
    };
    Ref<SceneObject> effect = SceneObject::Create("effect");
    effect->Add<Counter>();
    SceneObject::Create("a").Add<Late>();
    Frame();
    Frame();
    EXPECT_FALSE(effect);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(WorldTest, AHookThatRemovesItsComponentKeepsNoOtherFromWaking) {
    SceneObject& a = SceneObject::Create("a");
    // Inactive while the components are added, so that both wake in the single walk that SetActive
    // starts. The first drops out of the list during that walk, and the Recorder behind it must
    // not be skipped.
    a.SetActive(false);
    Told& first = a.Add<Told>();
    first.enabled = [&] { DestroyNow(first); };
    a.Add<Recorder>();
    a.SetActive(true);
    EXPECT_EQ(Joined(), "a.created a.enabled");
}

TEST_F(WorldTest, WhatHooksMakeWhileTheWorldEndsSleeps) {
    // The test has no expectation of its own: it passes if the fixture's destructor returns.
    struct Phoenix : Component {
        void OnDestroyed() override { SceneObject::Create("egg").Add<Phoenix>(); }
    };
    SceneObject::Create("first").Add<Phoenix>();
    // The fixture's end would never come if each brought the next to life.
}

TEST_F(WorldTest, DisabledComponentsKeepTheirDelayedCallsButNotTheirSteps) {
    SceneObject& a = SceneObject::Create("a");
    auto& counter = a.Add<Counter>();
    int calls = 0;
    counter.CallLater("once", 0.05f, [&] { ++calls; });
    counter.CallRepeatedly("again", 0.02f, 0.02f, [&] { calls += 100; });
    counter.SetEnabled(false);
    a.SetActive(false);
    EXPECT_TRUE(counter.IsPending("once"));
    Pass(0.1f);
    EXPECT_EQ(counter.steps, 0);
    // The repeated call comes at 0.02, 0.04, 0.06, 0.08 and 0.10 seconds, five times 100, and the
    // single one at 0.05 adds 1.
    EXPECT_EQ(calls, 501);
    EXPECT_FALSE(counter.IsPending("once"));
    counter.CancelCalls("again");
    Pass(0.1f);
    EXPECT_EQ(calls, 501);
}

TEST_F(WorldTest, ADelayedCallAskedForInOneWaitsForTheNextFrame) {
    auto& counter = SceneObject::Create("a").Add<Counter>();
    int calls = 0;
    // Each run asks for the next one with a delay of 0. Served within the same frame, that would
    // go on without end; put off, it gives one call for each frame that passes.
    std::function<void()> again = [&] {
        ++calls;
        counter.CallLater("again", 0, again);
    };
    counter.CallLater("again", 0.000001f, again);
    // Every ordered comparison with NaN is false, which could upset a list kept by due time. The
    // calls beside this one still have to come.
    counter.CallLater("never computed", std::nanf(""), [] {});
    EXPECT_EQ(calls, 0);
    Pass(0.06f);
    EXPECT_EQ(calls, 3);
}

TEST_F(WorldTest, RoutinesWaitAndEndWithTheirComponent) {
    SceneObject& a = SceneObject::Create("a");
    auto& worker = a.Add<Worker>();
    RoutineRef first = worker.StartRoutine(worker.Work("a"));
    worker.StartRoutine(worker.After(first));
    // StartRoutine runs the body at once, up to its first wait.
    EXPECT_EQ(worker.trace, "a1");
    Frame();
    EXPECT_EQ(worker.trace, "a1a2");
    // Switching off the component alone doesn't stop its routines: a3 is still written.
    worker.SetEnabled(false);
    Pass(0.08f);
    EXPECT_EQ(worker.trace, "a1a2a3");
    RoutineRef second = worker.StartRoutine(worker.Work("b"));
    worker.StopRoutine(second);
    worker.gate = true;
    Pass(0.04f);
    // The routine b was stopped after its first step and never writes b2. The gate lets a finish,
    // and After, which waited for that end, adds its "!" behind a4.
    EXPECT_EQ(worker.trace, "a1a2a3b1a4!");
    worker.StartRoutine(worker.Work("c"));
    // Unlike SetEnabled, making the object inactive ends its routines, and activating it again
    // doesn't bring them back, so c stays at c1.
    a.SetActive(false);
    a.SetActive(true);
    Pass(0.1f);
    EXPECT_EQ(worker.trace, "a1a2a3b1a4!c1");
    worker.StartRoutine(worker.Fails());
    Frame();
    EXPECT_EQ(log.Count({"lost the thread", "a/"}), 1) << log.All();
}

TEST_F(WorldTest, ARoutineStartedInAStepGoesOnInTheNextFrame) {
    struct Starter : Worker {
        void FrameStep() override {
            // The routine writes its 1 at once, so trace is empty only in the first frame and no
            // second routine starts. Resumed within the frame that started it, it would already
            // show "12" at the first check.
            if (trace.empty()) StartRoutine(Work(""));
        }
    };
    auto& starter = SceneObject::Create("a").Add<Starter>();
    Frame();
    EXPECT_EQ(starter.trace, "1");
    Frame();
    EXPECT_EQ(starter.trace, "12");
}

TEST_F(WorldTest, ARoutineMayEndItself) {
    struct Leaver : Component {
        int steps = 0;
        Routine SwitchOff() {
            // This switches off the routine's own object while the routine is running, still
            // inside StartRoutine. It has to count as done when that call returns, with no frame
            // in between.
            Owner().SetActive(false);
            co_await NextFrame();
            ++steps;
        }
        Routine Destroy() {
            // The comma destroys the component first and then yields true, so the wait is met just
            // when its owner has gone. A resumed routine would go on to write steps in a removed
            // component.
            co_await Until([this] { return DestroyNow(*this), true; });
            ++steps;
        }
    };
    SceneObject& a = SceneObject::Create("a");
    auto& leaver = a.Add<Leaver>();
    RoutineRef first = leaver.StartRoutine(leaver.SwitchOff());
    EXPECT_TRUE(first->Done());
    a.SetActive(true);
    leaver.StartRoutine(leaver.Destroy());
    Frame();
    EXPECT_EQ(a.Get<Leaver>(), nullptr);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(WorldTest, SceneChangesAtTheFramesEndAndKeepsSurvivors) {
    SceneObject& old = SceneObject::Create("old");
    old.Add<Recorder>();
    SceneObject::Create("core").SurviveSceneLoads();
    Joined();
    struct Ear : Component {
        std::string told;
        void Hear(const std::string& scene) { told += scene + (World::Current().Find("new") ? " found" : " missing"); }
    };
    auto listen = [&](SceneObject& object) -> Ear& {
        auto& ear = object.Add<Ear>();
        world.SceneListeners().Add(Delegate<void(const std::string&)>::Of<&Ear::Hear>(&ear));
        return ear;
    };
    listen(old);  // goes with its scene
    Ear& ear = listen(*world.Find("core"));
    world.ChangeScene("next", [] { SceneObject::Create("new"); });
    // ChangeScene only places the request; the old scene stays whole until the frame.
    EXPECT_NE(world.Find("old"), nullptr);
    Frame();
    EXPECT_EQ(world.Find("old"), nullptr);
    EXPECT_NE(world.Find("core"), nullptr);
    // Listeners are told after the loader has run, so the new object is already there to be found.
    EXPECT_EQ(ear.told, "next found");
    EXPECT_EQ(world.SceneName(), "next");
    EXPECT_NE(Joined().find("old.destroyed"), std::string::npos);
    world.ChangeScene("broken", [] { throw std::runtime_error("a damaged scene"); });
    Frame();
    // A loader that throws is logged, and the listeners hear nothing of its scene.
    EXPECT_EQ(ear.told, "next found");
    EXPECT_EQ(log.Count({"broken", "a damaged scene"}), 1);
}

TEST_F(WorldTest, WorkFromManyThreadsRunsOnceOnTheMainThread) {
    int done = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            // A plain int will do, as the threads only queue the work and Frame runs it all on the
            // main thread. Four threads with 100 each give 400.
            for (int k = 0; k < 100; ++k) Post([&] { ++done; });
            log::Warning("from a thread");
        });
    Post([] { throw std::runtime_error("bad work"); });
    // Joining before the frame makes sure that all the work is queued when the frame takes it.
    for (auto& thread : threads) thread.join();
    Frame();
    EXPECT_EQ(done, 400);
    EXPECT_EQ(log.Count({"from a thread"}), 4);
    EXPECT_EQ(log.Count({"bad work"}), 1);
    Frame();
    EXPECT_EQ(done, 400);
}

TEST(WorldValueTest, EndsWithItsWorldAndReadsLikeThePlainValue) {
    // Being static, the values meet both worlds. The first run leaves lives at 3 + 2 + 1 = 6 and
    // owned filled; the second has to find 3 and an empty pointer again.
    static WorldValue<int> lives = 3;
    static WorldValue<std::string> name = "nobody";
    static WorldValue<std::vector<int>> seen;
    static WorldValue<std::atomic<bool>> running = true;
    static WorldValue<std::unique_ptr<int>> owned;
    for (int run = 0; run < 2; ++run) {
        World world;
        EXPECT_TRUE(lives == 3 && name == "nobody" && seen.empty() && running && !owned) << "run " << run;
        lives += 2;
        ++lives;
        name = "somebody";
        seen.push_back(lives);
        running = false;
        owned = std::make_unique<int>(1);
        EXPECT_EQ(seen[0], 6);
    }
}

TEST_F(WorldTest, NodesKeepTheirWorldPoseUnderANewParent) {
    Node& parent = SceneObject::Create("p").GetNode();
    parent.SetPosition({1, 2, 3});
    parent.SetLocalEuler({0, 90, 0});
    parent.SetLocalScale(Vec3(2));
    Node& child = SceneObject::Create("c").GetNode();
    child.SetPosition({5, 0, 0});
    child.SetParent(&parent);
    EXPECT_TRUE(Approximately(child.Position(), {5, 0, 0}));
    EXPECT_TRUE(Approximately(child.WorldScale(), Vec3(1)));
    EXPECT_TRUE(Approximately(child.Forward(), forwardAxis));
    child.ResetLocal();
    child.SetLocalPosition({0, 0, 1});
    // The quarter turn about y takes the child's local z to the world's x, and the scale doubles
    // it: (0, 0, 1) becomes (2, 0, 0), and from the parent at (1, 2, 3) that leads to (3, 2, 3).
    EXPECT_TRUE(Approximately(child.Position(), {3, 2, 3}));
    // A node can't go under its own child, as that would close the tree into a ring.
    EXPECT_THROW(parent.SetParent(&child), std::invalid_argument);

    SceneObject& store = SceneObject::Create("store");
    // Under an inactive parent the component is added without waking, so its first enabled hook
    // comes with the move back to the active one.
    store.SetActive(false);
    child.SetParent(&store.GetNode());
    Vec3 seen{0};
    child.Owner().Add<Told>().enabled = [&] { seen = child.Position(); };
    child.SetParent(&parent, false);
    EXPECT_TRUE(Approximately(seen, child.Position())) << "a hook finds it in its new place";
}

TEST_F(WorldTest, ObjectsAreFoundByTheTagThatTheyHaveNow) {
    SceneObject &first = SceneObject::Create("first"), &second = SceneObject::Create("second", &first.GetNode());
    first.tag = "boss";
    second.tag = first.tag;
    EXPECT_EQ(world.FindWithTag("boss"), &first);
    SceneObject& copy = Instantiate(second);
    EXPECT_EQ(world.AllWithTag("boss"), (std::vector{&first, &second, &copy}));
    copy.SetActive(false);
    first.tag = "Untagged";
    // The first is left out because its tag has changed since, the copy because it is inactive.
    EXPECT_EQ(world.AllWithTag("boss"), std::vector{&second});
    // The second is a child of the first and goes with it. The copy stands outside that tree and
    // is found as soon as it is active again.
    DestroyNow(first);
    EXPECT_FALSE(world.FindWithTag("boss"));
    copy.SetActive(true);
    EXPECT_EQ(world.FindWithTag("boss"), &copy);
}

TEST_F(WorldTest, DeepSearchPrefersTheDirectChild) {
    Node& root = SceneObject::Create("r").GetNode();
    Node& a = SceneObject::Create("a", &root).GetNode();
    SceneObject::Create("x", &a);
    Node& direct = SceneObject::Create("x", &root).GetNode();
    direct.Owner().SetActive(false);
    // A plain depth-first walk would meet a/x first, since a is the earlier child. The direct
    // child wins even though it is inactive.
    EXPECT_EQ(root.DeepFindChild("x"), &direct);
    EXPECT_EQ(root.FindChild("a/x"), &a.Child(0));
    EXPECT_EQ(root.FindChild("a/y"), nullptr);
    Node& second = SceneObject::Create("x", &root).GetNode();
    EXPECT_EQ(world.Find("r/x"), &second.Owner()) << "the scene's search passes what is inactive";
    EXPECT_EQ(world.Find("x"), &a.Child(0).Owner());
    EXPECT_EQ(world.Find("a/x"), nullptr) << "a path starts at the top";
}

TEST_F(WorldTest, RectanglesFollowTheirParentsSize) {
    SceneObject& canvas = SceneObject::CreateElement("canvas");
    canvas.GetRect()->SetSizeDelta({1000, 600});
    RectNode& bar = *SceneObject::CreateElement("bar", &canvas.GetNode()).GetRect();
    bar.SetAnchorMin({0, 1});
    bar.SetAnchorMax({1, 1});
    bar.SetPivot({0.5f, 1});
    bar.SetSizeDelta({-20, 50});
    bar.SetAnchoredPosition({0, -10});
    // The anchors span the parent's full width and none of its height, and the size delta is added
    // to that: 1000 - 20 = 980 and 0 + 50 = 50.
    EXPECT_EQ(bar.Size(), Vec2(980, 50));
    // The canvas lies around the origin, so its upper edge is at 300. The bar's upper edge hangs
    // 10 below it at 290, its lower one at 240, and half of 980 puts the left side at -490.
    EXPECT_TRUE(Approximately(bar.WorldCorners()[0], {-490, 240, 0}));
    uint32_t changes = bar.Changes();
    bar.SetAnchoredPosition({0, -10});
    // Setting the same value again doesn't count as a change, but a new size of the parent does.
    EXPECT_EQ(bar.Changes(), changes);
    canvas.GetRect()->SetSizeDelta({500, 600});
    EXPECT_NE(bar.Changes(), changes);
    EXPECT_EQ(bar.Size(), Vec2(480, 50));
}
