#pragma once

#include <memory>

#include "client/net/records/Arena.h"
#include "engine/core/World.h"

namespace Orvex {

class CActorObject;
struct DamageParam;

/// The role's standing in the arena.
class ArenaMgr final : public engine::WorldModule {
public:
    static ArenaMgr& Instance() { return engine::World::Current().Module<ArenaMgr>(); }

    explicit ArenaMgr(engine::World&) {}
    ArenaMgr(const ArenaMgr&) = delete;

    /// Two fight here without the server.
    bool IsArenaFight() const { return isArenaFight; }
    void SetArenaFight(bool fights) { isArenaFight = fights; }
    /// The role that fights against that one.
    int64_t GetAttackID(int64_t) const { return 0; }
    /// What that fighter casts next; -1: nothing now.
    int ChooseSkillID(const CActorObject&) const { return -1; }
    /// Shows the hit on its target. Here nobody asks who is whose enemy.
    void OnSkillDamage(const DamageParam& damageParam);

    std::shared_ptr<MsgData_sResMeArenaInfo> MeArenaInfo;  // none before the server has sent it

private:
    bool isArenaFight = false;
};

}  // namespace Orvex
