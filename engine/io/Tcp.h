#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/io/Bytes.h"

namespace engine {

struct SocketError : std::runtime_error {
    SocketError(int code, const std::string& what);
    int code;  // errno
};

/// The host's addresses as texts, the first being the one to use; none when it can't be found. Blocks.
std::vector<std::string> ResolveHost(const std::string& host);

/// One TCP link. One thread may receive while another sends, and any thread may close it, which ends whatever waits.
class TcpSocket {
public:
    TcpSocket();
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    /// Once, to an address (not a name). Throws SocketError: refused, timed out (ETIMEDOUT), closed meanwhile
    /// (ECANCELED).
    void Connect(const std::string& address, int port, float seconds);
    /// From the connection on until the link was closed, or was found broken.
    bool IsConnected() const { return m_connected; }

    /// What has arrived, at most the span's size: waits up to that many seconds for the first byte, and gives none when
    /// there was none. 0 bytes: the other side has ended the link. Throws SocketError.
    std::optional<size_t> Receive(std::span<uint8_t> into, float seconds);
    /// All bytes. Throws SocketError, also when the other side takes none for that many seconds, or has ended the link
    /// as Receive saw: part may be sent by then.
    void Send(ByteView bytes, float seconds);

    void SetNoDelay(bool on);
    void SetBuffers(int receiveBytes, int sendBytes);

    /// The socket isn't used again.
    void Close();

private:
    friend class TcpListener;
    explicit TcpSocket(int connected);

    /// False when the time is over.
    bool Wait(short events, double deadline);
    [[noreturn]] void Fail(const std::string& what, int code);

    int m_wake;  // readable once the socket is closed
    std::atomic<int> m_socket = -1;
    std::atomic<bool> m_connected = false;
    std::atomic<bool> m_closed = false;
};

/// Waits for links to a port of 127.0.0.1.
class TcpListener {
public:
    /// Port 0 picks a free one; `queue` links may wait to be accepted. Throws SocketError.
    explicit TcpListener(int port = 0, int queue = 64);
    ~TcpListener();
    TcpListener(const TcpListener&) = delete;
    TcpListener& operator=(const TcpListener&) = delete;

    int Port() const { return m_port; }
    /// Waits for the next link; none once the listener is closed.
    std::unique_ptr<TcpSocket> Accept();
    /// From any thread.
    void Close();

private:
    int m_wake;
    int m_socket;
    int m_port = 0;
    std::atomic<bool> m_closed = false;
};

}  // namespace engine
