#include "demo/ContentServer.h"

#include <algorithm>
#include <charconv>

namespace demo {

using engine::HttpAnswer;

ContentServer::ContentServer(std::string folder, int port)
    : m_folder(std::move(folder)),
      m_server([this](const engine::HttpServerRequest& request) { return Answer(request); }, port) {}

void ContentServer::Disturb(const std::string& path, Fault fault, int requests) {
    std::lock_guard guard(m_lock);
    m_disturbances.push_back({path, std::move(fault), requests});
}

void ContentServer::Behave() {
    std::lock_guard guard(m_lock);
    m_disturbances.clear();
}

HttpAnswer ContentServer::Answer(const engine::HttpServerRequest& request) {
    HttpAnswer answer = engine::AnswerFile(m_folder, request.path);
    int64_t start = 0;
    std::string range = request.Header("Range");
    if (range.starts_with("bytes=")) std::from_chars(range.data() + 6, range.data() + range.size(), start);
    std::lock_guard guard(m_lock);
    m_requests.push_back({request.path, start});
    for (Disturbance& disturbance : m_disturbances) {
        if (disturbance.requests == 0 || request.path.find(disturbance.path) == std::string::npos) continue;
        if (disturbance.requests > 0) --disturbance.requests;
        disturbance.fault(answer);
    }
    return answer;
}

std::vector<std::string> ContentServer::Requests() const {
    std::lock_guard guard(m_lock);
    std::vector<std::string> paths;
    for (const Request& request : m_requests) paths.push_back(request.path);
    return paths;
}

int ContentServer::CountRequests(const std::string& path) const {
    std::vector<std::string> paths = Requests();
    return static_cast<int>(std::count_if(paths.begin(), paths.end(), [&](const std::string& requested) {
        return requested.find(path) != std::string::npos;
    }));
}

int64_t ContentServer::LastStart(const std::string& path) const {
    std::lock_guard guard(m_lock);
    auto last = std::find_if(m_requests.rbegin(), m_requests.rend(),
                             [&](const Request& request) { return request.path.find(path) != std::string::npos; });
    return last == m_requests.rend() ? 0 : last->start;
}

ContentServer::Fault ContentServer::Slow(int bytesPerSecond) {
    return [=](HttpAnswer& answer) { answer.bytesPerSecond = bytesPerSecond; };
}

ContentServer::Fault ContentServer::Cut(int64_t afterBytes) {
    return [=](HttpAnswer& answer) { answer.cutAfter = afterBytes; };
}

ContentServer::Fault ContentServer::Silent(int64_t afterBytes) {
    return [=](HttpAnswer& answer) { answer.stopAfter = afterBytes; };
}

ContentServer::Fault ContentServer::Error(int status) {
    return [=](HttpAnswer& answer) { answer = {.status = status}; };
}

ContentServer::Fault ContentServer::Damaged() {
    return [](HttpAnswer& answer) {
        size_t middle = answer.body.size() / 2;
        for (size_t i = middle; i < std::min(middle + 16, answer.body.size()); ++i) answer.body[i] ^= 0xFF;
    };
}

}  // namespace demo
