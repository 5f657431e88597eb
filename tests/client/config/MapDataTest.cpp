/*
 * Checks what GameDBMgr makes of the documents of a map: groups of entities, portals, spawn
 * points, the route and the zones. The documents are put in place by each test and asked for by
 * the number of the map, which is part of the file name. Entity groups and portals are read when
 * asked for, but the route and the spawn points only after loadWayPoints, which fills state that
 * later getters share. Missing files lead to a log entry and an empty answer, and a damaged XML
 * row costs just that row. A damaged binary file throws.
 */
#include <gtest/gtest.h>

#include "client/config/GameDBMgr.h"
#include "client/core/tools/CommonTools.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Vec3;

namespace {

class MapDataTest : public testing::Test, public ClientWorld {
protected:
    engine::Ref<GameDBMgr> db = engine::SceneObject::Create("db").Add<GameDBMgr>();
};

// Builds a portal file: one zero byte, the count, then the numbers as 32-bit integers. The count
// is passed separately so that a test can claim more portals than it supplies.
std::string Portals(int32_t count, std::vector<int32_t> numbers) {
    std::string bytes(1, '\0');
    numbers.insert(numbers.begin(), count);
    // Lowest byte first, whatever the machine: 12345 is 0x3039 and becomes 39 30 00 00.
    for (int32_t number : numbers)
        for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(number >> shift);
    return bytes;
}

}  // namespace

TEST_F(MapDataTest, GroupsComeInTheOrderOfTheDocument) {
    Put("Data/MapData/5.xml",
        "<root><First><monster><m id='1' wave_index='2' index='3' x='1.5' y='0' z='-2'/></monster><decor><d/></decor>"
        "<npc/><point><p id='0' wave_index='0' index='0' x='0' y='0' z='0' pointRalations='3,7,12'/>"
        "<p id='0' wave_index='0' index='1' x='0' y='0' z='0'/></point></First></root>");
    auto* sets = db->GetEnityConfigInfo(5);
    ASSERT_TRUE(sets);
    // Four elements give three groups: decor is no known kind and is dropped, while the empty npc
    // keeps its place as an empty group.
    ASSERT_EQ(sets->size(), 3u);
    EXPECT_EQ((*sets)[0].type, ECT_MONSTER);
    EXPECT_EQ((*sets)[0].entityList.at(0).waveSeq, 2);
    EXPECT_EQ((*sets)[0].entityList.at(0).position, Vec3(1.5f, 0, -2));
    EXPECT_EQ((*sets)[1].type, ECT_NPC);
    EXPECT_EQ((*sets)[2].entityList.at(0).neighbours, (std::vector{3, 7, 12}));
    EXPECT_TRUE((*sets)[2].entityList.at(1).neighbours.empty());
    // The same pointer again means that the map was kept and not read a second time.
    EXPECT_EQ(db->GetEnityConfigInfo(5), sets);
    EXPECT_EQ(db->GetPortalConfigInfo(5), nullptr);
    EXPECT_EQ(log.Count({"Map data can't find portal data. path:Data/MapData/5"}), 1);
}

TEST_F(MapDataTest, MissingMapsAreAskedForAgainAndDamagedRowsAreLeftOut) {
    Put("Data/MapData/6.xml",
        "<root><First><npc>\n<n id='1' wave_index='0' index='0' x='1' y='?' z='0'/>\n"
        "<n id='2' wave_index='0' index='0' x='1' y='2' z='0'/></npc></First></root>");
    EXPECT_EQ(db->GetEnityConfigInfo(5), nullptr);
    // A failure is not remembered, so each request tries again and logs again. A file that appears
    // later can still be found.
    EXPECT_EQ(db->GetEnityConfigInfo(5), nullptr);
    EXPECT_EQ(log.Count({"Can not load map data. path:Data/MapData/5"}), 2);
    EXPECT_TRUE(db->GetSpawnMonsterInfo(5).empty());
    auto* sets = db->GetEnityConfigInfo(6);
    ASSERT_TRUE(sets && sets->size() == 1 && sets->front().entityList.size() == 1);
    EXPECT_EQ(sets->front().entityList[0].configID, 2);
    EXPECT_EQ(log.Count({"Data/MapData/6, line 2: <n id=\"1\"> is left out", "as y"}), 1) << log.All();
}

TEST_F(MapDataTest, PortalsHaveABinaryFormWhileTextsAreScrambled) {
    CommonTools::SettextEncode(true);
    CommonTools::SetluaKey(0);
    // Each portal takes six numbers, beginning with its configID and ending with the position in
    // thousandths: 12345, 0, -500 becomes 12.345, 0, -0.5.
    Put("Data/MapData/5_portal.bytes", Portals(2, {7, 1, 2, 12345, 0, -500, 8, 0, 0, 0, 0, 0}));
    // Three kinds of damage: fewer portals than the count says, a huge count with nothing behind
    // it, and a file too short to hold a count. Each must throw rather than read past the end.
    Put("Data/MapData/6_portal.bytes", Portals(3, {7, 1, 2, 12345, 0, -500}));
    Put("Data/MapData/7_portal.bytes", Portals(0x7FFFFFFF, {}));
    Put("Data/MapData/8_portal.bytes", "abc");
    auto* portals = db->GetPortalConfigInfo(5);
    ASSERT_TRUE(portals);
    EXPECT_EQ(portals->type, ECT_PORTAL);
    ASSERT_EQ(portals->entityList.size(), 2u);
    EXPECT_EQ(portals->entityList[0].configID, 7);
    EXPECT_EQ(portals->entityList[0].position, Vec3(12.345f, 0, -0.5f));
    for (int damaged : {6, 7, 8}) EXPECT_THROW(db->GetPortalConfigInfo(damaged), std::runtime_error) << damaged;
    EXPECT_EQ(db->GetPortalConfigInfo(9), nullptr);
    EXPECT_EQ(db->GetPortalConfigInfo(9), nullptr);
    EXPECT_EQ(log.Count({"Map data can't find portal data bin file. path:Data/MapData/9_portal."}), 2);
}

TEST_F(MapDataTest, PortalsAreWrittenAsTheyAreReadToAThousandth) {
    const SceneEntitySet written{ECT_PORTAL, {{7, 1, 2, {12.3456f, -0.0009f, -3}, 4, {}}, {8, 0, 0, {0, 1, 2}, 5, {}}}};
    SceneEntitySet read;
    // The binary form cuts off after the third decimal and doesn't round: 12.3456 is stored as
    // 12345, and -0.0009 becomes 0. The type is not stored, so a set keeps the one it had.
    read.ReadProtalBinary(written.WriteProtalBinary());
    EXPECT_EQ(read.type, ECT_MONSTER);  // as before
    ASSERT_EQ(read.entityList.size(), 2u);
    EXPECT_EQ(read.entityList[0].position, Vec3(12.345f, 0, -3));
    EXPECT_TRUE(read.entityList[0].configID == 7 && read.entityList[0].waveSeq == 2 && read.entityList[1].index == 5);
}

TEST_F(MapDataTest, TheFlatFormListsMonsters) {
    Put("Data/MapData/5.xml",
        "<root><m resid='9' x='1' y='2' z='3' angleX='0' angleY='90' angleZ='0' waveseq='4' enable='true'/></root>");
    // Here the rows stand directly below the root, without groups. The mapID comes from the
    // argument, as the document doesn't contain it.
    auto monsters = db->GetSpawnMonsterInfo(5);
    ASSERT_EQ(monsters.size(), 1u);
    EXPECT_TRUE(monsters[0].mapID == 5 && monsters[0].resID == 9 && monsters[0].waveSequence == 4 &&
                monsters[0].enable);
    EXPECT_EQ(monsters[0].angle.y, 90);
}

TEST_F(MapDataTest, TheRouteFollowsTheIndicesAndTheSpawnPointHasPlacesBesideIt) {
    auto point = [](const std::string& kind, const std::string& rest) {
        return "<p typeName='" + kind + "' y='0' " + rest + "/>";
    };
    // The route is sorted by index, not by place in the document. Gaps in the numbering are
    // closed, and the point at the origin with index 1 doesn't appear in the result. Index 6 is
    // still accepted among the eight rows here, while index 4 among the two rows of map 6 is out
    // of range.
    Put("Data/MapData/5_Info.xml",
        "<root>" + point("WayPoint", "x='3' z='0' index='2'") + point("WayPoint", "x='1' z='0' index='0'") +
            point("WayPoint", "x='0' z='0' index='1'") + point("WayPoint", "x='4' z='0' index='6'") +
            point("PlayerSpawnPoint", "x='10' z='10' angleX='0' angleY='0' angleZ='0'") +
            point("TargetPlayerSpawnPoint", "x='0' z='0' angleX='0' angleY='90' angleZ='0'") +
            point("OtherPlayerSpawnPoint", "x='5' z='5' angleX='0' angleY='0' angleZ='0'") +
            "<p typeName='else'/></root>");
    Put("Data/MapData/6_Info.xml", "<root>" +
                                       point("OtherPlayerSpawnPoint", "x='1' z='1' angleX='0' angleY='0' angleZ='0'") +
                                       point("WayPoint", "x='3' z='0' index='4'") + "</root>");
    // Before anything is loaded the getters answer with the origin. Only the one for the opponent
    // logs that its spawn point is missing.
    EXPECT_EQ(db->GetSpawnPlayerPos()[0].pos, Vec3(0));
    EXPECT_EQ(db->GetSpawnChallengePlayerPos()[1].pos, Vec3(0));
    EXPECT_EQ(log.Count({" 对战地图没有 找到 敌方 出生点!!!!"}), 1);

    db->loadWayPoints(5);
    EXPECT_EQ(db->GetWayPoints(), (std::vector<Vec3>{{1, 0, 0}, {3, 0, 0}, {4, 0, 0}}));
    auto places = db->GetSpawnPlayerPos();
    EXPECT_EQ(places[0].pos, Vec3(10, 0, 10));
    // The places beside the spawn point are 2 to either side: from x = 10 to 8 and 12.
    EXPECT_TRUE(engine::Approximately(places[1].pos, {8, 0, 10}));
    EXPECT_TRUE(engine::Approximately(places[2].pos, {12, 0, 10}));
    // Asked twice to show that the offsets are not added to the stored point. Turned by 90
    // degrees, the places lie along z instead of x.
    for (int i = 0; i < 2; ++i) {
        auto enemy = db->GetSpawnChallengePlayerPos();
        EXPECT_EQ(enemy[0].pos, Vec3(0, 0, 2));
        EXPECT_TRUE(engine::Approximately(enemy[2].pos, {0, 0, -3}));
    }
    EXPECT_TRUE(engine::Approximately(db->GetSpawnChallengePlayerPosEx()[1].pos, {0, 0, 4}));
    EXPECT_EQ(db->OtherPlayerSpawnPointList.size(), 1u);

    db->loadWayPoints(6);
    EXPECT_EQ(log.Count({"Data/MapData/6_Info, line 1", "the index 4 is out of range"}), 1) << log.All();
    EXPECT_TRUE(db->GetWayPoints().empty());
    // Still one and not two: loading a map replaces the list of the previous one.
    EXPECT_EQ(db->OtherPlayerSpawnPointList.size(), 1u);
    db->ClearSceneData();
    EXPECT_TRUE(db->GetWayPoints().empty());
    EXPECT_FALSE(db->PlayerSpawnPoint());
    // Clearing drops the route and the player's own point but keeps the opponent's. It is still
    // the one of map 5, since map 6 has none.
    EXPECT_TRUE(db->EnemyPlayerSpawnPoint());
}

TEST_F(MapDataTest, TheFirstZoneThatHoldsThePointAnswers) {
    EXPECT_EQ(db->GetZoneIDByPos(5, 0, 0, 0), -1);
    db->m_mapZoneMap[5] = {5, {{1, 11, {0, 0, 0}, {4, 0, 4}}, {2, 12, {4, 0, 0}, {8, 0, 4}}}};
    // The point lies on the border x = 4 of both zones. Borders belong to a zone, so the first in
    // the list wins, and the height 99 plays no part.
    EXPECT_EQ(db->GetZoneIDByPos(5, 4, 99, 4), 1);
    EXPECT_EQ(db->GetDoorIDOfZoneByPos(5, 5, 0, 0), 12);
    // With z = 4.1 the point is just outside, and -1 stands for no zone.
    EXPECT_EQ(db->GetDoorIDOfZoneByPos(5, 5, 0, 4.1f), -1);
    EXPECT_EQ(db->GetAimPosZoneData(5, 2)->doorID, 12);
    EXPECT_EQ(db->GetAimPosZoneData(5, 3), nullptr);
}
