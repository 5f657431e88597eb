#pragma once

#include <string>

namespace Orvex {

class CActorObject;
struct SkillRow;

/// Sounds of skills and moves, which don't play every time.
struct AudioCore {
    /// False, and the name stays as it is, when the sound doesn't play this time.
    static bool GenerateAudio(int iAudioId, std::string& fileName);
};

/// The sound and the voice of a cast, each in place of the last one.
void PlaySkillSounds(CActorObject& caster, const SkillRow& skill);

}  // namespace Orvex
