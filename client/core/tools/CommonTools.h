#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Any.h"
#include "engine/core/SceneObject.h"
#include "engine/io/Bytes.h"
#include "engine/lua/Script.h"

namespace engine {
class Camera;
class Graphic;
class Text;
}  // namespace engine

namespace Orvex {

class EventParameter;
class FlyTextCurve;

/// Tools that every part of the client shares, and the scripts with it.
class CommonTools {
public:
    // Text assets and their bytes.

    /// Whether text assets are stored scrambled. If so, portals come in their binary form.
    static bool textEncode();
    static void SettextEncode(bool value);
    /// Its lowest byte is the key of scrambled text assets and scripts. The start value comes from the keys file.
    static int32_t luaKey();
    static void SetluaKey(int32_t value);
    /// For scripts; nothing here reads it.
    static int32_t codeKey();
    static void SetcodeKey(int32_t value);

    /// Plain bytes out of a text asset's. Twice is once scrambled, once back.
    static engine::Bytes TextDecode(engine::Bytes data);
    /// With the key whatever the switch says, as scripts are.
    static engine::Bytes ScriptDecode(engine::Bytes data);
    /// Up to the first zero byte.
    static std::string BytesToString(engine::ByteView bytes);
    /// A field of a fixed width: up to its first zero byte or its end.
    static std::string BytesToString2(engine::ByteView bytes, int pos, int maxLen);
    static engine::Bytes StringToBytes(const std::string& srcStr);
    /// 32 upper-case hexadecimal digits. What isn't ASCII counts as "?".
    static std::string Md5Sum(const std::string& data);
    static int32_t ToInt32(int32_t value) { return value; }
    /// Of a number (halves to the even neighbour) or a numeric text; none is 0. Throws std::invalid_argument for all
    /// else.
    static int32_t ToInt32(const engine::Any& value);
    static bool IsNull(const engine::Ref<engine::Object>& o) { return !o; }
    /// True as well for one that carries no record.
    static bool IsEventMsgNull(const EventParameter* msg);

    // Answered by the scripts; without an answer 0, false or an empty text.

    static void ShowAssetLoadInfo(const std::string& res, bool isScene);
    /// What to show when the configured model of that category doesn't load.
    static int GetDefaultModelId(int actorType, int iParam);
    static std::string GetDefaultModelPath(int actorType);
    static bool CanCollectByNumLimit(int64_t collectionServerId);
    static std::string GetDebugTraceback();
    static std::string GetLuaGameEventName(int eventId);
    static std::string GetMateName();

    /// The local player goes there and collects it. False without such a thing, or without a player.
    static bool RunToCollect(int64_t serverId);

    // For the scripts.

    /// Server ids of all things to collect in the map.
    static std::vector<int64_t> GetCollectID();
    /// A new statue (`StatusObject`), set up by its row.
    static engine::Component* LoadStatus(int configId);
    using WWWTextCallback = engine::Callback<void(std::optional<std::string> text)>;
    /// Hands over the text behind an http address, or none when it can't be had.
    static void ReqWWWText(const std::string& url, WWWTextCallback callback);
    static engine::Routine WWWText(std::string url, WWWTextCallback callback);
    /// The table's own "Pack" function writes the message.
    static void SendLuaRequest(int16_t cmd, const engine::lua::Table& table);
    // Whether the assets behind a template or a scene have been downloaded.
    static bool PrefabIsReady(const std::string& resPath);
    static std::vector<std::string> GetPrefabUnfinishAssetBundles(const std::string& resPath);
    static bool SceneIsReady(const std::string& resPath);
    static std::vector<std::string> GetSceneUnfinishAssetBundles(const std::string& resPath);
    static int GetABReadyNum(const std::vector<std::string>& abNames);
    /// Downloads these first.
    static void TopDownloadAsset(const std::vector<std::string>& abNames);

    // Scene objects.

    /// Leaves an object alone whose own flag has the value already.
    static void SetActiveEx(engine::SceneObject& go, bool flag) { go.SetActive(flag); }
    static void HideChild(engine::Node& parent);
    static void CleanUpChild(engine::Node& parent);
    static engine::Node* DeepFindChild(engine::Node& transform, const std::string& name);
    /// The nearest ancestor of that name.
    static engine::Node* FindComponentInParentDeepSearch(engine::Node& transform, const std::string& name);
    static void SetLayer(engine::SceneObject& go, int layer) { go.SetLayerOfTree(layer); }
    /// Only the named objects; those of effects always get the layer "effect".
    static void SetLayer(engine::SceneObject& go, int layer, const std::set<std::string>& nodes);
    static void SetlayerUI(engine::SceneObject& go, bool v);
    static bool IsUIActive(engine::Node& tran);
    /// The parts of the main player's model that cast a shadow get their own layer.
    static void SetMainLayer(engine::SceneObject& go, int modelID);
    static void SetTag(engine::SceneObject* go, const std::string& tag);
    static void SetTagActive(engine::SceneObject& go, const std::string& tag, bool bActive);

    static engine::SceneObject* AddSubChild(engine::SceneObject* parent, const std::string& path);
    /// Out of the pool; give it back with RemoveSubChildEx.
    static engine::SceneObject* AddSubChildEx(engine::SceneObject* parent, const std::string& path);
    static void RemoveSubChildEx(engine::SceneObject* go);
    /// Drawn from `order` on, with the steps between its parts kept unless all get the same.
    static engine::SceneObject* PrefabLoader(const std::string& path, engine::SceneObject* parentGo, int order,
                                             bool orderSame);

    /// The path of the model that fights of players show.
    static std::string AddPvpPostfix(const std::string& path);
    static engine::SceneObject* LoadModel(int id, engine::Node* parent, float scale, int fashionWeapon, int shenbing,
                                          int weapon, int job, int wing, int rank);
    static void LoadWeapon_PVP(engine::SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job);
    static void LoadWeapon(engine::SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job);
    static void LoadWing_PVP(engine::SceneObject* go, int wing, float nScale);
    static void LoadWing(engine::SceneObject* go, int wing);
    /// The whole model in the material of a statue.
    static void SetStatuMaterial(engine::SceneObject* go, int rank);

    // The server counts in thousandths: of a unit, of a radian.

    static constexpr float scaleRatio = 0.001f;
    /// The height is the caller's to fill in.
    static engine::Vec3 ServerPosToClient(int posX, int posY);
    static engine::Vec3 ServerDirToClient(int dir);
    static float ServerValueToClient(float value) { return value * scaleRatio; }
    /// 0 where there is no ground.
    static float GetTerrainHeight(engine::Vec2 xzPosition);
    static float GetTerrainHeight(engine::Vec3 position) {
        return GetTerrainHeight(engine::Vec2(position.x, position.z));
    }

    // UI elements over the scene.

    static void SetAnchoredPosition3D(engine::RectNode* rt, float x, float y, float z);
    static void ConvertToUICoords(engine::Node* sceneTarget, engine::RectNode* uiTarget, engine::Camera& sceneCamera,
                                  engine::Camera& uiCamera);
    /// Over a direct child of the owner, or over its "E_top".
    static void SetBindPosition(engine::Node& root, engine::Node* owner, const std::string& bindName);
    /// Over a direct child of the actor, or over where it is hit. True for who stands to the left of the main player.
    static bool SetFlyTextRootPos(const FlyTextCurve* curve, engine::SceneObject* owner, const std::string& bindName,
                                  engine::Node& root);
    /// Place, size and transparency as the curve has them at that time.
    static void SetFlyTextCurveParams(const FlyTextCurve& curve, float runTime, engine::Node& tran, engine::Text& text);
    /// The same from an offset on, with `inverse` to the other side.
    static void SetFlyTextCurveParamsOffest(const FlyTextCurve& curve, float runTime, bool inverse, float offestX,
                                            float offestY, engine::Node& tran, engine::Graphic& graphic);
    static void MoveFromTo(engine::Node& tran, engine::Vec3 from, engine::Vec3 to, float time);
    /// A hidden element stays active, but is drawn nowhere.
    static void SetRenderActive(engine::Node& tran, bool flag);
    static void SetSubRenderActive(engine::Node& tran, bool flag);
    static bool IsRenderActive(engine::Node& tran);
    static bool CheckGuiRaycastObjects();

    static void Describe(engine::TypeBuilder<CommonTools>& type);
};

}  // namespace Orvex
