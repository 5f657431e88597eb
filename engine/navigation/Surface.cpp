/*
 * Holds the walkable mesh of a baked file and answers questions about it. The constructor checks
 * the file and builds every tile; FindWay and Raycast first tie their points to polygons through
 * SpotAt. Bar, BarBox and Free only queue a change in the tile cache and Note it; the mesh follows
 * at the next Update, so callers run that before they ask. The noted changes also tell agents,
 * through HasChanged, whether their way is touched.
 */
#include "engine/navigation/Surface.h"

#include <recastnavigation/DetourCommon.h>
#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/DetourTileCache.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "engine/core/Layers.h"
#include "engine/io/Digest.h"
#include "engine/navigation/SurfaceFile.h"
#include "engine/physics/Physics.h"

namespace engine {

namespace {

constexpr int mostPolygons = 2048, mostCorners = 256;  // of one way
constexpr Vec3 reach{4, 3, 4};                         // around a point, for the mesh that it belongs to

void Check(bool done) {
    if (!done) throw std::runtime_error("The navigation mesh is damaged");
}

struct Walkable final : dtTileCacheMeshProcess {
    void process(dtNavMeshCreateParams* mesh, unsigned char*, unsigned short* flags) override {
        // The default filter passes over polygons without any flag, so each one gets a flag.
        std::fill_n(flags, mesh->polyCount, uint16_t{1});
    }
};

/// The library goes a little beyond what it asks for: where a region has many neighbours, and behind the last corner.
struct Roomy final : dtTileCacheAlloc {
    void* alloc(size_t size) override { return dtTileCacheAlloc::alloc(size + 8192); }
};

/// As all places of a map are. What is no number isn't.
bool IsNear(const float (&place)[3]) {
    return std::ranges::all_of(place, [](float at) { return std::abs(at) < 1e6f; });
}

/// What the library takes on trust.
bool IsSound(ByteView tile) {
    dtTileCacheLayerHeader head;
    if (tile.size() < sizeof head) return false;
    // Copied out, since the bytes of a file need not be aligned for the header.
    std::memcpy(&head, tile.data(), sizeof head);
    return head.width == walker::tile && head.height == walker::tile && IsNear(head.bmin) && IsNear(head.bmax);
}

template <auto Free>
struct Freed {
    void operator()(auto* thing) const { Free(thing); }
};

float LevelDistance(Vec3 a, Vec3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

/// Nothing solid stands between a place of the mesh and the point, nor around the point.
bool IsOpen(Vec3 place, Vec3 point) {
    constexpr float stepHeight = 0.2f;
    const Vec3 way(point.x - place.x, 0, point.z - place.z);
    const float length = glm::length(way);
    const uint32_t solid = LayerMask("wall") | LayerMask("tree") | LayerMask("water");
    // The ray runs level at the height of the point, because the heights of the mesh are rough.
    // Places that practically coincide need no ray.
    return length < 1e-3f || !Physics::Raycast({place.x, point.y + stepHeight, place.z}, way, length, solid);
}

float DistanceToLeg(Vec2 point, Vec2 from, Vec2 to) {
    const Vec2 leg = to - from;
    const float square = glm::dot(leg, leg);
    // Clamped to the leg's ends: for a leg from (0, 0) to (4, 0) and the point (6, 0), 1.5 becomes
    // 1 and the distance is 2. A leg without length counts as a point.
    const float part = square > 0 ? std::clamp(glm::dot(point - from, leg) / square, 0.0f, 1.0f) : 0;
    return glm::distance(point, from + leg * part);
}

}  // namespace

// The order counts. The cache keeps pointers to memory, layers and walkable, and the query one to
// the mesh; members are destroyed from the last to the first, so each user goes before what it
// uses.
struct Surface::Parts {
    Roomy memory;
    Lz4Layers layers;
    Walkable walkable;
    dtQueryFilter filter;
    std::unique_ptr<dtTileCache, Freed<dtFreeTileCache>> cache{dtAllocTileCache()};
    std::unique_ptr<dtNavMesh, Freed<dtFreeNavMesh>> mesh{dtAllocNavMesh()};
    std::unique_ptr<dtNavMeshQuery, Freed<dtFreeNavMeshQuery>> query{dtAllocNavMeshQuery()};
};

// A point tied to the mesh. Polygon 0 means that none was in reach; isOpen tells whether nothing
// solid lies between the place and the point.
struct Surface::Spot {
    dtPolyRef polygon = 0;
    Vec3 place{0};
    bool isOpen = false;
    float distance = unlimited;
};

// Reads digest, head and then a size and data for each tile, in the order in which Baker wrote
// them. Throws as soon as a check fails.
Surface::Surface(ByteView file) : m_parts(std::make_unique<Parts>()) {
    Check(file.size() >= digestSize + sizeof(SurfaceFile));
    ByteView rest = file.subspan(digestSize);
    Check(Sha256(rest) == AsText(file.first(digestSize)));
    // Copies the next value out and moves on; a file that ends too early throws.
    auto take = [&rest](auto& value) {
        Check(rest.size() >= sizeof value);
        std::memcpy(&value, rest.data(), sizeof value);
        rest = rest.subspan(sizeof value);
    };
    SurfaceFile head;
    take(head);
    constexpr int mostTiles = 1 << 14;
    Check(head.version == SurfaceFile::current && head.tiles > 0 && head.tiles < mostTiles && IsNear(head.origin));

    dtTileCacheParams cut{};
    std::copy_n(head.origin, 3, cut.orig);
    cut.cs = walker::cell, cut.ch = walker::cellHeight;
    cut.width = cut.height = walker::tile;
    cut.walkableHeight = walker::height, cut.walkableRadius = walker::radius, cut.walkableClimb = walker::climb;
    cut.maxSimplificationError = walker::outlineError;
    cut.maxTiles = head.tiles;
    cut.maxObstacles = 1024;
    dtTileCache& cache = *m_parts->cache;
    Check(dtStatusSucceed(cache.init(&cut, &m_parts->memory, &m_parts->layers, &m_parts->walkable)));

    dtNavMeshParams params{};
    std::copy_n(head.origin, 3, params.orig);
    params.tileWidth = params.tileHeight = walker::tile * walker::cell;
    // For 300 tiles this gives 9 bits, so room for 512 tiles of 8192 polygons each. The limit on
    // tiles keeps bits at 14 or less, which leaves at least 256 polygons to a tile.
    int bits = 0;  // of a tile's number; the library has 22 for both
    while (1 << bits < head.tiles) ++bits;
    params.maxTiles = 1 << bits;
    params.maxPolys = 1 << (22 - bits);
    Check(dtStatusSucceed(m_parts->mesh->init(&params)));
    for (int i = 0; i < head.tiles; ++i) {
        int32_t size = 0;
        take(size);
        Check(size > 0 && rest.size() >= static_cast<size_t>(size) && IsSound(rest.first(static_cast<size_t>(size))));
        // The cache needs its own copy, as it keeps the tile beyond this call. It frees the data
        // itself, which is why it comes from dtAlloc.
        auto* data = static_cast<unsigned char*>(dtAlloc(static_cast<size_t>(size), DT_ALLOC_PERM));
        std::memcpy(data, rest.data(), static_cast<size_t>(size));
        rest = rest.subspan(static_cast<size_t>(size));
        dtCompressedTileRef tile = 0;
        Check(dtStatusSucceed(cache.addTile(data, size, DT_COMPRESSEDTILE_FREE_DATA, &tile)));
        Check(dtStatusSucceed(cache.buildNavMeshTile(tile, m_parts->mesh.get())));
    }
    // Nodes of one search. When they run out, the way leads only as far as the nearest place
    // found.
    constexpr int searched = 8192;
    Check(dtStatusSucceed(m_parts->query->init(m_parts->mesh.get(), searched)));
}

// Stands here because Parts has to be complete where its pointer is destroyed.
Surface::~Surface() = default;

// Sorts the polygons round the point by distance and takes the first that is open, so that a
// nearer one behind a wall isn't chosen. If none is open, the nearest is returned with isOpen
// false.
Surface::Spot Surface::SpotAt(Vec3 point) const {
    const dtNavMeshQuery& query = *m_parts->query;
    dtPolyRef polygons[128];
    int count = 0;
    query.queryPolygons(&point.x, &reach.x, &m_parts->filter, polygons, &count, std::size(polygons));
    std::vector<Spot> spots;
    for (int i = 0; i < count; ++i) {
        Spot spot{.polygon = polygons[i]};
        query.closestPointOnPoly(spot.polygon, &point.x, &spot.place.x, nullptr);
        // One whose bounds touch the box may itself lie outside. Its height is rough: another floor is a man's away.
        const Vec3 away = glm::abs(spot.place - point);
        if (away.x > reach.x || away.z > reach.z) continue;
        // Height counts only beyond half a walker. With a walker 2 high, a place 1 away and 2.5 up
        // gets 1 + 1.5 = 2.5 and loses to one 2 away and 0.5 up, which gets 2.
        spot.distance = std::hypot(away.x, away.z) + std::max(0.0f, away.y - walker::height / 2);
        spots.push_back(spot);
    }
    if (spots.empty()) return {};
    std::ranges::sort(spots, {}, &Spot::distance);
    for (Spot& spot : spots)
        if (IsOpen(spot.place, point)) {
            spot.isOpen = true;
            return spot;
        }
    return spots.front();
}

Way Surface::FindWay(Vec3 from, Vec3 to) const {
    const dtNavMeshQuery& query = *m_parts->query;
    const Spot start = SpotAt(from), end = SpotAt(to);
    if (!start.polygon || !end.polygon) return {};
    dtPolyRef polygons[mostPolygons];
    int count = 0;
    query.findPath(start.polygon, end.polygon, &start.place.x, &end.place.x, &m_parts->filter, polygons, &count,
                   mostPolygons);
    if (count == 0) return {};
    Way way;
    // When the end can't be reached, findPath still gives the way to the polygon nearest to it.
    // The way then ends on that polygon, at the place closest to the goal.
    way.isComplete = polygons[count - 1] == end.polygon;
    Vec3 last = end.place;
    if (!way.isComplete) query.closestPointOnPoly(polygons[count - 1], &end.place.x, &last.x, nullptr);
    Vec3 corners[mostCorners];
    int cornerCount = 0;
    if (query.findStraightPath(&start.place.x, &last.x, polygons, count, &corners[0].x, nullptr, nullptr, &cornerCount,
                               mostCorners) &
        DT_BUFFER_TOO_SMALL)
        way.isComplete = false;
    way.corners.push_back(from);
    // Who stands off the mesh first steps onto it.
    const int first = LevelDistance(from, start.place) > 0.01f ? 0 : 1;
    way.corners.insert(way.corners.end(), corners + std::min(first, cornerCount), corners + cornerCount);
    if (!way.isComplete) return way;

    // The mesh keeps off what is solid, but one may stand close to it.
    constexpr float lastStep = walker::radius + walker::cell;
    const float missing = LevelDistance(end.place, to);
    // The mesh may end short of the goal, but only by a last step and with nothing solid between.
    // A wider gap leaves the way incomplete, ending on the mesh.
    way.isComplete = end.isOpen && missing < lastStep;
    // Also adds the goal when from is the only corner, so a complete way has at least two;
    // SetDestination drops the first.
    if (way.isComplete && (missing > 1e-3f || way.corners.size() < 2)) way.corners.push_back(to);
    return way;
}

std::optional<Vec3> Surface::Nearest(Vec3 point, float distance) const {
    const Vec3 box(distance);
    dtPolyRef polygon = 0;
    Vec3 place;
    m_parts->query->findNearestPoly(&point.x, &box.x, &m_parts->filter, &polygon, &place.x);
    // The search covers a box, whose corners lie farther off than the distance: for 2 they are
    // about 3.46 away.
    if (!polygon || glm::distance(place, point) > distance) return std::nullopt;
    return place;
}

std::optional<Vec3> Surface::Raycast(Vec3 from, Vec3 to) const {
    const Spot start = SpotAt(from);
    // Off the mesh the walk is stopped where it begins.
    if (!start.polygon) return from;
    // Who leans on a wall stands a little off the mesh.
    const Spot end = SpotAt(to);
    const Vec3 goal = end.isOpen && LevelDistance(end.place, to) < 1 ? end.place : to;
    dtRaycastHit hit{};
    if (dtStatusFailed(m_parts->query->raycast(start.polygon, &start.place.x, &goal.x, &m_parts->filter, 0, &hit)))
        return from;
    // The last polygon's own edge may stop it a hair before the end.
    if (hit.t >= 1 || (1 - hit.t) * glm::distance(start.place, goal) < 0.01f) return std::nullopt;
    return start.place + (goal - start.place) * hit.t;
}

// Keeps the last 256 changes. m_firstChange is the number of the oldest one kept, so numbers that
// agents remember stay valid when the front is dropped.
void Surface::Note(Vec3 place, float radius) {
    constexpr size_t remembered = 256;
    m_changes.push_back({{place.x, place.z}, radius + walker::radius});
    if (m_changes.size() > remembered) m_changes.pop_front(), ++m_firstChange;
    m_isStale = true;
}

// Cuts out an upright cylinder, grown by the walker's radius and begun one unit below the place.
// Returns 0 when the cache has no room for another obstacle; Free ignores that number.
uint32_t Surface::Bar(Vec3 place, float radius, float height) {
    dtObstacleRef obstacle = 0;
    const Vec3 low = place - upAxis;
    auto add = [&] { return m_parts->cache->addObstacle(&low.x, radius + walker::radius, height + 1, &obstacle); };
    // Requests wait in a short list.
    while (dtStatusDetail(add(), DT_BUFFER_TOO_SMALL)) Update();
    Note(place, radius);
    return obstacle;
}

uint32_t Surface::BarBox(Vec3 middle, Vec3 size, float turn) {
    dtObstacleRef obstacle = 0;
    const Vec3 half = size * 0.5f + Vec3(walker::radius, 1, walker::radius);
    auto add = [&] { return m_parts->cache->addBoxObstacle(&middle.x, &half.x, turn, &obstacle); };
    while (dtStatusDetail(add(), DT_BUFFER_TOO_SMALL)) Update();
    // Half the diagonal holds the box however it is turned: 3 by 4 gives 2.5.
    Note(middle, std::hypot(size.x, size.z) / 2);
    return obstacle;
}

void Surface::Free(uint32_t obstacle) {
    const dtTileCacheObstacle* gone = m_parts->cache->getObstacleByRef(obstacle);
    // A number that is 0 or already gone is passed over.
    if (!gone) return;
    Vec3 low, high;
    m_parts->cache->getObstacleBounds(gone, &low.x, &high.x);
    while (dtStatusDetail(m_parts->cache->removeObstacle(obstacle), DT_BUFFER_TOO_SMALL)) Update();
    // The bounds enclose the grown obstacle, so this circle is rather too large than too small.
    Note((low + high) * 0.5f, LevelDistance(low, high) / 2);
}

// Cheap when nothing has changed. Otherwise the cache rebuilds at most one tile a call, so it is
// called until it has none left.
void Surface::Update() {
    if (!std::exchange(m_isStale, false)) return;
    // A tile that can't be made anew stays as it was; the others go on.
    for (bool isDone = false; !isDone;) m_parts->cache->update(0, m_parts->mesh.get(), &isDone);
}

// Expects the corners as an agent keeps them, with the next one last, and follows the legs from
// its place. A freed obstacle counts like a new one, since the way may now be shorter.
bool Surface::HasChanged(int since, Vec3 from, const std::vector<Vec3>& corners) const {
    // Changes that were dropped can't be checked, so they count as a hit. With m_firstChange at
    // 44, a since of 40 gives true, and one of 50 starts at index 6.
    if (since < m_firstChange) return true;
    for (auto i = static_cast<size_t>(since - m_firstChange); i < m_changes.size(); ++i) {
        Vec2 at(from.x, from.z);
        for (auto corner = corners.rbegin(); corner != corners.rend(); ++corner) {
            const Vec2 next(corner->x, corner->z);
            if (DistanceToLeg(m_changes[i].middle, at, next) < m_changes[i].radius + walker::radius) return true;
            at = next;
        }
    }
    return false;
}

}  // namespace engine
