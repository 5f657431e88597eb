#pragma once

#include <set>

#include "engine/core/SceneObject.h"
#include "engine/ui/Image.h"

namespace engine {
class PolygonCollider;
}

/// Small parts that pointers meet.
namespace Orvex {

/// A rectangle that nobody sees and pointers meet.
class UIEventElement final : public engine::Graphic {
protected:
    void BuildMesh(std::vector<engine::UiVertex>&) override {}
};

/// The same with the outline of the polygon beside it. For canvases that a camera draws.
class UIPolygonElement final : public engine::Image {
public:
    /// Null without one.
    engine::PolygonCollider* polygon() const;

    bool IsHit(engine::Vec2 screenPoint, const engine::Camera* camera) const override;
    static void Describe(engine::TypeBuilder<UIPolygonElement>& type);

protected:
    void BuildMesh(std::vector<engine::UiVertex>&) override {}

private:
    mutable engine::Ref<engine::PolygonCollider> _polygon;
};

/// The sound of the button beside it.
class UIClickSound final : public engine::Component {
public:
    int soundID = 900000;  // 0: none

    void OnSoundClick();

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<UIClickSound>& type);
};

/// A hint that goes at the next touch, unless that meets one of its own parts: they are tagged "levelupGuild".
class LevelUpGuildTouch final : public engine::Component {
public:
    bool IsTouching();
    void CloseTk() { engine::Destroy(Owner()); }
    static bool IsPositionOverUI(engine::Vec2 pos);

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<LevelUpGuildTouch>& type);

private:
    bool bClose = false;
    std::set<int> m_ownFingers;  // that came down on its parts
};

}  // namespace Orvex
