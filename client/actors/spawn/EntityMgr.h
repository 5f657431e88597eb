#pragma once

#include "client/actors/spawn/EntityList.h"

namespace Orvex {

/// What the server places in the current map and isn't alive: things to collect, portals, traps and marks of camps.
class EntityMgr final : public engine::Component {
public:
    using Entities = EntityList<CEntity>;

    // False for one that is listed already.
    bool AddCollection(CEntity& entity) { return m_collections.Add(entity); }
    bool AddPortal(CEntity& entity) { return m_portals.Add(entity); }
    bool AddTrap(CEntity& entity) { return m_traps.Add(entity); }
    bool AddCamp(CEntity& entity) { return m_camps.Add(entity); }

    // The live lists.
    const Entities::Items& GetAllCollections() const { return m_collections.All(); }
    const Entities::Items& GetAllPortals() const { return m_portals.All(); }
    const Entities::Items& GetAllTraps() const { return m_traps.All(); }
    const Entities::Items& GetAllCamps() const { return m_camps.All(); }
    /// A list of the caller's own.
    Entities::Items GetAllEntities() const;

    // Null without one.
    CEntity* GetCollectionByServerID(int64_t serverID) const { return m_collections.ByServerID(serverID); }
    CEntity* GetPortalByServerID(int64_t serverID) const { return m_portals.ByServerID(serverID); }
    CEntity* GetTrapByServerID(int64_t serverID) const { return m_traps.ByServerID(serverID); }
    CEntity* GetCampByServerID(int64_t serverID) const { return m_camps.ByServerID(serverID); }
    CEntity* GetCollectionByConfigID(int configID) const { return m_collections.ByConfigID(configID); }
    CEntity* GetPortalByConfigID(int configID) const { return m_portals.ByConfigID(configID); }

    /// Raises GE_SC_REMOVE_COLLECTION.
    bool RemoveCollectionByServerID(int64_t serverID);
    bool RemovePortalByServerID(int64_t id) { return m_portals.Remove(m_portals.ByServerID(id)); }
    bool RemoveTrapByServerID(int64_t id) { return m_traps.Remove(m_traps.ByServerID(id)); }
    bool RemoveCampByServerID(int64_t id) { return m_camps.Remove(m_camps.ByServerID(id)); }
    /// Empties the lists, and recycles nothing.
    void ClearObjs();

    static void Describe(engine::TypeBuilder<EntityMgr>& type);

private:
    Entities m_collections, m_portals, m_traps, m_camps;
};

}  // namespace Orvex
