/*
 * Walks a player in and out of doors on a small map and checks which doors are open and which grid
 * cells they block. The fixture writes the map file and the door rows, Load picks the doors of the
 * next map, and Stand moves the player and lets time pass so that the doors notice. Events on the
 * bus stand in for conditions and script orders. A closed door takes its cells from the grid, and
 * an open one gives them back.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/DoorObjectMgr.h"
#include "client/core/EventMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "engine/lua/Script.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// A free map of 16 x 16 cells. Each door lies at (8, 8) and reaches 3 to both sides and half a unit to the front.
class DoorTest : public testing::Test, public ClientWorld {
protected:
    // The values are the places of the rows in the script below, so the order there must match.
    // Rows 5 to 7 vary the position and angle of row 1.
    enum Kind { Enter = 1, Condition, Mix, EnterOnce };

    DoorTest() {
        Put("Data/UpSetting.txt", "IsTestMode = 1");
        Put("Effect/wall.json", R"({"name": "wall"})");
        // A header of 20 bytes, then one byte for each of the 256 cells. The extents go to bytes
        // 12 and 14 and the cell size to 16; the zeros left in the cells make them all walkable.
        std::string grid(20 + 16 * 16, '\0');
        const int16_t extent = 16;
        const float cell = 1;
        std::memcpy(&grid[12], &extent, 2);
        std::memcpy(&grid[14], &extent, 2);
        std::memcpy(&grid[16], &cell, 4);
        Put("Data/MapData/grid.bytes", grid);
        scripts.Run(R"(
            doors = ''
            local function Door(trigger, action, angle, x)
                return {effect = 'Effect/wall', trigger_type = trigger, action_type = action, angle = angle or 0,
                        trigger_param = 'wolf', pos_x = x or 8, pos_y = 8, scale_x = 1, scale_y = 1, scale_z = 1,
                        size_x = 3, size_y = 0.4}
            end
            local rows = {Door(1, 1), Door(2, 1), Door(3, 1), Door(1, 0), Door(1, 1, 0, 15), Door(1, 1, 90), Door(1, 1, 45)}
            ConfigData = {LoginConfig = {GetMapCfg = function() return {path = 'grid', doors = doors} end},
                          MapConfig = {GetDoorCfg = function(id) return rows[id] end}})",
                    "@doors");
        CoreEntry::CoreInit();
        MapMgr::Instance().EnterMapId = 1;
        player = engine::SceneObject::Create("player").Add<CPlayerObject>();
        player->Init(1, 1, 1, "", false, false);
        CoreEntry::gActorMgr()->SetMainPlayer(player.Get());
        Stand(0, 0);
    }
    // Takes the row numbers joined by '#', as in "2#3"; an empty string gives a map without doors.
    void Load(const std::string& ids) {
        scripts.Run("doors = '" + ids + "'", "@");
        ++MapMgr::Instance().EnterMapId;  // rows are read once for each map
        SceneDataMgr::Instance().LoadSceneData(1);
    }
    void Stand(float x, float z) {
        player->SetPosition({x, 0, z});
        Pass(0.4f);
    }
    static void Tell(GameEvent ge, const EventParameterPtr& parameter) {
        CoreEntry::gEventMgr()->TriggerEvent(ge, parameter);
    }
    static void Order(int id, int state) {
        EventParameterPtr order = EventParameter::Get(id);
        order->intParameter1 = state;
        Tell(GE_DOOR_TRIGGER_STATE, order);
    }
    // The door must exist, since the result of GetDoor is used unchecked. One that may have
    // vanished is asked for through GetDoor itself.
    static bool IsOpen(int id) { return DoorObjectMgr::Instance().GetDoor(id)->State() == DoorState::Open; }
    static bool IsFree(int x, int z) { return Grid::Instance().At(x, z)->canWalk; }
    static int Blocked() {
        int count = 0;
        for (int z = 0; z < 16; ++z)
            for (int x = 0; x < 16; ++x) count += !IsFree(x, z);
        return count;
    }

    engine::lua::Environment scripts;
    engine::Ref<CPlayerObject> player;
};

}  // namespace

TEST_F(DoorTest, BlocksTheGroundUnderItHoweverItIsTurned) {
    Load("1");
    // From x = 8 the door reaches 3 to both sides, touching cells 5 to 11, which are 7. Its centre
    // at z = 8 is the border of cells 7 and 8, so it covers 2 rows.
    EXPECT_EQ(Blocked(), 7 * 2);
    EXPECT_FALSE(IsFree(5, 7) || IsFree(11, 8));
    EXPECT_TRUE(IsFree(4, 7) && IsFree(12, 8) && IsFree(8, 9));
    Load("6");
    EXPECT_FALSE(IsFree(8, 10) || IsFree(8, 5));
    EXPECT_TRUE(IsFree(11, 8) && IsFree(5, 8));
    Load("5");
    // At x = 15 it would span 12 to 18, but the map ends with cell 15, which leaves 4 columns.
    EXPECT_EQ(Blocked(), 4 * 2) << "as far as the map goes";
    Load("7");
    // Nobody slips through: from wherever one comes, the cells of the wall hang together.
    for (int i = 6; i <= 10; ++i) EXPECT_FALSE(IsFree(i, 15 - i)) << i;
    EXPECT_TRUE(IsFree(6, 6) && IsFree(10, 10));
    Load("99#x");
    EXPECT_EQ(Blocked(), 0) << "doors without rows";
    EXPECT_TRUE(DoorObjectMgr::Instance().GetDoor(99));
}

TEST_F(DoorTest, TurnsOnceForEachEntry) {
    Load("1");
    Stand(8, 8);
    EXPECT_TRUE(IsOpen(Enter));
    EXPECT_EQ(Blocked(), 0);
    EXPECT_FALSE(world.Find("ObjectPoolRoot/1/wall(Clone)") && world.Find("ObjectPoolRoot/1/wall(Clone)")->IsActive());
    Pass(1);
    EXPECT_TRUE(IsOpen(Enter));
    Stand(0, 0);
    // The second entry turns the door again, this time shut, and its cells are blocked once more.
    Stand(8, 8);
    EXPECT_FALSE(IsOpen(Enter));
    EXPECT_EQ(Blocked(), 7 * 2);
}

TEST_F(DoorTest, WaitsForItsConditionAndThenPerhapsForThePlayer) {
    Load("2#3");
    Stand(8, 8);
    EXPECT_FALSE(IsOpen(Condition) || IsOpen(Mix));
    Tell(GE_DOOR_CONDITION, EventParameter::Get(std::string("bear")));
    EXPECT_FALSE(IsOpen(Condition));
    // Told twice to show that a repeated condition doesn't shut the door again.
    for (int i = 0; i < 2; ++i) Tell(GE_DOOR_CONDITION, EventParameter::Get(std::string("wolf")));
    Pass(1);
    EXPECT_TRUE(IsOpen(Condition));
    EXPECT_FALSE(IsOpen(Mix)) << "the player was there before";
    Stand(0, 0);
    Stand(8, 8);
    EXPECT_TRUE(IsOpen(Mix));
}

TEST_F(DoorTest, ObeysTheScriptsAndVanishesAfterItsOnlyAction) {
    Load("4");
    Order(EnterOnce, 0);
    Order(EnterOnce, 2);
    EXPECT_FALSE(IsOpen(EnterOnce));
    Order(EnterOnce, 1);
    EXPECT_TRUE(IsOpen(EnterOnce));
    Tell(GE_DOOR_TRIGGER_CHANGE, EventParameter::Get(int{EnterOnce}));
    EXPECT_FALSE(IsOpen(EnterOnce));
    // Entering is this door's one action: the door itself goes, along with its blocked cells and
    // its effect.
    Stand(8, 8);
    EXPECT_FALSE(DoorObjectMgr::Instance().GetDoor(EnterOnce));
    EXPECT_EQ(Blocked(), 0);
    EXPECT_FALSE(world.Find("ObjectPoolRoot/4"));
}

// The scene may still be there when its map is entered again.
TEST_F(DoorTest, ThoseOfBeforeDontTouchTheNextMap) {
    Load("1");
    Load("");
    // Two entries, because a door left over from the first map would open on the first and shut on
    // the second, and only the shutting would block cells here.
    Stand(8, 8);
    Stand(0, 0);
    Stand(8, 8);
    EXPECT_EQ(Blocked(), 0);
}
