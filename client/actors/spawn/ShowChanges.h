#pragma once

namespace Orvex {

class BaseAttr;
class CActorObject;

// The server tells of a player's new looks by a number for what has changed, and its value. Unknown numbers change
// nothing.

/// Among the attributes alone.
void KeepShowChange(BaseAttr& attr, int type, int value);
/// There and on the actor.
void ApplyShowChange(CActorObject& actor, int type, int value);

}  // namespace Orvex
