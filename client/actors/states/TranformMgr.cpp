#include "client/actors/states/TranformMgr.h"

#include "engine/core/Describe.h"

namespace Orvex {

void TranformMgr::OnChangeBegin(const MsgData&) {}
void TranformMgr::OnChangeEnd(const MsgData&) {}
void TranformMgr::DoMorphing(int64_t, int) {}
void TranformMgr::DoMorphingFinish(int64_t serverID) { mMorDict.erase(serverID); }
bool TranformMgr::IsInMorph(int64_t serverID) const {
    auto found = mMorDict.find(serverID);
    return found != mMorDict.end() && found->second;
}
void TranformMgr::SetInMorph(int64_t serverID) { mMorDict[serverID] = true; }
float TranformMgr::GetMorphWeaponScale(int64_t) const { return 1; }
void TranformMgr::PreLoad() {}
void TranformMgr::OnSceneLoadBegin(GameEvent, EventParameter*) { bSceneLoaded = false; }
void TranformMgr::OnSceneLoaded(GameEvent, EventParameter*) { bSceneLoaded = true; }
void TranformMgr::OnCleanupUserData(GameEvent, EventParameter*) {}
void TranformMgr::OnStart() {}
void TranformMgr::Describe(engine::TypeBuilder<TranformMgr>& type) { type.Name("Orvex.TranformMgr"); }

}  // namespace Orvex
