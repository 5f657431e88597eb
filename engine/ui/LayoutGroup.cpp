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
        if (active && child.text) child.text->Fit();
        if (active && child.group && child.group->Enabled()) child.group->Update();
        Vec2 size = child.node->Size() * Vec2(child.node->LocalScale());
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
    int along = vertical, across = 1 - along;
    Vec2 content(0);
    int count = 0;
    for (const Child& child : m_children) {
        if (!child.active) continue;
        content[along] += child.size[along] + (count++ ? spacing : 0);
        content[across] = std::max(content[across], child.size[across]);
    }
    Vec2 low(padding.x, padding.y), high(padding.z, padding.w), size = own->Size();
    if (fitWidth) size.x = content.x + low.x + high.x;
    if (fitHeight) size.y = content.y + low.y + high.y;
    if (size != own->Size()) own->SetSize(size);
    m_size = own->Size();

    Rect rect = own->LocalRect();
    Vec2 corner = Vec2(rect.x, rect.y) + low + (m_size - low - high - content) * alignment;
    // Columns run down from the top.
    float at = vertical ? corner.y + content.y : corner.x;
    for (const Child& child : m_children) {
        if (!child.active) continue;
        Vec2 place;
        place[across] = corner[across] + (content[across] - child.size[across]) * alignment[across];
        place[along] = vertical ? at - child.size.y : at;
        at += vertical ? -child.size.y - spacing : child.size.x + spacing;
        child.node->SetLocalPosition({place + child.size * child.node->Pivot(), child.node->LocalPosition().z});
    }
}

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& type) {
    type.Field<&LayoutGroup::vertical>()
        .Field<&LayoutGroup::spacing>()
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
    for (auto group = groups.rbegin(); group != groups.rend(); ++group) (*group)->Rebuild();
}

}  // namespace engine
