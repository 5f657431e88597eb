/*
 * Asks for a new mesh when the settings or the font's texture have changed, and remembers the
 * preferred sizes in between. NoteSettings is the shared check: it compares the settings with
 * those last seen, and a difference discards both sizes and marks the mesh as out of date.
 * TakeChanges then fits the element before BuildMesh lays the text out in it.
 */
#include "engine/ui/Text.h"

#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/Node.h"

namespace engine {

const AssetPtr<Font>& Text::GetFont() const { return font ? font : Fonts::Current().Default(); }

void Text::NoteSettings() {
    const TextSettings& now = *this;
    if (now == m_seen) return;
    m_seen = now;
    m_changed = true;
    m_preferredWidth = m_preferredHeight = -1;
}

Vec2 Text::Measure(float width) {
    TextLayout layout;
    layout.Arrange(*this, color, width);
    return layout.Size();
}

float Text::PreferredWidth() {
    NoteSettings();
    if (m_preferredWidth < 0) m_preferredWidth = Measure(0).x;
    return m_preferredWidth;
}

float Text::PreferredHeight() {
    NoteSettings();
    float width = wrap ? GetRect().Size().x : 0;
    // A wrapped text's height holds for one width only, so a new width has it measured again.
    if (m_preferredHeight < 0 || width != m_heightsWidth) m_preferredHeight = Measure(width).y;
    m_heightsWidth = width;
    return m_preferredHeight;
}

void Text::Fit() {
    RectNode& rect = GetRect();
    // Width goes first, since setting it can change the height of a wrapped text.
    Vec2 size = rect.Size();
    // Less than a hair's breadth is rounding.
    if (fitWidth && std::abs(PreferredWidth() - size.x) > 0.001f) rect.SetSize({PreferredWidth(), size.y});
    if (fitHeight && std::abs(PreferredHeight() - size.y) > 0.001f) rect.SetSize({rect.Size().x, PreferredHeight()});
}

void Text::UpdateLayout() {
    if (TakeChanges()) RebuildNow();
}

bool Text::TakeChanges() {
    NoteSettings();
    if (fitWidth || fitHeight) Fit();
    // The exchange stands first so that it clears the mark whatever the other conditions say.
    return std::exchange(m_changed, false) || !m_drawnWith || m_seenRebuilds != m_drawnWith->Rebuilds();
}

void Text::BuildMesh(std::vector<UiVertex>& mesh) {
    Rect rect = GetRect().LocalRect();
    m_drawnWith = GetFont();
    m_layout.Arrange(*this, color, wrap ? rect.width : 0);
    if (cut) m_layout.Cut({rect.width, rect.height});
    m_drawing = m_layout.AddTo(mesh, rect, PixelsPerUnit());
    // Texture places written before a rebuild no longer hold, so all glyphs are added again.
    if (uint32_t rebuilds = m_drawnWith->Rebuilds(); rebuilds != m_seenRebuilds) {
        // The glyphs' texture may have begun anew on the way.
        m_seenRebuilds = rebuilds;
        mesh.clear();
        m_drawing = m_layout.AddTo(mesh, rect, PixelsPerUnit());
    }
}

void Text::Describe(TypeBuilder<Text>& type) {
    type.Base<Graphic>()
        .Field<&Text::text>()
        .Field<&Text::font>()
        .Field<&Text::fontSize>()
        .Field<&Text::lineSpacing>()
        .Field<&Text::alignment>()
        .Field<&Text::wrap>()
        .Field<&Text::cut>()
        .Field<&Text::markup>()
        .Field<&Text::fitWidth>()
        .Field<&Text::fitHeight>()
        .Property<&Text::PreferredWidth>("preferredWidth")
        .Property<&Text::PreferredHeight>("preferredHeight");
}

}  // namespace engine
