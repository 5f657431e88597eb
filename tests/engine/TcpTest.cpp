/*
 * Connects real sockets on the local machine to check transfers, time limits, error codes and
 * closing from another thread. Link makes a connected pair through a listener of its own. CodeOf
 * turns a SocketError into its number, with 0 for success, and CodeWhenClosed runs a call on a
 * second thread so that the socket can be closed under it.
 */
#include "engine/io/Tcp.h"

#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <thread>

using namespace engine;

namespace {

/// Both ends of one link.
struct Link {
    // Accept waits on a thread of its own while this one connects. Its result is fetched before
    // the listener goes out of scope; the two sockets live on without it.
    Link() {
        TcpListener listener;
        auto accepted = std::async(std::launch::async, [&] { return listener.Accept(); });
        client.Connect("127.0.0.1", listener.Port(), 5);
        server = accepted.get();
    }
    TcpSocket client;
    std::unique_ptr<TcpSocket> server;
};

template <class Call>
int CodeOf(Call&& call) {
    try {
        call();
    } catch (const SocketError& e) {
        return e.code;
    }
    return 0;
}

double Seconds(const std::function<void()>& call) {
    auto start = std::chrono::steady_clock::now();
    call();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Runs the call on a thread of its own and closes the socket while it waits.
int CodeWhenClosed(TcpSocket& socket, const std::function<void()>& call) {
    auto code = std::async(std::launch::async, [&] { return CodeOf(call); });
    // Gives the call time to reach its wait. The get() below then waits for the thread, so the
    // references it uses stay valid.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    socket.Close();
    return code.get();
}

}  // namespace

TEST(TcpTest, BytesTravelBothWaysUntilOneSideEnds) {
    Link link;
    EXPECT_TRUE(link.client.IsConnected());
    // More than the system's buffers hold.
    Bytes sent(3000000, 7);
    // Sending waits until the other side has read enough, so on one thread it would hold up the
    // very reading it needs.
    std::thread sender([&] { link.client.Send(sent, 5); });
    Bytes received, piece(100000);
    while (received.size() < sent.size()) {
        auto count = link.server->Receive(piece, 5);
        ASSERT_TRUE(count && *count > 0);
        received.insert(received.end(), piece.begin(), piece.begin() + static_cast<std::ptrdiff_t>(*count));
    }
    sender.join();
    EXPECT_EQ(received, sent);

    // Receive tells three outcomes apart: no value when the time is up, 0 when the other side has
    // ended, otherwise the number of bytes.
    EXPECT_EQ(link.client.Receive(piece, 0.01f), std::nullopt);
    link.server->Close();
    EXPECT_EQ(link.client.Receive(piece, 5), 0u);
    EXPECT_FALSE(link.client.IsConnected());
}

TEST(TcpTest, AReaderThatTakesNothingTimesTheSenderOut) {
    Link link;
    EXPECT_EQ(CodeOf([&] { link.client.Send(Bytes(50000000), 0.05f); }), ETIMEDOUT);
}

TEST(TcpTest, ConnectingFailsWithItsReason) {
    // The listener is a temporary and gone at the end of this statement, which leaves a port that
    // was free a moment ago.
    int port = TcpListener().Port();  // nobody listens there any more
    EXPECT_EQ(CodeOf([&] { TcpSocket().Connect("127.0.0.1", port, 5); }), ECONNREFUSED);
    EXPECT_EQ(CodeOf([&] { TcpSocket().Connect("no.address", port, 5); }), EADDRNOTAVAIL);
    // Ports end at 65535; a higher one gets the same code as a host that can't be found.
    EXPECT_EQ(CodeOf([&] { TcpSocket().Connect("127.0.0.1", 123456, 5); }), EADDRNOTAVAIL);
    TcpListener taken;
    EXPECT_EQ(CodeOf([&] { TcpListener(taken.Port()); }), EADDRINUSE);
}

TEST(TcpTest, ClosingEndsWhateverWaits) {
    // A link for each: a sender whose other end is closed doesn't wait.
    Link silent, unread;
    Bytes piece(10), much(50000000);
    // The waits inside allow 30 seconds each, so a total below 10 shows that closing cut them
    // short.
    double seconds = Seconds([&] {
        EXPECT_EQ(CodeWhenClosed(silent.client, [&] { silent.client.Receive(piece, 30); }), ECANCELED);
        EXPECT_EQ(CodeWhenClosed(unread.client, [&] { unread.client.Send(much, 30); }), ECANCELED);

        // A full queue leaves further clients waiting for their connection.
        TcpListener listener(0, 0);
        std::vector<std::unique_ptr<TcpSocket>> queue;
        int code = 0;
        // The vector keeps the connected sockets open, so they hold their places. How many fit is
        // up to the system, hence the loop to the first time-out, with 20 as its limit.
        while (code == 0 && queue.size() < 20) {
            queue.push_back(std::make_unique<TcpSocket>());
            code = CodeOf([&] { queue.back()->Connect("127.0.0.1", listener.Port(), 0.05f); });
        }
        EXPECT_EQ(code, ETIMEDOUT);
        TcpSocket last;
        EXPECT_EQ(CodeWhenClosed(last, [&] { last.Connect("127.0.0.1", listener.Port(), 30); }), ECANCELED);
        std::thread closer([&] { listener.Close(); });
        // Takes what is still queued and ends with the null that Accept gives once the listener is
        // closed.
        while (listener.Accept()) {
        }
        closer.join();
    });
    EXPECT_LT(seconds, 10);
    TcpSocket closed;
    // Closing is final: a later Connect is cancelled and doesn't open the socket again.
    closed.Close();
    EXPECT_EQ(CodeOf([&] { closed.Connect("127.0.0.1", 1, 5); }), ECANCELED);
}

TEST(TcpTest, HostsAreFound) {
    EXPECT_EQ(ResolveHost("127.0.0.1"), std::vector<std::string>{"127.0.0.1"});
    EXPECT_TRUE(ResolveHost("no..host").empty());
}
