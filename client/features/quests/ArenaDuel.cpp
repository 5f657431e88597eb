/*
 * Plays out on the client a duel whose result the server has already sent. OnEnterArena stores
 * both fighters, their hit points and starting points, and builds the opponent from its record;
 * DoFight then sets the two on each other and lets hits count. From there ChooseSkillID picks what
 * a fighter casts, OnSkillDamage turns a hit into damage and DoCalHP takes it off, until one side
 * has nothing left and DoFightOver shows the result. Fighters go by index 0 or 1; mLocalIndex and
 * mFightResult together tell which of them has to lose.
 */
#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/ActorAgent.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/Arrival.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/actors/states/BehitParam.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/Tell.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"
#include "engine/text/Split.h"

/// The arena's duel. Both fight by themselves.
namespace Orvex {

using engine::SceneObject;

namespace {

constexpr int jobWithPair = 4;  // a weapon in each hand

// `what` is a format of its own, filled with the values first; the outcome then goes behind the
// common prefix.
template <class... V>
void LogLoad(std::string_view what, V... values) {
    LogMgr::LogError("ArenaMgr.LoadFigters error, {0}", engine::Format(what, values...));
}

/// The first row that there is. `found` is its id.
template <class Get>
ConfigRow RowOrDefault(Get get, int id, int otherwise, std::string_view what, std::string_view defaultWhat,
                       int* found = nullptr) {
    // Each miss is logged, so two lines and an empty row mean that the default is missing too.
    for (auto [one, name] : {std::pair(id, what), std::pair(otherwise, defaultWhat)}) {
        if (ConfigRow row = get(one)) {
            if (found) *found = one;
            return row;
        }
        LogLoad("{0}:{1} cfg not exist", name, one);
    }
    return {};
}

/// In what the job wears by itself.
SceneObject* MakeInDefaultClothes(int job) {
    constexpr int anyJob = 1, anyDress = 200000002, anyModel = 30001;
    ConfigDataMgr& config = ConfigDataMgr::Instance();
    // `job` is also where the id that was found goes: a job 7 without a row becomes 1, and the
    // model below is then read from the dress's column vmesh1.
    const ConfigRow player = RowOrDefault([&](int id) { return config.Actor().GetPlayerInfoConfig(id); }, job, anyJob,
                                          "PlayerInfoConfig job", "PlayerInfoConfig defaultJob", &job);
    if (!player) return nullptr;
    const ConfigRow dress =
        RowOrDefault([&](int id) { return config.BagItem().GetEquipConfig(id); }, player.Get<int>("dress"), anyDress,
                     "EquipConfig EquipId", "EquipConfig defaultEquipId");
    if (!dress) return nullptr;
    const ConfigRow model = RowOrDefault([&](int id) { return config.Common().GetModelConfig(id); },
                                         dress.Get<int>(engine::Format("vmesh{0}", job)), anyModel,
                                         "ModelConfig ModelId", "ModelConfig defaultModelId");
    if (!model) return nullptr;
    const int id = model.Get<int>("id");
    SceneObject* made = ActorLoader::CreateGameObject(id, false);
    if (!made) LogLoad("createGameObject error, lastModeId:{0} resource not exsit", id);
    return made;
}

/// The fighter takes it off again at the end of its life.
void LoadWeapon(CActorObject& fighter, int id, bool bDoubleWeapon) {
    // Looked up before the model is loaded, so that leaving here has nothing to destroy.
    engine::Node* right = fighter.GetNode().DeepFindChild("DM_R_Hand");
    if (!right) return LogMgr::LogError("no DM_R_Hand point!!!");
    SceneObject* weapon = ActorLoader::LoadModelObject(id, false, false);
    if (!weapon) return LogMgr::LogError("no weapon:id {0}", id);
    if (!bDoubleWeapon) {
        fighter.mRightWeapon = weapon;
        return Attach(*weapon, right);
    }
    // For a pair, one model supplies both halves by name. The model itself is destroyed below,
    // also when the left hand is missing; neither weapon field is set in that case.
    if (engine::Node* left = fighter.GetNode().DeepFindChild("DM_L_Hand")) {
        fighter.mLeftWeapon = AttachHalf(*weapon, "DM_L_wuqi01", left);
        fighter.mRightWeapon = AttachHalf(*weapon, "DM_R_wuqi01", right);
    } else {
        LogMgr::LogError("no DM_L_Hand point!!!");
    }
    engine::Destroy(*weapon);
}

/// "x,z"
engine::Vec2 PointOf(std::string_view text) {
    const auto numbers = engine::Split(text, ',');
    // A part that is missing or no number counts as 0: "12" and "12,abc" both give {12, 0}.
    auto at = [&](size_t i) { return i < numbers.size() ? ParseNumber<float>(numbers[i]).value_or(0) : 0; };
    return {at(0), at(1)};
}

void SetAgent(CActorObject* actor, bool fights) {
    // No actor, or one without an agent, is passed over, so callers may hand in what a lookup
    // returned without a check.
    if (ActorAgent* agent = actor ? actor->PlayerAgent() : nullptr) agent->SetEnabled(fights);
}

}  // namespace

// Null while that role has no actor in the scene. An index other than 0 or 1 throws.
CActorObject* ArenaMgr::ActorOf(int index) const {
    return CoreEntry::gActorMgr()->GetPlayerActorByServerID(At(index).RoleID);
}

// `one` must be tested against both fighters, because IndexOf takes every role but the first
// fighter for index 1. With fighters 10 and 20, a bystander 30 would otherwise count as the
// opponent of 10.
bool ArenaMgr::AreOpponents(int64_t one, int64_t other) const {
    return isArenaFight && one != other && (one == At(0).RoleID || one == At(1).RoleID) && GetAttackID(one) == other;
}
int64_t ArenaMgr::GetAttackID(int64_t id) const { return At(1 - IndexOf(id)).RoleID; }

void ArenaMgr::OnEnterArena(const MsgData_sResEnterArena& duel) {
    constexpr int places = 399;
    mFightResult = duel.Result;
    mArenaFighters = duel.List;
    for (int i : {0, 1}) HPOf(i) = engine::ToLong(At(i).HP);
    mLocalIndex = IndexOf(PlayerData::Instance().RoleID);
    mSkillTimeDict.clear();
    // Until DoFight, DoCalHP drops whatever hits come in.
    isFightOver = true;
    m_figures = ArenaFight::FromTables();
    // Told before the starting points are read, so listeners learn the result even if the table
    // has no points and no opponent is loaded.
    Tell(GE_SC_ARENA_ENTER, mFightResult);

    const auto text = ConfigDataMgr::Instance().Consts().GetValue<std::string>(places, "param");
    if (text.empty()) return;
    const auto parts = engine::Split(text, '#');
    // There must be one point for each fighter, in the order of the list: "10,20#30,40" puts the
    // first at x 10, z 20 and the second at x 30, z 40.
    if (parts.size() != initPos.size()) return LogMgr::LogError("const error:jjcmap {0}", text);
    std::ranges::transform(parts, initPos.begin(), PointOf);
    const engine::Vec2 place = initPos.at(static_cast<size_t>(mLocalIndex));
    LogMgr::Log("ArenaMgr  OnEnterArena InitPlayerPos:({0},{1})", place.x, place.y);
    MapMgr::Instance().PlayerInitPos = place;
    isArenaFight = true;
    // Relies on the fighters, mLocalIndex and initPos set above.
    LoadFigters();
    // On the way into the arena's map the interface is still to come.
    if (isLoadUIFinished && !MapMgr::Instance().IsLoading) ShowFight();
}

void ArenaMgr::OnFightUILoaded() {
    // Remembered outside a duel too, so that a later OnEnterArena can show the fight at once.
    isLoadUIFinished = true;
    if (!isArenaFight) return;
    // A load that isn't over would forget it and leave its body; the end of the load brings it.
    if (!MapMgr::Instance().IsLoading) BringOpponentBack();
    ShowFight();
}

void ArenaMgr::BringOpponentBack() {
    // Both the end of a scene's load and OnFightUILoaded lead here; the lookup keeps the second of
    // them from adding another body.
    if (isArenaFight && !ActorOf(Opponent())) LoadFigters();
}

void ArenaMgr::ShowFight() {
    MainPanelMgr::Instance()->Open("UIArenaFight");
    Raise(GE_AREAN_SHOW_FIGHT);
}

void ArenaMgr::LoadFigters() {
    constexpr int camp = 1;
    const Fighter& fighter = At(Opponent());
    const std::string name = UiUtil::GetNetString(fighter.Name);
    const int clothes = ActorLoader::GetClothesModelID(fighter.FashionDress, fighter.Dress, fighter.Job, 0);
    SceneObject* model = ActorLoader::CreateGameObject(clothes, false);
    // If the clothes can't be loaded, the default dress of the job stands in. If that fails too
    // there is no opponent, and DoFight goes straight to the result.
    if (!model) {
        LogLoad("RoleID:{0} Name:{1} FashionDress:{2} Dress:{3} Job:{4} modelId:{5}", fighter.RoleID, name,
                fighter.FashionDress, fighter.Dress, fighter.Job, clothes);
        model = MakeInDefaultClothes(fighter.Job);
    }
    if (!model) return;
    // Entities that the model brings along must be gone before COtherPlayer is added, hence the
    // immediate destruction.
    for (CEntity* before : model->GetAll<CEntity>()) engine::DestroyNow(*before);
    StopAgent(*model);
    // The second number of a point is z, so place.y goes into the third coordinate; the height
    // starts at 0.
    const engine::Vec2 place = initPos.at(static_cast<size_t>(Opponent()));
    PutOnGround(*model, {.position = {place.x, 0, place.y}});
    model->GetNode().SetLocalScale(engine::Vec3(1));

    auto& actor = model->Add<COtherPlayer>();
    actor.m_BaseAttr = std::make_shared<BaseAttr>();
    actor.m_BaseAttr->mName = name;
    actor.m_BaseAttr->SetLevel(fighter.Level);
    actor.m_BaseAttr->SetProf(fighter.Job);
    // These belong to the actor. The duel counts in fighterHP, and that is what DoCalHP lowers.
    actor.m_BaseAttr->SetMaxHP(engine::ToLong(fighter.HP));
    actor.m_BaseAttr->SetCurHP(engine::ToLong(fighter.HP));
    actor.Init(clothes, clothes, fighter.RoleID, "", true, false);
    // Set before the actor is registered, since ActorOf looks fighters up by this id.
    actor.serverID = fighter.RoleID;
    CoreEntry::gActorMgr()->AddActorObj(&actor);
    actor.mFaction = camp;
    LoadWeapon(actor,
               ActorLoader::GetWeaponModelID(fighter.FashionWeapon, fighter.ShenBing, fighter.Weapon, fighter.Job),
               fighter.Job == jobWithPair);
    actor.ChangeWing(ActorLoader::GetWingModelID(0, fighter.Wing, fighter.Job));
}

void ArenaMgr::DoFight() {
    CPlayerObject* player = MainPlayer();
    CActorObject* opponent = ActorOf(Opponent());
    if (!player || !opponent) return DoFightOver();
    // Who casts turns to the selected target.
    player->SetTarget(opponent);
    opponent->SetTarget(player);
    SetAgent(player, true);
    player->m_bAutoMove = true;
    SetAgent(opponent, true);
    // Comes last, so that hits count only when both have their target and their agents have been
    // switched on.
    isFightOver = false;
}

int ArenaMgr::ChooseSkillID(const CActorObject* actor) {
    if (!actor) return -1;
    int chosen = -1, priority = 0;
    // The highest priority wins, and on a tie the skill that is earlier in the list; one with
    // priority 0 or less is never chosen. With priorities 2, 5 and 5 all ready, the second skill
    // is chosen first and the third while the second cools down.
    for (int id : At(IndexOf(actor->serverID)).SkillIDs) {
        const SkillRow* skill = id == 0 || IsInCDTime(actor->serverID, id) ? nullptr : SkillRow::Find(id);
        if (!skill || skill->priority <= priority) continue;
        chosen = id;
        priority = skill->priority;
    }
    // Being chosen counts as being cast: the cool-down starts here, so a call just to look would
    // block the skill.
    if (chosen != -1) SetSkillCastTime(actor->serverID, chosen, engine::Now());
    return chosen;
}

bool ArenaMgr::IsInCDTime(int64_t casterID, int skillID) const {
    auto caster = mSkillTimeDict.find(casterID);
    if (caster == mSkillTimeDict.end()) return false;
    auto cast = caster->second.find(skillID);
    const SkillRow* skill = cast == caster->second.end() ? nullptr : SkillRow::Find(skillID);
    // Game time is in seconds, cd in milliseconds. A skill with cd 3000 cast at 10.0 is still
    // blocked at 13.0 and free just after.
    return skill && (engine::Now() - cast->second) * 1000 <= skill->cd;
}

void ArenaMgr::OnSkillDamage(const DamageParam& damageParam) {
    const ActorRef target = damageParam.behitActor;
    if (!target || !damageParam.attackActor) return;
    const int attacker = IndexOf(damageParam.attackActor->serverID), defender = 1 - attacker;
    const ConfigRow level = ConfigDataMgr::Instance().Actor().GetLevelUpConfig(At(defender).Level);
    const ArenaFight::Hit strike =
        m_figures.Strike(At(attacker), At(defender), double{level.Get<float>("lv_pvesubdamage")});
    auto hit = std::make_shared<BehitParam>();
    // The full damage of the strike. What DoCalHP takes off can differ: more by the loser's
    // factor, at most what the loser has left, or nothing.
    hit->hp = engine::ToInt(strike.damage);
    hit->damgageInfo = damageParam;
    // The target reacts before the hit is counted, because counting can end the duel and call
    // OnDead on the loser.
    target->OnSkillBeHit(hit);
    DoCalHP(defender, strike.damage, strike.isCritical);
}

void ArenaMgr::DoCalHP(int index, double damage, bool isCritical) {
    enum FlyText : int32_t { onOpponent, onPlayer, criticalOnOpponent, criticalOnPlayer = 12 };
    if (isFightOver || (index != 0 && index != 1)) return;
    // There is no loss when the hit is greater than what the winner has left; then nothing is
    // taken off and no number flies.
    const std::optional<int64_t> loss = m_figures.Loss(HPOf(index), damage, index == Loser());
    if (!loss) return;
    HPOf(index) -= *loss;
    const bool isLocal = index == mLocalIndex;
    EventParameterPtr text = EventParameter::Get(isCritical ? isLocal ? criticalOnPlayer : criticalOnOpponent
                                                 : isLocal  ? onPlayer
                                                            : onOpponent);
    CActorObject* actor = ActorOf(index);
    text->goParameter = actor ? &actor->Owner() : nullptr;
    text->longParameter = *loss;
    RaiseGuarded(GE_FLYTEXT, text);
    RaiseGuarded(GE_ARENA_HP_REFRESH);
    // Only after both events, so that the last number and the new hit points are out before the
    // result panel.
    if (HPOf(index) <= 0) DoFightOver();
}

void ArenaMgr::DoFightOver() {
    // Set first, so that a hit arriving during the steps below no longer counts.
    isFightOver = true;
    // Either may be absent, as when DoFight found no opponent; the result is shown all the same.
    const ActorRef winner = ActorOf(1 - Loser()), loser = ActorOf(Loser());
    SetAgent(winner.Get(), false);
    SetAgent(loser.Get(), false);
    if (loser) loser->OnDead(0, winner.Get(), nullptr, nullptr);
    isLoadUIFinished = true;
    MainPanelMgr::Instance()->ShowPanel(mFightResult == 0 ? "UIArenaSuccess" : "UIArenaFail", true);
}

void ArenaMgr::DoSkipFight() {
    // Emptied before the refresh, so that listeners reading CurHP see the loser at 0.
    HPOf(Loser()) = 0;
    RaiseGuarded(GE_ARENA_HP_REFRESH);
    DoFightOver();
}

void ArenaMgr::DescribeDuel(engine::TypeBuilder<ArenaMgr>& type) {
    type.Property<&ArenaMgr::IsArenaFight, &ArenaMgr::SetArenaFight>()
        .Property<&ArenaMgr::ArenaFighters>()
        .Property<&ArenaMgr::mFightResult>("FightResult")
        .Property<&ArenaMgr::mLocalIndex>("LocalIndex")
        .Property<&ArenaMgr::CurHP>()
        .Method<&ArenaMgr::GetAttackID>()
        .Method<&ArenaMgr::DoFight>()
        .Method<&ArenaMgr::DoSkipFight>()
        .Method<&ArenaMgr::DoFightOver>();
}

}  // namespace Orvex
