#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// Where an element of a panel is drawn among the others: by its own canvas, or by its renderers.
class UISortingOrder final : public engine::Component {
public:
    static UISortingOrder& Get(engine::SceneObject& object);

    int m_Order = 0;
    bool m_IsUI = true;

    void SetOrder(int order, bool isUI);
    void OnStart() override { Apply(); }

    static void Describe(engine::TypeBuilder<UISortingOrder>& type);

private:
    void Apply();
};

}  // namespace Orvex
