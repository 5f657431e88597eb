/*
 * Serves HTTP/1.1 on a local port, with one thread that accepts connections and one more for each
 * connection. A connection's thread gathers bytes in `unread`, cuts one request out of them, calls
 * the handler and sends the answer with the delays, silences and cuts it asks for; then it turns
 * to the next request of the same connection. `lock` guards the list of clients and the stop flag,
 * `handlerLock` only the call of the handler, so that a slow answer doesn't hold up the other
 * connections. Stopping closes the sockets, wakes the sleepers and joins the threads before their
 * shared state goes away.
 */
#include "engine/io/HttpServer.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <condition_variable>
#include <list>
#include <mutex>
#include <thread>

#include "engine/io/Files.h"
#include "engine/io/Tcp.h"
#include "engine/text/Words.h"

namespace engine {

namespace {

// Tested before each further read, so a head can exceed it by one piece of 16384 bytes.
constexpr size_t mostHeadBytes = 65536;
constexpr size_t mostBodyBytes = size_t{64} << 20;
constexpr float patience = 30;  // seconds for which a silent client is kept

// from_chars leaves its target alone when there is no number or one too large, so `otherwise`
// comes back. What follows the number is ignored: "0-99" gives 0, and "-500" gives -500.
int64_t Number(std::string_view text, int64_t otherwise) {
    std::from_chars(text.data(), text.data() + text.size(), otherwise);
    return otherwise;
}

// Turns "%20" into a blank. A percent sign without two hexadecimal digits behind it stays as it
// is: for "%4z" from_chars stops after one digit, short of `digits + 2`.
std::string Decoded(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned value = 0;
        const char* digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, value, 16).ptr == digits + 2) {
            plain += static_cast<char>(value);
            i += 2;
        } else {
            plain += text[i];
        }
    }
    return plain;
}

const char* Reason(int status) {
    switch (status) {
        case 200:
            return "OK";
        case 206:
            return "Partial Content";
        case 404:
            return "Not Found";
        case 416:
            return "Range Not Satisfiable";
        default:
            return "Answer";
    }
}

}  // namespace

struct HttpServer::Parts {
    struct Client {
        std::unique_ptr<TcpSocket> socket;
        std::string unread;
        // Set as the last act of the client's thread, which tells AcceptAll that it can be joined
        // without a long wait.
        std::atomic<bool> gone = false;
        std::thread thread;
    };

    Parts(Handler call, int port) : handler(std::move(call)), listener(port), acceptor([this] { AcceptAll(); }) {}

    void AcceptAll() {
        while (auto socket = listener.Accept()) {
            std::lock_guard guard(lock);
            // Ended connections are cleared away when the next one comes. Joining under the lock
            // is harmless, since a thread that has set `gone` doesn't take the lock again.
            clients.remove_if([](Client& client) {
                bool gone = client.gone;
                if (gone) client.thread.join();
                return gone;
            });
            if (stopped) return;
            // A list keeps its elements in place, so the thread can hold this reference while
            // other clients come and go.
            Client& client = clients.emplace_back();
            client.socket = std::move(socket);
            client.socket->SetNoDelay(true);  // head and body are sent apart
            client.thread = std::thread([this, &client] {
                try {
                    while (Serve(client)) {
                    }
                } catch (const SocketError&) {
                    // The client went away, or the server stops.
                }
                client.socket->Close();
                client.gone = true;
            });
        }
    }

    // The order matters: once the listener is closed and the acceptor joined, the list can't grow,
    // so no client is missed. A second call finds nothing left to join. A handler must not call
    // this, because its own thread would be among those waited for.
    void Stop() {
        listener.Close();
        if (acceptor.joinable()) acceptor.join();
        {
            std::lock_guard guard(lock);
            stopped = true;
            for (Client& client : clients) client.socket->Close();
        }
        wake.notify_all();
        // Joined without the lock, which a thread needs to get out of Sleep.
        for (Client& client : clients)
            if (client.thread.joinable()) client.thread.join();
        clients.clear();
    }

    /// Returns at once when the server stops.
    void Sleep(double seconds) {
        std::unique_lock guard(lock);
        wake.wait_for(guard, std::chrono::duration<double>(seconds), [this] { return stopped; });
    }

    // False when nothing came within `patience` or the count is zero; Serve then gives the
    // connection up.
    static bool Receive(Client& client) {
        uint8_t piece[16384];
        auto count = client.socket->Receive(piece, patience);
        if (!count || *count == 0) return false;
        client.unread += AsText({piece, *count});
        return true;
    }

    /// Answers one request. False when the connection ends.
    bool Serve(Client& client) {
        size_t headEnd = 0;
        while ((headEnd = client.unread.find("\r\n\r\n")) == std::string::npos)
            if (client.unread.size() > mostHeadBytes || !Receive(client)) return false;
        // ParseHead copies what it keeps, so `unread` may be cut afterwards. A missing or negative
        // length counts as 0.
        HttpServerRequest request = ParseHead(std::string_view(client.unread).substr(0, headEnd));
        auto length = static_cast<size_t>(std::max<int64_t>(Number(request.Header("Content-Length"), 0), 0));
        if (length > mostBodyBytes) return false;
        client.unread.erase(0, headEnd + 4);
        while (client.unread.size() < length)
            if (!Receive(client)) return false;
        request.body.assign(client.unread.begin(), client.unread.begin() + static_cast<std::ptrdiff_t>(length));
        // What is left belongs to the next request, which a client may send without waiting for
        // this answer.
        client.unread.erase(0, length);

        HttpAnswer answer;
        try {
            // One lock for all connections, so handler calls never overlap. It is released before
            // Send, which may take long.
            std::lock_guard guard(handlerLock);
            answer = handler(request);
        } catch (const std::exception& e) {
            std::string_view what = e.what();
            answer = {.status = 500, .body = Bytes(what.begin(), what.end())};
        }
        return Send(client, request, answer) && !SameIgnoringCase(request.Header("Connection"), "close");
    }

    // "GET /a%20b?x=1 HTTP/1.1" gives the method "GET", the path "a b" and the query "x=1". The
    // min calls turn "not found" into the end of the text, so that a broken line gives empty parts
    // instead of an exception from substr.
    static HttpServerRequest ParseHead(std::string_view head) {
        HttpServerRequest request;
        size_t lineEnd = std::min(head.find("\r\n"), head.size());
        std::string_view first = head.substr(0, lineEnd);
        size_t space = std::min(first.find(' '), first.size());
        request.method = first.substr(0, space);
        std::string_view target = first.substr(std::min(space + 1, first.size()));
        target = target.substr(0, target.find(' '));
        if (target.starts_with('/')) target.remove_prefix(1);
        // Split before decoding, so that a "%3F" within the path doesn't begin a query.
        size_t mark = std::min(target.find('?'), target.size());
        request.path = Decoded(target.substr(0, mark));
        request.query = target.substr(std::min(mark + 1, target.size()));
        while (lineEnd < head.size()) {
            size_t start = lineEnd + 2;
            lineEnd = std::min(head.find("\r\n", start), head.size());
            std::string_view line = head.substr(start, lineEnd - start);
            size_t colon = line.find(':');
            if (colon == std::string_view::npos) continue;
            size_t value = std::min(line.find_first_not_of(" \t", colon + 1), line.size());
            request.headers.emplace_back(line.substr(0, colon), line.substr(value));
        }
        return request;
    }

    /// Cuts the body to the range that was asked for, and tells of it in the head.
    static void ApplyRange(const HttpServerRequest& request, HttpAnswer& answer) {
        std::string range = request.Header("Range");
        if (!answer.ranges || answer.status != 200 || !range.starts_with("bytes=")) return;
        auto size = static_cast<int64_t>(answer.body.size());
        // Of 1000 bytes, "bytes=0-99" gives 0 to 99, and "bytes=200-" gives 200 to 999, since no
        // number follows the dash.
        size_t dash = range.find('-');
        int64_t from = Number(std::string_view(range).substr(6), 0);
        int64_t to = dash == std::string::npos ? size - 1 : Number(std::string_view(range).substr(dash + 1), size - 1);
        // "-500" asks for the last 500 bytes.
        if (from < 0) from = std::max<int64_t>(size + from, 0), to = size;
        // An end beyond the body is cut back. A start beyond it, or an empty body, where `to`
        // becomes -1, leaves nothing to send and leads to 416.
        to = std::min(to, size - 1);
        if (from > to) {
            answer.status = 416;
            answer.body.clear();
            answer.headers.push_back("Content-Range: bytes */" + std::to_string(size));
            return;
        }
        answer.status = 206;
        answer.headers.push_back("Content-Range: bytes " + std::to_string(from) + "-" + std::to_string(to) + "/" +
                                 std::to_string(size));
        // The tail goes first, while `from` still counts from the old beginning.
        answer.body.erase(answer.body.begin() + static_cast<std::ptrdiff_t>(to + 1), answer.body.end());
        answer.body.erase(answer.body.begin(), answer.body.begin() + static_cast<std::ptrdiff_t>(from));
    }

    bool Send(Client& client, const HttpServerRequest& request, HttpAnswer& answer) {
        if (answer.delay > 0) Sleep(static_cast<double>(answer.delay));
        ApplyRange(request, answer);
        std::string head = "HTTP/1.1 " + std::to_string(answer.status) + " " + Reason(answer.status) + "\r\n";
        for (const std::string& header : answer.headers) head += header + "\r\n";
        // Told before stopAfter or cutAfter take effect: with 1000 bytes and cutAfter 300 the
        // client expects 1000 and can notice that 700 are missing.
        head += answer.tellsLength ? "Content-Length: " + std::to_string(answer.body.size()) : "Connection: close";
        client.socket->Send(AsBytes(head + "\r\n\r\n"), patience);
        if (request.method == "HEAD") return true;

        int64_t end = static_cast<int64_t>(answer.body.size());
        if (answer.stopAfter >= 0) end = std::min(end, answer.stopAfter);
        if (answer.cutAfter >= 0) end = std::min(end, answer.cutAfter);
        // A slow answer comes in twenty pieces a second.
        int64_t pieceSize = answer.bytesPerSecond > 0 ? std::max(answer.bytesPerSecond / 20, 1) : end;
        for (int64_t sent = 0; sent < end; sent += pieceSize) {
            if (sent > 0) Sleep(static_cast<double>(pieceSize) / answer.bytesPerSecond);
            auto count = static_cast<size_t>(std::min(pieceSize, end - sent));
            client.socket->Send(ByteView(answer.body).subspan(static_cast<size_t>(sent), count), patience);
        }
        // Until the client gives up, however long that takes.
        for (uint8_t more; answer.stopAfter >= 0 && !client.socket->Receive({&more, 1}, patience);) {
        }
        // False makes the client's thread close the connection, which is what ends a body of
        // untold length and what cuts one short.
        return answer.tellsLength && answer.stopAfter < 0 && answer.cutAfter < 0;
    }

    Handler handler;
    std::mutex handlerLock;
    std::mutex lock;
    std::condition_variable wake;
    std::list<Client> clients;  // guarded by lock
    bool stopped = false;       // guarded by lock
    TcpListener listener;
    // Must stay the last member: its thread uses the others from its first moment, and members are
    // built in the order of their declaration.
    std::thread acceptor;
};

// Of several headers with the same name the first one counts.
std::string HttpServerRequest::Header(std::string_view name) const {
    for (auto& [key, value] : headers)
        if (SameIgnoringCase(key, name)) return value;
    return {};
}

HttpAnswer AnswerFile(const std::string& folder, const std::string& path) {
    auto bytes = files::IsInside(path) ? files::Read(folder + "/" + path) : std::nullopt;
    return bytes ? HttpAnswer{.body = std::move(*bytes)} : HttpAnswer{.status = 404};
}

HttpServer::HttpServer(Handler handler, int port) : m_parts(std::make_unique<Parts>(std::move(handler), port)) {}
// The threads hold pointers into Parts, so they have to end before it is freed.
HttpServer::~HttpServer() { Stop(); }

int HttpServer::Port() const { return m_parts->listener.Port(); }

// The path goes in as it is: a blank or "?" that belongs to a file's name must already be encoded.
std::string HttpServer::Url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(Port()) + "/" + path;
}

void HttpServer::Stop() { m_parts->Stop(); }

}  // namespace engine
