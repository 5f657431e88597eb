#include <cstring>

#include "bench/Compare.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/core/CoreEntry.h"
#include "client/start/Program.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "engine/io/Files.h"
#include "engine/resource/Resources.h"

using namespace Orvex;

namespace {

constexpr int16_t extent = 500;
constexpr float cellSize = 0.5f;
constexpr int cells = 1000;

}  // namespace

/// Loading a map's grid of a million cells, against a plain loop over an array of them. At most 2.
static void FillGrid(benchmark::State& state) {
    engine::World world;
    RegisterTypes();
    engine::lua::Environment scripts;
    scripts.Run("ConfigData = {LoginConfig = {GetMapCfg = function() return {path = 'grid'} end}}", "@map");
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
    engine::files::Delete(folder);
    if (!data.SceneGrid()) state.SkipWithError("the grid doesn't load");
    std::vector<Node> plain(static_cast<size_t>(cells * cells));
    Compare(
        state, [&] { data.LoadSceneData(1); },
        [&] {
            auto* byte = reinterpret_cast<const uint8_t*>(file.data()) + 20;
            Node* node = plain.data();
            for (int16_t z = 0; z < cells; ++z)
                for (int16_t x = 0; x < cells; ++x) *node++ = {*byte++ == 0, engine::Vec2(x, z) * cellSize, x, z};
            benchmark::DoNotOptimize(plain.data());
        });
}
BENCHMARK(FillGrid)->UseManualTime()->MinTime(0.05);

BENCHMARK_MAIN();
