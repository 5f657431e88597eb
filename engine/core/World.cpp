/*
 * Drives the frame of the one living world and takes objects and components out of it. Frame calls
 * its parts in a set order; errors from hooks and stage steps are logged, and the rest goes on.
 * Removal has two halves: Remove runs the last hooks and moves the thing to a dead list, and
 * FreeDead later clears it from the step lists and frees it. A loop can therefore still read
 * m_gone or m_steps of something a hook has just removed. Delayed removals and scene changes wait
 * in lists for the end of the frame.
 */
#include "engine/core/World.h"

#include <algorithm>
#include <chrono>

#include "engine/core/DelayedCalls.h"
#include "engine/core/Inbox.h"
#include "engine/core/Listeners.h"
#include "engine/core/Log.h"
#include "engine/core/WorldValue.h"

namespace engine {

namespace {

World* current = nullptr;

using Work = std::function<void()>;

Inbox<Work>& Posted() {
    static Inbox<Work>& posted = *new Inbox<Work>;  // threads may post to the very end
    return posted;
}

void RunPosted() {
    // The exchange moves each piece out of the list, so what it captured is freed before the next
    // one runs.
    for (Work& work : Posted().TakeAll()) World::Guarded("Posted work", std::exchange(work, nullptr));
}

// More game time than this in one frame is not simulated step by step.
constexpr double mostFixedSeconds = 1.0 / 3.0;

}  // namespace

void Post(std::function<void()> work) { Posted().Put(std::move(work)); }

World::World() : m_sceneListeners(std::make_unique<Listeners<void(const std::string&)>>()) {
    if (current) throw std::logic_error("There is a world already");
    current = this;
    log::SetMainThread();
    Posted().TakeAll();  // meant for the world before
}

// The order matters: hooks and destructors may still use modules and World::Current(), so the
// objects go first and the current pointer last. Modules go in reverse order of making, so one
// that fetched another while being made ends before it. World values are restored once no module
// is left to change them.
World::~World() {
    m_ending = true;
    while (!m_roots.empty()) Remove(*m_roots.back());
    FreeDead();
    while (!m_moduleOrder.empty()) {
        m_modules[m_moduleOrder.back()].reset();
        m_moduleOrder.pop_back();
    }
    detail::WorldValueBase::RestoreAll();
    log::Flush();  // the last lines of threads that have ended with it
    current = nullptr;
}

World& World::Current() {
    if (!current) throw std::logic_error("There is no world");
    return *current;
}

bool World::Exists() { return current != nullptr; }

// A module type draws its number once per program run, not once per world, so a later world can
// have empty places in m_modules for types it hasn't used.
size_t World::NextModule() {
    static size_t next = 0;
    return next++;
}

// Only the pointer to the name is kept, and StageTimes hands it out, so it must outlive the
// world's use of it; a literal does.
void World::AddStep(Stage stage, const char* name, std::function<void(float)> step) {
    m_steps[static_cast<size_t>(stage)].push_back({name, std::move(step)});
}

template <class Call>
void World::Timed(const char* name, Call&& call) {
    auto start = std::chrono::steady_clock::now();
    call();
    m_stageTimes.push_back({name, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count()});
}

void World::Frame(float realSeconds) {
    ++time.frame;
    time.unscaledDelta = realSeconds;
    time.real += static_cast<double>(realSeconds);
    time.delta = realSeconds * time.scale;
    time.now += static_cast<double>(time.delta);
    m_stageTimes.clear();
    // Fetched up front, which also makes both modules before the first part of the first frame
    // runs.
    auto& calls = Module<DelayedCalls>();
    auto& routines = Module<RoutineRunner>();

    Timed("posted work", [] { log::Flush(), RunPosted(); });
    // Input gets real seconds, so it goes on at scale 0; the other stages get scaled ones. Physics
    // has no call here because RunFixedSteps runs it.
    RunStage(Stage::Input, time.unscaledDelta);
    Timed("starts", [&] { RunStarts(); });
    Timed("fixed steps", [&] { RunFixedSteps(); });
    Timed("frame steps", [&] { RunSteps(m_frame, &Component::FrameStep, "FrameStep"); });
    Timed("delayed calls", [&] { calls.RunDue(); });
    Timed("routines", [&] { routines.Step(RoutineState::Point::Frame); });
    RunStage(Stage::Animation, time.delta);
    Timed("late steps", [&] { RunSteps(m_late, &Component::LateStep, "LateStep"); });
    RunStage(Stage::Following, time.delta);
    Timed("follow steps", [&] { RunSteps(m_follow, &Component::FollowStep, "FollowStep"); });
    RunStage(Stage::Drawing, time.delta);
    Timed("end-of-frame routines", [&] { routines.Step(RoutineState::Point::EndOfFrame); });
    RunStage(Stage::End, time.delta);
    Timed("destruction", [&] { RunDestruction(); });
    Timed("scene change", [&] { RunSceneChange(); });
}

void World::RunStage(Stage stage, float seconds) {
    auto& steps = m_steps[static_cast<size_t>(stage)];
    // Goes by index and asks for the size each time, so a step added by a running one still gets
    // its turn in this frame.
    for (size_t i = 0; i < steps.size(); ++i)
        Timed(steps[i].name, [&] { Guarded(steps[i].name, [&] { steps[i].run(seconds); }); });
}

void World::Enter(Component& component) {
    if (component.m_type->fixedStep) m_fixed.push_back(&component);
    if (component.m_type->frameStep) m_frame.push_back(&component);
    if (component.m_type->lateStep) m_late.push_back(&component);
    if (component.m_type->followStep) m_follow.push_back(&component);
}

void World::RunStarts() {
    // A start hook may bring further components, which start before the first step too.
    for (size_t i = 0; i < m_toStart.size(); ++i) {
        Component* component = m_toStart[i].Get();
        // Skips what has been destroyed, has already started or isn't enabled; the clear below
        // drops these entries too.
        if (!component || component->m_started || !component->m_enabledRan) continue;
        // Set before the hook, so a component whose OnStart throws counts as started and is
        // stepped all the same.
        component->m_started = component->m_steps = true;
        Guarded(Hook{*component, "OnStart"}, [&] { component->OnStart(); });
    }
    m_toStart.clear();
}

void World::RunSteps(StepList& list, void (Component::*step)(), const char* name) {
    // One guard for the run of components up to the next that fails: a try block a component would cost more.
    for (size_t i = 0, count = list.size(); i < count;) {
        Component* component = nullptr;
        try {
            for (; i < count; ++i) {
                component = list[i];
                if (component->m_steps) (component->*step)();
            }
        } catch (...) {
            // The component is the one that threw; going past it lets the outer loop resume with
            // its neighbour.
            LogCurrentError(Hook{*component, name});
            ++i;
        }
    }
}

void World::RunFixedSteps() {
    double step = static_cast<double>(time.fixedStep);
    // Carries over what the last frame left. With steps of 0.02, a frame of 0.05 runs two and
    // leaves 0.01, while a frame of 2 seconds is cut to a third and runs 16. The larger limit lets
    // a step longer than a third of a second still come due.
    m_fixedRest = std::min(m_fixedRest + static_cast<double>(time.delta), std::max(mostFixedSeconds, step));
    float frameDelta = time.delta;
    // Step code reads its own length from time.delta. The frame's value is put back below, while
    // time.now stays at the frame's time throughout.
    time.delta = time.fixedStep;
    // A little less than a whole step counts as one: sums of frame times are never exact.
    while (m_fixedRest >= step * 0.9999) {
        m_fixedRest -= step;
        RunSteps(m_fixed, &Component::FixedStep, "FixedStep");
        auto& physics = m_steps[static_cast<size_t>(Stage::Physics)];
        for (size_t i = 0; i < physics.size(); ++i) Guarded(physics[i].name, [&] { physics[i].run(time.fixedStep); });
    }
    time.delta = frameDelta;
}

void World::RemoveLater(const Object& object, float seconds) {
    // A due time of 0 has always passed, so without a delay the object goes at the next
    // RunDestruction.
    m_toDestroy.push_back({object.Id(), seconds <= 0 ? 0 : time.now + static_cast<double>(seconds)});
}

void World::Remove(Component& component) {
    if (component.m_gone) return;
    component.m_gone = true;  // first: its own hooks can neither remove it again nor switch it on
    component.m_enabled = component.m_steps = false;
    component.StopRoutines();
    // The exchange pairs OnDisabled with an enabling that really ran, and lets it run only once.
    if (std::exchange(component.m_enabledRan, false))
        Guarded(Hook{component, "OnDisabled"}, [&] { component.OnDisabled(); });
    if (component.m_created) Guarded(Hook{component, "OnDestroyed"}, [&] { component.OnDestroyed(); });
    component.CancelCalls();
    // A second time, for routines that the two hooks above may have started.
    component.StopRoutines();
    component.EmptyReferences();
    std::erase(component.m_owner->m_components, &component);
    // The dead list owns it from here. The step lists still point to it until FreeDead.
    m_deadComponents.emplace_back(&component);
}

void World::Remove(SceneObject& object) {
    if (object.m_gone || (object.m_template && !object.m_node->Parent())) return;  // a template ends with its asset
    // Set before anything else, so a hook that destroys the same object again returns at the check
    // above.
    object.m_gone = true;
    object.UpdateActive();
    RemoveContent(object);
    object.Detach();
    object.m_node->EmptyReferences();
    object.EmptyReferences();
    m_deadObjects.emplace_back(&object);
}

void World::RemoveContent(SceneObject& object) {
    // Depth-first from the top, as they were created. Hooks may add to both lists, and what is being removed further up
    // the stack leaves them by itself.
    auto& components = object.m_components;
    auto& children = object.m_node->m_children;
    // Searches afresh each round, because a hook can change either list and spoil an iterator.
    // Each Remove marks what it was given as gone, so the search moves on.
    for (;;) {
        auto component = std::find_if(components.begin(), components.end(), [](auto* c) { return !c->m_gone; });
        auto child = std::find_if(children.begin(), children.end(), [](auto* node) { return !node->Owner().m_gone; });
        if (component != components.end())
            Remove(**component);
        else if (child != children.end())
            Remove((*child)->Owner());
        else
            return;
    }
}

void World::RunDestruction() {
    for (size_t i = 0; i < m_toDestroy.size(); ++i) {
        if (m_toDestroy[i].due > time.now) continue;
        // Emptying the id marks the entry as done for the erase below. The loop goes by index
        // since hooks may ask for further removals, which grow the list.
        Object* object = engine::Find(std::exchange(m_toDestroy[i].id, {}));
        if (auto* whole = dynamic_cast<SceneObject*>(object))
            Remove(*whole);
        else if (auto* component = dynamic_cast<Component*>(object))
            Remove(*component);
    }
    std::erase_if(m_toDestroy, [](const PendingDestroy& pending) { return pending.id.slot == 0; });
    FreeDead();
}

void World::FreeDead() {
    if (m_deadComponents.empty() && m_deadObjects.empty()) return;
    // Code that had just destroyed an object may still have put something on or below it.
    for (size_t i = 0; i < m_deadObjects.size(); ++i) RemoveContent(*m_deadObjects[i]);
    // Must come before the components are freed, or the next pass would step through dangling
    // pointers.
    for (StepList* list : {&m_fixed, &m_frame, &m_late, &m_follow})
        std::erase_if(*list, [](const Component* component) { return component->m_gone; });
    // Components before the objects that hold them. Their destructors may destroy others.
    auto objects = std::exchange(m_deadObjects, {});
    // Both lists are moved out first, so whatever a destructor removes lands in the fresh member
    // lists and not in the one being cleared.
    std::exchange(m_deadComponents, {}).clear();
}

SceneObject* World::Find(std::string_view path) const {
    if (path.starts_with('/')) path.remove_prefix(1);
    bool wholePath = path.find('/') != std::string_view::npos;
    for (SceneObject* root : m_roots)
        for (Node* node : root->GetNode().All()) {
            SceneObject& object = node->Owner();
            // The name is compared first, so the whole path is worked out only for objects whose
            // name ends it.
            if (!object.IsActiveInTree() || !path.ends_with(object.Name())) continue;
            // "/Root/Child" has lost its first slash and must match the whole path. "/Door" is
            // left as a bare name and finds a Door at any depth.
            if ((wholePath ? object.Path() : object.Name()) == path) return &object;
        }
    return nullptr;
}

std::vector<SceneObject*> World::AllWithTag(const std::string& tag) const {
    auto found = m_tagged.find(tag);
    if (found == m_tagged.end()) return {};
    // A copy, so leaving out the inactive ones doesn't take them from the tag's own list.
    std::vector<SceneObject*> all = found->second;
    std::erase_if(all, [](SceneObject* object) { return !object->IsActiveInTree(); });
    return all;
}

SceneObject* World::FindWithTag(const std::string& tag) const {
    auto all = AllWithTag(tag);
    return all.empty() ? nullptr : all.front();
}

void World::ChangeScene(std::string name, std::function<void()> build) {
    m_sceneChanges.push_back({std::move(name), std::move(build)});
}

void World::RunSceneChange() {
    // Only the last one asked for in a frame would be seen.
    if (m_sceneChanges.empty()) return;
    // Taken out before any hook runs: a change asked for by a hook or by the build itself waits
    // for the next frame.
    SceneChange change = std::move(m_sceneChanges.back());
    m_sceneChanges.clear();
    // Walks a copy, since removing a root changes m_roots.
    for (SceneObject* root : std::vector(m_roots))
        if (!root->m_survives) Remove(*root);
    FreeDead();
    m_sceneName = change.name;
    // If the build throws, what it had made stays, the new name is kept and the listeners aren't
    // told.
    if (!Guarded("Building scene " + change.name, change.build)) return;
    (*m_sceneListeners)(m_sceneName);
}

// Reaches components on active objects only. One that an earlier hook removed is skipped.
void World::Pause(bool paused) {
    for (Component* component : All<Component>())
        if (!component->m_gone) Guarded(Hook{*component, "OnPause"}, [&] { component->OnPause(paused); });
}

void World::Quit() {
    for (Component* component : All<Component>())
        if (!component->m_gone) Guarded(Hook{*component, "OnQuit"}, [&] { component->OnQuit(); });
}

void World::LogCurrentError(const Hook& hook) {
    LogCurrentError(std::string_view(hook.component.Describe() + " " + hook.name));
}

// Only for use inside a catch block: it throws the current error again to learn its type, and with
// none the program would end. What isn't a std::exception is logged as "unknown error".
void World::LogCurrentError(std::string_view where) {
    std::string what = "unknown error";
    try {
        throw;
    } catch (const std::exception& e) {
        what = e.what();
    } catch (...) {
    }
    log::Write(log::Kind::Exception, std::string(where) + ": " + what);
}

}  // namespace engine
