/*
 * Plays clips on the nodes below its own and blends those that run at once. Prepare numbers the
 * nodes as targets and makes a ClipState of each listed clip; lookups by name go through it first.
 * Playing only marks states as active. The ClipPlayers module then steps each enabled player:
 * states advance, waiting clips start, and the weighted mean goes to the skeleton's bones or
 * straight to nodes that it didn't take. Places, targets and the tracks of states share the
 * target's number as index.
 */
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

/// Time within the clip: a ping-pong's runs there and back.
float PoseTime(const ClipState& state) {
    // In a ping-pong of length 2, state time runs up to 4: time 3 is on the way back and shows the
    // pose at 1.
    float length = state.Length();
    return state.wrapMode == WrapMode::PingPong && state.time > length ? 2 * length - state.time : state.time;
}

}  // namespace

ClipPlayer::Share::Share(const ClipState& from, float weight) : state(&from), weight(weight) {
    const Clip& clip = *from.clip;
    // At 0.55 seconds and 30 samples a second this is 16.5: sample 16, half way to 17. Clamping
    // keeps a time set from outside within the samples.
    float at = std::clamp(PoseTime(from), 0.0f, clip.Length()) * clip.SampleRate();
    sample = static_cast<size_t>(at);
    part = at - static_cast<float>(sample);
}

template <class V>
V ClipPlayer::Share::Of(const std::vector<V>& samples) const {
    // Covers the end, and also tracks with fewer samples than the clip's longest, which hold their
    // last one. The samples mustn't be empty; PoseTarget checks that.
    if (sample + 1 >= samples.size()) return samples.back();
    return samples[sample] + (samples[sample + 1] - samples[sample]) * part;
}

void ClipList::Set(const std::string& name, AssetPtr<Clip> clip) {
    // A known name keeps its place in the list. The order counts, as the first clip is the one
    // played when no default is found.
    for (Entry& entry : entries)
        if (entry.name == name) return void(entry.clip = std::move(clip));
    entries.push_back({name, std::move(clip)});
}

void ReadValue(ClipList& value, const Json& json, ReadContext& context) {
    if (!json.is_structured()) throw std::runtime_error("clips were expected, not " + json.dump().substr(0, 60));
    // One bad clip doesn't keep the others out: faults are gathered and thrown together when the
    // good ones are in the list.
    std::string faults;
    for (auto& [name, path] : json.items()) {
        try {
            auto clip = std::static_pointer_cast<Clip>(ReadAsset(path, context, typeid(Clip)));
            // In an array the clips go by their own names, in an object by its keys.
            if (clip) value.Set(json.is_array() ? clip->name : name, clip);
        } catch (const std::exception& e) {
            faults += (faults.empty() ? "" : "; ") + std::string(e.what());
        }
    }
    if (!faults.empty()) throw std::runtime_error(faults);
}

// Can be called again at little cost: nodes are numbered once, and only clips that came since the
// last call are added.
void ClipPlayer::Prepare() {
    if (m_targets.empty()) {
        // What is hung onto the model later has nodes of its own, which may have the same names.
        std::unordered_map<const Node*, int> numbers;
        for (Node* node : GetNode().All()) {
            // The player's own node is no target, so its children get -1 as their parent.
            if (node == &GetNode()) continue;
            auto number = static_cast<uint32_t>(m_targets.size());
            auto parent = numbers.find(node->Parent());
            m_places.push_back({node->Name(), parent == numbers.end() ? -1 : parent->second,
                                node->Owner().Get<Renderer>() != nullptr});
            m_targetsByName[node->Name()].push_back(number);
            m_targets.emplace_back(node);
            numbers[node] = static_cast<int>(number);
        }
    }
    while (m_prepared < m_clips.entries.size()) {
        // The entry is counted before Add runs, since Add calls Prepare again and would otherwise
        // add the same one without end.
        ClipList::Entry entry = m_clips.entries[m_prepared++];
        Add(entry.clip, entry.name);
    }
}

/// How far a target's path is that one, from its end on. Bones come before what is drawn.
int ClipPlayer::Likeness(uint32_t target, std::string_view path) const {
    // Walks up from the target and cuts one name off the path's end for each node that agrees.
    int same = 0;
    for (int at = static_cast<int>(target); at >= 0; at = m_places[static_cast<size_t>(at)].parent, ++same) {
        const std::string& name = m_places[static_cast<size_t>(at)].name;
        if (path.substr(path.rfind('/') + 1) != name) break;
        path = path.substr(0, path.size() - std::min(name.size() + 1, path.size()));
    }
    // For the path "Body/Arm/Hand", a Hand below an Arm below something else agrees in two names
    // and gets 4, or 5 if it isn't drawn. One more name in common thus outweighs the bonus.
    return same * 2 + (m_places[target].drawn ? 0 : 1);
}

uint32_t ClipPlayer::FindTarget(const Clip::Track& track) {
    std::vector<uint32_t>& known = m_targetsByName[track.node];
    if (known.empty()) {
        known.push_back(static_cast<uint32_t>(m_targets.size()));
        // A track whose node is missing still gets a number. It has no entry in m_places, which
        // Likeness doesn't notice, as it is asked only about names that Prepare found more than
        // once.
        m_targets.emplace_back();
    }
    uint32_t best = known.front();
    // The path matters only among namesakes. If several are equally alike, the first wins.
    if (known.size() > 1)
        best = *std::max_element(known.begin(), known.end(), [&](uint32_t a, uint32_t b) {
            return Likeness(a, track.path) < Likeness(b, track.path);
        });
    // An empty target is looked for again with each clip added, so a node that came later can
    // still be found.
    if (!m_targets[best]) m_targets[best] = GetNode().DeepFindChild(track.node);
    return best;
}

void ClipPlayer::Add(AssetPtr<Clip> clip, const std::string& name) {
    if (!clip) return;
    Prepare();
    m_skeleton.Dissolve();  // the clip may move more nodes
    // A clip added under a known name takes over the state, with its time and weight.
    ClipState* state = Find(name);
    if (!state) {
        state = m_states.emplace_back(std::make_shared<ClipState>()).get();
        // Hashes run parallel to m_states, which lets Find skip most string comparisons.
        m_names.push_back(std::hash<std::string>()(name));
    }
    state->name = name;
    // The habits apply only to clips that say Once; another mode in the clip itself stands.
    bool loops = clip->wrapMode == WrapMode::Once && ClipHabits::Current().Loops(name);
    state->wrapMode = loops ? WrapMode::Loop : clip->wrapMode;
    state->m_tracks.clear();
    for (size_t track = 0; track < clip->Tracks().size(); ++track) {
        size_t target = FindTarget(clip->Tracks()[track]);
        // The list reaches just to the highest target moved, with -1 for gaps. Tracks for targets
        // 2 and 5 give -1, -1, 0, -1, -1, 1.
        state->m_tracks.resize(std::max(state->m_tracks.size(), target + 1), -1);
        state->m_tracks[target] = static_cast<int16_t>(track);
    }
    state->clip = std::move(clip);
}

ClipState* ClipPlayer::Find(const std::string& name) const {
    size_t hash = std::hash<std::string>()(name);
    for (size_t i = 0; i < m_names.size(); ++i)
        if (m_names[i] == hash && m_states[i]->name == name) return m_states[i].get();
    return nullptr;
}

ClipState* ClipPlayer::State(const std::string& name) {
    Prepare();
    return Find(name);
}

// Like State, but reports a name that isn't there.
ClipState* ClipPlayer::Wanted(const std::string& name) {
    ClipState* state = State(name);
    if (state) return state;
    // Some ask in each frame.
    size_t hash = std::hash<std::string>()(name);
    // The player's own list stops repeated requests cheaply. The shared set below keeps owners of
    // the same name from repeating the same warning.
    if (std::find(m_missing.begin(), m_missing.end(), hash) != m_missing.end()) return nullptr;
    m_missing.push_back(hash);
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
    // Null only if there are no clips at all.
    return m_states.empty() ? nullptr : m_states.front()->clip;
}

void ClipPlayer::Start(ClipState& state, float fade) {
    for (ClipState* other : m_active) {
        if (other == &state) continue;
        // Others fade out in the time that this one fades in: weight 0.8 over 0.5 seconds loses
        // 1.6 a second. The least of 0.01 gives even a weightless state a falling fade, by which
        // Advance ends it. Without a fade they end at once.
        if (fade > 0)
            other->m_fade = -std::max(other->m_weight, 0.01f) / fade;
        else if (other->m_playing)
            Reset(*other);
    }
    // A state that is still running goes on from its time and weight, so asking for it again makes
    // no jump. A fresh one that plays backwards begins at its end.
    if (!state.m_playing || state.m_ended) {
        state.time = state.speed < 0 ? state.Length() : 0;
        state.m_weight = 0;
    }
    state.m_playing = true;
    state.m_ended = false;
    state.m_fade = fade > 0 ? 1 / fade : 0;
    if (fade <= 0) state.m_weight = 1;
    // A state listed twice would advance twice in each step.
    if (std::find(m_active.begin(), m_active.end(), &state) == m_active.end()) m_active.push_back(&state);
}

// Leaves the state in m_active, because callers may be walking through that list. Step removes it
// later.
void ClipPlayer::Reset(ClipState& state) {
    state.m_playing = state.m_ended = false;
    state.time = state.m_weight = state.m_fade = 0;
}

bool ClipPlayer::Play(const std::string& name) { return CrossFade(name, 0); }

bool ClipPlayer::Play() {
    Prepare();
    if (m_states.empty()) return false;
    ClipState* state = State(m_defaultClip);
    // Without a usable default, the first clip plays.
    return Play(state ? m_defaultClip : m_states.front()->name);
}

bool ClipPlayer::CrossFade(const std::string& name, float seconds) {
    ClipState* state = Wanted(name);
    if (!state) return false;
    // Playing directly drops what was queued. An unknown name has returned before, so it disturbs
    // neither the queue nor the running clips.
    m_waiting.clear();
    Start(*state, seconds);
    return true;
}

bool ClipPlayer::QueueCrossFade(const std::string& name, float seconds) {
    // An unknown name is refused now rather than when its turn comes.
    if (!Wanted(name)) return false;
    m_waiting.push_back({name, seconds});
    return true;
}

void ClipPlayer::Stop(const std::string& name) {
    if (ClipState* state = State(name)) Reset(*state);
}

void ClipPlayer::Stop() {
    m_waiting.clear();
    for (auto& state : m_states) Reset(*state);
}

bool ClipPlayer::IsPlaying(const std::string& name) {
    ClipState* state = State(name);
    return state && state->m_playing;
}

// Unlike the question for one name, this counts queued clips as well, even if none has started.
bool ClipPlayer::IsPlaying() const {
    return !m_waiting.empty() ||
           std::any_of(m_active.begin(), m_active.end(), [](ClipState* state) { return state->m_playing; });
}

// Shows one pose at full weight without starting the clip. The next step with running clips poses
// over it.
bool ClipPlayer::Sample(const std::string& name, float time) {
    ClipState* state = Wanted(name);
    if (!state) return false;
    state->time = time;
    Show({Share(*state, 1)});
    return true;
}

void ClipPlayer::Advance(ClipState& state, float seconds) {
    state.m_weight = std::min(state.m_weight + state.m_fade * seconds, 1.0f);
    // A state that has faded out stops here, before its time moves on.
    if (state.m_weight <= 0 && state.m_fade < 0) {
        state.m_playing = false;
        state.time = state.m_fade = 0;
        return;
    }
    state.time += state.speed * seconds;
    float length = state.Length();
    // A ping-pong's round is there and back, twice the length.
    float round = state.wrapMode == WrapMode::PingPong ? 2 * length : length;
    if (state.time >= 0 && state.time < round) return;
    if (state.wrapMode == WrapMode::Loop || state.wrapMode == WrapMode::PingPong) {
        // In a loop of length 2, time 5 becomes 1, and -0.5 when playing backwards becomes 1.5. A
        // clip without length stays at 0.
        state.time = round > 0 ? state.time - std::floor(state.time / round) * round : 0;
    } else {
        // Only Once ends. Hold stays active at the clamped time and goes on showing that pose. The
        // state isn't reset yet, so that Step can still show its last pose.
        state.m_ended = state.wrapMode == WrapMode::Once && (state.speed >= 0 ? state.time >= length : state.time < 0);
        state.time = std::clamp(state.time, 0.0f, length);
    }
}

void ClipPlayer::StartWaiting() {
    if (m_waiting.empty()) return;
    // Becomes the longest time that a running clip still needs. With nothing running it stays 0,
    // and the queue moves on at once.
    float left = 0;
    for (const ClipState* state : m_active) {
        // Clips that have ended or are fading out don't hold up the queue.
        if (!state->m_playing || state->m_ended || state->m_fade < 0) continue;
        float way = state->speed >= 0 ? state->Length() - state->time : state->time;
        bool ends = state->wrapMode == WrapMode::Once && state->speed != 0;
        // At speed 2, one second of clip is left for 0.5. Clips that don't end by themselves, or
        // stand still, hold the queue until they are stopped or faded out.
        left = std::max(left, ends ? way / std::abs(state->speed) : std::numeric_limits<float>::infinity());
    }
    Waiting next = m_waiting.front();
    // With a fade of 0.3 the next clip starts when 0.3 seconds or less are left, so the fade
    // covers the end of the old one.
    if (left > next.fade) return;
    // The entry was copied above, as erasing it would leave a reference dangling.
    m_waiting.erase(m_waiting.begin());
    if (ClipState* state = State(next.name)) Start(*state, next.fade);
}

void ClipPlayer::Step(float seconds) {
    if (m_active.empty() && m_waiting.empty()) return;
    for (ClipState* state : m_active)
        if (state->m_playing) Advance(*state, seconds);
    // Before the shares are gathered, so that a clip started without a fade shows in this very
    // frame.
    StartWaiting();
    // Kept between calls to reuse its memory, and shared by all players, so steps mustn't run side
    // by side on several threads.
    static std::vector<Share> shares;
    shares.clear();
    for (const ClipState* state : m_active)
        if (state->m_playing && state->m_weight > 0) shares.emplace_back(*state, state->m_weight);
    // With no share left, the nodes keep the last pose.
    if (!shares.empty()) Show(shares);
    // Only after the showing: a reset state would have lost its end time and weight.
    for (ClipState* state : m_active)
        if (state->m_ended) Reset(*state);
    std::erase_if(m_active, [](const ClipState* state) { return !state->m_playing; });
}

void ClipPlayer::Show(const std::vector<Share>& shares) {
    // Bones are bound on the first showing, and again after Add has dissolved them.
    if (!m_skeleton.IsWhole()) Bind();
    // What the new clips leave alone stays as the last ones had it.
    if (!std::equal(shares.begin(), shares.end(), m_shares.begin(), m_shares.end(),
                    [](const Share& a, const Share& b) { return a.state == b.state; }))
        m_skeleton.Settle();
    // Replaced only after the settling above, as PoseTarget reads the old clips from here until
    // then.
    m_shares.assign(shares.begin(), shares.end());
    m_skeleton.Wait();
    for (size_t target : m_loose) {
        Node* node = m_targets[target].Get();
        if (!node) continue;
        // The node's present pose is the start, so the parts that no clip moves are written back
        // unchanged.
        NodePose pose{node->LocalPosition(), node->LocalRotation(), node->LocalScale()};
        PoseTarget(target, pose);
        node->SetLocalPose(pose);
    }
}

/// Makes bones of the nodes that clips move, and of those that a mesh has for them.
void ClipPlayer::Bind() {
    // -1 marks a target that no clip moves; a moved one gets 0 or more, the maximum over all
    // clips.
    std::vector<Vec2> reaches(m_targets.size(), Vec2(-1));
    for (auto& state : m_states)
        for (size_t target = 0; target < state->m_tracks.size(); ++target) {
            if (state->m_tracks[target] < 0) continue;
            const Clip::Track& track = state->clip->Tracks()[static_cast<size_t>(state->m_tracks[target])];
            reaches[target] = glm::max(reaches[target], Vec2(track.farthest, track.largest));
        }
    // Bones of skinned meshes are offered to the skeleton too, even if no clip moves them.
    std::vector<Ref<Node>> carriers;
    for (size_t place = 0; place < m_places.size(); ++place)
        if (const Node* node = m_places[place].drawn ? m_targets[place].Get() : nullptr)
            if (auto* skinned = node->Owner().Get<SkinnedRenderer>())
                carriers.insert(carriers.end(), skinned->Bones().begin(), skinned->Bones().end());
    std::vector<Node*> nodes;
    for (size_t target = 0; target < m_targets.size(); ++target) {
        Node* node = m_targets[target].Get();
        if (node && (reaches[target].x >= 0 ||
                     std::find(carriers.begin(), carriers.end(), m_targets[target]) != carriers.end()))
            nodes.push_back(node);
    }
    m_skeleton.Take(std::move(nodes));
    m_boneTargets.assign(m_skeleton.Bones().size(), -1);
    m_loose.clear();
    for (size_t target = 0; target < m_targets.size(); ++target) {
        const Node* node = m_targets[target].Get();
        if (!node || reaches[target].x < 0) continue;
        int bone = m_skeleton.Find(*node);
        // The skeleton needn't take each node offered. Those left out are posed one by one in
        // Show.
        if (bone < 0) {
            m_loose.push_back(target);
            continue;
        }
        m_boneTargets[static_cast<size_t>(bone)] = static_cast<int>(target);
        m_skeleton.Bones()[static_cast<size_t>(bone)].farthest = reaches[target].x;
        m_skeleton.Bones()[static_cast<size_t>(bone)].largest = reaches[target].y;
    }
}

void ClipPlayer::Pose(Skeleton& skeleton) {
    auto& bones = skeleton.Bones();
    // m_boneTargets follows the order of the bones as Bind found it; -1 leaves a bone as it is.
    for (size_t bone = 0; bone < bones.size(); ++bone)
        if (m_boneTargets[bone] >= 0) PoseTarget(static_cast<size_t>(m_boneTargets[bone]), bones[bone].pose);
}

/// The mean of the clips by their weights. What none of them moves stays.
void ClipPlayer::PoseTarget(size_t target, NodePose& pose) const {
    Vec3 position{0}, scale{0};
    Quat rotation{0, 0, 0, 0};
    // Each part sums its own weights, because a clip may lack it. With weights 0.25 and 0.75,
    // where only the second clip has scales, the sum is divided by 0.75 and the scale isn't
    // lessened.
    float positions = 0, scales = 0;
    for (const Share& share : m_shares) {
        const auto& tracks = share.state->m_tracks;
        if (target >= tracks.size() || tracks[target] < 0) continue;
        const Clip::Track& track = share.state->clip->Tracks()[static_cast<size_t>(tracks[target])];
        if (!track.rotations.empty()) {
            // Between neighbouring samples its length is near enough to 1.
            Quat turn = share.Of(track.rotations);
            // A quaternion and its opposite are the same rotation. Turning the sign to the side of
            // the sum keeps the two from cancelling out.
            rotation = rotation + turn * (glm::dot(rotation, turn) < 0 ? -share.weight : share.weight);
        }
        if (!track.positions.empty()) {
            position += share.Of(track.positions) * share.weight;
            positions += share.weight;
        }
        if (!track.scales.empty()) {
            scale += share.Of(track.scales) * share.weight;
            scales += share.weight;
        }
    }
    // Scaling to length 1 takes the place of dividing by the weights. A sum near zero has no
    // direction, so the old rotation stays.
    if (float square = glm::dot(rotation, rotation); square > 1e-12f)
        pose.rotation = rotation * (1 / std::sqrt(square));
    if (positions > 0) pose.position = position / positions;
    if (scales > 0) pose.scale = scale / scales;
}

void ClipPlayer::OnEnabled() {
    World::Current().Module<ClipPlayers>().m_players.push_back(this);
    if (m_begins && m_playsAtOnce && !IsPlaying()) {
        Prepare();
        // With several clips and no default there is no telling which is meant, so none starts by
        // itself.
        if (m_states.size() == 1 || !m_defaultClip.empty()) Play();
    }
    m_begins = false;
}

void ClipPlayer::OnDisabled() {
    std::erase(World::Current().Module<ClipPlayers>().m_players, this);
    // Only when the owner is inactive do clips stop and begin anew later. If just the player was
    // switched off, its states wait and go on where they were.
    m_begins = !Owner().IsActiveInTree();
    if (m_begins) Stop();
}

ClipPlayers::ClipPlayers(World& world) {
    world.AddStep(Stage::Animation, "clips", [this](float seconds) {
        // Players enter and leave this list in OnEnabled and OnDisabled, so disabled ones stand
        // still.
        for (ClipPlayer* player : m_players) player->Step(seconds);
    });
}

bool Animator::Play(const std::string& state) {
    // A player on the same owner goes before one found in its tree.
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
    // Plays the state from the description, or one that was asked for before the start.
    if (!m_state.empty()) Play(m_state);
}

void ClipState::Describe(TypeBuilder<ClipState>& type) {
    type.Property<&ClipState::Name>("name")
        .Property<&ClipState::time>()
        .Property<&ClipState::speed>()
        .Property<&ClipState::wrapMode>()
        .Property<&ClipState::Length>("length");
}

void ClipList::Describe(TypeBuilder<ClipList>&) {}

void ClipPlayer::Describe(TypeBuilder<ClipPlayer>& type) {
    // The names given here are those that data and scripts use, and some differ from the members:
    // Queue is reached as PlayQueued.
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
