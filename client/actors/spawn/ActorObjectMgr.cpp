/*
 * Sorts actors into lists by kind and answers lookups over them. AddActorObj picks the list from
 * the actor's runtime type; lookups and removals across kinds then walk the lists in a fixed order
 * and stop at the first hit. The main player is held in a reference of its own, apart from the
 * lists, so ClearActor does not touch it. Independently of the actors, running hit effects are
 * counted by their end times: AddBehitEffectTime adds one, FrameStep drops those that have run
 * out, and BehitEffectLimit compares the count with the limit that OnStart reads from the
 * settings.
 */
#include "client/actors/spawn/ActorObjectMgr.h"

#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/CRobotPlayer.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

// The first cast that fits decides, so one call puts an actor into one list at most. A null
// pointer fails every cast, and an actor of none of these kinds is left out without a message.
void ActorObjectMgr::AddActorObj(CActorObject* actor) {
    if (dynamic_cast<CPlayerObject*>(actor) || dynamic_cast<COtherPlayer*>(actor))
        m_players.Add(*actor);
    else if (dynamic_cast<CMonsterObject*>(actor))
        m_monsters.Add(*actor);
    else if (dynamic_cast<CNpcObject*>(actor))
        m_npcs.Add(*actor);
    else if (dynamic_cast<CPetObject*>(actor))
        m_pets.Add(*actor);
    else if (dynamic_cast<CRobotPlayer*>(actor))
        m_robots.Add(*actor);
}

CPlayerObject* ActorObjectMgr::MainPlayer() const { return m_MainPlayer.Get(); }
void ActorObjectMgr::SetMainPlayer(CPlayerObject* player) { m_MainPlayer = player; }

// Players come first, then monsters, NPCs and pets; should two kinds share an id, the earlier list
// wins. Robots are not searched.
CActorObject* ActorObjectMgr::GetActorByServerID(int64_t serverID) const {
    for (const Actors* list : {&m_players, &m_monsters, &m_npcs, &m_pets})
        if (CActorObject* actor = list->ByServerID(serverID)) return actor;
    return nullptr;
}

// Same order as by server id, and robots are left out here too; GetRobotActorByEntityID looks
// among them.
CActorObject* ActorObjectMgr::GetActorByEntityID(int entityID) const {
    for (const Actors* list : {&m_players, &m_monsters, &m_npcs, &m_pets})
        if (CActorObject* actor = list->ByEntityID(entityID)) return actor;
    return nullptr;
}

CActorObject* ActorObjectMgr::GetActorByConfigID(int cfgid) const {
    // Id 0 stands for the local player, so the answer may be null here as well. Other players
    // can't be found by config id, as their list is not searched below.
    if (cfgid == 0) return MainPlayer();
    for (const Actors* list : {&m_monsters, &m_npcs, &m_pets})
        if (CActorObject* actor = list->ByConfigID(cfgid)) return actor;
    return nullptr;
}

CActorObject* ActorObjectMgr::GetBoss() const {
    // The static_cast holds because AddActorObj puts nothing but CMonsterObject into m_monsters;
    // whoever fills that list in another way must keep to this. With several bosses the first in
    // the list is returned.
    return m_monsters.First(
        [](const CActorObject& actor) { return static_cast<const CMonsterObject&>(actor).IsBoss(); });
}

ActorObjectMgr::Actors::Items ActorObjectMgr::GetAllActors() const {
    // Gathered into a new container, so adding or removing actors while walking it doesn't disturb
    // the walk. It holds the kinds one after another, robots last.
    Actors::Items all;
    for (const Actors* list : {&m_players, &m_monsters, &m_npcs, &m_pets, &m_robots})
        all.insert(all.end(), list->All().begin(), list->All().end());
    return all;
}

bool ActorObjectMgr::RemoveActor(const CActorObject& actor) { return RemoveActorByServerID(actor.serverID); }

bool ActorObjectMgr::RemoveActorByServerID(int64_t serverID) {
    // Stops at the first list that reports a removal, so one call takes out one actor at most,
    // even if another kind has the same id.
    for (Actors* list : {&m_players, &m_monsters, &m_npcs, &m_pets})
        if (list->Remove(list->ByServerID(serverID))) return true;
    return false;
}

bool ActorObjectMgr::RemoveActorByEntityID(int entityID) {
    for (Actors* list : {&m_players, &m_monsters, &m_npcs, &m_pets})
        if (list->Remove(list->ByEntityID(entityID))) return true;
    return false;
}

// Forgets the running hit effects too, so that BehitEffectLimit counts from zero again.
void ActorObjectMgr::ClearActor() {
    for (Actors* list : {&m_players, &m_monsters, &m_npcs, &m_pets, &m_robots}) list->Clear();
    m_BehitEffectTime.clear();
}

// Touches no list itself: the clearing is left to whoever listens to GE_OBJ_CLEAR.
void ActorObjectMgr::OnSwitchLineClear() {
    LogMgr::WarningLog("OnSwitchLineClearActor");
    Raise(GE_OBJ_CLEAR);
}

void ActorObjectMgr::AutoSelectTarget(float distance) {
    if (CPlayerObject* player = MainPlayer()) player->SelectTarget(player->AutoSelTarget(distance));
}

// Turns a duration into the moment of its end: with the clock at 100 and a time of 1.5, 101.5 is
// stored. The limit isn't checked here, so the caller has to ask BehitEffectLimit beforehand.
void ActorObjectMgr::AddBehitEffectTime(float time) { m_BehitEffectTime.push_back(engine::RealNow() + time); }

bool ActorObjectMgr::BehitEffectLimit() const {
    // Reaching the limit is enough: with 10 allowed, nine entries give false and ten give true. An
    // effect that has run out still counts until the next FrameStep.
    return static_cast<int>(m_BehitEffectTime.size()) >= m_BehitEffectLimit;
}

void ActorObjectMgr::OnStart() {
    CoreEntry::gEventMgr()->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&ActorObjectMgr::OnClearnData>(this),
                                        true);
    // Read once and kept, in place of the default of 10. A setting of 0 or less makes
    // BehitEffectLimit true even with no effect running.
    m_BehitEffectLimit = CommonSetting::Instance().GetIntValue("BEHIT_COUNT_LIMIT");
}

void ActorObjectMgr::FrameStep() {
    if (m_BehitEffectTime.empty()) return;
    // The clock is read once, when the lambda is made, so all entries are measured against the
    // same moment. One that ends exactly now goes as well.
    std::erase_if(m_BehitEffectTime, [now = engine::RealNow()](double end) { return end <= now; });
}

void ActorObjectMgr::OnClearnData(GameEvent, EventParameter*) { ClearActor(); }

void ActorObjectMgr::Describe(engine::TypeBuilder<ActorObjectMgr>& type) {
    type.Property<&ActorObjectMgr::MainPlayer, &ActorObjectMgr::SetMainPlayer>()
        .Method<&ActorObjectMgr::AddActorObj>()
        .Method<&ActorObjectMgr::GetActorByServerID>()
        .Method<&ActorObjectMgr::GetPlayerActorByServerID>()
        .Method<&ActorObjectMgr::GetMonsterActorByServerID>()
        .Method<&ActorObjectMgr::GetNPCActorByServerID>()
        .Method<&ActorObjectMgr::GetPetActorByServerID>()
        .Method<&ActorObjectMgr::GetActorByEntityID>()
        .Method<&ActorObjectMgr::GetPlayerActorByEntityID>()
        .Method<&ActorObjectMgr::GetMonsterActorByEntityID>()
        .Method<&ActorObjectMgr::GetNPCActorByEntityID>()
        .Method<&ActorObjectMgr::GetPetActorByEntityID>()
        .Method<&ActorObjectMgr::GetRobotActorByEntityID>()
        .Method<&ActorObjectMgr::GetActorByConfigID>()
        .Method<&ActorObjectMgr::GetBoss>()
        .Method<&ActorObjectMgr::GetAllActors>()
        .Method<&ActorObjectMgr::GetAllPlayerActors>()
        .Method<&ActorObjectMgr::GetAllMonsterActors>()
        .Method<&ActorObjectMgr::GetAllNPCActors>()
        .Method<&ActorObjectMgr::GetAllPetActors>()
        .Method<&ActorObjectMgr::GetAllRobotActors>()
        .Method<&ActorObjectMgr::RemoveActor>()
        .Method<&ActorObjectMgr::RemoveActorByServerID>()
        .Method<&ActorObjectMgr::RemovePlayerActorByServerID>()
        .Method<&ActorObjectMgr::RemoveMonsterActorByServerID>()
        .Method<&ActorObjectMgr::RemoveNPCActorByServerID>()
        .Method<&ActorObjectMgr::RemovePetActorByServerID>()
        .Method<&ActorObjectMgr::RemoveActorByEntityID>()
        .Method<&ActorObjectMgr::RemovePlayerActorByEntityID>()
        .Method<&ActorObjectMgr::RemoveMonsterActorByEntityID>()
        .Method<&ActorObjectMgr::RemoveNPCActorByEntityID>()
        .Method<&ActorObjectMgr::RemovePetActorByEntityID>()
        .Method<&ActorObjectMgr::ClearActor>()
        .Method<&ActorObjectMgr::OnSwitchLineClear>()
        .Method<&ActorObjectMgr::AutoSelectTarget>()
        .Method<&ActorObjectMgr::AddBehitEffectTime>()
        .Method<&ActorObjectMgr::BehitEffectLimit>();
}

}  // namespace Orvex
