#include "engine/navigation/Navigation.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/core/World.h"
#include "engine/physics/Physics.h"

namespace engine {

namespace {

constexpr float mostRise = 10;      // between a point that is asked for and its ground
constexpr float wallHeight = 0.2f;  // over the ground, where walls are felt for

struct Obstacles final : WorldModule {
    explicit Obstacles(World&) {}
    std::vector<NavMeshObstacle*> all;
};

/// How far along the way a circle is met, or more than the way's length.
float DistanceToCircle(Vec2 from, Vec2 way, float length, Vec2 centre, float radius) {
    Vec2 to = centre - from;
    float along = glm::dot(to, way) / length, aside2 = glm::dot(to, to) - along * along;
    // Who stands in one may leave it.
    if (along <= 0 || aside2 >= radius * radius || glm::dot(to, to) <= radius * radius) return length + 1;
    return along - std::sqrt(radius * radius - aside2);
}

}  // namespace

std::optional<Vec3> NavMesh::Nearest(Vec3 point, float distance) {
    std::optional<Vec3> nearest;
    for (const RayHit& hit : Physics::RaycastAll(point + upAxis * distance, -upAxis, distance * 2, LayerMask("ground")))
        if (!nearest || std::abs(hit.point.y - point.y) < std::abs(nearest->y - point.y)) nearest = hit.point;
    return nearest;
}

std::optional<Vec3> NavMesh::Raycast(Vec3 from, Vec3 to) {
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
            if (met <= levelLength) free = std::min(free, met * length / levelLength);
        }
    if (free > length) return std::nullopt;
    return from + way * (free / length);
}

std::vector<Vec3> NavMeshAgent::FindPath(Vec3 destination) const {
    auto ground = NavMesh::Nearest(destination, mostRise);
    if (!ground) return {};
    Vec3 from = GetNode().Position();
    return {from, NavMesh::Raycast(from, *ground).value_or(*ground)};
}

bool NavMeshAgent::SetDestination(Vec3 destination) {
    if (!IsActiveAndEnabled()) return false;
    auto path = FindPath(destination);
    if (path.empty()) return false;
    m_end = path.back();
    m_complete = Approximately(m_end->x, destination.x) && Approximately(m_end->z, destination.z);
    return true;
}

void NavMeshAgent::Stop() {
    m_end.reset();
    m_complete = false;
    m_pace = 0;
}

float NavMeshAgent::RemainingDistance() const { return m_end ? glm::distance(GetNode().Position(), *m_end) : 0; }

std::vector<Vec3> NavMeshAgent::Corners() const {
    if (!m_end) return {};
    return {GetNode().Position(), *m_end};
}

void NavMeshAgent::FrameStep() {
    if (!m_end) return;
    Node& node = GetNode();
    float seconds = World::Current().time.delta;
    Vec3 position = node.Position(), way = *m_end - position;
    Vec3 level(way.x, 0, way.z);
    float rest = glm::length(level);
    m_pace = std::min(speed, m_pace + acceleration * seconds);
    if (rest <= m_pace * seconds) {
        node.SetPosition(*m_end);
        // From now on others may move it.
        m_end.reset();
        m_pace = 0;
        return;
    }
    Vec3 next = position + way * (m_pace * seconds / rest);
    node.SetPosition(NavMesh::Nearest(next, mostRise).value_or(next));
    node.SetRotation(RotateTowards(node.Rotation(), LookRotation(level), turnSpeed * seconds));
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
void NavMeshObstacle::OnDisabled() { std::erase(World::Current().Module<Obstacles>().all, this); }

void NavMeshObstacle::Describe(TypeBuilder<NavMeshObstacle>& type) { type.Field<&NavMeshObstacle::radius>(); }

void RegisterNavigationTypes() { RegisterTypes<NavMeshAgent, NavMeshObstacle>(); }

}  // namespace engine
