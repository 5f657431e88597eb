/*
 * Breaks a crate made from its template and watches the pieces over simulated time. The blow swaps
 * the whole model for the broken one and drives the pieces away from the caster; some seconds
 * later the crate is destroyed and gone from the scene's list. A second blow in between must not
 * keep it alive.
 */
#include <gtest/gtest.h>

#include "client/actors/spawn/CBrokenObject.h"
#include "client/world/SceneMgr.h"
#include "engine/core/Tree.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Vec3;

class CrateTest : public testing::Test, public ClientWorld {
protected:
    CrateTest() {
        CoreEntry::CoreInit();
        engine::SceneObject& floor = engine::SceneObject::Create("floor");
        // The box is 1 high and centred at -0.5, so its top lies at 0.
        floor.GetNode().SetPosition({0, -0.5f, 0});
        floor.Add<engine::BoxCollider>().SetSize({100, 1, 100});
    }
};

TEST_F(CrateTest, BreaksOnceIntoPiecesThatFlyAwayFromTheBlow) {
    auto original = engine::Resources::Current().Load<engine::Template>("Models/BreakableCrate");
    ASSERT_TRUE(original);
    engine::Ref<engine::SceneObject> crate = engine::Instantiate(original->Root());
    Pass(0.5f);
    EXPECT_EQ(CoreEntry::gSceneMgr()->brokedObjArray().size(), 1u);
    auto renderer = [&](const char* part) { return crate->GetNode().FindChild(part)->Owner().Get<engine::Renderer>(); };
    // The mean place of the pieces, which is right only while the template has exactly eight
    // bodies.
    auto middle = [&] {
        Vec3 sum(0);
        for (auto* piece : crate->GetInTree<engine::Body>(true)) sum += piece->GetNode().Position();
        return sum / 8.0f;
    };
    const Vec3 before = middle();
    EXPECT_TRUE(renderer("whole")->Enabled());

    engine::SceneObject& caster = engine::SceneObject::Create("caster");
    // The blow comes from the low side of z, so the pieces should drift towards greater z.
    caster.GetNode().SetPosition({0, 0, -2});
    crate->Get<CBrokenObject>()->DoBroked(caster, 3);
    EXPECT_FALSE(renderer("whole")->Enabled());
    EXPECT_TRUE(renderer("broken")->IsActiveAndEnabled());
    Pass(1);
    const Vec3 after = middle();
    EXPECT_GT(after.z, before.z + 0.3f) << after.z;
    crate->Get<CBrokenObject>()->DoBroked(caster, 3);
    Pass(4.5f);
    EXPECT_FALSE(crate);
    EXPECT_TRUE(CoreEntry::gSceneMgr()->brokedObjArray().empty());
}
