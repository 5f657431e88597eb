#pragma once

#include <vector>

#include "engine/io/Bytes.h"
#include "engine/math/Math.h"

namespace engine {
template <class T>
class TypeBuilder;
}

/// What the map documents tell.
namespace Orvex {

enum EntityConfigType : int { ECT_MONSTER, ECT_NPC, ECT_COLLECTION, ECT_PORTAL, ECT_BIRTH, ECT_WAYPOINT };

struct SceneEntityConfig {
    int configID = 0, modelID = 0, waveSeq = 0;
    engine::Vec3 position{0};
    int index = 0;
    std::vector<int> neighbours;  // of path points

    static void Describe(engine::TypeBuilder<SceneEntityConfig>& type);
};

/// Placed entities of one kind.
struct SceneEntitySet {
    EntityConfigType type{};
    std::vector<SceneEntityConfig> entityList;

    /// The binary form of portals; the type stays as it is. Throws std::runtime_error when the bytes don't hold what
    /// they announce, and changes nothing then.
    void ReadProtalBinary(engine::ByteView bytes);
    /// Places to a thousandth, cut off towards zero.
    engine::Bytes WriteProtalBinary() const;
};

struct SpawnPlayer {
    engine::Vec3 pos{0}, angle{0};  // in degrees
};

struct SpawnMonster {
    int mapID = 0, resID = 0;
    engine::Vec3 pos{0}, angle{0};
    int waveSequence = 0;
    bool bIsPatrol = false;
    std::vector<engine::Vec3> patrolPathList;
    std::string strAssertPath;
    bool enable = false;
    std::string strEnterAction;
};

/// When a wave of monsters comes.
struct WaveTriggerDesc {
    int mapID = 0, zoneID = 0, waveSeq = 0;
    float turbulenceTime = 0;
    int trigType = 0, loopType = 0, loopMonsterID = 0;
    float loopMonsterIntervalTime = 0, loopTimeRange = 0;
    float arg1 = 0, arg2 = 0, arg3 = 0, arg4 = 0, arg5 = 0, arg6 = 0;  // of its trigger
};

/// A rectangle of a map, seen from above, behind a door.
struct OneZoneData {
    int zoneID = 0, doorID = 0;
    engine::Vec3 startPos{0}, endPos{0};
};
struct MapZoneDesc {
    int mapID = 0;
    std::vector<OneZoneData> zoneList;
};

}  // namespace Orvex
