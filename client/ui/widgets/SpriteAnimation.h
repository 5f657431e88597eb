#pragma once

#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/resource/Asset.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace Orvex {

/// Shows numbered sprites one after the other: "atlas:name" with "03", "04" ... behind it. Times are seconds.
class SpriteAnimation final : public engine::Component {
public:
    void Load();
    /// Other sprites; what is playing goes on with them.
    void ReLoad(const std::string& spName);
    void Play();
    void Stop();

    std::string SpriteName;
    int StartIndex = 0, Number = 0;
    std::vector<engine::AssetPtr<engine::Sprite>> Frames;
    float FrameGap = 0, CycleGap = 0, Delay = 0;
    bool PlayOnAwake = false, Loop = false;
    bool LoopGapShow = false;         // the last frame stays during the pause
    bool AutoNativeSize = true;       // the image takes the size of each sprite
    engine::Ref<engine::Image> Show;  // none: the one on its own element
    bool isPlaying = true;

    void OnCreated() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<SpriteAnimation>& type);

private:
    enum class State { Idle, Waiting, Stepping, Pausing };

    void FindShow();
    void SetShown(bool shown);
    void SetFrame(int index);
    void Enter(State state);
    void NextFrame();

    int _index = 0;
    State _state = State::Idle;
    float _stateCount = 0;
};

}  // namespace Orvex
