#pragma once

#include <string>

#include "client/core/SingletonComponent.h"
#include "client/platform/ServicePageView.h"
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/device/PlatformBridge.h"
#include "engine/io/Bytes.h"
#include "engine/render/Sprite.h"

namespace Orvex {

/// Lets the player pick a picture, sends it to the image server, and fetches those of other players.
class GalleryMgr final : public SingletonComponent<GalleryMgr>, public engine::PlatformListener {
public:
    /// Gets none when it failed.
    using CompleteCallback = engine::Callback<void(engine::AssetPtr<engine::Sprite> sprite)>;
    using DownloadCallback = engine::Callback<void(int64_t uid, engine::AssetPtr<engine::Sprite> sprite)>;

    static constexpr const char* pickerActivity = "com.Mardell.WebViewActivity";
    static constexpr int mostDownloadedSide = 4096;  // pixels: others may send what a small file unpacks to

    std::string intentObject;  // the picker's activity; none before Init
    CompleteCallback callback;
    engine::AssetPtr<engine::Texture> uploadTex;  // picked, and not yet at the server
    engine::AskPlayer askPlayer = ServicePageView::Show;

    void Init() override { intentObject = pickerActivity; }

    /// The picked picture comes later, to the callback of the last call.
    void OpenPhotoAlbums(CompleteCallback callback, bool isCutPicture);
    void OpenCamera(CompleteCallback callback, bool isCutPicture);
    /// From the picker: the path of the file.
    void Message(const std::string& str);
    void OnPlatformMessage(const std::string& method, const std::string& text) override;

    /// Sends the picked picture as that of the player, who is asked once whether that server may have it: the address
    /// may come from a published script. A failure keeps it for another try.
    void UploadImage(const std::string& url, int64_t uid, CompleteCallback callback);
    /// `url` is the address up to the player's id.
    void DownloadImage(const std::string& url, int64_t uid, DownloadCallback callback);

    static void Describe(engine::TypeBuilder<GalleryMgr>& type);

private:
    using File = std::shared_ptr<const engine::Bytes>;

    void OpenPicker(const char* type, CompleteCallback receiver, bool isCutPicture);
    engine::Routine LoadTexture(std::string name);
    engine::Routine OnUploadImage(std::string url, engine::AssetPtr<engine::Texture> tex, File file, int64_t uid,
                                  CompleteCallback receiver);
    static engine::Routine OnDownloadImage(std::string url, int64_t uid, DownloadCallback receiver);

    File m_uploadFile;          // of `uploadTex`, whose pixels only the graphics card has
    std::string m_allowedHost;  // that may have it
};

}  // namespace Orvex
