/*
 * Lets pooled copies be taken, returned, destroyed and moved at random and checks that no handle
 * or callback reaches a later user of the same copy. Storm::Act rolls for a deed, the deed sets
 * off hooks of Leaf, and these lead through the global storm back into Act, so that deeds nest.
 * Take gives a copy a new user number, which handles and callbacks remember and compare when they
 * are used. After its frames the test calls Finish, which stops the deeds and looks for copies
 * that haven't come back.
 */
#include <gtest/gtest.h>

#include <random>

#include "engine/core/Describe.h"
#include "engine/lua/Script.h"
#include "engine/pool/LifeRef.h"
#include "engine/pool/SpawnPool.h"
#include "engine/resource/Resources.h"
#include "engine/tween/Tween.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

class Storm;
// Set while a Storm lives; the hooks of Leaf have no other way to it and do nothing while it is
// null.
Storm* storm = nullptr;

/// Lets the storm act in each of its hooks.
struct Leaf : Component {
    int user = 0;  // who has taken the copy
    std::function<void()> script;

    void OnCreated() override;
    void OnEnabled() override;
    void FrameStep() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    static void Act();
    void CallScript() {
        if (script) script();
    }
    static void Describe(TypeBuilder<Leaf>& type) {
        type.Name("Storm.Leaf").Base<Component>().Field<&Leaf::script>().Method<&Leaf::CallScript>();
    }
};

/// Does by chance what game code may do at any time, from inside the hooks and callbacks of what it does it to. Each
/// callback and handle checks that it still belongs to the life that it was made in.
class Storm : public TestWorld {
public:
    explicit Storm(unsigned seed) : m_dice(seed) {
        // Hooks may act from here on, even while the pools are set up below. The members are ready
        // by then, as they are initialised before the body runs.
        storm = this;
        RegisterTypes<Leaf>();
        RegisterTweenTypes();
        m_scripts.OfferTypes();
        // The script counts finished tweens in ended. One that still calls itself playing in its
        // own OnDone adds a million, which breaks the limit in Finish.
        m_scripts.Run(R"(
            function Play(leaf, node)
                local tween
                tween = Tween.LocalPosition(node, {x = 1, y = 1, z = 1}, 0.1):OnDone(function()
                    ended = (ended or 0) + (tween:IsPlaying() and 1000000 or 1)
                    leaf.script = function() leaf.script = nil end
                    leaf:CallScript()
                end)
            end)",
                      "@storm");
        for (const char* name : {"a", "b"})
            m_pool.Add(name,
                       ReadTemplate(name, R"({"name": "leaf", "components": [{"type": "Storm.Leaf"}],
                           "children": [{"name": "part", "components": [{"type": "Storm.Leaf"}]}]})",
                                    {}),
                       {.copies = 60, .idle = 20});
    }
    // The world of the base class is taken down after the members of this class are gone; with
    // storm null, hooks that run then don't reach for them.
    ~Storm() { storm = nullptr; }

    // Outside of a deed one call in 20 acts, inside one it is one in 3. Deeds nest at most four
    // deep, at m_depth 0 to 3, or hooks could call each other without end.
    void Act() {
        if (m_isOver || m_depth > 3 || Roll(m_depth ? 3 : 20)) return;
        ++m_depth;
        ActAtOnce();
        --m_depth;
    }

    void Finish() {
        // This has to come first: a hook that still took a copy would add to m_held while the loop
        // below walks through it.
        m_isOver = true;
        for (Hold& hold : m_held)
            if (hold.object) SpawnPool::Return(*hold.object);
        // Outlasts what was begun before: delayed calls take up to 0.09, the tweens 0.07 and 0.1.
        Pass(1);
        for (Leaf* leaf : world.All<Leaf>(true)) EXPECT_FALSE(SpawnPool::IsOut(leaf->Owner()));
        int ended = m_scripts.Globals().Get<int>("ended");
        EXPECT_TRUE(ended > 10 && ended < 1000000) << ended;
    }

    int calls = 0;

private:
    struct Hold {
        LifeRef<SceneObject> object;
        int user;
    };

    // The standard fixes the numbers of this generator, so a seed gives the same rolls with any
    // library, which a standard distribution doesn't promise.
    int Roll(int sides) { return static_cast<int>(m_dice() % static_cast<unsigned>(sides)); }

    // A copy in use, or null.
    SceneObject* Any() {
        if (m_held.empty()) return nullptr;
        size_t index = static_cast<size_t>(Roll(static_cast<int>(m_held.size())));
        Hold hold = m_held[index];
        if (hold.object) {
            Leaf* leaf = hold.object->Get<Leaf>();
            if (!leaf) return nullptr;  // it is being destroyed
            EXPECT_EQ(leaf->user, hold.user) << "the handle has outlived its life";
            return hold.object.Get();
        }
        // This life is over, so the handle is dropped; the null makes ActAtOnce take a new copy
        // instead.
        m_held.erase(m_held.begin() + static_cast<std::ptrdiff_t>(index));
        return nullptr;
    }

    // To be called in this life of the owner alone.
    std::function<void()> In(SceneObject& owner) {
        return [this, leaf = Ref<Leaf>(owner.Get<Leaf>()), user = owner.Get<Leaf>()->user] {
            ++calls;
            ASSERT_TRUE(leaf);
            EXPECT_EQ(leaf->user, user) << "a callback has reached the next user";
            Act();
        };
    }

    void Take() {
        SceneObject* taken = m_pool.Take(Roll(2) ? "a" : "b");
        if (!taken) return;
        // Numbers start at 1 and aren't given twice. No hook runs between these two lines, so the
        // copy and its handle carry the same one.
        taken->Get<Leaf>()->user = ++m_users;
        m_held.push_back({taken, m_users});
    }

    void ActAtOnce() {
        SceneObject *one = Any(), *other = Any();
        if (!one || !other) return Take();
        // Finding the second may not have changed the first, but both may be the same.
        switch (Roll(14)) {
            case 0:
            case 1:
            case 2:
                return Take();
            case 3:
                return void(SpawnPool::Return(*one));
            case 4:
                return SpawnPool::ReturnLater(*one);
            case 5:
                return Roll(4) ? Destroy(*one) : DestroyNow(*one);
            case 6:
                return one->SetActive(!one->IsActive());
            case 7:
            case 8:
                // A node can't hang below itself or its own descendants, so such pairs are left
                // alone.
                if (one != other && !other->GetNode().IsBelow(one->GetNode()))
                    one->GetNode().SetParent(Roll(3) ? &other->GetNode() : nullptr);
                return;
            case 9:
                // Tears the part out of its copy and hangs it below another or back below its own.
                // If it was moved away earlier, nothing happens.
                if (Node* part = one->GetNode().FindChild("part"))
                    if (!other->GetNode().IsBelow(*part)) part->SetParent(&other->GetNode(), false);
                return;
            case 10:
                one->Get<Leaf>()->CallLater("later", 0.01f * static_cast<float>(Roll(10)), In(*one));
                return;
            case 11:
                // The two callbacks have different owners, so one may have to fall silent while
                // the other still counts.
                Tween::Sequence({Tween::Position(other->GetNode(), {1, 2, 3}, 0.05f), Tween::Wait(0.02f)})
                    .OnUpdate({one, In(*one)})
                    .OnDone({other, In(*other)});
                return;
            case 12:
                Resources::Current().LoadLater("none", typeid(TextAsset), {one, [call = In(*one)](auto) { call(); }});
                return;
            case 13:
                m_play(one->Get<Leaf>(), &one->GetNode());
                return;
        }
    }

    std::mt19937 m_dice;
    SpawnPool& m_pool = SceneObject::Create("pool").Add<SpawnPool>();
    std::vector<Hold> m_held;
    lua::Environment m_scripts;
    // Made before the constructor's body runs the script that defines Play, so the name can't be
    // resolved yet at this point.
    lua::LuaFunction<void(Leaf*, Node*)> m_play{"Play"};
    int m_users = 0;
    int m_depth = 0;
    bool m_isOver = false;
};

void Leaf::Act() {
    if (storm) storm->Act();
}
void Leaf::OnCreated() { Act(); }
void Leaf::OnEnabled() { Act(); }
void Leaf::FrameStep() { Act(); }
void Leaf::OnDisabled() { Act(); }
void Leaf::OnDestroyed() { Act(); }

}  // namespace

TEST(StormTest, WhateverHooksDoToEachOtherNothingOutlivesItsLife) {
    for (unsigned seed = 1; seed <= 3; ++seed) {
        Storm one(seed);
        for (int frame = 0; frame < 2000; ++frame) {
            one.Act();
            one.Frame();
        }
        // Shows that callbacks did run; without them their checks would pass by never being made.
        EXPECT_GT(one.calls, 500);
        one.Finish();
        for (auto& line : one.log.lines)
            EXPECT_NE(line.text.find("copies of"), std::string::npos) << seed << ": " << line.text;
    }
}
