#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

#include "client/net/records/Login.h"
#include "client/net/records/Scene.h"
#include "demo/GameFrames.h"
#include "demo/Tables.h"
#include "engine/io/Tcp.h"

namespace Orvex {
struct MsgData_sOtherEquipPos;
struct MsgData_sOtherHumanBSInfoRet;
struct MsgData_sOtherMountInfoRet;
}  // namespace Orvex

namespace demo {

/// How the server misbehaves towards its clients.
struct LinkFaults {
    float delay = 0;                                   // seconds before each message
    size_t piece = 0;                                  // sends in pieces of so many bytes; 0: at once
    bool silent = false;                               // answers nothing
    int16_t cutAt = 0;                                 // ends the link at the next request of that id
    std::function<void(engine::Bytes& frame)> damage;  // changes each frame on its way
};

class GameServer;

/// What counts in fights.
struct Strength {
    double attack = 0, defence = 0, crit = 0, dodge = 0;

    /// What rows of the client's tables give together, by their `atk` and `def`.
    static Strength Of(const Tables& rows, const char* table, int32_t first, int32_t last);
    static Strength Of(const Tables& rows, const char* table, int32_t row) { return Of(rows, table, row, row); }
    Strength& operator+=(const Strength& more);
    /// Its share of the role's power.
    double Power() const { return 4 * attack + 2 * defence; }
    /// What is left of a blow.
    double Soften(double blow) const { return blow * 100 / (100 + defence); }
};

/// What makes a role strong. The client knows those with a number by it.
enum class Source : int32_t { Body, Equipment, MagicKeys = 2, SpecialWeapon = 5, Cape, Rank, InnerPower };

/// What gold buys, by the price's row among the client's constants.
enum class Price : int32_t { EndOfPause = 1001, Entry, Stamina, DungeonTime, Cultivation };

/// What a role has gained.
struct Growth {
    int32_t level = 1;
    double exp = 0;  // since then
    double gold = 100;
    std::map<Source, Strength> sources;

    Strength InFights() const;
    double Power() const { return 120 * level + InFights().Power(); }
};

/// In a map, in world units.
struct Place {
    double x = 0, z = 0;
};

/// What a client's player has before the eyes.
struct View {
    bool isThere = false;     // the client has loaded the map
    bool wasLoading = false;  // another map when it was told of this one, which it may have dropped
    int32_t map = 0;
    int64_t instance = 0;             // of the map
    double x = 0, z = 0;              // where the player is, in world units
    std::optional<Place> goal;        // where it goes
    std::map<int64_t, uint8_t> seen;  // the kind of each object that the client was told of

    bool IsToCome() const { return map != 0 && !isThere; }
};

/// What a client goes on with after a lost link.
struct Session {
    int64_t role = 0;  // once in the game
    std::string name;
    int32_t job = 0;
    Orvex::MsgData_sEnterScene entry;  // into the map
    View view;
    View home;  // where it was before a visit
    int life = 0;
    bool mayLie = false;               // the player has risen, and the client perhaps not heard of it
    int32_t pkMode = 0;                // whom it wants to fight
    std::map<int32_t, int32_t> looks;  // what `Show` was told
    bool hasShape = false;             // of a partner
    std::vector<std::pair<int16_t, engine::Bytes>> kept;  // what `Keep` was told
};

/// One client's connection.
class GameLink : public Session {
public:
    GameLink(GameServer& server, std::unique_ptr<engine::TcpSocket> socket);

    void Send(int16_t id, const Orvex::MsgData& record);
    /// Under its own id.
    void Send(const Orvex::MsgData& record);
    void Send(int16_t id, engine::ByteView body = {});
    /// As they are.
    void SendBytes(engine::ByteView bytes);
    /// After a lost link the client is told this again, as long as the player stays in its map.
    void Keep(const Orvex::MsgData& record);
    /// The player goes there: beside who stands at that place, or where all arrive if it names none.
    void EnterMap(const Orvex::MsgData_sEnterScene& where);

    /// The player's life changes by so much, which the client is told.
    void Heal(int amount);
    /// The role gets so much, or pays what is negative; the client is told.
    void Earn(double exp, double gold);
    /// The player looks different: `what` has changed, by the client's number for that. All who see it are told.
    void Show(int32_t what, int32_t value);
    /// From now on the role has so much of its strength from there; the client is told.
    void Strengthen(Source source, const Strength& strength);
    /// The role pays so much gold: false when it lacks that.
    bool Pay(double gold);
    bool Pay(Price price);
    /// The same for what a row of the client's tables offers, for its `gold` and from its `level` on.
    bool Pay(const char* table, int32_t row);
    const Growth& Gained() const;
    const Tables& Rows() const;
    /// Units a second.
    double Speed() const;
    /// Whether the map allows its mode.
    bool HasPKMode() const;
    /// The way that the player is on, for another one who comes to see it.
    void ShowWay(GameLink& other) const;
    /// As much of the straight way there as leads over open ground, from 0 to 1.
    double OpenPart(Place to) const;

    static constexpr int fullLife = 300;

    /// The client isn't told.
    void Cut() { m_socket->Close(); }

    std::string account;  // once logged in
    bool isMute = false;  // the client hears nothing more by it

private:
    friend class GameServer;
    void Run();
    /// Into the map, for a client that may have missed it, too.
    void SendEntry();
    void SendKept();
    void FindRoom();
    void Walk(float seconds);
    /// The client does, too.
    void ForgetSeen();

    GameServer& m_server;
    const std::unique_ptr<engine::TcpSocket> m_socket;
    std::thread m_thread;
    std::atomic<bool> m_ended = false;
    int m_heartbeats = 0;
    bool m_mayMissEntry = false;  // the client has perhaps not heard into which map it goes
};

/// A small game server on 127.0.0.1: login, roles, heartbeat and reconnect. Runs beside the client that talks to it,
/// with threads of its own.
class GameServer {
public:
    /// Called on the link's thread, one call at a time.
    using Answer = std::function<void(GameLink& link, const Request& request)>;

    /// Port 0 picks a free one. The scrambling table lies in the content folder. Throws when there is none.
    explicit GameServer(const std::string& contentFolder = "content", int port = 0);
    ~GameServer();
    GameServer(const GameServer&) = delete;
    GameServer& operator=(const GameServer&) = delete;
    /// Ends all links. No answer runs any more: for those whom answers refer to, and who end before the server.
    void End();

    int Port() const { return m_listener.Port(); }

    /// What follows a message of a client, in place of the server's own answer.
    void On(int16_t id, Answer answer);
    /// What happens besides, after the answer.
    void After(int16_t id, Answer then);
    /// What a role has: it is told at the login, before the first map, and after a lost link, for answers may have been
    /// lost, too.
    void OnLink(std::function<void(GameLink& link)> greeting);
    /// What happens only at the login, before that.
    void OnLogin(std::function<void(GameLink& link)> greeting);
    /// What a role has missed: it gets it in its first map, and after a lost link.
    void OnReturn(std::function<void(GameLink& link)> greeting);
    /// What a player gets who enters a scene, before the role counts as loaded.
    void OnEnter(std::function<void(GameLink& link)> greeting);
    /// What a role gets that has reached another level; also with each link.
    void OnLevel(std::function<void(GameLink& link)> greeting);
    /// What follows when a player has killed a monster of that kind.
    void OnKill(std::function<void(GameLink& link, int32_t monster)> call);
    void TellKill(GameLink& link, int32_t monster);
    void Misbehave(LinkFaults faults);
    /// Seconds for a client that takes nothing, before its link ends: everybody waits for it.
    float Patience = 5;
    /// Puts an item into the player's bag; false when that is full.
    std::function<bool(GameLink& link, int32_t item, int32_t count)> Give;
    /// Takes it out again; false when there isn't so much.
    std::function<bool(GameLink& link, int32_t item, int32_t count)> Take;
    /// Whether one can stand there. Without it one can everywhere.
    std::function<bool(int32_t map, double x, double z)> IsOpen;
    /// What a role wears, for those who look at it.
    std::function<void(int64_t role, Orvex::MsgData_sOtherHumanBSInfoRet& basics, Orvex::MsgData_sOtherEquipPos& slots)>
        TellGear;
    /// Which mount a role has, for the same.
    std::function<void(int64_t role, Orvex::MsgData_sOtherMountInfoRet& mount)> TellMount;
    /// Whether a role hears another one on that channel of the chat. Without it nobody is in a team or guild.
    std::function<bool(int64_t listener, int64_t speaker, int32_t channel)> Hears;

    /// The client's tables, read at the first use.
    const Tables& Rows();
    /// Any account's, playing or not; null for an unknown one. While the server's lock is held.
    const Orvex::MsgData_sLoginRole* FindRole(int64_t id) const;
    const Orvex::MsgData_sLoginRole* FindRole(const std::string& name) const;
    /// While the server's lock is held.
    const Growth& GainedBy(int64_t role) { return m_growth[role]; }

    /// Nobody is answered meanwhile.
    std::unique_lock<std::recursive_mutex> Lock() const { return std::unique_lock(m_lock); }
    /// All who are on a way go on for so many seconds.
    void WalkPlayers(float seconds);
    /// While the server's lock is held.
    void ForEachLink(const std::function<void(GameLink& link)>& call);
    /// Also of those whose link was lost, and who may come back to it. While the server's lock is held.
    void ForEachSession(const std::function<void(const Session& session)>& call) const;

    // To all clients.
    void Send(int16_t id, const Orvex::MsgData& record);
    void SendBytes(engine::ByteView bytes);
    /// The client is told that the link ends.
    void CloseLinks(int32_t reason);
    /// It isn't told.
    void CutLinks();

    /// What clients have sent so far.
    std::vector<Request> Requests() const;
    int CountRequests(int16_t id) const;
    /// How often a client has connected so far.
    int CountLinks() const;

private:
    friend class GameLink;
    using Role = Orvex::MsgData_sLoginRole;

    const Role* FindRoleWhere(const std::function<bool(const Role& role)>& fits) const;
    void Accept();
    void DropEnded();
    void Handle(GameLink& link, const Request& request);
    void AddAnswers();

    void Login(GameLink& link, const Orvex::MsgData_cLogin& request);
    void CreateRole(GameLink& link, const Orvex::MsgData_cCreateRole& request);
    void EnterGame(GameLink& link, const Orvex::MsgData_cEnterGame& request);
    void Reconnect(GameLink& link, const Orvex::MsgData_cReconnect& request);
    void SendCookie(GameLink& link);
    /// All that the role has.
    void TellRole(GameLink& link);

    mutable std::recursive_mutex m_lock;  // guards all below
    std::unordered_map<int16_t, Answer> m_answers;
    std::vector<std::function<void(GameLink&)>> m_loginGreetings, m_linkGreetings, m_returnGreetings, m_greetings,
        m_levelGreetings;
    std::vector<std::function<void(GameLink&, int32_t)>> m_killCalls;
    std::map<int64_t, Growth> m_growth;  // by role
    const std::string m_contentFolder;
    std::unique_ptr<Tables> m_tables;
    LinkFaults m_faults;
    std::vector<Request> m_requests;
    std::vector<std::unique_ptr<GameLink>> m_links;
    int m_linkCount = 0;
    std::map<std::string, std::vector<Role>> m_accounts;
    std::map<std::string, std::string> m_cookies;  // account by cookie; none once that has logged in anew
    std::map<std::string, Session> m_sessions;     // of each account that plays, for a reconnect
    int64_t m_nextRole = 1001;

    engine::TcpListener m_listener;
    std::thread m_acceptor;
};

}  // namespace demo
