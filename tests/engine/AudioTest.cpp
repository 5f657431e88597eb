#include "engine/audio/Audio.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/core/Describe.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

class AudioTest : public testing::Test, public TestWorld {
protected:
    /// A steady tone, so that any frame tells how loud it is.
    AssetPtr<AudioClip> Tone(float seconds, int channels = 1) {
        std::vector<int16_t> samples(static_cast<size_t>(seconds * 22050) * static_cast<size_t>(channels));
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
        Frame();
        Frame();
        float most = 0;
        for (size_t i = 0; i < Audio::LastFrame().size(); ++i)
            if (side < 0 || static_cast<int>(i % 2) == side) most = std::max(most, std::abs(Audio::LastFrame()[i]));
        return most;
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
    source.loop = true;
    source.Play();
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
    Audio::SetVolume(0.5f);
    EXPECT_NEAR(Loudness() / full, 0.25f, 0.02f);
    Audio::SetVolume(7);
    EXPECT_EQ(Audio::Volume(), 1);
    source.mute = true;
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
    ears.GetNode().SetPosition({100, 0, 0});
    AudioSource& source = Source();
    source.nearDistance = 10;
    source.farDistance = 110;
    source.Play();
    float flat = Loudness();
    source.spatial = 1;
    std::vector<float> levels;
    for (float distance : {5.0f, 60.0f, 200.0f}) {
        source.GetNode().SetPosition({100, 0, distance});
        Loudness();
        levels.push_back(Loudness() / flat);
    }
    EXPECT_NEAR(levels[0], 1, 0.05f);
    EXPECT_NEAR(levels[1], 0.5f, 0.05f);
    EXPECT_EQ(levels[2], 0);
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
    source.playOnStart = false;
    object.SetActive(true);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    DestroyNow(object);
    Loudness();
    EXPECT_EQ(Loudness(), 0);
}

TEST_F(AudioTest, InterfaceSoundsPlayOnceAndMoreThanTheDeviceTakesAreDropped) {
    Audio::PlayOnce(nullptr);
    for (int i = 0; i < 600; ++i) Audio::PlayOnce(Tone(0.05f), 0.001f);
    EXPECT_GT(Loudness(), 0);
    Pass(0.2f);
    EXPECT_EQ(Loudness(), 0);
    Audio::PlayOnce(Tone(0.5f, 2));
    EXPECT_GT(Loudness(), 0.1f);
}

TEST_F(AudioTest, ReadsWavFilesAndRefusesOthers) {
    RegisterAudioTypes();
    auto& resources = world.Module<Resources>();
    for (const char* name : {"Audio/Click", "Audio/Theme"}) {
        auto clip = resources.Load<AudioClip>(name);
        ASSERT_TRUE(clip) << name << log.All();
        EXPECT_GT(clip->Seconds(), 0.01f);
    }
    std::vector<uint8_t> wav{'R', 'I', 'F', 'F', 0,   0,   0,   0,   'W',  'A',  'V', 'E', 'f', 'm', 't', ' ',
                             16,  0,   0,   0,   1,   0,   1,   0,   0x22, 0x56, 0,   0,   0,   0,   0,   0,
                             1,   0,   8,   0,   'd', 'a', 't', 'a', 2,    0,    0,   0,   128, 255};
    EXPECT_EQ(AudioClip::FromFile("a", wav)->Samples(), (std::vector<int16_t>{0, 127 * 256}));
    for (size_t cut = 0; cut < 44; ++cut)
        EXPECT_THROW(AudioClip::FromFile("a", {wav.begin(), wav.begin() + static_cast<ptrdiff_t>(cut)}),
                     std::runtime_error)
            << cut;
    wav[40] = wav[41] = wav[42] = wav[43] = 0xFF;  // says that it is longer than it is
    EXPECT_EQ(AudioClip::FromFile("a", wav)->Samples().size(), 2u);
    wav[34] = 24;
    EXPECT_THROW(AudioClip::FromFile("a", wav), std::runtime_error);
}
