/*
 * Builds and dresses scene objects: it loads models, hangs weapons and wings on named bones, puts
 * copies under a parent, and changes layers, tags and materials through a tree. LoadModel joins
 * several of these steps for a whole figure, while the weapon and wing loaders can also be called
 * alone on a finished one. Missing configuration, assets or bones mostly end a step quietly with
 * null or no change. Objects from the pool have to go back to it, unlike plain copies.
 */
#include <algorithm>

#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/CSConverter.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/ui/widgets/TemplateLoaders.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Layers.h"
#include "engine/core/Tree.h"
#include "engine/physics/Physics.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"

/// Scene objects: finding, placing and dressing them.
namespace Orvex {

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

namespace {

void AttachWeapon(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job, bool ui) {
    if (!go) return;
    int id = ActorLoader::GetWeaponModelID(fashionWeapon, shenbing, weapon, job);
    Node* right = go->GetNode().DeepFindChild("DM_R_Hand");
    // The bone is looked up before the model is loaded, so a figure without a right hand leaves no
    // stray weapon behind.
    if (!right) return;
    SceneObject* model = ActorLoader::LoadModelObject(id, ui, !ui);
    if (!model) return;
    SetShadowLayer(*model, id, "player");
    if (job != 4) return Attach(*model, right);
    // This job carries two weapons, which come as one model.
    Node* left = go->GetNode().DeepFindChild("DM_L_Hand");
    if (!left) {
        LogMgr::ErrorLog("no DM_L_Hand point!!!");
        // The model is already loaded but hangs nowhere yet, so it has to be destroyed here.
        return engine::Destroy(*model);
    }
    AttachHalf(*model, "DM_L_wuqi01", left);
    AttachHalf(*model, "DM_R_wuqi01", right);
    // What remains is the shell around the two halves. It must live until both have been taken
    // from it.
    engine::Destroy(*model);
}

SceneObject* AttachWing(SceneObject* go, int wing) {
    if (!go) return nullptr;
    int id = ConfigDataMgr::Instance().BagItem().GetWingModelID(wing);
    // An id of 0 means no wing. The null then runs through the next two steps, so nothing is
    // searched or loaded.
    Node* back = id ? go->GetNode().DeepFindChild("E_back") : nullptr;
    SceneObject* model = back ? ActorLoader::LoadModelObject(id, false, false) : nullptr;
    if (!model) return nullptr;
    SetShadowLayer(*model, id, "player");
    // Hands over the model's own scale to keep it; LoadWing_PVP replaces it afterwards.
    Attach(*model, back, model->GetNode().LocalScale());
    model->SetActive(true);
    return model;
}

void PutAtParent(SceneObject& child, SceneObject* parent) {
    Node& node = child.GetNode();
    node.SetParent(parent ? &parent->GetNode() : nullptr, false);
    node.SetLocalScale(Vec3(1));
    child.SetActive(true);
    // A node with a rect is placed by its anchors, others by their local position. Rotation is
    // left as it was.
    if (engine::RectNode* rect = child.GetRect())
        rect->SetAnchoredPosition3D(Vec3(0));
    else
        node.SetLocalPosition(Vec3(0));
}

}  // namespace

void CommonTools::HideChild(Node& parent) {
    // Walks a copy of the list, because switching an object off can run code that changes the
    // children.
    for (Node* child : std::vector(parent.Children())) child->Owner().SetActive(false);
}

void CommonTools::CleanUpChild(Node& parent) {
    for (Node* child : parent.Children()) engine::Destroy(child->Owner());
}

Node* CommonTools::DeepFindChild(Node& transform, const std::string& name) { return transform.DeepFindChild(name); }

Node* CommonTools::FindComponentInParentDeepSearch(Node& transform, const std::string& name) {
    // Starts above the node, so its own name is never matched. The result is null if no ancestor
    // fits.
    Node* node = transform.Parent();
    while (node && node->Name() != name) node = node->Parent();
    return node;
}

void CommonTools::SetLayer(SceneObject& go, int layer, const std::set<std::string>& nodes) {
    // With no names given, nothing changes, not even the layer of the effect nodes.
    if (nodes.empty()) return;
    int effect = engine::LayerIndex("effect");
    for (Node* node : go.GetNode().All()) {
        if (nodes.contains(node->Name())) node->Owner().layer = layer;
        // Comes second, so a node such as "Effect_fire" ends on the effect layer even if it is
        // listed in `nodes`.
        if (node->Name().find("Effect_") != std::string::npos) node->Owner().layer = effect;
    }
}

// Hides by layer instead of switching the object off, so it stays active. IsUIActive reads the
// same layer back and counts whatever isn't on "outui" as shown.
void CommonTools::SetlayerUI(SceneObject& go, bool v) { SetLayer(go, engine::LayerIndex(v ? "UI" : "outui")); }
bool CommonTools::IsUIActive(Node& tran) { return tran.Owner().layer != engine::LayerIndex("outui"); }

void CommonTools::SetMainLayer(SceneObject& go, int modelID) { SetShadowLayer(go, modelID, "mainplayer"); }

void CommonTools::SetTag(SceneObject* go, const std::string& tag) {
    if (go) go->tag = tag;
}

void CommonTools::SetTagActive(SceneObject& go, const std::string& tag, bool bActive) {
    for (Node* node : go.GetNode().All())
        if (node->Owner().tag == tag) node->Owner().SetActive(bActive);
}

SceneObject* CommonTools::AddSubChild(SceneObject* parent, const std::string& path) {
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return nullptr;
    SceneObject& child = engine::Instantiate(original->Root());
    // Gives the copy the original's plain name, so that it can be found by that name.
    child.SetName(original->Root().Name());
    PutAtParent(child, parent);
    return &child;
}

// The object comes from the pool and has to be given back through RemoveSubChildEx. AddSubChild
// makes a copy of its own instead.
SceneObject* CommonTools::AddSubChildEx(SceneObject* parent, const std::string& path) {
    SceneObject* child = CoreEntry::gGameObjPoolMgr()->Instantiate(path);
    if (child) PutAtParent(*child, parent);
    return child;
}

void CommonTools::RemoveSubChildEx(SceneObject* go) {
    if (go) CoreEntry::gGameObjPoolMgr()->Destroy(go);
}

SceneObject* CommonTools::PrefabLoader(const std::string& path, SceneObject* parentGo, int order, bool orderSame) {
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    return original ? PrefabLoader::AddCopy(*original, parentGo, order, orderSame) : nullptr;
}

std::string CommonTools::AddPvpPostfix(const std::string& path) {
    if (path.empty()) return path;
    size_t last = path.rfind('_');
    // Only the character behind the last underscore is tested: "hero_01" becomes "hero_pvp_01",
    // while "hero_a" becomes "hero_a_pvp" and "hero" becomes "hero_pvp".
    bool numbered =
        last != std::string::npos && last + 1 < path.size() && path[last + 1] >= '0' && path[last + 1] <= '9';
    return numbered ? path.substr(0, last) + "_pvp" + path.substr(last) : path + "_pvp";
}

SceneObject* CommonTools::LoadModel(int id, Node* parent, float scale, int fashionWeapon, int shenbing, int weapon,
                                    int job, int wing, int) {
    auto row = ConfigDataMgr::Instance().Common().GetModelConfig(id);
    // A missing row gives an empty path, which AddPvpPostfix would also leave empty, and so the
    // result is null without a load.
    std::string path = row ? AddPvpPostfix(row.Get<std::string>("skl")) : "";
    auto original = path.empty() ? nullptr : CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return nullptr;
    SceneObject& model = engine::Instantiate(original->Root());
    // Done before weapon and wing are attached, as each of them sets its own shadow layer from its
    // own model id.
    SetShadowLayer(model, id, "player");
    Attach(model, parent, Vec3(scale));
    LoadWeapon_PVP(&model, fashionWeapon, shenbing, weapon, job);
    LoadWing_PVP(&model, wing, 1);
    if (auto* clips = model.Get<engine::ClipPlayer>()) clips->Play("stand");
    return &model;
}

void CommonTools::LoadWeapon_PVP(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job) {
    AttachWeapon(go, fashionWeapon, shenbing, weapon, job, false);
}

void CommonTools::LoadWeapon(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job) {
    AttachWeapon(go, fashionWeapon, shenbing, weapon, job, true);
}

void CommonTools::LoadWing_PVP(SceneObject* go, int wing, float nScale) {
    if (SceneObject* model = AttachWing(go, wing)) model->GetNode().SetLocalScale(Vec3(nScale));
}

void CommonTools::LoadWing(SceneObject* go, int wing) { AttachWing(go, wing); }

void CommonTools::SetStatuMaterial(SceneObject* go, int) {
    auto original = CoreEntry::gResLoader()->Load<engine::Material>("Material/cs_diaoxa_yin");
    if (!original || !go) return;
    // The renderers share one copy, so later changes to the statue's material don't reach the
    // loaded original.
    auto statue = original->Copy();
    for (auto* renderer : go->GetInTree<engine::MeshRenderer>()) renderer->SetMaterial(statue);
    for (auto* renderer : go->GetInTree<engine::SkinnedRenderer>()) renderer->SetMaterial(statue);
}

Vec3 CommonTools::ServerPosToClient(int posX, int posY) { return CSConverter::ConvertToClientPosition({posX, posY}); }

Vec3 CommonTools::ServerDirToClient(int dir) {
    // Scales the server's number to radians and then to degrees, as a turn about the vertical
    // axis.
    return {0, static_cast<float>(dir) * scaleRatio * engine::degreesPerRadian, 0};
}

float CommonTools::GetTerrainHeight(engine::Vec2 xzPosition) {
    // Looks straight down from a height of 10000 and meets the "ground" layer alone, so other
    // objects in the way don't count. The second coordinate of the input is the world's z.
    auto hit = engine::Physics::Raycast({xzPosition.x, 10000, xzPosition.y}, -engine::upAxis, engine::unlimited,
                                        engine::LayerMask("ground"));
    // 0 also stands for no ground, so a caller can't tell that from ground at height 0.
    return hit ? hit->point.y : 0;
}

}  // namespace Orvex
