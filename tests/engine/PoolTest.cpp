/*
 * Checks how a spawn pool hands out copies of a template, takes them back and gives them out
 * again, and what of one user's doings may reach the next. The fixture makes the pool and adds a
 * template under the path Effect/Arrow; Take gets a copy, and SpawnPool::Return ends that life.
 * Several tests rely on the idle copy being the next one taken, so the same address then stands
 * for a new life.
 */
#include <gtest/gtest.h>

#include "engine/core/Describe.h"
#include "engine/pool/LifeRef.h"
#include "engine/pool/SpawnPool.h"
#include "engine/resource/Resources.h"
#include "engine/tween/Tween.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

struct Lift : TweenComponent {
    void Sample(float factor) override { GetNode().SetLocalPosition({0, factor, 0}); }
};

// Writes down each switching on and off, and whether it had a parent when switched on. Both hooks
// also set a delayed call, so "late " or "later " in events shows a call that outlasted its life.
// The test's own hook runs last.
struct Bullet : Component {
    std::string events;
    int power = 1;
    std::function<void()> whenEnabled;
    void OnEnabled() override {
        events += GetNode().Parent() ? "below " : "top ";
        CallLater("end", 0.1f, [this] { events += "late "; });
        if (whenEnabled) whenEnabled();
    }
    void OnDisabled() override {
        events += "off ";
        CallLater("again", 0.1f, [this] { events += "later "; });
    }
};

class PoolTest : public testing::Test, public TestWorld {
protected:
    PoolTest() {
        RegisterTypes<Bullet>();
        // The path differs from the template's name, so a test can tell which of the two Take
        // looks for.
        pool.Add("Effect/Arrow", Read("Arrow"));
    }
    static AssetPtr<Template> Read(const std::string& name) {
        return ReadTemplate(name,
                            R"({"name": ")" + name + R"(", "active": false, "position": [0, 1, 0],
            "components": [{"type": ")" +
                                TypeOf<Bullet>().name +
                                R"("}], "children": [{"name": "trail", "position": [0, 0, -1]}]})",
                            {});
    }
    SceneObject& Take() {
        SceneObject* taken = pool.Take("Effect/Arrow");
        if (!taken) throw std::runtime_error("there is none");
        return *taken;
    }

    // Made after the TestWorld base and before the constructor's body, which already adds to it.
    SpawnPool& pool = SceneObject::Create("pool").Add<SpawnPool>();
};

}  // namespace

TEST_F(PoolTest, ACopyComesActiveAtTheTopAndIsReused) {
    SceneObject& arrow = Take();
    EXPECT_TRUE(arrow.IsActiveInTree() && SpawnPool::IsOut(arrow));
    EXPECT_EQ(arrow.Name(), "Arrow(Clone)");
    EXPECT_EQ(arrow.Get<Bullet>()->events, "top ") << "enabled once, where it will be used";
    // The pool puts back place, scale and activity, but not a component's fields: the next user
    // still finds 9.
    arrow.Get<Bullet>()->power = 9;
    SceneObject& actor = SceneObject::Create("actor");
    actor.GetNode().SetLocalScale(Vec3(3));
    arrow.GetNode().SetParent(&actor.GetNode(), false);
    EXPECT_TRUE(SpawnPool::Return(arrow));
    EXPECT_FALSE(arrow.IsActive() || SpawnPool::IsOut(arrow));
    EXPECT_EQ(arrow.GetNode().Parent(), &pool.GetNode());
    arrow.Get<Bullet>()->events.clear();
    EXPECT_EQ(&Take(), &arrow);
    EXPECT_EQ(arrow.Get<Bullet>()->events, "top ");
    EXPECT_EQ(arrow.Get<Bullet>()->power, 9);
    EXPECT_EQ(arrow.GetNode().Position(), Vec3(0, 1, 0));
    EXPECT_EQ(arrow.GetNode().LocalScale(), Vec3(1));
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(PoolTest, ASecondReturnAndStrangersAreRefused) {
    SceneObject& arrow = Take();
    EXPECT_TRUE(SpawnPool::Return(arrow));
    EXPECT_FALSE(SpawnPool::Return(arrow));
    EXPECT_NE(&Take(), &Take());
    EXPECT_FALSE(SpawnPool::Return(SceneObject::Create("stranger")));
    EXPECT_FALSE(SpawnPool::Return(Instantiate(arrow))) << "a copy of a copy is nobody's";
    EXPECT_EQ(pool.Take("Arrow"), nullptr) << "the path counts, not the name";
}

TEST_F(PoolTest, DelayedCallsEndWithTheLife) {
    SceneObject& arrow = Take();
    SpawnPool::Return(arrow);
    Pass(0.5f);
    EXPECT_EQ(arrow.Get<Bullet>()->events, "top off ");
}

TEST_F(PoolTest, LimitsHold) {
    // The third copy is refused, and two refusals give one log line. Of the two returned, a stays
    // idle and b is destroyed. That makes room again, so a and one new copy can be taken.
    pool.Add("few", Read("Few"), {.copies = 2, .idle = 1});
    Ref<SceneObject> a = pool.Take("few"), b = pool.Take("few");
    EXPECT_EQ(pool.Take("few"), nullptr);
    EXPECT_EQ(pool.Take("few"), nullptr);
    EXPECT_EQ(log.Count({"few", "in use"}), 1);
    SpawnPool::Return(*a);
    SpawnPool::Return(*b);
    EXPECT_TRUE(a);
    EXPECT_FALSE(b) << "one idle copy is enough";
    EXPECT_TRUE(pool.Take("few"));
    EXPECT_TRUE(pool.Take("few"));
}

TEST_F(PoolTest, CopiesOfAReleasedPoolAreDestroyedOnReturn) {
    Ref<SceneObject> out = Take(), idle = Take(), orphan;
    SpawnPool::Return(*idle);
    pool.Clear();
    EXPECT_TRUE(out && !idle);
    EXPECT_FALSE(pool.Has("Effect/Arrow"));
    // Same path, but a new entry: the copy still out belongs to the old one and is destroyed on
    // return instead of joining this one.
    pool.Add("Effect/Arrow", Read("Arrow"));
    orphan = Take();
    EXPECT_TRUE(SpawnPool::Return(*out));
    EXPECT_FALSE(out);
    DestroyNow(pool);
    EXPECT_TRUE(SpawnPool::Return(*orphan));
    EXPECT_FALSE(orphan);
}

TEST_F(PoolTest, AReturnCanWaitForTheFramesEnd) {
    SceneObject& arrow = Take();
    SpawnPool::ReturnLater(arrow);
    SpawnPool::ReturnLater(arrow);
    EXPECT_TRUE(SpawnPool::IsOut(arrow));
    Frame();
    EXPECT_FALSE(SpawnPool::IsOut(arrow));
    // Asks for the return of arrow, the idle copy that Take gives out again. The direct return
    // then ends that life, so at the frame's end the request must not touch the life begun after
    // it.
    SpawnPool::ReturnLater(Take());
    SpawnPool::Return(arrow);
    EXPECT_EQ(&Take(), &arrow);
    Frame();
    EXPECT_TRUE(SpawnPool::IsOut(arrow)) << "that was asked of an earlier life";
}

TEST_F(PoolTest, PartsThatWereMovedAwayComeBack) {
    SceneObject& arrow = Take();
    SceneObject& hand = SceneObject::Create("hand");
    Ref<Node> trail = arrow.GetNode().FindChild("trail");
    trail->SetParent(&hand.GetNode(), false);
    trail->SetLocalPosition({5, 5, 5});
    SpawnPool::Return(arrow);
    EXPECT_EQ(trail->Parent(), &arrow.GetNode());
    EXPECT_EQ(trail->LocalPosition(), Vec3(0, 0, -1));
    Take();
    trail->SetParent(&hand.GetNode());
    // Takes the trail down with it, so the returned copy can't be made whole and is destroyed.
    DestroyNow(hand);
    Ref<SceneObject> damaged = arrow;
    SpawnPool::Return(arrow);
    EXPECT_FALSE(damaged) << "the next user would miss its trail";
}

TEST_F(PoolTest, AHookMayReturnOrDestroyItsOwnObject) {
    SceneObject& arrow = Take();
    Bullet& bullet = *arrow.Get<Bullet>();
    SpawnPool::Return(arrow);
    // Ends the life while Take is still switching the copy on. Take must then give null, not a
    // copy that is already idle.
    bullet.whenEnabled = [&] { SpawnPool::Return(bullet.Owner()); };
    EXPECT_EQ(pool.Take("Effect/Arrow"), nullptr);
    EXPECT_FALSE(SpawnPool::IsOut(arrow));
    // Destroys the bullet along with this hook, so bullet and arrow must not be used after the
    // next Take. The Take after that makes a fresh copy without a hook.
    bullet.whenEnabled = [&] { DestroyNow(bullet.Owner()); };
    EXPECT_EQ(pool.Take("Effect/Arrow"), nullptr);
    Frame();
    EXPECT_TRUE(pool.Take("Effect/Arrow"));
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(PoolTest, AHandleEndsWithTheLifeThatItWasMadeIn) {
    SceneObject& arrow = Take();
    LifeRef<SceneObject> object = arrow;
    LifeRef<Bullet> component = arrow.Get<Bullet>();
    LifeRef<SceneObject> part = arrow.GetNode().Children().front()->Owner();
    EXPECT_TRUE(object && component && part && component == arrow.Get<Bullet>());
    SpawnPool::Return(arrow);
    // Made between two lives, it ends as well when the next one begins.
    LifeRef<SceneObject> idle = arrow;
    EXPECT_FALSE(object || component || part);
    ASSERT_EQ(&Take(), &arrow) << "the same copy for the next user";
    EXPECT_FALSE(object || component || part || idle);
    EXPECT_THROW(component->power = 2, EmptyReference);

    LifeRef<SceneObject> unpooled = SceneObject::Create("rock");
    EXPECT_TRUE(unpooled);
    DestroyNow(*unpooled);
    EXPECT_EQ(unpooled, nullptr);
}

TEST_F(PoolTest, CopiesOfOthersThatHangInACopyGoOnByThemselves) {
    SceneObject &monster = Take(), &hit = Take(), &spark = Take();
    monster.GetNode().SetPosition({7, 0, 0});
    // Hangs hit in a part of monster, and spark in hit. With local values kept, hit stands at {7,
    // 0, 0} + {0, 0, -1} + {0, 1, 0} = {7, 1, -1}, and must stay there when monster is returned.
    hit.GetNode().SetParent(monster.GetNode().FindChild("trail"), false);
    spark.GetNode().SetParent(&hit.GetNode(), false);
    Vec3 place = hit.GetNode().Position();
    hit.Get<Bullet>()->events.clear();
    hit.Get<Bullet>()->CallLater("back", 0.2f, [&] { SpawnPool::Return(hit); });
    SpawnPool::Return(monster);
    EXPECT_TRUE(hit.IsActiveInTree() && spark.IsActiveInTree());
    EXPECT_EQ(hit.GetNode().Position(), place);
    EXPECT_EQ(hit.Get<Bullet>()->events, "") << "it was never switched off";
    Pass(0.3f);
    EXPECT_FALSE(SpawnPool::IsOut(hit));
    EXPECT_TRUE(SpawnPool::IsOut(spark));
    EXPECT_FALSE(monster.GetNode().FindChild("trail")->ChildCount());
}

TEST_F(PoolTest, NothingThatAUserSetOffReachesTheNext) {
    SceneObject& arrow = Take();
    Node& trail = *arrow.GetNode().FindChild("trail");
    std::string late;
    auto note = [&](const char* what) { return [&late, what] { late += what; }; };
    // The receiver is the pool, which lives on, so "moved " stays out only if the tween itself
    // ends with the arrow's life. The same goes for the sequence.
    Tween::Position(arrow.GetNode(), {9, 9, 9}, 1).OnDone({&pool, note("moved ")});
    Tween::Sequence({Tween::Wait(0.1f), Tween::LocalPosition(trail, {9, 9, 9}, 1)}).OnDone({&pool, note("sequence ")});
    Tween::Wait(0.1f).OnDone({arrow.Get<Bullet>(), note("waited ")});
    auto& lift = TweenComponent::Begin<Lift>(trail.Owner(), 1);
    lift.Play();
    Frame();
    EXPECT_NE(trail.LocalPosition().y, 0);
    // Undoes by hand what the lift did, so a wrong place at the end means that an animation ran
    // on.
    trail.SetLocalPosition({0, 0, -1});
    Resources::Current().LoadLater("x", typeid(TextAsset), {&arrow, [&](auto) { late += "loaded "; }});
    SpawnPool::Return(arrow);
    arrow.Get<Bullet>()->CallLater("idle", 0.1f, note("idle "));
    ASSERT_EQ(&Take(), &arrow);
    // Same path and same object as the request before, but made in the new life, so this one alone
    // may call back.
    Resources::Current().LoadLater("x", typeid(TextAsset), {&arrow, [&](auto) { late += "own "; }});
    Pass(2);
    EXPECT_EQ(arrow.GetNode().Position(), Vec3(0, 1, 0));
    EXPECT_EQ(trail.LocalPosition(), Vec3(0, 0, -1));
    EXPECT_EQ(late, "own ");
}
