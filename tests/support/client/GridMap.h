/*
 * Turns a map drawn as text into the files and settings that the client loads its grid from, and
 * then finds places on it by letter. The constructor has to write the files and define the Lua
 * lookup before it loads the scene, because loading reads both. Way points are added last, and
 * Corner, Middle and Cell use the same rows and cell size as the file.
 */
#pragma once

#include <cstring>

#include "client/actors/pathfinding/Grid.h"
#include "client/actors/pathfinding/WayPoints.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "engine/lua/Script.h"
#include "tests/support/client/ClientWorld.h"

/// Map 5, drawn as text, the northern row first. "#" is a wall, a figure a way point in the middle of its cell; the way
/// points know one another. Other letters are free cells that a test asks for.
class GridMap {
public:
    // Needs at least one row, and rows of equal length, as the width is taken from the first
    // alone.
    GridMap(ClientWorld& world, std::vector<std::string> rows, float size = 1) : m_rows(std::move(rows)), m_size(size) {
        std::string file(20, '\0');
        Write(file, 12, static_cast<int16_t>(static_cast<float>(m_rows[0].size()) * size));
        Write(file, 14, static_cast<int16_t>(static_cast<float>(m_rows.size()) * size));
        Write(file, 16, size);
        // The file begins with the southern row, so the drawing is written from its last line up.
        for (auto row = m_rows.rbegin(); row != m_rows.rend(); ++row)
            for (char cell : *row) file += cell == '#' ? '\1' : '\0';
        world.Put("Data/UpSetting.txt", "IsTestMode = 1");
        world.Put("Data/MapData/grid.bytes", file);
        engine::Resources::Current().SetFolder(world.content.Path());  // forgets what it has read
        engine::lua::Environment::Current()->Run(
            "ConfigData = ConfigData or {} ConfigData.LoginConfig = ConfigData.LoginConfig or {} "
            "ConfigData.LoginConfig.GetMapCfg = function(id) return id == 5 and {path = 'grid'} end",
            "@map");
        Orvex::MapMgr::Instance().EnterMapId = 5;
        Orvex::SceneDataMgr::Instance().LoadSceneData(5);

        std::vector<Orvex::WayPoint>& points = Orvex::WayPoints::Instance().wayPointsData;
        std::vector<int> all;
        // The ids are gathered first so that each point gets the full list, its own id included.
        for (int id = 0; id < 10; ++id)
            if (Has(static_cast<char>('0' + id))) all.push_back(id);
        for (int id : all) {
            const engine::Vec3 place = Middle(static_cast<char>('0' + id));
            points.push_back({.id = id, .pos = {place.x, place.z}, .neighbours = all});
        }
    }

    /// Of the first cell with that letter.
    engine::Vec3 Corner(char letter) const {
        // With three rows and size 2, a letter in the top row's second column gives (1, 0, 2) * 2
        // = (2, 0, 4).
        for (size_t row = 0; row < m_rows.size(); ++row)
            if (size_t x = m_rows[row].find(letter); x != std::string::npos)
                return engine::Vec3(x, 0, m_rows.size() - 1 - row) * m_size;
        throw std::logic_error(std::string("the map has no ") + letter);
    }
    engine::Vec3 Middle(char letter) const { return Corner(letter) + engine::Vec3(m_size / 2, 0, m_size / 2); }
    bool Has(char letter) const {
        return std::any_of(m_rows.begin(), m_rows.end(), [=](auto& row) { return row.find(letter) != row.npos; });
    }
    Orvex::Node& Cell(char letter) const { return *Orvex::Grid::Instance().GetNodeByPosition(Middle(letter)); }

private:
    template <class T>
    static void Write(std::string& file, size_t at, T value) {
        // There is no bounds check: the 20 bytes of the header must exist already, and the last
        // field fills bytes 16 to 19.
        std::memcpy(&file[at], &value, sizeof(T));
    }

    std::vector<std::string> m_rows;
    float m_size;
};
