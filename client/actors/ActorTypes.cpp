/*
 * Hands the types of the actor code to engine::RegisterTypes from a single function and keeps no
 * state. The includes bring the declarations, directly or through other headers, and the calls run
 * from top to bottom, group by group. A new type that scenes or scripts need takes two steps: its
 * header joins the includes and its name joins one of the lists. The compiler stops at a name that
 * isn't declared, but it can't tell that a type was left out of the lists.
 */
#include "client/actors/ActorTypes.h"

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/autofight/PlayerAgent.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/CRobotPlayer.h"
#include "client/actors/entity/FollowPlayer.h"
#include "client/actors/entity/NPCTools.h"
#include "client/actors/entity/PlayerDisplayMgr.h"
#include "client/actors/entity/RobotManager.h"
#include "client/actors/movement/MonsterMove.h"
#include "client/actors/movement/PlayerMove.h"
#include "client/actors/movement/TouchMove.h"
#include "client/actors/pathfinding/AutoPathFindMgr.h"
#include "client/actors/pathfinding/MapMove.h"
#include "client/actors/pathfinding/MapNode.h"
#include "client/actors/pathfinding/MapPath.h"
#include "client/actors/pathfinding/RectangleZone.h"
#include "client/actors/skills/ActionCell.h"
#include "client/actors/skills/BreakPrepareCell.h"
#include "client/actors/skills/Bullet.h"
#include "client/actors/skills/CameraCells.h"
#include "client/actors/skills/CompositedSkillCell.h"
#include "client/actors/skills/DamageCells.h"
#include "client/actors/skills/Explosion.h"
#include "client/actors/skills/FireflyCell.h"
#include "client/actors/skills/FrameStopCells.h"
#include "client/actors/skills/GuardCells.h"
#include "client/actors/skills/MoveCells.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/skills/SkillEffectShow.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/skills/SummonCell.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorMsgMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/CBrokenObject.h"
#include "client/actors/spawn/CCampObject.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/spawn/CDoorObject.h"
#include "client/actors/spawn/CElevatorObject.h"
#include "client/actors/spawn/CPortalObject.h"
#include "client/actors/spawn/CTrapObject.h"
#include "client/actors/spawn/DoorObjectMgr.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/spawn/MonsterLoaderMgr.h"
#include "client/actors/spawn/PlacementMarkers.h"
#include "client/actors/spawn/SpawnMarkers.h"
#include "client/actors/spawn/StatusObject.h"
#include "client/actors/states/AnimationCurveData.h"
#include "client/actors/states/BuffData.h"
#include "client/actors/states/BuffMgr.h"
#include "client/actors/states/StateParameter.h"
#include "client/actors/states/TranformMgr.h"
#include "client/world/effects/MoveAnimation.h"

namespace Orvex {

// The groups only help the reader, as one long list would name the same types. Each type stands in
// one list only, and names run roughly by the alphabet within a list, so a second entry is easy to
// spot.
void RegisterActorTypes() {
    // ActorAgent describes three fields, and PlayerAgent and PetAgent add nothing but their base,
    // so a field meant for both belongs in ActorAgent. The tree nodes of AutoFightAI, such as
    // SequenceNode and WaitNode, are in none of the lists: they aren't made known here.
    engine::RegisterTypes<ActorAgent, AutoFightAI::Settings, AutoFightAIMgr, GPAgent, PetAgent, PlayerAgent>();
    engine::RegisterTypes<ActorMsgMgr, CCampObject, CCollectionObject, CDoorObject, CElevatorObject, CPortalObject,
                          CTrapObject, DoorObjectMgr, MonsterItem, MonsterLoad, MonsterLoaderMgr, MonsterMapArea,
                          PointMapArea, SpawnWave, SpawnZone, StatusObject, TargetPlayerSpawnPoint>();
    engine::RegisterTypes<CampType, DoorActionType, DoorState, DoorTrigType, ObjBelongType>();
    engine::RegisterTypes<ActorLoader, ActorObjectMgr, AnimationCurveData, AutoPathFindMgr, BuffMgr, Bullet,
                          CMonsterObject, CNpcObject, CollideDamageCell, COtherPlayer, CPetObject, CPlayerObject,
                          CRobotPlayer, CurveDamageCell, DamageCell, EntityMgr, LightningChainCell, MapMove,
                          MapObstacleGizmos, MapPath, MonsterMove, MonsterMoveEx, PlayerAutoMove, PlayerDisplayMgr,
                          PlayerMove, RectangleZone, SkillBase, SkillCastMgr, SkillEffectShow, SkillMgr, TouchMove,
                          TranformMgr>();
    // ACTOR_STATE shares its numbers with the scripts, so a state put in the middle would shift
    // those after it. A new one goes to the end, and actorStateCount, now 21 + 1 = 22, must then
    // be built on the new last name.
    engine::RegisterTypes<ACTOR_STATE, BuffData, DisarmParam, DizzyParam, FearParam, LimitParam, SheepParam,
                          StateParameter, TimerStateParam>();
    engine::RegisterTypes<BaseAttr, FollowPlayer, MoveAnimation, NPCTools, RobotBehavior, RobotManager>();
    engine::RegisterTypes<ActionCell, BreakPrepareCell, BuffFactoryCell, CBrokenObject, CameraShakeCell, CameraZoomCell,
                          CompositedSkillCell, CurveMoveCell, ExplosionMgr, ExplosionNode, FireflyCell, FocusAttackCell,
                          ForceFactoryCell, FrameStopCell, FrameStopCellEx, ImmuneCell, PositionCell, StealthCell,
                          SummonCell, TanTanLe, ThrowCell>();
}

}  // namespace Orvex
