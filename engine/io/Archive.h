#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/io/Bytes.h"

/// Archives and compressed data. Damaged data throws std::runtime_error, and nothing is reserved on its word alone.
namespace engine {

struct ZipEntry {
    std::string name;  // as it stands in the archive: check it with files::IsInside before it becomes a path
    int64_t size = 0;  // unpacked
    bool isFolder = false;
    bool isLink = false;
};

/// A zip archive that is read. One thread at a time.
class ZipReader {
public:
    /// The file must not be cut while the reader lives; one that is replaced by files::Write is safe.
    explicit ZipReader(const std::string& path);
    explicit ZipReader(Bytes bytes);
    ~ZipReader();
    ZipReader(ZipReader&&) noexcept;
    ZipReader& operator=(ZipReader&&) noexcept;
    /// One more reader of the same bytes, for another thread; also when the file has been replaced since.
    ZipReader Another() const;

    /// In the archive's order.
    const std::vector<ZipEntry>& Entries() const { return *m_entries; }
    std::optional<size_t> Find(const std::string& name) const;
    Bytes Read(size_t entry) const;

    /// Decides before an entry is read whether it is written.
    using Wanted = std::function<bool(const ZipEntry& entry)>;
    /// Sees a file before it is written, and throws to refuse it.
    using Check = std::function<void(const ZipEntry& entry, ByteView bytes)>;
    /// Writes the entries below the folder, each file whole or not at all. An archive with a link or with a name that
    /// leads out of the folder is refused before anything is written. `flush` as in files::Write.
    void Unpack(const std::string& folder, const Wanted& wanted = {}, const Check& check = {}, bool flush = true) const;

private:
    struct Archive;
    using SharedEntries = std::shared_ptr<const std::vector<ZipEntry>>;
    explicit ZipReader(std::unique_ptr<Archive> archive, SharedEntries entries = nullptr);

    std::unique_ptr<Archive> m_archive;
    SharedEntries m_entries;
};

/// Collects files into a zip archive. The same files in the same order give the same bytes.
class ZipWriter {
public:
    /// `isPacked`: it would hardly get smaller, and is stored as it is.
    void Add(const std::string& name, Bytes bytes, bool isPacked = false);
    void AddFolder(const std::string& name);
    /// The archive; the writer is empty from then on.
    Bytes Finish();

private:
    struct Item {
        std::string name;
        Bytes bytes;
        bool isFolder, isPacked;
    };
    std::vector<Item> m_items;
};

/// The largest size that so many bytes can have after CompressLz4.
size_t Lz4Bound(size_t size);
/// LZ4's block format. The size of the result, or none when it doesn't fit.
std::optional<size_t> CompressLz4(ByteView bytes, std::span<uint8_t> into);
std::optional<size_t> DecompressLz4(ByteView bytes, std::span<uint8_t> into);

/// 5 bytes of properties, the length as 8 bytes, little-endian, and the data.
Bytes CompressLzma(ByteView bytes);
/// Also reads the xz format. Throws when the result would be larger than `most`.
Bytes DecompressLzma(ByteView bytes, size_t most = size_t{1} << 30);

}  // namespace engine
