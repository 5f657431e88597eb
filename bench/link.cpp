/*
 * Measures the way of a message from received bytes to an event: cutting and decompressing frames,
 * unpacking records, and handling them. Most benchmarks pass Compare two functions, the client's
 * own way and a barer one that does the same core work. WaitingMessages measures memory instead of
 * time. For the login records, the macros below turn the record definitions into plain copying
 * functions, which serve as the barer side.
 */
#include <benchmark/benchmark.h>
#include <lz4.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <deque>

#include "bench/Compare.h"
#include "client/core/LogMgr.h"
#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/PacketStream.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/records/Equipment.h"
#include "client/net/records/Login.h"
#include "client/net/records/Record.h"
#include "client/start/Program.h"
#include "demo/GameFrames.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

using namespace Orvex;

namespace {

// The records of the login, copied field by field as one would write it by hand, without looking at the message's end.
#define REQUEST(record, id) RECORD(record)
#define REPLY(record, id) RECORD(record)
// Opens an overload of Copy for one record, which END closes. at is the reading position and is
// returned moved past the record, so that calls can be chained.
#define RECORD(record) [[maybe_unused]] const uint8_t* Copy([[maybe_unused]] record& to, const uint8_t* at) {
#define FIELD(type, name)                    \
    std::memcpy(&to.name, at, sizeof(type)); \
    at += sizeof(type);
#define BYTES(size, name)                  \
    std::memcpy(to.name.data(), at, size); \
    at += size;
// Expands to nothing, as REST does, so at doesn't move: a field after one of these would be read
// from the wrong place.
#define ARRAY(type, size, name)
// The count must come before the list in the record, as it is read from the part already copied.
#define LIST(type, name, count)                    \
    to.name.resize(static_cast<size_t>(to.count)); \
    for (type & item : to.name) at = Copy(item, at);
#define REST(name)
#define END    \
    return at; \
    }
// Lets LIST hold plain bytes as well. It has to stand before the include, because the functions
// generated there must find it.
[[maybe_unused]] const uint8_t* Copy(uint8_t& to, const uint8_t* at) { return to = *at, at + 1; }
#include "client/net/records/Login.def"

constexpr int many = 1000;

template <class T>
void CompareUnpacking(benchmark::State& state, const engine::Bytes& message) {
    Compare(
        state,
        [&] {
            for (int i = 0; i < many; ++i) {
                // One buffer serves all rounds, so Init has to set it back to the start of the
                // message each time.
                NetReadBuffer& buffer = NetReadBuffer::CacheBuff();
                buffer.Init(message, 0, static_cast<int32_t>(message.size()));
                T record;
                record.unpack(buffer);
                benchmark::DoNotOptimize(record);
            }
        },
        [&] {
            for (int i = 0; i < many; ++i) {
                T record;
                // Copy knows no end, so the message must cover all the fields it reads.
                Copy(record, message.data());
                benchmark::DoNotOptimize(record);
            }
        });
}

}  // namespace

/// Five roles, against copying each field by hand. At most 1.5.
static void UnpackRoleInfo(benchmark::State& state) {
    // Two leading bytes and five roles of 112 bytes, 562 in all. Every byte is 1 except the
    // second, which holds the number of roles.
    engine::Bytes message(2 + 5 * 112, 1);
    message[1] = 5;
    CompareUnpacking<MsgData_sRoleInfo>(state, message);
}
BENCHMARK(UnpackRoleInfo)->UseManualTime();

/// Against copying each field by hand. At most 1.5.
static void UnpackMeInfo(benchmark::State& state) { CompareUnpacking<MsgData_sMeInfo>(state, engine::Bytes(188, 1)); }
BENCHMARK(UnpackMeInfo)->UseManualTime();

/// A stream of 100,000 compressed frames, cut and decoded, against LZ4 alone over the same bodies. At most 2.
static void DecodeStream(benchmark::State& state) {
    constexpr size_t frames = 100000;
    engine::Bytes body, stream;  // a list of the roles that stand around
    // Twelve entries of 112 bytes make a body of 1,344 bytes.
    for (int32_t role = 0; role < 12; ++role) {
        engine::Bytes entry(112);
        std::memcpy(entry.data(), &role, 4);
        std::memcpy(&entry[8], "Wanderer", 8);
        entry[40] = static_cast<uint8_t>(17 * role);
        // Wraps around from role 7 on, where 273 becomes 17. The entries only need to differ from
        // one another.
        entry[60] = static_cast<uint8_t>(39 * role);
        body.insert(body.end(), entry.begin(), entry.end());
    }
    const engine::Bytes frame = demo::MakeFrame(8002, body);
    // What remains of a frame without its header is the packed body.
    const size_t packedSize = frame.size() - PacketHeader::Length;
    for (size_t i = 0; i < frames; ++i) stream.insert(stream.end(), frame.begin(), frame.end());

    engine::Bytes packed(static_cast<size_t>(LZ4_compressBound(static_cast<int>(body.size()))));
    // The same body packed without a frame. Its pieces are cut at packedSize below, so this must
    // give the same length as MakeFrame does.
    LZ4_compress_default(reinterpret_cast<char*>(body.data()), reinterpret_cast<char*>(packed.data()),
                         static_cast<int>(body.size()), static_cast<int>(packed.size()));
    engine::Bytes bodies;
    for (size_t i = 0; i < frames; ++i)
        bodies.insert(bodies.end(), packed.begin(), packed.begin() + static_cast<ptrdiff_t>(packedSize));

    PacketStream received;
    RecvBuffer message;
    // Gives the LZ4 side room for a whole body even if no frame has been taken into the message
    // yet.
    message.SetLength(static_cast<int32_t>(body.size()));
    size_t taken = 0;
    Compare(
        state,
        [&] {
            for (size_t at = 0; at < stream.size();) {
                std::span<uint8_t> space = received.Space();
                // Pieces end anywhere, often inside a frame. The begun frame waits in the stream
                // until the next piece completes it, and the loop below takes those that are
                // whole.
                size_t count = std::min({space.size(), stream.size() - at, size_t{32768}});  // as a socket gives it
                std::memcpy(space.data(), &stream[at], count);
                received.Added(count);
                at += count;
                while (received.HasFrame()) taken += received.Take(message);
            }
        },
        [&] {
            for (size_t i = 0; i < frames; ++i)
                LZ4_decompress_safe(reinterpret_cast<const char*>(&bodies[i * packedSize]),
                                    reinterpret_cast<char*>(message.data.data()), static_cast<int>(packedSize),
                                    static_cast<int>(message.data.size()));
        });
    // Dropping frames would look like speed, so each pass has to deliver all 100,000.
    if (taken != frames * static_cast<size_t>(state.iterations())) state.SkipWithError("frames are missing");
    state.counters["bytes"] = static_cast<double>(packedSize);
}
BENCHMARK(DecodeStream)->UseManualTime();

/// What 1,000 messages of 100 bytes hold while they wait. Less than 2 MiB.
static void WaitingMessages(benchmark::State& state) {
    const engine::Bytes frame = demo::MakeFrame(8740, engine::Bytes(100, 1));
    size_t bytes = 0;
    for (auto _ : state) {
        PacketStream received;
        std::deque<std::shared_ptr<RecvBuffer>> waiting;
        // Read once the stream and the queue exist, so the difference covers what they allocate
        // from here on: messages, the queue's own blocks and any growth of the stream.
        size_t before = mallinfo2().uordblks;
        for (int i = 0; i < many; ++i) {
            std::copy(frame.begin(), frame.end(), received.Space().begin());
            received.Added(frame.size());
            waiting.push_back(std::make_shared<RecvBuffer>());
            received.Take(*waiting.back());
        }
        // Overwritten in each iteration, so the last one is reported. 2 MiB over 1,000 messages
        // allows about 2,097 bytes for each.
        bytes = mallinfo2().uordblks - before;
    }
    state.counters["MiB"] = static_cast<double>(bytes) / (1 << 20);
}
BENCHMARK(WaitingMessages);

/// Messages that become events, of 0 and 1,000 items, against unpacking them. At most 1.2, as nobody reads the log.
static void HandleMessage(benchmark::State& state) {
    engine::World world;
    RegisterTypes();
    LogMgr::EnableLog = false;
    MsgData_sEquipInfo info;
    info.items.resize(static_cast<size_t>(state.range(0)));
    // Kept equal to the number of items, so that the packed message agrees with itself.
    info.count = static_cast<uint32_t>(info.items.size());
    NetWriteBuffer buffer(100000);
    info.pack(buffer);
    // Only the part that was written, not the whole capacity of the buffer.
    const engine::Bytes message(buffer.buff.begin(), buffer.buff.begin() + buffer.Length());
    // Used by both sides, so that they differ only in what the handler does with the record.
    auto unpack = [&] {
        NetReadBuffer& reader = NetReadBuffer::CacheBuff();
        reader.Init(message, 0, static_cast<int32_t>(message.size()));
        MsgDataPtr record = MakeRecord(engine::TypeOf<MsgData_sEquipInfo>());
        record->unpack(reader);
        return record;
    };
    // Looked up once outside the timed functions, so the search isn't measured.
    const MessageHandler& handler = *FindHandler("OnEquipInfo");
    Compare(
        state,
        [&] {
            for (int i = 0; i < many; ++i) handler.Handle(unpack());
        },
        [&] {
            for (int i = 0; i < many; ++i) benchmark::DoNotOptimize(unpack());
        });
}
// Without items the fixed cost of a message shows; with 1,000 it is the cost of the items.
BENCHMARK(HandleMessage)->Arg(0)->Arg(1000)->UseManualTime();

BENCHMARK_MAIN();
