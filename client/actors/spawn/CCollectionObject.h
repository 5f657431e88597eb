#pragma once

#include "client/actors/entity/CEntity.h"

namespace Orvex {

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
    /// The owner has changed.
    void Change() {}
    /// Once all is set.
    void TriggerCreate() {}
    void RecycleObj() override;

    ObjBelongType m_OwnType = Belong_None;
    int64_t m_OwnID = 0;

    static void Describe(engine::TypeBuilder<CCollectionObject>& type);
};

}  // namespace Orvex
