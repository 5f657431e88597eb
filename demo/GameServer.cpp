/*
 * Runs a game server over TCP: one thread accepts links, and each link has a thread that cuts the
 * incoming bytes into requests for Handle. Handle records a request, runs the answer registered
 * for its id and stores the link's session, from which Reconnect can go on after a lost link.
 * Answers run under m_lock and some call methods that take it again, so the lock has to be
 * recursive. A map change starts in EnterMap and is complete when the client reports its arrival;
 * until then the entry and the kept records can be sent again.
 */
#include "demo/GameServer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>
#include <random>

#include "client/core/Keys.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/PacketUtil.h"
#include "client/net/records/Record.h"
#include "client/net/records/Scene.h"
#include "demo/Attributes.h"
#include "demo/Features.h"
#include "demo/GameMaps.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"
#include "engine/core/Log.h"

namespace demo {

using namespace Orvex;

namespace {

constexpr size_t longestMessage = 131072;

template <size_t N>
std::string TextOf(const std::array<uint8_t, N>& field) {
    return {field.begin(), std::find(field.begin(), field.end(), 0)};
}

engine::Bytes Packed(const MsgData& record) {
    NetWriteBuffer buffer(longestMessage);
    record.pack(buffer);
    return {buffer.buff.begin(), buffer.buff.begin() + buffer.Length()};
}

}  // namespace

GameLink::GameLink(GameServer& server, std::unique_ptr<engine::TcpSocket> socket)
    : m_server(server), m_socket(std::move(socket)) {}

void GameLink::Send(int16_t id, const MsgData& record) { Send(id, Packed(record)); }

void GameLink::Send(const MsgData& record) { Send(record.Layout()->id, record); }

void GameLink::Send(int16_t id, engine::ByteView body) {
    engine::Bytes frame = MakeFrame(id, body);
    if (m_server.m_faults.damage) m_server.m_faults.damage(frame);
    SendBytes(frame);
}

// The record is packed now, so later changes to it don't reach the copy that SendKept sends again.
void GameLink::Keep(const MsgData& record) { kept.emplace_back(record.Layout()->id, Packed(record)); }

void GameLink::EnterMap(const MsgData_sEnterScene& where) {
    kept.clear();
    if (role && life <= 0) Heal(fullLife);  // the dead rise with the new map
    const MsgData_sEnterScene next = WithPlace(where, Rows());
    // Who already loads the map drops the word of another instance, and then all that is told of it.
    if (view.IsToCome() && view.map == next.MapID) return SendEntry();
    // wasLoading notes that the client is still on its way to another map, so its next arrival
    // message may be about that one. What isn't named here, such as the goal and the seen objects,
    // goes back to its default.
    view = {.wasLoading = view.IsToCome(), .map = next.MapID, .instance = next.MapUID, .x = next.PosX, .z = next.PosY};
    FindRoom();
    entry = next;
    entry.PosX = view.x;
    entry.PosY = view.z;
    // A map for visits isn't stored, so a new login starts in the last shared map.
    if (role && !IsForVisits(view.map))
        for (GameServer::Role& known : m_server.m_accounts[account])
            if (known.ID == role) known.MapID = view.map;  // it starts there next time
    SendEntry();
}

void GameLink::SendEntry() {
    entry.ServerTime = std::time(nullptr);
    Send(NetMsgDef::S_ENTERSCENE, entry);
    SendKept();
}

void GameLink::SendKept() {
    for (const auto& [id, record] : kept) Send(id, record);
}

// Tries up to 50 places, each 2.4 radians further round and at 1.5 times the root of its number:
// number 0 is the middle itself, number 4 is 3 away, the last one 10.5. The first that is
// reachable and free of other players is taken. If there is none, the view keeps the middle.
void GameLink::FindRoom() {
    constexpr double apart = 1.5;
    const Place middle{view.x, view.z};
    auto isTaken = [&](Place place) {
        bool hasMet = false;
        m_server.ForEachLink([&](const GameLink& other) {
            hasMet |= &other != this && IsSamePlace(other.view, view) &&
                      std::hypot(other.view.x - place.x, other.view.z - place.z) < apart;
        });
        return hasMet;
    };
    // In a spiral.
    for (int i = 0; i < 50; ++i) {
        const double angle = 2.4 * i, distance = apart * std::sqrt(i);
        const Place place{middle.x + distance * std::sin(angle), middle.z + distance * std::cos(angle)};
        // The middle is taken without a look at the ground, as OpenPart measures from there.
        if (isTaken(place) || (i > 0 && OpenPart(place) < 1)) continue;
        view.x = place.x;
        view.z = place.z;
        return;
    }
}

void GameLink::ShowWay(GameLink& other) const {
    if (!view.goal) return;
    MsgData_sOtherMoveTo way;
    way.RoleID = role;
    way.ObjType = EnEntType_Player;
    way.SrcX = SceneWorld::ToServer(view.x);
    way.SrcY = SceneWorld::ToServer(view.z);
    way.DestX = SceneWorld::ToServer(view.goal->x);
    way.DestY = SceneWorld::ToServer(view.goal->z);
    other.Send(NetMsgDef::S_OTHERMOVETO, way);
}

// The part of the straight way that is open, from 0 to 1, sampled at steps of 0.25. On a way of
// length 1 with closed ground first met at 0.75 the result is 0.5. A way of length 0 tests the one
// place without a division. If IsOpen isn't set, the whole way counts as open.
double GameLink::OpenPart(Place to) const {
    constexpr double step = 0.25;
    const double x = to.x - view.x, z = to.z - view.z, way = std::hypot(x, z);
    double open = 0;
    for (double at = step; open < 1; at += step) {
        const double part = at < way ? at / way : 1;
        if (m_server.IsOpen && !m_server.IsOpen(view.map, view.x + x * part, view.z + z * part)) break;
        open = part;
    }
    return open;
}

double GameLink::Speed() const {
    constexpr int32_t ride = 6;  // as the client numbers looks
    constexpr double onFoot = 6, riding = 8;
    const auto mount = looks.find(ride);
    return mount != looks.end() && mount->second ? riding : onFoot;
}

void GameLink::Walk(float seconds) {
    if (life <= 0) view.goal.reset();
    if (!view.goal) return;
    const double x = view.goal->x - view.x, z = view.goal->z - view.z, way = std::hypot(x, z);
    // Half a second on foot reaches 3: of a way of 10 that is the part 0.3, while a way of 2 is
    // finished and its goal cleared. A way of 0 also gives 1, without a division.
    const double part = way > Speed() * seconds ? Speed() * seconds / way : 1;
    view.x += x * part;
    view.z += z * part;
    if (part == 1) view.goal.reset();
}

void GameLink::ForgetSeen() {
    for (auto [id, kind] : std::exchange(view.seen, {})) {
        MsgData_sSceneObjectLeaveNotify leave;
        leave.ObjectID = static_cast<uint64_t>(id);
        leave.ObjectType = static_cast<int8_t>(kind);
        Send(NetMsgDef::S_OBJLEAVESCENE, leave);
    }
}

// A negative amount hurts. The result stays between 0 and fullLife, so Heal(fullLife) fills up
// from any state, and the client is told the value even when it hasn't changed.
void GameLink::Heal(int amount) {
    life = std::clamp(life + amount, 0, fullLife);
    Send(NetMsgDef::S_ROLEATTRINFO, Attributes(role, EnEntType_Player, {{EStatType::eaHp, life}}));
}

// Sends in one go, or in pieces of the size that the faults name: 8 bytes with a piece of 3 go as
// 3, 3 and 2. The waits are spent in the calling thread, so during an answer they hold m_lock too.
void GameLink::SendBytes(engine::ByteView bytes) {
    const LinkFaults& faults = m_server.m_faults;
    if (faults.silent || isMute) return;
    if (faults.delay > 0) std::this_thread::sleep_for(std::chrono::duration<float>(faults.delay));
    try {
        for (size_t size = faults.piece ? faults.piece : bytes.size(); !bytes.empty();) {
            m_socket->Send(bytes.first(std::min(size, bytes.size())), m_server.Patience);
            bytes = bytes.subspan(std::min(size, bytes.size()));
            if (faults.piece) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    } catch (const engine::SocketError&) {
        // Half a message is no use to the client. The link's own thread notices the end.
        m_socket->Close();
    }
}

void GameLink::Run() {
    try {
        engine::Bytes held, piece(4096);
        for (;;) {
            std::optional<size_t> count = m_socket->Receive(piece, 1);
            // A count of 0 is the end of the link, while no count means that nothing has come yet
            // and adds no bytes.
            if (count == size_t{0}) break;
            held.insert(held.end(), piece.begin(), piece.begin() + static_cast<ptrdiff_t>(count.value_or(0)));
            while (std::optional<Request> request = TakeRequest(held)) m_server.Handle(*this, *request);
        }
    } catch (const engine::SocketError&) {
        // Either side has ended the link.
    } catch (const std::exception& e) {
        engine::log::Error(std::string("Game server: ") + e.what());
    }
    m_socket->Close();
    // Set last: DropEnded joins this thread while it holds m_lock, so nothing behind this line may
    // wait for that lock.
    m_ended = true;
}

GameServer::GameServer(const std::string& contentFolder, int port) : m_contentFolder(contentFolder), m_listener(port) {
    PacketUtil::SetEncryptKey(Keys::Read(contentFolder + "/keys").EncryptKey);
    // Clients keep things for each role: those of an earlier server on this port mustn't be taken for its own.
    if (port != 0) m_nextRole = std::time(nullptr);
    AddAnswers();
    m_acceptor = std::thread([this] { Accept(); });
}

GameServer::~GameServer() { End(); }

// The listener and its thread end first, so that no link is added while the others are cut and
// joined. The joins are done without m_lock, because a link's thread may still be waiting for it
// in Handle.
void GameServer::End() {
    m_listener.Close();
    if (m_acceptor.joinable()) m_acceptor.join();
    CutLinks();
    for (auto& link : m_links)
        if (link->m_thread.joinable()) link->m_thread.join();
}

void GameServer::Accept() {
    while (std::unique_ptr<engine::TcpSocket> socket = m_listener.Accept()) {
        socket->SetNoDelay(true);
        std::lock_guard guard(m_lock);
        DropEnded();
        ++m_linkCount;
        // The link lives on the heap, so the thread's reference holds while m_links grows. Its
        // first request waits in Handle until m_lock is free, and by then m_thread is set.
        GameLink& link = *m_links.emplace_back(std::make_unique<GameLink>(*this, std::move(socket)));
        link.m_thread = std::thread([&link] { link.Run(); });
    }
}

// Runs when the next connection is accepted, so links that have ended stay in m_links until then.
// A link without a role, such as one whose session was handed over, leaves the stored session
// alone.
void GameServer::DropEnded() {
    std::erase_if(m_links, [this](auto& link) {
        if (!link->m_ended) return false;
        link->m_thread.join();
        if (link->role) m_sessions[link->account] = *link;  // it may have been hurt since its last request
        return true;
    });
}

void GameServer::Handle(GameLink& link, const Request& request) {
    std::lock_guard guard(m_lock);
    m_requests.push_back(request);
    // The fault strikes once. The request is recorded but not answered, and the stored session
    // stays as it was before.
    if (m_faults.cutAt == request.id) {
        m_faults.cutAt = 0;
        return link.Cut();
    }
    auto answer = m_answers.find(request.id);
    if (answer != m_answers.end()) answer->second(link, request);
    // Stored after each answered request, so that a reconnect finds the state even when the link
    // has gone. Without a role, as after leaving the game, there is nothing to return to.
    if (link.role)
        m_sessions[link.account] = link;
    else
        m_sessions.erase(link.account);
}

void GameServer::On(int16_t id, Answer answer) {
    std::lock_guard guard(m_lock);
    m_answers[id] = std::move(answer);
}

void GameServer::After(int16_t id, Answer then) {
    std::lock_guard guard(m_lock);
    Answer& answer = m_answers[id];
    // The lambda takes over the old answer before it is assigned in its place. An id that had no
    // answer gives an empty first, which is skipped.
    answer = [first = std::move(answer), then = std::move(then)](GameLink& link, const Request& request) {
        if (first) first(link, request);
        then(link, request);
    };
}

// Called in EnterGame before TellRole; a reconnect doesn't run these.
void GameServer::OnLogin(std::function<void(GameLink&)> greeting) {
    std::lock_guard guard(m_lock);
    m_loginGreetings.push_back(std::move(greeting));
}

// Called from TellRole, thus both after entering the game and after a reconnect.
void GameServer::OnLink(std::function<void(GameLink&)> greeting) {
    std::lock_guard guard(m_lock);
    m_linkGreetings.push_back(std::move(greeting));
}

// Called after a reconnect and on arrival in a map, except for the first one after the login.
void GameServer::OnReturn(std::function<void(GameLink&)> greeting) {
    std::lock_guard guard(m_lock);
    m_returnGreetings.push_back(std::move(greeting));
}

// Called at each arrival message, even one that is about the map before; view.isThere tells the
// two apart.
void GameServer::OnEnter(std::function<void(GameLink&)> greeting) {
    std::lock_guard guard(m_lock);
    m_greetings.push_back(std::move(greeting));
}

void GameServer::OnLevel(std::function<void(GameLink&)> greeting) {
    std::lock_guard guard(m_lock);
    m_levelGreetings.push_back(std::move(greeting));
}

void GameServer::OnKill(std::function<void(GameLink&, int32_t)> call) {
    std::lock_guard guard(m_lock);
    m_killCalls.push_back(std::move(call));
}
// Takes no lock itself, so the caller has to hold m_lock against a change of the list.
void GameServer::TellKill(GameLink& link, int32_t monster) {
    for (auto& call : m_killCalls) call(link, monster);
}

const Tables& GameLink::Rows() const { return m_server.Rows(); }

const Tables& GameServer::Rows() {
    std::lock_guard guard(m_lock);
    if (!m_tables) m_tables = std::make_unique<Tables>(m_contentFolder);
    return *m_tables;
}

void GameServer::Misbehave(LinkFaults faults) {
    std::lock_guard guard(m_lock);
    m_faults = std::move(faults);
}

// Takes no lock, and the pointer leads into an account's vector. CreateRole may move the roles
// there, so the pointer mustn't be used once m_lock is released.
const GameServer::Role* GameServer::FindRoleWhere(const std::function<bool(const Role&)>& fits) const {
    for (const auto& [account, roles] : m_accounts)
        if (auto role = std::ranges::find_if(roles, fits); role != roles.end()) return &*role;
    return nullptr;
}
const GameServer::Role* GameServer::FindRole(int64_t id) const {
    return FindRoleWhere([&](const Role& role) { return role.ID == id; });
}
const GameServer::Role* GameServer::FindRole(const std::string& name) const {
    return FindRoleWhere([&](const Role& role) { return TextOf(role.Name) == name; });
}

void GameServer::WalkPlayers(float seconds) {
    ForEachLink([seconds](GameLink& link) { link.Walk(seconds); });
}

// The call runs under m_lock and inside the loop, so it mustn't add or drop links. Ended ones are
// passed over, though they may still be in the list.
void GameServer::ForEachLink(const std::function<void(GameLink&)>& call) {
    std::lock_guard guard(m_lock);
    for (auto& link : m_links)
        if (!link->m_ended) call(*link);
}

// A player with a link may come twice, first with the stored session and then with the live one,
// so the later call is the one that counts. Takes no lock itself.
void GameServer::ForEachSession(const std::function<void(const Session&)>& call) const {
    for (const auto& [account, session] : m_sessions) call(session);
    for (auto& link : m_links) call(*link);  // it may have gone on since its last request
}

void GameServer::Send(int16_t id, const MsgData& record) {
    std::lock_guard guard(m_lock);
    for (auto& link : m_links) link->Send(id, record);
}

void GameServer::SendBytes(engine::ByteView bytes) {
    std::lock_guard guard(m_lock);
    for (auto& link : m_links) link->SendBytes(bytes);
}

void GameServer::CloseLinks(int32_t reason) {
    MsgData_sCloseLink notice;
    notice.m_i4reason = reason;
    Send(NetMsgDef::S_COLSE_LINK, notice);
}

void GameServer::CutLinks() {
    std::lock_guard guard(m_lock);
    for (auto& link : m_links) link->Cut();
}

std::vector<Request> GameServer::Requests() const {
    std::lock_guard guard(m_lock);
    return m_requests;
}

int GameServer::CountRequests(int16_t id) const {
    std::lock_guard guard(m_lock);
    return static_cast<int>(std::count_if(m_requests.begin(), m_requests.end(), [&](auto& r) { return r.id == id; }));
}

// Counts the links accepted so far; DropEnded doesn't lower it.
int GameServer::CountLinks() const {
    std::lock_guard guard(m_lock);
    return m_linkCount;
}

void GameServer::AddAnswers() {
    On(NetMsgDef::C_LOGIN, [this](GameLink& l, const Request& r) { Login(l, Unpacked<MsgData_cLogin>(r)); });
    On(NetMsgDef::C_CREATEROLE,
       [this](GameLink& l, const Request& r) { CreateRole(l, Unpacked<MsgData_cCreateRole>(r)); });
    On(NetMsgDef::C_ENTERGAME,
       [this](GameLink& l, const Request& r) { EnterGame(l, Unpacked<MsgData_cEnterGame>(r)); });
    On(NetMsgDef::C_RECONNECT,
       [this](GameLink& l, const Request& r) { Reconnect(l, Unpacked<MsgData_cReconnect>(r)); });
    On(NetMsgDef::C_HEART_BEAT, [](GameLink& link, const Request&) {
        MsgData_sHeartBeat reply;
        reply.Time = std::time(nullptr);
        link.Send(NetMsgDef::S_HEART_BEAT, reply);
        // By a link's second one the client has said where it is, unless it still loads: then it drops this.
        if (++link.m_heartbeats > 1 && link.m_mayMissEntry && link.view.IsToCome()) link.SendEntry();
    });
    On(NetMsgDef::C_MAINPLAYERENTERSCEN, [this](GameLink& link, const Request& request) {
        link.Send(NetMsgDef::S_MAINPLAYERENTERSCENE);
        link.ForgetSeen();                                                 // it may have loaded the map twice
        // A client sent to one map and, while it loads, to another reports twice. The first report
        // finds wasLoading set and leaves isThere false; the second finds it cleared and sets
        // isThere.
        link.m_mayMissEntry = std::exchange(link.view.wasLoading, false);  // then this is said of the map before
        link.view.isThere = !link.m_mayMissEntry;
        if (link.view.isThere) link.kept.clear();  // it was told on the way
        for (auto& greeting : m_greetings) greeting(link);
        // The first map after the login alone.
        if (Unpacked<MsgData_cMainPlayerEnterScene>(request).InitGame != 0) return;
        link.Send(NetMsgDef::S_HunmanDataLoaded, MsgData_sHunmanDataLoaded());
        for (auto& greeting : m_returnGreetings) greeting(link);
    });
    On(NetMsgDef::C_MOVETO, [](GameLink& link, const Request& request) {
        if (!link.view.isThere) return;  // a last word of the map that it has left
        auto move = Unpacked<MsgData_cMoveTo>(request);
        // Positions travel in thousandths: 12500 is 12.5.
        link.view.x = move.SrcX / 1000.0;
        link.view.z = move.SrcY / 1000.0;
        link.mayLie = false;
        link.view.goal = {move.DestX / 1000.0, move.DestY / 1000.0};
    });
    On(NetMsgDef::C_MOVESTOP, [](GameLink& link, const Request& request) {
        if (!link.view.isThere) return;
        auto move = Unpacked<MsgData_cMoveStop>(request);
        link.view.x = move.StopX / 1000.0;
        link.view.z = move.StopY / 1000.0;
        link.view.goal.reset();
    });
    On(NetMsgDef::C_LEAVE_GAME, [](GameLink& link, const Request&) {
        // Without a role Handle erases the stored session, while the account stays, so a role can
        // be chosen again on the same link.
        link.role = 0;
        link.view = {};
        link.Send(NetMsgDef::S_LEAVE_GAME);
    });
    // The order counts where two of these set the same id: On replaces what is there, and After
    // runs behind it.
    AddMapAnswers(*this);
    AddMail(*this);
    AddActivities(*this);
    AddArena(*this);
    AddDungeons(*this);
    AddTrials(*this);
    AddGrowth(*this);
    AddPurchases(*this);
    AddWardrobe(*this);
    AddPractice(*this);
    AddTreasures(*this);
    AddBag(*this);
    AddOrders(*this);
}

void GameServer::Login(GameLink& link, const MsgData_cLogin& request) {
    constexpr int32_t known = 0, registered = -1;
    link.account = TextOf(request.Account);
    // An account plays once: an old link may have fallen silent, and its client can't come back.
    for (auto& old : m_links)
        if (old.get() != &link && old->account == link.account) {
            // Emptied before the cut, so that DropEnded doesn't store the old state over that of
            // the new login.
            static_cast<Session&>(*old) = {};
            old->Cut();
        }
    // The cookies stay with an empty name, by which Reconnect tells a player who was replaced from
    // one with an unknown cookie. SendCookie must come after this, or the new cookie would be
    // cleared as well.
    for (auto& [cookie, account] : m_cookies)
        if (account == link.account) account.clear();
    // Has to be asked before the next line, which adds an unknown account.
    const bool isNew = !m_accounts.contains(link.account);
    std::vector<Role>& roles = m_accounts[link.account];
    MsgData_sLogin reply;
    reply.ResultCode = isNew ? registered : known;
    reply.Account = request.Account;
    reply.ServerTime = std::time(nullptr);
    reply.ServerID = request.ServerID;
    reply.AccountGUID = reply.GUID = static_cast<int64_t>(m_accounts.size());
    reply.RoleCount = static_cast<int8_t>(roles.size());
    link.Send(NetMsgDef::S_LOGIN, reply);
    SendCookie(link);
    MsgData_sRoleInfo list;
    list.RoleCount = static_cast<int8_t>(roles.size());
    list.Roles = roles;
    link.Send(NetMsgDef::S_ROLEINFO, list);
}

void GameServer::SendCookie(GameLink& link) {
    static std::random_device random;
    MsgData_sCookieUpdate update;
    for (uint8_t& byte : update.Cookie) byte = static_cast<uint8_t>(random());
    update.ExpiredTime = static_cast<uint32_t>(std::time(nullptr) + 3600);
    m_cookies[{update.Cookie.begin(), update.Cookie.end()}] = link.account;
    link.Send(NetMsgDef::S_COOKIE_UPDATE, update);
}

// Replies in each case. A name must be free across all accounts, not just in this one. A link that
// hasn't logged in has an empty account and is refused.
void GameServer::CreateRole(GameLink& link, const MsgData_cCreateRole& request) {
    constexpr size_t mostRoles = 5;
    constexpr int32_t refused = 1, nameIsTaken = 2;
    std::vector<Role>& roles = m_accounts[link.account];
    MsgData_sCreateRole reply;
    reply.Job = request.Job;
    reply.Name = request.RoleName;
    reply.createtime = std::time(nullptr);
    if (link.account.empty() || TextOf(request.RoleName).empty() || roles.size() >= mostRoles) {
        reply.Result = refused;
    } else if (FindRole(TextOf(request.RoleName))) {
        reply.Result = nameIsTaken;
    } else {
        reply.ID = m_nextRole++;
        Role& role = roles.emplace_back();
        role.ID = reply.ID;
        role.Name = reply.Name;
        role.Job = reply.Job;
        role.Level = 1;
        role.MapID = firstMap;
        role.CreateTime = reply.createtime;
    }
    link.Send(NetMsgDef::S_CREATEROLE, reply);
}

void GameServer::EnterGame(GameLink& link, const MsgData_cEnterGame& request) {
    constexpr int32_t noSuchRole = 1;
    const std::vector<Role>& roles = m_accounts[link.account];
    auto role = std::find_if(roles.begin(), roles.end(), [&](auto& r) { return r.ID == request.SelectedRole; });
    MsgData_sEnterGame reply;
    if (role == roles.end()) reply.ResultCode = noSuchRole;
    link.Send(NetMsgDef::S_ENTERGAME, reply);
    if (role == roles.end()) return;
    // Replaces the whole session, so nothing remains of a role played before on this link. It has
    // to come before TellRole and EnterMap, which read it.
    static_cast<Session&>(link) = {
        .role = role->ID, .name = TextOf(role->Name), .job = role->Job, .life = GameLink::fullLife};

    MsgData_sMeInfo me;
    me.RoleID = role->ID;
    me.RoleName = role->Name;
    me.Job = role->Job;
    me.ZhenYing = 1;  // the players' camp
    link.Send(NetMsgDef::S_MEINFO, me);
    for (auto& greeting : m_loginGreetings) greeting(link);
    TellRole(link);
    link.EnterMap(EntryOf(role->MapID));
}

void GameServer::TellRole(GameLink& link) {
    const Growth& growth = link.Gained();
    // Without a speed a role stands still.
    link.Send(Attributes(link.role, EnEntType_Player,
                         {{EStatType::eaLevel, growth.level},
                          {EStatType::eaExp, growth.exp},
                          {EStatType::eaUnBindGold, growth.gold},
                          {EStatType::eaPower, growth.Power()},
                          {EStatType::eaSpeed, link.Speed()},
                          {EStatType::eaMaxHp, GameLink::fullLife},
                          {EStatType::eaHp, link.life}}));
    for (auto* greetings : {&m_linkGreetings, &m_levelGreetings})
        for (auto& greeting : *greetings) greeting(link);
}

void GameServer::Reconnect(GameLink& link, const MsgData_cReconnect& request) {
    constexpr uint8_t accepted = 0, playsElsewhere = 1, refused = 2;
    auto cookie = m_cookies.find({request.Cookie.begin(), request.Cookie.end()});
    MsgData_sReconnect reply;
    // An unknown cookie or one of another account is refused; one that Login has emptied says that
    // the account plays elsewhere.
    if (cookie == m_cookies.end())
        reply.Result = refused;
    else if (cookie->second.empty())
        reply.Result = playsElsewhere;
    else
        reply.Result = cookie->second == TextOf(request.Account) ? accepted : refused;
    if (reply.Result == accepted) {
        // Without a stored session this makes an empty one, and the client gets just the reply.
        // The state of an old link is newer than the stored one and replaces it; taking it out
        // leaves that link without a role, so DropEnded doesn't store it again later.
        Session& session = m_sessions[cookie->second];
        // The end of the old link may not have been noticed yet.
        for (auto& old : m_links)
            if (old->account == cookie->second && old->role) session = std::exchange<Session>(*old, {});
        link.account = cookie->second;
        static_cast<Session&>(link) = session;
        link.view.seen.clear();  // the client has forgotten all
        // An entry may have been lost with the old link; the answer to a heartbeat then sends it
        // again.
        link.m_mayMissEntry = link.view.IsToCome();
    }
    link.Send(NetMsgDef::S_RECONNECT, reply);
    if (!link.role) return;
    TellRole(link);
    // While the map is still to come, the kept records follow the entry in SendEntry instead.
    if (link.view.isThere) link.SendKept();
    for (auto& greeting : m_returnGreetings) greeting(link);
}

}  // namespace demo
