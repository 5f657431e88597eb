/*
 * Moves players between maps: it answers teleport requests, makes the entries that
 * GameLink::EnterMap sends, and handles trips into maps for visits and back. A trip saves the
 * player's view as its home, from which ComeBack takes the map and the place. What is kept for a
 * visitor must be kept after EnterMap, since that call clears the list.
 */
#include "demo/GameMaps.h"

#include <atomic>
#include <ctime>
#include <pugixml.hpp>

#include "demo/GameServer.h"
#include "demo/Unpack.h"

namespace demo {

using namespace Orvex;

namespace {

bool IsMap(const Tables& rows, int32_t id) { return rows.Number("t_map", id, "id") != 0; }

void Teleport(GameLink& link, const MsgData_cTeleport& request) {
    constexpr int8_t done = 0, refused = -1;
    const bool isOpen = !IsForVisits(request.MapID) && IsMap(link.Rows(), request.MapID);
    MsgData_sTeleportResult reply;
    reply.Type = static_cast<int8_t>(request.Type);
    reply.Result = isOpen ? done : refused;
    link.Send(NetMsgDef::S_TELEPORT_RESULT, reply);
    if (!isOpen) return;
    MsgData_sEnterScene entry = EntryOf(request.MapID);
    // A place counts if both coordinates are above 0; otherwise the entry stays at 0, 0 and
    // WithPlace puts in the spawn point.
    if (request.X > 0 && request.Y > 0) entry.PosX = request.X, entry.PosY = request.Y;
    link.EnterMap(entry);
}

}  // namespace

int64_t VisitOf(const View& view) { return IsForVisits(view.map) ? view.instance : 0; }
bool IsSamePlace(const View& one, const View& other) { return one.map == other.map && VisitOf(one) == VisitOf(other); }

MsgData_sEnterScene EntryOf(int32_t map) {
    static std::atomic<int64_t> instances = 0;
    MsgData_sEnterScene entry;
    entry.MapID = map;
    // The count begins at 1, so no instance gets the 0 that VisitOf returns for shared maps.
    entry.MapUID = ++instances;
    return entry;
}

MsgData_sEnterScene WithPlace(MsgData_sEnterScene entry, const Tables& rows) {
    if (!IsMap(rows, entry.MapID)) entry.MapID = firstMap;
    pugi::xml_document document;
    document.load_file((rows.contentFolder + "/Data/MapData/" + std::to_string(entry.MapID) + "_Info.xml").c_str());
    const auto place = document.child("root").find_child_by_attribute("typeName", "PlayerSpawnPoint");
    entry.Dir = place.attribute("angleY").as_double();
    // The direction comes from the map's file even when the place is given. With a missing file or
    // node pugixml yields 0 for these values.
    if (entry.PosX != 0 || entry.PosY != 0) return entry;
    entry.PosX = place.attribute("x").as_double();
    entry.PosY = place.attribute("z").as_double();
    return entry;
}

void Visit(GameLink& link, int32_t map, const MsgData& admission) {
    link.Send(admission);
    // On the way from one visit straight into another, the home stays the shared map from before
    // the first.
    if (!IsForVisits(link.view.map)) link.home = link.view;
    link.Heal(GameLink::fullLife);
    link.EnterMap(EntryOf(map));
    link.Keep(admission);
}

void TellVisitor(GameLink& link, const MsgData& record) {
    link.Send(record);
    link.Keep(record);
}

void ComeBack(GameLink& link) {
    if (!IsForVisits(link.view.map)) return;
    MsgData_sEnterScene entry = EntryOf(link.home.map);
    entry.PosX = link.home.x;
    entry.PosY = link.home.z;
    link.Heal(GameLink::fullLife);
    link.EnterMap(entry);
}

void AddMapAnswers(GameServer& server) {
    server.On(NetMsgDef::C_TELEPORT,
              [](GameLink& link, const Request& request) { Teleport(link, Unpacked<MsgData_cTeleport>(request)); });
}

}  // namespace demo
