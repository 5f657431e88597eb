#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>

#include "engine/core/World.h"

namespace engine {

template <class T>
class TypeBuilder;

/// Small values that outlive the program, by name. Kept in "Settings.json" of the data folder; a change is on the disk
/// after `Save` or when the program ends.
class Settings final : public WorldModule {
public:
    explicit Settings(World&);
    ~Settings() override;
    static Settings& Current() { return World::Current().Module<Settings>(); }

    /// The default also stands for a value of another kind.
    int32_t GetInt(const std::string& key, int32_t otherwise = 0) const { return Get(key, otherwise); }
    float GetFloat(const std::string& key, float otherwise = 0) const { return Get(key, otherwise); }
    std::string GetText(const std::string& key, std::string otherwise = {}) const {
        return Get(key, std::move(otherwise));
    }
    void SetInt(const std::string& key, int32_t value) { Set(key, value); }
    void SetFloat(const std::string& key, float value) { Set(key, value); }
    void SetText(const std::string& key, std::string value) { Set(key, std::move(value)); }
    bool Has(const std::string& key) const { return m_values.contains(key); }
    void Delete(const std::string& key);

    /// False, with a line in the log, when the file can't be written or would be too large; the old one stays.
    bool Save();

    static void Describe(TypeBuilder<Settings>& type);

private:
    using Value = std::variant<int32_t, float, std::string>;

    template <class V>
    V Get(const std::string& key, V otherwise) const {
        auto found = m_values.find(key);
        const V* value = found == m_values.end() ? nullptr : std::get_if<V>(&found->second);
        return value ? *value : otherwise;
    }
    void Set(const std::string& key, Value value);

    std::string m_file;
    std::map<std::string, Value> m_values;
    bool m_changed = false;
};

}  // namespace engine
