#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "client/actors/ActorRef.h"
#include "client/actors/ActorState.h"
#include "client/actors/entity/ActorRecords.h"
#include "client/actors/states/ControlParams.h"

namespace Orvex {

class ActorAgent;
class Buff;
class IActorState;
class IMove;
class PlayerHP;
struct BehitParam;

enum PLAYER_AUTO_STATE : int { M_PLAYER_AUTO_TASK, M_PLAYER_AUTO_GUAJI };  // at a quest, or fighting on the spot

/// All that ends with an actor's life, as a new one begins. Whoever has the model next starts with this; what belongs
/// to the model itself stands in CActorObject.
struct ActorLife {
    PLAYER_AUTO_STATE m_Player_atuostate = M_PLAYER_AUTO_TASK;
    std::shared_ptr<PlayerHP> mHealth;
    engine::Ref<ActorAgent> m_actorAI;
    int mBelongType = 0;  // who owns a monster; 3: a guild
    int64_t mBelongID = 0;
    int mFaction = 0;    // camp
    int m_TeamType = 0;  // 1: own side, 2: neutral, 3: others
    int m_bodyType = 0;  // for hits
    int m_iHitTurn = 0;  // 0: turns to who hits it
    bool m_bIsTower = false;
    bool m_bSummonMonster = false;                  // a skill summoned it
    engine::Ref<engine::Node> upperPart, basePart;  // of a body in two parts; else none

    // States.
    ACTOR_STATE lastState = AS_NONE;  // the last one that was granted
    bool m_IsInFight = false;         // the local player
    float m_OutFightCD = 0;           // seconds until the fight ends
    bool m_IsInFly = false;           // on wings
    float m_FlyCD = 0;                // seconds until the flight begins
    bool m_IsInAttack = false;        // keeps the fighting stance after an attack
    float m_AttackCD = 0;             // and for how long

    // Moves.
    engine::Ref<IMove> m_AutoMove;  // in place of m_move while m_bAutoMove is set
    bool m_bAutoMove = false;
    bool m_bRunToAttack = false;   // on the way to where the skill reaches
    bool m_bRunToCollect = false;  // on the way to a thing
    bool m_RunEndure = false;      // the joystick doesn't stop that way yet
    bool canBeControlledByInput = true;
    int CanNotBeControlledByInputCounter = 0;
    bool CanBeControlledByInputFromNormalAttack = true;

    // Actions, mount and looks.
    std::string m_curActionName;
    int mCurRideSound = 0;
    double mRideTime = 0;
    bool mOnHorse = false;
    bool m_RideOnOutFight = false;
    int m_FootPrint = 0;                     // for scripts
    std::string _FootPint, _strPfxNamePath;  // footprint, and its trail
    double m_LastFootTime = 0;
    bool mShowHorse = true, mShowWing = true, mShowMagic = true;
    bool mInWing = false;  // the wing is worn

    // Targets.
    ActorRef m_SelectTargetObject;
    ActorRef m_hitActorObject;  // who hit it last
    std::vector<int64_t> m_TargetList;

    // Casting.
    int m_curCastSkillID = 0;         // being cast, or the last one
    int m_RuncastSKillID = 0;         // to be cast after the run
    int normaAttackNum = -1;          // steps in the chain of normal attacks
    float m_actionStartPlayTime = 0;  // seconds into its clip at which a combo begins
    float NormalAttackSpeedScale = 1, NoramalAttackEffectDelayTime = 0;  // a boss's
    float collectTime = 0;
    double lastChangeSkillTime = 0;
    engine::LifeRef<engine::SceneObject> m_WarningefxObj;  // shows the area of a skill
    std::vector<SummonData> m_skillSummonList;
    std::unordered_map<int, double> m_castSkillCDMap;        // when each skill's cool-down began
    std::unordered_map<int, ShareCDData> m_SkillShareCDMap;  // by group
    float SkillCDScale = 1;

    // Hits.
    int m_curBeHitSkillID = 0;
    int64_t m_curHP = 0;                       // as hits count it
    std::shared_ptr<BehitParam> m_behitParam;  // of the hit reaction
    bool bUserBehit = true;
    bool m_IsGod = false;  // for scripts
    bool m_IgnoredGravityMotion = false;
    bool m_bUseBehitColor = false;  // may flash when it is hit

    // The running control effects. States end theirs by setting `iState` to 0.
    DizzyParam m_dizzyParam;
    LimitParamPtr m_limitParam;
    SheepParamPtr m_SheepParam;
    FearParamPtr m_FearParam;
    std::vector<LimitParamPtr> actorLimitList;
    bool m_bDisarmState = false;  // no normal attacks
    bool m_bStealthState = false;
    bool m_bCharmState = false;

    /// In the order in which they came. Any step of a buff can change it: walk a copy.
    std::vector<std::shared_ptr<Buff>> buffList;
    int m_BuffDamageReduction = 0;
    ActorRef m_BuffDuelActor, m_BuffDamageTransfer;

protected:
    engine::Ref<IActorState> m_IActorState;
    bool m_bNavGate = false;
    bool m_AutoPathFind = false;
    bool m_isUnseen = false;  // stealth hides it whole
    bool m_isRecoverHealth = false;
    bool m_knowsHP = false;  // m_curHP counts since the first hit or change of this life
    bool m_bIsInQiJue = false;
    bool m_canCurveMove = true;
    int m_useCurveMoveUUID = 0;
};

}  // namespace Orvex
