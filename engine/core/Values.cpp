/*
 * Turns the JSON of scene files into typed values, and values into short text. A reader checks the
 * kind of JSON it was given and throws std::runtime_error when it doesn't fit. ReadFields looks up
 * a struct's fields by name and hands each member to that field's own reader, while ForItems walks
 * lists. Both put the place in front of an inner message, so it grows into a path on its way out.
 * Objects, assets and the colour palette come through the ReadContext.
 */
#include "engine/core/Values.h"

#include <nlohmann/json.hpp>

#include "engine/core/SceneObject.h"
#include "engine/resource/Palette.h"

namespace engine {

namespace {

// Cuts the JSON to 60 characters, so that a large object in the wrong place doesn't flood the
// message.
[[noreturn]] void Expected(const char* what, const Json& json) {
    throw std::runtime_error(std::string(what) + " was expected, not " + json.dump().substr(0, 60));
}

// Missing numbers keep the value's own.
void ReadNumbers(float* values, size_t least, size_t most, const Json& json, const char* what) {
    // The value needs room for that many floats in a row from the address given. Elements are
    // stored as they are checked, so [1, "a"] writes the 1 before it throws.
    if (!json.is_array() || json.size() < least || json.size() > most) Expected(what, json);
    for (size_t i = 0; i < json.size(); ++i) {
        if (!json[i].is_number()) Expected(what, json);
        values[i] = json[i].get<float>();
    }
}

}  // namespace

void ReadValue(bool& value, const Json& json, ReadContext&) {
    if (!json.is_boolean()) Expected("true or false", json);
    value = json.get<bool>();
}

void ReadValue(double& value, const Json& json, ReadContext&) {
    if (!json.is_number()) Expected("a number", json);
    value = json.get<double>();
}

void ReadValue(int64_t& value, const Json& json, ReadContext&) {
    // 3.0 is refused too: a number written with a decimal point is held as floating, even when its
    // value is whole.
    if (!json.is_number_integer()) Expected("a whole number", json);
    value = json.get<int64_t>();
}

void ReadValue(std::string& value, const Json& json, ReadContext&) {
    if (!json.is_string()) Expected("a text", json);
    value = json.get<std::string>();
}

void ReadValue(Vec2& value, const Json& json, ReadContext&) { ReadNumbers(&value.x, 2, 2, json, "[x, y]"); }
// Reading [4, 5] into (1, 2, 3) gives (4, 5, 3).
void ReadValue(Vec3& value, const Json& json, ReadContext&) { ReadNumbers(&value.x, 2, 3, json, "[x, y, z]"); }
void ReadValue(Vec4& value, const Json& json, ReadContext&) { ReadNumbers(&value.x, 4, 4, json, "[x, y, z, w]"); }

void ReadValue(Quat& value, const Json& json, ReadContext&) {
    Vec3 degrees{0};
    ReadNumbers(&degrees.x, 3, 3, json, "[x, y, z] in degrees");
    value = FromEuler(degrees);
}

void ReadValue(Color& value, const Json& json, ReadContext& context) {
    // With three channels the fourth keeps what the value had.
    if (!json.is_string()) return ReadNumbers(&value.r, 3, 4, json, "a colour");
    auto text = json.get<std::string>();
    // Tried first, so a palette name that Palette::Read understands as a colour is never looked
    // up.
    if (auto color = Palette::Read(text)) {
        value = *color;
        return;
    }
    auto palette = std::static_pointer_cast<Palette>(context.FindAsset("UI/Colors", typeid(Palette)));
    // The empty iterator only gives both branches one type; without a palette the next line stops
    // before comparing it.
    auto named = palette ? palette->colors.find(text) : decltype(palette->colors.end()){};
    if (!palette || named == palette->colors.end()) Expected("a colour", json);
    value = named->second;
}

void ReadValue(Rect& value, const Json& json, ReadContext&) {
    ReadNumbers(&value.x, 4, 4, json, "[x, y, width, height]");
}

// The cast is just a test for the wanted kind. The object itself is tried first, then its node,
// then its components in order, so the first of two fitting components wins.
Object* ReadObject(const Json& json, ReadContext& context, void* (*cast)(Object*)) {
    if (json.is_null()) return nullptr;
    if (!json.is_string()) Expected("the path of an object", json);
    SceneObject* object = context.FindObject(json.get<std::string>());
    if (!object) throw std::runtime_error("there is no object " + json.dump());
    if (cast(object)) return object;
    if (cast(&object->GetNode())) return &object->GetNode();
    for (Component* component : object->Components())
        if (cast(component)) return component;
    throw std::runtime_error("the object " + json.dump() + " has no such component");
}

AssetPtr<Asset> ReadAsset(const Json& json, ReadContext& context, const std::type_info& kind) {
    if (json.is_null()) return nullptr;
    if (!json.is_string()) Expected("the path of an asset", json);
    auto asset = context.FindAsset(json.get<std::string>(), kind);
    if (!asset) throw std::runtime_error("there is no asset " + json.dump() + " of that kind");
    return asset;
}

size_t ListSize(const Json& json) {
    if (!json.is_array()) Expected("a list", json);
    return json.size();
}

const Json& ListItem(const Json& json, size_t index) { return json.at(index); }

// A bad item doesn't stop the others, and what they read stays. If the second and fourth fail, the
// message is "item 2: ...; item 4: ...".
void ForItems(const Json& json, const std::function<void(const Json& item)>& read) {
    std::string faults;
    for (size_t i = 0, count = ListSize(json); i < count; ++i) try {
            read(json[i]);
        } catch (const std::exception& e) {
            faults += (faults.empty() ? "item " : "; item ") + std::to_string(i + 1) + ": " + e.what();
        }
    if (!faults.empty()) throw std::runtime_error(faults);
}

const Json* Member(const Json& json, const std::string& name) {
    auto found = json.find(name);
    return found == json.end() ? nullptr : &*found;
}

// Stops at the first fault, unlike ForItems. Fields that the JSON doesn't name keep their values;
// those read before the fault stay changed.
void ReadFields(void* value, const TypeInfo& type, const Json& json, ReadContext& context) {
    if (!json.is_object()) Expected("an object", json);
    for (auto& [name, member] : json.items()) {
        const Field* field = type.FindField(name);
        if (!field) throw std::runtime_error("there is no field \"" + name + "\"");
        try {
            field->value->read(field->Address(value), member, context);
        } catch (const std::exception& e) {
            throw std::runtime_error(name + ": " + e.what());
        }
    }
}

std::string ValueText(bool value) { return value ? "true" : "false"; }
// Whole values keep a decimal point, so 2 becomes "2.0".
std::string ValueText(double value) { return Json(value).dump(); }
std::string ValueText(int64_t value) { return std::to_string(value); }
std::string ValueText(const std::string& value) { return "\"" + value + "\""; }

std::string ValueText(Vec3 value) {
    return "(" + ValueText(static_cast<double>(value.x)) + ", " + ValueText(static_cast<double>(value.y)) + ", " +
           ValueText(static_cast<double>(value.z)) + ")";
}

std::string ValueText(const Object* value) {
    if (auto* object = dynamic_cast<const SceneObject*>(value)) return object->Path();
    if (auto* node = dynamic_cast<const Node*>(value)) return node->Owner().Path();
    // The qualified call takes Component's own Describe, even if the component's class has
    // another.
    if (auto* component = dynamic_cast<const Component*>(value)) return component->Component::Describe();
    return value ? "object" : "none";
}

}  // namespace engine
