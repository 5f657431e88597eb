#pragma once

#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/core/SceneObject.h"

namespace engine {

template <class F>
class Listeners;

/// Seconds. Scaled time is the game's: it stands still at scale 0. Real time runs on.
struct Time {
    float delta = 0;  // of this frame or, inside a fixed step, of that step
    float unscaledDelta = 0;
    double now = 0;  // game time
    double real = 0;
    float scale = 1;
    float fixedStep = 0.02f;
    int64_t frame = 0;
};

/// Parts of a frame that other modules fill, in the order in which the frame runs them.
enum class Stage { Input, Physics, Animation, Following, Drawing, End };

/// Base of what exists once per world: physics, picture, sound, tweens ... Made at its first use, gone with the world.
class WorldModule {
public:
    virtual ~WorldModule() = default;
};

struct StageTime {
    const char* name;
    double seconds;
};

/// All living scene objects and the frame that moves them. One at a time; the main thread's.
class World {
public:
    World();
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// The one that lives now.
    static World& Current();
    static bool Exists();

    /// Posted work and input, starts, fixed steps with physics, steps, delayed calls and routines, animation, late
    /// steps, follow steps, drawing, end-of-frame routines, destruction, scene change.
    void Frame(float realSeconds);

    Time time;

    /// The module of that type, made now if there is none. It takes the world and may hang itself into stages.
    template <class T>
    T& Module() {
        static const size_t index = NextModule();
        if (index >= m_modules.size()) m_modules.resize(index + 1);
        if (!m_modules[index]) {
            m_modules[index] = std::make_unique<T>(*this);
            m_moduleOrder.push_back(index);
        }
        return static_cast<T&>(*m_modules[index]);
    }
    /// `step` takes the stage's seconds of game time and runs each frame; for physics at each fixed step.
    void AddStep(Stage stage, const char* name, std::function<void(float)> step);

    /// Top of the tree, in order. Templates are in no world.
    const std::vector<SceneObject*>& Roots() const { return m_roots; }
    /// Active objects of the loaded scenes, by name or by path "Root/Child".
    SceneObject* Find(std::string_view path) const;
    /// Active ones likewise, the first that got the tag before the others.
    SceneObject* FindWithTag(const std::string& tag) const;
    std::vector<SceneObject*> AllWithTag(const std::string& tag) const;
    /// All components that are a T, on active objects unless told otherwise.
    template <class T>
    std::vector<T*> All(bool inactiveToo = false) const {
        std::vector<T*> all;
        for (SceneObject* root : m_roots)
            for (T* found : root->GetInTree<T>(inactiveToo)) all.push_back(found);
        return all;
    }
    template <class T>
    T* First() const {
        for (SceneObject* root : m_roots)
            if (T* found = root->GetFirstInTree<T>()) return found;
        return nullptr;
    }

    /// At the end of this frame `build` makes the new scene's objects, once those of the old one are gone.
    void ChangeScene(std::string name, std::function<void()> build);
    const std::string& SceneName() const { return m_sceneName; }
    /// Called with the scene's name when its objects can be found; not when it could not be built.
    Listeners<void(const std::string&)>& SceneListeners() { return *m_sceneListeners; }

    /// Runs the application hooks of all components.
    void Pause(bool paused);
    void Quit();
    /// The frame loop ends after the frame that asked for it.
    void RequestQuit() { m_quitRequested = true; }
    bool QuitRequested() const { return m_quitRequested; }

    /// What each stage of the last frame took, in its order.
    const std::vector<StageTime>& StageTimes() const { return m_stageTimes; }

    /// Names a piece of game code in the log.
    struct Hook {
        const Component& component;
        const char* name;
    };
    /// Runs game code; an error is logged with `where` (a Hook or a text) and goes no further. True when there was
    /// none.
    template <class Call>
    static bool Guarded(const auto& where, Call&& call) {
        try {
            call();
            return true;
        } catch (...) {
            LogCurrentError(where);
            return false;
        }
    }

private:
    friend class Component;
    friend class SceneObject;
    friend class ObjectTag;
    friend class TreeBuilder;
    friend void Destroy(SceneObject& object, float seconds);
    friend void Destroy(Component& component, float seconds);
    friend void DestroyNow(SceneObject& object);
    friend void DestroyNow(Component& component);

    struct Step {
        const char* name;
        std::function<void(float)> run;
    };
    struct PendingDestroy {
        ObjectId id;
        double due;
    };
    struct SceneChange {
        std::string name;
        std::function<void()> build;
    };
    using StepList = std::vector<Component*>;

    static size_t NextModule();
    static void LogCurrentError(const Hook& hook);
    static void LogCurrentError(std::string_view where);

    void Enter(Component& component);
    void RunStarts();
    void RunFixedSteps();
    void RunSteps(StepList& list, void (Component::*step)(), const char* name);
    void RunStage(Stage stage, float seconds);
    void RunDestruction();
    void RunSceneChange();
    void FreeDead();
    void RemoveLater(const Object& object, float seconds);
    void Remove(SceneObject& object);
    void Remove(Component& component);
    void RemoveContent(SceneObject& object);
    template <class Call>
    void Timed(const char* name, Call&& call);

    std::vector<std::unique_ptr<WorldModule>> m_modules;
    std::vector<size_t> m_moduleOrder;
    std::array<std::deque<Step>, 6> m_steps;  // a step under way stays in place when another is added
    std::vector<SceneObject*> m_roots;
    std::unordered_map<std::string, std::vector<SceneObject*>> m_tagged;  // all that have a tag, by it
    StepList m_fixed, m_frame, m_late, m_follow;
    std::vector<Ref<Component>> m_toStart;
    std::vector<PendingDestroy> m_toDestroy;
    // Out of the tree and without references; freed at the frame's end, when no hook of theirs can be running.
    std::vector<std::unique_ptr<Component>> m_deadComponents;
    std::vector<std::unique_ptr<SceneObject>> m_deadObjects;
    std::vector<SceneChange> m_sceneChanges;
    std::string m_sceneName;
    std::unique_ptr<Listeners<void(const std::string&)>> m_sceneListeners;
    double m_fixedRest = 0;
    std::vector<StageTime> m_stageTimes;
    bool m_quitRequested = false;
    bool m_ending = false;  // nothing becomes active any more
};

/// Seconds of game time, which stand still while the game does.
inline double Now() { return World::Current().time.now; }
/// Seconds that always run on.
inline double RealNow() { return World::Current().time.real; }

/// Any thread: runs `work` on the main thread at the start of the next frame.
void Post(std::function<void()> work);

}  // namespace engine
