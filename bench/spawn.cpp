/*
 * Measures the cost of actors entering the running game and of finding them again by server id.
 * Both benchmarks start from Game, which sets up the content folder, the scripts and the core in
 * that order and then runs one frame. Monsters come in through Enter, which fills a server record
 * and passes it to the scene loader, as a message would be. One benchmark times lookups at two
 * sizes of the crowd, the other a full entry and exit against the model alone.
 */
#include "bench/Compare.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/net/records/Scene.h"
#include "client/start/Program.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/resource/Resources.h"

using namespace Orvex;

namespace {

/// The shipped game without a map.
struct Game {
    Game() {
        RegisterTypes();
        engine::Resources::Current().SetFolder("content");
        LuaMgr::Instance();
        CoreEntry::CoreInit();
        world.Frame(0.02f);
    }
    // The id becomes the record's Guid, the number that FindActor later searches by. It also
    // spreads the monsters along x: id 250 gives 50 * 1000.
    CActorObject& Enter(int64_t id) {
        MsgData_sSceneObjectEnterMonster record;
        record.Guid = id;
        record.ConfigID = 10001;
        record.PosX = static_cast<int32_t>(id % 100) * 1000;
        record.MaxHp = record.CurHp = 60;
        return *CoreEntry::gSceneLoader()->LoadMonster(record)->Get<CActorObject>();
    }

    engine::World world;
};

}  // namespace

/// Finding an actor among a thousand, against finding one among ten. About 1.
static void FindActor(benchmark::State& state) {
    Game game;
    constexpr int few = 10, many = 1000, times = 10000;
    for (int64_t id = 1; id <= few; ++id) game.Enter(id);
    auto actors = CoreEntry::gActorMgr();
    auto find = [&](int64_t count) {
        // Runs through the ids 1 to count, all of which have entered, so no lookup is for an
        // absent actor. With ten, i = 9 asks for 10 and i = 10 for 1 again.
        for (int64_t i = 0; i < times; ++i) benchmark::DoNotOptimize(actors->GetActorByServerID(i % count + 1));
    };
    // Must be timed before the other 990 enter. The better of two runs is kept, so a slow first
    // run does no harm.
    const double among10 = std::min({SecondsOf([&] { find(few); }), SecondsOf([&] { find(few); })});
    for (int64_t id = few + 1; id <= many; ++id) game.Enter(id);
    double among1000 = 1e9;
    for (auto _ : state) {
        const double seconds = SecondsOf([&] { find(many); });
        among1000 = std::min(among1000, seconds);
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = among1000 / among10;
}
BENCHMARK(FindActor)->UseManualTime()->MinTime(0.05);

/// A monster that enters and leaves, against its bare model being taken, placed and given back. At most 3.
static void EnterMonster(benchmark::State& state) {
    Game game;
    constexpr int wolf = 201;
    // One entry and exit ahead of the timing, so that first-time loading isn't measured.
    game.Enter(1).RecycleObj();
    Compare(
        state, [&] { game.Enter(1).RecycleObj(); },
        [&] {
            engine::SceneObject* model = ActorLoader::CreateGameObject(wolf, engine::Vec3(0), engine::Vec3(0));
            // Given back under the id it was taken with, so each call ends with the model
            // returned.
            CoreEntry::gObjPoolMgr()->RecycleObject(wolf, model, false);
        });
}
BENCHMARK(EnterMonster)->UseManualTime()->MinTime(0.05);

BENCHMARK_MAIN();
