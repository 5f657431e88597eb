#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"

/// The life of an effect out of GameObjectPoolMgr: components on the templates of effects.
namespace Orvex {

/// Keeps an effect at an object, and gives it back after a time.
class EffectAttachPool final : public engine::Component {
public:
    /// For `destoryTime`: the effect stays until somebody ends it.
    static constexpr float Forever = 100000;

    /// Places the effect at the object, with its rotation when it is to follow it. Without an object it stays where it
    /// is.
    void Init(engine::SceneObject* attachObj, float destoryTime, bool isSyncTransform);
    /// Always takes the object's rotation.
    void InitRemain(engine::SceneObject* attachObj, float destoryTime, bool isSyncTransform);
    /// The effect stays where it is, and its time runs on.
    void DetachObject() { m_attachObject = nullptr; }
    void DestoryObject();
    void AutoDestoryObject() { DestoryObject(); }

    // Until the effect is given back; then the template's own values hold again.
    bool FollowRotation = true;
    engine::Vec3 Offset{0};  // in the world

    void OnCreated() override;
    void OnEnabled() override;
    void LateStep() override;
    static void Describe(engine::TypeBuilder<EffectAttachPool>& type);

private:
    void Attach(engine::SceneObject* attachObj, float destoryTime, bool isSyncTransform, bool takesRotation);

    engine::LifeRef<engine::SceneObject> m_attachObject;
    bool m_isSyncTransform = false;
    bool m_authoredRotation = true;
    engine::Vec3 m_authoredOffset{0};
    engine::LifeRef<engine::SceneObject> m_use;  // of this effect: for which the fields are set
};

/// Places an effect, and gives it back after a time.
class EffectDestroyPool final : public engine::Component {
public:
    void Init(float pos_x, float pos_y, float pos_z, float destoryTime);
    void AutoDestory();
};

/// Shows fresh copies of its children at each use of the effect, so that no trail leads from its last place to the new
/// one.
class TrailRenderPool final : public engine::Component {
public:
    void OnCreated() override;
    void OnEnabled() override;

private:
    std::vector<engine::Ref<engine::SceneObject>> tranOld, tranNew;
};

}  // namespace Orvex
