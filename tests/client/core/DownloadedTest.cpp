/*
 * Plays a client through login and a map change while most of its content still has to be
 * downloaded. A packed copy of the content is served by the update fixture, a demo game server
 * runs beside it, and DownloadingClient strips its own folder down to what is needed to start. The
 * test then follows the client from the login scene to Field and Map1002, checking that a missing
 * map is announced and entered once it has arrived.
 */
#include <filesystem>

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UIUpdate.h"
#include "client/world/MapMgr.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"
#include "engine/navigation/Surface.h"
#include "tests/client/assets/UpdateFixture.h"

using namespace Orvex;

namespace {

/// A client that has nothing built in but what starts it; all else comes from the content server.
class DownloadingClient : public UpdatingClient {
public:
    DownloadingClient(const std::string& device, const std::string& rootUrl) : UpdatingClient(device, rootUrl) {
        // skip_existing leaves files that the base class has already put into the folder as they
        // are.
        std::filesystem::copy("content", content.Path(),
                              std::filesystem::copy_options::recursive | std::filesystem::copy_options::skip_existing);
        std::filesystem::remove(content.Path("Movies/Opening.webm"));  // nobody has the time to see it
        Program::NameLayers();
        UIUpdate::AsksPlayer = false;
        engine::Resources::Current().LoadScene("Start");
    }

    void LogIn(demo::GameServer& game) {
        ASSERT_TRUE(WaitFor(ABUpdateMgr::ENTER_GAME)) << log.All();
        // Done once the update lets the game be entered and before the login scene, so what
        // follows has to come from the server.
        RemoveAllButTheStart();
        ASSERT_TRUE(Soon([&] { return world.SceneName() == "SceneLogin"; })) << log.All();
        LuaMgr::DoString("Login.Start({id = 1, ip = '127.0.0.1', port = " + std::to_string(game.Port()) +
                         "}, 'Mira', function() end)");
    }
    /// The game's clock runs ahead of the servers'.
    bool Soon(const std::function<bool()>& condition) {
        // The comma runs one frame first and then returns the condition, so each try sees a world
        // that has moved on by 0.05.
        return WaitUntil([&] { return Frame(0.05f), condition(); }, 30);
    }
    bool IsNotedAsMissing() {
        return Soon([] { return MainPanelMgr::Instance()->IsShow("UIResDownload"); });
    }
    bool Arrives(const std::string& scene) {
        // The scene name alone is not enough: loading must have ended and the player's own
        // character must exist.
        return Soon([&] { return world.SceneName() == scene && !MapMgr::Instance().IsLoading && MainPlayer(); });
    }

private:
    void RemoveAllButTheStart() {
        for (const std::string& file : engine::files::List(content.Path())) {
            // Files directly in the content folder stay, as do the listed prefixes. Under Scenes/
            // just SceneLoad.json is kept, so the other scenes must be fetched.
            const bool stays = file.find('/') == std::string::npos || file.starts_with("Shaders/") ||
                               file.starts_with("Data/UpSetting") || file.starts_with("UI/Localization") ||
                               file.starts_with("UI/Colors") || file.starts_with("Models/Clips") ||
                               file == "Scenes/SceneLoad.json";
            if (!stays) std::filesystem::remove(content.Path(file));
        }
        engine::Resources::Current().SetFolder(content.Path());  // forgets what there was
    }
};

class DownloadedTest : public UpdateFixture {
protected:
    DownloadedTest() {
        // Packing fills the published folder before a client can ask the server for it.
        demo::ContentPacker("content", published.Path()).Run();
        server.Disturb("-1-", demo::ContentServer::Slow(20000));  // what players fetch while they play
    }

    // The order of these three matters: the world is built on the game and the clock on the world,
    // and they are destroyed in reverse.
    demo::GameServer game;
    demo::SceneWorld world{game, "content"};
    demo::SceneWorld::Clock clock{world};
};

}  // namespace

TEST_F(DownloadedTest, TheWayIntoAMapThatIsStillOnItsWayGoesOnByItself) {
    {
        DownloadingClient client(device.Path(), server.Url());
        client.LogIn(game);
        ASSERT_TRUE(client.Arrives("Field")) << client.log.All();
        EXPECT_TRUE(engine::CurrentSurface::Get()) << client.log.All();
        // Holds the download back so that Map1002 is still missing when the player reaches the
        // portal.
        client.Update().SetPause();  // however long the walk takes here
        // Through the portal.
        LuaMgr::DoString("Orvex.CoreEntry.gActorMgr.MainPlayer:MoveToPos({x = 48, y = 0, z = 20}, true)");
        EXPECT_TRUE(client.IsNotedAsMissing()) << client.log.All();
        ASSERT_TRUE(client.Arrives("Map1002")) << client.log.All();
        // The map was entered without the client sending a teleport request.
        EXPECT_EQ(game.CountRequests(NetMsgDef::C_TELEPORT), 0);
    }
    // The same role on a new device.
    TestFolder other;
    DownloadingClient client(other.Path(), server.Url());
    client.LogIn(game);
    EXPECT_TRUE(client.IsNotedAsMissing()) << client.log.All();
    // The role now stands in Map1002, which this device lacks, so the client waits in the login
    // scene and then goes straight there.
    EXPECT_EQ(client.world.SceneName(), "SceneLogin");
    ASSERT_TRUE(client.Arrives("Map1002")) << client.log.All();
    EXPECT_FALSE(client.log.Has("traceback")) << client.log.All();
}
