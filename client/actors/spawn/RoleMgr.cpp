#include "client/actors/spawn/RoleMgr.h"

#include "engine/core/Describe.h"

namespace Orvex {

void RoleMgr::Describe(engine::TypeBuilder<RoleMgr>& type) {
    type.Name("Orvex.RoleMgr")
        .Property<&RoleMgr::Instance>("Instance")
        .Method<&RoleMgr::Init>("Init")
        .Field<&RoleMgr::IsLogin>("IsLogin")
        .Field<&RoleMgr::AccountIDBytes>("AccountIDBytes")
        .Field<&RoleMgr::Cookie>("Cookie")
        .Field<&RoleMgr::ServerId>("ServerId");
}

}  // namespace Orvex
