/*
 * Keeps the main camera behind and above a target, at a distance and angle that input and scripts
 * may change. CameraUpdate is the regular step: it eases the ride distance, places the camera
 * through UpdateMainCameraTransform and looks for obstacles at intervals. A change of target can
 * blend along a curve, starting from the last followed point, which also serves when there is no
 * target. Events pause the placing for the height mode, switch the picture off behind full-screen
 * panels and tell when riding starts or ends.
 */
#include "client/world/camera/CameraFollow.h"

#include <algorithm>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/RideData.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/widgets/UIFPS.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"
#include "engine/render/Picture.h"
#include "engine/tween/Tween.h"

namespace Orvex {

using engine::Node;
using engine::Vec2;
using engine::Vec3;

// The height events are heard from creation to destruction, so m_bActive stays right while the
// component is disabled; the other events come and go with OnEnabled and OnDisabled.
void CameraFollow::OnCreated() {
    for (GameEvent event : {GE_CAMERA_EVENT_HEIGHT_ACTIVE, GE_CAMERA_EVENT_HEIGHT_DISABLE})
        CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&CameraFollow::OnEvent>(this), true);
}

void CameraFollow::OnEnabled() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_UPDATE_CAMERA_POSITION_IMMEDIATE, EventFunction::Of<&CameraFollow::OnEvent>(this), true);
    for (GameEvent event : {GE_UI_OPEN, GE_UI_CLOSE})
        events->AddListener(event, EventFunction::Of<&CameraFollow::OnUIChange>(this), true);
    events->AddListener(GE_RIDE_STAGE_CHANGE, EventFunction::Of<&CameraFollow::OnRideStateChange>(this), true);
}

void CameraFollow::OnDisabled() {
    auto events = CoreEntry::gEventMgr();
    if (!events) return;
    events->RemoveListener(GE_UPDATE_CAMERA_POSITION_IMMEDIATE, EventFunction::Of<&CameraFollow::OnEvent>(this));
    for (GameEvent event : {GE_UI_OPEN, GE_UI_CLOSE})
        events->RemoveListener(event, EventFunction::Of<&CameraFollow::OnUIChange>(this));
    events->RemoveListener(GE_RIDE_STAGE_CHANGE, EventFunction::Of<&CameraFollow::OnRideStateChange>(this));
}

void CameraFollow::OnDestroyed() {
    // Stands before the early return, so that obstacles are restored even without an event
    // manager.
    RestoreObstacles();
    auto events = CoreEntry::gEventMgr();
    if (!events) return;
    for (GameEvent event : {GE_CAMERA_EVENT_HEIGHT_ACTIVE, GE_CAMERA_EVENT_HEIGHT_DISABLE})
        events->RemoveListener(event, EventFunction::Of<&CameraFollow::OnEvent>(this));
}

void CameraFollow::OnStart() {
    Owner().GetOrAdd<UIFPS>();
    m_RideState = RideData::Instance().mRideState;
    // A camera that starts while the player rides has the full ride distance at once and doesn't
    // ease out to it.
    m_RideDistance = m_RideState != 0 ? SRideDistance : 0;
    // A distance set before the start gives way to m_initDistance.
    m_distance = m_initDistance;
    // The last follow camera's stays for the boss cameras.
    if (const Node* listener = GetNode().FindChild("audioListener")) {
        m_audioListerObj = listener->Owner();
    } else {
        m_audioListerObj = engine::SceneObject::Create("audioListener", &GetNode());
        m_audioListerObj->Add<engine::AudioListener>();
    }
    CurRotationAngle = m_rotationAngle;
    CurHeight = m_height;
}

void CameraFollow::OnEvent(GameEvent ge, EventParameter*) {
    // This places the camera even during the height mode, because m_bActive is tested in
    // CameraUpdate and not in the placing itself.
    if (ge == GE_UPDATE_CAMERA_POSITION_IMMEDIATE)
        UpdateMainCameraTransform();
    else
        m_bActive = ge == GE_CAMERA_EVENT_HEIGHT_ACTIVE;
}

void CameraFollow::OnRideStateChange(GameEvent, EventParameter* parameter) {
    // Only the state changes here; CameraUpdate then moves m_RideDistance over the following
    // frames.
    if (parameter) m_RideState = parameter->intParameter;
}

void CameraFollow::OnUIChange(GameEvent ge, EventParameter* parameter) {
    auto panels = MainPanelMgr::Instance();
    auto* camera = Owner().Get<engine::Camera>();
    if (!panels || !camera || !parameter || panels->IsShow("TipShowUI")) return;
    auto panel = panels->GetPanelConfig(parameter->stringParameter);
    if (!panel || !panel->fullview) return;
    // After a close the picture comes back only when no full view is left, so closing the upper of
    // two such panels keeps it off.
    if (ge == GE_UI_OPEN)
        camera->SetEnabled(false);
    else if (!panels->IsHaveFullView())
        camera->SetEnabled(true);
}

void CameraFollow::CameraUpdate() {
    // BorrowedCamera sets these flags and calls UpdateMainCameraTransform itself; placing the
    // camera here as well would wipe out its offset. Ride distance and obstacle check wait too.
    if (m_cameraShake || m_cameraZoom) return;
    float delta = engine::World::Current().time.delta;
    if (!m_bActive) {
        // The distance runs between 0 and SRideDistance, and min and max make the last step end
        // exactly on the limit.
        if (m_RideState != 0 && m_RideDistance < SRideDistance)
            m_RideDistance = std::min(SRideDistance, m_RideDistance + m_RideChangeSpeed * delta);
        else if (m_RideState == 0 && m_RideDistance > 0)
            m_RideDistance = std::max(0.0f, m_RideDistance - m_RideChangeSpeed * delta);
        UpdateMainCameraTransform();
    }
    m_CheckObstacleCount -= delta;
    if (m_CheckObstacleCount > 0) return;
    // Set anew and not added to, so a long frame brings one check and not several. The check also
    // runs during the height mode.
    m_CheckObstacleCount = CheckObstacleGap;
    CheckObstacle();
}

Vec3 CameraFollow::getTargetPosition() const {
    // The last position was stored by UpdateMainCameraTransform with upAxis already in it, so it
    // isn't raised again.
    return m_target ? m_target->Position() + engine::upAxis : mLastCameraPosition;
}

Node& CameraFollow::UpdateMainCameraTransform() {
    const engine::Time& time = engine::World::Current().time;
    // Each call moves the blend on by the frame's time, so a blend keeps its length only with one
    // call a frame.
    m_cuveCurTime += IgnoreTimeScale ? time.unscaledDelta : time.delta;
    Vec3 point = getTargetPosition();
    // The curve's value is the share of the way done: from x 0 to x 10, a value of 0.95 gives 10 -
    // 10 * 0.05 = 9.5. The target's place is read anew each time, so a moving target is still met
    // at the end.
    if (m_cuveCountTime > 0 && m_cuveCurTime <= m_cuveCountTime)
        point -= (point - m_beginMovePos) * (1 - mMoveCuve.At(m_cuveCurTime));
    // Stored after the blend, so that a move begun in the middle of another starts from the point
    // now in view.
    mLastCameraPosition = point;

    float distance = m_distance + m_RideDistance;
    // Both branches below replace y, so m_rotationAngleX only shortens the way on the ground: at
    // 60 degrees a distance of 20 leaves 10.
    Vec3 place = point - engine::FromEuler({m_rotationAngleX, m_rotationAngle, 0}) * engine::forwardAxis * distance;
    Vec3 view = point;
    if (m_horizontal) {
        place.y = point.y + 2 * m_height;
        view.y += m_height;
    } else {
        // The height grows with the distance, which keeps the slope while zooming: distance 22,
        // HEIGHTSLOPE 11 and m_height 4.5 give 9.
        place.y = point.y + distance / HEIGHTSLOPE * m_height;
    }
    Node& node = GetNode();
    node.SetPosition(place);
    node.LookAt(view);
    // Sounds are heard from the viewed point, not from the camera. The listener is a child of the
    // camera's node and would be carried along, so it is placed last.
    if (m_audioListerObj) m_audioListerObj->GetNode().SetPosition(view);
    return node;
}

float CameraFollow::getDistance(const Node& target) const {
    return glm::distance(target.Position(), mLastCameraPosition);
}

void CameraFollow::jumpToTarget(Node* target) {
    m_target = target;
    if (target) mLastCameraPosition = target->Position();
}

void CameraFollow::moveToTarget(Node* target, float time) {
    m_cuveCurTime = 0;
    m_target = target;
    m_cuveCountTime = time;
    // CreateMoveCuve divides by time, so 0 or less gets an empty curve, which the m_cuveCountTime
    // test keeps from being read.
    mMoveCuve = time > 0 ? CreateMoveCuve(time) : engine::Curve();
    LogMgr::Log("changeTarget     {0:00.000}    ", time);
    m_beginMovePos = mLastCameraPosition;
}

float CameraFollow::moveToTargetBySpeed(Node* target, float speed) {
    // Way over speed, measured from the last followed point: 30 units at speed 10 take 3 seconds.
    // A tiny speed or a null target gives 0.001 seconds, in effect a jump.
    float time = speed < 0.001f || !target ? 0.001f : getDistance(*target) / speed;
    moveToTarget(target, time);
    return time;
}

engine::Curve CameraFollow::CreateMoveCuve(float time) {
    // Slows down towards the end: in a move of 2 seconds, 0.95 of the way is done after 1.6. The
    // time must be above 0.
    return engine::Curve({{0, 0, 1 / time, 1 / time},
                          {time * 0.8f, 0.95f, 0.395f / time, 0.395f / time},
                          {time, 1, 0.295f / time, 0.295f / time}});
}

engine::Curve CameraFollow::CreateMoveCuveSlow(float time) {
    return engine::Curve({{0, 0, 1 / time, 1 / time},
                          {time * 0.5f, 0.8f, 0.395f / time, 0.395f / time},
                          {time, 1, 0.2f / time, 0.2f / time}});
}

bool CameraFollow::IsPointInAvailableArea(Vec2 pos) {
    const int half = engine::Picture::Current().Width() / 2;
    // Only the right half counts: in a picture 1280 wide, x 640 is outside and 641 inside.
    return pos.x > static_cast<float>(half);
}

float CameraFollow::QueryInputChangeScale() {
    struct Finger {
        Vec2 place, move;
    };
    std::vector<Finger> moving;
    Vec2 center{0};
    float counted = 0;
    for (const engine::Touch& touch : engine::Input::Touches()) {
        auto known = m_lastFingerInfoDict.find(touch.finger);
        bool isKnown = known != m_lastFingerInfoDict.end();
        bool began = touch.phase == engine::TouchPhase::Began;
        // A finger is judged by where it began. One from the left half is ignored until it lifts,
        // and one from the right half still counts after it strays to the left.
        if (began ? !IsPointInAvailableArea(touch.position) : !isKnown) continue;
        center += touch.position;
        ++counted;
        if (!isKnown) {
            m_lastFingerInfoDict[touch.finger] = touch.position;
        } else if (touch.phase == engine::TouchPhase::Moved) {
            moving.push_back({touch.position, touch.position - known->second});
            known->second = touch.position;
        } else if (touch.phase == engine::TouchPhase::Ended || touch.phase == engine::TouchPhase::Cancelled) {
            // Otherwise a later finger with the same number would count as known, wherever it came
            // down.
            m_lastFingerInfoDict.erase(known);
        }
    }
    float spread = 0;
    // Adds up how far each finger moved away from the center. Two fingers that each go 10 pixels
    // outwards give 20, a pinch is negative, and moving together cancels out. A moving finger was
    // also counted, so the division is never by 0.
    for (const Finger& finger : moving)
        spread += glm::dot(finger.move, engine::Normalized(finger.place - center / counted));
    return spread;
}

void CameraFollow::UpdateInputCameraDistance() {
    float spread = QueryInputChangeScale();
    // Spreading by 50 pixels takes 0.5 off the distance. At a limit, only the way back from it is
    // open.
    if ((spread > 0 && m_distance > m_minDistance) || (spread < 0 && m_distance < m_initDistance))
        m_distance -= spread / 100;
}

engine::Routine CameraFollow::Bounce() {
    for (Vec2 way : {Vec2(10, 2), Vec2(2, 10)}) {
        engine::Tween::Float(way.x, way.y, 3, {this, [this](float height) { SetHeight(height); }})
            .SetEase(engine::Ease::Linear);
        // The wait runs from the tween's start, so after 3 seconds of movement the height rests
        // for 3 more before the next way.
        co_await engine::Seconds(6);
    }
}

void CameraFollow::Describe(engine::TypeBuilder<CameraFollow>& type) {
    type.Field<&FollowView::SRideDistance>()
        .Field<&FollowView::m_RideChangeSpeed>()
        .Field<&FollowView::m_initDistance>()
        .Field<&FollowView::m_distance>()
        .Field<&FollowView::m_minDistance>()
        .Field<&FollowView::m_height>()
        .Field<&FollowView::HEIGHTSLOPE>()
        .Field<&FollowView::m_rotationAngle>()
        .Field<&FollowView::m_rotationAngleX>()
        .Field<&FollowView::m_horizontal>()
        .Field<&FollowView::IgnoreTimeScale>()
        .Field<&FollowView::TransparentMaterial>()
        .Property<&CameraFollow::m_target>()
        .Property<&CameraFollow::mLastCameraPosition>()
        .Property<&CameraFollow::CurRotationAngle>()
        .Property<&CameraFollow::CurHeight>()
        .Method<&CameraFollow::SetHeight>()
        .Method<&CameraFollow::SetDistance>()
        .Method<&CameraFollow::SetRotationY>()
        .Method<&CameraFollow::getTargetPosition>()
        .Method<&CameraFollow::getDistance>()
        .Method<&CameraFollow::jumpToTarget>()
        .Method<&CameraFollow::moveToTarget>()
        .Method<&CameraFollow::moveToTargetBySpeed>()
        .Method<&CameraFollow::CheckModelTran>()
        .Method<&CameraFollow::UpdateInputCameraDistance>()
        .Method<&CameraFollow::testUpDown>();
}

}  // namespace Orvex
