/*
 * Takes the shipped content through a whole update: a copy is edited and packed, the fixture's
 * server offers the packets, and a client downloads them and runs on the result. One test checks
 * that edited content of several kinds arrives and is still used by a second client on the same
 * device. The other publishes a script that tries calls closed to scripts and reads back how each
 * was refused. Edits must be made before Publish, and the Lua side is started only after the
 * update, so that it loads the downloaded scripts.
 */
#include <filesystem>

#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/ui/lua/LuaMgr.h"
#include "engine/io/Png.h"
#include "engine/render/Material.h"
#include "engine/render/Picture.h"
#include "engine/render/Texture.h"
#include "tests/client/assets/UpdateFixture.h"

using namespace Orvex;

namespace {

// Without skip_existing the copy would fail on a file that is already there. With it, the settings
// that UpdatingClient writes in its constructor also stay in force.
constexpr auto copyAll = std::filesystem::copy_options::recursive | std::filesystem::copy_options::skip_existing;

/// The shipped content is what the application has built in; the server offers a newer one.
class ShippedUpdateTest : public UpdateFixture {
protected:
    // The path is relative, so the tests must be run from the folder that holds content.
    ShippedUpdateTest() { std::filesystem::copy("content", content.Path(), copyAll); }

    // Changes the first occurrence only. If the text isn't found, the test is marked as failed and
    // the file stays as it was.
    void Replace(const std::string& file, const std::string& old, const std::string& changed) {
        std::string text = engine::files::ReadText(content.Path(file)).value();
        ASSERT_NE(text.find(old), std::string::npos) << file;
        text.replace(text.find(old), old.size(), changed);
        engine::files::WriteText(content.Path(file), text);
    }
    // Hides the fixture's Publish that takes texts: here the folder is packed as it stands, with
    // the packer's own packet size.
    void Publish() { demo::ContentPacker(content.Path(), published.Path()).Run(); }

    /// What a player sees of one run of the client: a script, a text, a row, a scene, a texture.
    void ExpectTheNewContent(bool finish) {
        // The client lives for this call only, while the device folder belongs to the fixture. A
        // second call therefore acts as a restart.
        UpdatingClient client(device.Path(), server.Url());
        // The client has the unedited content built in, so the values expected below can come only
        // from the update.
        std::filesystem::copy("content", client.content.Path(), copyAll);
        client.world.Module<engine::Picture>();
        ASSERT_TRUE(client.UpdateAll()) << client.log.All();
        ABMgr::Instance().UpdateBundleConfigData();
        LuaMgr::Instance();
        EXPECT_EQ(LuaMgr::DoString("return arrived").at(0).As<std::string>(), "a script");
        EXPECT_EQ(LocalizeDocument::GetDoc(1105), "Here you are again.");
        EXPECT_EQ(ConfigDataMgr::Instance().BagItem().GetItemName(1001), "Large potion");
        auto ground = ABMgr::Instance().Load<engine::Material>("Material/Grass");
        ASSERT_TRUE(ground && ground->MainTexture());
        EXPECT_EQ(ground->MainTexture()->Width(), 3);
        EXPECT_TRUE(ABMgr::Instance().SceneIsReady("Scene/allMap/ui/SceneLogin"));
        CoreEntry::gResLoader()->LoadLevel("Scene/allMap/ui/SceneLogin");
        client.Frame();
        EXPECT_TRUE(client.world.Find("Courier")) << client.log.All();
        if (finish) EXPECT_TRUE(client.FinishInBackground()) << client.log.All();
    }
};

}  // namespace

TEST_F(ShippedUpdateTest, WhatWasDownloadedIsUsedAlsoAfterARestart) {
    // Put ahead of the function, the assignment runs as soon as the script is loaded, without
    // InitGame being called.
    Replace("Lua/main.lua", "function InitGame", "arrived = 'a script'\nfunction InitGame");
    Replace("Lua/Text/English.lua", "You are back.", "Here you are again.");
    Replace("Lua/Config/Items.lua", "Small potion", "Large potion");
    Replace("Scenes/SceneLogin.json", "\"Rider\"", "\"Courier\"");
    // Three pixels by one at four bytes each make the 12 bytes. The width of 3 is what the check
    // on the grass material looks for.
    engine::files::Write(content.Path("Textures/Ground.png"), engine::EncodePng({3, 1, engine::Bytes(12, 255)}));
    Publish();
    ExpectTheNewContent(true);
    // Counted after the background download has finished, so the restart has nothing left to
    // fetch.
    size_t requests = server.Requests().size();
    ExpectTheNewContent(false);
    EXPECT_EQ(server.Requests().size(), requests + 1) << "only the version";
}

TEST_F(ShippedUpdateTest, APublishedScriptCantReachTheMachine) {
    // Each case pairs a Lua statement with a piece of the error message it must cause.
    const struct {
        const char *call, *named;
    } cases[] = {
        {"os.execute('true')", "'execute'"},
        {"os.remove('Here')", "'remove'"},
        {"os.getenv('HOME')", "'getenv'"},
        {"os.exit()", "'exit'"},
        {"io.open('Here', 'w')", "'io'"},
        {"require('io').open('Here', 'w')", "'io'"},
        {"package.loadlib('libc.so.6', 'system')", "'loadlib'"},
        {"debug.getregistry()", "'getregistry'"},
        {"assert(load(string.dump(function() end), 'bytes', 'b'))", "binary chunk"},
        {"setmetatable({}, {__gc = print})", "__gc"},
        {"dofile('Here')", "'dofile'"},
        {"loadfile('Here')", "'loadfile'"},
        {"Application.OpenAddress('https://example.com')", "'OpenAddress'"},
        {"Orvex.Program.SavePicture('Here.png')", "Program.SavePicture"},
        {"Orvex.Program.Touch(0, Touch.Began, {x = 0, y = 0})", "Program.Touch"},
    };
    // pcall keeps an error from ending the script, and select(2, ...) picks its message. A call
    // that goes through yields no second value and is noted as 'none', which matches no case.
    std::string script = "refusals = {}\n";
    for (auto& c : cases)
        script += "refusals[#refusals + 1] = select(2, pcall(function() " + std::string(c.call) + " end)) or 'none'\n";
    Replace("Lua/main.lua", "function InitGame", script + "function InitGame");
    Publish();

    UpdatingClient client(device.Path(), server.Url());
    std::filesystem::copy("content", client.content.Path(), copyAll);
    ASSERT_TRUE(client.UpdateAll()) << client.log.All();
    ABMgr::Instance().UpdateBundleConfigData();
    LuaMgr::Instance();
    // Lua counts from 1, so i is raised before it is used: the first case reads refusals[1].
    for (int i = 0; auto& c : cases) {
        const auto refusal = LuaMgr::DoString("return refusals[" + std::to_string(++i) + "]").at(0).As<std::string>();
        EXPECT_NE(refusal.find(c.named), std::string::npos) << c.call << ": " << refusal;
    }
    // The counterpart to the refusals: loading a script from text, os.date and os.time must go on
    // working.
    EXPECT_EQ(LuaMgr::DoString("return load('return os.date and os.time() > 0')()").at(0).As<bool>(), true);
}
