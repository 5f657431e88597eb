/*
 * Kills an updating client again and again while new versions are being published, then checks
 * that one undisturbed update still brings the newest content. The test runs its own program a
 * second time as the device, which forks a client, kills it after a random moment and repeats this
 * twenty times. Folder and address reach the device through the environment.
 */
#include <sys/wait.h>

#include <csignal>
#include <cstdlib>
#include <thread>

#include "engine/math/Random.h"
#include "tests/client/assets/UpdateFixture.h"

namespace {

constexpr int packets = 12;

class KilledUpdateTest : public UpdateFixture {
protected:
    // The number is the seed, so the expected text can be made again at the end without being
    // stored.
    static std::string TextOf(int packet) { return Noise(30000, static_cast<unsigned>(packet)); }
};

}  // namespace

/// The device: a process of its own, started by the test below. It has no threads, so that it may fork.
TEST(KilledUpdate, DISABLED_Device) {
    const char *folder = std::getenv("DEVICE_FOLDER"), *url = std::getenv("DEVICE_URL");
    if (!folder || !url) GTEST_SKIP();
    for (int kills = 0; kills < 20; ++kills) {
        pid_t client = fork();
        if (client == 0) {
            UpdatingClient(folder, url).UpdateAll();
            // Leaves at once, so the child doesn't go on running the tests of its parent.
            _exit(0);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(engine::RandomInt(20, 100)));
        kill(client, SIGKILL);
        int status = 0;
        waitpid(client, &status, 0);
        // A client that finished before the signal came is as good as a killed one; any other end
        // is a failure.
        ASSERT_TRUE(status == 0 || WTERMSIG(status) == SIGKILL) << status;
    }
}

TEST_F(KilledUpdateTest, TheClientMayBeKilledAtAnyMoment) {
    std::vector<std::pair<std::string, std::string>> texts;
    for (int i = 0; i < packets; ++i) texts.emplace_back("Data/" + std::to_string(i) + ".txt", TextOf(i));
    Publish(texts);
    server.Disturb(".zip", demo::ContentServer::Slow(100000));
    setenv("DEVICE_FOLDER", device.Path().c_str(), 1);
    setenv("DEVICE_URL", server.Url().c_str(), 1);
    // What the killed processes leave behind goes with this folder.
    TestFolder rest;
    // The parent of the shell that std::system starts is this process, so the path leads to this
    // very program.
    std::string command = "TMPDIR=" + rest.Path() +
                          " /proc/$PPID/exe --gtest_also_run_disabled_tests --gtest_brief=1"
                          " --gtest_filter=KilledUpdate.* >&2";
    int version = 0;
    {
        // Leaving the block stops and joins the publisher, so the plain int `version` is read
        // below only after the last write.
        std::jthread publisher([&](const std::stop_token& stop) {
            while (!stop.stop_requested()) {
                std::this_thread::sleep_for(std::chrono::milliseconds(150));
                Publish({{"Data/" + std::to_string(version % packets) + ".txt", TextOf(packets + version)}});
                ++version;
            }
        });
        EXPECT_EQ(std::system(command.c_str()), 0);
    }
    server.Behave();
    UpdatingClient client(device.Path(), server.Url());
    ASSERT_TRUE(client.UpdateAll());
    for (int i = 0; i < packets; ++i) {
        // Finds the newest version that wrote file i. With 30 versions and i = 3, (30 - 1 - 3) /
        // 12 = 2, so version 27 was the last and its text is number 12 + 24 + 3 = 39. A file that
        // no version reached keeps its first text, number i.
        int last = i < version ? packets + (version - 1 - i) / packets * packets + i : i;
        EXPECT_TRUE(client.TextOf("Data/" + std::to_string(i)) == TextOf(last)) << i << " of " << version;
    }
    EXPECT_EQ(client.packetErrors, 0);
}
