#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/net/records/Progression.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

void SetShown(engine::SceneObject* piece, bool shown) {
    if (piece) piece->SetActive(shown);
}

}  // namespace

void CActorObject::UpdateAttr(const std::vector<MsgData_sClientAttr>& attrs) {
    if (!m_BaseAttr) return;
    int64_t hp = m_BaseAttr->CurHP();
    int level = m_BaseAttr->Level(), lord = m_BaseAttr->mLordId;
    for (const MsgData_sClientAttr& attr : attrs) {
        if (int type = BaseAttr::GetBasicAttrTypeFromStatType(attr.AttrType))
            m_BaseAttr->SetBasicAttrValue(type, attr.AttrValue);
        else
            OnUpdateOtherAttr(attr.AttrType, attr.AttrValue);
    }
    m_curHP = m_BaseAttr->CurHP();
    if (!mHealth) return;
    if (level != m_BaseAttr->Level()) {
        mHealth->OnCreateHPBar(false);
        if (IsRiding()) mHealth->OnNodeChange(Owner(), "Wing_E_top");
    } else if (hp != m_curHP) {
        mHealth->OnHPChange();
    } else if (lord != m_BaseAttr->mLordId) {
        mHealth->OnCreateHPBar(false);
    }
}

void CActorObject::Recover(bool) {
    CoreEntry::gActorMgr()->AddActorObj(this);
    if (m_BaseAttr) {
        m_BaseAttr->SetCurHP(m_BaseAttr->MaxHP());
        m_curHP = m_BaseAttr->CurHP();
    }
    ClearAllSkillCD();
    EventParameterPtr parameter = EventParameter::Get(-1);
    parameter->goParameter = Owner();
    parameter->objParameter = this;
    CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_REBORN, parameter);
}

void CActorObject::StartRevive() {
    ForceToRebirth();
    ForceToRevive();
}
void CActorObject::ActRevive() {
    ForceToRebirth();
    CallLater("ForceToRevive", 1, [this] { ForceToRevive(); });
}
void CActorObject::StopRevive() { CancelCalls("ForceToRevive"); }
void CActorObject::ForceToRevive() {
    if (mHealth) mHealth->OnResetHP();
}
void CActorObject::ForceToRebirth() {}

void CActorObject::SetVisiable() {
    mVisiable = true;
    ShowSelf();
    ShowBlobShadow();
    ShowEffect();
    ShowHorse();
    ShowWing();
    ShowMagic();
    if (m_BaseAttr) {
        ChangeZhenFa(m_BaseAttr->ZhenFa);
        FootPrintStye(m_BaseAttr->Footprints);
        ChangeHeroTitle(m_BaseAttr->HeroTitle);
    }
    CommonTools::SetTagActive(Owner(), "effect", true);
}

void CActorObject::SetInvisiable() {
    HideSelf();
    HideBlobShadow();
    HideEffect();
    HideHorse();
    HideWing();
    HideMagic();
    // Hidden actors ignore these three.
    ChangeZhenFa(0);
    FootPrintStye(0);
    ChangeHeroTitle(0);
    mVisiable = false;
    CommonTools::SetTagActive(Owner(), "effect", false);
}

void CActorObject::ShowHorse() {
    mShowHorse = true;
    SetShown(mMount.Get(), mOnHorse);
}
void CActorObject::HideHorse() {
    mShowHorse = false;
    SetShown(mMount.Get(), false);
}
void CActorObject::ShowWing() {
    mShowWing = true;
    SetShown(mWing.Get(), mInWing);
}
void CActorObject::HideWing() {
    mShowWing = false;
    SetShown(mWing.Get(), false);
}
void CActorObject::ShowMagic() {
    mShowMagic = true;
    SetShown(mFaBao.Get(), true);
}
void CActorObject::HideMagic() {
    mShowMagic = false;
    SetShown(mFaBao.Get(), false);
}
void CActorObject::ShowEffect() {
    if (engine::Node* center = GetCenterSocket()) center->Owner().SetActive(true);
}
void CActorObject::HideEffect() {
    if (engine::Node* center = GetCenterSocket()) center->Owner().SetActive(false);
}
void CActorObject::ShowBody() {
    for (engine::Node* child : std::vector(GetNode().Children())) child->Owner().SetActive(true);
}
void CActorObject::HideBody() {
    for (engine::Node* child : std::vector(GetNode().Children())) child->Owner().SetActive(false);
}

void CActorObject::RecycleObj() {
    ClearBuff();
    if (mHealth) mHealth->OnRemoveHPBar(true);
    CEntity::RecycleObj();
}
void CActorObject::SetToRecycle() {
    CoreEntry::gActorMgr()->RemoveActor(*this);
    RecycleObj();
}
void CActorObject::SetToRecycleDelay() {
    HideBlobShadow();
    BeginRecycleSelf();
}
void CActorObject::BeginRecycleSelf() {
    HideBody();
    ResetLater("EndRecycleSelf", 1, &CActorObject::EndRecycleSelf);
}
void CActorObject::EndRecycleSelf() {
    ShowBody();
    SetToRecycle();
}
void CActorObject::DisableInWorld() {
    HideBlobShadow();
    CoreEntry::gActorMgr()->RemoveActor(*this);
}
void CActorObject::EnableInWorld() {
    ShowBlobShadow();
    CoreEntry::gActorMgr()->AddActorObj(this);
}

void CActorObject::DescribeLife(engine::TypeBuilder<CActorObject>&) {}

}  // namespace Orvex
