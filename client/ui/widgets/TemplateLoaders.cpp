#include "client/ui/widgets/TemplateLoaders.h"

#include <algorithm>
#include <limits>

#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"
#include "client/ui/widgets/UISortingOrder.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;

SceneObject* PrefabLoader::AddCopy(const engine::Template& original, SceneObject* parent, int order, bool orderSame) {
    SceneObject& child = engine::Instantiate(original.Root(), parent ? &parent->GetNode() : nullptr);
    child.GetNode().ResetLocal();
    if (parent) child.SetLayerOfTree(parent->layer);
    if (order <= 0) return &child;
    auto parts = child.GetInTree<UISortingOrder>();
    int lowest = std::numeric_limits<int>::max();
    for (UISortingOrder* part : parts) lowest = std::min(lowest, part->m_Order);
    for (UISortingOrder* part : parts) part->SetOrder(orderSame ? order : order + part->m_Order - lowest, false);
    return &child;
}

void PrefabLoader::OnCreated() {
    if (LoadedObject) return;
    if (auto original = CoreEntry::gResLoader()->LoadResource(m_Path)) Add(*original);
}

void PrefabLoader::Add(const engine::Template& original) {
    if (!LoadedObject) LoadedObject = AddCopy(original, &Owner(), order, orderSame);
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
    if (auto original = std::dynamic_pointer_cast<engine::Template>(asset)) Add(*original);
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
