/*
 * Gives an image the hit area of a polygon, plays the sound of a clicked button, and removes a
 * hint at the next touch outside its parts. The polygon test carries the screen point through the
 * canvas camera to the collider on the same object. The sound hooks itself to the button at
 * creation and looks up its clip at each click. The hint looks at the touches once a frame and
 * remembers the fingers that came down on its parts, so that holding or dragging them doesn't
 * close it.
 */
#include "client/ui/input/PointerWidgets.h"

#include <algorithm>

#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/world/sound/SoundClipMgr.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

engine::PolygonCollider* UIPolygonElement::polygon() const {
    // Looked up at first use and kept. While there is no collider, the reference stays empty and
    // each call looks again.
    if (!_polygon) _polygon = Owner().Get<engine::PolygonCollider>();
    return _polygon.Get();
}

bool UIPolygonElement::IsHit(engine::Vec2 screenPoint, const engine::Camera* camera) const {
    if (!camera) {
        LogMgr::LogWarning("UIPolygonElement need the canvas render mode is camera!");
        return false;
    }
    const engine::Canvas* canvas = GetCanvas();
    const engine::PolygonCollider* outline = polygon();
    if (!canvas || !outline) return false;
    // The plane distance puts the point on the plane of the canvas; then only its world x and y
    // are held against the outline.
    return outline->Contains(
        engine::Vec2(camera->ScreenToWorld(engine::Vec3(screenPoint, canvas->Root().planeDistance))));
}

void UIPolygonElement::Describe(engine::TypeBuilder<UIPolygonElement>& type) {
    type.Base<engine::Image>().Property<&UIPolygonElement::polygon>();
}

void UIClickSound::OnCreated() {
    if (auto* button = Owner().Get<engine::Button>())
        button->onClick.Add(engine::Delegate<void()>::Of<&UIClickSound::OnSoundClick>(this));
}

void UIClickSound::OnSoundClick() {
    if (!CoreEntry::cfg_bEaxToggle || soundID == 0) return;
    const auto path = SoundMgr::GetAudioPath(soundID);
    if (!path) return LogMgr::LogError("无效音效ID:{0}", soundID);
    auto clip = SoundClipMgr::Instance().GetAudioClip(*path);
    if (!clip) return LogMgr::LogError("音效配置错误 路径:{0}  id{1}", *path, soundID);
    engine::Audio::PlayOnce(clip);
}

void UIClickSound::Describe(engine::TypeBuilder<UIClickSound>& type) {
    type.Field<&UIClickSound::soundID>().Method<&UIClickSound::OnSoundClick>();
}

void LevelUpGuildTouch::FrameStep() {
    if (bClose) return;
    // The answer is kept, so a further frame step returns at once and doesn't destroy the object
    // again.
    bClose = IsTouching();
    if (bClose) CloseTk();
}

bool LevelUpGuildTouch::IsTouching() {
    using enum engine::TouchPhase;
    for (const engine::Touch& touch : engine::Input::Touches()) {
        if (touch.phase == Began) {
            if (!IsPositionOverUI(touch.position)) return true;
            m_ownFingers.insert(touch.finger);
            return false;
        }
        // A finger that goes up is forgotten and doesn't close the hint. One that is held but was
        // not seen coming down on a part does: a finger already on the screen when the hint
        // appears is such a one.
        if (touch.phase == Ended || touch.phase == Cancelled)
            m_ownFingers.erase(touch.finger);
        else if (!m_ownFingers.contains(touch.finger))
            return true;
    }
    return false;
}

bool LevelUpGuildTouch::IsPositionOverUI(engine::Vec2 pos) {
    // One tagged hit is enough, however many other things the pointer meets at that place.
    return std::ranges::any_of(engine::Pointers::HitsAt(pos),
                               [](const engine::PointerHit& hit) { return hit.object->tag == "levelupGuild"; });
}

void LevelUpGuildTouch::Describe(engine::TypeBuilder<LevelUpGuildTouch>& type) {
    type.Method<&LevelUpGuildTouch::IsTouching>()
        .Method<&LevelUpGuildTouch::CloseTk>()
        .Method<&LevelUpGuildTouch::IsPositionOverUI>();
}

}  // namespace Orvex
