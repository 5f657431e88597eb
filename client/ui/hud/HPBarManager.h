#pragma once

#include <map>
#include <memory>
#include <unordered_map>

#include "client/core/ActorType.h"
#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "client/ui/hud/CollectionInfo.h"
#include "client/ui/hud/HPBar.h"
#include "client/ui/hud/TalkTipPet.h"
#include "client/ui/hud/WidgetPool.h"
#include "engine/core/World.h"

namespace Orvex {

class CPetObject;
class PlayerHP;

/// What floats over the actors' heads: their bars, a boss's bar at the top of the screen, names of things to gather,
/// and the bubble in which the player's own pet talks. The actors' PlayerHP say by events when there is a bar.
class HPBarManager final : public engine::WorldModule {
public:
    static HPBarManager& Instance() { return engine::World::Current().Module<HPBarManager>(); }

    explicit HPBarManager(engine::World&) {}
    HPBarManager(const HPBarManager&) = delete;

    /// Once, when the role's messages are bound.
    void RegisterGameEventListener();
    /// Made at first use; null while its template is missing.
    engine::Node* HPBarRoot();

    bool IsHaveBossBar() const { return !mBossHPBar.empty(); }
    /// The bar over that actor's head; null without one.
    HPBar* GetCurObjBar(int64_t roleId) const;

    void OnCreatePetTalk(CPetObject& pet);
    void OnDestroyPetTalk(CPetObject& pet);
    void RemoveAllTalk();

    // Seconds from one talk to the next, and how long one lasts.

    int TalkGap() { return Timing(mTalkGap, "val1"); }
    int TalkDuration() { return Timing(mTalkDuration, "val2"); }

    static void Describe(engine::TypeBuilder<HPBarManager>& type);

private:
    using Model = std::shared_ptr<PlayerHP>;
    using Bars = std::unordered_map<Model, engine::Ref<HPBar>>;
    using Tags = std::map<int64_t, engine::Ref<CollectionInfo>>;

    /// Null for a kind of actor without bars.
    WidgetPool<HPBar>* PoolOf(ActorType at, bool bMonsterFriend);
    HPBar* GetHPBar(ActorType at, bool bMonsterFriend);
    void RemoveHPBar(HPBar& bar);
    void Remove(Bars& bars, const Model& model);

    void OnGameEventCreate(const EventParameter& parameter);
    void OnGameEventDestory(const EventParameter& parameter);
    /// Something about an actor has changed, and with it its bars.
    void OnGameEventChange(GameEvent ge, EventParameter* parameter);
    void OnGameEventCollectInfoCreate(const EventParameter& parameter);
    void OnGameEventCollectInfoDestory(const EventParameter& parameter);
    void OnGameEventMagickeyInfoCreate(const EventParameter& parameter);
    void OnGameEventMagickeyInfoDestroy(const EventParameter& parameter);
    void OnBeginLoadScene();
    /// Villagers' in front, then the nearer ones, and no name over another.
    void SortBars();
    static int Timing(int& known, const char* column);

    engine::Ref<engine::SceneObject> m_HPBarRoot;
    std::map<ActorType, WidgetPool<HPBar>> m_CacheHPBar;
    WidgetPool<HPBar> m_CacheHPBarFriendMonster{"UI/Prefabs/HPBar/ItemHPBarMonsterFriend"};
    Bars mActorHPBar;  // over heads
    Bars mBossHPBar;   // at the top of the screen
    WidgetPool<CollectionInfo> m_CacheCollectionInfo{"UI/Prefabs/HPBar/ItemCollectionInfo"};
    Tags m_CollectionInfo;  // by the thing's server id
    WidgetPool<CollectionInfo> m_CacheMagicKeyInfo{"UI/Prefabs/HPBar/ItemMagickeyInfo"};
    Tags m_MagicKeyInfo;  // by the master's server id
    WidgetPool<TalkTipPet> mCachePetTalk{"UI/Prefabs/HPBar/ItemTalkPet"};
    std::map<int64_t, engine::Ref<TalkTipPet>> mPetTalk;  // by the pet's server id
    int mTalkGap = 0, mTalkDuration = 0;                  // 0: not read yet
};

}  // namespace Orvex
