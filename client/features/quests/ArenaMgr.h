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
    bool IsArenaFight() const { return false; }
    /// The role that fights against that one.
    int64_t GetAttackID(int64_t) const { return 0; }
    /// What that fighter casts next; -1: nothing now.
    int ChooseSkillID(const CActorObject&) const { return -1; }
    /// What hits do in such a fight.
    void OnSkillDamage(const DamageParam&) {}

    std::shared_ptr<MsgData_sResMeArenaInfo> MeArenaInfo;  // none before the server has sent it
};

}  // namespace Orvex
