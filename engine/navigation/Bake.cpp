/*
 * Turns the physics world into the bytes of a navigation mesh, tile by tile. CollectTerrain
 * gathers triangles and solids, the constructor of Baker clears what is too steep and grows the
 * solids, and BakeTile voxelises one square of ground, cuts the solids out and hands each layer to
 * Save, which appends it compressed to one buffer. Bake then puts a head and a digest before that
 * buffer, which has to wait until the last tile is counted.
 */
#include "engine/navigation/Bake.h"

#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <BulletCollision/CollisionShapes/btShapeHull.h>
#include <recastnavigation/Recast.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <stdexcept>

#include "engine/core/Layers.h"
#include "engine/io/Digest.h"
#include "engine/navigation/SurfaceFile.h"
#include "engine/physics/Space.h"

namespace engine {

namespace {

/// What a mesh is baked from.
struct Terrain {
    // Corners aren't shared: triangle i owns the nine floats from i * 9 and the area at i.
    std::vector<float> points;  // three of each triangle, one after the other
    std::vector<uint8_t> areas;
    /// An upright prism that nobody walks through.
    struct Solid {
        std::vector<Vec2> outline;  // convex
        float low, high;
    };
    std::vector<Solid> solids;
    // Turned inside out, so that the first box of ground replaces both. Without ground low.x stays
    // above high.x, which the constructor of Baker rejects.
    Vec3 low{unlimited}, high{-unlimited};

    void Add(const btVector3& a, btVector3 b, btVector3 c, uint8_t area) {
        // Ground counts from both sides, as rays meet it.
        if ((b - a).cross(c - a).y() < 0) std::swap(b, c);
        for (const btVector3& p : {a, b, c}) points.insert(points.end(), {p.x(), p.y(), p.z()});
        areas.push_back(area);
    }
};

// Brings the triangles of a concave shape from its own space into the world's. It only refers to
// the terrain and the pose, so both must outlive it.
struct Triangles final : btTriangleCallback {
    Terrain& terrain;
    const btTransform& pose;
    uint8_t area;
    Triangles(Terrain& terrain, const btTransform& pose, uint8_t area) : terrain(terrain), pose(pose), area(area) {}
    void processTriangle(btVector3* corners, int, int) override {
        terrain.Add(pose * corners[0], pose * corners[1], pose * corners[2], area);
    }
};

/// The convex outline of the points.
std::vector<Vec2> OutlineOf(std::vector<Vec2> points) {
    // Sorted by x, then y, the points give one half of the outline in the first pass and,
    // reversed, the other half in the second. There must be at least one point.
    std::sort(points.begin(), points.end(), [](Vec2 a, Vec2 b) { return std::pair(a.x, a.y) < std::pair(b.x, b.y); });
    std::vector<Vec2> outline;
    for (int side = 0; side < 2; ++side) {
        const size_t start = outline.size();
        for (Vec2 p : points) {
            while (outline.size() >= start + 2) {
                const Vec2 a = outline[outline.size() - 2], b = outline.back();
                // A corner stays only where the outline turns left. From (0, 0) over (1, 0) to (2,
                // 0) the product is 0, so the middle point is dropped.
                if ((b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x) > 1e-6f) break;
                outline.pop_back();
            }
            outline.push_back(p);
        }
        // The last point of a pass is the first of the next one and would stand twice.
        outline.pop_back();
        std::reverse(points.begin(), points.end());
    }
    return outline;
}

// Puts eight points round each corner and takes the outline of them all. In directions between
// those points it grows a little less: by about 0.92 at the least when asked for 1.
std::vector<Vec2> Grown(const std::vector<Vec2>& outline, float by) {
    constexpr int corners = 8;
    std::vector<Vec2> points;
    for (Vec2 p : outline)
        for (int i = 0; i < corners; ++i) {
            const float turn = static_cast<float>(i) * 360 / corners / degreesPerRadian;
            points.push_back(p + Vec2(std::cos(turn), std::sin(turn)) * by);
        }
    return OutlineOf(std::move(points));
}

// Ground becomes triangles, anything else an upright prism: the hull's outline seen from above,
// between the heights of its bounding box.
void AddConvex(Terrain& terrain, const btConvexShape& shape, const btTransform& pose, bool isGround, bool isWater) {
    btShapeHull hull(&shape);
    hull.buildHull(0);
    auto corner = [&](int i) { return pose * hull.getVertexPointer()[i]; };
    if (!isGround) {
        std::vector<Vec2> points;
        for (int i = 0; i < hull.numVertices(); ++i) points.emplace_back(corner(i).x(), corner(i).z());
        btVector3 low, high;
        shape.getAabb(pose, low, high);
        // Water bars the ground beneath it however deep that lies; another solid leaves ground
        // open that is far enough below it.
        constexpr float bottomless = -1e6f;
        terrain.solids.push_back({OutlineOf(std::move(points)), isWater ? bottomless : low.y(), high.y()});
        return;
    }
    // Only what faces up: its inside is no ground.
    for (int i = 0; i < hull.numTriangles() * 3; i += 3) {
        const unsigned* at = hull.getIndexPointer() + i;
        const btVector3 a = corner(static_cast<int>(at[0])), b = corner(static_cast<int>(at[1])),
                        c = corner(static_cast<int>(at[2]));
        btVector3 normal = (b - a).cross(c - a);
        // The normal is made to point away from the object's origin, which has to lie inside the
        // hull. The top of a box then gets +y and is walkable, its underside -y and is not.
        if (normal.dot(a - pose.getOrigin()) < 0) normal = -normal;
        terrain.Add(a, b, c, normal.y() > 0 ? RC_WALKABLE_AREA : RC_NULL_AREA);
    }
}

Terrain CollectTerrain() {
    Physics::Space& space = Physics::GetSpace();
    space.Sync();
    Terrain terrain;
    const uint32_t ground = LayerMask("ground"), water = LayerMask("water"),
                   solid = LayerMask("wall") | LayerMask("tree") | water;
    const auto& objects = space.world.getCollisionObjectArray();
    for (int i = 0; i < objects.size(); ++i) {
        const btCollisionObject& object = *objects[i];
        const Collider::Part& part = PartOf(&object);
        const uint32_t layer = 1u << (part.Owner().layer & 31);
        if (!(layer & (ground | solid)) || part.collider.IsTrigger()) continue;
        const btCollisionShape& shape = *object.getCollisionShape();
        const btTransform& pose = object.getWorldTransform();
        const bool isGround = layer & ground;
        // Ground alone sets the bounds, so a wall beyond it adds no tiles.
        if (isGround) {
            btVector3 low, high;
            shape.getAabb(pose, low, high);
            terrain.low = glm::min(terrain.low, FromBullet(low));
            terrain.high = glm::max(terrain.high, FromBullet(high));
        }
        // A concave shape is taken triangle by triangle; those of walls, trees and water enter as
        // unwalkable.
        if (shape.isConcave()) {
            constexpr btScalar all = 1e9f;
            Triangles triangles(terrain, pose, isGround ? RC_WALKABLE_AREA : RC_NULL_AREA);
            static_cast<const btConcaveShape&>(shape).processAllTriangles(&triangles, {-all, -all, -all},
                                                                          {all, all, all});
        } else {
            AddConvex(terrain, static_cast<const btConvexShape&>(shape), pose, isGround, layer & water);
        }
    }
    return terrain;
}

// Recast tells of a failure by its result alone. The exception ends the bake, and the Owned
// pointers release what was built so far.
void Check(bool done) {
    if (!done) throw std::runtime_error("The navigation mesh can't be baked");
}

template <auto Free>
struct Freed {
    void operator()(auto* thing) const { Free(thing); }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, Freed<Free>>;

class Baker {
public:
    // m_areas is filled from m_terrain and so has to be declared after it. There must be a
    // triangle, and ground of some width along x, or this throws.
    Baker() : m_terrain(CollectTerrain()), m_areas(m_terrain.areas) {
        Check(!m_areas.empty() && m_terrain.low.x < m_terrain.high.x);
        m_corners.resize(m_areas.size() * 3);
        for (size_t i = 0; i < m_corners.size(); ++i) m_corners[i] = static_cast<int>(i);
        // Overwrites the areas of triangles steeper than the walker's slope, which is why m_areas
        // is a copy.
        rcClearUnwalkableTriangles(&m_context, walker::slope, m_terrain.points.data(), Count(m_corners),
                                   m_corners.data(), Count(m_areas), m_areas.data());
        // Solids grow by the walker's radius: its middle keeps to the mesh.
        for (const Terrain::Solid& solid : m_terrain.solids) {
            std::vector<float>& outline = m_outlines.emplace_back();
            for (Vec2 p : Grown(solid.outline, walker::radius)) outline.insert(outline.end(), {p.x, 0, p.y});
        }
    }

    // Works once for each Baker: the buffer is moved out at the end.
    Bytes Bake() {
        const Vec3 size = m_terrain.high - m_terrain.low;
        // The small amount taken off keeps a rounding error from adding a tile: 2.00005 sides give
        // 2 tiles, 2.5 sides give 3.
        auto tiles = [](float length) { return static_cast<int>(std::ceil(length / side - 1e-4f)); };
        for (int row = 0; row < tiles(size.z); ++row)
            for (int column = 0; column < tiles(size.x); ++column) BakeTile(column, row);

        SurfaceFile file;
        file.tiles = m_count;
        // One unit down, where BakeTile starts its height fields too, so that both count heights
        // from the same level.
        const Vec3 origin = m_terrain.low - upAxis;
        std::memcpy(file.origin, &origin, sizeof file.origin);
        const auto* head = reinterpret_cast<const uint8_t*>(&file);
        m_tiles.insert(m_tiles.begin(), head, head + sizeof file);
        const std::string digest = Sha256(m_tiles);
        m_tiles.insert(m_tiles.begin(), digest.begin(), digest.end());
        return std::move(m_tiles);
    }

private:
    static constexpr float side = walker::tile * walker::cell;

    static int Count(const auto& list) { return static_cast<int>(list.size()); }

    void BakeTile(int column, int row) {
        // Cells round the tile that are voxelised with it, so that the filters see across its
        // edge; the layers leave them off. A radius of 0.5 and cells of 0.2 would give 3 + 3 = 6.
        const int border = 3 + static_cast<int>(std::ceil(walker::radius / walker::cell));
        const float edge = static_cast<float>(border) * walker::cell;
        const Vec3 corner = m_terrain.low + Vec3(column, 0, row) * side;
        const Vec3 low = corner - Vec3(edge, 1, edge);
        const Vec3 high(corner.x + side + edge, m_terrain.high.y + 3, corner.z + side + edge);
        std::vector<int> corners;
        std::vector<uint8_t> areas;
        // Keeps the triangles whose bounds, seen from above, touch the tile or its border. Corner
        // numbers still point into the whole list, so no points are copied.
        for (int i = 0; i < Count(m_areas); ++i) {
            const float* p = &m_terrain.points[static_cast<size_t>(i) * 9];
            if (std::max({p[0], p[3], p[6]}) < low.x || std::min({p[0], p[3], p[6]}) > high.x ||
                std::max({p[2], p[5], p[8]}) < low.z || std::min({p[2], p[5], p[8]}) > high.z)
                continue;
            corners.insert(corners.end(), {i * 3, i * 3 + 1, i * 3 + 2});
            areas.push_back(m_areas[static_cast<size_t>(i)]);
        }
        if (areas.empty()) return;

        const auto climb = static_cast<int>(std::lround(walker::climb / walker::cellHeight));
        const auto height = static_cast<int>(std::lround(walker::height / walker::cellHeight));
        const int size = walker::tile + 2 * border;
        const Owned<rcHeightfield, rcFreeHeightField> field(rcAllocHeightfield());
        Check(rcCreateHeightfield(&m_context, *field, size, size, &low.x, &high.x, walker::cell, walker::cellHeight));
        Check(rcRasterizeTriangles(&m_context, m_terrain.points.data(), Count(m_corners), corners.data(), areas.data(),
                                   Count(areas), *field, climb));
        // The order matters: the first filter makes low steps walkable again, and the next two
        // take away ledges and places without headroom, among those steps too.
        rcFilterLowHangingWalkableObstacles(&m_context, climb, *field);
        rcFilterLedgeSpans(&m_context, height, climb, *field);
        rcFilterWalkableLowHeightSpans(&m_context, height, *field);
        const Owned<rcCompactHeightfield, rcFreeCompactHeightfield> compact(rcAllocCompactHeightfield());
        Check(rcBuildCompactHeightfield(&m_context, height, climb, *field, *compact));
        // Ground under a solid is barred unless a walker fits beneath. With a height of 2, an
        // underside at 1.5 bars from -0.5 up, and so a floor at 0; one at 3 bars from 1 up and
        // leaves that floor open.
        for (size_t i = 0; i < m_outlines.size(); ++i)
            rcMarkConvexPolyArea(&m_context, m_outlines[i].data(), Count(m_outlines[i]) / 3,
                                 m_terrain.solids[i].low - walker::height,
                                 m_terrain.solids[i].high + 2 * walker::cellHeight, RC_NULL_AREA, *compact);
        // Floors above one another are split up, since a layer holds a single height for each
        // cell.
        const Owned<rcHeightfieldLayerSet, rcFreeHeightfieldLayerSet> layers(rcAllocHeightfieldLayerSet());
        Check(rcBuildHeightfieldLayers(&m_context, *compact, border, height, *layers));
        for (int i = 0; i < layers->nlayers; ++i) Save(layers->layers[i], column, row, i);
    }

    // Appends the size and then the compressed layer, the pair that the constructor of Surface
    // reads back. The library allocates the data, so it is freed here after the copy.
    void Save(const rcHeightfieldLayer& layer, int column, int row, int number) {
        dtTileCacheLayerHeader header{};
        header.magic = DT_TILECACHE_MAGIC;
        header.version = DT_TILECACHE_VERSION;
        header.tx = column, header.ty = row, header.tlayer = number;
        std::memcpy(header.bmin, layer.bmin, sizeof header.bmin);
        std::memcpy(header.bmax, layer.bmax, sizeof header.bmax);
        auto set = [](auto& to, int value) { to = static_cast<std::remove_reference_t<decltype(to)>>(value); };
        set(header.width, layer.width), set(header.height, layer.height);
        set(header.minx, layer.minx), set(header.maxx, layer.maxx);
        set(header.miny, layer.miny), set(header.maxy, layer.maxy);
        set(header.hmin, layer.hmin), set(header.hmax, layer.hmax);
        unsigned char* data = nullptr;
        int size = 0;
        Check(dtStatusSucceed(
            dtBuildTileCacheLayer(&m_layers, &header, layer.heights, layer.areas, layer.cons, &data, &size)));
        const auto* length = reinterpret_cast<const uint8_t*>(&size);
        m_tiles.insert(m_tiles.end(), length, length + sizeof size);
        m_tiles.insert(m_tiles.end(), data, data + size);
        dtFree(data);
        ++m_count;
    }

    rcContext m_context{false};
    const Terrain m_terrain;
    std::vector<uint8_t> m_areas;
    std::vector<int> m_corners;
    // In the order of m_terrain.solids, which keeps the heights; x, 0, z for each corner.
    std::vector<std::vector<float>> m_outlines;
    Lz4Layers m_layers;
    Bytes m_tiles;
    int m_count = 0;
};

}  // namespace

Bytes BakeNavMesh() { return Baker().Bake(); }

}  // namespace engine
