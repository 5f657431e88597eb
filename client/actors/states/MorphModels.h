#pragma once

#include <cstdint>

/// Puts players onto the models of their other shapes and back, where they stand and with all that they carry.
namespace Orvex {

inline constexpr const char* morphUIEffect = "Effect/ui/uf_huanlingheti";           // over the main panel
inline constexpr const char* morphPlayerEffect = "Effect/skill/Fit/fx_huanlinght";  // at the player

// The local player. Nothing before it is loaded: the loader itself asks for the shape.

void MorphPlayer(int modelID, float scale);
void UnmorphPlayer();

// The others. Who still waits to be loaded comes in the right shape.

void MorphOther(int64_t serverID, int changeID);
/// Without `reloads` the player keeps the model until the next scene.
void UnmorphOther(int64_t serverID, bool reloads);

}  // namespace Orvex
