/*
 * Walks agents along ways over the scene's mesh, or straight ahead where there is none. An enabled
 * NavMeshSurface puts its mesh into CurrentSurface, which the rest asks each time it is needed.
 * Obstacles cut themselves out of that mesh once they stand still; agents compare its count of
 * changes with the one they saw last and look for a new way when a change lies near theirs.
 * Without a mesh, rays against walls and the circles of the listed obstacles take its place.
 */
#include "engine/navigation/Navigation.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/core/World.h"
#include "engine/navigation/Surface.h"
#include "engine/physics/Physics.h"
#include "engine/resource/Resources.h"

namespace engine {

namespace {

constexpr float mostRise = 10;      // between a point that is asked for and its ground
constexpr float wallHeight = 0.2f;  // over the ground, where walls are felt for

// The enabled obstacles, for RaycastStraight. The pointers own nothing; OnDisabled takes each one
// out again.
struct Obstacles final : WorldModule {
    explicit Obstacles(World&) {}
    std::vector<NavMeshObstacle*> all;
};

// Compares all entries, so turning and growing count as well. The caller keeps the old pose until
// this is true, so slow drift adds up: three steps of 0.02 make 0.06 and count.
bool HasMoved(const Mat4& a, const Mat4& b) {
    constexpr float slight = 0.05f;
    for (int i = 0; i < 4; ++i)
        if (glm::any(glm::greaterThan(glm::abs(a[i] - b[i]), Vec4(slight)))) return true;
    return false;
}

/// A door that turns sends many agents on new ways: some in each frame.
struct Renewals final : WorldModule {
    explicit Renewals(World&) {}
    // The first call in a new frame resets the count; then 40 calls get true. An agent that is
    // refused stays stale and asks again in the next frame.
    bool Take() {
        constexpr int most = 40;
        const int64_t now = World::Current().time.frame;
        if (std::exchange(frame, now) != now) used = 0;
        return used++ < most;
    }
    int64_t frame = -1;
    int used = 0;
};

/// Straight above or below the point.
std::optional<Vec3> GroundAt(Vec3 point, float distance) {
    std::optional<Vec3> nearest;
    // The ray starts above the point and ends as far below it. For a height of 5 and a distance of
    // 10 it runs from 15 to -5; of floors at 8 and 3 the one at 3 is taken, being 2 away and not
    // 3.
    for (const RayHit& hit : Physics::RaycastAll(point + upAxis * distance, -upAxis, distance * 2, LayerMask("ground")))
        if (!nearest || std::abs(hit.point.y - point.y) < std::abs(nearest->y - point.y)) nearest = hit.point;
    return nearest;
}

/// How far along the way a circle is met, or more than the way's length.
float DistanceToCircle(Vec2 from, Vec2 way, float length, Vec2 centre, float radius) {
    Vec2 to = centre - from;
    // The way isn't of length 1, hence the division. From (0, 0) along (10, 0), a circle of radius
    // 1 round (6, 0) gives along 6 and aside2 0, so it is met at 5.
    float along = glm::dot(to, way) / length, aside2 = glm::dot(to, to) - along * along;
    // Who stands in one may leave it.
    if (along <= 0 || aside2 >= radius * radius || glm::dot(to, to) <= radius * radius) return length + 1;
    return along - std::sqrt(radius * radius - aside2);
}

std::optional<Vec3> RaycastStraight(Vec3 from, Vec3 to) {
    Vec3 way = to - from;
    float length = glm::length(way);
    if (length < 1e-5f) return std::nullopt;
    float free = length + 1;
    if (auto wall = Physics::Raycast(from + upAxis * wallHeight, way, length, LayerMask("wall"))) free = wall->distance;
    Vec2 level(way.x, way.z);
    if (float levelLength = glm::length(level); levelLength > 1e-5f)
        for (NavMeshObstacle* obstacle : World::Current().Module<Obstacles>().all) {
            Vec3 centre = obstacle->GetNode().Position();
            float met = DistanceToCircle({from.x, from.z}, level, levelLength, {centre.x, centre.z}, obstacle->radius);
            // Circles are met on the level, so the distance is stretched to the sloping way: with
            // a length of 5 over a level length of 3, 1.5 becomes 2.5.
            if (met <= levelLength) free = std::min(free, met * length / levelLength);
        }
    if (free > length) return std::nullopt;
    return from + way * (free / length);
}

}  // namespace

std::optional<Vec3> NavMesh::Nearest(Vec3 point, float distance) {
    auto& surface = CurrentSurface::Get();
    if (!surface) return GroundAt(point, distance);
    // Obstacles only wait in a list until Update cuts them out, so it goes before each question to
    // the mesh.
    surface->Update();
    auto nearest = surface->Nearest(point, distance);
    // The mesh's own heights are rough.
    return nearest ? GroundAt(*nearest, mostRise).value_or(*nearest) : nearest;
}

std::optional<Vec3> NavMesh::Raycast(Vec3 from, Vec3 to) {
    auto& surface = CurrentSurface::Get();
    if (!surface) return RaycastStraight(from, to);
    surface->Update();
    return surface->Raycast(from, to);
}

std::vector<Vec3> NavMeshAgent::FindPath(Vec3 destination) const { return FindWay(destination).corners; }

Way NavMeshAgent::FindWay(Vec3 destination) const {
    const Vec3 from = GetNode().Position();
    const auto ground = GroundAt(destination, mostRise);
    if (!ground) return {};
    if (auto& surface = CurrentSurface::Get()) {
        surface->Update();
        return surface->FindWay(from, *ground);
    }
    const Vec3 end = RaycastStraight(from, *ground).value_or(*ground);
    // Only x and z are compared: the end lies on the ground, the destination perhaps above it.
    return {{from, end}, Approximately(end.x, destination.x) && Approximately(end.z, destination.z)};
}

bool NavMeshAgent::SetDestination(Vec3 destination) {
    if (!IsActiveAndEnabled()) return false;
    // Nothing is changed before the way is known, so a failure leaves the old one in place. The
    // pace is kept too, and a renewed way doesn't slow the agent down.
    const Way way = FindWay(destination);
    if (way.corners.empty()) return false;
    m_destination = destination;
    // Reversed and without the agent's own place: corners A, B, C become C, B, so that the next
    // one can be popped off the end.
    m_ahead.assign(way.corners.rbegin(), way.corners.rend() - 1);
    m_complete = way.isComplete;
    m_isStale = false;
    m_place = GetNode().Position();
    if (auto& surface = CurrentSurface::Get()) m_seenChanges = surface->Changes();
    return true;
}

void NavMeshAgent::Stop() {
    m_ahead.clear();
    m_complete = false;
    m_pace = 0;
}

float NavMeshAgent::RemainingDistance() const {
    float length = 0;
    Vec3 from = GetNode().Position();
    // Starts at the back, with the next corner, and ends at index 0, the end of the way.
    for (size_t i = m_ahead.size(); i-- > 0; from = m_ahead[i]) length += glm::distance(from, m_ahead[i]);
    return length;
}

std::vector<Vec3> NavMeshAgent::Corners() const {
    if (m_ahead.empty()) return {};
    std::vector<Vec3> corners{GetNode().Position()};
    corners.insert(corners.end(), m_ahead.rbegin(), m_ahead.rend());
    return corners;
}

void NavMeshAgent::CheckWay() {
    auto& surface = CurrentSurface::Get();
    if (!surface) return;
    constexpr float pushed = 0.1f;
    const Vec3 place = GetNode().Position();
    // FrameStep left the agent at m_place, so a larger gap means that something else moved it.
    // Such an agent finds its way anew at once, without asking Renewals.
    if (glm::distance(place, m_place) > pushed) {
        SetDestination(m_destination);
        return;
    }
    if (const int changes = surface->Changes(); m_seenChanges != changes) {
        // Stays set until SetDestination succeeds, since m_seenChanges moves on and the same
        // change isn't looked at twice.
        m_isStale |= surface->HasChanged(m_seenChanges, place, m_ahead);
        m_seenChanges = changes;
    }
    if (m_isStale && World::Current().Module<Renewals>().Take()) SetDestination(m_destination);
}

void NavMeshAgent::FrameStep() {
    if (!m_ahead.empty()) CheckWay();
    // Asked again, as CheckWay may have found a way that has no corners left to walk to.
    if (m_ahead.empty()) return;
    Node& node = GetNode();
    float seconds = World::Current().time.delta;
    Vec3 position = node.Position(), level(0);
    m_pace = std::min(speed, m_pace + acceleration * seconds);
    float step = m_pace * seconds;
    // One step may pass several corners: with a step of 0.5 and the next corner 0.3 away, 0.2 is
    // left for the leg behind it. Distances are level, while the height follows in proportion.
    while (true) {
        const Vec3 way = m_ahead.back() - position;
        const float rest = std::hypot(way.x, way.z);
        if (rest > step) {
            position += way * (step / rest);
            level = {way.x, 0, way.z};
            break;
        }
        step -= rest;
        position = m_ahead.back();
        if (rest > 0) level = {way.x, 0, way.z};
        m_ahead.pop_back();
        if (!m_ahead.empty()) continue;
        // From now on others may move it.
        m_pace = 0;
        break;
    }
    m_place = GroundAt(position, mostRise).value_or(position);
    node.SetPosition(m_place);
    // With corners left, the loop ended in the middle of a leg, so level isn't zero here. At the
    // end of the way the agent keeps its rotation.
    if (!m_ahead.empty()) node.SetRotation(RotateTowards(node.Rotation(), LookRotation(level), turnSpeed * seconds));
}

void NavMeshAgent::Describe(TypeBuilder<NavMeshAgent>& type) {
    type.Field<&NavMeshAgent::speed>()
        .Field<&NavMeshAgent::acceleration>()
        .Field<&NavMeshAgent::turnSpeed>()
        .Method<&NavMeshAgent::SetDestination>()
        .Method<&NavMeshAgent::Stop>()
        .Property<&NavMeshAgent::RemainingDistance>("remainingDistance");
}

void NavMeshObstacle::OnEnabled() { World::Current().Module<Obstacles>().all.push_back(this); }

void NavMeshObstacle::OnDisabled() {
    std::erase(World::Current().Module<Obstacles>().all, this);
    Free();
    // No real pose is all zeros, so after enabling it the first frame with a mesh counts as a move
    // and the wait starts anew.
    m_pose = Mat4(0);
}

void NavMeshObstacle::Bar(const std::shared_ptr<Surface>& surface) {
    const Node& node = GetNode();
    const Vec3 place = node.Position();
    constexpr float height = 2;
    m_barred = surface;
    // A size of zero chooses the round form, which ignores the object's scale. A box follows the
    // scale, but turns only about the upright axis.
    m_number = size == Vec3(0) ? surface->Bar(place, radius, height)
                               : surface->BarBox(place, size * node.WorldScale(), node.Euler().y / degreesPerRadian);
}

void NavMeshObstacle::Free() {
    // A mesh that is gone needs no clearing. The reset lets FrameStep bar the way again.
    if (auto surface = m_barred.lock()) surface->Free(m_number);
    m_barred.reset();
}

void NavMeshObstacle::FrameStep() {
    constexpr double still = 0.1;  // seconds
    auto& surface = CurrentSurface::Get();
    if (!surface) return;
    const double now = World::Current().time.now;
    // A move frees the mesh at once; only after the pose has held for longer than 0.1 seconds is
    // the obstacle cut in again. So a moving thing doesn't have tiles rebuilt in every frame.
    if (const Mat4& pose = GetNode().World(); HasMoved(pose, m_pose)) {
        Free();
        m_pose = pose;
        m_since = now;
    } else if (m_barred.expired() && now - m_since > still) {
        Bar(surface);
    }
}

void NavMeshSurface::OnEnabled() {
    if (mesh) CurrentSurface::Get() = mesh->surface;
}
void NavMeshSurface::OnDisabled() {
    // Another surface may have put its own mesh there since; that one stays.
    if (mesh && CurrentSurface::Get() == mesh->surface) CurrentSurface::Get().reset();
}

void NavMeshObstacle::Describe(TypeBuilder<NavMeshObstacle>& type) {
    type.Field<&NavMeshObstacle::radius>().Field<&NavMeshObstacle::size>();
}
void NavMeshSurface::Describe(TypeBuilder<NavMeshSurface>& type) { type.Field<&NavMeshSurface::mesh>(); }

void RegisterNavigationTypes() {
    RegisterTypes<NavMeshAgent, NavMeshObstacle, NavMeshAsset, NavMeshSurface>();
    // Without a world only the types are registered, not the reading of mesh files.
    if (!World::Exists()) return;
    Resources& resources = Resources::Current();
    resources.AddDecoder<NavMeshAsset>(".navmesh", [](const std::string& file, Bytes bytes, AssetSource&) {
        return DecodedFile{std::make_shared<NavMeshAsset>(file, std::make_shared<Surface>(bytes)), {}};
    });
    resources.AddKind<NavMeshAsset>({".navmesh"}, [](const AssetFile& file) { return file.Decoded<NavMeshAsset>(); });
}

}  // namespace engine
