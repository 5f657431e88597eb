/*
 * Tests how a player's picture gets from the device to a server and back to other players. A
 * simulated picker hands a file to the gallery, which keeps it as uploadTex until an upload
 * succeeds; downloads then fetch it by player id from a local content server. The helpers turn
 * each call-back into a short text, so that a size, a refusal and a call-back that never came can
 * be told apart. Questions to the player are answered by the fixture and noted, which lets the
 * tests count them.
 */
#include <gtest/gtest.h>

#include <ctime>
#include <optional>

#include "client/assets/settings/UpSetting.h"
#include "client/platform/GalleryMgr.h"
#include "client/platform/PhotoAlbum.h"
#include "demo/ContentServer.h"
#include "engine/device/GuestService.h"
#include "engine/io/Photo.h"
#include "engine/render/Picture.h"
#include "engine/ui/LocalTexts.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using demo::ContentServer;
using engine::AssetPtr, engine::Sprite;

namespace {

/// One colour, so wide and high.
engine::Bytes PictureOf(int width, int height, uint8_t shade = 100) {
    // Four bytes per pixel, all with the same value. The cast comes before the multiplication by
    // four, so that the byte count is worked out as size_t.
    return engine::EncodePng({width, height, engine::Bytes(size_t{4} * static_cast<size_t>(width * height), shade)});
}

class GalleryTest : public testing::Test, public ClientWorld {
protected:
    GalleryTest() {
        world.Module<engine::Picture>();
        UpSetting::Instance().Set("HeadUrl", server.Url());
        // The object's name matters: Pick sends the chosen path to "ThirdPartyObj", and this is
        // where the gallery sits.
        gallery = engine::SceneObject::Create("ThirdPartyObj").Add<GalleryMgr>();
        gallery->askPlayer = [this](const engine::ServicePage& page, const ServicePageView::Answer& answer) {
            questions.push_back(page.text);
            // Answer 0 allows the sending and 1 refuses it.
            answer(isAllowed ? 0 : 1);
        };
    }

    /// What a call-back got: "12 x 8", "none", or "" when it never came.
    std::string Answer(const std::function<void(GalleryMgr::CompleteCallback)>& ask) {
        // Stays without a value until the call-back comes. A wait that runs out therefore gives
        // "", while a call-back without a sprite gives "none".
        std::optional<std::string> answer;
        ask({&*gallery, [&](const AssetPtr<Sprite>& sprite) { answer = SizeOf(sprite); }});
        WaitUntil([&] { return answer.has_value(); });
        return answer.value_or("");
    }
    static std::string SizeOf(const AssetPtr<Sprite>& sprite) {
        return sprite ? engine::Format("{0} x {1}", sprite->rect.width, sprite->rect.height) : "none";
    }

    /// The device's picker gives that file.
    std::string Pick(const engine::Bytes& file) {
        const std::string path = data.Path("a picture.png");
        engine::files::Write(path, file, false);
        // The answer is set up before OpenCamera is called, since it is given when the picker
        // opens. It also keeps the extras, so that a test can check what the picker was asked for.
        engine::PlatformBridge::AnswerOpen(GalleryMgr::pickerActivity,
                                           [&](const engine::PlatformBridge::Extras& extras) {
                                               asked = extras;
                                               engine::PlatformBridge::Send("ThirdPartyObj", "Message", path);
                                           });
        return Answer([&](auto callback) { gallery->OpenCamera(std::move(callback), true); });
    }
    std::string Upload(int64_t uid = 7) {
        return Answer([&](auto callback) { gallery->UploadImage(server.Url() + "heads/", uid, std::move(callback)); });
    }
    std::string Download(const std::string& folder, int64_t uid = 7) {
        return Answer([&](const GalleryMgr::CompleteCallback& callback) {
            gallery->DownloadImage(server.Url() + folder, uid,
                                   {&*gallery, [=](int64_t id, const AssetPtr<Sprite>& sprite) {
                                        // The gallery reports the player id along with the sprite;
                                        // it has to be the one that was asked for, as several
                                        // downloads could be under way.
                                        EXPECT_EQ(id, uid);
                                        callback(sprite);
                                    }});
        });
    }

    // Declared before the server, which is built from its path: members are built in the order of
    // their declaration.
    TestFolder published;
    ContentServer server{published.Path()};
    ListeningLog log;
    engine::Ref<GalleryMgr> gallery;
    engine::PlatformBridge::Extras asked;
    std::vector<std::string> questions;  // whether a server may have a picture
    bool isAllowed = true;
};

}  // namespace

TEST_F(GalleryTest, APickedPictureReachesOtherPlayers) {
    // Nothing has been picked yet, so the upload ends with a line in the log and its call-back
    // must not run.
    gallery->UploadImage(server.Url() + "heads/", 7, {&*gallery, [](const AssetPtr<Sprite>&) { FAIL(); }});
    EXPECT_TRUE(log.Has("head not exit"));
    gallery->intentObject.clear();
    EXPECT_EQ(Pick(PictureOf(12, 8)), "12 x 8");
    EXPECT_EQ(asked, (engine::PlatformBridge::Extras{
                         {"type", "Camera"}, {"persistentDataPath", data.Path()}, {"isCutPicture", "true"}}));
    EXPECT_EQ(Download("heads/"), "none");
    EXPECT_EQ(Upload(), "12 x 8");
    // A successful upload lets go of the picture; the next one needs a new pick.
    EXPECT_FALSE(gallery->uploadTex);
    EXPECT_EQ(Download("heads/"), "12 x 8");
    // 70 begins with 7, so a server path or a cache that matched just the start of the id would
    // show up here.
    EXPECT_EQ(Download("heads/", 70), "none");
}

TEST_F(GalleryTest, ThePlayerSaysOfEachPictureWhoMayHaveIt) {
    engine::LocalTexts::SetLanguage("English");
    const std::string host = server.Url().substr(7, server.Url().size() - 8);
    Pick(PictureOf(12, 8));
    isAllowed = false;
    EXPECT_EQ(Upload(), "none");
    EXPECT_EQ(Download("heads/"), "none") << "nothing was sent";
    isAllowed = true;
    server.Disturb("heads", ContentServer::Error(500));
    EXPECT_EQ(Upload(), "none");
    server.Behave();
    EXPECT_EQ(Upload(), "12 x 8") << "the same once more isn't worth a question";
    // Three uploads but two questions. The refusal isn't remembered, so the second upload asks
    // again; the consent is, even though the upload it was given for failed with error 500.
    EXPECT_EQ(questions, std::vector<std::string>(2, "Send this picture to " + host + "?"));
    Pick(PictureOf(20, 20));
    EXPECT_EQ(Upload(), "20 x 20");
    EXPECT_EQ(questions.size(), 3u);
    Pick(PictureOf(12, 8));
    // The first address has blanks and no scheme, the second has Cyrillic letters in its host that
    // look like a Latin "o". Both must fail before the player is asked, so the count stays at 3.
    for (const char* address : {"heads at home", "http://g\u043E\u043Ed.example/"})
        EXPECT_EQ(Answer([&](auto callback) { gallery->UploadImage(address, 7, std::move(callback)); }), "none");
    EXPECT_EQ(questions.size(), 3u);
}

TEST_F(GalleryTest, AFailedUploadKeepsThePicture) {
    Pick(PictureOf(12, 8));
    // The fault keeps just a view of the text. That works because the texts below are literals,
    // which live as long as the program.
    auto says = [](std::string_view text) {
        return [text](engine::HttpAnswer& answer) { answer.body.assign(text.begin(), text.end()); };
    };
    for (auto& [what, fault] : std::initializer_list<std::pair<const char*, ContentServer::Fault>>{
             {"it fails", ContentServer::Error(500)},
             {"it refuses", says(R"({"error": 1})")},
             {"no JSON", says("<html>")},
             {"no object", says("0")},
             {"no result", says("{}")},
             {"an odd result", says(R"({"error": {"error": 0}})")},
             {"it breaks off", ContentServer::Cut(3)}}) {
        server.Disturb("heads", fault);
        EXPECT_EQ(Upload(), "none") << what;
        // The picture has to outlast each kind of failure: the last upload of this test succeeds
        // without another pick.
        EXPECT_TRUE(gallery->uploadTex) << what;
        server.Behave();
    }
    EXPECT_EQ(Upload(), "12 x 8");
}

TEST_F(GalleryTest, WhatIsPickedDuringAnUploadStays) {
    Pick(PictureOf(12, 8));
    // The delay keeps the first upload waiting for its answer while the second picture is picked.
    server.Disturb("heads", [](engine::HttpAnswer& answer) { answer.delay = 0.3f; });
    std::string sent;
    gallery->UploadImage(server.Url() + "heads/", 7,
                         {&*gallery, [&](const AssetPtr<Sprite>& sprite) { sent = SizeOf(sprite); }});
    EXPECT_EQ(Pick(PictureOf(20, 20)), "20 x 20");
    // SizeOf never gives an empty text, so "" means that the first upload hasn't ended yet.
    EXPECT_EQ(sent, "");
    WaitUntil([&] { return !sent.empty(); });
    EXPECT_EQ(sent, "12 x 8");
    server.Behave();
    // The end of the first upload must not drop the picture that was picked after it began.
    ASSERT_TRUE(gallery->uploadTex);
    EXPECT_EQ(Upload(), "20 x 20");
}

TEST_F(GalleryTest, TheAlbumGivesOnlyWhatLiesInIt) {
    TestFolder pictures;
    engine::files::Write(pictures.Path("album/a.png"), PictureOf(12, 8), false);
    engine::files::Write(pictures.Path("other/a.png"), PictureOf(20, 20), false);
    PhotoAlbum& album = PhotoAlbum::Instance();
    album.folder = pictures.Path("album");
    EXPECT_EQ(album.FolderName(), "album");
    // The file of the same name in the neighbouring folder must not be counted.
    ASSERT_EQ(album.Pictures().size(), 1u);
    // Pictures gives times in seconds, here that of the file just written; a minute of tolerance
    // covers a slow run.
    EXPECT_NEAR(static_cast<double>(album.Pictures()[0]), static_cast<double>(std::time(nullptr)), 60);
    std::string shown;
    const PhotoAlbum::Shown show{&*gallery, [&](const AssetPtr<Sprite>& sprite) { shown += SizeOf(sprite) + "; "; }};
    int questions = 0;
    // Refuses the first question and agrees to the later ones.
    album.askPlayer = [&](const engine::ServicePage&, auto answer) { answer(++questions == 1 ? 1 : 0); };
    album.Open(1, show);
    EXPECT_EQ(std::exchange(shown, ""), "none; ") << "the player has said no";
    // Pictures are numbered from 1. With one picture in the album, 0 and 2 lie outside it and give
    // "none" without a question; 1 asks again, because the earlier answer was no.
    for (size_t number : {0, 2, 1}) album.Open(number, show);
    ASSERT_TRUE(WaitUntil([&] { return shown == "none; none; 12 x 8; "; })) << shown;
    gallery->callback = {&*gallery, [&](const AssetPtr<Sprite>& sprite) { EXPECT_EQ(SizeOf(sprite), "12 x 8"); }};
    album.Open(1, show);
    EXPECT_EQ(questions, 2) << "one yes is enough";
    ASSERT_TRUE(WaitUntil([&] { return shown == "none; none; 12 x 8; 12 x 8; "; })) << shown;
    // Choosing makes the picture the gallery's uploadTex, just as a pick does.
    album.Choose({0, 0, 1, 1});
    EXPECT_TRUE(WaitUntil([&] { return gallery->uploadTex != nullptr; }));
}

TEST_F(GalleryTest, WhatIsNoPictureIsNone) {
    engine::Bytes damaged = PictureOf(64, 64);
    // Half of the file still begins like a PNG but breaks off before its end.
    damaged.resize(damaged.size() / 2);
    const engine::Bytes nonsense{1, 2, 3};
    Pick(PictureOf(12, 8));
    for (const engine::Bytes& file : {damaged, nonsense, engine::Bytes()}) EXPECT_EQ(Pick(file), "none");
    // A failed pick leaves the former picture in place, here the one that is 12 wide.
    ASSERT_TRUE(gallery->uploadTex);
    EXPECT_EQ(gallery->uploadTex->Width(), 12);

    // 4096 is the greatest width that is accepted, and one more is refused. The files are named
    // after the player ids that Download asks for.
    engine::files::Write(published.Path("1.png"), PictureOf(4096, 1), false);
    engine::files::Write(published.Path("2.png"), PictureOf(4097, 1), false);  // others could send any size
    engine::files::Write(published.Path("3.png"), damaged, false);
    EXPECT_EQ(Download("", 1), "4096 x 1");
    EXPECT_EQ(Download("", 2), "none");
    EXPECT_EQ(Download("", 3), "none");
}
