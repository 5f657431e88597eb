/*
 * Builds statues from rows of the config and lists the collections of the scene. LoadStatus
 * creates an object named after the row and hands it to Init, which keeps the id, sets up the
 * pedestal and places the whole. ShowModel looks the row up again by that id for the figure's
 * height and pose, so Init has to run first.
 */
#include "client/actors/spawn/StatusObject.h"

#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"

namespace Orvex {

using engine::Vec3;

namespace {

ConfigRow RowOf(int configID) { return ConfigDataMgr::Instance().Actor().GetStatusConfig(configID); }
/// The rows count lengths and angles in tenths.
float Tenths(const ConfigRow& row, const char* column) { return static_cast<float>(row.Get<int>(column)) * 0.1f; }

}  // namespace

void StatusObject::Init(int configId) {
    ConfigID = configId;
    ConfigRow row = RowOf(configId);
    // Without a row the object stays where it was created, with no pedestal; LoadStatus still
    // returns it.
    if (!row) return;
    if (auto seat = CoreEntry::gResLoader()->LoadResource(row.Get<std::string>("nSeatId"))) {
        engine::SceneObject& pedestal = engine::Instantiate(seat->Root());
        Attach(pedestal, &GetNode());
        CommonTools::SetLayer(pedestal, engine::LayerIndex("player"));
    }
    // A posX of 125 puts the statue at 12.5.
    GetNode().SetLocalPosition({Tenths(row, "posX"), Tenths(row, "posY"), Tenths(row, "posZ")});
    GetNode().SetLocalEuler({0, Tenths(row, "nAngle"), 0});
    // One factor for all three axes: an nHint of 15 makes 1.5. The pedestal hangs on this node and
    // grows with it.
    GetNode().SetLocalScale(Vec3(Tenths(row, "nHint")));
}

void StatusObject::ShowModel(int modelId, int fashionWeapon, int shenbing, int weapon, int wing, int job) {
    // The old figure goes before the new one is loaded, so a failed load leaves the pedestal
    // empty.
    if (m_ModelGo) engine::Destroy(*m_ModelGo);
    m_ModelGo = CommonTools::LoadModel(modelId, &GetNode(), 1, fashionWeapon, shenbing, weapon, job, wing, 0);
    if (!m_ModelGo) return;
    ConfigRow row = RowOf(ConfigID);
    m_ModelGo->GetNode().SetLocalPosition({0, Tenths(row, "nHeight"), 0});
    if (auto* clips = m_ModelGo->Get<engine::ClipPlayer>()) clips->Play(row.Get<std::string>("nActionId"));
}

void StatusObject::Describe(engine::TypeBuilder<StatusObject>& type) {
    type.Method<&StatusObject::Init>()
        .Method<&StatusObject::ShowModel>()
        .Property<&StatusObject::ConfigID>()
        .Property<&StatusObject::MdodelGo>();
}

engine::Component* CommonTools::LoadStatus(int configId) {
    auto& statue = engine::SceneObject::Create("Status" + std::to_string(configId)).Add<StatusObject>();
    statue.Init(configId);
    return &statue;
}

std::vector<int64_t> CommonTools::GetCollectID() {
    std::vector<int64_t> ids;
    // Empty entries are skipped, so there may be fewer ids than collections.
    for (const auto& thing : CoreEntry::gEntityMgr()->GetAllCollections())
        if (thing) ids.push_back(thing->serverID);
    return ids;
}

}  // namespace Orvex
