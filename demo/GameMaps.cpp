#include "demo/GameMaps.h"

#include <atomic>
#include <ctime>

#include "demo/GameServer.h"
#include "demo/Unpack.h"

namespace demo {

using namespace Orvex;

namespace {

struct Map {
    int32_t id;
    double x, z, direction;  // in degrees
};
constexpr Map maps[] = {{firstMap, 48, 48, 0},    {1002, 48, 41, 0},       {1003, 48, 52, 180},
                        {1004, 48, 24, 0},        {bossMap, 48, 72, 0},    {trialMap, 34, 66, -60},
                        {arenaMap, 44, 49.5, 90}, {secretMap, 20, 60, 20}, {waterMap, 34, 66, -60},
                        {treasureMap, 48, 70, 0}};

const Map* Find(int32_t id) {
    for (const Map& map : maps)
        if (map.id == id) return &map;
    return nullptr;
}

void Teleport(GameLink& link, const MsgData_cTeleport& request) {
    constexpr int8_t done = 0, refused = -1;
    const Map* map = IsForVisits(request.MapID) ? nullptr : Find(request.MapID);
    MsgData_sTeleportResult reply;
    reply.Type = static_cast<int8_t>(request.Type);
    reply.Result = map ? done : refused;
    link.Send(NetMsgDef::S_TELEPORT_RESULT, reply);
    if (!map) return;
    MsgData_sEnterScene entry = EntryOf(map->id);
    if (request.X > 0 && request.Y > 0) entry.PosX = request.X, entry.PosY = request.Y;
    link.EnterMap(entry);
}

}  // namespace

MsgData_sEnterScene EntryOf(int32_t id) {
    static std::atomic<int64_t> instances = 0;
    const Map* map = Find(id);
    if (!map) map = maps;
    MsgData_sEnterScene entry;
    entry.MapID = map->id;
    entry.MapUID = ++instances;
    entry.PosX = map->x;
    entry.PosY = map->z;
    entry.Dir = map->direction;
    entry.ServerTime = std::time(nullptr);
    return entry;
}

void Visit(GameLink& link, int32_t map) {
    if (!IsForVisits(link.view.map)) link.home = link.view;
    link.EnterMap(EntryOf(map));
}

void ComeBack(GameLink& link) {
    if (!IsForVisits(link.view.map)) return;
    MsgData_sEnterScene entry = EntryOf(link.home.map);
    if (link.home.map == entry.MapID) entry.PosX = link.home.x, entry.PosY = link.home.z;
    link.Heal(GameLink::fullLife);
    link.EnterMap(entry);
}

void AddMapAnswers(GameServer& server) {
    server.On(NetMsgDef::C_TELEPORT,
              [](GameLink& link, const Request& request) { Teleport(link, Unpacked<MsgData_cTeleport>(request)); });
}

}  // namespace demo
