/*
 * Bakes the files of every map, one map after another. Once the engine and the game's tables are
 * set up, Bake loads a map's scene, and MakeGrid asks the physics, cell by cell, where one can
 * stand. The grid is saved and then handed to BakeWayPoints, which links the way points over it;
 * the navigation mesh and the portals follow. Failures are thrown as exceptions and end the run in
 * main.
 */
#include <cstring>
#include <iostream>

#include "client/actors/pathfinding/Grid.h"
#include "client/actors/pathfinding/WayPoints.h"
#include "client/config/ConfigGetters.h"
#include "client/config/GameDBMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/start/Program.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "demo/WayPointBaker.h"
#include "engine/core/Layers.h"
#include "engine/io/Files.h"
#include "engine/navigation/Bake.h"
#include "engine/physics/Physics.h"
#include "engine/resource/Resources.h"

using namespace Orvex;

namespace {

constexpr const char* usage =
    "BakeMaps CONTENT_FOLDER\n"
    "Writes the walkability grid, the navigation mesh, the way points and the binary portals of each map, from its "
    "scene and its document.\n";
constexpr int16_t extent = 96;  // of the ground in world units; it begins at the origin
constexpr float cellSize = 0.5f;
constexpr size_t headerSize = 20;  // of a grid's file
constexpr int rim = 12;            // cells that nobody enters: from the ground's edge one sees little but the sky

/// One can stand where there is ground that isn't steep, with nothing solid over any part of the cell.
bool CanWalk(int column, int row) {
    constexpr float steepest = 0.9f;  // height of the ground's normal
    constexpr int looks = 4;          // along each side, so that a fence isn't missed
    // Column 10 with part 0.5 lies at 5.25 world units, the middle of the cell.
    auto at = [](int cell, float part) { return (static_cast<float>(cell) + part) * cellSize; };
    auto ground = engine::Physics::Raycast({at(column, 0.5f), 1000, at(row, 0.5f)}, -engine::upAxis, engine::unlimited,
                                           engine::LayerMask("ground"));
    // For a normal of length 1, 0.9 allows slopes of up to about 26 degrees.
    if (!ground || ground->normal.y < steepest) return false;
    const uint32_t solid = engine::LayerMask("wall") | engine::LayerMask("tree") | engine::LayerMask("water");
    // The four looks lie at 0.125, 0.375, 0.625 and 0.875 of the cell, an eighth of a world unit
    // apart.
    auto part = [](int look) { return (static_cast<float>(look) + 0.5f) / looks; };
    // The rays end at the height of the ground below the cell's middle, so solid things further
    // down don't block it: ground at 20 gives rays of 980.
    for (int x = 0; x < looks; ++x)
        for (int z = 0; z < looks; ++z)
            if (engine::Physics::Raycast({at(column, part(x)), 1000, at(row, part(z))}, -engine::upAxis,
                                         1000 - ground->point.y, solid))
                return false;
    return true;
}

engine::Bytes MakeGrid() {
    engine::Bytes grid(headerSize);
    std::memcpy(&grid[12], &extent, 2);
    std::memcpy(&grid[14], &extent, 2);
    std::memcpy(&grid[16], &cellSize, 4);
    constexpr int cells = static_cast<int>(extent / cellSize);
    // Of the 192 cells along a side, 12 to 179 are inside.
    auto isInside = [](int cell) { return cell >= rim && cell < cells - rim; };
    // Row by row, with 1 for a blocked cell, so (x, z) is the byte at 20 + z * 192 + x. In the rim
    // CanWalk isn't called, which saves its rays.
    for (int z = 0; z < cells; ++z)
        for (int x = 0; x < cells; ++x) grid.push_back(!isInside(x) || !isInside(z) || !CanWalk(x, z));
    return grid;
}

// Takes the first entity of the first birth set that has any. Without one the map can't be baked,
// since PlaceWayPoints needs the position.
engine::Vec3 BirthPlace(int id) {
    if (const std::vector<SceneEntitySet>* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(id))
        for (const SceneEntitySet& set : *sets)
            if (set.type == ECT_BIRTH && !set.entityList.empty()) return set.entityList[0].position;
    throw std::runtime_error("Map " + std::to_string(id) + " has no place to enter it");
}

/// Into the map's document, whose other lines stay as they are.
void BakeWayPoints(const std::string& document, int id, const engine::Bytes& grid) {
    MapMgr::Instance().EnterMapId = id;
    SceneDataMgr::Instance().LoadSceneData(id);
    demo::PlaceWayPoints(BirthPlace(id));
    // Their links lead through the doors, once those are open.
    Grid& cells = Grid::Instance();
    // Puts the new cells, without their header, into the shared grid after the points were placed
    // and before they are linked.
    cells.Init(cells.width, cells.height, cells.nodeSize, grid.data() + headerSize);
    demo::LinkWayPoints();

    const auto bytes = engine::files::Read(document);
    std::string text(engine::AsText(bytes.value()));
    const std::string begin = "<point>\n", end = "    </point>";
    const size_t from = text.find(begin), to = text.find(end);
    if (from == text.npos || to == text.npos) throw std::runtime_error(document + " has no place for way points");
    // Both marks stay and only what lies between them is replaced, so a document can be baked
    // again.
    text.replace(from + begin.size(), to - from - begin.size(), demo::WayPointLines());
    if (!engine::files::Write(document, engine::AsBytes(text)))
        throw std::runtime_error(document + " can't be written");
}

void Bake(engine::World& world, const std::string& content, int id, const ConfigRow& map) {
    const auto scene = map.Get<std::string>("res");
    // Uses the name after the last slash. Without a slash rfind gives npos, adding 1 wraps around
    // to 0, and the whole text is the name.
    if (!engine::Resources::Current().LoadScene(scene.substr(scene.rfind('/') + 1))) throw std::runtime_error(scene);
    world.Frame(0.02f);
    const std::string folder = content + "/Data/MapData/";
    // Grid and portals go through TextDecode and get the ending `.bytes`; the mesh is written
    // further down just as it was baked.
    auto save = [&](const std::string& name, const engine::Bytes& bytes) {
        if (!engine::files::Write(folder + name + ".bytes", CommonTools::TextDecode(bytes)))
            throw std::runtime_error(folder + name + " can't be written");
    };
    const engine::Bytes grid = MakeGrid();
    save(map.Get<std::string>("path"), grid);
    BakeWayPoints(folder + std::to_string(id) + ".xml", id, grid);
    std::string mesh = map.Get<std::string>("path");
    // `forest_grid` becomes `forest_mesh.navmesh`. For a path without `_grid` replace throws
    // out_of_range, which main reports.
    mesh.replace(mesh.rfind("_grid"), 5, "_mesh.navmesh");
    if (!engine::files::Write(folder + mesh, engine::BakeNavMesh()))
        throw std::runtime_error(folder + mesh + " can't be written");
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
        // CanWalk asks for layers by their names, so these are set before the first map.
        Program::NameLayers();
        LuaMgr::Instance();
        CoreEntry::CoreInit();
        auto maps = ReadRows("t_map");
        if (!maps) throw std::runtime_error("The scripts have no maps");
        // The first map that fails ends the run with 1; files already written stay.
        for (auto& [id, map] : *maps) Bake(world, arguments[1], id, map);
    } catch (const std::exception& e) {
        std::cerr << e.what() << "\n";
        return 1;
    }
    return 0;
}
