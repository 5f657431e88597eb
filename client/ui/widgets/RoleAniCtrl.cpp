/*
 * Keeps one of several objects visible: the current one is switched off before the index changes,
 * and the new one is switched on after it.
 */
#include "client/ui/widgets/RoleAniCtrl.h"

#include "engine/core/Describe.h"

namespace Orvex {

void RoleAniCtrl::SetShown(bool shown) {
    auto& object = mCurIndex < 0 ? mDefaultGo : mAnimationGo.at(static_cast<size_t>(mCurIndex));
    if (object) object->SetActive(shown);
}

void RoleAniCtrl::ShowAnimation(int index) {
    SetShown(false);
    // An index outside the list, such as 3 with three objects, becomes -1.
    mCurIndex = index >= 0 && index < static_cast<int>(mAnimationGo.size()) ? index : -1;
    SetShown(true);
}

void RoleAniCtrl::Describe(engine::TypeBuilder<RoleAniCtrl>& type) {
    type.Field<&RoleAniCtrl::mAnimationGo>()
        .Field<&RoleAniCtrl::mDefaultGo>()
        .Property<&RoleAniCtrl::Instance>()
        .Method<&RoleAniCtrl::ShowAnimation>();
}

}  // namespace Orvex
