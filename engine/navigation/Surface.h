#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/World.h"
#include "engine/io/Bytes.h"
#include "engine/math/Math.h"

/// What the sources of this folder share.
namespace engine {

struct Way {
    std::vector<Vec3> corners;  // with the start; none where nobody can go
    bool isComplete = false;
};

/// A baked mesh and the obstacles on it.
class Surface {
public:
    /// Any thread. Throws std::runtime_error for damaged bytes.
    explicit Surface(ByteView file);
    ~Surface();

    Way FindWay(Vec3 from, Vec3 to) const;
    std::optional<Vec3> Nearest(Vec3 point, float distance) const;
    /// Where a straight walk is stopped; none when the way is free.
    std::optional<Vec3> Raycast(Vec3 from, Vec3 to) const;

    /// An obstacle's number; 0 when there are too many.
    uint32_t Bar(Vec3 place, float radius, float height);
    /// `turn` is in radians.
    uint32_t BarBox(Vec3 middle, Vec3 size, float turn);
    void Free(uint32_t obstacle);
    /// Takes over what was barred and freed since.
    void Update();

    /// How often an obstacle has come or gone.
    int Changes() const { return m_firstChange + static_cast<int>(m_changes.size()); }
    /// One that came or went after that many changes lies on the way.
    bool HasChanged(int since, Vec3 from, const std::vector<Vec3>& corners) const;

private:
    struct Parts;
    struct Spot;
    struct Circle {
        Vec2 middle;
        float radius;
    };

    /// The place of the mesh where one gets to from the point, else the nearest one.
    Spot SpotAt(Vec3 point) const;
    void Note(Vec3 place, float radius);

    std::unique_ptr<Parts> m_parts;
    std::deque<Circle> m_changes;  // the latest
    int m_firstChange = 0;
    bool m_isStale = false;
};

/// The one that the world's agents walk on; without any they walk straight.
struct CurrentSurface final : WorldModule {
    explicit CurrentSurface(World&) {}
    std::shared_ptr<Surface> surface;
    static std::shared_ptr<Surface>& Get() { return World::Current().Module<CurrentSurface>().surface; }
};

}  // namespace engine
