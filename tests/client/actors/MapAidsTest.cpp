/*
 * Checks four small helpers for maps: dots along a way, a coloured zone, a spawn wave that shows
 * its zone, and a figure that walks to a point. The dots and the zone are judged by the vertices
 * that they produce, the wave and the figure by their state after some frames.
 */
#include <gtest/gtest.h>

#include "client/actors/pathfinding/MapMove.h"
#include "client/actors/pathfinding/MapPath.h"
#include "client/actors/pathfinding/RectangleZone.h"
#include "client/actors/spawn/SpawnMarkers.h"
#include "engine/render/Renderer.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Vec2;
using engine::Vec3;

namespace {

class MapAidsTest : public testing::Test, public ClientWorld {};

}  // namespace

TEST_F(MapAidsTest, AWayIsDrawnAsDots) {
    struct Case {
        std::vector<Vec2> way;
        float ratio;
        std::vector<float> dots;  // their middles
    };
    // 75 / 7 is about 10.71, so the dots between the ends at 0 and 75 are expected at 10.71, 32.14
    // and 53.57. A ratio of 0 leaves just the ends.
    const float third = 75.0f / 7;
    for (const Case& c : std::vector<Case>{{{}, 0.8f, {}},
                                           {{{10, 5}}, 0.8f, {10}},
                                           {{{0, 5}, {75, 5}}, 0.8f, {0, third, 3 * third, 5 * third, 75}},
                                           {{{0, 5}, {75, 5}}, 0, {0, 75}}}) {
        auto& path = engine::SceneObject::CreateElement("path").Add<MapPath>();
        path.MiddleRatio = c.ratio;
        path.SetPath(c.way);
        // Six vertices make one quad of two triangles, which is repeated for each dot. The colour
        // on vertex 3 shows that the copies keep their attributes; vertices 0 and 2 are opposite
        // corners, so their mean is the middle.
        std::vector<engine::UiVertex> mesh(6);
        mesh[3].color = 0xFF0000FF;
        path.ModifyMesh(mesh);
        ASSERT_EQ(mesh.size(), c.dots.size() * 6);
        for (size_t i = 0; i < c.dots.size(); ++i) {
            EXPECT_NEAR((mesh[i * 6].position.x + mesh[i * 6 + 2].position.x) / 2, c.dots[i], 0.01f);
            EXPECT_EQ(mesh[i * 6 + 3].color, 0xFF0000FF);
        }
        // Fewer vertices than one quad must be left as they are.
        std::vector<engine::UiVertex> small(3);
        path.ModifyMesh(small);
        EXPECT_EQ(small.size(), 3u);
    }
}

TEST_F(MapAidsTest, AZoneHasFourColouredCorners) {
    auto& zone = engine::SceneObject::Create("zone").Add<RectangleZone>();
    // Hidden before it has any corners; setting them must not bring it into view.
    zone.Hide();
    Frame();
    zone.SetZonePoint({1, 2, 3}, {4, 5, 6});
    auto* renderer = zone.Owner().Get<engine::MeshRenderer>();
    ASSERT_TRUE(renderer && renderer->mesh);
    EXPECT_FALSE(renderer->Enabled());
    zone.Show();
    EXPECT_TRUE(renderer->Enabled());
    EXPECT_EQ(renderer->mesh->Data().positions, (std::vector<Vec3>{{1, 2, 3}, {1, 2, 6}, {4, 5, 3}, {4, 5, 6}}));
    EXPECT_EQ(renderer->mesh->Data().colors, std::vector<engine::Color>(4, {0, 1, 0, 1}));
}

TEST_F(MapAidsTest, AWaveShowsItsZoneWhileItIsSelected) {
    auto& zone = engine::SceneObject::Create("wave").Add<RectangleZone>();
    auto& wave = zone.Owner().Add<SpawnWave>();
    Frame();
    EXPECT_FALSE(zone.IsShown());
    // Being selected isn't enough: the zone appears when the trigger type is ZONE as well. After
    // that, a change of arg4 reaches the zone's far corner within a frame.
    wave.selectInEditor = true;
    Frame();
    EXPECT_FALSE(zone.IsShown()) << "another trigger has no zone";
    wave.triggerType = WTC_TYPE::ZONE;
    Frame();
    EXPECT_TRUE(zone.IsShown());
    wave.arg4 = 7;
    Frame();
    EXPECT_EQ(zone.maxPoint, Vec3(7, 0, 0));
}

TEST_F(MapAidsTest, AFigureWalksByItself) {
    auto& figure = engine::SceneObject::Create("figure").Add<MapMove>();
    // The destination's second value is z, and the yaw of a quarter turn applies at the end. On
    // the way the figure faces 180 degrees, towards negative z, and covers about 1.8 units in 0.3
    // s.
    figure.OnSynchronize({.Destination = {0, -3}, .yaw = 1.5707963f}, MoveStatus::PrepareStop);
    Pass(0.3f);
    EXPECT_NEAR(figure.GetNode().Position().z, -1.8f, 0.15f);
    EXPECT_NEAR(figure.GetNode().Euler().y, 180, 0.1f);
    EXPECT_TRUE(RunUntil([&] { return figure.Status() == MoveStatus::Stopped; }, 50));
    EXPECT_EQ(figure.GetNode().Position(), Vec3(0, 0, -3));
    EXPECT_NEAR(figure.GetNode().Euler().y, 90, 0.1f);
}
