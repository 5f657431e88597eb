#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/assets/pool/PrefabPool.h"
#include "client/core/ModuleMgr.h"
#include "client/ui/hud/DropItemShow.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

class EventParameter;
struct MsgData_sPickUpItem;
struct MsgData_sSceneObjectEnterItem;

/// What lies on the ground for the player.
struct DropItemInfo {
    DROP_TYPE dropType = DROPTYPE_GOLD;
    std::string dropEft;  // how it falls; names its pool
    engine::Vec3 dropPosition{0};
    int64_t serverID = 0;
    int32_t cfgID = 0;
    int32_t count = 0;
    engine::Ref<engine::SceneObject> dropItemObj;
    engine::Ref<DropItemShow> dropItem;
    engine::LifeRef<engine::SceneObject> dropQualityEftObj;
};

/// Shows what the server drops for the player, and picks up what the player comes near.
class DropMgr final : public IModuleBase {
public:
    bool LoadSrv(IModuleBaseMgr& registry) override;
    void InitializeSrv() override;

    /// The button to which things fly; null while the main panel isn't there.
    engine::Node* PickFlyTarget();

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<DropMgr>& type);

private:
    using Pool = std::unique_ptr<GameObjectPool>;

    void OnBeginLoadScene() { isSceneLoaded = false; }
    void OnSceneLoaded();
    void OnDropEnter(const EventParameter& parameter);
    void OnDropLeave(const EventParameter& parameter);
    void OnTeleport(const EventParameter& parameter);
    void OnPickUp(const MsgData_sPickUpItem& reply);
    /// The scene's things are gone, or come again.
    void OnClear();

    Pool MakePool(const std::string& fall, const std::string& stay) const;
    void Show(const MsgData_sSceneObjectEnterItem& drop);
    GameObjectPool* PoolOf(const DropItemInfo& drop) const;
    bool CanPick(const DropItemInfo& drop) const;
    void Pick(int64_t serverID);
    void ShowPick(const DropItemInfo& drop);
    void FindFlyTargets();
    void Release(const DropItemInfo& drop);
    void ReleaseAll();

    float pickMaxDistance = 3;
    bool isSceneLoaded = false;
    std::vector<DropItemInfo> m_DropItemList;  // in the order of their coming
    std::map<int64_t, bool> hasAddedItems;     // that the server was asked for, by id; true: it won't give them
    std::vector<int64_t> m_PickItems;
    engine::Ref<engine::SceneObject> m_poolRoot;
    Pool m_moneyEftObjectPool;
    std::map<std::string, Pool> m_itemEftPoolDict;
    engine::Ref<engine::Node> m_BagTransform, m_PickFlyTransform;
};

}  // namespace Orvex
