#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/render/Renderer.h"

namespace Orvex {

/// Gives the renderer of its object simpler materials while the quality is low.
class MaterialQuality final : public engine::Component {
public:
    using Materials = std::vector<engine::AssetPtr<engine::Material>>;

    /// The renderer's current materials are its own from now on.
    void Capture();
    void Set();
    /// All that there are follow the quality as it is now.
    static void OnChange();

    engine::Ref<engine::Renderer> theRnd;
    Materials mats;        // for the low quality; none: nothing changes
    Materials originList;  // the renderer's own

    void OnCreated() override;
    void OnEnabled() override { Set(); }
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<MaterialQuality>& type);

private:
    inline static std::vector<engine::Ref<MaterialQuality>> list;
};

}  // namespace Orvex
