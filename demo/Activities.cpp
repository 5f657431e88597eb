#include "client/net/records/Activities.h"
#include "demo/Features.h"
#include "demo/GameServer.h"

/// The bounty board and the day's activities.
namespace demo {

using namespace Orvex;

void AddActivities(GameServer& server) {
    server.On(NetMsgDef::C_TongJiInfo, [](GameLink& link, const Request&) {
        MsgData_sTongJiInfo board;
        board.Group = 1;
        board.id = 101;
        board.buyCount = 1;
        board.coolTime = 900;  // seconds
        for (int32_t score : {10, 20, 30}) board.boxList.emplace_back().boxId = score;
        board.count = static_cast<uint32_t>(board.boxList.size());
        link.Send(NetMsgDef::S_TongJiInfo, board);
    });
    server.OnEnter([](GameLink& link) {
        MsgData_sDailyActivyList day;
        for (int32_t id : {14, 39, 88}) {  // bounties, experience dungeon, secret dungeon
            auto& activity = day.list.emplace_back();
            activity.id = id;
            activity.count = 3;
        }
        day.count = static_cast<uint32_t>(day.list.size());
        link.Send(NetMsgDef::S_DailyActivy, day);
    });
}

}  // namespace demo
