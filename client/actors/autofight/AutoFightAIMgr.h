#pragma once

#include <memory>

#include "client/actors/ActorRef.h"
#include "client/actors/autofight/Settings.h"
#include "client/core/GameEvent.h"
#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

class EventParameter;

namespace AutoFightAI {
class BaseActionNode;
}

/// The local player fights by itself: finds monsters, kills them and drinks potions, until the user takes over.
class AutoFightAIMgr final : public engine::Component {
public:
    AutoFightAIMgr();
    ~AutoFightAIMgr() override;

    /// A change is told by GE_AUTO_FIGHT.
    bool AutoFight() const { return m_AutoFight; }
    void SetAutoFight(bool value) {
        m_StrikesBack = false;
        Switch(value, 0);
    }
    /// Switches it off, whether or not there is a game yet.
    static void Stop();
    /// Switches it on for who was attacked while idle: outside of dungeons it only fights one who is near, and as long
    /// as the attacker can't be hit it drinks potions and fights nobody.
    void StrikeBack(const ActorRef& attacker);
    bool StrikesBack() const { return m_StrikesBack; }
    const ActorRef& Attacker() const { return m_Attacker; }
    /// The same for scripts, whose event says so.
    void MoorPhSetAuto(bool value) { Switch(value, 100); }
    /// Holds the fight without switching it off. It goes on `SuspendDelay` seconds after the end of that.
    bool IsSuspend() const { return m_IsSuspend; }
    void SetIsSuspend(bool value);

    /// The current role's, read at first use.
    AutoFightAI::Settings& Config();
    void ReloadConfig();

    /// Real time of the user's last touch.
    double LastOPTime() const { return m_LastOPTime; }
    static bool IsTouching();

    inline static engine::WorldValue<float> SuspendDelay = 1;

    void OnCreated() override;
    void FrameStep() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<AutoFightAIMgr>& type);

private:
    void Switch(bool value, int source);
    void OnCleanupUserData(GameEvent, EventParameter*);

    std::shared_ptr<AutoFightAI::Settings> m_Config;
    std::unique_ptr<AutoFightAI::BaseActionNode> m_FightBehavior;
    bool m_AutoFight = false, m_StrikesBack = false, m_IsSuspend = false;
    ActorRef m_Attacker;  // the last one at whom it strikes back
    float m_SuspendDelayCount = 0;
    double m_LastOPTime = 0;
};

}  // namespace Orvex
