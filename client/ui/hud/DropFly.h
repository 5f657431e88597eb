#pragma once

#include <optional>
#include <string>
#include <utility>

#include "client/ui/hud/FlyCurves.h"
#include "client/ui/widgets/ScreenHelpers.h"
#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

/// What the player sees of things that are picked up. DropTipMgr starts them, asks each frame whether they are over,
/// and keeps them for the next one.
namespace Orvex {

/// How a drop's name is coloured: with a gradient from top to bottom, if there is one.
struct DropColor {
    engine::Color text;
    std::optional<std::pair<engine::Color, engine::Color>> gradient;

    void ApplyTo(engine::Text& label) const;
};

/// A thing's icon on its way to the bag.
class DropItemFly final : public engine::Component {
public:
    // Set by the template. The place curves run from 0 at the thing to 1 at the bag.

    engine::Ref<FlyTextCurve> mAniCurve;
    engine::Ref<engine::Image> mItemIcon;
    float mAniTime = 1;  // seconds

    std::string mItemName;  // what is told once it arrives
    int mItemQuality = 0;

    /// From a point of the scene to one of the interface.
    void Init(double startTime, const std::string& icon, engine::Vec3 startPos, engine::Vec3 endPos,
              const std::string& itemName, int quality);
    /// True once it is over.
    bool UpdateItem(double realTime);

    static void Describe(engine::TypeBuilder<DropItemFly>& type);

private:
    double mAniStart = 0;
    engine::Vec3 mStartPos{0}, mEndPos{0};
};

/// A line at the top: what was picked up.
class DropItemGet final : public engine::Component {
public:
    // Set by the template.

    engine::Ref<FlyTextCurve> mAniCurve;  // places in units of the interface
    engine::Ref<engine::Text> mItemText;
    engine::Ref<engine::Image> mItemBg;

    void Init(double startTime, const std::string& text, const DropColor& color);
    /// True once it is over.
    bool UpdateItem(double realTime);

    static void Describe(engine::TypeBuilder<DropItemGet>& type);

private:
    double mAniStart = 0;
};

/// The count over money that was picked up.
class DropGoldFly final : public engine::Component {
public:
    // Set by the template.

    engine::Ref<FlyTextCurve> mAniCurve;  // places in units of the interface
    engine::Ref<engine::Text> mItemText;

    void Init(double startTime, int count, engine::Vec3 position);
    /// True once it is over.
    bool UpdateItem(double realTime);

    static void Describe(engine::TypeBuilder<DropGoldFly>& type);

private:
    double mAniStart = 0;
    engine::Vec3 mItemPos{0};
};

/// Takes an object of the scene to where an element of the interface covers it, faster and faster, and then back to the
/// pool that it came from.
class DropPickFly final : public engine::Component {
public:
    void Init(engine::Vec3 from, engine::Vec3 to);

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<DropPickFly>& type);

private:
    engine::Vec3 m_direction{0};  // from the camera
    float mDistance = 0;          // to the camera
    float mTimeParam = 3;
    engine::LifeRef<engine::SceneObject> m_flying;  // itself; none while it rests, and in its next life
};

}  // namespace Orvex
