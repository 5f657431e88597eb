#pragma once

#include <array>
#include <optional>

#include "engine/core/World.h"
#include "engine/io/Bytes.h"

namespace Orvex {

class Grid;
class WayPoints;
struct Node;

/// The walkability grid, way points and doors of the current map, and what movement and skills ask of the grid. A map
/// without a grid is an open plane.
class SceneDataMgr final : public engine::WorldModule {
public:
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;

    static SceneDataMgr& Instance() { return engine::World::Current().Module<SceneDataMgr>(); }
    explicit SceneDataMgr(engine::World&) {}

    /// Of the map that is being entered.
    void LoadSceneData(int mapID);

    /// Null without one.
    Grid* SceneGrid() const { return sceneGrid; }
    WayPoints* SceneWayPoint() const { return sceneWayPoint; }
    float NodeSize() const { return nodeSize; }
    float ReciproCalSize() const { return reciprocalSize; }

    /// Places outside the grid are blocked.
    bool IsBlocked(Vec3 pos) const;
    /// The target itself, if one can stand there. Knows the current map alone.
    bool GetNearPoint(int sendID, Vec3 from, Vec3 to, Vec3& dst, float r) const;
    /// The place itself or, where nobody can stand, the nearest one to which a way leads: beside who is in a wall.
    Vec3 StandingPlace(Vec3 from, Vec3 place) const;
    /// How far one gets on the straight way: the middle of the last free cell, at most nine tenths of it. Who can't
    /// take the first step slides along the wall if `useSlide` is set.
    Vec3 LineSegementDection(Vec3 startPos, Vec3 endPos, bool useSlide, bool& isSlide);
    /// The middle of the free cell beside the start that lies nearest to the direction, or the way out of a wall. It
    /// keeps to the direction of the last slide until a straight way is found again.
    Vec3 GetSliderPosition(Vec3 startPos, Vec3 endPos);

    /// East, north-east and on round the cell; null for those outside the grid.
    std::array<Node*, 8> GetNodesBeforeSort(const Node& node) const;
    /// The neighbours to try for a way in that direction, nearest first; null behind the last.
    std::array<Node*, 5> GetNodesByDir(const Node& node, Vec2 dir) const;

private:
    /// False for a map without one.
    bool LoadGrid();
    /// False for bytes that hold no whole grid.
    bool ReadGrid(const engine::Bytes& bytes);
    Vec3 CenterOf(const Node& node, float height) const;

    Grid* sceneGrid = nullptr;
    WayPoints* sceneWayPoint = nullptr;
    float nodeSize = 0, centerOffset = 0, reciprocalSize = 0;
    std::optional<Vec2> reviseDir;  // of the last slide
};

}  // namespace Orvex
