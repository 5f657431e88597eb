/*
 * Independent components that the object of an effect can carry; they share no state and act on
 * their own object or the tree below it. Some do their work once at the start, others in each
 * step. Those that end an effect use delayed calls with a name, so that a new Init can replace the
 * pending one.
 */
#include "client/world/effects/SmallEffects.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/render/ParticleSystem.h"
#include "engine/ui/ScrollView.h"

namespace Orvex {

using engine::Node;

void EffectAttach::Init(engine::SceneObject& attachObj, float destoryTime, bool isSyncTransform) {
    m_attachObject = attachObj;
    m_isSyncTransform = isSyncTransform;
    const Node& target = attachObj.GetNode();
    GetNode().SetPosition(target.Position());
    // Without following, the effect stands unrotated instead of taking the target's rotation once.
    GetNode().SetRotation(isSyncTransform ? target.Rotation() : engine::noRotation);
    // Init may come again on the same effect, and the newest time counts: 5 seconds, then 4 given
    // 3 seconds later, ends it at 7 and not at 5.
    CancelCalls("AutoDestoryObject");
    CallLater("AutoDestoryObject", destoryTime, [this] { AutoDestoryObject(); });
}

void EffectAttach::LateStep() {
    // Once the target is gone or detached, the effect keeps the last place it was given.
    if (!m_isSyncTransform || !m_attachObject) return;
    GetNode().SetPosition(m_attachObject->GetNode().Position());
    GetNode().SetRotation(m_attachObject->GetNode().Rotation());
}

void EffectAttach::DestoryObject() { engine::Destroy(Owner()); }

void EffectAttach::AutoDestoryObject() {
    // Scripts can call this before the time is up; the pending call must not come as well.
    CancelCalls("AutoDestoryObject");
    DestoryObject();
}

void EffectAttach::Describe(engine::TypeBuilder<EffectAttach>& type) {
    type.Method<&EffectAttach::Init>()
        .Method<&EffectAttach::DetachObject>()
        .Method<&EffectAttach::DestoryObject>()
        .Method<&EffectAttach::AutoDestoryObject>();
}

void EffectDestroy::Init(engine::Vec3 pos, float destoryTime) {
    GetNode().SetPosition(pos);
    // Drops the call of an earlier Init, which would otherwise end the effect at the old time.
    CancelCalls("AutoDestory");
    CallLater("AutoDestory", destoryTime, [this] { AutoDestory(); });
}

void EffectDestroy::AutoDestory() { engine::Destroy(Owner()); }

void EffectDestroy::Describe(engine::TypeBuilder<EffectDestroy>& type) {
    type.Method<&EffectDestroy::AttachGo>().Method<&EffectDestroy::Init>().Method<&EffectDestroy::AutoDestory>();
}

void ParAniPlay::Play(bool loops) {
    for (auto* particles : Owner().GetInTree<engine::ParticleSystem>(true)) {
        particles->loops = loops;
        particles->Play();
    }
    // Every state has a wrap mode of its own, so all are set before Play, whichever clip it
    // starts.
    for (auto* clips : Owner().GetInTree<engine::ClipPlayer>(true)) {
        for (const std::string& name : clips->Names())
            clips->State(name)->wrapMode = loops ? engine::WrapMode::Loop : engine::WrapMode::Once;
        clips->Play();
    }
}

void ParAniPlay::Describe(engine::TypeBuilder<ParAniPlay>& type) {
    type.Method<&ParAniPlay::PlayOnce>().Method<&ParAniPlay::PlayLoop>();
}

void EffectScrollRect::OnStart() {
    const auto* list = Owner().GetInParents<engine::ScrollView>();
    if (!list || !list->Owner().GetRect()) return;
    const std::vector<engine::Vec3> corners = list->Owner().GetRect()->WorldCorners();
    // Corners 0 and 2 lie diagonally opposite, so together they give both ranges. They are read
    // once in world space; a list that moves later leaves the limits behind.
    const engine::Vec3 least = corners[0], most = corners[2];
    for (auto* renderer : Owner().GetInTree<engine::Renderer>(true)) {
        const auto material = renderer->OwnMaterial();
        if (!material) continue;
        material->SetFloat("_MinX", least.x);
        material->SetFloat("_MinY", least.y);
        material->SetFloat("_MaxX", most.x);
        material->SetFloat("_MaxY", most.y);
    }
}

void Delay::FrameStep() {
    // Showing the object lets this step run again. Without the test it would hide itself anew each
    // time.
    if (m_life) return;
    m_life = Owner();
    Owner().SetActive(false);
    // The call has to arrive while the object is inactive, since nothing else here shows it again.
    CallLater("Show", delayTime, [this] { Owner().SetActive(true); });
}

void Delay::Describe(engine::TypeBuilder<Delay>& type) { type.Field<&Delay::delayTime>(); }

void RendererQueueEdit::OnStart() {
    auto* renderer = Owner().Get<engine::Renderer>();
    if (!renderer) return;
    for (const auto& material : renderer->OwnMaterials())
        if (material) material->SetQueue(RenderQueue);
}

void RendererQueueEdit::Describe(engine::TypeBuilder<RendererQueueEdit>& type) {
    type.Field<&RendererQueueEdit::RenderQueue>();
}

void RotateThis::FixedStep() {
    // Multiplying on the right turns about the object's own axes. A speed of 90 and a delta of
    // 0.02 give 1.8 degrees a step.
    if (isRoll)
        GetNode().SetLocalRotation(GetNode().LocalRotation() *
                                   engine::FromEuler(speed * engine::World::Current().time.delta));
}

void RotateThis::Describe(engine::TypeBuilder<RotateThis>& type) {
    type.Field<&RotateThis::speed>().Field<&RotateThis::isRoll>();
}

}  // namespace Orvex
