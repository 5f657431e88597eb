#include "client/actors/spawn/ShowChanges.h"

#include <algorithm>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/spawn/ActorLoader.h"

namespace Orvex {

namespace {

void Clothes(CActorObject& actor, const BaseAttr& attr, int) {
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
void All(CActorObject& actor, const BaseAttr& attr, int) {
    Wing(actor, attr, 0);
    Clothes(actor, attr, 0);
    Weapon(actor, attr, 0);
}
void Wedding(CActorObject& actor, const BaseAttr& attr, int model) {
    if (model >= 1)
        actor.ChangeClothes(model);
    else
        Clothes(actor, attr, 0);
}
void Lord(CActorObject& actor, const BaseAttr&, int) {
    if (actor.mHealth) actor.mHealth->OnCreateHPBar(false);
}
template <auto change>
void Call(CActorObject& actor, const BaseAttr&, int value) {
    (actor.*change)(value);
}
void NoTitle(CActorObject& actor, const BaseAttr&, int) { actor.ChangeHeroTitle(0); }

struct Row {
    int type;
    int BaseAttr::* kept;  // null: not kept
    void (*show)(CActorObject&, const BaseAttr&, int value);
};
constexpr int noTitle = 9, transfer = 56;
constexpr Row rows[] = {
    {3, &BaseAttr::Dress, Clothes},
    {4, &BaseAttr::Weapon, Weapon},
    {6, nullptr, Call<&CActorObject::MountRide>},
    {8, &BaseAttr::HeroTitle, Call<&CActorObject::ChangeHeroTitle>},
    {noTitle, nullptr, NoTitle},
    {10, nullptr, Call<&CActorObject::ChangePKStatus>},
    {11, &BaseAttr::FashionWing, Wing},
    {12, &BaseAttr::FashionDress, Clothes},
    {13, &BaseAttr::FashionWeapon, Weapon},
    {14, &BaseAttr::ShenBing, SpecialWeapon},
    {15, &BaseAttr::Faction, Call<&CActorObject::ChangeFaction>},
    {19, &BaseAttr::Wing, Wing},
    {29, &BaseAttr::Footprints, Call<&CActorObject::FootPrintStye>},
    {30, &BaseAttr::FaBao, Call<&CActorObject::ChangeFaBao>},
    {35, &BaseAttr::mLordId, Lord},
    {42, &BaseAttr::MinglunID, Call<&CActorObject::ChangeMinglun>},
    {47, &BaseAttr::ZhenFa, Call<&CActorObject::ChangeZhenFa>},
    {51, &BaseAttr::FashionState, All},
    {52, &BaseAttr::EquipStarMin, Clothes},
    {54, &BaseAttr::LordSuitId, Call<&CActorObject::ChangeLord>},
    {55, &BaseAttr::WeddingId, Wedding},
};

const Row* Find(int type) {
    auto found = std::ranges::find(rows, type, &Row::type);
    return found == std::end(rows) ? nullptr : found;
}

}  // namespace

void KeepShowChange(BaseAttr& attr, int type, int value) {
    if (type == noTitle) attr.HeroTitle = 0;
    if (type == transfer) attr.TransferLevel = BaseAttr::GetTransferLevel(value);
    if (const Row* row = Find(type); row && row->kept) attr.*row->kept = value;
}

void ApplyShowChange(CActorObject& actor, int type, int value) {
    auto attr = actor.m_BaseAttr;
    if (!attr) return;
    KeepShowChange(*attr, type, value);
    if (const Row* row = Find(type)) row->show(actor, *attr, value);
}

}  // namespace Orvex
