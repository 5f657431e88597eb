/*
 * Reads a map's walkability grid and answers movement questions from it. Loading clears the old
 * pointers, checks the decoded bytes and hands the cells to the shared Grid, then loads way points
 * and doors. A straight move probes along its line, and one that can't leave its first cell may
 * turn to a slide over the neighbouring cells. The direction of the last slide is kept between
 * calls, so their order matters.
 */
#include "client/world/SceneDataMgr.h"

#include <cmath>
#include <cstring>
#include <limits>

#include "client/actors/pathfinding/Grid.h"
#include "client/actors/pathfinding/WayPoints.h"
#include "client/actors/spawn/DoorObjectMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/BaseTool.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/MapMgr.h"

namespace Orvex {

using engine::Vec2;
using engine::Vec3;

namespace {

// The neighbours of a cell, against the clock from the east.
constexpr std::array<std::pair<int, int>, 8> around = {
    {{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}}};

/// Which neighbours a slide tries, by the signs of the direction and by the axis on which it goes further.
struct SlideOrder {
    int x, z;
    int longer;  // 1: x, -1: z, 0: neither
    std::array<uint8_t, 5> neighbours;
};
// Has a row for each of the sixteen combinations that OrderFor can build from a direction that
// isn't zero. The numbers index `around`; the three cells facing away are left out.
constexpr SlideOrder slideOrders[] = {
    {0, 1, -1, {2, 1, 3, 0, 4}},   {0, -1, -1, {6, 5, 7, 4, 0}}, {1, 0, 1, {0, 1, 7, 2, 6}},
    {-1, 0, 1, {4, 5, 3, 6, 2}},   {1, 1, 1, {0, 1, 2, 7, 3}},   {1, 1, 0, {1, 0, 2, 7, 3}},
    {1, 1, -1, {2, 1, 0, 3, 7}},   {1, -1, 1, {0, 7, 6, 1, 5}},  {1, -1, 0, {7, 0, 6, 1, 5}},
    {1, -1, -1, {6, 7, 0, 5, 1}},  {-1, 1, 1, {4, 3, 2, 5, 1}},  {-1, 1, 0, {3, 4, 2, 5, 1}},
    {-1, 1, -1, {2, 3, 4, 1, 5}},  {-1, -1, 1, {4, 5, 6, 3, 7}}, {-1, -1, 0, {5, 4, 6, 3, 7}},
    {-1, -1, -1, {6, 5, 4, 7, 3}},
};

std::array<uint8_t, 5> OrderFor(Vec2 dir) {
    auto sign = [](float value) { return value > 0.00001f ? 1 : value < -0.00001f ? -1 : 0; };
    const int x = sign(dir.x), z = sign(dir.y);
    const float length = std::abs(dir.x), width = std::abs(dir.y);
    // (3, 1) gives x = 1, z = 1, longer = 1 and so the order 0, 1, 2, 7, 3: east, north-east,
    // north, south-east, north-west.
    const int longer = x == 0 ? -1 : z == 0 ? 1 : length > width ? 1 : length < width ? -1 : 0;
    for (const SlideOrder& order : slideOrders)
        if (order.x == x && order.z == z && order.longer == longer) return order.neighbours;
    return {};
}

template <class T>
T ReadAt(const engine::Bytes& bytes, size_t at) {
    // Copied instead of read through a cast pointer, since the bytes need not be aligned for T.
    // The caller checks the length.
    T value;
    std::memcpy(&value, bytes.data() + at, sizeof(T));
    return value;
}

}  // namespace

void SceneDataMgr::LoadSceneData(int) {
    // Cleared first, so that after a failed load IsBlocked treats the map as open instead of
    // asking the last one's grid.
    sceneGrid = nullptr;
    sceneWayPoint = nullptr;
    // Who asks the grid itself must not meet the last map's walls.
    if (!LoadGrid()) return Grid::Instance().Init(0, 0, 1);
    sceneGrid = &Grid::Instance();
    sceneWayPoint = &WayPoints::Instance();
    sceneWayPoint->LoadWayPoints(MapMgr::Instance().EnterMapId);
    DoorObjectMgr::Instance().Init();
    DoorObjectMgr::Instance().LoadDoors();
}

bool SceneDataMgr::LoadGrid() {
    const MapRow* map = MapMgr::Instance().Map();
    if (!map) return false;
    const std::string path = "Data/MapData/" + map->path;
    auto asset = CoreEntry::gResLoader()->Load<engine::TextAsset>(path);
    if (!asset) return false;
    if (ReadGrid(CommonTools::TextDecode(asset->Bytes()))) return true;
    LogMgr::LogError("The grid {0} is damaged", path);
    return false;
}

// Twelve bytes that nobody needs, the extent of the map as two 16-bit numbers, the size of a cell, and a byte for each
// cell: 0 where one can walk.
bool SceneDataMgr::ReadGrid(const engine::Bytes& bytes) {
    constexpr size_t extentAt = 12, sizeAt = 16, cellsAt = 20;
    if (bytes.size() < cellsAt) return false;
    const auto size = ReadAt<float>(bytes, sizeAt);
    const float cellsPerUnit = 1 / size;
    // An extent of 100 with cells of 0.5 gives 2 cells per unit and so 200 columns; part of a cell
    // at the edge is cut off.
    const float columns = std::trunc(static_cast<float>(ReadAt<int16_t>(bytes, extentAt)) * cellsPerUnit);
    const float rows = std::trunc(static_cast<float>(ReadAt<int16_t>(bytes, extentAt + 2)) * cellsPerUnit);
    constexpr float mostCells = std::numeric_limits<int16_t>::max();
    auto fits = [](float count) { return count >= 1 && count <= mostCells; };
    // Must come before the casts to int, which are undefined for values out of range. Testing
    // !(size > 0) turns away NaN as well as zero and negative sizes.
    if (!(size > 0) || !fits(columns) || !fits(rows)) return false;
    const int width = static_cast<int>(columns), height = static_cast<int>(rows);
    // 200 by 200 cells need 40,000 bytes behind the header's 20. The subtraction can't wrap,
    // because shorter input was refused above.
    if (bytes.size() - cellsAt < static_cast<size_t>(width) * static_cast<size_t>(height)) return false;

    nodeSize = size;
    centerOffset = size * 0.5f;
    reciprocalSize = cellsPerUnit;
    Grid::Instance().Init(width, height, size, bytes.data() + cellsAt);
    return true;
}

bool SceneDataMgr::IsBlocked(Vec3 pos) const {
    if (!sceneGrid) return false;
    const Node* node = sceneGrid->GetNodesNearPoint(pos.x, pos.z);
    return !node || !node->canWalk;
}

bool SceneDataMgr::GetNearPoint(int sendID, Vec3, Vec3 to, Vec3& dst, float) const {
    dst = to;
    if (sendID != MapMgr::Instance().EnterMapId) {
        LogMgr::LogWarning("场景数据目前使用当前场景，应该改成sendID对应的数据");
        return true;
    }
    if (!IsBlocked(to)) return true;
    dst = Vec3(0);
    return false;
}

Vec3 SceneDataMgr::StandingPlace(Vec3 from, Vec3 place) const {
    // A blocked answer implies a grid, which is why sceneGrid is used below without a test.
    if (!IsBlocked(place)) return place;
    const Node* beside = sceneGrid->WayOut(*sceneGrid->GetNodeByPosition(place), sceneGrid->GetNodeByPosition(from));
    return beside ? CenterOf(*beside, place.y) : place;
}

Vec3 SceneDataMgr::CenterOf(const Node& node, float height) const {
    // The node's position is a corner of the cell, and its y is the world's z: a cell of size 0.5
    // at (10, 4) has its middle at (10.25, height, 4.25).
    return {node.position.x + centerOffset, height, node.position.y + centerOffset};
}

Vec3 SceneDataMgr::LineSegementDection(Vec3 startPos, Vec3 endPos, bool useSlide, bool& isSlide) {
    if (!sceneGrid) return startPos;
    const Node* start = sceneGrid->GetNodesNearPoint(startPos.x, startPos.z);
    const Node* reached = start;
    // From x = 0 to x = 10 the probes stand at 1 to 9. If the one at 5 is the first blocked, the
    // result is the middle of the cell that holds 4.
    const Vec3 step = (endPos - startPos) / 10.0f;
    for (int i = 1; i <= 9; ++i) {
        const Vec3 probe = startPos + step * static_cast<float>(i);
        const Node* next = sceneGrid->GetNodesNearPoint(probe.x, probe.z);
        if (!next || !next->canWalk) break;
        reached = next;
    }
    // Also true when the move is too short to leave the start cell, not just when a wall stops it.
    isSlide = useSlide && reached == start;
    if (isSlide) return GetSliderPosition(startPos, endPos);
    reviseDir.reset();
    return reached ? CenterOf(*reached, startPos.y) : startPos;
}

Vec3 SceneDataMgr::GetSliderPosition(Vec3 startPos, Vec3 endPos) {
    const Node* node = sceneGrid ? sceneGrid->GetNodesNearPoint(startPos.x, startPos.z) : nullptr;
    if (!node) return startPos;
    // While a slide lasts, its own direction replaces the wanted one, so that the mover goes on
    // along the wall instead of turning back.
    for (const Node* next :
         GetNodesByDir(*node, reviseDir.value_or(Vec2(endPos.x - startPos.x, endPos.z - startPos.z)))) {
        if (!next || !next->canWalk) continue;
        const Vec3 place = CenterOf(*next, startPos.y);
        reviseDir = Vec2(place.x - startPos.x, place.z - startPos.z);
        return place;
    }
    // A door may have closed over who stands there.
    const Node* out = node->canWalk ? nullptr : sceneGrid->WayOut(*node);
    return out ? CenterOf(*out, startPos.y) : startPos;
}

std::array<Node*, 8> SceneDataMgr::GetNodesBeforeSort(const Node& node) const {
    std::array<Node*, 8> neighbours{};
    if (!sceneGrid) return neighbours;
    for (size_t i = 0; i < around.size(); ++i)
        neighbours[i] = sceneGrid->At(node.x + around[i].first, node.y + around[i].second);
    return neighbours;
}

std::array<Node*, 5> SceneDataMgr::GetNodesByDir(const Node& node, Vec2 dir) const {
    const std::array<Node*, 8> neighbours = GetNodesBeforeSort(node);
    std::array<Node*, 5> sorted{};
    size_t count = 0;
    for (uint8_t index : OrderFor(dir))
        if (neighbours[index]) sorted[count++] = neighbours[index];
    return sorted;
}

// With sliding off, a call on a map with a grid also drops the slide direction kept in the shared
// SceneDataMgr.
Vec3 BaseTool::GetLineReachablePos(Vec3 srcPos, Vec3 dstPos) {
    bool isSlide = false;
    return SceneDataMgr::Instance().LineSegementDection(srcPos, dstPos, false, isSlide);
}

bool BaseTool::CanMoveToPos(Vec3 curPos, Vec3 nextPos, float) {
    const Vec3 next(nextPos.x, curPos.y, nextPos.z);
    // Staying put is allowed even in a blocked cell; the height was levelled above so that it
    // doesn't count as movement.
    return engine::Approximately(curPos, next) || !SceneDataMgr::Instance().IsBlocked(next);
}

}  // namespace Orvex
