#pragma once

#include "client/actors/entity/CEntity.h"

namespace Orvex {

/// Leads the player who steps into it somewhere else.
class CPortalObject final : public CEntity {
public:
    static void Describe(engine::TypeBuilder<CPortalObject>& type);
};

}  // namespace Orvex
