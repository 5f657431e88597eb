/*
 * Tells the script side which members of scene objects and nodes it can use, and under which
 * names. The small functions at the top adapt the C++ interface: they take types by name, return
 * pointers where C++ has references, and give null where there is nothing to return. The Describe
 * methods list these functions next to the members themselves, and RegisterCoreTypes hands the
 * described types over in one call.
 */
#include "engine/core/SceneTypes.h"

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tree.h"
#include "engine/core/World.h"

namespace engine {

namespace {

// An unknown name throws, so that a misspelt type isn't taken for a component that the object
// merely lacks, which gives null.
const TypeInfo& NamedType(const std::string& name) {
    if (const TypeInfo* type = FindType(name)) return *type;
    throw std::runtime_error("there is no type " + name);
}

// With several matches the earliest in the object's component list wins.
Component* FindOn(const SceneObject& object, const TypeInfo& type) {
    for (Component* component : object.Components())
        if (component->Type().Is(type)) return component;
    return nullptr;
}

// What the scripts call on an object, by type names.
Component* GetComponent(SceneObject& object, const std::string& type) { return FindOn(object, NamedType(type)); }
// Asks the object itself first, then those below it. Inactive objects count too, unlike in
// GetInTree with its default argument.
Component* GetComponentInChildren(SceneObject& object, const std::string& type) {
    for (Node* node : object.GetNode().All())
        if (Component* found = FindOn(node->Owner(), NamedType(type))) return found;
    return nullptr;
}
// The hooks of an active object have run by the time the script gets the component.
Component* AddComponent(SceneObject& object, const std::string& type) { return &object.Add(NamedType(type)); }

SceneObject* FindObject(const std::string& path) { return World::Current().Find(path); }
SceneObject* MakeObject(const std::string& name, Node* parent) { return &SceneObject::Create(name, parent); }
SceneObject* CopyObject(const SceneObject& original, Node* parent) { return &Instantiate(original, parent); }
// An asset pointer that holds nothing gives null instead of a copy.
SceneObject* CopyTemplate(const AssetPtr<Template>& original, Node* parent) {
    return original ? &Instantiate(original->Root(), parent) : nullptr;
}
// Destroy also has an overload for components, so its bare address would not name one function;
// this wrapper does.
void DestroyObject(SceneObject& object, float seconds) { Destroy(object, seconds); }

// The index is checked here, so a script may count past the end: with three children, 2 gives the
// last one and 3 gives null.
Node* GetChild(Node& node, size_t index) { return index < node.ChildCount() ? &node.Child(index) : nullptr; }

}  // namespace

// The tag goes through GetTag and SetTag, so that a script's change passes ObjectTag's assignment
// and reaches the world's lists. The active flag has no setter here; it changes through SetActive,
// which runs the hooks. Both copying functions share the name "Instantiate", one for an object and
// one for a template asset.
void SceneObject::Describe(TypeBuilder<SceneObject>& type) {
    type.Property<&SceneObject::Name, &SceneObject::SetName>("name")
        .Property<&SceneObject::GetTag, &SceneObject::SetTag>("tag")
        .Field<&SceneObject::layer>()
        .Property<&SceneObject::GetNode>("node")
        .Property<&SceneObject::IsActive>("active")
        .Property<&SceneObject::IsActiveInTree>("activeInTree")
        .Method<&SceneObject::SetActive>()
        .Method<&SceneObject::SurviveSceneLoads>()
        .Method<&GetComponent>()
        .Method<&GetComponentInChildren>()
        .Method<&AddComponent>()
        .Method<&FindObject>("Find")
        .Method<&MakeObject>("Create")
        .Method<&CopyObject>("Instantiate")
        .Method<&CopyTemplate>("Instantiate")
        .Method<&DestroyObject, 0>("Destroy");
}

// Parent, root and child count are given without setters: scripts change the tree through
// SetParent and the sibling methods.
void Node::Describe(TypeBuilder<Node>& type) {
    type.Property<&Node::Name>("name")
        .Property<&Node::Owner>("object")
        .Property<&Node::Parent>("parent")
        .Property<&Node::Root>("root")
        .Property<&Node::ChildCount>("childCount")
        .Property<&Node::Position, &Node::SetPosition>("position")
        .Property<&Node::LocalPosition, &Node::SetLocalPosition>("localPosition")
        .Property<&Node::Rotation, &Node::SetRotation>("rotation")
        .Property<&Node::LocalRotation, &Node::SetLocalRotation>("localRotation")
        .Property<&Node::Euler, &Node::SetEuler>("euler")
        .Property<&Node::LocalEuler, &Node::SetLocalEuler>("localEuler")
        .Property<&Node::LocalScale, &Node::SetLocalScale>("localScale")
        .Property<&Node::Forward, &Node::SetForward>("forward")
        .Method<&Node::SetParent, true>()
        .Method<&GetChild>()
        .Method<&Node::FindChild>("Find")
        .Method<&Node::DeepFindChild>()
        .Method<&Node::SetSiblingIndex>()
        .Method<&Node::SetAsLastSibling>();
}

// Names Node as its base, so only what a rectangle has beyond a plain node is listed.
void RectNode::Describe(TypeBuilder<RectNode>& type) {
    type.Base<Node>()
        .Property<&RectNode::AnchorMin, &RectNode::SetAnchorMin>("anchorMin")
        .Property<&RectNode::AnchorMax, &RectNode::SetAnchorMax>("anchorMax")
        .Property<&RectNode::Pivot, &RectNode::SetPivot>("pivot")
        .Property<&RectNode::SizeDelta, &RectNode::SetSizeDelta>("sizeDelta")
        .Property<&RectNode::AnchoredPosition, &RectNode::SetAnchoredPosition>("anchoredPosition")
        .Property<&RectNode::AnchoredPosition3D, &RectNode::SetAnchoredPosition3D>("anchoredPosition3D")
        .Property<&RectNode::OffsetMin, &RectNode::SetOffsetMin>("offsetMin")
        .Property<&RectNode::OffsetMax, &RectNode::SetOffsetMax>("offsetMax")
        .Property<&RectNode::Size, &RectNode::SetSize>("size");
}

// Template is registered along with the described types because CopyTemplate takes an asset of it.
void RegisterCoreTypes() { RegisterTypes<SceneObject, Node, RectNode, Template>(); }

}  // namespace engine
