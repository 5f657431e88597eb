#pragma once

#include "engine/render/Sprite.h"
#include "engine/ui/Graphic.h"

namespace engine {

/// What part of an image is shown.
enum class Fill { All, Horizontal, Vertical, Radial };

struct ImageSettings {
    AssetPtr<Sprite> sprite;  // none: a plain rectangle
    /// The part that `fillAmount`, from 0 to 1, leaves: from the left, from below, or clockwise from the top. Reversed
    /// it begins at the other side, or runs the other way round.
    Fill fill = Fill::All;
    float fillAmount = 1;
    bool fillReversed = false;
    /// The largest rectangle of the sprite's shape that fits.
    bool preserveAspect = false;

    bool operator==(const ImageSettings&) const = default;
};

/// A sprite over the element's rectangle. One with borders keeps their widths, unless only a part of it is shown.
class Image : public Graphic, public ImageSettings {
public:
    /// The element takes the sprite's own size.
    void SetNativeSize();
    void SetTexture(const AssetPtr<Texture>& texture);

    const AssetPtr<Texture>& MainTexture() const override;
    static void Describe(TypeBuilder<Image>& type);

protected:
    void BuildMesh(std::vector<UiVertex>& mesh) override;
    bool TakeChanges() override;

private:
    ImageSettings m_built;
};

/// A whole texture, for example what a camera draws into.
class RawImage : public Graphic {
public:
    AssetPtr<Texture> texture;
    /// The part that is shown, from 0 to 1.
    Rect uvRect{0, 0, 1, 1};

    const AssetPtr<Texture>& MainTexture() const override { return texture; }
    static void Describe(TypeBuilder<RawImage>& type);

protected:
    void BuildMesh(std::vector<UiVertex>& mesh) override;
    bool TakeChanges() override;

private:
    Rect m_builtUv;
};

}  // namespace engine
