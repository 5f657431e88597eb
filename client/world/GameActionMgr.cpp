/*
 * Puts a test buff on the player at a key press, and leads back to the login scene through a
 * routine that waits 0.01 s first.
 */
#include "client/world/GameActionMgr.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/BuffData.h"
#include "client/core/CoreEntry.h"
#include "client/world/MapMgr.h"
#include "engine/input/Input.h"

namespace Orvex {

engine::Routine GameActionMgr::DelayExit() {
    co_await engine::Seconds(0.01f);
    MapMgr::Instance().EnterLoginScene();
}

void GameActionMgr::FrameStep() {
    if (!engine::Input::KeyDown(engine::Key::Keypad0)) return;
    auto& monsters = CoreEntry::gActorMgr()->GetAllMonsterActors();
    CPlayerObject* player = MainPlayer();
    // The first monster in the list is the buff's source, so without one the key does nothing. The
    // list is tested first because front() needs an element.
    CActorObject* monster = monsters.empty() ? nullptr : monsters.front().Get();
    if (!monster || !player) return;
    player->Addbuff({.TargetID = monster->serverID, .buffType = 1006002, .BufferInstanceID = 1, .Life = 2, .Count = 1},
                    monster, true);
}

}  // namespace Orvex
