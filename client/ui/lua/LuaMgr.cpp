/*
 * Keeps the scripts' environment in a module of the world, apart from the component that manages
 * it. OnCreated makes or takes over that environment, adds the asset loader and runs Lua/main;
 * FrameStep steps the collector. Components with a script report through AddLua and RemoveLua.
 * Closing waits for both sides: whichever goes last, the manager or the last such component,
 * reaches DisposeLua.
 */
#include "client/ui/lua/LuaMgr.h"

#include <map>

#include "client/assets/bundle/ABMgr.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/ui/lua/LuaBehaviour.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

constexpr double GCInterval = 1;  // seconds of game time
constexpr int collectorStep = 5120;

// Scripts may come from a server: of Lua's own functions none reaches the machine, and none takes bytecode, which
// isn't checked.
constexpr const char* closeTheMachine = R"(
    local load = load
    function _G.load(chunk, name, _, ...) return load(chunk, name, 't', ...) end
    -- A finalizer may run within any native function, and change what that is reading.
    local setmetatable, rawget, type, error = setmetatable, rawget, type, error
    function _G.setmetatable(object, meta)
        if type(meta) == 'table' and rawget(meta, '__gc') ~= nil then error('scripts have no finalizers (__gc)', 2) end
        return setmetatable(object, meta)
    end
    io, package.loaded.io, dofile, loadfile, package.loadlib, package.searchpath = nil
    local function Keep(library, names)
        for name in pairs(library) do library[name] = names[name] and library[name] end
    end
    Keep(os, {time = true, date = true, clock = true, difftime = true})
    Keep(debug, {traceback = true})
)";

// Survives a manager that is destroyed while components still use the environment, so the next
// manager finds both again.
struct LuaState final : engine::WorldModule {
    explicit LuaState(engine::World&) {}
    static LuaState& Current() { return engine::World::Current().Module<LuaState>(); }

    std::optional<engine::lua::Environment> luaEnv;
    std::map<int, engine::ObjectId> luaObjects;  // living components with a script, by their index
    double lastGCTime = 0;
    bool canDispose = false;  // the owner is gone: the last component closes the environment
    bool isLuaInit = false;
};

}  // namespace

engine::Ref<LuaMgr> LuaMgr::Instance() { return CoreEntry::gLuaMgr(); }

engine::lua::Environment* LuaMgr::GetLuaEnv() {
    auto& environment = LuaState::Current().luaEnv;
    return environment ? &*environment : nullptr;
}

std::vector<engine::lua::Value> LuaMgr::DoString(const std::string& chunk) {
    engine::lua::Environment* environment = GetLuaEnv();
    // An empty result can also mean that there is no environment.
    return environment ? environment->RunAll(chunk, "chunk") : std::vector<engine::lua::Value>();
}

bool LuaMgr::IsLuaBin() { return CommonSetting::Instance().GetBoolValue("IS_Lua"); }
bool LuaMgr::IsLuaInit() { return LuaState::Current().isLuaInit; }
void LuaMgr::SetIsLuaInit(bool value) { LuaState::Current().isLuaInit = value; }

void LuaMgr::AddLua(LuaBehaviour& component) { LuaState::Current().luaObjects[component.Index()] = component.Id(); }

void LuaMgr::RemoveLua(const LuaBehaviour& component) {
    LuaState& state = LuaState::Current();
    auto found = state.luaObjects.find(component.Index());
    // The id is compared as well, so a component that shares an index with a registered one can't
    // remove that entry.
    if (found != state.luaObjects.end() && found->second == component.Id()) state.luaObjects.erase(found);
    if (!state.canDispose || !state.luaObjects.empty()) return;
    // Cleared first: the farewell script may destroy components, and a nested RemoveLua must not
    // dispose again.
    state.canDispose = false;
    DisposeLua();
}

void LuaMgr::DisposeLua() {
    if (!GetLuaEnv()) return;
    // Must come before the reset, since DoString does nothing without an environment.
    engine::World::Guarded("The scripts' farewell", [] { DoString("require 'Lua/Dispose'"); });
    LuaState::Current().luaEnv.reset();
}

std::optional<engine::Bytes> LuaMgr::CustomLoader(const std::string& name) { return LoadScript(name + ".lua"); }

std::optional<engine::Bytes> LuaMgr::LoadScript(const std::string& path) {
    bool scrambled = IsLuaBin();
    // For the name Lua/main, CustomLoader gets Bin/Lua/main.lua here when scripts are scrambled,
    // otherwise Lua/main.lua.
    auto asset = ABMgr::Instance().Load<engine::TextAsset>(scrambled ? "Bin/" + path : path);
    if (!asset) return std::nullopt;
    return scrambled ? CommonTools::ScriptDecode(asset->Bytes()) : asset->Bytes();
}

void LuaMgr::OnCreated() {
    // Scripts ask for this component while they are being loaded.
    CoreEntry::SetManager(Slot::gLuaMgr, this);
    LuaState& state = LuaState::Current();
    if (!state.luaEnv) {
        state.luaEnv.emplace();
        // In test mode nothing is downloaded, and tools look into the scripts.
        if (!ABMgr::IsTestMode()) state.luaEnv->Run(closeTheMachine, "closeTheMachine");
    }
    // An environment left by an earlier manager has an owner again; without this the last
    // component to go would close it under the new one.
    state.canDispose = false;
    state.luaEnv->AddLoader(CustomLoader);
    // Last, for this require needs the loader, and main must meet the globals as narrowed above.
    DoString("require 'Lua/main'");
}

void LuaMgr::FrameStep() {
    LuaState& state = LuaState::Current();
    double now = engine::Now();
    // The time moves on only with a step, so a long frame is followed by one step and not by
    // several.
    if (!state.luaEnv || now - state.lastGCTime <= GCInterval) return;
    state.luaEnv->CollectStep(collectorStep);
    state.lastGCTime = now;
}

void LuaMgr::OnDestroyed() {
    LuaState& state = LuaState::Current();
    // Components still registered may call their scripts while they go, so the closing is left to
    // RemoveLua.
    if (state.luaObjects.empty())
        DisposeLua();
    else
        state.canDispose = true;
}

void LuaMgr::Describe(engine::TypeBuilder<LuaMgr>& type) {
    type.Property<&LuaMgr::Instance>()
        .Property<&LuaMgr::IsLuaBin>()
        .Property<&LuaMgr::IsLuaInit, &LuaMgr::SetIsLuaInit>()
        .Method<&LuaMgr::DoString>();
}

}  // namespace Orvex
