#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "client/config/MapData.h"
#include "client/config/SkillDisplayData.h"
#include "engine/core/Component.h"
#include "engine/io/Xml.h"

namespace Orvex {

/// The data documents: how skills look and hit, read when the component is made, and what stands in each map, read when
/// it is first asked for.
class GameDBMgr final : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    static engine::Ref<GameDBMgr> instance() { return m_Instance; }

    // Skills. What isn't known is none.

    std::shared_ptr<const SkillClassDisplayDesc> GetSkillClassDisplayDesc(int skillID) const;
    /// The rule for casting `dstSkillID` right after `srcSkillID`: the one whose turn it is, or drawn by weight.
    std::shared_ptr<const ComposeSkillDesc> GetComposeSkillDesc(int srcSkillID, int dstSkillID) const;
    /// Puts the used rule behind the others of its pair.
    void SetComposeSkillOrder(int srcSkillID, int dstSkillID, int composeSkillID);
    void ResetComposeSkillOrder(int dstSkillID);
    /// -1 without such a change.
    int GetChangeSkillID(int srcSkillID, int type) const;
    std::shared_ptr<const SkillBehitDisplayDesc> GetSkillBehitDisplayDesc(int weight, int body) const;
    /// Takes both values as 16-bit numbers.
    static int HashCodeForShort2(int value1, int value2, int factor);
    static std::vector<int> GetDefaultLearnSkill(int) { return {}; }
    /// Reads the skill documents anew.
    void loadDatas(float timeScal);

    // Maps. Each is read once; one that is missing or damaged is tried again at the next call. Damage throws
    // std::runtime_error with the document's name and leaves everything as it was.

    const std::vector<SceneEntitySet>* GetEnityConfigInfo(int mapID);
    const SceneEntitySet* GetPortalConfigInfo(int mapID);
    /// What of that kind stands in the map.
    std::vector<SceneEntityConfig> GetEntities(int mapID, EntityConfigType type);
    std::vector<SpawnMonster> GetSpawnMonsterInfo(int mapID);

    // Spawn points and route of the map that was loaded last.

    void loadWayPoints(int mapID);
    const std::vector<Vec3>& GetWayPoints() const { return mWayPoints; }
    void ClearSceneData();
    const std::optional<SpawnPlayer>& PlayerSpawnPoint() const { return m_playerSpawnPoint; }
    void SetPlayerSpawnPoint(std::optional<SpawnPlayer> point) { m_playerSpawnPoint = point; }
    const std::optional<SpawnPlayer>& EnemyPlayerSpawnPoint() const { return m_enemyPlayerSpawnPoint; }
    void SetEnemyPlayerSpawnPoint(std::optional<SpawnPlayer> point) { m_enemyPlayerSpawnPoint = point; }
    /// The spawn point itself, then one at its left and one at its right.
    std::array<SpawnPlayer, 3> GetSpawnPlayerPos() const;
    std::array<SpawnPlayer, 3> GetSpawnChallengePlayerPos() const;
    std::array<SpawnPlayer, 3> GetSpawnChallengePlayerPosEx() const;
    std::vector<SpawnPlayer> OtherPlayerSpawnPointList;

    // Zones: the first that holds the point.

    const OneZoneData* GetAimPosZoneData(int mapID, float pos_x, float pos_y, float pos_z) const;
    const OneZoneData* GetAimPosZoneData(int mapID, int zoneID) const;
    /// -1 outside all zones.
    int GetZoneIDByPos(int iMapID, float pos_x, float pos_y, float pos_z) const;
    int GetDoorIDOfZoneByPos(int iMapID, float pos_x, float pos_y, float pos_z) const;
    std::unordered_map<int, MapZoneDesc> m_mapZoneMap;  // by map

    void OnCreated() override { loadDatas(0); }
    static void Describe(engine::TypeBuilder<GameDBMgr>& type);

private:
    using Rows = std::vector<engine::XmlNode>;
    using ComposeRules = std::vector<std::shared_ptr<ComposeSkillDesc>>;

    engine::Routine loadFiles(float timeScal);
    void ReadSkillClassDisplay(const std::string& path, const Rows& rows);
    void ReadComposeSkill(const std::string& path, const Rows& rows);
    void ReadChangeSkill(const std::string& path, const Rows& rows);
    void ReadSkillBehitDisplay(const std::string& path, const Rows& rows);

    inline static engine::Ref<GameDBMgr> m_Instance;
    std::unordered_map<int, std::shared_ptr<const SkillClassDisplayDesc>> m_SkillClassDisplayDescMap;
    std::unordered_map<int64_t, ComposeRules> m_composeSkillDescList;  // by pair of skills, each in file order
    std::unordered_map<int64_t, int> m_changeSkillDescList;            // by skill and kind of change
    std::unordered_map<int, std::shared_ptr<const SkillBehitDisplayDesc>> m_skillBehitDisplayMap;

    std::unordered_map<int, std::vector<SceneEntitySet>> m_EnityConfigMap;  // by map, as the next two
    std::unordered_map<int, SceneEntitySet> m_PortalConfigMap;
    std::unordered_map<int, std::vector<SpawnMonster>> m_spawnMonsterMap;
    std::vector<Vec3> mWayPoints;
    std::optional<SpawnPlayer> m_playerSpawnPoint, m_enemyPlayerSpawnPoint;
};

}  // namespace Orvex
