/*
 * Reads from a JSON file which clips loop and which come first.
 */
#include "engine/animation/ClipHabits.h"

#include <nlohmann/json.hpp>

#include "engine/io/Bytes.h"
#include "engine/resource/Resources.h"

namespace engine {

ClipHabits::ClipHabits(World& world) {
    auto text = world.Module<Resources>().Load<TextAsset>("Models/Clips");
    // Without the file both lists stay empty.
    if (!text) return;
    World::Guarded("Models/Clips.json", [&] {
        // Comments in the file are allowed; faulty JSON throws.
        auto json = nlohmann::json::parse(AsText(text->Bytes()), nullptr, true, true);
        loops = json.value("loops", loops);
        first = json.value("first", first);
    });
}

}  // namespace engine
