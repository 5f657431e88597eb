/*
 * Sends HTTP requests with libcurl, either on the main thread, where a module moves them on in
 * each frame and fills in a shared load, or on the caller's thread, which waits until the request
 * is done or stopped. Both use the same transfer object, which libcurl calls back with headers and
 * data; a body filter cuts out the asked range and passes it to a sink or gathers it in memory.
 * The address reached is checked before a request is sent, and one off the internet must belong to
 * the caller's home host. Connections must outlive their transfers.
 */
#include "engine/io/Http.h"

#include <arpa/inet.h>
#include <curl/curl.h>
#include <ifaddrs.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <chrono>
#include <csignal>

#include "engine/core/World.h"
#include "engine/text/Words.h"

namespace engine {

namespace {

using Clock = std::chrono::steady_clock;

float SecondsSince(Clock::time_point start) { return std::chrono::duration<float>(Clock::now() - start).count(); }

/// Hands on the part of a resource that was asked for, wherever its pieces come from.
class Body {
public:
    Body(const HttpRequest& request, HttpSink sink, Bytes& bytes)
        : m_from(request.from),
          m_end(request.count < 0 ? INT64_MAX : request.from + request.count),
          m_most(request.most),
          m_sink(std::move(sink)),
          m_bytes(bytes) {}

    /// Where in the resource the next piece begins.
    int64_t position = 0;

    bool IsComplete() const { return position >= m_end; }

    /// False when no more pieces are wanted.
    bool Add(ByteView piece) {
        // Cuts the piece to the asked range. With from 100 and count 50, a server that sends
        // everything may bring a piece covering 80 to 180: bytes 100 to 150 are delivered, and the
        // result is false because 180 lies past the end.
        int64_t start = position, end = start + static_cast<int64_t>(piece.size());
        position = end;
        int64_t first = std::max(start, m_from), last = std::min(end, m_end);
        if (first < last &&
            !Deliver(piece.subspan(static_cast<size_t>(first - start), static_cast<size_t>(last - first))))
            return false;
        // Ending exactly at m_end still counts as wanting more, so an answer that holds just the
        // asked range finishes normally instead of being broken off.
        return end <= m_end;
    }

    std::string error;

private:
    bool Deliver(ByteView piece) {
        if (m_sink) {
            if (!m_sink(piece)) error = "Stopped";
        } else if (piece.size() > m_most - m_bytes.size()) {
            error = "The answer is larger than allowed";
        } else {
            // What is stored never exceeds m_most, which keeps the subtraction in the check above
            // from wrapping around.
            m_bytes.insert(m_bytes.end(), piece.begin(), piece.end());
        }
        return error.empty();
    }

    int64_t m_from, m_end;
    size_t m_most;
    HttpSink m_sink;
    Bytes& m_bytes;
};

/// What is left to send of a form's field.
struct FieldReader {
    explicit FieldReader(ByteView all) : bytes(all) {}

    static size_t Read(char* to, size_t, size_t room, void* self) {
        // These names bind by order of declaration, so the struct's two fields must stay in this
        // order.
        auto& [bytes, at] = *static_cast<FieldReader*>(self);
        const size_t count = std::min(room, bytes.size() - at);
        std::copy_n(bytes.begin() + static_cast<std::ptrdiff_t>(at), count, to);
        at += count;
        return count;
    }
    // Lets libcurl go back and send the field again, for instance when a redirection repeats the
    // request. An offset equal to the size is valid and leaves nothing to read.
    static int Seek(void* self, curl_off_t offset, int origin) {
        auto& [bytes, at] = *static_cast<FieldReader*>(self);
        if (origin != SEEK_SET || offset < 0 || static_cast<size_t>(offset) > bytes.size()) return CURL_SEEKFUNC_FAIL;
        at = static_cast<size_t>(offset);
        return CURL_SEEKFUNC_OK;
    }

    ByteView bytes;
    size_t at = 0;
};

/// One request over the network. Lives on one thread, with the connections that it may use.
class Transfer {
public:
    // The body filter reads the request and keeps a reference to the result's bytes, so both
    // members must be declared before it.
    Transfer(CURLM* connections, HttpRequest request, HttpSink sink = {})
        : m_connections(connections), m_request(std::move(request)), m_body(m_request, std::move(sink), result.bytes) {
        Set(CURLOPT_URL, m_request.url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, 10L);
        // A status of 400 or above ends the request as an error, and the server's error page is
        // not delivered.
        Set(CURLOPT_FAILONERROR, 1L);
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L);  // an ended request doesn't wait for its name look-up
        Set(CURLOPT_ERRORBUFFER, m_errorText);
        Set(CURLOPT_PRIVATE, this);
        // Seconds become milliseconds, so 2.5 gives 2500; libcurl takes 0 as no limit.
        Set(CURLOPT_TIMEOUT_MS, static_cast<long>(m_request.timeout * 1000));
        // libcurl calls the element size 1, so the third parameter is the number of bytes.
        // Returning the error value makes it end the transfer with CURLE_WRITE_ERROR, which End
        // then interprets.
        Set(
            CURLOPT_WRITEFUNCTION, +[](char* data, size_t, size_t size, void* self) {
                return static_cast<Transfer*>(self)->OnBody({data, size}) ? size : CURL_WRITEFUNC_ERROR;
            });
        Set(CURLOPT_WRITEDATA, this);
        Set(
            CURLOPT_HEADERFUNCTION, +[](char* data, size_t, size_t size, void* self) {
                return static_cast<Transfer*>(self)->OnHeader({data, size}) ? size : CURL_WRITEFUNC_ERROR;
            });
        Set(CURLOPT_HEADERDATA, this);
        // Asked once connected, for each redirection too: a name may lead anywhere.
        Set(
            CURLOPT_PREREQFUNCTION, +[](void* self, char* address, char*, int, int) {
                return static_cast<Transfer*>(self)->MayAsk(address) ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
            });
        Set(CURLOPT_PREREQDATA, this);
        // Both ends of an HTTP range are included: from 100 with count 50 asks for "100-149", and
        // without a count for "100-". libcurl copies the text, so the local string may go.
        if (m_request.from > 0 || m_request.count >= 0) {
            std::string range = std::to_string(m_request.from) + "-";
            if (m_request.count >= 0) range += std::to_string(m_request.from + m_request.count - 1);
            Set(CURLOPT_RANGE, range.c_str());
        }
        AddForm();
        m_headers = curl_slist_append(m_headers, "Expect:");  // sends a body without waiting for a leave to do so
        // A header with a line break in it would turn into several lines of the request, so it is
        // left out.
        for (const std::string& header : m_request.headers)
            if (header.find_first_of("\r\n") == std::string::npos)
                m_headers = curl_slist_append(m_headers, header.c_str());
        Set(CURLOPT_HTTPHEADER, m_headers);
        curl_multi_add_handle(m_connections, m_curl);
    }
    // The handle must leave the shared connections before it is freed, and the form and header
    // list may go only once the handle no longer uses them.
    ~Transfer() {
        curl_multi_remove_handle(m_connections, m_curl);
        curl_easy_cleanup(m_curl);
        curl_mime_free(m_form);
        curl_slist_free_all(m_headers);
    }
    // libcurl keeps pointers to this object, its error text and its fields, so it must stay at one
    // address.
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    /// Moves all requests on that use these connections.
    static void RunAll(CURLM* connections) {
        int count = 0;
        curl_multi_perform(connections, &count);
        // One call may finish several requests; the private pointer set in the constructor leads
        // from each handle back to its transfer.
        while (CURLMsg* message = curl_multi_info_read(connections, &count)) {
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            if (message->msg == CURLMSG_DONE) transfer->End(message->data.result);
        }
    }

    /// Ends the request when nothing has come for too long.
    void CheckStall() {
        curl_off_t sent = 0;
        curl_easy_getinfo(m_curl, CURLINFO_SIZE_UPLOAD_T, &sent);
        // Bytes sent count as a sign of life too, so a long upload without any answer yet is not
        // taken for a stall.
        if (std::exchange(m_sent, sent) != sent) m_lastByte = Clock::now();
        if (done || m_request.stallTimeout <= 0 || SecondsSince(m_lastByte) <= m_request.stallTimeout) return;
        result.stalled = true;
        Fail("No data came for too long");
    }

    void Fail(std::string error) {
        // The first outcome stays: stopping a request that is already done doesn't replace its
        // result.
        if (done) return;
        result.error = std::move(error);
        done = true;
    }

    float Progress() const {
        curl_off_t length = -1;
        curl_easy_getinfo(m_curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        auto received = static_cast<double>(m_received);
        // Without a known length the whole is taken as 1 MiB more than has come, so the value
        // grows but stays below 1: after 1 MiB it is 0.5, after 3 MiB 0.75.
        double whole = length > 0 ? static_cast<double>(length) : received + 1048576;
        return static_cast<float>(std::min(received / whole, 1.0));
    }

    bool done = false;
    HttpResult result;

private:
    template <class V>
    void Set(CURLoption option, V value) {
        curl_easy_setopt(m_curl, option, value);
    }

    // An internet address is always allowed. Another one needs the current URL, after any
    // redirections, to have the same host and port as the home URL, or as the requested URL when
    // no home is given. If that home uses https, the current URL must as well.
    bool MayAsk(const std::string& address) const {
        if (IsOnInternet(address)) return true;
        const std::string& home = m_request.home ? *m_request.home : m_request.url;
        const char* url = nullptr;
        curl_easy_getinfo(m_curl, CURLINFO_EFFECTIVE_URL, &url);
        // A name may have been led to another device, which can't prove that it is the one.
        auto isProven = [](const std::string& link) { return Lower(link).starts_with("https:"); };
        return url && HostOf(url) == HostOf(home) && (isProven(url) || !isProven(home));
    }

    void AddForm() {
        if (m_request.form.empty()) return;
        m_form = curl_mime_init(m_curl);
        // libcurl gets pointers to the elements, so the vector must not grow past this room and
        // move them.
        m_fields.reserve(m_request.form.size());
        for (const HttpFormField& field : m_request.form) {
            curl_mimepart* part = curl_mime_addpart(m_form);
            curl_mime_name(part, field.name.c_str());
            // Read in place: to copy a large one would cost a frame.
            curl_mime_data_cb(part, static_cast<curl_off_t>(field.bytes.size()), FieldReader::Read, FieldReader::Seek,
                              nullptr, &m_fields.emplace_back(field.bytes));
            if (!field.fileName.empty()) curl_mime_filename(part, field.fileName.c_str());
            if (!field.contentType.empty()) curl_mime_type(part, field.contentType.c_str());
        }
        Set(CURLOPT_MIMEPOST, m_form);
    }

    bool OnHeader(std::string_view line) {
        m_lastByte = Clock::now();
        // Each answer, also one after a redirection, starts with a status line and sets the
        // position anew. Only 206 means that the range was honoured; otherwise data begins at 0
        // and the body filter skips what comes before the range.
        if (line.starts_with("HTTP/"))
            m_body.position = line.find(" 206") == std::string_view::npos ? 0 : m_request.from;
        constexpr std::string_view range = "content-range: bytes ";
        auto sameLetter = [](char a, char b) { return (a | 32) == (b | 32); };
        if (line.size() < range.size() || !std::equal(range.begin(), range.end(), line.begin(), sameLetter))
            return true;
        // The position that the server states replaces the assumed one. An earlier start is fine,
        // as the surplus is cut off, but a later one would leave a gap.
        std::from_chars(line.data() + range.size(), line.data() + line.size(), m_body.position);
        if (m_body.position <= m_request.from) return true;
        m_body.error = "The server gave another range";
        return false;
    }

    bool OnBody(std::string_view data) {
        m_received += static_cast<int64_t>(data.size());
        bool more = false;
        // An exception from the sink or from a full memory must not pass through libcurl's C code,
        // so it becomes the body's error and ends the transfer.
        try {
            more = m_body.Add(AsBytes(data));
        } catch (const std::exception& e) {
            m_body.error = e.what();
        }
        m_lastByte = Clock::now();
        return more;
    }

    void End(CURLcode code) {
        long status = 0;
        curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &status);
        result.status = static_cast<int>(status);
        done = true;
        // The body's own error comes first, because libcurl knows only that writing failed. A
        // write error without one is a success when the range is complete: the transfer was broken
        // off because the server sent more than was asked for.
        if (!m_body.error.empty())
            result.error = m_body.error;
        else if (code != CURLE_OK && !(code == CURLE_WRITE_ERROR && m_body.IsComplete()))
            result.error = *m_errorText ? m_errorText : curl_easy_strerror(code);
    }

    CURLM* m_connections;
    CURL* m_curl = curl_easy_init();
    HttpRequest m_request;
    Body m_body;
    curl_mime* m_form = nullptr;
    std::vector<FieldReader> m_fields;
    curl_slist* m_headers = nullptr;
    char m_errorText[CURL_ERROR_SIZE] = "";
    Clock::time_point m_lastByte = Clock::now();
    int64_t m_received = 0;
    curl_off_t m_sent = 0;
};

/// The open connections of one thread.
struct Connections {
    Connections() {
        // Runs once in the process, whichever thread comes first, because both the signal setting
        // and libcurl's start concern the whole program.
        static const bool ready = [] {
            // A server that closes a connection must not end the program.
            std::signal(SIGPIPE, SIG_IGN);
            return curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
        }();
        if (!ready) throw std::runtime_error("The HTTP library can't start");
        handle = curl_multi_init();
    }
    ~Connections() { curl_multi_cleanup(handle); }
    Connections(const Connections&) = delete;
    Connections& operator=(const Connections&) = delete;

    CURLM* handle;
};

}  // namespace

/// The requests of the main thread, moved on as far as the network allows: at their start, and in each frame.
class HttpModule final : public WorldModule {
public:
    explicit HttpModule(World& world) {
        world.AddStep(Stage::Input, "http", [this](float) { Step(); });
    }
    // Callers may hold a load for longer than the module lives, so open ones are ended with an
    // error instead of staying unfinished.
    ~HttpModule() override {
        for (Running& running : m_running)
            if (auto load = running.load.lock()) End(*load, {.error = "The program ends"});
    }

    // Moves the request on at once rather than in the next frame. Even if it finishes here, the
    // load is marked done only by a later Step.
    std::shared_ptr<HttpLoad> Start(HttpRequest request) {
        auto load = std::make_shared<HttpLoad>();
        m_running.push_back({load, std::make_unique<Transfer>(m_connections.handle, std::move(request))});
        MoveOn();
        return load;
    }

private:
    // The load is held weakly: when the caller drops it, the next Step removes the entry, and
    // destroying the transfer ends the request.
    struct Running {
        std::weak_ptr<HttpLoad> load;
        std::unique_ptr<Transfer> transfer;
    };

    static void End(HttpLoad& load, HttpResult result) {
        load.m_result = std::move(result);
        if (load.m_result) load.m_progress = 1;
        load.m_done = true;
    }

    /// Each request takes several steps, of which the library makes one at a time.
    void MoveOn() {
        // Limits the time taken from a frame. It is checked after a round, so at least one is
        // made, and the poll with no waiting time ends the loop early when nothing is ready.
        constexpr auto most = std::chrono::milliseconds(2);
        const auto end = Clock::now() + most;
        int ready = 0;
        do {
            Transfer::RunAll(m_connections.handle);
        } while (curl_multi_poll(m_connections.handle, nullptr, 0, 0, &ready) == CURLM_OK && ready > 0 &&
                 Clock::now() < end);
    }

    void Step() {
        if (m_running.empty()) return;
        // Must come before the loop below, which uses each locked load without testing it.
        std::erase_if(m_running, [](const Running& running) { return running.load.expired(); });
        MoveOn();
        for (Running& running : m_running) {
            auto load = running.load.lock();
            running.transfer->CheckStall();
            load->m_progress = running.transfer->Progress();
            if (!running.transfer->done) continue;
            End(*load, std::move(running.transfer->result));
            // Only marks the entry; it is erased after the loop, so that the vector doesn't change
            // while it is walked.
            running.transfer.reset();
        }
        std::erase_if(m_running, [](const Running& running) { return !running.transfer; });
    }

    // Declared before the transfers and so destroyed after them, as their destructors still need
    // the handle.
    Connections m_connections;
    std::vector<Running> m_running;
};

std::shared_ptr<HttpLoad> StartHttp(HttpRequest request) {
    return World::Current().Module<HttpModule>().Start(std::move(request));
}

HttpResult FetchHttp(const HttpRequest& request, const HttpSink& sink, std::stop_token stop) {
    // Stays with the thread between calls, so that later requests can use a connection that is
    // still open.
    thread_local Connections connections;
    Transfer transfer(connections.handle, request, sink);
    // A stop from another thread interrupts the poll below, so the loop notices it without waiting
    // for the network.
    std::stop_callback wake(stop, [handle = connections.handle] { curl_multi_wakeup(handle); });
    while (!transfer.done) {
        Transfer::RunAll(connections.handle);
        transfer.CheckStall();
        if (stop.stop_requested()) transfer.Fail("Stopped");
        // Waits 100 ms at most, so that the stall check also runs while nothing arrives.
        if (!transfer.done) curl_multi_poll(connections.handle, nullptr, 0, 100, nullptr);
    }
    return std::move(transfer.result);
}

std::string HostOf(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> address(curl_url(), curl_url_cleanup);
    if (curl_url_set(address.get(), CURLUPART_URL, url.c_str(), CURLU_GUESS_SCHEME) != CURLUE_OK) return {};
    auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(address.get(), which, &text, 0);
        std::string copy = text ? text : "";
        curl_free(text);
        return copy;
    };
    // The port is empty unless the URL states it, so "host" and "host:443" count as different even
    // with https.
    const std::string port = part(CURLUPART_PORT);
    return part(CURLUPART_HOST) + (port.empty() ? "" : ":" + port);
}

namespace {

/// Whether a network that the device is in has the address: many homes have public ones.
bool IsNearby(int family, const uint8_t* ip) {
    auto bytesOf = [family](const sockaddr* address) {
        return family == AF_INET6
                   ? reinterpret_cast<const uint8_t*>(&reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr)
                   : reinterpret_cast<const uint8_t*>(&reinterpret_cast<const sockaddr_in*>(address)->sin_addr);
    };
    // The device may know only a part of its home: that has a network of 48 bits at most.
    constexpr std::array<uint8_t, 16> home{0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF};
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return true;  // scripts may have used up what it needs
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> held(all, freeifaddrs);
    for (const ifaddrs* own = all; own; own = own->ifa_next) {
        if (!own->ifa_addr || own->ifa_addr->sa_family != family || !own->ifa_netmask) continue;
        const uint8_t *address = bytesOf(own->ifa_addr),
                      *mask = family == AF_INET6 ? home.data() : bytesOf(own->ifa_netmask);
        bool isSame = true;
        for (int i = 0; i < (family == AF_INET6 ? 16 : 4); ++i) isSame &= (address[i] & mask[i]) == (ip[i] & mask[i]);
        if (isSame) return true;
    }
    return false;
}

}  // namespace

bool IsOnInternet(const std::string& address) {
    // An IPv4 address goes into the last four bytes, where a translated IPv6 address carries one
    // as well, so both reach the same check below.
    std::array<uint8_t, 16> ip{};
    uint8_t* last = &ip[12];  // the four bytes of an IPv4 address
    if (inet_pton(AF_INET6, address.c_str(), ip.data()) == 1) {
        // Mobile networks reach IPv4 servers by addresses that begin so.
        constexpr std::array<uint8_t, 12> translated{0, 0x64, 0xFF, 0x9B};
        // Other IPv6 addresses count only when their top three bits are 001, a first byte from
        // 0x20 to 0x3F; this leaves out loopback, link-local and private ones.
        if (!std::equal(translated.begin(), translated.end(), ip.begin()))
            return (ip[0] & 0xE0) == 0x20 && !IsNearby(AF_INET6, ip.data());
    } else if (inet_pton(AF_INET, address.c_str(), last) != 1) {
        return false;
    }
    // Leaves out private, loopback, link-local, shared and multicast ranges. The masks match a
    // second byte of 64 to 127 after 100, and of 16 to 31 after 172.
    const int first = last[0], second = last[1];
    return first != 0 && first != 10 && first != 127 && first < 224 && !(first == 100 && (second & 0xC0) == 64) &&
           !(first == 169 && second == 254) && !(first == 172 && (second & 0xF0) == 16) &&
           !(first == 192 && second == 168) && !IsNearby(AF_INET, last);
}

}  // namespace engine
