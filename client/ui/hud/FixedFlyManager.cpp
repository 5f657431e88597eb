/*
 * Shows experience gains and skill names as rising texts. Events are turned into finished strings
 * and put into one of two queues, which FollowStep empties at their own pace into widgets from a
 * pool for each type. Each widget then follows its curve until it is over and goes back to its
 * pool. Gains come either ready-made with an event or are worked out from an earlier level and
 * experience.
 */
#include "client/ui/hud/FixedFlyManager.h"

#include <cmath>

#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/ObjectDataConfig.h"
#include "client/config/SkillRows.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

using engine::Format;

namespace {

constexpr int expText = 1306, realmExpText = 1307;

/// What a player has gained since a level and its experience. `needed` gives what a level takes.
template <class Needed>
int64_t GainSince(const EventParameter& before, int level, int64_t exp, Needed needed) {
    // A result of 0 makes ShowGain stay silent.
    if (level < before.intParameter) return 0;  // a lost level
    // Across levels this difference may be negative; the loop makes up for it. From level 10 with
    // 800 to level 12 with 50, where the levels take 1000 and 1200, it is -750 + 1000 + 1200 =
    // 1450.
    int64_t gain = exp - before.longParameter;
    // Stops before the current level, whose progress is already in exp.
    for (int passed = before.intParameter; passed < level; ++passed)
        gain += needed(passed).template Get<int64_t>("exp");
    return gain;
}

}  // namespace

// Only skill texts show the effect; for experience it stays off.
void FixedFlyItem::Init(double startTime, const std::string& text, FixedFlyType type) {
    AniStart = startTime;
    if (ShowText) ShowText->text = text;
    if (!EffectGo) return;
    EffectGo->SetActive(false);  // it starts anew
    EffectGo->SetActive(type != FixedFlyType::Exp);
}

// A widget without text or curve counts as over, so it goes back to its pool at the next update.
bool FixedFlyItem::UpdateFixedText(double now) {
    if (!ShowText || !AniCurve) return true;
    const auto time = static_cast<float>(now - AniStart);
    CommonTools::SetFlyTextCurveParams(*AniCurve, time, ShowText->GetNode(), *ShowText);
    return time > AniCurve->GetAnimationTime();
}

void FixedFlyItem::Describe(engine::TypeBuilder<FixedFlyItem>& type) {
    type.Field<&FixedFlyItem::ShowText>().Field<&FixedFlyItem::AniCurve>().Field<&FixedFlyItem::EffectGo>();
}

// The two handlers that compare with an earlier state are not registered here; Describe offers
// them to callers.
void FixedFlyManager::InitializeSrv() {
    Hear<&FixedFlyManager::OnTypeExp>(GE_TYPE_EXP, this);
    Hear<&FixedFlyManager::OnSkillFlyText>(GE_FLY_SKILL, this);
}

void FixedFlyManager::OnSkillFlyText(const EventParameter& parameter) {
    // Any other kind of skill is shown as Huanling.
    const bool isMagicKey = parameter.intParameter == SST_MAGIC_KEY;
    mSkillProcessText.waiting.push_back(
        {parameter.stringParameter, isMagicKey ? FixedFlyType::Mochong : FixedFlyType::Huanling});
}

void FixedFlyManager::OnTypeExp(const EventParameter& parameter) {
    if (parameter.intParameter <= 0) return;
    // A bonus below 1 gives an empty string, so its place in the text stays blank: 1500 with 15
    // and 0 fills in "1500", "(+15%)" and "".
    mProcessText.waiting.push_back(Format(LocalizeDocument::GetDoc(expText), NumberConvert(parameter.intParameter),
                                          PercentConvertEx(parameter.intParameter1),
                                          PercentConvertEx(parameter.intParameter2)));
}

// The parameter holds the state before, while PlayerData is read for the present one. It must
// therefore be called after PlayerData has been updated, or the gain comes out as 0.
void FixedFlyManager::OnPlayerExp(GameEvent, EventParameter* parameter) {
    const BaseAttr& role = PlayerData::Instance().Attr();
    auto needed = [](int level) { return ConfigDataMgr::Instance().Actor().GetLevelUpConfig(level); };
    if (parameter) ShowGain(expText, GainSince(*parameter, role.Level(), role.Exp(), needed));
}

// Works like OnPlayerExp, with the realm's own level, experience and table of needs.
void FixedFlyManager::OnPlayerJingJieExp(GameEvent, EventParameter* parameter) {
    const BaseAttr& role = PlayerData::Instance().Attr();
    auto needed = [](int level) { return ObjectDataConfig::GetDianFengConfig(level); };
    if (parameter) ShowGain(realmExpText, GainSince(*parameter, role.JingJieLevel(), role.JingJieExp(), needed));
}

void FixedFlyManager::ShowGain(int text, int64_t gain) {
    // Losses and unchanged values are not shown.
    if (gain > 0)
        mProcessText.waiting.push_back(Format(LocalizeDocument::GetDoc(text), NumberConvert(gain),
                                              PercentConvert(PlayerData::Instance().Attr().WorldLevelExpAdd())));
}

// Cuts, never rounds: 1,234,567 gives 123 in ten thousands. 2,345,678,901 gives 23 and 45 in
// hundred millions. The second part keeps two digits, so 1,005,000,000 gives 10 and 05, not 10 and
// 5.
std::string FixedFlyManager::NumberConvert(int64_t n) {
    constexpr int tenThousands = 4, hundredMillions = 5;
    if (n <= 999'999) return std::to_string(n);
    return n <= 999'999'999 ? Format(LocalizeDocument::GetDoc(tenThousands), n / 10'000)
                            : Format(LocalizeDocument::GetDoc(hundredMillions), n / 100'000'000,
                                     Format("{0:D2}", n / 1'000'000 % 100));
}

std::string FixedFlyManager::PercentConvertEx(int p) { return p >= 1 ? Format("(+{0}%)", p) : ""; }

// Rounded to the nearest whole percent, since a float times 100 can end just below the number
// meant. A fraction of 0.004 becomes 0 and so an empty string.
std::string FixedFlyManager::PercentConvert(float f) { return PercentConvertEx(static_cast<int>(std::lrint(f * 100))); }

// The type is also the index into m_texts, so the pools must stand in the order of the enum; at()
// throws for Max. Both kinds of skill text share one parent.
void FixedFlyManager::ShowFixedFly(FixedFlyType type, const std::string& text) {
    engine::Node* root = UiUtil::GetFlyRoot();
    engine::Node* parent = root ? root->FindChild(type == FixedFlyType::Exp ? "ExpParent" : "SkillParent") : nullptr;
    if (FixedFlyItem* item = m_texts.at(static_cast<size_t>(type)).Take(parent))
        item->Init(engine::RealNow(), text, type);
}

void FixedFlyManager::FollowStep() {
    // The two queues are asked separately, so a gain and a skill name may start in the same frame.
    // Both come before the update below, which gives new texts their first place at once.
    if (auto text = mProcessText.Next()) ShowFixedFly(FixedFlyType::Exp, *text);
    if (auto next = mSkillProcessText.Next()) ShowFixedFly(next->type, next->text);
    const double now = engine::RealNow();
    for (auto& texts : m_texts) texts.ReturnIf([now](FixedFlyItem& item) { return item.UpdateFixedText(now); });
}

void FixedFlyManager::Describe(engine::TypeBuilder<FixedFlyManager>& type) {
    type.Base<IModuleBase>()
        .Method<&FixedFlyManager::ShowFixedFly>()
        .Method<&FixedFlyManager::OnPlayerExp>()
        .Method<&FixedFlyManager::OnPlayerJingJieExp>()
        .Method<&FixedFlyManager::NumberConvert>()
        .Method<&FixedFlyManager::PercentConvertEx>()
        .Method<&FixedFlyManager::PercentConvert>();
}

}  // namespace Orvex
