/*
 * Makes the UI's types known to the engine, asks for the Pointers module and tells the resources
 * how to load palettes and fonts by file ending. AddChild is a separate helper that copies an
 * object under a parent. RegisterUiTypes needs a current World.
 */
#include "engine/core/SceneObject.h"
#include "engine/resource/Palette.h"
#include "engine/resource/Resources.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Font.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"

namespace engine {

void RegisterUiTypes() {
    RegisterTypes<Graphic, MeshModifier, Outline, Image, RawImage, Text, Canvas, CanvasScaler, CanvasGroup, Raycaster,
                  ClipRect, LayoutGroup, Button, Toggle, Slider, InputField, ScrollView, LoopScrollView, EventTrigger,
                  Pointers, PointerEvent, AxisEvent, Font, Palette>();
    World& world = World::Current();
    world.Module<Pointers>();
    world.Module<Resources>().AddKind<Palette>(
        {".txt"}, [](const AssetFile& file) { return std::make_shared<Palette>(file.path, AsText(file.Bytes())); });
    // A file ".font" is empty: it gives the default typeface another name.
    world.Module<Resources>().AddKind<Font>({".ttf", ".otf", ".ttc", ".font"},
                                            [](const AssetFile& file) -> AssetPtr<Asset> {
                                                // The bytes are shared with the Font instead of
                                                // being copied again; an empty file never reaches
                                                // its constructor.
                                                auto bytes = std::make_shared<const Bytes>(file.Bytes());
                                                if (bytes->empty()) return Fonts::Current().MakeDefault(file.path);
                                                return std::make_shared<Font>(file.path, std::move(bytes));
                                            });
}

// The copy doesn't keep the original's layer: it and all below it take the parent's, so they
// belong to the same layer as their surroundings. The original stays as it is.
SceneObject& AddChild(Node& parent, const SceneObject& original) {
    SceneObject& made = Instantiate(original, &parent);
    made.GetNode().ResetLocal();
    made.SetLayerOfTree(parent.Owner().layer);
    return made;
}

}  // namespace engine
