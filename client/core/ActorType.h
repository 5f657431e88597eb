/*
 * Numbers the kinds of actor from 0 to 14; inserting one midway renumbers those after it.
 */
#pragma once

namespace Orvex {

enum ActorType : int {
    AT_NONE,
    AT_LOCAL_PLAYER,
    AT_MONSTER,
    AT_BOSS,
    AT_NPC,
    AT_PVP_PLAYER,
    AT_TRAP,
    AT_BROKED,
    AT_NON_ATTACK,
    AT_AVATAR,
    AT_REMOTE_PLAYER,
    AT_SCENE_BUFF,
    AT_MECHANICS,
    AT_PET,
    AT_ROBOT,
};

}  // namespace Orvex
