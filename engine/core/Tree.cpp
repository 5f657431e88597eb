#include "engine/core/Tree.h"

#include <nlohmann/json.hpp>

#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"

namespace engine {

/// Makes whole trees before any of their hooks runs.
class TreeBuilder final : public ReadContext {
public:
    TreeBuilder(std::string file, const AssetFinder* assets, bool isTemplate)
        : m_file(std::move(file)), m_assets(assets), m_template(isTemplate) {}

    static SceneObject& Copy(const SceneObject& original, Node* parent, bool isTemplate) {
        CopyMap copies;
        SceneObject& copy = CopyObject(original, parent, isTemplate, copies);
        Remap(copy, copies);
        return copy;
    }

    SceneObject& Read(const Json& json, Node* parent) {
        SceneObject& object = Make(json, parent);
        if (!parent) m_roots.push_back(&object);
        m_path.push_back(object.Name());
        Check("name", [&] { ReadOwnValues(object, json); });
        Check("components", [&] {
            for (const Json& component : Items(json, "components")) ReadComponent(object, component);
        });
        Check("children", [&] {
            for (const Json& child : Items(json, "children")) Read(child, &object.GetNode());
        });
        m_path.pop_back();
        return object;
    }

    /// References may lead anywhere in the file, so fields are read when all objects are there.
    void ReadFields() {
        for (auto& [component, json] : m_fields) {
            for (auto& [name, value] : json->items()) {
                if (name == "type" || name == "enabled") continue;
                std::string where = m_file + ": " + component->Owner().Path() + "/" + component->Type().name + "." + name;
                const Field* field = component->Type().FindField(name);
                if (!field || field->isStatic) {
                    log::Error(where + ": there is no such field");
                    continue;
                }
                try {
                    field->value->read(field->address(field->owner->fromObject(component)), value, *this);
                } catch (const std::exception& e) {
                    log::Error(where + ": " + e.what());
                }
            }
        }
    }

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
        return m_assets && *m_assets ? (*m_assets)(path, kind) : nullptr;
    }

private:
    static SceneObject& New(std::string name, bool element, bool isTemplate, Node* parent) {
        auto* object = new SceneObject(std::move(name), element, isTemplate);
        // Outside the world's tree until it is complete: no hook can run yet.
        if (parent) object->m_node->Attach(parent);
        return *object;
    }

    static void CopyNode(const Node& from, Node& to) {
        if (const RectNode* rect = const_cast<Node&>(from).AsRect()) {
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
        copies.Add(from, to);
        copies.Add(from.GetNode(), to.GetNode());
        for (Component* original : from.Components()) {
            Component& copy = to.AddQuietly(original->Type());
            copy.m_enabled = original->m_enabled;
            for (const TypeInfo* type = &original->Type(); type; type = type->base)
                for (const Field& field : type->fields)
                    if (!field.isStatic)
                        field.value->copy(field.address(type->fromObject(&copy)),
                                          field.address(type->fromObject(original)));
            copies.Add(*original, copy);
        }
        for (Node* child : from.GetNode().Children()) CopyObject(child->Owner(), &to.GetNode(), isTemplate, copies);
        return to;
    }

    static void Remap(SceneObject& copy, const CopyMap& copies) {
        for (Node* node : copy.GetNode().All())
            for (Component* component : node->Owner().Components())
                for (const TypeInfo* type = &component->Type(); type; type = type->base)
                    for (const Field& field : type->fields)
                        if (!field.isStatic) field.value->remap(field.address(type->fromObject(component)), copies);
    }

    SceneObject& Make(const Json& json, Node* parent) {
        std::string name = json.value("name", std::string("Object"));
        if (json.contains("template")) {
            std::string path = json["template"].is_string() ? json["template"].get<std::string>() : "";
            if (auto original = std::dynamic_pointer_cast<Template>(FindAsset(path, typeid(Template)))) {
                SceneObject& copy = Copy(original->Root(), parent, m_template);
                copy.SetName(json.value("name", original->Root().Name()));
                return copy;
            }
            log::Error(m_file + ": " + name + ".template: there is no template \"" + path + "\"");
        }
        return New(std::move(name), json.contains("rect"), m_template, parent);
    }

    void ReadOwnValues(SceneObject& object, const Json& json) {
        Node& node = object.GetNode();
        auto vector = [&](const char* name, const Json& from, auto set) {
            if (!from.contains(name)) return;
            Check(name, [&] {
                Vec3 value{0};
                ReadValue(value, from.at(name), *this);
                set(value);
            });
        };
        if (json.contains("tag")) Check("tag", [&] { object.tag = json.at("tag").get<std::string>(); });
        if (json.contains("active")) Check("active", [&] { object.m_active = json.at("active").get<bool>(); });
        if (json.contains("layer"))
            Check("layer", [&] {
                const Json& layer = json.at("layer");
                object.layer = layer.is_number() ? layer.get<int>() : LayerIndex(layer.get<std::string>());
                if (object.layer < 0 || object.layer > 31) {
                    object.layer = 0;
                    throw std::runtime_error("there is no layer " + layer.dump());
                }
            });
        else if (node.Parent() && !json.contains("template"))
            object.layer = node.Parent()->Owner().layer;
        vector("position", json, [&](Vec3 v) { node.SetLocalPosition(v); });
        vector("rotation", json, [&](Vec3 v) { node.SetLocalEuler(v); });
        vector("scale", json, [&](Vec3 v) { node.SetLocalScale(v); });
        if (RectNode* rect = node.AsRect(); rect && json.contains("rect")) {
            const Json& box = json.at("rect");
            vector("anchorMin", box, [&](Vec3 v) { rect->SetAnchorMin(Vec2(v)); });
            vector("anchorMax", box, [&](Vec3 v) { rect->SetAnchorMax(Vec2(v)); });
            vector("pivot", box, [&](Vec3 v) { rect->SetPivot(Vec2(v)); });
            vector("size", box, [&](Vec3 v) { rect->SetSizeDelta(Vec2(v)); });
            vector("at", box, [&](Vec3 v) { rect->SetAnchoredPosition3D(v); });
        }
    }

    void ReadComponent(SceneObject& object, const Json& json) {
        std::string name = json.value("type", std::string());
        const TypeInfo* type = FindType(name);
        if (!type || !type->create)
            return log::Error(m_file + ": " + object.Path() + ": there is no component \"" + name + "\"");
        Component& component = object.AddQuietly(*type);
        component.m_enabled = json.value("enabled", true);
        m_fields.emplace_back(&component, &json);
    }

    static const Json& Items(const Json& json, const char* name) {
        static const Json none = Json::array();
        if (!json.contains(name)) return none;
        if (!json.at(name).is_array()) throw std::runtime_error("must be a list");
        return json.at(name);
    }

    template <class Call>
    void Check(const char* field, Call&& call) {
        try {
            call();
        } catch (const std::exception& e) {
            std::string path;
            for (const std::string& step : m_path) path += path.empty() ? step : "/" + step;
            log::Error(m_file + ": " + path + "." + field + ": " + e.what());
        }
    }

    std::string m_file;
    const AssetFinder* m_assets;
    bool m_template;
    std::vector<SceneObject*> m_roots;
    std::vector<std::string> m_path;
    std::vector<std::pair<Component*, const Json*>> m_fields;
};

namespace {

Json Parse(const std::string& name, std::string_view text) {
    try {
        Json json = Json::parse(text, nullptr, true, true);
        if (json.is_object()) return json;
    } catch (const Json::exception& e) {
        throw std::runtime_error(name + ": " + e.what());
    }
    throw std::runtime_error(name + ": an object was expected");
}

}  // namespace

SceneObject& CopyTree(const SceneObject& original, Node* parent) {
    SceneObject& copy = TreeBuilder::Copy(original, nullptr, false);
    copy.SetName(original.Name() + "(Clone)");
    copy.EnterTree(parent);
    return copy;
}

AssetPtr<Template> ReadTemplate(const std::string& name, std::string_view text, const AssetFinder& assets) {
    Json json = Parse(name, text);
    TreeBuilder builder(name, &assets, true);
    auto made = std::make_shared<Template>(name, builder.Read(json, nullptr));
    builder.ReadFields();
    return made;
}

void BuildScene(const std::string& name, std::string_view text, const AssetFinder& assets) {
    Json json = Parse(name, text);
    TreeBuilder builder(name, &assets, false);
    std::vector<SceneObject*> roots;
    if (json.contains("objects"))
        for (const Json& object : json.at("objects"))
            if (object.is_object()) roots.push_back(&builder.Read(object, nullptr));
    builder.ReadFields();
    for (SceneObject* root : roots) root->EnterTree(nullptr);
}

}  // namespace engine
