#pragma once

#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/video/VideoPlayer.h"

namespace engine {
class Button;
class RawImage;
}  // namespace engine

namespace Orvex {

/// Shows the opening movie and, with some packages, one more. Then the game goes on, also when there was nothing to
/// see.
class PlayMovietexture final : public engine::Component {
public:
    std::vector<engine::AssetPtr<engine::VideoClip>> secondClips;  // by the package's number, from 1 on
    engine::Ref<engine::VideoPlayer> videoPlayer;
    engine::Ref<engine::RawImage> rawImage;
    engine::Ref<engine::Button> click;  // leaves the movie that is running

    void OnStart() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<PlayMovietexture>& type);

private:
    void OnMovieOver();

    int clipCount = 0;  // that are over
    int curPackType = 0;
};

/// Shows an object once the scene is there.
class MovieController final : public engine::Component {
public:
    engine::Ref<engine::SceneObject> obj;

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<MovieController>& type);
};

}  // namespace Orvex
