/*
 * Creates the modules on one object that outlives scene changes, then initializes them in a second
 * pass, so every module of the list is loaded before the first InitializeSrv runs.
 */
#include "client/core/ModuleMgr.h"

#include "engine/core/World.h"

namespace Orvex {

void IModuleBaseMgr::RegisterClassFactory(IModuleBase& module) {
    // A module whose LoadSrv returns false stays on its object but is never initialized from here.
    if (module.LoadSrv(*this)) mLogicModules.push_back(&module);
}

void IModuleBaseMgr::InitializeAllModules() {
    // Goes by index and reads the size anew: a module registered during the loop may move the
    // vector, and gets its turn too.
    for (size_t i = 0; i < mLogicModules.size(); ++i) mLogicModules[i]->InitializeSrv();
}

ModuleMgr& ModuleMgr::MM() {
    if (!m_ModuleServer) Init();
    return *m_ModuleServer;
}

void ModuleMgr::Init() { m_ModuleServer = std::make_unique<ModuleMgr>(); }

void ModuleMgr::Initialize() {
    if (isDoClassConstructorRegister) return;
    engine::SceneObject& root = engine::SceneObject::Create("ModuleRoot");
    root.SurviveSceneLoads();
    // Set before the modules load, so a nested call to Initialize returns at once.
    isDoClassConstructorRegister = true;
    DoClassConstructorRegister(root);
    InitializeAllModules();
}

bool ModuleMgr::DoClassConstructorRegister(engine::SceneObject& go) {
    for (const char* name : {"Orvex.SkillCastMgr", "Orvex.DropMgr", "Orvex.FlyAttrManager", "Orvex.DropTipMgr",
                             "Orvex.RobotManager", "Orvex.FlyTextManager", "Orvex.FixedFlyManager"}) {
        const engine::TypeInfo* type = engine::FindType(name);
        // A name without a known type is passed over.
        if (!type) continue;
        if (auto* module = dynamic_cast<IModuleBase*>(&go.Add(*type))) RegisterClassFactory(*module);
    }
    return true;
}

}  // namespace Orvex
