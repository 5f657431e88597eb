#pragma once

#include <string>

#include "engine/math/Math.h"

namespace engine {
class SceneObject;
}

/// What skills show on and around bodies.
namespace Orvex {

class CActorObject;
class EffectAttachPool;
struct SkillActionRow;

/// A pooled effect for so many seconds: on the caster or its target, at the named node, where the row binds it; else at
/// the caster or, as the row says, at `aim`. Null when its template doesn't load.
EffectAttachPool* ShowSkillEffect(CActorObject& caster, const std::string& path, float seconds,
                                  const SkillActionRow& action, const std::string& hangPoint, engine::Vec3 aim);
/// Moves the parts of an effect that name a node of the body there. They come home when the effect ends.
void HangParts(engine::SceneObject& effect, const CActorObject& body);
/// The target's place, where the row asks for it and there is one; else the caster's.
engine::Vec3 EffectAim(CActorObject& caster, const SkillActionRow& action);

}  // namespace Orvex
