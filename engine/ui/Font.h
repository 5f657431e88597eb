#pragma once

#include <future>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/Listeners.h"
#include "engine/math/Math.h"
#include "engine/render/Texture.h"

namespace engine {

/// A typeface. Its glyphs are drawn when they are first needed, into one texture for all sizes: a few at once, the rest
/// of what a new panel needs on another thread.
class Font final : public Asset, public std::enable_shared_from_this<Font> {
public:
    using File = std::shared_ptr<const std::vector<uint8_t>>;

    /// Throws std::runtime_error when the file holds no typeface. Without a file, text takes up room but isn't drawn.
    Font(std::string name, File file);
    ~Font() override;

    /// Where a glyph lies relative to the pen, in pixels of its size, and in the texture. Blank ones have no extent.
    struct Glyph {
        Vec2 min{0}, max{0};
        Vec2 uvMin{0}, uvMax{0};
        uint32_t drawing = 0;  // that brings it into the texture
    };
    /// `pixels` is a size that DrawnSize gives. Its place is known at once.
    const Glyph& Find(char32_t character, int pixels);
    /// The drawing of that number is done, and with it those before.
    bool HasDrawn(uint32_t drawing) const { return drawing <= m_drawn; }
    /// The size in which glyphs of that many pixels are drawn: huge ones are enlarged instead.
    static int DrawnSize(float pixels);
    /// Draws the glyphs ahead of their use.
    void RequestCharacters(std::string_view text, int pixels);

    // In parts of the font size.
    float Advance(char32_t character) { return Look(character).advance; }
    float Ascent() const { return m_ascent; }
    float LineHeight() const { return m_lineHeight; }

    const AssetPtr<Texture>& GetTexture() const { return m_texture; }
    /// Rises whenever the texture was full and another one took its place: texture coordinates taken before are
    /// worthless.
    uint32_t Rebuilds() const { return m_rebuilds; }

    static void Describe(TypeBuilder<Font>& type);

private:
    friend class Fonts;
    struct Face;
    struct Character {
        uint32_t glyph = 0;
        float advance = 0;
    };
    /// A glyph to be drawn into its place in the texture.
    struct Order {
        uint32_t glyph;
        int pixels;
        int left, bottom;  // from the pen
        int x, y, width, height;
        std::vector<uint8_t> rows;  // with the free pixel around it
    };

    const Character& Look(char32_t character);
    Glyph Place(uint32_t glyph, int pixels);
    static void Draw(Face& face, Order& order);
    void Take(const Order& order);
    /// Takes over what the other thread has drawn, and hands it the next. False when there is nothing more to do.
    bool Work();
    /// Finds room in the texture; false when there is none.
    bool Reserve(int width, int height, int& x, int& y);
    /// A larger texture with all glyphs where they were or, when there is no larger one, without any.
    void MakeRoom();

    std::unique_ptr<Face> m_face, m_workersFace;
    std::vector<Order> m_orders;
    std::future<std::vector<Order>> m_work;  // for the present texture
    uint32_t m_drawn = 0;
    uint32_t m_workRestarts = 0;  // when it began
    float m_ascent = 0.95f, m_lineHeight = 1.2f;
    std::unordered_map<char32_t, Character> m_characters;
    std::unordered_map<uint64_t, Glyph> m_glyphs;  // by glyph and size
    AssetPtr<Texture> m_texture;
    int m_width = 0, m_height = 0;
    int m_x = 0, m_y = 0, m_rowHeight = 0;  // where the next glyph goes
    int m_rowsLeft = 0;                     // what lies left of it is full
    uint32_t m_rebuilds = 0;
    uint32_t m_restarts = 0;  // of those, without the glyphs
};

/// The fonts' common ground.
class Fonts final : public WorldModule {
public:
    explicit Fonts(World&) {}
    static Fonts& Current() { return World::Current().Module<Fonts>(); }

    /// Typeface of all texts that name no other. Set it before the first text is shown.
    static inline std::string defaultFile = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
    const AssetPtr<Font>& Default();
    /// The default typeface under another name, with a texture of its own.
    AssetPtr<Font> MakeDefault(std::string name);

    /// Told after a font began its texture anew.
    Listeners<void(const AssetPtr<Font>&)> textureRebuilt;
    void NoteRebuild(std::weak_ptr<Font> font) { m_rebuilt.push_back(std::move(font)); }
    bool HasNews() const { return !m_rebuilt.empty(); }
    /// Few enough glyphs were drawn in this frame for one more.
    bool MayDraw() { return m_drawnNow++ < drawnAtOnce; }
    void NoteOrders(AssetPtr<Font> font) { m_working.push_back(std::move(font)); }
    /// Twice a frame: before texts are brought up to date and after.
    void Work();
    void EndFrame() { m_drawnNow = 0; }
    /// Glyphs that one frame draws itself, in about a millisecond.
    static constexpr int drawnAtOnce = 40;

    /// Tells what was noted; never while a text is being built.
    void TellRebuilds();

private:
    bool m_fileRead = false;
    Font::File m_file;
    AssetPtr<Font> m_default;
    std::vector<std::weak_ptr<Font>> m_rebuilt;
    std::vector<AssetPtr<Font>> m_working;
    int m_drawnNow = 0;
};

/// The character that begins at that UTF-16 unit; 0 for the second half of a pair.
char32_t CharacterAt(std::u16string_view text, size_t index);

}  // namespace engine
