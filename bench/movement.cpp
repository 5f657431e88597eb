/*
 * Times two ways of moving many actors, each against a cheaper measure of the same frame. The
 * first sets up its world and hands two callables to Compare: one steps 300 movers directly, the
 * other takes only the terrain height under each of them. The second builds a whole village per
 * pass, once with its navigation surface and once with the surface removed, and divides the best
 * step times. World frames run before the timing in both, so set-up work stays out of the figures.
 */
#include "bench/Compare.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/core/tools/CommonTools.h"
#include "client/start/Program.h"
#include "engine/core/Layers.h"
#include "engine/core/World.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/Surface.h"
#include "engine/physics/Collider.h"
#include "engine/resource/Resources.h"

using namespace Orvex;

/// 300 monsters that walk where the server says, against their ground rays alone. At most 2.
static void FollowTheServer(benchmark::State& state) {
    engine::World world;
    RegisterTypes();
    engine::NameLayers({"Default", "ground"});
    engine::SceneObject& ground = engine::SceneObject::Create("ground");
    ground.layer = engine::LayerIndex("ground");
    ground.Add<engine::BoxCollider>().SetSize({10000, 1, 10000});
    std::vector<ServerPlayerMove*> movers;
    for (int i = 0; i < 300; ++i) {
        auto& monster = engine::SceneObject::Create("monster").Add<CMonsterObject>();
        monster.Init(1, 1, i + 1, "", false, false);
        // Twenty to a row, one unit apart, by integer division: monster 45 stands at x 5, z 2.
        monster.GetNode().SetPosition({i % 20, 0, i / 20});
        movers.push_back(&monster.Owner().Add<ServerPlayerMove>());
        movers.back()->DoInit(monster);
        movers.back()->OnMonsterMoveTo({4000, i});
    }
    world.Frame(0.001f);
    Compare(
        state,
        [&] {
            // The movers are stepped by hand and not through a world frame, so nothing else in the
            // world adds to the time.
            for (ServerPlayerMove* mover : movers) mover->FrameStep();
        },
        [&] {
            for (ServerPlayerMove* mover : movers)
                benchmark::DoNotOptimize(CommonTools::GetTerrainHeight(mover->GetNode().Position()));
        });
}
BENCHMARK(FollowTheServer)->UseManualTime();

namespace {

/// A thousand agents on their way over the shipped village, and what one frame of them costs.
struct Village {
    explicit Village(bool hasMesh) {
        RegisterTypes();
        Program::NameLayers();
        engine::Resources::Current().SetFolder("content");
        engine::Resources::Current().LoadScene("Field");
        world.Frame(0.02f);
        world.Frame(0.02f);
        // The surface goes before any agent exists, so no agent has planned its way over it.
        if (!hasMesh) engine::CurrentSurface::Get().reset();
        for (int i = 0; i < 1000; ++i) {
            agents.push_back(&engine::SceneObject::Create("agent").Add<engine::NavMeshAgent>());
            agents.back()->GetNode().SetPosition({44 + i % 8, 0, 20 + i / 20 % 10});
            // So slow that 50 steps cover next to nothing of the 40 or more units to the goal:
            // nobody arrives while the steps are timed.
            agents.back()->speed = 0.001f;
            agents.back()->SetDestination({46 + i % 4, 0, 70});
        }
    }
    double Step() {
        return SecondsOf([this] {
            for (engine::NavMeshAgent* agent : agents) agent->FrameStep();
        });
    }

    engine::World world;
    std::vector<engine::NavMeshAgent*> agents;
};

}  // namespace

/// Against straight ways. At most 1.1.
static void WalkOverTheMesh(benchmark::State& state) {
    double mesh = 1e9, straight = 1e9;
    for (auto _ : state) {
        // There is one world at a time.
        for (bool hasMesh : {true, false}) {
            Village village(hasMesh);
            double& best = hasMesh ? mesh : straight;
            for (int i = 0; i < 50; ++i) best = std::min(best, village.Step());
        }
        // Reports the best step so far, not the length of this iteration with its two scene loads.
        state.SetIterationTime(mesh);
    }
    state.counters["ratio"] = mesh / straight;
}
// The count is fixed because the library would otherwise choose it by the tiny reported step time
// and load the village far too often.
BENCHMARK(WalkOverTheMesh)->UseManualTime()->Iterations(3);

BENCHMARK_MAIN();
