#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

enum CampRelation { Neutral, Friend, Enemy };

int Relation(int faction1, int faction2) {
    return ConfigDataMgr::Instance().Common().GetCampRelation(faction1, faction2);
}

}  // namespace

CActorObject* CActorObject::GetSelTarget() { return m_SelectTargetObject.Get(); }
int CActorObject::GetSelTargetID() const { return m_SelectTargetObject ? m_SelectTargetObject->m_nEntity : 0; }

bool CActorObject::IsSameCamp() const {
    CPlayerObject* player = CoreEntry::gActorMgr()->MainPlayer();
    return mFaction >= 14 && mFaction <= 16 && player && player->mFaction == mFaction;
}
bool CActorObject::IsAimActorType(int faction1, int faction2) { return Relation(faction1, faction2) == Enemy; }

bool CActorObject::IsSkillAim(int AimType, const CActorObject& target) const {
    switch (AimType) {
        case FACTION_SELF:
            return &target == this;
        case FACTION_FRIEND:
            return Relation(mFaction, target.mFaction) == Friend;
        case FACTION_ENEMY:
            return Relation(mFaction, target.mFaction) == Enemy;
        case FACTION_NEUTRAL:
            return Relation(mFaction, target.mFaction) == Neutral;
        default:
            return false;
    }
}

bool CActorObject::CheckBelong(const CActorObject& target) {
    constexpr int guild = 3;
    return target.mBelongType != guild || target.mBelongID == 0;
}

void CActorObject::ChooseSkillTarget() {
    m_TargetList.clear();
    if (CActorObject* target = GetSelTarget(); target && IsCanAttack(*target)) m_TargetList.push_back(target->serverID);
}

void CActorObject::SelectNpc(CActorObject&, bool) {}

void CActorObject::TurnAround(float angle) {
    GetNode().SetLocalRotation(GetNode().LocalRotation() * engine::AngleAxis(angle, engine::upAxis));
}
void CActorObject::TurnAround(Vec3 dir) { GetNode().SetRotation(engine::LookRotation(dir)); }

void CActorObject::DescribeTargets(engine::TypeBuilder<CActorObject>&) {}

}  // namespace Orvex
