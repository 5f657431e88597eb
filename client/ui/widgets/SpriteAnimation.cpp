#include "client/ui/widgets/SpriteAnimation.h"

#include "client/assets/bundle/AtlasManager.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/text/Format.h"
#include "engine/ui/Image.h"

namespace Orvex {

void SpriteAnimation::OnCreated() {
    FindShow();
    Load();
    if (PlayOnAwake) Play();
}

void SpriteAnimation::FindShow() {
    if (!Show) Show = Owner().Get<engine::Image>();
}
void SpriteAnimation::SetShown(bool shown) {
    if (Show) Show->SetEnabled(shown);
}

void SpriteAnimation::Load() {
    if (!Frames.empty() || SpriteName.empty()) return;
    for (int i = 0; i < Number; ++i)
        Frames.push_back(AtlasManager::Instance().GetSprite(engine::Format("{0}{1:D2}", SpriteName, StartIndex + i)));
}

void SpriteAnimation::ReLoad(const std::string& spName) {
    if (spName == SpriteName) return;
    Frames.clear();
    SpriteName = spName;
    Load();
}

void SpriteAnimation::Enter(State state) {
    _state = state;
    _stateCount = 0;
}

void SpriteAnimation::Play() {
    isPlaying = true;
    _index = 0;
    Enter(State::Waiting);
    FindShow();
    SetShown(true);
}

void SpriteAnimation::Stop() {
    isPlaying = false;
    FindShow();
    if (!Show) return;
    Enter(State::Waiting);
    SetShown(false);
}

void SpriteAnimation::SetFrame(int index) {
    _index = index;
    if (!Show) return;
    Show->sprite = Frames.at(static_cast<size_t>(index));
    if (AutoNativeSize) Show->SetNativeSize();
}

void SpriteAnimation::FrameStep() {
    bool hasFrame = _index < static_cast<int>(Frames.size());
    if (!isPlaying || Frames.empty() || (!hasFrame && _state != State::Pausing)) return;
    _stateCount += engine::World::Current().time.delta;
    if (_state == State::Waiting && _stateCount >= Delay) {
        Enter(State::Stepping);
        SetShown(true);
        SetFrame(0);
    } else if (_state == State::Stepping && _stateCount >= FrameGap) {
        _stateCount -= FrameGap;
        NextFrame();
    } else if (_state == State::Pausing && _stateCount >= CycleGap) {
        SetShown(true);
        Enter(Loop ? State::Stepping : State::Idle);
        if (Loop) SetFrame(0);
    }
}

void SpriteAnimation::NextFrame() {
    if (++_index < static_cast<int>(Frames.size())) {
        SetFrame(_index);
    } else if (CycleGap > 0) {
        Enter(State::Pausing);
        SetShown(LoopGapShow);
    } else if (Loop) {
        SetFrame(0);
    } else {
        Enter(State::Idle);
        SetShown(false);
    }
}

void SpriteAnimation::Describe(engine::TypeBuilder<SpriteAnimation>& type) {
    type.Field<&SpriteAnimation::SpriteName>()
        .Field<&SpriteAnimation::StartIndex>()
        .Field<&SpriteAnimation::Number>()
        .Field<&SpriteAnimation::Frames>()
        .Field<&SpriteAnimation::FrameGap>()
        .Field<&SpriteAnimation::CycleGap>()
        .Field<&SpriteAnimation::Delay>()
        .Field<&SpriteAnimation::PlayOnAwake>()
        .Field<&SpriteAnimation::Loop>()
        .Field<&SpriteAnimation::LoopGapShow>()
        .Field<&SpriteAnimation::AutoNativeSize>()
        .Field<&SpriteAnimation::Show>()
        .Property<&SpriteAnimation::isPlaying>()
        .Method<&SpriteAnimation::Load>()
        .Method<&SpriteAnimation::ReLoad>()
        .Method<&SpriteAnimation::Play>()
        .Method<&SpriteAnimation::Stop>();
}

}  // namespace Orvex
