/*
 * Applies what the server tells of objects in view, and handles the death and revival of players.
 * Handlers look up their target by its server ID. Some of them also write to the record of an
 * object that still waits to be loaded, so that it appears with the newer values. Camps are driven
 * by events whose plain fields carry the data. The death of the local player leads, by the type of
 * the map, to a countdown, a script, a result event or nothing.
 */
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/AttrTypes.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorMsgMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/CCampObject.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/spawn/CTrapObject.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/spawn/ShowChanges.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Dungeons.h"
#include "client/net/records/Scene.h"
#include "client/ui/panels/TipAutoClose.h"
#include "client/ui/panels/UITips.h"
#include "client/world/MapMgr.h"

/// What the server tells of objects in view, but for their coming and going.
namespace Orvex {

namespace {

CActorObject* Actor(int64_t serverID) { return CoreEntry::gActorMgr()->GetActorByServerID(serverID); }

CCampObject* Camp(int64_t serverID) {
    return dynamic_cast<CCampObject*>(CoreEntry::gEntityMgr()->GetCampByServerID(serverID));
}

/// In the record by which a player is still to be loaded.
void KeepAttr(MsgData_sSceneObjectEnterHuman& record, const MsgData_sClientAttr& attr) {
    // The record holds speed in thousandths: an attribute of 4.5 is kept as 4500. Health and level
    // keep their scale, and other attribute types are dropped.
    constexpr double toServer = 1000;
    const auto type = static_cast<EStatType>(attr.AttrType);
    if (type == EStatType::eaHp) record.CurHp = engine::ToInt(attr.AttrValue);
    if (type == EStatType::eaMaxHp) record.MaxHp = engine::ToInt(attr.AttrValue);
    if (type == EStatType::eaLevel) record.Level = engine::ToInt(attr.AttrValue);
    if (type == EStatType::eaSpeed) record.Speed = engine::ToInt(attr.AttrValue * toServer);
}

}  // namespace

void ActorMsgMgr::OnMoveStop(const MsgData_sOtherMoveStop& message) {
    UpdateActorPos(message.RoleID, message.StopX, message.StopY, message.Dir);
}

void ActorMsgMgr::OnStateChanged(const MsgData_sStateChanged& message) {
    CActorObject* actor = Actor(message.RoleID);
    if (actor && actor->m_BaseAttr) actor->m_BaseAttr->SetUnitBit(message.State, message.IsSet != 0);
}

void ActorMsgMgr::OnRoleAttrInfo(const MsgData_sRoleAttrInfoNotify& message) {
    // A loaded actor takes the whole list, and the waiting record is not touched. Only without an
    // actor do the values go to the record, one by one.
    if (CActorObject* actor = Actor(message.RoleID)) return actor->UpdateAttr(message.AttrList);
    auto waiting = std::dynamic_pointer_cast<MsgData_sSceneObjectEnterHuman>(GetEntityData(message.RoleID));
    if (!waiting) return;
    for (const MsgData_sClientAttr& attr : message.AttrList) KeepAttr(*waiting, attr);
}

void ActorMsgMgr::OnSceneObjHongyanLevel(const MsgData_sSceneObjHoneYanLevel& message) {
    if (CActorObject* actor = Actor(message.RoleID)) actor->UpdatePetAttr(message);
}

void ActorMsgMgr::OnSceneMonsterBelong(const MsgData_sMonsterBelong& message) {
    if (CActorObject* actor = Actor(message.RoleID)) {
        actor->mBelongType = message.BelongType;
        actor->mBelongID = message.BelongID;
        return actor->ChangeMonsterBelong(message.BelongType, message.BelongID);
    }
    SceneObj* waiting = mSceneCache.Find(message.RoleID);
    // This check must stay before the static cast, which does not itself test that the record is a
    // monster's.
    if (!waiting || waiting->ObjType != EnEntType_Monster) return;
    auto& record = static_cast<MsgData_sSceneObjectEnterMonster&>(*waiting->ObjData);
    record.BelongType = message.BelongType;
    record.BelongID = message.BelongID;
}

void ActorMsgMgr::OnViewChange(const MsgData_sViewChangeInfoNotify& message) {
    // The attribute numbers are read this way for gathering objects only, hence the test of the
    // object type below.
    constexpr int ownerID = 2, ownerType = 3;
    if (message.ObjectType != EnEntType_GatherObj) return;
    auto* thing = dynamic_cast<CCollectionObject*>(CoreEntry::gEntityMgr()->GetCollectionByServerID(message.RoleID));
    if (!thing) return;
    for (const MsgData_sViewAttr& attr : message.AttrList) {
        if (attr.AttrType == ownerID) thing->m_OwnID = attr.AttrValue;
        if (attr.AttrType == ownerType) thing->m_OwnType = static_cast<ObjBelongType>(attr.AttrValue);
    }
    // Called once after the loop, so that a message with both owner ID and owner type shows them
    // together.
    thing->Change();
}

void ActorMsgMgr::OnPlayerShowChanged(const MsgData_sPlayerShowChanged& message) {
    PlayerData& role = PlayerData::Instance();
    // The change may belong in three places: the role data when the ID is the local player's, the
    // record of a waiting player, and the loaded actor. They do not exclude each other, so each is
    // tried on its own.
    if (message.RoleID == role.RoleID) role.OnShowChanged(message.Type, message.Value);
    // Who waits to be loaded comes as it is by then.
    auto record = std::dynamic_pointer_cast<MsgData_sSceneObjectEnterHuman>(GetEntityData(message.RoleID));
    if (record) KeepShowChange(*record, message.Type, message.Value);
    if (CActorObject* actor = Actor(message.RoleID)) ApplyShowChange(*actor, message.Type, message.Value);
}

void ActorMsgMgr::RefreshPlayers() {
    // The loop runs over a copy of the list, so its iterators stay valid should a refresh add or
    // remove actors.
    for (const ActorRef& player : std::vector(CoreEntry::gActorMgr()->GetAllPlayerActors()))
        if (player && player->mHealth) player->mHealth->OnPKModeStatus();
}

void ActorMsgMgr::OnTriggerTrap(const MsgData_sTriggerTrap& message) {
    auto id = static_cast<int64_t>(message.TrapRoleID);
    if (auto* trap = dynamic_cast<CTrapObject*>(CoreEntry::gEntityMgr()->GetTrapByServerID(id))) trap->OnTrigger();
}

void ActorMsgMgr::OnCampEnter(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    // The event's fields carry the camp: intParameter1 and intParameter2 its position on the
    // server, floatParameter one size for all axes, longParameter its ID and intParameter its
    // type.
    const engine::Vec3 place = CommonTools::ServerPosToClient(parameter->intParameter1, parameter->intParameter2);
    const engine::Vec3 size(parameter->floatParameter);
    engine::SceneObject* mark = CoreEntry::gSceneLoader()->LoadCamp(parameter->longParameter, place, size);
    if (auto* camp = mark ? mark->Get<CCampObject>() : nullptr)
        camp->ChangeType(static_cast<CampType>(parameter->intParameter));
}

void ActorMsgMgr::OnCampLeave(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    // The camp must be looked up before it is removed, since the lookup goes through the same
    // manager; it is recycled last.
    CCampObject* camp = Camp(parameter->longParameter);
    CoreEntry::gEntityMgr()->RemoveCampByServerID(parameter->longParameter);
    if (camp) camp->RecycleObj();
}

void ActorMsgMgr::OnCampUpdate(GameEvent, EventParameter* parameter) {
    if (CCampObject* camp = parameter ? Camp(parameter->longParameter) : nullptr)
        camp->ChangeType(static_cast<CampType>(parameter->intParameter));
}

void ActorMsgMgr::OnRevive(const MsgData_sRevive& message) {
    // The text follows from the refusal: -1 shows text 1401 and -5 shows 1405. Other nonzero
    // results, such as -2, end the handler without a tip.
    constexpr int refusals[] = {-1, -3, -4, -5}, firstText = 1400;
    if (std::ranges::find(refusals, message.Result) != std::end(refusals))
        return UITips::ShowTips(LocalizeDocument::GetDoc(firstText - message.Result));
    if (message.Result != 0) return;
    // Done before the lookup, so the death is dropped even when no actor is loaded for the ID.
    DropDeath(message.RoleID);
    CActorObject* actor = Actor(message.RoleID);
    if (!actor) return;
    PlayerData::Instance().ReviceHideLessTime = 0;
    actor->SetPosition(static_cast<float>(message.PosX), static_cast<float>(message.PosY));
    actor->StartRevive();
}

namespace {

/// What the local player is shown after its death, by the type of the map; elsewhere the scripts ask.
struct RevivePrompt {
    int mapType;
    const char* seconds;  // constant with the time that it runs; null for no prompt
    bool asksForRevive;   // once that is over
};
// Searched from the top, so a type needs just one row. Type 12 counts down and then asks for the
// revival, 19 only counts down, and 20, 43 and 56 show no countdown. A type without a row goes to
// AskByScript.
constexpr RevivePrompt prompts[] = {
    {12, "zhiyuanfb", true}, {14, "zhiyuanfb", true},  {32, "zhiyuanfb", true},
    {45, "zhiyuanfb", true}, {49, "zhiyuanfb", false}, {19, "relivetime", false},
    {20, nullptr, false},    {43, nullptr, false},     {56, nullptr, false},
};
// This type needs its row above with null seconds; without it OnPlayerDeath would turn to the
// scripts before it compares the type.
constexpr int personalBossMap = 20;

void ShowCountdown(const RevivePrompt& prompt, CActorObject& dead) {
    constexpr int title = 1414, text = 1415, withMoney = 2, money = 1;
    // The row's seconds must not be null here; OnPlayerDeath calls this only after testing it.
    int seconds = ConfigDataMgr::Instance().Consts().GetValue<int>(prompt.seconds, "val1");
    // The callback returns the text for the seconds left and, at 0, may also send the request. It
    // runs after this function has returned, so it holds copies: the row's flag, and an ActorRef
    // that is tested before use.
    TipAutoClose::Show(seconds, LocalizeDocument::GetDoc(title),
                       [asks = prompt.asksForRevive, actor = ActorRef(dead)](int left) {
                           // The player may have been revived meanwhile.
                           if (left == 0 && asks && actor && actor->IsDeath())
                               NetLogicGame::Instance().SendReqRevive(withMoney, money);
                           return LocalizeDocument::GetDoc(text, std::to_string(left));
                       });
}

void AskByScript(CActorObject& dead) {
    // Auto-fight with its revive setting on comes first, so the killer does not matter then.
    auto autoFight = CoreEntry::gAutoAIMgr();
    if (autoFight && autoFight->AutoFight() && autoFight->Config().Relive())
        return engine::lua::LuaFunction<void()>("CommonRevive")();
    // The cast gives null both without a killer and for one that is no other player, such as a
    // monster; both lead to the script without a name.
    auto* killer = dynamic_cast<COtherPlayer*>(dead.m_hitActorObject.Get());
    if (killer && killer->m_BaseAttr)
        engine::lua::LuaFunction<void(std::string)>("CommonPKReviveSimple")(killer->m_BaseAttr->mName);
    else
        engine::lua::LuaFunction<void()>("CommonReviveSimple")();
}

}  // namespace

void ActorMsgMgr::OnPlayerDeath(GameEvent, EventParameter* parameter) {
    if (!parameter || !parameter->goParameter || ArenaMgr::Instance().IsArenaFight()) return;
    auto* dead = parameter->goParameter->Get<CActorObject>();
    // The event may tell of any actor's death; only the local player's goes on.
    if (!dead || dead->serverID != PlayerData::Instance().RoleID) return;
    const MapRow* map = MapMgr::Instance().Map();
    // Without a map row the type is 0, which has no prompt, so the scripts ask.
    const int mapType = map ? map->type : 0;
    auto prompt = std::ranges::find(prompts, mapType, &RevivePrompt::mapType);
    if (prompt == std::end(prompts)) return AskByScript(*dead);
    if (prompt->seconds) return ShowCountdown(*prompt, *dead);
    // Of the types without a countdown, 43 and 56 end here. Type 20 goes on and raises its result
    // event from the client itself.
    if (mapType != personalBossMap) return;
    auto lost = std::make_shared<MsgData_sPersonalBossResult>();
    lost->result = 1;
    Raise(GE_PersonalBossResult, EventParameter::Get(lost));
}

}  // namespace Orvex
