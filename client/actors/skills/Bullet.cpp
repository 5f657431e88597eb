/*
 * Moves a bullet through its one flight, from Init through OnStart and a FrameStep each frame to
 * AutoEnd. Init settles whom or what point it flies at, and Fly steers by that, with an arc if it
 * has one. Touching an enemy passes the damage on to SkillMgr, and unless the bullet goes through
 * its targets the touch also ends it. Flight time, range and the loss of its caster end it too,
 * and bAutoEnd makes sure that this happens once.
 */
#include "client/actors/skills/Bullet.h"

#include <algorithm>

#include "client/actors/ActorOf.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/spawn/CBrokenObject.h"
#include "client/actors/states/BehitParam.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/world/SceneMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/core/World.h"
#include "engine/physics/Collider.h"

namespace Orvex {

using engine::SceneObject;
using engine::Vec3;

void Bullet::Init(BulletParam param) {
    constexpr float leastRange = 5;
    m_param = std::move(param);
    m_MaxDistance = std::max(leastRange, m_param.maxDistance);
    m_aimTransform = m_param.aimTransform;
    // The actor that the skill has hit takes the place of the given aim; without one the given aim
    // stays.
    if (m_param.m_skillBase && m_param.bTraceTarget && m_param.m_skillBase->m_hitActor)
        m_aimTransform = m_param.m_skillBase->m_hitActor;
    if (m_param.m_skillBase && m_param.bAttachToSkill) {
        m_param.m_skillBase->AttachABullet(*this);
        GetNode().ResetLocal();
    }
    // Measured after attaching, which can move the bullet. Pitch takes this first distance as the
    // full length of the arc.
    if (m_aimTransform)
        distanceToTarget = glm::distance(GetNode().Position(), m_aimTransform->GetPosition());
    else if (m_param.targetpos != Vec3(0))
        distanceToTarget = glm::distance(GetNode().Position(), m_param.targetpos);
}

void Bullet::OnStart() {
    constexpr float untilRunning = 0.01f;
    if (bAutoEnd) return;
    LoadEfx();
    m_StartPos = GetNode().Position();
    CallLater("StartRunning", untilRunning, [this] { IsRunning = true; });
    CallLater("AutoEnd", m_param.flyTime, [this] { AutoEnd(); });
}

void Bullet::LoadEfx() {
    // The template's own effect goes first; the skill's configured one is looked up just when
    // there is none. Without either the bullet flies unseen.
    engine::AssetPtr<engine::Template> original = m_efxPrefab;
    if (!original) {
        const std::string path = SkillMgr::GetEffectPath(m_param.castObj.Get(), m_param.skillID,
                                                         SkillMgr::GetSkillActon(m_param.skillID), 0);
        if (!path.empty()) original = CoreEntry::gResLoader()->Load(path);
    }
    if (!original) return;
    objEfx = engine::Instantiate(original->Root(), &GetNode());
    objEfx->GetNode().SetLocalPosition(Vec3(0));
    objEfx->GetNode().SetLocalRotation(engine::noRotation);
}

void Bullet::ShowEfx(bool shown) {
    if (objEfx) objEfx->SetActive(shown);
}

void Bullet::FrameStep() {
    if (bAutoEnd) return;
    // Straight distance from the start, not the length of the path flown. Init raises the range to
    // at least 5.
    const bool isTooFar = m_MaxDistance > 0 && glm::distance(GetNode().Position(), m_StartPos) > m_MaxDistance;
    if (!m_param.castObj || isTooFar) return AutoEnd();
    constexpr float unitsPerSpeed = 10;
    // At flySpeed 2 a frame of 0.05 seconds gives a step of 0.05 * 10 * 2 = 1 unit.
    Fly(engine::World::Current().time.delta * unitsPerSpeed * m_param.flySpeed);
}

void Bullet::Fly(float step) {
    constexpr float near = 0.3f;
    engine::Node& node = GetNode();
    const Vec3 here = node.Position();
    auto face = [&](Vec3 point) {
        // A point at the bullet's own position gives no direction to look in, so the old heading
        // stays.
        if (point != here) node.LookAt(point);
    };
    if (m_aimTransform && m_param.projectile != 0) {
        const Vec3 aim = m_aimTransform->GetPosition();
        const float distance = glm::distance(here, aim);
        face(aim);
        Pitch(distance);
        // Stops at the aim instead of flying past it and having to turn back.
        step = std::min(step, distance);
    } else if (m_aimTransform) {
        const Vec3 aim = m_aimTransform->GetPosition();
        // Without an arc it turns in the plane alone and keeps its height, whatever the height of
        // the target.
        face({aim.x, here.y, aim.z});
    } else if (m_param.projectile != 0 && m_param.targetpos != Vec3(0)) {
        const Vec3 way = m_param.targetpos - here;
        const float distance = glm::length(engine::Vec2(way.x, way.z));
        face(m_param.targetpos);
        Pitch(distance);
        // Once at the point it drops the arc, and with it the steering, and flies straight on in
        // its last direction until time or range ends it.
        if (distance < near || distance < step) m_param.projectile = 0;
    }
    node.SetPosition(here + node.Forward() * step);
}

void Bullet::Pitch(float distance) {
    const float part = distanceToTarget > 0 ? std::min(1.0f, distance / distanceToTarget) : 1;
    // A negative angle lifts the nose. With projectile 60, a limit of 45 and a first distance of
    // 10, it is -45 at distance 10 (cut from -60), -30 at 5 and -6 at 1.
    const float angle = std::clamp(-part * m_param.projectile, -projectileAngle, projectileAngle);
    GetNode().SetRotation(GetNode().Rotation() * engine::FromEuler({angle, 0, 0}));
}

void Bullet::OnTriggerEnter(engine::Collider& other) {
    if (bAutoEnd || !m_param.castObj) return;
    if (IsRunning && other.Owner().layer == engine::LayerIndex("ground")) return;
    if (CActorObject* actor = ActorOf(other.Owner())) {
        if (!m_param.castObj->IsSkillAim(FACTION_ENEMY, *actor)) return;
        // The list is shared by the bullets of one cast, so an actor hit by one of them is passed
        // over by the others too, unless repeated hits are allowed. Such a bullet flies on, as
        // this returns before AutoEnd.
        if (m_param.m_AttackList) {
            auto& hit = *m_param.m_AttackList;
            const bool isHit = std::find(hit.begin(), hit.end(), actor) != hit.end();
            if (isHit && !m_param.bAttackMoreThanOnce) return;
            if (!isHit) hit.emplace_back(actor);
        }
        Hit(*actor);
    } else if (!BreakThing(other.Owner())) {
        return;
    }
    if (!m_param.bThroughFlag) AutoEnd();
}

bool Bullet::BreakThing(const SceneObject& thing) {
    if (!m_param.castObj->IsLocalPlayer()) return false;
    if (thing.tag != "broked" && thing.layer != engine::LayerIndex("broked")) return false;
    // All of them, not only the one that was touched.
    for (const auto& object : CoreEntry::gSceneMgr()->brokedObjArray())
        if (auto* breakable = object ? object->Get<CBrokenObject>() : nullptr)
            breakable->DoBroked(m_param.castObj->Owner(), 0);
    return true;
}

void Bullet::Hit(CActorObject& target) {
    DamageParam hit;
    hit.skillID = m_param.skillID;
    hit.attackActor = m_param.castObj;
    hit.behitActor = target;
    CoreEntry::gSkillMgr()->OnSkillDamage(hit);
}

void Bullet::AutoEnd() {
    if (bAutoEnd) return;
    // Set before anything else, since ending the skill below can lead back here.
    bAutoEnd = true;
    CancelCalls();
    // One that hung on its skill must not go into the pool with it.
    GetNode().SetParent(nullptr);
    Owner().SetActive(false);
    engine::Destroy(Owner());
    const engine::LifeRef<SkillBase> skill = m_param.m_skillBase;
    if (m_param.bEndTheSkillWhenDisappear && skill && !skill->IsOver) skill->SkillEnd();
}

void Bullet::Describe(engine::TypeBuilder<Bullet>& type) {
    type.Field<&Bullet::m_efxPrefab>().Field<&Bullet::projectileAngle>().Field<&Bullet::m_MaxDistance>();
}

}  // namespace Orvex
