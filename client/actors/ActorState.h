#pragma once

namespace Orvex {

/// What an actor is doing. Numbers are the scripts' too.
enum ACTOR_STATE : int {
    AS_NONE,
    AS_ENTER,
    AS_STAND,
    AS_STAND_ATTACK,
    AS_RUN,
    AS_RUN_ATTACK,
    AS_DEATH,
    AS_ATTACK,
    AS_BEHIT,
    AS_DIZZY,
    AS_LIMIT,
    AS_SHEEP,
    AS_RUN_TO_ATTACK,
    AS_FEAR,
    AS_AIMING,
    AS_STONE,
    AS_COLLECT,
    AS_STORY_STAND,
    AS_STORY_PLAY_ANIM,
    AS_STORY_PLAY_ANIM_LOOP,
    AS_FIT,
    AS_RUN_TO_COLLECT,
};
inline constexpr int actorStateCount = AS_RUN_TO_COLLECT + 1;

/// Every other state keeps a player in the fight.
constexpr bool IsPeaceful(ACTOR_STATE state) { return state >= AS_STAND && state <= AS_RUN_ATTACK; }

}  // namespace Orvex
