/*
 * Reads and writes a folder's packet list in two forms that hold the same facts: a little-endian
 * binary one and a text one with a line per packet. Loading goes through ParseBytesData or
 * ParseTextData, which throw on numbers or sizes that can't be right. A packet's name is stored in
 * neither form but rebuilt from version, level and id. UpdatePacketData and AppendPacketData sort
 * the list, while loading keeps the stored order.
 */
#include "client/assets/update/ABPacket.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <tuple>

#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "engine/io/Files.h"
#include "engine/text/Format.h"
#include "engine/text/Split.h"

namespace Orvex::inline AB {

namespace files = engine::files;
using engine::Bytes;
using engine::ByteView;
using engine::Split;

namespace {

/// Little-endian numbers out of a list whose every length is checked against what is left of it.
class Reader {
public:
    explicit Reader(ByteView bytes) : m_left(bytes) {}

    ByteView Take(size_t count) {
        if (count > m_left.size()) throw std::runtime_error("the packet list ends too early");
        ByteView taken = m_left.first(count);
        m_left = m_left.subspan(count);
        return taken;
    }
    template <class Whole>
    Whole Number() {
        // Gathered unsigned and cast at the end, which brings back the sign: FF FF FF FF becomes
        // 4294967295 and, as int32_t, -1. The result doesn't depend on the byte order of the
        // machine.
        uint64_t value = 0;
        ByteView bytes = Take(sizeof(Whole));
        for (size_t i = 0; i < bytes.size(); ++i) value |= uint64_t{bytes[i]} << (8 * i);
        return static_cast<Whole>(value);
    }
    /// Of things that take at least so many bytes each.
    size_t Count(size_t leastBytes) {
        auto count = Number<int32_t>();
        // Checked before the caller makes room for that many: with 50 bytes left and at least 24
        // for each, a count of 3 is refused since 50 / 24 is 2. Dividing avoids the overflow that
        // a product could have.
        if (count < 0 || static_cast<size_t>(count) > m_left.size() / leastBytes)
            throw std::runtime_error("the packet list holds less than it says");
        return static_cast<size_t>(count);
    }

private:
    ByteView m_left;
};

// So that the sum over any list is a number, too.
int64_t Checked(int64_t packetSize) {
    // It takes 2^23 packets of the largest size allowed, 2^40 bytes, for a sum to overflow
    // int64_t.
    if (packetSize < 0 || packetSize > int64_t{1} << 40)
        throw std::runtime_error("the packet list has an impossible size");
    return packetSize;
}

template <class Whole>
void Put(Bytes& bytes, Whole value) {
    for (size_t i = 0; i < sizeof(Whole); ++i)
        bytes.push_back(static_cast<uint8_t>(static_cast<uint64_t>(value) >> (8 * i)));
}

template <class Whole>
Whole Parse(std::string_view text) {
    if (auto value = ParseNumber<Whole>(text)) return *value;
    throw std::runtime_error("the packet list has \"" + std::string(text) + "\" for a number");
}

}  // namespace

ABPacketData::ABPacketData(int32_t version, int32_t level, int32_t packetId)
    : Version(version),
      Level(level),
      PacketId(packetId),
      PacketName(engine::Format("{0}-{1}-{2}-{3}.zip", version == 0 ? "base" : "update", version, level, packetId)) {}

void ABPacketData::AddFile(const std::string& relativePath) {
    if (std::find(Files.begin(), Files.end(), relativePath) == Files.end())
        Files.push_back(relativePath);
    else
        LogMgr::ErrorLog(engine::Format("Packet is repeat add the same file, relativePath:{0}", relativePath));
}

void ABPacketData::AddFile(const std::vector<std::string>& relativePaths) {
    Files.insert(Files.end(), relativePaths.begin(), relativePaths.end());
}

void ABPacket::UpdatePacketData(std::vector<ABPacketDataPtr> packets) {
    m_PacketData = std::move(packets);
    SortPacketData();
}

void ABPacket::AppendPacketData(ABPacketDataPtr packet) {
    bool listed = std::any_of(m_PacketData.begin(), m_PacketData.end(),
                              [&](const ABPacketDataPtr& other) { return other->PacketName == packet->PacketName; });
    if (listed) return LogMgr::ErrorLog("Append same abPacket data,check version");
    m_PacketData.push_back(std::move(packet));
    SortPacketData();
}

void ABPacket::SortPacketData() {
    std::stable_sort(m_PacketData.begin(), m_PacketData.end(), [](const ABPacketDataPtr& a, const ABPacketDataPtr& b) {
        // Version is compared crosswise, b's against a's, and so falls, while level and id rise:
        // 12-0-3, 12-1-1, 5-0-1, 0-0-2.
        return std::tie(b->Version, a->Level, a->PacketId) < std::tie(a->Version, b->Level, b->PacketId);
    });
}

std::vector<ABPacketDataPtr> ABPacket::ParseBytesData(ByteView bytes) {
    Reader reader(bytes);
    // 24 bytes make a packet without files: three numbers of 4, a size of 8 and a file count of 4.
    // Likewise a path takes at least the 2 bytes of its length.
    std::vector<ABPacketDataPtr> packets(reader.Count(24));
    for (ABPacketDataPtr& packet : packets) {
        auto version = reader.Number<int32_t>();
        auto level = reader.Number<int32_t>();
        // Version and level are read in statements of their own because the order in which
        // arguments are evaluated isn't fixed; here only one argument reads.
        packet = std::make_shared<ABPacketData>(version, level, reader.Number<int32_t>());
        packet->PacketSize = Checked(reader.Number<int64_t>());
        packet->Files.resize(reader.Count(2));
        for (std::string& file : packet->Files) {
            file = engine::AsText(reader.Take(reader.Number<uint16_t>()));
            // Cuts at the first zero byte; without one, find gives npos and min keeps the whole
            // length.
            file.resize(std::min(file.find('\0'), file.size()));
        }
    }
    return packets;
}

void ABPacket::LoadDataFromBytes() {
    m_PacketData.clear();
    if (!files::Exists(BytesFilePath())) return;
    auto bytes = files::Read(BytesFilePath());
    if (!bytes) throw std::runtime_error(BytesFilePath() + " can't be read");
    m_PacketData = ParseBytesData(*bytes);
}

void ABPacket::SaveDataToBytes() const {
    Bytes bytes;
    // Fields and widths must follow the order in which ParseBytesData reads them.
    Put(bytes, static_cast<int32_t>(m_PacketData.size()));
    for (const ABPacketDataPtr& packet : m_PacketData) {
        Put(bytes, packet->Version);
        Put(bytes, packet->Level);
        Put(bytes, packet->PacketId);
        Put(bytes, packet->PacketSize);
        Put(bytes, packet->FileCount());
        for (const std::string& file : packet->Files) {
            // The length has 16 bits: 65536 would be stored as 0 and shift all that follows.
            // Nothing is written yet when this throws, so the old file stays.
            if (file.size() > std::numeric_limits<uint16_t>::max())
                throw std::runtime_error("too long a path: " + file);
            Put(bytes, static_cast<uint16_t>(file.size()));
            bytes.insert(bytes.end(), file.begin(), file.end());
        }
    }
    if (!files::Write(BytesFilePath(), bytes)) throw std::runtime_error(BytesFilePath() + " can't be written");
}

ABPacketDataPtr ABPacket::ParseTextData(std::string_view line) {
    std::vector<std::string_view> fields = Split(line, ';');
    if (fields.size() < 5) throw std::runtime_error("the packet list has the line " + std::string(line));
    // The place of a field counts and its label isn't looked at: "Version:12" becomes "12".
    // Without a colon, npos + 1 is 0, which keeps the whole field.
    for (std::string_view& field : fields) field = field.substr(field.find(':') + 1);
    auto packet =
        std::make_shared<ABPacketData>(Parse<int32_t>(fields[0]), Parse<int32_t>(fields[1]), Parse<int32_t>(fields[2]));
    packet->PacketSize = Checked(Parse<int64_t>(fields[3]));
    for (std::string_view file : Split(fields[4], ',')) packet->Files.emplace_back(file);
    return packet;
}

// The reverse of ParseTextData, which splits at ';' and ',', so neither may occur in a path.
std::string ABPacket::DataConvertString(const ABPacketData& packet) {
    std::string paths;
    for (const std::string& file : packet.Files) paths += (paths.empty() ? "" : ",") + file;
    return engine::Format("Version:{0};Level:{1};PacketId:{2};PacketSize:{3};Files:{4};", packet.Version, packet.Level,
                          packet.PacketId, packet.PacketSize, paths);
}

void ABPacket::LoadDataFromText() {
    m_PacketData.clear();
    if (!files::Exists(TextFilePath())) return;
    auto text = files::ReadText(TextFilePath());
    if (!text) throw std::runtime_error(TextFilePath() + " can't be read");
    for (std::string_view line : Split(*text, '\n')) {
        // Lists with Windows line ends are read, too. Empty lines, such as one after the last line
        // break, are skipped.
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (!line.empty()) m_PacketData.push_back(ParseTextData(line));
    }
}

void ABPacket::SaveDataToText() const {
    std::string text;
    for (const ABPacketDataPtr& packet : m_PacketData) text += DataConvertString(*packet) + "\n";
    if (!files::WriteText(TextFilePath(), text)) throw std::runtime_error(TextFilePath() + " can't be written");
}

}  // namespace Orvex::inline AB
