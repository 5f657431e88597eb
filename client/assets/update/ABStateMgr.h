#pragma once

#include <mutex>
#include <stdexcept>
#include <string>
#include <unordered_map>
#include <vector>

#include "client/assets/bundle/ABCommon.h"
#include "client/assets/update/ABPacket.h"
#include "engine/core/World.h"

namespace Orvex::inline AB {

/// A bundle that isn't the one in the bundle list: damaged, or of another version than the list.
struct WrongBundle : std::runtime_error {
    using std::runtime_error::runtime_error;
};

enum class FileState { NONE = 0, DOWNLOADED = 1 };

/// Which packets there are, which this device has, and which packet delivers each bundle. Any thread may ask once the
/// main thread has made it.
class ABStateMgr final : public engine::WorldModule {
public:
    explicit ABStateMgr(engine::World&) {}
    static ABStateMgr& Instance() { return engine::World::Current().Module<ABStateMgr>(); }

    /// A bundle that several packets hold comes from the newest.
    void AddConfig(const ABPacketDataPtr& packet);
    void SetState(const std::string& packetName, FileState state);
    FileState GetState(const std::string& packetName) const;
    /// Null for a packet that isn't known.
    ABPacketDataPtr GetConfig(const std::string& packetName) const;
    /// The packet's name; empty for a bundle that none holds.
    std::string GetABFileName(const std::string& bundlePath) const;

    /// What the bundles must be like; without a list none is checked.
    void SetBundleList(const std::vector<AssetBundleConfig>& bundles);
    /// Throws WrongBundle for one that has another size or digest than the list says.
    void CheckBundle(const std::string& bundlePath, engine::ByteView bytes) const;
    /// Whether all bundles that come from this packet stand in the folder with the sizes that the list says.
    bool IsComplete(const ABPacketData& packet, const std::string& folder) const;

private:
    struct Expected {
        int64_t size;
        std::string digest;
    };

    mutable std::mutex m_lock;  // guards all below
    std::unordered_map<std::string, ABPacketDataPtr> mFileDict;
    std::unordered_map<std::string, FileState> mFileStateDict;
    std::unordered_map<std::string, std::string> mABFileDict;
    std::unordered_map<std::string, Expected> m_bundles;
};

}  // namespace Orvex::inline AB
