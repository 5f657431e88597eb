#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "engine/render/Picture.h"
#include "engine/render/Renderer.h"

namespace engine {

/// Small squares that face the camera, come out of a place, move and fade. Starts again when its object is deactivated
/// and activated.
class ParticleSystem : public Renderer {
public:
    enum class Shape { Point, Sphere, Cone, Box };

    // What it looks like.
    float duration = 5;  // of one round of emission, seconds
    bool loops = true;
    bool playsAtOnce = true;  // when its object is activated
    bool emits = true;
    float delay = 0;  // before the first round
    float rate = 10;  // particles a second
    int burst = 0;    // at the start of each round
    int most = 1000;
    Shape shape = Shape::Cone;
    float shapeSize = 0.5f;  // radius, or half of the side
    float shapeAngle = 25;   // of the cone around the node's forward axis
    Vec2 lifetime{1, 1};     // from least to most, as the three that follow
    Vec2 speed{1, 1};
    Vec2 size{0.2f, 0.2f};
    Vec2 spin{0, 0};  // degrees a second
    float gravity = 0;
    Color startColor, endColor{1, 1, 1, 0};
    Curve growth;  // size over the particle's life from 0 to 1; none: it keeps its size
    bool movesWithNode = false;
    Vec2 tiles{1, 1};  // columns and rows of pictures in the texture, shown one after another
    /// For all lengths; `ParticleScaler` sets it.
    float scale = 1;

    /// Goes on when it was stopped in the middle; one that has ended begins anew.
    void Play();
    /// No new particles; those that are there live on unless they are cleared.
    void Stop(bool clear = false);
    bool IsPlaying() const { return m_playing; }
    /// Playing, or some particles are left.
    bool IsAlive() const { return m_playing || !m_particles.empty(); }
    int Count() const { return static_cast<int>(m_particles.size()); }

    void LateStep() override;
    void OnEnabled() override;
    static void Describe(TypeBuilder<ParticleSystem>& type);

protected:
    Sphere WorldBounds() const override;
    void Collect(DrawList& list) override;

private:
    struct Particle {
        Vec3 position, velocity;  // in the world or, when they move with the node, in its space
        float age, life, size, angle, spin;
    };
    void Emit(int count);
    void Step(float seconds);

    std::vector<Particle> m_particles;
    std::vector<UiVertex> m_vertices;
    float m_time = 0;
    float m_toEmit = 0;  // what is left of a whole particle
    bool m_playing = false;
};

/// Scales all particle systems on its object and below it.
class ParticleScaler : public Component {
public:
    float Scale() const { return m_scale; }
    void SetScale(float scale);

    void OnCreated() override { SetScale(m_scale); }
    static void Describe(TypeBuilder<ParticleScaler>& type);

private:
    float m_scale = 1;
};

}  // namespace engine
