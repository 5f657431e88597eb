/*
 * Chooses the models for what the role wears and takes in the server's changes of look. Each
 * getter hands ActorLoader the fashion piece, the equipment and the job, so a change in the
 * attributes shows at the next call.
 */
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ShowChanges.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/items/EquipDataMgr.h"
#include "client/features/player/PlayerData.h"

namespace Orvex {

namespace {

/// None while the player hides what is worn over the equipment.
int Seen(const BaseAttr& attr, int fashion) { return attr.FashionState ? 0 : fashion; }

}  // namespace

// A fashion dress 12 is passed on as 12 while FashionState is 0, and as 0 otherwise.
int PlayerData::GetDressModelID() {
    return ActorLoader::GetClothesModelID(Seen(mBasicAttr, mBasicAttr.FashionDress), mBasicAttr.Dress,
                                          mBasicAttr.Prof(), EquipDataMgr::Instance().selectstar);
}
int PlayerData::GetWeaponModelID() {
    // The special weapon does not go through Seen, so hiding the fashion leaves it in place.
    return ActorLoader::GetWeaponModelID(Seen(mBasicAttr, mBasicAttr.FashionWeapon), ShenBingId, mBasicAttr.Weapon,
                                         mBasicAttr.Prof());
}
int PlayerData::GetWingModelID() {
    return ActorLoader::GetWingModelID(Seen(mBasicAttr, mBasicAttr.FashionWing), mBasicAttr.Wing, mBasicAttr.Prof());
}

void PlayerData::OnShowChanged(int type, int value) {
    constexpr int title = 8, noTitle = 9, pkState = 10, specialWeapon = 14, fashionState = 51;
    // Other messages bring the role's own title and special weapon.
    if (type == title || type == noTitle || type == specialWeapon) return;
    // CurPKState lies outside BaseAttr, so it is set here besides the general record.
    if (type == pkState) CurPKState = static_cast<PKStateType>(value);
    KeepShowChange(mBasicAttr, type, value);
    if (type == fashionState) Raise(GE_FASHION_STATE);
}

}  // namespace Orvex
