/*
 * Builds, switches and ends scene objects and keeps the world's lists of roots and tags in step
 * with them. Objects are placed first and activated afterwards: EnterTree attaches them,
 * UpdateActive works out the flags down the tree, and only then do the components' hooks run
 * through SyncComponents. Hooks may switch or remove things in turn, so those loops go by Refs and
 * indexes instead of iterators. Templates share the code but stay out of the world's lists, and
 * UpdateActive passes them over.
 */
#include "engine/core/SceneObject.h"

#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/core/World.h"

namespace engine {

ObjectTag& ObjectTag::operator=(std::string text) {
    if (text == m_text) return *this;
    // A template keeps the text but is not entered, so a look into the world's tag lists doesn't
    // meet it.
    if (!m_owner.IsTemplate()) {
        auto& tagged = World::Current().m_tagged;
        if (m_text != none) {
            // Relies on the assignment that set the old text having entered the owner under it. A
            // list that becomes empty goes too, so unused tags don't pile up.
            auto mine = tagged.find(m_text);
            std::erase(mine->second, &m_owner);
            if (mine->second.empty()) tagged.erase(mine);
        }
        if (text != none) tagged[text].push_back(&m_owner);
    }
    // Moved last, because the text serves as the key just above.
    m_text = std::move(text);
    return *this;
}

// The new object is in no tree and its m_activeInTree is false, whatever its own flag says.
// EnterTree has to follow for it to become part of the scene.
SceneObject::SceneObject(std::string name, bool element, bool isTemplate)
    : m_name(std::move(name)),
      m_node(element ? std::make_unique<RectNode>(*this) : std::make_unique<Node>(*this)),
      m_template(isTemplate) {}

SceneObject::~SceneObject() {
    // Takes the object's address out of the world's tag list while the object is still whole.
    tag = ObjectTag::none;
    // What a world has removed is empty by now; a template takes its tree with it.
    for (Component* component : m_components) delete component;
    // A copy, because each child's destructor detaches its node from this one while the loop runs.
    auto children = m_node->m_children;
    for (Node* child : children) delete &child->Owner();
    m_node->Detach();
}

SceneObject& SceneObject::Create(std::string name, Node* parent) {
    auto* object = new SceneObject(std::move(name), false, false);
    EnterTree({&object, 1}, parent);
    return *object;
}

SceneObject& SceneObject::CreateElement(std::string name, Node* parent) {
    auto* object = new SceneObject(std::move(name), true, false);
    EnterTree({&object, 1}, parent);
    return *object;
}

std::string SceneObject::Path(char separator) const {
    std::string path = m_name;
    // Goes upwards and puts each name in front: "hand" becomes "arm/hand", then "body/arm/hand".
    for (Node* node = m_node->Parent(); node; node = node->Parent()) path.insert(0, node->Name() + separator);
    return path;
}

void SceneObject::SetLayerOfTree(int value) {
    for (Node* node : m_node->All()) node->Owner().layer = value;
}

void SceneObject::Attach(Node* parent) {
    if (parent && parent->Owner().m_template) parent = nullptr;  // it would end with the template's asset
    m_node->Attach(parent);
    // A node without a parent is known to the world only by this list; Detach takes it out again
    // by the same two conditions.
    if (!parent && !m_template) World::Current().m_roots.push_back(this);
}

void SceneObject::Detach() {
    if (m_node->Parent())
        m_node->Detach();
    else if (!m_template)
        std::erase(World::Current().m_roots, this);
}

void SceneObject::EnterTree(std::span<SceneObject* const> objects, Node* parent) {
    // All are attached before the first hook runs, so a hook finds its siblings from the same call
    // in place.
    for (SceneObject* object : objects) object->Attach(parent);
    UpdateActive(objects);
}

void SceneObject::SetActive(bool active) {
    if (m_active == active) return;
    m_active = active;
    UpdateActive();
}

void SceneObject::UpdateActive() {
    SceneObject* self = this;
    UpdateActive({&self, 1});
}

void SceneObject::UpdateActive(std::span<SceneObject* const> objects) {
    // All flags first, then the hooks: they find everything as it will be. A hook may switch others, whose list then
    // lies behind this one; the memory is kept for the next.
    static std::vector<Ref<SceneObject>> changed;
    // A nested call starts where the outer list ends and cuts back to there. If the outer call
    // holds entries 0 to 2, a hook that switches two more objects uses 3 and 4, and the size is 3
    // again when it returns.
    const size_t begin = changed.size();
    for (SceneObject* object : objects) {
        if (object->m_template) continue;
        Node* parent = object->m_node->Parent();
        // A root has no parent to ask, so it is active by its own flag until the world is ending.
        // A parent's m_activeInTree already covers all ancestors above it.
        bool active = object->m_active && !object->m_gone &&
                      (parent ? parent->Owner().m_activeInTree : !World::Current().m_ending);
        if (active != object->m_activeInTree) object->SetActiveInTree(active, changed);
    }
    for (size_t i = begin, end = changed.size(); i < end; ++i)
        if (SceneObject* object = changed[i].Get()) object->SyncComponents();
    changed.resize(begin);
}

void SceneObject::SetActiveInTree(bool active, std::vector<Ref<SceneObject>>& changed) {
    m_activeInTree = active;
    changed.push_back(this);
    for (Node* child : m_node->Children()) {
        SceneObject& object = child->Owner();
        // Goes down only where the result differs. A child that is switched off itself stays false
        // when its parent becomes active, and the tree below it is skipped.
        if (object.m_activeInTree != (active && object.m_active)) object.SetActiveInTree(active, changed);
    }
}

void SceneObject::SyncComponents() {
    for (size_t i = 0; i < m_components.size();) {
        Component* component = m_components[i];
        // Routines stop before the hooks hear of the change.
        if (!m_activeInTree) component->StopRoutines();
        component->SyncHooks();
        // Where a hook has removed some, from the start: what is as it should be is left alone.
        i = i < m_components.size() && m_components[i] == component ? i + 1 : 0;
    }
}

// Owner and type are set before the world gets to see the component. A type without a create
// function throws before anything has changed.
Component& SceneObject::AddQuietly(const TypeInfo& type) {
    if (!type.create) throw std::invalid_argument(type.name + " is no component that can be added");
    Component* component = type.create();
    component->m_owner = this;
    component->m_type = &type;
    m_components.push_back(component);
    if (!m_template) World::Current().Enter(*component);
    return *component;
}

Component& SceneObject::Add(const TypeInfo& type) {
    Component& component = AddQuietly(type);
    component.SyncHooks();
    return component;
}

void Destroy(SceneObject& object, float seconds) { World::Current().RemoveLater(object, seconds); }
void Destroy(Component& component, float seconds) { World::Current().RemoveLater(component, seconds); }
void DestroyNow(SceneObject& object) { World::Current().Remove(object); }
void DestroyNow(Component& component) { World::Current().Remove(component); }

SceneObject& Instantiate(const SceneObject& original, Node* parent) { return CopyTree(original, parent); }

}  // namespace engine
