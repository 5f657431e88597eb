/*
 * Lets the player pick or take a picture, sends it to a server and fetches pictures of others. The
 * picker answers with a file name through OnPlatformMessage; LoadTexture reads and decodes that
 * file and keeps both texture and bytes as the current pick. UploadImage sends this pick once the
 * player has agreed to the host, and DownloadImage works without it. Slow steps run as routines
 * that wait for PictureWork or the request. Receivers get a sprite, or nullptr on failure.
 */
#include "client/platform/GalleryMgr.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "client/assets/settings/UpSetting.h"
#include "client/platform/PictureWork.h"
#include "engine/core/Describe.h"
#include "engine/device/GuestService.h"
#include "engine/io/Files.h"
#include "engine/io/Http.h"
#include "engine/io/Photo.h"
#include "engine/text/Format.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex {

using engine::AssetPtr, engine::Bytes, engine::LocalTexts, engine::Sprite, engine::Texture;
using std::string;

namespace {

constexpr int mostPickedSide = 8192;                 // pixels; no texture is larger
constexpr size_t mostDownloaded = size_t{64} << 20;  // bytes

// Passes a missing texture on as a missing sprite, so callers needn't test after a failed load.
AssetPtr<Sprite> WholeOf(const AssetPtr<Texture>& texture) {
    if (!texture) return nullptr;
    const engine::Rect all{0, 0, texture->Size().x, texture->Size().y};
    return std::make_shared<Sprite>(texture->name, texture, all, engine::Vec4(0), engine::Vec2(0));
}

AssetPtr<Texture> TextureOf(const engine::AssetLoad& load) {
    auto texture = std::static_pointer_cast<Texture>(load.asset);
    if (texture) texture->wrap = Texture::Wrap::Clamp;  // else each edge shows some of the other one
    return texture;
}

/// What the picture's file shows and nothing that it may tell besides, as PNG.
Bytes PackedAnew(const Bytes& file) {
    auto picture = engine::DecodePicture(file);
    // A file that can't be decoded gives empty bytes.
    return picture ? engine::EncodePng(*picture) : Bytes();
}

/// Empty when the server has taken the picture.
string ProblemIn(const engine::HttpResult& result) {
    if (!result) return result.error;
    const auto answer = nlohmann::json::parse(result.Text(), nullptr, false);
    // With exceptions turned off, unreadable text gives a value that is no object, so it ends here
    // too.
    if (!answer.is_object() || !answer.contains("error")) return "the answer can't be read";
    const auto& error = answer["error"];
    // The number and the text both mean success. An error of 5 gives "the server answers 5".
    if (error == 0 || error == "0") return "";
    return "the server answers " + (error.is_structured() ? "with more than a number" : error.dump());
}

}  // namespace

void GalleryMgr::OpenPhotoAlbums(CompleteCallback receiver, bool isCutPicture) {
    OpenPicker("Albums", std::move(receiver), isCutPicture);
}

void GalleryMgr::OpenCamera(CompleteCallback receiver, bool isCutPicture) {
    OpenPicker("Camera", std::move(receiver), isCutPicture);
}

void GalleryMgr::OpenPicker(const char* type, CompleteCallback receiver, bool isCutPicture) {
    if (intentObject.empty()) Init();
    // There is one receiver at a time: opening the picker again replaces the one before.
    callback = std::move(receiver);
    engine::PlatformBridge::Open(intentObject, {{"type", type},
                                                {"persistentDataPath", engine::files::DataFolder()},
                                                {"isCutPicture", isCutPicture ? "true" : "false"}});
}

void GalleryMgr::OnPlatformMessage(const string& method, const string& text) {
    if (method == "Message") Message(text);
}

void GalleryMgr::Message(const string& str) {
    if (!str.empty()) StartRoutine(LoadTexture(str));
}

// The name is taken by value, since the routine outlives the message it came with.
engine::Routine GalleryMgr::LoadTexture(string name) {
    auto read = PictureWork::Run<std::optional<Bytes>>([name] { return engine::files::Read(name); });
    co_await engine::Until([read] { return read->done; });
    if (!read->result) {
        LogMgr::ErrorLog("The picked picture can't be read: {0}", name);
        callback(nullptr);
        co_return;
    }
    // Shared and constant, because the decoding and the later upload use the same bytes.
    auto file = std::make_shared<const Bytes>(std::move(*read->result));
    auto load = PictureWork::Read("picked", file, mostPickedSide);
    co_await engine::Until([load] { return load->done; });
    auto texture = TextureOf(*load);
    // Only a decoded picture replaces the current pick; after a failure the earlier one stays.
    if (texture) {
        uploadTex = texture;
        m_uploadFile = file;
        // The player agreed for one picture, so a new one must be asked about again.
        m_allowedHost.clear();
    }
    callback(WholeOf(texture));
}

void GalleryMgr::UploadImage(const string& url, int64_t uid, CompleteCallback receiver) {
    if (!uploadTex) return LogMgr::ErrorLog("head not exit");
    const string host = engine::HostOf(url);
    // Letters of other alphabets look like these: the player couldn't tell one name from another.
    if (host.empty() || !std::ranges::all_of(host, [](char c) { return c > ' ' && c < '\x7F'; })) {
        LogMgr::ErrorLog("The picture can't be sent: {0} is no address", url);
        return receiver(nullptr);
    }
    // By the time of the answer another picture may be picked.
    auto send = [=, this, tex = uploadTex, file = m_uploadFile] {
        StartRoutine(OnUploadImage(url, tex, file, uid, receiver));
    };
    // The same picture goes to the same host again without a question.
    if (host == m_allowedHost) return send();
    const engine::ServicePage question{LocalTexts::Find("upload"),
                                       engine::Format(LocalTexts::Find("upload.text"), host),
                                       {LocalTexts::Find("upload.send"), LocalTexts::Find("cancel")},
                                       uploadTex};
    // The question may outlast this object, so self is tested before anything else is touched.
    // Answer 0 is the first button, which sends; any other reports nullptr.
    askPlayer(question, [=, self = engine::Ref<GalleryMgr>(this), file = m_uploadFile](size_t answer) {
        if (!self) return;
        if (answer != 0) return receiver(nullptr);
        // If another picture was picked during the question, the agreement isn't remembered for
        // it. The one that was shown is still sent, as send holds its own texture and file.
        if (self->m_uploadFile == file) self->m_allowedHost = host;
        send();
    });
}

// Everything is taken by value, as the routine pauses twice while the caller's variables may end.
engine::Routine GalleryMgr::OnUploadImage(string url, AssetPtr<Texture> tex, File file, int64_t uid,
                                          CompleteCallback receiver) {
    auto packing = PictureWork::Run<Bytes>([file] { return PackedAnew(*file); });
    co_await engine::Until([packing] { return packing->done; });
    engine::HttpRequest post{.url = url};
    // For uid 42 the file is called "42.png".
    post.form.push_back({"file", std::move(packing->result), std::to_string(uid) + ".png", "image/png"});
    auto request = engine::StartHttp(std::move(post));
    co_await engine::EndOf(request);
    if (const string problem = ProblemIn(request->Result()); !problem.empty()) {
        LogMgr::ErrorLog("The picture can't be sent: {0}", problem);
        // The pick is kept after a failure, so the player can try again.
        receiver(nullptr);
        co_return;
    }
    receiver(WholeOf(tex));
    if (uploadTex != tex) co_return;  // another one was picked meanwhile
    // Releases the pick after a success; the next upload needs a new one.
    uploadTex = nullptr;
    m_uploadFile = nullptr;
}

void GalleryMgr::DownloadImage(const string& url, int64_t uid, DownloadCallback receiver) {
    StartRoutine(OnDownloadImage(url, uid, std::move(receiver)));
}

engine::Routine GalleryMgr::OnDownloadImage(string url, int64_t uid, DownloadCallback receiver) {
    const string name = std::to_string(uid);
    // The uid and ".png" are appended directly, so url must already end in its separator.
    auto request = engine::StartHttp(
        {.url = url + name + ".png", .most = mostDownloaded, .home = UpSetting::Instance().GetStringValue("HeadUrl")});
    co_await engine::EndOf(request);
    AssetPtr<Texture> texture;
    if (request->Result()) {
        // Points at the bytes inside the request and shares its ownership, so they stay alive
        // during the decoding without a copy.
        const std::shared_ptr<const Bytes> file(request, &request->Result().bytes);
        auto load = PictureWork::Read(name, file, mostDownloadedSide);
        co_await engine::Until([load] { return load->done; });
        texture = TextureOf(*load);
    }
    // Called on failure as well, with nullptr; the uid tells the receiver whose picture it is.
    receiver(uid, WholeOf(texture));
}

void GalleryMgr::Describe(engine::TypeBuilder<GalleryMgr>& type) {
    type.Property<&GalleryMgr::Instance>()
        .Method<&GalleryMgr::Init>()
        .Method<&GalleryMgr::OpenPhotoAlbums>()
        .Method<&GalleryMgr::OpenCamera>()
        .Method<&GalleryMgr::UploadImage>()
        .Method<&GalleryMgr::DownloadImage>();
}

}  // namespace Orvex
