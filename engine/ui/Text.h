#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/TextLayout.h"

namespace engine {

/// A text in the element's rectangle, as TextSettings tell.
class Text : public Graphic, public TextSettings {
public:
    /// The element takes the text's preferred size in that direction.
    bool fitWidth = false, fitHeight = false;

    /// Of the text in one line for each line break.
    float PreferredWidth();
    /// Of the text in the element's present width.
    float PreferredHeight();
    /// Lets the element take its size now, where it follows the text.
    void Fit();

    /// The font that is used.
    const AssetPtr<Font>& GetFont() const;
    /// The lines as last drawn.
    const TextLayout& Layout() const { return m_layout; }
    /// Brings them up to date now.
    void UpdateLayout();

    /// All its glyphs are drawn: until then it isn't shown.
    bool IsReady() const { return m_drawing == 0 || m_drawnWith->HasDrawn(m_drawing); }

    const AssetPtr<Texture>& MainTexture() const override {
        return (m_drawnWith ? m_drawnWith : GetFont())->GetTexture();
    }
    static void Describe(TypeBuilder<Text>& type);

protected:
    void BuildMesh(std::vector<UiVertex>& mesh) override;
    bool TakeChanges() override;

private:
    /// Measures need no second look at a text that is the same.
    void NoteSettings();
    Vec2 Measure(float width);

    TextLayout m_layout;
    TextSettings m_seen;
    AssetPtr<Font> m_drawnWith;   // the font as last drawn
    uint32_t m_seenRebuilds = 0;  // of the font's texture
    uint32_t m_drawing = 0;       // of the font, that has the last of its glyphs
    bool m_changed = true;        // the settings, since the mesh was built
    float m_preferredWidth = -1;  // not known
    float m_preferredHeight = -1, m_heightsWidth = 0;
};

}  // namespace engine
