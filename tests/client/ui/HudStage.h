#pragma once

#include <string>
#include <vector>

#include "client/core/ModuleMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/ui/hud/HPBarManager.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/render/Picture.h"
#include "tests/client/actors/Fighters.h"

/// The battlefield as the player sees it: with a camera behind the player, and the interface's over it.
class HudStage : public Battlefield {
public:
    HudStage() {
        engine::Picture::Current().Open({.width = 1136, .height = 640, .hidden = true});
        engine::Picture::Current().SetRasterises(false);
        auto& view = engine::SceneObject::Create("view");
        view.tag = "MainCamera";
        camera = view.Add<engine::Camera>();
        view.GetNode().SetPosition({20, 3, 12});
        Orvex::MainPanelMgr::Instance()->PanelManager::Init();
        bars.RegisterGameEventListener();
        Frame();
    }
    ~HudStage() { engine::Picture::Current().SetRasterises(true); }

    /// What is seen below the node, by the words in it; pictures without words count as "".
    static std::vector<std::string> Texts(const engine::Node* root) {
        std::vector<std::string> texts;
        for (const engine::Node* child : root ? root->Children() : std::vector<engine::Node*>()) {
            if (!child->Owner().IsActive()) continue;
            auto* text = child->Owner().GetFirstInTree<engine::Text>();
            texts.push_back(text ? text->text : "");
        }
        return texts;
    }
    static engine::Node* Part(const engine::Component& widget, std::string_view path) {
        return widget.GetNode().FindChild(path);
    }
    /// Whether the interface's camera has the element before it.
    static bool IsInSight(const engine::Component& widget) {
        const engine::Vec3 place =
            Orvex::MainPanelMgr::Instance()->uiCamera()->WorldToScreen(widget.GetNode().Position());
        return place.z > 0 && place.z < 3000;
    }

    Orvex::HPBarManager& bars = Orvex::HPBarManager::Instance();
    engine::Ref<engine::Camera> camera;
};
