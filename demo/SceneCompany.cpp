/*
 * Places a pet, a cart and a patrol on one map, moves the pet after its master and builds the
 * record with which each of them enters a client's scene. The pet knows its master by index in
 * m_beings, and takes its position, presence and owner id from there.
 */
#include <cmath>

#include "client/net/records/Scene.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"

/// Who goes with others: a traveller's pet, a cart under escort, a patrol.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t firstMap = 1001;
constexpr int32_t pet = 1, cart = 1, patrol = 1;  // their rows

template <size_t size>
void Write(std::array<uint8_t, size>& field, std::string_view text) {
    // The text has to fit the field; what lies behind it keeps its value.
    std::copy(text.begin(), text.end(), field.begin());
}

}  // namespace

void SceneWorld::AddCompany() {
    // The last being placed before this call becomes the master, so the order of the calls
    // matters. An index survives the growth of m_beings, which a pointer would not.
    const size_t master = m_beings.size() - 1;
    Place(EnEntType_Pet, firstMap, pet, 0, 0);
    m_beings.back().master = master;
    m_beings.back().isHere = false;
    Place(EnEntType_BiaoChe, firstMap, cart, 60, 52);
    Place(EnEntType_Patrol, firstMap, patrol, 40, 50);
}

// Comes and goes with its master, and keeps close meanwhile.
void SceneWorld::LiveAsPet(Being& being) {
    constexpr double beside = 1, far = 2.5;
    const Being& master = m_beings[being.master];
    const double x = master.x + beside, z = master.z - beside;
    being.rest = 0.5f;
    if (being.isHere && master.isHere) {
        // With the master at (10, 10) the spot is (11, 9): a pet at (9, 8) is 2.2 away and stays,
        // one at (8, 9) is 3 away and walks.
        if (std::hypot(x - being.x, z - being.z) > far) Walk(being, x, z);
        return;
    }
    if (being.isHere == master.isHere) return;
    being.homeX = x;
    being.homeZ = z;
    Come(being);
    // Set after Come, so that the pet ends up as present as its master whatever Come leaves here.
    being.isHere = master.isHere;
}

void SceneWorld::SendCompany(GameLink& link, const Being& being) const {
    const int64_t instance = link.view.instance;
    if (being.type == EnEntType_Pet) {
        auto record = Placed<MsgData_sSceneObjectEnterPet>(being, instance);
        record.Owner = m_beings[being.master].id;
        record.Speed = ToServer(4);
        record.Job = record.Level = 1;
        return link.Send(NetMsgDef::S_OBJENTERSCENE, record);
    }
    if (being.type == EnEntType_Patrol) {
        auto record = Placed<MsgData_sSceneObjectEnterPatrolObj>(being, instance);
        Write(record.ManName, "Bao");
        Write(record.WomanName, "Mei");
        return link.Send(NetMsgDef::S_OBJENTERSCENE, record);
    }
    // Whatever is neither pet nor patrol is sent as a cart.
    auto record = Placed<MsgData_sSceneObjectEnterBiaoChe>(being, instance);
    record.DartID = being.config;
    record.Speed = ToServer(being.speed);
    record.Level = 10;
    record.HP = 500;
    Write(record.LeaderName, "Bo");
    link.Send(NetMsgDef::S_OBJENTERSCENE, record);
}

}  // namespace demo
