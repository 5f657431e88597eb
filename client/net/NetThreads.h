#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "client/net/MessageQueue.h"
#include "client/net/PacketStream.h"
#include "client/net/SendBuffer.h"
#include "engine/io/Tcp.h"

/// The threads of one link to the game server. They share the socket, and know the rest of the client only by the
/// queues and calls that they are given.
namespace Orvex {

/// Its owner ends it before it is destroyed.
class BasicThread {
public:
    explicit BasicThread(std::shared_ptr<engine::TcpSocket> socket) : m_socket(std::move(socket)) {}
    virtual ~BasicThread() = default;
    BasicThread(const BasicThread&) = delete;
    BasicThread& operator=(const BasicThread&) = delete;

    void Run() {
        m_thread = std::thread([this] { Main(); });
    }
    void SetTerminateFlag() { m_terminateFlag = true; }
    bool IsTerminateFlagSet() const { return m_terminateFlag; }
    void WaitTermination() {
        if (m_thread.joinable()) m_thread.join();
    }
    /// At once, whatever it waits for: closes the socket first.
    void Abort() {
        SetTerminateFlag();
        m_socket->Close();
        WaitTermination();
    }

protected:
    virtual void Main() = 0;

    const std::shared_ptr<engine::TcpSocket> m_socket;

private:
    std::atomic<bool> m_terminateFlag = false;
    std::thread m_thread;
};

/// One attempt to connect.
class ConnectThread final : public BasicThread {
public:
    static constexpr double m_timeout = 10;  // seconds

    ConnectThread(std::shared_ptr<engine::TcpSocket> socket, std::string ip, int port, double now)
        : BasicThread(std::move(socket)), m_ip(std::move(ip)), m_port(port), m_begintime(now) {}
    /// Leaves a socket that it connected open.
    ~ConnectThread() override {
        if (!IsConnected()) m_socket->Close();
        WaitTermination();
    }

    bool CheckTimeOut(double now) const { return m_outcome == Outcome::None && m_begintime + m_timeout < now; }
    bool IsConnected() const { return m_outcome == Outcome::Connected; }
    bool IsError() const { return m_outcome == Outcome::Error; }
    // Once there is an error.
    const std::string& ErrorMsg() const { return m_error_msg; }
    int ErrorCode() const { return m_errorCode; }

private:
    enum class Outcome { None, Connected, Error };

    void Main() override;

    const std::string m_ip;
    const int m_port;
    const double m_begintime;
    // Written before m_outcome.
    std::string m_error_msg;
    int m_errorCode = 0;
    std::atomic<Outcome> m_outcome = Outcome::None;
};

/// Reads the stream and hands over each message that it holds, as long as there is room for more.
class ReceiverThread final : public BasicThread {
public:
    using ReceiveCall = std::function<void(std::shared_ptr<RecvBuffer> message)>;
    using RoomCall = std::function<bool()>;

    ReceiverThread(std::shared_ptr<engine::TcpSocket> socket, SharedPool<RecvBuffer>& pool, ReceiveCall receive,
                   RoomCall hasRoom)
        : BasicThread(std::move(socket)), m_pool(pool), m_receive(std::move(receive)), m_hasRoom(std::move(hasRoom)) {}
    ~ReceiverThread() override { Abort(); }

private:
    void Main() override;
    /// False when nothing more can come.
    bool ReadFromStream();
    void ScanPackets();
    /// False when the thread has to end.
    bool WaitForRoom() const;
    /// As if the server had said that it closes the link.
    void EndLink();

    SharedPool<RecvBuffer>& m_pool;
    const ReceiveCall m_receive;
    const RoomCall m_hasRoom;
    PacketStream m_recBuf;
};

/// Writes the queued frames.
class SenderThread final : public BasicThread {
public:
    static constexpr float TcpClientSendTimeout = 10;  // seconds
    using Queue = MessageQueue<SendBuffer>;

    SenderThread(std::shared_ptr<engine::TcpSocket> socket, Queue& queue, SharedPool<SendBuffer>& pool)
        : BasicThread(std::move(socket)), m_sendMsgs(queue), m_pool(pool) {}
    ~SenderThread() override { Abort(); }

private:
    void Main() override;
    void Write(const SendBuffer& frame);

    Queue& m_sendMsgs;
    SharedPool<SendBuffer>& m_pool;
};

}  // namespace Orvex
