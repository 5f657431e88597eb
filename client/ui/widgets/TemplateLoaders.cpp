#include "client/ui/widgets/TemplateLoaders.h"

#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;

void PrefabLoader::Load() {
    if (!LoadedObject) LoadedObject = CommonTools::PrefabLoader(m_Path, &Owner(), order, orderSame);
}

void PrefabLoader::Describe(engine::TypeBuilder<PrefabLoader>& type) {
    type.Name("PrefabLoader")
        .Field<&PrefabLoader::m_Path>()
        .Field<&PrefabLoader::order>()
        .Field<&PrefabLoader::orderSame>()
        .Field<&PrefabLoader::LoadedObject>();
}

void PrefabLoaderAsync::OnCreated() {
    if (LoadedObject) return;
    CoreEntry::gResLoader()->LoadAsync<engine::Template>(
        m_Path, {this, [this](bool isBundle, const auto& asset) { OnLoaded(isBundle, asset); }});
}

void PrefabLoaderAsync::OnLoaded(bool, const engine::AssetPtr<engine::Asset>& asset) {
    // It is at hand now: loading it again costs nothing.
    if (std::dynamic_pointer_cast<engine::Template>(asset)) Load();
}

void PrefabLoaderAsync::Describe(engine::TypeBuilder<PrefabLoaderAsync>& type) {
    type.Name("PrefabLoaderAsync").Base<PrefabLoader>();
}

engine::Ref<SceneObject> ObjectInstance::Instance() {
    if (!m_Init) Init();
    return m_Instance;
}

void ObjectInstance::Init() {
    m_Init = true;
    if (m_ClearChild) UiUtil::ClearAllChildImmediate(GetNode());
    engine::AssetPtr<engine::Template> original;
    if (!m_Path.empty()) original = CoreEntry::gResLoader()->Load(m_Path);
    SceneObject* toCopy = original ? &original->Root() : m_Path.empty() ? m_Object.Get() : nullptr;
    if (!toCopy) return;
    m_Instance = engine::Instantiate(*toCopy, &GetNode());
    engine::Node& node = m_Instance->GetNode();
    if (engine::RectNode* rect = m_Instance->GetRect())
        rect->SetAnchoredPosition3D(m_Position);
    else
        node.SetLocalPosition(m_Position);
    node.SetLocalScale(m_Scale);
    node.SetRotation(engine::noRotation);
    m_Instance->SetActive(true);
}

void ObjectInstance::Describe(engine::TypeBuilder<ObjectInstance>& type) {
    type.Name("ObjectInstance")
        .Field<&ObjectInstance::m_Path>()
        .Field<&ObjectInstance::m_Object>()
        .Field<&ObjectInstance::m_Position>()
        .Field<&ObjectInstance::m_Scale>()
        .Field<&ObjectInstance::m_ClearChild>()
        .Property<&ObjectInstance::Instance>();
}

}  // namespace Orvex
