/*
 * Checks ray queries, trigger reports, falling bodies and walking characters in small scenes,
 * built anew for each test. Make puts a collider and a Listener on a new object; the Listener
 * writes down who enters and leaves, and Events hands that text out and empties it. Queries answer
 * at once for what has just moved, while trigger reports and the motion of bodies need Frame or
 * Pass to run first. Many expected numbers rest on the default sizes: a box has side 1 and a
 * sphere has radius 0.5.
 */
#include "engine/physics/Physics.h"

#include <gtest/gtest.h>

#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/core/Tree.h"
#include "engine/physics/Collider.h"
#include "engine/render/Mesh.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

struct Listener : Component {
    std::string events;
    std::function<void(Collider&)> onEnter;
    void OnTriggerEnter(Collider& other) override {
        events += "+" + other.Owner().Name();
        // Comes last, as the callback may destroy `other`, whose name must be read before that, or
        // the owner of this very listener.
        if (onEnter) onEnter(other);
    }
    void OnTriggerLeave(Collider& other) override { events += "-" + other.Owner().Name(); }
    std::string Take() { return std::exchange(events, {}); }
};

/// Squares of side 1 in the plane of x and z, raised by `height`.
template <class Height>
AssetPtr<Mesh> Ground(int side, Height&& height) {
    MeshData data;
    data.parts.emplace_back();
    // Both loops include `side`, as a row of n squares has n + 1 corners.
    for (int z = 0; z <= side; ++z)
        for (int x = 0; x <= side; ++x)
            data.positions.push_back({x, height(static_cast<float>(x), static_cast<float>(z)), z});
    for (int z = 0; z < side; ++z)
        for (int x = 0; x < side; ++x) {
            // `a` is the corner at (x, z) and `b` the one a row further in z. With side 10, x = 2
            // and z = 1, a = 13 and b = 24, so the triangles are 13, 24, 14 and 14, 24, 25. Both
            // turn the same way; another order would turn the ground over.
            auto a = static_cast<uint32_t>(z * (side + 1) + x), b = a + static_cast<uint32_t>(side) + 1;
            data.parts[0].insert(data.parts[0].end(), {a, b, a + 1, a + 1, b, b + 1});
        }
    return std::make_shared<Mesh>("ground", std::move(data));
}

class PhysicsTest : public testing::Test, public TestWorld {
protected:
    PhysicsTest() {
        NameLayers({"default", "ground", "monster"});
        RegisterPhysicsTypes();
    }
    template <class C>
    C& Make(const char* name, Vec3 position, bool trigger = false) {
        SceneObject& object = SceneObject::Create(name);
        // Placed before the collider is added, so that the collider begins here and not at the
        // origin.
        object.GetNode().SetPosition(position);
        C& collider = object.Add<C>();
        collider.SetTrigger(trigger);
        object.Add<Listener>();
        return collider;
    }
    static std::string Events(Collider& collider) { return collider.Owner().Get<Listener>()->Take(); }
};

}  // namespace

TEST_F(PhysicsTest, ARayNamesPointDistanceColliderAndObject) {
    auto& box = Make<BoxCollider>("box", {0, 0, 10});
    // The direction has length 3, yet the distance is 9.5 and not a third of it: it is measured in
    // units of the world, up to the front face at 10 - 0.5.
    auto hit = Physics::Raycast({0.2f, 0.1f, 0}, {0, 0, 3});
    ASSERT_TRUE(hit);
    EXPECT_TRUE(Approximately(hit->point, {0.2f, 0.1f, 9.5f})) << hit->point.z;
    EXPECT_NEAR(hit->distance, 9.5f, 1e-4f);
    EXPECT_TRUE(Approximately(hit->normal, {0, 0, -1}));
    EXPECT_EQ(hit->collider, &box);
    EXPECT_EQ(hit->object, &box.Owner());
    EXPECT_FALSE(Physics::Raycast({0, 0, 0}, {0, 0, 1}, 9.4f));
    EXPECT_TRUE(Physics::Raycast({0, 0, 0}, {0, 0, 1}, 9.6f));
    EXPECT_FALSE(Physics::Raycast({0, 0, 0}, {0, 0, -1}));
    EXPECT_FALSE(Physics::Raycast({0, 0, 0}, {0, 0, 0}));
    EXPECT_FALSE(Physics::Raycast({0, 0, 10}, {0, 0, 1})) << "it starts inside";
}

TEST_F(PhysicsTest, EveryShapeIsMetWhereItIs) {
    struct Case {
        const char* components;
        Vec3 top;
    };
    // The expected top is the center plus half the height, times the scale of 2: for the box (1 +
    // 4 / 2) * 2 = 6. A capsule's height includes its caps, and lying along z it rises only by its
    // radius, 0.5 * 2 = 1.
    for (const Case& c : {Case{R"({"type": "BoxCollider", "size": [2, 4, 2], "center": [0, 1, 0]})", {0, 6, 0}},
                          Case{R"({"type": "SphereCollider", "radius": 1.5})", {0, 3, 0}},
                          Case{R"({"type": "CapsuleCollider", "radius": 0.5, "height": 3})", {0, 3, 0}},
                          Case{R"({"type": "CapsuleCollider", "radius": 0.5, "height": 3, "axis": 2})", {0, 1, 0}},
                          Case{R"({"type": "CharacterController", "radius": 0.5, "height": 2})", {0, 2, 0}}}) {
        auto made = ReadTemplate("T", R"({"scale": [2, 2, 2], "components": [)" + std::string(c.components) + "]}", {});
        SceneObject& object = Instantiate(made->Root());
        auto hit = Physics::RaycastDown({0, 0, 0}, 100);
        ASSERT_TRUE(hit) << c.components;
        EXPECT_NEAR(hit->point.y, c.top.y, 0.01f) << c.components;
        // The next case stands in the same place, so this one must be gone before that ray is
        // cast.
        DestroyNow(object);
    }
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(PhysicsTest, LayersAreLookedAtWhenTheRayIsCast) {
    SceneObject& tree = Make<BoxCollider>("tree", {0, 5, 0}).Owner();
    SceneObject& ground = Make<BoxCollider>("ground", {0, 0, 0}).Owner();
    ground.layer = LayerIndex("ground");
    // The ray starts 10 above the point and goes down, so it meets the tree's top at 5.5 first.
    EXPECT_EQ(Physics::RaycastDown({0, 0, 0}, 10)->object, &tree);
    EXPECT_EQ(Physics::RaycastDown({0, 0, 0}, 10, 20, LayerMask("ground"))->object, &ground);
    EXPECT_FALSE(Physics::RaycastDown({0, 0, 0}, 10, unlimited, LayerMask("no such layer")));
    tree.layer = LayerIndex("ground");
    EXPECT_EQ(Physics::RaycastDown({0, 0, 0}, 10, 20, LayerMask("ground"))->object, &tree);
}

TEST_F(PhysicsTest, AllHitsComeNearestFirst) {
    Make<SphereCollider>("far", {0, 0, 30});
    Make<SphereCollider>("near", {0, 0, 10});
    // The slope crosses the ray where its own z is 5, at 19 + 5 = 24 in the world, between the
    // spheres' faces at 9.5 and 29.5.
    Make<MeshCollider>("hill", {-5, 0, 19}).SetMesh(Ground(10, [](float, float z) { return z - 5; }));
    std::string names;
    for (const RayHit& hit : Physics::RaycastAll({0.3f, 0, 0}, {0, 0, 1}, 1000)) names += hit.object->Name() + " ";
    EXPECT_EQ(names, "near hill far ");
}

TEST_F(PhysicsTest, QueriesSeeWhatCodeMovedJustNow) {
    SceneObject& parent = SceneObject::Create("parent");
    SceneObject& child = Make<BoxCollider>("child", {0, 0, 0}).Owner();
    child.GetNode().SetParent(&parent.GetNode());
    EXPECT_TRUE(Physics::RaycastDown({0, 0, 0}, 10));
    for (int i = 1; i < 4; ++i) {
        // Only the parent is moved, and no Frame runs in between, so the query itself has to see
        // the child's new place.
        parent.GetNode().SetPosition({i * 10, i, 0});
        EXPECT_FALSE(Physics::RaycastDown({0, 0, 0}, 10));
        EXPECT_NEAR(Physics::RaycastDown({i * 10, 0, 0}, 10)->point.y, i + 0.5f, 1e-3f);
    }
    parent.GetNode().SetLocalScale(Vec3(4));
    // The parent is at height 3 and the box is now 4 high, so its top is 3 + 2 = 5. With a size of
    // 0.5 it is 2 high, and the top is 3 + 1 = 4.
    EXPECT_NEAR(Physics::RaycastDown({30, 0, 0}, 10)->point.y, 5, 1e-3f);
    child.Get<BoxCollider>()->SetSize({1, 0.5f, 1});
    EXPECT_NEAR(Physics::RaycastDown({30, 0, 0}, 10)->point.y, 4, 1e-3f);
    parent.SetActive(false);
    EXPECT_FALSE(Physics::RaycastDown({30, 0, 0}, 10));
    parent.SetActive(true);
    EXPECT_TRUE(Physics::RaycastDown({30, 0, 0}, 10));
    DestroyNow(child);
    EXPECT_FALSE(Physics::RaycastDown({30, 0, 0}, 10));
}

TEST_F(PhysicsTest, GroundIsFoundFromFarAbove) {
    auto& ground = Make<MeshCollider>("ground", {0, 0, 0});
    ground.SetMesh(Ground(20, [](float x, float) { return x * 0.5f; }));
    // Floats near 10000 lie about 0.001 apart, hence the tolerance of 2e-3.
    for (float x : {0.1f, 7.3f, 19.9f})
        EXPECT_NEAR(Physics::Raycast({x, 10000, 5}, {0, -1, 0})->point.y, x * 0.5f, 2e-3f) << x;
    EXPECT_FALSE(Physics::Raycast({21, 10000, 5}, {0, -1, 0}));
    ground.GetNode().SetLocalScale({1, 3, 1});
    EXPECT_NEAR(Physics::Raycast({7, 10000, 5}, {0, -1, 0})->point.y, 10.5f, 2e-3f);
    auto& empty = Make<MeshCollider>("empty", {0, 0, 0});
    empty.SetMesh(std::make_shared<Mesh>("nothing"));
    empty.SetConvex(true);
    EXPECT_EQ(Physics::RaycastAll({7, 20, 5}, {0, -1, 0}).size(), 1u);
}

TEST_F(PhysicsTest, TriggersReportWhoEntersAndLeaves) {
    auto& zone = Make<BoxCollider>("zone", {0, 0, 0}, true);
    auto& actor = Make<CapsuleCollider>("actor", {5, 0, 0});
    auto& wall = Make<BoxCollider>("wall", {5, 0, 0});
    Frame();
    EXPECT_EQ(Events(zone) + Events(actor) + Events(wall), "") << "two solid ones report nothing";
    // The zone ends at x = 0.5: from 0.7 the capsule reaches into it, from 1.2 it does not. The
    // second Frame shows that staying inside reports nothing more.
    actor.GetNode().SetPosition({0.7f, 0, 0});
    Frame();
    Frame();
    EXPECT_EQ(Events(zone), "+actor");
    EXPECT_EQ(Events(actor), "+zone");
    actor.GetNode().SetPosition({1.2f, 0, 0});
    Frame();
    EXPECT_EQ(Events(zone) + Events(actor), "-actor-zone");
}

TEST_F(PhysicsTest, SwitchingOffAndOnMakesANewContact) {
    auto& bullet = Make<SphereCollider>("bullet", {0, 0, 0}, true);
    auto& target = Make<CapsuleCollider>("target", {0, 0, 0});
    Frame();
    EXPECT_EQ(Events(bullet), "+target");
    // Off and on between two frames still ends the old contact: the next Frame reports the leaving
    // first, then a new entering.
    bullet.SetEnabled(false);
    bullet.SetEnabled(true);
    Frame();
    EXPECT_EQ(Events(bullet), "-target+target");
    Destroy(target.Owner());
    Frame();
    EXPECT_EQ(Events(bullet), "-target");
}

TEST_F(PhysicsTest, AFastBulletMissesNothingOnItsWay) {
    auto& bullet = Make<SphereCollider>("bullet", {0, 0, 0}, true);
    bullet.SetRadius(0.1f);
    auto& thin = Make<BoxCollider>("thin", {5, 0, 0});
    thin.SetSize({0.02f, 2, 2});
    Make<MeshCollider>("wall", {0, 0, 6}).SetMesh(Ground(12, [](float, float) { return 0.0f; }));
    world.Find("wall")->GetNode().SetEuler({0, 0, 90});
    // Turned by 90 degrees about z, the ground stands upright in the plane x = 7 and spans -5 to 7
    // in y and z.
    world.Find("wall")->GetNode().SetPosition({7, -5, -5});
    Frame();
    // The bullet passes the box at 5 and the wall at 7 but touches neither from 0 or from 10, so
    // only a test along the whole way finds them.
    bullet.GetNode().SetPosition({10, 0, 0});
    Frame();
    EXPECT_EQ(Events(bullet), "+wall+thin");
    Frame();
    EXPECT_EQ(Events(bullet), "-wall-thin");
    bullet.GetNode().SetPosition({-100, 0, 0});
    Frame();
    EXPECT_EQ(Events(bullet), "") << "that was a jump";
    auto& target = Make<CapsuleCollider>("target", {-100, 0, 0});
    Frame();
    // The way starts inside the target, which must not count as entering it again.
    bullet.GetNode().SetPosition({-95, 0, 0});
    Frame();
    Frame();
    EXPECT_EQ(Events(target), "+bullet-bullet");
}

TEST_F(PhysicsTest, ListenersMayDestroyWhatTheyMeet) {
    auto& bullet = Make<SphereCollider>("bullet", {0, 0, 0}, true);
    for (int i = 0; i < 3; ++i) Make<CapsuleCollider>("target", {0, 0, 0});
    // Each target is destroyed in the midst of the report about it, and with the last one goes the
    // bullet, whose listener is being called.
    bullet.Owner().Get<Listener>()->onEnter = [&](Collider& other) {
        DestroyNow(other.Owner());
        if (!world.Find("target")) DestroyNow(bullet.Owner());
    };
    Frame();
    Frame();
    EXPECT_EQ(world.Find("target"), nullptr);
    EXPECT_EQ(world.Find("bullet"), nullptr);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(PhysicsTest, BodiesFallAndRestOnTheGround) {
    Make<MeshCollider>("ground", {0, 0, 0}).SetMesh(Ground(20, [](float, float) { return 0.0f; }));
    auto& crate = Make<BoxCollider>("crate", {10, 3, 10});
    auto& body = crate.Owner().Add<Body>();
    SceneObject& lid = Make<SphereCollider>("lid", {10, 4, 10}).Owner();
    lid.GetNode().SetParent(&crate.GetNode());
    Pass(0.2f);
    EXPECT_LT(crate.GetNode().Position().y, 2.9f);
    Pass(3);
    EXPECT_NEAR(crate.GetNode().Position().y, 0.5f, 0.05f);
    // The lid stays 1 above the crate: 0.5 + 1 + its radius of 0.5 makes 2.
    EXPECT_NEAR(Physics::RaycastDown({10, 0, 10}, 50)->point.y, 2, 0.05f) << "what hangs on it follows";
    EXPECT_TRUE(body.IsAsleep());
}

TEST_F(PhysicsTest, ABodyIsFrozenReleasedAndThrown) {
    auto& piece = Make<BoxCollider>("piece", {0, 5, 0});
    auto& body = piece.Owner().Add<Body>();
    body.SetKinematic(true);
    body.SetGravity(false);
    body.Sleep();
    body.AddForce({1000, 0, 0});
    Pass(0.2f);
    EXPECT_EQ(piece.GetNode().Position(), Vec3(0, 5, 0));
    body.SetKinematic(false);
    Pass(0.2f);
    EXPECT_EQ(piece.GetNode().Position(), Vec3(0, 5, 0)) << "it still sleeps";
    body.SetGravity(true);
    body.Wake();
    // A force of 100 for one frame of 0.02 s gives a mass of 1 a speed of 2, which in half a
    // second makes about 1 unit along x.
    body.AddForce({100, 0, 0});
    Frame();
    EXPECT_NEAR(body.Velocity().x, 2, 0.01f);
    Pass(0.5f);
    EXPECT_NEAR(piece.GetNode().Position().x, 1, 0.1f);
    EXPECT_LT(piece.GetNode().Position().y, 4);
}

TEST_F(PhysicsTest, ACharacterWalksClimbsStepsAndStopsAtWalls) {
    Make<MeshCollider>("ground", {-10, 0, -10}).SetMesh(Ground(40, [](float, float) { return 0.0f; }));
    Make<BoxCollider>("step", {3, 0, 0}).SetSize({2, 0.4f, 4});
    Make<BoxCollider>("wall", {8, 0, 0}).SetSize({1, 10, 40});
    auto& walker = Make<CharacterController>("walker", {0, 3, 0});
    auto walk = [&](Vec3 speed, float seconds) {
        for (; seconds > 0; seconds -= 0.02f) {
            Frame();
            walker.MoveWithGravity(speed);
        }
        return walker.GetNode().Position();
    };
    EXPECT_NEAR(walk({0, 0, 0}, 1).y, 1, 0.03f);
    EXPECT_TRUE(walker.IsGrounded());
    // 6 * 0.5 = 3 brings it to the middle of the step, whose top is at 0.4 / 2 = 0.2.
    EXPECT_NEAR(walk({6, 0, 0}, 0.5f).y, 1.2f, 0.03f) << "on the step";
    // Unhindered it would reach x = 9. The wall's face is at 7.5 and the walker's radius is 0.5,
    // so it stops at 7, while z gains its full 3.
    Vec3 end = walk({6, 0, 3}, 1);
    EXPECT_NEAR(end.x, 7, 0.05f);
    EXPECT_NEAR(end.y, 1, 0.03f);
    EXPECT_NEAR(end.z, 3, 0.1f) << "it slides along the wall";
}

TEST_F(PhysicsTest, ACharacterClimbsAHillButNoCliff) {
    for (auto [rise, climbs] : {std::pair{0.5f, true}, {2.0f, false}}) {
        auto& hill = Make<MeshCollider>("hill", {-5, 0, -10});
        // Flat up to x = 7 of the mesh, which is 2 in the world, then rising at about 27 or 63
        // degrees.
        hill.SetMesh(Ground(20, [rise = rise](float x, float) { return std::max(x - 7, 0.0f) * rise; }));
        auto& walker = Make<CharacterController>("walker", {0, 1.1f, 0});
        for (int i = 0; i < 50; ++i) {
            Frame();
            walker.MoveWithGravity({6, 0, 0});
        }
        if (climbs)
            EXPECT_NEAR(walker.GetNode().Position().x, 6, 0.3f);
        else
            EXPECT_LT(walker.GetNode().Position().x, 2.2f);
        DestroyNow(hill.Owner());
        DestroyNow(walker.Owner());
    }
}

TEST_F(PhysicsTest, APointLiesInAPolygonOrNot) {
    auto& shape = SceneObject::Create("shape").Add<PolygonCollider>();
    EXPECT_FALSE(shape.Contains({0, 0}));
    // The corner at (2, 1) cuts a notch into the top. Less the object's x of 10, the points tested
    // are (3.5, 1) inside, (2, 2) in the notch and (-1, 1) to the left; the z of 500 plays no
    // part.
    shape.points = {{0, 0}, {4, 0}, {4, 4}, {2, 1}, {0, 4}};
    shape.GetNode().SetPosition({10, 0, 500});
    EXPECT_TRUE(shape.Contains({13.5f, 1}));
    EXPECT_FALSE(shape.Contains({12, 2}));
    EXPECT_FALSE(shape.Contains({9, 1}));
}
