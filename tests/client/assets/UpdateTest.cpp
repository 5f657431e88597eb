/*
 * Runs the whole asset update against a local server: bundles are published, a client on a test
 * device updates itself, and the tests check its event codes, texts, versions, files and requests.
 * An update compares lists, asks before it downloads, fetches what play needs, enters the game and
 * gets the rest in the background. ForceVersion follows the first part and LocalVersion the whole.
 * Faults are set on the server with Disturb and lifted with Behave. Several clients may use one
 * device in turn, each standing for a new start of the program, so an earlier one is closed before
 * its files are changed.
 */
#include <sys/resource.h>

#include <csignal>

#include "client/assets/update/ABHttpDownloader.h"
#include "client/assets/update/CompTools.h"
#include "client/assets/update/JsonTool.h"
#include "engine/core/Tree.h"
#include "engine/io/Archive.h"
#include "engine/io/Png.h"
#include "engine/render/Picture.h"
#include "engine/render/Renderer.h"
#include "engine/resource/Bundle.h"
#include "tests/client/assets/UpdateFixture.h"

using namespace Orvex;
using demo::ContentServer;

namespace {

// Adds nothing to the fixture; it only gives these tests a group of their own.
class UpdateThreadTest : public UpdateFixture {};

}  // namespace

TEST_F(UpdateThreadTest, AFirstStartFetchesWhatPlayNeedsAndTheRestWhilePlaying) {
    // Publish returns the number of new packets, here one for each file. The two under Data are
    // needed to play, the one under Effect can wait.
    EXPECT_EQ(Publish({{"Data/A.txt", "a"}, {"Data/B.txt", "b"}, {"Effect/Fire.txt", "fire"}}), 3);
    UpdatingClient client(device.Path(), server.Url());
    client.Update().BeginUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ASK_DOWNLOAD)) << client.log.All();
    EXPECT_EQ(client.Update().GetTotalDownloadNum(), 2);
    // Nothing is downloaded before the player agrees; only the lists have been fetched so far.
    EXPECT_EQ(server.CountRequests(".zip"), 0);
    client.Update().ConfirmUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ENTER_GAME)) << client.log.All();
    EXPECT_EQ(client.codes, (std::vector<int>{ABUpdateMgr::ASK_DOWNLOAD, ABUpdateMgr::ENTER_GAME}));
    EXPECT_EQ(client.texts, (std::vector<std::string>{"19", "9", "10", "11", "12", "17"}));
    EXPECT_FLOAT_EQ(client.progress.back(), 1);
    // What play needs is at 1.0.1 already, but the effect is still missing, so the version of the
    // whole stays behind.
    EXPECT_EQ(ABCommon::ForceVersion(), "1.0.1");
    EXPECT_EQ(ABCommon::LocalVersion(), "1.0.0");

    ABMgr::Instance().UpdateBundleConfigData();
    EXPECT_EQ(client.TextOf("Data/A"), "a");
    client.Pass(1);
    EXPECT_EQ(client.TextOf("Effect/Fire"), "nothing") << "it waits until a map is being played";
    ASSERT_TRUE(client.FinishInBackground()) << client.log.All();
    EXPECT_EQ(client.TextOf("Effect/Fire"), "fire");
    // A packet is deleted once its bundles are unpacked, otherwise there would be more than six
    // files.
    EXPECT_TRUE(engine::files::List(Here("Out")).size() == 3u + 3u) << "three bundles, three lists, no packet";
}

TEST_F(UpdateThreadTest, CommentsAreReadOverAndADamagedFileIsNamed) {
    // The comment inside the JSON must not disturb the reading, and the listed object has to turn
    // up as a dependency. Paths in the list are in lower case and carry a type ending.
    Publish({{"Scenes/Yard.json", "{\"path\": \"Scene/Yard\", // with a gate\n\"objects\": [\"Models/Gate\"]}"},
             {"Models/Gate.json", "{}"}});
    const auto rows = JsonTool::LoadAllABConfig<AssetBundleConfig>(published.Path("Assets/Android/ABList"));
    const auto yard = std::ranges::find(rows, "assets/scene/yard.scene", &AssetBundleConfig::RelativePath);
    ASSERT_NE(yard, rows.end());
    EXPECT_EQ(yard->Depends, std::vector<std::string>{"assets/resources/models/gate.gameobject"});
    try {
        // A value is missing here. Publishing has to throw, and the message must begin with the
        // file so that its author can find it.
        Publish({{"Models/Gate.json", "{\"name\": }"}});
        ADD_FAILURE() << "it was published";
    } catch (const std::runtime_error& e) {
        EXPECT_TRUE(std::string(e.what()).starts_with("Models/Gate.json can't be read")) << e.what();
    }
}

TEST_F(UpdateThreadTest, AModelComesWithThePictureBesideIt) {
    engine::Bytes picture = engine::EncodePng({1, 1, {200, 100, 50, 255}});
    // The model names its picture as wood%20floor.png while the file has a plain space, so the
    // address must be unescaped to find it. The buffer holds one triangle: 3 points of 3 floats of
    // 4 bytes are 36 bytes.
    Publish({{"Models/wood floor.png", std::string(engine::AsText(picture))}, {"Models/Flag.gltf", R"({
        "asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "material": 0}]}],
        "materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}],
        "textures": [{"source": 0}], "images": [{"uri": "wood%20floor.png"}],
        "accessors": [{"bufferView": 0, "componentType": 5126, "type": "VEC3", "count": 3}],
        "bufferViews": [{"buffer": 0, "byteLength": 36}], "buffers": [{"byteLength": 36, "uri":
        "data:application/octet-stream;base64,AACAPwAAAAAAAAAAAAAAAAAAgD8AAAAAAAAAAAAAAAAAAAAA"}]})"}});
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll() && client.FinishInBackground());
    client.world.Module<engine::Picture>();
    ABMgr::Instance().UpdateBundleConfigData();
    auto flag = ABMgr::Instance().Load<engine::Template>("Models/Flag");
    ASSERT_TRUE(flag) << client.log.All();
    // The model alone would load without its picture; only the texture shows that both came.
    EXPECT_TRUE(flag->Root().GetFirstInTree<engine::Renderer>(true)->GetMaterial()->MainTexture()) << client.log.All();
}

TEST_F(UpdateThreadTest, ACurrentClientGoesStraightOn) {
    Publish({{"Data/A.txt", "a"}});
    {
        // The block ends the first client, so the next one is a new start on the same device.
        UpdatingClient client(device.Path(), server.Url());
        ASSERT_TRUE(client.UpdateAll() && client.FinishInBackground());
    }
    size_t requests = server.Requests().size();
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll());
    EXPECT_EQ(client.codes, (std::vector<int>{ABUpdateMgr::ENTER_GAME}));
    // The one new request is for the version. As it hasn't changed, no list is fetched.
    EXPECT_EQ(server.Requests().size(), requests + 1);
    EXPECT_EQ(client.TextOf("Data/A"), "a");
}

TEST_F(UpdateThreadTest, AnUpdateBringsOnlyWhatHasChanged) {
    Publish({{"Data/A.txt", "a"}, {"Data/B.txt", "b"}, {"Data/C.txt", "c"}, {"Data/D.txt", "d"}});
    {
        UpdatingClient client(device.Path(), server.Url());
        ASSERT_TRUE(client.UpdateAll() && client.FinishInBackground());
    }
    // A and B are changed and E is new, which makes three packets. C and D are left alone and must
    // not be packed again.
    EXPECT_EQ(Publish({{"Data/A.txt", "a2"}, {"Data/B.txt", "b2"}, {"Data/E.txt", "e"}}), 3);
    EXPECT_EQ(Publish({}), 0);
    // A new device takes each bundle from the newest packet that holds it, whichever comes last.
    TestFolder newDevice;
    // The old device needs the 3 new packets only. The new one needs the 4 of the first version as
    // well, 7 in all, and must still end with the newer A and B.
    for (auto [where, packets] : {std::pair(&device, 3), std::pair(&newDevice, 7)}) {
        UpdatingClient client(where->Path(), server.Url());
        ASSERT_TRUE(client.UpdateAll());
        EXPECT_EQ(client.packets, packets);
        EXPECT_EQ(client.TextOf("Data/A") + client.TextOf("Data/B") + client.TextOf("Data/C") + client.TextOf("Data/E"),
                  "a2b2ce");
    }
}

TEST_F(UpdateThreadTest, TheUpdateScreenMayComeAgainInOneRun) {
    Publish({{"Data/A.txt", "a"}, {"Effect/A.txt", "a"}});
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll() && client.FinishInBackground());
    Publish({{"Data/A.txt", "a2"}});
    // Drops the codes of the first update, so that what is found here later belongs to the second.
    client.codes.clear();
    ASSERT_TRUE(client.UpdateAll());
    ABMgr::Instance().UpdateBundleConfigData();
    EXPECT_EQ(client.TextOf("Data/A"), "a2");
    // The background part ends by itself after the second update, since the effect is already
    // here.
    EXPECT_TRUE(client.WaitUntil([] { return ABCommon::LocalVersion() == "1.0.2"; }));
}

TEST_F(UpdateThreadTest, TheEndOfAnEarlierUpdateIsNotThatOfALaterOne) {
    Publish({{"Data/A.txt", "a"}, {"Effect/A.txt", "a"}});
    UpdatingClient client(device.Path(), server.Url());
    // The background part isn't waited for, so the effect of the first version is still to come
    // when the second update begins.
    ASSERT_TRUE(client.UpdateAll());
    Publish({{"Data/A.txt", "a2"}});
    client.codes.clear();
    // The question stays open, which leaves time for the old background part to finish in the
    // meantime.
    client.confirms = false;
    client.Update().BeginUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ASK_DOWNLOAD));
    client.Update().SetContinue();
    // The second packet is the effect of the earlier update. Its end must not be taken for the end
    // of the new one, which would enter the game unasked.
    ASSERT_TRUE(client.WaitUntil([&] { return client.packets == 2; }));
    client.Pass(0.2f);
    EXPECT_EQ(client.codes, (std::vector<int>{ABUpdateMgr::ASK_DOWNLOAD})) << "still a question";
    client.Update().ConfirmUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ENTER_GAME));
    ABMgr::Instance().UpdateBundleConfigData();
    EXPECT_EQ(client.TextOf("Data/A"), "a2");
    EXPECT_TRUE(client.FinishInBackground());
}

TEST_F(UpdateThreadTest, AnInterruptedDownloadGoesOnWhereItStopped) {
    // Noise hardly shrinks when packed, so the packet stays longer than the 100000 bytes after
    // which it is cut.
    std::string big = Noise(300000, 1);
    Publish({{"Data/Big.txt", big}});
    // The last argument limits the fault to one answer; the retry is served in full.
    server.Disturb(".zip", ContentServer::Cut(100000), 1);
    UpdatingClient client(device.Path(), server.Url());
    client.confirms = true;
    client.Update().BeginUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::RETRY_PACKETS));
    EXPECT_EQ(client.packetErrors, 1);
    int64_t held = engine::files::Size(Here("Out/base-0-0-0.zip"));
    EXPECT_GT(held, 0);
    client.retry();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ENTER_GAME));
    // The second request begins exactly at the bytes already held, so nothing is fetched twice.
    EXPECT_EQ(server.LastStart(".zip"), held);
    EXPECT_EQ(client.TextOf("Data/Big"), big);
}

TEST_F(UpdateThreadTest, OnlyFailedPacketsAreTriedAgain) {
    std::vector<std::pair<std::string, std::string>> texts;
    // Ten files from A to J, each with noise from its own letter, so that a mixed-up bundle would
    // be noticed.
    for (char c = 'A'; c < 'K'; ++c) texts.emplace_back("Data/" + std::string(1, c) + ".txt", Noise(3000, c));
    ASSERT_EQ(Publish(texts), 10);
    // Packets are numbered from 0 in the order of the files: 3 holds D and 7 holds H. One fails
    // with an answer of the server, the other arrives damaged.
    server.Disturb("base-0-0-3.zip", ContentServer::Error(503));
    server.Disturb("base-0-0-7.zip", ContentServer::Damaged());
    UpdatingClient client(device.Path(), server.Url());
    client.confirms = true;
    client.Update().BeginUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::RETRY_PACKETS));
    EXPECT_EQ(client.packets, 8);
    EXPECT_EQ(client.packetErrors, 2);
    // A size of -1 means there is no file. A damaged packet must go, or the next try would
    // continue from bad bytes.
    EXPECT_EQ(engine::files::Size(Here("Out/base-0-0-7.zip")), -1) << "damage isn't kept";
    EXPECT_EQ(client.TextOf("Data/H"), "nothing");
    server.Behave();
    client.retry();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ENTER_GAME));
    // Ten requests at first and two for the failed packets.
    EXPECT_EQ(server.CountRequests(".zip"), 12);
    EXPECT_EQ(client.TextOf("Data/H"), Noise(3000, 'H'));
}

TEST_F(UpdateThreadTest, ABundleThatIsNotTheListedOneIsRefused) {
    Publish({{"Data/A.txt", "good"}});
    // A sound packet, but with another content than the bundle list says.
    engine::ZipWriter forged;
    forged.Add("assets/resources/data/a.text", engine::MakeBundle({{"Data/A.txt", {'b', 'a', 'd'}}}));
    engine::Bytes packet = forged.Finish();
    server.Disturb(".zip", [&](engine::HttpAnswer& answer) { answer.body = packet; });
    {
        UpdatingClient client(device.Path(), server.Url());
        client.confirms = true;
        client.Update().BeginUpdate();
        ASSERT_TRUE(client.WaitFor(ABUpdateMgr::RETRY_PACKETS));
        EXPECT_EQ(client.TextOf("Data/A"), "nothing");
    }
    // The server still sends the forged packet. With the check turned off it is taken, which shows
    // that the comparison with the list is what refused it before.
    UpdatingClient trusting(device.Path(), server.Url(), "CheckBundles = 0\n");
    ASSERT_TRUE(trusting.UpdateAll());
    EXPECT_EQ(trusting.TextOf("Data/A"), "bad");
}

TEST_F(UpdateThreadTest, AVersionMayBePublishedBetweenTheTwoLists) {
    Publish({{"Data/A.txt", "a"}});
    // Read before the second version overwrites it, and then served once beside the newer list of
    // bundles.
    const auto older = engine::files::Read(published.Path("Assets/Android/ABPacketData.bytes_Compress")).value();
    Publish({{"Data/A.txt", "a2"}});
    server.Disturb("ABPacketData", [&](engine::HttpAnswer& answer) { answer.body = older; }, 1);
    UpdatingClient client(device.Path(), server.Url());
    client.confirms = true;
    client.Update().BeginUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::RETRY_PACKETS));
    // The older list of packets doesn't know the new A, so the retry has to fetch it anew. The
    // player has already agreed and isn't asked a second time.
    client.retry();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ENTER_GAME)) << client.log.All();
    EXPECT_EQ(std::count(client.codes.begin(), client.codes.end(), ABUpdateMgr::ASK_DOWNLOAD), 1);
    EXPECT_EQ(client.TextOf("Data/A"), "a2");
}

TEST_F(UpdateThreadTest, AServerThatIsThereNoMoreEndsThePhaseEarly) {
    std::vector<std::pair<std::string, std::string>> texts;
    for (char c = 'A'; c < 'Z'; ++c) texts.emplace_back("Data/" + std::string(1, c) + ".txt", std::string(1, c));
    ASSERT_EQ(Publish(texts), 25);
    // The connection ends before the first byte of each packet.
    server.Disturb(".zip", ContentServer::Cut(0));
    UpdatingClient client(device.Path(), server.Url());
    client.confirms = true;
    client.Update().BeginUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::RETRY_PACKETS));
    // Gives failures still under way time to be counted. Fewer than 25 means the client stopped
    // asking before it had tried all packets.
    client.Pass(0.2f);
    EXPECT_LT(client.packetErrors, 25) << "it doesn't ask for every packet";
    server.Behave();
    client.retry();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ENTER_GAME)) << client.log.All();
    EXPECT_EQ(client.packets, 25);
    EXPECT_EQ(client.TextOf("Data/Y"), "Y");
}

TEST_F(UpdateThreadTest, ALogInPageIsNoVersion) {
    // The page has two number signs, just as a version line with a package and addresses does.
    // Splitting alone would accept it, so the version itself has to be checked.
    engine::files::WriteText(published.Path("Version.txt"), "\n<!DOCTYPE html><a href='#'>Log in#1#2</a>");
    UpdatingClient client(device.Path(), server.Url());
    client.Update().BeginUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::RETRY_VERSION));
    EXPECT_EQ(client.codes.size(), 1u);
}

TEST_F(UpdateThreadTest, AMixOfTwoVersionsIsNotEntered) {
    Publish({{"Data/A.txt", "a"}, {"Data/B.txt", "b"}});
    {
        UpdatingClient client(device.Path(), server.Url());
        ASSERT_TRUE(client.UpdateAll() && client.FinishInBackground());
    }
    Publish({{"Data/A.txt", "a2"}, {"Data/B.txt", "b2"}});
    // Starts a client that can't get the list of bundles and returns the codes it raised. The
    // faults are lifted before it returns, so each call sets them anew.
    auto startWithoutLists = [&] {
        server.Disturb("ABList", ContentServer::Error(500));
        UpdatingClient client(device.Path(), server.Url());
        client.Update().BeginUpdate();
        // The comma lets time pass first and then looks whether a code has come.
        client.WaitUntil([&] { return client.Pass(0.1f), !client.codes.empty(); });
        server.Behave();
        return client.codes;
    };
    EXPECT_EQ(startWithoutLists(), std::vector<int>{ABUpdateMgr::ENTER_GAME}) << "complete, though old";
    {
        // Only one of the two new packets arrives, so the device holds files of both versions.
        server.Disturb("update-1-0-1.zip", ContentServer::Error(500));
        UpdatingClient client(device.Path(), server.Url());
        client.confirms = true;
        client.Update().BeginUpdate();
        ASSERT_TRUE(client.WaitFor(ABUpdateMgr::RETRY_PACKETS)) << client.log.All();
        server.Behave();
    }
    // The same missing lists now lead to a question, because the files here no longer form one
    // complete version.
    EXPECT_EQ(startWithoutLists(), std::vector<int>{ABUpdateMgr::RETRY_VERSION});
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll());
    EXPECT_EQ(client.TextOf("Data/A") + client.TextOf("Data/B"), "a2b2");
    EXPECT_EQ(ABCommon::ForceVersion(), "1.0.2");
}

TEST_F(UpdateThreadTest, AFullDiskFailsThePacketAndLosesNothing) {
    std::string big = Noise(300000, 2);
    Publish({{"Data/Big.txt", big}});
    UpdatingClient client(device.Path(), server.Url());
    client.confirms = true;
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // The limit holds for every file this process writes. Going over it raises a signal that would
    // end the program, so it is ignored and the write fails instead, much as on a full disk.
    auto handler = std::signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit is lowered; with the hard one untouched it can be raised again.
    rlimit full{100000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    client.Update().BeginUpdate();
    // EXPECT and not ASSERT: returning here would leave the limit in place for the tests that
    // follow.
    EXPECT_TRUE(client.WaitFor(ABUpdateMgr::RETRY_PACKETS));
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(client.cause, "25") << "the player can do something about it";
    client.retry();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ENTER_GAME));
    // The 100000 bytes that still fitted were kept, and the download goes on behind them.
    EXPECT_EQ(server.LastStart(".zip"), 100000);
    EXPECT_EQ(client.TextOf("Data/Big"), big);
}

TEST_F(UpdateThreadTest, APacketTakesNoMoreRoomThanItsListSays) {
    Publish({{"Data/A.txt", "a"}});
    // Ten million bytes are added to the packet. The client has to stop near the listed size
    // instead of writing all that arrives.
    server.Disturb(".zip", [](engine::HttpAnswer& answer) { answer.body.resize(answer.body.size() + 10'000'000); });
    UpdatingClient client(device.Path(), server.Url());
    client.confirms = true;
    client.Update().BeginUpdate();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::RETRY_PACKETS)) << client.log.All();
    for (const std::string& file : engine::files::List(device.Path()))
        EXPECT_LT(engine::files::Size(device.Path(file)), 100'000) << file;
    server.Behave();
    client.retry();
    ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ENTER_GAME)) << client.log.All();
    EXPECT_EQ(client.TextOf("Data/A"), "a");
}

TEST_F(UpdateThreadTest, AServerThatStopsAnsweringIsGivenUp) {
    Publish({{"Data/A.txt", "a"}});
    // The server sends two bytes and then nothing more, without closing the connection.
    server.Disturb("Version.txt", ContentServer::Silent(2));
    UpdatingClient client(device.Path(), server.Url());
    client.Update().BeginUpdate();
    // The request must be out before time is moved on, or the wait would be over before the
    // silence began.
    client.WaitUntil([&] { return server.CountRequests("Version.txt") > 0; });
    // Its last bytes may come late.
    for (int seconds = 0; seconds < 100 && client.codes.empty(); ++seconds) client.Frame(1);
    EXPECT_EQ(client.codes, (std::vector<int>{ABUpdateMgr::RETRY_VERSION}));
    EXPECT_EQ(client.texts.back(), "14");
    // One silence is reported as one timeout and one failure, although late bytes may still
    // arrive.
    EXPECT_EQ(client.log.Count({"Version.txt:download timeout!!!"}), 1) << client.log.All();
    EXPECT_EQ(client.log.Count({"Version.txt:download fail!!!"}), 1);
    server.Behave();
    EXPECT_TRUE(client.UpdateAll());
}

TEST_F(UpdateThreadTest, AServerThatFallsSilentWithinAPacketCountsAsSilent) {
    // Collects the cause that comes with each packet event, to tell silence from other failures.
    struct Ear : engine::Component {
        std::vector<int32_t> causes;
        void Hear(GameEvent, EventParameter* parameter) { causes.push_back(parameter->intParameter1); }
    };
    engine::files::WriteText(published.Path("big.zip"), Noise(100000, 1));
    server.Disturb("big.zip", ContentServer::Silent(5000));
    UpdatingClient client(device.Path(), server.Url());
    auto& ear = engine::SceneObject::Create("ear").Add<Ear>();
    CoreEntry::gEventMgr()->AddListener(GE_PACKET_DOWNLOAD, EventFunction::Of<&Ear::Hear>(&ear), false);
    auto packet = std::make_shared<ABPacketData>();
    packet->PacketName = "big.zip";
    packet->PacketSize = 100000;
    // The worker is used directly, without lists or the update around it, and its patience is only
    // 0.2 seconds so that the test stays short.
    ABHttpDownloader worker({server.Url(), device.Path() + "/", device.Path("LocalList"), ABStateMgr::Instance(), 0.2f},
                            false, [](const ABPacketDataPtr&) {});
    worker.StartTask(packet);
    EXPECT_TRUE(client.WaitUntil([&] { return !ear.causes.empty(); })) << client.log.All();
    EXPECT_EQ(ear.causes, (std::vector{static_cast<int32_t>(PacketFailure::Silence)}));
    // What came before the silence is kept for the next try.
    EXPECT_EQ(engine::files::Size(device.Path("big.zip")), 5000) << "it goes on from there";
}

TEST_F(UpdateThreadTest, WithoutAListTheGameIsEnteredAndTheNextStartTriesAgain) {
    Publish({{"Data/A.txt", "a"}});
    for (const char* list : {"ABList_Compress", "ABPacketData"}) {
        // Each list is tried with a refusal and with damage, four starts in all on the same
        // device.
        for (auto& fault : {ContentServer::Error(500), ContentServer::Damaged()}) {
            server.Behave();
            server.Disturb(list, fault);
            // The count goes on over all rounds, so only the difference belongs to this start.
            int before = server.CountRequests(list);
            UpdatingClient client(device.Path(), server.Url());
            client.Update().BeginUpdate();
            client.WaitUntil([&] { return server.CountRequests(list) - before == 3; });
            // A fourth request would show within this second; three tries are the end.
            client.Pass(1);
            ASSERT_TRUE(client.WaitFor(ABUpdateMgr::ENTER_GAME));
            EXPECT_EQ(server.CountRequests(list) - before, 3) << list;
            EXPECT_EQ(ABCommon::LocalVersion(), "1.0.0");
            EXPECT_FALSE(engine::files::Exists(Here("Out/ABList"))) << "the bundles here go by the old one";
        }
    }
    server.Behave();
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll());
    EXPECT_EQ(client.TextOf("Data/A"), "a");
}

TEST_F(UpdateThreadTest, TheProgramMayEndInTheMiddleOfTheComparison) {
    Publish({{"Data/A.txt", "a"}});
    std::vector<ABPacketDataPtr> many;
    // The comparison has to go through 4000 packets whose files aren't here, which gives the
    // client time to be destroyed in the middle of it.
    for (int i = 0; i < 4000; ++i) {
        many.push_back(std::make_shared<ABPacketData>(0, 0, i));
        many.back()->AddFile("assets/" + std::to_string(i));
    }
    ABPacket list(published.Path("Assets/Android/"));
    list.UpdatePacketData(many);
    list.SaveDataToBytes();
    // Takes the place of the published list under the name the client fetches.
    ZipCompTool::CompressFile(list.BytesFilePath(), list.BytesFilePath() + "_Compress");
    UpdatingClient client(device.Path(), server.Url());
    client.Update().BeginUpdate();
    // The test ends as soon as this text appears. What counts is that the client then goes away
    // without a crash or a hang.
    EXPECT_TRUE(client.WaitUntil([&] { return !client.texts.empty() && client.texts.back() == "10"; }));
}

TEST_F(UpdateThreadTest, ADamagedListOfPacketsHereCountsAsEmpty) {
    Publish({{"Data/A.txt", "a"}});
    // The JSON breaks off in the middle of a name. It must be read as an empty list, so that the
    // packet is fetched and the update isn't stopped.
    engine::files::WriteText(Here("Out/LocalList"), "{\"Items\": [{\"FileNa");
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll());
    EXPECT_EQ(client.packets, 1);
}

TEST_F(UpdateThreadTest, WhatAPowerCutHasEmptiedIsFetchedAgainAndItsRestsAreGone) {
    Publish({{"Data/A.txt", "a"}, {"Data/B.txt", "b"}});
    {
        UpdatingClient client(device.Path(), server.Url());
        ASSERT_TRUE(client.UpdateAll());
    }
    // With its version file the client would go straight on; without it the files are compared.
    engine::files::Delete(Here("Version.txt"));
    // An empty file counts as missing, even though it exists. A is whole, so one packet is enough.
    engine::files::WriteText(Here("Out/assets/resources/data/b.text"), "");
    // A half-written file of an earlier run, which the update has to clear away.
    engine::files::WriteText(Here("Out/assets/resources/data/b.text.1-0.tmp"), "half of");
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll());
    EXPECT_EQ(client.packets, 1);
    EXPECT_EQ(client.TextOf("Data/B"), "b");
    EXPECT_FALSE(engine::files::Exists(Here("Out/assets/resources/data/b.text.1-0.tmp")));
}

TEST_F(UpdateThreadTest, ABundleThatWasDamagedHereIsFetchedAnewAtTheNextStart) {
    Publish({{"Data/A.txt", "a"}, {"Data/B.txt", "b"}});
    {
        UpdatingClient client(device.Path(), server.Url());
        ASSERT_TRUE(client.UpdateAll() && client.FinishInBackground());
    }
    const std::string file = Here("Out/assets/resources/data/b.text");
    // The length stays the same, so a look at the size can't find the damage; it shows only when
    // the bundle is read.
    engine::files::WriteText(file, std::string(static_cast<size_t>(engine::files::Size(file)), 'x'));
    {
        UpdatingClient client(device.Path(), server.Url());
        ASSERT_TRUE(client.UpdateAll());
        EXPECT_EQ(client.TextOf("Data/B"), "nothing");
        CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
        // Waits in vain on purpose: once the damage is found, the version must stay empty so that
        // the next start compares again.
        EXPECT_FALSE(client.WaitUntil([] { return !ABCommon::LocalVersion().empty(); }, 0.3)) << "it isn't complete";
    }
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll());
    EXPECT_EQ(client.packets, 1);
    EXPECT_EQ(client.TextOf("Data/B"), "b");
    EXPECT_TRUE(client.FinishInBackground());
}

TEST_F(UpdateThreadTest, ANewPackageIsOfferedByTheVersionFile) {
    // The version file holds a version, a package version and a list of Base64 addresses split by
    // commas. The setting picks one, counting from 1: 2 gives the second address, while 0, 3 of
    // two, a missing list and an unreadable entry all give an empty one.
    struct Case {
        const char* version;
        const char* variant;
        const char* address;
    };
    // The addresses are "http://a" and "market://b".
    for (const Case& c : {Case{"1.0.0#2.0", "1", ""}, Case{"9#2.0#aHR0cDovL2E=,bWFya2V0Oi8vYg==", "2", "market://b"},
                          Case{"9#2.0#aHR0cDovL2E=,bWFya2V0Oi8vYg==", "3", ""}, Case{"9#2.0#aHR0cDovL2E=,!", "2", ""},
                          Case{"9#2.0#aHR0cDovL2E=", "0", ""}}) {
        engine::files::WriteText(published.Path("Version.txt"), c.version);
        UpdatingClient client(device.Path(), server.Url(), "Recharge = " + std::string(c.variant) + "\n");
        client.Update().BeginUpdate();
        ASSERT_TRUE(client.WaitFor(ABUpdateMgr::INSTALL_PACKAGE));
        EXPECT_EQ(client.packageAddress, c.address) << c.version;
        EXPECT_EQ(ABCommon::Instance().NewPkgVersion, "2.0");
    }
}

TEST_F(UpdateThreadTest, APauseInterruptsAndWhatIsNeededNowComesFirst) {
    std::vector<std::pair<std::string, std::string>> texts{{"Data/A.txt", "a"}};
    // Twelve effects from A to L, which with the one file under Data make 13 packets. L is the
    // last, number 11.
    for (char c = 'A'; c < 'M'; ++c) texts.emplace_back("Effect/" + std::string(1, c) + ".txt", Noise(20000, c));
    Publish(texts);
    server.Disturb("base-0-1", ContentServer::Slow(200000));
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll());
    EXPECT_TRUE(client.Update().IsPause());
    ABMgr::Instance().UpdateBundleConfigData();
    // True means here that the asset is still missing; after the download the same call returns
    // false. Asking also ends the pause and moves its packet to the front.
    EXPECT_TRUE(ABMgr::Instance().CheckAssetDownloaded<engine::TextAsset>("Effect/L", false));
    EXPECT_FALSE(client.Update().IsPause());
    client.WaitUntil([&] { return server.CountRequests("base-0-1") >= 5; });
    client.Update().SetPause();
    auto requests = server.Requests();
    // The version, two lists and the packet for Data come first, then five from the background:
    // nine requests. L would be the last of twelve if it hadn't been moved forward.
    EXPECT_TRUE(std::any_of(requests.begin(), requests.begin() + 9,
                            [](auto& path) { return path.find("base-0-1-11.zip") != std::string::npos; }));
    int done = client.packets;
    client.Pass(0.2f);
    // Only packets already under way may still finish after the pause, at most five.
    EXPECT_LE(client.packets - done, 5);
    server.Behave();
    ASSERT_TRUE(client.FinishInBackground()) << client.log.All();
    // An interrupted packet is neither counted twice nor reported as failed.
    EXPECT_EQ(client.packets, 13) << "each once";
    EXPECT_EQ(client.packetErrors, 0);
    EXPECT_FALSE(ABMgr::Instance().CheckAssetDownloaded<engine::TextAsset>("Effect/L", false));
}

TEST_F(UpdateThreadTest, FailedBackgroundPacketsAreTriedAgainByThemselves) {
    Publish({{"Effect/A.txt", "a"}, {"Effect/B.txt", "b"}});
    // Fails the packet with B once, in the background, where no player is asked.
    server.Disturb("base-0-1-1.zip", ContentServer::Error(404), 1);
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll());
    CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
    ASSERT_TRUE(client.WaitUntil([&] { return client.packets == 1 && client.packetErrors == 1; }));
    // Passes the wait before the next try. Nothing but time is needed to start it.
    client.Pass(31);
    EXPECT_TRUE(client.WaitUntil([] { return ABCommon::LocalVersion() == "1.0.1"; })) << "all is there: it is complete";
    EXPECT_EQ(client.packets, 2);
}
