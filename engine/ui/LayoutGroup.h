#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace engine {

class RectNode;
class Text;

/// Puts its active child elements in rows or columns, whenever one of them comes, goes or gets another size.
class LayoutGroup final : public Component {
public:
    bool vertical = false;
    float spacing = 0;
    /// So many stand in one row or column, and the next ones begin another; 0 for all.
    int perLine = 0;
    Vec4 padding{0};  // left, bottom, right, top
    /// Where the children lie in what room is left: (0, 0) is the lower left corner.
    Vec2 alignment{0, 1};
    /// The element takes the size that its children need in that direction.
    bool fitWidth = false, fitHeight = false;

    /// Arranges the children before the next drawing, changed or not.
    void Mark() { m_marked = true; }
    /// Arranges them now, inner groups first.
    void Rebuild();
    /// Arranges them when there is a reason to.
    void Update();

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(TypeBuilder<LayoutGroup>& type);

private:
    struct Child {
        RectNode* node;
        Text* text;          // may follow its content
        LayoutGroup* group;  // likewise
        bool active = false;
        Vec2 size{0};
    };

    /// True when anything is other than at the last arrangement.
    bool TakeChanges();
    void Arrange();

    std::vector<Child> m_children;
    uint32_t m_treeChanges = 0;
    Vec2 m_size{0};
    bool m_marked = true;
};

/// The groups at and above the element are arranged before the next drawing.
void MarkLayout(RectNode& element);
/// All groups at and below the element are arranged now.
void RebuildLayout(RectNode& element);

}  // namespace engine
