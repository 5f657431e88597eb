/*
 * Turns changes of one actor into events about its HP bar and reads the bar's figures straight
 * from the actor. No figures are stored here, so they follow the actor's attributes, with
 * fallbacks once the actor or its attributes are gone. The only state of its own is a countdown:
 * ShowHPBar raises it, Update runs it down, and while it lasts only a forced removal takes the bar
 * away.
 */
#include "client/actors/entity/PlayerHP.h"

#include <algorithm>
#include <concepts>

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

/// Every event carries the bar's model; `fill` adds the rest.
template <std::invocable<EventParameter&> Fill>
void Tell(PlayerHP& bar, GameEvent ge, Fill fill) {
    EventParameterPtr parameter = EventParameter::Get();
    // This needs the bar to be owned by a shared_ptr already; otherwise shared_from_this throws,
    // so no event can be raised from the constructor.
    parameter->objParameter = bar.shared_from_this();
    fill(*parameter);
    Raise(ge, parameter);
}
void Tell(PlayerHP& bar, GameEvent ge, int value = 0) {
    Tell(bar, ge, [value](EventParameter& parameter) { parameter.intParameter = value; });
}

}  // namespace

PlayerHP::PlayerHP(CActorObject& actor) : mActor(actor) {}

CActorObject* PlayerHP::Actor() const { return mActor.Get(); }
ActorType PlayerHP::ActorType() const { return mActor ? mActor->m_ActorType : AT_NONE; }
int64_t PlayerHP::MaxHp() const { return mActor && mActor->m_BaseAttr ? mActor->m_BaseAttr->MaxHP() : 0; }
int64_t PlayerHP::CurHp() const { return mActor && mActor->m_BaseAttr ? mActor->m_BaseAttr->CurHP() : 0; }

float PlayerHP::HPProgress() const {
    int64_t most = MaxHp();
    // Both are cast before dividing: 30 of 120 gives 0.25, where whole numbers would give 0.
    return most < 1 ? 1 : static_cast<float>(CurHp()) / static_cast<float>(most);
}

void PlayerHP::OnCreateHPBar(bool bossNormalHP) { Tell(*this, GE_HPBAR_CREATE, bossNormalHP); }

void PlayerHP::ShowHPBar(float duration) {
    // A shorter request does not cut a longer one: 2 seconds asked with 5 left keeps 5. With no
    // time left, a duration of 0 raises no event.
    mHPBarHideCount = std::max(mHPBarHideCount, duration);
    if (mHPBarHideCount > 0) OnCreateHPBar(false);
}

void PlayerHP::OnRemoveHPBar(bool force) {
    if (!force && mHPBarHideCount > 0) return;
    mHPBarHideCount = 0;
    Tell(*this, GE_HPBAR_DESTORY, force);
}

void PlayerHP::OnHPChange() { Tell(*this, GE_HPBAR_UPDATE); }
// A new level raises the create event again, with 0 as its value, not the update event.
void PlayerHP::OnHPLevelChange() { Tell(*this, GE_HPBAR_CREATE); }
void PlayerHP::OnPetLevelChange() { Tell(*this, GE_PET_LEVEL_UPDATE); }
void PlayerHP::OnPKModeStatus() { Tell(*this, GE_HPBAR_PKSTATUS); }
void PlayerHP::OnHeroTitleChange(int titleId) { Tell(*this, GE_CC_ChangeHeroTitle, titleId); }
void PlayerHP::OnChangeFaction(int iCamp) { Tell(*this, GE_CC_ChangeFacion, iCamp); }

void PlayerHP::OnNodeChange(engine::SceneObject& owner, const std::string& name) {
    Tell(*this, GE_HPBAR_CHANGENODE, [&](EventParameter& parameter) {
        parameter.goParameter = owner;
        parameter.stringParameter = name;
    });
}

void PlayerHP::OnChangeBelong(int nBelongType, int64_t nBelongID) {
    Tell(*this, GE_CC_ChangeBelong, [=](EventParameter& parameter) {
        parameter.intParameter = nBelongType;
        parameter.longParameter = nBelongID;
    });
}

void PlayerHP::Update(float dt) {
    if (mHPBarHideCount <= 0) return;
    mHPBarHideCount -= dt;
    if (mHPBarHideCount > 0) return;
    // The rest may have gone below 0, so it is set back to mean no countdown.
    mHPBarHideCount = 0;
    CPlayerObject* player = MainPlayer();
    // The selected target keeps its bar, but with the countdown at 0 a later unforced removal
    // succeeds.
    if (!player || player->m_SelectTargetObject != mActor) OnRemoveHPBar(false);
}

void PlayerHP::Describe(engine::TypeBuilder<PlayerHP>& type) {
    type.Method<&PlayerHP::ShowHPBar>()
        .Property<&PlayerHP::Actor>()
        .Property<&PlayerHP::ActorType>()
        .Property<&PlayerHP::MaxHp>()
        .Property<&PlayerHP::CurHp>()
        .Property<&PlayerHP::HPProgress>();
}

}  // namespace Orvex
