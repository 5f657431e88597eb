/*
 * Steps effect components through simulated frames and checks what a renderer, a node or a
 * listener shows after each step. Effects are made by hand or taken from the object pool through a
 * template. Several tests run a second life, by returning the copy to the pool or showing the
 * object again, to prove that nothing of the first one remains. The expected values follow from
 * the step lengths given to Frame.
 */
#include <gtest/gtest.h>

#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/EventMgr.h"
#include "client/features/settings/SettingMgr.h"
#include "client/world/effects/AlphaCurve.h"
#include "client/world/effects/EffectMaterialScript.h"
#include "client/world/effects/EffectQuality.h"
#include "client/world/effects/EffectRemains.h"
#include "client/world/effects/MaterialQuality.h"
#include "client/world/effects/SmallEffects.h"
#include "client/world/effects/UVAnimation.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::SceneObject;
using engine::Vec2;
using engine::Vec4;

namespace {

struct EffectsTest : testing::Test, ClientWorld {
    /// A copy of the pool's, of a template with these components.
    SceneObject& Take(const std::string& components) {
        // The text is pasted into a JSON array behind a MeshRenderer, so it must be a list without
        // a leading comma. Alpha and Value read the material through that renderer.
        Put("Effect/Test.json", R"({"name": "Test", "components": [{"type": "MeshRenderer"},)" + components + "]}");
        return TakeAgain();
    }
    SceneObject& TakeAgain() { return *CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/Test"); }
    static float Alpha(SceneObject& effect) { return effect.Get<engine::Renderer>()->GetMaterial()->GetColor().a; }
    static Vec4 Value(SceneObject& effect, const char* property) {
        return effect.Get<engine::Renderer>()->GetMaterial()->GetVector(property);
    }
};

}  // namespace

TEST_F(EffectsTest, ATileHasItsPlaceInTheGrid) {
    // A place holds the tile's offset in x and y and its size in z and w, with tile 0 in the upper
    // left and y growing upwards. Tile 9 of 8 wraps to tile 1, and 5.9 is cut to 5, column 1 of
    // the lower row. Zero columns count as one. A negative tile shows the first one: wrapped, -2
    // would be tile 7 of 9.
    struct {
        int columns, rows;
        float tile;
        Vec4 place;
    } cases[] = {
        {4, 2, 9, {0.25f, 0.5f, 0.25f, 0.5f}},
        {4, 2, 5.9f, {0.25f, 0, 0.25f, 0.5f}},
        {0, 2, 1, {0, 0, 1, 0.5f}},
        {3, 3, -2, {0, 2 / 3.0f, 1 / 3.0f, 1 / 3.0f}},
    };
    auto& effect = SceneObject::Create("Effect");
    effect.Add<engine::MeshRenderer>();
    auto& script = effect.Add<EffectMaterialScript>();
    script.seqType = SeqType::FixedFrame;
    for (auto& c : cases) {
        script.tileCol = c.columns;
        script.tileRow = c.rows;
        script.seqValue = c.tile;
        Frame();
        EXPECT_LT(glm::distance(Value(effect, "_UVTile"), c.place), 1e-5f) << c.tile;
    }
}

TEST_F(EffectsTest, EachLifeOfAPooledEffectIsSeenFromItsBeginning) {
    SceneObject* effect = &Take(R"({"type": "Orvex.EffectMaterialScript", "tileCol": 2, "seqValue": 0.25, "delay": 0.5,
                                    "once": true, "color": [1, 1, 1, 0.75]})");
    for (int life = 0; life < 2; ++life) {
        EXPECT_EQ(Alpha(*effect), 0) << life;  // it may be drawn before its first step
        std::string seen;
        for (int i = 0; i < 8; ++i) {
            Frame(0.25f);
            // An alpha of 0 can only mean hidden here, since the color's own alpha is 0.75. With
            // two columns the first tile has x 0 and the second 0.5, noted as a and b.
            seen += Alpha(*effect) == 0 ? '-' : Value(*effect, "_UVTile").x == 0 ? 'a' : 'b';
        }
        // It waits, shows one tile after the other, and is gone.
        EXPECT_EQ(seen, "---ab---") << life;
        CoreEntry::gGameObjPoolMgr()->Destroy(effect);
        effect = &TakeAgain();
    }
}

TEST_F(EffectsTest, ACurveFadesAnEffectEachTimeItIsShown) {
    auto& object = SceneObject::Create("Fading");
    object.SetActive(false);
    object.Add<engine::MeshRenderer>().SetMaterial(engine::Material::Make("Effect/Additive"));
    // The line falls from 1 at time 0 to 0 at time 1, so 0.25 s leave 0.75, and past its end the 0
    // has to hold.
    object.Add<AlphaCurve>().ani = engine::Curve::Line(0, 1, 1, 0);
    for (int life = 0; life < 2; ++life) {
        object.SetActive(true);
        EXPECT_EQ(Alpha(object), 1);
        Frame(0.25f);
        EXPECT_NEAR(Alpha(object), 0.75f, 1e-5f);
        for (int i = 0; i < 10; ++i) Frame(0.25f);
        EXPECT_EQ(Alpha(object), 0);
        object.SetActive(false);
    }
}

TEST_F(EffectsTest, AFadingThatGoesThereAndBackNeverEnds) {
    auto& object = SceneObject::Create("Smoke");
    object.SetActive(false);
    object.Add<engine::MeshRenderer>().SetMaterial(engine::Material::Make("Standard"));
    auto& fading = object.Add<AlphaCurve>();
    fading.ani = engine::Curve::Line(0, 1, 1, 0);
    fading.ani.pingPong = true;
    object.SetActive(true);
    // There and back takes 2 s: the steps at 0.5, 1, 1.5 and 2 s give 0.5, 0, 0.5 and 1. The next
    // step begins a new round at time 0, which is why 1 appears twice.
    for (float expected : {0.5f, 0.0f, 0.5f, 1.0f, 1.0f, 0.5f, 0.0f}) {  // at its end it starts over
        Frame(0.5f);
        EXPECT_NEAR(Alpha(object), expected, 1e-5f);
    }
}

// The images take their slots in turn. With three of them the newest has 3/4 of full alpha and
// loses 1/4 per frame, so in the fourth frame the slot that would reach 0 holds the new image.
TEST_F(EffectsTest, AfterImagesFollowOneAnother) {
    auto& effect = SceneObject::Create("Effect");
    engine::Instantiate(CoreEntry::gResLoader()->LoadResource("Models/GreyWolf")->Root(), &effect.GetNode());
    auto& remains = effect.Add<EffectRemains>();
    // Each call also advances the world by one frame, so the number of calls matters. The alphas
    // are percentages in the order of the nodes.
    auto look = [&] {
        Frame();
        std::string alphas;
        engine::Node* images = effect.GetNode().FindChild("__imagenodes");
        for (engine::Node* image : images ? images->Children() : std::vector<engine::Node*>()) {
            const bool isShown = image->Owner().IsActive();
            alphas += isShown ? std::to_string(static_cast<int>(100 * Alpha(image->Owner()))) + " " : "- ";
            if (isShown) EXPECT_GT(image->Owner().Get<engine::MeshRenderer>()->mesh->Data().positions.size(), 100u);
        }
        return alphas;
    };
    for (const char* expected : {"75 - - ", "50 75 - ", "25 50 75 ", "75 25 50 "}) EXPECT_EQ(look(), expected);
    // Held by reference, so a mesh put in place of the old one would be noticed too. In the next
    // three frames each slot is taken once more, yet the vertices must stay at the same address.
    const auto& mesh = effect.GetNode().DeepFindChild("0")->Owner().Get<engine::MeshRenderer>()->mesh;
    const auto* memory = mesh->Data().positions.data();
    for (const char* expected : {"50 75 25 ", "25 50 75 ", "75 25 50 "}) EXPECT_EQ(look(), expected);
    EXPECT_EQ(mesh->Data().positions.data(), memory) << "taken anew without new memory";
    engine::EndLife(effect);
    effect.SetActive(false);
    effect.SetActive(true);
    EXPECT_EQ(look(), "75 - - ") << "nothing is left of the life before";
    // The newest of n images has n / (n + 1) of full alpha: 3/4 for three, 1/2 for one. A negative
    // count leaves no image.
    remains.frameCount = 1;
    EXPECT_EQ(look(), "50 ");
    remains.frameCount = -1;
    EXPECT_EQ(look(), "");
}

TEST_F(EffectsTest, ATextureRunsOverItsSurfaceWhileTheGameStandsStill) {
    SceneObject& effect = Take(R"({"type": "Orvex.UVAnimation", "uvOffsetSpeed": [1, -0.5]})");
    auto offset = [&] {
        return Vec2(effect.Get<engine::Renderer>()->values.FindVector("_MainTex_ST")->z,
                    effect.Get<engine::Renderer>()->values.FindVector("_MainTex_ST")->w);
    };
    world.time.scale = 0;
    // Each step adds 0.5 and -0.25 although the time scale is 0. An offset is brought back only
    // after it passes 1 or -1: x goes from 1 to 1.5 and so to 0.5, while y keeps -1 and turns
    // -1.25 into -0.25.
    for (Vec2 expected : {Vec2(0.5f, -0.25f), {1, -0.5f}, {0.5f, -0.75f}, {1, -1}, {0.5f, -0.25f}}) {
        Frame(0.5f);
        EXPECT_EQ(offset(), expected);
    }
    effect.Get<UVAnimation>()->pauseTimer = true;
    Frame(0.5f);
    EXPECT_EQ(offset(), Vec2(0.5f, -0.25f));
}

TEST_F(EffectsTest, TheQualityDecidesOnPartsAndMaterialsBeforeAnybodyHearsOfIt) {
    auto& effect = SceneObject::Create("Effect");
    auto& quality = effect.Add<EffectQuality>();
    auto& low = SceneObject::Create("Low", &effect.GetNode());
    auto& middle = SceneObject::Create("Middle", &effect.GetNode());
    quality.LowObjs = {&low, nullptr};
    quality.MidObjs = {&middle};
    auto& surface = SceneObject::Create("Surface");
    auto rich = engine::Material::Make("Standard"), simple = engine::Material::Make("Standard");
    auto& renderer = surface.Add<engine::MeshRenderer>();
    renderer.SetMaterial(rich);
    surface.Add<MaterialQuality>().mats = {simple};

    // Its note is taken inside the event, so it shows the state at that moment and not the one
    // after SetPicSetting has returned.
    struct Ear : engine::Component {
        std::function<void()> call;
        void OnQuality(GameEvent, EventParameter*) { call(); }
    };
    std::string heard;
    auto look = [&] {
        heard = std::string(low.IsActive() ? "low " : "") + (middle.IsActive() ? "middle " : "") +
                (renderer.GetMaterial() == simple ? "simple" : "rich");
    };
    auto& ear = SceneObject::Create("Ear").Add<Ear>();
    ear.call = look;
    CoreEntry::gEventMgr()->AddListener(GE_CC_GameGraphicSetting, EventFunction::Of<&Ear::OnQuality>(&ear), false);
    // Neighbouring levels expect different texts, so a level that raised no event would leave the
    // old note and fail.
    for (auto [level, expected] : {std::pair{1, "simple"}, {2, "low rich"}, {3, "low middle rich"}, {1, "simple"}}) {
        SettingMgr::Instance().SetPicSetting(level);
        EXPECT_EQ(heard, expected) << level;
    }
    // Who comes later sees the same.
    auto& late = engine::Instantiate(effect);
    EXPECT_FALSE(late.GetNode().Child(0).Owner().IsActive());
    // With the first effect gone, the copy has to react to the setting itself and switch its own
    // child.
    engine::DestroyNow(effect);
    SettingMgr::Instance().SetPicSetting(2);
    EXPECT_TRUE(late.GetNode().Child(0).Owner().IsActive());
}

TEST_F(EffectsTest, ADelayHidesEachLifeOfAnEffect) {
    SceneObject* effect = &Take(R"({"type": "Orvex.Delay", "delayTime": 1})");
    for (int life = 0; life < 2; ++life) {
        // A step without time must already find the effect hidden. The wait goes on although the
        // object is inactive: 0.6 s fall short of the delay of 1 s, 1.2 s exceed it.
        Frame(0);
        EXPECT_FALSE(effect->IsActive());
        Frame(0.6f);
        EXPECT_FALSE(effect->IsActive());
        Frame(0.6f);
        EXPECT_TRUE(effect->IsActive());
        Frame(2);
        EXPECT_TRUE(effect->IsActive());
        CoreEntry::gGameObjPoolMgr()->Destroy(effect);
        effect = &TakeAgain();
    }
}

TEST_F(EffectsTest, AnEffectFollowsItsObjectUntilItsTimeIsOver) {
    auto& target = SceneObject::Create("Target");
    target.GetNode().SetPosition({1, 0, 0});
    engine::Ref<SceneObject> follows = SceneObject::Create("Follows"), stays = SceneObject::Create("Stays");
    // Both take the target's position in Init; the last argument decides whether later moves are
    // followed.
    follows->Add<EffectAttach>().Init(target, 1, true);
    stays->Add<EffectAttach>().Init(target, 0.5f, false);
    target.GetNode().SetPosition({5, 0, 0});
    Frame(0.25f);
    EXPECT_EQ(follows->GetNode().Position().x, 5);
    EXPECT_EQ(stays->GetNode().Position().x, 1);
    Frame(0.3f);
    EXPECT_FALSE(stays);
    // Without its target the effect keeps the last position and lives out its time of 1 s: 0.8 s
    // have passed after the next step, 1.05 s after the one behind it.
    engine::DestroyNow(target);
    Frame(0.25f);
    EXPECT_EQ(follows->GetNode().Position().x, 5);
    Frame(0.25f);
    EXPECT_FALSE(follows);
}
