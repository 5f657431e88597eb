/*
 * Takes an actor through its life: attributes from the server, revival, showing and hiding, and
 * the return of its model. A delayed return hides the body, waits, shows it again and ends in
 * SetToRecycle, which removes the actor from the manager and calls RecycleObj. Within that,
 * ForgetFight sets the ActorLife part back to its defaults for the next life. The flag mVisiable
 * decides whether some looks can change at all, so its place among the calls matters.
 */
#include "client/actors/HungEffect.h"
#include "client/actors/autofight/ActorAgent.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/FollowPlayer.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/IMove.h"
#include "client/actors/skills/SummonCell.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Progression.h"
#include "client/ui/hud/NPCHeadMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/cutscene/StoryTools.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

void SetShown(engine::SceneObject* piece, bool shown) {
    if (piece) piece->SetActive(shown);
}

}  // namespace

// The old HP, level and lord are kept and compared after the whole list, so the bar is updated at
// most once. With level 10 to 11 and HP 500 to 800 in one message, only the branch for the level
// runs, as its new bar covers the HP too.
void CActorObject::UpdateAttr(const std::vector<MsgData_sClientAttr>& attrs) {
    if (!m_BaseAttr) return;
    int64_t hp = m_BaseAttr->CurHP();
    int level = m_BaseAttr->Level(), lord = m_BaseAttr->mLordId;
    for (const MsgData_sClientAttr& attr : attrs) {
        const int type = BaseAttr::GetBasicAttrTypeFromStatType(attr.AttrType);
        // Type 0 means that it isn't a basic attribute.
        if (type)
            m_BaseAttr->SetBasicAttrValue(type, attr.AttrValue);
        else
            OnUpdateOtherAttr(attr.AttrType, attr.AttrValue);
        // Hits that the server hasn't counted yet stay.
        if (type == static_cast<int>(BaseAttrType::CurHP)) TakeHP();
    }
    if (!mHealth) return;
    if (level != m_BaseAttr->Level()) {
        mHealth->OnCreateHPBar(false);
        if (IsRiding()) mHealth->OnNodeChange(Owner(), "Wing_E_top");
    } else if (hp != m_BaseAttr->CurHP()) {
        mHealth->OnHPChange();
    } else if (lord != m_BaseAttr->mLordId) {
        mHealth->OnCreateHPBar(false);
    }
}

void CActorObject::TakeHP() {
    if (m_BaseAttr) m_curHP = m_BaseAttr->CurHP();
    // Set even without attributes. OnDamage then goes on with m_curHP as it stands and doesn't ask
    // again.
    m_knowsHP = true;
}

// The attributes are filled up before TakeHP copies them into the count of hits. The event comes
// last, so its listeners find the actor registered, with full HP and in its place.
void CActorObject::Recover(bool needResetPos) {
    CoreEntry::gActorMgr()->AddActorObj(this);
    if (m_BaseAttr) m_BaseAttr->SetCurHP(m_BaseAttr->MaxHP());
    TakeHP();
    if (IsLocalPlayer()) {
        // A map without a start has it at the origin.
        const engine::Vec3 start = CoreEntry::gGameDBMgr()->GetSpawnPlayerPos().front().pos;
        if (needResetPos && start != engine::Vec3(0)) SetPosition(start);
        Raise(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);
        // The player decides again.
        if (auto* agent = Owner().Get<ActorAgent>()) agent->SetEnabled(false);
    }
    ClearAllSkillCD();
    EventParameterPtr parameter = EventParameter::Get(-1);
    parameter->goParameter = Owner();
    parameter->objParameter = this;
    Raise(GE_EVENT_REBORN, parameter);
}

void CActorObject::StartRevive() {
    ForceToRebirth();
    ForceToRevive();
}
// Shows the effect now and resets the HP bar a second later. StopRevive can cancel that until
// then, as it uses the same name for the call.
void CActorObject::ActRevive() {
    ForceToRebirth();
    CallLater("ForceToRevive", 1, [this] { ForceToRevive(); });
}
void CActorObject::StopRevive() { CancelCalls("ForceToRevive"); }
void CActorObject::ForceToRevive() {
    if (mHealth) mHealth->OnResetHP();
}
void CActorObject::ForceToRebirth() {
    if (IsLocalPlayer()) ShowEffectAt("Effect/skill/buff/fx_buff_fuhuo", GetPosition(), 2);
}

void CActorObject::SetVisiable() {
    // Comes first, because ChangeZhenFa, FootPrintStye and ChangeHeroTitle do nothing while it is
    // false.
    mVisiable = true;
    ShowSelf();
    ShowBlobShadow();
    ShowEffect();
    ShowHorse();
    ShowWing();
    ShowMagic();
    ShowPieces();
    if (m_BaseAttr) {
        ChangeZhenFa(m_BaseAttr->ZhenFa);
        FootPrintStye(m_BaseAttr->Footprints);
        ChangeHeroTitle(m_BaseAttr->HeroTitle);
    }
    CommonTools::SetTagActive(Owner(), "effect", true);
}

// The zeros below only take things off. Their ids stay in m_BaseAttr, from where SetVisiable puts
// them on again.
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
    ShowPieces();
    CommonTools::SetTagActive(Owner(), "effect", false);
}

// mShowHorse holds the wish and mOnHorse whether there is a ride. The mount shows only if both are
// true, so this call alone doesn't bring it out for someone on foot.
void CActorObject::ShowHorse() {
    mShowHorse = true;
    SetShown(mMount.Get(), mOnHorse);
}
void CActorObject::HideHorse() {
    mShowHorse = false;
    SetShown(mMount.Get(), false);
}
void CActorObject::ShowWing() {
    // ChangeWing reads this flag too, so that a wing put on while wings are hidden stays hidden.
    mShowWing = true;
    SetShown(mWing.Get(), mInWing);
}
void CActorObject::HideWing() {
    mShowWing = false;
    SetShown(mWing.Get(), false);
}
void CActorObject::ShowMagic() {
    // ChangeFaBao reads this for a new piece, as ChangeWing does with its own flag.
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
    m_isBodyHidden = false;
    // Walks a copy, as switching a child can run code that changes the list of children.
    for (engine::Node* child : std::vector(GetNode().Children())) child->Owner().SetActive(true);
}
void CActorObject::HideBody() {
    m_isBodyHidden = true;
    for (engine::Node* child : std::vector(GetNode().Children())) child->Owner().SetActive(false);
}

/// Whatever a life brought to its model ends here, before the next one has it.
void CActorObject::RecycleObj() {
    // The order counts. The buffs, the HP bar and the state of the ride lie in ActorLife, which
    // ForgetFight resets, so whatever needs them has to end before it. The pieces come off before
    // the body gets its own materials back.
    LeaveSelection();
    ClearBuff();
    if (mHealth) mHealth->OnRemoveHPBar(true);
    TakeOffPieces();
    GiveBodyBack();
    StoryCommonDataPool::OnActorGone(*this);
    ForgetFight();
    if (NPCHeadMgr::Instance) NPCHeadMgr::Instance->OnModelRemoveUpdate(*this);
    UnRegisterEvent();
    CEntity::RecycleObj();
}

// First come the steps that still need the old values, such as the warning effect and the mover;
// the reset at the end drops the references to them.
void CActorObject::ForgetFight() {
    if (m_WarningefxObj) CoreEntry::gGameObjPoolMgr()->Destroy(m_WarningefxObj.Get());
    SummonCell::OnSummonerLeaves(*this);
    if (auto* trail = Owner().Get<FollowPlayer>()) engine::DestroyNow(*trail);  // it was a summon itself
    if (m_AutoMove) m_AutoMove->SetAgentEnable(false);
    // A new object instead of a cleared one, so anyone who still shares the old one keeps its
    // values.
    m_BaseAttr = std::make_shared<BaseAttr>();
    // Assigns only the ActorLife part of the object; the fields of CActorObject itself, such as
    // m_ownBody, stay. A field added to ActorLife is reset here by its default value.
    static_cast<ActorLife&>(*this) = {};
}

void CActorObject::SetToRecycle() {
    CoreEntry::gActorMgr()->RemoveActor(*this);
    RecycleObj();
}
void CActorObject::SetToRecycleDelay() {
    HideBlobShadow();
    BeginRecycleSelf();
}
// The actor stays in the manager during this second, as only SetToRecycle removes it.
void CActorObject::BeginRecycleSelf() {
    HideBody();
    ResetLater("EndRecycleSelf", 1, &CActorObject::EndRecycleSelf);
}
void CActorObject::EndRecycleSelf() {
    // m_isBodyHidden isn't part of ActorLife, so the reset wouldn't clear it. Without this the
    // next life would begin with a hidden body.
    ShowBody();
    SetToRecycle();
}
// Unlike recycling, this keeps the life, the pieces and the model, so EnableInWorld can simply
// undo it.
void CActorObject::DisableInWorld() {
    HideBlobShadow();
    CoreEntry::gActorMgr()->RemoveActor(*this);
}
void CActorObject::EnableInWorld() {
    ShowBlobShadow();
    CoreEntry::gActorMgr()->AddActorObj(this);
}

// Recover has two forms, so each is picked by its parameter list.
void CActorObject::DescribeLife(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::UpdateAttr>()
        .Method<engine::Overload<>(&CActorObject::Recover)>()
        .Method<engine::Overload<bool>(&CActorObject::Recover)>()
        .Method<&CActorObject::StartRevive>()
        .Method<&CActorObject::ActRevive>()
        .Method<&CActorObject::StopRevive>()
        .Method<&CActorObject::UpdatePetAttr>()
        .Method<&CActorObject::ChangePKStatus>()
        .Method<&CActorObject::EnableAttachingEffect>()
        .Method<&CActorObject::DisableAttachingEffect>()
        .Method<&CActorObject::BeginRecycleSelf>()
        .Method<&CActorObject::EndRecycleSelf>()
        .Method<&CActorObject::SetVisiable>()
        .Method<&CActorObject::SetInvisiable>()
        .Method<&CActorObject::ShowHorse>()
        .Method<&CActorObject::HideHorse>()
        .Method<&CActorObject::ShowWing>()
        .Method<&CActorObject::HideWing>()
        .Method<&CActorObject::ShowMagic>()
        .Method<&CActorObject::HideMagic>()
        .Method<&CActorObject::ShowEffect>()
        .Method<&CActorObject::HideEffect>()
        .Method<&CActorObject::ShowBody>()
        .Method<&CActorObject::HideBody>()
        .Method<&CActorObject::SetToRecycle>()
        .Method<&CActorObject::SetToRecycleDelay>()
        .Method<&CActorObject::DisableInWorld>()
        .Method<&CActorObject::EnableInWorld>()
        .Property<&CActorObject::mVisiable>("Visiable");
}

}  // namespace Orvex
