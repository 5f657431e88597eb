#pragma once

#include <nlohmann/json_fwd.hpp>

#include <concepts>
#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/math/Math.h"
#include "engine/resource/Asset.h"

namespace engine {

class Node;
class SceneObject;
class TypeInfo;

/// What a scene file's fields are read against.
class ReadContext {
public:
    virtual ~ReadContext() = default;
    /// Object at a path from the file's root ("" is the root itself); null when there is none.
    virtual SceneObject* FindObject(const std::string& path) = 0;
    /// Null when it can't be loaded as that kind.
    virtual AssetPtr<Asset> FindAsset(const std::string& path, const std::type_info& kind) = 0;
};

/// From the objects of an original to those of its copy.
class CopyMap {
public:
    void Add(const Object& original, Object& copy) { m_copies[original.Id()] = &copy; }
    Object* Find(ObjectId original) const {
        auto found = m_copies.find(original);
        return found == m_copies.end() ? nullptr : found->second;
    }

private:
    std::unordered_map<ObjectId, Object*> m_copies;
};

using Json = nlohmann::json;

// Each throws std::runtime_error with what was expected.
void ReadValue(bool& value, const Json& json, ReadContext&);
void ReadValue(double& value, const Json& json, ReadContext&);
void ReadValue(int64_t& value, const Json& json, ReadContext&);
void ReadValue(std::string& value, const Json& json, ReadContext&);
void ReadValue(Vec2& value, const Json& json, ReadContext&);
void ReadValue(Vec3& value, const Json& json, ReadContext&);
void ReadValue(Vec4& value, const Json& json, ReadContext&);
/// Euler degrees.
void ReadValue(Quat& value, const Json& json, ReadContext&);
/// "RRGGBB", "RRGGBBAA", a name of the palette or channels from 0 to 1.
void ReadValue(Color& value, const Json& json, ReadContext&);
void ReadValue(Rect& value, const Json& json, ReadContext&);
Object* ReadObject(const Json& json, ReadContext& context, void* (*cast)(Object*));
AssetPtr<Asset> ReadAsset(const Json& json, ReadContext& context, const std::type_info& kind);
size_t ListSize(const Json& json);
const Json& ListItem(const Json& json, size_t index);
/// Reads all items; what was wrong with some of them is thrown at the end.
void ForItems(const Json& json, const std::function<void(const Json& item)>& read);
/// Null when the JSON object lacks the member.
const Json* Member(const Json& json, const std::string& name);
/// Fields of a described struct.
void ReadFields(void* value, const TypeInfo& type, const Json& json, ReadContext& context);

std::string ValueText(bool value);
std::string ValueText(double value);
std::string ValueText(int64_t value);
std::string ValueText(const std::string& value);
std::string ValueText(Vec3 value);
std::string ValueText(const Object* value);

}  // namespace engine
