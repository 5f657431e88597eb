/*
 * Plays one real client against the demo server's world and checks what that world does with maps,
 * monsters, visits, deaths and lost links. SetUp() logs in, creates a role and enters the first
 * map; Ear notes what the server tells the client. The world's time moves when a test calls
 * demoWorld.Pass(), so waits of many seconds cost little. Messages travel over a socket, so tests
 * Wait() for them, while much of the server's state is read or set directly through its links, in
 * several tests under server.Lock().
 */
#include <set>

#include "client/actors/entity/AttrTypes.h"
#include "client/net/records/Chat.h"
#include "client/net/records/Combat.h"
#include "client/net/records/Constants.h"
#include "client/net/records/Dungeons.h"
#include "client/net/records/Scene.h"
#include "demo/GameMaps.h"
#include "demo/SceneWorld.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

/// A player in the first map of the demo server, whose clock the test turns.
class SceneWorldTest : public NetFixture {
protected:
    // Keeps the latest value from each kind of message, or a set or list where several matter. The
    // casts to references throw if a message has another type than its id promises.
    struct Ear : engine::Component {
        int64_t role = 0, gathered = 0, snapped = 0;
        std::set<int64_t> walkers;
        int32_t map = 0;
        MsgData_cReconnect back;
        // Stays -1 until the server names a life, so that 0 can mean dead.
        int64_t life = -1;
        std::vector<int16_t> told;  // what else it was told, by the messages' ids

        void OnRole(const MsgDataPtr& message) { role = dynamic_cast<MsgData_sCreateRole&>(*message).ID; }
        void OnMap(const MsgDataPtr& message) { map = dynamic_cast<MsgData_sEnterScene&>(*message).MapID; }
        void OnResult(const MsgDataPtr& message) { gathered = dynamic_cast<MsgData_sStructDefResult&>(*message).cID; }
        // The cookie is stored in the reconnect request itself, so LoseLink() sends back the
        // latest one that came.
        void OnCookie(const MsgDataPtr& message) {
            std::ranges::copy(dynamic_cast<MsgData_sCookieUpdate&>(*message).Cookie, back.Cookie.begin());
        }
        void OnWay(const MsgDataPtr& message) { walkers.insert(dynamic_cast<MsgData_sOtherMoveTo&>(*message).RoleID); }
        void OnTrap(const MsgDataPtr& message) {
            snapped = static_cast<int64_t>(dynamic_cast<MsgData_sTriggerTrap&>(*message).TrapRoleID);
        }
        void OnAttributes(const MsgDataPtr& message) {
            // The list may hold other attributes too, and without eaHp among them the last known
            // life stays.
            for (const auto& attribute : dynamic_cast<MsgData_sRoleAttrInfoNotify&>(*message).AttrList)
                if (EStatType{attribute.AttrType} == EStatType::eaHp) life = std::lround(attribute.AttrValue);
        }
        void OnOther(const MsgDataPtr& message) { told.push_back(message->Layout()->id); }
        bool Heard(int16_t id) const { return std::ranges::count(told, id) > 0; }
    };

    void SetUp() override {
        ASSERT_TRUE(Connect());
        // Handlers are in place before the login, since its answers may come at any time after it.
        net->bindMsgHandler(NetMsgDef::S_CREATEROLE, MsgHandler::Of<&Ear::OnRole>(&ear));
        net->AddHandler(NetMsgDef::S_ENTERSCENE, MsgHandler::Of<&Ear::OnMap>(&ear));
        net->bindMsgHandler(NetMsgDef::S_TriggerObject_Result, MsgHandler::Of<&Ear::OnResult>(&ear));
        net->bindMsgHandler(NetMsgDef::S_TRAPTRIGGER, MsgHandler::Of<&Ear::OnTrap>(&ear));
        net->bindMsgHandler(NetMsgDef::S_COOKIE_UPDATE, MsgHandler::Of<&Ear::OnCookie>(&ear));
        net->bindMsgHandler(NetMsgDef::S_OTHERMOVETO, MsgHandler::Of<&Ear::OnWay>(&ear));
        net->AddHandler(NetMsgDef::S_ROLEATTRINFO, MsgHandler::Of<&Ear::OnAttributes>(&ear));
        for (int16_t id :
             {NetMsgDef::S_OBJDEAD, NetMsgDef::S_BackEnterResultPersonalBoss, NetMsgDef::S_PersonalBossResult,
              NetMsgDef::S_RECONNECT, NetMsgDef::S_REVIVE, NetMsgDef::S_CHANGEEND, NetMsgDef::S_CHAT_PRIVATE_MESSAGE})
            net->AddHandler(id, MsgHandler::Of<&Ear::OnOther>(&ear));
        MsgData_cLogin login;
        // The reconnect request names the same account as the login, so that the next link can be
        // matched with this player.
        login.Account[0] = ear.back.Account[0] = 'a';
        net->send(NetMsgDef::C_LOGIN, login);
        MsgData_cCreateRole create;
        create.RoleName[0] = 'A';
        net->send(NetMsgDef::C_CREATEROLE, create);
        ASSERT_TRUE(Wait([&] { return ear.role != 0; }));
        MsgData_cEnterGame enter;
        // The role's id is the server's choice and is known only from its answer to the creation,
        // hence the wait before this.
        enter.SelectedRole = ear.role;
        net->send(NetMsgDef::C_ENTERGAME, enter);
        ASSERT_TRUE(Wait([&] { return ear.map != 0; }));
        Arrive();
    }
    void Arrive() {
        // Counts first and waits for more than that, since a test may arrive several times and an
        // older request would end the wait at once.
        const int before = server.CountRequests(NetMsgDef::C_MAINPLAYERENTERSCEN);
        net->send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene());
        ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_MAINPLAYERENTERSCEN) > before; }));
        // Lets the world act on the arrival; the tests look at what the player sees right after
        // this.
        demoWorld.Pass(0.1f);
    }
    /// The next link comes so much later, and stands for a while.
    void LoseLink(float seconds = 0) {
        server.CutLinks();
        // Time may pass only once the world has let go of the link; otherwise the seconds below
        // would be spent with the player still connected.
        ASSERT_TRUE(Wait([&] { return !demoWorld.LinkOf(ear.role); }));
        // Goes in steps of a tenth, as in play: 60 seconds are about 600 passes.
        for (; seconds > 0; seconds -= 0.1f) demoWorld.Pass(0.1f);
        // From here on Heard() speaks of the next link alone. The other fields of Ear, such as map
        // and life, keep their old values.
        ear.told.clear();
        ASSERT_TRUE(Connect());
        demoWorld.Pass(0.1f);
        net->send(NetMsgDef::C_RECONNECT, ear.back);
        for (int beat = 0; beat < 2; ++beat) net->send(NetMsgDef::C_HEART_BEAT, MsgData_cHeartBeat());
        ASSERT_TRUE(Wait([&] { return ear.Heard(NetMsgDef::S_RECONNECT); }));
        demoWorld.Pass(0.1f);
    }
    void Touch(int64_t object) {
        MsgData_cStructDef request;
        request.cID = object;
        const int before = server.CountRequests(NetMsgDef::C_TriggerObject);
        net->send(NetMsgDef::C_TriggerObject, request);
        // Says only that the request has reached the server. What follows from it may need more
        // time, as gathering does.
        ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_TriggerObject) > before; }));
    }
    /// The first one that the player sees.
    const demo::SceneWorld::Being* Seen(EntityType type, int config = 0) {
        // Points into the world's own list, so a caller that keeps it sees later changes of that
        // being. A config of 0 fits any.
        const demo::SceneWorld::Being* found = nullptr;
        server.ForEachLink([&](demo::GameLink& link) {
            for (const auto& being : demoWorld.Beings())
                if (!found && being.type == type && (!config || being.config == config) &&
                    link.view.seen.contains(being.id))
                    found = &being;
        });
        return found;
    }

    demo::GameLink& Own() {
        // May be called only while the role has a link, since there is nothing to return
        // otherwise. After LoseLink() it is another link, so a reference from before must not be
        // used.
        demo::GameLink* own = nullptr;
        server.ForEachLink([&](demo::GameLink& link) {
            if (link.role == ear.role) own = &link;
        });
        return *own;
    }
    void Visit(demo::GameLink& link, int32_t map) {
        demo::Visit(link, map, MsgData_sBackEnterResultPersonalBoss());
        // Set directly, without the message that Arrive() sends, so this also works for a link
        // without a client behind it. The pass then brings the monsters into view for Foes().
        link.view.isThere = true;
        demoWorld.Pass(0.1f);
    }
    /// The monsters that the player could fight.
    std::vector<int64_t> Foes(const demo::GameLink& link) {
        // Gives ids instead of pointers, so a caller can go through them while the beings change.
        std::vector<int64_t> foes;
        for (const auto& being : demoWorld.Beings())
            if (being.type == EnEntType_Monster && being.isAlive && link.view.seen.contains(being.id))
                foes.push_back(being.id);
        return foes;
    }
    /// From beside it.
    void Beat(demo::GameLink& link, int64_t foe) {
        const demo::SkillBook::Skill& cut = *demoWorld.Book().Find(1001);
        // Steps onto the monster before each blow, as it may have moved, and stops at the first
        // one that kills. The damage of 10000 is meant to fell it with one hit, so the 20 tries
        // are there for the misses.
        for (int blow = 0; blow < 20 && demoWorld.Find(foe)->isAlive; ++blow) {  // some miss
            link.view.x = demoWorld.Find(foe)->x;
            link.view.z = demoWorld.Find(foe)->z;
            demoWorld.Hit(link, foe, cut, 10000);
        }
        EXPECT_FALSE(demoWorld.Find(foe)->isAlive);
    }

    // The server belongs to the base fixture, so it is built before the world that uses it and
    // outlives it.
    demo::SceneWorld demoWorld{server, "content"};
    Ear& ear = engine::SceneObject::Create("ear").Add<Ear>();
};

}  // namespace

TEST_F(SceneWorldTest, ThingsAreGatheredTrapsSnapAndPortalsLeadOn) {
    for (EntityType type : {EnEntType_Monster, EnEntType_NPC, EnEntType_StaticObj, EnEntType_GatherObj, EnEntType_Trap,
                            EnEntType_BiaoChe, EnEntType_Patrol})
        EXPECT_TRUE(Seen(type)) << int{type};

    const auto* herb = Seen(EnEntType_GatherObj);
    ASSERT_TRUE(herb);
    const int64_t id = herb->id;
    Touch(id);
    // One second is too short to gather the herb, and nine in all are enough. Twenty more bring a
    // new one, which takes the same place in the list under another id, so the old pointer shows
    // it.
    demoWorld.Pass(1);
    EXPECT_TRUE(herb->isHere);
    demoWorld.Pass(8);
    ASSERT_TRUE(Wait([&] { return ear.gathered == id; }));
    EXPECT_FALSE(herb->isHere);
    demoWorld.Pass(20);
    EXPECT_TRUE(herb->isHere && herb->id != id) << "another one has grown";

    const auto* trap = Seen(EnEntType_Trap);
    ASSERT_TRUE(trap);
    MsgData_cMoveStop stop;
    stop.StopX = demo::SceneWorld::ToServer(trap->x);
    // The messages' Y is the world's z, and ToServer() turns its lengths into those of the
    // messages.
    stop.StopY = demo::SceneWorld::ToServer(trap->z);
    net->send(NetMsgDef::C_MOVESTOP, stop);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_MOVESTOP) > 0; }));
    demoWorld.Pass(8);
    EXPECT_TRUE(Wait([&] { return ear.snapped == trap->id; }));

    // The portal 40001 leads from the first map to 1002, where 40002 stands. Seeing that one and
    // no longer the first shows that the view was changed along with the map.
    const auto* portal = Seen(EnEntType_StaticObj, 40001);
    ASSERT_TRUE(portal);
    Touch(portal->id);
    ASSERT_TRUE(Wait([&] { return ear.map == 1002; }));
    Arrive();
    EXPECT_TRUE(Seen(EnEntType_StaticObj, 40002));
    EXPECT_FALSE(Seen(EnEntType_StaticObj, 40001));
}

TEST_F(SceneWorldTest, WhoComesIntoAnotherMapIsThereAliveAndAsFastAsItRides) {
    auto own = [&](auto&& call) {
        server.ForEachLink([&](demo::GameLink& link) {
            if (link.role == ear.role) call(link);
        });
    };
    own([](demo::GameLink& link) {
        // The player travels dead and riding, so the checks after the journey show that the life
        // is filled up again.
        link.life = 0;
        link.Show(6, 1);  // rides
    });
    demoWorld.Pass(0.1f);
    EXPECT_EQ(demoWorld.Find(ear.role)->looks.Speed, 8000);
    MsgData_cTeleport travel;
    travel.Type = 1;
    travel.MapID = 1002;
    net->send(NetMsgDef::C_TELEPORT, travel);
    // Sent after the teleport, this step still speaks of the old map. It must not move the player
    // in the new one, where x has to be 48.
    MsgData_cMoveTo last;  // of the old map
    last.SrcX = last.SrcY = 10000;
    net->send(NetMsgDef::C_MOVETO, last);
    ASSERT_TRUE(Wait([&] { return ear.map == 1002; }));
    Arrive();
    own([](const demo::GameLink& link) {
        EXPECT_EQ(link.view.x, 48);
        EXPECT_EQ(link.life, demo::GameLink::fullLife);
    });
    EXPECT_TRUE(demoWorld.Find(ear.role)->isAlive);
}

TEST_F(SceneWorldTest, NobodyKeepsAPartnersShapeWherePartnersCantCome) {
    // The player sets out with the shape both times; 1002 leaves it and 1003 takes it away. So it
    // is the map that decides, not the journey.
    for (int map : {1002, 1003}) {
        SCOPED_TRACE(map);
        demoWorld.Pass(0.1f);
        demoWorld.Find(ear.role)->looks.ChangeID = 1;
        MsgData_cTeleport travel;
        travel.Type = 1;
        travel.MapID = map;
        net->send(NetMsgDef::C_TELEPORT, travel);
        ASSERT_TRUE(Wait([&] { return ear.map == map; }));
        Arrive();
        EXPECT_EQ(demoWorld.Find(ear.role)->looks.ChangeID, map == 1002 ? 1u : 0u);
    }
}

TEST_F(SceneWorldTest, EachVisitHasMonstersOfItsOwn) {
    // A bare socket is enough for a second link. It never logs in, so it gets its account and role
    // by hand below.
    engine::TcpSocket socket;
    socket.Connect("127.0.0.1", server.Port(), 5);
    ASSERT_TRUE(Wait([&] { return server.CountLinks() == 2; }));
    // Held to the end of the test, because both links are used by address throughout.
    auto lock = server.Lock();
    demo::GameLink &own = Own(), *other = nullptr;
    server.ForEachLink([&](demo::GameLink& link) {
        if (&link != &own) other = &link;
    });
    other->account = "b";
    other->role = 7;
    size_t before = 0;
    for (int32_t map : {demo::bossMap, demo::trialMap, demo::secretMap, demo::waterMap, demo::treasureMap}) {
        SCOPED_TRACE(map);
        Visit(own, map);
        Visit(*other, map);
        const size_t all = Foes(own).size();
        EXPECT_GT(all, 0u);
        EXPECT_FALSE(own.view.seen.contains(other->role));
        const int64_t notIts = Foes(*other).front();
        const int life = demoWorld.Find(notIts)->life;
        // Stands right on the other player's monster and strikes five times, so that neither
        // distance nor a single miss explains why its life stays the same.
        own.view.x = demoWorld.Find(notIts)->x;
        own.view.z = demoWorld.Find(notIts)->z;
        for (int blow = 0; blow < 5; ++blow) demoWorld.Hit(own, notIts, *demoWorld.Book().Find(1001), 10);
        EXPECT_EQ(demoWorld.Find(notIts)->life, life);

        for (int64_t foe : Foes(own)) Beat(own, foe);
        // 40 seconds, which is longer than the 9 and 30 after which monsters come back in the
        // ordinary maps of a later test.
        for (int i = 0; i < 400; ++i) demoWorld.Pass(0.1f);
        EXPECT_TRUE(Foes(own).empty()) << "nobody comes in their place";
        EXPECT_EQ(Foes(*other).size(), all) << "they are another player's";

        demo::ComeBack(own);
        Visit(own, map);
        EXPECT_EQ(Foes(own).size(), all) << "at once";
        demo::ComeBack(own);
        demo::ComeBack(*other);
        demoWorld.Pass(0.1f);
        // Zero marks the first round. The count after both players have left it is the measure for
        // the four other maps.
        if (!before) before = demoWorld.Beings().size();
        EXPECT_EQ(demoWorld.Beings().size(), before) << "they go with the visit";
    }
}

TEST_F(SceneWorldTest, AVisitOutlivesALostLinkButNotTheGame) {
    int64_t boss = 0;
    {
        auto lock = server.Lock();
        Visit(Own(), demo::bossMap);
        ASSERT_EQ(Foes(Own()).size(), 1u);
        boss = Foes(Own()).front();
        // A wound to know it by: a fresh boss in its place would not have a life of 5.
        demoWorld.Find(boss)->life = 5;
    }
    LoseLink(60);
    EXPECT_EQ(Foes(Own()), std::vector{boss});
    EXPECT_EQ(demoWorld.Find(boss)->life, 5);

    net->send(NetMsgDef::C_LEAVE_GAME, MsgData_cMainPlayerEnterScene());
    ASSERT_TRUE(Wait([&] { return demoWorld.LinkOf(ear.role) == nullptr; }));
    demoWorld.Pass(0.1f);
    EXPECT_FALSE(demoWorld.Find(boss));
}

TEST_F(SceneWorldTest, WhoWasHurtOrDiedWhenTheLinkWasLostHearsOfItWithTheNextOne) {
    struct Case {
        int life;
        bool mayLie, isToldOfDeath, isToldOfRising;
    };
    // A life of 40 is told as a number alone, 0 also as a death, and 300 with mayLie set also as a
    // rising.
    for (const Case& c : {Case{40, false, false, false}, {0, false, true, false}, {300, true, false, true}}) {
        SCOPED_TRACE(c.life);
        Own().life = c.life;
        Own().mayLie = c.mayLie;
        LoseLink();
        // The lives of the cases differ, so a value left from the case before can't end this wait.
        // The two checks below don't wait and count on deaths and risings having come by now.
        EXPECT_TRUE(Wait([&] { return ear.life == c.life && ear.Heard(NetMsgDef::S_CHANGEEND); }));
        EXPECT_EQ(ear.Heard(NetMsgDef::S_OBJDEAD), c.isToldOfDeath);
        EXPECT_EQ(ear.Heard(NetMsgDef::S_REVIVE), c.isToldOfRising);
    }
}

TEST_F(SceneWorldTest, PrivateLinesOutliveTheLinkOfWhoHasntHeardThem) {
    Own().isMute = true;
    MsgData_cChat line;
    line.Channel = ChatChannel::CHAT_CHANNEL_WHISPER;
    // The player whispers to itself, so one client is both the sender and the receiver.
    line.ToID = ear.role;
    net->send(NetMsgDef::C_CHAT_SEND_MESSAGE, line);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_CHAT_SEND_MESSAGE) > 0; }));
    LoseLink();
    EXPECT_TRUE(Wait([&] { return ear.Heard(NetMsgDef::S_CHAT_PRIVATE_MESSAGE); }));
}

TEST_F(SceneWorldTest, APrivateLineThatWasHeardDoesntComeAgain) {
    MsgData_cChat line;
    line.Channel = ChatChannel::CHAT_CHANNEL_WHISPER;
    line.ToID = ear.role;
    // Counts instead of asking Heard(), since a line that came twice must be told from one that
    // came once.
    auto announced = [&] { return std::ranges::count(ear.told, NetMsgDef::S_CHAT_PRIVATE_MESSAGE); };
    net->send(NetMsgDef::C_CHAT_SEND_MESSAGE, line);
    ASSERT_TRUE(Wait([&] { return announced() == 1; }));
    MsgData_cSetPrivateChatState answer;
    // The answer names the role that the line came from, here the player's own. It has to reach
    // the server before the link is cut, or the line would still count as unheard.
    answer.RoleID = ear.role;
    net->send(NetMsgDef::C_CHAT_SET_PRIVATE_CHAT_STATE, answer);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_CHAT_SET_PRIVATE_CHAT_STATE) == 1; }));
    LoseLink();
    net->send(NetMsgDef::C_CHAT_SEND_MESSAGE, line);
    EXPECT_TRUE(Wait([&] { return announced() > 0; }));
    // Gives the old line time to come after the new one, which would make the count 2.
    for (int i = 0; i < 20; ++i) Frame(0.1f);
    EXPECT_EQ(announced(), 1) << "the new one alone";
}

TEST_F(SceneWorldTest, WhatAVisitorMissesIsToldWithTheNextLink) {
    Own().isMute = true;
    MsgData_cEnterPersonalBoss request;
    request.id = 1;
    net->send(NetMsgDef::C_EnterPersonalBoss, request);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_EnterPersonalBoss) == 1; }));
    LoseLink();
    EXPECT_TRUE(Wait([&] { return ear.map == demo::bossMap && ear.Heard(NetMsgDef::S_BackEnterResultPersonalBoss); }));
    Arrive();

    {
        auto lock = server.Lock();
        // The link is a new one since LoseLink(), so the flag is set on it again before the boss
        // falls.
        Own().isMute = true;
        Beat(Own(), Foes(Own()).front());
    }
    // The result comes with both new links, as the player is still in the boss's map. The entry
    // isn't repeated, since Arrive() has confirmed it.
    for (int link = 0; link < 2; ++link) {
        LoseLink();
        EXPECT_TRUE(Wait([&] { return ear.Heard(NetMsgDef::S_PersonalBossResult); }));
        EXPECT_FALSE(ear.Heard(NetMsgDef::S_BackEnterResultPersonalBoss)) << "it has come there";
    }
    demo::ComeBack(Own());
    LoseLink();
    // The client last heard of the boss's map, so this wait needs a new message about the first
    // one.
    EXPECT_TRUE(Wait([&] { return ear.map == demo::firstMap; }));
    EXPECT_FALSE(ear.Heard(NetMsgDef::S_PersonalBossResult));
}

TEST_F(SceneWorldTest, WhoLogsInAnewEndsTheOldLink) {
    engine::TcpSocket silent;
    silent.Connect("127.0.0.1", server.Port(), 5);
    ASSERT_TRUE(Wait([&] { return server.CountLinks() == 2; }));
    // Adds up what the call returns for each link, so true or 1 counts a link and false leaves it
    // out.
    auto links = [&](auto&& call) {
        int count = 0;
        server.ForEachLink([&](demo::GameLink& link) { count += call(link); });
        return count;
    };
    links([&](demo::GameLink& link) {
        if (link.role) return false;
        link.account = Own().account;
        // Copies just the Session part, which makes the silent link look like an older one of the
        // same player while it keeps its own socket.
        static_cast<demo::Session&>(link) = Own();
        return true;
    });
    MsgData_cLogin login;
    login.Account = ear.back.Account;
    net->send(NetMsgDef::C_LOGIN, login);
    EXPECT_TRUE(Wait([&] { return links([](auto&) { return 1; }) == 1; }));
}

TEST_F(SceneWorldTest, OthersComeForTheFallenAndForBossesLater) {
    struct Case {
        int32_t map, monster;
        float after;  // seconds
    };
    for (const Case& c : {Case{1001, 10001, 9}, {1004, 10002, 9}, {1001, 10005, 30}}) {
        SCOPED_TRACE(c.monster);
        auto lock = server.Lock();
        const auto& beings = demoWorld.Beings();
        auto fits = [&](const auto& being) { return being.map == c.map && being.config == c.monster; };
        // Remembers the place in the list and not the id, because the loop below looks for the
        // newcomer in that same place.
        const auto place = static_cast<size_t>(std::ranges::find_if(beings, fits) - beings.begin());
        // Puts the player into the map by replacing the whole view; the fields not named here
        // start from their defaults.
        Own().view = {.isThere = true, .map = c.map};
        Beat(Own(), beings[place].id);
        float away = 0;
        // Adds up tenths of a second until the place is filled by a living monster. For 10001 that
        // takes about 90 passes, and anything from 8.5 to 9.5 seconds is accepted. After 60
        // seconds it gives up and the check fails.
        for (; away < 60 && !(beings[place].isHere && beings[place].isAlive); away += 0.1f) demoWorld.Pass(0.1f);
        EXPECT_NEAR(away, c.after, 0.5);
    }
}

TEST_F(SceneWorldTest, EachMapOfTheTablesLetsPlayersIn) {
    // Takes the maps from the table itself, so a row added there is tested too. A position that
    // isn't above 0 counts as a missing spawn point.
    for (int map : demoWorld.Rows().Rows("t_map")) {
        const MsgData_sEnterScene entry = demo::WithPlace(demo::EntryOf(map), demoWorld.Rows());
        EXPECT_EQ(entry.MapID, map);
        EXPECT_TRUE(entry.PosX > 0 && entry.PosY > 0)
            << "content/Data/MapData/" << map << "_Info.xml needs a PlayerSpawnPoint";
    }
}

TEST_F(SceneWorldTest, WhoMovesWhileOthersLoadItsModelIsSeenWhereItIs) {
    constexpr int64_t stands = 7, moves = 8;
    engine::TcpSocket sockets[2];
    for (auto& socket : sockets) socket.Connect("127.0.0.1", server.Port(), 5);
    ASSERT_TRUE(Wait([&] { return server.CountLinks() == 3; }));
    {
        auto lock = server.Lock();
        int64_t next = stands;
        server.ForEachLink([&](demo::GameLink& link) {
            if (link.role) return;
            link.role = next++;
            // Both start with a copy of the player's view, so the three stand at one spot in the
            // same map.
            link.view = Own().view;
        });
        // The first pass makes the two known where they stand. Only then does one move by 3, and
        // the second that follows gives the world time to tell of it.
        demoWorld.Pass(0.1f);
        demoWorld.LinkOf(moves)->view.x += 3;
        for (int i = 0; i < 10; ++i) demoWorld.Pass(0.1f);
    }
    EXPECT_TRUE(Wait([&] { return ear.walkers.contains(moves); }));
    EXPECT_FALSE(ear.walkers.contains(stands));
}

TEST_F(SceneWorldTest, NobodyStopsInsideAVillager) {
    // Covers 500 seconds in half-second steps. Only players that the world moves itself are looked
    // at, not roles, and only while toX is 0, when they have nowhere to go.
    for (int i = 0; i < 1000; ++i) {
        demoWorld.Pass(0.5f);
        for (const auto& villager : demoWorld.Beings())
            for (const auto& being : demoWorld.Beings())
                if (villager.type == EnEntType_NPC && being.type == EnEntType_Player && !being.isRole && being.isHere &&
                    being.map == villager.map && being.toX == 0)
                    ASSERT_GT(std::hypot(being.x - villager.x, being.z - villager.z), 1) << being.x << ", " << being.z;
    }
}
