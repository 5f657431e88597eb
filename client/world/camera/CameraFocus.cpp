/*
 * Moves the camera of a boss fight so that it follows the player and looks towards the boss. Each
 * late step either takes up a missing or changed target or runs one step of the state machine in
 * UpdateMainCameraTransform, which picks a goal, approaches it with springs and places the camera.
 * Events change the state when the boss rises or comes back, loosen the springs when it dies, and
 * pause the placing during the height mode. The states share the smoothed position, so a new state
 * goes on from where the last one left the camera.
 */
#include <algorithm>
#include <cmath>

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/ui/widgets/UIFPS.h"
#include "client/world/camera/BossCameras.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::Node;
using engine::Vec3;

namespace {

constexpr GameEvent heardEvents[] = {GE_CAMERA_EVENT_HEIGHT_ACTIVE, GE_CAMERA_EVENT_HEIGHT_DISABLE, GE_MONSTER_DEATH,
                                     GE_BOSS_RISE_TO_SKY_START, GE_BOSS_RISE_TO_SKY_END};
constexpr float viewHeight = 7.5f;
constexpr float ahead = 30;     // degrees between player and camera, seen from the boss, that need no circling
constexpr float quick = 0.01f;  // seconds

/// A spring without overshoot that arrives after about `seconds`.
float SmoothDamp(float from, float to, float& velocity, float seconds, float delta) {
    // The decay approximates e to the power of -x. From 0 to 10 at rest, with 0.3 seconds and a
    // delta of 0.03, x is 0.2 and decay about 0.82, so the first step reaches about 0.17 and
    // leaves a velocity of about 10.9.
    float omega = 2 / seconds, x = omega * delta;
    float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    float way = from - to, push = (velocity + omega * way) * delta;
    velocity = (velocity - omega * push) * decay;
    float now = to + (way + push) * decay;
    // A result past the goal falls through to the goal itself, at rest; this is what prevents
    // overshoot.
    if ((to > from) != (now > to)) return now;
    velocity = 0;
    return to;
}

Vec3 Flat(Vec3 v) { return {v.x, 0, v.z}; }

// Degrees from 0 up to 360: {1, 0, 0} gives 90, and {-1, 0, 0} gives 270 instead of -90.
float Yaw(Vec3 v) {
    float yaw = std::atan2(v.x, v.z) * engine::degreesPerRadian;
    return yaw < 0 ? yaw + 360 : yaw;
}

}  // namespace

void CameraFocus::OnCreated() {
    for (GameEvent event : heardEvents)
        CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&CameraFocus::OnEvent>(this), true);
}

void CameraFocus::OnDestroyed() {
    auto events = CoreEntry::gEventMgr();
    // The manager may be null by now, and then there is nothing to leave.
    if (!events) return;
    for (GameEvent event : heardEvents) events->RemoveListener(event, EventFunction::Of<&CameraFocus::OnEvent>(this));
}

void CameraFocus::OnStart() {
    Owner().GetOrAdd<UIFPS>();
    // The springs start where the camera stands, so it doesn't jump sideways when this mode takes
    // over.
    m_current = GetNode().Position();
    if (auto* player = MainPlayer()) m_playertransform = player->GetNode();
}

void CameraFocus::LateStep() {
    auto* player = MainPlayer();
    if (!player) return;
    // One thing a frame: a new player is taken first, then a missing boss is looked up, and the
    // camera is placed only when both were known before.
    if (m_playertransform != &player->GetNode()) {
        m_playertransform = player->GetNode();
    } else if (m_monstertransform) {
        if (!m_bActive) UpdateMainCameraTransform();
    } else if (auto* boss = engine::World::Current().FindWithTag("boss")) {
        m_monstertransform = boss->GetNode();
    }
}

void CameraFocus::Approach(Vec3 goal, float seconds, bool heightToo) {
    float delta = engine::World::Current().time.delta;
    for (int axis : {0, 1, 2})
        if (axis != 1 || heightToo)
            m_current[axis] = SmoothDamp(m_current[axis], goal[axis], m_velocity[axis], seconds, delta);
}

void CameraFocus::Place(Vec3 view) {
    // The height is set outright and not through the spring, so a change of m_height shows at the
    // next placing.
    GetNode().SetPosition({m_current.x, m_height, m_current.z});
    GetNode().LookAt({view.x, viewHeight, view.z});
}

Node& CameraFocus::UpdateMainCameraTransform() {
    Node& node = GetNode();
    if (!m_playertransform || !m_monstertransform) return node;
    Vec3 player = m_playertransform->Position(), boss = m_monstertransform->Position(), camera = node.Position();
    Vec3 toPlayer = Flat(player - boss), toCamera = Flat(camera - boss);
    float playerWay = glm::length(toPlayer), cameraWay = glm::length(toCamera);
    float turn = Yaw(toPlayer) - Yaw(toCamera);
    auto followOrCircle = [&] {
        if (std::abs(turn) < ahead) {
            sta = ST::SmoothDamp;
        } else {
            m_velocity = Vec3(0);
            sta = ST::Circle;
        }
    };
    switch (sta) {
        case ST::SmoothDamp:
            // The goal lies on the line from the boss through the player, beyond the player: with
            // the boss at the origin and the player at z 10, a distwithplayer of 13 puts it at z
            // 23.
            Approach(player + engine::Normalized(toPlayer) * distwithplayer, distanceSnapTime);
            Place(boss);
            if (playerWay < minDist) sta = ST::EnterMinDist;
            break;
        case ST::EnterMinDist:
            // So near to the boss, small steps of the player swing the line between them widely,
            // so the camera stands still here.
            if (playerWay >= minDist)
                followOrCircle();
            else if (cameraWay < distwithcamera)
                sta = ST::CameraBossCorrect;
            break;
        case ST::Circle: {
            float step = turn >= 0 && turn <= 180 ? 2 : -2;
            // Turns the camera's offset around the boss by two degrees a step. With the player at
            // yaw 100 and the camera at 40, turn is 60 and the camera goes to 42.
            Approach(boss + engine::FromEuler({0, step, 0}) * (camera - boss), quick, false);
            Place(boss);
            if (std::abs(turn) < ahead) sta = ST::SmoothDamp;
            break;
        }
        case ST::ResetSmoothDamp:
            sta = ST::SmoothDamp;
            break;
        case ST::CameraBossCorrect:
            // Pushes the camera straight away from the boss, out to distwithcamera. cameraWay was
            // measured before this move, so the state sees its effect in the next step.
            Approach(boss + engine::Normalized(toCamera) * distwithcamera, quick);
            Place(boss);
            if (cameraWay < distwithcamera) break;
            if (playerWay < minDist)
                sta = ST::EnterMinDist;
            else if (playerWay > minDist)
                followOrCircle();
            break;
        case ST::BossToSky:
            // Uses the offsets that Loosen stored. While the player stands still, the camera looks
            // to where the boss stood; when the player walks, that point goes along.
            Approach(player + cmaera2player, distanceSnapTime);
            Place(player - player2monster);
            break;
        case ST::BossToSkyEnd:
            sta = cameraWay >= distwithcamera ? ST::Circle : ST::CameraBossCorrect;
            break;
    }
    return node;
}

void CameraFocus::Loosen(Vec3 boss) {
    distanceSnapTime = 1;
    distwithplayer = 20;
    if (!m_playertransform) return;
    Vec3 player = m_playertransform->Position();
    cmaera2player = GetNode().Position() - player;
    player2monster = player - boss;
}

void CameraFocus::MonsterDeathProcedure() { Loosen(m_monsterOldPositon); }

void CameraFocus::NotFoundMonsterProcedure() {
    // Keeps the boss's last place; without a boss, the one remembered earlier serves.
    if (m_monstertransform) m_monsterOldPositon = m_monstertransform->Position();
    Loosen(m_monsterOldPositon);
}

void CameraFocus::OnEvent(GameEvent ge, EventParameter*) {
    switch (ge) {
        case GE_MONSTER_DEATH:
            return MonsterDeathProcedure();
        case GE_BOSS_RISE_TO_SKY_START:
            NotFoundMonsterProcedure();
            sta = ST::BossToSky;
            return;
        case GE_BOSS_RISE_TO_SKY_END:
            // The lag is back to its first value, but the camera now stays 9 behind the player,
            // nearer than the 13 at first.
            distanceSnapTime = 0.3f;
            distwithplayer = 9;
            sta = ST::BossToSkyEnd;
            return;
        default:
            // Only the two height events get here, as heardEvents holds no others beyond the cases
            // above.
            m_bActive = ge == GE_CAMERA_EVENT_HEIGHT_ACTIVE;
    }
}

void CameraFocus::Describe(engine::TypeBuilder<CameraFocus>& type) {
    type.Field<&CameraFocus::m_height>()
        .Field<&CameraFocus::distanceSnapTime>()
        .Field<&CameraFocus::distwithplayer>()
        .Field<&CameraFocus::distwithcamera>()
        .Field<&CameraFocus::minDist>()
        .Property<&CameraFocus::sta>();
}

}  // namespace Orvex
