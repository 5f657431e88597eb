#include "engine/io/Files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <fstream>

namespace engine::files {

namespace fs = std::filesystem;

namespace {

bool MakeFolderOf(const std::string& path) {
    fs::path folder = fs::path(path).parent_path();
    return folder.empty() || MakeFolder(folder.string());
}

bool WriteAll(int file, std::span<const uint8_t> bytes, int64_t offset) {
    while (!bytes.empty()) {
        ssize_t written = pwrite(file, bytes.data(), bytes.size(), offset);
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes = bytes.subspan(static_cast<size_t>(written));
        offset += written;
    }
    return true;
}

}  // namespace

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

std::optional<Bytes> Read(const std::string& path) {
    if (IsFolder(path)) return std::nullopt;
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    Bytes bytes(static_cast<size_t>(std::max<int64_t>(Size(path), 0)));
    file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    if (file.gcount() != static_cast<std::streamsize>(bytes.size())) return std::nullopt;
    return bytes;
}

std::optional<std::string> ReadText(const std::string& path) {
    auto bytes = Read(path);
    if (!bytes) return std::nullopt;
    return std::string(bytes->begin(), bytes->end());
}

bool Write(const std::string& path, std::span<const uint8_t> bytes) {
    static std::atomic<unsigned> next = 0;
    if (!MakeFolderOf(path)) return false;
    std::string temporary = path + "." + std::to_string(getpid()) + "-" + std::to_string(next++) + ".tmp";
    int file = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file < 0) return false;
    // On the disk before it gets its name: a power cut leaves the old file or the whole new one.
    bool written = WriteAll(file, bytes, 0) && fsync(file) == 0;
    written = close(file) == 0 && written;
    if (written && Rename(temporary, path)) return true;
    unlink(temporary.c_str());
    return false;
}

bool WriteText(const std::string& path, std::string_view text) {
    return Write(path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

bool WriteAt(const std::string& path, int64_t offset, std::span<const uint8_t> bytes) {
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
    for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error))
        if (at->is_regular_file(error)) found.push_back(fs::relative(at->path(), folder, error).generic_string());
    std::sort(found.begin(), found.end());
    return found;
}

bool IsInside(std::string_view path) {
    if (path.empty() || path.front() == '/') return false;
    for (char c : path)
        if (c == '\\' || c == ':' || static_cast<unsigned char>(c) < 0x20) return false;
    for (size_t start = 0; start <= path.size();) {
        size_t end = std::min(path.find('/', start), path.size());
        if (path.substr(start, end - start) == "..") return false;
        start = end + 1;
    }
    return true;
}

}  // namespace engine::files
