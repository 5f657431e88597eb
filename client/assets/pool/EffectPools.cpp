/*
 * Ends pooled effects in time and makes their copies fit for the next use. EffectAttachPool is set
 * up by Init or InitRemain, follows its object in LateStep and goes back to GameObjectPoolMgr by
 * timer or on demand. EffectDestroyPool does the same at a fixed place. TrailRenderPool replaces
 * the effect's children whenever it is enabled.
 */
#include "client/assets/pool/EffectPools.h"

#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/CoreEntry.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::Node;
using engine::SceneObject;

void EffectAttachPool::OnCreated() {
    // Users may change both fields on a copy, so the template's values are noted before the first
    // use and put back at each new one.
    m_authoredRotation = FollowRotation;
    m_authoredOffset = Offset;
}

void EffectAttachPool::OnEnabled() {
    // Hidden and shown again it goes on as it was.
    if (m_use) return;
    // Bound to the present use of this effect. Once the effect has gone back the reference is
    // empty, and the next enabling resets the fields.
    m_use = Owner();
    FollowRotation = m_authoredRotation;
    Offset = m_authoredOffset;
    m_attachObject = nullptr;
}

void EffectAttachPool::Init(SceneObject* attachObj, float destoryTime, bool isSyncTransform) {
    Attach(attachObj, destoryTime, isSyncTransform, isSyncTransform);
}

void EffectAttachPool::InitRemain(SceneObject* attachObj, float destoryTime, bool isSyncTransform) {
    Attach(attachObj, destoryTime, isSyncTransform, true);
}

void EffectAttachPool::Attach(SceneObject* attachObj, float destoryTime, bool isSyncTransform, bool takesRotation) {
    // Without an object the place, the former target and the sync flag stay; the timer below is
    // set in either case.
    if (attachObj) {
        m_attachObject = attachObj;
        m_isSyncTransform = isSyncTransform;
        const Node& target = attachObj->GetNode();
        GetNode().SetPosition(target.Position());
        GetNode().SetRotation(takesRotation ? target.Rotation() : engine::noRotation);
    }
    // A second Init replaces the running timer instead of adding one.
    CancelCalls("AutoDestoryObject");
    if (destoryTime != Forever) CallLater("AutoDestoryObject", destoryTime, [this] { AutoDestoryObject(); });
}

void EffectAttachPool::LateStep() {
    if (!m_isSyncTransform || !m_attachObject) return;
    const Node& target = m_attachObject->GetNode();
    GetNode().SetPosition(target.Position() + Offset);
    if (FollowRotation) GetNode().SetRotation(target.Rotation());
}

void EffectAttachPool::DestoryObject() {
    // When the effect is ended early its timer must go too, or it would fire in the next use of
    // the same copy.
    CancelCalls("AutoDestoryObject");
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}

void EffectAttachPool::Describe(engine::TypeBuilder<EffectAttachPool>& type) {
    type.Field<&EffectAttachPool::FollowRotation>().Field<&EffectAttachPool::Offset>();
}

void EffectDestroyPool::Init(float pos_x, float pos_y, float pos_z, float destoryTime) {
    GetNode().SetPosition({pos_x, pos_y, pos_z});
    CancelCalls("AutoDestory");
    CallLater("AutoDestory", destoryTime, [this] { AutoDestory(); });
}

void EffectDestroyPool::AutoDestory() {
    CancelCalls("AutoDestory");
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}

void TrailRenderPool::OnCreated() {
    // The authored children become hidden patterns. tranNew gets the same size, so that index i
    // pairs a pattern with its current copy.
    for (Node* child : GetNode().Children()) tranOld.push_back(child->Owner());
    for (auto& child : tranOld) child->SetActive(false);
    tranNew.resize(tranOld.size());
}

void TrailRenderPool::OnEnabled() {
    // The last copies go at once, so that old and new ones aren't shown together.
    for (auto& copy : tranNew)
        if (copy) engine::DestroyNow(*copy);
    for (size_t i = 0; i < tranOld.size(); ++i) {
        if (!tranOld[i]) continue;
        // At its place from the start, and only then active: the trail begins there.
        tranNew[i] = engine::Instantiate(*tranOld[i], tranOld[i]->GetNode().Parent());
        tranNew[i]->SetActive(true);
    }
}

}  // namespace Orvex
