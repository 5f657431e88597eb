#pragma once

#include <cstdint>

#include "engine/core/Component.h"
#include "engine/math/Math.h"

/// What level designers place in a scene for its waves of monsters. The objects also carry a RectangleZone, which shows
/// a marker's zone while that is selected.
namespace Orvex {

/// What starts a wave.
enum class WTC_TYPE : int { DEFAULT, LASTWAVEOVER, LASTWAVEBEGAN, ZONE };
/// What lets it come again.
enum class WTL_TYPE : int { NONE, MONSTERUPDATE };

class SpawnWave final : public engine::Component {
public:
    static constexpr WTC_TYPE DEFAULT_TRIGTYPE = WTC_TYPE::LASTWAVEOVER;
    static constexpr float DEFAULT_INTERVALTIME = 1;

    int32_t sequence = 0;
    WTC_TYPE triggerType = WTC_TYPE::DEFAULT;
    float turbulenceTime = 0;
    WTL_TYPE loopType = WTL_TYPE::NONE;
    int32_t loopMonsterID = 0;
    float loopMonsterIntervalTime = 0, loopTimeRange = 0;
    float arg1 = 0, arg2 = 0, arg3 = 0, arg4 = 0, arg5 = 0, arg6 = 0;  // of a zone: its two corners
    bool selectInEditor = false;

    void OnStart() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<SpawnWave>& type);
};

class SpawnZone final : public engine::Component {
public:
    int32_t zoneID = 0, doorID = 0;
    engine::Vec3 minimumPos{0}, maximumPos{0};
    bool selectInEditor = false;

    void OnStart() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<SpawnZone>& type);
};

/// Where the opponent of a duel appears.
class TargetPlayerSpawnPoint final : public engine::Component {};

}  // namespace Orvex
