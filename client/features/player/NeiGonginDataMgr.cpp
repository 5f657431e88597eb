/*
 * Stores how far each school of inner power has been opened, by its id. A full message replaces
 * whole records and a successful node message updates a single one; neither raises an event here.
 * ResisterMsg has to run before these messages come.
 */
#include "client/features/player/NeiGonginDataMgr.h"

#include "client/net/game/Hear.h"
#include "client/net/records/Progression.h"
#include "engine/core/Describe.h"

namespace Orvex {

void NeiGonginDataMgr::ResisterMsg() {
    Hear<&NeiGonginDataMgr::OnInfo>(GE_NeiGongInfo, this);
    Hear<&NeiGonginDataMgr::OnOpenNode>(GE_OpenNode, this);
    Hear<&NeiGonginDataMgr::OnCleanup>(GE_CLEANUP_USER_DATA, this);
}

void NeiGonginDataMgr::OnInfo(const MsgData_sNeiGongInfo& info) {
    // Schools that the message leaves out keep their records.
    for (const NeiGonginset& school : info.Items) mInfo[school.id] = std::make_shared<NeiGonginset>(school);
}

void NeiGonginDataMgr::OnOpenNode(const MsgData_sOpenNode& node) {
    // A non-zero result leaves the school as it was.
    if (node.result != 0) return;
    // operator[] adds a null entry for a school not seen before, and the next line fills it
    // through the reference. A known school is changed in place, so pointers from GetInfo see the
    // new level.
    auto& school = mInfo[node.id];
    if (!school) school = std::make_shared<NeiGonginset>();
    school->id = node.id;
    school->NodeId = node.NodeId;
    school->Level = node.Level;
}

void NeiGonginDataMgr::OnCleanup() {
    mInfo.clear();
    Power = 0;
}

std::shared_ptr<NeiGonginset> NeiGonginDataMgr::GetInfo(int id) const {
    auto found = mInfo.find(id);
    return found == mInfo.end() ? nullptr : found->second;
}

void NeiGonginDataMgr::Describe(engine::TypeBuilder<NeiGonginDataMgr>& type) {
    type.Property<&NeiGonginDataMgr::Instance>()
        .Property<&NeiGonginDataMgr::Power>()
        .Property<&NeiGonginDataMgr::mInfo>()
        .Method<&NeiGonginDataMgr::GetInfo>()
        .Method<&NeiGonginDataMgr::GetID>();
}

}  // namespace Orvex
