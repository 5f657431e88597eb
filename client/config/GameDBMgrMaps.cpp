/*
 * Reads the documents under Data/MapData that place things on a map, and answers lookups on them.
 * The loaders for entities, portals and monsters share one path: look in the cache for the map,
 * parse into a local value and store it once it is complete, so a failed read leaves no entry and
 * the next call tries again. loadWayPoints works differently: it replaces the way points and spawn
 * points of the current scene, so it has to run before the spawn getters can give useful places.
 * The zone lookups search m_mapZoneMap and load nothing themselves.
 */
#include <algorithm>
#include <stdexcept>

#include "client/assets/bundle/ABMgr.h"
#include "client/config/CustomXML.h"
#include "client/config/GameDBMgr.h"
#include "client/config/XmlValues.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/Describe.h"

/// What stands in the maps.
namespace Orvex {

using engine::Vec3;
using engine::XmlNode;

namespace {

// Ties the element name of a group in the document to the type its entities get.
struct GroupName {
    const char* name;
    EntityConfigType type;
};
// GetEnityConfigInfo passes over groups whose name isn't listed here.
constexpr GroupName groupNames[] = {{"monster", ECT_MONSTER}, {"npc", ECT_NPC},     {"collection", ECT_COLLECTION},
                                    {"portal", ECT_PORTAL},   {"birth", ECT_BIRTH}, {"point", ECT_WAYPOINT}};

std::string PathOf(int mapID) { return "Data/MapData/" + std::to_string(mapID); }

/// Runs what reads a document; damage in it is reported with the document's name.
template <class Read>
auto Named(const std::string& path, Read&& read) {
    try {
        return read();
    } catch (const std::runtime_error& e) {
        // Exceptions that don't derive from std::runtime_error pass through without the path.
        throw std::runtime_error(path + " is damaged: " + e.what());
    }
}

Vec3 Position(const XmlNode& element) {
    return {Need<float>(element, "x"), Need<float>(element, "y"), Need<float>(element, "z")};
}

Vec3 Angles(const XmlNode& element) {
    return {Need<float>(element, "angleX"), Need<float>(element, "angleY"), Need<float>(element, "angleZ")};
}

// Turns "3,7,12" into {3, 7, 12}. An empty list gives no neighbours and a comma at the end is
// accepted, but an empty field in the middle, as in "3,,12", is no number and throws.
std::vector<int> Neighbours(std::string_view list) {
    std::vector<int> neighbours;
    while (!list.empty()) {
        size_t comma = list.find(',');
        auto index = ParseNumber<int>(list.substr(0, comma));
        if (!index) throw std::runtime_error("pointRalations holds something else than numbers");
        neighbours.push_back(*index);
        // The case without a comma must end the loop: npos + 1 wraps to 0, so substr would give
        // the same list again for ever.
        list = comma == list.npos ? std::string_view() : list.substr(comma + 1);
    }
    return neighbours;
}

SceneEntitySet ReadGroup(const std::string& path, const XmlNode& group, EntityConfigType type) {
    SceneEntitySet set{type, {}};
    ReadEach(path, group.Children(), "id", [&](const XmlNode& row) {
        SceneEntityConfig entity;
        entity.configID = Need<int>(row, "id");
        entity.waveSeq = Need<int>(row, "wave_index");
        entity.index = Need<int>(row, "index");
        entity.position = Position(row);
        // Path points alone have links; for other types the list stays empty.
        if (type == ECT_WAYPOINT) entity.neighbours = Neighbours(row.Attribute("pointRalations"));
        set.entityList.push_back(std::move(entity));
    });
    return set;
}

// The spawn point, and on both sides of it the places of two companions.
std::array<SpawnPlayer, 3> SideBySide(const SpawnPlayer& point, float distance) {
    // The sideways direction is the facing turned by 90 degrees about the vertical axis. With
    // angle.y = 0 and distance 2, side is (2, 0, 0), so the companions stand at x - 2 and x + 2.
    // The point itself stays at index 0.
    float right = glm::radians(point.angle.y + 90);
    Vec3 side = distance * Vec3(std::sin(right), 0, std::cos(right));
    return {point, {point.pos - side, point.angle}, {point.pos + side, point.angle}};
}

}  // namespace

// The layout is one type byte, which is skipped here, a 32-bit count, then 24 bytes for each
// portal: three integers and three coordinates in thousandths.
void SceneEntitySet::ReadProtalBinary(engine::ByteView bytes) {
    constexpr size_t head = 5, entrySize = 24;
    auto number = [&](size_t at) {
        uint32_t value = 0;
        // Starts at the highest byte, so the bytes 01 02 00 00 give 0x0201 = 513 whatever the byte
        // order of the machine.
        for (size_t i = 4; i-- > 0;) value = value << 8 | bytes[at + i];
        return static_cast<int32_t>(value);
    };
    // With fewer than 5 bytes there is no whole count to read; -1 sends that case into the check
    // below.
    int32_t count = bytes.size() < head ? -1 : number(1);
    // Dividing avoids a product that a huge count could overflow. 53 bytes leave 48 after the
    // head, room for 2 portals, so a count of 3 throws; surplus bytes are ignored. The check must
    // come before assign, which already replaces the old list.
    if (count < 0 || static_cast<size_t>(count) > (bytes.size() - head) / entrySize)
        throw std::runtime_error("it holds fewer portals than it says");
    entityList.assign(static_cast<size_t>(count), {});
    for (size_t at = head; SceneEntityConfig & entity : entityList) {
        entity.configID = number(at);
        entity.waveSeq = number(at + 4);
        entity.index = number(at + 8);
        // A stored 1500 becomes 1.5.
        for (int axis = 0; axis < 3; ++axis)
            entity.position[axis] = static_cast<float>(number(at + 12 + 4 * static_cast<size_t>(axis))) / 1000;
        at += entrySize;
    }
}

// Mirrors ReadProtalBinary, so a change of the layout has to be made in both. modelID and
// neighbours aren't written and come back as defaults.
engine::Bytes SceneEntitySet::WriteProtalBinary() const {
    engine::Bytes bytes{static_cast<uint8_t>(type)};
    auto add = [&bytes](int32_t number) {
        // Lowest byte first: 513 is written as 01 02 00 00.
        for (int shift = 0; shift < 32; shift += 8)
            bytes.push_back(static_cast<uint8_t>(static_cast<uint32_t>(number) >> shift));
    };
    add(static_cast<int32_t>(entityList.size()));
    for (const SceneEntityConfig& entity : entityList) {
        for (int number : {entity.configID, entity.waveSeq, entity.index}) add(number);
        for (int axis = 0; axis < 3; ++axis) add(static_cast<int32_t>(entity.position[axis] * 1000));
    }
    return bytes;
}

const std::vector<SceneEntitySet>* GameDBMgr::GetEnityConfigInfo(int mapID) {
    if (auto known = m_EnityConfigMap.find(mapID); known != m_EnityConfigMap.end()) return &known->second;
    std::string path = PathOf(mapID);
    CustomXML xml;
    if (!xml.OpenXml(path, true)) {
        LogMgr::LogError("Can not load map data. path:{0}", path);
        return nullptr;
    }
    // Two groups of the same name make two sets of one type, of which GetEntities returns the
    // first.
    std::vector<SceneEntitySet> sets;
    for (const XmlNode& group : xml.ReadNode("First").Children())
        for (auto [name, type] : groupNames)
            if (group.Name() == name) sets.push_back(ReadGroup(path, group, type));
    return &(m_EnityConfigMap[mapID] = std::move(sets));
}

const SceneEntitySet* GameDBMgr::GetPortalConfigInfo(int mapID) {
    if (auto known = m_PortalConfigMap.find(mapID); known != m_PortalConfigMap.end()) return &known->second;
    std::string path = PathOf(mapID);
    SceneEntitySet portals{ECT_PORTAL, {}};
    // With textEncode the portals of map 12 come from a binary asset of their own,
    // Data/MapData/12_portal; otherwise from the XML document that GetEnityConfigInfo reads too.
    if (CommonTools::textEncode()) {
        path += "_portal";
        auto asset = ABMgr::Instance().Load<engine::TextAsset>(path);
        if (!asset) {
            LogMgr::LogError("Map data can't find portal data bin file. path:{0}.", path);
            return nullptr;
        }
        // The binary reader doesn't know the path, so Named adds it to the error.
        Named(path, [&] { portals.ReadProtalBinary(CommonTools::TextDecode(asset->Bytes())); });
    } else {
        CustomXML xml;
        if (!xml.OpenXml(path, true)) {
            LogMgr::LogError("Can not load map data. path:{0}", path);
            return nullptr;
        }
        XmlNode group = xml.ReadNode("First/portal");
        if (!group) {
            LogMgr::LogError("Map data can't find portal data. path:{0}", path);
            return nullptr;
        }
        portals = ReadGroup(path, group, ECT_PORTAL);
    }
    return &(m_PortalConfigMap[mapID] = std::move(portals));
}

// Returns a copy, so callers may change or keep it without touching the cache.
std::vector<SceneEntityConfig> GameDBMgr::GetEntities(int mapID, EntityConfigType type) {
    const std::vector<SceneEntitySet>* sets = GetEnityConfigInfo(mapID);
    if (!sets) return {};
    auto found = std::ranges::find(*sets, type, &SceneEntitySet::type);
    return found == sets->end() ? std::vector<SceneEntityConfig>() : found->entityList;
}

// An empty result can mean a document that didn't open as well as a map without monsters.
std::vector<SpawnMonster> GameDBMgr::GetSpawnMonsterInfo(int mapID) {
    if (auto known = m_spawnMonsterMap.find(mapID); known != m_spawnMonsterMap.end()) return known->second;
    std::string path = PathOf(mapID);
    CustomXML xml;
    if (!xml.OpenXml(path, true)) return {};
    std::vector<SpawnMonster> monsters;
    ReadEach(path, xml.ReadAll(), "resid", [&](const XmlNode& row) {
        SpawnMonster monster;
        monster.mapID = mapID;
        monster.resID = Need<int>(row, "resid");
        monster.pos = Position(row);
        monster.angle = Angles(row);
        monster.waveSequence = Need<int>(row, "waveseq");
        monster.enable = IsTrue(row, "enable");
        monsters.push_back(std::move(monster));
    });
    return m_spawnMonsterMap[mapID] = std::move(monsters);
}

// The other players' points are emptied and the player's point goes to the origin at once; the
// rest changes after the whole document has been read. Without a document, or after an exception,
// the way points and the enemy point therefore keep their earlier values.
void GameDBMgr::loadWayPoints(int mapID) {
    OtherPlayerSpawnPointList.clear();
    m_playerSpawnPoint.emplace();
    std::string path = PathOf(mapID) + "_Info";
    CustomXML xml;
    if (!xml.OpenXml(path, true)) return;
    auto rows = xml.ReadAll();
    // Indices may have gaps: 10 rows allow 0 to 19. Zero marks a free slot, so a way point exactly
    // at the origin is dropped with the free ones.
    std::vector<Vec3> route(rows.size() * 2, Vec3(0));
    SpawnPlayer player;
    // Starts from the present value, so a document without a TargetPlayerSpawnPoint keeps the
    // enemy point.
    std::optional<SpawnPlayer> enemy = m_enemyPlayerSpawnPoint;
    std::vector<SpawnPlayer> others;
    ReadEach(path, rows, "typeName", [&](const XmlNode& row) {
        std::string kind = row.Attribute("typeName");
        if (kind == "WayPoint") {
            auto index = static_cast<size_t>(Need<int>(row, "index"));
            // A negative index has become a huge size_t by now and fails this check too.
            if (index >= route.size())
                throw std::runtime_error("the index " + row.Attribute("index") + " is out of range");
            route[index] = Position(row);
        } else if (kind == "PlayerSpawnPoint") {
            // If a document has several such rows, the last one wins.
            player = {Position(row), Angles(row)};
        } else if (kind == "TargetPlayerSpawnPoint") {
            enemy = {Position(row), Angles(row)};
        } else if (kind == "OtherPlayerSpawnPoint") {
            others.push_back({Position(row), Angles(row)});
        }
    });
    // What no way point has filled.
    std::erase(route, Vec3(0));
    mWayPoints = std::move(route);
    m_playerSpawnPoint = player;
    m_enemyPlayerSpawnPoint = enemy;
    OtherPlayerSpawnPointList = std::move(others);
}

// Afterwards GetSpawnPlayerPos gives three default places until loadWayPoints runs again.
void GameDBMgr::ClearSceneData() {
    mWayPoints.clear();
    m_playerSpawnPoint.reset();
}

std::array<SpawnPlayer, 3> GameDBMgr::GetSpawnPlayerPos() const {
    if (!m_playerSpawnPoint) return {};
    return SideBySide(*m_playerSpawnPoint, CoreEntry::IsMobaGamePlay() ? 3 : 2);
}

// With the enemy point at (10, 0, 5) and angle.y = 0, the places are (10, 0, 7), (7, 0, 5) and
// (13, 0, 5): the middle one alone moves 2 along z.
std::array<SpawnPlayer, 3> GameDBMgr::GetSpawnChallengePlayerPos() const {
    if (!m_enemyPlayerSpawnPoint) return GetSpawnChallengePlayerPosEx();
    auto places = SideBySide(*m_enemyPlayerSpawnPoint, 3);
    places[0].pos.z += 2;
    return places;
}

// Without an enemy point this logs an error and gives three default places at the origin.
std::array<SpawnPlayer, 3> GameDBMgr::GetSpawnChallengePlayerPosEx() const {
    if (m_enemyPlayerSpawnPoint) return SideBySide(*m_enemyPlayerSpawnPoint, 4);
    LogMgr::LogError(" 对战地图没有 找到 敌方 出生点!!!!");
    return {};
}

// Height is ignored. The borders belong to the zone, startPos must hold the lower x and z, and
// where zones touch or overlap the first in the list wins.
const OneZoneData* GameDBMgr::GetAimPosZoneData(int mapID, float pos_x, float, float pos_z) const {
    auto map = m_mapZoneMap.find(mapID);
    if (map == m_mapZoneMap.end()) return nullptr;
    for (const OneZoneData& zone : map->second.zoneList)
        if (zone.startPos.x <= pos_x && pos_x <= zone.endPos.x && zone.startPos.z <= pos_z && pos_z <= zone.endPos.z)
            return &zone;
    return nullptr;
}

const OneZoneData* GameDBMgr::GetAimPosZoneData(int mapID, int zoneID) const {
    auto map = m_mapZoneMap.find(mapID);
    if (map == m_mapZoneMap.end()) return nullptr;
    for (const OneZoneData& zone : map->second.zoneList)
        if (zone.zoneID == zoneID) return &zone;
    return nullptr;
}

// -1 means that no zone holds the place or that the map has no zones.
int GameDBMgr::GetZoneIDByPos(int iMapID, float pos_x, float pos_y, float pos_z) const {
    const OneZoneData* zone = GetAimPosZoneData(iMapID, pos_x, pos_y, pos_z);
    return zone ? zone->zoneID : -1;
}

int GameDBMgr::GetDoorIDOfZoneByPos(int iMapID, float pos_x, float pos_y, float pos_z) const {
    const OneZoneData* zone = GetAimPosZoneData(iMapID, pos_x, pos_y, pos_z);
    return zone ? zone->doorID : -1;
}

void SceneEntityConfig::Describe(engine::TypeBuilder<SceneEntityConfig>& type) {
    type.Field<&SceneEntityConfig::configID>().Field<&SceneEntityConfig::position>();
}
void GameDBMgr::Describe(engine::TypeBuilder<GameDBMgr>& type) { type.Method<&GameDBMgr::GetEntities>(); }

}  // namespace Orvex
