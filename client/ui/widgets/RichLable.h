#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/WorldValue.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Orvex {

/// A part of a label's parsed text, in UTF-16 units, without the end.
struct RangeInfo {
    int StartIndex = 0, EndIndex = 0;
};
struct ColorInfo : RangeInfo {
    engine::Color TextColor;
};
struct HrefInfo : RangeInfo {
    std::string Param;
    std::vector<engine::Rect> Boxes;  // one a line, in the label's own space
};
struct ImageInfo : RangeInfo {
    std::string Name;  // "atlas:sprite"
    engine::Vec2 Position{0}, Size{0};
    float Scale = 1;
    bool Drawn = false;
};

/// Colours, links and images within the text beside it, which may come from other players:
///
///     <color=#RRGGBB>words</color>
///     <href param=anything>words</href>
///     <image name=atlas:sprite,size,placeholder,scale/>    all but the sprite can be left out
///
/// What doesn't match stays as it was typed. Stands before other modifiers of the text's triangles.
class RichLable final : public engine::MeshModifier, public engine::PointerListener {
public:
    /// In place of each space. Lines break at a plain one only.
    inline static engine::WorldValue<std::string> NoBreakingSpace = "\u00A0";

    const std::string& GetText() const { return m_Text; }
    void SetText(const std::string& text);
    /// Reads the markup again, for another letter size or colour.
    void Rebuild();

    /// Told with each click on the label: the link's parameter, or nothing beside the links.
    engine::Listeners<void(const std::string&)> OnHrefClick;
    engine::RectNode* ImageHolder() const { return m_ImageHolder.Get(); }
    /// Of what is seen, as last drawn.
    float TextWidth() const { return m_TextWidth; }
    float TextHeight() const { return m_TextHeight; }

    // The passes over a text, in this order. Each answers with the text for the next one.

    std::string ParseColor(std::string_view text);
    std::string ParseHref(std::string_view text);
    std::string ParseImage(std::string_view text);

    void ModifyMesh(std::vector<engine::UiVertex>& mesh) override;
    uint32_t TakenEvents() const override { return Click; }
    void OnPointerClick(const engine::PointerEvent& event) override;
    void OnCreated() override;
    static void Describe(engine::TypeBuilder<RichLable>& type);

private:
    using Mesh = std::vector<engine::UiVertex>;

    engine::Text* Element() const;
    std::string ParseText();

    void Measure(const Mesh& mesh);
    void UnderlineLinks(Mesh& mesh, engine::Vec2 lineUv);
    void HidePlaceholders(Mesh& mesh, size_t count);
    void RefreshImage();
    engine::Image& MakeImage();

    std::string m_Text;
    std::vector<ColorInfo> m_ColorInfos;
    std::vector<HrefInfo> m_HrefInfos;
    std::vector<ImageInfo> m_ImageInfos;
    std::vector<engine::Ref<engine::Image>> m_Images;
    engine::Ref<engine::RectNode> m_ImageHolder;
    float m_UnderLineHeight = 1;      // half of it
    bool m_IgnoreImageScale = false;  // images are as large as their sprites
    float m_TextWidth = 0, m_TextHeight = 0;
};

}  // namespace Orvex
