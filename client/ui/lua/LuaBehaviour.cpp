/*
 * Gives a scene object a Lua script that runs in a scope of its own. InitLua loads the file, puts
 * the injected objects into the scope and binds the script's hooks; OnCreated does this once and
 * then calls Awake. GetEnvTable forces the same earlier for callers that need the scope at once.
 * OnDestroyed calls the script a last time, then lets go of its listeners, functions and scope.
 */
#include "client/ui/lua/LuaBehaviour.h"

#include <algorithm>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "client/ui/lua/LuaMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {

// One counter for each world. It only grows, so an index isn't given out twice within a world.
struct NextIndex final : engine::WorldModule {
    explicit NextIndex(engine::World&) {}
    int CurIndex = 0;
};

// "UI\Main/Bag.lua" is "@Lua.UI.Main.Bag" in errors and tracebacks.
std::string ChunkName(std::string path) {
    std::replace(path.begin(), path.end(), '/', '.');
    for (size_t at; (at = path.find(".lua")) != std::string::npos;) path.erase(at, 4);
    return "@Lua." + path;
}

}  // namespace

LuaBehaviour::~LuaBehaviour() { Unregister(); }

engine::lua::Table LuaBehaviour::InitLua() {
    // Set before anything can fail: an empty path or a missing file isn't tried again by OnCreated
    // or GetEnvTable.
    m_Init = true;
    if (Trimmed(LuaPath).empty()) return {};
    if (!LuaMgr::GetLuaEnv()) LuaMgr::Instance();
    engine::lua::Environment* environment = LuaMgr::GetLuaEnv();
    if (!environment) return {};  // closed: the client is about to end
    std::string path = LuaPath;
    std::replace(path.begin(), path.end(), '\\', '/');
    auto text = LuaMgr::LoadScript(path);
    if (!text) {
        LogMgr::LogWarning("luaScript is null. Path:{0}", LuaPath);
        return {};
    }

    scriptEnv = environment->NewScope();
    // The script's top-level code runs during loading, so "self" and the injected objects must be
    // in the scope before.
    scriptEnv.Set("self", this);
    for (const InjectionObj& injection : Injections) {
        if (!injection.value) continue;
        std::string_view name = Trimmed(injection.name);
        // An injection without a name goes by the name of its object.
        scriptEnv.Set(name.empty() ? injection.value->Name() : name, injection.value);
    }
    std::string chunk = ChunkName(LuaMgr::IsLuaBin() ? "Bin/" + path : path);
    bool loaded = engine::World::Guarded("Loading " + path + " of " + GetPath(),
                                         [&] { environment->Run(engine::AsText(*text), chunk, scriptEnv); });
    // A script that failed to load keeps its scope, but its hooks aren't bound and LuaMgr isn't
    // told of it.
    if (!loaded) return scriptEnv;

    auto bind = [&](ScriptCall& call, const char* name) {
        call = scriptEnv.Get<ScriptCall>(name);
        // Drops the "@": the hook of UI/Main/Bag.lua is called "Lua.UI.Main.Bag.Awake".
        call.name = chunk.substr(1) + "." + name;
    };
    bind(m_Awake, "Awake");
    bind(m_Start, "Start");
    bind(m_Update, "Update");
    bind(m_OnEnable, "OnEnable");
    bind(m_OnDisable, "OnDisable");
    bind(m_OnDestroy, "OnDestroy");
    m_Index = engine::World::Current().Module<NextIndex>().CurIndex++;
    LuaMgr::AddLua(*this);
    return scriptEnv;
}

engine::lua::Table LuaBehaviour::GetEnvTable() {
    if (m_Init) return scriptEnv;
    // Loads and runs Awake now; when the creation hook comes later, it finds m_Init set and does
    // nothing, so Awake runs once.
    OnCreated();
    if (!Owner().IsActive()) {
        // The creation hooks of the object's other components run, too.
        Owner().SetActive(true);
        Owner().SetActive(false);
    }
    return scriptEnv;
}

void LuaBehaviour::ScrollCellIndex(int index) {
    if (mCellCallBack) mCellCallBack(&Owner(), index);
}

void LuaBehaviour::Hear(int event, EventFunctionLua call) {
    CoreEntry::gEventMgr()->AddListener(event, call, false);
    // Kept so that OnDestroyed can remove exactly this listener. The call is moved only after the
    // event manager was given it.
    m_heard.emplace_back(event, std::move(call));
}

void LuaBehaviour::OnCreated() {
    if (m_Init) return;
    InitLua();
    m_Awake();
}

void LuaBehaviour::OnDestroyed() {
    // The script's own hook runs first, while its scope, listeners and injected objects are still
    // there.
    m_OnDestroy();
    auto events = CoreEntry::gEventMgr();
    // The list is emptied before the loop, which works on what was taken out.
    for (auto& [event, call] : std::exchange(m_heard, {}))
        if (events) events->RemoveListener(event, call);
    m_Awake = m_Start = m_Update = m_OnEnable = m_OnDisable = m_OnDestroy = {};
    scriptEnv = {};
    mCellCallBack = nullptr;
    Injections.clear();
    Unregister();
}

// Both OnDestroyed and the destructor come here; the index of -1 makes the second call do nothing.
void LuaBehaviour::Unregister() {
    if (m_Index < 0) return;
    LuaMgr::RemoveLua(*this);
    m_Index = -1;
}

void InjectionObj::Describe(engine::TypeBuilder<InjectionObj>& type) {
    type.Field<&InjectionObj::name>().Field<&InjectionObj::value>();
}

void LuaBehaviour::Describe(engine::TypeBuilder<LuaBehaviour>& type) {
    type.Field<&LuaBehaviour::LuaPath>()
        .Field<&LuaBehaviour::Injections>()
        .Property<&LuaBehaviour::mCellCallBack>()
        .Property<&LuaBehaviour::Index>()
        .Method<&LuaBehaviour::InitLua>()
        .Method<&LuaBehaviour::GetEnvTable>()
        .Method<&LuaBehaviour::GetPath>()
        .Method<&LuaBehaviour::ScrollCellIndex>()
        .Method<&LuaBehaviour::Hear>();
}

}  // namespace Orvex
