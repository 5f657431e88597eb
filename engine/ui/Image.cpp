/*
 * Lays a sprite or a texture over the element's rectangle. Image::BuildMesh first fits the
 * rectangle to the sprite's shape if asked, then adds a fan of triangles for a partial radial
 * fill, a cut quad for a linear one, up to nine quads for a sprite with borders, or else one plain
 * quad. Positions and texture coordinates are cut by the same share, so the picture isn't squeezed
 * by a fill. The settings are plain fields; TakeChanges finds out by comparison whether they were
 * written.
 */
#include "engine/ui/Image.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/Node.h"

namespace engine {

namespace {

struct Area {
    Vec2 min, max, uvMin, uvMax;

    /// `part` runs from 0 to 1 in both directions.
    UiVertex At(Vec2 part, uint32_t color) const {
        return {Vec3(min + (max - min) * part, 0), uvMin + (uvMax - uvMin) * part, color};
    }
};

// Moves one edge along the axis, 0 for x and 1 for y. From 10 to 110 with an amount of 0.25, the
// part left is 10 to 35, or 85 to 110 when reversed.
void ShowPart(Area& area, int axis, float amount, bool reversed) {
    if (reversed) {
        area.min[axis] = area.max[axis] - (area.max[axis] - area.min[axis]) * amount;
        area.uvMin[axis] = area.uvMax[axis] - (area.uvMax[axis] - area.uvMin[axis]) * amount;
    } else {
        area.max[axis] = area.min[axis] + (area.max[axis] - area.min[axis]) * amount;
        area.uvMax[axis] = area.uvMin[axis] + (area.uvMax[axis] - area.uvMin[axis]) * amount;
    }
}

// On the edge of the square from 0 to 1; turns count clockwise from the middle of the upper side.
Vec2 OnEdge(float turns, bool reversed) {
    // Dividing by the larger component stretches the direction from the circle to the square. An
    // eighth of a turn gives the corner (1, 1), a quarter gives (1, 0.5), or (0, 0.5) when
    // reversed.
    float angle = turns * 2 * static_cast<float>(M_PI);
    Vec2 way(std::sin(reversed ? -angle : angle), std::cos(angle));
    return Vec2(0.5f) + way * 0.5f / std::max(std::abs(way.x), std::abs(way.y));
}

void AddSector(std::vector<UiVertex>& mesh, const Area& area, float amount, bool reversed, uint32_t color) {
    UiVertex center = area.At(Vec2(0.5f), color), last = area.At(OnEdge(0, reversed), color);
    // One triangle up to each corner, and one for the rest.
    for (float corner = 0.125f; corner < amount + 0.25f; corner += 0.25f) {
        // For an amount of 0.3 the points lie at 0.125 and 0.3 turns, which makes two triangles.
        // Without the minimum the second would run on to the corner at 0.375.
        UiVertex next = area.At(OnEdge(std::min(corner, amount), reversed), color);
        mesh.push_back(center);
        // Running the other way round would turn the triangles over; swapping the two outer points
        // keeps them clockwise.
        mesh.push_back(reversed ? next : last);
        mesh.push_back(reversed ? last : next);
        last = next;
    }
}

}  // namespace

void Image::SetNativeSize() {
    // The scale divides: 64 by 32 pixels at a scale of 2 make an element of 32 by 16. Without a
    // sprite the size stays.
    if (sprite) GetRect().SetSize(Vec2(sprite->rect.width, sprite->rect.height) / sprite->scale);
}

void Image::SetTexture(const AssetPtr<Texture>& texture) {
    // A sprite that already shows the whole texture with the same borders is kept rather than
    // replaced by an equal one. No texture means no sprite.
    auto whole = texture ? Sprite::FromTexture(texture) : nullptr;
    bool same = whole && sprite && sprite->texture == texture && sprite->rect == whole->rect &&
                sprite->borders == whole->borders;
    if (!same) sprite = std::move(whole);
}

const AssetPtr<Texture>& Image::MainTexture() const { return sprite ? sprite->texture : Graphic::MainTexture(); }

bool Image::TakeChanges() {
    // Seen as its base, so that the comparison and the copy cover the settings and nothing of
    // Graphic.
    const ImageSettings& now = *this;
    if (now == m_built) return false;
    m_built = now;
    return true;
}

void Image::BuildMesh(std::vector<UiVertex>& mesh) {
    Rect rect = GetRect().LocalRect();
    uint32_t packed = color.Packed();
    // The checks for a positive size guard the divisions. A sprite of 200 by 100 in a square of
    // 100 gets the scale 0.5 and a height of 50; the 50 left over are shared out by the pivot.
    if (sprite && preserveAspect && sprite->rect.width > 0 && sprite->rect.height > 0) {
        float scale = std::min(rect.width / sprite->rect.width, rect.height / sprite->rect.height);
        Vec2 size = Vec2(sprite->rect.width, sprite->rect.height) * scale, pivot = GetRect().Pivot();
        rect.x += (rect.width - size.x) * pivot.x;
        rect.y += (rect.height - size.y) * pivot.y;
        rect.width = size.x;
        rect.height = size.y;
    }
    Area area{{rect.x, rect.y}, {rect.x + rect.width, rect.y + rect.height}, Vec2(0), Vec2(1)};
    if (sprite) {
        area.uvMin = sprite->UvMin();
        area.uvMax = sprite->UvMax();
    }

    if (fill != Fill::All) {
        // Not a number counts as nothing.
        float amount = fillAmount > 0 ? std::min(fillAmount, 1.0f) : 0;
        if (amount == 0) return;
        // A full circle goes on to the plain quad below, which covers the same area with two
        // triangles.
        if (fill == Fill::Radial && amount < 1) return AddSector(mesh, area, amount, fillReversed, packed);
        // The comparison serves as the axis: 1 for vertical, 0 for horizontal.
        if (fill != Fill::Radial) ShowPart(area, fill == Fill::Vertical, amount, fillReversed);
    } else if (sprite && sprite->borders != Vec4(0)) {
        // Where the rectangle is too small for both borders of a direction, they share it.
        Vec2 low(sprite->borders.x, sprite->borders.y), high(sprite->borders.z, sprite->borders.w);
        // Taken while the borders are still in pixels of the texture; the next lines turn them
        // into units of the element.
        Vec2 uvLow = low / sprite->texture->Size(), uvHigh = high / sprite->texture->Size();
        low /= sprite->scale;
        high /= sprite->scale;
        Vec2 size = area.max - area.min;
        for (int axis = 0; axis < 2; ++axis)
            if (float both = low[axis] + high[axis]; both > size[axis]) {
                // Borders of 30 and 10 on a length of 20 shrink by half to 15 and 5. Their texture
                // coordinates stay, so the borders are squeezed, not cut.
                low[axis] *= size[axis] / both;
                high[axis] *= size[axis] / both;
            }
        const Vec2 at[4] = {area.min, area.min + low, area.max - high, area.max};
        const Vec2 uv[4] = {area.uvMin, area.uvMin + uvLow, area.uvMax - uvHigh, area.uvMax};
        // Cells without width or height are left out, such as the middle when the borders take up
        // all the room.
        for (int y = 0; y < 3; ++y)
            for (int x = 0; x < 3; ++x)
                if (at[x].x < at[x + 1].x && at[y].y < at[y + 1].y)
                    AddQuad(mesh, {at[x].x, at[y].y}, {at[x + 1].x, at[y + 1].y}, {uv[x].x, uv[y].y},
                            {uv[x + 1].x, uv[y + 1].y}, packed);
        return;
    }
    AddQuad(mesh, area.min, area.max, area.uvMin, area.uvMax, packed);
}

void Image::Describe(TypeBuilder<Image>& type) {
    type.Base<Graphic>()
        .Field<&Image::sprite>()
        .Field<&Image::fill>()
        .Field<&Image::fillAmount>()
        .Field<&Image::fillReversed>()
        .Field<&Image::preserveAspect>()
        .Method<&Image::SetNativeSize>()
        .Method<&Image::SetTexture>()
        .Constants<Fill>("Fill");
}

// The texture isn't compared, since the triangles don't depend on it.
bool RawImage::TakeChanges() { return std::exchange(m_builtUv, uvRect) != uvRect; }

void RawImage::BuildMesh(std::vector<UiVertex>& mesh) {
    Rect rect = GetRect().LocalRect();
    AddQuad(mesh, {rect.x, rect.y}, {rect.x + rect.width, rect.y + rect.height}, {uvRect.x, uvRect.y},
            {uvRect.x + uvRect.width, uvRect.y + uvRect.height}, color.Packed());
}

void RawImage::Describe(TypeBuilder<RawImage>& type) {
    type.Base<Graphic>().Field<&RawImage::texture>().Field<&RawImage::uvRect>();
}

}  // namespace engine
