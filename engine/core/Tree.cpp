/*
 * Turns JSON into trees of scene objects, and copies trees that exist. A TreeBuilder first makes
 * the objects with their components and own values and puts the component fields aside; ReadFields
 * fills these in afterwards, when the objects they may refer to exist. Scene roots and clones are
 * handed to EnterTree as the last step, while a template's root goes to its Template instead. A
 * fault in a value is logged and the rest is still built, but text that is no JSON object, or a
 * template nested too deeply, throws. The fields put aside are pointers into the caller's JSON,
 * which must live until ReadFields is done.
 */
#include "engine/core/Tree.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <unordered_set>

#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"

namespace engine {

namespace {

/// Whoever goes through a file or a tree calls itself for each level.
constexpr int deepestFile = 100, deepestTree = 400;

// Counts the node itself, so a leaf gives 1 and a root with a child and a grandchild gives 3.
int LevelsOf(const Node& node) {
    int below = 0;
    for (const Node* child : node.Children()) below = std::max(below, LevelsOf(*child));
    return below + 1;
}

}  // namespace

/// Makes whole trees before any of their hooks runs.
class TreeBuilder final : public ReadContext {
public:
    TreeBuilder(std::string file, const AssetFinder* assets, bool isTemplate)
        : m_file(std::move(file)), m_assets(assets), m_template(isTemplate) {}

    // Works in two passes, because a field may refer to an object further on in the tree whose
    // copy isn't made yet. CopyObject notes each original with its copy, and Remap then follows
    // these notes. The caller still has to hand on the result: with a null parent nothing else
    // holds it.
    static SceneObject& Copy(const SceneObject& original, Node* parent, bool isTemplate) {
        CopyMap copies;
        SceneObject& copy = CopyObject(original, parent, isTemplate, copies);
        Remap(copy, copies);
        return copy;
    }

    SceneObject& Read(const Json& json, Node* parent, bool parentIsCopy = false) {
        // The names from the root down to here, for Fault to print. The entry is taken off again
        // at the end, so that the next sibling starts from the same path.
        m_path.push_back(Value(json, "name", std::string("Object")));
        CheckKeys(json, {"name", "tag", "layer", "active", "position", "rotation", "scale", "rect", "components",
                         "children", "template", "set"});
        // Below a copy, a child with a name changes the template's child of that name instead of
        // adding one. If the template has one "Arm" and the file lists two, the first entry
        // changes it and the second makes a new object, since m_read then holds the first. A child
        // without a name is made anew.
        SceneObject* inherited = parentIsCopy && json.contains("name") ? FromTemplate(*parent, m_path.back()) : nullptr;
        if (inherited && json.contains("template"))
            Fault("template", "the template above has an object of that name, which stays");
        SceneObject& object = inherited ? *inherited : Make(json, parent);
        m_read.insert(&object);
        if (!parent) m_roots.push_back(&object);
        bool isCopy = inherited || json.contains("template");
        ReadOwnValues(object, json, isCopy);
        ForEach(json, "components", [&](const Json& component) { ReadComponent(object, component); });
        // Passing isCopy on lets the file reach into a template level by level: an inherited child
        // counts as a copy for its own children, too.
        ForEach(json, "children", [&](const Json& child) { Read(child, &object.GetNode(), isCopy); });
        // After the children, so that a path can also lead to a part that this file has just
        // added.
        if (const Json* parts = Member(json, "set")) Check("set", [&] { SetParts(object, *parts); });
        m_path.pop_back();
        return object;
    }

    void ReadScene(const Json& json) {
        ForEach(json, "objects", [&](const Json& object) { Read(object, nullptr); });
        ReadFields();
        SceneObject::EnterTree(m_roots, nullptr);
    }

    /// References may lead anywhere in the file, so fields are read when all objects are there.
    void ReadFields() {
        for (auto& [component, json] : m_fields)
            for (auto& [name, value] : json->items())
                if (name != "type" && name != "enabled") ReadField(*component, name, value);
        // After the components' own fields, so "set" wins: if a component gives a field 1 and a
        // "set" above it gives 2, it ends as 2.
        for (auto& [component, name, value] : m_set) ReadField(*component, name, *value);
    }

    void ReadField(Component& component, const std::string& name, const Json& value) {
        std::string where = m_file + ": " + component.Owner().Path() + "/" + component.Type().name + "." + name;
        const Field* field = component.Type().FindField(name);
        if (!field) return log::Error(where + ": there is no such field");
        try {
            // The field may belong to a base type, and its place is an offset in that class. The
            // address therefore starts from what the owner's fromObject gives, not from the
            // component pointer as it is.
            field->value->read(field->Address(field->owner->fromObject(&component)), value, *this);
        } catch (const std::exception& e) {
            log::Error(where + ": " + e.what());
        }
    }

    // In a scene the first step names a root and the rest leads down from it: "Ship/Mast/Flag"
    // looks for "Mast/Flag" below the root "Ship". If several roots share the name, the search
    // goes on to the next when the rest isn't found. In a template the path starts below its
    // single root, and "" or "." means the root itself.
    SceneObject* FindObject(const std::string& path) override {
        size_t slash = path.find('/');
        for (SceneObject* root : m_roots) {
            if (m_template) {
                if (path.empty() || path == ".") return root;
                Node* found = root->GetNode().FindChild(path);
                return found ? &found->Owner() : nullptr;
            }
            if (root->Name() != path.substr(0, slash)) continue;
            if (slash == std::string::npos) return root;
            if (Node* found = root->GetNode().FindChild(path.substr(slash + 1))) return &found->Owner();
        }
        return nullptr;
    }

    AssetPtr<Asset> FindAsset(const std::string& path, const std::type_info& kind) override {
        // Both the pointer and the function behind it may be empty, and calling an empty
        // std::function would throw. Either case gives null, as for an asset that isn't found.
        return m_assets && *m_assets ? (*m_assets)(path, kind) : nullptr;
    }

private:
    // The caller has to pass a root on, since nothing here keeps it: a Template deletes its root,
    // and the roots of a scene go to EnterTree.
    static SceneObject& New(std::string name, bool element, bool isTemplate, Node* parent) {
        auto* object = new SceneObject(std::move(name), element, isTemplate);
        // Outside the world's tree until it is complete: no hook can run yet.
        if (parent) object->m_node->Attach(parent);
        return *object;
    }

    static void CopyNode(const Node& from, Node& to) {
        if (const RectNode* rect = const_cast<Node&>(from).AsRect()) {
            // Not checked for null: both nodes must be of the same kind. CopyObject sees to that
            // by making the new object an element exactly when the original has a rect.
            RectNode& copy = *to.AsRect();
            copy.SetAnchorMin(rect->AnchorMin());
            copy.SetAnchorMax(rect->AnchorMax());
            copy.SetPivot(rect->Pivot());
            copy.SetSizeDelta(rect->SizeDelta());
            copy.SetAnchoredPosition3D(rect->AnchoredPosition3D());
        } else {
            to.SetLocalPosition(from.LocalPosition());
        }
        to.SetLocalRotation(from.LocalRotation());
        to.SetLocalScale(from.LocalScale());
    }

    static SceneObject& CopyObject(const SceneObject& from, Node* parent, bool isTemplate, CopyMap& copies) {
        SceneObject& to = New(from.Name(), from.GetRect() != nullptr, isTemplate, parent);
        to.tag = from.tag;
        to.layer = from.layer;
        to.m_active = from.m_active;
        CopyNode(from.GetNode(), to.GetNode());
        // Object and node are noted separately, as a reference may point to either; the components
        // follow below.
        copies.Add(from, to);
        copies.Add(from.GetNode(), to.GetNode());
        for (Component* original : from.Components()) {
            Component& copy = to.AddQuietly(original->Type());
            copy.m_enabled = original->m_enabled;
            // Each table lists the members of its own class alone, so the loop climbs to the bases
            // for the rest. What a table has under `state` isn't copied.
            for (const TypeInfo* type = &original->Type(); type; type = type->base)
                for (const Field& field : type->fields)
                    field.value->copy(field.Address(type->fromObject(&copy)),
                                      field.Address(type->fromObject(original)));
            copies.Add(*original, copy);
        }
        for (Node* child : from.GetNode().Children()) CopyObject(child->Owner(), &to.GetNode(), isTemplate, copies);
        return to;
    }

    // Goes through the same tables as CopyObject, so each field copied there is also given the
    // chance to turn its references to the copies.
    static void Remap(SceneObject& copy, const CopyMap& copies) {
        for (Node* node : copy.GetNode().All())
            for (Component* component : node->Owner().Components())
                for (const TypeInfo* type = &component->Type(); type; type = type->base)
                    for (const Field& field : type->fields)
                        field.value->remap(field.Address(type->fromObject(component)), copies);
    }

    // When the template can't be had, a plain object takes its place, so that the components and
    // children given beside it are still read.
    SceneObject& Make(const Json& json, Node* parent) {
        if (json.contains("template")) {
            std::string path = Value(json, "template", std::string());
            if (auto original = std::dynamic_pointer_cast<Template>(FindAsset(path, typeid(Template)))) {
                SceneObject& copy = Copy(original->Root(), parent, m_template);
                // Without a name in the file the copy keeps that of the template. m_path would
                // give "Object" then, which must not replace it.
                if (json.contains("name")) copy.SetName(m_path.back());
                return copy;
            }
            Fault("template", "there is no template \"" + path + "\"");
        }
        // Whether an object is a UI element is settled here by the mere presence of "rect". A copy
        // has its kind from the template, and "rect" can't change it later.
        return New(m_path.back(), json.contains("rect"), m_template, parent);
    }

    void ReadOwnValues(SceneObject& object, const Json& json, bool isCopy) {
        Node& node = object.GetNode();
        // The setter runs after the value was read without a fault, so a faulty or absent one
        // leaves what the object has, which in a copy is the template's value.
        auto vector = [&](const char* name, const Json& from, auto set) {
            if (!from.contains(name)) return;
            Check(name, [&] {
                Vec3 value{0};
                ReadValue(value, from.at(name), *this);
                set(value);
            });
        };
        // The present values serve as fallbacks, so a copy keeps what the file doesn't mention.
        object.tag = Value(json, "tag", std::string(object.tag));
        object.m_active = Value(json, "active", object.m_active);
        int layer = object.layer;
        if (json.contains("layer"))
            Check("layer", [&] {
                const Json& named = json.at("layer");
                int index = named.is_number() ? named.get<int>() : LayerIndex(named.get<std::string>());
                if (index < 0 || index > 31) throw std::runtime_error("there is no layer " + named.dump());
                layer = index;
            });
        else if (node.Parent() && layer == 0)
            layer = node.Parent()->Owner().layer;
        // A copy already has objects below it, which must move along. A new object has none yet;
        // its children are read later and then take the layer from it.
        if (isCopy)
            MoveToLayer(object, object.layer, layer);
        else
            object.layer = layer;
        vector("position", json, [&](Vec3 v) { node.SetLocalPosition(v); });
        vector("rotation", json, [&](Vec3 v) { node.SetLocalEuler(v); });
        vector("scale", json, [&](Vec3 v) { node.SetLocalScale(v); });
        if (!json.contains("rect")) return;
        const Json& box = json.at("rect");
        if (!box.is_object()) return Fault("rect", "an object was expected, not " + box.dump());
        CheckKeys(box, {"anchor", "anchorMin", "anchorMax", "pivot", "size", "at"});
        if (RectNode* rect = node.AsRect()) {
            // Must come before the three that follow, which refine it: "anchor" sets both anchors
            // and the pivot, so "anchor" at 0.5, 0.5 with "pivot" at 0, 1 leaves the anchors in
            // the middle and the pivot at 0, 1.
            vector("anchor", box, [&](Vec3 v) {
                rect->SetAnchorMin(Vec2(v));
                rect->SetAnchorMax(Vec2(v));
                rect->SetPivot(Vec2(v));
            });
            vector("anchorMin", box, [&](Vec3 v) { rect->SetAnchorMin(Vec2(v)); });
            vector("anchorMax", box, [&](Vec3 v) { rect->SetAnchorMax(Vec2(v)); });
            vector("pivot", box, [&](Vec3 v) { rect->SetPivot(Vec2(v)); });
            vector("size", box, [&](Vec3 v) { rect->SetSizeDelta(Vec2(v)); });
            vector("at", box, [&](Vec3 v) { rect->SetAnchoredPosition3D(v); });
        } else {
            Fault("rect", "its template is no UI element");
        }
    }

    /// With all below it that lay on the same layer: they had taken it from above.
    static void MoveToLayer(SceneObject& object, int from, int to) {
        // Stops at the first object on another layer and leaves all below that alone. Moving from
        // 0 to 5, a child on 3 stays, and so does a grandchild on 0 beneath it.
        if (from == to || object.layer != from) return;
        object.layer = to;
        for (Node* child : object.GetNode().Children()) MoveToLayer(child->Owner(), from, to);
    }

    /// A child that the parent has from its template, and that nothing beside it has changed yet.
    SceneObject* FromTemplate(const Node& parent, const std::string& name) const {
        // Skipping those already read pairs children of the same name in order: the second "Wheel"
        // in the file changes the second one of the template.
        for (Node* child : parent.Children())
            if (child->Name() == name && !m_read.contains(&child->Owner())) return &child->Owner();
        return nullptr;
    }

    void CheckKeys(const Json& json, std::initializer_list<std::string_view> known) const {
        for (auto& [key, value] : json.items())
            if (std::find(known.begin(), known.end(), key) == known.end()) Fault(key, "there is no such key");
    }

    void ReadComponent(SceneObject& object, const Json& json) {
        std::string name = Value(json, "type", std::string());
        const TypeInfo* type = FindType(name);
        if (!type || !type->create)
            return log::Error(m_file + ": " + object.Path() + ": there is no component \"" + name + "\"");
        // Several components of one type are paired in order with those of the template; when
        // these are used up, a new one is added.
        Component* component = FromTemplate(object, *type);
        if (!component) component = &object.AddQuietly(*type);
        component->m_enabled = Value(json, "enabled", component->m_enabled);
        // Needed even if no field is given: the entry also marks the component as taken, which
        // FromTemplate looks for.
        m_fields.emplace_back(component, &json);
    }

    /// Fields of parts below the object, by their paths: each goes to the part's first component that has it.
    void SetParts(const SceneObject& object, const Json& parts) {
        for (auto& [path, values] : parts.items()) {
            const Node* part = object.GetNode().FindChild(path);
            if (!part || !values.is_object()) {
                Fault("set", "there is no part \"" + path + "\", or no object with its values");
                continue;
            }
            for (auto& [name, value] : values.items()) {
                const auto& components = part->Owner().Components();
                auto has = [&name = name](const Component* one) { return one->Type().FindField(name) != nullptr; };
                auto found = std::find_if(components.begin(), components.end(), has);
                if (found == components.end())
                    Fault("set", "nothing in \"" + path + "\" has the field \"" + name + "\"");
                else
                    m_set.push_back({*found, name, &value});
            }
        }
    }

    /// A component that the object has from its template, and that nothing beside it has changed yet.
    Component* FromTemplate(const SceneObject& object, const TypeInfo& type) const {
        for (Component* component : object.Components())
            if (&component->Type() == &type &&
                std::none_of(m_fields.begin(), m_fields.end(), [&](auto& read) { return read.first == component; }))
                return component;
        return nullptr;
    }

    /// The member `name`, or `otherwise` without one and for what is of another kind.
    template <class V>
    V Value(const Json& json, const char* name, V otherwise) {
        if (const Json* member = Member(json, name)) Check(name, [&] { ReadValue(otherwise, *member, *this); });
        return otherwise;
    }

    /// One faulty item stops no other.
    template <class Call>
    void ForEach(const Json& json, const char* name, Call&& read) {
        const Json* list = Member(json, name);
        if (!list) return;
        // The outer Check takes what is wrong with the list as a whole, the inner one what is
        // wrong with an item, after which the loop goes on.
        Check(name, [&] {
            for (size_t i = 0, count = ListSize(*list); i < count; ++i)
                Check(name, [&] {
                    const Json& item = ListItem(*list, i);
                    if (!item.is_object()) throw std::runtime_error("an object was expected, not " + item.dump());
                    read(item);
                });
        });
    }

    template <class Call>
    void Check(const char* field, Call&& call) {
        try {
            call();
        } catch (const std::exception& e) {
            Fault(field, e.what());
        }
    }

    void Fault(const std::string& field, const std::string& what) const {
        std::string path;
        // With the steps "Ship" and "Mast" and the field "layer" the message starts with the
        // file's name and "Ship/Mast.layer".
        for (const std::string& step : m_path) path += path.empty() ? step : "/" + step;
        log::Error(m_file + ": " + path + "." + field + ": " + what);
    }

    std::string m_file;
    // Not owned; it must outlive the builder.
    const AssetFinder* m_assets;
    // Passed to each object made, and decides where the paths in FindObject start.
    bool m_template;
    std::vector<SceneObject*> m_roots;
    // The objects that an entry of the file has made or changed; FromTemplate gives none of them a
    // second time.
    std::unordered_set<const SceneObject*> m_read;
    std::vector<std::string> m_path;
    std::vector<std::pair<Component*, const Json*>> m_fields;
    struct Setting {
        Component* component;
        std::string field;
        const Json* value;
    };
    std::vector<Setting> m_set;
};

Json ParseTree(const std::string& name, std::string_view text) {
    // Runs while the text is parsed, so too deep a file is given up early. What it throws is no
    // Json::exception and passes the catch below unchanged. Returning true keeps the value; false
    // would drop it from the result.
    auto checkDepth = [&name](int depth, Json::parse_event_t, const Json&) {
        if (depth > deepestFile) throw std::runtime_error(name + ": it is nested too deeply");
        return true;
    };
    try {
        // The last two arguments let the parser throw on errors and skip comments in the text.
        Json json = Json::parse(text, checkDepth, true, true);
        if (json.is_object()) return json;
    } catch (const Json::exception& e) {
        throw std::runtime_error(name + ": " + e.what());
    }
    // Reached by valid JSON of another kind, such as a list or a number.
    throw std::runtime_error(name + ": an object was expected");
}

SceneObject& CopyTree(const SceneObject& original, Node* parent) {
    // Built without the parent, since New would attach it at once. It gets its name first and then
    // enters below the parent in one step, as a finished tree.
    SceneObject* copy = &TreeBuilder::Copy(original, nullptr, false);
    copy->SetName(original.Name() + "(Clone)");
    SceneObject::EnterTree({&copy, 1}, parent);
    return *copy;
}

AssetPtr<Template> ReadTemplate(const std::string& name, std::string_view text, const AssetFinder& assets) {
    return MakeTemplate(name, ParseTree(name, text), assets);
}

AssetPtr<Template> MakeTemplate(const std::string& name, const Json& json, const AssetFinder& assets) {
    TreeBuilder builder(name, &assets, true);
    // The Template owns the root from here on, so the throw below frees the whole tree.
    auto made = std::make_shared<Template>(name, builder.Read(json, nullptr));
    // Templates within templates add up.
    if (LevelsOf(made->Root().GetNode()) > deepestTree) throw std::runtime_error("its objects are nested too deeply");
    builder.ReadFields();
    return made;
}

void BuildScene(const std::string& name, std::string_view text, const AssetFinder& assets) {
    // The parsed JSON lives until MakeScene returns, which the builder's pointers into it rely on.
    // If parsing throws, no object has been made yet.
    MakeScene(name, ParseTree(name, text), assets);
}

void MakeScene(const std::string& name, const Json& json, const AssetFinder& assets) {
    TreeBuilder(name, &assets, false).ReadScene(json);
}

}  // namespace engine
