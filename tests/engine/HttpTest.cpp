/*
 * Runs the HTTP client against small servers on the same machine that answer wrongly, slowly or
 * not at all on demand. StartHttp gives a load that becomes done while the world runs its frames;
 * FetchHttp waits on the calling thread and needs no frames. Most tests put an answer under a path
 * in the fixture's map, ask for it with Get() and check the result, which counts as false after an
 * error. Others write raw bytes to a socket to test the server itself or the end of a connection.
 */
#include "engine/io/Http.h"

#include <gtest/gtest.h>

#include <future>
#include <map>
#include <thread>

#include "engine/io/HttpServer.h"
#include "engine/io/Tcp.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

// Byte number i is the digit i % 10, so a piece of the body shows where it was taken from.
Bytes Digits(size_t size) {
    Bytes bytes(size);
    for (size_t i = 0; i < size; ++i) bytes[i] = static_cast<uint8_t>('0' + i % 10);
    return bytes;
}

class HttpTest : public testing::Test, public TestWorld {
protected:
    /// What the server answers, by path.
    std::map<std::string, HttpAnswer> answers{{"digits", {.body = Digits(1000)}}};
    // Declared after the answers because its handler reads them: members are destroyed in reverse
    // order, so the server goes first. A path without an entry gets a 404 that has a body, too.
    HttpServer server{[this](const HttpServerRequest& request) {
        auto found = answers.find(request.path);
        return found == answers.end() ? HttpAnswer{.status = 404, .body = Digits(10)} : found->second;
    }};

    HttpResult Get(HttpRequest request) {
        auto load = StartHttp(std::move(request));
        // Even a request that is refused at once must not be done before the caller has the load
        // in hand; its end is seen only later.
        EXPECT_FALSE(load->IsDone());
        EXPECT_TRUE(WaitUntil([&] { return load->IsDone(); }));
        return load->Result();
    }
};

}  // namespace

TEST_F(HttpTest, ARoutineWaitsForItsText) {
    struct Reader : Component {
        std::string text;
        // The address is taken by value, because the routine goes on after its caller's temporary
        // string is gone.
        Routine Read(std::string url) {
            auto load = StartHttp({.url = url});
            co_await EndOf(load);
            text = load->Result().Text();
        }
    };
    auto& reader = SceneObject::Create("reader").Add<Reader>();
    reader.StartRoutine(reader.Read(server.Url("digits")));
    EXPECT_TRUE(WaitUntil([&] { return !reader.text.empty(); }));
    EXPECT_EQ(reader.text, AsText(Digits(1000)));
}

TEST_F(HttpTest, AnAnswerThatIsThereTakesOneFrame) {
    // Opens the connection beforehand, so the loop doesn't measure the time for connecting.
    Get({.url = server.Url("digits")});  // connects
    for (int i = 0; i < 5; ++i) {
        auto load = StartHttp({.url = server.Url("digits")});
        // Gives the answer time to arrive while no frame runs. The single frame after it must be
        // enough to finish the load.
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        Frame();
        EXPECT_TRUE(load->IsDone());
    }
}

TEST_F(HttpTest, RangesGiveTheAskedBytesFromAnyServer) {
    // This server ignores ranges and sends all 1000 bytes, so the client has to cut out the asked
    // part itself.
    answers["whole"] = {.body = Digits(1000), .ranges = false};
    for (const char* path : {"digits", "whole"}) {
        EXPECT_EQ(Get({.url = server.Url(path), .from = 995}).Text(), "56789") << path;
        EXPECT_EQ(Get({.url = server.Url(path), .from = 3, .count = 4}).Text(), "3456") << path;
        EXPECT_EQ(Get({.url = server.Url(path), .count = 2}).Text(), "01") << path;
    }
    // The last byte is number 999, so a range from 1000 has nothing to give and is an error, not
    // an empty success.
    HttpResult beyond = Get({.url = server.Url("digits"), .from = 1000});
    EXPECT_EQ(beyond.status, 416);
    EXPECT_FALSE(beyond);
}

TEST_F(HttpTest, OffsetsBeyond4GiB) {
    HttpServer far([](const HttpServerRequest& request) {
        // Sends the Range header back as the body, so the test can read which offset was really
        // asked for. 5000000000 doesn't fit into 32 bits.
        std::string range = request.Header("range");
        return HttpAnswer{.status = 206,
                          .body = Bytes(range.begin(), range.end()),
                          .headers = {"Content-Range: bytes 5000000000-5000000017/5000000018"}};
    });
    EXPECT_EQ(Get({.url = far.Url(), .from = 5'000'000'000}).Text(), "bytes=5000000000-");
    // The server still says that its data starts at 5000000000, one byte later than asked. Such
    // data would end up in the wrong place, so it is refused.
    EXPECT_EQ(Get({.url = far.Url(), .from = 4'999'999'999}).error, "The server gave another range");
}

TEST_F(HttpTest, NoFileHasAnAddress) {
    files::WriteText(dataFolder.Path("diary.txt"), "private");
    const HttpRequest request{.url = "file://" + dataFolder.Path("diary.txt")};
    EXPECT_FALSE(Get(request));
    EXPECT_FALSE(FetchHttp(request));
}

TEST_F(HttpTest, ScriptsAndRedirectionsLeaveTheDevicesOwnNetworkAlone) {
    HttpServer other([](const HttpServerRequest&) { return HttpAnswer{.body = Digits(3)}; });
    answers["elsewhere"] = {.status = 302, .headers = {"Location: " + other.Url("router")}};
    const std::string home = server.Url("heads/");
    // Leaves an open connection behind; the next request must be refused although it could simply
    // use that one.
    EXPECT_TRUE(Get({.url = other.Url("router")}));  // its connection stays open
    EXPECT_FALSE(Get({.url = other.Url("router"), .home = home}));
    // The first address is allowed, but the redirection leads to another server on the local
    // network. It is refused with a home and, in the next line, without one.
    EXPECT_FALSE(Get({.url = server.Url("elsewhere"), .home = home}));
    EXPECT_FALSE(Get({.url = server.Url("elsewhere")}));
    EXPECT_TRUE(Get({.url = server.Url("digits"), .home = home}));
    // The same host and port with "https" in place of "http": a home that was reached securely
    // isn't matched by a plain connection.
    const std::string proven = "https" + home.substr(std::string("http").size());
    EXPECT_FALSE(Get({.url = server.Url("digits"), .home = proven})) << "whoever has its name now proves nothing";

    // Loopback, private, link-local, shared and multicast ranges, also when an IPv4 address is
    // wrapped into an IPv6 one. What isn't a numeric address counts as not on the internet.
    for (const char* address : {"127.0.0.1", "10.1.2.3", "172.16.0.1", "172.31.255.1", "192.168.1.1", "169.254.1.1",
                                "100.64.0.1", "0.0.0.0", "224.0.0.251", "::1", "::", "fe80::1", "fd00::1", "ff02::1",
                                "::ffff:192.168.1.1", "64:ff9b::192.168.1.1", "", "router"})
        EXPECT_FALSE(IsOnInternet(address)) << address;
    // Several lie just outside the ranges above: 172.32 follows 172.31, 100.128 follows the shared
    // range, and 223 comes before multicast.
    for (const char* address :
         {"8.8.8.8", "172.32.0.1", "192.167.1.1", "100.128.0.1", "223.1.1.1", "2001:db8::1", "64:ff9b::8.8.8.8"})
        EXPECT_TRUE(IsOnInternet(address)) << address;
}

TEST_F(HttpTest, ProgressMovesWhileASlowBodyArrives) {
    for (bool tellsLength : {true, false}) {
        // 100000 bytes at 1000000 a second take about a tenth of a second, long enough for several
        // frames.
        answers["slow"] = {.body = Digits(100000), .tellsLength = tellsLength, .bytesPerSecond = 1000000};
        auto load = StartHttp({.url = server.Url("slow")});
        int moves = 0;
        float last = 0;
        EXPECT_TRUE(WaitUntil([&] {
            EXPECT_GE(load->Progress(), last);
            // Counts the steps before the end. At least one is needed even if the server doesn't
            // tell the length, and progress must not fall back.
            moves += load->Progress() > last && load->Progress() < 1;
            last = load->Progress();
            return load->IsDone();
        }));
        EXPECT_EQ(load->Result().bytes.size(), 100000u);
        EXPECT_EQ(last, 1);
        EXPECT_GE(moves, 1);
    }
}

TEST_F(HttpTest, WhatGoesWrongIsToldAsAnError) {
    // "stops" falls silent after 500 bytes with the connection open, while "cut" closes it there.
    // "silent" would wait 60 seconds before it answers.
    answers["stops"] = {.body = Digits(1000), .stopAfter = 500};
    answers["silent"] = {.body = Digits(1000), .delay = 60};
    answers["cut"] = {.body = Digits(1000), .cutAfter = 500};
    answers["moved"] = {.status = 302, .headers = {"Location: " + server.Url("digits")}};
    answers["sly"] = {.status = 302, .headers = {"Location: file:///etc/passwd"}};
    for (const char* path : {"stops", "silent"}) {
        HttpResult result = Get({.url = server.Url(path), .stallTimeout = 0.1f});
        EXPECT_EQ(result.error, "No data came for too long");
        EXPECT_TRUE(result.stalled);
    }
    // A closed connection is an error but not a stall, so callers can tell the two apart.
    EXPECT_FALSE(Get({.url = server.Url("cut")}).stalled);
    // Here the limit is on the whole request, not on the pause between two pieces of data.
    EXPECT_FALSE(Get({.url = server.Url("stops"), .timeout = 0.1f}));
    EXPECT_FALSE(Get({.url = server.Url("cut")}));
    HttpResult missing = Get({.url = server.Url("missing")});
    EXPECT_EQ(missing.status, 404);
    EXPECT_FALSE(missing);
    // The 404 came with ten bytes, which aren't handed on, so an error page can't be taken for the
    // file.
    EXPECT_TRUE(missing.bytes.empty());
    // The limit is one byte below the size of the body.
    EXPECT_EQ(Get({.url = server.Url("digits"), .most = 999}).error, "The answer is larger than allowed");
    EXPECT_EQ(Get({.url = server.Url("moved")}).bytes.size(), 1000u);
    EXPECT_FALSE(Get({.url = server.Url("sly")}));
    EXPECT_FALSE(Get({.url = "nonsense://x"}));
    server.Stop();
    HttpResult refused = Get({.url = server.Url("digits")});
    // Status 0 means that no server answered, unlike the 404 above.
    EXPECT_EQ(refused.status, 0);
    EXPECT_FALSE(refused);
}

TEST_F(HttpTest, AFormIsPostedInParts) {
    // Sends back the method, one header and the raw body, so the form can be checked as it went
    // over the wire.
    HttpServer echo([](const HttpServerRequest& request) {
        std::string text = request.method + " " + request.Header("X-Role") + "\n" + std::string(AsText(request.body));
        return HttpAnswer{.body = Bytes(text.begin(), text.end())};
    });
    Bytes picture = Digits(100000);
    std::string text = Get({.url = echo.Url(),
                            .headers = {"X-Role: 7", "X-Evil: a\r\nX-Other: b"},
                            .form = {{"file", picture, "42.png", "image/png"}, {"note", Digits(3), "", ""}}})
                           .Text();
    EXPECT_TRUE(text.starts_with("POST 7\n")) << text.substr(0, 100);
    // A part without a file name and type has neither in its header: the blank line follows its
    // name directly. The picture of 100000 bytes must arrive whole.
    for (std::string part :
         {"name=\"file\"; filename=\"42.png\"\r\nContent-Type: image/png\r\n\r\n" + std::string(AsText(picture)),
          std::string("name=\"note\"\r\n\r\n012\r\n")})
        EXPECT_NE(text.find(part), std::string::npos) << part.substr(0, 100);
}

TEST_F(HttpTest, ARequestThatNobodyHoldsEnds) {
    TcpListener listener;
    // Runs on its own thread because accepting and receiving block, while the test has to run
    // frames.
    auto ended = std::async(std::launch::async, [&] {
        auto client = listener.Accept();
        Bytes piece(10000);
        client->Receive(piece, 5);
        // Promises ten bytes and sends three, so the load has begun but can't finish by itself.
        client->Send(AsBytes("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n123"), 5);
        // Receiving 0 bytes means that the other side closed the connection; when the time runs
        // out there is no number, and the comparison is false.
        return client->Receive(piece, 5) == 0u;
    });
    auto load = StartHttp({.url = "http://127.0.0.1:" + std::to_string(listener.Port())});
    EXPECT_TRUE(WaitUntil([&] { return load->Progress() > 0; }));
    // Gives up the only pointer to the load. The next frame has to close the connection instead of
    // waiting for the other seven bytes.
    load.reset();
    Frame();
    EXPECT_TRUE(ended.get());
}

TEST_F(HttpTest, TheServerAnswersWhateverItIsAsked) {
    // "-4" asks for the last four bytes, and "-4000" for more than there are, which gives the
    // whole. A range that ends before it starts is refused, and an empty one is ignored. "%64" is
    // the letter d, so that path is "digits" as well.
    for (auto [request, answer] : {std::pair{"GET /digits HTTP/1.1\r\nrange: bytes=-4", "206 Partial Content"},
                                   {"GET /digits HTTP/1.1\r\nRange: bytes=-4000", "bytes 0-999/1000"},
                                   {"GET /digits HTTP/1.1\r\nRange: bytes=9-5", "416 Range"},
                                   {"GET /digits HTTP/1.1\r\nRange: bytes=", "bytes 0-999/1000"},
                                   {"GET /%64igits?x=%", "200 OK"},
                                   {"GET %2", "404"},
                                   {"\r\n:::", "404"}}) {
        TcpSocket socket;
        socket.Connect("127.0.0.1", server.Port(), 5);
        socket.Send(AsBytes(request + std::string("\r\n\r\n")), 5);
        Bytes head(4000);
        // If nothing comes, the count is 0 and the search below fails with the request's text.
        size_t count = socket.Receive(head, 5).value_or(0);
        EXPECT_NE(AsText(ByteView(head).first(count)).find(answer), std::string::npos) << request;
    }
}

TEST(HttpWorldTest, ALoadOutlivesItsWorldAsAnError) {
    HttpServer server([](const HttpServerRequest&) { return HttpAnswer{.delay = 60}; });
    std::shared_ptr<HttpLoad> load;
    {
        // The world lives only in this block, while the server and the load are outside it. Its
        // end must finish the load with an error instead of waiting 60 seconds for the answer.
        TestWorld world;
        load = StartHttp({.url = server.Url()});
        world.Frame();
    }
    EXPECT_TRUE(load->IsDone());
    EXPECT_FALSE(load->Result());
}

TEST_F(HttpTest, WorkersFetchInPiecesAndCanBeStopped) {
    answers["stops"] = {.body = Digits(1000), .stopAfter = 500};
    std::vector<std::thread> workers;
    for (int i = 0; i < 4; ++i)
        workers.emplace_back([&] {
            std::string text;
            // Returning true asks for the next piece; the call further down returns false, which
            // ends the fetch as a failure.
            auto add = [&](ByteView piece) {
                text += AsText(piece);
                return true;
            };
            for (int round = 0; round < 3; ++round)
                EXPECT_TRUE(FetchHttp({.url = server.Url("digits"), .from = 990}, add));
            // Three rounds add the bytes 990 to 999, which are "0123456789" each time.
            EXPECT_EQ(text, "012345678901234567890123456789");
            EXPECT_EQ(FetchHttp({.url = server.Url("digits")}).bytes.size(), 1000u);
            EXPECT_FALSE(FetchHttp({.url = server.Url("digits")}, [](ByteView) { return false; }));
            // The receiver throws if it is called at all: the body of a 404 must not reach it.
            EXPECT_FALSE(FetchHttp({.url = server.Url("missing")},
                                   [](ByteView) -> bool { throw std::logic_error("an error page"); }));
        });
    for (auto& worker : workers) worker.join();

    std::stop_source stop;
    std::thread stopper([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        stop.request_stop();
    });
    auto start = std::chrono::steady_clock::now();
    // The server has fallen silent after 500 bytes, so the fetch is waiting when the other thread
    // asks it to stop. The limit of 5 seconds below shows that the request to stop ended it.
    EXPECT_EQ(FetchHttp({.url = server.Url("stops")}, {}, stop.get_token()).error, "Stopped");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
    stopper.join();
}
