/*
 * Brings buffs to the actors that carry them. A buff without an actor waits in cacheBuff, where
 * FrameStep retries it about five times a second until its actor is found, its target leaves or a
 * new scene begins to load. Once a buff is handed over, buffList keeps its carrier by instance id,
 * so that UpdateBuff, which is told no actor, can still find it.
 */
#include "client/actors/states/BuffMgr.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/net/records/Scene.h"
#include "engine/core/World.h"

namespace Orvex {

// An unknown buff type ends here before anything is recorded. The events come after the actor has
// the buff, and both check that target is still there.
void BuffMgr::AddBuff(const BuffData& buffData, CActorObject* TargetObj) {
    if (!TargetObj) return Cache(buffData);
    const BuffRow* row = BuffRow::Find(buffData.buffType);
    if (!row) return;
    ActorRef target = TargetObj;  // a buff's events may take its actor away
    target->AddbuffWithTempParameter(buffData, TargetObj, 0, true);
    buffList[buffData.BufferInstanceID] = target;
    if (target && target->serverID == PlayerData::Instance().RoleID)
        Raise(GE_CC_ADDBUFF, EventParameter::Get(int64_t{buffData.buffType}));
    ConfigRow image = row->fly_id ? ConfigDataMgr::Instance().Skill().GetBuffFlyConfig(row->fly_id) : ConfigRow();
    if (!target || !image) return;
    EventParameterPtr parameter = EventParameter::Get(image.Get<std::string>("text_image"));
    parameter->goParameter = target->Owner();
    Raise(GE_FLY_BUFF_IMAGE, parameter);
}

// Keeps one entry per instance: a repeat overwrites the waiting one, so a late actor gets the
// newest data.
void BuffMgr::Cache(const BuffData& buffData) {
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

// A waiting buff is changed in place and keeps its type and target, since the update brings
// neither.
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
    // The cache is emptied before the loop because AddBuff puts a buff whose actor is still
    // missing back into it, and cacheBuff must not grow while it is being walked.
    for (const BuffData& waiting : std::exchange(cacheBuff, {}))
        AddBuff(waiting, CoreEntry::gActorMgr()->GetActorByServerID(waiting.TargetID));
}

/// What waits for it is of no use any more.
void BuffMgr::OnObjectLeaves(GameEvent, EventParameter* parameter) {
    auto* leave = parameter ? parameter->Message<MsgData_sSceneObjectLeaveNotify>() : nullptr;
    if (!leave) return;
    auto id = static_cast<int64_t>(leave->ObjectID);
    std::erase_if(cacheBuff, [id](const BuffData& cached) { return cached.TargetID == id; });
}

void BuffMgr::OnSceneBegin(GameEvent, EventParameter*) {
    buffList.clear();
    cacheBuff.clear();
}

void BuffMgr::OnStart() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_BEGIN_LOADSCENE, EventFunction::Of<&BuffMgr::OnSceneBegin>(this), true);
    events->AddListener(GE_OBJ_LEAVE_SCENE, EventFunction::Of<&BuffMgr::OnObjectLeaves>(this), true);
}

void BuffMgr::FrameStep() {
    // Starting from 0, the first frame checks at once. Then, at 0.03 s a frame, the seventh frame
    // takes 0.2 to -0.01 and the next check is due.
    if ((mLastTime -= engine::World::Current().time.delta) > 0) return;
    mLastTime = TimeGap;
    if (!cacheBuff.empty()) CheckCacheBuff();
}

}  // namespace Orvex
