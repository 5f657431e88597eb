#include <gtest/gtest.h>

#include "engine/core/Describe.h"
#include "engine/pool/SpawnPool.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

struct Bullet : Component {
    std::string events;
    int power = 1;
    std::function<void()> whenEnabled;
    void OnEnabled() override {
        events += GetNode().Parent() ? "below " : "top ";
        events += std::to_string(SpawnPool::LifeOf(Owner())) + " ";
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

    SpawnPool& pool = SceneObject::Create("pool").Add<SpawnPool>();
};

}  // namespace

TEST_F(PoolTest, ACopyComesActiveAtTheTopAndIsReused) {
    SceneObject& arrow = Take();
    EXPECT_TRUE(arrow.IsActiveInTree() && SpawnPool::IsOut(arrow));
    EXPECT_EQ(arrow.Name(), "Arrow(Clone)");
    EXPECT_EQ(arrow.Get<Bullet>()->events, "top 1 ") << "enabled once, where it will be used";
    arrow.Get<Bullet>()->power = 9;
    SceneObject& actor = SceneObject::Create("actor");
    actor.GetNode().SetLocalScale(Vec3(3));
    arrow.GetNode().SetParent(&actor.GetNode(), false);
    EXPECT_TRUE(SpawnPool::Return(arrow));
    EXPECT_FALSE(arrow.IsActive() || SpawnPool::IsOut(arrow));
    EXPECT_EQ(arrow.GetNode().Parent(), &pool.GetNode());
    arrow.Get<Bullet>()->events.clear();
    EXPECT_EQ(&Take(), &arrow);
    EXPECT_EQ(arrow.Get<Bullet>()->events, "top 2 ");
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
    EXPECT_EQ(arrow.Get<Bullet>()->events, "top 1 off ");
}

TEST_F(PoolTest, LimitsHold) {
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
    DestroyNow(hand);
    Ref<SceneObject> damaged = arrow;
    SpawnPool::Return(arrow);
    EXPECT_FALSE(damaged) << "the next user would miss its trail";
}

TEST_F(PoolTest, AHookMayReturnOrDestroyItsOwnObject) {
    SceneObject& arrow = Take();
    Bullet& bullet = *arrow.Get<Bullet>();
    SpawnPool::Return(arrow);
    bullet.whenEnabled = [&] { SpawnPool::Return(bullet.Owner()); };
    EXPECT_EQ(pool.Take("Effect/Arrow"), nullptr);
    EXPECT_FALSE(SpawnPool::IsOut(arrow));
    bullet.whenEnabled = [&] { DestroyNow(bullet.Owner()); };
    EXPECT_EQ(pool.Take("Effect/Arrow"), nullptr);
    Frame();
    EXPECT_TRUE(pool.Take("Effect/Arrow"));
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}
