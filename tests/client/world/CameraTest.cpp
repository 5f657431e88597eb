/*
 * Checks where the main camera stands, and which mode steers it, as targets move, events arrive
 * and fingers drag. The fixture sets up a camera and a target at (10, 0, 10); Follow() adds the
 * follow mode and runs one frame, after which Behind() gives the expected place for a distance.
 * Other modes, such as the boss entrance, the height mode or a borrowed camera for shakes, then
 * take over, and the tests check that following resumes properly afterwards. Since modes do their
 * work in frames, most steps are an action, some simulated time and a comparison.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/EventMgr.h"
#include "client/features/player/RideData.h"
#include "client/net/NetMgr.h"
#include "client/net/records/Appearance.h"
#include "client/world/MapMgr.h"
#include "client/world/camera/BossCameras.h"
#include "client/world/camera/CameraControl.h"
#include "client/world/camera/CameraHeight.h"
#include "client/world/camera/CameraMgr.h"
#include "client/world/camera/CameraShake.h"
#include "demo/GameServer.h"
#include "engine/audio/Audio.h"
#include "engine/core/Layers.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::SceneObject;
using engine::Vec3;

namespace {

class CameraTest : public testing::Test, public ClientWorld {
protected:
    // The objects below are made before this body runs. The target stands off the origin so that a
    // camera which ignores it can't pass by chance.
    CameraTest() {
        camera.tag = "MainCamera";
        camera.Add<engine::Camera>();
        target.GetNode().SetPosition({10, 0, 10});
    }

    // With an angle of 0 the camera looks along z, so it stands at a smaller z than the target.
    // The frame is needed because the place is worked out in the update, not when the fields are
    // set.
    CameraFollow& Follow() {
        auto& follow = camera.Add<CameraFollow>();
        follow.m_rotationAngle = 0;
        follow.m_target = target.GetNode();
        Frame(0.02f);
        return follow;
    }
    void Raise(GameEvent event, int value = 0) {
        CoreEntry::gEventMgr()->TriggerEvent(event, EventParameter::Get(value));
    }
    static void ExpectAt(const engine::Node& node, Vec3 place, float off = 0.01f) {
        EXPECT_LT(glm::distance(node.Position(), place), off)
            << node.Position().x << ' ' << node.Position().y << ' ' << node.Position().z;
    }

    SceneObject& camera = SceneObject::Create("Main Camera");
    SceneObject& target = SceneObject::Create("Target");
};

/// Where the follow camera stands that is so far behind a target at (10, 0, 10).
Vec3 Behind(float distance, float up = 0) { return {10, 1 + distance / 11 * 10 + up, 10 - distance}; }

}  // namespace

TEST_F(CameraTest, FollowsFromFartherAwayWhileRiding) {
    Follow();
    // For a distance of 5 that is (10, 5.55, 5): one unit above the ground plus 5 / 11 * 10, and
    // five units back along z.
    ExpectAt(camera.GetNode(), Behind(5));
    demo::GameServer server;
    auto net = CoreEntry::netMgr();
    // The handler has to be registered before the server sends, or the ride message would find
    // nobody to take it.
    RideData::Instance().RegisterNetMsg();
    net->connect(NetMgr::game, "127.0.0.1", server.Port());
    ASSERT_TRUE(WaitUntil([&] { return net->IsNetConnectted(); }));
    MsgData_sChangeRideState ride;
    ride.RideState = 1;
    server.Send(NetMsgDef::S_CHANGE_RIDE_STATE, ride);
    ASSERT_TRUE(WaitUntil([&] { return RideData::Instance().mRideState == 1; }));
    Pass(1);
    ExpectAt(camera.GetNode(), Behind(7));
    Raise(GE_RIDE_STAGE_CHANGE, 0);
    Pass(1);
    Raise(GE_RIDE_STAGE_CHANGE, 1);
    // The distance goes evenly from 5 to 7 in half a second: after 0.26 s it has grown by 2 * 0.26
    // / 0.5 = 1.04.
    Pass(0.26f);
    ExpectAt(camera.GetNode(), Behind(6.04f));
    Pass(1);
    ExpectAt(camera.GetNode(), Behind(7));
    Raise(GE_RIDE_STAGE_CHANGE, 0);
    Pass(1);
    ExpectAt(camera.GetNode(), Behind(5));
}

TEST_F(CameraTest, ATransferLeadsTheViewToTheNewTarget) {
    CameraFollow& follow = Follow();
    SceneObject& other = SceneObject::Create("Other");
    other.GetNode().SetPosition({30, 0, 10});
    // The way is 20 units long, so at a speed of 10 the call answers with 2 seconds.
    EXPECT_NEAR(follow.moveToTargetBySpeed(&other.GetNode(), 10), 2, 0.01f);
    Pass(1.6f);
    // After 80 % of the time 95 % of the way is done. An even pace would give x = 26 instead of
    // 29, so the move slows down towards its end.
    EXPECT_NEAR(follow.mLastCameraPosition.x, 10 + 20 * 0.95f, 0.05f);
    Pass(0.5f);
    ExpectAt(camera.GetNode(), Behind(5) + Vec3(20, 0, 0));
    follow.jumpToTarget(&target.GetNode());
    // The event places the camera at once, which is why no frame runs before the check.
    Raise(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);
    ExpectAt(camera.GetNode(), Behind(5));
    // Without a target the camera has to stay where it last stood.
    engine::DestroyNow(target);
    Pass(0.1f);
    ExpectAt(camera.GetNode(), Behind(5));
}

TEST_F(CameraTest, ABorrowedCameraGoesOnFollowingAndIsGivenBack) {
    CameraFollow& follow = Follow();
    BorrowedCamera second;
    {
        BorrowedCamera shake;
        ASSERT_TRUE(shake.TakeForShake());
        // One borrower at a time: as long as the first holds the camera, the second is refused.
        EXPECT_FALSE(second.TakeForShake(true));
        target.GetNode().SetPosition({12, 0, 10});
        // Each call sets the offset anew from the followed place, so three of them leave the
        // camera 0.5 higher and not 1.5. It also moves along to x = 12 although no frame has run
        // since the target moved.
        for (int i = 0; i < 3; ++i) shake.Shake(0.5f);
        ExpectAt(camera.GetNode(), Behind(5, 0.5f) + Vec3(2, 0, 0));
    }
    EXPECT_FALSE(follow.m_cameraShake);
    Frame(0.02f);
    ExpectAt(camera.GetNode(), Behind(5) + Vec3(2, 0, 0));

    ASSERT_TRUE(second.TakeForZoom());
    second.Zoom(2);
    // The zoom runs along the line to a point one unit above the target. From there the camera is
    // hypot(5, 4.55) = 6.76 away, and 4.76 after the zoom.
    EXPECT_NEAR(glm::distance(camera.GetNode().Position(), {12, 1, 10}), std::hypot(5, 50 / 11.0f) - 2, 0.01f);
    CameraBossProcess::FollowToFocus();
    Frame(0.02f);
    second.Zoom(2);  // its camera is gone
    // In the focus mode a shake is refused, while a zoom can be taken again.
    EXPECT_FALSE(second.TakeForShake());
    EXPECT_TRUE(second.TakeForZoom());
}

TEST_F(CameraTest, AShakeBeginsAnewAndEndsWithItsCurve) {
    // The curve has the value 1 from 0 to 1 s, so a running shake shows as a steady unit in
    // height, and its end as a jump back. The file has to be there before the shake asks for it.
    Put("Scene/Camera/CameraShakeCurve.json",
        R"({"name": "Curve", "components": [{"type": "Orvex.CameraShakeCurve", "m_AnimationCurve": [[0, 1], [1, 1]]}]})");
    CameraFollow& follow = Follow();
    auto& shake = camera.Add<CameraShake>();
    shake.ShakeStart();
    Pass(0.6f);
    // Started again at 0.6 s, the shake lasts until 1.6 s. The check at 1.2 s would fail if the
    // first start still set the end, the one at 1.7 s if the shake ran on.
    shake.ShakeStart();
    Pass(0.6f);
    ExpectAt(camera.GetNode(), Behind(5, 1));
    Pass(0.5f);
    EXPECT_FALSE(follow.m_cameraShake);
    ExpectAt(camera.GetNode(), Behind(5));

    // Where no mode places the camera, it ends where it was.
    CameraBossProcess::FollowToFocusPos({0, 5, 0}, {0, 0, 10});
    Frame(0.02f);
    shake.ShakeStart();
    Pass(0.5f);
    ExpectAt(camera.GetNode(), {0, 6, 0});
    Pass(0.6f);
    ExpectAt(camera.GetNode(), {0, 5, 0});
}

TEST_F(CameraTest, TheHeightModeTakesTheCameraOver) {
    Follow();
    SceneObject::Create("Height").Add<CameraHeight>();
    Raise(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    float before = glm::distance(camera.GetNode().Position(), target.GetNode().Position());
    // The target steps aside, yet the camera stays where it was: in this mode it doesn't follow
    // sideways.
    target.GetNode().SetPosition({15, 0, 10});
    Pass(0.1f);
    ExpectAt(camera.GetNode(), Behind(5));
    // The climb is made in small steps with a frame after each, because the mode reacts to the
    // change in height between frames. Ten steps of one unit widen the distance by 0.4.
    for (int i = 0; i < 10; ++i) {
        target.GetNode().SetPosition(target.GetNode().Position() + Vec3(0, 1, 0));
        Frame(0.02f);
    }
    EXPECT_NEAR(glm::distance(camera.GetNode().Position(), target.GetNode().Position()), before + 0.4f, 0.01f);
    target.GetNode().SetPosition({10, 0, 10});
    Raise(GE_CAMERA_EVENT_HEIGHT_DISABLE);
    Frame(0.02f);
    ExpectAt(camera.GetNode(), Behind(5));
}

TEST_F(CameraTest, WhatHidesThePlayerFadesAndComesBack) {
    engine::NameLayers({"Default", "tree"});
    CameraFollow& follow = Follow();
    auto material = engine::Material::Make(engine::Shader::Standard());
    std::vector<SceneObject*> trees;
    // The camera is at z = 5 and the target at z = 10, so the first two trees stand between them
    // and the third behind the target.
    for (float z : {8.0f, 6.5f, 30.0f}) {
        SceneObject& tree = SceneObject::Create("Tree");
        tree.layer = 1;
        tree.GetNode().SetPosition({10, 2, z});
        tree.Add<engine::BoxCollider>().SetSize({1, 8, 1});
        // The trees share one material. Fading one must not touch the others, which the third
        // tree's opacity of 1 shows.
        tree.Add<engine::MeshRenderer>().SetMaterial(material);
        trees.push_back(&tree);
    }
    // The material is fetched anew on each call, since a fading tree may carry another one than
    // before.
    auto opacity = [&](size_t tree) { return trees[tree]->Get<engine::MeshRenderer>()->GetMaterial()->GetColor().a; };
    Pass(1.7f);
    EXPECT_FLOAT_EQ(opacity(0), 0);
    EXPECT_FLOAT_EQ(opacity(1), 0);
    EXPECT_FLOAT_EQ(opacity(2), 1);
    for (float x : {20.0f, 10.0f}) {  // one goes and comes while the other stays
        trees[1]->GetNode().SetPosition({x, 2, 6.5f});
        Pass(1.7f);
        EXPECT_FLOAT_EQ(opacity(0), 0);
        EXPECT_FLOAT_EQ(opacity(1), x == 20 ? 1 : 0);
    }
    // Seen from the side, the line to the target no longer crosses the trees. They have to get
    // back their full opacity and the shader they started with.
    follow.m_rotationAngle = 90;
    Pass(1.7f);
    for (size_t tree : {0, 1}) {
        EXPECT_FLOAT_EQ(opacity(tree), 1);
        EXPECT_EQ(trees[tree]->Get<engine::MeshRenderer>()->GetMaterial()->GetShader(), engine::Shader::Standard());
    }
    // Twice within a second.
    for (float yaw : {0, 90, 0, 90}) {
        // At 0.6 s a turn the fades are reversed before they are through, and a tree must not be
        // left half faded or with a changed shader.
        follow.m_rotationAngle = yaw;
        Pass(0.6f);
    }
    Pass(1.1f);
    EXPECT_FLOAT_EQ(opacity(0), 1);
    EXPECT_EQ(trees[0]->Get<engine::MeshRenderer>()->GetMaterial()->GetShader(), engine::Shader::Standard());
    // The layer names are set for the engine and not for this fixture, so they are put back for
    // the tests that follow.
    engine::NameLayers({"Default"});
}

TEST_F(CameraTest, FingersTurnAndZoomWithinTheLimits) {
    CameraFollow& follow = Follow();
    auto& area = SceneObject::Create("Area").Add<CameraControl>();
    auto& free = FreeCameraMgr::Instance();
    free.Init();
    free.IsHorizontalOn = free.IsScaleOn = true;
    int taps = 0;
    struct Ear : engine::WorldModule {
        int& taps;
        Ear(int& taps) : taps(taps) {}
        void OnTap(GameEvent, EventParameter*) { ++taps; }
    } ear(taps);
    CoreEntry::gEventMgr()->AddListener(GE_TOUCH_CLICK_OUT_UI, EventFunction::Of<&Ear::OnTap>(&ear), false);

    // A touch reaches the camera in two ways, as the engine's raw touch state and as pointer
    // events on the area, whose finger numbers are one lower. Finger 3 is fed to the raw state
    // alone, like one that rests on another part of the UI.
    auto touch = [&](int finger, engine::TouchPhase phase, engine::Vec2 at) {
        engine::Input::FeedTouch(finger, phase, at);
        if (finger == 3) return;  // it holds a panel
        engine::PointerEvent event{.finger = finger - 1, .position = at};
        if (phase == engine::TouchPhase::Began) area.OnPointDown(event);
        if (phase == engine::TouchPhase::Moved) area.OnDrag(event);
        if (phase == engine::TouchPhase::Ended) area.OnPointUp(event);
    };
    using enum engine::TouchPhase;
    auto step = [&](int finger, engine::TouchPhase phase, engine::Vec2 at) {
        touch(finger, phase, at);
        Frame(0.02f);
    };
    // A move of 24 pixels is still a tap: the view doesn't turn, and lifting the finger is told as
    // a click.
    step(1, Began, {100, 100});
    step(1, Moved, {124, 100});
    EXPECT_EQ(follow.m_rotationAngle, 0);
    step(1, Ended, {124, 100});
    EXPECT_EQ(taps, 1);

    // From 25 pixels on it is a drag. The step that crosses the limit turns nothing yet, and the
    // next 20 pixels turn by 5 degrees, a quarter of a degree for each.
    step(1, Began, {100, 100});
    step(1, Moved, {125, 100});
    EXPECT_EQ(follow.m_rotationAngle, 0);
    step(1, Moved, {145, 105});
    EXPECT_FLOAT_EQ(follow.m_rotationAngle, 5);
    // Five pixels across and a hundred up count as a vertical move, so the angle stays.
    step(1, Moved, {150, 205});
    EXPECT_FLOAT_EQ(follow.m_rotationAngle, 5);

    // The fingers are 100 pixels apart at first. Spreading them to 120 brings the camera one unit
    // closer, and 700 more would carry it far past the minimum, where it is held.
    follow.m_distance = 10;
    step(2, Began, {250, 205});
    step(2, Moved, {270, 205});
    EXPECT_FLOAT_EQ(follow.m_distance, 9);
    step(2, Moved, {970, 205});
    EXPECT_FLOAT_EQ(follow.m_distance, free.MinDistance);
    free.MinDistance = free.MaxDistance = -1;  // as without settings
    step(2, Moved, {870, 205});
    EXPECT_GT(follow.m_distance, 0);
    step(2, Ended, {870, 205});
    // Another finger is no part of a pinch.
    free.MinDistance = 1, free.MaxDistance = 20;
    follow.m_distance = 10;
    step(3, Began, {800, 500});
    // Forty pixels across turn by another 10 degrees, from 5 to 15, and the distance is left
    // alone.
    step(1, Moved, {190, 205});
    EXPECT_FLOAT_EQ(follow.m_distance, 10);
    EXPECT_FLOAT_EQ(follow.m_rotationAngle, 15);
    step(3, Ended, {800, 500});
    step(1, Ended, {190, 205});
    EXPECT_EQ(taps, 1);
    // The listener is a local object, so it has to be taken off before it goes out of scope.
    CoreEntry::gEventMgr()->RemoveListener(GE_TOUCH_CLICK_OUT_UI, EventFunction::Of<&Ear::OnTap>(&ear));
}

TEST_F(CameraTest, ABossEntersAndThePlayerIsShownAgain) {
    Follow();
    auto& player = target.Add<CPlayerObject>();
    player.Init(1, 1, 1, "", true, false);
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    SceneObject& boss = SceneObject::Create("Boss");
    // FollowToRotate() is handed no boss; the tag is what marks this object as one.
    boss.tag = "boss";
    boss.GetNode().SetPosition({10, 0, 30});

    ASSERT_TRUE(CameraBossProcess::FollowToRotate());
    Frame(0.02f);
    EXPECT_FALSE(camera.Get<CameraFollow>());
    Frame(0.02f);
    // Multiplying by (1, 0, 1) drops the height, so what is measured is the radius of the circle
    // around the boss.
    EXPECT_NEAR(glm::distance(camera.GetNode().Position() * Vec3(1, 0, 1), {10, 0, 30}), 40, 0.01f);
    // These frames make 2.24 s, after which the circling has given way to the focus mode without a
    // further call.
    for (int i = 0; i < 112; ++i) Frame(0.02f);
    EXPECT_FALSE(camera.Get<CameraRotate>());
    ASSERT_TRUE(camera.Get<CameraFocus>());
    Pass(4);
    ExpectAt(camera.GetNode(), {10, 13, -3}, 0.1f);

    ASSERT_TRUE(CameraBossProcess::FocusToFollow());
    Frame(0.02f);
    // 530 is 170 plus a full turn. The extra turn has to be dropped before the camera swings back,
    // or the view would spin round once more.
    CoreEntry::gCameraMgr()->Mode<CameraFollow>()->m_rotationAngle = 530;
    CoreEntry::gCameraMgr()->moveToPlayer();
    Pass(0.12f);
    EXPECT_NEAR(CoreEntry::gCameraMgr()->Mode<CameraFollow>()->m_rotationAngle, 170, 15);
    Pass(1);
    EXPECT_EQ(CoreEntry::gCameraMgr()->Mode<CameraFollow>()->m_rotationAngle, CameraFollow::CurRotationAngle);
    EXPECT_EQ(CoreEntry::gCameraMgr()->Mode<CameraFollow>()->m_target, &target.GetNode());
    // Modes come and go on the camera, but a single listener has to remain.
    EXPECT_EQ(world.All<engine::AudioListener>().size(), 1u);
}

TEST_F(CameraTest, WhateverItCarriesTheCameraFollowsAgainAsTheSceneHasIt) {
    CameraFollow& scene = Follow();
    scene.m_initDistance = 7;
    scene.HEIGHTSLOPE = 22;
    // The values are changed first, since this call notes how the scene has its camera;
    // BackToFollow() is measured against them below.
    FreeCameraMgr::Instance().OnSceneLoaded(GE_AFTER_LOADSCENE, nullptr);
    // The plus sign turns each lambda into a plain function pointer, which gives the list one
    // element type.
    for (auto change : {+[] { CameraBossProcess::FollowToRotate(); }, +[] { CameraBossProcess::FollowToFocus(); },
                        +[] { CameraBossProcess::FollowToFocusPos({0, 5, 0}, {0, 0, 1}); },
                        +[] { CoreEntry::gCameraMgr()->Mode<CameraFollow>()->m_distance = 2; },
                        +[] { CoreEntry::gEventMgr()->TriggerEvent(GE_CAMERA_EVENT_HEIGHT_ACTIVE); }}) {
        change();
        Pass(0.1f);
        ASSERT_TRUE(CameraBossProcess::BackToFollow());
        // The mode is asked for again in each round, because a switch may have removed the
        // component that Follow() returned.
        CoreEntry::gCameraMgr()->Mode<CameraFollow>()->jumpToTarget(&target.GetNode());
        Frame();
        // With a distance of 7 and a slope of 22 the height is 1 + 7 / 22 * 10 = 4.18, and z is 10
        // - 7 = 3.
        ExpectAt(camera.GetNode(), {10, 1 + 7 / 22.0f * 10, 3});
    }
}
