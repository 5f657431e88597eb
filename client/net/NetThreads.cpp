/*
 * Does the waiting work of one link on separate threads: connecting, receiving and sending.
 * Incoming bytes go from the socket into m_recBuf, are cut into messages there and passed to
 * m_receive; outgoing frames are taken from m_sendMsgs, written and given back to their pool. The
 * receiving and sending loops look at the terminate flag between their waits and end once it is
 * set.
 */
#include "client/net/NetThreads.h"

#include <cerrno>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/net/records/NetMsgDef.h"

namespace Orvex {

void ConnectThread::Main() {
    try {
        // The owner gives up earlier.
        m_socket->Connect(m_ip, m_port, static_cast<float>(2 * m_timeout));
        m_outcome = Outcome::Connected;
    } catch (const std::exception& e) {
        if (auto* error = dynamic_cast<const engine::SocketError*>(&e)) m_errorCode = error->code;
        m_error_msg = e.what();
        // Stored last: whoever sees Error in this atomic can read the code and the text without a
        // lock. The code stays 0 when the exception was no SocketError.
        m_outcome = Outcome::Error;
    }
}

void ReceiverThread::Main() {
    LogMgr::Log("NetMgr.ReceiverThread.Main: Begin");
    try {
        while (!IsTerminateFlagSet() && ReadFromStream()) ScanPackets();
    } catch (const engine::SocketError& e) {
        // As with a link that falls silent, the heartbeat or the next write tells.
        if (!IsTerminateFlagSet()) LogMgr::ErrorLog(std::string("rcv thread error:") + e.what());
    } catch (const std::exception& e) {
        LogMgr::ErrorLog(std::string("rcv thread error:") + e.what());
        EndLink();
    }
    LogMgr::Log("NetMgr.ReceiverThread.Main: End");
}

bool ReceiverThread::ReadFromStream() {
    std::optional<size_t> count = m_socket->Receive(m_recBuf.Space(), 1);
    if (count) m_recBuf.Added(*count);
    // An empty optional differs from 0 as well, so a wait that brought nothing keeps the loop
    // going, while a count of 0 ends it.
    return count != size_t{0};
}

void ReceiverThread::ScanPackets() {
    // While WaitForRoom holds the thread, nothing is read from the socket, and TCP in turn slows
    // the server down. What HasFrame throws for an impossible size goes up to Main, which then
    // calls EndLink.
    while (m_recBuf.HasFrame() && WaitForRoom()) {
        std::shared_ptr<RecvBuffer> message = m_pool.Get();
        if (m_recBuf.Take(*message))
            m_receive(std::move(message));
        else
            m_pool.Cache(message);
    }
}

bool ReceiverThread::WaitForRoom() const {
    while (!IsTerminateFlagSet()) {
        if (m_hasRoom()) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
    }
    return false;
}

void ReceiverThread::EndLink() {
    std::shared_ptr<RecvBuffer> message = m_pool.Get();
    message->cmd = NetMsgDef::S_COLSE_LINK;
    message->SetLength(8);
    // The buffer comes from a pool and may still hold an older message's bytes, which SetLength
    // does not clear.
    std::fill(message->data.begin(), message->data.end(), uint8_t{0});
    m_receive(std::move(message));
}

void SenderThread::Main() {
    LogMgr::Log("NetMgr.SenderThread.Main: Begin");
    while (!IsTerminateFlagSet()) {
        // The short wait lets the loop look at the terminate flag again even when the queue stays
        // empty.
        std::shared_ptr<SendBuffer> frame = m_sendMsgs.TakeFirst(std::chrono::milliseconds(15));
        if (!frame) continue;
        Write(*frame);
        m_pool.Cache(frame);
    }
    LogMgr::Log("NetMgr.SenderThread.Main: End");
}

void SenderThread::Write(const SendBuffer& frame) {
    try {
        m_socket->Send(frame.Frame(), TcpClientSendTimeout);
    } catch (const std::exception& e) {
        auto* error = dynamic_cast<const engine::SocketError*>(&e);
        if (IsTerminateFlagSet() || (error && error->code == ECANCELED)) return;  // closed, so this was told before
        m_socket->Close();  // a part may have gone: the server would take the next frame for its rest
        std::string what = e.what();
        LogMgr::ErrorLog("SenderThread, Message: " + what);
        // The text is captured by copy, since the call may run after this function has returned.
        engine::Post([what] { Raise(GE_CONNECT_IOError, EventParameter::Get(what)); });
    }
}

}  // namespace Orvex
