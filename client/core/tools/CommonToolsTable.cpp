#include "client/core/tools/CommonTools.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;
using engine::lua::Table;

namespace {

// Takes a place on the plane, {x, y}, or in the scene, {x, y, z}.
float TerrainHeight(const Table& place) {
    float z = place.Get<float>("z", place.Get<float>("y"));
    return CommonTools::GetTerrainHeight(engine::Vec2(place.Get<float>("x"), z));
}

void SetNamedLayers(SceneObject& go, int layer, const std::vector<std::string>& nodes) {
    CommonTools::SetLayer(go, layer, std::set<std::string>(nodes.begin(), nodes.end()));
}

}  // namespace

void CommonTools::Describe(engine::TypeBuilder<CommonTools>& type) {
    type.Name("CommonTools")
        .Property<&CommonTools::codeKey, &CommonTools::SetcodeKey>("codeKey")
        .Property<&CommonTools::luaKey, &CommonTools::SetluaKey>("luaKey")
        .Property<&CommonTools::textEncode, &CommonTools::SettextEncode>("textEncode")
        .Method<&CommonTools::ShowAssetLoadInfo>("ShowAssetLoadInfo")
        .Method<&CommonTools::GetDefaultModelId>("GetDefaultModelId")
        .Method<&CommonTools::GetDefaultModelPath>("GetDefaultModelPath")
        .Method<&CommonTools::CanCollectByNumLimit>("CanCollectByNumLimit")
        .Method<&CommonTools::GetDebugTraceback>("GetDebugTraceback")
        .Method<&CommonTools::GetLuaGameEventName>("GetLuaGameEventName")
        .Method<&CommonTools::GetMateName>("GetMateName")
        .Method<&CommonTools::ReqWWWText>("ReqWWWText")
        .Method<&CommonTools::TextDecode>("TextDecode")
        .Method<static_cast<int32_t (*)(const engine::Any&)>(&CommonTools::ToInt32)>("ToInt32")
        .Method<&CommonTools::FindComponentInParentDeepSearch>("FindComponentInParentDeepSearch")
        .Method<&CommonTools::CleanUpChild>("CleanUpChild")
        .Method<&CommonTools::HideChild>("HideChild")
        .Method<&TerrainHeight>("GetTerrainHeight")
        .Method<&CommonTools::Md5Sum>("Md5Sum")
        .Method<&CommonTools::ServerPosToClient>("ServerPosToClient")
        .Method<&CommonTools::ServerDirToClient>("ServerDirToClient")
        .Method<&CommonTools::ServerValueToClient>("ServerValueToClient")
        .Method<&CommonTools::AddSubChild>("AddSubChild")
        .Method<&CommonTools::AddSubChildEx>("AddSubChildEx")
        .Method<&CommonTools::RemoveSubChildEx>("RemoveSubChildEx")
        .Method<static_cast<void (*)(SceneObject&, int)>(&CommonTools::SetLayer)>("SetLayer")
        .Method<&SetNamedLayers>("SetLayer")
        .Method<&CommonTools::SetMainLayer>("SetMainLayer")
        .Method<&CommonTools::SetTag>("SetTag")
        .Method<&CommonTools::SetTagActive>("SetTagActive")
        .Method<&CommonTools::CheckGuiRaycastObjects>("CheckGuiRaycastObjects")
        .Method<&CommonTools::LoadModel>("LoadModel")
        .Method<&CommonTools::LoadWeapon_PVP>("LoadWeapon_PVP")
        .Method<&CommonTools::LoadWeapon>("LoadWeapon")
        .Method<&CommonTools::LoadWing>("LoadWing")
        .Method<&CommonTools::LoadWing_PVP>("LoadWing_PVP")
        .Method<&CommonTools::SetStatuMaterial>("SetStatuMaterial")
        .Method<&CommonTools::PrefabLoader>("PrefabLoader")
        .Method<&CommonTools::PrefabIsReady>("PrefabIsReady")
        .Method<&CommonTools::GetPrefabUnfinishAssetBundles>("GetPrefabUnfinishAssetBundles")
        .Method<&CommonTools::SceneIsReady>("SceneIsReady")
        .Method<&CommonTools::GetSceneUnfinishAssetBundles>("GetSceneUnfinishAssetBundles")
        .Method<&CommonTools::GetABReadyNum>("GetABReadyNum")
        .Method<&CommonTools::TopDownloadAsset>("TopDownloadAsset")
        .Method<&CommonTools::SendLuaRequest>("SendLuaRequest");
}

}  // namespace Orvex
