#pragma once

#include <string>
#include <vector>

#include "client/platform/ServicePageView.h"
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
    engine::AskPlayer askPlayer = ServicePageView::Show;

    /// Its name without the way there: scripts may come from a server, and nothing here tells them of the player's
    /// files.
    std::string FolderName() const;
    /// When the folder's pictures were saved, in seconds since 1970, the newest first.
    std::vector<int64_t> Pictures();
    /// One of them, counted from 1. Gets none when it can't be read, and no call when another one was opened meanwhile.
    /// Scripts may send what they are shown, so the player is asked first, until the answer was "yes" once.
    void Open(size_t number, Shown shown);
    void Photograph(Shown shown);
    /// Hands that part of the opened picture to the game, in shares of its size from its lower left corner.
    void Choose(const engine::Rect& part);

    static void Describe(engine::TypeBuilder<PhotoAlbum>& type);

private:
    using Picture = std::shared_ptr<const engine::PngImage>;  // the lowest row first, as textures have it

    engine::Routine Load(std::string name, Shown shown);
    engine::Routine HandOver(engine::Rect part);
    void Show(Picture picture, std::string file, const Shown& shown);

    std::string m_file;                // where the game wants the picture
    std::vector<std::string> m_names;  // of `Pictures`
    std::string m_opening;
    bool m_isAllowed = false;  // to show them to the game
    Picture m_opened;
    std::string m_openedFile;  // none for a photograph
};

}  // namespace Orvex
