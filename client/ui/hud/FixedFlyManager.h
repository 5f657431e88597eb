#pragma once

#include <array>
#include <string>

#include "client/core/ModuleMgr.h"
#include "client/ui/hud/FlyCurves.h"
#include "client/ui/hud/PacedQueue.h"
#include "client/ui/hud/WidgetPool.h"
#include "engine/ui/Text.h"

namespace Orvex {

class EventParameter;
enum GameEvent : int;

enum class FixedFlyType : int { Exp, Mochong, Huanling, Max };

/// A text that rises at its own place of the screen.
class FixedFlyItem final : public engine::Component {
public:
    // Set by the template.

    engine::Ref<engine::Text> ShowText;  // what moves
    engine::Ref<FlyTextCurve> AniCurve;
    engine::Ref<engine::SceneObject> EffectGo;  // for the skills' texts

    void Init(double startTime, const std::string& text, FixedFlyType type);
    /// True once it is over.
    bool UpdateFixedText(double now);

    static void Describe(engine::TypeBuilder<FixedFlyItem>& type);

private:
    double AniStart = 0;  // real time
};

/// What the player gains, and names of special skills, one after the other.
class FixedFlyManager final : public IModuleBase {
public:
    bool LoadSrv(IModuleBaseMgr&) override { return true; }
    void InitializeSrv() override;

    void ShowFixedFly(FixedFlyType type, const std::string& text);

    /// With the bonuses of GE_TYPE_EXP behind it.
    void OnTypeExp(const EventParameter& parameter);
    // For who tells of a level and its experience as they were before: the gain since then.
    void OnPlayerExp(GameEvent ge, EventParameter* parameter);
    void OnPlayerJingJieExp(GameEvent ge, EventParameter* parameter);

    /// In ten thousands from a million on, and in hundred millions with two places from a thousand million on.
    static std::string NumberConvert(int64_t n);
    /// "(+15%)"; nothing below 1.
    static std::string PercentConvertEx(int p);
    /// Of a fraction.
    static std::string PercentConvert(float f);

    void FollowStep() override;
    static void Describe(engine::TypeBuilder<FixedFlyManager>& type);

private:
    struct FixedFlyInfo {
        std::string text;
        FixedFlyType type;
    };

    void OnSkillFlyText(const EventParameter& parameter);
    void ShowGain(int text, int64_t gain);

    std::array<WidgetPool<FixedFlyItem>, static_cast<size_t>(FixedFlyType::Max)> m_texts{
        WidgetPool<FixedFlyItem>("UI/Prefabs/FixedFlyText/Item_Exp"),
        WidgetPool<FixedFlyItem>("UI/Prefabs/FixedFlyText/Item_Mochong"),
        WidgetPool<FixedFlyItem>("UI/Prefabs/FixedFlyText/Item_Huanling")};
    PacedQueue<std::string> mProcessText{0.3};
    PacedQueue<FixedFlyInfo> mSkillProcessText{0.3};
};

}  // namespace Orvex
