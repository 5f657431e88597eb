/*
 * Tracks which players wear another shape, and puts that shape on or takes it off as begin and end
 * messages arrive. The local player's state lies in plain fields that outlast a scene change,
 * while the marks of others and the change rows lie in two maps that are emptied when a scene load
 * begins. Both handlers lead to DoMorphing or DoMorphingFinish, which record the state, then
 * change the model and raise an event. While a scene loads, bSceneLoaded holds back the return to
 * the normal model.
 */
#include "client/actors/states/TranformMgr.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/states/MorphModels.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/net/records/Combat.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

ConfigRow ChangeRow(int changeID) { return ConfigDataMgr::Instance().Actor().GetChangeConfig(changeID); }
bool IsLocal(int64_t serverID) { return serverID == PlayerData::Instance().RoleID; }

void Announce(GameEvent ge, int64_t serverID, int changeID) {
    EventParameterPtr parameter = EventParameter::Get(serverID);
    parameter->intParameter = changeID;
    Raise(ge, parameter);
}

}  // namespace

void TranformMgr::OnCreated() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_BEGIN_LOADSCENE, EventFunction::Of<&TranformMgr::OnSceneLoadBegin>(this), true);
    events->AddListener(GE_AFTER_LOADSCENE, EventFunction::Of<&TranformMgr::OnSceneLoaded>(this), true);
    events->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&TranformMgr::OnCleanupUserData>(this), true);
}

void TranformMgr::OnChangeBegin(const MsgData& msg) {
    auto& begin = dynamic_cast<const MsgData_sChangeBegin&>(msg);
    // Stored before DoMorphing raises GE_SC_CHANGE_BEGIN, so that a listener who reads MorphTime
    // finds the new duration.
    if (IsLocal(begin.ID)) mMorphTime = begin.ChangeTime;
    DoMorphing(begin.ID, static_cast<int>(begin.ChangeID));
}
void TranformMgr::OnChangeEnd(const MsgData& msg) { DoMorphingFinish(dynamic_cast<const MsgData_sChangeEnd&>(msg).ID); }

void TranformMgr::DoMorphing(int64_t serverID, int changeID) {
    ConfigRow row = ChangeRow(changeID);
    if (!row) return;
    mMorChangeDict[serverID] = changeID;
    if (IsLocal(serverID)) {
        if (isMorphing) return;
        isMorphing = true;
        morphModelID = row.Get<int>("model_id");
        morphModelScale = row.Get<float>("scale");
        MorphPlayer(morphModelID, morphModelScale);
    } else {
        mMorDict[serverID] = true;
        MorphOther(serverID, changeID);
    }
    Announce(GE_SC_CHANGE_BEGIN, serverID, changeID);
}

void TranformMgr::DoMorphingFinish(int64_t serverID) {
    mMorChangeDict[serverID] = 0;
    if (IsLocal(serverID)) {
        // The flag is read and cleared in one step, so an end without a begin, or a second end,
        // changes no model and raises no event.
        if (!std::exchange(isMorphing, false)) return;
        // During a load the model is left as it is. OnSceneLoaded makes up for that, which is why
        // morphModelID must keep its value after the end.
        if (bSceneLoaded) UnmorphPlayer();
    } else {
        bool isMarked = std::exchange(mMorDict[serverID], false);  // who still waits to be loaded isn't
        UnmorphOther(serverID, isMarked && bSceneLoaded);
        if (!isMarked) return;
    }
    Announce(GE_SC_CHANGE_END, serverID, 0);
}

bool TranformMgr::IsInMorph(int64_t serverID) const {
    if (IsLocal(serverID)) return isMorphing;
    auto found = mMorDict.find(serverID);
    return found != mMorDict.end() && found->second;
}
void TranformMgr::SetInMorph(int64_t serverID) { mMorDict[serverID] = true; }

float TranformMgr::GetMorphWeaponScale(int64_t serverID) const {
    auto change = mMorChangeDict.find(serverID);
    if (!IsInMorph(serverID) || change == mMorChangeDict.end()) return 1;
    ConfigRow row = ChangeRow(change->second);
    return row ? row.Get<float>("scale_hb") : 1;
}

void TranformMgr::PreLoad() {
    auto pool = CoreEntry::gGameObjPoolMgr();
    for (const char* path : {morphUIEffect, morphPlayerEffect}) pool->Destroy(pool->InstantiateEffect(path));
    int model = ChangeRow(mAngleIdFunc()).Get<int>("model_id");
    if (model > 0) CoreEntry::gObjPoolMgr()->PushToPool(model, 20, false);
}

void TranformMgr::OnSceneLoadBegin(GameEvent, EventParameter*) {
    bSceneLoaded = false;
    mMorDict.clear();
    mMorChangeDict.clear();
}
void TranformMgr::OnSceneLoaded(GameEvent, EventParameter*) {
    bSceneLoaded = true;
    // The shape may have ended after the player was loaded in it.
    const CPlayerObject* player = MainPlayer();
    // morphModelID still names the last shape, so a match with m_resID means that the player was
    // built in it. One who already has another model is left alone.
    if (!isMorphing && player && player->m_resID == morphModelID) UnmorphPlayer();
}
void TranformMgr::OnCleanupUserData(GameEvent, EventParameter*) { isMorphing = false; }

void TranformMgr::Describe(engine::TypeBuilder<TranformMgr>& type) {
    type.Method<&TranformMgr::IsInMorph>()
        .Property<&TranformMgr::IsMorphing>()
        .Property<&TranformMgr::MorphModelID>()
        .Property<&TranformMgr::Scale>()
        .Property<&TranformMgr::MorphTime>();
}

}  // namespace Orvex
