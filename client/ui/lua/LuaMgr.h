#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/io/Bytes.h"
#include "engine/lua/Script.h"

namespace Orvex {

class LuaBehaviour;

/// Owns the one environment of the scripts: makes it, finds its scripts among the assets, runs the main one, steps the
/// collector and closes it once the last component with a script is gone.
class LuaMgr final : public engine::Component {
public:
    /// Added to the root object at first use, which runs the main script.
    static engine::Ref<LuaMgr> Instance();

    /// Null before the first owner and after it was closed.
    static engine::lua::Environment* GetLuaEnv();
    /// Runs the text in the globals; all its results. An error reaches the caller as lua::ScriptError.
    static std::vector<engine::lua::Value> DoString(const std::string& chunk);

    /// Scripts come scrambled, from below "Bin/".
    static bool IsLuaBin();
    /// The scripts of the entered world are ready.
    static bool IsLuaInit();
    static void SetIsLuaInit(bool value);

    static void AddLua(LuaBehaviour& component);
    static void RemoveLua(const LuaBehaviour& component);
    static void DisposeLua();
    /// The text of a script by the name under which others require it; none when there is no such asset.
    static std::optional<engine::Bytes> CustomLoader(const std::string& name);
    /// The same by its path, extension included.
    static std::optional<engine::Bytes> LoadScript(const std::string& path);

    void OnCreated() override;
    void FrameStep() override;
    void OnDestroyed() override;

    static void Describe(engine::TypeBuilder<LuaMgr>& type);
};

}  // namespace Orvex
