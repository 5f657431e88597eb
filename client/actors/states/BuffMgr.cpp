#include "client/actors/states/BuffMgr.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/World.h"

namespace Orvex {

void BuffMgr::AddBuff(const BuffData& buffData, CActorObject* TargetObj) {
    if (TargetObj) {
        buffList[buffData.BufferInstanceID] = TargetObj;
        return TargetObj->AddbuffWithTempParameter(buffData, TargetObj, 0, true);
    }
    for (BuffData& cached : cacheBuff)
        if (cached.BufferInstanceID == buffData.BufferInstanceID) {
            cached = buffData;
            return;
        }
    cacheBuff.push_back(buffData);
}

void BuffMgr::RemoveBuff(int64_t buffId, CActorObject* TargetObj) {
    if (TargetObj) {
        buffList.erase(buffId);
        TargetObj->RemoveBuff(buffId);
    } else {
        std::erase_if(cacheBuff, [buffId](const BuffData& cached) { return cached.BufferInstanceID == buffId; });
    }
}

void BuffMgr::UpdateBuff(const BuffData& buff) {
    for (BuffData& cached : cacheBuff)
        if (cached.BufferInstanceID == buff.BufferInstanceID) {
            cached.Life = buff.Life;
            cached.Count = buff.Count;
            cached.Param = buff.Param;
            return;
        }
    auto found = buffList.find(buff.BufferInstanceID);
    if (found != buffList.end() && found->second) found->second->UpdateBuff(buff);
}

void BuffMgr::CheckCacheBuff() {
    for (const BuffData& waiting : std::exchange(cacheBuff, {}))
        AddBuff(waiting, CoreEntry::gActorMgr()->GetActorByServerID(waiting.TargetID));
}

void BuffMgr::ForgetCached(int64_t targetID) {
    std::erase_if(cacheBuff, [targetID](const BuffData& cached) { return cached.TargetID == targetID; });
}

void BuffMgr::OnSceneBegin(GameEvent, EventParameter*) {
    buffList.clear();
    cacheBuff.clear();
}

void BuffMgr::OnStart() {
    CoreEntry::gEventMgr()->AddListener(GE_BEGIN_LOADSCENE, EventFunction::Of<&BuffMgr::OnSceneBegin>(this), true);
}

void BuffMgr::FrameStep() {
    if ((mLastTime -= engine::World::Current().time.delta) > 0) return;
    mLastTime = TimeGap;
    if (!cacheBuff.empty()) CheckCacheBuff();
}

}  // namespace Orvex
