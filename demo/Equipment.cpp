#include <map>
#include <memory>

#include "client/net/records/Equipment.h"
#include "demo/Features.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"

/// The equipment slots: each request levels its slot up by one.
namespace demo {

using namespace Orvex;

void AddEquipment(GameServer& server) {
    auto levels = std::make_shared<std::map<std::pair<int64_t, int32_t>, int32_t>>();  // by role and slot
    server.On(NetMsgDef::C_EQUIPPOSLEVELUP, [levels](GameLink& link, const Request& request) {
        MsgData_sEquipPosLevelUp reply;
        reply.pos = Unpacked<MsgData_cEquipPosLevelUp>(request).pos;
        reply.level = ++(*levels)[{link.role, reply.pos}];
        link.Send(NetMsgDef::S_EQUIPPOSLEVELUP, reply);
    });
}

}  // namespace demo
