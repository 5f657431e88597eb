/*
 * Drives the scripts' update function from the engine's frames, passing the table it was found in
 * as its argument.
 */
#include "client/core/MonoHelper.h"

#include "engine/core/SceneObject.h"

namespace Orvex {

using engine::lua::Environment;
using engine::lua::Table;

engine::Ref<MonoHelper> MonoHelper::Instance() {
    if (!instance) instance = engine::SceneObject::Create("MonoHelper").Add<MonoHelper>();
    return instance;
}

void MonoHelper::OnCreated() { Owner().SurviveSceneLoads(); }

void MonoHelper::FrameStep() {
    if (!LuaInit) return;
    // Looked up once, then kept. With no current environment nothing is stored, so the next frame
    // tries again.
    if (!luaUpdateFunc) {
        Environment* lua = Environment::Current();
        if (!lua) return;
        luaTbl = Table(lua->Find("ModelManager"));
        luaUpdateFunc = decltype(luaUpdateFunc)(luaTbl.Get<engine::lua::Value>("DoUpdate"));
        luaUpdateFunc.name = "ModelManager.DoUpdate";
    }
    luaUpdateFunc(luaTbl);
}

}  // namespace Orvex
