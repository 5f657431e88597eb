/*
 * Measures how the game loads maps: the grid data alone, and a whole entry into a scene. FillGrid
 * writes an artificial map file into a temporary content folder, loads it once and then times
 * further loads against a loop over the same bytes. EnterMaps starts the client with a hidden
 * picture, triggers the event for entering a scene and runs frames until the map manager stops
 * loading. It compares the longest of those frames with the load as a whole, so it shows a hitch
 * and not just a slow load.
 */
#include <unistd.h>

#include <cstring>
#include <thread>

#include "bench/Compare.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/core/CoreEntry.h"
#include "client/features/player/PlayerData.h"
#include "client/net/records/Scene.h"
#include "client/start/Program.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "engine/audio/Audio.h"
#include "engine/io/Files.h"
#include "engine/render/Picture.h"
#include "engine/resource/Resources.h"

using namespace Orvex;

namespace {

constexpr int16_t extent = 500;
constexpr float cellSize = 0.5f;
// Follows from the two values above, 500 / 0.5, and has to change with them.
constexpr int cells = 1000;

}  // namespace

/// Loading a map's grid of a million cells, against a plain loop over an array of them. At most 2.
static void FillGrid(benchmark::State& state) {
    engine::World world;
    RegisterTypes();
    engine::lua::Environment scripts;
    // Stands in for the game's map table: whatever id is asked for, the path is 'grid', which
    // matches the name of the file written below.
    scripts.Run("ConfigData = {LoginConfig = {GetMapCfg = function() return {path = 'grid'} end}}", "@map");
    // A header of 20 bytes and one byte per cell, 1000020 in all. The two extents go to bytes 12
    // and 14 and the cell size to 16; everything else stays zero.
    std::string file(20 + static_cast<size_t>(cells * cells), '\0');
    std::memcpy(&file[12], &extent, 2);
    std::memcpy(&file[14], &extent, 2);
    std::memcpy(&file[16], &cellSize, 4);
    const std::string folder = engine::files::DataFolder() + "/bench-content";
    engine::files::WriteText(folder + "/Data/UpSetting.txt", "IsTestMode = 1");
    engine::files::WriteText(folder + "/Data/MapData/grid.bytes", file);
    engine::Resources::Current().SetFolder(folder);
    SceneDataMgr& data = SceneDataMgr::Instance();
    data.LoadSceneData(1);
    // Only after the first load, which needs the files. The timed loads run with the folder gone.
    engine::files::Delete(folder);
    if (!data.SceneGrid()) state.SkipWithError("the grid doesn't load");
    std::vector<Node> plain(static_cast<size_t>(cells * cells));
    Compare(
        state, [&] { data.LoadSceneData(1); },
        [&] {
            auto* byte = reinterpret_cast<const uint8_t*>(file.data()) + 20;
            Node* node = plain.data();
            // Row by row along x, as the bytes lie. The cell at x 3, z 2 is byte 2003 after the
            // header and gets the position (1.5, 1).
            for (int16_t z = 0; z < cells; ++z)
                for (int16_t x = 0; x < cells; ++x) *node++ = {*byte++ == 0, engine::Vec2(x, z) * cellSize, x, z};
            benchmark::DoNotOptimize(plain.data());
        });
}
BENCHMARK(FillGrid)->UseManualTime()->MinTime(0.05);

/// Into the shipped field and on to the hollow, behind the loading scene: the longest frame, against the whole load. At
/// most 0.1. Nothing is rasterised.
static void EnterMaps(benchmark::State& state) {
    // The process id in the name keeps two runs at the same time out of each other's data.
    engine::files::SetDataFolder("/tmp/world-bench-" + std::to_string(getpid()));
    engine::World world;
    RegisterTypes();
    Program::NameLayers();
    auto& picture = world.Module<engine::Picture>();
    picture.Open({.hidden = true});
    picture.SetRasterises(false);
    engine::Audio::LastFrame();  // makes the sound device, as the login's music does
    LuaMgr::Instance()->DoString("Login.role = {id = 1, name = 'Guest'}");
    CoreEntry::CoreInit();
    CoreEntry::gSceneMgr();
    MapMgr& map = MapMgr::Instance();
    map.Init();
    PlayerData::Instance().SetDataInited();
    world.Frame(0.016f);
    int next = 1001;
    double worst = 0;
    for (auto _ : state) {
        auto message = std::make_shared<MsgData_sEnterScene>();
        message->MapID = next;
        next = next == 1001 ? 1002 : 1001;
        message->PosX = message->PosY = 48;
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_ENTER_SCENE, EventParameter::Get(message));
        double longest = 0;
        std::string stage;
        double whole = SecondsOf([&] {
            // Each frame is told how long the one before it took, but at least 16 ms: after a
            // frame of 40 ms the next step is 0.04. If loading never ends, the world's clock stops
            // the loop at 60 seconds.
            for (double last = 0.016; map.IsLoading && world.time.real < 60;) {
                double frame = SecondsOf([&] { world.Frame(static_cast<float>(last)); });
                if (frame > longest) {
                    longest = frame;
                    auto& times = world.StageTimes();
                    // The slowest stage of this frame, read before the next frame runs. The name
                    // is replaced only when a longer frame comes.
                    stage = std::max_element(times.begin(), times.end(), [](auto& a, auto& b) {
                                return a.seconds < b.seconds;
                            })->name;
                }
                // A quick frame sleeps out its 16 ms: 5 ms of work are followed by 11 ms of sleep.
                // This lies outside the frame's own measurement.
                if (frame < 0.016) std::this_thread::sleep_for(std::chrono::duration<double>(0.016 - frame));
                last = std::max(frame, 0.016);
            }
        });
        if (map.IsLoading) return state.SkipWithError("the map doesn't load");
        state.SetIterationTime(whole);
        state.SetLabel(stage);
        // The ratio keeps the worst load of all, while the label and frame_ms are those of the
        // latest one. A longest frame of 20 ms in a load of 400 ms gives 0.05.
        worst = std::max(worst, longest / whole);
        state.counters["frame_ms"] = longest * 1000;
    }
    state.counters["ratio"] = worst;
    engine::files::Delete(engine::files::DataFolder());
}
// Four iterations enter the two maps by turns, each of them twice.
BENCHMARK(EnterMaps)->UseManualTime()->Iterations(4)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
