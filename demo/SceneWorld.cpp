/*
 * Runs a small game world in steps. Pass drives it: under the server's lock it runs delayed calls,
 * moves the players, fills or clears dungeon visits, lets the beings act, and last has Look tell
 * clients what came into or went out of sight. The beings share one list, m_beings, and act when
 * their rest timer runs out; Live picks the method for their type. What a client knows is kept in
 * its view's seen list, which Look fills and Tell reads, so news of a being goes only to clients
 * that were told of its entering.
 */
#include "demo/SceneWorld.h"

#include <algorithm>
#include <cstring>
#include <pugixml.hpp>
#include <set>

#include "client/features/player/PlayerData.h"
#include "client/net/records/Combat.h"
#include "demo/GameMaps.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"
#include "engine/io/Files.h"

namespace demo {

using namespace Orvex;

namespace {

// The gap keeps a being at the edge from flickering: at 47 units it isn't announced, but one
// announced at 44 stays until it is 50 away.
constexpr double sight = 45, farSight = 50;  // units at which a client hears of a being, and of its leave
constexpr float bodyTime = 3, awayTime = 6, bossAwayTime = 27, entranceTime = 4.5f;  // seconds
constexpr int32_t secondMap = 1002, festivalRobe = 2;

// The documents have no place for traps.
struct Trap {
    int32_t map, config;
    double x, z;
};
constexpr int32_t openTrap = 60001, hiddenTrap = 60002;
constexpr Trap traps[] = {{1001, openTrap, 52.5, 39.5},
                          {1001, hiddenTrap, 55.5, 41.5},
                          {1002, openTrap, 44, 38.5},
                          {1002, hiddenTrap, 53, 39}};

MsgData_sSceneObjectEnterHuman Traveller(const char* name, int job) {
    MsgData_sSceneObjectEnterHuman looks;
    std::copy_n(name, std::char_traits<char>::length(name), looks.RoleName.begin());
    looks.Prof = job;
    looks.Level = 12;
    looks.CurHp = looks.MaxHp = 300;
    looks.Speed = 4000;
    looks.PKStatus = PK_STATE_PROTECTED;  // no blow of a player hurts them
    return looks;
}

}  // namespace

SceneWorld::SceneWorld(GameServer& server, const std::string& contentFolder)
    : m_server(server), m_tables(contentFolder) {
    server.On(NetMsgDef::C_QueryMonsterByPosition,
              [this](GameLink& link, const Request& request) { AnswerQuery(link, request); });
    server.On(NetMsgDef::C_OTHER_PLAYER_INFO,
              [this](GameLink& link, const Request& request) { TellAbout(link, request); });
    for (int32_t map : m_tables.Rows("t_map")) ReadMap(map);
    server.IsOpen = [this](int32_t map, double x, double z) { return IsOpen(map, x, z); };
    for (const Trap& trap : traps) Place(EnEntType_Trap, trap.map, trap.config, trap.x, trap.z);
    server.On(NetMsgDef::C_TriggerObject,
              [this](GameLink& link, const Request& request) { Use(link, Unpacked<MsgData_cStructDef>(request).cID); });
    const char* names[] = {"Lan", "Bo", "Yun", "Shi"};
    for (int job = 1; job <= 4; ++job) {
        Being& being = AddTraveller(names[job - 1], job, firstMap, 44 + 2 * job, 56);
        // They start absent, so Come brings them in after about 1, 2, 3 and 4 seconds. The
        // reference holds only until the next being joins m_beings, which may move the whole list.
        being.isHere = false;
        being.rest = static_cast<float>(job);  // one after the other
    }
    AddCompany();
    server.On(NetMsgDef::C_PICKUPITEM, [this](GameLink& link, const Request& request) { PickUp(link, request); });
    AddPlayers();
    // A company awaits who comes to the second map.
    const char* company[] = {"An", "Chen", "Dao", "Fei", "Gan", "Hua", "Jin", "Kai", "Min", "Nuo", "Pei", "Rui"};
    for (int i = 0; i < 12; ++i) {
        // A spiral around (48, 41): each turn of 2.4 radians goes 0.4 further out, from 1.8 for
        // the first to 6.2 for the twelfth, so that they don't stand on one another.
        const double angle = 2.4 * i, distance = 1.8 + 0.4 * i;
        Being& being = AddTraveller(company[i], i % 4 + 1, secondMap, 48 + distance * std::sin(angle),
                                    41 + distance * std::cos(angle));
        being.stays = true;
        being.looks.FashionDress = i % 3 == 0 ? festivalRobe : 0;
        being.rest = static_cast<float>(Near(6, 5));
    }
}

// The server's handlers hold this object, so the server is ended while all members still exist.
SceneWorld::~SceneWorld() { m_server.End(); }

SceneWorld::Being& SceneWorld::AddTraveller(const char* name, int job, int32_t map, double x, double z) {
    Being& being = m_beings.emplace_back();
    being.id = m_nextID++;
    being.type = EnEntType_Player;
    being.map = map;
    being.homeX = being.x = x;
    being.homeZ = being.z = z;
    being.speed = 4;
    being.looks = Traveller(name, job);
    return being;
}

// Time is counted in steps of 0.1, not measured, so the world falls behind real time by what each
// Pass takes. The thread uses the world until the jthread's destructor has stopped and joined it,
// so a Clock must go before its world does.
SceneWorld::Clock::Clock(SceneWorld& world)
    : m_thread([&world](std::stop_token end) {
          constexpr float step = 0.1f;  // seconds
          while (!end.stop_requested()) {
              std::this_thread::sleep_for(std::chrono::duration<float>(step));
              world.Pass(step);
          }
      }) {}

void SceneWorld::ReadMap(int32_t map) {
    const std::string folder = m_tables.contentFolder + "/Data/MapData/";
    // A file that can't be read leaves empty bytes, which IsOpen takes as open ground everywhere.
    // This comes before the document is loaded, so a map without one still has its grid.
    m_grids[map] =
        engine::files::Read(folder + m_tables.Text("t_map", map, "path") + ".bytes").value_or(engine::Bytes());
    pugi::xml_document document;
    if (!document.load_file((folder + std::to_string(map) + ".xml").c_str())) return;
    const std::pair<const char*, EntityType> kinds[] = {{"monster", EnEntType_Monster},
                                                        {"npc", EnEntType_NPC},
                                                        {"collection", EnEntType_GatherObj},
                                                        {"portal", EnEntType_StaticObj}};
    for (auto [name, type] : kinds) {
        for (pugi::xml_node node : document.child("root").child("First").child(name)) {
            auto number = [&node](const char* name) { return node.attribute(name).as_double(); };
            Place(type, map, node.attribute("id").as_int(), number("x"), number("z"));
        }
    }
}

void SceneWorld::Place(EntityType type, int32_t map, int32_t config, double x, double z) {
    // Beings of a map for visits are only patterns here: Live never sees them, and KeepVisits
    // copies them into m_beings for each visit.
    Being& being = (IsForVisits(map) ? m_dungeons[map] : m_beings).emplace_back();
    being.id = m_nextID++;
    being.type = type;
    being.map = map;
    being.config = config;
    being.homeX = being.x = x;
    being.homeZ = being.z = z;
    being.rest = static_cast<float>(Near(4, 3));
    if (type == EnEntType_Monster) being.life = being.fullLife = m_book.OfMonster(config).life;
}

void SceneWorld::Pass(float seconds) {
    auto lock = m_server.Lock();
    m_now += seconds;
    std::vector<std::function<void()>> due;
    // Due calls are taken out of m_waiting before any of them runs, as a call may itself use
    // Later, which adds to the list that is being walked. What it adds waits for the next Pass at
    // the earliest.
    std::erase_if(m_waiting, [&](Waiting& waiting) {
        if (waiting.at > m_now) return false;
        due.push_back(std::move(waiting.call));
        return true;
    });
    for (auto& call : due) call();
    m_server.WalkPlayers(seconds);
    FollowPlayers();
    KeepVisits();
    for (Being& being : m_beings) Live(being, seconds);
    // Loot whose time is over is only marked in Live and removed here, since erasing within the
    // loop above would shift the beings it walks over.
    std::erase_if(m_beings, [](const Being& being) { return being.type == EnEntType_Item && !being.isHere; });
    m_server.ForEachLink([this](GameLink& link) { Look(link); });
}

// A timer below zero stays there: a method that sets no new rest is called again at each step, as
// a trap is until it snaps. Strollers don't count down while they walk, so a rest of 2 begins on
// arrival.
void SceneWorld::Live(Being& being, float seconds) {
    if (being.isRole) return;
    // Who strolls thinks again once it has arrived, who chases somebody at once.
    if (being.isHere && being.isAlive && Go(being, seconds) && !being.foe) return;
    if ((being.rest -= seconds) > 0) return;
    if (being.type == EnEntType_Monster) LiveAsMonster(being);
    if (being.type == EnEntType_Player) LiveAsTraveller(being);
    if (being.type == EnEntType_BiaoChe || being.type == EnEntType_Patrol) {
        being.rest = 2;
        Walk(being, Near(being.homeX, 6), Near(being.homeZ, 6));
    }
    if (being.type == EnEntType_Pet) LiveAsPet(being);
    if (being.type == EnEntType_Trap) LiveAsTrap(being);
    if (being.type == EnEntType_GatherObj) LiveAsThing(being);
    if (being.type == EnEntType_Item) being.isHere = false;
}

// Moves in a straight line by speed times seconds: at speed 4 a step of 0.1 covers 0.4, a fifth of
// a way of 2 units. The target (0, 0) means that there is none. On arrival it returns false, so
// the timer counts from that same step.
bool SceneWorld::Go(Being& being, float seconds) {
    if (being.toX == 0 && being.toZ == 0) return false;
    const double way = std::hypot(being.toX - being.x, being.toZ - being.z);
    const double part = way > 0 ? std::min(1.0, being.speed * seconds / way) : 1;
    being.x += (being.toX - being.x) * part;
    being.z += (being.toZ - being.z) * part;
    if (part < 1) return true;
    being.toX = being.toZ = 0;
    if (being.type == EnEntType_Player) {
        MsgData_sOtherMoveStop stop;
        stop.RoleID = being.id;
        stop.StopX = ToServer(being.x);
        stop.StopY = ToServer(being.z);
        Tell(being, NetMsgDef::S_OTHERMOVESTOP, stop);
    }
    return false;
}

bool SceneWorld::Being::IsIn(const View& view) const { return map == view.map && visit == VisitOf(view); }

void SceneWorld::KeepVisits() {
    std::set<int64_t> visits;
    m_server.ForEachSession([&](const Session& session) { visits.insert(VisitOf(session.view)); });
    std::erase_if(m_beings,
                  [&](const Being& being) { return being.visit && !being.isRole && !visits.contains(being.visit); });
    m_server.ForEachLink([this](const GameLink& link) {
        const View& view = link.view;
        auto isOfVisit = [&](const Being& being) { return !being.isRole && being.IsIn(view); };
        // IsIn doesn't ask isHere, so killed monsters that are hidden in the list still count: a
        // cleared dungeon isn't filled again during the visit. A second player in the same visit
        // finds the beings too and adds none.
        if (!view.isThere || !VisitOf(view) || std::ranges::any_of(m_beings, isOfVisit)) return;
        // Taken by value: the patterns must stay as they are for the next visit, and each copy
        // needs an id of its own.
        for (Being being : m_dungeons[view.map]) {
            being.id = m_nextID++;
            being.visit = view.instance;
            if (view.map == bossMap) being.rest = entranceTime;  // clients show how it makes its entrance
            m_beings.push_back(being);
        }
    });
}

// The call runs in the first Pass at which m_now has reached its time. Look comes here while Pass
// already holds the lock, so the lock must let one thread take it twice.
void SceneWorld::Later(float seconds, std::function<void()> call) {
    auto lock = m_server.Lock();
    m_waiting.push_back({m_now + seconds, std::move(call)});
}

GameLink* SceneWorld::LinkOf(int64_t role) {
    GameLink* found = nullptr;
    m_server.ForEachLink([&](GameLink& link) {
        if (link.role == role && link.view.isThere) found = &link;
    });
    return found;
}

// Strolls about, and fights. Another one comes in the place of one that was killed, but not during a visit.
void SceneWorld::LiveAsMonster(Being& being) {
    if (!being.isHere) {
        if (!being.visit) Come(being);
        return;
    }
    if (being.isAlive && Fight(being)) return;
    // Die gave the body 3 seconds, and they are over by now. Outside a visit another one comes
    // after 6 more, or 27 for a boss, so about 9 or 30 seconds after the death.
    if (!being.isAlive) {
        being.isHere = false;
        being.rest = m_book.OfMonster(being.config).isBoss ? bossAwayTime : awayTime;
    } else {
        Walk(being, Near(being.homeX, 3), Near(being.homeZ, 3));
        being.rest = static_cast<float>(Near(4, 2));
    }
}

void SceneWorld::LiveAsTraveller(Being& being) {
    if (!being.isHere) return Come(being);
    if (being.stays) {
        being.rest = static_cast<float>(Near(6, 3));
        return Walk(being, Near(being.homeX, 1), Near(being.homeZ, 1));
    }
    auto change = [&](int type, int value) {
        MsgData_sPlayerShowChanged show;
        show.RoleID = being.id;
        show.Type = type;
        show.Value = value;
        Tell(being, NetMsgDef::S_PLAYER_SHOW_CHANGED, show);
    };
    constexpr int weapon = 4, fashionDress = 12, ride = 6, wing = 19;
    constexpr int fang = 5301, warrior = 1;
    // Set before the switch, since Die and the last step put a rest of their own in its place.
    being.rest = 3;
    // The script has ten steps; 0 and 5 fall to default, a walk, the second one while riding. Step
    // 8 undoes the death of step 7, and step 9 hides the traveller. Come then sets step to 0, so
    // the round starts afresh.
    switch (being.step++ % 10) {
        case 1:
            return change(fashionDress, being.looks.FashionDress = festivalRobe);
        case 2:
            return change(weapon, being.looks.Weapon = being.looks.Prof == warrior ? fang : 0);
        case 3:
            return change(wing, being.looks.Wing = 1);
        case 4:
            return change(ride, being.looks.Ride = 1);
        case 6:
            return change(ride, being.looks.Ride = 0);
        case 7:
            return Die(being);
        case 8: {
            MsgData_sRevive revive;
            revive.RoleID = being.id;
            revive.PosX = being.x;
            revive.PosY = being.z;
            being.isAlive = true;
            return Tell(being, NetMsgDef::S_REVIVE, revive);
        }
        case 9:
            being.isHere = false;
            being.looks.FashionDress = being.looks.Weapon = being.looks.Wing = 0;
            being.rest = awayTime;
            return;
        default:
            return Walk(being, Near(being.homeX, 8), Near(being.homeZ, 8));
    }
}

void SceneWorld::Come(Being& being) {
    // With a new id, a client's late message about the old one, such as a touch that reaches Use,
    // finds nothing instead of the newcomer.
    being.id = m_nextID++;
    being.isHere = being.isAlive = true;
    being.life = being.fullLife;
    being.foe = 0;
    being.x = being.homeX;
    being.z = being.homeZ;
    being.toX = being.toZ = 0;
    being.step = 0;
    being.rest = 2;
}

// Without a killer, as in the travellers' script, nobody is credited and no loot is laid. The
// target is cleared because Live doesn't move the dead, and one left over would set a traveller
// walking again once it is revived.
void SceneWorld::Die(Being& being, int64_t killer, int skill) {
    if (GameLink* link = killer ? LinkOf(killer) : nullptr) m_server.TellKill(*link, being.config);
    MsgData_sObjDeadInfo death;
    death.ID = being.id;
    death.ObjectType = static_cast<int8_t>(being.type);
    death.KillerID = killer;
    death.KillerType = killer ? EnEntType_Player : EnEntType_None;
    death.KillerSkillID = skill;
    being.isAlive = false;
    being.toX = being.toZ = 0;
    being.rest = bodyTime;
    Tell(being, NetMsgDef::S_OBJDEAD, death);
    if (killer) LayLoot(being, killer);
}

void SceneWorld::Walk(Being& being, double x, double z) {
    constexpr double step = 0.25;
    const double way = std::hypot(x - being.x, z - being.z);
    // Tests the line each 0.25 units and runs up to one step past the end, so that the goal itself
    // is tested: for 0.6 units the parts are 0.42, 0.83 and 1. With no way to go the loop doesn't
    // run, so nothing is divided by zero.
    for (double at = step; at < way + step; at += step) {
        const double part = std::min(1.0, at / way);
        if (!IsOpen(being.map, being.x + (x - being.x) * part, being.z + (z - being.z) * part)) return;
    }
    constexpr double room = 1.2;
    const bool isTaken = std::ranges::any_of(m_beings, [&](const Being& other) {
        return other.type == EnEntType_NPC && other.map == being.map && std::hypot(other.x - x, other.z - z) < room;
    });
    if (isTaken && !being.foe) return;
    being.toX = x;
    being.toZ = z;
    if (being.type == EnEntType_Monster) {
        MsgData_sMonsterMoveTo move;
        move.RoleID = being.id;
        move.DestX = ToServer(x);
        move.DestY = ToServer(z);
        return Tell(being, NetMsgDef::S_MONSTERMOVETO, move);
    }
    MsgData_sOtherMoveTo move;
    move.RoleID = being.id;
    move.ObjType = static_cast<int8_t>(being.type);
    move.SrcX = ToServer(being.x);
    move.SrcY = ToServer(being.z);
    move.DestX = ToServer(x);
    move.DestY = ToServer(z);
    Tell(being, NetMsgDef::S_OTHERMOVETO, move);
}

void SceneWorld::Look(GameLink& link) {
    View& view = link.view;
    if (!view.isThere) return;
    auto isNear = [&](const Being& being, double reach) {
        return being.isHere && being.IsIn(view) && being.id != link.role &&
               std::hypot(being.x - view.x, being.z - view.z) < reach;
    };
    // The emplace is reached only when the being is near, and reports true only for an id that
    // wasn't in seen yet, so each entering is sent once.
    for (const Being& being : m_beings)
        if (isNear(being, sight) && view.seen.emplace(being.id, being.type).second) {
            SendEnter(link, being);
            constexpr float loadTime = 0.5f;  // until then the client has nobody who could walk
            if (being.isRole)
                Later(loadTime, [this, role = link.role, id = being.id, x = being.x, z = being.z] {
                    // Both are looked up anew by id, as either may have left within the half
                    // second and a captured pointer could dangle.
                    GameLink *other = LinkOf(role), *player = LinkOf(id);
                    if (!other || !player) return;
                    View& now = player->view;
                    if (!now.goal && (now.x != x || now.z != z)) now.goal = {now.x, now.z};  // it has stopped since
                    player->ShowWay(*other);
                });
        }
    // seen keeps the type beside the id because the being may already be out of m_beings, as
    // expired loot is, while the leave message still needs it. One that is hidden, on another map
    // or in another visit counts as gone too.
    std::erase_if(view.seen, [&](const auto& seen) {
        auto being = std::ranges::find(m_beings, seen.first, &Being::id);
        if (being != m_beings.end() && isNear(*being, farSight)) return false;
        MsgData_sSceneObjectLeaveNotify leave;
        leave.ObjectID = static_cast<uint64_t>(seen.first);
        leave.ObjectType = static_cast<int8_t>(seen.second);
        link.Send(NetMsgDef::S_OBJLEAVESCENE, leave);
        return true;
    });
}

void SceneWorld::ShowAnew(const Being& being) {
    MsgData_sSceneObjectLeaveNotify leave;
    leave.ObjectID = static_cast<uint64_t>(being.id);
    leave.ObjectType = static_cast<int8_t>(being.type);
    Tell(being, NetMsgDef::S_OBJLEAVESCENE, leave);
    // Forgetting comes after Tell, which picks its receivers by seen. The next Look then finds the
    // id new and sends a fresh enter, if the player is within 45 units; one between 45 and 50 gets
    // it only on coming nearer.
    m_server.ForEachLink([&](GameLink& link) { link.view.seen.erase(being.id); });
}

void SceneWorld::SendEnter(GameLink& link, const Being& being) const {
    auto send = [&](const auto& record) { link.Send(NetMsgDef::S_OBJENTERSCENE, record); };
    const int64_t instance = link.view.instance;
    switch (being.type) {
        case EnEntType_Monster: {
            auto monster = Placed<MsgData_sSceneObjectEnterMonster>(being, instance);
            monster.Speed = ToServer(being.speed);
            monster.MaxHp = being.fullLife;
            monster.CurHp = being.life;
            monster.Faction = 2;
            send(monster);
            break;
        }
        case EnEntType_Item: {
            auto item = Placed<MsgData_sSceneObjectEnterItem>(being, instance);
            item.Owner = being.owner;
            item.Count = being.count;
            send(item);
            break;
        }
        case EnEntType_NPC:
            send(Placed<MsgData_sSceneObjectEnterNPC>(being, instance));
            break;
        case EnEntType_GatherObj:
            send(Placed<MsgData_sSceneObjectEnterCollection>(being, instance));
            break;
        case EnEntType_StaticObj:
            send(Placed<MsgData_sSceneObjectEnterStaticObj>(being, instance));
            break;
        case EnEntType_Pet:
        case EnEntType_BiaoChe:
        case EnEntType_Patrol:
            SendCompany(link, being);
            break;
        case EnEntType_Trap:
            send(Placed<MsgData_sSceneObjectEnterTrap>(being, instance));
            break;
        default:
            send(Placed(being, instance, being.looks));
            break;
    }
    // A client that comes near while the body still lies there wasn't told of the death, so it
    // hears of it right after the entering, without a killer.
    if (being.isAlive) return;
    MsgData_sObjDeadInfo death;
    death.ID = being.id;
    link.Send(NetMsgDef::S_OBJDEAD, death);
}

void SceneWorld::Tell(const Being& being, int16_t id, const MsgData& record) {
    m_server.ForEachLink([&](GameLink& link) {
        if (link.view.seen.contains(being.id)) link.Send(id, record);
    });
}

// A map without a usable grid is open. Otherwise the file has its width at byte 12, the cell size
// at 16 and one byte per cell from 20 on, row by row. With width 100 and size 0.5 a row has 200
// cells, so x 10.3, z 2 is row 4, column 20, byte 840. Beyond the end counts as solid.
bool SceneWorld::IsOpen(int32_t map, double x, double z) const {
    constexpr size_t widthAt = 12, sizeAt = 16, cellsAt = 20;
    auto file = m_grids.find(map);
    if (file == m_grids.end() || file->second.size() < cellsAt) return true;
    const engine::Bytes& grid = file->second;
    int16_t width;
    float size;
    std::memcpy(&width, &grid[widthAt], sizeof(width));
    std::memcpy(&size, &grid[sizeAt], sizeof(size));
    const auto row = static_cast<size_t>(std::max(0.0, z) / size),
               column = static_cast<size_t>(std::max(0.0, x) / size);
    const size_t cell = cellsAt + row * static_cast<size_t>(static_cast<float>(width) / size) + column;
    return cell < grid.size() && grid[cell] == 0;
}

// Draws evenly between place - distance and place + distance: Near(4, 3) gives 1 to 7. The
// generator has a fixed seed, so the same order of calls gives the same course, and one call more
// shifts all later draws.
double SceneWorld::Near(double place, double distance) {
    return place + distance * (2.0 * static_cast<double>(m_random()) / static_cast<double>(std::mt19937::max()) - 1);
}

}  // namespace demo
