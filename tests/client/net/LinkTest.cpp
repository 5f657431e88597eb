/*
 * Tests the client's network link against a demo server on this machine, from connecting and
 * framing to binding handlers and shutting down. Network threads move the bytes, while handlers
 * and queued actions run in the main loop's ticks, so a test sends something and then runs frames
 * until an inbox component, the server's request list or the log shows the result. Many tests send
 * a known good message after the odd one, because its arrival proves that the link has dealt with
 * what came before it.
 */
#include <fstream>

#include "client/net/NetUtils.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/records/Chat.h"
#include "engine/core/Describe.h"
#include "engine/lua/Script.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

// Keeps what the client's handlers got.
struct Inbox : engine::Component {
    std::vector<MsgDataPtr> messages;
    std::vector<std::string> links;

    void OnMessage(const MsgDataPtr& message) { messages.push_back(message); }
    void OnRaw(NetReadBuffer& buffer) { links.push_back("raw " + std::to_string(buffer.ReadInt32())); }
    void OnConnect(bool ok, const EndPoint& remote) { links.push_back((ok ? "up " : "failed ") + remote.Address); }
    void OnClose() { links.push_back("closed"); }

    // Null when nothing has arrived and also when the newest message is of another type.
    template <class T>
    const T* Last() const {
        return messages.empty() ? nullptr : dynamic_cast<T*>(messages.back().get());
    }
};

class LinkTest : public NetFixture {
protected:
    LinkTest() { inbox = engine::SceneObject::Create("inbox").Add<Inbox>(); }

    void Listen(int16_t id) { net->bindMsgHandler(id, MsgHandler::Of<&Inbox::OnMessage>(inbox.Get())); }
    // Counts everything since the inbox was last cleared, not just what comes during the wait.
    bool Gets(size_t count) {
        return Wait([&] { return inbox->messages.size() >= count; });
    }

    engine::Ref<Inbox> inbox;
};

MsgData_sWorldLevel WorldLevel(int32_t level) {
    MsgData_sWorldLevel record;
    record.level = level;
    return record;
}

}  // namespace

TEST_F(LinkTest, ALoginGoesThereAndBack) {
    ASSERT_TRUE(Connect());
    Listen(NetMsgDef::S_LOGIN);
    Listen(NetMsgDef::S_ROLEINFO);
    MsgData_cLogin login;  // longer than 128 bytes: travels compressed
    std::copy_n("ann", 3, login.Account.begin());
    login.ServerID = 7;
    net->send(NetMsgDef::C_LOGIN, login);
    // One login brings two messages, the reply and then the role info.
    ASSERT_TRUE(Gets(2));
    auto* reply = dynamic_cast<MsgData_sLogin*>(inbox->messages[0].get());
    ASSERT_TRUE(reply);
    EXPECT_EQ(reply->ResultCode, -1);
    EXPECT_EQ(reply->ServerID, 7u);
    EXPECT_TRUE(inbox->Last<MsgData_sRoleInfo>());
    EXPECT_EQ(server.Requests().at(0).index, 1);
}

// The batch counts by its messages and not as one frame: 100 from it and 50 single ones make 150,
// handed out as 70, 70 and 10. No tick may take more, or a burst would hold up the frame.
TEST_F(LinkTest, ABurstSpreadsOverTicks) {
    ASSERT_TRUE(Connect());
    Listen(NetMsgDef::S_WORLDLEVEL);
    engine::Bytes batch;
    for (uint8_t i = 0; i < 100; ++i) demo::AppendToBatch(batch, NetMsgDef::S_WORLDLEVEL, engine::Bytes{i, 0, 0, 0});
    engine::Bytes stream = demo::MakeFrame(NetMsgDef::S_FRAME_MSG, batch);
    for (int i = 0; i < 50; ++i) {
        engine::Bytes single = demo::MakeFrame(NetMsgDef::S_WORLDLEVEL, engine::Bytes(4));
        stream.insert(stream.end(), single.begin(), single.end());
    }
    Frame(0.1f);  // starts the threads
    server.SendBytes(stream);
    // The answer to a heartbeat waits for no tick: with it all is there.
    server.Send(NetMsgDef::S_HEART_BEAT, MsgData_sHeartBeat());
    // Waits without running a frame, so that no message is handed out early and the first tick
    // finds all 150 waiting. The answer was sent last, so its delay showing up means the rest has
    // arrived.
    for (int i = 0; i < 30000 && net->HearBeatDelay().empty(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    std::vector<size_t> counts;
    for (int tick = 0; tick < 3; ++tick) {
        Frame(0.1f);
        counts.push_back(inbox->messages.size());
    }
    EXPECT_EQ(counts, (std::vector<size_t>{70, 140, 150}));
    // Order is kept across ticks: the hundredth message still carries 99.
    EXPECT_EQ(dynamic_cast<MsgData_sWorldLevel&>(*inbox->messages[99]).level, 99);
}

TEST_F(LinkTest, ABatchHoldsLongMessages) {
    ASSERT_TRUE(Connect());
    Listen(NetMsgDef::S_WORLDLEVEL);
    engine::Bytes batch;
    // 40000 is more than a signed 16-bit number holds. The short message behind it comes out right
    // only if the reader steps over the long one by its true length.
    demo::AppendToBatch(batch, NetMsgDef::S_WORLDLEVEL, engine::Bytes(40000));
    demo::AppendToBatch(batch, NetMsgDef::S_WORLDLEVEL, engine::Bytes{5, 0, 0, 0});
    server.SendBytes(demo::MakeFrame(NetMsgDef::S_FRAME_MSG, batch));
    ASSERT_TRUE(Gets(2));
    EXPECT_EQ(inbox->Last<MsgData_sWorldLevel>()->level, 5);
}

// Each bad frame is followed by a good one. The bad one costs at most its own content and one log
// line; the link stays up and the reader finds the start of the next frame.
TEST_F(LinkTest, DamageIsRefusedAndTheNextGoodMessageArrives) {
    ASSERT_TRUE(Connect());
    Listen(NetMsgDef::S_WORLDLEVEL);
    Listen(NetMsgDef::S_ROLEINFO);
    const engine::Bytes good = demo::MakeFrame(NetMsgDef::S_WORLDLEVEL, engine::Bytes{5, 0, 0, 0});
    engine::Bytes batch;
    demo::AppendToBatch(batch, NetMsgDef::S_WORLDLEVEL, engine::Bytes(4));
    batch[2] = 3;  // messages; one is there
    engine::Bytes packed = demo::MakeFrame(NetMsgDef::S_WORLDLEVEL, engine::Bytes(1000));
    engine::Bytes tooLong = packed;
    // Offset 8 holds the unpacked size beneath a flag bit. 131073 is one byte more than the
    // largest size used elsewhere in these tests, 131072. The copy was taken before the body is
    // scrambled below, so the size is its only fault.
    NetUtils::WriteUInt32(tooLong, 8, 0x02000000 | 131073);
    // Starts behind the 16 bytes of the header, so the frame is still recognised and only its body
    // fails to unpack.
    for (size_t i = 16; i < packed.size(); ++i) packed[i] ^= 0x55;

    struct Case {
        engine::Bytes frame;
        const char* line;
        // Messages that still come out of the bad frame itself: the batch that claims three gives
        // the one it holds.
        size_t delivered;
    };
    const Case cases[] = {
        {packed, "is skipped: its body is damaged", 0},
        {tooLong, "Message 8740 is skipped: 131073 bytes", 0},
        {demo::MakeFrame(NetMsgDef::S_WORLDLEVEL, engine::Bytes(3)),
         "Message 8740 is dropped: the message ends too early: 4 bytes wanted, 3 held", 0},
        {demo::MakeFrame(NetMsgDef::S_ROLEINFO, engine::Bytes{0, 2, 0}), "Message 6003 is dropped", 0},
        {demo::MakeFrame(NetMsgDef::S_FRAME_MSG, batch), "A batch ends early: message 2 of 3", 1},
        {demo::MakeFrame(NetMsgDef::S_FRAME_MSG, engine::Bytes(3)), "A batch of messages has no count", 0},
        {demo::MakeFrame(NetMsgDef::S_HEART_BEAT, {}), "Message 7136 is dropped", 0},
    };
    for (const Case& c : cases) {
        // Without this the messages of the previous case would satisfy the wait below.
        inbox->messages.clear();
        server.SendBytes(c.frame);
        server.SendBytes(good);
        ASSERT_TRUE(Gets(c.delivered + 1)) << c.line;
        EXPECT_EQ(inbox->Last<MsgData_sWorldLevel>()->level, 5);
        Frame();  // in which lines of other threads come out
        EXPECT_EQ(log.Count({c.line}), 1) << log.All();
    }
    EXPECT_TRUE(net->IsNetConnectted());
}

// The client must stop reading when too much is waiting, rather than unpack all of it into memory.
// While it holds back, the heartbeat check must not take the missing answer for a dead link.
TEST_F(LinkTest, AFloodNeitherFillsTheMemoryNorEndsTheLink) {
    ASSERT_TRUE(Connect());
    Listen(NetMsgDef::S_ROLEINFO);
    Frame(0.1f);  // starts the threads
    auto memory = [] {
        std::ifstream status("/proc/self/statm");
        int64_t pages = 0;
        // The first number is the total size and is overwritten by the second, the resident pages.
        // The result is in MiB, for pages of 4096 bytes.
        status >> pages >> pages;
        return pages * 4096 >> 20;
    };
    const int64_t before = memory();
    // 128 KiB out of some 500 bytes each, 250 MiB in all. A sanitizer keeps notes of what waits, up to twice its size.
    const engine::Bytes big = demo::MakeFrame(NetMsgDef::S_WORLDLEVEL, engine::Bytes(131072));
    engine::Bytes stream;
    for (int i = 0; i < 2000; ++i) stream.insert(stream.end(), big.begin(), big.end());
    // Sending needs a thread of its own, since it blocks once the client stops reading, and the
    // main thread has to go on to measure and run frames.
    std::jthread flood([&] {
        server.SendBytes(stream);
        server.Send(NetMsgDef::S_ROLEINFO, MsgData_sRoleInfo());
    });
    // Waits up to five seconds for the memory to grow by 33 MiB. The half second after it gives a
    // reader without a limit time to go far beyond that.
    for (int i = 0; i < 500 && memory() - before < 33; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    EXPECT_LT(memory() - before, 160);

    // The answer to a heartbeat is stuck behind it.
    NetMgr::HeartTick = NetMgr::HEART_BEAT_CHECK = true;
    NetMgr::HEAR_BEAT_TIME_OUT = 0.01f;
    NetMgr::HEART_BEAT_LOST_MAX = 1;
    // 50 frames of a thousandth make 0.05 seconds, five times the time-out, with a single lost
    // heartbeat allowed.
    for (int i = 0; i < 50; ++i) Frame(0.001f);
    EXPECT_TRUE(net->IsNetConnectted()) << log.All();
    NetMgr::HeartTick = false;
    // The role info was sent behind the whole flood, so it arrives only after the client has
    // resumed reading and worked through everything.
    EXPECT_TRUE(WaitUntil([&] { return Frame(0.1f), !inbox->messages.empty(); }));
    EXPECT_TRUE(net->IsNetConnectted()) << log.All();
}

TEST_F(LinkTest, BatchesWithoutMessagesLeaveTheMainLoopItsTime) {
    ASSERT_TRUE(Connect());
    Listen(NetMsgDef::S_ROLEINFO);
    Frame(0.1f);
    // Four zero bytes are a count of 0: a valid batch with nothing in it.
    const engine::Bytes empty = demo::MakeFrame(NetMsgDef::S_FRAME_MSG, engine::Bytes(4));
    engine::Bytes stream;
    for (int i = 0; i < 7000; ++i) stream.insert(stream.end(), empty.begin(), empty.end());
    server.SendBytes(stream);
    server.Send(NetMsgDef::S_ROLEINFO, MsgData_sRoleInfo());
    int ticks = 0;
    EXPECT_TRUE(Wait([&] { return ++ticks, !inbox->messages.empty(); }));
    // If empty batches didn't count towards a tick's share, a single tick would go through all
    // 7000 of them.
    EXPECT_GT(ticks, 10);
}

TEST_F(LinkTest, AMessageTakesWhatCameOutOfItsFrame) {
    engine::Bytes frame = demo::MakeFrame(NetMsgDef::S_WORLDLEVEL, engine::Bytes(200));
    // The header claims 131072 bytes, but the body unpacks to 200. The message must end up with
    // the real length, and its buffer must not keep the room set aside for the claim.
    NetUtils::WriteUInt32(frame, 8, 0x02000000 | 131072);
    PacketStream stream;
    std::copy(frame.begin(), frame.end(), stream.Space().begin());
    stream.Added(frame.size());
    RecvBuffer message;
    ASSERT_TRUE(stream.HasFrame() && stream.Take(message));
    EXPECT_EQ(message.length, 200);
    EXPECT_LT(message.data.capacity(), 1000u);
}

TEST_F(LinkTest, AHandlerForAMessageWithoutARecordIsReported) {
    ASSERT_TRUE(Connect());
    Listen(1);
    EXPECT_EQ(log.Count({"Message 1 has no record"}), 1) << log.All();
}

TEST_F(LinkTest, AnImpossibleLengthEndsTheLink) {
    ASSERT_TRUE(Connect());
    net->addConnectCloseCB(delegateNetClose::Of<&Inbox::OnClose>(inbox.Get()));
    engine::Bytes frame = demo::MakeFrame(NetMsgDef::S_WORLDLEVEL, engine::Bytes(4));
    // Offset 2 holds the length of the body. With the 16 bytes of the header, 1048561 makes a
    // frame one byte larger than 1 MiB. With such a length there is no telling where the next
    // frame starts, so the link is closed instead of skipping the message.
    NetUtils::WriteUInt32(frame, 2, 1048561);
    server.SendBytes(frame);
    EXPECT_TRUE(Wait([&] { return !net->IsNetConnectted(); }));
    EXPECT_EQ(inbox->links, std::vector<std::string>{"closed"});
    Frame();
    EXPECT_EQ(log.Count({"a body of 1048561 bytes"}), 1);
}

TEST_F(LinkTest, FramesInPiecesAreWhole) {
    // Pieces of 5 bytes split even the 16-byte header, so the client has to collect across several
    // reads before it can know a frame's length.
    server.Misbehave({.piece = 5});
    ASSERT_TRUE(Connect());
    Listen(NetMsgDef::S_LOGIN);
    net->send(NetMsgDef::C_LOGIN, MsgData_cLogin());
    EXPECT_TRUE(Gets(1));
}

TEST_F(LinkTest, TheServerClosesTheLinkForAReason) {
    ASSERT_TRUE(Connect());
    Listen(NetMsgDef::S_WORLDLEVEL);
    net->addConnectCloseCB(delegateNetClose::Of<&Inbox::OnClose>(inbox.Get()));
    // The message sent behind it arrives, so this reason was read and ignored, and the link
    // outlived it.
    server.CloseLinks(4);  // means nothing
    server.Send(NetMsgDef::S_WORLDLEVEL, WorldLevel(1));
    ASSERT_TRUE(Gets(1));
    EXPECT_TRUE(net->IsNetConnectted());
    server.CloseLinks(7);
    EXPECT_TRUE(Wait([&] { return !net->IsNetConnectted(); }));
    EXPECT_EQ(NetReconnect::CloseReason, 7);
    EXPECT_EQ(inbox->links, std::vector<std::string>{"closed"});
}

TEST_F(LinkTest, ALinkThatFallsSilentShowsWhenSomethingIsSent) {
    ASSERT_TRUE(Connect());
    Frame(0.1f);
    server.CutLinks();
    struct Ear : engine::Component {
        std::string heard;
        void Hear(GameEvent, EventParameter* parameter) { heard = parameter->stringParameter; }
    };
    auto& ear = engine::SceneObject::Create("ear").Add<Ear>();
    CoreEntry::gEventMgr()->AddListener(GE_CONNECT_IOError, EventFunction::Of<&Ear::Hear>(&ear), false);
    // The system may still accept data for a link that the other side has cut, so the first send
    // needn't fail. Keep sending until the error event comes.
    EXPECT_TRUE(Wait([&] {
        net->send(NetMsgDef::C_LEAVE_GAME);
        return !ear.heard.empty();
    }));
    // What follows is lost too, and needs no line each.
    int sent = 0;
    // Sends once per check until a hundred more are lost. The log must still hold the one line of
    // the first failure.
    Wait([&] { return net->send(NetMsgDef::C_LEAVE_GAME), ++sent == 100; });
    EXPECT_EQ(log.Count({"SenderThread, Message: "}), 1) << log.All();
    EXPECT_TRUE(log.Has("SenderThread, Message: " + ear.heard));
    // A failed send only raises the event. It doesn't close the link by itself.
    EXPECT_TRUE(net->IsNetConnectted());
}

TEST_F(LinkTest, AServerThatIsNotThereFailsTwiceAndCanBeTriedAgain) {
    // The listener lives just for this statement. It finds a port that was free, and afterwards
    // nobody listens there.
    const int port = std::make_unique<engine::TcpListener>()->Port();  // free again
    for (const char* host : {"127.0.0.1", "no such host"}) {
        inbox->links.clear();
        net->connect(NetMgr::login, host, port);
        net->bindConnect(delegateNetConnected::Of<&Inbox::OnConnect>(inbox.Get()));
        EXPECT_TRUE(Wait([&] { return !inbox->links.empty(); }));
        EXPECT_EQ(inbox->links, std::vector<std::string>{std::string("failed ") + host});
    }
    // Two hosts with two attempts each. Every attempt is logged, but the callback hears of a
    // failure only once per connect.
    EXPECT_EQ(log.Count({"Connect error:"}), 4) << log.All();
    EXPECT_TRUE(Connect());
}

// A message sent before any connect call is lost. Those sent while the first connection is being
// made wait for it and then go out in order.
TEST_F(LinkTest, WhatIsSentBeforeTheFirstConnectionFollowsIt) {
    net->send(NetMsgDef::C_LOGOUT);  // no connection object yet
    net->connect(NetMgr::login, "127.0.0.1", server.Port());
    net->send(NetMsgDef::C_LOGIN, MsgData_cLogin());
    net->send(NetMsgDef::C_LEAVE_GAME);
    ASSERT_TRUE(Wait([&] { return server.Requests().size() == 2; }));
    net->send(NetMsgDef::C_LEAVE_GAME);
    ASSERT_TRUE(Wait([&] { return server.Requests().size() == 3; }));
    // Indexes run from 1 without a gap, so the lost logout didn't take one.
    for (int16_t i = 0; i < 3; ++i) EXPECT_EQ(server.Requests()[static_cast<size_t>(i)].index, i + 1);
    EXPECT_TRUE(server.Requests()[1].body.empty());
}

// Neither what was still queued for the old server nor what was sent while the link was down may
// reach the next one. The index starts again at 1 too.
TEST_F(LinkTest, ANewServerGetsNothingThatWasMeantForTheOld) {
    demo::GameServer next;
    ASSERT_TRUE(Connect());
    net->send(NetMsgDef::C_LEAVE_GAME);  // which its thread may be sending already
    net->forceClose();
    net->send(NetMsgDef::C_LOGOUT);  // the link is down
    net->connect(NetMgr::game, "127.0.0.1", next.Port());
    ASSERT_TRUE(Wait([&] { return net->IsNetConnectted(); }));
    net->send(NetMsgDef::C_HEART_BEAT, MsgData_cHeartBeat());
    ASSERT_TRUE(Wait([&] { return !next.Requests().empty(); }));
    EXPECT_EQ(next.Requests()[0].id, NetMsgDef::C_HEART_BEAT);
    EXPECT_EQ(next.Requests()[0].index, 1);
}

TEST_F(LinkTest, HandlersAreBoundAgainAfterALinkWasGivenUp) {
    // A binder is run again for the next connection, which starts without the handlers of the one
    // given up.
    net->AddBinder([this] { Listen(NetMsgDef::S_WORLDLEVEL); });
    for (size_t round = 1; round <= 2; ++round) {
        ASSERT_TRUE(Connect());  // the second gives up the first
        Frame(0.1f);
        server.Send(NetMsgDef::S_WORLDLEVEL, WorldLevel(1));
        EXPECT_TRUE(Gets(round));
    }
    // A second handler for the same ID is turned down with false and a log line. It is also the
    // only one logged, so the two rounds before didn't bind anything twice.
    EXPECT_FALSE(net->bindMsgHandler(NetMsgDef::S_WORLDLEVEL, {}));
    EXPECT_EQ(log.Count({"网络消息处理重复注册:8740"}), 1) << log.All();
}

TEST_F(LinkTest, AHandlerBoundWithoutALinkKeepsNoOtherFromTheNext) {
    net->AddBinder([this] { Listen(NetMsgDef::S_WORLDLEVEL); });
    ASSERT_TRUE(Connect());
    net->disconnect();
    // Added while there is no link. The connection that follows must run this binder and the
    // earlier one, each without a complaint about a second registration.
    net->AddBinder([this] { Listen(NetMsgDef::S_LOGIN); });
    ASSERT_TRUE(Connect());
    Frame(0.1f);
    server.Send(NetMsgDef::S_WORLDLEVEL, WorldLevel(1));
    server.Send(NetMsgDef::S_LOGIN, MsgData_sLogin());
    EXPECT_TRUE(Gets(2));
    EXPECT_FALSE(log.Has("重复注册")) << log.All();
}

TEST_F(LinkTest, AHandlerMayEndTheLinkThatCallsIt) {
    struct Leaver : engine::Component {
        engine::Ref<NetMgr> net;
        int calls = 0;
        void OnRaw(NetReadBuffer&) {
            // The link is taken down from inside its own dispatch, so the code that called the
            // handler must still cope when it returns.
            net->disconnect();
            ++calls;
        }
    };
    ASSERT_TRUE(Connect());
    auto& leaver = engine::SceneObject::Create("leaver").Add<Leaver>();
    leaver.net = net;
    net->bindMsgExHandler(NetMsgDef::S_WORLDLEVEL, MsgExHandler::Of<&Leaver::OnRaw>(&leaver));
    Frame(0.1f);
    server.Send(NetMsgDef::S_WORLDLEVEL, WorldLevel(1));
    EXPECT_TRUE(Wait([&] { return leaver.calls == 1; }));
    EXPECT_FALSE(net->IsNetConnectted());
}

// The first action queues another and then throws. The one already waiting still runs, the nested
// one runs last, and the exception ends up as one line in the log.
TEST_F(LinkTest, AFailedActionStopsNoOther) {
    ASSERT_TRUE(Connect());
    std::string ran;
    net->AddToMainThreadFun([&] {
        ran += "a";
        net->AddToMainThreadFun([&] { ran += "c"; });
        throw std::runtime_error("no luck");
    });
    net->AddToMainThreadFun([&] { ran += "b"; });
    Frame();
    Frame();
    EXPECT_EQ(ran, "abc");
    EXPECT_EQ(log.Count({"no luck"}), 1);
}

TEST_F(LinkTest, ScriptsTakeAndSendMessagesOfTheirOwn) {
    engine::lua::Environment scripts;
    // Messages go to the functions of a global table named Net, which must be there before the
    // connection for the registration call to be seen.
    scripts.Run(
        "Net = {}"
        "function Net:OnRegisterMsgType() self.registered = true end "
        "function Net:OnDispatchMsg(id, reader) self.got = id .. ':' .. reader:ReadInt32() end",
        "@net");
    ASSERT_TRUE(Connect());
    Frame(0.1f);
    const engine::Bytes body{42, 0, 0, 0};
    server.SendBytes(demo::MakeFrame(12345, body));
    engine::lua::Table table(scripts.Find("Net"));
    EXPECT_TRUE(Wait([&] { return table.Get<std::string>("got") == "12345:42"; }));
    EXPECT_TRUE(table.Get<bool>("registered"));

    scripts.Globals().Set("net", net);
    // The three forms that send accepts from a script: a table that packs itself, a record, and an
    // ID alone, which gives an empty body. WriteString fills "hi" up to its 4 bytes with zeros.
    scripts.Run(
        "net:send(2003, {text = 'hi', Pack = function(self, w) w:WriteString(self.text, 4) end})"
        "local m = Orvex.MsgData_cHeartBeat() m.Time = 1 net:send(2136, m) net:send(2906)",
        "@net");
    ASSERT_TRUE(Wait([&] { return server.Requests().size() == 3; }));
    EXPECT_EQ(server.Requests()[0].body, (engine::Bytes{'h', 'i', 0, 0}));
    EXPECT_EQ(server.Requests()[1].body.size(), 8u);
    EXPECT_TRUE(server.Requests()[2].body.empty());
}

TEST_F(LinkTest, AScriptCanKeepTheReaderButNotTheMessage) {
    engine::lua::Environment scripts;
    scripts.Run("Net = {} function Net:OnDispatchMsg(id, reader) kept = reader end", "@net", scripts.Globals());
    ASSERT_TRUE(Connect());
    Frame(0.1f);
    server.SendBytes(demo::MakeFrame(12345, engine::Bytes(100000, 1)));
    ASSERT_TRUE(Wait([&] { return bool(scripts.Find("kept")); }));
    // The reader outlives the call, but the message's bytes don't. Even after going back to
    // position 0, a read must raise a script error.
    EXPECT_THROW(scripts.Run("kept.pos = 0 kept:ReadInt32()", "@test"), engine::lua::ScriptError);
}

TEST_F(LinkTest, WhatFitsNoFrameIsRefusedAndTakesNoIndex) {
    engine::lua::Environment scripts;
    ASSERT_TRUE(Connect());
    scripts.Globals().Set("net", net);
    // One text that is too long and two positions outside the buffer. Each must fail inside send,
    // before an index is given out, so the next request still has index 1.
    for (const char* pack : {"w:WriteBytes(('x'):rep(4093))", "w.pos = -1", "w.pos = 5121"})
        EXPECT_THROW(scripts.Run("net:send(2002, {Pack = function(self, w) " + std::string(pack) + " end})", "@test"),
                     engine::lua::ScriptError)
            << pack;
    net->send(NetMsgDef::C_LEAVE_GAME);
    ASSERT_TRUE(Wait([&] { return !server.Requests().empty(); }));
    EXPECT_EQ(server.Requests()[0].id, NetMsgDef::C_LEAVE_GAME);
    EXPECT_EQ(server.Requests()[0].index, 1);
}

TEST_F(LinkTest, NobodyWaitsForAServerThatReadsNothing) {
    // The system completes connections for a listening socket by itself, so the client counts as
    // connected although nobody accepts or reads.
    engine::TcpListener deaf;  // links wait there to be accepted
    net->connect(NetMgr::login, "127.0.0.1", deaf.Port());
    ASSERT_TRUE(Wait([&] { return net->IsNetConnectted(); }));
    Frame(0.1f);
    MsgData_cChat chat;
    // Pseudo-random bytes hardly compress, so the 2000 messages of 4000 bytes stay close to 8 MB
    // on the wire.
    uint32_t state = 1;
    for (int i = 0; i < 4000; ++i)
        chat.Text.push_back(static_cast<uint8_t>((state = state * 1664525 + 1013904223) >> 24));
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 2000; ++i) net->send(NetMsgDef::C_CHAT_SEND_MESSAGE, chat);  // more than the system buffers
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    net->send(NetMsgDef::C_LEAVE_GAME);
    // The sender thread is probably stuck in a blocked send by now; giving up the link must not
    // wait for it to finish.
    net->disconnect();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8));
}

TEST_F(LinkTest, AServerThatNeverAnswersIsGivenUpAtOnceOrAfterTenSeconds) {
    engine::TcpListener full(0, 0);
    std::vector<std::unique_ptr<engine::TcpSocket>> queue;
    // Takes up places in the listener's queue until an attempt times out. The sockets are kept in
    // the vector, because closing them could free their places again.
    for (bool fits = true; fits;) {
        queue.push_back(std::make_unique<engine::TcpSocket>());
        try {
            queue.back()->Connect("127.0.0.1", full.Port(), 0.05f);
        } catch (const engine::SocketError&) {
            fits = false;
        }
    }
    net->connect(NetMgr::game, "127.0.0.1", full.Port());
    net->bindConnect(delegateNetConnected::Of<&Inbox::OnConnect>(inbox.Get()));
    const double begin = world.time.real;
    EXPECT_TRUE(Wait([&] { return !inbox->links.empty(); }));
    EXPECT_NEAR(world.time.real - begin, 20, 1);  // two attempts
    EXPECT_EQ(inbox->links, std::vector<std::string>{"failed 127.0.0.1"});

    // Giving up during an attempt, by disconnecting or by destroying the manager, must not wait
    // for it to end. The whole sequence has 8 seconds, less than a single attempt of ten.
    const auto start = std::chrono::steady_clock::now();
    net->connect(NetMgr::game, "127.0.0.1", full.Port());
    Frame(0.1f);
    net->disconnect();
    EXPECT_TRUE(Connect());
    net->connect(NetMgr::game, "127.0.0.1", full.Port());
    Frame(0.1f);
    engine::DestroyNow(*net);  // as when the world ends
    Frame();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8));
}
