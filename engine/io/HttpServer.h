#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/io/Bytes.h"

namespace engine {

struct HttpServerRequest {
    std::string method;
    std::string path;   // decoded, without the slash in front
    std::string query;  // as sent, without the "?"
    std::vector<std::pair<std::string, std::string>> headers;
    Bytes body;

    /// Empty without one; the case of the name doesn't matter.
    std::string Header(std::string_view name) const;
};

/// An answer, and how the server misbehaves while it gives it.
struct HttpAnswer {
    int status = 200;
    Bytes body;
    std::vector<std::string> headers;  // "Name: value"

    bool ranges = true;       // serves the part of the body that was asked for
    bool tellsLength = true;  // false: the body ends with the connection
    float delay = 0;          // seconds before the first byte
    int bytesPerSecond = 0;   // 0: as fast as it goes
    int64_t stopAfter = -1;   // falls silent after so many bytes of the body, with the connection open
    int64_t cutAfter = -1;    // closes the connection after so many bytes of the body
};

/// The file at `path` below the folder, or an answer 404.
HttpAnswer AnswerFile(const std::string& folder, const std::string& path);

/// A small HTTP server on 127.0.0.1 with threads of its own, for the demo servers and the tests.
///
///     HttpServer server([&](const HttpServerRequest& request) { return AnswerFile(folder, request.path); });
///     StartHttp({.url = server.Url("Version.txt")});
class HttpServer {
public:
    /// Called on the server's threads, one call at a time.
    using Handler = std::function<HttpAnswer(const HttpServerRequest& request)>;

    /// Port 0 picks a free one. Throws SocketError when the port is taken.
    explicit HttpServer(Handler handler, int port = 0);
    ~HttpServer();

    int Port() const;
    /// "http://127.0.0.1:port/" and the path.
    std::string Url(const std::string& path = {}) const;
    /// Ends all connections; from now on new ones are refused.
    void Stop();

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

}  // namespace engine
