#include "engine/video/VideoPlayer.h"

#include <gtest/gtest.h>

#include "engine/audio/Audio.h"
#include "engine/io/Files.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

class VideoTest : public testing::Test, public TestWorld {
protected:
    VideoTest() {
        using Call = Delegate<void()>;
        player.playOnStart = false;
        player.onEnd.Add(Call::Of<&VideoTest::CountEnd>(this));
        player.onError.Add(Call::Of<&VideoTest::CountError>(this));
    }

    /// 0.4 s of red, then as much of blue, with a steady tone. Made by
    ///     ffmpeg -f lavfi -i color=red:s=64x48:r=10:d=0.4 -f lavfi -i color=blue:s=64x48:r=10:d=0.4 \
    ///         -f lavfi -i sine=440:d=0.8 -filter_complex '[0][1]concat=n=2:v=1[v]' -map '[v]' -map 2 \
    ///         -c:v libvpx -c:a libvorbis Film.webm
    static std::vector<uint8_t> Film() { return files::Read("tests/support/Film.webm").value(); }
    void Play(std::vector<uint8_t> bytes) {
        player.clip = std::make_shared<VideoClip>("film", std::move(bytes));
        player.Play();
    }
    bool IsOver() {
        return WaitUntil([this] { return !player.IsPlaying(); });
    }
    char Colour() {
        if (!player.Picture()) return ' ';
        const auto pixels = player.Picture()->Pixels();
        return pixels[0] > 200 ? 'r' : pixels[2] > 200 ? 'b' : '?';
    }

    void CountEnd() { ++ends; }
    void CountError() { ++errors; }

    VideoPlayer& player = SceneObject::Create("Player").Add<VideoPlayer>();
    int ends = 0, errors = 0;
};

}  // namespace

TEST_F(VideoTest, PicturesAndSoundComeInTheirTime) {
    world.time.scale = 0;  // it runs on while the game stands still
    Play(Film());
    std::string colours = " ";
    double blueSince = 0;
    float loudness = 0;
    ASSERT_TRUE(WaitUntil([&] {
        if (const char now = Colour(); now != colours.back()) {
            colours += now;
            blueSince = player.Time();
        }
        for (float sample : Audio::LastFrame()) loudness = std::max(loudness, std::abs(sample));
        return !player.IsPlaying();
    }));
    EXPECT_EQ(colours, " rb");
    EXPECT_NEAR(blueSince, 0.4, 0.06);
    EXPECT_NEAR(player.Time(), 0.8, 0.1);
    EXPECT_GT(loudness, 0.05f);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(errors, 0);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(VideoTest, WhatCantBePlayedIsAnErrorOnce) {
    std::vector<uint8_t> scrambled = Film();
    for (size_t i = 600; i < scrambled.size(); ++i) scrambled[i] = static_cast<uint8_t>(i * 37);
    const std::vector<uint8_t> cases[] = {{}, {1, 2, 3}, std::vector<uint8_t>(5000, 'x'), scrambled};
    int heard = 0;
    for (const auto& bytes : cases) {
        Play(bytes);
        EXPECT_EQ(ends + errors, heard);
        ASSERT_TRUE(IsOver());
        Pass(0.2f);
        EXPECT_EQ(ends + errors, ++heard) << bytes.size();
    }
    EXPECT_GE(errors, 3);
    EXPECT_EQ(log.Count({"film", "can't be played"}), errors) << log.All();
    player.clip = nullptr;
    player.Play();
    ASSERT_TRUE(IsOver());
    EXPECT_EQ(errors + ends, heard + 1);
}

TEST_F(VideoTest, AListOfFilesIsNoFilm) {
    const std::string list = "ffconcat version 1.0\nfile tests/support/Film.webm\n";
    Play({list.begin(), list.end()});
    ASSERT_TRUE(IsOver());
    EXPECT_EQ(errors, 1) << "a published one would show the player's own";
}

TEST_F(VideoTest, SoundMayGoFromStereoToMono) {
    // Made by ffmpeg out of two MP3 files, one after the other, and five pictures a second.
    Play(files::Read("tests/support/StereoToMono.webm").value());
    ASSERT_TRUE(IsOver());
    EXPECT_EQ(ends, 1) << log.All();
}

TEST_F(VideoTest, NobodyHearsOfAFilmThatWasStoppedOrReplaced) {
    Play(Film());
    ASSERT_TRUE(WaitUntil([this] { return player.Time() > 0.1; }));
    Play(Film());
    EXPECT_EQ(player.Time(), 0);
    EXPECT_EQ(player.Picture(), nullptr);
    ASSERT_TRUE(WaitUntil([this] { return player.Picture() != nullptr; }));
    player.Owner().SetActive(false);
    Pass(2);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(ends + errors, 0);
}
