/*
 * Runs TCP links over non-blocking sockets; waiting for the network means a poll on two
 * descriptors, the socket and an eventfd that serves as a wake signal. Close sets m_closed and
 * then writes to the eventfd, which is never read and so stays readable: a wait in progress ends,
 * and so does each later one. Fail reports ECANCELED once the link was closed, whatever error the
 * shutdown brought about. Close itself gives no descriptor back, so a thread that is still waiting
 * keeps valid ones until the destructor runs.
 */
#include "engine/io/Tcp.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <thread>

namespace engine {

namespace {

using Addresses = std::unique_ptr<addrinfo, decltype(&freeaddrinfo)>;

// Gives a null pointer when nothing was found, for which the deleter isn't run. Asking for
// SOCK_STREAM alone keeps an address from coming once for each socket type.
Addresses Find(const std::string& host, const char* port, int flags) {
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = flags;
    if (getaddrinfo(host.c_str(), port, &wanted, &found) != 0) found = nullptr;
    return {found, freeaddrinfo};
}

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

int NewWake() {
    int wake = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (wake < 0) throw SocketError(errno, "No socket can be made");
    return wake;
}

void Wake(int wake) { eventfd_write(wake, 1); }

/// False when the time is over. Also returns when woken.
bool WaitFor(int socket, short events, int wake, double deadline) {
    for (;;) {
        pollfd files[] = {{socket, events, 0}, {wake, POLLIN, 0}};
        // Bounded to 1e6 seconds, so that the milliseconds, 1e9, fit an int. A deadline already
        // passed gives 0: a mere look.
        double left = std::clamp(deadline - Now(), 0.0, 1e6);
        // Rounded up: with 0.4 ms left, 1.399 becomes 1 ms, where 0 would make the loop spin until
        // the deadline.
        int ready = poll(files, 2, static_cast<int>(left * 1000 + 0.999));
        if (ready > 0) return true;
        if (ready == 0 && Now() >= deadline) return false;
        // A signal (EINTR) starts another round with the time that is left.
        if (ready < 0 && errno != EINTR) throw SocketError(errno, "The socket can't be waited for");
    }
}

}  // namespace

SocketError::SocketError(int code, const std::string& what)
    : std::runtime_error(what + ": " + std::strerror(code)), code(code) {}

std::vector<std::string> ResolveHost(const std::string& host) {
    std::vector<std::string> texts;
    Addresses found = Find(host, nullptr, 0);
    for (addrinfo* at = found.get(); at; at = at->ai_next) {
        char text[NI_MAXHOST];
        if (getnameinfo(at->ai_addr, at->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0)
            texts.emplace_back(text);
    }
    return texts;
}

TcpSocket::TcpSocket() : m_wake(NewWake()) {}

TcpSocket::TcpSocket(int connected) : m_wake(NewWake()), m_socket(connected), m_connected(true) {}

TcpSocket::~TcpSocket() {
    if (m_socket >= 0) close(m_socket);
    close(m_wake);
}

void TcpSocket::Fail(const std::string& what, int code) {
    m_connected = false;
    throw SocketError(m_closed ? ECANCELED : code, what);
}

bool TcpSocket::Wait(short events, double deadline) {
    bool inTime = WaitFor(m_socket, events, m_wake, deadline);
    // Looked at after each wait, since a wake makes WaitFor return true though the socket may not
    // be ready.
    if (m_closed) Fail("The link was closed", ECANCELED);
    return inTime;
}

void TcpSocket::Connect(const std::string& address, int port, float seconds) {
    std::string where = address + " port " + std::to_string(port);
    if (m_socket >= 0) throw std::logic_error("The socket was connected before");
    // AI_NUMERICHOST makes a name fail here instead of starting a lookup that could block.
    Addresses found = Find(address, std::to_string(port).c_str(), AI_NUMERICHOST | AI_NUMERICSERV);
    if (!found || port <= 0 || port > 65535) Fail(where, EADDRNOTAVAIL);
    int made = socket(found->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (made < 0) Fail("No socket can be made", errno);
    // Stored before the connecting starts, so that Close can shut it down meanwhile. It stays set
    // after a failure, and a second Connect throws.
    m_socket = made;
    int error = connect(made, found->ai_addr, found->ai_addrlen) == 0 ? 0 : errno;
    if (error == EINPROGRESS) {
        if (!Wait(POLLOUT, Now() + static_cast<double>(seconds))) Fail(where, ETIMEDOUT);
        // Writable means only that the attempt is over; SO_ERROR tells how it ended, with 0 for
        // success.
        socklen_t size = sizeof error;
        getsockopt(made, SOL_SOCKET, SO_ERROR, &error, &size);
    }
    if (error != 0) Fail(where, error);
    m_connected = true;
    // Close may have lowered m_connected just before it was raised above. It sets m_closed first,
    // so this test notices, and Fail lowers m_connected again.
    if (m_closed) Fail(where, ECANCELED);
}

std::optional<size_t> TcpSocket::Receive(std::span<uint8_t> into, float seconds) {
    double deadline = Now() + static_cast<double>(seconds);
    for (;;) {
        if (!Wait(POLLIN, deadline)) return std::nullopt;
        ssize_t count = recv(m_socket, into.data(), into.size(), 0);
        if (count == 0) m_connected = false;
        if (count >= 0) return static_cast<size_t>(count);
        if (errno != EAGAIN && errno != EINTR) Fail("Nothing can be received", errno);
    }
}

void TcpSocket::Send(ByteView bytes, float seconds) {
    double deadline = Now() + static_cast<double>(seconds);
    while (!bytes.empty()) {
        if (!Wait(POLLOUT, deadline)) Fail("Nothing can be sent", ETIMEDOUT);
        // The system would take one more piece.
        if (!m_connected) Fail("The other side has ended the link", EPIPE);
        ssize_t count = send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count < 0 && errno != EAGAIN && errno != EINTR) Fail("Nothing can be sent", errno);
        if (count <= 0) continue;
        bytes = bytes.subspan(static_cast<size_t>(count));
        // The time starts anew after each piece: a slow receiver is no error as long as it takes
        // something within the given seconds.
        deadline = Now() + static_cast<double>(seconds);
    }
}

void TcpSocket::SetNoDelay(bool on) {
    int value = on;
    setsockopt(m_socket, IPPROTO_TCP, TCP_NODELAY, &value, sizeof value);
}

void TcpSocket::SetBuffers(int receiveBytes, int sendBytes) {
    setsockopt(m_socket, SOL_SOCKET, SO_RCVBUF, &receiveBytes, sizeof receiveBytes);
    setsockopt(m_socket, SOL_SOCKET, SO_SNDBUF, &sendBytes, sizeof sendBytes);
}

void TcpSocket::Close() {
    m_closed = true;
    m_connected = false;
    Wake(m_wake);
    // The descriptor itself stays until nobody can be using it.
    if (m_socket >= 0) shutdown(m_socket, SHUT_RDWR);
}

TcpListener::TcpListener(int port, int queue)
    : m_wake(NewWake()), m_socket(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(port));
    socklen_t size = sizeof address;
    int reuse = 1;
    auto* plain = reinterpret_cast<sockaddr*>(&address);
    setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &reuse, sizeof reuse);
    // A failed socket call shows here, too, as bind refuses -1. getsockname fills in the port that
    // the system picked for 0.
    if (bind(m_socket, plain, size) != 0 || listen(m_socket, queue) != 0 || getsockname(m_socket, plain, &size) != 0) {
        // Kept before close can change errno. No destructor runs for a constructor that throws, so
        // both descriptors are closed by hand.
        int error = errno;
        close(m_socket);
        close(m_wake);
        throw SocketError(error, "Port " + std::to_string(port));
    }
    m_port = ntohs(address.sin_port);
}

TcpListener::~TcpListener() {
    close(m_socket);
    close(m_wake);
}

std::unique_ptr<TcpSocket> TcpListener::Accept() {
    while (!m_closed) {
        // The result doesn't matter: after an hour without links accept4 finds none, and the loop
        // begins again.
        WaitFor(m_socket, POLLIN, m_wake, Now() + 3600);
        int link = m_closed ? -1 : accept4(m_socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (link >= 0) return std::unique_ptr<TcpSocket>(new TcpSocket(link));
        // Out of descriptors, perhaps: the next try needs some air.
        if (!m_closed) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return nullptr;
}

void TcpListener::Close() {
    m_closed = true;
    Wake(m_wake);
    // From now on the port refuses.
    shutdown(m_socket, SHUT_RDWR);
}

}  // namespace engine
