#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#include "engine/core/Routine.h"
#include "engine/io/Bytes.h"

namespace engine {

struct HttpFormField {
    std::string name;
    Bytes bytes;
    std::string fileName;     // none: an ordinary field
    std::string contentType;  // "image/png"
};

struct HttpRequest {
    std::string url;  // http:// or https://. It may come from a script: no file has an address
    /// Byte range: from that offset on, so many bytes; -1 is all that follow. A server that knows no ranges costs time,
    /// but gives the same bytes.
    int64_t from = 0;
    int64_t count = -1;
    float timeout = 0;                 // seconds for all of it; 0: none
    float stallTimeout = 30;           // seconds in which no byte comes, connecting included; 0: none
    std::vector<std::string> headers;  // "Name: value"
    std::vector<HttpFormField> form;   // any: a multipart POST instead of a GET
    size_t most = size_t{1} << 30;     // bytes; a larger answer fails
    /// Of the device's own network the request reaches no host but this one, neither the router nor other programs.
    /// For an address out of a script it is the game's own server; without it, the one that `url` names, so that only
    /// redirections are held back.
    std::optional<std::string> home;
};

struct HttpResult {
    std::string error;     // empty when all went well; answers from status 400 on are errors
    int status = 0;        // 0 without an answer, and for files
    bool stalled = false;  // ended because no byte came for too long
    Bytes bytes;

    explicit operator bool() const { return error.empty(); }
    std::string Text() const { return std::string(AsText(bytes)); }
};

/// A request under way, for the main thread: it changes only between frames, and ends when nobody holds it any more.
///
///     auto load = StartHttp({.url = address, .timeout = 30});
///     co_await EndOf(load);
///     if (load->Result()) Use(load->Result().Text());
class HttpLoad {
public:
    bool IsDone() const { return m_done; }
    /// 0 to 1; moves while bytes arrive, also when their number isn't known.
    float Progress() const { return m_progress; }
    /// Empty until it is done.
    const HttpResult& Result() const { return m_result; }

private:
    friend class HttpModule;
    bool m_done = false;
    float m_progress = 0;
    HttpResult m_result;
};

/// Never done inside this call.
std::shared_ptr<HttpLoad> StartHttp(HttpRequest request);

inline auto EndOf(std::shared_ptr<HttpLoad> load) {
    return RoutineWait{[load = std::move(load)] { return load->IsDone(); }};
}

/// Takes the body in pieces as it arrives; false ends the request.
using HttpSink = std::function<bool(ByteView piece)>;

/// Blocks, for worker threads: returns when the request has ended, or soon after `stop` was requested. With a sink the
/// result has no bytes. A thread's requests to one server share a connection.
HttpResult FetchHttp(const HttpRequest& request, const HttpSink& sink = {}, std::stop_token stop = {});

/// The host that a request to that address goes to, with a port where one is named; empty for what is no address.
std::string HostOf(const std::string& url);
/// False for addresses of the device itself and of the network around it, and for what is none.
bool IsOnInternet(const std::string& address);

}  // namespace engine
