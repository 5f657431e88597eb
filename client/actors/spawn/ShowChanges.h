#pragma once

namespace Orvex {

class BaseAttr;
class CActorObject;
struct MsgData_sSceneObjectEnterHuman;

// The server tells of a player's new looks by a number for what has changed, and its value. Unknown numbers change
// nothing.

/// Among the attributes alone.
void KeepShowChange(BaseAttr& attr, int type, int value);
/// In the record by which the player is loaded again.
void KeepShowChange(MsgData_sSceneObjectEnterHuman& record, int type, int value);
/// Among the attributes and on the actor.
void ApplyShowChange(CActorObject& actor, int type, int value);

}  // namespace Orvex
