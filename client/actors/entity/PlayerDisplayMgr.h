#pragma once

#include <vector>

#include "client/actors/ActorRef.h"
#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

class COtherPlayer;
class EventParameter;
enum GameEvent : int;

/// Which other players are shown: where players fight only the nearest ones, elsewhere all or none, as the player has
/// set it. In a cut-scene there are none, for they could stand before its camera.
class PlayerDisplayMgr final : public engine::Component {
public:
    inline static engine::WorldValue<int> MAX_SHOW_NUM = 10;
    inline static engine::WorldValue<int> MAX_SHOW_RADUIS = 8;
    /// From here on players are hidden unranked.
    inline static engine::WorldValue<int> MAX_VISIBLE_RADUIS = 30;
    inline static engine::WorldValue<int> MAX_VISIBLE_NUM = 30;

    void RefreshPlayers();
    void RefreshPlayersInWildMap();

    void OnStart() override;
    void FrameStep() override;

private:
    struct Candidate {
        engine::LifeRef<COtherPlayer> player;
        float distance;
    };

    void EventFunction(GameEvent ge, EventParameter* parameter);
    void ClearStage();

    bool isPvPMode = false;    // the map shows fights of players
    bool isSceneLoad = false;  // a map has been loaded
    bool isStory = false;      // a cut-scene plays
    double mLastTime = 0;      // of the last look
};

}  // namespace Orvex
