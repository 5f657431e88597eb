/*
 * Remembers how many pills of each type the role has used, as the server reports them. The
 * constructor subscribes by itself, so there is no registration call. A successful report is
 * stored and then passed on under a second event, whose listeners can already read the new count.
 */
#include "client/features/player/PerfusionMgr.h"

#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/records/Progression.h"
#include "engine/core/Describe.h"

namespace Orvex {

PerfusionMgr::PerfusionMgr(engine::World&) {
    Hear<&PerfusionMgr::OnUsed>(GE_SC_USE_ATTR_DAN, this);
    Hear<&PerfusionMgr::OnCleanup>(GE_CLEANUP_USER_DATA, this);
}

void PerfusionMgr::OnUsed(EventParameter& parameter) {
    auto* used = parameter.Message<MsgData_sUseAttrDan>();
    if (!used || used->Result != 0) return;
    // PillNumber is the new total, not an increase: after 3, a report of 5 gives 5, not 8.
    typeValues[used->Type] = used->PillNumber;
    Raise(GE_CC_USE_ATTR_DAN, parameter);
}

// A type without a report yet counts as 0, and asking for it adds no entry.
int PerfusionMgr::GetEnumTypeValue(int type) const {
    auto found = typeValues.find(type);
    return found == typeValues.end() ? 0 : found->second;
}

void PerfusionMgr::SendUseAttrDanRequest(int type) { PlayerData::SendUseAttrDanRequest(type); }

void PerfusionMgr::Describe(engine::TypeBuilder<PerfusionMgr>& type) {
    type.Property<&PerfusionMgr::Instance>()
        .Property<&PerfusionMgr::typeValues>()
        .Method<&PerfusionMgr::GetEnumTypeValue>()
        .Method<&PerfusionMgr::SendUseAttrDanRequest>();
}

}  // namespace Orvex
