/*
 * Keeps four maps under one lock: packets by name, their states, the packet that delivers each
 * bundle, and the size and digest expected of each bundle. AddConfig settles which packet delivers
 * a bundle, while CheckBundle and IsComplete compare bytes or files with the list from
 * SetBundleList. Asking for an unknown key gives an empty value instead of an error.
 */
#include "client/assets/update/ABStateMgr.h"

#include <algorithm>

#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/text/Words.h"

namespace Orvex::inline AB {

namespace {

template <class Value>
Value FindIn(const std::unordered_map<std::string, Value>& map, const std::string& key) {
    auto found = map.find(key);
    return found == map.end() ? Value{} : found->second;
}

}  // namespace

void ABStateMgr::AddConfig(const ABPacketDataPtr& packet) {
    std::lock_guard guard(m_lock);
    mFileDict[packet->PacketName] = packet;
    for (const std::string& path : packet->Files) {
        std::string& holder = mABFileDict[path];
        ABPacketDataPtr other = FindIn(mFileDict, holder);
        // A path seen for the first time has an empty holder and goes to this packet. Otherwise
        // the higher version wins whatever the order of the calls, 12 over 0, and of equal
        // versions the one added last.
        if (!other || packet->Version >= other->Version) holder = packet->PacketName;
    }
}

void ABStateMgr::SetState(const std::string& packetName, FileState state) {
    std::lock_guard guard(m_lock);
    mFileStateDict[packetName] = state;
}

FileState ABStateMgr::GetState(const std::string& packetName) const {
    std::lock_guard guard(m_lock);
    return FindIn(mFileStateDict, packetName);
}

ABPacketDataPtr ABStateMgr::GetConfig(const std::string& packetName) const {
    std::lock_guard guard(m_lock);
    return FindIn(mFileDict, packetName);
}

std::string ABStateMgr::GetABFileName(const std::string& bundlePath) const {
    std::lock_guard guard(m_lock);
    return FindIn(mABFileDict, bundlePath);
}

void ABStateMgr::SetBundleList(const std::vector<AssetBundleConfig>& bundles) {
    std::lock_guard guard(m_lock);
    m_bundles.clear();
    for (const AssetBundleConfig& bundle : bundles)
        m_bundles.insert_or_assign(bundle.RelativePath, Expected{bundle.FileSize, bundle.MD5Value});
}

void ABStateMgr::CheckBundle(const std::string& bundlePath, engine::ByteView bytes) const {
    Expected expected;
    {
        // The lock covers only the copy, so that hashing a large bundle doesn't hold up other
        // threads.
        std::lock_guard guard(m_lock);
        auto found = m_bundles.find(bundlePath);
        if (found == m_bundles.end()) return;
        expected = found->second;
    }
    if (static_cast<int64_t>(bytes.size()) != expected.size ||
        !engine::SameIgnoringCase(engine::Md5(bytes), expected.digest))
        throw WrongBundle("the bundle " + bundlePath + " isn't the one in the list");
}

bool ABStateMgr::IsComplete(const ABPacketData& packet, const std::string& folder) const {
    std::lock_guard guard(m_lock);
    return std::all_of(packet.Files.begin(), packet.Files.end(), [&](const std::string& path) {
        auto listed = m_bundles.find(path);
        // Passes over a bundle that another packet delivers, so an outdated copy in this one
        // doesn't count. FindIn is used because GetABFileName would lock m_lock a second time.
        return listed == m_bundles.end() || FindIn(mABFileDict, path) != packet.PacketName ||
               engine::files::Size(folder + path) == listed->second.size;
    });
}

}  // namespace Orvex::inline AB
