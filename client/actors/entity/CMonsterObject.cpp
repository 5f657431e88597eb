/*
 * Builds a monster or boss from its table row and keeps its timed and hung extras in step with the
 * object's life. OnCreated finds the colliders, and each Init clears what the last life left
 * before it reads the row. RecycleObj takes off what must not return to the pool. While enabled,
 * the monster listens for the recover event and stands up when its own id is named.
 */
#include "client/actors/entity/CMonsterObject.h"

#include <algorithm>

#include "client/actors/HungEffect.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/world/effects/MoveAnimation.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"

namespace Orvex {

// If the object has both colliders, the capsule decides the type. Init doesn't repeat this search,
// so the colliders must be on the object by now.
void CMonsterObject::OnCreated() {
    CActorObject::OnCreated();
    m_capCollider = Owner().Get<engine::CapsuleCollider>();
    m_boxCollider = Owner().Get<engine::BoxCollider>();
    m_colliderType = m_capCollider ? CT_CAPSULE : m_boxCollider ? CT_BOX : CT_NONE;
}

void CMonsterObject::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                          bool isSimple) {
    AddStates({AS_RUN, AS_STAND, AS_DEATH, AS_ATTACK, AS_BEHIT, AS_DIZZY, AS_LIMIT, AS_STONE, AS_SHEEP, AS_FEAR});
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    // These resets come before the row is tested, so a monster without one doesn't keep the
    // effect, timer or boss mark of an earlier life.
    TakeEffectOff(m_footEffect);
    AttackTimeOut();
    mIsBoss = false;
    m_lyingTime = 0;
    m_move = nullptr;
    // The lookup uses m_ConfigID, so it has to follow the base Init.
    ConfigRow row = MonsterConfig();
    if (!row) return;
    // A positive hpCount makes a boss; with 0 the type set earlier stands, and it may already be
    // AT_BOSS.
    if (row.Get<int>("hpCount") > 0) m_ActorType = AT_BOSS;
    mIsBoss = m_ActorType == AT_BOSS;
    m_TeamType = 3;
    UseMover<ServerPlayerMove>(*this);
    if (mIsBoss) AddStates({AS_STORY_STAND, AS_STORY_PLAY_ANIM, AS_STORY_PLAY_ANIM_LOOP});
    if (auto* clips = Owner().Get<engine::ClipPlayer>()) clips->SetEnabled(true);
    // Bosses get none. RecycleObj destroys it, so that a later life of the same object starts
    // without it.
    if (m_ActorType == AT_MONSTER) Owner().GetOrAdd<MoveAnimation>();
    m_iHitTurn = row.Get<int>("hit_turn");
    m_bodyType = row.Get<int>("size");
    m_lyingTime = row.Get<float>("lying_time");
    m_BaseAttr->SetSpeed(row.Get<float>("chase_speed"));
    SetSpeed(m_BaseAttr->Speed());
    HangFootEffect(row.Get<std::string>("foot_pfx"));
    m_bIsTower = row.Get<int>("is_tower") == 1;
    Owner().SetLayerOfTree(engine::LayerIndex("monster"));
}

// The effect covers nine tenths of the capsule's radius, up to a limit: radius 1 gives 0.9, radius
// 2 would give 1.8 and is cut to 1.2. Without a capsule the size is 1.
void CMonsterObject::HangFootEffect(const std::string& path) {
    constexpr float widest = 1.2f;
    float size = m_capCollider ? 0.9f * m_capCollider->Radius() : 1;
    if (auto* effect = HangEffect(path, GetNode(), {0, 0.1f, 0}, std::min(size, widest))) m_footEffect = effect;
}

// The attributes are filled before the health is told to reset; mHealth may be absent.
void CMonsterObject::InitAttr(const MsgData_sSceneObjectEnterMonster& es) {
    m_BaseAttr->InitMonsterAttr(es);
    if (mHealth) mHealth->OnResetHP();
}

ConfigRow CMonsterObject::MonsterConfig() const {
    return ConfigDataMgr::Instance().Actor().GetMonsterConfig(m_ConfigID);
}

engine::Vec3 CMonsterObject::GetBoxColliderSize() const { return m_boxCollider ? m_boxCollider->Size() : Vec3(0); }
engine::Collider* CMonsterObject::GetCollider() const {
    if (m_colliderType == CT_CAPSULE) return m_capCollider.Get();
    return m_colliderType == CT_BOX ? m_boxCollider.Get() : nullptr;
}
// The colliders hold unscaled sizes, so the node's x scale is applied: a capsule of 0.5 at scale 2
// gives 1. Without a collider the answer is a fixed 0.5.
float CMonsterObject::GetColliderRadius() const {
    float scale = GetNode().LocalScale().x;
    if (m_capCollider) return m_capCollider->Radius() * scale;
    return m_boxCollider ? std::min(m_boxCollider->Size().x, m_boxCollider->Size().z) * scale : 0.5f;
}

// Own additions go before the base call, which passes the object on.
void CMonsterObject::RecycleObj() {
    if (auto* switches = Owner().Get<MoveAnimation>()) engine::DestroyNow(*switches);
    TakeEffectOff(m_footEffect);
    CActorObject::RecycleObj();
}

void CMonsterObject::VipIsUnderAttack() {
    IsUnderAttackAsVip = true;
    // A new hit restarts the wait instead of adding a second one. With a delay of 3, hits at 0 and
    // 2 end the mark at 5.
    CancelCalls("AttackTimeOut");
    CallLater("AttackTimeOut", StandTimeWhenBehitAsVip, [this] { AttackTimeOut(); });
}
// Init calls this too, to drop a mark and a pending call from the life before.
void CMonsterObject::AttackTimeOut() {
    CancelCalls("AttackTimeOut");
    IsUnderAttackAsVip = false;
}
// Only the forward part can be tuned: with ProtectedOffset at 2 the result is two units ahead and
// one along the rotated right axis. The caller has to add the monster's position.
engine::Vec3 CMonsterObject::GetProtectedOffset() const {
    return GetNode().Forward() * ProtectedOffset + GetNode().Rotation() * engine::rightAxis;
}

void CMonsterObject::OnEnabled() {
    CoreEntry::gEventMgr()->AddListener(GE_PVP_PLAYER_RECOVER,
                                        Orvex::EventFunction::Of<&CMonsterObject::EventFunction>(this), true);
    HearOfQuality(true);
}

void CMonsterObject::OnDisabled() {
    HearOfQuality(false);
    // The listener is built from the same method and object as in OnEnabled, which is what
    // identifies it for removal.
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_PVP_PLAYER_RECOVER, Orvex::EventFunction::Of<&CMonsterObject::EventFunction>(this));
}

// The event reaches every listening monster, so the local id picks out the one that is meant.
void CMonsterObject::EventFunction(GameEvent, EventParameter* parameter) {
    if (parameter && parameter->intParameter == m_nEntity) StandUp();
}

void CMonsterObject::Describe(engine::TypeBuilder<CMonsterObject>& type) {
    type.Base<CActorObject>()
        .Field<&CMonsterObject::IsVip>()
        .Field<&CMonsterObject::m_IsUpperAndBasePart>()
        .Field<&CMonsterObject::StandTimeWhenBehitAsVip>()
        .Field<&CMonsterObject::ProtectedOffset>()
        .Property<&CMonsterObject::IsUnderAttackAsVip>()
        .Property<&CMonsterObject::IsBoss>()
        .Property<&CMonsterObject::MonsterConfig>()
        .Property<&CMonsterObject::ColliderType>()
        .Method<&CMonsterObject::GetProtectedOffset>();
}

}  // namespace Orvex
