#pragma once

#include <array>
#include <string>
#include <vector>

#include "client/actors/entity/BaseAttr.h"
#include "client/core/ModuleMgr.h"
#include "client/ui/hud/ItemFlyAttr.h"
#include "client/ui/hud/PacedQueue.h"
#include "client/ui/hud/WidgetPool.h"

namespace Orvex {

class EventParameter;

/// Shows how the role's attributes change: its power at once, the others one after the other.
class FlyAttrManager final : public IModuleBase {
public:
    struct FlyAttrInfo {
        BaseAttrType AttrType;
        int64_t OldValue, NewValue;
    };

    static constexpr BaseAttrType ShowAttr[] = {
        BaseAttrType::Power,         BaseAttrType::Attack, BaseAttrType::Defence, BaseAttrType::MaxHP,
        BaseAttrType::DefenceIgnore, BaseAttrType::Hit,    BaseAttrType::Dodge,   BaseAttrType::Crit,
        BaseAttrType::Toughness,     BaseAttrType::Speed,  BaseAttrType::Impale,  BaseAttrType::ParryProb};
    /// By show type: power up, power down, attribute up, attribute down.
    static constexpr const char* Prefabs[] = {"UI/Prefabs/FlyAttr/ItemFlyPowerAdd",
                                              "UI/Prefabs/FlyAttr/ItemFlyPowerSub", "UI/Prefabs/FlyAttr/ItemFlyAttrAdd",
                                              "UI/Prefabs/FlyAttr/ItemFlyAttrSub"};
    static constexpr float ShowAttrGap = 0.3f;

    /// The values of what is watched, in the order of ShowAttr. GE_FLY_ATTR carries those before and after a change.
    static std::vector<double> GetShowAttr(const BaseAttr& attributes);

    bool LoadSrv(IModuleBaseMgr& registry) override;
    void InitializeSrv() override;

    /// At once, and nothing before the role is in the world.
    void ShowAttrChange(BaseAttrType type, int64_t oldValue, int64_t newValue, float delay);
    /// Under a name of the caller's own.
    void ShowTextChange(const std::string& text, int64_t oldValue, int64_t newValue, float delay);

    /// One that nobody shows; null without a template.
    ItemFlyAttr* GetFlyAttr(int showType);
    void RemoveFlyAttr(ItemFlyAttr& item);
    /// What they all hang under; null without a template.
    engine::Node* FlyAttrRoot();

    void LateStep() override;
    static void Describe(engine::TypeBuilder<FlyAttrManager>& type);

private:
    void OnGameEventAttrChange(const EventParameter& parameter);
    void OnSceneBegin() { isSceneLoad = false; }
    void OnSceneFinish() { isSceneLoad = true; }
    void AddToNeedShow(BaseAttrType type, int64_t oldValue, int64_t newValue);

    std::array<WidgetPool<ItemFlyAttr>, 4> m_CacheFlyAttr{
        WidgetPool<ItemFlyAttr>(Prefabs[0]), WidgetPool<ItemFlyAttr>(Prefabs[1]), WidgetPool<ItemFlyAttr>(Prefabs[2]),
        WidgetPool<ItemFlyAttr>(Prefabs[3])};
    PacedQueue<FlyAttrInfo> NeedShow{ShowAttrGap};
    engine::Ref<engine::SceneObject> m_FlyAttrRoot;
    bool isSceneLoad = false;  // a scene is there
};

}  // namespace Orvex
