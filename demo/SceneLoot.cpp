/*
 * Lays a monster's drops on the ground as beings of their own and gives them to their owner on
 * request. LayLoot marks each drop with the owner; PickUp checks that mark, hands the item over
 * through the server and takes the drop out of sight.
 */
#include "client/net/records/Bag.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"

/// What monsters leave behind, and who picks it up.
namespace demo {

using namespace Orvex;

void SceneWorld::LayLoot(const Being& monster, int64_t owner) {
    constexpr int32_t gold = 1;
    constexpr float lies = 60;  // seconds
    // Gathered apart because the monster may itself be an element of m_beings: if that grew while
    // lay still reads from the reference, the reference would dangle.
    std::vector<Being> drops;
    auto lay = [&](int32_t item, int32_t count) {
        Being& drop = drops.emplace_back();
        drop.id = m_nextID++;
        drop.type = EnEntType_Item;
        drop.map = monster.map;
        drop.visit = monster.visit;
        drop.config = item;
        drop.count = count;
        drop.owner = owner;
        drop.x = Near(monster.x, 1.2);
        drop.z = Near(monster.z, 1.2);
        if (!IsOpen(drop.map, drop.x, drop.z)) drop.x = monster.x, drop.z = monster.z;  // within reach
        drop.rest = lies;
    };
    const std::vector<int> items = m_tables.List("t_loot", monster.config, "items");
    // Without items in the table there is no gold either.
    if (items.empty()) return;
    lay(items[m_random() % items.size()], 1);
    // A quarter of the experience, but at least 1: 30 gives 7, and 3 gives 1.
    lay(gold, std::max(1, m_book.OfMonster(monster.config).exp / 4));
    m_beings.insert(m_beings.end(), drops.begin(), drops.end());
}

void SceneWorld::PickUp(GameLink& link, const Request& request) {
    constexpr int32_t picked = 0, notThere = 1, noRoom = -3;
    MsgData_sPickUpItem reply;
    for (int64_t id : Unpacked<MsgData_cPickUpItem>(request).IDs) {
        auto drop = std::ranges::find(m_beings, id, &Being::id);
        PickUpItem_Result& result = reply.Data.emplace_back();
        result.ID = id;
        if (drop == m_beings.end() || !drop->isHere || drop->owner != link.role) {
            result.Result = notThere;
        } else if (!m_server.Give(link, drop->config, drop->count)) {
            result.Result = noRoom;
        } else {
            result.Result = picked;
            // An id that is repeated in the request now gets notThere, so nothing is given twice.
            // Where there was no room the drop stays for another try.
            drop->isHere = false;  // the client hears of that next time
        }
    }
    reply.DataSize = static_cast<uint32_t>(reply.Data.size());
    link.Send(NetMsgDef::S_PICKUPITEM, reply);
}

}  // namespace demo
