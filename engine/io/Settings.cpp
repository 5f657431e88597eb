/*
 * Loads a flat JSON object into a typed map once, at construction, and writes the whole map back
 * when something has changed. The setters and Delete touch the map alone and raise m_changed;
 * Save, called directly or by the destructor, does the writing and lowers the flag again.
 */
#include "engine/io/Settings.h"

#include <nlohmann/json.hpp>

#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/io/Files.h"

namespace engine {

using nlohmann::json;

namespace {

constexpr size_t mostStored = size_t{16} << 20;  // bytes: scripts store here, too, and none may fill the disk

}  // namespace

Settings::Settings(World&) : m_file(files::DataFolder() + "/Settings.json") {
    auto text = files::ReadText(m_file);
    if (!text) return;
    // Without exceptions, a text that isn't JSON comes out as a discarded value. That is no object
    // either, so one test covers both cases.
    json values = json::parse(*text, nullptr, false);
    if (!values.is_object()) {
        log::Error("The stored settings are damaged: " + m_file);
        return;
    }
    // Values of other kinds, such as true, null or a nested object, are skipped; the next Save
    // that writes leaves them out of the file.
    for (auto& [key, value] : values.items()) {
        if (value.is_number_integer()) m_values[key] = value.get<int32_t>();
        if (value.is_number_float()) m_values[key] = value.get<float>();
        if (value.is_string()) m_values[key] = value.get<std::string>();
    }
}

Settings::~Settings() {
    try {
        Save();
    } catch (...) {
        // Nobody is left to be told.
    }
}

void Settings::Set(const std::string& key, Value value) {
    auto [entry, isNew] = m_values.try_emplace(key);
    // A new entry starts as the integer 0. Without isNew, setting a new key to 0 would look
    // unchanged and never reach the file.
    if (!isNew && entry->second == value) return;
    entry->second = std::move(value);
    m_changed = true;
}

void Settings::Delete(const std::string& key) { m_changed |= m_values.erase(key) > 0; }

bool Settings::Save() {
    if (!m_changed) return true;
    json values = json::object();
    for (auto& [key, value] : m_values) std::visit([&, &name = key](auto& held) { values[name] = held; }, value);
    // Texts of other players may hold what is no UTF-8.
    std::string text = values.dump(1, ' ', false, json::error_handler_t::replace);
    if (text.size() > mostStored || !files::WriteText(m_file, text)) {
        log::Error("The settings can't be stored: " + m_file);
        return false;
    }
    // Stays raised after a failure, so that the next Save tries again.
    m_changed = false;
    return true;
}

void Settings::Describe(TypeBuilder<Settings>& type) {
    type.Property<&Settings::Current>()
        .Method<&Settings::GetInt, 0>()
        .Method<&Settings::GetFloat, 0.0f>()
        .Method<&Settings::GetText>()
        .Method<&Settings::SetInt>()
        .Method<&Settings::SetFloat>()
        .Method<&Settings::SetText>()
        .Method<&Settings::Has>()
        .Method<&Settings::Delete>()
        .Method<&Settings::Save>();
}

}  // namespace engine
