/*
 * Turns trigger contacts of the local player into a repeated camera bob. Each child of the field
 * gets an ExplosionNode, which shows or hides its effect and passes its index to the field through
 * callbacks. The field remembers the latest index entered and runs a timer chain from it: DoShake
 * takes the camera, LateStep moves it along the curve, and EndShake gives it back.
 */
#include "client/actors/skills/Explosion.h"

#include "client/actors/ActorOf.h"
#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/physics/Collider.h"
#include "engine/render/ParticleSystem.h"

namespace Orvex {

void ExplosionNode::Init(int index, std::function<void(int, float)> enter, std::function<void(int)> exit) {
    mIndex = index;
    mEnterCallback = std::move(enter);
    mExitCallback = std::move(exit);
    if (!mEffectGo) return;
    if (auto* particles = mEffectGo->Get<engine::ParticleSystem>()) mDuration = particles->duration;
    mEffectGo->SetActive(false);
}

bool ExplosionNode::IsPositiveCollider(const engine::Collider& collider) {
    const CActorObject* actor = ActorOf(collider.Owner());
    return actor && actor == MainPlayer();
}

void ExplosionNode::OnTriggerEnter(engine::Collider& other) {
    if (!IsPositiveCollider(other)) return;
    if (mEffectGo) mEffectGo->SetActive(true);
    if (mEnterCallback) mEnterCallback(mIndex, mDuration);
}

void ExplosionNode::OnTriggerLeave(engine::Collider& other) {
    if (!IsPositiveCollider(other)) return;
    if (mEffectGo) mEffectGo->SetActive(false);
    if (mExitCallback) mExitCallback(mIndex);
}

void ExplosionNode::Describe(engine::TypeBuilder<ExplosionNode>& type) { type.Field<&ExplosionNode::mEffectGo>(); }

void ExplosionMgr::OnCreated() {
    const engine::Ref<ExplosionMgr> self = this;
    int index = 0;
    // Goes over a copy of the child list; the position in it becomes the index that the callbacks
    // pass on.
    for (engine::Node* child : std::vector(GetNode().Children()))
        child->Owner().GetOrAdd<ExplosionNode>().Init(
            index++,
            [self](int entered, float time) {
                if (self) self->EnterNode(entered, time);
            },
            [self](int left) {
                if (self) self->ExitNode(left);
            });
}

void ExplosionMgr::EnterNode(int index, float time) {
    mEnterIndex = index;
    mDuration = time;
    // A new entry restarts the rhythm. With Delay 0.3 and an effect of 2 seconds, bobs are due
    // 0.3, 2.3 and 4.3 seconds after it.
    CancelCalls("DoShake");
    CallLater("DoShake", Delay, [this] { DoShake(); });
}

void ExplosionMgr::ExitNode(int index) {
    // Whoever steps from spot 0 into 1 before leaving 0 keeps the bobs of 1. A bob under way still
    // runs to its end.
    if (index == mEnterIndex) CancelCalls("DoShake");
}

void ExplosionMgr::DoShake() {
    if (mCameraBase.TakeForShake(true)) {
        mStartAniTime = engine::Now();
        CancelCalls("EndShake");
        CallLater("EndShake", mAniCurve.Length(), [this] { EndShake(); });
    }
    // Goes on even when the camera could not be taken, so the next turn tries again.
    CallLater("DoShake", mDuration, [this] { DoShake(); });
}

void ExplosionMgr::LateStep() { mCameraBase.Shake(mAniCurve.At(static_cast<float>(engine::Now() - mStartAniTime))); }

void ExplosionMgr::EndShake() {
    CancelCalls("EndShake");
    mCameraBase.GiveBack();
}

void ExplosionMgr::OnDisabled() {
    // Comes first, so that no further bob takes the camera after EndShake has given it back.
    CancelCalls("DoShake");
    EndShake();
}

void ExplosionMgr::Describe(engine::TypeBuilder<ExplosionMgr>& type) {
    type.Field<&ExplosionMgr::mAniCurve>().Field<&ExplosionMgr::Delay>();
}

}  // namespace Orvex
