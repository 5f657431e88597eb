/*
 * Turns a change number and its value into stored data and a new look. A table gives for each
 * number the attribute to keep, the field of the entry record and the function that shows it; the
 * few numbers that do not fit it are handled by name in the two KeepShowChange functions.
 * ApplyShowChange stores before it shows, because functions such as Clothes take the new look from
 * the attributes and ignore the value passed.
 */
#include "client/actors/spawn/ShowChanges.h"

#include <algorithm>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/net/records/Scene.h"

namespace Orvex {

namespace {

void Clothes(CActorObject& actor, const BaseAttr& attr, int) {
    // A nonzero FashionState hides fashion: with state 1 and FashionDress 30, 0 is passed on and
    // the choice is left to the other arguments. Weapon and Wing do the same.
    int fashion = attr.FashionState ? 0 : attr.FashionDress;
    actor.ChangeClothes(ActorLoader::GetClothesModelID(fashion, attr.Dress, attr.Prof(), attr.EquipStarMin));
}
void Weapon(CActorObject& actor, const BaseAttr& attr, int) {
    int fashion = attr.FashionState ? 0 : attr.FashionWeapon;
    actor.ChangeWeapon(ActorLoader::GetWeaponModelID(fashion, attr.ShenBing, attr.Weapon, attr.Prof()));
}
void SpecialWeapon(CActorObject& actor, const BaseAttr& attr, int) {
    // The fashion weapon stays before it, also when fashion is hidden.
    actor.ChangeWeapon(ActorLoader::GetWeaponModelID(attr.FashionWeapon, attr.ShenBing, attr.Weapon, attr.Prof()));
}
void Wing(CActorObject& actor, const BaseAttr& attr, int) {
    int fashion = attr.FashionState ? 0 : attr.FashionWing;
    actor.ChangeWing(ActorLoader::GetWingModelID(fashion, attr.Wing, attr.Prof()));
}
// For a change of FashionState, on which all three looks depend.
void All(CActorObject& actor, const BaseAttr& attr, int) {
    Wing(actor, attr, 0);
    Clothes(actor, attr, 0);
    Weapon(actor, attr, 0);
}
void Wedding(CActorObject& actor, const BaseAttr& attr, int model) {
    // The value is itself a model ID; 0 or less ends the wedding look and brings back the clothes
    // by the attributes.
    if (model >= 1)
        actor.ChangeClothes(model);
    else
        Clothes(actor, attr, 0);
}
void Lord(CActorObject& actor, const BaseAttr&, int) {
    if (actor.mHealth) actor.mHealth->OnCreateHPBar(false);
}
// Fits an actor's method to the signature of Row::show. Each method gives its own plain function,
// so the table can be constexpr.
template <auto change>
void Call(CActorObject& actor, const BaseAttr&, int value) {
    (actor.*change)(value);
}
void NoTitle(CActorObject& actor, const BaseAttr&, int) { actor.ChangeHeroTitle(0); }

using Human = MsgData_sSceneObjectEnterHuman;

// The member pointers let one line of code write whichever field a row names, in any BaseAttr or
// record.
struct Row {
    int type;
    int BaseAttr::* kept;   // null: not kept
    int32_t Human::* told;  // at the player's entry; null: not there, or below
    void (*show)(CActorObject&, const BaseAttr&, int value);
};
// These numbers need steps outside the table. 56 has no row at all: it changes the stored transfer
// level and shows nothing.
constexpr int title = 8, noTitle = 9, pkStatus = 10, faction = 15, transfer = 56;
constexpr Row rows[] = {
    {3, &BaseAttr::Dress, &Human::Dress, Clothes},
    {4, &BaseAttr::Weapon, &Human::Weapon, Weapon},
    {6, nullptr, &Human::Ride, Call<&CActorObject::MountRide>},
    {title, &BaseAttr::HeroTitle, nullptr, Call<&CActorObject::ChangeHeroTitle>},
    {noTitle, nullptr, nullptr, NoTitle},
    {pkStatus, nullptr, nullptr, Call<&CActorObject::ChangePKStatus>},
    {11, &BaseAttr::FashionWing, &Human::FashionWing, Wing},
    {12, &BaseAttr::FashionDress, &Human::FashionDress, Clothes},
    {13, &BaseAttr::FashionWeapon, &Human::FashionWeapon, Weapon},
    {14, &BaseAttr::ShenBing, &Human::ShenBin, SpecialWeapon},
    {faction, &BaseAttr::Faction, nullptr, Call<&CActorObject::ChangeFaction>},
    {19, &BaseAttr::Wing, &Human::Wing, Wing},
    {29, &BaseAttr::Footprints, &Human::Footprints, Call<&CActorObject::FootPrintStye>},
    {30, &BaseAttr::FaBao, &Human::MagicKey, Call<&CActorObject::ChangeFaBao>},
    {35, &BaseAttr::mLordId, &Human::GuanZhi, Lord},
    {42, &BaseAttr::MinglunID, &Human::MingLun, Call<&CActorObject::ChangeMinglun>},
    {47, &BaseAttr::ZhenFa, &Human::ZhenfaId, Call<&CActorObject::ChangeZhenFa>},
    {51, &BaseAttr::FashionState, &Human::FashionState, All},
    {52, &BaseAttr::EquipStarMin, &Human::EquipStarMin, Clothes},
    {54, &BaseAttr::LordSuitId, &Human::LordSuitId, Call<&CActorObject::ChangeLord>},
    {55, &BaseAttr::WeddingId, &Human::WeddingId, Wedding},
};

const Row* Find(int type) {
    auto found = std::ranges::find(rows, type, &Row::type);
    return found == std::end(rows) ? nullptr : found;
}

}  // namespace

void KeepShowChange(BaseAttr& attr, int type, int value) {
    if (type == noTitle) attr.HeroTitle = 0;
    // The value is not stored as it comes but converted to a level first.
    if (type == transfer) attr.TransferLevel = BaseAttr::GetTransferLevel(value);
    // For 9 the row keeps nothing, so the title stays at the 0 set above.
    if (const Row* row = Find(type); row && row->kept) attr.*row->kept = value;
}

void KeepShowChange(Human& record, int type, int value) {
    // Number 8 with value 5 makes the first title 5; number 9 makes it 0 whatever the value.
    if (type == title || type == noTitle) record.Title[0] = type == title ? value : 0;
    // This field and Faction take only the low eight bits, so values from 0 to 255 survive;
    // int32_t pointers in the table could not reach them.
    if (type == pkStatus) record.PKStatus = static_cast<uint8_t>(value);
    if (type == faction) record.Faction = static_cast<uint8_t>(value);
    if (const Row* row = Find(type); row && row->told) record.*row->told = value;
}

void ApplyShowChange(CActorObject& actor, int type, int value) {
    auto attr = actor.m_BaseAttr;
    // Without attributes nothing is stored or shown, since the show functions need them.
    if (!attr) return;
    KeepShowChange(*attr, type, value);
    if (const Row* row = Find(type)) row->show(actor, *attr, value);
}

}  // namespace Orvex
