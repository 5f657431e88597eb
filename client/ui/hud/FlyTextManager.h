#pragma once

#include <array>
#include <optional>
#include <string>

#include "client/core/ModuleMgr.h"
#include "client/ui/hud/FlyText.h"
#include "client/ui/hud/PacedQueue.h"
#include "client/ui/hud/WidgetPool.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

class CActorObject;
class EventParameter;
struct MsgData_sCastEffect;
struct MsgData_sObjDeadInfo;

/// What the server's flags say about a hit.
enum EFFECTMASK : int {
    MISS = 0x1,
    CRIT = 0x2,
    BLOCKED = 0x4,
    KILL = 0x8,
    IMMUNITY = 0x10,
    KNOCKBACK = 0x20,
    STIFF = 0x40,
    RAMPAGE = 0x80,
    REBIRTH = 0x100,
    IGNORE = 0x200,
    SUPER = 0x400,
    REALM = 0x800,
    REFLEX = 0x1000,
    IGDEF = 0x2000,
    PULL = 0x4000,
    HORSE = 0x8000,
    DIAMONDS = 0x800000,
    KING = 0x1000000,
    SUPREME = 0x2000000,
    PALSY = 0x4000000,
};

/// Damage, heals and what else hits and buffs do, as texts that fly over the actors. Those over the player come one
/// after the other.
class FlyTextManager final : public IModuleBase {
public:
    bool LoadSrv(IModuleBaseMgr&) override { return true; }
    void InitializeSrv() override;

    /// At once. Beyond ActiveFlyTextCountLimit it is lost.
    void ShowText(engine::SceneObject* owner, const std::string& text, FlyTextType type, int isGood);
    /// Over the player it waits for its turn.
    void AddProcessInfo(bool isPlayer, engine::SceneObject* owner, const std::string& text, FlyTextType type,
                        int isGood);
    /// No more than the actor has, or a heal than it lacks.
    static int64_t CheckHP(const CActorObject& actor, int64_t damage);

    int ActiveFlyTextCount() const;
    int ActiveFlyTextCountLimit = 10;

    void FollowStep() override;
    static void Describe(engine::TypeBuilder<FlyTextManager>& type);

private:
    struct FlyTextInfo {
        engine::LifeRef<engine::SceneObject> owner;
        std::string text;
        FlyTextType flyType;
        int isGood;
    };

    void OnSkillEffect(const MsgData_sCastEffect& hit);
    void OnFlyTextEvent(const EventParameter& parameter);
    void OnFlyBuffImage(const EventParameter& parameter);
    void OnActorDead(const MsgData_sObjDeadInfo& dead);

    std::array<std::optional<WidgetPool<FlyText>>, static_cast<size_t>(FlyTextType::Max)> m_texts;
    PacedQueue<FlyTextInfo> mPlayerInfo{0.1};
};

}  // namespace Orvex
