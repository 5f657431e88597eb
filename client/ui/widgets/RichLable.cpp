/*
 * Turns a label's markup into the text of the element beside it, and then works on the triangles
 * made from that text. Parsing leaves ranges of UTF-16 units for colours, links and images, and
 * ModifyMesh finds their vertices by multiplying a range's ends by six. From these come the
 * letters' colours, the underlines, the boxes that a click is tested against, and the places of
 * the image objects, which a delayed call sets up. The ranges and the mesh must therefore belong
 * to the same text.
 */
#include "client/ui/widgets/RichLable.h"

#include <algorithm>

#include "client/assets/bundle/AtlasManager.h"
#include "client/core/tools/UiUtil.h"
#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Orvex {

using engine::UiVertex;
using engine::Vec2;

namespace {

// The text has so many vertices for each of its units.
constexpr size_t perUnit = 6;
// The prefix has 16 units: eight of opening tag, the block as unit 8, and seven of closing tag. So
// the block's vertices are 48 to 53, and the text proper begins at vertex 96.
constexpr size_t prefixEnd = 16 * perUnit, blockBegin = 8 * perUnit;

size_t VertexOf(int unit) { return static_cast<size_t>(unit) * perUnit; }

/// Hides what stands before the text, and answers with a solid spot of the letters' texture.
Vec2 TakePrefix(std::vector<UiVertex>& mesh) {
    // A mesh without the whole prefix is left alone, as the fill below would write past its end.
    if (mesh.size() < prefixEnd) return Vec2(0);
    Vec2 sum(0);
    // The mean of the six corners is the middle of the block in the texture. An underline that has
    // this one spot at all its corners is filled evenly.
    for (size_t i = blockBegin; i < blockBegin + perUnit; ++i) sum += mesh[i].uv;
    mesh[0].color = 0;
    // All these vertices fall onto one point, so their triangles have no area. They aren't erased,
    // because the ranges count the prefix too.
    std::fill_n(mesh.begin(), prefixEnd, UiVertex(mesh[0]));
    return sum / static_cast<float>(perUnit);
}

/// Finds a link's lines by its letters, of which there are `count` vertices. Answers with the vertex that its underline
/// is like.
size_t FindBoxes(HrefInfo& link, const std::vector<UiVertex>& mesh, size_t count) {
    // The caller has made sure that the link begins within the mesh. The end is cut, as the mesh
    // may be shorter than the text.
    const size_t begin = VertexOf(link.StartIndex), end = std::min(VertexOf(link.EndIndex), count);
    size_t model = end;
    Vec2 low(mesh[begin].position), high = low;
    float top = low.y, tallest = 0;
    auto add = [&] { link.Boxes.push_back({low.x, low.y, high.x - low.x, high.y - low.y}); };
    for (size_t i = begin; i + perUnit <= end; i += perUnit) {
        Vec2 min(mesh[i].position), max = min;
        for (size_t k = i + 1; k < i + perUnit; ++k) {
            min = glm::min(min, Vec2(mesh[k].position));
            max = glm::max(max, Vec2(mesh[k].position));
        }
        if (min == max) continue;
        model = std::min(model, i);
        tallest = std::max(tallest, max.y - min.y);
        // A new line begins where a letter's top is more than half the tallest letter below the
        // line's top, and its foot more than a whole one. With top 0 and tallest 20, a letter from
        // -24 to -44 starts a line, while a comma from -14 to -20 stays in the old one.
        if (top - max.y > tallest / 2 && top - min.y > tallest) {
            // The box is still a single point when the first visible letter already counts as a
            // new line.
            if (low != high) add();
            low = min;
            high = max;
            top = max.y;
        } else {
            low = glm::min(low, min);
            high = glm::max(high, max);
        }
    }
    add();
    return model < end ? model : begin;
}

}  // namespace

void RichLable::OnCreated() {
    m_ImageHolder = GetNode().AsRect();
    UiUtil::ClearAllChildImmediate(GetNode());
    m_Images.clear();
}

engine::Text* RichLable::Element() const { return Owner().Get<engine::Text>(); }

void RichLable::SetText(const std::string& text) {
    if (text == m_Text) return;
    m_Text = text;
    Rebuild();
    if (auto* element = Element()) element->RebuildNow();
}

void RichLable::Rebuild() {
    if (auto* element = Element()) element->text = ParseText();
}

// The order matters. Measuring comes while placeholders still have their colour and there are no
// underlines, so images count towards the size and underlines don't. Colours come before the
// underlines, which copy that of the link's first visible letter. Placeholders are hidden last, or
// a link that begins with an image would get an invisible underline.
void RichLable::ModifyMesh(Mesh& mesh) {
    const Vec2 lineUv = TakePrefix(mesh);
    const size_t count = mesh.size();
    Measure(mesh);
    for (const ColorInfo& range : m_ColorInfos)
        for (size_t i = VertexOf(range.StartIndex); i < std::min(VertexOf(range.EndIndex), count); ++i)
            mesh[i].color = range.TextColor.Packed();
    UnderlineLinks(mesh, lineUv);
    HidePlaceholders(mesh, count);
}

void RichLable::Measure(const Mesh& mesh) {
    const auto* element = Element();
    const float least = element ? static_cast<float>(element->fontSize) : 0;
    m_TextWidth = m_TextHeight = least;
    if (mesh.empty()) return;
    Vec2 low(mesh[0].position), high = low;
    for (const UiVertex& vertex : mesh) {
        // The prefix is hidden by now and skipped, but low and high started from its first vertex,
        // so that point still counts.
        if ((vertex.color & 0xFF) == 0 || vertex.uv == Vec2(0)) continue;
        low = glm::min(low, Vec2(vertex.position));
        high = glm::max(high, Vec2(vertex.position));
    }
    constexpr float margin = 2;
    m_TextWidth = std::max(least, high.x - low.x + margin);
    m_TextHeight = std::max(least, high.y - low.y + margin);
}

void RichLable::UnderlineLinks(Mesh& mesh, Vec2 lineUv) {
    const size_t count = mesh.size();
    // All boxes go first, since the loop below may stop early and old boxes would still take
    // clicks.
    for (HrefInfo& link : m_HrefInfos) link.Boxes.clear();
    for (HrefInfo& link : m_HrefInfos) {
        // Links lie in the order of the text, so after the first one beyond the mesh none can
        // begin within it.
        if (VertexOf(link.StartIndex) >= count) return;
        UiVertex corner = mesh[FindBoxes(link, mesh, count)];
        corner.uv = lineUv;
        for (const engine::Rect& box : link.Boxes) {
            // y grows upwards and box.y is the lower edge, so the line hangs below the letters. A
            // half height of 1 gives a strip 2 units thick.
            const float left = box.x, right = box.x + box.width, top = box.y, bottom = top - 2 * m_UnderLineHeight;
            for (Vec2 place :
                 {Vec2(left, top), {right, top}, {right, bottom}, {right, bottom}, {left, bottom}, {left, top}}) {
                corner.position = {place, 0};
                mesh.push_back(corner);
            }
        }
    }
}

void RichLable::HidePlaceholders(Mesh& mesh, size_t count) {
    for (ImageInfo& image : m_ImageInfos) {
        const size_t begin = VertexOf(image.StartIndex), end = std::min(VertexOf(image.EndIndex), count);
        image.Drawn = begin < end;
        if (!image.Drawn) continue;
        Vec2 sum(0), first(mesh[begin].position);
        image.Size = Vec2(0);
        for (size_t i = begin; i < end; ++i) {
            Vec2 place(mesh[i].position);
            mesh[i].color = 0;
            sum += place;
            // Measured to the right and downwards, so the first vertex has to be the placeholder's
            // upper left corner.
            image.Size = glm::max(image.Size, Vec2(place.x - first.x, first.y - place.y));
        }
        // Two opposite corners occur twice among the six vertices, which leaves the mean in the
        // middle: x values of 0, 10, 10, 10, 0, 0 give 5.
        image.Position = sum / static_cast<float>(end - begin);
    }
    // Without images in this text, the call is still needed to switch off the objects of an
    // earlier one.
    if (m_ImageInfos.empty() && m_Images.empty()) return;
    CancelCalls();
    CallLater("RefreshImage", 0, [this] { RefreshImage(); });
}

void RichLable::RefreshImage() {
    while (m_Images.size() < m_ImageInfos.size()) m_Images.emplace_back(MakeImage());
    // Objects belong to images by index and are kept for later texts: with five objects and three
    // images, the last two are switched off.
    for (size_t i = 0; i < m_Images.size(); ++i) {
        if (!m_Images[i]) m_Images[i] = MakeImage();
        engine::SceneObject& object = m_Images[i]->Owner();
        const ImageInfo* info = i < m_ImageInfos.size() && m_ImageInfos[i].Drawn ? &m_ImageInfos[i] : nullptr;
        object.SetActive(info != nullptr);
        if (!info) continue;
        // The object's name records which sprite it was given, so the atlas is asked only for
        // another name or while there is no sprite.
        if (engine::Image& image = *m_Images[i]; object.Name() != info->Name || !image.sprite) {
            object.SetName(info->Name);
            image.sprite = AtlasManager::Instance().GetSprite(info->Name);
            image.SetEnabled(image.sprite != nullptr);  // without one it would be a white box
        }
        engine::RectNode& rect = *object.GetRect();
        if (m_IgnoreImageScale)
            m_Images[i]->SetNativeSize();
        else
            rect.SetSize(info->Size);
        // The factor applies to the placeholder's size: 24 by 24 with 1.5 takes up 36 by 36.
        const float scale = m_IgnoreImageScale ? 1 : info->Scale;
        rect.SetLocalScale({scale, scale, 1});
        rect.SetAnchoredPosition(info->Position);
    }
}

engine::Image& RichLable::MakeImage() {
    engine::SceneObject& made = engine::SceneObject::CreateElement({}, m_ImageHolder.Get());
    made.layer = Owner().layer;
    engine::RectNode& rect = *made.GetRect();
    rect.SetAnchorMin(m_ImageHolder->Pivot());
    rect.SetAnchorMax(m_ImageHolder->Pivot());
    auto& image = made.Add<engine::Image>();
    image.preserveAspect = true;
    image.raycastTarget = false;  // the text below takes the click
    return image;
}

// The first link with a box under the point wins. A link with an empty parameter is told just like
// a click beside the links.
void RichLable::OnPointerClick(const engine::PointerEvent& event) {
    const auto* rect = GetNode().AsRect();
    auto point = rect ? engine::ScreenToLocal(*rect, event.position, event.pressCamera.Get()) : std::nullopt;
    if (point)
        for (const HrefInfo& link : m_HrefInfos)
            for (const engine::Rect& box : link.Boxes)
                if (box.Contains(*point))
                    return OnHrefClick(std::string(link.Param));  // a listener may set another text
    OnHrefClick({});
}

void RichLable::Describe(engine::TypeBuilder<RichLable>& type) {
    type.Base<engine::MeshModifier>()
        .Field<&RichLable::m_UnderLineHeight>()
        .Field<&RichLable::m_IgnoreImageScale>()
        .Property<&RichLable::NoBreakingSpace>()
        .Property<&RichLable::GetText, &RichLable::SetText>("text")
        .Property<&RichLable::OnHrefClick>()
        .Property<&RichLable::ImageHolder>()
        .Property<&RichLable::TextWidth>()
        .Property<&RichLable::TextHeight>()
        .Method<&RichLable::Rebuild>()
        .Method<&RichLable::ParseColor>()
        .Method<&RichLable::ParseHref>()
        .Method<&RichLable::ParseImage>()
        .Method<&RichLable::OnPointerClick>();
}

}  // namespace Orvex
