/*
 * Checks how the client reads its list of servers, how it repeats a download that failed, and
 * which address it accepts for it. The first test hands text straight to ServerList; the others
 * run a small web server and point the setting ServerUrl at it. The settings file must be written
 * and the folder set before the settings are read again.
 */
#include "client/net/ServerList.h"

#include <atomic>
#include <cstring>
#include <mutex>

#include "client/assets/settings/UpSetting.h"
#include "engine/io/HttpServer.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

constexpr const char* document = R"(<?xml version="1.0"?>
<Root>
  <!-- the open ones -->
  <server>
    <a id="3" show="1" name="Willow" ip="127.0.0.1" port="7081" group="1" advice="true" param="x"/>
    <!-- none -->
    <b id="many" state="2"/>
  </server>
  <group><g id="1" name="West" show="1"/></group>
  <other><c id="9"/></other>
</Root>)";

class ServerListTest : public NetFixture {
protected:
    ServerList& list = ServerList::Instance();
};

}  // namespace

TEST_F(ServerListTest, TheDocumentIsReadAsAWholeOrNotAtAll) {
    // A root that isn't closed, a root of another name, and no text at all.
    for (const char* bad : {"<Root><server><a id='1'/></server>", "<Roots/>", ""}) {
        EXPECT_FALSE(list.ReadServerList(bad) || list.IsSuccess()) << bad;
    }
    EXPECT_TRUE(list.ServersList().empty());
    list.ReadServerList(document);
    EXPECT_TRUE(list.IsSuccess());
    ASSERT_EQ(list.ServersList().size(), 2u);
    const ServerData& first = list.ServersList()[0];
    EXPECT_EQ(first.id, 3);
    EXPECT_EQ(first.name, "Willow");
    EXPECT_EQ(first.port, 7081);
    EXPECT_TRUE(first.show);
    // The document says "true" here, which doesn't count as set, while the "1" of show does.
    EXPECT_FALSE(first.advice);
    EXPECT_EQ(first.param, "x");
    const ServerData& second = list.ServersList()[1];
    // An id that isn't a number, here "many", becomes 0 and the server still stays in the list.
    EXPECT_EQ(second.id, 0);
    EXPECT_EQ(second.state, 2);
    EXPECT_EQ(second.name, "");
    EXPECT_FALSE(second.param);
    ASSERT_EQ(list.ServerGroup().size(), 1u);
    EXPECT_EQ(list.ServerGroup()[0].name, "West");
}

TEST_F(ServerListTest, AFailedOrUnreadableDownloadIsRepeatedAfterGrowingPauses) {
    // Declared before the web server, so it outlives the handler that counts with it. It is atomic
    // because the test reads it while the handler may run on another thread.
    std::atomic<int> requests = 0;
    engine::HttpServer web([&](const engine::HttpServerRequest& request) {
        engine::HttpAnswer answer;
        // First a public network's own page.
        const int number = ++requests;
        // Request 1 succeeds with a page that is no server list, 2 to 4 fail with 503, and the
        // fifth gets the document. That makes three failed downloads and five requests in all.
        answer.status = request.path == "ServerList.xml" && (number == 1 || number > 4) ? 200 : 503;
        const char* body = number == 1 ? "<html><body>Welcome!<br></body></html>" : document;
        answer.body.assign(body, body + std::strlen(body));
        return answer;
    });
    Put("Data/UpSetting.txt", "ServerUrl = " + web.Url());
    engine::Resources::Current().SetFolder(content.Path());  // forgets that there was none
    UpSetting::Instance().ReLoadClientSettingData();

    list.LoadServerList("http://127.0.0.1:1/");  // counts only with a platform's login
    std::vector<double> failures;
    EXPECT_TRUE(Wait([&] {
        // Notes the time at which each new failure is first seen in the log, so the differences
        // below are the pauses between tries.
        if (log.Count({":download fail!!!"}) > std::ssize(failures)) failures.push_back(world.time.now);
        return list.IsSuccess();
    }));
    EXPECT_EQ(list.ServersList().size(), 2u);
    ASSERT_EQ(failures.size(), 3u);
    EXPECT_GE(failures[1] - failures[0], 0.9);  // seconds; the download itself adds to them
    EXPECT_GE(failures[2] - failures[1], 1.9);
    list.LoadServerList("");  // loaded already
    EXPECT_EQ(requests, 5);
    EXPECT_TRUE(log.Has("The server list " + web.Url() + "ServerList.xml can't be read")) << log.All();
}

TEST_F(ServerListTest, ScriptsChooseOnlyAListOfTheBuildsOwnServer) {
    std::string asked;
    std::mutex lock;
    engine::HttpServer web([&](const engine::HttpServerRequest& request) {
        std::lock_guard guard(lock);
        asked += request.path + " ";
        // A body that can't be read ends each round with the same line in the log, whichever
        // address was asked.
        return engine::HttpAnswer{.body = engine::Bytes{'-'}};
    });
    Put("Data/UpSetting.txt", "useThirdPartyLogin = 1\nServerUrl = " + web.Url("lists/"));
    engine::Resources::Current().SetFolder(content.Path());  // forgets that there was none
    UpSetting::Instance().ReLoadClientSettingData();
    // The first address lies under ServerUrl and is asked as it is. The second doesn't, so the
    // list's usual name under ServerUrl is asked instead.
    for (const std::string& url : {web.Url("lists/Store.xml"), web.Url("router")}) {
        // Otherwise the first round's line would end the second round's wait at once.
        log.lines.clear();
        list.LoadServerList(url);
        EXPECT_TRUE(Wait([&] { return log.Has("can't be read"); }));
        // Stops the repeated tries, which would add more requests to the text compared below.
        CoreEntry::netMgr()->CancelCalls("LoadRemoteList");
    }
    EXPECT_EQ(asked, "lists/Store.xml lists/ServerList.xml ");
}
