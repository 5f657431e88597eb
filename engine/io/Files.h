#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Files by UTF-8 path. What fails says so in its result and writes nothing half.
namespace engine::files {

using Bytes = std::vector<uint8_t>;

bool Exists(const std::string& path);
bool IsFolder(const std::string& path);
/// -1 when there is no such file.
int64_t Size(const std::string& path);
std::optional<Bytes> Read(const std::string& path);
std::optional<std::string> ReadText(const std::string& path);
/// To a temporary name, then renamed: readers see the old file or the new one. Makes missing folders.
bool Write(const std::string& path, std::span<const uint8_t> bytes);
bool WriteText(const std::string& path, std::string_view text);
/// In place, from that offset on; the file and its folders are made when missing.
bool WriteAt(const std::string& path, int64_t offset, std::span<const uint8_t> bytes);
bool MakeFolder(const std::string& path);
/// A file, or a folder with all in it. True when it is gone.
bool Delete(const std::string& path);
bool Rename(const std::string& from, const std::string& to);
/// Paths of all files below the folder, relative to it, with "/", sorted.
std::vector<std::string> List(const std::string& folder);

/// For a name that came from outside: true when it stays in the folder that it is put behind. Refuses absolute names,
/// "..", backslashes and control characters.
bool IsInside(std::string_view relativePath);

}  // namespace engine::files
