#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "engine/core/Describe.h"

namespace Orvex {

void CActorObject::ChangeWeapon(int) {}
void CActorObject::ChangeWing(int) {}
void CActorObject::ChangeClothes(int) {}
void CActorObject::ChangeFaBao(int) {}
void CActorObject::ChangeLord(int) {}
void CActorObject::ChangeMinglun(int) {}
void CActorObject::ChangeZhenFa(int) {}
void CActorObject::FootPrintStye(int) {}
void CActorObject::LoadFootPrint() {}

void CActorObject::ChangeHeroTitle(int id) {
    if (mVisiable && mHealth) mHealth->OnHeroTitleChange(id);
}
void CActorObject::ChangeFaction(int iCamp) {
    if (mHealth) mHealth->OnChangeFaction(iCamp);
}
void CActorObject::ChangeMonsterBelong(int nBelongType, int64_t nBelongID) {
    if (mHealth) mHealth->OnChangeBelong(nBelongType, nBelongID);
}

void CActorObject::DescribeLooks(engine::TypeBuilder<CActorObject>&) {}

}  // namespace Orvex
