/*
 * Turns a tap on the world into something that the player's character does. Taps reach CheckClick
 * in two ways: through the event for clicks outside the interface, and through FrameStep, which
 * looks at the touches itself. CheckClick sends a ray from the camera, lets ChooseHit pick one
 * object, and hands it by its tag to one of the Click methods, which start a walk, a talk, a
 * gathering or a selection. Between taps the component remembers the NPC talked to, whether a
 * gathering still runs, and whether the player was warned about leaving the automatic way.
 */
#include "client/ui/input/TouchMgr.h"

#include <algorithm>
#include <set>

#include "client/actors/ActorOf.h"
#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/NPCTools.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/spawn/StatusObject.h"
#include "client/assets/bundle/AtlasManager.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/MapDataConfig.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/ui/input/GamePadMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UITips.h"
#include "client/world/SceneDataMgr.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/input/Input.h"
#include "engine/lua/Script.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Pointer.h"

namespace Orvex {

using engine::SceneObject;

namespace {

// Ids of the texts that LocalizeDocument looks up for the tips below.
enum Doc : int { DocRouteEnds = 1301, DocNotYours = 21119 };

bool IsSteering() {
    auto stick = CoreEntry::gJoystickMgr();
    return stick && stick->IsTouch();
}

/// While one finger steers, another may tap.
engine::Vec2 TapPlace() {
    auto stick = CoreEntry::gJoystickMgr();
    const auto& touches = engine::Input::Touches();
    // Without a finger that has just gone up, as when FrameStep reports a touch that only began,
    // the pointer's place is taken instead.
    const auto tap = std::ranges::find_if(touches, [&](const engine::Touch& touch) {
        return touch.phase == engine::TouchPhase::Ended && !(stick && touch.finger == stick->FingerID());
    });
    return tap != touches.end() ? tap->position : engine::Input::Pointer();
}

/// The whole atlas, which holds nothing else.
engine::AssetPtr<engine::Texture> ChooseSelectFx(TargetType type) {
    // A handerType2 gets the same null as none does, and so does a sprite that isn't found.
    if (type != TargetType::handerType1) return nullptr;
    const auto sprite = AtlasManager::Instance().GetSprite("drop:2");
    return sprite ? sprite->texture : nullptr;
}

/// Which of what lies under a tap, the nearest first, is meant. The player stands in the middle of the picture, and
/// others may stand before a villager or a thing: what is behind them can be tapped all the same.
const engine::RayHit* ChooseHit(const std::vector<engine::RayHit>& hits) {
    const engine::RayHit* other = nullptr;
    for (const engine::RayHit& hit : hits) {
        const CActorObject* actor = ActorOf(*hit.object);
        if (actor && actor == MainPlayer()) continue;
        // The first hit that isn't another player ends the search. It wins if nobody stood before
        // it or if it is an NPC or a thing to collect. So a player before an NPC gives the NPC,
        // but a player before the ground gives that player. Ground has no actor, so the cast
        // yields null and it counts as "not a player".
        if (!dynamic_cast<const COtherPlayer*>(actor))
            return !other || hit.object->tag == "npc" || hit.object->tag == "collect" ? &hit : other;
        // Of several players in a row only the nearest is kept.
        if (!other) other = &hit;
    }
    return other;
}

// Runs on each tap before anything is hit, so a dead player can tap anywhere to get the revive
// panel. Neither kind of it may be open already.
void AskToRevive() {
    const CPlayerObject* player = MainPlayer();
    auto panels = MainPanelMgr::Instance();
    if (!player || !player->IsDeath() || !panels || panels->IsShow("UIRevive") || panels->IsShow("UIPKRevive")) return;
    engine::lua::LuaFunction<void()>("CommonRevive")();
}

}  // namespace

void TouchMgr::OnCreated() {
    dt = engine::RealNow();
    // The mask is inverted: every layer but these two can be hit, so a tap goes through a tree to
    // what is behind it.
    mClickMask = ~(engine::LayerMask("ignore") | engine::LayerMask("tree"));
    // The tag "bonfire" isn't among the actor tags in CheckClick, so this handler is all that
    // happens for it.
    m_TouchProcesser["bonfire"] = [](SceneObject&) { Raise(GE_TOUCH_BONFIRE, EventParameter::Get()); };
}

void TouchMgr::OnEnabled() {
    CoreEntry::gEventMgr()->AddListener(GE_TOUCH_CLICK_OUT_UI, EventFunction::Of<&TouchMgr::OnClickOutOfUI>(this),
                                        true);
}

void TouchMgr::OnDisabled() {
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_TOUCH_CLICK_OUT_UI, EventFunction::Of<&TouchMgr::OnClickOutOfUI>(this));
}

void TouchMgr::FrameStep() {
    constexpr float farewell = 10, pause = 1;
    if (!CoreEntry::gCameraMgr()->MainCamera()) return;
    // While the stick is held, touches aren't polled here, and the NPC isn't let go either.
    // Steering also takes back the warning about the automatic way, so the next tap on the ground
    // warns anew.
    if (IsSteering()) {
        cancelAuto = false;
        return;
    }
    // The NPC stays selected until the player is more than 10 away from it.
    if (targetObj && !NPCTools::bInArea(targetObj->GetPosition(), farewell)) ForgetNpc();
    const std::vector<engine::Touch>& touches = engine::Input::Touches();
    // For one second after IsInReach last set dt, touches are ignored here. Clicks that come as
    // events aren't held back.
    if (engine::RealNow() - dt < pause || touches.empty()) return;
    // Only the first touch counts, and only in the frame where it begins: a finger that stays down
    // would otherwise click in each frame.
    const engine::Touch& first = touches.front();
    if (GamePadMgr::IsPositionOverUI(first.position))
        cancelAuto = false;
    else if (first.phase == engine::TouchPhase::Began && engine::Pointers::HitsAt(first.position).empty())
        CheckClick();  // where no area of the interface tells of taps
}

// Needs a targetObj that is set. The mark is taken off first, since the reference is lost
// afterwards.
void TouchMgr::ForgetNpc() {
    targetObj->SelectNpc(*targetObj, false);
    targetObj = nullptr;
}

void TouchMgr::CheckClick() {
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera) return;
    AskToRevive();
    // The simulation moves on by one fixed step before the ray is cast, so the ray meets the
    // bodies where that step leaves them.
    engine::Physics::Step(engine::World::Current().time.fixedStep);
    const engine::Ray sight = camera->ScreenToRay(TapPlace());
    const auto hits = engine::Physics::RaycastAll(sight.origin, sight.direction, engine::unlimited, mClickMask);
    const engine::RayHit* hit = ChooseHit(hits);
    if (!hit) return;
    SceneObject& object = *hit->object;
    // Copied, because the handler for the tag may destroy the object while the tag is still needed
    // below.
    const std::string tag = object.tag;
    // Leaves before cancelAuto is cleared, since ClickGround has to know whether the warning was
    // given.
    if (tag == "Untagged") return ClickGround(*hit);

    cancelAuto = false;
    LogMgr::Log("Click obj:{0} tag:{1}", object.Name(), tag);
    const engine::Ref<SceneObject> clicked = object;
    if (auto found = m_TouchProcesser.find(tag); found != m_TouchProcesser.end()) found->second(object);
    static const std::set<std::string> actorTags{"npc", "collect", "monster", "player", "boss"};
    if (!actorTags.contains(tag)) return;
    Raise(GE_CC_MyTakeAction, EventParameter::Get());
    // The handler or a listener of the event may have removed the object, and hit would then point
    // to nothing.
    if (!clicked) return;
    if (tag == "npc") return ClickNpc(*hit);
    if (tag == "player") return ClickPlayer(*hit);
    // What remains is "monster" and "boss".
    if (tag != "collect") return ClickEnemy(object);
    if (auto* thing = object.GetInParents<CCollectionObject>()) ClickThing(*thing);
}

void TouchMgr::ClickGround(const engine::RayHit& hit) {
    auto stick = CoreEntry::gJoystickMgr();
    CPlayerObject* player = MainPlayer();
    // Walking by tap needs a stick that is shown but not held, no arena fight, and a point that
    // isn't blocked.
    if (hit.object->layer != engine::LayerIndex("ground") || !stick || !stick->IsShow || stick->IsTouch() ||
        ArenaMgr::Instance().IsArenaFight() || SceneDataMgr::Instance().IsBlocked(hit.point) || !player)
        return;
    // On an automatic way the first tap only warns and sets cancelAuto; the second finds it set
    // and walks. In a state that is neither AS_NONE nor peaceful there is no warning: the tap goes
    // straight on to the walk.
    const ACTOR_STATE state = player->curActorState();
    if (state != AS_NONE && !IsPeaceful(state)) {
        cancelAuto = false;
    } else if (player->AutoPathFind() && !cancelAuto) {
        cancelAuto = true;
        return UITips::ShowTips(LocalizeDocument::GetDoc(DocRouteEnds));
    }
    Raise(GE_CC_MyTakeAction, EventParameter::Get());
    // The automatic fight and the running task end before the new walk begins, so that the tapped
    // point becomes the goal.
    AutoFightAIMgr::Stop();
    TaskMgr::bRunAndTasking = false;
    player->ShowMoveArrow(hit.point);
    player->MoveToPos(hit.point, true);
    player->ReqRideHorse();
}

bool TouchMgr::IsInReach(const engine::RayHit& hit) {
    constexpr float reach = 3;
    // Set even when the thing is near, so that FrameStep pauses after both answers.
    dt = engine::RealNow();
    if (NPCTools::bInArea(hit.point, reach)) return true;
    LogMgr::Log("距离不够，点击移动");
    TaskMgr::MoveToPos(hit.point, 0);
    return false;
}

void TouchMgr::ClickNpc(const engine::RayHit& hit) {
    ActorRef npc = ActorOf(*hit.object);
    if (!npc) return;
    const int id = npc->m_ConfigID;
    ConfigRow row = ConfigDataMgr::Instance().Actor().GetNPCConfig(id);
    if (!row) return LogMgr::LogError("NPC配置表中不存在 resid:  {0}", id);
    // The dialog flag is asked first: an NPC without a dialog neither makes the player walk nor
    // touches dt. From further than 3 away, this tap only starts the walk and opens nothing.
    if (row.Get<int>("open_dialog") < 1 || !IsInReach(hit)) return;
    // Remembered so that FrameStep can deselect it once the player has gone away.
    targetObj = npc;
    NPCTools::Instance().OpenNpcTk(id, 0);
    auto* other = dynamic_cast<CNpcObject*>(npc.Get());
    // Activity NPCs, and actors of another class, get the dialog but no selection mark.
    if (!other || other->NPCType() == NT_ACTIVITY) return;
    other->SetTarget(other);
    other->SelectNpc(*other, true);
}

void TouchMgr::ClickThing(CCollectionObject& thing) {
    const int id = thing.m_ConfigID;
    ConfigRow row = ConfigDataMgr::Instance().Map().GetCollectionConfig(id);
    if (!row) return LogMgr::LogError("采集配置表中不存在 resid:  {0}", id);
    if (!thing.CheckBelong()) return UITips::ShowTips(LocalizeDocument::GetDoc(DocNotYours));
    if (row.Get<int>("click") != 1) return LogMgr::LogError("click ！= 1 resid:  {0}", id);
    if (!thing.CanCollect()) return LogMgr::LogError("CanCollect error resid:  {0}", id);
    // The distance comes from the thing's own row, not from the fixed reach of IsInReach. From too
    // far away, the player is sent running with the thing as the goal of the new state.
    if (!NPCTools::bInAreaEx(thing.GetPosition(), static_cast<float>(row.Get<int>("distance")))) {
        if (CPlayerObject* player = MainPlayer())
            player->RequestChangeState({.state = AS_RUN_TO_COLLECT, .EntityObj = &thing});
        return;
    }
    // Taps while a progress bar still runs start no second gathering.
    if (bCollectFinish) StartGathering(thing, row.Get<int>("cast_time"), row.Get<std::string>("tips"));
}

void TouchMgr::StartGathering(CCollectionObject& thing, int castTime, const std::string& tips) {
    bCollectFinish = false;
    // Only a thing with a positive server id is reported to the server; the animation and the bar
    // run either way.
    if (thing.serverID > 0) {
        LogMgr::Log("发送采集请求rsp.cID   {0}", thing.serverID);
        NetLogicGame::Instance().SendReqStaticTrigger(thing.serverID);
    }
    if (CPlayerObject* player = MainPlayer()) {
        // The cast time is in milliseconds and is cut to whole seconds for the player: 2500 gives
        // 2, while the progress bar gets the full 2500.
        const int seconds = castTime / 1000;
        player->collectTime = static_cast<float>(seconds);
        if (!player->IsPlayingAction("open")) TaskMgr::PlayCollectAnimation();
    }
    // The end of the bar opens the way for the next gathering; ClickThing refuses until then.
    UITips::ShowSliderProgress(tips, castTime, {this, [this] { bCollectFinish = true; }});
    thing.SelectTarget();
}

void TouchMgr::ClickEnemy(const SceneObject& object) {
    CPlayerObject* player = MainPlayer();
    CActorObject* actor = ActorOf(object);
    if (!player || !actor) return;
    // Tapping the selected target again keeps the selection and only stops the automatic fight.
    if (player->m_SelectTargetObject == actor) {
        LogMgr::LogError("点击选中同一个目标");
        return AutoFightAIMgr::Stop();
    }
    if (!actor->IsSameCamp()) player->SelectTarget(actor);
}

// The tag "player" is shared: it may be another player, a statue that shows its config id to
// listeners, or neither.
void TouchMgr::ClickPlayer(const engine::RayHit& hit) {
    if (auto* other = dynamic_cast<COtherPlayer*>(ActorOf(*hit.object))) {
        if (CPlayerObject* player = MainPlayer()) player->SelectTarget(other);
    } else if (auto* statue = hit.object->GetInParents<StatusObject>()) {
        Raise(GE_CLICK_STATUS, EventParameter::Get(statue->ConfigID));
    } else {
        // Called for its effect, not its answer: from too far away the player walks there.
        IsInReach(hit);
    }
}

void TouchMgr::ChangeMouseTexture(TargetType type) { engine::Input::SetCursor(ChooseSelectFx(type)); }

float TouchMgr::ClampAngle(float angle, float min, float max) {
    constexpr float turn = 360;
    // One turn is added or taken, then the limits apply: between -90 and 90, 370 becomes 10 and
    // -400 becomes -40, but 800 becomes 440 and ends at 90. The lower limit must not exceed the
    // upper one.
    if (angle < -turn) angle += turn;
    if (angle > turn) angle -= turn;
    return std::clamp(angle, min, max);
}

void TouchMgr::Describe(engine::TypeBuilder<TouchMgr>& type) {
    type.Method<&TouchMgr::ChangeMouseTexture>().Method<&TouchMgr::ClampAngle>();
}

}  // namespace Orvex
