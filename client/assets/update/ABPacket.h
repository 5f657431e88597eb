#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/io/Bytes.h"

namespace Orvex::inline AB {

/// One zipped packet of bundles on the content server.
class ABPacketData {
public:
    ABPacketData() = default;
    ABPacketData(int32_t version, int32_t level, int32_t packetId);

    int32_t Version = 0;  // 0: base content; above: an update
    int32_t Level = 0;    // within the version, lower ones first
    int32_t PacketId = 0;
    int64_t PacketSize = 0;  // of the zip file
    std::string PacketName;  // "base-0-2-7.zip", "update-12-0-3.zip"
    std::vector<std::string> Files;

    /// One that is listed already is logged and dropped.
    void AddFile(const std::string& relativePath);
    void AddFile(const std::vector<std::string>& relativePaths);
    void RemoveFile(const std::string& relativePath) { std::erase(Files, relativePath); }
    void UpdatePacketSize(int64_t size) { PacketSize = size; }
    int FileCount() const { return static_cast<int>(Files.size()); }
};
using ABPacketDataPtr = std::shared_ptr<ABPacketData>;

/// The packet list of a folder, in a binary form for the client and a text form for those who publish.
class ABPacket {
public:
    /// The folder ends with a slash.
    explicit ABPacket(std::string fileDir) : m_FileDir(std::move(fileDir)) {}

    static const std::string& BytesFileName() { return m_BytesFileName; }
    std::string TextFilePath() const { return m_FileDir + m_TextFileName; }
    std::string BytesFilePath() const { return m_FileDir + m_BytesFileName; }

    void UpdatePacketData(std::vector<ABPacketDataPtr> packets);
    /// One of a name that is listed already is logged and dropped.
    void AppendPacketData(ABPacketDataPtr packet);
    /// The newest version first, the base content last; then by level and number.
    void SortPacketData();
    const std::vector<ABPacketDataPtr>& GetPacketData() const { return m_PacketData; }

    // A missing file leaves the list empty, a damaged one throws std::runtime_error. Saving throws when it fails.
    void LoadDataFromBytes();
    void LoadDataFromText();
    void SaveDataToBytes() const;
    void SaveDataToText() const;

    static std::vector<ABPacketDataPtr> ParseBytesData(engine::ByteView bytes);
    static ABPacketDataPtr ParseTextData(std::string_view line);
    static std::string DataConvertString(const ABPacketData& packet);

private:
    inline static const std::string m_TextFileName = "ABPacketData.txt";
    inline static const std::string m_BytesFileName = "ABPacketData.bytes";

    std::string m_FileDir;
    std::vector<ABPacketDataPtr> m_PacketData;
};

}  // namespace Orvex::inline AB
