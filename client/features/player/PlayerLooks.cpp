#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ShowChanges.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/EquipDataMgr.h"
#include "client/features/player/PlayerData.h"

namespace Orvex {

int PlayerData::GetDressModelID() {
    return ActorLoader::GetClothesModelID(mBasicAttr.FashionDress, mBasicAttr.Dress, mBasicAttr.Prof(),
                                          EquipDataMgr::Instance().selectstar);
}
int PlayerData::GetWeaponModelID() {
    return ActorLoader::GetWeaponModelID(mBasicAttr.FashionWeapon, mBasicAttr.ShenBing, mBasicAttr.Weapon,
                                         mBasicAttr.Prof());
}
int PlayerData::GetWingModelID() {
    return ActorLoader::GetWingModelID(mBasicAttr.FashionState ? 0 : mBasicAttr.FashionWing, mBasicAttr.Wing,
                                       mBasicAttr.Prof());
}

void PlayerData::OnShowChanged(int type, int value) {
    constexpr int specialWeapon = 14, fashionState = 51;
    if (type == specialWeapon) return;  // another message brings the role's own
    KeepShowChange(mBasicAttr, type, value);
    if (type == fashionState) Raise(GE_FASHION_STATE);
}

}  // namespace Orvex
