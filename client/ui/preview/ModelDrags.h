#pragma once

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Pointer.h"

/// On the element of a panel that shows a model which all panels share: a drag turns it.
namespace Orvex {

/// Shows the picture of PlayerModelShowInfo, and turns its model.
class PlayerModelDragInfo final : public engine::Component {
public:
    bool IsOther = false;  // without a meaning here

    void OnCreated() override;
    void OnEnabled() override;
    static void Describe(engine::TypeBuilder<PlayerModelDragInfo>& type);
};

/// The panel shows the picture itself.
class PlayerModelDrag final : public engine::Component {
public:
    bool IsOther = false;  // it turns the model of OtherPlayerModelShow

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<PlayerModelDrag>& type);
};

/// Shows the picture of RideModelShow; a tap lets the mount move.
class RideModelDrag final : public engine::Component {
public:
    void OnDragEvent(engine::SceneObject* go, const engine::PointerEvent& data);
    void OnDropEvent(engine::SceneObject* go) { OnClick(go); }
    void OnClick(engine::SceneObject* go);

    void OnCreated() override;
    void OnEnabled() override;
    static void Describe(engine::TypeBuilder<RideModelDrag>& type);
};

}  // namespace Orvex
