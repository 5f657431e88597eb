#pragma once

#include <string>
#include <unordered_map>

#include "client/core/EventMgr.h"
#include "engine/audio/Audio.h"
#include "engine/core/World.h"

namespace Orvex {

class CEntity;

/// Keeps the clips of the current map, and plays what actors are heard doing.
class SoundClipMgr final : public engine::WorldModule {
public:
    explicit SoundClipMgr(engine::World&);
    static SoundClipMgr& Instance() { return engine::World::Current().Module<SoundClipMgr>(); }

    /// None when there is no such clip.
    engine::AssetPtr<engine::AudioClip> GetAudioClip(const std::string& clipName);
    /// The local player's own sounds have a volume of theirs.
    void PlaySoundEffect(const CEntity* actor, engine::AudioSource* audioSrc, const std::string& strClip);
    void PlaySoundEffect(engine::AudioSource* audioSrc, const std::string& strClip);

    /// A clip doesn't start again while its last source still plays it.
    bool OnlyPlayOneSample = false;
    float soundVolume = 0.5f;  // of the local player's own sounds

private:
    void OnBeginLoadScene(GameEvent, EventParameter*) { ClipRecord.clear(); }

    std::unordered_map<std::string, engine::Ref<engine::AudioSource>> Record;  // who last played each clip
    std::unordered_map<std::string, engine::AssetPtr<engine::AudioClip>> ClipRecord;
};

}  // namespace Orvex
