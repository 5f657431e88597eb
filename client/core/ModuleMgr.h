#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

class IModuleBaseMgr;

/// A manager that is made, registered and initialised together with its like.
class IModuleBase : public engine::Component {
public:
    /// Stores itself in its slot of the registry; false refuses.
    virtual bool LoadSrv(IModuleBaseMgr&) { return false; }
    /// All modules are registered.
    virtual void InitializeSrv() {}
};

class IModuleBaseMgr {
public:
    virtual ~IModuleBaseMgr() = default;
    void RegisterClassFactory(IModuleBase& module);
    void InitializeAllModules();

protected:
    std::vector<engine::Ref<IModuleBase>> mLogicModules;  // in the order of registration
};

class SkillCastMgr;
class DropMgr;
class FlyAttrManager;
class DropTipMgr;
class RobotManager;

/// The registry of the modules, which live on "ModuleRoot" for the rest of the run.
class ModuleMgr final : public IModuleBaseMgr {
public:
    /// Made at the first read.
    static ModuleMgr& MM();
    /// Replaces the registry by an empty one.
    static void Init();
    /// Makes, registers and initialises all modules, once.
    void Initialize();
    /// The modules whose types are registered, in their order.
    bool DoClassConstructorRegister(engine::SceneObject& go);

    engine::Ref<SkillCastMgr> GSkillCastMgr;
    engine::Ref<DropMgr> GDropMgr;
    engine::Ref<FlyAttrManager> GFlyAttrMgr;
    engine::Ref<DropTipMgr> GDropTextMgr;
    engine::Ref<RobotManager> GRobotMgr;

private:
    inline static engine::WorldValue<std::unique_ptr<ModuleMgr>> m_ModuleServer;
    bool isDoClassConstructorRegister = false;
};

}  // namespace Orvex
