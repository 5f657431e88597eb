/*
 * Takes the local player along on a platform that follows three curves. While m_bActive is off,
 * LateStep calls Wait, which times how long the player stands on the floor and then calls Open.
 * While it is on, Ride passes the part of the way to MoveOn and, from the end on, calls Arrive. In
 * a loop Arrive turns m_iUp round for the way back.
 */
#include "client/actors/spawn/CElevatorObject.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/physics/Physics.h"

namespace Orvex {

void CElevatorObject::OnStart() {
    m_floor = GetNode().FindChild("floor");
    if (m_efxPrefab) m_efxObj = engine::Instantiate(m_efxPrefab->Root());
    if (m_efxObj && m_floor) {
        m_efxObj->GetNode().SetPosition(m_floor->Position());
        m_efxObj->SetActive(false);
    }
    if (m_SoundPath.empty()) return;
    m_AudioSource = Owner().Get<engine::AudioSource>();
    if (!m_AudioSource) {
        m_AudioSource = Owner().Add<engine::AudioSource>();
        m_AudioSource->playOnStart = false;
    }
    if (auto clip = CoreEntry::gResLoader()->Load<engine::AudioClip>(m_SoundPath))
        m_AudioSource->clip = clip;
    else
        LogMgr::ErrorLog("load clip error! clip=" + m_SoundPath);
}

// After everybody has moved.
void CElevatorObject::LateStep() {
    if (m_bActive)
        Ride();
    else
        Wait();
}

// The ray starts 10 above the player and ends 10 below. With the player at height 5, a floor hit
// at 5.1 counts and one at 5.3 doesn't.
bool CElevatorObject::IsOverGround(const CPlayerObject& player, bool& isFloor) const {
    constexpr float above = 10, reach = 20, step = 0.2f;
    auto ground = engine::Physics::Raycast(player.GetPosition() + engine::upAxis * above, -engine::upAxis, reach,
                                           engine::LayerMask("ground"));
    // Not one that hangs over the player's head.
    isFloor =
        ground && m_floor && ground->object == &m_floor->Owner() && ground->point.y < player.GetPosition().y + step;
    return bool(ground);
}
bool CElevatorObject::IsOnFloor(const CPlayerObject& player) const {
    bool isFloor = false;
    return IsOverGround(player, isFloor) && isFloor;
}

// Over nothing at all the delay is neither counted nor cleared. Ground other than the floor clears
// it and arms the elevator again.
void CElevatorObject::Wait() {
    const CPlayerObject* player = MainPlayer();
    bool isFloor = false;
    if (!player || !m_floor || !IsOverGround(*player, isFloor)) return;
    if (!isFloor) {
        m_bReset = true;
        m_fCurrentDelayTime = 0;
        return;
    }
    m_fCurrentDelayTime += engine::World::Current().time.delta;
    if (m_bReset && m_fCurrentDelayTime > m_fStartDelayTime) Open();
}

void CElevatorObject::Open() {
    m_bActive = true;
    for (const char* part : {"wall", "edoor1", "edoor2", "edoor3"}) Show(part, true);
    if (m_efxObj) m_efxObj->SetActive(true);
    if (m_AudioSource) m_AudioSource->Play();
    m_fCurrentTime = 0;
    if (!m_floor) return;
    for (engine::Node* child : m_floor->Children())
        if (auto* clips = child->Owner().Get<engine::ClipPlayer>()) clips->Play();
    // Whoever has left it stays where they are.
    if (CPlayerObject* player = MainPlayer(); player && IsOnFloor(*player)) PullInside(*player);
}

// Needs m_floor, which Open has checked. With a radius of 3, a player 3.5 from the middle is moved
// by 0.7 and ends 2.8 away; the height stays.
void CElevatorObject::PullInside(CPlayerObject& player) const {
    constexpr float fromRim = 0.2f;
    Vec3 way = m_floor->Position() - player.GetPosition();
    way.y = 0;
    const float distance = glm::length(way);
    if (distance > m_fRadius)
        player.SetPosition(player.GetPosition() + way / distance * (distance - m_fRadius + fromRim));
}

void CElevatorObject::Show(const char* part, bool isShown) const {
    if (engine::Node* child = GetNode().FindChild(part)) child->Owner().SetActive(isShown);
}

void CElevatorObject::Ride() {
    // Taken before the time is added, so the frame that passes the end still moves: 4.9 s plus 0.2
    // of 5 gives 1.02, cut to 1. For a ride time of 0 it is false, and nothing is divided by zero.
    const bool isUnderWay = m_fCurrentTime < m_fTime;
    m_fCurrentTime += engine::World::Current().time.delta;
    // The end of the way, too, or each ride would fall a little short.
    if (isUnderWay) MoveOn(std::min(m_fCurrentTime / m_fTime, 1.0f));
    if (m_fCurrentTime >= m_fTime) Arrive();
}

void CElevatorObject::MoveOn(float part) {
    const Vec3 place(m_ElevatorXCurve.At(part), m_ElevatorYCurve.At(part), m_ElevatorZCurve.At(part));
    // On the way back the same curves are subtracted: from a height of 10, a curve that reads 3
    // puts the floor at 7.
    const Vec3 step = (place - std::exchange(m_LastPos, place)) * static_cast<float>(m_iUp);
    CPlayerObject* player = MainPlayer();
    // Asked before the floor moves, because the answer depends on its height against the player's.
    const bool takesPlayer = player && IsOnFloor(*player);
    auto move = [&step](engine::Node* node) {
        if (node) node->SetPosition(node->Position() + step);
    };
    move(m_floor.Get());
    move(GetNode().FindChild("wall"));
    if (takesPlayer) player->SetPosition(player->GetPosition() + step);
}

// Runs each frame from the end of the way on. Without a loop m_bActive stays set, so Wait doesn't
// start another ride.
void CElevatorObject::Arrive() {
    Show("wall", false);
    if (!m_bLoop) return;
    Show(m_iUp == 1 ? "edoor2" : "edoor1", false);
    Show("edoor3", false);
    // With a ride of 5 s and a stop of 2, it turns once the time has passed 7.
    if (m_fCurrentTime <= m_fTime + m_fLoopStopTime) return;
    m_iUp = -m_iUp;
    // The next ride reads the curves from their beginning, so the first difference must not be
    // taken from their end.
    m_LastPos = Vec3(0);
    if (m_fLoopStopTime > 0) return Open();
    // With m_bReset off, a passenger who stays on the floor isn't taken back until they have stood
    // on other ground.
    m_bActive = m_bReset = false;
    m_fCurrentTime = 0;
}

void CElevatorObject::Close() {
    if (m_efxObj) m_efxObj->SetActive(false);
    Owner().SetActive(false);
    m_bActive = false;
    if (m_AudioSource) m_AudioSource->Stop();
}

void CElevatorObject::Describe(engine::TypeBuilder<CElevatorObject>& type) {
    type.Field<&CElevatorObject::m_fTime>()
        .Field<&CElevatorObject::m_fRadius>()
        .Field<&CElevatorObject::m_fStartDelayTime>()
        .Field<&CElevatorObject::m_bLoop>()
        .Field<&CElevatorObject::m_fLoopStopTime>()
        .Field<&CElevatorObject::m_ElevatorXCurve>()
        .Field<&CElevatorObject::m_ElevatorYCurve>()
        .Field<&CElevatorObject::m_ElevatorZCurve>()
        .Field<&CElevatorObject::m_efxPrefab>()
        .Field<&CElevatorObject::m_SoundPath>()
        .Method<&CElevatorObject::Open>()
        .Method<&CElevatorObject::Open_the_eleavtor_door>()
        .Method<&CElevatorObject::Close>();
}

}  // namespace Orvex
