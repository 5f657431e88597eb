/*
 * Drives a dungeon's start by two repeated calls: one announces the seconds left, the other gives
 * the clock's tick and, once bStart is set, loads the monsters that FubenMsgMgr has collected.
 */
#include "client/ui/hud/FubenTimeDown.h"

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/net/records/Scene.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

void FubenTimeDown::OnStart() {
    delTime = 3;
    // Announces 3, 2, 1 and 0; the call after that finds -1 and cancels itself. The flag is
    // cleared below, so a later panel does not count until it is set again.
    if (FubenMsgMgr::bLoadFirstUI) CallRepeatedly("CountDown", 0, 1, [this] { CountDown(); });
    FubenMsgMgr::bLoadFirstUI = false;
    CallRepeatedly("Tick", 0, 1, [this] { Tick(); });
}

void FubenTimeDown::CountDown() {
    if (delTime < 0) return CancelCalls("CountDown");
    Raise(GE_CC_DungeonStartTimeDown, EventParameter::Get(delTime--));
}

void FubenTimeDown::Tick() {
    Raise(GE_CC_HunLingXianYuTimeSecondUpdate);
    if (!bStart) return;
    // The list is emptied before loading begins, so each entry is tried once and loading cannot
    // disturb the loop.
    for (const Monster& monster : std::exchange(FubenMsgMgr::Instance().monsterList, {})) LoadModel(monster);
}

void FubenTimeDown::LoadModel(const Monster& monster) {
    if (!monster || monster->Mapid != MapMgr::Instance().GetCurMapUID()) return;
    if (!CoreEntry::gActorMgr()->GetActorByServerID(monster->Guid)) CoreEntry::gSceneLoader()->LoadMonster(*monster);
}

void FubenTimeDown::OnDisabled() {
    // Whoever closes it early wants to begin.
    if (delTime <= 0) return;
    // delTime is already 0 when 1 is announced, so closing from then on changes nothing.
    if (auto fights = CoreEntry::gAutoAIMgr()) fights->SetAutoFight(true);
}

void FubenTimeDown::Describe(engine::TypeBuilder<FubenTimeDown>& type) {
    type.Property<&FubenTimeDown::instance>()
        .Property<&FubenTimeDown::delTime>()
        .Property<&FubenTimeDown::bStart>()
        .Property<&FubenTimeDown::list>()
        .Method<&FubenTimeDown::OnStart>("Start")
        .Method<&FubenTimeDown::LoadModel>();
}

}  // namespace Orvex
