#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/io/Bytes.h"

/// Archives and digests of the content server. Any thread; what fails throws std::runtime_error.
namespace Orvex::inline AB {

class ABStateMgr;

/// An error while an archive was handled.
struct ZipException : std::runtime_error {
    /// Code 1: a packet couldn't be unpacked.
    ZipException(int code, const std::exception& error);
    const int Code;
    const std::string Excep;  // what the underlying error said
    const bool isWrongBundle;
};

/// Where an operation reads or writes a single file, that is the archive's first entry.
struct ZipCompTool {
    static void UncompressBytes(engine::Bytes data, const std::string& outFile);
    static engine::Bytes UncompressBytes(engine::Bytes data);
    static void UncompressFile(const std::string& inFile, const std::string& outFile);
    static void UncompressToDir(const std::string& inFile, const std::string& outDir, bool overwrite);
    /// Unpacks a packet, but for the bundles that a newer packet delivers. Each is checked against the bundle list
    /// before it gets its name. Throws ZipException.
    static void UncompressToDirEx(const std::string& inDir, const std::string& inFile, const std::string& outDir,
                                  const ABStateMgr& states);

    static void CompressFile(const std::string& inFile, const std::string& outFile);
    /// File i goes into the archive's folder `inDirs[i]`, which ends with a slash or is empty.
    static void CompressFiles(const std::vector<std::string>& inFiles, const std::vector<std::string>& inDirs,
                              const std::string& outFile);
    static engine::Bytes CompressBytes(engine::Bytes inbytes);
};

struct LZMACompTool {
    static void CompressFile(const std::string& inFile, const std::string& outFile);
    static void UncompressFile(const std::string& inFile, const std::string& outFile);
    static engine::Bytes CompressBytes(engine::ByteView inbytes);
    static engine::Bytes UncompressBytes(engine::ByteView inbytes, size_t index, size_t count);
};

struct MD5SumTool {
    /// 32 upper-case hexadecimal digits. What isn't ASCII counts as "?".
    static std::string GetMD5(std::string_view input);
    static std::string GetMD5(engine::ByteView input);
};

}  // namespace Orvex::inline AB
