/*
 * Simulates particles on the CPU and turns them into camera-facing squares. LateStep advances the
 * clock, lets Emit add what is due and then has Step age, move and remove particles; Collect
 * builds two triangles for each one left. movesWithNode decides whether positions and velocities
 * are in the node's space or the world's, and all of these methods have to agree on it.
 * ParticleScaler writes one scale into the systems of its tree.
 */
#include "engine/render/ParticleSystem.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/math/Random.h"
#include "engine/render/DrawList.h"

namespace engine {

void ParticleSystem::Play() {
    // With a delay of 1 and a duration of 5, a system that ended at 6 starts from 0 and waits
    // through the delay again, while one stopped at 3 goes on from there.
    if (!m_playing && m_time >= delay + duration) m_time = 0;
    m_playing = true;
}

void ParticleSystem::Stop(bool clear) {
    m_playing = false;
    if (clear) m_particles.clear();
}

void ParticleSystem::OnEnabled() {
    Renderer::OnEnabled();
    m_particles.clear();
    m_time = m_toEmit = 0;
    m_playing = playsAtOnce;
}

void ParticleSystem::LateStep() {
    float seconds = World::Current().time.delta;
    if (seconds <= 0) return;
    if (m_playing) {
        // Time within the round, negative during the delay. It is at or below 0 for just the first
        // emitting step, which is how the burst comes once a round.
        float before = m_time - delay;
        m_time += seconds;
        float now = m_time - delay;
        if (now > 0 && before < duration) {
            if (before <= 0) Emit(burst);
            // Counts only the part of the step after the delay: if a step of 0.05 s ends 0.04 s
            // into the round, 0.04 s count.
            m_toEmit += rate * std::min(seconds, now);
            // The fraction is carried over. At 10 a second and steps of 0.06 s, the first step
            // gives 0.6 and emits none, the second reaches 1.2, emits one and keeps 0.2. The cap
            // keeps the conversion to int in range.
            auto whole = static_cast<int>(std::min(m_toEmit, 1e6f));
            m_toEmit -= static_cast<float>(whole);
            Emit(whole);
        }
        // Time past the end is dropped. Setting the clock to the delay makes the next step begin
        // at 0, so the burst comes again.
        if (now >= duration) {
            // The next round begins without the delay.
            if (loops)
                m_time = delay;
            else
                m_playing = false;
        }
    }
    // Runs after a stop too, so that the remaining particles finish their lives. New ones already
    // move in the step that emits them.
    Step(seconds);
}

void ParticleSystem::Emit(int count) {
    if (!emits) return;
    const Mat4& world = GetNode().World();
    Quat turn = GetNode().Rotation();
    // With 990 of 1000 particles there, a request for 25 adds 10; the other 15 are lost, not
    // postponed.
    for (count = std::min(count, most - Count()); count > 0; --count) {
        Vec3 from(0), way = forwardAxis;
        switch (shape) {
            case Shape::Point:
                way = Normalized(RandomInSphere());
                break;
            case Shape::Sphere:
                from = RandomInSphere() * shapeSize;
                way = Normalized(from);
                break;
            case Shape::Box:
                from = Vec3(RandomFloat(-1, 1), RandomFloat(-1, 1), RandomFloat(-1, 1)) * shapeSize;
                break;
            case Shape::Cone: {
                // The root spreads particles evenly over the disc: a quarter of them fall within
                // half the radius, which is a quarter of the area. A plain random radius would
                // crowd the centre.
                float around = RandomFloat(0, 6.2831853f), out = std::sqrt(RandomFloat());
                from = Vec3(std::cos(around), std::sin(around), 0) * (out * shapeSize);
                // The tilt grows with the distance from the middle: with an angle of 25, a
                // particle halfway out leans 12.5 degrees.
                way = AngleAxis(shapeAngle * out, {-std::sin(around), std::cos(around), 0}) * forwardAxis;
                break;
            }
        }
        // The size is stored without the scale, which Collect applies, so a new scale resizes
        // living particles but leaves their speed alone. Life is kept above zero because Collect
        // divides by it.
        Particle particle{from * scale,
                          way * (RandomFloat(speed.x, speed.y) * scale),
                          0,
                          std::max(RandomFloat(lifetime.x, lifetime.y), 1e-3f),
                          RandomFloat(size.x, size.y),
                          RandomFloat(0, spin == Vec2(0) ? 0.0f : 360.0f),
                          RandomFloat(spin.x, spin.y)};
        // World particles take the node's place and rotation at birth and don't follow it
        // afterwards. The node's own scale is not applied.
        if (!movesWithNode) {
            particle.position = Vec3(world[3]) + turn * particle.position;
            particle.velocity = turn * particle.velocity;
        }
        m_particles.push_back(particle);
    }
}

void ParticleSystem::Step(float seconds) {
    Vec3 pull = -upAxis * (gravity * scale * seconds);
    // Velocities are then in the node's space, so gravity has to be turned into it to keep pulling
    // down in the world.
    if (movesWithNode) pull = GetNode().DirectionToLocal(pull);
    for (Particle& particle : m_particles) {
        particle.age += seconds;
        particle.velocity += pull;
        particle.position += particle.velocity * seconds;
        particle.angle += particle.spin * seconds;
    }
    std::erase_if(m_particles, [](const Particle& particle) { return particle.age >= particle.life; });
}

ParticleSystem::Sphere ParticleSystem::WorldBounds() const {
    // Distances in the node's space serve as they are, since Collect only turns and shifts those
    // particles. The greatest size is added because squares reach beyond their centres.
    Vec3 here = GetNode().Position();
    float farthest = 0;
    for (const Particle& particle : m_particles)
        farthest = std::max(farthest, glm::distance(particle.position, movesWithNode ? Vec3(0) : here));
    return {here, farthest + std::max(size.x, size.y) * scale};
}

void ParticleSystem::Collect(DrawList& list) {
    m_vertices.clear();
    // World particles need no transform, so place and turn stay neutral for them.
    Vec3 place(0);
    Quat turn = noRotation;
    if (movesWithNode) {
        place = GetNode().Position();
        turn = GetNode().Rotation();
    }
    int columns = std::max(static_cast<int>(tiles.x), 1), rows = std::max(static_cast<int>(tiles.y), 1);
    Vec2 tileSize(1.0f / static_cast<float>(columns), 1.0f / static_cast<float>(rows));
    for (const Particle& particle : m_particles) {
        float t = particle.age / particle.life;
        float half = particle.size * scale * 0.5f * (growth.KeyCount() ? growth.At(t) : 1.0f);
        float angle = glm::radians(particle.angle);
        // The camera's right and up axes, turned by the particle's angle and half a side long,
        // span the square.
        Vec3 x = (list.Right() * std::cos(angle) + list.Up() * std::sin(angle)) * half;
        Vec3 y = (list.Up() * std::cos(angle) - list.Right() * std::sin(angle)) * half;
        Vec3 at = place + turn * particle.position;
        // Pictures are counted from the upper left one.
        int tile = std::min(static_cast<int>(t * static_cast<float>(columns * rows)), columns * rows - 1);
        // Tiles count from the top but v grows upwards, so the row is flipped. With 4 columns and
        // 2 rows, t = 0.7 gives tile 5: column 1, second row from the top, uv (0.25, 0).
        Vec2 uv = Vec2(tile % columns, rows - 1 - tile / columns) * tileSize;
        uint32_t color = Lerp(startColor, endColor, t).Packed();
        UiVertex a{at - x - y, uv, color}, b{at - x + y, uv + Vec2(0, tileSize.y), color};
        UiVertex c{at + x + y, uv + tileSize, color}, d{at + x - y, uv + Vec2(tileSize.x, 0), color};
        m_vertices.insert(m_vertices.end(), {a, b, c, a, c, d});
    }
    list.AddLoose(*this, m_vertices, GetNode().Position());
}

void ParticleScaler::SetScale(float scale) {
    m_scale = scale;
    // Replaces each system's scale instead of multiplying it. Systems added to the tree later keep
    // their own until this runs again.
    for (ParticleSystem* system : Owner().GetInTree<ParticleSystem>(true)) system->scale = scale;
}

void ParticleSystem::Describe(TypeBuilder<ParticleSystem>& type) {
    type.Base<Renderer>()
        .Field<&ParticleSystem::duration>()
        .Field<&ParticleSystem::loops>()
        .Field<&ParticleSystem::playsAtOnce>()
        .Field<&ParticleSystem::emits>()
        .Field<&ParticleSystem::delay>()
        .Field<&ParticleSystem::rate>()
        .Field<&ParticleSystem::burst>()
        .Field<&ParticleSystem::most>()
        .Field<&ParticleSystem::shape>()
        .Field<&ParticleSystem::shapeSize>()
        .Field<&ParticleSystem::shapeAngle>()
        .Field<&ParticleSystem::lifetime>()
        .Field<&ParticleSystem::speed>()
        .Field<&ParticleSystem::size>()
        .Field<&ParticleSystem::spin>()
        .Field<&ParticleSystem::gravity>()
        .Field<&ParticleSystem::startColor>()
        .Field<&ParticleSystem::endColor>()
        .Field<&ParticleSystem::growth>()
        .Field<&ParticleSystem::movesWithNode>()
        .Field<&ParticleSystem::tiles>()
        .Field<&ParticleSystem::scale>()
        .Method<&ParticleSystem::Play>()
        .Method<&ParticleSystem::Stop>()
        .Property<&ParticleSystem::IsPlaying>("isPlaying");
}

void ParticleScaler::Describe(TypeBuilder<ParticleScaler>& type) {
    // The field only stores the number, which OnCreated passes on; the property goes through
    // SetScale and reaches the systems at once.
    type.Field<&ParticleScaler::m_scale>("scale").Property<&ParticleScaler::Scale, &ParticleScaler::SetScale>(
        "particleScale");
}

}  // namespace engine
