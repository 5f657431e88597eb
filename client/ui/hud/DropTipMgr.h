#pragma once

#include <string>

#include "client/core/ModuleMgr.h"
#include "client/ui/hud/DropFly.h"
#include "client/ui/hud/PacedQueue.h"
#include "client/ui/hud/WidgetPool.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

class EventParameter;

/// Names over the things that lie on the ground, and what is seen when they are picked up: an icon that flies to the
/// bag, the bag's pulse, and a line for each thing, one after the other. UIEventMgr tells of them:
///
///     EU_ADD_DROPITEMTEXT     the thing's object, text, quality, whether it is money
///     EU_REMOVE_DROPITEMTEXT  the thing's object
///     EU_SHOW_DROPFLY         icon, where it lay, the bag's place, text, quality
///     EU_SHOW_DROPGOLDGFLY    count, where it lay
///     EU_SHOW_DROPFLYTIP      text, quality
class DropTipMgr final : public IModuleBase {
public:
    /// The name over one thing.
    class DropText final : public engine::Component {
    public:
        engine::LifeRef<engine::SceneObject> dropItemObj;
        engine::Ref<engine::Image> textBg;
        engine::Ref<engine::Text> text;

        void OnCreated() override;
    };

    bool LoadSrv(IModuleBaseMgr& registry) override;
    void InitializeSrv() override;

    void Create(engine::SceneObject* dropItemObj, const std::string& text, int quality, bool isGold);
    void ShowDropFlyItem(const std::string& icon, engine::Vec3 from, engine::Vec3 to, const std::string& text,
                         int quality);
    void ShowDropGoldFlyItem(int count, engine::Vec3 position);
    void ShowDropFlyTipItem(const std::string& name, int quality);

    /// The canvas of the names, and that of what flies; made at first use.
    engine::Node* DropTextRoot();
    engine::Node* DropFlyRoot();

    void FollowStep() override;
    static void Describe(engine::TypeBuilder<DropTipMgr>& type);

private:
    struct FlyTipInfo {
        std::string name;
        int quality;
    };

    void OnEvent();
    void OnShowFlyTips(const EventParameter& parameter);
    /// Nothing of the old scene stays.
    void OnBeginSceneLoad();
    /// No name is shown over a panel.
    void PartLabels();
    void OnArrived(const DropItemFly& item);
    static void DoBagTween();

    engine::Ref<engine::SceneObject> mDropTextRoot, mDropFlyRoot;
    WidgetPool<DropText> m_labels{"UI/Prefabs/Drop/DropText"};
    WidgetPool<DropItemFly> m_flies{"UI/Prefabs/Drop/DropFlyItem"};
    WidgetPool<DropGoldFly> m_goldFlies{"UI/Prefabs/Drop/DropGoldFlyItem"};
    WidgetPool<DropItemGet> m_lines{"UI/Prefabs/Drop/DropFlyTipItem"};
    PacedQueue<FlyTipInfo> mProcessFlyTips{1.5};
};

}  // namespace Orvex
