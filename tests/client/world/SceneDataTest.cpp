/*
 * Checks how SceneDataMgr reads a map's grid of cells, tells blocked places from free ones and
 * leads a walker up to walls or along them. Each test builds the bytes of a grid file, writes them
 * where map 5 looks for its grid, and has the manager load them. The manager is shared, so a test
 * loads its own grid before it asks anything.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "client/actors/pathfinding/Grid.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Vec2;
using engine::Vec3;

namespace {

class SceneDataTest : public testing::Test, public ClientWorld {
protected:
    // GetMapCfg has to be in place before a load. It knows only map 5, whose path 'grid' matches
    // the Data/MapData/grid.bytes that LoadFile writes.
    SceneDataTest() {
        Put("Data/UpSetting.txt", "IsTestMode = 1");
        scripts.Run("ConfigData = {LoginConfig = {GetMapCfg = function(id) return id == 5 and {path = 'grid'} end}}",
                    "@");
        MapMgr::Instance().EnterMapId = 5;
    }

    // A header of 20 bytes comes before the cells: the two extents at 12 and 14, the cell size at
    // 16, the rest zero. Extents are in world units, not cells: 100 by 60 with cells of 0.5 needs
    // 200 * 120 cell bytes.
    static std::string File(int16_t width, int16_t height, float size, const std::string& cells) {
        std::string file(20, '\0');
        std::memcpy(&file[12], &width, 2);
        std::memcpy(&file[14], &height, 2);
        std::memcpy(&file[16], &size, 4);
        return file + cells;
    }
    /// A map of cells of that size, the northern row first; "#" is a wall.
    void Load(const std::vector<std::string>& rows, float size = 1) {
        std::string cells;
        // The file holds the southern row first, so the strings are taken from the last one up:
        // {"..", "#."} becomes 1, 0, 0, 0.
        for (auto row = rows.rbegin(); row != rows.rend(); ++row)
            for (char cell : *row) cells += cell == '#' ? '\1' : '\0';
        // The first row gives the width, so the rows must be of one length and there must be at
        // least one. Three cells of size 10 make an extent of 30.
        auto extent = [size](size_t count) { return static_cast<int16_t>(static_cast<float>(count) * size); };
        LoadFile(File(extent(rows[0].size()), extent(rows.size()), size, cells));
    }
    void LoadFile(const std::string& file) {
        Put("Data/MapData/grid.bytes", file);
        engine::Resources::Current().SetFolder(content.Path());  // forgets what it has read
        data.LoadSceneData(5);
    }

    engine::lua::Environment scripts;
    SceneDataMgr& data = SceneDataMgr::Instance();
    bool slides = false;
};

}  // namespace

TEST_F(SceneDataTest, ACellIsWhereTheFileSaysAndWhatLiesOutsideIsBlocked) {
    std::string cells(200 * 120, '\0');
    // Row 2, column 3 covers x from 1.5 to 2 and z from 1 to 1.5, so (1.6, 1.2) is blocked and
    // (1.4, 1.2) lies in the free cell beside it. A 7 blocks just as the 1 that Load writes does.
    cells[2 * 200 + 3] = '\7';
    LoadFile(File(100, 60, 0.5f, cells));
    ASSERT_TRUE(data.SceneGrid());
    EXPECT_TRUE(data.SceneGrid()->width == 200 && data.SceneGrid()->height == 120);
    EXPECT_TRUE(data.IsBlocked({1.6f, 0, 1.2f}));
    EXPECT_FALSE(data.IsBlocked({1.4f, 0, 1.2f}) || data.IsBlocked({99.9f, 0, 59.9f}));
    // A little below zero still counts as the first cell: -0.4 / 0.5 = -0.8 is cut to 0, while
    // -0.5 / 0.5 gives -1 and is outside.
    EXPECT_FALSE(data.IsBlocked({10, 0, -0.4f}));
    // The far edge, 100, is already outside. 1e20 fits no int, so the bounds must be settled
    // before any conversion.
    for (Vec3 outside : {Vec3(10, 0, -0.5f), Vec3(100, 0, 10), Vec3(1e20f, 0, 0), Vec3(0, 0, -1e20f)})
        EXPECT_TRUE(data.IsBlocked(outside)) << outside.x << " " << outside.z;
    // Starting from 9 shows that a call that finds nothing also sets the point to zero.
    Vec3 near(9);
    EXPECT_FALSE(data.GetNearPoint(5, {}, {1.6f, 0, 1.2f}, near, 1));
    EXPECT_EQ(near, Vec3(0));
    EXPECT_TRUE(data.GetNearPoint(6, {}, {1.6f, 0, 1.2f}, near, 1));
}

TEST_F(SceneDataTest, ADamagedGridIsNamedAndMissing) {
    // A good grid comes first, so that the empty one after the first damaged file means the old
    // grid was dropped, not that none was ever made.
    Load({"..", ".."});
    ASSERT_TRUE(data.SceneGrid());
    int damaged = 0;
    // In turn: a cell size of zero, a negative one, 15 cell bytes where 4 * 4 = 16 are due,
    // negative extents, a size that is no number, 30000 / 1e-9 = 3e13 cells a side, and a file
    // shorter than its header. Each must add exactly one complaint to the log.
    for (const std::string& file :
         {File(4, 4, 0, std::string(16, 0)), File(4, 4, -1, std::string(16, 0)), File(4, 4, 1, std::string(15, 0)),
          File(-4, -4, 1, std::string(16, 0)), File(4, 4, NAN, std::string(16, 0)), File(30000, 30000, 1e-9f, ""),
          std::string("x")}) {
        LoadFile(file);
        EXPECT_TRUE(!data.SceneGrid() && Grid::Instance().IsEmpty()) << damaged;
        EXPECT_EQ(log.Count({"Data/MapData/grid", "damaged"}), ++damaged);
    }
    // Without a grid nothing is blocked, unlike a place outside of a loaded one, and a way ends
    // where it starts, height included.
    EXPECT_FALSE(data.IsBlocked({1, 0, 1}));
    EXPECT_EQ(data.LineSegementDection({1, 2, 3}, {9, 9, 9}, true, slides), Vec3(1, 2, 3));
}

TEST_F(SceneDataTest, AStraightWayEndsInTheLastFreeCell) {
    Load({"..........", "......#...", ".........."});
    // The wall is cell 6 of the middle row, so the way ends in the middle of cell 5, at 5.5. The
    // height is the start's 7, not the goal's 0.
    EXPECT_EQ(data.LineSegementDection({0.5f, 7, 1.5f}, {9.5f, 0, 1.5f}, true, slides), Vec3(5.5f, 7, 1.5f));
    EXPECT_FALSE(slides);
    // With no wall in the row the way still ends one cell before the goal's: 9.8 lies in cell 9,
    // the answer is the middle of cell 8.
    EXPECT_EQ(data.LineSegementDection({0.2f, 0, 0.5f}, {9.8f, 0, 0.5f}, true, slides), Vec3(8.5f, 0, 0.5f));
    // The start is right beside the wall here. With the flag off the walker is put in the middle
    // of its own cell; with it on, it moves on diagonally past the wall and slides is set.
    EXPECT_EQ(data.LineSegementDection({5.8f, 0, 1.5f}, {9.5f, 0, 1.5f}, false, slides), Vec3(5.5f, 0, 1.5f));
    EXPECT_EQ(data.LineSegementDection({5.8f, 0, 1.5f}, {9.5f, 0, 1.5f}, true, slides), Vec3(6.5f, 0, 2.5f));
    EXPECT_TRUE(slides);
    // A start outside the grid comes back as it is, without being moved to the middle of a cell.
    EXPECT_EQ(data.LineSegementDection({-5, 0, 1.5f}, {-9, 0, 1.5f}, false, slides), Vec3(-5, 0, 1.5f));
}

TEST_F(SceneDataTest, WhoWalksAgainstAWallSlidesAlongIt) {
    struct Case {
        std::vector<std::string> map;
        Vec2 way;
        Vec2 slide;  // to which neighbour of the middle
    };
    const Vec2 north(0, 1), south(0, -1), east(1, 0), west(-1, 0);
    // In the first case the western neighbour is a wall, so the walker goes to (15 - 10, 15 - 10)
    // = (5, 5), the south-west. With that cell shut too it turns north-west, with the whole west
    // shut south, and with the south shut as well north. A way of {2, 1} leads past the map, to x
    // = 35, and stands for a direction nearer to east than to north-east.
    const Case cases[] = {
        {{"...", "#..", "..."}, west, {-1, -1}},     {{"...", "#..", "#.."}, west, {-1, 1}},
        {{"#..", "#..", "#.."}, west, south},        {{"#..", "#..", "##."}, west, north},
        {{"...", "..#", "..."}, east, {1, 1}},       {{"..#", "..#", "..."}, east, {1, -1}},
        {{".#.", "...", "..."}, north, {1, 1}},      {{"###", "...", "..."}, north, east},
        {{"###", "..#", "..."}, north, west},        {{"...", "...", ".#."}, south, {-1, -1}},
        {{"..#", "...", "..."}, {1, 1}, east},       {{"..#", "..#", "..."}, {1, 1}, north},
        {{"...", "..#", "..."}, {2, 1}, {1, 1}},     {{".#.", "...", "..."}, {1, 2}, {1, 1}},
        {{"...", "...", "..#"}, {1, -1}, east},      {{"...", "..#", "..."}, {2, -1}, {1, -1}},
        {{"...", "...", ".#."}, {1, -2}, {1, -1}},   {{"#..", "...", "..."}, {-1, 1}, west},
        {{"...", "#..", "..."}, {-2, 1}, {-1, 1}},   {{".#.", "...", "..."}, {-1, 2}, {-1, 1}},
        {{"...", "...", "#.."}, {-1, -1}, west},     {{"...", "#..", "..."}, {-2, -1}, {-1, -1}},
        {{"...", "...", ".#."}, {-1, -2}, {-1, -1}},
    };
    const Vec3 middle(15, 2, 15);
    for (size_t i = 0; i < std::size(cases); ++i) {
        Load(cases[i].map, 10);
        const Vec3 end = middle + 10.0f * Vec3(cases[i].way.x, 0, cases[i].way.y);
        const Vec3 place = data.GetSliderPosition(middle, end);
        EXPECT_EQ(place, middle + 10.0f * Vec3(cases[i].slide.x, 0, cases[i].slide.y)) << i;
        // It goes on that way, wherever the player points now, until a straight way is found.
        EXPECT_EQ(data.GetSliderPosition(middle, middle - (end - middle)), place) << i;
        // The middle is free in all the maps, so a way from it to itself counts as straight, and
        // the next case starts without this one's slide.
        data.LineSegementDection(middle, middle, false, slides);
    }
}
