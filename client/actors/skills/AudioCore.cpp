/*
 * Picks whether and which sound a cast plays: a configured ratio is drawn against chance, and a
 * sound that passes replaces the one still running on its channel.
 */
#include "client/actors/skills/AudioCore.h"

#include "client/actors/entity/CActorObject.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillRows.h"
#include "client/config/TableConfigs.h"
#include "engine/math/Random.h"

namespace Orvex {

bool AudioCore::GenerateAudio(int iAudioId, std::string& fileName) {
    const ConfigRow row = iAudioId ? ConfigDataMgr::Instance().Audio().GetAudioConfig(iAudioId) : ConfigRow();
    // Id 0 stands for no sound and never reaches the table. A triggerRatio of 100 passes whatever
    // is drawn, while one of 30 fails on a draw of 31.
    if (!row || row.Get<int>("triggerRatio") < engine::RandomInt(0, 100)) return false;
    fileName = row.Get<std::string>("fileName_0");
    return true;
}

void PlaySkillSounds(CActorObject& caster, const SkillRow& skill) {
    std::string sound, voice;
    if (AudioCore::GenerateAudio(skill.sound_id, sound) && !sound.empty()) {
        caster.StopSound();
        caster.PlaySound(sound);
    }
    if (AudioCore::GenerateAudio(skill.talk_sound_id, voice) && !voice.empty()) {
        caster.StopSound2();
        caster.PlaySound2(voice);
    }
}

}  // namespace Orvex
