#pragma once

#include <cstdint>
#include <string>

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

/// Small values that outlive the program, each role's own. Before a role is known they are those of role 0.
class PlayerUtil {
public:
    static int64_t CurRoleID();
    /// The name under which the value is kept for the current role.
    static std::string GetRoleKey(const std::string& key);
    static void DeleteKey(const std::string& key);
    static bool HasKey(const std::string& key);

    static float GetFloat(const std::string& key, float otherwise);
    static int GetInt(const std::string& key, int otherwise);
    static bool GetBool(const std::string& key, bool otherwise);
    static std::string GetString(const std::string& key, const std::string& otherwise);
    static void SetFloat(const std::string& key, float value);
    static void SetInt(const std::string& key, int value);
    static void SetBool(const std::string& key, bool value);
    static void SetString(const std::string& key, const std::string& value);
    /// Writes all of them to the disk.
    static void Save();

    static void Describe(engine::TypeBuilder<PlayerUtil>& type);
};

}  // namespace Orvex
