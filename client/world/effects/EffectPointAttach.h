#pragma once

#include "engine/core/SceneObject.h"

namespace Orvex {

/// The nodes of a body that parts of effects can hang on.
enum AttachPoint : int {
    E_None,
    E_Foot_L,
    E_Foot_R,
    E_Hand_L,
    E_Hand_R,
    E_Hand_R01,
    E_Hand_R02,
    E_head,
    E_Shoulder_L,
    E_Shoulder_R,
    E_back,
    E_Spine,
    E_top,
    E_Hand_L01,
    E_Hand_L02,
    E_head01,
};

/// On a part of an effect: the node that it belongs to. Skills and states put the part there themselves; elsewhere it
/// follows the node of the body that the effect hangs in.
class EffectPointAttach final : public engine::Component {
public:
    void Init(bool setFxMakerEditor) { m_isFxMakerEditor = setFxMakerEditor; }
    /// Of the node; empty without a point.
    std::string PointName() const;

    AttachPoint m_attachPointEnum = E_None;
    bool m_isFxMakerEditor = true;  // follows by itself

    void OnStart() override;
    void LateStep() override;
    static void Describe(engine::TypeBuilder<EffectPointAttach>& type);

private:
    engine::Ref<engine::Node> m_point;
};

}  // namespace Orvex
