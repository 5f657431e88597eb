/*
 * Keeps the doors of the current map and the walkable cells of its grid in step. LoadDoors builds
 * the doors from the map's row, and after that the listeners set up by Init act on events. Those
 * that turn a door themselves go through Turn, which lets the door act and then rewrites the cells
 * under it. A door that is used up is removed by way of a further event, GE_DOOR_DESTROY.
 */
#include "client/actors/spawn/DoorObjectMgr.h"

#include <algorithm>

#include "client/actors/pathfinding/Grid.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/ParseNumber.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "engine/core/Describe.h"
#include "engine/text/Split.h"

namespace Orvex {

void DoorObjectMgr::Init() {
    // A second set of listeners would turn a door twice for one event, and so leave it as it was.
    if (std::exchange(m_IsInit, true)) return;
    auto listen = [](GameEvent ge, EventFunction function) {
        CoreEntry::gEventMgr()->AddListener(ge, std::move(function), true);
    };
    listen(GE_DOOR_TRIGGER, EventFunction::Of<&DoorObjectMgr::OnDoorTrigger>(this));
    listen(GE_DOOR_CONDITION, EventFunction::Of<&DoorObjectMgr::OnDoorCondition>(this));
    listen(GE_DOOR_DESTROY, EventFunction::Of<&DoorObjectMgr::OnDoorDestroy>(this));
    listen(GE_DOOR_TRIGGER_CHANGE, EventFunction::Of<&DoorObjectMgr::OnDoorTriggerChange>(this));
    listen(GE_DOOR_TRIGGER_STATE, EventFunction::Of<&DoorObjectMgr::OnDoorTriggerState>(this));
}

void DoorObjectMgr::LoadDoors() {
    // Those of the last map would go on blocking the grid of this one.
    for (const auto& door : std::exchange(m_Doors, {}))
        if (door) door->Recycle();
    // Checked after the old doors are gone, so a map without doors doesn't inherit any.
    const MapRow* map = MapMgr::Instance().Map();
    if (!map || map->doors.empty()) return;
    for (std::string_view id : engine::Split(map->doors, '#')) {
        auto& door = engine::SceneObject::Create("Door").Add<CDoorObject>();
        // The list "3#7" gives doors 3 and 7. An entry that can't be read as a number becomes 0.
        door.Init(ParseNumber<int>(id).value_or(0));
        RefreshSceneGrid(door);
        m_Doors.push_back(door);
    }
}

CDoorObject* DoorObjectMgr::GetDoor(int configID) const {
    for (const auto& door : m_Doors)
        if (door && door->ConfigID() == configID) return door.Get();
    return nullptr;
}

// The order matters: the grid is written from the state that the door has after its action.
void DoorObjectMgr::Turn(CDoorObject& door) {
    door.OnAction();
    RefreshSceneGrid(door);
}

void DoorObjectMgr::OnDoorTrigger(GameEvent, EventParameter* parameter) {
    auto* door = parameter ? parameter->objParameter.As<CDoorObject*>() : nullptr;
    if (!door) return;
    Turn(*door);
    // Comes after Turn, since removing the door doesn't touch the grid: its cells keep what was
    // written last.
    if (door->DoorType() == DoorActionType::Destroy) Raise(GE_DOOR_DESTROY, EventParameter::Get(door->ConfigID()));
}

void DoorObjectMgr::OnDoorTriggerChange(GameEvent, EventParameter* parameter) {
    if (CDoorObject* door = parameter ? GetDoor(parameter->intParameter) : nullptr) Turn(*door);
}

// The first number is the door's id, the second the wanted state, 0 for closed and 1 for open. A
// door already in that state is left alone, because Turn would bring it out of it.
void DoorObjectMgr::OnDoorTriggerState(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    const int wanted = parameter->intParameter1;
    if (wanted != static_cast<int>(DoorState::Close) && wanted != static_cast<int>(DoorState::Open)) return;
    CDoorObject* door = GetDoor(parameter->intParameter);
    if (door && static_cast<int>(door->State()) != wanted) Turn(*door);
}

void DoorObjectMgr::OnDoorCondition(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    // A door that is gone after its action leaves the list meanwhile.
    const std::string condition = parameter->stringParameter;
    // Erasing from m_Doors during the loop would invalidate its iterators, so it walks a copy.
    const auto doors = m_Doors;
    for (const auto& door : doors)
        if (door) door->OnConditon(condition);
}

// If two doors share an id, the first in the list goes and the other stays.
void DoorObjectMgr::OnDoorDestroy(GameEvent, EventParameter* parameter) {
    CDoorObject* door = parameter ? GetDoor(parameter->intParameter) : nullptr;
    if (!door) return;
    door->Recycle();
    std::erase(m_Doors, door);
}

void DoorObjectMgr::RefreshSceneGrid(const CDoorObject& d) const {
    Grid* grid = SceneDataMgr::Instance().SceneGrid();
    if (!grid || !d.HasRow()) return;
    const bool canWalk = d.State() == DoorState::Open;
    const Vec3 middle = d.GetNode().Position(), size = d.Size();
    const float r = SceneDataMgr::Instance().ReciproCalSize();
    // Cut to the grid, so a door that reaches past its edge starts or ends at the outermost cell.
    auto cell = [r](float place, int count) { return std::clamp(engine::ToInt(r * place), 0, count - 1); };
    const int left = cell(middle.x - size.x, grid->width), right = cell(middle.x + size.x, grid->width);
    const int near = cell(middle.z - size.z, grid->height), far = cell(middle.z + size.z, grid->height);
    // Turned cells don't lie on those of the grid: steps of half a cell leave none of them out.
    for (int z = 2 * near + 1; z <= 2 * far + 1; ++z) {
        // Odd numbers are the middles of cells, even ones the borders. With cells of 0.5, a door
        // at 5 with a half extent of 1 covers cells 8 to 12, so x runs from 17 to 25 and the
        // places from 4.25 to 6.25.
        for (int x = 2 * left + 1; x <= 2 * right + 1; ++x) {
            const Vec3 place = Vec3(x, 0, z) * (grid->nodeSize / 2);
            const Vec3 turned = RotateAround(place, {middle.x, 0, middle.z}, d.Anlge());
            // Places that have no node after turning are skipped. A cell met several times just
            // gets the same value again.
            if (Node* node = grid->GetNodesNearPoint(turned.x, turned.z)) grid->SetCanWalk(*node, canWalk);
        }
    }
}

// Turns the offset from the centre and adds the centre back. By 180 degrees about (5, 0, 5), the
// point (6, 0, 5) comes to (4, 0, 5).
engine::Vec3 DoorObjectMgr::RotateAround(Vec3 srcPos, Vec3 center, float angle) {
    return center + engine::AngleAxis(angle, engine::upAxis) * (srcPos - center);
}

void DoorObjectMgr::Describe(engine::TypeBuilder<DoorObjectMgr>& type) {
    type.Property<&DoorObjectMgr::Instance>()
        .Method<&DoorObjectMgr::Init>()
        .Method<&DoorObjectMgr::LoadDoors>()
        .Method<&DoorObjectMgr::GetDoor>()
        .Method<&DoorObjectMgr::OnDoorTrigger>()
        .Method<&DoorObjectMgr::OnDoorTriggerChange>()
        .Method<&DoorObjectMgr::OnDoorTriggerState>()
        .Method<&DoorObjectMgr::OnDoorCondition>()
        .Method<&DoorObjectMgr::OnDoorDestroy>()
        .Method<&DoorObjectMgr::RefreshSceneGrid>()
        .Method<&DoorObjectMgr::RotateAround>();
}

}  // namespace Orvex
