#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/math/Math.h"
#include "engine/resource/Asset.h"

class btCollisionShape;

namespace engine {

class Mesh;

/// What rays and bodies meet. It follows its object's place and scale. Two colliders of which one is a trigger pass
/// through each other and report it to the components of both objects: OnTriggerEnter and OnTriggerLeave with the other
/// collider. Switching one off ends its contacts, and switching it on again makes new ones.
class Collider : public Component {
public:
    Collider();
    ~Collider() override;

    bool IsTrigger() const { return m_trigger; }
    void SetTrigger(bool trigger);
    Vec3 Center() const { return m_center; }
    void SetCenter(Vec3 center) { Set(m_center, center); }

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(TypeBuilder<Collider>& type);

    struct Part;  // its share of the physics space
    Part* GetPart() const { return m_part.get(); }

protected:
    /// At the given scale, around the centre.
    virtual std::shared_ptr<btCollisionShape> MakeShape(Vec3 scale) const = 0;
    template <class V>
    void Set(V& field, const V& value) {
        if (field == value) return;
        field = value;
        Rebuild();
    }
    /// Its shape has changed.
    void Rebuild();

private:
    friend struct Part;

    bool m_trigger = false;
    Vec3 m_center{0};
    std::unique_ptr<Part> m_part;  // while it is enabled
};

class BoxCollider : public Collider {
public:
    Vec3 Size() const { return m_size; }
    void SetSize(Vec3 size) { Set(m_size, size); }
    static void Describe(TypeBuilder<BoxCollider>& type);

protected:
    std::shared_ptr<btCollisionShape> MakeShape(Vec3 scale) const override;

private:
    Vec3 m_size{1};
};

class SphereCollider : public Collider {
public:
    float Radius() const { return m_radius; }
    void SetRadius(float radius) { Set(m_radius, radius); }
    static void Describe(TypeBuilder<SphereCollider>& type);

protected:
    std::shared_ptr<btCollisionShape> MakeShape(Vec3 scale) const override;

private:
    float m_radius = 0.5f;
};

class CapsuleCollider : public Collider {
public:
    float Radius() const { return m_radius; }
    void SetRadius(float radius) { Set(m_radius, radius); }
    /// With both round ends.
    float Height() const { return m_height; }
    void SetHeight(float height) { Set(m_height, height); }
    static void Describe(TypeBuilder<CapsuleCollider>& type);

protected:
    std::shared_ptr<btCollisionShape> MakeShape(Vec3 scale) const override;

private:
    float m_radius = 0.5f;
    float m_height = 2;
    int m_axis = 1;  // 0 along x, 1 upright, 2 along z
};

/// Triangles as they are, for what stands still, or the convex body around them.
class MeshCollider : public Collider {
public:
    const AssetPtr<Mesh>& GetMesh() const { return m_mesh; }
    void SetMesh(AssetPtr<Mesh> mesh) { Set(m_mesh, mesh); }
    bool Convex() const { return m_convex; }
    void SetConvex(bool convex) { Set(m_convex, convex); }
    static void Describe(TypeBuilder<MeshCollider>& type);

protected:
    std::shared_ptr<btCollisionShape> MakeShape(Vec3 scale) const override;

private:
    AssetPtr<Mesh> m_mesh;
    bool m_convex = false;
};

/// An upright capsule that walks: it slides along walls, climbs steps and stands on the ground.
class CharacterController : public Collider {
public:
    float Radius() const { return m_radius; }
    void SetRadius(float radius) { Set(m_radius, radius); }
    float Height() const { return m_height; }
    void SetHeight(float height) { Set(m_height, height); }

    /// Moves the object by that way, as far as solid colliders let it.
    void Move(Vec3 way);
    /// For one frame at that speed a second; the vertical part is gravity's.
    void MoveWithGravity(Vec3 speed);
    /// After the last move.
    bool IsGrounded() const { return m_grounded; }

    static void Describe(TypeBuilder<CharacterController>& type);

protected:
    std::shared_ptr<btCollisionShape> MakeShape(Vec3 scale) const override;

private:
    struct Walk;

    float m_radius = 0.5f;
    float m_height = 2;
    float m_step = 0.3f;  // highest that it climbs
    float m_slope = 45;   // steepest that it stands on, in degrees
    float m_fallSpeed = 0;
    bool m_grounded = false;
};

/// Lets physics move the object, by its first collider. While it is kinematic, code moves it and it pushes others.
class Body : public Component {
public:
    bool IsKinematic() const { return m_kinematic; }
    void SetKinematic(bool kinematic);
    bool HasGravity() const { return m_gravity; }
    void SetGravity(bool gravity);
    float Mass() const { return m_mass; }
    void SetMass(float mass);

    /// Acts during the next step.
    void AddForce(Vec3 force);
    Vec3 Velocity() const;
    /// It stands still until something touches or wakes it.
    void Sleep();
    void Wake();
    bool IsAsleep() const;

    void OnEnabled() override { Rebuild(); }
    void OnDisabled() override { Rebuild(); }
    static void Describe(TypeBuilder<Body>& type);

private:
    void Rebuild();

    bool m_kinematic = false;
    bool m_gravity = true;
    bool m_asleep = false;  // also while there is nothing that could sleep
    float m_mass = 1;
};

/// A flat shape in the object's own x and y; it takes no part in physics.
class PolygonCollider : public Component {
public:
    std::vector<Vec2> points;

    /// Whether the point lies inside as seen along the world's z.
    bool Contains(Vec2 worldPoint) const;
    static void Describe(TypeBuilder<PolygonCollider>& type);
};

}  // namespace engine
