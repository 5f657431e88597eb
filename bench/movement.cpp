#include "bench/Compare.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/core/tools/CommonTools.h"
#include "client/start/Program.h"
#include "engine/core/Layers.h"
#include "engine/core/World.h"
#include "engine/physics/Collider.h"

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
        monster.GetNode().SetPosition({i % 20, 0, i / 20});
        movers.push_back(&monster.Owner().Add<ServerPlayerMove>());
        movers.back()->DoInit(monster);
        movers.back()->OnMonsterMoveTo({4000, i});
    }
    world.Frame(0.001f);
    Compare(
        state,
        [&] {
            for (ServerPlayerMove* mover : movers) mover->FrameStep();
        },
        [&] {
            for (ServerPlayerMove* mover : movers)
                benchmark::DoNotOptimize(CommonTools::GetTerrainHeight(mover->GetNode().Position()));
        });
}
BENCHMARK(FollowTheServer)->UseManualTime();

BENCHMARK_MAIN();
