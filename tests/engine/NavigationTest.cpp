/*
 * Lets an agent walk over a flat ground made of box colliders and asks the NavMesh about walls,
 * obstacles and near points. The fixture builds the ground and the agent; a test may add boxes,
 * sets a destination, lets time pass and compares the position with speed times time. The last
 * test works on the baked bytes themselves and checks that Surface refuses altered ones.
 */
#include "engine/navigation/Navigation.h"

#include <gtest/gtest.h>

#include <limits>
#include <stdexcept>

#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/io/Digest.h"
#include "engine/navigation/Bake.h"
#include "engine/navigation/Surface.h"
#include "engine/navigation/SurfaceFile.h"
#include "engine/physics/Collider.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

/// Level ground at height 1 between -50 and 50.
class NavigationTest : public testing::Test, public TestWorld {
protected:
    NavigationTest() {
        // The layers need their names before Box asks for an index by name.
        NameLayers({"default", "ground", "wall"});
        Box("ground", {0, 0.5f, 0}, {100, 1, 100});
        agent.GetNode().SetPosition({0, 1, 0});
        // Full speed is reached at once, so the distance walked is simply 5 times the seconds.
        agent.acceleration = std::numeric_limits<float>::max();
        agent.speed = 5;
    }
    void Box(const char* layer, Vec3 position, Vec3 size) {
        SceneObject& box = SceneObject::Create(layer);
        box.layer = LayerIndex(layer);
        box.GetNode().SetPosition(position);
        box.Add<BoxCollider>().SetSize(size);
    }
    Vec3 At() { return agent.GetNode().Position(); }

    NavMeshAgent& agent = SceneObject::Create("agent").Add<NavMeshAgent>();
};

}  // namespace

TEST_F(NavigationTest, WalksToItsDestinationOnTheGround) {
    ASSERT_TRUE(agent.SetDestination({5, 3, 0}));
    EXPECT_TRUE(agent.IsPathComplete());
    // The destination lies 2 above the ground, yet the distance is the 5 along it and not the
    // slanting 5.39.
    EXPECT_NEAR(agent.RemainingDistance(), 5, 1e-3f);
    Pass(0.5f);
    EXPECT_TRUE(Approximately(At().x, 2.5f)) << At().x;
    EXPECT_NEAR(At().y, 1, 1e-3f);
    EXPECT_NEAR(agent.GetNode().Euler().y, 90, 0.1f);
    // This second would be enough for 5 more, but 2.5 are left; the agent must stop at the
    // destination and not beyond.
    Pass(1);
    EXPECT_EQ(agent.RemainingDistance(), 0);
    EXPECT_EQ(At().x, 5);
    EXPECT_TRUE(agent.IsPathComplete());
    agent.GetNode().SetPosition({2, 1, 0});
    Pass(0.1f);
    EXPECT_EQ(At().x, 2) << "others may move it then";
}

TEST_F(NavigationTest, GathersSpeed) {
    agent.acceleration = 5;
    agent.SetDestination({40, 1, 0});
    Pass(1);
    // Half of 5 times one second squared is 2.5; the tolerance leaves room for the steps of the
    // frames.
    EXPECT_NEAR(At().x, 2.5f, 0.1f);
}

TEST_F(NavigationTest, RefusesWhereThereIsNoGroundAndWhileItIsOff) {
    EXPECT_FALSE(agent.SetDestination({60, 1, 0}));
    EXPECT_TRUE(agent.FindPath({60, 1, 0}).empty());
    agent.SetDestination({5, 1, 0});
    agent.SetEnabled(false);
    EXPECT_TRUE(agent.Corners().empty());
    EXPECT_FALSE(agent.SetDestination({5, 1, 0}));
    // Turning it off dropped the path, and turning it on again must not bring the old destination
    // back.
    agent.SetEnabled(true);
    Pass(0.2f);
    EXPECT_EQ(At().x, 0);
}

TEST_F(NavigationTest, WallsAndObstaclesBarTheWay) {
    Box("wall", {10, 1, 0}, {2, 4, 4});
    auto& barrel = SceneObject::Create("barrel").Add<NavMeshObstacle>();
    barrel.GetNode().SetPosition({0, 0, 8});
    barrel.radius = 1;
    // The wall is 2 wide around x = 10, so its near face is at 9. The barrel at z = 8 with radius
    // 1 is met at 7 in the same way.
    EXPECT_NEAR(NavMesh::Raycast({0, 1, 0}, {20, 1, 0})->x, 9, 1e-3f);
    EXPECT_FALSE(NavMesh::Raycast({0, 1, 0}, {8, 1, 0}));
    EXPECT_NEAR(NavMesh::Raycast({0, 1, 0}, {0, 1, 20})->z, 7, 1e-3f);
    EXPECT_FALSE(NavMesh::Raycast({0, 1, 8.5f}, {0, 1, 0})) << "it starts inside";
    // The destination behind the barrel is accepted, but the path counts as incomplete.
    EXPECT_TRUE(agent.SetDestination({0, 1, 20}));
    EXPECT_FALSE(agent.IsPathComplete());
    barrel.SetEnabled(false);
    EXPECT_FALSE(NavMesh::Raycast({0, 1, 0}, {0, 1, 20}));
}

TEST_F(NavigationTest, FindsTheNearestGround) {
    Box("ground", {0, 20, 0}, {4, 1, 4});
    // From height 8 the ground is 7 away and the platform's top at 20.5 is 12.5 away; from 15 it
    // is 14 against 5.5.
    EXPECT_NEAR(NavMesh::Nearest({0, 8, 0}, 100)->y, 1, 1e-3f);
    EXPECT_NEAR(NavMesh::Nearest({0, 15, 0}, 100)->y, 20.5f, 1e-3f);
    EXPECT_FALSE(NavMesh::Nearest({0, 8, 0}, 2));
}

TEST_F(NavigationTest, AMeshOfAnotherFormIsRefused) {
    const Bytes baked = BakeNavMesh();
    EXPECT_NO_THROW(Surface{baked});
    constexpr size_t firstTile = digestSize + sizeof(SurfaceFile) + sizeof(int32_t);
    // On a little-endian machine the first two bytes turn the upper half of a float into a NaN;
    // the second two make width and height 255 each.
    for (size_t member : {offsetof(dtTileCacheLayerHeader, bmin) + 2, offsetof(dtTileCacheLayerHeader, width)}) {
        Bytes other = baked;
        std::fill_n(&other[firstTile + member], 2, uint8_t{0xFF});
        // The digest is made anew over the changed bytes, so the refusal has to come from the
        // header's values and not from a digest that no longer fits.
        std::ranges::copy(Sha256(ByteView(other).subspan(digestSize)), other.begin());
        EXPECT_THROW(Surface{other}, std::runtime_error) << member;
    }
}
