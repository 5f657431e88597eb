#pragma once

#include <nlohmann/json_fwd.hpp>

#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/core/Component.h"
#include "engine/core/Skeleton.h"
#include "engine/core/World.h"

namespace engine {

/// A clip as one player plays it. Time and speed may be set at any moment; a speed stays until it is set again. A
/// script may hold it longer than the player lives.
struct ClipState : std::enable_shared_from_this<ClipState> {
    std::string name;
    AssetPtr<Clip> clip;
    float time = 0;
    float speed = 1;
    WrapMode wrapMode = WrapMode::Once;

    const std::string& Name() const { return name; }
    float Length() const { return clip ? clip->Length() : 0; }
    bool IsPlaying() const { return m_playing; }

    static void Describe(TypeBuilder<ClipState>& type);

private:
    friend class ClipPlayer;
    bool m_playing = false;
    bool m_ended = false;            // in this step: its last pose still counts
    float m_weight = 0, m_fade = 0;  // share in the pose, and its change a second
    std::vector<int16_t> m_tracks;   // for each of the player's targets; -1: the clip doesn't move it
};

/// Clips under the names that the game calls. A file lists them as ["Models/Hero:run"], with their own names, or as
/// {"run": "Models/Moves:Rig|Run_A"}; beside a template it adds to those that are there.
struct ClipList {
    struct Entry {
        std::string name;
        AssetPtr<Clip> clip;
    };
    std::vector<Entry> entries;

    void Set(const std::string& name, AssetPtr<Clip> clip);
    static void Describe(TypeBuilder<ClipList>& type);
};
/// One that can't be had costs no other: the rest is taken before it throws.
void ReadValue(ClipList& value, const nlohmann::json& json, class ReadContext& context);

/// Plays clips by name on the nodes below its object. While it is disabled, all clips stand still; when its object is
/// activated, it begins anew with the default clip or, without one, its only clip. The nodes are posed once a camera
/// sees the body or somebody asks for one of them.
class ClipPlayer : public Component, private Poser {
public:
    ~ClipPlayer() override { m_skeleton.Dissolve(); }

    bool Has(const std::string& name) { return State(name) != nullptr; }
    std::vector<std::string> Names();
    /// Null for a name that no clip has. It lives as long as the player.
    ClipState* State(const std::string& name);
    /// The one that `Play()` plays; null without clips.
    AssetPtr<Clip> DefaultClip();
    void Add(AssetPtr<Clip> clip, const std::string& name);

    /// Stops all others; one that is playing goes on. False, with a line in the log the first time, when there is none.
    bool Play(const std::string& name);
    bool Play();
    /// Fades it in and all others out.
    bool CrossFade(const std::string& name, float seconds = 0.3f);
    /// When all others have ended. What waits is forgotten when something is played at once.
    bool Queue(const std::string& name) { return QueueCrossFade(name, 0); }
    /// That many seconds before the others have ended.
    bool QueueCrossFade(const std::string& name, float seconds = 0.3f);
    /// Its time goes back to the start; the nodes stay where they are.
    void Stop(const std::string& name);
    void Stop();

    bool IsPlaying(const std::string& name);
    bool IsPlaying() const;

    /// Puts the nodes where the clip has them at that time, and plays nothing.
    bool Sample(const std::string& name, float time);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override { m_skeleton.Dissolve(); }
    static void Describe(TypeBuilder<ClipPlayer>& type);

private:
    friend class ClipPlayers;
    /// What a clip adds to the pose: a moment between two of its samples.
    struct Share {
        const ClipState* state;
        size_t sample;
        float part, weight;

        Share(const ClipState& from, float weight);
        template <class V>
        V Of(const std::vector<V>& samples) const;
    };
    /// Where a target was when the player first looked.
    struct Place {
        std::string name;
        int parent = -1;
        bool drawn = false;
    };
    struct Waiting {
        std::string name;
        float fade;
    };

    void Prepare();
    uint32_t FindTarget(const Clip::Track& track);
    int Likeness(uint32_t target, std::string_view path) const;
    ClipState* Find(const std::string& name) const;
    ClipState* Wanted(const std::string& name);
    void Start(ClipState& state, float fade);
    void Step(float seconds);
    static void Advance(ClipState& state, float seconds);
    void StartWaiting();
    static void Reset(ClipState& state);
    void Show(const std::vector<Share>& shares);
    void Bind();
    void Pose(Skeleton& skeleton) override;
    void PoseTarget(size_t target, NodePose& pose) const;

    ClipList m_clips;
    std::string m_defaultClip;
    bool m_playsAtOnce = true;
    bool m_begins = true;  // at the next activation

    std::vector<std::shared_ptr<ClipState>> m_states;
    std::vector<size_t> m_names;       // hashes, in the order of the states
    std::vector<size_t> m_missing;     // of clips that were asked for in vain
    std::vector<ClipState*> m_active;  // all that play, and some that have just ended
    std::vector<Ref<Node>> m_targets;
    std::vector<Place> m_places;  // of the first targets
    std::unordered_map<std::string, std::vector<uint32_t>> m_targetsByName;
    std::vector<Waiting> m_waiting;
    size_t m_prepared = 0;  // of m_clips

    std::vector<Share> m_shares;  // of the last pose
    Skeleton m_skeleton{*this};
    std::vector<int> m_boneTargets;  // -1: no clip moves it
    std::vector<size_t> m_loose;     // targets that can't be bones: they are posed at once
};

/// Plays states by name: clips of the clip player on its object or, without one there, the first below it.
class Animator : public Component {
public:
    bool Play(const std::string& state);
    const std::string& State() const { return m_state; }

    void OnStart() override;
    static void Describe(TypeBuilder<Animator>& type);

private:
    std::string m_state;  // played from the start
};

/// Steps all players after the frame's own steps.
class ClipPlayers final : public WorldModule {
public:
    explicit ClipPlayers(World& world);

private:
    friend class ClipPlayer;
    std::vector<ClipPlayer*> m_players;
    std::set<std::string> m_missing;  // clips that the log has told of
};

/// Makes the components of this folder known to scene files and scripts.
void RegisterAnimationTypes();

}  // namespace engine
