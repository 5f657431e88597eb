/*
 * Plays the local player's sounds and effects, and steers by keys for tests. The frame step calls
 * the run and ride updates, which hold themselves back by time stamps. RunType remembers the kind
 * of run last set up, and OnExitState clears it so that the next run is set up again. Effects go
 * through ShowEffectFor, which hangs them on the body and gives them a lifetime.
 */
#include "client/actors/HungEffect.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/skills/AudioCore.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/assets/pool/EffectPools.h"
#include "client/core/CoreEntry.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RideData.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/core/Layers.h"
#include "engine/core/World.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"

/// The local player's sounds, effects and test keys.
namespace Orvex {

namespace {

// Stored in RunType. NoRun is never picked by UpdateRunSound, so after a reset any kind counts as
// a change.
enum Run : int { NoRun, Riding, Flying, OnFoot };

}  // namespace

void CPlayerObject::UpdateRunSound() {
    constexpr double gap = 0.2;
    double now = engine::Now();
    if (now - lastCheckTime <= gap) return;
    lastCheckTime = now;
    if (curActorState() != AS_RUN && curActorState() != AS_RUN_ATTACK) return;
    // Riding goes before wings, so a mounted actor with wings counts as riding.
    int type = IsRiding() ? Riding : IsWing() ? Flying : OnFoot;
    if (type == RunType) return;
    RunType = type;
    // The source loops for riding and for running on foot; flying silences it.
    m_audioSource->loop = type != Flying;
    if (type == Flying) m_audioSource->Stop();
}

void CPlayerObject::OnExitState(ACTOR_STATE state) {
    auto isRun = [](ACTOR_STATE s) { return s == AS_RUN || s == AS_RUN_ATTACK; };
    if (!isRun(state) || !isRun(curActorState())) return;
    // Without this, a second run on foot would find RunType still at 3, return early and leave the
    // loop switched off.
    RunType = NoRun;
    if (!m_audioSource) return;
    m_audioSource->loop = false;
    m_audioSource->Stop();
}

void CPlayerObject::UpdateRideSound() {
    constexpr double gap = 30;
    double now = engine::Now();
    // The sound comes at most once in 30 seconds. Getting off and on again within that time
    // doesn't bring it sooner.
    if (!IsRiding() || now - mRideTime <= gap) return;
    mRideTime = now;
    if (auto sounds = CoreEntry::gAudioMgr()) sounds->PlayUISound(mCurRideSound, nullptr);
}

const std::string& CPlayerObject::RideClip() {
    constexpr int ride = 200006;
    // The name is kept once drawn, so the clip stays the same for this actor's life. If nothing
    // was drawn, the next call tries again.
    if (mRideClip.empty()) AudioCore::GenerateAudio(ride, mRideClip);
    return mRideClip;
}
const std::string& CPlayerObject::RunClip() {
    constexpr int run = 200005;
    if (mRunClip.empty()) AudioCore::GenerateAudio(run, mRunClip);
    return mRunClip;
}

void CPlayerObject::StartRide() {
    RideData& ride = RideData::Instance();
    // A state of 1 means the ride has begun, so repeated calls don't mount again.
    if (ride.mRideState == 1) return;
    CActorObject* player = CoreEntry::gActorMgr()->GetPlayerActorByServerID(PlayerData::Instance().RoleID);
    if (player) player->MountRide(ride.RideID);
    ride.mRideState = 1;
}

engine::SceneObject* CPlayerObject::ShowEffectFor(const std::string& path, float seconds) {
    engine::SceneObject* effect = HangEffect(path, GetNode());
    if (!effect) return nullptr;
    Vec3 here = GetPosition();
    // The effect object may already carry the component, hence GetOrAdd; Init then sets place and
    // duration anew.
    effect->GetOrAdd<EffectDestroyPool>().Init(here.x, here.y, here.z, seconds);
    return effect;
}

void CPlayerObject::OnLevelUp() {
    constexpr int sound = 900007;
    engine::SceneObject* effect = ShowEffectFor("Effect/skill/buff/fx_buff_shengji", 1.5f);
    // The sound is tied to the effect, so without an effect it stays silent.
    if (auto sounds = CoreEntry::gAudioMgr(); sounds && effect) sounds->PlayUISound(sound, effect);
}

void CPlayerObject::ShowEnterEfx() { ShowEffectFor("Effect/scence/sf_effect/sf_playstart_vfx", 2.5f); }
void CPlayerObject::ShowEquipChange() { ShowEffectFor(EqupChangeEffect, 2); }

bool CPlayerObject::OnAccelerator() {
    using engine::Input;
    using engine::Key;
    if (m_EditTest) return SteerInEditor();
    if (!IsLocalPlayer() || IsDeath()) return false;
    constexpr float turnSpeed = 100;  // degrees a second
    float angle = turnSpeed * engine::World::Current().time.delta;
    // W walks along the direction from before this frame's turn. It doesn't count as a turn, so W
    // alone gives the result of the Z key.
    if (Input::KeyHeld(Key::W)) MoveToDir(GetNode().Forward());
    bool isLeft = Input::KeyHeld(Key::S) || Input::KeyHeld(Key::A);
    if (!isLeft && !Input::KeyHeld(Key::D)) return Input::KeyUp(Key::Z);
    // S turns left just as A does, and left wins over D. At 100 degrees a second, a frame of 0.02
    // s turns by 2.
    GetNode().Turn(engine::upAxis, isLeft ? -angle : angle);
    return true;
}

bool CPlayerObject::SteerInEditor() {
    using engine::Key;
    constexpr float speed = 10, above = 5, reach = 20;
    constexpr std::pair<Key, Vec3> ways[] = {
        {Key::W, {1, 0, 0}}, {Key::S, {-1, 0, 0}}, {Key::A, {0, 0, 1}}, {Key::D, {0, 0, -1}}};
    // The first held key in this order wins, so there are no diagonals. A frame of 0.02 s moves by
    // 0.2.
    for (const auto& [key, way] : ways) {
        if (!engine::Input::KeyHeld(key)) continue;
        GetNode().Move(way * speed * engine::World::Current().time.delta);
        break;
    }
    auto ground = engine::Physics::RaycastDown(GetPosition(), above, reach, engine::LayerMask("ground"));
    // The move above is level; this sets the actor back on the ground. Without a hit it keeps its
    // height.
    if (ground) SetPosition(ground->point);
    return false;
}

}  // namespace Orvex
