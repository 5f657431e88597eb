/*
 * Turns the server's enter, leave and death messages into calls on the scene loader and the actor
 * and entity registries. An entering object is read by its kind, then queued and indexed by server
 * ID; FrameStep works the queue off once the map is loaded, and only with the queue empty does it
 * go on to deaths and removals that had to wait. On maps with the simple player display, players
 * beyond the limit are held apart and move into the queue as others leave. Starting a map load or
 * cleaning up user data resets all these lists.
 */
#include "client/actors/spawn/ActorMsgMgr.h"

#include <chrono>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/states/BehitParam.h"
#include "client/core/CoreEntry.h"
#include "client/features/player/PlayerData.h"
#include "client/net/NetReadBuffer.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/net/game/Hear.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Combat.h"
#include "client/net/records/Scene.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

constexpr std::chrono::duration<float> mMaxPrcessingTime{0.2f};  // a frame, for loading

/// What the manager does with a kind of objects, whose record it keeps.
struct Kind {
    // load and place cast the record to their own type without a check, so they may only be given
    // a record of the kind they were looked up for.
    std::shared_ptr<MsgData> (*read)(NetReadBuffer&) = nullptr;
    void (*load)(MsgData&) = nullptr;
    void (*place)(MsgData&, int x, int y, int dir) = nullptr;
};

// The loader comes in as a type alone and is default-constructed at each call. That keeps Kind
// down to plain function pointers, and works only for lambdas that capture nothing.
template <class Record, class Load>
constexpr Kind KindOf(Load) {
    return {[](NetReadBuffer& buffer) -> std::shared_ptr<MsgData> {
                auto record = std::make_shared<Record>();
                record->unpack(buffer);
                return record;
            },
            [](MsgData& record) { Load()(static_cast<Record&>(record)); },
            [](MsgData& data, int x, int y, int dir) {
                // Written into the record itself, so the load that comes later starts from the new
                // place. Each record type used with KindOf therefore needs PosX, PosY and Dir.
                auto& record = static_cast<Record&>(data);
                record.PosX = x;
                record.PosY = y;
                record.Dir = dir;
            }};
}

/// Of no use for other kinds.
const Kind* FindKind(uint8_t type) {
    using Item = MsgData_sSceneObjectEnterItem;
    // Being static, it can be used in the lambdas below without a capture. It asks for the loader
    // at every call, so no pointer to one is kept in the table.
    static const auto loader = [] { return CoreEntry::gSceneLoader(); };
    static const std::map<uint8_t, Kind> kinds = {
        {EnEntType_Item, KindOf<Item>([](Item& item) {
             // An item has no load function of its own here; its turn in the queue ends in an
             // event. Listeners get a copy, apart from the record that stays in the index.
             EventParameterPtr parameter = EventParameter::Get();
             parameter->objParameter = std::make_shared<Item>(item);
             Raise(GE_OBJ_ITEM_ENTER, parameter);
         })},
        {EnEntType_Monster,
         KindOf<MsgData_sSceneObjectEnterMonster>([](auto& record) { loader()->LoadMonster(record); })},
        {EnEntType_NPC, KindOf<MsgData_sSceneObjectEnterNPC>([](auto& record) { loader()->LoadNPC(record); })},
        {EnEntType_Player,
         KindOf<MsgData_sSceneObjectEnterHuman>([](auto& record) { loader()->LoadOtherPlayer(record); })},
        {EnEntType_StaticObj,
         KindOf<MsgData_sSceneObjectEnterStaticObj>([](auto& record) { loader()->LoadStaticObj(record); })},
        {EnEntType_GatherObj,
         KindOf<MsgData_sSceneObjectEnterCollection>([](auto& record) { loader()->LoadCollection(record); })},
        {EnEntType_Trap, KindOf<MsgData_sSceneObjectEnterTrap>([](auto& record) { loader()->LoadTrap(record); })},
        {EnEntType_Pet, KindOf<MsgData_sSceneObjectEnterPet>([](auto& record) { loader()->LoadPet(record); })},
        {EnEntType_BiaoChe,
         KindOf<MsgData_sSceneObjectEnterBiaoChe>([](auto& record) { loader()->LoadBiaoChe(record); })},
        {EnEntType_Patrol,
         KindOf<MsgData_sSceneObjectEnterPatrolObj>([](auto& record) { loader()->LoadPatrol(record); })},
    };
    // The table is static and never changed, so the pointer stays good for later calls.
    auto found = kinds.find(type);
    return found == kinds.end() ? nullptr : &found->second;
}

// Used for a death told just now and for one that waited. The killer is looked up at this moment,
// and is null when no actor has that ID.
void ApplyDeath(CActorObject& actor, const MsgData_sObjDeadInfo& death) {
    actor.StopRevive();
    CActorObject* killer = CoreEntry::gActorMgr()->GetActorByServerID(death.KillerID);
    auto hit = std::make_shared<BehitParam>();
    hit->damgageInfo = DamageParam{.skillID = death.KillerSkillID, .attackActor = killer, .behitActor = &actor};
    actor.OnDead(death.KillerSkillID, killer, hit, EventParameter::Get());
}

// An actor without a state counts as not dying, so it is removed at once instead of waiting in
// mLeaveCache.
bool IsDying(const CActorObject& actor) {
    IActorState* state = actor.mActorState();
    return state && !state->IsDeathEnd();
}

}  // namespace

void ActorMsgMgr::OnStart() {
    // Handlers wrapped by EventFor take the message itself or nothing; those under
    // EventFunction::Of take the raw event and its parameter. A new entry must match the handler's
    // signature.
    const std::pair<GameEvent, EventFunction> heard[] = {
        {GE_BEGIN_LOADSCENE, EventFunction::Of<&ActorMsgMgr::OnSceneBeforeLoading>(this)},
        // The link may tell of the map for a while yet, but its things don't belong into the login.
        {GE_CLEANUP_USER_DATA, EventFunction::Of<&ActorMsgMgr::OnSceneBeforeLoading>(this)},
        {GE_AFTER_LOADSCENE, EventFunction::Of<&ActorMsgMgr::OnSceneLoaded>(this)},
        {GE_SC_ATTRINFO, EventFor<&ActorMsgMgr::OnRoleAttrInfo>(this)},
        {GE_SC_VIEWCHANGE, EventFor<&ActorMsgMgr::OnViewChange>(this)},
        {GE_SC_PLAYER_SHOW_CHANGED, EventFor<&ActorMsgMgr::OnPlayerShowChanged>(this)},
        {GE_OBJ_ENTER_SCENE, EventFunction::Of<&ActorMsgMgr::OnEnterScene>(this)},
        {GE_OBJ_LEAVE_SCENE, EventFor<&ActorMsgMgr::OnLeaveScene>(this)},
        {GE_OBJ_CLEAR, EventFunction::Of<&ActorMsgMgr::OnClearObj>(this)},
        {GE_OBJ_CLEAR_ALL, EventFunction::Of<&ActorMsgMgr::OnClearAllObj>(this)},
        {GE_STATE_CHANGED, EventFor<&ActorMsgMgr::OnStateChanged>(this)},
        {GE_SC_REVIVE, EventFor<&ActorMsgMgr::OnRevive>(this)},
        {GE_PLAYER_DEATH, EventFunction::Of<&ActorMsgMgr::OnPlayerDeath>(this)},
        {GE_PLAYER_PK_MODE, EventFor<&ActorMsgMgr::RefreshPlayers>(this)},
        {GE_TEAM_INFO, EventFor<&ActorMsgMgr::RefreshPlayers>(this)},
        {GE_TEAM_JOIN, EventFor<&ActorMsgMgr::RefreshPlayers>(this)},
        {GE_TEAM_EXIT, EventFor<&ActorMsgMgr::RefreshPlayers>(this)},
        {GE_GUILD_INFO, EventFor<&ActorMsgMgr::RefreshPlayers>(this)},
        {GE_GUILD_MEMBER_LIST, EventFor<&ActorMsgMgr::RefreshPlayers>(this)},
        {GE_GUILD_KICK_MEMBER, EventFor<&ActorMsgMgr::RefreshPlayers>(this)},
        {GE_GUILD_QUIT, EventFor<&ActorMsgMgr::RefreshPlayers>(this)},
        {GE_GUILD_DISMISS, EventFor<&ActorMsgMgr::RefreshPlayers>(this)},
        {GS_SC_TRIGGERTRAP, EventFor<&ActorMsgMgr::OnTriggerTrap>(this)},
        {GE_CAMP_ENER, EventFunction::Of<&ActorMsgMgr::OnCampEnter>(this)},
        {GE_CAMP_LEAVE, EventFunction::Of<&ActorMsgMgr::OnCampLeave>(this)},
        {GE_CAMP_UPDATE, EventFunction::Of<&ActorMsgMgr::OnCampUpdate>(this)},
        {GE_COLLECTION_UPDATE, EventFunction::Of<&ActorMsgMgr::OnCollectionUpdate>(this)},
        {GE_SC_OBJ_DEAD, EventFor<&ActorMsgMgr::OnObjectDead>(this)},
        {GE_OBJ_HONGYAN_LEVEL, EventFor<&ActorMsgMgr::OnSceneObjHongyanLevel>(this)},
        {GE_OTHER_MOVE_STOP, EventFor<&ActorMsgMgr::OnMoveStop>(this)},
        {GE_MONSTER_BELONG, EventFor<&ActorMsgMgr::OnSceneMonsterBelong>(this)},
    };
    for (const auto& [ge, function] : heard) CoreEntry::gEventMgr()->AddListener(ge, function, true);
}

// Players held back are not in the index, so they are looked up apart. The result is the shared
// record, not a copy: a later UpdateActorPos shows in it.
std::shared_ptr<MsgData> ActorMsgMgr::GetEntityData(int64_t serverID) const {
    if (auto held = mBackPlayers.find(serverID); held != mBackPlayers.end()) return held->second.EnterData;
    auto found = mSceneDataList.find(serverID);
    return found == mSceneDataList.end() ? nullptr : found->second->ObjData;
}

// Queue and index share one object. Loading takes it off the queue only; the index keeps it until
// the object leaves or the lists are cleared. The reference returned is good for as long as that.
SceneObj& ActorMsgMgr::CacheSceneObj(EntityType type, int64_t guid, std::shared_ptr<MsgData> data) {
    auto object = std::make_shared<SceneObj>(SceneObj{.ObjType = type, .ObjGuid = guid, .ObjData = std::move(data)});
    mSceneCache.Add(object);
    mSceneDataList[guid] = object;
    return *object;
}

// Reaches held players and queued objects. One that is already loaded is in neither, and its
// record keeps the place it entered with.
void ActorMsgMgr::UpdateActorPos(int64_t serverId, int x, int y, int dir) {
    if (auto held = mBackPlayers.find(serverId); held != mBackPlayers.end())
        FindKind(EnEntType_Player)->place(*held->second.EnterData, x, y, dir);
    if (SceneObj* waiting = mSceneCache.Find(serverId))
        if (const Kind* kind = FindKind(waiting->ObjType)) kind->place(*waiting->ObjData, x, y, dir);
}

void ActorMsgMgr::OnSceneBeforeLoading(GameEvent, EventParameter*) {
    // Stops FrameStep until GE_AFTER_LOADSCENE. Objects that enter in between are still read and
    // queued.
    bSceneLoaded = false;
    mSceneCache.Clear();
    mSceneDataList.clear();
    mDeathCache.clear();
    mLeaveCache.clear();
    mBackPlayers.clear();
    MapMgr& maps = MapMgr::Instance();
    // Taken once for the whole map. The player limit is changed only where it applies; elsewhere
    // the last value stays, but nothing here reads it while mIsPvp is false.
    mIsPvp = maps.IsPKShow();
    if (const MapRow* map = maps.Map(); map && mIsPvp) mMaxPlayerNum = map->maxPersons;
}

void ActorMsgMgr::OnEnterScene(GameEvent, EventParameter* parameter) {
    auto* buffer = parameter ? parameter->objParameter.As<NetReadBuffer*>() : nullptr;
    if (!buffer) return;
    MsgData_sSceneObjectEnterHead head;
    head.unpack(*buffer);
    buffer->pos = 0;  // the kind's own record begins with the head
    // Records for a map other than the current one are dropped, as are repeats of an object
    // already queued or present.
    if (head.Mapid != MapMgr::Instance().GetCurMapUID() || IsKnown(head.Guid)) return;
    Enter(static_cast<EntityType>(head.ObjType), head.Guid, *buffer);
}

// More than a query: a body still dying under this ID is removed here, so that the newcomer can
// take the ID over. Held players don't count as known; Enter deals with them.
bool ActorMsgMgr::IsKnown(int64_t serverID) {
    if (mSceneCache.Find(serverID)) return true;
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(serverID);
    auto leaving = std::ranges::find(mLeaveCache, actor);
    if (!actor || leaving == mLeaveCache.end()) return actor;
    // It comes back while the body of before still lies there.
    mLeaveCache.erase(leaving);
    Remove(*actor);
    return false;
}

// Queued players count as well, or a burst of arrivals would pass the limit before any was loaded.
// With a limit of 50, 48 actors and 2 queued make 48 + 2 - 1 = 49, so one more fits; with 3 queued
// it is 50 and none does. The signed size lets an empty scene give -1 instead of a huge number.
bool ActorMsgMgr::HasRoomForPlayer() const {
    // One of those in the scene is the local player.
    auto others = std::ssize(CoreEntry::gActorMgr()->GetAllPlayerActors()) + GetCacheNumber(EnEntType_Player) - 1;
    return others < mMaxPlayerNum;
}

void ActorMsgMgr::Enter(EntityType type, int64_t serverID, NetReadBuffer& buffer) {
    const Kind* kind = FindKind(type);
    if (!kind) return;
    std::shared_ptr<MsgData> record = kind->read(buffer);
    // Loaded at once, even before the map is ready, and neither queued nor indexed.
    if (type == EnEntType_StaticObj) return kind->load(*record);
    if (type == EnEntType_Item) {
        auto& item = static_cast<MsgData_sSceneObjectEnterItem&>(*record);
        // Drops of other roles are ignored. The role's own raise GE_ITEM_DROP now and
        // GE_OBJ_ITEM_ENTER later, when the queue gets to them.
        if (item.Owner != PlayerData::Instance().RoleID) return;
        CacheSceneObj(type, serverID, record);
        EventParameterPtr drop = EventParameter::Get(item.ConfigID);
        drop->intParameter1 = item.Count;
        drop->longParameter = item.Source;
        return Raise(GE_ITEM_DROP, drop);
    }
    constexpr int countdownMap = 31;
    // Such monsters are handed over and get no entry in the queue or index here, which is why
    // OnLeaveScene also goes through monsterList.
    if (type == EnEntType_Monster && CoreEntry::gCurrentMapDesc.Get<int>("type") == countdownMap)
        return FubenMsgMgr::Instance().AddMonster(std::static_pointer_cast<MsgData_sSceneObjectEnterMonster>(record));
    if (type == EnEntType_Player && mIsPvp && !HasRoomForPlayer()) {
        auto player = std::static_pointer_cast<MsgData_sSceneObjectEnterHuman>(record);
        // emplace leaves an entry that is already there, so the first record stays.
        if (!mBackPlayers.emplace(serverID, ActorMsgData{player}).second)
            LogMgr::ErrorLog("玩家已经在缓存中 guid:{0}", serverID);
        return;
    }
    // A player held earlier may enter again when there is room. Left in the list, he would be
    // queued a second time by PromotePlayer.
    mBackPlayers.erase(serverID);
    CacheSceneObj(type, serverID, record);
}

void ActorMsgMgr::FrameStep() {
    // Deaths and removals wait until the queue is empty, so that an object that is still queued
    // gets its actor before its death is looked at.
    if (!bSceneLoaded || !LoadCached()) return;
    LetDie();
    LetLeave();
}

// At least one a frame. False when the time was up before all were loaded.
bool ActorMsgMgr::LoadCached() {
    // The time is looked at before each object, never during a load, so a frame can overrun. If
    // each load takes 0.15 s, the second starts at 0.15, ends at 0.30, and the third waits for the
    // next frame.
    const auto start = std::chrono::steady_clock::now();
    while (!mSceneCache.IsEmpty()) {
        if (std::chrono::steady_clock::now() - start > mMaxPrcessingTime) return false;
        // Off the queue first: who hears of the load may clear it.
        SceneObjPtr object = mSceneCache.TakeFirst();
        if (const Kind* kind = FindKind(object->ObjType)) kind->load(*object->ObjData);
        // Only a promoted player carries this. The object itself lives on in the index, so it is
        // let go here.
        object->PlayerData = nullptr;
    }
    return true;
}

void ActorMsgMgr::LetDie() {
    // The list is swapped out first, so deaths put back, or added by whoever hears of one, go into
    // the new list and don't disturb the loop. A death without an actor waits until the object
    // loads, leaves, or the lists are cleared.
    for (auto& death : std::exchange(mDeathCache, {})) {
        if (CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(death->ID))
            ApplyDeath(*actor, *death);
        else
            mDeathCache.push_back(std::move(death));
    }
}

void ActorMsgMgr::LetLeave() {
    // References whose actor is gone are dropped; those still dying go into the new list for the
    // next frame.
    for (const ActorRef& actor : std::exchange(mLeaveCache, {})) {
        if (!actor) continue;
        if (IsDying(*actor))
            mLeaveCache.push_back(actor);
        else
            Remove(*actor);
    }
}

void ActorMsgMgr::OnObjectDead(const MsgData_sObjDeadInfo& message) {
    if (CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(message.ID))
        return ApplyDeath(*actor, message);
    // At most one death waits for each ID, and the latest wins. The message is copied, as it has
    // to outlast this call.
    DropDeath(message.ID);
    mDeathCache.push_back(std::make_shared<MsgData_sObjDeadInfo>(message));
}

void ActorMsgMgr::DropDeath(int64_t serverID) {
    std::erase_if(mDeathCache, [serverID](const auto& death) { return death->ID == serverID; });
}

void ActorMsgMgr::OnLeaveScene(const MsgData_sSceneObjectLeaveNotify& message) {
    const auto serverID = static_cast<int64_t>(message.ObjectID);
    DropDeath(serverID);
    // A held player was never queued or loaded, so there is nothing more to undo.
    if (mIsPvp && mBackPlayers.erase(serverID)) return;
    mSceneDataList.erase(serverID);
    mSceneCache.Remove(serverID);
    std::erase_if(FubenMsgMgr::Instance().monsterList,
                  [serverID](const auto& monster) { return monster->Guid == serverID; });
    // Portals are there before the rest of the scene.
    if (!bSceneLoaded && message.ObjectType != EnEntType_StaticObj) return;

    auto entities = CoreEntry::gEntityMgr();
    // Out of the registry first, then recycled, so that nobody finds a recycled entity by its ID.
    // The reference is tested again in case the removal has already ended the entity.
    auto recycle = [serverID](CEntity* entity, auto remove) {
        if (!entity) return;
        EntityRef leaving = entity;
        remove(serverID);
        if (leaving) leaving->RecycleObj();
    };
    switch (message.ObjectType) {
        case EnEntType_Item:
            return Raise(GE_OBJ_ITEM_LEAVE, EventParameter::Get(serverID));
        case EnEntType_StaticObj:
            return recycle(entities->GetPortalByServerID(serverID),
                           [&](int64_t id) { entities->RemovePortalByServerID(id); });
        case EnEntType_GatherObj:
            return recycle(entities->GetCollectionByServerID(serverID),
                           [&](int64_t id) { entities->RemoveCollectionByServerID(id); });
        case EnEntType_Trap:
            return recycle(entities->GetTrapByServerID(serverID),
                           [&](int64_t id) { entities->RemoveTrapByServerID(id); });
        default:
            break;
    }
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(serverID);
    if (!actor) return;
    // The body stays until its death is over, and LetLeave removes it then. The search keeps a
    // repeated leave message from listing it twice.
    if (IsDying(*actor)) {
        if (std::ranges::find(mLeaveCache, actor) == mLeaveCache.end()) mLeaveCache.push_back(*actor);
        return;
    }
    Remove(*actor);
    PromotePlayer();
}

// ID and type are read before recycling, after which the actor must not be relied on. The events
// go out last and carry just the ID, which no longer leads to an actor.
void ActorMsgMgr::Remove(CActorObject& actor) {
    const int64_t serverID = actor.serverID;
    const bool isPlayer = dynamic_cast<COtherPlayer*>(&actor);
    CoreEntry::gActorMgr()->RemoveActorByServerID(serverID);
    actor.RecycleObj();
    Raise(GE_ACTOR_REMOVE, EventParameter::Get(serverID));
    if (isPlayer) Raise(GE_OTHERPLAYER_LEAVE, EventParameter::Get(serverID));
}

// Takes one player at a time. The map is ordered by server ID, so the lowest goes first, not the
// one who waited longest: of 12 and 7, it is 7. Once queued, he counts in HasRoomForPlayer.
void ActorMsgMgr::PromotePlayer() {
    if (!mIsPvp || mBackPlayers.empty() || !HasRoomForPlayer()) return;
    ActorMsgData player = std::move(mBackPlayers.extract(mBackPlayers.begin()).mapped());
    CacheSceneObj(EnEntType_Player, player.Guid(), player.EnterData).PlayerData =
        std::make_shared<ActorMsgData>(player);
}

// bSceneLoaded stays as it is, so what enters afterwards is loaded as usual. The own actors are
// noted before the registry is emptied, spared from recycling, and registered again after
// ClearActor, which would otherwise lose them.
void ActorMsgMgr::Clear(bool keepsOwn) {
    mSceneDataList.clear();
    mSceneCache.Clear();
    mBackPlayers.clear();
    mDeathCache.clear();
    FubenMsgMgr::Instance().monsterList.clear();
    auto actors = CoreEntry::gActorMgr();
    std::vector<ActorRef> own;
    if (keepsOwn) own = actors->GetAllRobotActors();
    if (keepsOwn) own.emplace_back(actors->MainPlayer());
    for (const ActorRef& actor : actors->GetAllActors())
        if (actor && std::ranges::find(own, actor) == own.end()) actor->RecycleObj();
    actors->ClearActor();
    for (const ActorRef& actor : own) actors->AddActorObj(actor.Get());
    auto entities = CoreEntry::gEntityMgr();
    for (const EntityRef& entity : entities->GetAllEntities())
        if (entity) entity->RecycleObj();
    entities->ClearObjs();
}

void ActorMsgMgr::Describe(engine::TypeBuilder<ActorMsgMgr>& type) {
    type.Method<&ActorMsgMgr::GetEntityData>().Method<&ActorMsgMgr::GetCacheNumber>();
}

}  // namespace Orvex
