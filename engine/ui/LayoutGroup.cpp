/*
 * Lays out the active child elements in rows or columns and, where asked, fits the element to
 * them. Update arranges when TakeChanges finds a difference, Rebuild in any case. TakeChanges has
 * to run before Arrange, since it refreshes the cached children and sizes that Arrange reads.
 * Inner groups are updated while the outer one measures, so their new sizes count in the same
 * pass.
 */
#include "engine/ui/LayoutGroup.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"

namespace engine {

void LayoutGroup::OnEnabled() {
    GetNode().MarkTreeChanged();
    m_marked = true;
    Ui::Current().Add(*this);
}

void LayoutGroup::OnDisabled() {
    GetNode().MarkTreeChanged();
    Ui::Current().Remove(*this);
}

bool LayoutGroup::TakeChanges() {
    Node& node = GetNode();
    bool changed = std::exchange(m_marked, false);
    // The children and their components are looked up again only when the tree's counter differs
    // from the one last seen.
    if (node.TreeChanges() != m_treeChanges) {
        changed = true;
        m_treeChanges = node.TreeChanges();
        m_children.clear();
        for (Node* child : node.Children()) {
            SceneObject& object = child->Owner();
            if (RectNode* rect = child->AsRect())
                m_children.push_back({rect, object.Get<Text>(), object.Get<LayoutGroup>()});
        }
    }
    for (Child& child : m_children) {
        bool active = child.node->Owner().IsActive();
        // Texts and inner groups may change their size, so they come up to date before it is read
        // below.
        if (active && child.text) child.text->Fit();
        if (active && child.group && child.group->Enabled()) child.group->Update();
        Vec2 size = child.node->Size() * Vec2(child.node->LocalScale());
        // Inactive children are recorded too, so that switching one on or off counts as a change.
        changed |= active != child.active || size != child.size;
        child.active = active;
        child.size = size;
    }
    RectNode* own = Owner().GetRect();
    return changed || (own && own->Size() != m_size);
}

void LayoutGroup::Update() {
    if (TakeChanges()) Arrange();
}

void LayoutGroup::Rebuild() {
    TakeChanges();
    Arrange();
}

void LayoutGroup::Arrange() {
    RectNode* own = Owner().GetRect();
    if (!own) return;
    // 0 is x and 1 is y, so one piece of code serves both directions.
    int along = vertical, across = 1 - along;
    struct Line {
        std::vector<const Child*> children;
        Vec2 size{0};
    };
    std::vector<Line> lines;
    for (const Child& child : m_children) {
        if (!child.active) continue;
        // A line gets its first child at once, so perLine 0 never matches and all stay in one
        // line. With perLine 2, five children make lines of 2, 2 and 1.
        if (lines.empty() || static_cast<int>(lines.back().children.size()) == perLine) lines.emplace_back();
        Line& line = lines.back();
        line.size[along] += child.size[along] + (line.children.empty() ? 0 : spacing);
        line.size[across] = std::max(line.size[across], child.size[across]);
        line.children.push_back(&child);
    }
    Vec2 content(0);
    for (const Line& line : lines) {
        content[along] = std::max(content[along], line.size[along]);
        content[across] += line.size[across] + (&line > lines.data() ? spacing : 0);
    }
    Vec2 low(padding.x, padding.y), high(padding.z, padding.w), size = own->Size();
    if (fitWidth) size.x = content.x + low.x + high.x;
    if (fitHeight) size.y = content.y + low.y + high.y;
    if (size != own->Size()) own->SetSize(size);
    // Read back after fitting, so that the group's own resizing isn't taken for a change at the
    // next Update.
    m_size = own->Size();

    Rect rect = own->LocalRect();
    // With a height of 100, no padding, content 40 high and alignment.y 1, the 60 left over lie
    // below the children.
    Vec2 corner = Vec2(rect.x, rect.y) + low + (m_size - low - high - content) * alignment;
    // From the upper left corner to the right and down.
    Vec2 room(alignment.x, 1 - alignment.y), at(0);
    for (const Line& line : lines) {
        at[along] = (content[along] - line.size[along]) * room[along];
        for (const Child* child : line.children) {
            Vec2 place = at;
            place[across] += (line.size[across] - child->size[across]) * room[across];
            at[along] += child->size[along] + spacing;
            // Here y turns from counting down to counting up: in content 40 high, a child 30 high
            // at place.y 0 has its lower edge at 10. The pivot's share is added because the
            // position is that of the pivot.
            place = corner + Vec2(place.x, content.y - place.y - child->size.y) + child->size * child->node->Pivot();
            child->node->SetLocalPosition({place, child->node->LocalPosition().z});
        }
        at[across] += line.size[across] + spacing;
    }
}

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& type) {
    type.Field<&LayoutGroup::vertical>()
        .Field<&LayoutGroup::spacing>()
        .Field<&LayoutGroup::perLine>()
        .Field<&LayoutGroup::padding>()
        .Field<&LayoutGroup::alignment>()
        .Field<&LayoutGroup::fitWidth>()
        .Field<&LayoutGroup::fitHeight>()
        .Method<&LayoutGroup::Mark>()
        .Method<&LayoutGroup::Rebuild>();
}

void MarkLayout(RectNode& element) {
    for (Node* node = &element; node; node = node->Parent())
        if (auto* group = node->Owner().Get<LayoutGroup>()) group->Mark();
}

void RebuildLayout(RectNode& element) {
    std::vector<LayoutGroup*> groups = element.Owner().GetInTree<LayoutGroup>();
    // Goes from the back, so that groups listed later have their size before earlier ones measure
    // them.
    for (auto group = groups.rbegin(); group != groups.rend(); ++group) (*group)->Rebuild();
}

}  // namespace engine
