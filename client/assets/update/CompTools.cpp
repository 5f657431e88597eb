/*
 * Zip, LZMA and MD5 helpers built on the engine's archive and digest calls. The operations on
 * single files load the input, transform it in memory and only then save the result, so an error
 * before that step leaves the target untouched. Unpacking to a folder goes entry by entry instead,
 * steered by callbacks that pick the entries. Most errors leave as they are; unpacking a packet
 * wraps them in ZipException, so that its caller can tell a wrong bundle from other failures.
 */
#include "client/assets/update/CompTools.h"

#include <algorithm>
#include <set>

#include "client/assets/update/ABStateMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"
#include "engine/io/Archive.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/text/Format.h"

namespace Orvex::inline AB {

namespace files = engine::files;
using engine::Bytes;
using engine::ByteView;

namespace {

Bytes Load(const std::string& path) {
    auto bytes = files::Read(path);
    if (!bytes) throw std::runtime_error(path + " can't be read");
    return std::move(*bytes);
}

void Save(const std::string& path, ByteView bytes) {
    if (!files::Write(path, bytes)) throw std::runtime_error(path + " can't be written");
}

Bytes FirstEntry(const engine::ZipReader& zip) {
    if (zip.Entries().empty()) throw std::runtime_error("the archive is empty");
    return zip.Read(0);
}

// Without a slash rfind gives npos, and npos + 1 is 0, so the whole name stays: "a/b.txt" and
// "b.txt" both give "b.txt". A backslash doesn't separate.
std::string FileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

Bytes Packed(const std::string& name, Bytes bytes) {
    engine::ZipWriter zip;
    zip.Add(name, std::move(bytes));
    return zip.Finish();
}

}  // namespace

// The flag is read from the error's dynamic type, so the error must come straight from a catch by
// reference; a copy as std::exception would lose it. Only the text is kept, not the error itself.
ZipException::ZipException(int code, const std::exception& error)
    : std::runtime_error(engine::Format("ZipException Code:{0} String:{1}", code, error.what())),
      Code(code),
      Excep(error.what()),
      isWrongBundle(dynamic_cast<const WrongBundle*>(&error) != nullptr) {}

void ZipCompTool::UncompressBytes(Bytes data, const std::string& outFile) {
    Save(outFile, UncompressBytes(std::move(data)));
}

Bytes ZipCompTool::UncompressBytes(Bytes data) { return FirstEntry(engine::ZipReader(std::move(data))); }

void ZipCompTool::UncompressFile(const std::string& inFile, const std::string& outFile) {
    Save(outFile, FirstEntry(engine::ZipReader(inFile)));
}

// Without overwrite a file that exists is kept whatever it holds; folders are let through in both
// cases.
void ZipCompTool::UncompressToDir(const std::string& inFile, const std::string& outDir, bool overwrite) {
    engine::ZipReader(inFile).Unpack(outDir, [&](const engine::ZipEntry& entry) {
        return entry.isFolder || overwrite || !files::Exists(outDir + "/" + entry.name);
    });
}

// The two names are joined without a slash, so inDir must bring its own. The states must know the
// packets before this runs, since they decide which entries are taken.
void ZipCompTool::UncompressToDirEx(const std::string& inDir, const std::string& inFile, const std::string& outDir,
                                    const ABStateMgr& states) {
    try {
        engine::ZipReader zip(inDir + inFile);
        zip.Unpack(
            outDir,
            [&](const engine::ZipEntry& entry) {
                // Folders, and entries that no packet is named for, are unpacked regardless. Any
                // other entry is taken only if the packet named for it is this one, so unpacking
                // an old packet late can't put back an outdated bundle.
                std::string packet = entry.isFolder ? "" : states.GetABFileName(entry.name);
                return packet.empty() || packet == inFile;
            },
            [&](const engine::ZipEntry& entry, ByteView bytes) {
                // The content is checked before the room on disk, so a bundle that is both wrong
                // and too large is reported as wrong.
                states.CheckBundle(entry.name, bytes);
                if (!files::HasRoom(outDir, static_cast<int64_t>(bytes.size())))
                    throw std::runtime_error("the disk has no room for " + entry.name);
            },
            // The next comparison finds what a power cut has emptied.
            false);
    } catch (const std::exception& e) {
        throw ZipException(1, e);
    }
}

void ZipCompTool::CompressFile(const std::string& inFile, const std::string& outFile) {
    Save(outFile, Packed(FileName(inFile), Load(inFile)));
}

void ZipCompTool::CompressFiles(const std::vector<std::string>& inFiles, const std::vector<std::string>& inDirs,
                                const std::string& outFile) {
    try {
        engine::ZipWriter zip;
        std::set<std::string> folders;
        // Many files may share a folder, so the set lets each be added once: "a/", "a/" and ""
        // give a single folder entry.
        for (const std::string& folder : inDirs)
            if (!folder.empty() && folders.insert(folder).second) zip.AddFolder(folder);
        // inDirs must be at least as long as inFiles, or at() throws. Nothing has been saved by
        // then, as the archive is written after the last file.
        for (size_t i = 0; i < inFiles.size(); ++i) zip.Add(inDirs.at(i) + FileName(inFiles[i]), Load(inFiles[i]));
        Save(outFile, zip.Finish());
    } catch (const std::exception& e) {
        LogMgr::ErrorLog(e.what());
        throw;
    }
}

// The entry's name matters little here, because UncompressBytes takes the first entry under
// whatever name.
Bytes ZipCompTool::CompressBytes(Bytes inbytes) { return Packed("main.bytes", std::move(inbytes)); }

void LZMACompTool::CompressFile(const std::string& inFile, const std::string& outFile) {
    Save(outFile, CompressBytes(Load(inFile)));
}

void LZMACompTool::UncompressFile(const std::string& inFile, const std::string& outFile) {
    Save(outFile, engine::DecompressLzma(Load(inFile)));
}

Bytes LZMACompTool::CompressBytes(ByteView inbytes) { return engine::CompressLzma(inbytes); }

// Subtracting after the first test can't wrap, while index + count could. Of 10 bytes, index 4
// with count 6 passes and count 7 throws.
Bytes LZMACompTool::UncompressBytes(ByteView inbytes, size_t index, size_t count) {
    if (index > inbytes.size() || count > inbytes.size() - index)
        throw std::runtime_error("not so many bytes are there");
    return engine::DecompressLzma(inbytes.subspan(index, count));
}

std::string MD5SumTool::GetMD5(std::string_view input) { return CommonTools::Md5Sum(std::string(input)); }

std::string MD5SumTool::GetMD5(ByteView input) { return engine::Md5(input); }

}  // namespace Orvex::inline AB
