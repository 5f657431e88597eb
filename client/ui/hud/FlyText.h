#pragma once

#include <string>

#include "client/ui/hud/FlyCurves.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Orvex {

/// The kinds of flying texts; only those up to BuffImage have a template.
enum class FlyTextType : int {
    MonsterNormal,
    PlayerNormal,
    Crit,
    AddHP,
    Buff,
    Special,
    Huanling,
    Mochong,
    VipEquip,
    VipEquipNum,
    BuffImage,
    BuffImagePlayer,
    CritPlayer,
    Poison,
    PoisonPlayer,
    Thunder,
    ThunderPlayer,
    Ice,
    IcePlayer,
    Wind,
    WindPlayer,
    BuffPlayer,
    Max
};

/// A number, word or picture that rises from where an actor was hit.
class FlyText final : public engine::Component {
public:
    // Set by the template.

    engine::Ref<FlyTextCurve> AniCurve;
    engine::Ref<engine::Text> ShowText;
    engine::Ref<engine::Image> ShowImage;  // in place of the text, or a badge beside it
    bool IsReduceRandom = false;           // it begins nearer to the point

    double AniStart = 0;            // real time
    engine::Vec2 StartPosition{0};  // beside the point
    engine::Vec3 BindPosition{0};   // in the scene
    bool Inverse = false;           // it flies to the left

    /// `isGood` picks the badge of VipEquip, from 1 to 3.
    void Init(engine::SceneObject* owner, const std::string& text, FlyTextType type, int isGood);
    /// True once it is over.
    bool UpdateItem(double now);

    static void Describe(engine::TypeBuilder<FlyText>& type);

private:
    void InitBindPosition(engine::SceneObject* owner);

    engine::Ref<engine::Graphic> mAniShow;  // what flies
};

}  // namespace Orvex
