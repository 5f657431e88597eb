/*
 * Runs one button of the skill bar: events bind a skill to it, presses become casts, and the cast
 * manager's cool-downs become a ring and a number. Bind stores the skill and its owner, then sets
 * icon, lock and level text from them. Press and Release keep two flags, which the late step reads
 * to cast again while the button is held. The same step copies begin and length of the cool-down
 * from the manager before UpdateCD draws it. ResetInfo takes the skill away, and nothing is cast
 * until the next Bind. The partner's button goes its own way in locking, counting and charging.
 */
#include "client/ui/input/SkillButtonImpl.h"

#include <cmath>

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/states/TranformMgr.h"
#include "client/assets/bundle/AtlasManager.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/MapDataConfig.h"
#include "client/config/SkillDataConfig.h"
#include "client/config/SkillRows.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/ui/input/UIEventListener.h"
#include "client/ui/panels/GuideElement.h"
#include "client/ui/panels/UITips.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Orvex {

namespace {

constexpr GameEvent heard[] = {GE_EU_ONSETSKILLID,        GE_EU_ONSKILLCOOLDOWN,          GE_EU_ONCANCELSKILLCOOL,
                               GE_EU_ONPRESS_SKILLBUTTON, GE_EU_ONPROCESSING_SKILLBUTTON, GE_EU_SKILL_UPDATEICON,
                               GE_SC_CHANGE_BEGIN};
enum Doc : int { DocFromLevel = 127, DocNotYet = 1502, DocNotOnThisMap = 1517 };

SkillCastMgr* Casts() { return ModuleMgr::MM().GSkillCastMgr.Get(); }
ConfigRow RowOf(int skill) { return ConfigDataMgr::Instance().Skill().GetSkillConfig(skill); }
// The manager counts in milliseconds: 20000 become 20 seconds. Without it the result is 0, and the
// whole cool-down counts as gathering strength.
float PartnerTime() {
    auto shapes = CoreEntry::gMorphMgr();
    return shapes ? static_cast<float>(shapes->MorphTime()) * 0.001f : 0;
}

template <class T>
void Show(const engine::Ref<T>& part, bool shown) {
    // A part that the button doesn't have is passed over. For a component its whole object is
    // switched, and IsLocked reads that state back.
    if (!part) return;
    if constexpr (std::is_same_v<T, engine::SceneObject>)
        part->SetActive(shown);
    else
        part->Owner().SetActive(shown);
}

}  // namespace

void SkillButtonImpl::OnCreated() {
    auto find = [this](const char* name) {
        engine::Node* node = GetNode().DeepFindChild(name);
        return node ? &node->Owner() : nullptr;
    };
    auto take = [&]<class T>(engine::Ref<T>& part, const char* name) {
        // A name that isn't found leaves the reference empty, so later uses have to reckon with
        // that.
        if (engine::SceneObject* object = find(name)) part = object->Get<T>();
    };
    take(m_TextCDCountDown, "Label_CD");
    take(m_OpenLevel, "OpenLevel");
    take(m_ImageDisable, "Image_Disable");
    take(m_ImageSkillIcon, "Image_SkillIcon");
    take(m_ImageCD, "Image_Cd");
    take(m_ImageBeautyLock, "ImageBeautyLock");
    BeautyEffect = find("CellEffect");
    CooolEffect = find("CooolEffect");
    for (const auto& part : {BeautyEffect, CooolEffect, EnergyBall}) Show(part, false);
    Show(m_ImageBeautyLock, false);
    // A skill slot starts locked, so that it casts nothing before a binding or an opening level
    // has set its state.
    if (IsSkillSlot() && m_ImageDisable) {
        SetLocked(true);
        Show(m_ImageSkillIcon, false);
    }

    UIEventListener& pointer = UIEventListener::Get(Owner());
    pointer.onPointerDown = {this, [this](SceneObject*) { Press(); }};
    pointer.onPointerUp = {this, [this](SceneObject*) { Release(); }};
    pointer.onPointerClick = {this, [this](SceneObject*) { OnClick(); }};
    pointer.onDragBegin = {this, [this](SceneObject*) { m_isDrag = true; }};
    pointer.onDragOut = {this, [this](SceneObject*) { m_isDrag = false; }};

    // The listeners stay from creation to destruction; switching the button off doesn't remove
    // them.
    for (GameEvent ge : heard)
        CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&SkillButtonImpl::OnEvent>(this), true);
}

void SkillButtonImpl::OnDestroyed() {
    auto events = CoreEntry::gEventMgr();
    if (!events) return;  // the world ends
    for (GameEvent ge : heard) events->RemoveListener(ge, EventFunction::Of<&SkillButtonImpl::OnEvent>(this));
}

// A press that was cut short when the button was switched off would otherwise go on casting once
// it is back.
void SkillButtonImpl::OnEnabled() { m_isPressed = m_isDrag = bCDCool = false; }

void SkillButtonImpl::OnStart() {
    if (!IsPartner()) ShowOverlay(false);
}

void SkillButtonImpl::SetOpeningLevel(int level) {
    // Kept as well as shown, because UpdateSkillIcon sets the lock anew from it at each binding.
    m_openingLevel = level;
    SetLocked(level != 0);
    if (level) ShowOverlay(false);
    ShowOpenLevel();
}

void SkillButtonImpl::SetLocked(bool locked) {
    Show(m_ImageDisable, locked);
    Show(m_OpenLevel, locked);
}
// The lock picture itself holds the state, so whoever switches its object locks or opens the
// button. Without that picture the button counts as open.
bool SkillButtonImpl::IsLocked() const { return m_ImageDisable && m_ImageDisable->Owner().IsActive(); }

void SkillButtonImpl::ResetInfo() {
    if (!Owner().IsActive()) return;
    bBeautyLock = false;
    strMapName.clear();
    // A map without a row leaves the partner allowed and the name empty.
    if (ConfigRow map = ConfigDataMgr::Instance().Map().GetMapConfig(MapMgr::Instance().EnterMapId)) {
        bBeautyLock = !map.Get<bool>("can_change");
        strMapName = map.Get<std::string>("name");
    }
    skillID = 0;
    Show(CooolEffect, false);
    Show(EnergyBall, false);
    SetLocked(true);
    Show(m_ImageSkillIcon, false);
    if (IsPartner()) Show(m_ImageBeautyLock, bBeautyLock);
}

void SkillButtonImpl::OnEvent(GameEvent ge, EventParameter* parameter) {
    if (ge == GE_EU_SKILL_UPDATEICON) return ShowIcon();
    if (!parameter) return;
    // The parameters change their meaning with the event: binding and press events carry the
    // button's number in the first, cool-down events carry skill and owner in the other two. Each
    // case therefore uses only the test that fits it.
    const bool isMine = parameter->intParameter == buttonindex;
    const bool isMySkill = parameter->intParameter1 == skillID && parameter->intParameter2 == m_nPlayerID;
    switch (ge) {
        case GE_EU_ONSETSKILLID:
            if (isMine) Bind(parameter->intParameter1, parameter->intParameter2);
            break;
        case GE_EU_ONSKILLCOOLDOWN:
            if (isMySkill)
                OnCoolDown(parameter->intParameter1, parameter->intParameter2);
            else
                OnGroupCoolDown(parameter->intParameter1, parameter->intParameter2);
            break;
        case GE_EU_ONCANCELSKILLCOOL:
            if (isMySkill) OnCancelCoolDown();
            break;
        case GE_EU_ONPRESS_SKILLBUTTON:
            // The flag is shared through the manager, so one press is taken by one button. It is
            // set before the lock is tested: a locked button uses up the press too.
            if (!isMine || Casts()->IsPressButtonHandled()) break;
            Casts()->SetPressButtonHandled(true);
            if (!IsLocked()) Casts()->CastSkill(skillID);
            break;
        case GE_EU_ONPROCESSING_SKILLBUTTON:
            if (!isMine) break;
            // Only a number that converts to true presses the button; anything else lets it go.
            parameter->objParameter.IsNumber() && parameter->objParameter.As<bool>() ? Press() : Release();
            break;
        // Of the events listened to, only GE_SC_CHANGE_BEGIN gets here. The length of the shape is
        // read again when it is the player's own change.
        default:
            if (IsPartner() && parameter->longParameter == RoleData::Instance().serverID)
                BeautyChangeTime = PartnerTime();
    }
}

void SkillButtonImpl::Bind(int skill, int owner) {
    // Skill and owner come first, since icon, lock, cool-down and level text are looked up by
    // them.
    skillID = skill;
    m_nPlayerID = owner;
    UpdateSkillIcon();
    ShowOpenLevel();
}

void SkillButtonImpl::OnCoolDown(int skill, int entity) {
    const SkillCDData* data = Casts()->GetSkillCDData(skill);
    if (!data) return;
    if (const CPlayerObject* player = MainPlayer(); player && player->m_nEntity == entity) {
        // Cut down to whole seconds: 2500 ms count as 2.
        const int seconds = data->iCDCoolTime / 1000;
        totalTime = static_cast<float>(seconds);
        ShowNumber(seconds);
        ShowOverlay(true);
    }
    fBeginTime = engine::Now();
}

void SkillButtonImpl::OnGroupCoolDown(int skill, int entity) {
    if (skill == 0 || m_nPlayerID <= 0 || entity != m_nPlayerID) return;
    const SkillRow *other = SkillRow::Find(skill), *own = SkillRow::Find(skillID);
    // Group 0 means no group, so two skills without one don't hold each other up. Within a group
    // the length comes from the skill that was cast: with group_cd 1500, this button shows 1
    // second.
    if (!other || !own || other->group_cd_id == 0 || other->group_cd_id != own->group_cd_id) return;
    const int seconds = other->group_cd / 1000;
    totalTime = static_cast<float>(seconds);
    ShowNumber(seconds);
    ShowOverlay(true);
    fBeginTime = engine::Now();
}

void SkillButtonImpl::OnCancelCoolDown() {
    if (!Casts()->GetSkillCDData(skillID)) return;
    totalTime = 0;
    ShowNumber(0);
    ShowOverlay(false);
}

void SkillButtonImpl::HoldInput() const {
    if (CPlayerObject* player = MainPlayer(); player && IsAttack())
        player->ReqirueCanNotBeControlledByInputFromNormalAttack();
}
void SkillButtonImpl::FreeInput() const {
    if (CPlayerObject* player = MainPlayer(); player && IsAttack())
        player->ReleaseCanNotBeControlledByInputFromNormalAttack();
}

void SkillButtonImpl::Press() {
    if (!IsLocked()) GetNode().SetLocalScale({0.95f, 0.95f, 1});
    // m_isDrag is true from the start, so that a press without any movement counts. Dragging off
    // the button clears it, and with it the repeated casts.
    m_isPressed = m_isDrag = true;
    HoldInput();
}

void SkillButtonImpl::Release() {
    if (!IsLocked()) GetNode().SetLocalScale(engine::Vec3(1));
    // Let go on the button, it is a click. Let go elsewhere, nothing is cast, but an attack still
    // has to give back the input that Press took. The flags are cleared last, because both
    // branches depend on them.
    if (m_isPressed && m_isDrag)
        OnClick();
    else if (m_isPressed)
        FreeInput();
    m_isPressed = m_isDrag = false;
}

bool SkillButtonImpl::AskPartner() {
    // Has to come before the lock: UpdateSkillIcon also locks the button when the map forbids
    // partners, and the player would get the wrong tip.
    if (bBeautyLock) {
        UITips::ShowTips(LocalizeDocument::GetDoc(DocNotOnThisMap, strMapName));
        return false;
    }
    if (IsLocked()) {
        UITips::ShowUnHeroModelShow();
        return false;
    }
    if (guidewidget) guidewidget->OnButtonClick();
    // Only a tip; the cast is still asked for.
    if (m_ImageCD && m_ImageCD->fillAmount < 1) UITips::ShowTips(LocalizeDocument::GetDoc(DocNotYet));
    return true;
}

void SkillButtonImpl::OnClick() {
    if (IsPartner() && !AskPartner()) return;
    // Stands before the early returns, so that an attack button without a skill, or a locked one,
    // still lets the player walk again.
    FreeInput();
    if (skillID == 0) return;
    if (!RowOf(skillID) || IsLocked()) return;
    // Ends the repeating until the next press or drag sets the flag again. The first repeat then
    // comes after 0.05 seconds, later ones after 0.1.
    m_isDrag = false;
    m_sendRatio = 0.05f;
    if (IsPartner()) LogMgr::LogWarning("Player_Skill_Beauty:{0}", skillID);
    Casts()->CastSkill(skillID);
}

void SkillButtonImpl::LateStep() {
    const SkillCastMgr* casts = Casts();
    if (skillID == 0 || IsLocked() || !casts || !MainPlayer()) return;
    // The one that lasts longer is shown, in whole seconds.
    const bool isOwn = casts->QuerySkillCDOverTime(skillID) > casts->QueryShareCDOverTime(skillID);
    // Length and begin are taken from the same cool-down. If the own one ends at 12 s and the
    // shared one at 10 s, both values come from the own one; at a tie the shared one is used.
    const auto seconds = (isOwn ? casts->GetSkillCDTime(skillID) : casts->GetShareSkillCDTime(skillID)) / 1000;
    totalTime = static_cast<float>(seconds);
    fBeginTime = isOwn ? casts->GetSkillCDBegin(skillID) : casts->GetShareSkillCDBegin(skillID);
    UpdateCD();
    // The pause between casts runs only outside a cool-down, so a held button asks again soon
    // after it ends.
    if (!casts->InCDCoolState(skillID)) Repeat();
}

void SkillButtonImpl::Repeat() {
    if (!m_isPressed || !m_isDrag) return;
    // With frames of 0.03 s, a pause of 0.1 is used up in the fourth: 0.07, 0.04, 0.01, -0.02.
    m_sendRatio -= engine::World::Current().time.delta;
    if (m_sendRatio > 0) return;
    m_sendRatio = 0.1f;
    // The pause has already begun anew, so a player in this state is asked about again only after
    // another 0.1 seconds.
    if (MainPlayer()->IsInEndure()) return;
    HoldInput();
    Casts()->CastSkill(skillID);
}

void SkillButtonImpl::UpdateCD() {
    fDurTime = static_cast<float>(engine::Now() - fBeginTime);
    if (totalTime > fDurTime) {
        bCDCool = true;
        if (!m_ImageCD) return;
        m_ImageCD->SetEnabled(true);
        return IsPartner() ? ShowPartnerCoolDown() : ShowCoolDown();
    }
    // The exchange reports the end of a cool-down in one frame only, so the effect starts once.
    const bool isOver = std::exchange(bCDCool, false);
    if (isOver && CooolEffect) {
        CooolEffect->SetActive(true);
        // A second end within half a second starts the wait anew; the older call would cut the
        // newer effect short.
        CancelCalls("HideCoolEffect");
        CallLater("HideCoolEffect", 0.5f, [this] { Show(CooolEffect, false); });
    }
    // The number may still be on although no end was seen here, for instance when an event showed
    // it and the time was already up. Once it is off, idle frames draw nothing.
    if (m_ImageCD && (isOver || m_TextCDCountDown->Enabled())) ShowReady();
}

void SkillButtonImpl::ShowCoolDown() {
    constexpr float step = 0.01f;
    m_TextCDCountDown->SetEnabled(true);
    // The ring empties: with 4 of 10 seconds gone, 6 are left and the fill is 0.6. Changes of up
    // to 0.01 are not passed on to the image.
    const float left = totalTime - fDurTime, fill = left / totalTime;
    if (std::abs(fill - m_ImageCD->fillAmount) > step) m_ImageCD->fillAmount = fill;
    ShowNumber(engine::RoundToInt(left));
}

/// First the partner's shape runs out, then it gathers strength again.
void SkillButtonImpl::ShowPartnerCoolDown() {
    constexpr float step = 0.01f;
    auto shapes = CoreEntry::gMorphMgr();
    const bool isTransformed = shapes && shapes->IsMorphing();
    m_TextCDCountDown->SetEnabled(!isTransformed);
    // Take a total of 60 and a shape of 20 seconds. Transformed, after 5 seconds, the ring is at
    // (20 - 5) / 20 = 0.75 and falling; back in the own shape, after 30, it is at (30 - 20) / 40 =
    // 0.25 and rising. If the length to divide by isn't positive, the fill stays 1.
    const float rest = totalTime - BeautyChangeTime;
    float fill = 1;
    if (isTransformed && BeautyChangeTime > 0)
        fill = (BeautyChangeTime - fDurTime) / BeautyChangeTime;
    else if (!isTransformed && rest > 0)
        fill = (fDurTime - BeautyChangeTime) / rest;
    if (std::abs(fill - m_ImageCD->fillAmount) > step) {
        // The fill from 0 to 1 is laid on 0.1 to 0.9, so 0.25 gives 0.3. The upper end is the 0.9
        // that a ready partner gets.
        SetCharge(0.1f + fill * 0.8f);
        m_ImageCD->fillAmount = fill;
    }
    ShowNumber(engine::RoundToInt(totalTime - fDurTime));
    Show(BeautyEffect, false);
}

void SkillButtonImpl::ShowReady() {
    m_ImageCD->fillAmount = 1;
    // Other buttons lose ring and number when ready; the partner's keeps its full ring and lights
    // up.
    if (!IsPartner()) return ShowOverlay(false);
    SetCharge(0.9f);
    Show(BeautyEffect, true);
    if (BeautyEffect && BeautyEffect->IsActive()) m_TextCDCountDown->SetEnabled(false);
}

void SkillButtonImpl::ShowOverlay(bool shown) {
    if (IsLocked()) shown = false;
    if (m_ImageCD) m_ImageCD->SetEnabled(shown);
    if (m_TextCDCountDown) m_TextCDCountDown->SetEnabled(shown);
}

void SkillButtonImpl::ShowNumber(int seconds) {
    // The exchange stores the new number and compares the old one. The field starts at -1, so that
    // a first 0 is written too.
    if (std::exchange(m_LastShowCD, seconds) == seconds) return;
    m_TextCDCountDown->text = IsPartner() ? UiUtil::GetTimeString(seconds, false) : std::to_string(seconds);
}

void SkillButtonImpl::SetCharge(float charge) {
    if (!EnergyBall) return;
    // Found at first use and kept for the later calls.
    if (!EnergyBallMaterial)
        if (engine::Node* ball = EnergyBall->GetNode().DeepFindChild("qiu"))
            EnergyBallMaterial = ball->Owner().Get<engine::Renderer>();
    if (EnergyBallMaterial) EnergyBallMaterial->values.SetFloat("_offect", charge);
}

void SkillButtonImpl::UpdateSkillIcon() {
    if (IsPartner()) BeautyChangeTime = PartnerTime();
    ShowIcon();
    if (m_ImageDisable) {
        // Map or level can lock the button, but only the map hides the icon: a slot that waits for
        // a level already shows its skill.
        SetLocked(bBeautyLock || m_openingLevel != 0);
        Show(m_ImageSkillIcon, !bBeautyLock);
        Show(EnergyBall, !bBeautyLock);
    }
    // A skill that is still cooling down keeps its times. Below this, everything is put back to
    // ready, so that nothing remains of the skill bound before.
    if (CPlayerObject::IsInCoolDownTime(skillID)) {
        ShowOverlay(true);
        return Show(BeautyEffect, false);
    }
    fBeginTime = 0;
    fDurTime = totalTime = 0;
    bCDCool = false;
    if (m_ImageCD) m_ImageCD->fillAmount = 1;
    SetCharge(0.9f);
    if (!IsPartner()) ShowOverlay(false);
    Show(BeautyEffect, true);
}

void SkillButtonImpl::ShowIcon() {
    std::string icon;
    if (IsSkillSlot() && skillID) {
        // A skill slot prefers the icon of the passive skill that stands in for its own. If there
        // is none, or it names no icon, the skill's own row decides.
        const int transformed = BaseAttr::GetTransferSkillID(PlayerData::Instance().RoleID, skillID);
        if (transformed)
            icon = ConfigDataMgr::Instance().Skill().GetPassiveSkillConfig(transformed).Get<std::string>("icon");
    }
    if (icon.empty()) icon = RowOf(skillID).Get<std::string>("icon");
    if (icon.empty())
        LogMgr::LogError("技能没找到图标  skillID:{0}", skillID);
    else
        m_ImageSkillIcon->sprite = AtlasManager::Instance().GetSprite(icon);
    m_ImageSkillIcon->SetEnabled(!icon.empty());
}

void SkillButtonImpl::ShowOpenLevel() {
    // With 30 in the skill's row and 20 as opening level the text says 30; with 0 in the row it
    // says 20; with both 0 it is empty and hidden.
    const int own = RowOf(skillID).Get<int>("needLvl"), level = own ? own : m_openingLevel;
    m_OpenLevel->text = level ? LocalizeDocument::GetDoc(DocFromLevel, std::to_string(level)) : "";
    m_OpenLevel->SetEnabled(level != 0);
}

void SkillButtonImpl::Describe(engine::TypeBuilder<SkillButtonImpl>& type) {
    type.Field<&SkillButtonImpl::buttonindex>()
        .Field<&SkillButtonImpl::EnergyBall>()
        .Field<&SkillButtonImpl::guidewidget>()
        .Method<&SkillButtonImpl::ResetInfo>();
}

}  // namespace Orvex
