/*
 * Describes to the engine's type system which of the shared tools scripts can call, and under
 * which names. Most entries bind a tool directly. Small adapters stand in where the C++ signature
 * doesn't suit a script: they take a table or a list for an argument, or turn an empty text into
 * no value. Each adapter is entered under the name of the tool it wraps, so scripts don't notice
 * the difference.
 */
#include "client/core/tools/CommonTools.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;
using engine::lua::Table;

namespace {

// Takes a place on the plane, {x, y}, or in the scene, {x, y, z}.
float TerrainHeight(const Table& place) {
    // The z field wins and y is only its fallback: {x=3, y=7} and {x=3, y=5, z=7} both ask for the
    // height at x 3, z 7. In the second form the given height, 5, is ignored.
    float z = place.Get<float>("z", place.Get<float>("y"));
    return CommonTools::GetTerrainHeight(engine::Vec2(place.Get<float>("x"), z));
}

// Takes the names as a list and makes the set that the tool expects; names given twice collapse
// into one.
void SetNamedLayers(SceneObject& go, int layer, const std::vector<std::string>& nodes) {
    CommonTools::SetLayer(go, layer, std::set<std::string>(nodes.begin(), nodes.end()));
}

// Where there is none, scripts get nil: an empty text is true for them.
std::optional<std::string> Given(std::string text) {
    // The emptiness check comes before the move, which may leave the text empty. Tools that answer
    // with an empty text for "nothing" belong behind this, or a script's plain truth test would
    // accept it.
    return text.empty() ? std::nullopt : std::optional(std::move(text));
}
std::optional<std::string> DefaultModelPath(int actorType) {
    return Given(CommonTools::GetDefaultModelPath(actorType));
}
std::optional<std::string> DebugTraceback() { return Given(CommonTools::GetDebugTraceback()); }
std::optional<std::string> EventName(int eventId) { return Given(CommonTools::GetLuaGameEventName(eventId)); }
std::optional<std::string> MateName() { return Given(CommonTools::GetMateName()); }

}  // namespace

void CommonTools::Describe(engine::TypeBuilder<CommonTools>& type) {
    // An entry is needed here for each tool this description is to offer; declaring it in the
    // class isn't enough. Adapters must give the name as text, since their own differs. SetLayer
    // is entered twice under one name, once for a whole tree and once for named objects, so
    // scripts choose by their arguments. Overload picks one signature where the C++ name has
    // several, because the bare address would be ambiguous.
    type.Name("CommonTools")
        .Property<&CommonTools::codeKey, &CommonTools::SetcodeKey>()
        .Property<&CommonTools::luaKey, &CommonTools::SetluaKey>()
        .Property<&CommonTools::textEncode, &CommonTools::SettextEncode>()
        .Method<&CommonTools::ShowAssetLoadInfo>()
        .Method<&CommonTools::GetDefaultModelId>()
        .Method<&DefaultModelPath>("GetDefaultModelPath")
        .Method<&CommonTools::CanCollectByNumLimit>()
        .Method<&DebugTraceback>("GetDebugTraceback")
        .Method<&EventName>("GetLuaGameEventName")
        .Method<&MateName>("GetMateName")
        .Method<&CommonTools::RunToCollect>()
        .Method<&CommonTools::GetCollectID>()
        .Method<&CommonTools::LoadStatus>()
        .Method<&CommonTools::ReqWWWText>()
        .Method<&CommonTools::TextDecode>()
        .Method<engine::Overload<const engine::Any&>(&CommonTools::ToInt32)>()
        .Method<&CommonTools::FindComponentInParentDeepSearch>()
        .Method<&CommonTools::CleanUpChild>()
        .Method<&CommonTools::HideChild>()
        .Method<&TerrainHeight>("GetTerrainHeight")
        .Method<&CommonTools::Md5Sum>()
        .Method<&CommonTools::ServerPosToClient>()
        .Method<&CommonTools::ServerDirToClient>()
        .Method<&CommonTools::ServerValueToClient>()
        .Method<&CommonTools::AddSubChild>()
        .Method<&CommonTools::AddSubChildEx>()
        .Method<&CommonTools::RemoveSubChildEx>()
        .Method<engine::Overload<SceneObject&, int>(&CommonTools::SetLayer)>()
        .Method<&SetNamedLayers>("SetLayer")
        .Method<&CommonTools::SetMainLayer>()
        .Method<&CommonTools::SetTag>()
        .Method<&CommonTools::SetTagActive>()
        .Method<&CommonTools::CheckGuiRaycastObjects>()
        .Method<&CommonTools::LoadModel>()
        .Method<&CommonTools::LoadWeapon_PVP>()
        .Method<&CommonTools::LoadWeapon>()
        .Method<&CommonTools::LoadWing>()
        .Method<&CommonTools::LoadWing_PVP>()
        .Method<&CommonTools::SetStatuMaterial>()
        .Method<&CommonTools::PrefabLoader>()
        .Method<&CommonTools::PrefabIsReady>()
        .Method<&CommonTools::GetPrefabUnfinishAssetBundles>()
        .Method<&CommonTools::SceneIsReady>()
        .Method<&CommonTools::GetSceneUnfinishAssetBundles>()
        .Method<&CommonTools::GetABReadyNum>()
        .Method<&CommonTools::TopDownloadAsset>()
        .Method<&CommonTools::SendLuaRequest>();
}

}  // namespace Orvex
