#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Node.h"
#include "engine/core/Type.h"
#include "engine/resource/Asset.h"

namespace engine {

class SceneObject;

/// One text for each object, by which the world finds it without looking at all others. Used like a std::string.
class ObjectTag {
public:
    static constexpr const char* none = "Untagged";

    explicit ObjectTag(SceneObject& owner) : m_owner(owner) {}
    ObjectTag(const ObjectTag&) = delete;
    ObjectTag& operator=(const ObjectTag& other) { return *this = other.m_text; }
    ObjectTag& operator=(std::string text);

    operator const std::string&() const { return m_text; }
    friend bool operator==(const ObjectTag& tag, std::string_view text) { return tag.m_text == text; }

private:
    SceneObject& m_owner;
    std::string m_text = none;
};

/// A thing in the scene: a name, one tag, one layer, an active flag, a node in the tree and components.
/// Pointers and references to objects and components hold for the current call; what lasts longer is a Ref.
class SceneObject final : public Object {
public:
    /// Empty and active, at the top of the scene or below a parent.
    static SceneObject& Create(std::string name, Node* parent = nullptr);
    /// A UI element: its node is a rectangle.
    static SceneObject& CreateElement(std::string name, Node* parent = nullptr);
    ~SceneObject() override;

    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    /// Names of the ancestors from the root down and its own, joined by the separator.
    std::string Path(char separator = '/') const;

    ObjectTag tag{*this};
    int layer = 0;
    /// For this object and all below it.
    void SetLayerOfTree(int value);

    Node& GetNode() const { return *m_node; }
    /// Null unless this is a UI element.
    RectNode* GetRect() const { return m_node->AsRect(); }

    /// The object's own flag. Setting an unchanged value does nothing; a change runs the hooks down the tree.
    bool IsActive() const { return m_active; }
    void SetActive(bool active);
    /// Own flag and those of all ancestors. Never true for a template.
    bool IsActiveInTree() const { return m_activeInTree; }

    template <class T>
    T& Add() {
        return static_cast<T&>(Add(TypeOf<T>()));
    }
    /// Its OnCreated and OnEnabled run inside this call when the object is active.
    Component& Add(const TypeInfo& type);
    /// The first that is a T or derives from it; null without one.
    template <class T>
    T* Get() const {
        for (Component* component : m_components)
            if (auto* found = dynamic_cast<T*>(component)) return found;
        return nullptr;
    }
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> found;
        Collect(found);
        return found;
    }
    /// On this object or the nearest ancestor that has one.
    template <class T>
    T* GetInParents() const {
        for (Node* node = m_node.get(); node; node = node->Parent())
            if (T* found = node->Owner().Get<T>()) return found;
        return nullptr;
    }
    /// On this object and below it, depth-first.
    template <class T>
    std::vector<T*> GetInTree(bool inactiveToo = false) const {
        std::vector<T*> found;
        for (Node* node : m_node->All())
            if (inactiveToo || node->Owner().m_activeInTree) node->Owner().Collect(found);
        return found;
    }
    template <class T>
    T* GetFirstInTree(bool inactiveToo = false) const {
        auto all = GetInTree<T>(inactiveToo);
        return all.empty() ? nullptr : all.front();
    }
    const std::vector<Component*>& Components() const { return m_components; }

    /// Stays when the scene changes. Holds for the root of a tree.
    void SurviveSceneLoads() { m_survives = true; }
    /// Part of a template: no hook runs, no search finds it.
    bool IsTemplate() const { return m_template; }

    static void Describe(TypeBuilder<SceneObject>& type);

    // For scripts.
    const std::string& GetTag() const { return tag; }
    void SetTag(std::string text) { tag = std::move(text); }

private:
    friend class Component;
    friend class Node;
    friend class World;
    friend class TreeBuilder;
    friend SceneObject& CopyTree(const SceneObject& original, Node* parent);

    SceneObject(std::string name, bool element, bool isTemplate);

    template <class T>
    void Collect(std::vector<T*>& found) const {
        for (Component* component : m_components)
            if (auto* match = dynamic_cast<T*>(component)) found.push_back(match);
    }
    /// Without running hooks; TreeBuilder activates the whole tree when it is complete.
    Component& AddQuietly(const TypeInfo& type);
    /// Below the parent or at the top; hooks run with the next UpdateActive.
    void Attach(Node* parent);
    void Detach();
    /// For trees made outside the world: now their hooks run.
    static void EnterTree(std::span<SceneObject* const> objects, Node* parent);
    /// Takes the flags of the tree above into account and runs the hooks that follow.
    static void UpdateActive(std::span<SceneObject* const> objects);
    void UpdateActive();
    void SetActiveInTree(bool active, std::vector<Ref<SceneObject>>& changed);
    void SyncComponents();

    std::string m_name;
    std::unique_ptr<Node> m_node;
    std::vector<Component*> m_components;
    bool m_active = true;
    bool m_activeInTree = false;
    bool m_survives = false;
    bool m_template = false;
    bool m_gone = false;
};

/// Removes the object with all below it, or the component, at the end of the frame, or that many seconds of game time
/// later.
void Destroy(SceneObject& object, float seconds = 0);
void Destroy(Component& component, float seconds = 0);
/// At once. Inside one of the object's own hooks its references are empty at once and its memory goes after the hook.
void DestroyNow(SceneObject& object);
void DestroyNow(Component& component);

/// Deep copy under its own name + "(Clone)": fields are kept, references inside the tree lead to their copies. Works
/// for objects of the scene and for templates, which it never changes.
SceneObject& Instantiate(const SceneObject& original, Node* parent = nullptr);

}  // namespace engine
