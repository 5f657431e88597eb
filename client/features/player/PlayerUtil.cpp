/*
 * Keeps small settings apart for each role by putting the role's id before the key and handing the
 * result to the engine's Settings. The getters, setters, HasKey and DeleteKey all build their key
 * with GetRoleKey, so a value written through one is found by the others.
 */
#include "client/features/player/PlayerUtil.h"

#include "client/features/player/PlayerData.h"
#include "engine/core/Describe.h"
#include "engine/io/Settings.h"

namespace Orvex {

using engine::Settings;

int64_t PlayerUtil::CurRoleID() { return PlayerData::Instance().RoleID; }
// For role 42 the key "sound" becomes "42_sound". The id is read at each call, so after a change
// of role the same key leads to another entry.
std::string PlayerUtil::GetRoleKey(const std::string& key) { return std::to_string(CurRoleID()) + "_" + key; }
void PlayerUtil::DeleteKey(const std::string& key) { Settings::Current().Delete(GetRoleKey(key)); }
bool PlayerUtil::HasKey(const std::string& key) { return Settings::Current().Has(GetRoleKey(key)); }

float PlayerUtil::GetFloat(const std::string& key, float otherwise) {
    return Settings::Current().GetFloat(GetRoleKey(key), otherwise);
}
int PlayerUtil::GetInt(const std::string& key, int otherwise) {
    return Settings::Current().GetInt(GetRoleKey(key), otherwise);
}
// Kept as an integer, since the value goes through GetInt: 0 is false and any other number true,
// so a 5 stored by SetInt reads as true. The default takes the same route.
bool PlayerUtil::GetBool(const std::string& key, bool otherwise) { return GetInt(key, otherwise ? 1 : 0) != 0; }
std::string PlayerUtil::GetString(const std::string& key, const std::string& otherwise) {
    return Settings::Current().GetText(GetRoleKey(key), otherwise);
}

void PlayerUtil::SetFloat(const std::string& key, float value) { Settings::Current().SetFloat(GetRoleKey(key), value); }
void PlayerUtil::SetInt(const std::string& key, int value) { Settings::Current().SetInt(GetRoleKey(key), value); }
void PlayerUtil::SetBool(const std::string& key, bool value) { SetInt(key, value ? 1 : 0); }
void PlayerUtil::SetString(const std::string& key, const std::string& value) {
    Settings::Current().SetText(GetRoleKey(key), value);
}
// Not limited to the current role. The setters above do not call it, so that is left to their
// callers.
void PlayerUtil::Save() { Settings::Current().Save(); }

void PlayerUtil::Describe(engine::TypeBuilder<PlayerUtil>& type) {
    type.Property<&PlayerUtil::CurRoleID>()
        .Method<&PlayerUtil::GetRoleKey>()
        .Method<&PlayerUtil::DeleteKey>()
        .Method<&PlayerUtil::HasKey>()
        .Method<&PlayerUtil::GetFloat>()
        .Method<&PlayerUtil::GetInt>()
        .Method<&PlayerUtil::GetBool>()
        .Method<&PlayerUtil::GetString>()
        .Method<&PlayerUtil::SetFloat>()
        .Method<&PlayerUtil::SetInt>()
        .Method<&PlayerUtil::SetBool>()
        .Method<&PlayerUtil::SetString>()
        .Method<&PlayerUtil::Save>();
}

}  // namespace Orvex
