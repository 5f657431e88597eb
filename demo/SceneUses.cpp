/*
 * Lets players use portals and gather things, and makes traps snap. Use only marks a thing with
 * its gatherer and starts a timer; when that runs out the world calls LiveAsThing, which pays out
 * and hides the thing, and later calls it again to bring it back. Traps wait for no message:
 * LiveAsTrap looks for players itself.
 */
#include <cmath>

#include "client/net/records/Quests.h"
#include "demo/GameMaps.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"

/// What players do with the things of the world.
namespace demo {

using namespace Orvex;

namespace {

constexpr float gatherTime = 2, regrowTime = 15;  // seconds
constexpr float trapPause = 5;
constexpr double trapReach = 1.2;

}  // namespace

void SceneWorld::Use(GameLink& link, int64_t object) {
    auto being = std::ranges::find(m_beings, object, &Being::id);
    if (being == m_beings.end() || !being->isHere || !being->IsIn(link.view)) return;
    if (being->type == EnEntType_StaticObj) {
        const auto map = static_cast<int32_t>(m_tables.Number("t_portal", being->config, "targetMap"));
        if (map) link.EnterMap(EntryOf(map));
    }
    // The first to touch it holds it until the timer is over, so a second touch neither restarts
    // the timer nor takes the thing over.
    if (being->type != EnEntType_GatherObj || being->gatherer != 0) return;
    being->gatherer = link.role;
    being->rest = gatherTime;
}

// Once gathered it is gone for a while.
void SceneWorld::LiveAsThing(Being& being) {
    if (!being.isHere) return Come(being);
    if (being.gatherer == 0) return;
    MsgData_sStructDefResult reply;
    reply.cID = being.id;
    if (GameLink* link = LinkOf(being.gatherer)) {
        link->Send(NetMsgDef::S_TriggerObject_Result, reply);
        onGain(*link, being.config);
    }
    // Cleared even when LinkOf found nobody: a gatherer who has left gets nothing, yet the thing
    // still goes and returns 15 seconds later.
    being.gatherer = 0;
    being.isHere = false;
    being.rest = regrowTime;
}

void SceneWorld::LiveAsTrap(Being& being) {
    bool snaps = false;
    m_server.ForEachLink([&](GameLink& link) {
        const View& view = link.view;
        snaps |= view.seen.contains(being.id) && std::hypot(view.x - being.x, view.z - being.z) < trapReach;
    });
    if (!snaps) return;
    MsgData_sTriggerTrap message;
    message.TrapRoleID = static_cast<uint64_t>(being.id);
    Tell(being, NetMsgDef::S_TRAPTRIGGER, message);
    being.rest = trapPause;
}

}  // namespace demo
