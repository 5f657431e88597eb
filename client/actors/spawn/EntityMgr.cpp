/*
 * Looks after the collections, portals, traps and camps of the client in four separate lists,
 * joins them on request, and announces when a collection is removed by its server id.
 */
#include "client/actors/spawn/EntityMgr.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

// Returns a copy, so the caller may add or remove entities while walking through it. Entries whose
// life is over can be among them and read as empty.
EntityMgr::Entities::Items EntityMgr::GetAllEntities() const {
    Entities::Items all;
    for (const Entities* list : {&m_collections, &m_portals, &m_traps, &m_camps})
        all.insert(all.end(), list->All().begin(), list->All().end());
    return all;
}

bool EntityMgr::RemoveCollectionByServerID(int64_t serverID) {
    // An unknown id finds null, which Remove answers with false, so no event is raised for it.
    // Listeners are told after the removal and no longer find that collection in the list.
    if (!m_collections.Remove(m_collections.ByServerID(serverID))) return false;
    Raise(GE_SC_REMOVE_COLLECTION, EventParameter::Get(serverID));
    return true;
}

// Raises no removal event for the collections that it drops.
void EntityMgr::ClearObjs() {
    for (Entities* list : {&m_collections, &m_portals, &m_traps, &m_camps}) list->Clear();
}

void EntityMgr::Describe(engine::TypeBuilder<EntityMgr>& type) {
    type.Method<&EntityMgr::AddCollection>()
        .Method<&EntityMgr::AddPortal>()
        .Method<&EntityMgr::AddTrap>()
        .Method<&EntityMgr::AddCamp>()
        .Method<&EntityMgr::GetAllCollections>()
        .Method<&EntityMgr::GetAllPortals>()
        .Method<&EntityMgr::GetAllTraps>()
        .Method<&EntityMgr::GetAllCamps>()
        .Method<&EntityMgr::GetAllEntities>()
        .Method<&EntityMgr::GetCollectionByServerID>()
        .Method<&EntityMgr::GetPortalByServerID>()
        .Method<&EntityMgr::GetTrapByServerID>()
        .Method<&EntityMgr::GetCampByServerID>()
        .Method<&EntityMgr::GetCollectionByConfigID>()
        .Method<&EntityMgr::GetPortalByConfigID>()
        .Method<&EntityMgr::RemoveCollectionByServerID>()
        .Method<&EntityMgr::RemovePortalByServerID>()
        .Method<&EntityMgr::RemoveTrapByServerID>()
        .Method<&EntityMgr::RemoveCampByServerID>()
        .Method<&EntityMgr::ClearObjs>();
}

}  // namespace Orvex
