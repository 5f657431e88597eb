/*
 * Wraps POSIX calls and std::filesystem so that failures are reported through results such as
 * false, -1 or none. Whole files are replaced by writing a temporary neighbour and renaming it
 * over the target. Writes in place share a loop that finishes partial writes, and go either
 * through a single call or through a Writer that holds a lock. The folder for the program's data
 * is one shared value, worked out on first use and replaceable, without a lock of its own.
 */
#include "engine/io/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <regex>
#include <utility>

namespace engine::files {

namespace fs = std::filesystem;

namespace {

constexpr int64_t leftToOthers = int64_t{100} << 20;  // bytes

bool MakeFolderOf(const std::string& path) {
    fs::path folder = fs::path(path).parent_path();
    return folder.empty() || MakeFolder(folder.string());
}

// pwrite may take only part of the bytes or be interrupted by a signal, so the rest is tried again
// from the advanced offset. A result of 0 counts as failure, as it could otherwise repeat forever.
// Having no bytes to write is a success.
bool WriteAll(int file, ByteView bytes, int64_t offset) {
    while (!bytes.empty()) {
        ssize_t written = pwrite(file, bytes.data(), bytes.size(), offset);
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes = bytes.subspan(static_cast<size_t>(written));
        offset += written;
    }
    return true;
}

/// "$XDG_DATA_HOME/program", by default "~/.local/share/program".
std::string UsersFolder() {
    std::error_code error;
    std::string program = fs::read_symlink("/proc/self/exe", error).filename().string();
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && *data == '/') return std::string(data) + "/" + program;
    const char* home = std::getenv("HOME");
    return std::string(home ? home : "/tmp") + "/.local/share/" + program;
}

std::string& DataFolderValue() {
    static std::string folder = UsersFolder();
    return folder;
}

}  // namespace

const std::string& DataFolder() { return DataFolderValue(); }

// Stops at one character, so "/" stays the root while "/a//" becomes "/a".
void SetDataFolder(std::string folder) {
    while (folder.size() > 1 && folder.back() == '/') folder.pop_back();
    DataFolderValue() = std::move(folder);
}

bool Exists(const std::string& path) {
    std::error_code error;
    return fs::exists(path, error);
}

bool IsFolder(const std::string& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}

int64_t Size(const std::string& path) {
    std::error_code error;
    auto size = fs::file_size(path, error);
    return error ? -1 : static_cast<int64_t>(size);
}

// Joins inode, size and modification time to the nanosecond. Write's rename puts another inode in
// place, so a new file of equal size and time still differs from the one it replaced.
std::string StateOf(const std::string& path) {
    struct stat state{};
    if (stat(path.c_str(), &state) != 0) return "";
    std::string text;
    for (int64_t number : {static_cast<int64_t>(state.st_ino), static_cast<int64_t>(state.st_size),
                           static_cast<int64_t>(state.st_mtim.tv_sec), static_cast<int64_t>(state.st_mtim.tv_nsec)})
        text += std::to_string(number) + " ";
    return text;
}

std::optional<Bytes> Read(const std::string& path) {
    // On Linux a folder can be opened for reading, so it is turned away before the stream is
    // tried.
    if (IsFolder(path)) return std::nullopt;
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    Bytes bytes(static_cast<size_t>(std::max<int64_t>(Size(path), 0)));
    file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    // A file that shrank after its size was taken is refused rather than returned with zeros at
    // its end.
    if (file.gcount() != static_cast<std::streamsize>(bytes.size())) return std::nullopt;
    return bytes;
}

std::optional<std::string> ReadText(const std::string& path) {
    auto bytes = Read(path);
    if (!bytes) return std::nullopt;
    return std::string(bytes->begin(), bytes->end());
}

bool Write(const std::string& path, ByteView bytes, bool flush) {
    static std::atomic<unsigned> next = 0;
    if (!MakeFolderOf(path)) return false;
    // In the target's own folder, since a rename can't cross file systems. Process and counter
    // keep simultaneous writers apart: "a.txt" may go through "a.txt.4711-0.tmp".
    std::string temporary = path + "." + std::to_string(getpid()) + "-" + std::to_string(next++) + ".tmp";
    int file = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file < 0) return false;
    // On the disk before it gets its name: a power cut leaves the old file or the whole new one.
    bool written = WriteAll(file, bytes, 0) && (!flush || fsync(file) == 0);
    // close stands first in the condition so that it runs even after a failed write.
    written = close(file) == 0 && written;
    if (written && Rename(temporary, path)) return true;
    unlink(temporary.c_str());
    return false;
}

bool WriteText(const std::string& path, std::string_view text) { return Write(path, AsBytes(text)); }

void DeleteLeftovers(const std::string& folder) {
    // The first group is the process number. Files with this process's own number are kept, as
    // Write may be using them on another thread.
    static const std::regex temporary(R"(\.(\d+)-\d+\.tmp$)");
    std::smatch name;
    for (const std::string& file : List(folder))
        if (std::regex_search(file, name, temporary) && name[1] != std::to_string(getpid()))
            Delete(folder + "/" + file);
}

bool Flush(const std::string& path) {
    int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    bool flushed = fsync(file) == 0;
    close(file);
    return flushed;
}

bool WriteAt(const std::string& path, int64_t offset, ByteView bytes) {
    if (!MakeFolderOf(path)) return false;
    int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644);
    if (file < 0) return false;
    bool written = WriteAll(file, bytes, offset);
    return close(file) == 0 && written;
}

bool MakeFolder(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    return IsFolder(path);
}

bool HasRoom(const std::string& folder, int64_t bytes) {
    std::error_code error;
    const auto space = fs::space(folder, error);
    // When the space can't be measured, the answer is yes. With 300 MiB available, a request for
    // 200 MiB passes with exactly 100 MiB left, and one byte more fails.
    return error || static_cast<int64_t>(space.available) - bytes >= leftToOthers;
}

bool Delete(const std::string& path) {
    std::error_code error;
    fs::remove_all(path, error);
    return !error;
}

bool Rename(const std::string& from, const std::string& to) {
    std::error_code error;
    fs::rename(from, to, error);
    return !error;
}

std::vector<std::string> List(const std::string& folder) {
    std::vector<std::string> found;
    std::error_code error;
    // A folder that can't be opened gives an empty list; an error on the way ends the walk with
    // what was found so far.
    for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error))
        if (at->is_regular_file(error)) found.push_back(at->path().lexically_relative(folder).generic_string());
    std::sort(found.begin(), found.end());
    return found;
}

bool IsInside(std::string_view path) {
    if (path.empty() || path.front() == '/') return false;
    for (char c : path)
        if (c == '\\' || c == ':' || static_cast<unsigned char>(c) < 0x20) return false;
    // Compares whole parts, so "a/../b" is refused and "a..b" is allowed. Without another slash,
    // end is the path's size and the loop stops after that part.
    for (size_t start = 0; start <= path.size();) {
        size_t end = std::min(path.find('/', start), path.size());
        if (path.substr(start, end - start) == "..") return false;
        start = end + 1;
    }
    return true;
}

bool IsPlainName(std::string_view name) {
    return !name.empty() && std::all_of(name.begin(), name.end(), [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
    });
}

Writer::Writer(const std::string& path) : m_file(-1) {
    if (!MakeFolderOf(path)) return;
    m_file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644);
    // The lock belongs to this open file, so a second Writer in the same process is refused too.
    // On refusal the descriptor is closed, and -1 marks the writer as unusable.
    if (m_file >= 0 && flock(m_file, LOCK_EX | LOCK_NB) != 0) close(std::exchange(m_file, -1));
}

Writer::~Writer() {
    if (m_file >= 0) close(m_file);
}

// Leaves -1 behind, so that only the new owner closes the file and drops the lock.
Writer::Writer(Writer&& other) noexcept : m_file(std::exchange(other.m_file, -1)) {}

int64_t Writer::Size() const {
    struct stat state{};
    return fstat(m_file, &state) == 0 ? state.st_size : -1;
}

bool Writer::Write(int64_t offset, ByteView bytes) { return WriteAll(m_file, bytes, offset); }

bool Writer::SetSize(int64_t size) { return ftruncate(m_file, size) == 0; }

}  // namespace engine::files
