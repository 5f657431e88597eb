/*
 * Shows the area of a spawn wave or spawn zone as a rectangle while it is selected in the editor.
 * Both markers hide it at the start and update it in every FrameStep. The rectangle is a
 * RectangleZone on the marker's own object; without one, nothing happens.
 */
#include "client/actors/spawn/SpawnMarkers.h"

#include "client/actors/pathfinding/RectangleZone.h"
#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

using engine::Vec3;

namespace {

void HideZone(const engine::Component& marker) {
    if (auto* zone = marker.Owner().Get<RectangleZone>()) zone->Hide();
}

void ShowZone(const engine::Component& marker, bool isShown, Vec3 corner, Vec3 other) {
    auto* zone = marker.Owner().Get<RectangleZone>();
    if (!zone) return;
    zone->SetShowState(isShown);
    // Corners are passed on only while shown and only when one differs, so an unchanged zone is
    // not set anew each frame. Changes made while hidden arrive once it is shown.
    if (isShown && (zone->minPoint != corner || zone->maxPoint != other)) zone->SetZonePoint(corner, other);
}

}  // namespace

void SpawnWave::OnStart() { HideZone(*this); }
void SpawnWave::FrameStep() {
    // Only a ZONE trigger uses the arguments as corners: 1 to 6 would give (1, 2, 3) and (4, 5,
    // 6).
    ShowZone(*this, selectInEditor && triggerType == WTC_TYPE::ZONE, {arg1, arg2, arg3}, {arg4, arg5, arg6});
}

void SpawnZone::OnStart() { HideZone(*this); }
void SpawnZone::FrameStep() { ShowZone(*this, selectInEditor, minimumPos, maximumPos); }

void SpawnWave::Describe(engine::TypeBuilder<SpawnWave>& type) {
    type.Field<&SpawnWave::sequence>()
        .Field<&SpawnWave::triggerType>()
        .Field<&SpawnWave::turbulenceTime>()
        .Field<&SpawnWave::loopType>()
        .Field<&SpawnWave::loopMonsterID>()
        .Field<&SpawnWave::loopMonsterIntervalTime>()
        .Field<&SpawnWave::loopTimeRange>()
        .Field<&SpawnWave::arg1>()
        .Field<&SpawnWave::arg2>()
        .Field<&SpawnWave::arg3>()
        .Field<&SpawnWave::arg4>()
        .Field<&SpawnWave::arg5>()
        .Field<&SpawnWave::arg6>()
        .Field<&SpawnWave::selectInEditor>();
}

void SpawnZone::Describe(engine::TypeBuilder<SpawnZone>& type) {
    type.Field<&SpawnZone::zoneID>()
        .Field<&SpawnZone::doorID>()
        .Field<&SpawnZone::minimumPos>()
        .Field<&SpawnZone::maximumPos>()
        .Field<&SpawnZone::selectInEditor>();
}

}  // namespace Orvex
