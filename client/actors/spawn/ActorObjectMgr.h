#pragma once

#include "client/actors/entity/CActorObject.h"
#include "client/actors/spawn/EntityList.h"

namespace Orvex {

class CPlayerObject;

/// All living actors of the current map. Who leaves is taken out by who ends its life.
class ActorObjectMgr final : public engine::Component {
public:
    using Actors = EntityList<CActorObject>;

    /// Into the list of its kind, unless it is there.
    void AddActorObj(CActorObject* actor);
    /// The local player; null before it was loaded. Stays when it leaves its list.
    CPlayerObject* MainPlayer() const;
    void SetMainPlayer(CPlayerObject* player);

    // Null without one. Robots have no server id, and are found by entity id alone.

    CActorObject* GetActorByServerID(int64_t serverID) const;
    CActorObject* GetPlayerActorByServerID(int64_t serverID) const { return m_players.ByServerID(serverID); }
    CActorObject* GetMonsterActorByServerID(int64_t serverID) const { return m_monsters.ByServerID(serverID); }
    CActorObject* GetNPCActorByServerID(int64_t serverID) const { return m_npcs.ByServerID(serverID); }
    CActorObject* GetPetActorByServerID(int64_t serverID) const { return m_pets.ByServerID(serverID); }
    CActorObject* GetActorByEntityID(int entityID) const;
    CActorObject* GetPlayerActorByEntityID(int entityID) const { return m_players.ByEntityID(entityID); }
    CActorObject* GetMonsterActorByEntityID(int entityID) const { return m_monsters.ByEntityID(entityID); }
    CActorObject* GetNPCActorByEntityID(int entityID) const { return m_npcs.ByEntityID(entityID); }
    CActorObject* GetPetActorByEntityID(int entityID) const { return m_pets.ByEntityID(entityID); }
    CActorObject* GetRobotActorByEntityID(int entityID) const { return m_robots.ByEntityID(entityID); }
    /// A monster, an NPC or a pet; the main player for 0.
    CActorObject* GetActorByConfigID(int cfgid) const;
    CActorObject* GetBoss() const;

    /// Players, monsters, NPCs, pets and robots; a list of the caller's own.
    Actors::Items GetAllActors() const;
    // The live lists: who recycles actors on the way walks a copy.
    const Actors::Items& GetAllPlayerActors() const { return m_players.All(); }
    const Actors::Items& GetAllMonsterActors() const { return m_monsters.All(); }
    const Actors::Items& GetAllNPCActors() const { return m_npcs.All(); }
    const Actors::Items& GetAllPetActors() const { return m_pets.All(); }
    const Actors::Items& GetAllRobotActors() const { return m_robots.All(); }

    // The first one found; true when there was one. Never a robot.

    /// By its server id.
    bool RemoveActor(const CActorObject& actor);
    bool RemoveActorByServerID(int64_t serverID);
    bool RemovePlayerActorByServerID(int64_t id) { return m_players.Remove(m_players.ByServerID(id)); }
    bool RemoveMonsterActorByServerID(int64_t id) { return m_monsters.Remove(m_monsters.ByServerID(id)); }
    bool RemoveNPCActorByServerID(int64_t id) { return m_npcs.Remove(m_npcs.ByServerID(id)); }
    bool RemovePetActorByServerID(int64_t id) { return m_pets.Remove(m_pets.ByServerID(id)); }
    bool RemoveActorByEntityID(int entityID);
    bool RemovePlayerActorByEntityID(int id) { return m_players.Remove(m_players.ByEntityID(id)); }
    bool RemoveMonsterActorByEntityID(int id) { return m_monsters.Remove(m_monsters.ByEntityID(id)); }
    bool RemoveNPCActorByEntityID(int id) { return m_npcs.Remove(m_npcs.ByEntityID(id)); }
    bool RemovePetActorByEntityID(int id) { return m_pets.Remove(m_pets.ByEntityID(id)); }
    /// Empties the lists. Recycles nobody, and keeps the main player.
    void ClearActor();

    /// The server line changes: all but the main player go.
    void OnSwitchLineClear();
    /// The main player selects the nearest enemy.
    void AutoSelectTarget(float distance);

    // How many effects of hits may be seen at once, in real time.

    void AddBehitEffectTime(float time);
    /// No more, for now.
    bool BehitEffectLimit() const;

    void OnStart() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<ActorObjectMgr>& type);

private:
    void OnClearnData(GameEvent ge, EventParameter* parameter);

    Actors m_players, m_monsters, m_npcs, m_pets, m_robots;
    engine::LifeRef<CPlayerObject> m_MainPlayer;
    std::vector<double> m_BehitEffectTime;  // when each ends
    int m_BehitEffectLimit = 10;
};

}  // namespace Orvex
