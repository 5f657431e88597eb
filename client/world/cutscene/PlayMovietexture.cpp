/*
 * Plays the opening video, then a second one chosen by the "Recharge" setting if there is one, and
 * then loads "Startup". The end of a clip, a playback error and a click all lead to OnMovieOver,
 * which decides what comes next. FrameStep carries the player's picture to the image on the
 * screen.
 */
#include "client/world/cutscene/PlayMovietexture.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/assets/settings/UpSetting.h"
#include "client/core/CoreEntry.h"
#include "engine/core/Describe.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

namespace Orvex {

void PlayMovietexture::OnStart() {
    using Call = engine::Delegate<void()>;
    curPackType = UpSetting::Instance().GetIntValue("Recharge");
    // Without a player no end would ever be reported, so it moves on at once.
    if (!videoPlayer) return OnMovieOver();
    videoPlayer->onEnd.Add(Call::Of<&PlayMovietexture::OnMovieOver>(this));
    videoPlayer->onError.Add(Call::Of<&PlayMovietexture::OnMovieOver>(this));
    if (!videoPlayer->IsPlaying()) videoPlayer->Play();  // which tells what is missing
    if (click) click->onClick.Add(Call::Of<&PlayMovietexture::OnMovieOver>(this));
}

void PlayMovietexture::FrameStep() {
    if (!rawImage || !videoPlayer) return;
    rawImage->texture = videoPlayer->Picture();
    // Hides the image while there is no picture to show.
    rawImage->SetEnabled(rawImage->texture != nullptr);
}

void PlayMovietexture::OnMovieOver() {
    // The setting counts from 1: a 2 picks secondClips[1]. With 0, a negative number or one beyond
    // the list, no second clip follows.
    const bool hasSecond = curPackType >= 1 && static_cast<size_t>(curPackType) <= secondClips.size();
    // Counted first, whatever the other tests give. Once the count reaches 2, the next step is the
    // level, so the second clip isn't started over when it ends or is clicked.
    if (++clipCount < 2 && hasSecond && secondClips[static_cast<size_t>(curPackType - 1)] && videoPlayer) {
        videoPlayer->clip = secondClips[static_cast<size_t>(curPackType - 1)];
        return videoPlayer->Play();
    }
    if (videoPlayer) videoPlayer->Stop();
    CoreEntry::gResLoader()->LoadLevel("Startup");
}

void PlayMovietexture::Describe(engine::TypeBuilder<PlayMovietexture>& type) {
    type.Field<&PlayMovietexture::secondClips>()
        .Field<&PlayMovietexture::videoPlayer>()
        .Field<&PlayMovietexture::rawImage>()
        .Field<&PlayMovietexture::click>();
}

void MovieController::OnCreated() {
    if (obj) obj->SetActive(true);
}

void MovieController::Describe(engine::TypeBuilder<MovieController>& type) { type.Field<&MovieController::obj>(); }

}  // namespace Orvex
