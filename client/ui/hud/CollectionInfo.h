#pragma once

#include <string>

#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"
#include "engine/ui/Text.h"

namespace Orvex {

/// The name over a thing that players gather.
class CollectionInfo final : public engine::Component {
public:
    // Set by the template.

    engine::Ref<engine::Text> NameText;
    engine::Ref<engine::RectNode> NameRT;  // the plate of the name; hidden behind a panel

    /// With the thing's own name.
    void Init(engine::SceneObject* owner);
    void Init(engine::SceneObject* owner, const std::string& name);
    /// Follows the thing's child of that name, or the thing itself.
    void SetBindNode(engine::SceneObject* owner, const std::string& name);

    void FollowStep() override;
    static void Describe(engine::TypeBuilder<CollectionInfo>& type);

private:
    engine::LifeRef<engine::Node> BindNode;
};

}  // namespace Orvex
