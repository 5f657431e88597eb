#include <cstring>
#include <iostream>

#include "client/config/ConfigGetters.h"
#include "client/config/GameDBMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/start/Program.h"
#include "client/ui/lua/LuaMgr.h"
#include "engine/core/Layers.h"
#include "engine/io/Files.h"
#include "engine/physics/Physics.h"
#include "engine/resource/Resources.h"

using namespace Orvex;

namespace {

constexpr const char* usage =
    "BakeMaps CONTENT_FOLDER\n"
    "Writes the walkability grid and the binary portals of each map, from its scene and its document.\n";
constexpr int16_t extent = 96;  // of the ground in world units; it begins at the origin
constexpr float cellSize = 0.5f;

/// One can stand where there is ground that isn't steep, with nothing solid over any part of the cell.
bool CanWalk(int column, int row) {
    constexpr float steepest = 0.9f;  // height of the ground's normal
    constexpr int looks = 4;          // along each side, so that a fence isn't missed
    auto at = [](int cell, float part) { return (static_cast<float>(cell) + part) * cellSize; };
    auto ground = engine::Physics::Raycast({at(column, 0.5f), 1000, at(row, 0.5f)}, -engine::upAxis, engine::unlimited,
                                           engine::LayerMask("ground"));
    if (!ground || ground->normal.y < steepest) return false;
    const uint32_t solid = engine::LayerMask("wall") | engine::LayerMask("tree") | engine::LayerMask("water");
    auto part = [](int look) { return (static_cast<float>(look) + 0.5f) / looks; };
    for (int x = 0; x < looks; ++x)
        for (int z = 0; z < looks; ++z)
            if (engine::Physics::Raycast({at(column, part(x)), 1000, at(row, part(z))}, -engine::upAxis,
                                         1000 - ground->point.y, solid))
                return false;
    return true;
}

engine::Bytes MakeGrid() {
    engine::Bytes grid(20);
    std::memcpy(&grid[12], &extent, 2);
    std::memcpy(&grid[14], &extent, 2);
    std::memcpy(&grid[16], &cellSize, 4);
    constexpr int cells = static_cast<int>(extent / cellSize);
    for (int z = 0; z < cells; ++z)
        for (int x = 0; x < cells; ++x) grid.push_back(!CanWalk(x, z));
    return grid;
}

void Bake(engine::World& world, const std::string& content, int id, const ConfigRow& map) {
    const auto scene = map.Get<std::string>("res");
    if (!engine::Resources::Current().LoadScene(scene.substr(scene.rfind('/') + 1))) throw std::runtime_error(scene);
    world.Frame(0.02f);
    const std::string folder = content + "/Data/MapData/";
    auto save = [&](const std::string& name, const engine::Bytes& bytes) {
        if (!engine::files::Write(folder + name + ".bytes", CommonTools::TextDecode(bytes)))
            throw std::runtime_error(folder + name + " can't be written");
    };
    save(map.Get<std::string>("path"), MakeGrid());
    const SceneEntitySet* portals = CoreEntry::gGameDBMgr()->GetPortalConfigInfo(id);
    if (portals) save(std::to_string(id) + "_portal", portals->WriteProtalBinary());
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::cerr << usage;
        return 2;
    }
    try {
        engine::World world;
        RegisterTypes();
        engine::Resources::Current().SetFolder(arguments[1]);
        Program::NameLayers();
        LuaMgr::Instance();
        auto maps = ReadRows("t_map");
        if (!maps) throw std::runtime_error("The scripts have no maps");
        for (auto& [id, map] : *maps) Bake(world, arguments[1], id, map);
    } catch (const std::exception& e) {
        std::cerr << e.what() << "\n";
        return 1;
    }
    return 0;
}
