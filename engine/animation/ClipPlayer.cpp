#include "engine/animation/ClipPlayer.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/animation/ClipHabits.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/render/Renderer.h"

namespace engine {

namespace {

/// Between which samples of a track a moment lies.
struct Moment {
    size_t index;
    float part;

    Moment(float time, const Clip& clip) {
        float at = std::clamp(time, 0.0f, clip.Length()) * clip.SampleRate();
        index = static_cast<size_t>(at);
        part = at - static_cast<float>(index);
    }
    template <class V>
    V Of(const std::vector<V>& samples) const {
        if (index + 1 >= samples.size()) return samples.back();
        return samples[index] + (samples[index + 1] - samples[index]) * part;
    }
};

/// Time within the clip: a ping-pong's runs there and back.
float PoseTime(const ClipState& state) {
    float length = state.Length();
    return state.wrapMode == WrapMode::PingPong && state.time > length ? 2 * length - state.time : state.time;
}

}  // namespace

void ClipList::Set(const std::string& name, AssetPtr<Clip> clip) {
    for (Entry& entry : entries)
        if (entry.name == name) return void(entry.clip = std::move(clip));
    entries.push_back({name, std::move(clip)});
}

void ReadValue(ClipList& value, const Json& json, ReadContext& context) {
    if (!json.is_structured()) throw std::runtime_error("clips were expected, not " + json.dump().substr(0, 60));
    std::string faults;
    for (auto& [name, path] : json.items()) {
        try {
            auto clip = std::static_pointer_cast<Clip>(ReadAsset(path, context, typeid(Clip)));
            if (clip) value.Set(json.is_array() ? clip->name : name, clip);
        } catch (const std::exception& e) {
            faults += (faults.empty() ? "" : "; ") + std::string(e.what());
        }
    }
    if (!faults.empty()) throw std::runtime_error(faults);
}

void ClipPlayer::Prepare() {
    if (m_targets.empty()) {
        // What is hung onto the model later has nodes of its own, which may have the same names.
        std::unordered_map<const Node*, int> numbers;
        for (Node* node : GetNode().All()) {
            if (node == &GetNode()) continue;
            auto number = static_cast<uint32_t>(m_targets.size());
            auto parent = numbers.find(node->Parent());
            m_places.push_back({node->Name(), parent == numbers.end() ? -1 : parent->second,
                                node->Owner().Get<Renderer>() != nullptr});
            m_targetsByName[node->Name()].push_back(number);
            m_targets.push_back({node});
            numbers[node] = static_cast<int>(number);
        }
    }
    while (m_prepared < m_clips.entries.size()) {
        ClipList::Entry entry = m_clips.entries[m_prepared++];
        Add(entry.clip, entry.name);
    }
}

/// How far a target's path is that one, from its end on. Bones come before what is drawn.
int ClipPlayer::Likeness(uint32_t target, std::string_view path) const {
    int same = 0;
    for (int at = static_cast<int>(target); at >= 0; at = m_places[static_cast<size_t>(at)].parent, ++same) {
        const std::string& name = m_places[static_cast<size_t>(at)].name;
        if (path.substr(path.rfind('/') + 1) != name) break;
        path = path.substr(0, path.size() - std::min(name.size() + 1, path.size()));
    }
    return same * 2 + (m_places[target].drawn ? 0 : 1);
}

uint32_t ClipPlayer::FindTarget(const Clip::Track& track) {
    std::vector<uint32_t>& known = m_targetsByName[track.node];
    if (known.empty()) {
        known.push_back(static_cast<uint32_t>(m_targets.size()));
        m_targets.push_back({});
    }
    uint32_t best = known.front();
    if (known.size() > 1)
        best = *std::max_element(known.begin(), known.end(), [&](uint32_t a, uint32_t b) {
            return Likeness(a, track.path) < Likeness(b, track.path);
        });
    if (!m_targets[best].node) m_targets[best].node = GetNode().DeepFindChild(track.node);
    return best;
}

void ClipPlayer::Add(AssetPtr<Clip> clip, const std::string& name) {
    if (!clip) return;
    Prepare();
    auto found = std::find_if(m_states.begin(), m_states.end(), [&](auto& state) { return state->name == name; });
    if (found == m_states.end()) {
        m_states.push_back(std::make_shared<ClipState>());
        found = m_states.end() - 1;
    }
    ClipState& state = **found;
    state.name = name;
    bool loops = clip->wrapMode == WrapMode::Once && ClipHabits::Current().Loops(name);
    state.wrapMode = loops ? WrapMode::Loop : clip->wrapMode;
    state.m_targets.clear();
    for (const Clip::Track& track : clip->Tracks()) state.m_targets.push_back(FindTarget(track));
    state.clip = std::move(clip);
}

ClipState* ClipPlayer::State(const std::string& name) {
    Prepare();
    for (auto& state : m_states)
        if (state->name == name) return state.get();
    return nullptr;
}

ClipState* ClipPlayer::Wanted(const std::string& name) {
    ClipState* state = State(name);
    if (state) return state;
    std::string text = "There is no clip \"" + name + "\" on " + Owner().Name();
    if (World::Current().Module<ClipPlayers>().m_missing.insert(text).second) log::Warning(text);
    return nullptr;
}

std::vector<std::string> ClipPlayer::Names() {
    Prepare();
    std::vector<std::string> names;
    for (auto& state : m_states) names.push_back(state->name);
    return names;
}

AssetPtr<Clip> ClipPlayer::DefaultClip() {
    ClipState* state = State(m_defaultClip);
    if (state) return state->clip;
    return m_states.empty() ? nullptr : m_states.front()->clip;
}

void ClipPlayer::Start(ClipState& state, float fade) {
    for (auto& other : m_states) {
        if (other.get() == &state) continue;
        if (fade > 0)
            other->m_fade = -std::max(other->m_weight, 0.01f) / fade;
        else if (other->m_playing)
            Stop(other->name);
    }
    if (!state.m_playing || state.m_ended) {
        state.time = state.speed < 0 ? state.Length() : 0;
        state.m_weight = 0;
    }
    state.m_playing = true;
    state.m_ended = false;
    state.m_fade = fade > 0 ? 1 / fade : 0;
    if (fade <= 0) state.m_weight = 1;
}

bool ClipPlayer::Play(const std::string& name) { return CrossFade(name, 0); }

bool ClipPlayer::Play() {
    Prepare();
    if (m_states.empty()) return false;
    ClipState* state = State(m_defaultClip);
    return Play(state ? m_defaultClip : m_states.front()->name);
}

bool ClipPlayer::CrossFade(const std::string& name, float seconds) {
    ClipState* state = Wanted(name);
    if (!state) return false;
    m_waiting.clear();
    Start(*state, seconds);
    return true;
}

bool ClipPlayer::QueueCrossFade(const std::string& name, float seconds) {
    if (!Wanted(name)) return false;
    m_waiting.push_back({name, seconds});
    return true;
}

void ClipPlayer::Stop(const std::string& name) {
    ClipState* state = State(name);
    if (!state) return;
    state->m_playing = state->m_ended = false;
    state->time = state->m_weight = state->m_fade = 0;
}

void ClipPlayer::Stop() {
    m_waiting.clear();
    for (auto& state : m_states) Stop(state->name);
}

bool ClipPlayer::IsPlaying(const std::string& name) {
    ClipState* state = State(name);
    return state && state->m_playing;
}

bool ClipPlayer::IsPlaying() const {
    return !m_waiting.empty() ||
           std::any_of(m_states.begin(), m_states.end(), [](auto& state) { return state->m_playing; });
}

bool ClipPlayer::Sample(const std::string& name, float time) {
    ClipState* state = Wanted(name);
    if (!state) return false;
    state->time = time;
    ApplyAlone(*state);
    return true;
}

void ClipPlayer::Advance(ClipState& state, float seconds) {
    state.m_weight = std::min(state.m_weight + state.m_fade * seconds, 1.0f);
    if (state.m_weight <= 0 && state.m_fade < 0) {
        state.m_playing = false;
        state.time = state.m_fade = 0;
        return;
    }
    state.time += state.speed * seconds;
    float length = state.Length();
    float round = state.wrapMode == WrapMode::PingPong ? 2 * length : length;
    if (state.time >= 0 && state.time < round) return;
    if (state.wrapMode == WrapMode::Loop || state.wrapMode == WrapMode::PingPong) {
        state.time = round > 0 ? state.time - std::floor(state.time / round) * round : 0;
    } else {
        state.m_ended = state.wrapMode == WrapMode::Once && (state.speed >= 0 ? state.time >= length : state.time < 0);
        state.time = std::clamp(state.time, 0.0f, length);
    }
}

void ClipPlayer::StartWaiting() {
    if (m_waiting.empty()) return;
    float left = 0;
    for (auto& state : m_states) {
        if (!state->m_playing || state->m_ended || state->m_fade < 0) continue;
        float way = state->speed >= 0 ? state->Length() - state->time : state->time;
        bool ends = state->wrapMode == WrapMode::Once && state->speed != 0;
        left = std::max(left, ends ? way / std::abs(state->speed) : std::numeric_limits<float>::infinity());
    }
    Waiting next = m_waiting.front();
    if (left > next.fade) return;
    m_waiting.erase(m_waiting.begin());
    if (ClipState* state = State(next.name)) Start(*state, next.fade);
}

void ClipPlayer::Step(float seconds) {
    for (auto& state : m_states)
        if (state->m_playing) Advance(*state, seconds);
    StartWaiting();
    Apply();
    for (auto& state : m_states)
        if (state->m_ended) Stop(state->name);
}

void ClipPlayer::Apply() {
    const ClipState* only = nullptr;
    int count = 0;
    for (auto& state : m_states)
        if (state->m_playing && state->m_weight > 0) {
            only = state.get();
            ++count;
        }
    if (count == 1) return ApplyAlone(*only);
    if (count == 0) return;
    for (auto& state : m_states)
        if (state->m_playing && state->m_weight > 0) AddToBlend(*state);
    ApplyBlend();
}

void ClipPlayer::ApplyAlone(const ClipState& state) {
    Moment moment(PoseTime(state), *state.clip);
    const auto& tracks = state.clip->Tracks();
    for (size_t i = 0; i < tracks.size(); ++i) {
        Node* node = m_targets[state.m_targets[i]].node.Get();
        if (!node) continue;
        const Clip::Track& track = tracks[i];
        Vec3 position, scale;
        Quat rotation;
        if (!track.positions.empty()) position = moment.Of(track.positions);
        if (!track.scales.empty()) scale = moment.Of(track.scales);
        if (!track.rotations.empty()) {
            // Between two neighbouring samples the length is so near to 1 that one step of the root's series is enough.
            rotation = moment.Of(track.rotations);
            rotation = rotation * (1.5f - 0.5f * glm::dot(rotation, rotation));
        }
        node->SetLocalPose(track.positions.empty() ? nullptr : &position, track.rotations.empty() ? nullptr : &rotation,
                           track.scales.empty() ? nullptr : &scale);
    }
}

void ClipPlayer::AddToBlend(const ClipState& state) {
    Moment moment(PoseTime(state), *state.clip);
    const auto& tracks = state.clip->Tracks();
    float weight = state.m_weight;
    for (size_t i = 0; i < tracks.size(); ++i) {
        Target& target = m_targets[state.m_targets[i]];
        const Clip::Track& track = tracks[i];
        if (!track.rotations.empty()) {
            Quat rotation = Normalized(moment.Of(track.rotations));
            target.rotation = target.rotation + rotation * (glm::dot(target.rotation, rotation) < 0 ? -weight : weight);
            target.rotationWeight += weight;
        }
        if (!track.positions.empty()) {
            target.position += moment.Of(track.positions) * weight;
            target.positionWeight += weight;
        }
        if (!track.scales.empty()) {
            target.scale += moment.Of(track.scales) * weight;
            target.scaleWeight += weight;
        }
    }
}

void ClipPlayer::ApplyBlend() {
    for (Target& target : m_targets) {
        Node* node = target.node.Get();
        if (node && target.rotationWeight > 0) node->SetLocalRotation(target.rotation);
        if (node && target.positionWeight > 0) node->SetLocalPosition(target.position / target.positionWeight);
        if (node && target.scaleWeight > 0) node->SetLocalScale(target.scale / target.scaleWeight);
        target = {target.node};
    }
}

void ClipPlayer::OnEnabled() {
    World::Current().Module<ClipPlayers>().m_players.push_back(this);
    if (m_begins && m_playsAtOnce && !IsPlaying()) {
        Prepare();
        if (m_states.size() == 1 || !m_defaultClip.empty()) Play();
    }
    m_begins = false;
}

void ClipPlayer::OnDisabled() {
    std::erase(World::Current().Module<ClipPlayers>().m_players, this);
    m_begins = !Owner().IsActiveInTree();
    if (m_begins) Stop();
}

ClipPlayers::ClipPlayers(World& world) {
    world.AddStep(Stage::Animation, "clips", [this](float seconds) {
        for (ClipPlayer* player : m_players) player->Step(seconds);
    });
}

bool Animator::Play(const std::string& state) {
    auto* player = Owner().Get<ClipPlayer>();
    if (!player) player = Owner().GetFirstInTree<ClipPlayer>(true);
    if (!player) {
        log::Warning("The animator of " + Owner().Path() + " has no clips: the state \"" + state + "\" isn't played");
        return false;
    }
    m_state = state;
    return player->Play(state);
}

void Animator::OnStart() {
    if (!m_state.empty()) Play(m_state);
}

void ClipState::Describe(TypeBuilder<ClipState>& type) {
    type.Property<&ClipState::name>()
        .Property<&ClipState::time>()
        .Property<&ClipState::speed>()
        .Property<&ClipState::wrapMode>()
        .Property<&ClipState::Length>("length");
}

void ClipList::Describe(TypeBuilder<ClipList>&) {}

void ClipPlayer::Describe(TypeBuilder<ClipPlayer>& type) {
    type.Field<&ClipPlayer::m_clips>("clips")
        .Field<&ClipPlayer::m_defaultClip>("defaultClip")
        .Field<&ClipPlayer::m_playsAtOnce>("playsAtOnce")
        .Method<&ClipPlayer::Has>()
        .Method<&ClipPlayer::State>()
        .Method<Overload<const std::string&>(&ClipPlayer::Play)>()
        .Method<Overload<>(&ClipPlayer::Play)>()
        .Method<&ClipPlayer::CrossFade>()
        .Method<&ClipPlayer::Queue>("PlayQueued")
        .Method<&ClipPlayer::QueueCrossFade>("CrossFadeQueued")
        .Method<Overload<const std::string&>(&ClipPlayer::Stop)>()
        .Method<Overload<>(&ClipPlayer::Stop)>()
        .Method<Overload<const std::string&>(&ClipPlayer::IsPlaying)>();
}

void Animator::Describe(TypeBuilder<Animator>& type) {
    type.Field<&Animator::m_state>("state").Method<&Animator::Play>();
}

void RegisterAnimationTypes() { RegisterTypes<Clip, ClipState, ClipPlayer, Animator, CurveAnimation>(); }

}  // namespace engine
