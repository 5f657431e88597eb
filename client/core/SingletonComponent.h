#pragma once

#include "client/core/LogMgr.h"
#include "engine/core/World.h"

namespace Orvex {

/// Base of components of which exactly one exists: made at first access, a second copy destroys itself.
/// T derives from SingletonComponent<T>.
template <class T>
class SingletonComponent : public engine::Component {
public:
    static engine::Ref<T> Instance() {
        if (!instance) {
            engine::World& world = engine::World::Current();
            instance = world.First<T>();
            // The slot may be filled by the creation hook already.
            if (!instance) instance = engine::SceneObject::Create(engine::TypeOf<T>().name).template Add<T>();
        }
        return instance;
    }
    static bool IsInit() { return static_cast<bool>(instance); }

    void OnCreated() override {
        auto* self = static_cast<T*>(this);
        // Instance may have found this component before its creation hook ran.
        if (instance && instance != self) return engine::Destroy(Owner());
        instance = self;
        Init();
    }
    virtual void Init() {}
    void OnQuit() override { instance = nullptr; }
    void OnDestroyed() override {
        if (instance != static_cast<T*>(this)) return;
        LogMgr::Log("[SingletonComponent] destory singleton. type={0}", engine::TypeOf<T>().name);
        instance = nullptr;
    }

protected:
    inline static engine::Ref<T> instance;
};

}  // namespace Orvex
