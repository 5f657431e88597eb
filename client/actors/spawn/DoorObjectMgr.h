#pragma once

#include <vector>

#include "client/actors/spawn/CDoorObject.h"
#include "client/core/GameEvent.h"
#include "engine/core/World.h"

namespace Orvex {

class EventParameter;

/// The doors of the current map. Turns what the doors and the scripts announce into opening and closing, and opens and
/// blocks the map's grid with it.
class DoorObjectMgr final : public engine::WorldModule {
public:
    using Vec3 = engine::Vec3;

    static DoorObjectMgr& Instance() { return engine::World::Current().Module<DoorObjectMgr>(); }
    explicit DoorObjectMgr(engine::World&) {}

    /// Listens, once.
    void Init();
    /// Those of the map that is being entered, in place of the ones before. The grid has to be there.
    void LoadDoors();
    /// Null without one.
    CDoorObject* GetDoor(int configID) const;

    void OnDoorTrigger(GameEvent ge, EventParameter* parameter);
    void OnDoorTriggerChange(GameEvent ge, EventParameter* parameter);
    void OnDoorTriggerState(GameEvent ge, EventParameter* parameter);
    void OnDoorCondition(GameEvent ge, EventParameter* parameter);
    void OnDoorDestroy(GameEvent ge, EventParameter* parameter);

    /// Blocks the ground under a closed door and frees it under an open one.
    void RefreshSceneGrid(const CDoorObject& d) const;
    /// About the vertical axis through the centre, in degrees.
    static Vec3 RotateAround(Vec3 srcPos, Vec3 center, float angle);

    static void Describe(engine::TypeBuilder<DoorObjectMgr>& type);

private:
    void Turn(CDoorObject& door);

    std::vector<engine::Ref<CDoorObject>> m_Doors;
    bool m_IsInit = false;
};

}  // namespace Orvex
