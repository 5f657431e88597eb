/*
 * Waits for the caster's clip to reach the fire time, then makes the bullets at the muzzle one
 * after another. Begin sets the time, Fire places and turns each bullet, and Launch hands it its
 * parameters. A single bullet is turned by Aim to the selected target; otherwise the bullets
 * spread around the caster's heading. ShowSkillScope is apart from this and only marks the area on
 * the ground.
 */
#include "client/actors/skills/FireflyCell.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/Bullet.h"
#include "client/actors/skills/SkillBase.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"

namespace Orvex {

using engine::SceneObject;
using engine::Vec3;

void FireflyCell::Begin(SkillBase& skill, CActorObject&) {
    auto* attack = Data<FireFlyAttackDesc>();
    if (!attack) return;
    // The clip may already have run for a while. With fireTime 0.5 and the clip at 0.2, 0.3
    // seconds are left; at 0.6 the result is -0.1 and the shot is immediate.
    const float left = attack->fireTime - skill.GetCurActionTime();
    if (left <= 0) return Fire();
    CallLater("Fire", left, [this] { Fire(); });
}

void FireflyCell::Fire() {
    const auto& attack = *Data<FireFlyAttackDesc>();
    // Launching a bullet may end the skill and this cell with it, so the loop asks this reference
    // before it touches a member again.
    const engine::LifeRef<FireflyCell> self = this;
    const ActorRef caster = Caster();
    if (!caster) return;
    const bool shakes = caster->IsLocalPlayer() || caster->m_ActorType == AT_BOSS;
    if (shakes && attack.cameraShakeDesc) m_skillBase->CreateCell(*attack.cameraShakeDesc);

    const engine::Node* muzzle = CommonTools::DeepFindChild(m_skillBase->GetNode(), attack.firePos);
    if (!muzzle) return LogMgr::LogError("FireflyCell没有找到绑定点 \"{0}\"", attack.firePos);
    const engine::Vec3 start = muzzle->Position();
    const auto original = CoreEntry::gResLoader()->Load(attack.bulletPrefab);
    // A prefab that failed to load leaves the loop without a single pass.
    for (int i = 0; original && i < attack.bulletNum; ++i) {
        SceneObject& object = engine::Instantiate(original->Root());
        engine::Node& node = object.GetNode();
        node.SetPosition(start);
        Vec3 aim(0);
        if (CActorObject* target = attack.bulletNum == 1 ? m_skillBase->GetSelTarget() : nullptr) {
            aim = target->GetPosition();
            // Aims at the target's place on the ground plan, but at the height where its hit
            // effects appear.
            aim.y = target->GetBehitEfxPosition().y;
            if (!Aim(node, attack, aim)) return engine::DestroyNow(object);
        } else {
            // The side alternates and the turn grows by half of fAngle with each bullet: for
            // fAngle 30 the turns are 15, -30, 45 and -60. Here aim stays zero and reaches Launch
            // like that.
            const float turn = attack.fAngle * static_cast<float>(i + 1) * (i % 2 == 0 ? 0.5f : -0.5f);
            node.SetEuler(caster->GetNode().Euler() + Vec3(0, turn, 0));
        }
        auto* bullet = object.Get<Bullet>();
        // The other copies come from the same prefab and would lack a Bullet too, so the whole
        // volley ends.
        if (!bullet) return engine::DestroyNow(object);
        Launch(*bullet, aim);
        if (!self || !Caster()) return;
    }
}

bool FireflyCell::Aim(engine::Node& bullet, const FireFlyAttackDesc& attack, Vec3 aim) {
    Vec3 way = aim - bullet.Position();
    // Keeps the flight level. A muzzle straight above the target then has no way left, and Fire
    // drops the bullet.
    if (attack.bThroughFlag) way.y = 0;
    if (way == Vec3(0)) return false;
    bullet.SetForward(way);
    return true;
}

void FireflyCell::Launch(Bullet& bullet, Vec3 aim) {
    const auto& attack = *Data<FireFlyAttackDesc>();
    BulletParam param;
    param.flySpeed = attack.flySpeed;
    param.flyTime = attack.flyTime;
    param.targetpos = aim;
    param.castObj = m_skillBase->m_actor;
    param.skillID = m_skillBase->m_skillID;
    param.bThroughFlag = attack.bThroughFlag;
    param.projectile = attack.projectile;
    param.maxDistance = attack.neerDistance;
    // This kind gets an actor to fly to, preferably the one the skill has hit, and its own count
    // and distance. The others get the skill itself, its attack list and the flags for their
    // flight and end.
    if (dynamic_cast<TanTanLe*>(&bullet)) {
        param.aimTransform = m_skillBase->m_hitActor ? m_skillBase->m_hitActor : ActorRef(m_skillBase->GetSelTarget());
        param.TanTanLeCount = attack.TanTanLeCount;
        param.TanTanLeDis = attack.TanTanLeDis;
    } else {
        param.m_skillBase = m_skillBase;
        param.m_AttackList = m_skillBase->m_AttackList;
        param.bTraceTarget = attack.bTraceTarget;
        param.bAttachToSkill = attack.bAttachToSkill;
        param.bAttackMoreThanOnce = attack.bAttackMoreThanOnce;
        param.bEndTheSkillWhenDisappear = attack.bEndTheSkillWhenDisappear;
    }
    bullet.Init(std::move(param));
}

void FireflyCell::ShowSkillScope() {
    constexpr float overGround = 0.35f;
    auto* attack = Data<FireFlyAttackDesc>();
    CActorObject* caster = Caster();
    // One mark for each caster: while m_WarningefxObj is set, no second one is made.
    if (!caster || !attack || caster->m_WarningefxObj) return;
    SceneObject* warning =
        CoreEntry::gGameObjPoolMgr()->InstantiateEffect("Effect/skill/remain/fx_yujing_changfanglan");
    if (!warning) return;
    caster->m_WarningefxObj = warning;
    engine::Node& node = warning->GetNode();
    // Width goes along x and length along z, so the forward direction set next points the long
    // side ahead of the caster.
    node.SetLocalScale({attack->displayWidth, 0, attack->displayLength});
    node.SetForward(caster->GetNode().Forward());
    node.SetPosition(caster->GetPosition() + engine::upAxis * overGround);
}

}  // namespace Orvex
