/*
 * Plays the effects of picked-up things. Three of the classes are widgets: Init stores a start
 * time and content, then UpdateItem samples a curve by the time passed, places the node and
 * returns true when its owner may take it back. A missing curve or target also returns true, so an
 * incomplete template ends at once. DropPickFly instead moves a scene object by itself in
 * FrameStep, and hands it back to its pool on arrival.
 */
#include "client/ui/hud/DropFly.h"

#include <algorithm>

#include "client/assets/bundle/AtlasManager.h"
#include "client/assets/pool/PrefabPool.h"
#include "client/core/CoreEntry.h"
#include "client/ui/OverScene.h"
#include "client/ui/UiCamera.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/pool/Pooled.h"
#include "engine/pool/SpawnPool.h"
#include "engine/text/Format.h"

namespace Orvex {

using engine::Vec2;
using engine::Vec3;

void DropColor::ApplyTo(engine::Text& label) const {
    label.color = text;
    auto* effect = label.Owner().Get<UIGradient>();
    if (!effect) return;
    // Switched both ways, since a reused label may still carry the gradient of its last text.
    effect->SetEnabled(gradient.has_value());
    if (!gradient) return;
    effect->SetTopColor(gradient->first);
    effect->SetBottomColor(gradient->second);
}

void DropItemFly::Init(double startTime, const std::string& icon, Vec3 startPos, Vec3 endPos,
                       const std::string& itemName, int quality) {
    mAniStart = startTime;
    mItemName = itemName;
    mItemQuality = quality;
    if (mItemIcon) {
        mItemIcon->sprite = AtlasManager::Instance().GetSprite(icon);
        mItemIcon->SetNativeSize();
    }
    // The scene point is turned into a place on the interface first and then read back, so that
    // mStartPos and mEndPos can be subtracted from each other.
    PlaceOverScene(GetNode(), startPos);
    mStartPos = GetNode().Position();
    mEndPos = endPos;
}

// Each axis has its own curve, which bends the path. From (100, 100) to (300, 500) with curve
// values 0.5 and 0.25, the icon stands at (200, 200). The depth stays that of the start.
bool DropItemFly::UpdateItem(double realTime) {
    if (!mAniCurve || !mItemIcon) return true;
    const auto passed = static_cast<float>(realTime - mAniStart);
    const float part = std::clamp(passed / mAniTime, 0.0f, 1.0f);
    const Vec2 way = Vec2(mEndPos - mStartPos) * Vec2(mAniCurve->x.At(part), mAniCurve->y.At(part));
    GetNode().SetPosition(mStartPos + Vec3(way, 0));
    mAniCurve->Show(part, GetNode(), *mItemIcon);
    // Asks the unclamped time, because part stops at 1 and could not tell that the end has passed.
    return passed > mAniTime;
}

void DropItemFly::Describe(engine::TypeBuilder<DropItemFly>& type) {
    type.Field<&DropItemFly::mAniCurve>().Field<&DropItemFly::mItemIcon>().Field<&DropItemFly::mAniTime>();
}

void DropItemGet::Init(double startTime, const std::string& text, const DropColor& color) {
    mAniStart = startTime;
    // Without a text nothing is filled in, and UpdateItem reports the line as over at its first
    // call.
    if (!mItemText) return;
    mItemText->text = text;
    color.ApplyTo(*mItemText);
}

bool DropItemGet::UpdateItem(double realTime) {
    if (!mAniCurve || !mItemText) return true;
    // The curves get the time itself here, not a share from 0 to 1 as in DropItemFly.
    const auto time = static_cast<float>(realTime - mAniStart);
    GetNode().SetLocalPosition({mAniCurve->x.At(time), mAniCurve->y.At(time), 0});
    mAniCurve->Show(time, GetNode(), *mItemText);
    // Comes after Show, so that the background takes the alpha the text has in this frame.
    if (mItemBg) mItemBg->color.a = mItemText->color.a;
    return time > mAniCurve->GetAnimationTime();
}

void DropItemGet::Describe(engine::TypeBuilder<DropItemGet>& type) {
    type.Field<&DropItemGet::mAniCurve>().Field<&DropItemGet::mItemText>().Field<&DropItemGet::mItemBg>();
}

void DropGoldFly::Init(double startTime, int count, Vec3 position) {
    mAniStart = startTime;
    // Kept as a scene point; UpdateItem projects it again each frame.
    mItemPos = position;
    if (mItemText) mItemText->text = engine::Format("+ {0}", count);
}

bool DropGoldFly::UpdateItem(double realTime) {
    if (!mAniCurve || !mItemText) return true;
    const auto time = static_cast<float>(realTime - mAniStart);
    // Placed anew before the curve's offset is added. The number so stays over its spot when the
    // camera moves, and offsets do not add up from frame to frame.
    PlaceOverScene(GetNode(), mItemPos);
    GetNode().SetLocalPosition(GetNode().LocalPosition() + Vec3(mAniCurve->x.At(time), mAniCurve->y.At(time), 0));
    mAniCurve->Show(time, GetNode(), *mItemText);
    return time > mAniCurve->GetAnimationTime();
}

void DropGoldFly::Describe(engine::TypeBuilder<DropGoldFly>& type) {
    type.Field<&DropGoldFly::mAniCurve>().Field<&DropGoldFly::mItemText>();
}

// Aims along the camera's ray through the screen point of the interface element, at the distance
// the object had at the start. m_flying is set last: without both cameras FrameStep leaves the
// object where it is.
void DropPickFly::Init(Vec3 from, Vec3 to) {
    GetNode().SetPosition(from);
    GetNode().SetRotation(engine::noRotation);
    GetNode().SetLocalScale(Vec3(1));
    const auto camera = CoreEntry::GetMainCamera();
    const engine::Camera* ui = UiCamera();
    if (!camera || !ui) return;
    mDistance = glm::distance(from, camera->GetNode().Position());
    m_direction = camera->ScreenToRay(Vec2(ui->WorldToScreen(to))).direction;
    // Set back for each flight, as FrameStep raises it.
    mTimeParam = 3;
    m_flying = Owner();
}

void DropPickFly::FrameStep() {
    const auto camera = CoreEntry::GetMainCamera();
    if (!m_flying || !camera) return;
    constexpr float near = 0.1f, faster = 0.05f;
    // Worked out each frame, so the goal moves along with the camera.
    const Vec3 end = camera->GetNode().Position() + m_direction * mDistance;
    const Vec3 place = GetNode().Position();
    // Each step covers a share of the way that is left: with a delta of 0.02 and a factor of 3 it
    // is 6%. Such steps only come closer, so a distance of 0.1 counts as arrived. The cap at 1
    // keeps a long frame from overshooting.
    if (glm::distance(place, end) > near) {
        GetNode().SetPosition(
            engine::Lerp(place, end, std::min(engine::World::Current().time.delta * mTimeParam, 1.0f)));
        mTimeParam += faster;
        return;
    }
    // Cleared before the object goes back, so that in its next life it rests until Init is called.
    m_flying = nullptr;
    const auto* copy = Owner().Get<engine::Pooled>();
    if (auto* pool = copy ? dynamic_cast<PrefabPoolBase*>(copy->Pool()) : nullptr)
        pool->RecyclePrefabInstance(Owner());
    else
        engine::SpawnPool::ReturnLater(Owner());
}

void DropPickFly::Describe(engine::TypeBuilder<DropPickFly>& type) { type.Method<&DropPickFly::Init>(); }

}  // namespace Orvex
