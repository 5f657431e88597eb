/*
 * Loads the movie scene with a film that is short, unreadable or absent, and waits for the scene
 * to change to Startup. Start writes the scene, its settings and the film before it loads
 * anything, and GoesOn then waits for the change or for its time to run out. The suite with
 * parameters does the same for several package numbers and watches which clip the player holds.
 */
#include <gtest/gtest.h>

#include "client/world/cutscene/PlayMovietexture.h"
#include "engine/ui/Image.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// The opening movie's own scene, with a short film in its place.
class MovieTest : public testing::Test, public ClientWorld {
protected:
    static std::string Film() { return engine::files::ReadText("tests/support/Film.webm").value(); }

    // An empty movie leaves Movies/Opening.webm unwritten. The player is looked up after two
    // frames and may still be null, which is why tests that use it assert it first.
    void Start(const std::string& movie, int package = 0) {
        Put("Scenes/Movie.json", *engine::files::ReadText("content/Scenes/Movie.json"));
        Put("UI/Update/Film.json", *engine::files::ReadText("content/UI/Update/Film.json"));
        Put("Scenes/Startup.json", R"({"objects": []})");
        Put("Data/UpSetting.txt", "Recharge = " + std::to_string(package));
        if (!movie.empty()) Put("Movies/Opening.webm", movie);
        engine::Resources::Current().LoadScene("Movie");
        Frame();
        Frame();
        player = world.First<engine::VideoPlayer>();
    }
    bool GoesOn(double seconds = 10) {
        return WaitUntil([this] { return world.SceneName() == "Startup"; }, seconds);
    }

    engine::Ref<engine::VideoPlayer> player;
};

}  // namespace

TEST_F(MovieTest, TheGameGoesOnAfterTheMovie) {
    Start(Film());
    ASSERT_TRUE(player);
    const auto* picture = world.First<engine::RawImage>();
    EXPECT_FALSE(picture->Enabled());
    ASSERT_TRUE(WaitUntil([&] { return picture->Enabled(); }));
    EXPECT_EQ(picture->texture, player->Picture());
    EXPECT_EQ(world.SceneName(), "Movie");
    EXPECT_TRUE(GoesOn());
    EXPECT_FALSE(log.Has("can't")) << log.All();
}

TEST_F(MovieTest, ABrokenOrMissingMovieHoldsNobodyUp) {
    // Both rounds write to one log, so the count of 2 after the loop is the sum over them.
    for (const char* movie : {"", "no film"}) {
        Start(movie);
        EXPECT_TRUE(GoesOn(3)) << movie;
    }
    EXPECT_EQ(log.Count({"can't be played"}), 2) << log.All();
}

namespace {

struct PackageTest : MovieTest, testing::WithParamInterface<std::pair<int, int>> {};

}  // namespace

TEST_P(PackageTest, HasASecondMovieWhereItsPlaceInTheListIsTaken) {
    const auto [package, movies] = GetParam();
    Start(Film(), package);
    ASSERT_TRUE(player);
    auto second = std::make_shared<engine::VideoClip>("second", player->clip->bytes);
    // The list is filled while the first film is still the player's clip. Package 1 is expected to
    // reach the clip in the first place; 2 would meet the null, 3 lies past the end, and 0 has no
    // place.
    world.First<PlayMovietexture>()->secondClips = {second, nullptr};
    int seen = 1;
    ASSERT_TRUE(WaitUntil([&] {
        // Once set, 2 stays, so it outlasts the change of scene that ends the wait.
        if (player && player->clip == second) seen = 2;
        return world.SceneName() == "Startup";
    }));
    EXPECT_EQ(seen, movies);
}

INSTANTIATE_TEST_SUITE_P(All, PackageTest,
                         testing::Values(std::pair{0, 1}, std::pair{1, 2}, std::pair{2, 1}, std::pair{3, 1}));
