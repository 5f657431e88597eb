/*
 * Answers requests from a folder, keeps posted pictures in memory and spoils answers on demand.
 * Each request goes through Answer, which first makes the proper answer, then logs the request and
 * lastly lets the matching disturbances change the result. Callers add or clear disturbances and
 * query the log while the server runs, so m_lock guards both lists. The faults are small functions
 * that set fields of the answer or alter its body.
 */
#include "demo/ContentServer.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "engine/io/Photo.h"

namespace demo {

using engine::HttpAnswer;

namespace {

constexpr std::string_view headFolder = "heads/";
constexpr int mostHeadSide = 4096;  // pixels; players show no larger ones
constexpr size_t mostHeads = 1000;

struct SentFile {
    std::string name;
    engine::ByteView bytes;
};

/// The only file of a form.
std::optional<SentFile> FileIn(const engine::HttpServerRequest& form) {
    // The first line of the body is the border between parts. The content starts after the first
    // blank line and ends before the closing border, which is the border with "--" behind it; it
    // is sought from the back, as the content may hold similar bytes.
    const std::string_view body = engine::AsText(form.body);
    const std::string_view border = body.substr(0, body.find("\r\n"));
    const size_t headEnd = body.find("\r\n\r\n"), end = body.rfind("\r\n" + std::string(border) + "--");
    // The last condition refuses a closing border that overlaps the head; an empty file, where
    // both are equal, passes.
    if (!border.starts_with("--") || headEnd == body.npos || end == body.npos || end < headEnd + 4) return std::nullopt;
    const std::string_view head = body.substr(0, headEnd), key = "; filename=\"";
    const size_t name = head.find(key);
    if (name == head.npos || head.find("; name=\"file\"") == head.npos) return std::nullopt;
    const size_t start = name + key.size();
    // The name is copied, but the bytes are a view into the form's body and last only as long as
    // the request.
    return SentFile{std::string(head.substr(start, head.find('"', start) - start)),
                    engine::ByteView(form.body).subspan(headEnd + 4, end - headEnd - 4)};
}

/// "1234.png"
bool IsNameOfHead(std::string_view name) {
    // More than four characters means at least one digit before ".png".
    return name.size() > 4 && name.ends_with(".png") &&
           name.substr(0, name.size() - 4).find_first_not_of("0123456789") == name.npos;
}

}  // namespace

// The header declares m_server last, so the lists that Answer uses exist before the server does
// and outlive it.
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
    HttpAnswer answer =
        request.path.starts_with(headFolder) ? AnswerHead(request) : engine::AnswerFile(m_folder, request.path);
    int64_t start = 0;
    std::string range = request.Header("Range");
    // "bytes=500-" gives 500, as reading stops at the dash. Without the header, start stays 0.
    if (range.starts_with("bytes=")) std::from_chars(range.data() + 6, range.data() + range.size(), start);
    std::lock_guard guard(m_lock);
    // Logged before the faults act, so spoiled requests count as well.
    m_requests.push_back({request.path, start});
    for (Disturbance& disturbance : m_disturbances) {
        // 0 means used up; a negative count is never lowered and lasts until Behave.
        if (disturbance.requests == 0 || request.path.find(disturbance.path) == std::string::npos) continue;
        if (disturbance.requests > 0) --disturbance.requests;
        // Runs under m_lock, which isn't recursive: a fault must not call Disturb, Requests or
        // other methods that lock. Several faults act in the order they were added.
        disturbance.fault(answer);
    }
    return answer;
}

/// Calls come one at a time.
HttpAnswer ContentServer::AnswerHead(const engine::HttpServerRequest& request) {
    if (request.method != "POST") {
        auto found = m_heads.find(request.path.substr(headFolder.size()));
        return found == m_heads.end() ? HttpAnswer{.status = 404} : HttpAnswer{.body = found->second};
    }
    const auto file = FileIn(request);
    const auto size = file ? engine::SizeOfPicture(file->bytes) : std::nullopt;
    // Once the limit is reached, new names are refused, but a known player can still replace a
    // picture.
    const bool isFine = size && IsNameOfHead(file->name) && std::max(size->width, size->height) <= mostHeadSide &&
                        (m_heads.size() < mostHeads || m_heads.contains(file->name));
    if (isFine) m_heads[file->name].assign(file->bytes.begin(), file->bytes.end());
    const std::string_view answer = isFine ? R"({"error": 0})" : R"({"error": 1})";
    return {.body = engine::Bytes(answer.begin(), answer.end()), .headers = {"Content-Type: application/json"}};
}

std::vector<std::string> ContentServer::Requests() const {
    std::lock_guard guard(m_lock);
    std::vector<std::string> paths;
    for (const Request& request : m_requests) paths.push_back(request.path);
    return paths;
}

int ContentServer::CountRequests(const std::string& path) const {
    // Requests takes the lock itself, so locking here too would deadlock.
    std::vector<std::string> paths = Requests();
    return static_cast<int>(std::count_if(paths.begin(), paths.end(), [&](const std::string& requested) {
        return requested.find(path) != std::string::npos;
    }));
}

// Searches from the newest request backwards. 0 also comes back when no request matches.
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
    // Replaces the whole answer, including what earlier faults have set; later ones still act on
    // the new one.
    return [=](HttpAnswer& answer) { answer = {.status = status}; };
}

ContentServer::Fault ContentServer::Damaged() {
    return [](HttpAnswer& answer) {
        // Flips up to 16 bytes from the middle on: of 10 bytes, those at 5 to 9. An empty body
        // stays as it is, and a second such fault would turn the bytes back.
        size_t middle = answer.body.size() / 2;
        for (size_t i = middle; i < std::min(middle + 16, answer.body.size()); ++i) answer.body[i] ^= 0xFF;
    };
}

}  // namespace demo
