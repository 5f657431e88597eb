/*
 * Carries received messages from the receiver's thread to their handlers on the main thread.
 * Receive handles heartbeats on the spot and queues the rest, while a count of the waiting bytes
 * tells the receiver through HasRoom when to pause. In each tick dispatchMsg works through the
 * queue within a budget, unfolds batches and keeps a half-done one in m_batch for the next tick.
 * An ordinary message goes to a raw handler if one is bound, else becomes a record if its id has a
 * type, else goes to the scripts.
 */
#include "client/core/LogMgr.h"
#include "client/net/LinkKeeper.h"
#include "client/net/NetClientThread.h"
#include "client/net/NetUtils.h"
#include "client/net/records/Record.h"
#include "engine/lua/Script.h"
#include "engine/text/Format.h"

/// The way of a received message to its handler.
namespace Orvex {

namespace lua = engine::lua;

namespace {

constexpr int mostPerTick = 70;                      // a burst spreads over several frames
constexpr int mostFramesPerTick = 10 * mostPerTick;  // also when they hold no messages
constexpr int64_t mostWaiting = 32 << 20;            // bytes; far more than any server sends in a tick

// The shared reader on one message. It is empty afterwards: a script may have kept it.
struct MessageReader {
    // Only one of these may live at a time, since they share one buffer.
    explicit MessageReader(engine::ByteView body) { buffer.Init(body, 0, static_cast<int32_t>(body.size())); }
    ~MessageReader() { buffer.Reset(); }
    MessageReader(const MessageReader&) = delete;
    MessageReader& operator=(const MessageReader&) = delete;

    NetReadBuffer& buffer = NetReadBuffer::CacheBuff();
};

void LogFailure(int16_t cmd, const std::exception& error) {
    LogMgr::ErrorLog("Message " + std::to_string(cmd) + " is dropped: " + error.what());
}

// What the client has no record for is the scripts' own.
void PassToScripts(int16_t cmd, NetReadBuffer& buffer) {
    static lua::LuaFunction<void(lua::Value, int, NetReadBuffer*)> dispatch("Net.OnDispatchMsg");
    static lua::Value net;
    // Caught in SendMessage, which logs it and drops the message.
    if (!dispatch.Exists()) throw std::runtime_error("the scripts have no Net.OnDispatchMsg");
    if (!net) net = lua::Environment::Current()->Find("Net");
    dispatch.Raw(net, cmd, &buffer);
}

}  // namespace

void NetClientThread::Receive(std::shared_ptr<RecvBuffer> message) {
    if (message->cmd != NetMsgDef::S_HEART_BEAT) {
        // Counted before it is queued. Otherwise the main thread could take the message and
        // subtract its weight first, and the count would dip below zero.
        m_waiting += message->Weight();
        return recvMsgs.Add(std::move(message));
    }
    // Heartbeats skip both the queue and the count, so a backlog on the main thread doesn't delay
    // them.
    TakeHeartBeat(*message);
    cacheRecvMsgs.Cache(message);
}

bool NetClientThread::HasRoom() {
    // Reading may go on as soon as less than 32 MiB wait, but m_held falls only below 16 MiB. With
    // 20 MiB left this returns true while IsHeld can still be true.
    if (m_waiting < mostWaiting) return true;
    m_held = true;
    return false;
}

void NetClientThread::TakeHeartBeat(const RecvBuffer& message) {
    try {
        NetReadBuffer buffer;  // the shared one is the main thread's
        buffer.Init(message.Body(), 0, message.length);
        MsgData_sHeartBeat info;
        info.unpack(buffer);
        m_onHeartBeat(message.tick, info);
    } catch (const ReadError& e) {
        LogFailure(message.cmd, e);
    }
}

void NetClientThread::dispatchMsg() {
    // The budget counts single messages, frames counts what leaves the queue. An empty batch costs
    // only a frame, so without the second limit a long run of them would be worked off in one
    // tick.
    for (int budget = mostPerTick, frames = mostFramesPerTick; budget > 0 && frames > 0;) {
        if (m_batch.message) {
            budget -= UnpackFrameMessages(budget);
            // Messages are left only when the budget ran out, because a broken batch sets index to
            // size. A batch of 100 gives 70 in one tick and 30 in the next, which leaves a budget
            // of 40 for what follows.
            if (m_batch.index < m_batch.size) return;
            cacheRecvMsgs.Cache(std::exchange(m_batch.message, nullptr));
            continue;
        }
        std::shared_ptr<RecvBuffer> message = recvMsgs.TakeFirst();
        if (!message) return;
        m_waiting -= message->Weight();
        // Not as soon as there is room: what is read next fills it again, and the heartbeat is still stuck.
        if (m_waiting < mostWaiting / 2) m_held = false;
        --frames;
        if (message->cmd == NetMsgDef::S_FRAME_MSG) {
            BeginBatch(std::move(message));
            continue;
        }
        if (message->cmd == NetMsgDef::S_COLSE_LINK)
            OnCloseLink(*message);
        else
            SendMessage(message->cmd, message->Body());
        cacheRecvMsgs.Cache(message);
        --budget;
    }
}

// The body starts with two bytes of length and two of count, and the messages follow at offset 4.
// With fewer than 4 bytes the size is 0, so dispatchMsg puts the frame back into the pool without
// reading further.
void NetClientThread::BeginBatch(std::shared_ptr<RecvBuffer> message) {
    // The length in front isn't needed.
    const int size = message->length < 4 ? 0 : NetUtils::Read<uint16_t>(message->Body(), 2);
    if (message->length < 4) LogMgr::ErrorLog("A batch of messages has no count");
    m_batch = {std::move(message), 0, size, 4};
}

// Goes on where the last call stopped and returns how many messages it handed over, at most max.
// Each has two bytes of id, two of length, then its body: at offset 4 with a length of 6, the
// content is bytes 8 to 13 and the next message starts at 14.
int NetClientThread::UnpackFrameMessages(int max) {
    int count = 0;
    const std::shared_ptr<RecvBuffer> message = m_batch.message;  // a handler may end the link
    const engine::ByteView body = message->Body();
    for (; m_batch.index < m_batch.size && count < max; ++count) {
        size_t left = body.size() - m_batch.offset;
        // With fewer than 4 bytes left there is no header to read; the length of 0 then makes the
        // check below end the batch.
        size_t length = left < 4 ? 0 : NetUtils::Read<uint16_t>(body, m_batch.offset + 2);
        if (left < 4 + length) {
            LogMgr::ErrorLog(engine::Format("A batch ends early: message {0} of {1} wants {2} bytes, {3} are held",
                                            m_batch.index + 1, m_batch.size, 4 + length, left));
            m_batch.index = m_batch.size;
            return count;
        }
        auto cmd = NetUtils::Read<int16_t>(body, m_batch.offset);
        engine::ByteView content = body.subspan(m_batch.offset + 4, length);
        // Moves on only after the message was found to fit, and before its handler runs, so
        // m_batch already points to the next one.
        m_batch.offset += 4 + length;
        ++m_batch.index;
        SendMessage(cmd, content);
    }
    return count;
}

void NetClientThread::OnCloseLink(const RecvBuffer& message) {
    constexpr int staysOpen = 4;
    if (message.link != m_link) return;  // of a server that was left since
    try {
        MessageReader reader(message.Body());
        MsgData_sCloseLink info;
        info.unpack(reader.buffer);
        if (info.m_i4reason == staysOpen) return;
        // Only a note: update() closes the link at its next tick, and messages behind this one may
        // still be delivered before that.
        m_linkClose = true;
        LinkKeeper::CloseReason = info.m_i4reason;
    } catch (const ReadError& e) {
        LogFailure(message.cmd, e);
    }
}

// Hands a received message to its handler; nothing goes to the server. Exceptions derived from
// std::exception end here, so one bad message doesn't cost the others their turn.
void NetClientThread::SendMessage(int16_t cmd, engine::ByteView body) {
    try {
        MessageReader reader(body);
        Deliver(cmd, reader.buffer);
    } catch (const std::exception& e) {
        LogFailure(cmd, e);
    }
}

void NetClientThread::Deliver(int16_t cmd, NetReadBuffer& buffer) {
    // Handlers are copied: they may end the link, which forgets them.
    if (auto raw = msgExHandlers.find(cmd); raw != msgExHandlers.end()) return MsgExHandler(raw->second)(buffer);
    auto type = msgTypes.find(cmd);
    if (type == msgTypes.end()) return PassToScripts(cmd, buffer);
    MsgDataPtr record = MakeRecord(*type->second);
    record->unpack(buffer);
    // Without a handler the record is unpacked and let go. The scripts don't get the message
    // either, because its id has a type.
    if (auto known = msgHandlers.find(cmd); known != msgHandlers.end()) MsgHandler(known->second)(record);
}

bool NetClientThread::bindMsgHandler(int16_t cmd, MsgHandler handler) {
    if (!msgTypes.empty() && !msgTypes.contains(cmd))  // a login server knows none
        LogMgr::ErrorLog(engine::Format("Message {0} has no record: its handler won't hear of it", cmd));
    // The first handler stays; whoever wants to replace it has to unbind it before. A missing
    // record above is only logged, and the handler is bound all the same.
    if (msgHandlers.emplace(cmd, std::move(handler)).second) return true;
    LogMgr::ErrorLog(engine::Format("网络消息处理重复注册:{0}", cmd));
    return false;
}

bool NetClientThread::bindMsgExHandler(int16_t cmd, MsgExHandler handler) {
    if (msgExHandlers.emplace(cmd, std::move(handler)).second) return true;
    LogMgr::ErrorLog(engine::Format("网络扩展消息处理重复注册:{0}", cmd));
    return false;
}

// Keeps a pointer to tp, which must therefore outlive the entry. An unfit type is turned away
// before emplace and doesn't occupy the id.
bool NetClientThread::registerMsgType(int16_t cmd, const engine::TypeInfo& tp) {
    return tp.make && tp.Is(engine::TypeOf<MsgData>()) && msgTypes.emplace(cmd, &tp).second;
}

}  // namespace Orvex
