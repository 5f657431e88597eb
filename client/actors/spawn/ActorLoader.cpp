/*
 * Builds actors from the records that the server sends when something enters the scene. Each
 * loader finds a config row or model id, creates the object, fills in its attributes and registers
 * it with the actor manager; null comes back when a needed row or the model is missing. Most
 * actors are made by Enter in one go. Pets, carts and patrols take the two steps MakeModel and
 * Become, because some of their values must be there before their life begins. Load events are
 * raised after registration, so listeners can find the actor by id.
 */
#include "client/actors/spawn/ActorLoader.h"

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/spawn/ActorMsgMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/Arrival.h"
#include "client/actors/states/TranformMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/net/records/Scene.h"
#include "client/world/MapMgr.h"
#include "client/world/cutscene/StoryTools.h"
#include "engine/core/Describe.h"
#include "engine/text/Split.h"

namespace Orvex {

using engine::SceneObject;

namespace {

ObjectDataConfig& Rows() { return ConfigDataMgr::Instance().Actor(); }

// Called once the attributes are filled in, because from here on other code can find the actor.
SceneObject* Register(CActorObject& actor) {
    CoreEntry::gActorMgr()->AddActorObj(&actor);
    return &actor.Owner();
}

/// The part of "101#102#103" for that job, from 1; 0 without one.
int ModelOfJob(std::string_view models, int job) {
    // Job 2 picks "102" from "101#102#103"; job 4 gives 0, as does a part that isn't a number.
    // Jobs count from 1, and LoadPet turns away job 0 before it comes here.
    auto parts = engine::Split(models, '#');
    return job <= std::ssize(parts) ? ParseNumber<int>(parts[static_cast<size_t>(job - 1)]).value_or(0) : 0;
}

/// Carts and patrols: they look and move like players, and the server tells where to. `init` runs before the life
/// begins, for what its HP bar shows.
template <class Init>
SceneObject* EnterMechanic(const Arrival& arrival, float speed, Init init) {
    // The model is made first and then becomes a COtherPlayer, which leaves room for `init` to set
    // the name and health before the life begins.
    SceneObject* model = MakeModel(arrival);
    if (!model) return nullptr;
    auto& actor = Become<COtherPlayer>(*model, arrival, [&](COtherPlayer& other) { init(other, *other.m_BaseAttr); });
    // The object's own agent is stopped so that it doesn't compete with the movement that the
    // server dictates.
    StopAgent(*model);
    // Set after Become, since the actor is created as another player and has to be told apart from
    // real ones afterwards.
    actor.m_ActorType = AT_MECHANICS;
    actor.m_BaseAttr->SetSpeed(speed);
    actor.SetSpeed(speed);
    return Register(actor);
}

/// As the scripts call it: the model itself, or a copy.
engine::Any LoadModel(int id, bool isprefab, bool ui, bool isPvp) {
    // With isprefab the caller receives the shared template, so changes to it can show in later
    // copies; otherwise it gets an object of its own.
    if (isprefab) return ActorLoader::LoadModelTemplate(id, ui, isPvp);
    return ActorLoader::LoadModelObject(id, ui, isPvp);
}

}  // namespace

// Combines two sources: the row gives model, scale, name and level, while the record gives the id,
// the place, the faction and the owner.
SceneObject* ActorLoader::LoadMonster(const MsgData_sSceneObjectEnterMonster& record) {
    ConfigRow row = Rows().GetMonsterConfig(record.ConfigID);
    if (!row) return nullptr;
    auto* monster = Enter<CMonsterObject>({.serverID = record.Guid,
                                           .configID = record.ConfigID,
                                           .modelID = row.Get<int>("modelId"),
                                           .place = PlaceOf(record),
                                           .scale = row.Get<float>("scale"),
                                           .otherwise = DefaultModel::Monster});
    if (!monster) return nullptr;
    // Comes before the name and level, so the values from the row have the last word.
    monster->InitAttr(record);
    monster->m_BaseAttr->mName = row.Get<std::string>("name");
    monster->m_BaseAttr->SetLevel(row.Get<int>("level"));
    monster->mFaction = record.Faction;
    monster->mBelongType = record.BelongType;
    monster->mBelongID = record.BelongID;
    SceneObject* model = Register(*monster);
    StoryTriggerOnBossBorn::CheckRegister();
    // The bar is created with true only for a boss whose row has hpNormal 1; other monsters get
    // none here.
    if (monster->m_ActorType == AT_BOSS && row.Get<int>("hpNormal") == 1) monster->mHealth->OnCreateHPBar(true);

    // The event carries both the scene object and the actor. The cast to CActorObject fixes the
    // type under which listeners take it out of objParameter.
    EventParameterPtr parameter = EventParameter::Get();
    parameter->goParameter = model;
    parameter->objParameter = static_cast<CActorObject*>(monster);
    Raise(GE_MONSTER_LOADED, parameter);
    return model;
}

SceneObject* ActorLoader::LoadNPC(const MsgData_sSceneObjectEnterNPC& record) {
    ConfigRow row = Rows().GetNPCConfig(record.ConfigID);
    if (!row) return nullptr;
    auto* npc = Enter<CNpcObject>({.serverID = record.Guid,
                                   .configID = record.ConfigID,
                                   .modelID = row.Get<int>("look"),
                                   .place = PlaceOf(record),
                                   .scale = row.Get<float>("scale"),
                                   .otherwise = DefaultModel::NPC});
    if (!npc) return nullptr;
    npc->m_BaseAttr->mName = row.Get<std::string>("name");
    // An NPC gets a maximum health of 1, set before its bar is created.
    npc->m_BaseAttr->SetMaxHP(1);
    npc->mHealth->OnCreateHPBar(false);
    return Register(*npc);
}

SceneObject* ActorLoader::LoadPet(const MsgData_sSceneObjectEnterPet& record) {
    ConfigRow row = ConfigDataMgr::Instance().HeroConfig().GetHeroConfig(record.ConfigID);
    // Job 0 would give no valid part of the model list, so such a pet isn't loaded.
    if (!row || record.Job == 0) return nullptr;
    const bool isOwn = record.Owner == PlayerData::Instance().RoleID;
    // Pets of others are made simple while IsPKShow holds; the player's own keeps its full model.
    const Arrival arrival{.serverID = record.Guid,
                          .configID = record.ConfigID,
                          .modelID = ModelOfJob(row.Get<std::string>("model"), record.Job),
                          .place = PlaceOf(record),
                          .scale = row.Get<float>("scale"),
                          .isSimple = !isOwn && MapMgr::Instance().IsPKShow(),
                          .otherwise = DefaultModel::Pet};
    SceneObject* model = MakeModel(arrival);
    if (!model) return nullptr;
    StopAgent(*model);
    // The master and the star level are set inside the callback, before the pet's life begins, so
    // its first steps already know whom it belongs to.
    auto& pet = Become<CPetObject>(*model, arrival, [&](CPetObject& begun) {
        begun.SetMaster(record.Owner);
        begun.m_starlevel = record.Level;
    });
    // The record gives the speed in the server's units, so it is converted before the pet uses it.
    pet.InitSpeed(CommonTools::ServerValueToClient(static_cast<float>(record.Speed)));
    Register(pet);
    Raise(GE_PET_LOAD_OVER, EventParameter::Get(record.Guid));
    return model;
}

// Chooses the model in three steps, the later ones winning: clothes, wedding dress, morph. The
// rest of the looks follow over the next frames in ChangeOtherPlayerShow.
SceneObject* ActorLoader::LoadOtherPlayer(const MsgData_sSceneObjectEnterHuman& humanStruct) {
    using Human = MsgData_sSceneObjectEnterHuman;
    const auto& es = humanStruct;
    // WeddingId is used directly as a model id. Fashion counts only while FashionState is 0, the
    // same rule as in ChangeOtherPlayerShow.
    int modelID = es.WeddingId
                      ? es.WeddingId
                      : GetClothesModelID(es.FashionState ? 0 : es.FashionDress, es.Dress, es.Prof, es.EquipStarMin);
    // Stays 0 unless a morph row supplies a scale.
    float scale = 0;
    if (es.ChangeID) {
        // The player is noted as morphed even when no row is found; the model then stays that of
        // the clothes or the wedding dress.
        CoreEntry::gMorphMgr()->SetInMorph(es.Guid);
        if (ConfigRow morph = Rows().GetChangeConfig(static_cast<int>(es.ChangeID))) {
            modelID = morph.Get<int>("model_id");
            scale = morph.Get<float>("scale");
        }
    }
    auto* player = Enter<COtherPlayer>({.serverID = es.Guid,
                                        .configID = modelID,
                                        .modelID = modelID,
                                        .place = PlaceOf(es),
                                        .scale = scale,
                                        .isSimple = MapMgr::Instance().IsPKShow(),
                                        .otherwise = DefaultModel::Player,
                                        .otherwiseFor = es.Prof});
    if (!player) return nullptr;
    player->mFaction = es.Faction;
    // Runs before registration and before the health bar is created, so both find the attributes
    // in place.
    player->InitAttr(es);
    SceneObject* model = Register(*player);
    StopAgent(*model);
    player->mHealth->OnCreateHPBar(false);
    auto scene = CoreEntry::gSceneObjMgr();
    // The dressing routine outlives this call and can't keep the reference. It shares the scene's
    // stored record if that is one of a human, and otherwise gets a copy of its own.
    auto kept = std::dynamic_pointer_cast<const Human>(scene ? scene->GetEntityData(es.Guid) : nullptr);
    StartRoutine(ChangeOtherPlayerShow(*player, kept ? kept : std::make_shared<const Human>(es)));
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = player;
    Raise(GE_OTHERPLAYER_LOAD_OVER, parameter);
    return model;
}

SceneObject* ActorLoader::LoadBiaoChe(const MsgData_sSceneObjectEnterBiaoChe& record) {
    // A repeated record returns the cart that is already there, without updating it, so the same
    // id doesn't appear twice.
    if (auto* known = CoreEntry::gActorMgr()->GetPlayerActorByServerID(record.Guid)) return &known->Owner();
    ConfigRow row = LuaDataConfig::Instance().GetRowData("t_kuafubiaoche", record.DartID);
    if (!row) return nullptr;
    const int modelID = row.Get<int>("model");
    return EnterMechanic({.serverID = record.Guid,
                          .configID = modelID,
                          .modelID = modelID,
                          .place = PlaceOf(record),
                          .otherwise = DefaultModel::BiaoChe},
                         CommonTools::ServerValueToClient(static_cast<float>(record.Speed)),
                         [&](COtherPlayer& cart, BaseAttr& attr) {
                             cart.mFaction = record.Camp;
                             // The maximum comes from the row and the current health from the
                             // record. The maximum goes first, so the current value isn't measured
                             // against an older one.
                             attr.SetMaxHP(row.Get<int64_t>("hp"));
                             attr.SetCurHP(record.HP);
                             attr.SetLevel(record.Level);
                             attr.mName = LocalizeDocument::GetDoc(6590, UiUtil::GetNetString(record.LeaderName));
                         });
}

SceneObject* ActorLoader::LoadPatrol(const MsgData_sSceneObjectEnterPatrolObj& record) {
    // As with carts, a patrol that is already known is returned as it is.
    if (auto* known = CoreEntry::gActorMgr()->GetPlayerActorByServerID(record.Guid)) return &known->Owner();
    ConfigRow row = LuaDataConfig::Instance().GetRowData("t_patrol", record.ConfigID);
    if (!row) return nullptr;
    const int modelID = row.Get<int>("modelid");
    // The speed comes from the row and is used unconverted, while that of a cart comes from the
    // record in the server's units.
    return EnterMechanic({.serverID = record.Guid,
                          .configID = modelID,
                          .modelID = modelID,
                          .place = PlaceOf(record),
                          .otherwise = DefaultModel::Patrol},
                         row.Get<float>("speed"), [&](COtherPlayer&, BaseAttr& attr) {
                             // Both names go into the text as a single argument joined by "&", so
                             // the text has one slot for the pair.
                             attr.mName = LocalizeDocument::GetDoc(19216, UiUtil::GetNetString(record.ManName) + "&" +
                                                                              UiUtil::GetNetString(record.WomanName));
                         });
}

// The free function LoadModel is listed under the name LoadModelObject, so callers by that name
// pass isprefab to choose between template and copy, unlike callers of the C++ method of the same
// name.
void ActorLoader::Describe(engine::TypeBuilder<ActorLoader>& type) {
    type.Method<&ActorLoader::GetClothesModelID>()
        .Method<&ActorLoader::GetWingModelID>()
        .Method<&ActorLoader::GetWeaponModelID>()
        .Method<&LoadModel>("LoadModelObject")
        .Method<&ActorLoader::RecycleMagicKey>();
}

}  // namespace Orvex
