#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/lua/Script.h"

namespace Orvex {

class EventParameter;

/// A scene object that a script finds under a name; without one, under the object's own.
struct InjectionObj {
    std::string name;
    engine::Ref<engine::SceneObject> value;
    static void Describe(engine::TypeBuilder<InjectionObj>& type);
};

/// Its behaviour is the script at `LuaPath`: the functions Awake, Start, Update, OnEnable, OnDisable and OnDestroy that
/// the script defines, in a table of its own that sees the globals.
class LuaBehaviour : public engine::Component {
public:
    ~LuaBehaviour() override;

    std::string LuaPath;
    std::vector<InjectionObj> Injections;
    /// Set by the script of a scrolling list.
    std::function<void(engine::SceneObject*, int)> mCellCallBack;

    /// The script's table; none without a script.
    engine::lua::Table InitLua();
    /// Loads the script first where that hasn't happened yet.
    engine::lua::Table GetEnvTable();
    /// The names from the scene's root down, joined by points.
    std::string GetPath() const { return Owner().Path('.'); }
    void ScrollCellIndex(int index);
    /// For the script: it hears the game event until this component is gone.
    void Hear(int event, engine::lua::Function<void(int, EventParameter*)> call);
    /// Counts the loaded scripts; -1 without one.
    int Index() const { return m_Index; }

    void OnCreated() override;
    void OnStart() override { m_Start(); }
    void FrameStep() override { m_Update(); }
    void OnEnabled() override { m_OnEnable(); }
    void OnDisabled() override { m_OnDisable(); }
    void OnDestroyed() override;

    static void Describe(engine::TypeBuilder<LuaBehaviour>& type);

protected:
    bool m_Init = false;  // the script was loaded, or that was tried
    engine::lua::Table scriptEnv;

private:
    using ScriptCall = engine::lua::Function<void()>;

    void Unregister();

    int m_Index = -1;
    std::vector<std::pair<int, engine::lua::Function<void(int, EventParameter*)>>> m_heard;
    ScriptCall m_Awake, m_Start, m_Update, m_OnEnable, m_OnDisable, m_OnDestroy;
};

}  // namespace Orvex
