/*
 * Loads clips by name, keeps them until the next scene begins to load, and plays them through
 * sources that the caller supplies. The overload with an actor only sets the volume for the local
 * player, then hands over to the other.
 */
#include "client/world/sound/SoundClipMgr.h"

#include "client/actors/entity/CEntity.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"

namespace Orvex {

SoundClipMgr& CoreEntry::SoundEffectMgr() { return SoundClipMgr::Instance(); }

SoundClipMgr::SoundClipMgr(engine::World&) {
    CoreEntry::gEventMgr()->AddListener(GE_BEGIN_LOADSCENE, EventFunction::Of<&SoundClipMgr::OnBeginLoadScene>(this),
                                        true);
}

engine::AssetPtr<engine::AudioClip> SoundClipMgr::GetAudioClip(const std::string& clipName) {
    if (auto known = ClipRecord.find(clipName); known != ClipRecord.end()) return known->second;
    auto clip = CoreEntry::gResLoader()->Load<engine::AudioClip>(clipName);
    // A failed load isn't kept, so the next request tries again.
    if (clip) ClipRecord[clipName] = clip;
    return clip;
}

void SoundClipMgr::PlaySoundEffect(const CEntity* actor, engine::AudioSource* audioSrc, const std::string& strClip) {
    if (!actor) return;
    // Other actors' sources keep the volume they have.
    if (actor->m_ActorType == AT_LOCAL_PLAYER && audioSrc) audioSrc->volume = soundVolume;
    PlaySoundEffect(audioSrc, strClip);
}

void SoundClipMgr::PlaySoundEffect(engine::AudioSource* audioSrc, const std::string& strClip) {
    if (!audioSrc) return;
    if (OnlyPlayOneSample) {
        // A name not played before gets an empty reference here, which counts as not playing.
        engine::Ref<engine::AudioSource>& last = Record[strClip];
        if (last && last->IsPlaying()) return;
        last = audioSrc;
    }
    auto clip = GetAudioClip(strClip);
    // Without a clip the source is left untouched, and goes on with what it was playing.
    if (!clip) return;
    audioSrc->clip = clip;
    audioSrc->Play();
}

}  // namespace Orvex
