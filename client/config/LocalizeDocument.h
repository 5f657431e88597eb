#pragma once

#include "engine/core/Component.h"
#include "engine/lua/Script.h"

namespace Orvex {

using GetDocCall = engine::lua::LuaFunction<std::string(int id, std::string param)>;

/// Numbered texts for the player, whose wording the scripts keep. On a UI label the component fills it with document
/// `ID`.
class LocalizeDocument final : public engine::Component {
public:
    /// Between the values of one parameter text: "{0}&{1}".
    static constexpr const char* PARAM_SP_CHAR = "&";

    /// "doc_12_" and the like until the scripts can answer.
    static std::string GetDoc(int id, const std::string& param = "");

    int ID = 0;
    std::string Param;

    void OnCreated() override;
    void OnDestroyed() override;

    static void Describe(engine::TypeBuilder<LocalizeDocument>& type);

private:
    static GetDocCall mGetDocCall;
};

}  // namespace Orvex
