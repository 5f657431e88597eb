/*
 * Turns hits, heals and events into flying texts and keeps a pool of widgets for each kind.
 * OnSkillEffect translates a hit into texts and hands them to AddProcessInfo, which queues those
 * over the player and passes the others straight to ShowText. The two fly events call ShowText
 * directly and never queue. FollowStep releases what is queued, moves everything that flies and
 * returns what has ended to its pool. The limit on active texts is checked in ShowText, so it
 * holds for all these ways.
 */
#include "client/ui/hud/FlyTextManager.h"

#include <algorithm>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/records/Combat.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

using engine::Format;

namespace {

// Indexed by FlyTextType, so the order must match the enum. The list ends at BuffImage, and
// ShowText rejects the later kinds by its length.
constexpr const char* m_FlyTextPath[] = {
    "UI/Prefabs/FlyText/FlyText_Monster",  "UI/Prefabs/FlyText/FlyText_Player",
    "UI/Prefabs/FlyText/FlyText_Crit",     "UI/Prefabs/FlyText/FlyText_HP",
    "UI/Prefabs/FlyText/FlyText_Miss",     "UI/Prefabs/FlyText/FlyText_Special",
    "UI/Prefabs/FlyText/FlyText_Huanling", "UI/Prefabs/FlyText/FlyText_Mochong",
    "UI/Prefabs/FlyText/FlyText_VipEquip", "UI/Prefabs/FlyText/FlyText_VipEquipNum",
    "UI/Prefabs/FlyText/FlyText_BuffImage"};

/// What a flag shows, in this order.
struct FlagText {
    // The text's id is 0 where the row shows only the bare number.
    int flag, doc;
    FlyTextType type;
    // Word shows the text as it is, and Number puts the damage into it. Badge shows the text with
    // a badge and adds the damage as a second item. PlainNumber shows the damage without a text,
    // unless a Number row has shown it already.
    enum { Word, Number, Badge, PlainNumber } kind = Word;
    bool isForOthers = false;  // nothing over the player
};
using Fly = FlyTextType;
// The order counts twice. The Number rows must stand before the PlainNumber row, which checks
// whether they have shown the damage, and the Badge rows are numbered 1 to 3 by their place. A row
// matches if the hit has at least one of its flags.
constexpr FlagText flagTexts[] = {{SUPER, 1314, Fly::Special, FlagText::Number, true},
                                  {IGDEF, 1315, Fly::Special, FlagText::Number, true},
                                  {CRIT, 1316, Fly::Crit, FlagText::Number},
                                  {IGNORE, 1317, Fly::Buff},
                                  {MISS, 1318, Fly::Buff},
                                  {BLOCKED, 1319, Fly::Buff},
                                  {IMMUNITY, 1320, Fly::Buff},
                                  {REFLEX, 1321, Fly::Special},
                                  {RAMPAGE, 1322, Fly::Buff},
                                  {REALM, 1323, Fly::Special, FlagText::Word, true},
                                  {KILL | KNOCKBACK, 0, Fly::MonsterNormal, FlagText::PlainNumber},
                                  {DIAMONDS, 1324, Fly::VipEquip, FlagText::Badge},
                                  {KING, 1325, Fly::VipEquip, FlagText::Badge},
                                  {SUPREME, 1326, Fly::VipEquip, FlagText::Badge},
                                  {PALSY, 9880, Fly::Buff}};

/// Skills whose numbers look their own way: texts of a heal and of damage.
struct Family {
    int showtype;
    FlyTextType type;
    int heal, damage;
};
// Texts of a family take its own type for heals as well as damage.
constexpr Family families[] = {{SST_MAGIC_KEY, Fly::Mochong, 1310, 1311}, {SST_FLY_NAME, Fly::Huanling, 1312, 1313}};

/// The smallest number has no opposite.
int64_t Opposite(int64_t number) { return -std::max(number, -std::numeric_limits<int64_t>::max()); }

std::string Doc(int id, int64_t number) { return Format(LocalizeDocument::GetDoc(id), number); }

}  // namespace

void FlyTextManager::InitializeSrv() {
    Hear<&FlyTextManager::OnFlyTextEvent>(GE_FLYTEXT, this);
    Hear<&FlyTextManager::OnFlyBuffImage>(GE_FLY_BUFF_IMAGE, this);
    Hear<&FlyTextManager::OnSkillEffect>(GE_SC_SKILLEFFECT, this);
    Hear<&FlyTextManager::OnActorDead>(GE_SC_OBJ_DEAD, this);
    // Without the setting the member keeps its default.
    ActiveFlyTextCountLimit = CommonSetting::Instance().IntOr("FLYTEXT_COUNT_LIMIT", ActiveFlyTextCountLimit);
}

// A hit is shown in one of three ways: by the family of its skill, as a bare number if it has no
// flags, or by going through the flag rows. One hit may show several texts.
void FlyTextManager::OnSkillEffect(const MsgData_sCastEffect& hit) {
    CActorObject* target = CoreEntry::gActorMgr()->GetActorByServerID(hit.TargetID);
    if (!target) return;
    const bool isPlayer = target->IsLocalPlayer();
    const int64_t damage = engine::ToLong(hit.Damage);  // below 0 it heals
    auto show = [&](const std::string& text, FlyTextType type, int isGood = 0) {
        AddProcessInfo(isPlayer, &target->Owner(), text, type, isGood);
    };
    auto showNumber = [&] {
        // A heal of 50 arrives as -50 and shows as "+50". At 0 neither line shows anything.
        if (damage < 0) show(Format("+{0}", Opposite(damage)), Fly::AddHP);
        if (damage > 0) show(std::to_string(damage), isPlayer ? Fly::PlayerNormal : Fly::MonsterNormal);
    };

    const SkillRow* skill = SkillRow::Find(hit.SkillID);
    for (const Family& family : families) {
        if (!skill || skill->showtype != family.showtype) continue;
        // A skill of a family ends here even with no damage, so its flags are not looked at.
        if (damage != 0)
            show(damage < 0 ? Doc(family.heal, Opposite(damage)) : Doc(family.damage, damage), family.type);
        return;
    }
    if (hit.Flags == 0) return showNumber();

    const CActorObject* caster = CoreEntry::gActorMgr()->GetActorByServerID(hit.CasterID);
    // A caster that is not found counts as a monster here. The text of the critical hit stays, but
    // it flies with the template of a usual hit.
    const bool isUsual = isPlayer && (!caster || caster->m_ActorType == AT_MONSTER);  // monsters' critical hits are
    bool isNumberShown = false;
    int badge = 0;
    for (const FlagText& row : flagTexts) {
        // Counted before the flag is tested, so KING gets badge 2 whether or not DIAMONDS is set.
        if (row.kind == FlagText::Badge) ++badge;
        if (!(hit.Flags & row.flag) || (row.isForOthers && isPlayer)) continue;
        if (row.kind == FlagText::PlainNumber) {
            // With CRIT and KILL and a damage of 120, the CRIT row has shown the 120 and nothing
            // is added here. With KILL alone the number comes from here.
            if (!isNumberShown) showNumber();
        } else if (row.kind == FlagText::Number) {
            if (damage == 0) continue;
            show(Doc(row.doc, damage), row.type == Fly::Crit && isUsual ? Fly::PlayerNormal : row.type);
            isNumberShown = true;
        } else {
            show(LocalizeDocument::GetDoc(row.doc), row.type, row.kind == FlagText::Badge ? badge : 0);
            if (row.kind == FlagText::Badge && damage > 0) show(std::to_string(damage), Fly::VipEquipNum);
        }
    }
}

// Words come from objParameter and numbers from longParameter. A number of 0, or a kind that is
// not handled here, leaves the text empty and nothing is shown. Heals are expected below 0, as in
// a hit: -30 becomes "+30".
void FlyTextManager::OnFlyTextEvent(const EventParameter& parameter) {
    constexpr int critical = 1327;
    const auto type = static_cast<FlyTextType>(parameter.intParameter);
    const int64_t number = parameter.longParameter;
    std::string text;
    if (type == Fly::Buff || type == Fly::Special)
        text = parameter.objParameter.As<std::string>();
    else if (number != 0 && (type == Fly::MonsterNormal || type == Fly::PlayerNormal))
        text = std::to_string(number);
    else if (number != 0 && type == Fly::Crit)
        text = Doc(critical, number);
    else if (number != 0 && type == Fly::AddHP)
        text = Format("+{0}", Opposite(number));
    if (!text.empty()) ShowText(parameter.goParameter.Get(), text, type, parameter.intParameter2);
}

void FlyTextManager::OnFlyBuffImage(const EventParameter& parameter) {
    // The string names the sprite, which FlyText::Init looks up for this kind.
    ShowText(parameter.goParameter.Get(), parameter.stringParameter, Fly::BuffImage, 0);
}

void FlyTextManager::OnActorDead(const MsgData_sObjDeadInfo& dead) {
    // Texts that already fly finish their way; only those still waiting are dropped.
    if (dead.ID == PlayerData::Instance().RoleID) mPlayerInfo.waiting.clear();
}

int FlyTextManager::ActiveFlyTextCount() const {
    size_t count = 0;
    // A pool exists only once its kind was first shown, so empty places count as 0.
    for (auto& texts : m_texts) count += texts ? texts->Used().size() : 0;
    return static_cast<int>(count);
}

void FlyTextManager::ShowText(engine::SceneObject* owner, const std::string& text, FlyTextType type, int isGood) {
    const auto kind = static_cast<size_t>(type);
    // A negative type becomes a huge number as size_t, so this one comparison rejects it too.
    if (kind >= std::size(m_FlyTextPath) || ActiveFlyTextCount() >= ActiveFlyTextCountLimit) return;
    auto& texts = m_texts[kind];
    if (!texts) texts.emplace(m_FlyTextPath[kind]);
    FlyText* shown = texts->Take(UiUtil::GetFlyRoot());
    if (!shown) return;
    // Items come from a pool and may carry the start of an earlier flight. The clock must be the
    // one that FollowStep passes to UpdateItem.
    shown->AniStart = engine::RealNow();
    shown->Init(owner, text, type, isGood);
}

void FlyTextManager::AddProcessInfo(bool isPlayer, engine::SceneObject* owner, const std::string& text,
                                    FlyTextType type, int isGood) {
    if (isPlayer)
        mPlayerInfo.waiting.push_back({owner, text, type, isGood});
    else
        ShowText(owner, text, type, isGood);
}

// With 80 of 100 life, a damage of 120 becomes 80 and a heal of -50 becomes -20. Damage to an
// actor without life stays as it is, and so does everything if the actor has no attributes.
int64_t FlyTextManager::CheckHP(const CActorObject& actor, int64_t damage) {
    if (!actor.m_BaseAttr) return damage;
    // Life may exceed the maximum; nothing is lacking then, rather than a negative amount.
    const int64_t life = actor.m_BaseAttr->CurHP(), lacking = std::max<int64_t>(actor.m_BaseAttr->MaxHP() - life, 0);
    if (damage > 0) return life > 0 ? std::min(damage, life) : damage;
    return std::max(damage, -lacking);
}

void FlyTextManager::FollowStep() {
    // At most one text leaves the queue in a step. It has left even if ShowText then drops it at
    // the limit, and texts that end in this same step still count towards that limit.
    if (auto next = mPlayerInfo.Next()) ShowText(next->owner.Get(), next->text, next->flyType, next->isGood);
    const double now = engine::RealNow();
    for (auto& texts : m_texts)
        if (texts) texts->ReturnIf([now](FlyText& text) { return text.UpdateItem(now); });
}

void FlyTextManager::Describe(engine::TypeBuilder<FlyTextManager>& type) {
    type.Base<IModuleBase>()
        .Property<&FlyTextManager::ActiveFlyTextCount>()
        .Property<&FlyTextManager::ActiveFlyTextCountLimit>()
        .Method<&FlyTextManager::ShowText>()
        .Method<&FlyTextManager::CheckHP>();
}

}  // namespace Orvex
