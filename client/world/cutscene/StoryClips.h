/*
 * Declares the clips as plain data with one action. A behaviour holds the values set in the scene,
 * names them in `Fields`, and acts in `Begin`; none overrides anything for its end, so whatever it
 * switched or started stays so until something else changes it. The aliases below wrap a behaviour
 * into its clip and its track, and the tracks are what RegisterStoryTypes passes to the engine. A
 * new kind thus needs a behaviour, both aliases and an entry there.
 */
#pragma once

#include "engine/animation/Clip.h"
#include "engine/timeline/Timeline.h"

/// What the timelines of cut-scenes can do, beside the engine's own clips. Each acts as it begins.
namespace Orvex {

// Sends an actor on its way. Nothing here waits for the arrival, so the timeline has to leave time
// for the walk.
struct StoryMoveToBehaviour : engine::ClipBehaviour {
    int ConfigID = 0;  // of the actor; 0: the own player
    // Only its position counts, brought down to the ground.
    engine::Ref<engine::Node> DstPos;

    void Begin() override;
    static void Fields(auto& type) {
        // `type` is a template parameter, hence the word `template` before `Field`: without it the
        // `<` would be read as a comparison.
        type.template Field<&StoryMoveToBehaviour::ConfigID>().template Field<&StoryMoveToBehaviour::DstPos>();
    }
};

// For a thing set directly in the scene instead of an actor sought by number. If either reference
// is empty nothing happens, and nothing is logged.
struct StoryGameObjectMoveToBehaviour : engine::ClipBehaviour {
    engine::Ref<engine::SceneObject> AffectedObject;
    engine::Ref<engine::Node> DstPos;

    void Begin() override;
    static void Fields(auto& type) {
        type.template Field<&StoryGameObjectMoveToBehaviour::AffectedObject>()
            .template Field<&StoryGameObjectMoveToBehaviour::DstPos>();
    }
};

// Puts the actor there at once, without a walk, and turns it as the place is turned.
struct StorySetPositoinBehaviour : engine::ClipBehaviour {
    // 0 is the own player here too.
    int ConfigID = 0;
    engine::Ref<engine::Node> DstPos;

    void Begin() override;
    static void Fields(auto& type) {
        type.template Field<&StorySetPositoinBehaviour::ConfigID>()
            .template Field<&StorySetPositoinBehaviour::DstPos>();
    }
};

// Plays an animation by name on an actor sought by number, while StoryPlayAnimationBehaviour
// brings its own clip to the track's object.
struct StoryFindActorPlayAnimBehaviour : engine::ClipBehaviour {
    int ConfigID = 0;
    std::string AnimName;
    // False plays it once; true keeps it going until something else is asked of the actor.
    bool IsLoop = false;

    void Begin() override;
    static void Fields(auto& type) {
        type.template Field<&StoryFindActorPlayAnimBehaviour::ConfigID>()
            .template Field<&StoryFindActorPlayAnimBehaviour::AnimName>()
            .template Field<&StoryFindActorPlayAnimBehaviour::IsLoop>();
    }
};

/// On the track's object.
struct StoryPlayAnimationBehaviour : engine::ClipBehaviour {
    // Without it nothing plays. Its name is also the key under which the object's player keeps it.
    engine::AssetPtr<engine::Clip> animationClip;
    // Like the speed, taken over only if the clip isn't running already.
    engine::WrapMode wrapMode = engine::WrapMode::Once;
    float playbackSpeed = 1;

    void Begin() override;
    static void Fields(auto& type) {
        type.template Field<&StoryPlayAnimationBehaviour::animationClip>()
            .template Field<&StoryPlayAnimationBehaviour::wrapMode>()
            .template Field<&StoryPlayAnimationBehaviour::playbackSpeed>();
    }
};

struct StoryNpcTalkEventBehaviour : engine::ClipBehaviour {
    // Passed on as it stands, 0 included.
    int NPCTalkID = 0;

    void Begin() override;
    static void Fields(auto& type) { type.template Field<&StoryNpcTalkEventBehaviour::NPCTalkID>(); }
};

// Has no values, and its event is raised with nothing filled in: listeners must know from
// elsewhere which boss is meant.
struct StoryBossNameBehaviour : engine::ClipBehaviour {
    void Begin() override;
    static void Fields(auto&) {}
};

struct StoryEnableJoyStickBehaviour : engine::ClipBehaviour {
    // A clip left at its default takes the stick away. It doesn't give it back when it ends; that
    // takes another clip with true.
    bool IsEnable = false;

    void Begin() override;
    static void Fields(auto& type) { type.template Field<&StoryEnableJoyStickBehaviour::IsEnable>(); }
};

struct SetInStoryBehaviour : engine::ClipBehaviour {
    // Written straight to StoryMgr::IsInStory, so a timeline that sets it needs a second clip to
    // clear it.
    bool IsIn = false;

    void Begin() override;
    static void Fields(auto& type) { type.template Field<&SetInStoryBehaviour::IsIn>(); }
};

/// The cut-scene ends here: a timeline without it leaves the game in its cut-scene mode.
struct StoryTimelineDestroyBehaviour : engine::ClipBehaviour {
    void Begin() override;
    static void Fields(auto&) {}
};

using StoryMoveToClip = engine::TimelineClip<StoryMoveToBehaviour>;
using StoryGameObjectMoveToClip = engine::TimelineClip<StoryGameObjectMoveToBehaviour>;
using StorySetPositoinClip = engine::TimelineClip<StorySetPositoinBehaviour>;
using StoryFindActorPlayAnimClip = engine::TimelineClip<StoryFindActorPlayAnimBehaviour>;
using StoryPlayAnimationClip = engine::TimelineClip<StoryPlayAnimationBehaviour>;
using StoryNpcTalkEventClip = engine::TimelineClip<StoryNpcTalkEventBehaviour>;
using StoryBossNameClip = engine::TimelineClip<StoryBossNameBehaviour>;
using StoryEnableJoyStickClip = engine::TimelineClip<StoryEnableJoyStickBehaviour>;
using SetInStoryClip = engine::TimelineClip<SetInStoryBehaviour>;
using StoryTimelineDestroyClip = engine::TimelineClip<StoryTimelineDestroyBehaviour>;

using StoryMoveToTrack = engine::ClipTrack<StoryMoveToBehaviour>;
using StoryGameObjectMoveToTrack = engine::ClipTrack<StoryGameObjectMoveToBehaviour>;
using StorySetPositoinTrack = engine::ClipTrack<StorySetPositoinBehaviour>;
using StoryFindActorPlayAnimTrack = engine::ClipTrack<StoryFindActorPlayAnimBehaviour>;
using StoryPlayAnimationTrack = engine::ClipTrack<StoryPlayAnimationBehaviour>;
using StoryNpcTalkEventTrack = engine::ClipTrack<StoryNpcTalkEventBehaviour>;
using StoryBossNameTrack = engine::ClipTrack<StoryBossNameBehaviour>;
using StoryEnableJoyStickTrack = engine::ClipTrack<StoryEnableJoyStickBehaviour>;
using SetInStoryTrack = engine::ClipTrack<SetInStoryBehaviour>;
using StoryTimelineDestroyTrack = engine::ClipTrack<StoryTimelineDestroyBehaviour>;

/// Makes these and what else cut-scenes are made of known to scene files and scripts.
void RegisterStoryTypes();

}  // namespace Orvex
