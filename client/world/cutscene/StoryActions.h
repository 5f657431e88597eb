#pragma once

#include <string>

#include "engine/core/SceneObject.h"
#include "engine/math/Math.h"

namespace Orvex {

class CActorObject;

/// What the clips of timelines and the events of sequences do alike. `missing` is said in the log, with the number,
/// when the map has no such actor; 0 is the own player.

CActorObject* FindInStory(int configID, const std::string& missing);

/// On the ground there.
engine::Vec3 GroundAt(const engine::Node& place);

/// An NPC has no states that could run or stand: it does so by itself, and stands at the end of its way.
void WalkInStory(CActorObject& actor, engine::Vec3 target);
/// Not once it was held up.
bool WalksInStory(const CActorObject& actor);

/// Onto the ground there, turned as the place is. The server is told of the own player.
void PlaceInStory(int configID, const engine::Node& place, const std::string& missing);

/// Once, or until something else is asked of it.
void ActInStory(int configID, const std::string& clip, bool isLoop, const std::string& missing);

/// A thing of the cut-scene, or an actor that stands in its scene: it runs there, if it can.
void RunObject(engine::SceneObject& object, engine::Vec3 target);
/// Goes round from now on; nothing without such a clip.
void PlayRound(engine::SceneObject& object, const std::string& clip);

/// Brings those back whom cut-scenes have led away since the last ForgetActors.
void SendActorsHome();
void ForgetActors();

}  // namespace Orvex
