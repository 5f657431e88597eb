#pragma once

#include "client/actors/entity/CEntity.h"
#include "client/actors/spawn/EntryCheck.h"
#include "client/config/ConfigRow.h"
#include "engine/lua/Script.h"

namespace Orvex {

enum class Portal_Type : int {
    NT_NONE,
    PT_NORMAL,
    PT_SECRET,
    PT_ACTIVITY,  // enters an activity
    PT_INNERMAP,
    PT_LINGSHOU,
    PT_GRAB,
    PT_RIDE,
    PT_DIALOG,  // the same, once the player has agreed
};

/// Leads the player who steps into it somewhere else.
class CPortalObject final : public CEntity {
public:
    void Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    bool isInRange() const;
    /// Asks for the way through, or tells the player what is missing for it.
    void OnEnter();
    void OnExit() { m_entry.isInside = false; }
    void RecycleObj() override;

    const ConfigRow& PortalCfg() const { return m_PortalCfg; }
    engine::SceneObject* EffectObj() const { return m_EffectObj.Get(); }

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<CPortalObject>& type);

private:
    ConfigRow m_PortalCfg;
    engine::LifeRef<engine::SceneObject> m_EffectObj;
    EntryCheck m_entry;  // nobody is sent who stands in it from the start
    Portal_Type m_Type = Portal_Type::NT_NONE;
    float m_Radius = 0;
};

}  // namespace Orvex
