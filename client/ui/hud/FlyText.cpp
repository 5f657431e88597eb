/*
 * Puts a text or picture at a point of the scene and moves it along its template's curves. Init
 * chooses the graphic that flies, fills it and fixes the point, the side and a random offset.
 * UpdateItem then works from these alone and tells by its result when the flight is over. It
 * counts from AniStart, which Init leaves to the caller. The CommonTools functions offer the same
 * placing and motion for nodes that are not a FlyText.
 */
#include "client/ui/hud/FlyText.h"

#include "client/actors/MainPlayer.h"
#include "client/assets/bundle/AtlasManager.h"
#include "client/config/ConfigGetters.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/tools/CommonTools.h"
#include "client/ui/OverScene.h"
#include "engine/core/Describe.h"
#include "engine/math/Random.h"

namespace Orvex {

using engine::Vec2;
using engine::Vec3;

namespace {

/// The node that the model's row names, anywhere in the body; else "E_top".
Vec3 HitPoint(const CActorObject& actor) {
    const auto name = actor.ModelConfig().Get<std::string>("beHitPoint");
    engine::Node* node = name.empty() ? nullptr : actor.GetNode().DeepFindChild(name);
    if (!node) node = actor.GetNode().FindChild("E_top");
    // With neither node the scene's origin is used, not the actor's own place.
    return node ? node->Position() : Vec3(0);
}

// Compared on the screen, so the answer depends on the camera. The player, an equal place and a
// missing camera or player all count as not left.
bool IsLeftOfPlayer(const CActorObject& actor) {
    const auto camera = CoreEntry::GetMainCamera();
    const CActorObject* player = MainPlayer();
    if (actor.IsLocalPlayer() || !camera || !player) return false;
    return camera->WorldToScreen(actor.GetNode().Position()).x < camera->WorldToScreen(player->GetNode().Position()).x;
}

// Draws land on a grid: from (-40, -40) with step 2, the draws 10 and 5 give (-20, -30).
Vec2 Somewhere(int step, Vec2 least, int columns, int rows) {
    return least + static_cast<float>(step) * Vec2(engine::RandomInt(0, columns), engine::RandomInt(0, rows));
}

}  // namespace

// The result tells whether to mirror the flight. Without an actor or its model row the root stays
// where it was and the result is false. A bindName that is not found falls back to the hit point.
bool CommonTools::SetFlyTextRootPos(const FlyTextCurve*, engine::SceneObject* owner, const std::string& bindName,
                                    engine::Node& root) {
    const auto* actor = owner ? owner->Get<CActorObject>() : nullptr;
    if (!actor || !actor->ModelConfig()) return false;
    const engine::Node* named = bindName.empty() ? nullptr : actor->GetNode().FindChild(bindName);
    PlaceOverScene(root, named ? named->Position() : HitPoint(*actor));
    return IsLeftOfPlayer(*actor);
}

void CommonTools::SetFlyTextCurveParams(const FlyTextCurve& curve, float runTime, engine::Node& tran,
                                        engine::Text& text) {
    SetFlyTextCurveParamsOffest(curve, runTime, false, 0, 0, tran, text);
}

void CommonTools::SetFlyTextCurveParamsOffest(const FlyTextCurve& curve, float runTime, bool inverse, float offestX,
                                              float offestY, engine::Node& tran, engine::Graphic& graphic) {
    const float x = curve.GetAnimationPosX(runTime);
    // Only the curve is mirrored, not the offset: 30 from the curve and an offset of 5 give 35, or
    // -25 when inverse.
    tran.SetLocalPosition({offestX + (inverse ? -x : x), offestY + curve.GetAnimationPosY(runTime), 0});
    curve.Show(runTime, tran, graphic);
}

// For BuffImage the text is the name of a sprite. If the template lacks the graphic that is
// needed, mAniShow is empty and UpdateItem ends the flight at its first call.
void FlyText::Init(engine::SceneObject* owner, const std::string& text, FlyTextType type, int isGood) {
    if (type == FlyTextType::BuffImage) {
        if (ShowImage) ShowImage->sprite = AtlasManager::Instance().GetSprite(text);
        mAniShow = ShowImage.Get();
    } else {
        if (ShowText) ShowText->text = text;
        mAniShow = ShowText.Get();
    }
    if (type == FlyTextType::VipEquip && ShowImage) {
        constexpr int firstBadge = 1418;
        // The badges' sprite names are texts with consecutive ids, so 2 reads 1418 + 2 - 1 = 1419.
        // Any other number keeps the sprite that is there.
        if (isGood >= 1 && isGood <= 3)
            ShowImage->sprite = AtlasManager::Instance().GetSprite(LocalizeDocument::GetDoc(firstBadge + isGood - 1));
        ShowImage->SetNativeSize();
    }
    // The point is taken once, so the text does not follow an actor that walks on.
    InitBindPosition(owner);
    StartPosition = IsReduceRandom ? Somewhere(1, {-10, -10}, 10, 15) : Somewhere(2, {-40, -40}, 40, 60);
}

void FlyText::InitBindPosition(engine::SceneObject* owner) {
    const auto* actor = owner ? owner->Get<CActorObject>() : nullptr;
    BindPosition = actor ? HitPoint(*actor) : Vec3(0);
    Inverse = actor && IsLeftOfPlayer(*actor);
}

bool FlyText::UpdateItem(double now) {
    // Reporting the end here lets the owner take back an item that could never finish.
    if (!AniCurve || !mAniShow) return true;
    const auto time = static_cast<float>(now - AniStart);
    // Projected anew at each call, because the camera may have moved since the last one.
    PlaceOverScene(GetNode(), BindPosition);
    CommonTools::SetFlyTextCurveParamsOffest(*AniCurve, time, Inverse, StartPosition.x, StartPosition.y,
                                             mAniShow->GetNode(), *mAniShow);
    return time > AniCurve->GetAnimationTime();
}

void FlyText::Describe(engine::TypeBuilder<FlyText>& type) {
    type.Field<&FlyText::AniCurve>()
        .Field<&FlyText::ShowText>()
        .Field<&FlyText::ShowImage>()
        .Field<&FlyText::IsReduceRandom>()
        .Property<&FlyText::StartPosition>()
        .Property<&FlyText::BindPosition>()
        .Property<&FlyText::Inverse>();
}

}  // namespace Orvex
