/*
 * Lists a folder's pictures, opens one or photographs the player's character, and hands the choice
 * to the game as the path of a file. Pictures fills the names that Open counts in; Open or
 * Photograph then sets the opened picture, without which Choose does nothing. Reading, shrinking
 * and writing run through PictureWork, while the routines Load and HandOver wait for them. The
 * name last asked for is kept in m_opening, and a picture that arrives under another name is
 * dropped.
 */
#include "client/platform/PhotoAlbum.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <map>

#include "client/actors/MainPlayer.h"
#include "client/core/MonoHelper.h"
#include "client/platform/GalleryMgr.h"
#include "client/platform/PictureWork.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/core/Describe.h"
#include "engine/io/Files.h"
#include "engine/render/Camera.h"
#include "engine/text/Words.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex {

using engine::LocalTexts, engine::PngImage, engine::Texture;
using std::string;

namespace {

/// What the desktop's own settings say; "Pictures" in the user's folder without them.
string PicturesFolder() {
    const char* home = std::getenv("HOME");
    const string base = home ? home : "";
    const string settings = engine::files::ReadText(base + "/.config/user-dirs.dirs").value_or("");
    constexpr std::string_view key = "\nXDG_PICTURES_DIR=\"$HOME/";
    // The line break put in front lets the key match on the first line too, while a line that
    // starts with "#" doesn't match. It moves positions by one, which the next step takes off
    // again: with the key at the very beginning, found is 0 and start is key.size() - 1, just
    // behind "$HOME/".
    const size_t found = ("\n" + settings).find(key);
    if (found == string::npos) return base + "/Pictures";
    const size_t start = found - 1 + key.size();
    return base + "/" + settings.substr(start, settings.find('"', start) - start);
}

bool IsPicture(const std::filesystem::path& file) {
    const string ending = engine::Lower(file.extension().string());
    return ending == ".png" || ending == ".jpg" || ending == ".jpeg";
}

/// A part of the picture, made smaller where a side is longer than that.
PngImage Fitted(const PngImage& image, int x, int y, engine::PictureSize part, int mostSide) {
    // This is at least mostSide, so nothing is ever made larger. With 1024, a part of 4000 by 3000
    // becomes 1024 by 768, and one of 800 by 600 keeps its size. The lower limit of 1 keeps a very
    // thin part from losing a side.
    const int longest = std::max({part.width, part.height, mostSide});
    auto side = [&](int length) { return std::max(length * mostSide / longest, 1); };
    return Resample(image, x, y, part, {side(part.width), side(part.height)});
}

/// Textures begin with the lowest row, files with the highest.
PngImage Flipped(const PngImage& image) {
    PngImage flipped{image.width, image.height, engine::Bytes(image.pixels.size())};
    const size_t row = static_cast<size_t>(image.width) * 4;
    // With 2 by 3 pixels a row has 8 bytes and the whole 24: the rows at 0, 8 and 16 go to 16, 8
    // and 0. Doing it twice gives the first picture back, so it serves both directions.
    for (size_t at = 0; at < image.pixels.size(); at += row)
        std::copy_n(&image.pixels[at], row, &flipped.pixels[image.pixels.size() - row - at]);
    return flipped;
}

/// As PNG. The picture begins with its lowest row.
engine::Bytes CutOut(const PngImage& image, const engine::Rect& part, int mostSide) {
    auto pixels = [](float share, int length) { return static_cast<int>(std::lround(share * length)); };
    // The corner stays at least one pixel inside, which leaves the size below a valid range of 1
    // or more. For a width of 1000, a part from 0.75 with a width of 0.5 starts at 750 and is cut
    // from 500 to 250 pixels.
    const int x = std::clamp(pixels(part.x, image.width), 0, image.width - 1);
    const int y = std::clamp(pixels(part.y, image.height), 0, image.height - 1);
    const engine::PictureSize size{std::clamp(pixels(part.width, image.width), 1, image.width - x),
                                   std::clamp(pixels(part.height, image.height), 1, image.height - y)};
    return engine::EncodePng(Flipped(Fitted(image, x, y, size, mostSide)));
}

}  // namespace

PhotoAlbum::PhotoAlbum(engine::World&) : folder(PicturesFolder()) {}

void PhotoAlbum::Install() {
    engine::PlatformBridge::AnswerOpen(GalleryMgr::pickerActivity, [](const engine::PlatformBridge::Extras& extras) {
        // All three extras read below must be there, since at() throws for a missing one.
        const std::map<string, string> values(extras.begin(), extras.end());
        PhotoAlbum& album = Instance();
        album.isCamera = values.at("type") == "Camera";
        album.isCut = values.at("isCutPicture") == "true";
        album.m_file = values.at("persistentDataPath") + "/Picked.png";
        MainPanelMgr::Instance()->Open("UIPhotos");
    });
}

string PhotoAlbum::FolderName() const { return std::filesystem::path(folder).filename().string(); }

std::vector<int64_t> PhotoAlbum::Pictures() {
    std::vector<std::pair<int64_t, string>> found;
    std::error_code problem;  // a folder or file that can't be read counts as none
    for (std::filesystem::directory_iterator entry(folder, problem), end; entry != end; entry.increment(problem)) {
        if (!IsPicture(entry->path()) || !entry->is_regular_file(problem)) continue;
        const auto saved = std::chrono::file_clock::to_sys(entry->last_write_time(problem)).time_since_epoch();
        found.emplace_back(std::chrono::floor<std::chrono::seconds>(saved).count(), entry->path().filename().string());
    }
    // Sorting through reverse iterators puts the greatest first: the newest, and among files of
    // the same second the last by name.
    std::sort(found.rbegin(), found.rend());
    std::vector<int64_t> times;
    // Kept in the order of the returned times, so that number 1 in Open is m_names[0]. Each call
    // replaces the list, and numbers from an earlier one may then mean other files.
    m_names.clear();
    for (auto& [time, name] : found) {
        times.push_back(time);
        m_names.push_back(std::move(name));
    }
    return times;
}

void PhotoAlbum::Show(Picture picture, string file, const Shown& shown) {
    // Set before the callback runs, so the receiver can already call Choose from within it.
    m_opened = std::move(picture);
    m_openedFile = std::move(file);
    if (!m_opened) return shown(nullptr);
    shown(
        engine::Sprite::FromTexture(Texture::FromPixels("photo", m_opened->width, m_opened->height, m_opened->pixels)));
}

void PhotoAlbum::Open(size_t number, Shown shown) {
    // The earlier picture is given up at once: until the new one is there, Choose has nothing to
    // hand over, and a Load still under way finds its name gone.
    m_opened = nullptr;
    m_opening.clear();
    if (number < 1 || number > m_names.size()) return shown(nullptr);
    m_opening = m_names[number - 1];
    // Runs at once or after the player's answer. By then another picture may have been opened, so
    // it carries its own copy of the name to compare.
    auto open = [this, name = m_opening, shown = std::move(shown)] {
        if (m_opening != name) return;
        if (!m_isAllowed) return shown(nullptr);
        MonoHelper::Instance()->StartRoutine(Load(name, shown));
    };
    if (m_isAllowed) return open();
    const engine::ServicePage question{LocalTexts::Find("photos"),
                                       LocalTexts::Find("photos.text"),
                                       {LocalTexts::Find("photos.show"), LocalTexts::Find("cancel")}};
    askPlayer(question, [this, open](size_t answer) {
        // Answer 0 is the first button, "photos.show". With |=, a "cancel" to a second question
        // that was still open doesn't take back an earlier "yes".
        m_isAllowed |= answer == 0;
        open();
    });
}

engine::Routine PhotoAlbum::Load(string name, Shown shown) {
    // The work gets the finished path and not the album, so it touches no member from another
    // thread. A file that can't be read or decoded gives null, which Show passes on as no sprite.
    auto reading = PictureWork::Run<Picture>([file = folder + "/" + name]() -> Picture {
        auto bytes = engine::files::Read(file);
        auto image = bytes ? engine::DecodeUpright(*bytes) : std::nullopt;
        if (!image) return nullptr;
        const engine::PictureSize whole{image->width, image->height};
        return std::make_shared<const PngImage>(Flipped(Fitted(*image, 0, 0, whole, mostShownSide)));
    });
    co_await engine::Until([reading] { return reading->done; });
    // Open and Photograph both change m_opening, so a slow file can't replace what was asked for
    // after it.
    if (m_opening == name) Show(reading->result, folder + "/" + name, shown);
}

void PhotoAlbum::Photograph(Shown shown) {
    // Makes a Load that is still running drop its picture instead of replacing the photograph.
    m_opening.clear();
    m_opened = nullptr;
    auto* player = MainPlayer();
    auto* main = engine::Camera::Main();
    if (!player || !main) return shown(nullptr);
    engine::SceneObject& object = engine::SceneObject::Create("PhotoCamera");
    auto& camera = object.Add<engine::Camera>();
    camera.CopySettings(*main);
    camera.SetEnabled(false);
    camera.fieldOfView = 30;
    camera.target = Texture::MakeTarget("photo", 512, 512);
    // The camera stands 1.8 in front of a point 1.5 above the character's position and looks back
    // at it.
    const engine::Vec3 face = player->GetNode().Position() + engine::Vec3(0, 1.5f, 0);
    camera.GetNode().SetPosition(face + player->GetNode().Forward() * 1.8f);
    camera.GetNode().LookAt(face);
    camera.Render();
    auto picture = std::make_shared<PngImage>(PngImage{512, 512, camera.target->Pixels()});
    // The fourth byte of each pixel is its alpha. Whatever the rendering left there, the
    // photograph becomes opaque.
    for (size_t alpha = 3; alpha < picture->pixels.size(); alpha += 4) picture->pixels[alpha] = 255;
    engine::Destroy(object);
    Show(std::move(picture), "", shown);
}

void PhotoAlbum::Choose(const engine::Rect& part) {
    if (m_opened) MonoHelper::Instance()->StartRoutine(HandOver(part));
}

engine::Routine PhotoAlbum::HandOver(engine::Rect part) {
    string file = m_openedFile;  // as it is, unless the game wants a part of it
    // If neither is set, the opened file's own path is sent and the chosen part plays no role.
    if (isCut || isCamera) {
        file = m_file;
        // The work holds its own share of the picture, so opening another one meanwhile doesn't
        // pull it away. A cut picture gets sides of at most 256 pixels, an uncut photograph 1024.
        auto cutting = PictureWork::Run<bool>([=, picture = m_opened, side = isCut ? cutSide : mostShownSide] {
            engine::files::Delete(file);  // if the rest fails there is none, which the game tells the player
            return engine::files::Write(file, CutOut(*picture, part, side), false);
        });
        co_await engine::Until([cutting] { return cutting->done; });
        if (!cutting->result) LogMgr::ErrorLog("The picture can't be written to {0}", file);
    }
    engine::PlatformBridge::Send("ThirdPartyObj", "Message", file);
}

void PhotoAlbum::Describe(engine::TypeBuilder<PhotoAlbum>& type) {
    // "folder" is bound to FolderName and not to the field of that name, so the full path isn't
    // given out here.
    type.Property<&PhotoAlbum::Instance>()
        .Property<&PhotoAlbum::FolderName>("folder")
        .Property<&PhotoAlbum::isCamera>()
        .Property<&PhotoAlbum::isCut>()
        .Method<&PhotoAlbum::Pictures>()
        .Method<&PhotoAlbum::Open>()
        .Method<&PhotoAlbum::Photograph>()
        .Method<&PhotoAlbum::Choose>();
}

}  // namespace Orvex
