/*
 * Turns cast requests raised in the client and fight records from the server into calls on the
 * actors they name. OnStart registers one handler, EventFunction, for the events in `heard`, and
 * OnDestroyed takes it off again. An event that carries a message goes to OnMessage, which picks a
 * handler by event and record type; one without a message is a request for the actor in
 * goParameter. The handlers look actors up by server id when the record arrives, so a record for
 * an absent actor mostly has no effect. The lookups for rows, effect paths and the selection mark
 * stand apart from this flow.
 */
#include "client/actors/skills/SkillMgr.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/skills/AudioCore.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillEffects.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/AnimationCurveData.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/BuffMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/PlayerData.h"
#include "client/net/records/Combat.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/text/Split.h"

namespace Orvex {

namespace {

// OnStart and OnDestroyed both walk this list, so an event added here is also removed. One that
// brings a server record needs a case in OnMessage as well, or it ends in the default branch and
// is dropped.
constexpr GameEvent heard[] = {GE_NOTIFY_CAST_SKILL,
                               GE_NOTIFY_SHOW_SKILL_SCOPE,
                               GE_NOTIFY_HIDE_SKILL_SCOPE,
                               GE_SC_OTHER_CASTSKILL_BEGIN,
                               GE_SC_OTHER_CASTSKILL_END,
                               GE_SC_CAST_MOVE_EFFECRT,
                               GE_SC_SKILLEFFECT,
                               GE_SC_KNOCKBACK,
                               GE_SC_ADDBUFF,
                               GE_SC_UPDATEBUFF,
                               GE_SC_DELBUFF,
                               GE_SC_ADDBUFFList};

// The result may be null, because a record can name an actor that isn't in the scene.
CActorObject* ActorOf(int64_t serverID) { return CoreEntry::gActorMgr()->GetActorByServerID(serverID); }

// Begins the casts of other actors. The local player's own cast is dropped here, so the server's
// word of it doesn't start it a second time.
void OnCastBegan(const MsgData_sCastBegan& cast) {
    CActorObject* caster = ActorOf(cast.CasterID);
    if (!caster || caster->IsLocalPlayer()) return;
    // A skill cast beside what the actor is doing plays only its action effects and sound, as a
    // routine. It neither moves the caster nor goes through OnCastSkill.
    if (caster->CastsBeside(SkillRow::Find(cast.SkillID))) {
        caster->StartRoutine(SkillBase::PlayActionEfxSound({}, *caster, cast.SkillID, 0, 1));
        return;
    }
    // The position comes first so that the cast starts from where the server has the caster, not
    // from where it was last drawn.
    caster->SetServerPosition({static_cast<float>(cast.CasterPosX), static_cast<float>(cast.CasterPosY)});
    caster->OnCastSkill(cast.SkillID, cast.CasterID, cast.TargetID, cast.PosX, cast.PosY);
}

// Moves another actor along the animation curve of its skill. It needs the caster, the skill's
// action row and the curve data on the caster; only missing curve data is logged.
void OnMoveEffect(const MsgData_sCastMoveEffect& move) {
    CActorObject* caster = ActorOf(move.caseterID);
    const SkillActionRow* action = SkillActionRow::Of(move.skillID);
    if (!caster || caster->IsLocalPlayer() || !action) return;
    if (!caster->Owner().Get<AnimationCurveData>())
        return LogMgr::LogError("{0} has no AnimationCurveBase, skill id:{1}", caster->Owner().Name(), move.skillID);
    // The record holds a point on the ground plane. Its second number becomes the world's z and
    // the height is read from the terrain, so (10, 20) turns into (10, height at that point, 20).
    const engine::Vec2 place(move.posX, move.posY);
    caster->UseCurveData3(action->animation, {place.x, CommonTools::GetTerrainHeight(place), place.y}, nullptr);
}

// Two ways lead on from here. A hit by another actor goes through OnSkillDamage; a hit by the
// local player goes straight to the target's OnDamage with the server's numbers. Without an
// attacker the record is dropped.
void OnEffect(SkillMgr& skills, const MsgData_sCastEffect& effect) {
    DamageParam damage;
    damage.attackActor = ActorOf(effect.CasterID);
    damage.behitActor = ActorOf(effect.TargetID);
    damage.skillID = effect.SkillID;
    damage.Flags = effect.Flags;
    damage.DamagaType = effect.DamagaType;
    damage.Damage = engine::ToInt(effect.Damage);
    damage.IsClient = false;
    if (!damage.attackActor) return;
    // The target hasn't been tested yet at this point, so OnSkillDamage can receive a null
    // behitActor.
    if (!damage.attackActor->IsLocalPlayer()) return skills.OnSkillDamage(damage);
    // The player's own hit was shown when it fell: this is what it did.
    if (!damage.behitActor) return;
    // The hit carries a full copy of the damage record besides the amount and the display type, so
    // nothing in it points back to this function's locals.
    auto hit = std::make_shared<BehitParam>();
    hit->hp = damage.Damage;
    hit->displayType = static_cast<DamageDisplayType>(damage.DamagaType);
    hit->damgageInfo = damage;
    damage.behitActor->OnDamage(hit->hp, damage.skillID, true, hit);
}

void OnKnockBack(const MsgData_sKnockBack& push) {
    CActorObject *target = ActorOf(push.TargetID), *caster = ActorOf(push.CasterID);
    if (target && caster) target->OnHitBack(*caster, push.MotionSpeed, push.PosX, push.PosY, push.MotionTime);
}

// A new buff starts with a count of 1; later updates bring their own count. The target is passed
// on even when the lookup gave null.
void OnAddBuff(const MsgData_sAddBuffer& add) {
    CoreEntry::gBuffMgr()->AddBuff({.TargetID = add.TargetID,
                                    .buffType = add.BufferTemplateID,
                                    .BufferInstanceID = add.BufferInstanceID,
                                    .Life = add.Life,
                                    .Count = 1,
                                    .Param = {add.Param}},
                                   ActorOf(add.TargetID));
}

// The buff is removed by its instance id, while the event that follows carries the template id.
// The event is raised for the local player alone, and after the removal, so its listeners no
// longer meet the buff.
void OnRemoveBuff(const MsgData_sDelBuffer& remove) {
    CoreEntry::gBuffMgr()->RemoveBuff(remove.BufferInstanceID, ActorOf(remove.TargetID));
    CPlayerObject* player = MainPlayer();
    if (player && player->serverID == remove.TargetID)
        Raise(GE_CC_DELEBUFF, EventParameter::Get(int64_t{remove.BufferTemplateID}));
}

// The list replaces what the target had: old buffs are cleared before the new ones are added,
// otherwise those that the server no longer counts would stay.
void OnBuffList(const MsgData_sAddBufferList& list) {
    // Held as an ActorRef and not as a plain pointer, because clearing and adding buffs runs other
    // code before the next use of the target.
    const ActorRef target = ActorOf(list.TargetID);
    if (target) target->ClearBuff();
    // The loop walks a copy of the list, so it stays valid if adding a buff leads to a change of
    // the record.
    for (const MsgData_sBuffer& buff : std::vector(list.BufferList))
        CoreEntry::gBuffMgr()->AddBuff({.TargetID = list.TargetID,
                                        .buffType = buff.BufferTemplateID,
                                        .BufferInstanceID = buff.BufferInstanceID,
                                        .Life = buff.Life,
                                        .Count = 1},
                                       target.Get());
}

/// A record of another type than its event's is ignored.
void OnMessage(SkillMgr& skills, GameEvent ge, const EventParameter& parameter) {
    // The record type is deduced from the handler's parameter, and the handler runs only if the
    // message is of that type. Deduction needs a real function pointer, which is why the lambdas
    // below are written with a leading plus.
    auto with = [&]<class Record>(void (*handle)(const Record&)) {
        if (auto* record = parameter.Message<Record>()) handle(*record);
    };
    switch (ge) {
        case GE_SC_OTHER_CASTSKILL_BEGIN:
            return with(&OnCastBegan);
        case GE_SC_OTHER_CASTSKILL_END:
            return with(+[](const MsgData_sCastEnd& cast) {
                if (CActorObject* caster = ActorOf(cast.CasterID)) caster->SkillEnd(cast.SkillID);
            });
        case GE_SC_CAST_MOVE_EFFECRT:
            return with(&OnMoveEffect);
        case GE_SC_SKILLEFFECT:
            // Written out because OnEffect also needs the manager, and `with` takes functions of
            // the record alone.
            if (auto* effect = parameter.Message<MsgData_sCastEffect>()) OnEffect(skills, *effect);
            return;
        case GE_SC_KNOCKBACK:
            return with(&OnKnockBack);
        case GE_SC_ADDBUFF:
            return with(&OnAddBuff);
        case GE_SC_UPDATEBUFF:
            return with(+[](const MsgData_sUpdateBuffer& update) {
                CoreEntry::gBuffMgr()->UpdateBuff({.BufferInstanceID = update.BufferInstanceID,
                                                   .Life = update.Life,
                                                   .Count = update.Count,
                                                   .Param = update.Param});
            });
        case GE_SC_DELBUFF:
            return with(&OnRemoveBuff);
        case GE_SC_ADDBUFFList:
            return with(&OnBuffList);
        default:
            return;
    }
}

}  // namespace

// A message decides the path: with one, the event is a server record; without one, goParameter
// must hold an actor and intParameter a skill that this actor has learnt, or nothing happens.
void SkillMgr::EventFunction(GameEvent ge, EventParameter* parameter) {
    if (!parameter) return;
    if (parameter->msgParameter) return OnMessage(*this, ge, *parameter);
    auto* actor = parameter->goParameter ? parameter->goParameter->Get<CActorObject>() : nullptr;
    const int skillID = parameter->intParameter;
    if (!actor || !actor->IsHadLearnSkill(skillID)) return;
    if (ge == GE_NOTIFY_SHOW_SKILL_SCOPE) return actor->OnShowSkillScope(skillID);
    if (ge == GE_NOTIFY_HIDE_SKILL_SCOPE) return actor->OnHideSkillScope(skillID);
    // Past the two scope events, whatever is left counts as a request to cast. Special skills are
    // only shown; the others make the actor run to its target and attack.
    const SkillRow* skill = SkillRow::Find(skillID);
    if (skill && skill->showtype == SST_SPECIAL) return CastSpecialSkill(*actor, skillID);
    // The preparation has to come before OnRunToAttack: a CPlayerObject checks its target first,
    // and a remote player who is riding gets off the horse first.
    if (auto* player = dynamic_cast<CPlayerObject*>(actor))
        player->CheckSkillTarget();
    else if (actor->m_ActorType == AT_REMOTE_PLAYER && actor->IsRiding())
        actor->GetDownHorse();
    actor->OnRunToAttack(skillID);
}

// The kind of skill is tested again although EventFunction has done so, because this method is
// public and can be called directly with any skill id.
void SkillMgr::CastSpecialSkill(CActorObject& actor, int skillID) {
    const SkillRow* skill = SkillRow::Find(skillID);
    if (!skill || skill->showtype != SST_SPECIAL) return;
    // Sounds come before the search for an action row, so a special skill without one is still
    // heard.
    PlaySkillSounds(actor, *skill);
    const SkillActionRow* action = GetSkillActon(skillID);
    if (!action) return;
    constexpr float noTime = 0.001f, usual = 1;
    // A length of 0.001 seconds or less counts as not set and becomes one second: 0 gives 1, while
    // 2.5 stays 2.5.
    const float seconds = action->skillEfxLength > noTime ? action->skillEfxLength : usual;
    // Worked out once, so both effects share the same aim even though they hang at different
    // points.
    const engine::Vec3 aim = EffectAim(actor, *action);
    if (!action->skilleffect.empty())
        ShowSkillEffect(actor, action->skilleffect, seconds, *action, action->hangPoint, aim);
    if (!action->skilleffect2.empty())
        ShowSkillEffect(actor, action->skilleffect2, seconds, *action, action->hangPoint2, aim);
}

// Keeps one mark at a time. Asking for the same kind again returns the mark at hand, in whatever
// state HideSelectTag left it; asking for the other kind destroys it and makes a new one.
engine::SceneObject* SkillMgr::GetSelectTag(bool att) {
    const int kind = att ? 1 : 2;
    if (m_beSelectTagObj && m_selectType == kind) return m_beSelectTagObj.Get();
    if (m_beSelectTagObj) engine::Destroy(*m_beSelectTagObj);
    m_beSelectTagObj = nullptr;
    // Set before loading. If the template doesn't load, the object stays null, and as the test
    // above needs both, the next call tries again.
    m_selectType = kind;
    auto original =
        CoreEntry::gResLoader()->LoadResource(att ? "Effect/common/fx_select" : "Effect/common/fx_select_lv");
    if (original) m_beSelectTagObj = engine::Instantiate(original->Root());
    return m_beSelectTagObj.Get();
}
// The mark is kept for the next selection, so it is taken out from under its actor as well as
// hidden; otherwise it would share that actor's fate.
void SkillMgr::HideSelectTag() {
    if (!m_beSelectTagObj) return;
    m_beSelectTagObj->GetNode().SetParent(nullptr);
    m_beSelectTagObj->SetActive(false);
}

const SkillActionRow* SkillMgr::GetSkillActon(int skillId) { return SkillActionRow::Of(skillId); }

// Picks the effect variant for a transfer level. Actors that aren't players get the plain effect.
// For players the level comes from the skill's transfer level, or for subtype 2 from the actor's
// own TransferLevel; the `lv` passed in counts only for subtype 2 without an actor.
std::string SkillMgr::GetEffectPath(const CActorObject* actor, int skillId, const SkillActionRow* tbl, int lv) {
    constexpr int byOwnLevel = 2;
    const SkillRow* skill = tbl ? SkillRow::Find(skillId) : nullptr;
    if (!skill) return "";
    if (actor && !actor->IsPlayer()) return tbl->skilleffect;
    if (skill->subtype != byOwnLevel)
        lv = BaseAttr::GetTransferSkillLv(actor ? actor->serverID : PlayerData::Instance().RoleID, skillId);
    else if (actor)
        lv = actor->m_BaseAttr ? actor->m_BaseAttr->TransferLevel : 0;
    // Variants are numbered from 1: with "a#b#c", level 2 gives "b", while level 0 or 4 falls back
    // to the plain effect. Empty text is tested separately so that it can't pass for a first
    // variant.
    const auto variants = engine::Split(tbl->transfer_skilleffect, '#');
    if (lv <= 0 || tbl->transfer_skilleffect.empty() || variants.size() < static_cast<size_t>(lv))
        return tbl->skilleffect;
    return std::string(variants[static_cast<size_t>(lv) - 1]);
}

// The index runs from 1 to 3 and the arrays from 0. Only area and move effects have their number
// looked up as an effect row; for another kind the result is null.
const EffectRow* SkillMgr::GetSkillEffect(int skillId, int index) {
    const SkillRow* skill = index >= 1 && index <= 3 ? SkillRow::Find(skillId) : nullptr;
    if (!skill) return nullptr;
    auto slot = static_cast<size_t>(index - 1);
    bool hasRow = skill->e_type[slot] == SEK_AREA || skill->e_type[slot] == SEK_MOVE;
    return hasRow ? EffectRow::Find(skill->effect[slot]) : nullptr;
}

// Gives the preload pool a way to warm up a skill object: it is preloaded without a caster and
// then broken off at once. An object without a SkillBase is handed to the pool's Destroy. The
// function captures nothing, so it doesn't depend on this manager's life.
void SkillMgr::OnCreated() {
    PreloadPoolManager::Sources.warmSkill = [](engine::SceneObject& object, int skillID, int transferLv) {
        auto* skill = object.Get<SkillBase>();
        if (!skill) return CoreEntry::gGameObjPoolMgr()->Destroy(object);
        skill->Preload(nullptr, skillID, transferLv);
        skill->BreakSkill({.state = AS_DEATH, .skillID = skillID});
    };
}

void SkillMgr::OnStart() {
    for (GameEvent ge : heard)
        CoreEntry::gEventMgr()->AddListener(ge, Orvex::EventFunction::Of<&SkillMgr::EventFunction>(this), false);
}
// Each listener is built from the same method and object as in OnStart, as that is what identifies
// it for removal.
void SkillMgr::OnDestroyed() {
    if (!CoreEntry::gEventMgr()) return;  // the world ends
    for (GameEvent ge : heard)
        CoreEntry::gEventMgr()->RemoveListener(ge, Orvex::EventFunction::Of<&SkillMgr::EventFunction>(this));
}
void SkillMgr::Describe(engine::TypeBuilder<SkillMgr>& type) {
    type.Name("Orvex.SkillMgr")
        .Method<&SkillMgr::CastSpecialSkill>()
        .Method<&SkillMgr::GetSelectTag>()
        .Method<&SkillMgr::HideSelectTag>()
        .Property<&SkillMgr::m_bMiaoGuai>()
        .Property<&SkillMgr::m_bWuShang>();
}

}  // namespace Orvex
