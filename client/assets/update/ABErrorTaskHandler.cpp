#include "client/assets/update/ABErrorTaskHandler.h"

#include <algorithm>
#include <utility>

#include "client/assets/update/ABHttpMgr.h"
#include "client/core/CoreEntry.h"
#include "engine/core/Describe.h"

namespace Orvex::inline AB {

ABErrorTaskHandler& ABErrorTaskHandler::Instance() { return CoreEntry::CoreRootObj().GetOrAdd<ABErrorTaskHandler>(); }

void ABErrorTaskHandler::AddErrorTask(const ABPacketDataPtr& packet) {
    if (std::find(mErrorList.begin(), mErrorList.end(), packet) == mErrorList.end()) mErrorList.push_back(packet);
}

void ABErrorTaskHandler::FrameStep() {
    mLastCheckTime -= engine::World::Current().time.delta;
    if (mLastCheckTime > 0) return;
    mLastCheckTime = every;
    ReDoErrorTask();
}

void ABErrorTaskHandler::ReDoErrorTask() {
    std::vector<ABPacketDataPtr> mRedoList = std::exchange(mErrorList, {});
    std::erase_if(mRedoList, [](const ABPacketDataPtr& packet) {
        return ABStateMgr::Instance().GetState(packet->PacketName) == FileState::DOWNLOADED;
    });
    if (!mRedoList.empty()) ABHttpMgr::Instance().AddTask(mRedoList);
}

void ABErrorTaskHandler::Describe(engine::TypeBuilder<ABErrorTaskHandler>& type) {
    type.Name("Orvex.AB.ABErrorTaskHandler");
}

}  // namespace Orvex::inline AB
