#pragma once

#include <string>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/core/World.h"
#include "engine/io/Photo.h"
#include "engine/math/Math.h"
#include "engine/render/Sprite.h"

namespace Orvex {

/// This machine in place of a phone's photo album and camera: the pictures of a folder, and a look at the player's own
/// character. The panel "UIPhotos" shows them and lets a part be cut out.
class PhotoAlbum final : public engine::WorldModule {
public:
    using Shown = engine::Callback<void(engine::AssetPtr<engine::Sprite> sprite)>;

    static constexpr int mostShownSide = 1024, cutSide = 256;  // pixels

    explicit PhotoAlbum(engine::World&);
    static PhotoAlbum& Instance() { return engine::World::Current().Module<PhotoAlbum>(); }
    /// From now on it is what the game's picker opens.
    static void Install();

    std::string folder;                    // the system's own for pictures
    bool isCamera = false, isCut = false;  // as last asked for

    /// What scripts may know of it: they don't choose where the player's pictures lie.
    const std::string& Folder() const { return folder; }
    /// Names of the folder's pictures, the newest first.
    std::vector<std::string> Pictures() const;
    /// Gets none when the picture can't be read, and no call when another one was opened meanwhile.
    void Open(const std::string& name, Shown shown);
    void Photograph(Shown shown);
    /// Hands that part of the opened picture to the game, in shares of its size from its lower left corner.
    void Choose(const engine::Rect& part);

    static void Describe(engine::TypeBuilder<PhotoAlbum>& type);

private:
    using Picture = std::shared_ptr<const engine::PngImage>;  // the lowest row first, as textures have it

    engine::Routine Load(std::string name, Shown shown);
    engine::Routine HandOver(engine::Rect part);
    void Show(Picture picture, const Shown& shown);

    std::string m_file;  // where the game wants the picture
    std::string m_opening;
    Picture m_opened;
};

}  // namespace Orvex
