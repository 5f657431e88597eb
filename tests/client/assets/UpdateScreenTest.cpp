/*
 * Drives the client's update screens in a hidden window and checks what a player would see and
 * could tap. UpdateScreenTest copies the content, loads a scene and lets the tests look up objects
 * by path, tap them and raise download events. For the asset screen the real update is stopped and
 * Raise speaks in its place, so a dialog comes on demand. For the code screen a local server hands
 * out signed code, and the tests wait for its dialog or for the next scene. A scene has to be
 * shown and root set before At, TextAt or Tap is used.
 */
#include <gtest/gtest.h>

#include <set>

#include "client/assets/update/ABUpdateMgr.h"
#include "client/core/MonoHelper.h"
#include "client/ui/panels/UIDllUpdate.h"
#include "client/ui/panels/UIUpdate.h"
#include "demo/ContentPacker.h"
#include "demo/ContentServer.h"
#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/io/Digest.h"
#include "engine/render/Picture.h"
#include "engine/ui/LocalTexts.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::SceneObject;

namespace {

/// The client's own screens, without a server behind them unless a test starts one.
class UpdateScreenTest : public testing::Test, public ClientWorld {
protected:
    // The default address is a port of this machine where nothing is expected to listen, so a test
    // without a server sees its requests fail instead of reaching a real host.
    void Show(const std::string& scene, const std::string& settings = "RootUrl = http://127.0.0.1:1/\n") {
        for (const char* folder : {"UI", "Scenes", "Shaders"})
            for (const std::string& file : engine::files::List("content/" + std::string(folder)))
                Put(folder + ("/" + file), *engine::files::ReadText("content/" + std::string(folder) + "/" + file));
        // Written before LoadScene, because the screen goes by these settings as soon as its scene
        // runs.
        Put("Data/UpSetting.txt", settings);
        // The pixel checks count on this width: the middle of the picture is at 1136 / 2 = 568.
        picture.Open({.width = 1136, .height = 640, .hidden = true});
        engine::Resources::Current().LoadScene(scene);
        Frame();
        Frame();
    }
    // Throws with the path in the message instead of returning null, so a renamed object ends the
    // test with a readable cause.
    SceneObject& At(const std::string& path) {
        SceneObject* found = root->GetNode().FindChild(path) ? &root->GetNode().FindChild(path)->Owner() : nullptr;
        if (!found) throw std::runtime_error("there is no " + path);
        return *found;
    }
    std::string TextAt(const std::string& path) { return At(path).Get<engine::Text>()->text; }
    // Corners 0 and 2 are opposite, so half their sum is the middle. Press and release get a frame
    // each, which lets the screen see the finger down before it is lifted.
    void Tap(const std::string& path) {
        auto corners = At(path).GetRect()->WorldCorners();
        engine::Vec2 middle = engine::Vec2(corners[0] + corners[2]) * 0.5f;
        for (auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
            engine::Input::FeedTouch(1, phase, middle);
            Frame();
        }
    }
    // Sends the event an update would send: a code, a text, a progress and up to two objects. The
    // frame afterwards lets the screen react before the test looks at it.
    void Raise(int code, const std::string& text = "", float progress = 0, engine::Any object = {},
               engine::Any object1 = {}) {
        auto parameter = EventParameter::Get(code);
        parameter->stringParameter = text;
        parameter->floatParameter = progress;
        parameter->objParameter = object;
        parameter->objParameter1 = object1;
        CoreEntry::gEventMgr()->TriggerEvent(GE_DOWNLOAD_ASSET, parameter);
        Frame();
    }

    engine::Picture& picture = world.Module<engine::Picture>();
    engine::Ref<SceneObject> root;
};

class AssetScreenTest : public UpdateScreenTest {
protected:
    AssetScreenTest() {
        Show("SceneAssets");
        root = world.Find("UpdateScreen");
        // The update has begun to look for its server. From here on the test speaks for it.
        MonoHelper::Instance()->StopRoutines();
    }
    UIUpdate& Screen() { return *root->Get<UIUpdate>(); }
};

}  // namespace

TEST_F(AssetScreenTest, ProgressIsTextAndBar) {
    Raise(0, "Downloading 1 of 2 MB", 0.5f);
    EXPECT_EQ(TextAt("Label"), "Downloading 1 of 2 MB");
    // The full bar is 698 wide, as the code screen shows at its end, so a progress of 0.5 gives
    // 349.
    EXPECT_EQ(At("Bar/Fill").GetRect()->Size(), engine::Vec2(349, 8));
    // Gold is much red with little blue. The bar is filled up to the middle at 568, so 558 is gold
    // and 578 is not.
    auto isGold = [&](int x) { return picture.PixelAt(x, 34).r > 0.9f && picture.PixelAt(x, 34).b < 0.4f; };
    EXPECT_TRUE(isGold(1136 / 2 - 10));
    EXPECT_FALSE(isGold(1136 / 2 + 10));
    EXPECT_FALSE(At("Dialog").IsActive());
}

TEST_F(AssetScreenTest, QuestionsOfferAWayOnOrTheEnd) {
    // The text is a key into LocalTexts, and cancel tells whether a second button is offered
    // beside Sure.
    struct Case {
        int code;
        const char* text;
        bool cancel;
    };
    for (const Case& c :
         {Case{ABUpdateMgr::RETRY_VERSION, "20", true}, Case{ABUpdateMgr::RETRY_BUNDLE_LIST, "20", true},
          Case{ABUpdateMgr::RETRY_PACKET_LIST, "20", true}, Case{ABUpdateMgr::RETRY_PACKETS, "21", true},
          Case{ABUpdateMgr::INSTALL_PACKAGE, "22", false}, Case{ABUpdateMgr::SHOW_NOTICE, "23", true}}) {
        // All cases run on one screen, so each must undo the layout of the one before:
        // INSTALL_PACKAGE hides Cancel and SHOW_NOTICE has to bring it back.
        Raise(c.code);
        EXPECT_TRUE(At("Dialog").IsActive());
        EXPECT_EQ(TextAt("Dialog/Panel/Message"), engine::LocalTexts::Find(c.text)) << c.code;
        EXPECT_EQ(At("Dialog/Panel/Cancel").IsActive(), c.cancel);
        // With Cancel beside it Sure moves 120 to the right; alone it stands in the middle.
        EXPECT_EQ(At("Dialog/Panel/Sure").GetRect()->AnchoredPosition().x, c.cancel ? 120 : 0);
    }
    EXPECT_FALSE(At("Dialog/Panel/Tips").IsActive());
    EXPECT_FALSE(world.QuitRequested());
    Tap("Dialog/Panel/Close");
    EXPECT_TRUE(world.QuitRequested());
}

TEST_F(AssetScreenTest, ConfirmingRunsTheActionOnce) {
    int runs = 0;
    auto retry = std::make_shared<UpdateAction>();
    retry->Run = [&] { ++runs; };
    Raise(ABUpdateMgr::RETRY_PACKETS, "", 0, retry);
    Frame();
    Tap("Dialog/Panel/Sure");
    EXPECT_EQ(runs, 1);
    EXPECT_FALSE(At("Dialog").IsActive());
    EXPECT_FALSE(world.QuitRequested());
    // An address that is a local file must not be opened. The refusal shows as one line in the
    // log, and the dialog stays.
    Raise(ABUpdateMgr::INSTALL_PACKAGE, "", 1, {}, "file:///etc/passwd");
    Tap("Dialog/Panel/Sure");
    EXPECT_FALSE(world.QuitRequested());
    EXPECT_EQ(log.Count({"file:///etc/passwd"}), 1) << "not opened: " << log.All();
    EXPECT_TRUE(At("Dialog").IsActive()) << "the player may come back without the new package";
    // Without an address there is nothing to open, and Sure ends the program.
    Raise(ABUpdateMgr::INSTALL_PACKAGE);
    Tap("Dialog/Panel/Sure");
    EXPECT_TRUE(world.QuitRequested());
}

TEST_F(AssetScreenTest, OnlyADownloadOfSomeSizeIsAskedFor) {
    // 1024 bytes are only about 0.001 MB, yet the question names 0.01. One byte less no longer
    // counts as a download. The space before the number keeps a text such as 10.01 MB from
    // matching.
    ABSizeCalc::Instance().TotalSize = 1024;
    Raise(ABUpdateMgr::ASK_DOWNLOAD);
    EXPECT_TRUE(At("Dialog").IsActive());
    EXPECT_NE(TextAt("Dialog/Panel/Message").find(" 0.01 MB"), std::string::npos);
    ABSizeCalc::Instance().TotalSize = 1023;
    Raise(ABUpdateMgr::ASK_DOWNLOAD);
    EXPECT_EQ(world.SceneName(), "SceneLua") << "nothing was left to download: the game is entered";
}

TEST_F(AssetScreenTest, PicturesChangeByThemselvesAndByTheArrows) {
    // Finds the shown picture by its sprite. The -1 for an unknown one would end up in the set of
    // seen pictures and fail the comparison there.
    auto index = [&] {
        for (size_t i = 0; i < Screen().Images.size(); ++i)
            if (Screen().Images[i]->sprite == Screen().BackImage->sprite) return static_cast<int>(i);
        return -1;
    };
    std::set<int> seen;
    // Each round lasts 10.1 seconds and has to bring another picture than the last. Thirty rounds
    // leave room for all three to appear in whatever order they are chosen.
    for (int i = 0, last = index(); i < 30; ++i) {
        Frame(5);
        Frame(5.1f);
        EXPECT_NE(index(), last);
        seen.insert(last = index());
    }
    EXPECT_EQ(seen, (std::set{0, 1, 2}));
    int start = index();
    Tap("Next");
    EXPECT_EQ(index(), (start + 1) % 3);
    Tap("Previous");
    Tap("Previous");
    // One step on and two back is start - 1, written as start + 2 so that the remainder isn't
    // negative. From 0 the pictures are 1, 0 and 2.
    EXPECT_EQ(index(), (start + 2) % 3);
}

TEST_F(AssetScreenTest, EnteringTheGameLoadsTheFirstScene) {
    // A stopped clock must not be carried into the game, so entering sets the scale back to 1.
    world.time.scale = 0;
    Raise(ABUpdateMgr::ENTER_GAME);
    EXPECT_EQ(world.SceneName(), "SceneLua");
    EXPECT_EQ(world.time.scale, 1);
}

namespace {

class CodeScreenTest : public UpdateScreenTest {
protected:
    /// Publishes game code and shows the screen that looks for it.
    void Start(const std::string& version, const std::string& settings) {
        engine::files::WriteText(source.Path("code"), "new code");
        // Signs with the key as it is at this moment, and has to be done before Show, whose screen
        // starts looking for the version.
        demo::ContentPacker(source.Path(), published.Path()).PublishCode(source.Path("code"), version, key);
        Show("Startup", "RootUrl = " + server.Url() + "\n" + settings);
        root = world.Find("CodeUpdateScreen");
    }
    // The client is given only the public half, enough to check a signature but not to make one.
    std::string KeySetting() { return "DllPublicKey = " + engine::EncodeBase64(engine::PublicKeyOf(key)) + "\n"; }
    std::string Installed() { return engine::files::ReadText(data.Path("files/GameCode.bytes")).value_or("nothing"); }
    bool GoesOn() {
        return WaitUntil([&] { return world.SceneName() == "SceneAssets"; });
    }

    // The folders are declared before the server that reads from them, so they are still there
    // when the server is destroyed.
    TestFolder source, published;
    demo::ContentServer server{published.Path()};
    engine::Bytes key = engine::Bytes(32, 7);
};

}  // namespace

TEST_F(CodeScreenTest, NewCodeIsInstalledAndTakenUpByARestart) {
    Start("2", "DllVersion = 1\n" + KeySetting());
    ASSERT_TRUE(WaitUntil([&] { return At("Dialog").IsActive(); })) << log.All();
    EXPECT_EQ(Installed(), "new code");
    EXPECT_EQ(engine::files::ReadText(data.Path("files/DllVersion.txt")), "2");
    EXPECT_EQ(At("Bar/Fill").GetRect()->Size(), engine::Vec2(698, 8));
    Tap("Dialog/Panel/Sure");
    EXPECT_TRUE(engine::Application::RestartRequested());
}

TEST_F(CodeScreenTest, TheSameVersionGoesStraightOn) {
    // Stands for an earlier installation, so it must be on the device before the screen compares
    // versions.
    engine::files::WriteText(data.Path("files/DllVersion.txt"), "2");
    Start("2", KeySetting());
    EXPECT_TRUE(GoesOn());
    EXPECT_EQ(server.CountRequests("GameCode"), 0);
}

TEST_F(CodeScreenTest, CodeOfAnotherSignerIsNeverInstalled) {
    // The key is changed just long enough to write another public key into the settings. Back at 7
    // it signs the code, so signature and setting don't belong together.
    key[0] = 8;
    std::string otherKey = KeySetting();
    key[0] = 7;
    Start("2", otherKey);
    EXPECT_TRUE(GoesOn());
    EXPECT_EQ(Installed(), "nothing");
    EXPECT_EQ(log.Count({"GameCode.bytes", "signature"}), 1) << log.All();
}

TEST_F(CodeScreenTest, CodeIsInstalledNowhereElse) {
    Start("2", KeySetting());
    // The name now leads one folder up. The code and its signature are copied there on the server
    // too, so it is the refusal that stops the installation and not a missing file.
    world.First<UIDllUpdate>()->dllFileName = "../GameCode.bytes";
    for (const char* file : {"GameCode.bytes", "GameCode.bytes.sig"})
        engine::files::Write(published.Path(file), engine::files::Read(published.Path("Dll/") + file).value());
    EXPECT_TRUE(GoesOn());
    EXPECT_FALSE(engine::files::Exists(data.Path("GameCode.bytes")));
    EXPECT_EQ(log.Count({"GameCode.bytes", "elsewhere"}), 1) << log.All();
}

TEST_F(UpdateScreenTest, TheStartLooksForCodeAndThenForAssets) {
    Show("Start");
    EXPECT_TRUE(WaitUntil([&] { return world.SceneName() == "Startup"; })) << log.All();
    EXPECT_TRUE(WaitUntil([&] { return world.SceneName() == "SceneAssets"; })) << log.All();
}

TEST_F(CodeScreenTest, WithoutAKeyOrAServerTheClientGoesOn) {
    // The version can't be fetched and no key is set either; the client still has to reach the
    // next scene without installing anything.
    server.Disturb("DllVersion", demo::ContentServer::Error(500));
    Start("2", "");
    EXPECT_TRUE(GoesOn());
    EXPECT_EQ(Installed(), "nothing");
}
