#pragma once

#include "client/actors/entity/CEntity.h"
#include "client/config/ConfigRow.h"

namespace Orvex {

enum GameEvent : int;
enum ObjBelongType : int {
    Belong_None,
    Belong_Player,
    Belong_Player_Atk,
    Belong_Guild,
    Belong_Guild_Atk,
    Belong_Player_See,
    Belong_Server,
    Belong_Server_Atk,
};

/// A thing that players gather.
class CCollectionObject final : public CEntity {
public:
    void Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    /// Everybody's but the player's own guild's.
    bool CheckBelong() const;
    bool CanCollect() const;
    /// Once all is set: tells of it, and shines if the main task asks for it.
    void TriggerCreate();
    /// The owner has changed, and with it the banner.
    void Change();
    /// The mark of what the player has chosen goes under it.
    void SelectTarget();
    /// The player has gathered it; perhaps for the last time.
    void Collect();
    void RecycleObj() override;

    const std::string& Name() const { return m_Name; }
    uint8_t m_Flag = 0;  // for the scripts
    ObjBelongType m_OwnType = Belong_None;
    int64_t m_OwnID = 0;  // a role or a guild

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<CCollectionObject>& type);

private:
    void Tell(GameEvent ge);
    /// The main task, whose row that is, asks for things that look like this one.
    bool IsWanted(const ConfigRow& mainTask) const;

    std::string m_Name;
    bool m_bCollect = false;  // as often as the player may
    int m_nModelId = 0;
    engine::LifeRef<engine::SceneObject> effectObj;  // the banner
};

}  // namespace Orvex
