#include "client/net/records/Dungeons.h"
#include "client/net/records/StageDungeons.h"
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

/// What the client asks for without going there.
void AddStates(GameServer& server) {
    server.On(NetMsgDef::C_DominateRoute, [](GameLink& link, const Request&) {
        MsgData_sDominateRouteData route;
        route.enterNum = 2;
        for (int32_t stage : {101, 102}) route.items.emplace_back().ID = stage;
        route.count = static_cast<uint32_t>(route.items.size());
        link.Send(route);
    });
    server.On(NetMsgDef::C_WaterDungeonInfo, [](GameLink& link, const Request&) {
        MsgData_sWaterDungeonInfo info;
        info.wave = 4;
        info.exp = 1500;
        info.time = 1;
        link.Send(info);
    });
    server.On(NetMsgDef::C_EnterTreasureDupl, [](GameLink& link, const Request& request) {
        MsgData_sEnterTreasureDupl entry;
        entry.id = Unpacked<MsgData_cEnterTreasureDupl>(request).id;
        link.Send(entry);
        MsgData_sTreasureRemainTime time;
        time.remainTime = 1800;
        link.Send(time);
        MsgData_sTreasureUpdateBoss bosses;
        bosses.items.emplace_back().remainTimer = 60;
        bosses.count = 1;
        link.Send(bosses);
    });
}

}  // namespace

void AddDungeons(GameServer& server) {
    AddSecretDungeon(server);
    AddStates(server);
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
