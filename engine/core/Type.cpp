/*
 * Keeps the registry of type tables and answers questions about a type by climbing from it through
 * its bases. TypeOf hands a table to Register once it is filled, and FindType finds it from then
 * on. The registry holds pointers, so a registered table must stay where it is.
 */
#include "engine/core/Type.h"

#include <cxxabi.h>

#include <cstdlib>
#include <typeindex>
#include <unordered_map>

#include "engine/core/SceneObject.h"

namespace engine {

namespace {

struct Registry {
    std::vector<const TypeInfo*> all;
    std::unordered_map<std::string, const TypeInfo*> byName;
    std::unordered_map<std::type_index, const TypeInfo*> byCpp;
};

Registry& Types() {
    // Never deleted, so it can still be used while other static objects are destroyed at exit.
    static Registry& registry = *new Registry;
    return registry;
}

}  // namespace

namespace detail {

std::string CppName(const std::type_info& type) {
    int status = 0;
    char* plain = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = plain ? plain : type.name();
    std::free(plain);
    // "engine::ui::Label" becomes "engine.ui.Label" and then, without the first 7 characters,
    // "ui.Label".
    for (size_t at; (at = name.find("::")) != std::string::npos;) name.replace(at, 2, 1, '.');
    return name.starts_with("engine.") ? name.substr(7) : name;
}

const TypeInfo& Register(TypeInfo& info) {
    if (info.name.empty()) info.name = CppName(*info.cpp);
    Registry& types = Types();
    types.all.push_back(&info);
    // A second type of the same name takes over the lookup by name, while `all` keeps both.
    types.byName[info.name] = &info;
    types.byCpp[*info.cpp] = &info;
    return info;
}

}  // namespace detail

bool TypeInfo::Is(const TypeInfo& other) const {
    for (const TypeInfo* type = this; type; type = type->base)
        if (type == &other) return true;
    return false;
}

void* TypeInfo::Cast(void* pointer, const TypeInfo& other) const {
    for (const TypeInfo* type = this; type; type = type->base) {
        if (type == &other) return pointer;
        // A base may lie at another address within the object, so the pointer is adjusted at each
        // step up.
        if (type->toBase) pointer = type->toBase(pointer);
    }
    return nullptr;
}

const Field* TypeInfo::FindField(std::string_view fieldName) const {
    // The type's own fields come first, so they hide those of a base with the same name.
    for (const TypeInfo* type = this; type; type = type->base)
        for (const Field& field : type->fields)
            if (field.name == fieldName) return &field;
    return nullptr;
}

const TypeInfo* FindType(std::string_view name) {
    auto found = Types().byName.find(std::string(name));
    return found == Types().byName.end() ? nullptr : found->second;
}

const TypeInfo* FindType(const std::type_info& cpp) {
    auto found = Types().byCpp.find(cpp);
    return found == Types().byCpp.end() ? nullptr : found->second;
}

const std::vector<const TypeInfo*>& AllTypes() { return Types().all; }

}  // namespace engine
