#pragma once

#include <string>

#include "client/core/GameEvent.h"
#include "engine/core/SceneObject.h"

namespace engine {
class Image;
class Renderer;
class Text;
}  // namespace engine

namespace Orvex {

class EventParameter;
class GuideElement;

/// A button of the skill bar. It asks SkillCastMgr to cast, goes on asking while it is held, and shows the skill's
/// cool-down and lock.
class SkillButtonImpl final : public engine::Component {
public:
    // Set by the template.

    int buttonindex = 0;                          // 1 and 1001: normal attack, 2 to 5: skills, 6: the partner's
    engine::Ref<engine::SceneObject> EnergyBall;  // its part "qiu" shows how far the partner is charged
    engine::Ref<GuideElement> guidewidget;

    /// Nothing is bound to it any more, until the next binding.
    void ResetInfo();
    /// Locked until the role has that level; 0 opens it. The text on it is that of the bound skill, if that has a level
    /// of its own.
    void SetOpeningLevel(int level);
    /// Then it casts nothing.
    bool IsLocked() const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override;
    void LateStep() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<SkillButtonImpl>& type);

private:
    using SceneObject = engine::SceneObject;

    bool IsAttack() const { return buttonindex == 1 || buttonindex == 1001; }
    bool IsPartner() const { return buttonindex == 6; }
    bool IsSkillSlot() const { return buttonindex >= 2 && buttonindex <= 5; }

    void OnEvent(GameEvent ge, EventParameter* parameter);
    void Bind(int skill, int owner);
    void SetLocked(bool locked);
    void OnCoolDown(int skill, int entity);
    void OnGroupCoolDown(int skill, int entity);
    void OnCancelCoolDown();

    void Press();
    void Release();
    void OnClick();
    /// False when the partner can't come now.
    bool AskPartner();
    // An attack keeps the player from walking until the button is let go.
    void HoldInput() const;
    void FreeInput() const;
    void Repeat();

    void UpdateCD();
    void ShowCoolDown();
    void ShowPartnerCoolDown();
    void ShowReady();
    /// Never on a locked button, which counts nothing.
    void ShowOverlay(bool shown);
    /// Only a real change builds the text anew.
    void ShowNumber(int seconds);
    void SetCharge(float charge);

    void UpdateSkillIcon();
    void ShowIcon();
    void ShowOpenLevel();

    engine::Ref<engine::Text> m_TextCDCountDown, m_OpenLevel;
    engine::Ref<engine::Image> m_ImageDisable, m_ImageSkillIcon, m_ImageCD, m_ImageBeautyLock;
    engine::Ref<SceneObject> BeautyEffect, CooolEffect;  // the partner is ready; a cool-down is over
    engine::Ref<engine::Renderer> EnergyBallMaterial;

    int skillID = 0;  // 0: none is bound
    int m_nPlayerID = -1;
    int m_openingLevel = 0;  // 0: reached
    // Of the cool-down that is shown, in seconds.
    float totalTime = 5;
    double fBeginTime = 0;
    float fDurTime = 0;
    bool bCDCool = false;
    int m_LastShowCD = -1;
    bool m_isPressed = false;
    bool m_isDrag = false;        // the press still counts
    float m_sendRatio = 0.1f;     // seconds until a held button asks again
    float BeautyChangeTime = 20;  // seconds that the partner's shape lasts
    bool bBeautyLock = false;     // the map has no place for partners
    std::string strMapName;
};

}  // namespace Orvex
