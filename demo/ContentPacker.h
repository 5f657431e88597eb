#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "client/assets/bundle/ABCommon.h"
#include "client/assets/update/ABPacket.h"
#include "engine/io/Bytes.h"

namespace demo {

/// Publishes a folder of resources as the client's updates want it: one bundle an asset, bundles in zipped packets, the
/// lists of both, and the version file. Each run packs what has changed since the last one into packets of a new
/// version.
///
/// What ships with the application alone stays out: files at the top, shaders, start-up settings, the interface's fixed
/// texts and colours, the habits of clips, and scenes that don't tell their resource path,
/// {"path": "Scene/allMap/ui/SceneLogin", "objects": ...}.
class ContentPacker {
public:
    /// `serverFolder` becomes the content server's root.
    ContentPacker(std::string contentFolder, std::string serverFolder);

    /// The number of packets made; 0 when nothing has changed. Throws std::runtime_error when a file can't be read or
    /// written.
    int Run();
    /// Offers a file of game code, signed with a key of 32 bytes.
    void PublishCode(const std::string& file, const std::string& version, engine::ByteView privateKey) const;

    /// Bytes of bundles after which a packet is full.
    int64_t packetSize = 64 * 1024;

private:
    struct Asset {
        std::string file;    // below the content folder
        std::string bundle;  // the name of its bundle
        engine::Bytes bytes;
        std::vector<std::string> references;  // all texts in it that may name other files
    };

    void Collect();
    void Pack(const std::string& bundle, const std::vector<const Asset*>& assets);
    std::vector<std::string> Needs(const Asset& asset) const;
    std::vector<std::string> FilesBeside(const Asset& asset) const;
    /// What can't wait until the player plays, with all that it needs: its scenes couldn't be entered without.
    std::set<std::string> NeededFirst() const;
    int PublishChanges();
    void WritePackets(int version, int level, const std::vector<std::string>& bundles, Orvex::ABPacket& list) const;

    const std::string m_content, m_server, m_assets;
    std::vector<Asset> m_found;
    std::map<std::string, std::set<std::string>> m_byPath;  // bundles by resource path
    std::map<std::string, Orvex::AssetBundleConfig> m_rows;
    std::map<std::string, engine::Bytes> m_bundles;
};

}  // namespace demo
