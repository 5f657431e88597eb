#include "client/actors/entity/CPlayerObject.h"

namespace Orvex {

void CPlayerObject::SelectTarget(CActorObject* selObject) {
    CActorObject* old = m_SelectTargetObject.Get();
    m_SelectTargetObject = selObject;
    OnSelectTarget(old, selObject);
}
void CPlayerObject::OnSelectTarget(CActorObject*, CActorObject*) {}
CActorObject* CPlayerObject::GetSelTarget() { return CActorObject::GetSelTarget(); }
CActorObject* CPlayerObject::AutoSelTarget(float) { return nullptr; }
bool CPlayerObject::IsCanAttack(const CActorObject&) { return true; }
CActorObject* CPlayerObject::CheckSkillTarget() { return m_SelectTargetObject.Get(); }
CActorObject* CPlayerObject::FindTarget(float, int) { return m_SelectTargetObject.Get(); }
CActorObject* CPlayerObject::GetNearestActor(const std::vector<ActorRef>&, float&, bool, int) { return nullptr; }
void CPlayerObject::UpdateSelectTarget() {}
void CPlayerObject::AutoCancelTarget() { SelectTarget(nullptr); }

}  // namespace Orvex
