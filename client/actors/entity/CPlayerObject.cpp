/*
 * Sets up the character that the user controls and drives it frame by frame. Init gives it states,
 * identity, mover and speed, then skill buttons and distances unless it is an NPC. While enabled,
 * it hears the game events listed in `heard` through one handler. Each frame runs the base step
 * first, then the look at the target, the arrow, the position report, the sounds and the countdown
 * to auto-fight. The joystick and MoveToPos both end a run towards an attack or a collect, and
 * share the arrow that marks a destination.
 */
#include "client/actors/entity/CPlayerObject.h"

#include "client/actors/HungEffect.h"
#include "client/actors/autofight/ActorAgent.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/IMove.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/SkillData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/ui/input/GamePadMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/physics/Collider.h"

namespace Orvex {

namespace {

// Both OnEnabled and OnDisabled walk this list, so adding and removing stay in step. An event
// added here without a case in EventFunction ends in its default branch and plays the enter
// effect.
constexpr GameEvent heard[] = {GE_PLAYER_RECOVER, GE_PLAYER_RESET_HP, GE_PLAYER_LV, GE_LOADSCENE_FINISH,
                               GE_CC_TaskUpdate};

/// Says over the main screen that a quest is complete.
void OnTaskFinish() {
    constexpr const char* path = "Effect/ui/uf_wanchengrenwu";
    constexpr const char* name = "TaskFinish";
    constexpr const char* hide = "HideTaskEffect";
    auto panels = MainPanelMgr::Instance();
    PanelBase* screen = panels ? panels->GetLoadedPanel("UIMain") : nullptr;
    if (!screen) return;
    // The effect is made once and found by its name afterwards, so later quests reuse the same
    // node.
    engine::Node* found = screen->GetNode().FindChild(name);
    if (!found) {
        auto original = CoreEntry::gResLoader()->LoadResource(path);
        if (!original) return;
        engine::SceneObject& made = engine::Instantiate(original->Root(), &screen->GetNode());
        made.SetName(name);
        made.SetLayerOfTree(screen->Owner().layer);
        found = &made.GetNode();
        found->SetLocalPosition({0, 200, 0});
    }
    found->Owner().SetActive(true);
    // A hide still pending from an earlier quest must go first. With quests done at 0 s and 1 s,
    // the old call would hide the effect at 1.5 s; so it stays until 2.5 s.
    screen->CancelCalls(hide);
    screen->CallLater(hide, 1.5f, [effect = engine::Ref<engine::SceneObject>(found->Owner())] {
        if (effect) effect->SetActive(false);
    });
}

}  // namespace

// The type is set after the base Init, and setMainPlayer does nothing but set a flag before that,
// so it belongs after Init.
void CPlayerObject::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                         bool isSimple) {
    AddStates({AS_RUN,        AS_STAND,         AS_DEATH,          AS_ATTACK,          AS_BEHIT,
               AS_DIZZY,      AS_LIMIT,         AS_STONE,          AS_ENTER,           AS_STAND_ATTACK,
               AS_RUN_ATTACK, AS_RUN_TO_ATTACK, AS_RUN_TO_COLLECT, AS_AIMING,          AS_FIT,
               AS_COLLECT,    AS_SHEEP,         AS_STORY_STAND,    AS_STORY_PLAY_ANIM, AS_STORY_PLAY_ANIM_LOOP});
    m_shadowType = 1;
    m_bAutoMove = false;
    InitAutoMove();
    // The given id holds only while no role is logged in.
    const int64_t role = PlayerData::Instance().RoleID;
    CActorObject::Init(resID, configID, role ? role : entityID, strEnterAction, isNpc, isSimple);
    m_ActorType = AT_LOCAL_PLAYER;
    m_BaseAttr->InitFromPlayerData();
    m_TeamType = 1;
    mDestPos = Vec3(0);
    UseMover<MainPlayerMove>(*this);
    // The attributes and the actor each take a speed. This comes after InitFromPlayerData, so 4
    // stands whatever that loaded.
    m_BaseAttr->SetSpeed(4);
    SetSpeed(4);
    // An NPC keeps the default distances and wait, and gets neither skill buttons nor a health bar
    // here.
    if (isNpc) return;
    ReBindSkill();
    mHealth->OnCreateHPBar(false);
    ReadSettings();
}

void CPlayerObject::ReadSettings() {
    // A constant that the tables lack leaves its distance as it is.
    auto read = [](float& distance, const char* name) {
        if (ConfigRow row = ConfigDataMgr::Instance().Consts().GetLuaTable(name)) distance = row.Get<float>("val1");
    };
    read(m_CancelPlayerTargetDis, "playerDistance");
    read(m_CancelMonsterTargetDis, "monsterDistance");
    read(m_SkillSelectDis, "attackDistance");
    // One keeps the full wait, the other counts down from it. With 0 or less, UpdateAutoFight
    // never starts a fight by itself.
    AUTO_PLAYER_TIME = m_auto_player_time =
        static_cast<float>(CommonSetting::Instance().GetIntValue("AUTO_PLAYER_TIME"));
}

// The controller's radius is scaled by the node's x alone: 0.4 at scale 1.5 gives 0.6. The
// fallback of 0.5 isn't scaled.
float CPlayerObject::GetColliderRadius() const {
    auto* controller = Owner().Get<engine::CharacterController>();
    return controller ? controller->Radius() * GetNode().LocalScale().x : 0.5f;
}

void CPlayerObject::NavigateTo(Vec3 pos) { WalkByItself(pos); }

void CPlayerObject::ForceToRevive() {
    StandUpAtOnce();
    if (mHealth) mHealth->OnCreateHPBar(false);
}

bool CPlayerObject::MoveToPos(Vec3 pos, bool bChangeState) {
    if (bChangeState) m_bRunToAttack = m_bRunToCollect = false;  // a way of its own
    // The arrow survives only a move to exactly the point it marks. Marked at (10, 0, 5), a move
    // there keeps it, while one to (12, 0, 5) hides it and forgets the mark. This happens before
    // the base class decides about the move.
    if (mDestPos != Vec3(0) && mDestPos != pos) {
        HideMoveArrow();
        mDestPos = Vec3(0);
    }
    return CActorObject::MoveToPos(pos, bChangeState);
}

void CPlayerObject::ChangePKStatus(int) {
    if (mHealth) mHealth->OnPKModeStatus();
}

void CPlayerObject::RecycleObj() {
    // Deselecting comes first, while the actor is still whole: it takes the bar and the mark off
    // the target and tells the listeners. The arrow was made without a parent, so it has to be
    // destroyed on its own.
    SelectTarget(nullptr);
    if (arrowObj) engine::Destroy(*arrowObj);
    CActorObject::RecycleObj();
}

void CPlayerObject::setMainPlayer(bool isMainPlayer) {
    // Any actor type gets the flag; the joystick, the restart of automatic movement and the volume
    // are for the local player. InitAutoMove runs after the flag is set, as it does in Init.
    m_bAutoMove = !isMainPlayer;
    if (m_ActorType != AT_LOCAL_PLAYER) return;
    if (auto stick = CoreEntry::gJoystickMgr(); stick && isMainPlayer) {
        stick->SetMoveCallbackFunc({this, [this](Vec3 dir) { PlayerMoveToDir(dir); }});
        stick->SetStopCallbackFunc({this, [this] { PlayerStopMove(); }});
    }
    InitAutoMove();
    // Both audio sources must exist by now.
    m_audioSource->volume = m_audioSourceBody->volume = isMainPlayer ? 1 : 0.4f;
}

// Rebuilds the map from the learned skills. A button id of 0 or less leaves a skill without a
// button, and where two groups name the same button, the later one in the iteration wins.
void CPlayerObject::ReBindSkill() {
    m_skillBindsDict.clear();
    for (const auto& [group, skill] : SkillData::Instance().Skills()) {
        int button = ConfigDataMgr::Instance().Skill().GetSkillGroupIndexConfig(group).Get<int>("bindSkillButtonID");
        if (button > 0) m_skillBindsDict[button] = skill;
    }
}

void CPlayerObject::RebindSkillButton() {
    SkillCastMgr* casts = ModuleMgr::MM().GSkillCastMgr.Get();
    if (!casts) return;
    // The loop runs over a copy, so a ReBindSkill set off by SetBtnSkillID couldn't invalidate its
    // iterator.
    for (const auto& [button, skill] : std::map(m_skillBindsDict)) casts->SetBtnSkillID(m_nEntity, button, skill);
}

// While m_RunEndure holds, the stick is ignored and the result is false; PlayerStopMove ignores
// the release likewise, so neither can break into that run.
bool CPlayerObject::PlayerMoveToDir(Vec3 dir) {
    if (m_RunEndure) return false;
    HideMoveArrow();
    m_bRunToAttack = m_bRunToCollect = false;
    MoveToDir(dir);
    return true;
}

void CPlayerObject::PlayerStopMove() {
    if (!m_RunEndure) StopMove(true);
}

void CPlayerObject::ShowMoveArrow(Vec3 pos) {
    // The mark is kept even when the arrow can't be loaded. One arrow object serves all later
    // destinations.
    mDestPos = pos;
    if (!arrowObj) {
        auto original = CoreEntry::gResLoader()->LoadResource("Effect/scence/uf_zhilingjiantou");
        if (!original) return;
        arrowObj = engine::Instantiate(original->Root());
    }
    arrowObj->GetNode().SetPosition(pos);
    arrowObj->SetActive(true);
}

void CPlayerObject::HideMoveArrow() {
    if (arrowObj) arrowObj->SetActive(false);
}

bool CPlayerObject::IsInDungeon() {
    std::set<int>& types = DungeonType;
    auto* scripts = engine::lua::Environment::Current();
    // An empty set means not read yet, so a question asked before the scripts run is answered from
    // an empty set, and the next one tries again.
    if (types.empty() && scripts) {
        engine::lua::Table list(scripts->Find("ConfigData.MapConfig.DungeonType"));
        // Lua lists begin at 1, and the last index equals the length.
        for (int64_t i = 1; i <= list.Length(); ++i) types.insert(list.At<int>(i));
    }
    const MapRow* map = MapMgr::Instance().Map();
    return map && types.contains(map->type);
}

void CPlayerObject::OnEnabled() {
    // Puts the first look at the target more than a second after enabling.
    lastTime = engine::Now();
    for (GameEvent ge : heard)
        CoreEntry::gEventMgr()->AddListener(ge, Orvex::EventFunction::Of<&CPlayerObject::EventFunction>(this), true);
    HearOfQuality(true);
}

void CPlayerObject::OnDisabled() {
    HearOfQuality(false);
    auto events = CoreEntry::gEventMgr();
    if (!events) return;  // the world ends
    for (GameEvent ge : heard)
        events->RemoveListener(ge, Orvex::EventFunction::Of<&CPlayerObject::EventFunction>(this));
}

void CPlayerObject::EventFunction(GameEvent ge, EventParameter* parameter) {
    switch (ge) {
        case GE_PLAYER_RECOVER:
            // The event names the entity it is meant for, so the recovery of another actor is
            // passed over.
            if (parameter && parameter->intParameter == m_nEntity) StandUp();
            break;
        case GE_PLAYER_RESET_HP:
            Recover(true);
            break;
        case GE_PLAYER_LV:
            OnLevelUp();
            break;
        case GE_CC_TaskUpdate:
            if (parameter && parameter->intParameter == static_cast<int32_t>(TaskMgr::TaskEnum::finish)) OnTaskFinish();
            break;
        default:
            // Of the events in `heard`, GE_LOADSCENE_FINISH is the one without a case of its own.
            ShowEnterEfx();
    }
}

void CPlayerObject::FrameStep() {
    // The base step may end this actor's life. The reference tells, and no member may be touched
    // after that.
    ActorRef self = this;
    CActorObject::FrameStep();
    if (!self || NavGate()) return;
    // WasSet also holds for a target that has vanished, so UpdateSelectTarget gets the chance to
    // clear it. A plain null check would skip that case.
    if (m_SelectTargetObject.WasSet() && engine::Now() - lastTime > 1) {
        UpdateSelectTarget();
        lastTime = engine::Now();
    }
    if (curActorState() != AS_RUN) HideMoveArrow();
    ReportPosition();
    UpdateRunSound();
    UpdateRideSound();
    UpdateAutoFight();
}

void CPlayerObject::ReportPosition() {
    const Vec3 here = GetPosition();
    // Adds the ways along x and z and ignores height. Steps of 0.6 and 0.5 make 1.1 and are
    // reported; 0.5 and 0.5 make 1 and aren't. The comparison is with the last reported place, so
    // slow walking adds up.
    if (std::abs(here.x - m_LastMovePosition.x) + std::abs(here.z - m_LastMovePosition.z) <= 1) return;
    m_LastMovePosition = here;
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = std::make_shared<Vec3>(here);
    Raise(GE_PLAYER_MOVE_POSITION, parameter);
}

void CPlayerObject::UpdateAutoFight() {
    auto fights = CoreEntry::gAutoAIMgr();
    // A failed condition pauses the countdown and doesn't refill it: with 5 of 8 seconds used up,
    // 3 are left on the next visit to a dungeon.
    if (m_auto_player_time <= 0 || !fights || fights->AutoFight() || !IsInDungeon()) return;
    // In these the player always decides.
    const int map = MapMgr::Instance().CurMapConfigType;
    if (map == 60 || map == 25 || map == 52 || map == 37) return;
    m_auto_player_time -= engine::World::Current().time.delta;
    if (m_auto_player_time > 0) return;
    // Refilled before the fight begins, so that once auto-fight is switched off again, the whole
    // wait has to pass anew.
    m_auto_player_time = AUTO_PLAYER_TIME;
    fights->SetAutoFight(true);
}

void CPlayerObject::Describe(engine::TypeBuilder<CPlayerObject>& type) {
    // The skill map is given out under two names that lead to the same field. Overload tells the
    // own CheckSkillTarget without arguments from the inherited one that takes an int.
    type.Base<CActorObject>()
        .Method<&CPlayerObject::setMainPlayer>()
        .Method<&CPlayerObject::ReBindSkill>()
        .Method<&CPlayerObject::RebindSkillButton>()
        .Method<&CPlayerObject::PlayerMoveToDir>()
        .Method<&CPlayerObject::PlayerStopMove>()
        .Method<&CPlayerObject::MoveToPos, true>()
        .Method<&CPlayerObject::ShowMoveArrow>()
        .Method<&CPlayerObject::HideMoveArrow>()
        .Method<&CPlayerObject::StartRide>()
        .Method<&CPlayerObject::IsInDungeon>()
        .Method<&CPlayerObject::ShowEquipChange>()
        .Method<&CPlayerObject::ShowEnterEfx>()
        .Method<&CPlayerObject::OnAccelerator>()
        .Method<&CPlayerObject::GetSelTarget>()
        .Method<engine::Overload<>(&CPlayerObject::CheckSkillTarget)>()
        .Method<engine::Overload<int>(&CPlayerObject::CheckSkillTarget)>()
        .Method<&CPlayerObject::FindTarget>()
        .Method<&CPlayerObject::GetNearestActor>()
        .Method<&CPlayerObject::UpdateSelectTarget>()
        .Method<&CPlayerObject::AutoCancelTarget>()
        .Method<&CPlayerObject::IsCanAttack>()
        .Property<&CPlayerObject::RideClip>()
        .Property<&CPlayerObject::RunClip>()
        .Property<&CPlayerObject::m_skillBindsDict>()
        .Property<&CPlayerObject::m_skillBindsDict>("SkillBindsDict")
        .Property<&CPlayerObject::m_bWuDi>()
        .Property<&CPlayerObject::LoadIndex>()
        .Property<&CPlayerObject::m_EditTest>()
        .Property<&CPlayerObject::m_bUseAI>()
        .Property<&CPlayerObject::m_CancelPlayerTargetDis>()
        .Property<&CPlayerObject::m_CancelMonsterTargetDis>()
        .Property<&CPlayerObject::m_SkillSelectDis>()
        .Property<&CPlayerObject::DungeonType>()
        .Property<&CPlayerObject::EqupChangeEffect>();
}

}  // namespace Orvex
