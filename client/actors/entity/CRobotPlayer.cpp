/*
 * Sets up a strolling robot that can only run and stand. Init must come before InitAttr, which
 * fills in attributes and the health bar.
 */
#include "client/actors/entity/CRobotPlayer.h"

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/entity/RobotManager.h"
#include "client/actors/movement/LocalPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "engine/core/Describe.h"

namespace Orvex {

void CRobotPlayer::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                        bool isSimple) {
    AddStates({AS_RUN, AS_STAND});
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_ActorType = AT_ROBOT;
    m_TeamType = 3;
    UseMover<LocalPlayerMove>(*this);
    mHealth->OnCreateHPBar(false);
    // Comes last, so that the behaviour receives a robot whose type, mover and bar are in place.
    mRobotBehavior = Owner().GetOrAdd<RobotBehavior>();
    mRobotBehavior->Init(*this);
}

void CRobotPlayer::RecycleObj() {
    // Destroyed at once and before the base class recycles, so the behaviour can't steer a
    // recycled actor.
    if (mRobotBehavior) engine::DestroyNow(*mRobotBehavior);
    CActorObject::RecycleObj();
}

void CRobotPlayer::InitAttr(const RobotAttr& attr) {
    m_BaseAttr->mName = attr.name;
    m_BaseAttr->SetLevel(attr.level);
    m_BaseAttr->SetProf(attr.job);
    m_BaseAttr->SetGender(attr.gender);
    m_BaseAttr->SetCurHP(attr.curHp);
    m_BaseAttr->SetMaxHP(attr.maxHp);
    m_BaseAttr->SetSpeed(attr.speed);
    // Init made its bar before these values were known, so it is made again.
    mHealth->OnCreateHPBar(false);
}

void CRobotPlayer::Describe(engine::TypeBuilder<CRobotPlayer>& type) { type.Base<CActorObject>(); }

}  // namespace Orvex
