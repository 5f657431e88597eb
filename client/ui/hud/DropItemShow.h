#pragma once

#include <string>

#include "engine/core/SceneObject.h"
#include "engine/ui/Image.h"

namespace Orvex {

enum DROP_TYPE : int { DROPTYPE_GOLD, DROPTYPE_COMMON };

/// A thing that lies on the ground: first its child "fallObj" is seen, then "dropItem" and its name, and a little later
/// it can be picked up.
class DropItemShow final : public engine::Component {
public:
    bool CanPick = false;

    /// By who has placed it.
    void Init(DROP_TYPE type, const std::string& name, int number, const std::string& icon, int itemQuality);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void FollowStep() override;
    static void Describe(engine::TypeBuilder<DropItemShow>& type);

private:
    void Show(bool isFalling);
    void PlayStayEfxObj();

    engine::Ref<engine::SceneObject> mFallTran, mStayTran;
    engine::Ref<engine::Image> mItemImage;
    DROP_TYPE itemType = DROPTYPE_GOLD;
    int count = 0;
    std::string itemName;
    int quality = -1;  // -1: not set
};

}  // namespace Orvex
