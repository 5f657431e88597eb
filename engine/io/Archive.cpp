/*
 * Reads and writes zip archives in memory through libzip, and packs and unpacks single blocks with
 * LZ4 and LZMA. A ZipReader maps a file or holds bytes, checks the sizes of the entries once in
 * its constructor and keeps the list; Find and Read then use the same indices as libzip, and
 * Unpack writes the entries through Read. Another shares bytes and list but opens its own libzip
 * handle. ZipWriter only collects items until Finish builds the archive. Failures of archives and
 * LZMA are thrown, while the LZ4 functions return none.
 */
#include "engine/io/Archive.h"

#include <fcntl.h>
#include <lz4.h>
#include <lzma.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <utility>

#include "engine/io/Files.h"

namespace engine {

namespace {

// No deflated data grows by more when it is unpacked.
constexpr uint64_t mostDeflateRatio = 1032;
// Of a decoder; also bounds the dictionary that damaged LZMA data may ask for.
constexpr uint64_t mostLzmaMemory = uint64_t{256} << 20;

/// A file's bytes, read when they are needed. No descriptor stays open: hundreds of archives may be in use.
class MappedFile {
public:
    explicit MappedFile(const std::string& path) {
        int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
        struct stat state{};
        // An empty file, a folder or a device leaves m_data at MAP_FAILED and is refused below
        // like one that can't be opened.
        if (file >= 0 && fstat(file, &state) == 0 && S_ISREG(state.st_mode) && state.st_size > 0) {
            m_size = static_cast<size_t>(state.st_size);
            m_data = mmap(nullptr, m_size, PROT_READ, MAP_PRIVATE, file, 0);
        }
        // The mapping outlives the descriptor, and it keeps the old content when another file is
        // renamed over the path.
        if (file >= 0) close(file);
        // A constructor that throws runs no destructor, so munmap never gets MAP_FAILED.
        if (m_data == MAP_FAILED) throw std::runtime_error(path + " can't be read");
    }
    ~MappedFile() { munmap(m_data, m_size); }
    MappedFile(const MappedFile&) = delete;
    MappedFile& operator=(const MappedFile&) = delete;

    ByteView View() const { return {static_cast<const uint8_t*>(m_data), m_size}; }

private:
    void* m_data = MAP_FAILED;
    size_t m_size = 0;
};

[[noreturn]] void Damaged(const std::string& what) { throw std::runtime_error("The archive is damaged: " + what); }

std::string TextOf(zip_error_t* error) {
    // The text belongs to the error, so it is copied before zip_error_fini frees it.
    std::string text = zip_error_strerror(error);
    zip_error_fini(error);
    return text;
}

bool IsLink(zip_t* zip, zip_uint64_t index) {
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    // Archives made on Unix keep the file mode in the upper 16 bits: 0xA1FF0000 gives octal
    // 120777, a symbolic link. If the attributes can't be read, the entry doesn't count as a link.
    return zip_file_get_external_attributes(zip, index, 0, &system, &attributes) == 0 && system == ZIP_OPSYS_UNIX &&
           S_ISLNK(attributes >> 16);
}

}  // namespace

struct ZipReader::Archive {
    explicit Archive(const std::string& path) : file(std::make_shared<MappedFile>(path)) { Open(file->View()); }
    explicit Archive(Bytes held) : bytes(std::make_shared<Bytes>(std::move(held))) { Open(*bytes); }
    // Shares the bytes but opens them anew, since a zip_t has a state of its own that two threads
    // can't use at once.
    Archive(const Archive& other) : file(other.file), bytes(other.bytes) { Open(file ? file->View() : *bytes); }
    // Runs before the members are destroyed, so the handle is gone before the bytes that it reads.
    ~Archive() { zip_discard(zip); }

    void Open(ByteView data) {
        size = data.size();
        if (size == 0) Damaged("it is empty");
        zip_error_t error;
        zip_error_init(&error);
        // The 0 tells libzip not to free the data, which it doesn't copy either: file or bytes
        // must keep it in place as long as zip lives.
        zip_source_t* source = zip_source_buffer_create(data.data(), data.size(), 0, &error);
        zip = source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
        if (zip) return;
        // Only a successful open takes over the source; after a failure it is still ours.
        if (source) zip_source_free(source);
        Damaged(TextOf(&error));
    }

    // One of the two.
    std::shared_ptr<const MappedFile> file;
    std::shared_ptr<const Bytes> bytes;
    uint64_t size = 0;
    zip_t* zip = nullptr;
};

ZipReader::ZipReader(const std::string& path) : ZipReader(std::make_unique<Archive>(path)) {}
ZipReader::ZipReader(Bytes bytes) : ZipReader(std::make_unique<Archive>(std::move(bytes))) {}
ZipReader::ZipReader(ZipReader&&) noexcept = default;
ZipReader& ZipReader::operator=(ZipReader&&) noexcept = default;
// This and the moves are defined here because unique_ptr needs the complete Archive to delete it.
ZipReader::~ZipReader() = default;

ZipReader ZipReader::Another() const { return ZipReader(std::make_unique<Archive>(*m_archive), m_entries); }

ZipReader::ZipReader(std::unique_ptr<Archive> archive, SharedEntries known)
    : m_archive(std::move(archive)), m_entries(std::move(known)) {
    // The list of another reader of the same bytes has passed the checks below.
    if (m_entries) return;
    std::vector<ZipEntry> entries;
    uint64_t packedBytes = 0;
    auto count = static_cast<zip_uint64_t>(zip_get_num_entries(m_archive->zip, 0));
    for (zip_uint64_t i = 0; i < count; ++i) {
        zip_stat_t state;
        constexpr zip_uint64_t needed = ZIP_STAT_NAME | ZIP_STAT_SIZE | ZIP_STAT_COMP_SIZE | ZIP_STAT_COMP_METHOD;
        if (zip_stat_index(m_archive->zip, i, 0, &state) != 0 || (state.valid & needed) != needed) Damaged("an entry");
        // Entries that share their data could add up to any size.
        if (state.comp_size > m_archive->size - packedBytes) Damaged("its entries are larger than itself");
        // The sum never exceeds the archive's size, so the subtraction above can't wrap. In an
        // archive of 1000 bytes, a first entry of 600 packed bytes leaves 400, and a second one of
        // 600 is refused.
        packedBytes += state.comp_size;
        bool deflated = state.comp_method == ZIP_CM_DEFLATE;
        if (!deflated && state.comp_method != ZIP_CM_STORE)
            Damaged(std::string(state.name) + " is packed in an unknown way");
        // Read reserves the stated size before it unpacks, so this bounds the memory: 10 deflated
        // bytes may claim 10320 at most, 10 stored ones just 10.
        if (state.size > (deflated ? state.comp_size * mostDeflateRatio : state.comp_size))
            Damaged(std::string(state.name) + " can't be as large as it says");
        std::string name = state.name;
        bool isFolder = name.ends_with('/');
        entries.push_back({std::move(name), static_cast<int64_t>(state.size), isFolder, IsLink(m_archive->zip, i)});
    }
    m_entries = std::make_shared<const std::vector<ZipEntry>>(std::move(entries));
}

std::optional<size_t> ZipReader::Find(const std::string& name) const {
    zip_int64_t index = zip_name_locate(m_archive->zip, name.c_str(), 0);
    return index < 0 ? std::nullopt : std::optional(static_cast<size_t>(index));
}

Bytes ZipReader::Read(size_t index) const {
    // Throws std::out_of_range for an index beyond the list.
    const ZipEntry& entry = m_entries->at(index);
    std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen_index(m_archive->zip, index, 0), zip_fclose);
    if (!file) Damaged(entry.name + ": " + zip_strerror(m_archive->zip));
    Bytes bytes(static_cast<size_t>(entry.size));
    size_t read = 0;
    // The checksum is compared by the read that finds the end.
    uint8_t beyond = 0;
    // An entry of 5 bytes takes at least two rounds: one fills the buffer, the last asks for one
    // byte more and must get none. An empty entry starts with that last round.
    for (;;) {
        bool full = read == bytes.size();
        zip_int64_t count =
            full ? zip_fread(file.get(), &beyond, 1) : zip_fread(file.get(), &bytes[read], bytes.size() - read);
        if (count < 0) Damaged(entry.name + ": " + zip_file_strerror(file.get()));
        // Catches both directions: no more data before the buffer is full, or a further byte after
        // it.
        if (full != (count == 0)) Damaged(entry.name + " has another size than it says");
        if (full) return bytes;
        read += static_cast<size_t>(count);
    }
}

void ZipReader::Unpack(const std::string& folder, const Wanted& wanted, const Check& check, bool flush) const {
    // Goes through all the entries before the first write, also those that wanted would leave out.
    for (const ZipEntry& entry : *m_entries)
        if (entry.isLink || !files::IsInside(entry.name))
            throw std::runtime_error("The archive holds the unsafe name " + entry.name);
    for (size_t i = 0; i < m_entries->size(); ++i) {
        const ZipEntry& entry = (*m_entries)[i];
        if (wanted && !wanted(entry)) continue;
        std::string path = folder + "/" + entry.name;
        if (entry.isFolder) {
            if (!files::MakeFolder(path)) throw std::runtime_error(path + " can't be made");
            continue;
        }
        // Read has compared the checksum by the time check sees the bytes. If a later entry
        // throws, the files already written stay.
        Bytes bytes = Read(i);
        if (check) check(entry, bytes);
        if (!files::Write(path, bytes, flush)) throw std::runtime_error(path + " can't be written");
    }
}

void ZipWriter::Add(const std::string& name, Bytes bytes, bool isPacked) {
    m_items.push_back({name, std::move(bytes), false, isPacked});
}
void ZipWriter::AddFolder(const std::string& name) { m_items.push_back({name, {}, true, false}); }

Bytes ZipWriter::Finish() {
    // The items must outlive zip, which only points to their bytes and reads them in zip_close.
    // The writer is empty even if something below throws.
    auto items = std::exchange(m_items, {});
    // An empty archive is just the record that ends a zip: 4 bytes of signature and 18 zeros.
    Bytes bytes{'P', 'K', 5, 6};
    bytes.resize(22);
    if (items.empty()) return bytes;  // the library would write nothing

    zip_error_t error;
    zip_error_init(&error);
    std::unique_ptr<zip_source_t, decltype(&zip_source_free)> target(zip_source_buffer_create(nullptr, 0, 0, &error),
                                                                     zip_source_free);
    if (!target) throw std::runtime_error(TextOf(&error));
    // Opening the archive takes over one reference, and zip_close gives it up. This second one
    // keeps the finished bytes readable afterwards.
    zip_source_keep(target.get());
    std::unique_ptr<zip_t, decltype(&zip_discard)> zip(zip_open_from_source(target.get(), ZIP_TRUNCATE, &error),
                                                       zip_discard);
    if (!zip) {
        // The failed open has left its reference to us; target frees the other.
        zip_source_free(target.get());
        throw std::runtime_error(TextOf(&error));
    }
    auto check = [&](bool worked) {
        if (!worked) throw std::runtime_error("The archive can't be made: " + std::string(zip_strerror(zip.get())));
    };
    for (const Item& item : items) {
        zip_int64_t index = -1;
        if (item.isFolder) {
            index = zip_dir_add(zip.get(), item.name.c_str(), ZIP_FL_ENC_UTF_8);
        } else {
            zip_source_t* source = zip_source_buffer(zip.get(), item.bytes.data(), item.bytes.size(), 0);
            index = source ? zip_file_add(zip.get(), item.name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
            // zip_file_add owns the source only when it succeeds.
            if (source && index < 0) zip_source_free(source);
        }
        check(index >= 0);
        auto entry = static_cast<zip_uint64_t>(index);
        // One fixed day: the archive doesn't tell when it was made.
        constexpr zip_uint16_t january1980 = 1 << 5 | 1;
        // The day is in the lowest 5 bits, the month in the next 4 and the years since 1980 above:
        // 1 << 5 | 1 = 33 is 1 January 1980.
        check(zip_file_set_dostime(zip.get(), entry, 0, january1980, 0) == 0);
        const zip_int32_t method = item.isPacked ? ZIP_CM_STORE : ZIP_CM_DEFLATE;
        if (!item.isFolder) check(zip_set_file_compression(zip.get(), entry, method, 9) == 0);
    }
    check(zip_close(zip.get()) == 0);
    // A successful zip_close has freed the handle, so the deleter must not discard it again. After
    // a failure, check throws with the handle still owned and it is discarded.
    [[maybe_unused]] zip_t* closed = zip.release();

    if (zip_source_open(target.get()) != 0) throw std::runtime_error("The archive can't be read back");
    // The way to the end and back only finds the size; bytes, so far the empty archive, is then
    // overwritten.
    zip_source_seek(target.get(), 0, SEEK_END);
    bytes.resize(static_cast<size_t>(std::max<zip_int64_t>(zip_source_tell(target.get()), 0)));
    zip_source_seek(target.get(), 0, SEEK_SET);
    zip_int64_t read = zip_source_read(target.get(), bytes.data(), bytes.size());
    zip_source_close(target.get());
    if (read != static_cast<zip_int64_t>(bytes.size())) throw std::runtime_error("The archive can't be read back");
    return bytes;
}

size_t Lz4Bound(size_t size) {
    // 1000 bytes need at most 1000 + 1000 / 255 + 16 = 1019. Above LZ4's limit the result is 0,
    // which also keeps the cast to int in range.
    return size > LZ4_MAX_INPUT_SIZE ? 0 : static_cast<size_t>(LZ4_compressBound(static_cast<int>(size)));
}

namespace {

using Lz4Call = int (*)(const char* from, char* into, int fromSize, int intoSize);

// LZ4 counts in int. Longer input is refused, while a longer target is merely used up to that
// limit.
std::optional<size_t> RunLz4(Lz4Call call, ByteView bytes, std::span<uint8_t> into) {
    constexpr size_t most = std::numeric_limits<int>::max();
    if (bytes.size() > most) return std::nullopt;
    int size = call(reinterpret_cast<const char*>(bytes.data()), reinterpret_cast<char*>(into.data()),
                    static_cast<int>(bytes.size()), static_cast<int>(std::min(into.size(), most)));
    return size < 0 ? std::nullopt : std::optional(static_cast<size_t>(size));
}

struct LzmaStream : lzma_stream {
    LzmaStream() : lzma_stream(LZMA_STREAM_INIT) {}
    // Frees the coder's memory also when an exception leaves the functions below.
    ~LzmaStream() { lzma_end(this); }
};

}  // namespace

std::optional<size_t> CompressLz4(ByteView bytes, std::span<uint8_t> into) {
    auto size = RunLz4(LZ4_compress_default, bytes, into);
    // The compressor reports failure as 0, and even empty input gives one byte. For the
    // decompressor 0 is a valid, empty result and failure is negative, so only this function
    // rejects 0.
    return size && *size > 0 ? size : std::nullopt;
}

std::optional<size_t> DecompressLz4(ByteView bytes, std::span<uint8_t> into) {
    return RunLz4(LZ4_decompress_safe, bytes, into);
}

Bytes CompressLzma(ByteView bytes) {
    // The library's own writer of this format leaves the length out.
    lzma_options_lzma options{};
    lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
    // This variant of the filter writes no end marker unless a flag asks for it, so the length in
    // the header tells where the data ends.
    lzma_filter filters[] = {{LZMA_FILTER_LZMA1EXT, &options}, {LZMA_VLI_UNKNOWN, nullptr}};
    Bytes packed(13);
    if (lzma_properties_encode(filters, packed.data()) != LZMA_OK) throw std::runtime_error("LZMA failed");
    // Lowest byte first: a length of 300 puts 44 into packed[5] and 1 into packed[6].
    for (size_t i = 0; i < 8; ++i) packed[5 + i] = static_cast<uint8_t>(uint64_t{bytes.size()} >> (8 * i));

    LzmaStream stream;
    if (lzma_raw_encoder(&stream, filters) != LZMA_OK) throw std::runtime_error("LZMA failed");
    stream.next_in = bytes.data();
    stream.avail_in = bytes.size();
    for (lzma_ret state = LZMA_OK; state != LZMA_STREAM_END;) {
        size_t done = packed.size();
        // Resizing may move the bytes, so next_out is set anew in each round. For 10000 bytes a
        // round offers 5000; if 3000 are used, the resize below cuts off the other 2000.
        packed.resize(done + std::max<size_t>(bytes.size() / 2, 4096));
        stream.next_out = &packed[done];
        stream.avail_out = packed.size() - done;
        state = lzma_code(&stream, LZMA_FINISH);
        packed.resize(packed.size() - stream.avail_out);
        if (state != LZMA_OK && state != LZMA_STREAM_END) throw std::runtime_error("LZMA failed");
    }
    return packed;
}

Bytes DecompressLzma(ByteView bytes, size_t most) {
    LzmaStream stream;
    if (lzma_auto_decoder(&stream, mostLzmaMemory, 0) != LZMA_OK) throw std::runtime_error("LZMA failed");
    stream.next_in = bytes.data();
    stream.avail_in = bytes.size();
    Bytes unpacked;
    for (lzma_ret state = LZMA_OK; state != LZMA_STREAM_END;) {
        // The room grows by 65536 bytes first and then doubles, so memory follows what was really
        // unpacked and not the length in the header.
        size_t done = unpacked.size();
        // One byte more than allowed tells whether there is one.
        unpacked.resize(std::min(done + std::max<size_t>(done, 65536), most + 1));
        stream.next_out = unpacked.data() + done;
        stream.avail_out = unpacked.size() - done;
        state = lzma_code(&stream, LZMA_FINISH);
        unpacked.resize(unpacked.size() - stream.avail_out);
        // Keeps done at or below most, so each further round has room for at least one byte.
        if (unpacked.size() > most) throw std::runtime_error("The LZMA data is larger than allowed");
        // Data that needs more than mostLzmaMemory ends here too, as does data cut short: without
        // progress lzma_code soon returns LZMA_BUF_ERROR, so the loop can't run forever.
        if (state != LZMA_OK && state != LZMA_STREAM_END) throw std::runtime_error("The LZMA data is damaged");
    }
    return unpacked;
}

}  // namespace engine
