#include "client/net/records/Dungeons.h"
#include "demo/Features.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"

/// One secret dungeon to enter, sweep and leave, and team rooms.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t dungeon = 1;
constexpr int32_t done = 0, noSuchDungeon = 1;

void AddSecretDungeon(GameServer& server) {
    server.On(NetMsgDef::C_ReqSimpleSecrectDuplInfo, [](GameLink& link, const Request&) {
        MsgData_sResSimpleSecrectDuplInfo info;
        info.tili = 100;
        info.counts = 3;
        info.simpleMaxLayerCount = dungeon;
        link.Send(NetMsgDef::S_ResSimpleSecrectDuplInfo, info);
    });
    server.On(NetMsgDef::C_ReqEnterSimpleSecrectDupl, [](GameLink& link, const Request& request) {
        MsgData_sResEnterSimpleSecrectDupl reply;
        reply.id = Unpacked<MsgData_cReqEnterSimpleSecrectDupl>(request).id;
        reply.result = reply.id == dungeon ? done : noSuchDungeon;
        link.Send(NetMsgDef::S_ResEnterSimpleSecrectDupl, reply);
    });
    server.On(NetMsgDef::C_SecretDungeonSweep, [](GameLink& link, const Request& request) {
        auto sweep = Unpacked<MsgData_cSecretDungeonSweep>(request);
        MsgData_sSecretDungeonSweep reply;
        reply.result = sweep.id == dungeon ? done : noSuchDungeon;
        reply.id = sweep.id;
        reply.num = sweep.num;
        reply.second = 60 * sweep.num;
        link.Send(NetMsgDef::S_SecretDungeonSweep, reply);
    });
    server.On(NetMsgDef::C_ReqExitSimpleSecrectDupl, [](GameLink& link, const Request&) {
        link.Send(NetMsgDef::S_ResExitSimpleSecrectDupl, MsgData_sResExitSimpleSecrectDupl());
    });
}

}  // namespace

void AddDungeons(GameServer& server) {
    AddSecretDungeon(server);
    server.On(NetMsgDef::C_CreateRoom, [](GameLink& link, const Request& request) {
        auto wish = Unpacked<MsgData_cCreateRoom>(request);
        MsgData_sTimeDungeonRoomInfo room;
        room.dungeonIndex = wish.dungeonIndex;
        room.lockAttrNum = wish.attrLimit;
        room.autoStart = wish.autoStart;
        link.Send(NetMsgDef::S_TimeDungeonRoomInfo, room);
    });
}

}  // namespace demo
