#pragma once

#include <string>

#include "client/assets/bundle/ResLoader.h"
#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"

/// Components that put a copy of another template below their object when they are created.
namespace Orvex {

class PrefabLoader : public engine::Component {
public:
    std::string m_Path;
    int32_t order = 0;       // above 0: the copy's sorted parts are drawn from there on
    bool orderSame = false;  // or all of them exactly there
    engine::Ref<engine::SceneObject> LoadedObject;

    /// See CommonTools::PrefabLoader.
    static engine::SceneObject* AddCopy(const engine::Template& original, engine::SceneObject* parent, int order,
                                        bool orderSame);

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<PrefabLoader>& type);

protected:
    void Add(const engine::Template& original);
};

/// Waits for a template that is still being downloaded.
class PrefabLoaderAsync final : public PrefabLoader {
public:
    void OnLoaded(bool isBunlde, const engine::AssetPtr<engine::Asset>& asset);

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<PrefabLoaderAsync>& type);
};

class ObjectInstance final : public engine::Component {
public:
    std::string m_Path;
    engine::Ref<engine::SceneObject> m_Object;  // copied when there is no path
    engine::Vec3 m_Position{0}, m_Scale{1};
    bool m_ClearChild = false;  // destroys what stands below the object before

    /// Made now when it isn't yet.
    engine::Ref<engine::SceneObject> Instance();
    void Init();

    void OnCreated() override { Instance(); }
    static void Describe(engine::TypeBuilder<ObjectInstance>& type);

private:
    engine::Ref<engine::SceneObject> m_Instance;
    bool m_Init = false;
};

}  // namespace Orvex
