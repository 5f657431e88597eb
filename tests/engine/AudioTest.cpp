/*
 * Plays generated tones and encoded files and judges them by the samples of the last mixed frame,
 * by the place a source has reached and by the log. Short clips hold their samples, while long
 * ones are read as they play and a LiveClip is fed from outside, so gaps, loops and ends are tried
 * for each of the three. Without speakers sound advances with the frames, which makes places
 * exact; the last test opens speakers, and there it runs in real time. Loudness runs two frames of
 * its own, so measuring also moves the sound on.
 */
#include "engine/audio/Audio.h"

#include <gtest/gtest.h>

#include <sndfile.h>

#include <cmath>
#include <thread>

#include "engine/audio/LiveClip.h"
#include "engine/core/Describe.h"
#include "engine/io/Files.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

class AudioTest : public testing::Test, public TestWorld {
protected:
    /// A steady tone, so that any frame tells how loud it is.
    AssetPtr<AudioClip> Tone(float seconds, int channels = 1) {
        std::vector<int16_t> samples(static_cast<size_t>(seconds * 22050) * static_cast<size_t>(channels));
        // A frame's channels lie side by side, and the division gives them the same value. At 0.3
        // radians a step one wave takes about 21 steps, so even a short frame holds a peak, near
        // 10000 / 32768 = 0.31.
        for (size_t i = 0; i < samples.size(); ++i)
            samples[i] =
                static_cast<int16_t>(10000 * std::sin(static_cast<double>(i / static_cast<size_t>(channels)) * 0.3));
        return std::make_shared<AudioClip>("tone", 22050, channels, std::move(samples));
    }
    AudioSource& Source(float seconds = 10) {
        auto& source = SceneObject::Create("source").Add<AudioSource>();
        source.clip = Tone(seconds);
        return source;
    }
    /// The loudest sample of the next frames on one side, or on both.
    float Loudness(int side = -1) {
        // Two frames are run and just the second is measured, so that a change made before the
        // call has had a frame to take effect.
        Frame();
        Frame();
        float most = 0;
        // The output is interleaved stereo: even places are the left side, odd ones the right.
        for (size_t i = 0; i < Audio::LastFrame().size(); ++i)
            if (side < 0 || static_cast<int>(i % 2) == side) most = std::max(most, std::abs(Audio::LastFrame()[i]));
        return most;
    }
    /// A file of one steady level, in which any gap and any wrong place shows: the given one, and from `turn` on the
    /// opposite.
    std::vector<uint8_t> File(int format, double seconds, double turn = 1e9, int channels = 1, int rate = 24000) {
        // Each call overwrites the same file. That does no harm, since the bytes are returned and
        // nothing reads the path later.
        const std::string path = dataFolder.Path() + "/sound";
        files::Write(path, {});  // makes the folder
        SF_INFO info{.samplerate = rate, .channels = channels, .format = format};
        SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
        EXPECT_TRUE(file) << sf_strerror(nullptr);
        std::vector<float> samples(static_cast<size_t>(seconds * rate) * static_cast<size_t>(channels), 0.5f);
        // `turn` is in seconds and `i` counts samples of all channels, hence both factors. The
        // default lies far beyond any length used here, so the level never turns.
        for (size_t i = 0; i < samples.size(); ++i)
            if (static_cast<double>(i) >= turn * rate * channels) samples[i] = -0.5f;
        // This function counts frames, not single samples, so the channels must not be multiplied
        // in.
        sf_writef_float(file, samples.data(), static_cast<sf_count_t>(seconds * rate));
        // Closing completes the file, so it has to come before the reading.
        sf_close(file);
        return *files::Read(path);
    }
    AssetPtr<AudioClip> Music(double seconds, double turn = 1e9) {
        return AudioClip::FromFile("music", File(SF_FORMAT_FLAC | SF_FORMAT_PCM_16, seconds, turn, 1, 22050));
    }
};

}  // namespace

TEST_F(AudioTest, AClipPlaysToItsEndOrForever) {
    AudioSource& source = Source(0.1f);
    source.Play();
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_GT(Loudness(), 0.1f);
    Pass(0.2f);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(Loudness(), 0);
    source.Play();
    Frame(0.2f);
    world.Pause(true);
    world.Pause(false);
    Frame();
    EXPECT_FALSE(source.IsPlaying()) << "a pause right after its end doesn't begin it anew";
    source.loop = true;
    source.Play();
    // Five times the length of the clip, so it has begun anew several times.
    Pass(0.5f);
    EXPECT_TRUE(source.IsPlaying());
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(AudioTest, VolumesMultiplyAndMuteIsSilent) {
    AudioSource& source = Source();
    source.Play();
    float full = Loudness();
    source.volume = 0.5f;
    EXPECT_NEAR(Loudness() / full, 0.5f, 0.02f);
    // The source's 0.5 times the common 0.5 is a quarter of the full level.
    Audio::SetVolume(0.5f);
    EXPECT_NEAR(Loudness() / full, 0.25f, 0.02f);
    // Volumes above 1 are cut to 1, which also brings the common volume back for the rest of the
    // test.
    Audio::SetVolume(7);
    EXPECT_EQ(Audio::Volume(), 1);
    source.mute = true;
    // The first measurement is thrown away here and below, because the change may still be fading
    // in while it runs.
    Loudness();
    EXPECT_EQ(Loudness(), 0);
    EXPECT_TRUE(source.IsPlaying());
    source.mute = false;
    source.volume = 1;
    Loudness();
    EXPECT_NEAR(Loudness() / full, 1, 0.02f);
}

TEST_F(AudioTest, FadesEvenlyWithTheDistanceAndComesFromItsSide) {
    SceneObject& ears = SceneObject::Create("ears");
    ears.Add<AudioListener>();
    // Away from the origin, so that distances taken from there instead of from the ears would give
    // other levels.
    ears.GetNode().SetPosition({100, 0, 0});
    AudioSource& source = Source();
    source.nearDistance = 10;
    source.farDistance = 110;
    source.Play();
    float flat = Loudness();
    source.spatial = 1;
    std::vector<float> levels;
    // Between 10 and 110 the level falls in a straight line: 5 is nearer than that and stays full,
    // 60 gives (110 - 60) / 100 = 0.5, and 200 is silent. Straight ahead, both sides hear the
    // same.
    for (float distance : {5.0f, 60.0f, 200.0f}) {
        source.GetNode().SetPosition({100, 0, distance});
        Loudness();
        levels.push_back(Loudness() / flat);
    }
    EXPECT_NEAR(levels[0], 1, 0.05f);
    EXPECT_NEAR(levels[1], 0.5f, 0.05f);
    EXPECT_EQ(levels[2], 0);
    // A distance of 5 is still within the near one, so a difference between the sides comes from
    // the direction alone.
    source.GetNode().SetPosition({105, 0, 0});
    Loudness();
    EXPECT_GT(Loudness(1), 2 * Loudness(0)) << "on the right";
    ears.GetNode().SetEuler({0, 180, 0});
    Loudness();
    EXPECT_GT(Loudness(0), 2 * Loudness(1)) << "on the left of who turned round";
}

TEST_F(AudioTest, StartsWithItsObjectAndStopsWithIt) {
    AudioSource& source = Source();
    SceneObject& object = source.Owner();
    object.SetActive(false);
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
    object.SetActive(true);
    EXPECT_TRUE(source.IsPlaying());
    object.SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
    // Until here activation alone made the source play; without this flag it waits for Play.
    source.playOnStart = false;
    object.SetActive(true);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    // The source is destroyed while it plays, and its sound must not outlive it.
    DestroyNow(object);
    Loudness();
    EXPECT_EQ(Loudness(), 0);
}

TEST_F(AudioTest, InterfaceSoundsPlayOnceAndMoreThanTheDeviceTakesAreDropped) {
    Audio::PlayOnce(nullptr);
    // Far more than there are voices at once. The calls that get none must neither throw nor take
    // a voice from later ones: after 0.2 s the tones of 0.05 s are over, and the stereo tone below
    // is heard.
    for (int i = 0; i < 600; ++i) Audio::PlayOnce(Tone(0.05f), 0.001f);
    EXPECT_GT(Loudness(), 0);
    Pass(0.2f);
    EXPECT_EQ(Loudness(), 0);
    Audio::PlayOnce(Tone(0.5f, 2));
    EXPECT_GT(Loudness(), 0.1f);
}

TEST_F(AudioTest, ReadsWavFilesAndRefusesOthers) {
    // Without the registration the resources wouldn't know how to make an AudioClip from a file.
    RegisterAudioTypes();
    auto& resources = world.Module<Resources>();
    for (const char* name : {"Audio/Click", "Audio/Theme"}) {
        auto clip = resources.Load<AudioClip>(name);
        ASSERT_TRUE(clip) << name << log.All();
        EXPECT_GT(clip->Seconds(), 0.01f);
    }
    constexpr int wav = SF_FORMAT_WAV, ogg = SF_FORMAT_OGG;
    for (int format : {wav | SF_FORMAT_PCM_U8, wav | SF_FORMAT_PCM_16, wav | SF_FORMAT_PCM_24, wav | SF_FORMAT_FLOAT,
                       SF_FORMAT_FLAC | SF_FORMAT_PCM_24, ogg | SF_FORMAT_VORBIS, ogg | SF_FORMAT_OPUS})
        for (int channels : {1, 2}) {
            auto clip = AudioClip::FromFile("a", File(format, 0.5, 1e9, channels));
            EXPECT_NEAR(clip->Seconds(), 0.5f, 0.001f) << format;
            const auto& samples = clip->Samples();
            // 0.5 s at 24000 a second are 12000 frames. The level 0.5 is 16384 in 16 bits; the
            // margin of 300 is for formats with few bits or with loss.
            ASSERT_EQ(samples.size(), static_cast<size_t>(12000 * channels)) << format;
            // Opus leaves out what can't be heard, such as a steady level.
            if (format != (ogg | SF_FORMAT_OPUS)) EXPECT_NEAR(samples[samples.size() / 2], 16384, 300) << format;
        }
    EXPECT_THROW(AudioClip::FromFile("a", File(wav | SF_FORMAT_PCM_16, 0)), std::runtime_error) << "no samples";
    // Three channels are neither mono nor stereo.
    EXPECT_THROW(AudioClip::FromFile("a", File(wav | SF_FORMAT_PCM_16, 1, 1e9, 3)), std::runtime_error);

    std::vector<uint8_t> bytes{'R', 'I', 'F', 'F', 0,   0,   0,   0,   'W',  'A',  'V', 'E', 'f', 'm', 't', ' ',
                               16,  0,   0,   0,   1,   0,   1,   0,   0x22, 0x56, 0,   0,   0,   0,   0,   0,
                               1,   0,   8,   0,   'd', 'a', 't', 'a', 2,    0,    0,   0,   128, 255};
    // Samples of eight bits have their zero at 128, so 128 becomes 0 and 255 becomes 127 steps of
    // 256.
    EXPECT_EQ(AudioClip::FromFile("a", bytes)->Samples(), (std::vector<int16_t>{0, 127 * 256}));
    // A file that ends anywhere within its first 44 bytes has no samples yet and must be refused,
    // without a read past its end.
    for (size_t cut = 0; cut < 44; ++cut)
        EXPECT_THROW(AudioClip::FromFile("a", {bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(cut)}),
                     std::runtime_error)
            << cut;
    bytes[40] = bytes[41] = bytes[42] = bytes[43] = 0xFF;  // says that it is longer than it is
    EXPECT_EQ(AudioClip::FromFile("a", bytes)->Samples().size(), 2u);
}

TEST_F(AudioTest, LongMusicIsReadWhileItPlaysAndLoopsWithoutAGap) {
    AudioSource& source = Source();
    source.clip = Music(10.5);
    // No samples are held for a clip of this length; it is decoded while it plays, and the length
    // comes from the file's head.
    EXPECT_TRUE(source.clip->Samples().empty());
    EXPECT_FLOAT_EQ(source.clip->Seconds(), 10.5f);
    source.loop = true;
    source.Play();
    Frame();
    for (int frame = 0; frame < 60; ++frame) {  // of half a second: three times round
        Frame(0.5f);
        const auto& heard = Audio::LastFrame();
        // The level is 0.5 throughout, so a single missing sample at a seam would be a 0 and pull
        // the minimum down.
        ASSERT_GT(*std::min_element(heard.begin(), heard.end()), 0.25f) << frame;
    }
    // One frame of 0.02 s and 60 of 0.5 s make 30.02 s, two whole rounds of which are taken off.
    EXPECT_NEAR(source.Place(), 30.02 - 2 * 10.5, 0.01);
    source.loop = false;  // what is queued was read for one more round
    // About 1.5 s of this round are left, and one more of 10.5 s may be queued already: 12 s
    // together, so 13 are enough.
    Pass(13);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(Loudness(), 0);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(AudioTest, MusicThatTurnsOutDamagedIsLoggedAndEnds) {
    auto bytes = File(SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 20, 5);
    // The head stays whole, so the clip opens and begins to play; the damage is met on the way.
    std::fill(bytes.begin() + static_cast<ptrdiff_t>(bytes.size() / 2), bytes.end(), uint8_t(0));
    AudioSource& source = Source();
    source.clip = AudioClip::FromFile("Audio/Broken", bytes);
    // A looping source has no end of its own, so that it stops at all is due to the damage. It
    // must not begin anew either, or the line would be logged again.
    source.loop = true;
    source.Play();
    EXPECT_TRUE(RunUntil([&] { return !source.IsPlaying(); }, 1200));
    EXPECT_EQ(log.Count({"Audio/Broken is damaged"}), 1) << log.All();
}

TEST_F(AudioTest, ALiveSoundWaitsForItsSamplesAndEndsAfterTheLast) {
    auto live = std::make_shared<LiveClip>("movie", 22050, 2);
    AudioSource& source = Source();
    source.clip = live;
    source.Play();
    EXPECT_EQ(Loudness(), 0);
    // A tenth of a second: 2205 frames of two channels.
    const std::vector<int16_t> tenth(2205 * 2, 16000);
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 5; ++i) live->Add(tenth);
        EXPECT_NEAR(live->Ahead(), 0.5, 0.001);
        EXPECT_GT(Loudness(), 0.3f);
        // Twice as long as what was added. The source falls silent but goes on waiting, since
        // nobody has called Finish.
        Pass(1);
        EXPECT_EQ(Loudness(), 0);
        EXPECT_TRUE(source.IsPlaying());
        EXPECT_NEAR(source.Place(), 0.5 * (round + 1), 0.001) << "the time without samples doesn't count";
    }
    live->Add(tenth);
    live->Finish();
    EXPECT_GT(Loudness(), 0.3f);
    Pass(0.2f);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, OutOfEarshotASoundGoesOnUnheardAndGivesItsVoiceToOthers) {
    std::vector<AudioSource*> crowd;
    // More sources than voices, all of them farther away than 50 and so unheard. Sources that held
    // a voice while silent would leave none for the one that is near.
    for (int i = 0; i < 300; ++i) {
        AudioSource& source = Source(0.1f);
        source.loop = true;
        source.spatial = 1;
        source.farDistance = 50;
        source.volume = 0.001f;
        source.GetNode().SetPosition({i == 0 ? 60 : 1000, 0, 0});
        source.Play();
        crowd.push_back(&source);
    }
    AudioSource& walker = *crowd[0];
    walker.volume = 1;
    walker.clip = Music(12, 2);  // another level after 2 s
    walker.Play();
    EXPECT_EQ(Loudness(), 0);
    Pass(3);
    AudioSource& near = Source();
    near.Play();
    EXPECT_GT(Loudness(), 0.15f) << "one of 256 voices is free";
    near.Stop();
    // The near one was stopped first, so that its tone doesn't hide the sign of the music's level.
    walker.GetNode().SetPosition({0, 0, 0});
    Loudness();
    // Three measurements of two frames with 0.02 s each, and the 3 s between them. That is past
    // the turn at 2 s, so the level must be negative; music that had waited would still be
    // positive.
    EXPECT_NEAR(walker.Place(), 3.12, 0.03);
    EXPECT_LT(Audio::LastFrame().back(), -0.2f) << "at the place where it would be by now";
    for (AudioSource* source : crowd) EXPECT_TRUE(source->IsPlaying());

    // When more are near than the device has voices for, the music still has one.
    for (AudioSource* source : crowd) source->GetNode().SetPosition({0, 0, 0}), source->volume = 0.00001f;
    Frame();
    AudioSource& music = Source();
    music.loop = true;
    music.Play();
    EXPECT_GT(Loudness(), 0.15f);
}

TEST_F(AudioTest, WithSpeakersMusicPlaysOnWhileAFrameTakesLongAndScenesChange) {
    ASSERT_TRUE(Audio::OpenSpeakers()) << "ALSOFT_DRIVERS=null has some for nobody";
    AudioSource& source = Source();
    // Else the first change of scene would destroy it, and nothing would play across the changes.
    source.Owner().SurviveSceneLoads();
    source.clip = Music(11);
    source.loop = true;
    source.Play();
    Frame();
    std::this_thread::sleep_for(std::chrono::milliseconds(1500));  // longer than what is queued
    // No frame ran during the sleep, so the queue was filled again without the main thread.
    EXPECT_GT(source.Place(), 1.2);

    // Each map brings its own, which is read while the one before still plays.
    Resources& resources = Resources::Current();
    resources.SetFolder(dataFolder.Path());
    RegisterAudioTypes();
    files::Write(dataFolder.Path() + "/Sound/Day.flac", File(SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 10.1));
    files::Write(dataFolder.Path() + "/Sound/Night.ogg", File(SF_FORMAT_OGG | SF_FORMAT_VORBIS, 10.1));
    for (std::string map : {"Day", "Night"})
        files::WriteText(dataFolder.Path() + "/Scenes/" + map + ".json",
                         R"({"objects": [{"name": "Music", "components": [{"type": "AudioSource", "loop": true,
                             "clip": "Sound/)" +
                             map + R"("}]}]})");
    for (int change = 0; change < 20; ++change) {
        // Drops clips that nothing uses any more, so that they are read afresh while others play.
        resources.UnloadUnused();
        auto load = resources.LoadSceneLater(change % 2 ? "Day" : "Night");
        ASSERT_TRUE(WaitUntil([&] { return load->done && !load->failed; })) << log.All();
        // Looked up after the load is done, since the object of the same name from the scene
        // before is gone by then.
        auto* played = world.Find("Music")->Get<AudioSource>();
        EXPECT_TRUE(WaitUntil([&] { return played->Place() > 0; }));
    }
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}
