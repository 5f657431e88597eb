#pragma once

#include <map>
#include <string>

#include "engine/math/Math.h"
#include "engine/render/Texture.h"
#include "engine/resource/Asset.h"

namespace engine {

/// A part of a texture that UI images show. `Resources::Load<Sprite>("UI/Atlas/Common:button")` takes the sprite
/// "button" of the atlas file "UI/Atlas/Common.atlas".
class Sprite : public Asset {
public:
    Sprite(std::string name, AssetPtr<Texture> texture, Rect rect, Vec4 borders = Vec4(0), Vec2 pivot = Vec2(0.5f),
           float scale = 1)
        : Asset(std::move(name)),
          texture(std::move(texture)),
          rect(rect),
          borders(borders),
          pivot(pivot),
          scale(scale) {}
    /// The whole texture.
    static AssetPtr<Sprite> FromTexture(const AssetPtr<Texture>& texture);

    const AssetPtr<Texture> texture;
    /// In pixels of the texture, from its lower left corner.
    const Rect rect;
    /// Left, bottom, right, top: the widths in pixels that keep their size when the sprite is stretched.
    const Vec4 borders;
    /// From 0 to 1 within the rectangle.
    const Vec2 pivot;
    /// Pixels of the texture for one unit of the UI: 2 for what stays sharp on a screen of twice the size.
    const float scale;

    /// Lower left and upper right texture coordinates.
    Vec2 UvMin() const { return Vec2(rect.x, rect.y) / texture->Size(); }
    Vec2 UvMax() const { return Vec2(rect.x + rect.width, rect.y + rect.height) / texture->Size(); }

    static void Describe(TypeBuilder<Sprite>& type);
};

/// All sprites of one atlas file:
///
///     {"texture": "Common.png", "sprites": {"button": {"rect": [0, 0, 32, 32], "borders": [8, 8, 8, 8]}}}
///
/// The texture's path is relative to the file, its rectangles have their origin in the lower left corner; "pivot" may
/// follow. "scale" beside "texture" holds for all of them; above 1 the sprites need a transparent margin of 4 pixels,
/// for small screens show them smaller.
class SpriteAtlas : public Asset {
public:
    using Asset::Asset;

    /// Null when there is none of that name.
    AssetPtr<Sprite> Find(const std::string& sprite) const;

    std::map<std::string, AssetPtr<Sprite>> sprites;
};

}  // namespace engine
