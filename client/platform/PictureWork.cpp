/*
 * Loads a picture held in memory as a texture through the engine's resource loader, by way of a
 * source that knows just one file name. Read checks the picture's size first and starts the loader
 * only if both sides are within the limit. A refused picture gets a load that is already done, so
 * callers wait for either outcome in the same way.
 */
#include "client/platform/PictureWork.h"

#include "engine/io/Photo.h"
#include "engine/render/Texture.h"

namespace Orvex {

namespace {

/// One file that is in memory already.
class MemoryFile final : public engine::AssetSource {
public:
    MemoryFile(std::string name, std::shared_ptr<const engine::Bytes> bytes)
        : m_name(std::move(name)), m_bytes(std::move(bytes)) {}

    std::optional<engine::Bytes> Read(const std::string& file) override {
        // Gives out a copy, because the bytes are shared with whoever passed them in.
        return Has(file) ? std::optional(*m_bytes) : std::nullopt;
    }
    bool Has(const std::string& file) override { return file == m_name; }

private:
    const std::string m_name;
    const std::shared_ptr<const engine::Bytes> m_bytes;
};

}  // namespace

std::shared_ptr<engine::AssetLoad> PictureWork::Read(const std::string& name, std::shared_ptr<const engine::Bytes> file,
                                                     int mostSide) {
    const auto size = engine::SizeOfPicture(*file);
    if (!size || size->width > mostSide || size->height > mostSide) {
        LogMgr::ErrorLog("The picture {0} can't be read: {1}", name, size ? "it is too large" : "it is none");
        auto failed = std::make_shared<engine::AssetLoad>();
        failed->done = true;
        return failed;
    }
    // The decoder tells pictures by what they hold.
    auto source = std::make_shared<MemoryFile>(name + ".png", std::move(file));
    return engine::Resources::Current().LoadLater(name, typeid(engine::Texture), {}, std::move(source));
}

}  // namespace Orvex
