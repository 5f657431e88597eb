/*
 * Measures what a crowd of actors costs in frames, hits, target searches and visibility decisions,
 * and whether the cost for one actor stays the same as the crowd grows. Field builds a world
 * around one local player. Grow takes a preparation and a step, runs both on a fresh Field for 100
 * and then 300 others, and turns the best times into counters; the replaced operator new supplies
 * its allocation count. Casts instead repeats skill casts in a single Field and compares object
 * ids and heap use before and after.
 */
#include <malloc.h>

#include <new>

#include "bench/Compare.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/PlayerDisplayMgr.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/BuffMgr.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/Tree.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

int64_t allocations = 0;

}  // namespace

// malloc may return null for a size of 0, which would look like a failure here, so at least one
// byte is asked for. Both forms of operator delete must hand the memory back to free.
void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

/// The first map with the local player in the middle and others around it, with bodies.
class Field : public ClientWorld {
public:
    Field() {
        LuaMgr::Instance();
        CoreEntry::CoreInit();
        CoreEntry::InitUI();
        PlayerData::Instance().RoleID = 1;
        MapMgr::Instance().EnterMapId = 1001;
        Grid& grid = Grid::Instance();
        grid.Init(80, 80, 1);
        for (int i = 0; i < 80 * 80; ++i) grid.At(i % 80, i / 80)->canWalk = true;
        player = &Make<CPlayerObject>("Models/Hero");
        player->mFaction = 1;
        CoreEntry::gActorMgr()->SetMainPlayer(player);
        Frame();
    }

    template <class Kind>
    Kind& Make(const char* model) {
        const int number = ++m_count;
        auto body = engine::Resources::Current().Load<engine::Template>(model);
        Kind& actor = engine::Instantiate(body->Root()).Add<Kind>();
        // Rows of twenty: number 1, the player, stands at (21, 0, 20), number 20 at (20, 0, 21)
        // and number 301, the last of the largest crowd, at (21, 0, 35).
        actor.GetNode().SetPosition({20 + number % 20, 0, 20 + number / 20});
        actor.Init(101, 0, number, "", false, false);
        // Far more health than the hits of FightingActors, with a Damage of 1, are meant to use
        // up: the crowd should keep its size.
        actor.m_BaseAttr->SetMaxHP(1000000000);
        actor.m_BaseAttr->SetCurHP(1000000000);
        CoreEntry::gActorMgr()->AddActorObj(&actor);
        return actor;
    }
    void MakeMonsters(int count) {
        for (int i = 0; i < count; ++i) {
            auto& monster = Make<CMonsterObject>("Models/Monster");
            monster.m_ActorType = AT_MONSTER;
            monster.mFaction = 2;
            others.push_back(&monster);
        }
    }
    void MakePlayers(int count) {
        for (int i = 0; i < count; ++i) {
            auto& other = Make<COtherPlayer>("Models/Hero");
            other.m_ActorType = AT_REMOTE_PLAYER;
            others.push_back(&other);
        }
    }

    CPlayerObject* player;
    std::vector<CActorObject*> others;

private:
    int m_count = 0;
};

/// The best of several runs for each of 100 actors and of 300, and how much more one of these takes. Linear: about 1.
template <class Prepare, class Run>
void Grow(benchmark::State& state, Prepare&& prepare, Run&& run) {
    double each[2] = {1, 1};
    for (auto _ : state)
        for (int size : {0, 1}) {
            const int count = size ? 300 : 100;
            Field field;
            prepare(field, count);
            // Thirty unmeasured rounds let pools and buffers fill before the allocations are
            // counted. The measured rounds start again at 0.
            for (int i = 0; i < 30; ++i) run(field, i);
            const int64_t before = allocations;
            for (int i = 0; i < 100; ++i) each[size] = std::min(each[size], SecondsOf([&] { run(field, i); }) / count);
            // Written for both sizes, so the value that stays is that of 300 actors in the last
            // iteration: the allocations of one round, not of one actor.
            state.counters["allocations"] = static_cast<double>(allocations - before) / 100;
        }
    state.counters["us of 300"] = each[1] * 1e6;
    // With 2 us for each of 100 actors and 2 us for each of 300 this is 1. Work that compares
    // everyone with everyone would come close to 3.
    state.counters["growth"] = each[1] / each[0];
}

}  // namespace

/// A frame of a crowd of which nobody moves: two thirds players, the rest monsters. It allocates nothing.
static void StandingActors(benchmark::State& state) {
    Grow(
        state, [](Field& field, int count) { field.MakePlayers(count * 2 / 3), field.MakeMonsters(count / 3); },
        [](Field& field, int) { field.Frame(0.01f); });
}
BENCHMARK(StandingActors)->Iterations(2)->Unit(benchmark::kMillisecond);

/// The same with five buffs each.
static void StandingWithBuffs(benchmark::State& state) {
    Grow(
        state,
        [](Field& field, int count) {
            field.MakePlayers(count * 2 / 3), field.MakeMonsters(count / 3);
            int64_t number = 0;
            // Instance numbers run on across the actors: the first gets 1 to 5, the second 6 to
            // 10, so no two buffs share one.
            for (CActorObject* actor : field.others)
                for (int buff = 1; buff <= 5; ++buff)
                    CoreEntry::gBuffMgr()->AddBuff({.TargetID = actor->serverID,
                                                    .buffType = buff,
                                                    .BufferInstanceID = ++number,
                                                    .Life = 1000000,
                                                    .Count = 1},
                                                   actor);
        },
        [](Field& field, int) { field.Frame(0.01f); });
}
BENCHMARK(StandingWithBuffs)->Iterations(2)->Unit(benchmark::kMillisecond);

/// A frame in which a tenth of them is hit.
static void FightingActors(benchmark::State& state) {
    Grow(
        state, [](Field& field, int count) { field.MakeMonsters(count); },
        [](Field& field, int round) {
            // Round 0 hits the actors at 0, 10, 20 and so on, round 1 those at 1, 11, 21; ten
            // rounds reach everybody once. The hits come before the frame, so what they cause in
            // it is measured too.
            for (size_t i = static_cast<size_t>(round) % 10; i < field.others.size(); i += 10) {
                DamageParam hit;
                hit.skillID = 1001;
                hit.attackActor = field.player;
                hit.behitActor = field.others[i];
                hit.Damage = 1;
                CoreEntry::gSkillMgr()->OnSkillDamage(hit);
            }
            field.Frame(0.01f);
        });
}
BENCHMARK(FightingActors)->Iterations(2)->Unit(benchmark::kMillisecond);

/// Looking for the next target among monsters.
static void ChoosingATarget(benchmark::State& state) {
    Grow(
        state, [](Field& field, int count) { field.MakeMonsters(count); },
        [](Field& field, int) {
            // Ten searches make one step, so the time reported for each actor is that of ten.
            for (int i = 0; i < 10; ++i) benchmark::DoNotOptimize(field.player->FindTarget(30, 1001));
        });
}
BENCHMARK(ChoosingATarget)->Iterations(2)->Unit(benchmark::kMillisecond);

/// A decision of the cap for visible players that changes nothing.
static void ShowingTheSamePlayers(benchmark::State& state) {
    Grow(
        state, [](Field& field, int count) { field.MakePlayers(count); },
        [](Field&, int) { engine::World::Current().First<PlayerDisplayMgr>()->RefreshPlayers(); });
}
BENCHMARK(ShowingTheSamePlayers)->Iterations(2)->Unit(benchmark::kMillisecond);

/// Casts without bullets, after warm-up: what each leaves in memory, and how many objects it makes.
static void Casts(benchmark::State& state) {
    Field field;
    field.MakeMonsters(10);
    auto cast = [&](int count) {
        for (int i = 0; i < count; ++i) {
            auto* skill = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase")->Get<SkillBase>();
            field.player->m_curCastSkillID = 1001;
            skill->Init(*field.player, nullptr, 1001, false);
            field.Pass(0.6f);  // with its effect and hits
            if (skill->m_actor) skill->SkillEnd();
            field.Frame();
        }
    };
    // The id of a short-lived probe serves as a reading of the engine's counter: the distance
    // between two readings shows how many objects were made in between.
    auto number = [] {
        engine::SceneObject& probe = engine::SceneObject::Create("probe");
        const int last = probe.InstanceId();
        engine::DestroyNow(probe);
        return last;
    };
    cast(200);
    const int before = number();
    const size_t bytes = mallinfo2().uordblks;
    constexpr int many = 10000;
    for (auto _ : state) cast(many);
    // The 2 takes off the share of the probes. Ids that are 20,002 apart, for example, mean 2
    // objects for each of the 10,000 casts.
    state.counters["objects"] = static_cast<double>(number() - before - 2) / many;
    // Both values are unsigned, so they are converted before the subtraction: if less memory is in
    // use than before, the result is negative instead of huge. It is the sum for the 10,000 casts.
    state.counters["bytes"] = static_cast<double>(mallinfo2().uordblks) - static_cast<double>(bytes);
}
BENCHMARK(Casts)->Iterations(1)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
