/*
 * Checks which clips sound, how loudly, and when they are refused or stopped, for interface
 * sounds, effects and a map's music. The fixture writes three clips with the same content and a
 * script table of sound rows, which GetAudioDesc hands out by number. Interface sounds and effects
 * are played on a source directly, while music takes two steps through the scene manager:
 * LoadAudio gets it ready and PlayAudio starts it.
 */
#include <gtest/gtest.h>

#include "client/world/SceneMgr.h"
#include "client/world/sound/SoundClipMgr.h"
#include "client/world/sound/SoundMgr.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

class SoundTest : public testing::Test, public ClientWorld {
protected:
    SoundTest() {
        Put("Data/UpSetting.txt", "IsTestMode = 1");
        const std::string clip(engine::AsText(engine::files::Read("content/Audio/Click.wav").value()));
        for (const char* name : {"a", "b", "c"}) Put("Audio/" + std::string(name) + ".wav", clip);
        // Row 1 can pick from three clips, row 2 has a ratio that lets no draw succeed, and row 3
        // names a clip that isn't there. Any other number gives nil.
        scripts.Run(
            "sounds = {[1] = {triggerRatio = 100, filesNum = 3, VolumeSize = 2500,"
            "                 fileName_0 = 'Audio/a', fileName_1 = 'Audio/b', fileName_2 = 'Audio/c'},"
            "          [2] = {triggerRatio = -1, filesNum = 1, fileName_0 = 'Audio/a'},"
            "          [3] = {triggerRatio = 100, fileName_0 = 'Audio/lost'}}"
            "ConfigData = {LoginConfig = {GetAudioDesc = function(id) return sounds[id] end}}",
            "@sounds");
        Frame();
    }

    engine::lua::Environment scripts;
    engine::Ref<SoundMgr> sounds = CoreEntry::gAudioMgr();
    engine::SceneObject& button = engine::SceneObject::Create("button");
};

}  // namespace

TEST_F(SoundTest, TheInterfacePlaysOneOfTheRowsClipsAtItsVolume) {
    std::set<std::string> played;
    // The clip is left to chance. If the three are equally likely, 200 plays miss a given one with
    // a chance of (2/3)^200, about 1e-35, so the set below is as good as certain to fill up.
    for (int i = 0; i < 200; ++i) {
        sounds->PlayUISound(1, &button);
        played.insert(button.Get<engine::AudioSource>()->clip->name);
    }
    EXPECT_EQ(played, (std::set<std::string>{"Audio/a", "Audio/b", "Audio/c"}));
    EXPECT_TRUE(sounds->IsPlaying(&button));
    EXPECT_FALSE(sounds->IsPlaying(nullptr));
    // Two hundred plays leave one source on the button: it is used again, not added anew each
    // time.
    ASSERT_EQ(button.GetAll<engine::AudioSource>().size(), 1u);
    const auto& source = *button.Get<engine::AudioSource>();
    // The row's VolumeSize of 2500 comes out as 0.25, that is 2500 / 10000.
    EXPECT_TRUE(source.volume == 0.25f && source.nearDistance == 1 && source.farDistance == 5000);
    EXPECT_EQ(log.Count({"音效"}), 0) << log.All();

    sounds->PlayUISound(2, nullptr);  // the draw says no
    sounds->PlayUISound(9, nullptr);
    sounds->PlayUISound(3, nullptr);
    EXPECT_EQ(log.Count({"无效音效ID:"}), 2);
    EXPECT_EQ(log.Count({"音效配置错误 路径:Audio/lost  id3"}), 1);
    // With the toggle off the unknown sound 9 isn't even complained about, so the count stays at
    // 2.
    CoreEntry::cfg_bEaxToggle = false;
    sounds->PlayUISound(9, nullptr);
    button.SetActive(false);
    EXPECT_EQ(log.Count({"无效音效ID:"}), 2);
}

TEST_F(SoundTest, AClipThatStillPlaysDoesntStartElsewhere) {
    SoundClipMgr& clips = SoundClipMgr::Instance();
    auto& first = button.Add<engine::AudioSource>();
    auto& second = engine::SceneObject::Create("other").Add<engine::AudioSource>();
    clips.PlaySoundEffect(&first, "Audio/a");
    clips.PlaySoundEffect(&second, "Audio/a");
    EXPECT_TRUE(second.IsPlaying());
    second.Stop();
    // Before this the same clip could start on both sources. Now the second has to stay silent for
    // as long as the first plays the clip, and may start once the first has stopped.
    clips.OnlyPlayOneSample = true;
    clips.PlaySoundEffect(&first, "Audio/a");
    clips.PlaySoundEffect(&second, "Audio/a");
    EXPECT_FALSE(second.IsPlaying());
    first.Stop();
    clips.PlaySoundEffect(&second, "Audio/a");
    EXPECT_TRUE(second.IsPlaying());

    auto clip = clips.GetAudioClip("Audio/a");
    // The test's own reference keeps the clip alive, so a lower count after the event shows that
    // another holder has let go of it.
    const long before = clip.use_count();
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
    EXPECT_LT(clip.use_count(), before);
}

TEST_F(SoundTest, AMapPlaysItsOwnMusicUnlessThePlayerWantsNone) {
    auto& music = engine::SceneObject::Create("Audio1").Add<engine::AudioSource>();
    scripts.Run("map = {sound_id = 1}", "@map");
    CoreEntry::gCurrentMapDesc = engine::lua::Table(scripts.Find("map"));
    auto scenes = CoreEntry::gSceneMgr();
    scenes->LoadAudio();
    EXPECT_FALSE(music.IsPlaying());
    scenes->PlayAudio();
    EXPECT_TRUE(music.IsPlaying() && music.clip);
    // The toggle acts at once on music that is playing and also holds for later loads: the source
    // is then muted, and PlayAudio doesn't start it.
    CoreEntry::SetbMusicToggle(false);
    EXPECT_FALSE(music.IsPlaying());
    scenes->LoadAudio();
    scenes->PlayAudio();
    EXPECT_TRUE(music.mute && !music.IsPlaying());
    // With the source gone both steps must still run through, and the current music must end up
    // null.
    engine::DestroyNow(music.Owner());
    scenes->LoadAudio();
    scenes->PlayAudio();
    EXPECT_FALSE(CoreEntry::g_CurrentSceneMusic);
}
