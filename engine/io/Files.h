#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/io/Bytes.h"

/// Files by UTF-8 path. What fails says so in its result and writes nothing half.
namespace engine::files {

using engine::Bytes;

/// Where the program keeps what it writes, without a slash at the end: the user's own folder for it unless set before.
const std::string& DataFolder();
/// Before other threads read it.
void SetDataFolder(std::string folder);

bool Exists(const std::string& path);
bool IsFolder(const std::string& path);
/// -1 when there is no such file.
int64_t Size(const std::string& path);
/// Another text once the file has been written anew; empty when there is none.
std::string StateOf(const std::string& path);
std::optional<Bytes> Read(const std::string& path);
std::optional<std::string> ReadText(const std::string& path);
/// To a temporary name, then renamed: readers see the old file or the new one. Makes missing folders. Without `flush`
/// it is faster, but may leave an empty file when the power fails: for what can be made again.
bool Write(const std::string& path, ByteView bytes, bool flush = true);
bool WriteText(const std::string& path, std::string_view text);
/// Deletes the temporary files below the folder that Write left there when the program was killed.
void DeleteLeftovers(const std::string& folder);
/// Returns when the file's content is on the disk.
bool Flush(const std::string& path);
/// In place, from that offset on; the file and its folders are made when missing.
bool WriteAt(const std::string& path, int64_t offset, ByteView bytes);
bool MakeFolder(const std::string& path);
/// For what a server sends, however much it is: false when so many bytes more would leave too little of the folder's
/// disk to other programs.
bool HasRoom(const std::string& folder, int64_t bytes);
/// A file, or a folder with all in it. True when it is gone.
bool Delete(const std::string& path);
bool Rename(const std::string& from, const std::string& to);
/// Paths of all files below the folder, relative to it, with "/", sorted.
std::vector<std::string> List(const std::string& folder);

/// For a name that came from outside: true when it stays in the folder that it is put behind. Refuses absolute names,
/// "..", backslashes and control characters.
bool IsInside(std::string_view relativePath);
/// True for a name of letters, digits, "_" and "-" alone, as other players may send it.
bool IsPlainName(std::string_view name);

/// Writes a file in place over some time, for example a download that goes on where it stopped. Others may read the
/// file, but a second writer is refused until this one is gone.
class Writer {
public:
    /// Makes the file and its folders when missing and keeps what it holds.
    explicit Writer(const std::string& path);
    ~Writer();
    Writer(Writer&& other) noexcept;
    Writer& operator=(Writer&&) = delete;

    /// False when another writes the file, or it can't be written.
    explicit operator bool() const { return m_file >= 0; }
    int64_t Size() const;
    bool Write(int64_t offset, ByteView bytes);
    /// Cuts the file, or fills it up with zeros.
    bool SetSize(int64_t size);

private:
    int m_file;
};

}  // namespace engine::files
