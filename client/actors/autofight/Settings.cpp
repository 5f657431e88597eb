/*
 * Expands the list in Settings.def three times, with OPTION defined anew for each: into getters
 * and setters, into loading, and into properties for scripts. An option added to the list gets all
 * three, but its variable must be declared in the class.
 */
#include "client/actors/autofight/Settings.h"

#include "client/core/CoreEntry.h"
#include "client/features/player/PlayerUtil.h"
#include "engine/core/Describe.h"

namespace Orvex::AutoFightAI {

namespace {

// Overloads let the macros handle both kinds of option alike. An int would fit float and bool
// equally well and not compile, so another type needs its own pair.
float Stored(const char* key, float otherwise) { return PlayerUtil::GetFloat(key, otherwise); }
bool Stored(const char* key, bool otherwise) { return PlayerUtil::GetBool(key, otherwise); }
void Store(const char* key, float value) { PlayerUtil::SetFloat(key, value); }
void Store(const char* key, bool value) { PlayerUtil::SetBool(key, value); }

}  // namespace

#define OPTION(type, name, variable, constant, key, otherwise) \
    type Settings::name() const { return variable; }           \
    void Settings::Set##name(type value) {                     \
        variable = value;                                      \
        Store(constant, value);                                \
    }
#include "client/actors/autofight/Settings.def"

std::shared_ptr<Settings> Settings::LoadSettings() {
    auto settings = std::make_shared<Settings>();
    settings->Load();
    return settings;
}

void Settings::Load() {
// `type{otherwise}` gives the default the option's exact type, which picks the overload.
#define OPTION(type, name, variable, constant, key, otherwise) variable = Stored(constant, type{otherwise});
#include "client/actors/autofight/Settings.def"
}

void Settings::Describe(engine::TypeBuilder<Settings>& type) {
// The first parameter is `kind` here, as one called `type` would also replace the builder's name.
#define OPTION(kind, name, variable, constant, key, otherwise) type.Property<&Settings::name, &Settings::Set##name>();
#include "client/actors/autofight/Settings.def"
    type.Property<&Settings::m_Relive>()
        .Property<&Settings::AutoStrikeBack>()
        .Property<&Settings::StrikeBackGapWithIdle>()
        .Method<&Settings::LoadSettings>();
}

}  // namespace Orvex::AutoFightAI
