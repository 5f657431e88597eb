#include "client/actors/ActorTypes.h"

#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/CRobotPlayer.h"
#include "client/actors/entity/PlayerDisplayMgr.h"
#include "client/actors/movement/MonsterMove.h"
#include "client/actors/movement/PlayerMove.h"
#include "client/actors/movement/TouchMove.h"
#include "client/actors/pathfinding/AutoPathFindMgr.h"
#include "client/actors/pathfinding/MapMove.h"
#include "client/actors/pathfinding/MapPath.h"
#include "client/actors/pathfinding/RectangleZone.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/spawn/RoleMgr.h"
#include "client/actors/states/AnimationCurveData.h"
#include "client/actors/states/BuffMgr.h"
#include "client/actors/states/TranformMgr.h"

namespace Orvex {

void RegisterActorTypes() {
    engine::RegisterTypes<ActorLoader, ActorObjectMgr, AnimationCurveData, BuffMgr, CMonsterObject, CNpcObject,
                          COtherPlayer, CPetObject, CPlayerObject, CRobotPlayer, EntityMgr, PlayerDisplayMgr, RoleMgr,
                          SkillBase, SkillCastMgr, SkillMgr, TranformMgr>();
    engine::RegisterTypes<AutoPathFindMgr, MapMove, MapPath, MonsterMove, MonsterMoveEx, PlayerAutoMove, PlayerMove,
                          RectangleZone, TouchMove>();
}

}  // namespace Orvex
