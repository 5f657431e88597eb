#pragma once

#include <string>

#include "client/core/GameEvent.h"
#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace Orvex {

class PanelBase;

/// Marks a part of a panel that the tutorial may point at, and tells it when the part comes, goes and is clicked.
class GuideElement final : public engine::Component {
public:
    std::string Name;  // empty: the object's own

    /// The one it lies in; null outside any.
    PanelBase* Panel();
    /// Its button calls this, and who takes taps without one.
    void OnButtonClick();
    /// In the panel's own space.
    engine::Vec3 GetPosition();

    void OnCreated() override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<GuideElement>& type);

private:
    void Tell(GameEvent event, int value);

    engine::Ref<PanelBase> m_Panel;
};

}  // namespace Orvex
