/*
 * Checks how copies of scene objects are lent, taken back and destroyed, first by a GameObjectPool
 * built directly around an original, then by the manager that finds templates by path, and last by
 * the model pools of a map. Most tests write small JSON templates, take copies of them and let
 * simulated time run with Frame or Pass. Identity carries the proofs: the same address from a
 * later request means a copy was reused, and a Ref that turns false means its object was
 * destroyed. Effect components sit on pooled copies and hand them back when their time ends, so
 * several tests look at what one use may leave to the next.
 */
#include <gtest/gtest.h>
#include <malloc.h>

#include <deque>

#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/assets/pool/PrefabPool.h"
#include "client/assets/pool/PrefabPoolUtils.h"
#include "client/ui/widgets/TemplateLoaders.h"
#include "client/ui/widgets/UISortingOrder.h"
#include "client/world/MapMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/render/Renderer.h"
#include "engine/tween/Tween.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Ref;
using engine::SceneObject;
using engine::Vec3;

namespace {

// Weak: there with a sanitizer alone.
extern "C" size_t __sanitizer_get_current_allocated_bytes() __attribute__((weak));

// The weak symbol has a null address when no sanitizer is linked, hence the test before the call.
// A sanitizer brings its own allocator, which glibc's mallinfo2 doesn't describe.
size_t UsedMemory() {
    return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : mallinfo2().uordblks;
}

class PoolsTest : public testing::Test, public ClientWorld {
protected:
    PoolsTest() { Put("Data/UpSetting.txt", "IsTestMode = 1\n"); }
    Ref<GameObjectPoolMgr> Pools() { return CoreEntry::gGameObjPoolMgr(); }
    // Throws instead of returning null, so that a missing template ends the test with its path in
    // the message. To check for a missing template, call Instantiate itself.
    SceneObject& Take(const std::string& path) {
        SceneObject* taken = Pools()->Instantiate(path);
        if (!taken) throw std::runtime_error("nothing at " + path);
        return *taken;
    }
};

}  // namespace

TEST_F(PoolsTest, APoolGrowsWhenItRunsDry) {
    Ref<SceneObject> original = SceneObject::Create("goblin"), parent = SceneObject::Create("parent");
    // The numbers are the copies made at once, the copies added when the pool runs dry, and the
    // maximum.
    GameObjectPool one(original, parent, 1, 1, 20);
    EXPECT_EQ(one.AvailablePrefabCount(), 1);
    auto first = one.ObtainPrefabInstance();
    EXPECT_TRUE(first->IsActive() && first->GetNode().Parent() == &parent->GetNode());
    one.ObtainPrefabInstance();
    one.ObtainPrefabInstance();
    EXPECT_EQ(one.GetPoolCount(), 3);
    EXPECT_EQ(one.UnrecycledPrefabCount, 3);
    // Three were obtained but only two growths are logged, because the first request was met by
    // the copy made in the constructor.
    EXPECT_EQ(log.Count({"GameObjectPool<", "> was exhausted, with ", " items not yet recycled.  Allocated 1 more."}),
              2)
        << log.All();

    // Starts empty, so the first request adds five copies and lends one of them, which leaves 4.
    GameObjectPool five(original, parent, 0, 5, 20);
    five.ObtainPrefabInstance();
    EXPECT_EQ(five.AvailablePrefabCount(), 4);
    // Growing by zero could not serve a request on an empty pool, so the constructor refuses it,
    // as it does a negative maximum.
    EXPECT_THROW(GameObjectPool(original, parent, 0, 0), std::out_of_range);
    EXPECT_THROW(GameObjectPool(original, parent, 0, 1, -1), std::out_of_range);
}

TEST_F(PoolsTest, ReturnedCopiesWaitUpToTheMaximum) {
    // At most two copies may wait here. Three come back in the order 0, 1, 2, so the last finds
    // the pool full: it is switched off at once and is gone after the next frame.
    GameObjectPool pool(SceneObject::Create("goblin"), nullptr, 0, 1, 2);
    std::vector<Ref<SceneObject>> out;
    for (int i = 0; i < 3; ++i) out.push_back(pool.ObtainPrefabInstance());
    int late = 0;
    auto& loader = out[0]->Add<EffectDestroyPool>();
    // Planned before the copy goes back. The return has to put an end to it, otherwise it would
    // fire during the Pass below and raise late to 1.
    loader.CallLater("late", 0.1f, [&] { ++late; });
    for (auto& copy : out) pool.RecyclePrefabInstance(copy);
    EXPECT_EQ(pool.AvailablePrefabCount(), 2);
    EXPECT_TRUE(out[2] && !out[2]->IsActive());
    Frame();
    EXPECT_FALSE(out[2]) << "nobody will ask for it again";
    // This copy is already waiting. Were it stored again, two later users would get the same
    // object.
    pool.RecyclePrefabInstance(out[1]);
    EXPECT_EQ(pool.AvailablePrefabCount(), 2) << "a second return";
    EXPECT_EQ(pool.ObtainPrefabInstance(), out[1]) << "the last one back goes first";
    Pass(0.2f);
    EXPECT_EQ(late, 0);
    EXPECT_THROW(pool.RecyclePrefabInstance({}), std::invalid_argument);
    GameObjectPool other(SceneObject::Create("x"), nullptr);
    // An object that the pool didn't make is counted like any other return, which takes the
    // counter from 0 to -1 and logs the warning.
    other.RecyclePrefabInstance(SceneObject::Create("stranger"));
    EXPECT_EQ(other.UnrecycledPrefabCount, -1);
    EXPECT_TRUE(log.Has("More items recycled than obtained"));
}

TEST_F(PoolsTest, PoolsGoByPathNotByName) {
    // Both templates have the same name, so only the tag tells which one a copy was made from.
    Put("Effect/fire/fx.json", R"({"name": "fx", "tag": "monster"})");
    Put("Effect/ice/fx.json", R"({"name": "fx", "tag": "npc"})");
    SceneObject& fire = Take("Effect/fire/fx");
    EXPECT_EQ(Take("Effect/ice/fx").tag, "npc");
    Pools()->Destroy(&fire);
    // Returns the same copy twice. The two Takes below would both yield it if it had been stored
    // twice.
    Pools()->Destroy(&fire);
    Pools()->Destroy(&SceneObject::Create("stranger"));
    EXPECT_FALSE(fire.IsActive());
    EXPECT_EQ(&Take("Effect/fire/fx"), &fire);
    EXPECT_NE(&Take("Effect/fire/fx"), &fire);
    EXPECT_EQ(Pools()->Instantiate("Effect/none"), nullptr);

    // The Ref can still be asked after the object is destroyed, whereas the plain reference fire
    // must not be used by then.
    Ref<SceneObject> out = fire;
    // This event drops the pools. The next Take builds a new one from the file, and fire, still
    // out from the old one, is destroyed on its return instead of being stored.
    CoreEntry::gEventMgr()->TriggerEvent(GE_FuBen_exit);
    EXPECT_EQ(Take("Effect/fire/fx").tag, "monster");
    Pools()->Destroy(&fire);
    EXPECT_FALSE(out) << "of a pool that is gone";
}

TEST_F(PoolsTest, EffectsTryTheirTestFormFirst) {
    Put("Effect/a.json", R"({"name": "a", "children": [{"name": "quad", "components": [{"type": "MeshRenderer"}]}]})");
    Put("Effect/a_test.json", R"({"name": "test"})");
    EXPECT_EQ(Pools()->InstantiateEffect("Effect/a")->Name(), "a(Clone)");
    // From here on the path with "_test" appended is tried before the plain one.
    CoreEntry::m_bUseExEff = true;
    EXPECT_EQ(Pools()->InstantiateEffect("Effect/a")->Name(), "test(Clone)");
    engine::files::Delete(content.Path("Effect/a_test.json"));
    EXPECT_EQ(Pools()->InstantiateEffect(""), nullptr);
}

TEST_F(PoolsTest, AnEffectFollowsAndReturnsByItself) {
    Put("Effect/a.json", R"({"name": "a", "components": [{"type": "Orvex.EffectAttachPool", "Offset": [0, 1, 0]}]})");
    SceneObject& actor = SceneObject::Create("actor");
    actor.GetNode().SetPosition({1, 2, 3});
    actor.GetNode().SetEuler({0, 90, 0});
    SceneObject& effect = Take("Effect/a");
    auto& life = *effect.Get<EffectAttachPool>();
    // With false as the last argument the effect is placed once at the actor: the template's
    // offset of (0, 1, 0) isn't added, and the actor's rotation isn't taken over. InitRemain below
    // does take the rotation.
    life.Init(&actor, 0.5f, false);
    EXPECT_EQ(effect.GetNode().Position(), Vec3(1, 2, 3));
    EXPECT_TRUE(engine::Approximately(effect.GetNode().Forward(), engine::forwardAxis));
    life.InitRemain(&actor, EffectAttachPool::Forever, false);
    EXPECT_TRUE(engine::Approximately(effect.GetNode().Forward(), actor.GetNode().Forward()));
    Pass(1);
    EXPECT_TRUE(effect.IsActive()) << "the second call has replaced the first one's time";
    // Now the effect follows, so the frame below puts it at (4, 0, 0) + (0, 5, 0) = (4, 5, 0).
    life.Init(&actor, 0.5f, true);
    life.Offset = {0, 5, 0};
    life.FollowRotation = false;
    actor.GetNode().SetPosition({4, 0, 0});
    // Switching off and on must lose neither the target nor the time set by Init; both are checked
    // below.
    effect.SetActive(false);
    effect.SetActive(true);
    Frame();
    EXPECT_EQ(effect.GetNode().Position(), Vec3(4, 5, 0));
    // Ends the following but not the countdown, so the effect still goes back after its 0.5
    // seconds.
    life.DetachObject();
    actor.GetNode().SetPosition({9, 0, 0});
    Pass(0.6f);
    EXPECT_FALSE(effect.IsActive());

    // The same copy comes out again, so the values that were changed above must have been reset
    // from the template.
    EXPECT_EQ(&Take("Effect/a"), &effect);
    EXPECT_EQ(life.Offset, Vec3(0, 1, 0)) << "as its template says";
    EXPECT_TRUE(life.FollowRotation);
    Frame();
    // (9, 1, 0) is where the effect would be if it still followed the actor at (9, 0, 0) with the
    // template's offset.
    EXPECT_NE(effect.GetNode().Position(), Vec3(9, 1, 0)) << "it has forgotten whom it followed";
}

TEST_F(PoolsTest, AnEffectStaysWhenWhomItFollowsIsDead) {
    Put("Effect/a.json", R"({"name": "a", "components": [{"type": "Orvex.EffectAttachPool"}]})");
    GameObjectPool monsters(SceneObject::Create("goblin"), nullptr);
    Ref<SceneObject> monster = monsters.ObtainPrefabInstance();
    SceneObject& effect = Take("Effect/a");
    effect.Get<EffectAttachPool>()->Init(monster.Get(), 1, true);
    monsters.RecyclePrefabInstance(monster);
    // The test means something only if the pool lends the same object again: its address is
    // unchanged, but it has begun another life, which the effect must not follow.
    ASSERT_EQ(monsters.ObtainPrefabInstance(), monster);
    monster->GetNode().SetPosition({9, 0, 0});
    Frame();
    EXPECT_EQ(effect.GetNode().Position(), Vec3(0));

    // A LifeRef stands for one use of the object, not for the object itself. Once the effect has
    // gone back after its second, this one no longer reaches it, even though the next Take yields
    // the same copy.
    engine::LifeRef<SceneObject> kept = effect;
    Pass(1);
    ASSERT_EQ(&Take("Effect/a"), &effect);
    Pools()->Destroy(kept);
    EXPECT_TRUE(effect.IsActive()) << "a late return takes nothing from the next user";
}

TEST_F(PoolsTest, AnHourOfFightsLeavesNothingBehind) {
    Put("Effect/hit.json", R"({"name": "hit", "components": [{"type": "Orvex.EffectAttachPool"}]})");
    SceneObject& original = SceneObject::Create("goblin");
    SceneObject::Create("chest", &original.GetNode());
    GameObjectPool pool(original, nullptr, 15, 1, 20);
    std::vector<Ref<SceneObject>> monsters;
    for (int i = 0; i < 15; ++i) monsters.push_back(pool.ObtainPrefabInstance());

    std::deque<engine::LifeRef<SceneObject>> hits;
    size_t memory = 0;
    // Each turn lasts one second: five frames of 0.1 with a hit in each, then five more after a
    // monster was exchanged.
    for (size_t second = 0; second < 3600; ++second) {
        Ref<SceneObject>& dying = monsters[second % monsters.size()];
        for (size_t hit = 0; hit < 5; ++hit) {
            SceneObject& monster = *monsters[(second + hit) % monsters.size()];
            hits.push_back(Take("Effect/hit"));
            hits.back()->GetNode().SetParent(monster.GetNode().FindChild("chest"), false);
            // Lifetimes run from 0.3 to 1.5 seconds, 4.5 in total for each turn, so about five
            // effects are out at a time. That is why fewer than 15 copies suffice for 18000 hits.
            hits.back()->Get<EffectAttachPool>()->Init(&monster, 0.3f * static_cast<float>(hit + 1), true);
            // Lasts 2 seconds, while the dying monster goes back after half a second, so it is
            // returned with tweens still running on it.
            engine::Tween::Position(monster.GetNode(), {1, 0, 0}, 2);
            Frame(0.1f);
        }
        pool.RecyclePrefabInstance(dying);
        dying = pool.ObtainPrefabInstance();
        for (int frame = 0; frame < 5; ++frame) Frame(0.1f);
        while (hits.size() > 20) hits.pop_front();
        // Read after a minute, when the pools and containers have reached their working size. With
        // 3539 turns still to come, even 3 bytes lost in each would exceed the 10000 allowed
        // below.
        if (second == 60) memory = UsedMemory();
    }
    // The 20 references kept cover the last four turns. Effects live 1.5 seconds at most, so
    // whatever is still out must be among them, and both counts have to agree.
    auto alive = std::count_if(hits.begin(), hits.end(), [](auto& hit) { return static_cast<bool>(hit); });
    int out = 0, copies = 0;
    for (auto* effect : world.All<EffectAttachPool>(true)) {
        ++copies;
        out += engine::SpawnPool::IsOut(effect->Owner());
    }
    EXPECT_EQ(out, alive);
    EXPECT_LT(copies, 15);
    EXPECT_EQ(pool.UnrecycledPrefabCount, 15);
    EXPECT_LT(UsedMemory(), memory + 10000);
    Pass(2);
    for (auto& hit : hits) EXPECT_FALSE(hit);
}

TEST_F(PoolsTest, AnEffectAtAPointReturnsAfterItsTime) {
    Put("Effect/a.json", R"({"name": "a", "components": [{"type": "Orvex.EffectDestroyPool"}]})");
    SceneObject& effect = Take("Effect/a");
    // Takes the position as x, y and z, then the seconds until the return.
    effect.Get<EffectDestroyPool>()->Init(1, 2, 3, 0.5f);
    EXPECT_EQ(effect.GetNode().Position(), Vec3(1, 2, 3));
    Pass(0.4f);
    EXPECT_TRUE(effect.IsActive());
    Pass(0.2f);
    EXPECT_FALSE(effect.IsActive());
}

TEST_F(PoolsTest, TrailsStartAfreshAtEachUse) {
    Put("Effect/a.json", R"({"name": "a", "components": [{"type": "Orvex.TrailRenderPool"}],
        "children": [{"name": "x", "position": [1, 0, 0]}, {"name": "y"}]})");
    SceneObject& effect = Take("Effect/a");
    // Reads the children of effect, so after the second Take it relies on the pool lending the
    // same copy. Refs are collected because the first children are asked about after their
    // destruction.
    auto shown = [&] {
        std::vector<Ref<SceneObject>> children;
        for (engine::Node* child : effect.GetNode().Children())
            if (child->Owner().IsActive()) children.push_back(child->Owner());
        return children;
    };
    auto first = shown();
    ASSERT_EQ(first.size(), 2u);
    EXPECT_EQ(first[0]->GetNode().LocalPosition(), Vec3(1, 0, 0));
    Pools()->Destroy(&effect);
    Take("Effect/a");
    EXPECT_EQ(shown().size(), 2u);
    EXPECT_FALSE(first[0] || first[1]);
}

TEST_F(PoolsTest, LoadersPlaceOtherTemplates) {
    Put("UI/Part.json", R"({"name": "Part", "rect": {}, "children": [
        {"name": "a", "rect": {}, "components": [{"type": "Orvex.UISortingOrder", "m_Order": 3}]},
        {"name": "b", "rect": {}, "components": [{"type": "Orvex.UISortingOrder", "m_Order": 5}]}]})");
    for (const char* type : {"PrefabLoader", "PrefabLoaderAsync"}) {
        SceneObject& panel = SceneObject::CreateElement("panel");
        // The loader does its work when it is switched on, so the path and the order must be set
        // while the panel is off.
        panel.SetActive(false);
        auto& loader = dynamic_cast<PrefabLoader&>(panel.Add(*engine::FindType(type)));
        loader.m_Path = "UI/Part";
        loader.order = 100;
        panel.SetActive(true);
        ASSERT_TRUE(loader.LoadedObject) << type;
        auto parts = loader.LoadedObject->GetInTree<UISortingOrder>();
        // The lowest order in the template, 3, moves to the loader's 100 and the distances stay: 5
        // becomes 100 + (5 - 3) = 102.
        EXPECT_EQ(parts[0]->m_Order, 100);
        EXPECT_EQ(parts[1]->m_Order, 102);
    }
    SceneObject& holder = SceneObject::Create("holder");
    SceneObject::Create("old", &holder.GetNode());
    holder.SetActive(false);
    auto& instance = holder.Add<ObjectInstance>();
    instance.m_Path = "UI/Part";
    instance.m_ClearChild = true;
    instance.m_Position = {1, 2, 0};
    instance.m_Scale = {2, 2, 2};
    // Works while the holder is still off. Switching it on later must not make a second copy, and
    // with "old" cleared one child remains.
    auto made = instance.Instance();
    ASSERT_TRUE(made);
    EXPECT_EQ(made->GetRect()->AnchoredPosition(), engine::Vec2(1, 2));
    holder.SetActive(true);
    EXPECT_EQ(instance.Instance(), made);
    EXPECT_EQ(holder.GetNode().ChildCount(), 1u);
}

TEST_F(PoolsTest, AMapsModelsArePooledAnew) {
    Put("Model/npc.json", R"({"name": "npc"})");
    Put("Model/npc_pvp.json", R"({"name": "npc_pvp"})");
    Put("Effect/portal.json", R"({"name": "portal"})");
    Put("Data/MapData/7.xml", R"(<First><npc><point id="1"/></npc></First>)");
    engine::lua::Environment scripts;
    scripts.OfferTypes();
    // Stands in for the game's configuration: model 5 leads to Model/npc, and monster 9 names its
    // skills in three places, partly the same ones.
    scripts.Run(R"(
        local function rows(t) return function(id) return t[id] end end
        ConfigData = {
            RoleConfig = {GetModel = rows{[5] = {skl = "Model/npc"}}},
            DungeonConfig = {GetMonsterCfg = rows{[9] = {default_skill_id = 101, skill_id = "101,102", condition_skills = "4"}}},
            SkillConfig = {GetMonsterSkillTable = rows{[4] = {skill_id = "102,103"}}},
        })",
                "test", scripts.Globals());
    Put("Skill/SkillBase.json", R"({"name": "SkillBase"})");
    CoreEntry::CoreInit();
    auto pools = CoreEntry::gObjPoolMgr();
    std::string warmed;
    // Sources is shared by the whole program and the function set below refers to the local
    // warmed, so it has to be emptied again before this test ends.
    PreloadPoolManager::Sources = {};
    PreloadPoolManager::Sources.dressModel = [] { return 5; };
    PreloadPoolManager::Sources.playerSkills = [] { return std::vector{1, 2}; };
    PreloadPoolManager::Sources.warmSkill = [&](SceneObject& skill, int id, int) {
        warmed += std::to_string(id) + " ";
        CoreEntry::gGameObjPoolMgr()->Destroy(&skill);
    };
    pools->initObjectPool();
    EXPECT_EQ(warmed, "1 2 ");
    Ref<SceneObject> lent = pools->ObtainObject(5, false), idle = pools->ObtainObject(5, false);
    ASSERT_TRUE(lent);
    pools->RecycleObject(5, *idle, false);
    // The last argument asks for the simple form, kept in a pool of its own. It yields nothing
    // until PushToPool has filled that pool from the "_pvp" template.
    EXPECT_FALSE(pools->ObtainObject(5, true));
    pools->PushToPool(5, 20, true);
    Ref<SceneObject> simple = pools->ObtainObject(5, true);
    EXPECT_EQ(simple->Name(), "npc_pvp(Clone)");
    pools->RecycleObject(5, *simple, false);
    EXPECT_EQ(pools->ObtainObject(5, true), simple) << "back where it came from, whatever the caller says";

    // The scene stays: nothing may pile up in it.
    pools->initObjectPool();
    Frame();
    EXPECT_TRUE(lent);
    EXPECT_FALSE(idle);
    pools->RecycleObject(5, *lent, false);
    Frame();
    EXPECT_FALSE(lent) << "of an earlier pool";
    // The one still out is simple, obtained again above and not returned.
    EXPECT_EQ(pools->ObjectPoolRoot().GetNode().ChildCount(), 2u) << "one copy in the new pool, one out of the old";

    warmed.clear();
    pools->initMonsterSkillPool(9);
    // 101 is both the default and in the list, and 102 is in the list and in conditional skill 4,
    // yet each is warmed once.
    EXPECT_EQ(warmed, "101 102 103 ");
    PreloadPoolManager::Sources = {};
}
