/*
 * Runs particle systems, lines and trails for a known time, then counts the particles or reads
 * pixels. Add hands out a system that is still inactive; a test finishes its settings, switches it
 * on and lets frames pass. Switching an object or its host off and on is the way these tests start
 * an effect again, and nothing of its earlier life may remain.
 */
#include <gtest/gtest.h>

#include "engine/render/LineRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "tests/support/engine/TestPicture.h"

using namespace engine;

namespace {

class ParticleTest : public testing::Test, public TestPicture {
protected:
    static ParticleSystem& Add() {
        SceneObject& object = SceneObject::Create("Effect");
        // Kept inactive so that the system cannot start before its settings are complete; the test
        // switches it on.
        object.SetActive(false);
        auto& system = object.Add<ParticleSystem>();
        system.rate = 0;
        system.burst = 10;
        system.duration = 1;
        system.lifetime = {0.5f, 0.5f};
        system.speed = {0, 0};
        return system;
    }
};

}  // namespace

TEST_F(ParticleTest, EmitsInRoundsUntilItIsToldToEnd) {
    auto& system = Add();
    system.rate = 20;
    system.Owner().SetActive(true);
    Pass(0.4f);
    // The burst of 10 and 0.4 seconds at 20 a second make 18.
    EXPECT_NEAR(system.Count(), 18, 1);
    Pass(0.4f);
    // Particles live 0.5 seconds: the burst has died, and the last half second gave 10.
    EXPECT_NEAR(system.Count(), 10, 1) << "those of the burst are gone";
    Pass(0.4f);
    // The second round began at 1 with a new burst of 10, and 10 more come from the last half
    // second.
    EXPECT_NEAR(system.Count(), 20, 1) << "the next round";
    system.loops = false;
    Pass(2);
    EXPECT_FALSE(system.IsAlive());
    system.Play();
    Pass(0.1f);
    EXPECT_GE(system.Count(), 10);
    system.Stop(true);
    EXPECT_FALSE(system.IsAlive());
}

TEST_F(ParticleTest, BeginsAnewWithItsHost) {
    auto& system = Add();
    system.delay = 0.2f;
    system.loops = false;
    SceneObject& host = SceneObject::Create("Host");
    system.GetNode().SetParent(&host.GetNode());
    system.Owner().SetActive(true);
    // The second turn of the loop shows that the restart brings back the delay as well as the
    // burst.
    for (int i = 0; i < 2; ++i) {
        Pass(0.1f);
        EXPECT_EQ(system.Count(), 0);
        Pass(0.2f);
        EXPECT_EQ(system.Count(), 10);
        host.SetActive(false);
        host.SetActive(true);
    }
    // Frames that meet the delay's end exactly see one burst too.
    system.delay = 0.25f;
    host.SetActive(false);
    host.SetActive(true);
    // The delay of 0.25 ends exactly with the second frame. A burst counted on both sides of that
    // moment would give 20.
    for (int i = 0; i < 4; ++i) Frame(0.125f);
    EXPECT_EQ(system.Count(), 10);
    system.emits = false;
    Pass(0.5f);
    EXPECT_EQ(system.Count(), 0);
}

TEST_F(ParticleTest, AScalerScalesAllBelowIt) {
    auto& system = Add();
    system.size = {1, 1};
    SceneObject& effect = SceneObject::Create("Effect");
    effect.GetNode().SetPosition({0, 0, 5});
    system.GetNode().SetParent(&effect.GetNode(), false);
    system.shape = ParticleSystem::Shape::Point;
    system.endColor = Color();
    effect.Add<ParticleScaler>().SetScale(6);
    system.Owner().SetActive(true);
    AddCamera();
    Pass(0.04f);
    EXPECT_EQ(At(32, 32), 0xFFFFFFFFu) << log.All();
    // At scale 6 the particle reaches (16, 48) but not (8, 32); at scale 1 it reaches neither.
    EXPECT_EQ(At(16, 48), 0xFFFFFFFFu);
    EXPECT_EQ(At(8, 32), 0xFFu);
    EXPECT_EQ(picture.LastFrame().drawCalls, 1);
    effect.Get<ParticleScaler>()->SetScale(1);
    // No new burst is due yet, so the particles already alive must take on the new scale.
    Frame();
    EXPECT_EQ(At(16, 48), 0xFFu);
}

TEST_F(ParticleTest, ALineRunsThroughItsPoints) {
    AddCamera();
    auto& line = SceneObject::Create("Line").Add<LineRenderer>();
    line.GetNode().SetPosition({0, 2.5f, 5});
    line.startWidth = line.endWidth = 1;
    line.SetPoint(0, {-4, 0, 0});
    line.SetPoint(1, {4, 0, 0});
    Frame();
    EXPECT_EQ(At(32, 48), 0xFFFFFFFFu);
    EXPECT_EQ(At(32, 32), 0xFFu);
    // The second end moves below the first: the line now runs down the left side and leaves the
    // middle of the picture. Points count from the node, which is why it is seen at height 2.5
    // before.
    line.SetPoint(1, {-4, -5, 0});
    Frame();
    EXPECT_EQ(At(32, 48), 0xFFu);
    EXPECT_EQ(At(6, 30), 0xFFFFFFFFu);
}

TEST_F(ParticleTest, ATrailFollowsAndFadesAndBeginsAnew) {
    AddCamera();
    auto& trail = SceneObject::Create("Blade").Add<TrailRenderer>();
    trail.startWidth = trail.endWidth = 1;
    trail.endColor = Color();
    trail.seconds = 0.2f;
    auto move = [&](float from, float to) {
        // Five frames; a quarter is exact in binary, so the last one really has t = 1.
        for (float t = 0; t <= 1; t += 0.25f) {
            trail.GetNode().SetPosition({from + (to - from) * t, 0, 5});
            Frame();
        }
    };
    move(-4, 4);
    EXPECT_EQ(At(32, 32), 0xFFFFFFFFu);
    trail.Owner().SetActive(false);
    trail.GetNode().SetPosition({4, 4, 5});
    trail.Owner().SetActive(true);
    Frame();
    // This pixel lies halfway between the trail's old end and its new place, where a band joining
    // the two would pass.
    EXPECT_EQ(At(57, 45), 0xFFu) << "no band from the old place";
    move(-4, 4);
    // Longer than the 0.2 seconds a piece of the trail lasts.
    Pass(0.3f);
    EXPECT_EQ(At(32, 32), 0xFFu);
}
