#pragma once

#include <map>
#include <vector>

#include "client/actors/ActorRef.h"
#include "client/actors/spawn/EntityType.h"
#include "client/actors/spawn/SceneObjQueue.h"
#include "client/core/EventMgr.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

class ActorLoader;
class NetReadBuffer;
struct MsgData_sMonsterBelong;
struct MsgData_sObjDeadInfo;
struct MsgData_sOtherMoveStop;
struct MsgData_sPlayerShowChanged;
struct MsgData_sRevive;
struct MsgData_sRoleAttrInfoNotify;
struct MsgData_sSceneObjHoneYanLevel;
struct MsgData_sSceneObjectLeaveNotify;
struct MsgData_sStateChanged;
struct MsgData_sTriggerTrap;
struct MsgData_sViewChangeInfoNotify;

/// Keeps the scene as the server reports it. What enters the player's view waits until the map is there, and is then
/// loaded a few a frame; what changes or dies before it is loaded does so afterwards.
class ActorMsgMgr final : public engine::Component {
public:
    /// Where players are shown in a simple form, at most so many others are in the scene.
    inline static engine::WorldValue<int> mMaxPlayerNum = 50;

    /// What the server told when the object came into view, until it leaves; null for an unknown one.
    std::shared_ptr<MsgData> GetEntityData(int64_t serverID) const;
    /// The place, as the server has it, where an object that isn't loaded yet will appear.
    void UpdateActorPos(int64_t serverId, int x, int y, int dir);
    int GetCacheNumber(EntityType type) const { return mSceneCache.Count(type); }
    SceneObj& CacheSceneObj(EntityType type, int64_t guid, std::shared_ptr<MsgData> data);

    void OnStart() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<ActorMsgMgr>& type);

private:
    // Entering and leaving: ActorMsgMgr.cpp.

    void OnSceneBeforeLoading(GameEvent ge, EventParameter* parameter);
    void OnSceneLoaded(GameEvent, EventParameter*) { bSceneLoaded = true; }
    void OnEnterScene(GameEvent ge, EventParameter* parameter);
    void OnLeaveScene(const MsgData_sSceneObjectLeaveNotify& message);
    void OnObjectDead(const MsgData_sObjDeadInfo& message);
    void OnClearObj(GameEvent, EventParameter*) { Clear(true); }
    void OnClearAllObj(GameEvent, EventParameter*) { Clear(false); }

    bool IsKnown(int64_t serverID);
    bool HasRoomForPlayer() const;
    void Enter(EntityType type, int64_t serverID, NetReadBuffer& buffer);
    bool LoadCached();
    void LetDie();
    void LetLeave();
    void Remove(CActorObject& actor);
    void PromotePlayer();
    /// The server can't tell of the client's own actors again: the player, and the strollers.
    void Clear(bool keepsOwn);
    void DropDeath(int64_t serverID);

    // Smaller changes: SceneChanges.cpp.

    void OnMoveStop(const MsgData_sOtherMoveStop& message);
    void OnStateChanged(const MsgData_sStateChanged& message);
    void OnRoleAttrInfo(const MsgData_sRoleAttrInfoNotify& message);
    void OnSceneObjHongyanLevel(const MsgData_sSceneObjHoneYanLevel& message);
    void OnSceneMonsterBelong(const MsgData_sMonsterBelong& message);
    void OnViewChange(const MsgData_sViewChangeInfoNotify& message);
    void OnPlayerShowChanged(const MsgData_sPlayerShowChanged& message);
    /// Their bars show whom the role may fight.
    void RefreshPlayers();
    void OnTriggerTrap(const MsgData_sTriggerTrap& message);
    void OnCampEnter(GameEvent ge, EventParameter* parameter);
    void OnCampLeave(GameEvent ge, EventParameter* parameter);
    void OnCampUpdate(GameEvent ge, EventParameter* parameter);
    void OnCollectionUpdate(GameEvent, EventParameter*) {}
    void OnRevive(const MsgData_sRevive& message);
    void OnPlayerDeath(GameEvent ge, EventParameter* parameter);

    bool mIsPvp = false;
    bool bSceneLoaded = false;
    std::map<int64_t, ActorMsgData> mBackPlayers;                    // have no room yet
    std::unordered_map<int64_t, SceneObjPtr> mSceneDataList;         // all that entered, until they leave
    SceneObjQueue mSceneCache;                                       // those that are to be loaded
    std::vector<std::shared_ptr<MsgData_sObjDeadInfo>> mDeathCache;  // of those that aren't loaded
    std::vector<ActorRef> mLeaveCache;                               // out of view, but still dying
};

}  // namespace Orvex
