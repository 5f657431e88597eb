/*
 * Keeps the skill bar in step with the player: which of two rows is in place, which skills the
 * buttons carry and which are still locked. It listens to events only while it is enabled. A
 * change of shape swaps the rows, an upgrade binds the skills again, a new level may announce an
 * opening, and a changed skill list starts the full refresh. That refresh has a fixed order: reset
 * the buttons, have the player bind them, then set the opening levels. The reset takes skills away
 * and locks, so it can't come later.
 */
#include "client/ui/input/SkillUIParentImpl.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/states/TranformMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDataConfig.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/ui/input/SkillButtonImpl.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/core/Describe.h"
#include "engine/ui/Button.h"

namespace Orvex {

namespace {

constexpr GameEvent heard[] = {GE_SC_CHANGE_BEGIN, GE_SC_CHANGE_END, GE_SKILL_LIST,
                               GE_SKILL_ADD,       GE_SKILL_UPGRADE, GE_PLAYER_LV};
constexpr const char* openingDialog = "UISkillOpenTips";

/// The levels that open the buttons of `SkillButton`; there may be fewer than buttons.
const std::vector<int>& OpeningLevels() {
    return ConfigDataMgr::Instance().Skill().GetSkillLockLevel(PlayerData::Instance().Attr().Prof());
}

}  // namespace

void SkillUIParentImpl::OnStart() {
    engine::Node* attack = GetNode().DeepFindChild("AttackBtn");
    if (auto* button = attack ? attack->Owner().Get<engine::Button>() : nullptr)
        button->onClick.Add(engine::Delegate<void()>::Of<&SkillUIParentImpl::OnAttack>(this));
}

void SkillUIParentImpl::OnAttack() {
    constexpr float reach = 10;
    CoreEntry::gActorMgr()->AutoSelectTarget(reach);
}

void SkillUIParentImpl::OnEnabled() {
    // The buttons have to be there first.
    CallLater("delayInit", 0.001f, [this] { delayInit(); });
    // Placed at once, since the shape may have changed while nothing was listening.
    PlaceRows();
    for (GameEvent ge : heard)
        CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&SkillUIParentImpl::OnEvent>(this), true);
}

void SkillUIParentImpl::OnDisabled() {
    auto events = CoreEntry::gEventMgr();
    if (!events) return;  // the world ends
    for (GameEvent ge : heard) events->RemoveListener(ge, EventFunction::Of<&SkillUIParentImpl::OnEvent>(this));
}

void SkillUIParentImpl::OnEvent(GameEvent ge, EventParameter* parameter) {
    switch (ge) {
        case GE_SC_CHANGE_BEGIN:
        case GE_SC_CHANGE_END:
            // The ID is compared so that another player's change of shape doesn't move these rows.
            if (const CPlayerObject* player = MainPlayer();
                player && parameter && player->serverID == parameter->longParameter)
                PlaceRows();
            break;
        case GE_SKILL_UPGRADE:
            // The buttons keep their levels here, so neither a reset nor new locks are needed.
            Rebind();
            break;
        case GE_PLAYER_LV:
            if (parameter) AnnounceOpening(parameter->intParameter);
            break;
        // GE_SKILL_LIST and GE_SKILL_ADD: the set of skills may differ, so everything is built up
        // again.
        default:
            delayInit();
    }
}

void SkillUIParentImpl::PlaceRows() {
    // The row that isn't wanted is moved aside by 400 and not switched off. ResetInfo passes over
    // inactive buttons, so switching it off would keep the refresh from them.
    constexpr engine::Vec2 shown(0, 0), parked(400, 0);
    auto shapes = CoreEntry::gMorphMgr();
    const bool isTransformed = shapes && shapes->IsMorphing();
    if (SillUI) SillUI->SetAnchoredPosition(isTransformed ? parked : shown);
    if (SillUIHiti) SillUIHiti->SetAnchoredPosition(isTransformed ? shown : parked);
}

void SkillUIParentImpl::delayInit() {
    // Without a player nothing is reset, because nobody could bind the buttons again.
    if (!MainPlayer()) return;
    if (SkillCell_Morph) SkillCell_Morph->ResetInfo();
    for (const Button& button : std::vector(SkillHetiButton))
        if (button) button->ResetInfo();
    Rebind();
    ReBindLock();
}

void SkillUIParentImpl::Rebind() {
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    player->ReBindSkill();
    player->RebindSkillButton();
    if (auto casts = ModuleMgr::MM().GSkillCastMgr) casts->UpdateSkillCD();
}

void SkillUIParentImpl::ReBindLock() {
    const std::vector<int>& levels = OpeningLevels();
    const int level = PlayerData::Instance().Attr().Level();
    for (size_t i = 0; i < SkillButton.size(); ++i) {
        // With levels 1, 10 and 20 and a player at 12, the third button gets 20 and stays locked,
        // while the first two get 0 and open. A button beyond the end of the list gets 0 as well.
        const int opening = i < levels.size() ? levels[i] : 0;
        if (SkillButton[i]) SkillButton[i]->SetOpeningLevel(level < opening ? opening : 0);
    }
}

void SkillUIParentImpl::AnnounceOpening(int levelBefore) {
    const std::vector<int>& levels = OpeningLevels();
    const int level = PlayerData::Instance().Attr().Level();
    // Looks for the first level passed by this rise, above the old one and not above the new one.
    // From 9 to 12 with levels 1, 10 and 20 that is index 1; from 10 to 12 there is none, and
    // nothing is shown. A rise past several announces only the first, but ReBindLock opens them
    // all.
    size_t opened = 0;
    while (opened < levels.size() && !(levelBefore < levels[opened] && levels[opened] <= level)) ++opened;
    if (opened == levels.size()) return;
    Raise(GE_SHOW_BATTER);
    if (PanelBase* dialog = MainPanelMgr::Instance()->ShowDialog(openingDialog, true, 0))
        dialog->GetEnvTable().Get<engine::lua::Function<void(int)>>("ShowInfo")(static_cast<int>(opened));
    // Another opening during the wait starts it anew, so that the earlier call doesn't hide the
    // newer dialog too soon.
    CancelCalls("EndOpening");
    CallLater("EndOpening", delayTime, [this] {
        MainPanelMgr::Instance()->HideDialog(openingDialog, true);
        // The locks are set again only here, so the new button opens as the dialog goes, unless a
        // full refresh came first.
        ReBindLock();
    });
}

void SkillUIParentImpl::Describe(engine::TypeBuilder<SkillUIParentImpl>& type) {
    type.Field<&SkillUIParentImpl::SillUI>()
        .Field<&SkillUIParentImpl::SillUIHiti>()
        .Field<&SkillUIParentImpl::SkillButton>()
        .Field<&SkillUIParentImpl::SkillHetiButton>()
        .Field<&SkillUIParentImpl::SkillCell_Morph>()
        .Field<&SkillUIParentImpl::delayTime>();
}

}  // namespace Orvex
