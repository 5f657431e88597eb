/*
 * Plays interface sounds by their number in the audio table. GetAudioPath draws one of the row's
 * files, SoundClipMgr supplies the clip, and a source on the given object, or on this component's
 * own when there is none, plays it at the row's volume.
 */
#include "client/world/sound/SoundMgr.h"

#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/world/sound/SoundClipMgr.h"
#include "engine/core/Describe.h"
#include "engine/math/Random.h"

namespace Orvex {

using engine::AudioSource;

std::optional<std::string> SoundMgr::GetAudioPath(int audioID) {
    ConfigRow row = audioID ? ConfigDataMgr::Instance().Audio().GetAudioConfig(audioID) : ConfigRow();
    // A higher triggerRatio lets more draws through: 30 passes a draw of 30 and fails one of 31.
    // Number 0 gives an empty row and ends here too.
    if (!row || row.Get<int>("triggerRatio") < engine::RandomInt(0, 100)) return std::nullopt;
    // The number drawn picks the column: 2 reads fileName_2.
    const int variant = engine::RandomInt(0, row.Get<int>("filesNum"));
    auto path = row.Get<std::string>("fileName_" + std::to_string(variant));
    return path.empty() ? std::nullopt : std::optional(path);
}

void SoundMgr::PlayUISound(int id, engine::SceneObject* obj) {
    // These cases end quietly: no number, sound switched off, or an object that isn't active in
    // the tree.
    if (id == 0 || !CoreEntry::cfg_bEaxToggle || (obj && !obj->IsActiveInTree())) return;
    const auto path = GetAudioPath(id);
    if (!path) return LogMgr::LogError("无效音效ID:{0}", id);
    auto clip = SoundClipMgr::Instance().GetAudioClip(*path);
    if (!clip) return LogMgr::LogError("音效配置错误 路径:{0}  id{1}", *path, id);
    engine::SceneObject& from = obj ? *obj : Owner();
    // The source is used again for later sounds, so a new one takes the place of the clip before
    // it. One that was already on the object keeps its own distances.
    AudioSource* source = from.Get<AudioSource>();
    if (!source) {
        source = &from.Add<AudioSource>();
        source->playOnStart = false;
        source->nearDistance = 1;
        source->farDistance = 5000;
    }
    ConfigRow row = ConfigDataMgr::Instance().Audio().GetAudioConfig(id);
    // The table counts in ten-thousandths: 5000 gives 0.5. The cast comes before the division,
    // which would otherwise cut that to 0.
    source->volume = row ? static_cast<float>(row.Get<int>("VolumeSize")) / 10000 : 1;
    source->clip = clip;
    source->Play();
}

bool SoundMgr::IsPlaying(engine::SceneObject* obj) const {
    // Looks where PlayUISound would play for the same argument; an object without a source counts
    // as silent.
    const AudioSource* source = (obj ? *obj : Owner()).Get<AudioSource>();
    return source && source->IsPlaying();
}

void SoundMgr::Describe(engine::TypeBuilder<SoundMgr>& type) {
    type.Method<&SoundMgr::GetAudioPath>()
        .Method<&SoundMgr::IsPlaying>()
        .Method<&SoundMgr::PlayUISound>()
        .Property<&SoundMgr::Volume, &SoundMgr::SetVolume>();
}

}  // namespace Orvex
