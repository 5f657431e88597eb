#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "engine/io/HttpServer.h"

namespace demo {

/// Serves a published folder as the content server does, and misbehaves when it is told to. Players' head pictures are
/// posted to "heads/" and served from there, for as long as the game server knows the players: until the end.
class ContentServer {
public:
    /// Changes an answer before it is given: `answer.cutAfter = 1000` and the like.
    using Fault = std::function<void(engine::HttpAnswer& answer)>;

    explicit ContentServer(std::string folder, int port = 0);

    /// Ends with a slash: the client's setting "RootUrl".
    std::string Url() const { return m_server.Url(); }
    /// From now on, for the next so many requests whose path holds the text; -1 for all.
    void Disturb(const std::string& path, Fault fault, int requests = -1);
    void Behave();
    void Stop() { m_server.Stop(); }

    /// Paths of all requests so far.
    std::vector<std::string> Requests() const;
    int CountRequests(const std::string& path) const;
    /// The first byte that the last request for the path asked for; 0 for the whole file.
    int64_t LastStart(const std::string& path) const;

    // Some faults.

    /// As over a slow link.
    static Fault Slow(int bytesPerSecond);
    /// The connection ends within the file.
    static Fault Cut(int64_t afterBytes);
    /// Nothing more comes, and the connection stays.
    static Fault Silent(int64_t afterBytes);
    static Fault Error(int status);
    /// Right in length, wrong in the middle.
    static Fault Damaged();

private:
    struct Disturbance {
        std::string path;
        Fault fault;
        int requests;
    };
    struct Request {
        std::string path;
        int64_t start;
    };

    engine::HttpAnswer Answer(const engine::HttpServerRequest& request);
    engine::HttpAnswer AnswerHead(const engine::HttpServerRequest& request);

    std::string m_folder;
    mutable std::mutex m_lock;  // guards the lists
    std::vector<Disturbance> m_disturbances;
    std::vector<Request> m_requests;
    std::map<std::string, engine::Bytes> m_heads;  // by file name
    engine::HttpServer m_server;
};

}  // namespace demo
