/*
 * Shows a long list with few objects by using them again as it scrolls. MakeItems fills the pool,
 * SetCount sizes the content and shows the list from its start, and OnScrolled shows the indices
 * that came into the window which begins at m_FirstIndex. An index belongs to the object at its
 * remainder by the pool's size; ShowItem and GetItem must agree on that. ScrollUtil is a helper
 * component that holds a scroll view at a position for two frames and then removes itself.
 */
#include "client/ui/widgets/ReuseTable.h"

#include "engine/core/Describe.h"
#include "engine/ui/Ui.h"

namespace Orvex {

using engine::RectNode;
using engine::Vec2;

void ReuseTable::OnCreated() {
    // A copy, because destroying a child changes the list that is walked.
    const std::vector<engine::Ref<engine::Node>> children(GetNode().Children().begin(), GetNode().Children().end());
    for (auto& child : children)
        if (child && &child->Owner() != m_ItemPrefab.Get()) engine::DestroyNow(child->Owner());
    m_ItemPrefab->SetActive(false);
    m_ScrollView->horizontal = m_Direction == ScrollDirection::Horizontal;
    m_ScrollView->vertical = m_Direction == ScrollDirection::Vertical;
    m_ScrollView->onValueChanged.Add(engine::Delegate<void(Vec2)>::Of<&ReuseTable::OnScrolled>(this));
    MakeItems();
    if (m_Count > 0) SetCount(m_Count);  // a panel's script was here first
}

void ReuseTable::MakeItems() {
    // Two more rows than fit: one can be seen in part at either end. The view may have grown since the last time.
    constexpr int mostRows = 200;
    // With a view of 500 and a pitch of 110, four whole rows fit and six are made.
    const int rows = std::min(engine::ToInt(m_ScrollView->ViewportSize()[Axis()] / Pitch()), mostRows) + 2;
    // The pool only grows. Its size is a number of whole rows, as FindFirst moves the window by
    // whole rows.
    while (static_cast<int>(m_CellItems.size()) < rows * PerRow()) {
        engine::SceneObject& item = engine::AddChild(GetNode(), *m_ItemPrefab);
        item.SetName(m_ItemPrefab->Name());
        m_CellItems.emplace_back(item.GetRect());
    }
}

RectNode* ReuseTable::CacheRectTransform() const { return GetNode().AsRect(); }

void ReuseTable::SetCount(int count) {
    m_Count = std::max(count, 0);
    // Until OnCreated has run only the number is kept; OnCreated then calls again.
    if (!IsCreated()) return;
    MakeItems();
    RectNode& content = *CacheRectTransform();
    Vec2 size = content.Size(), start = content.AnchoredPosition();
    // Never smaller than the view, even for a short or empty list.
    size[Axis()] =
        std::max(static_cast<float>(RowCount()) * Pitch() + 2 * m_Space, m_ScrollView->ViewportSize()[Axis()]);
    start[Axis()] = 0;
    // Otherwise a swing from before could carry the content away from the start.
    m_ScrollView->StopMovement();
    content.SetSize(size);
    content.SetAnchoredPosition(start);
    m_FirstIndex = 0;
    for (int i = 0; i < static_cast<int>(m_CellItems.size()); ++i) ShowItem(i);
}

void ReuseTable::SetNormalized(float value) {
    m_Direction == ScrollDirection::Vertical ? ScrollUtil::SetVerticalNormalized(*m_ScrollView, value)
                                             : ScrollUtil::SetHorizontalNormalized(*m_ScrollView, value);
}

Vec2 ReuseTable::GetPosition(int index) const {
    // In a vertical list with 3 per row, index 7 is row 2, column 1. With cell size 100, pitch 110
    // and space 10 it lies at 100, -230; y is negative because it points up.
    const int row = index / PerRow(), column = index % PerRow();
    Vec2 place(m_CellSize * static_cast<float>(column));
    place[Axis()] = m_Space + Pitch() * static_cast<float>(row);
    return {place.x, -place.y};
}

void ReuseTable::ShowItem(int index) {
    RectNode& item = *m_CellItems[static_cast<size_t>(index) % m_CellItems.size()];
    item.SetAnchoredPosition(GetPosition(index));
    // Objects beyond the count are hidden, not destroyed, and listeners don't hear of them.
    item.Owner().SetActive(index < m_Count);
    if (index < m_Count) OnItemUpdate(index, &item);
}

int ReuseTable::FindFirst() const {
    const RectNode& content = *CacheRectTransform();
    const Vec2 place = content.AnchoredPosition();
    // Pulled past its end, a view shows no more than there.
    const float hidden = std::max(content.Size()[Axis()] - m_ScrollView->ViewportSize()[Axis()], 0.0f);
    const float passed = std::clamp(m_Direction == ScrollDirection::Vertical ? place.y : -place.x, 0.0f, hidden);
    // With 3 per row, space 10 and pitch 110, a view scrolled by 350 begins at row 3, so index 9
    // is first.
    return std::clamp(engine::ToInt((passed - m_Space) / Pitch()), 0, RowCount() - 1) * PerRow();
}

void ReuseTable::OnScrolled(Vec2) {
    // An empty table has no last row to which FindFirst could clamp.
    if (m_Count == 0) return;
    // The new window is stored before items are shown, so a listener that calls GetItem already
    // finds them.
    const int first = FindFirst(), before = std::exchange(m_FirstIndex, first);
    const int objects = static_cast<int>(m_CellItems.size());
    // An index in both windows keeps its object. With 18 objects and a move from 0 to 3, only 18
    // to 20 are shown anew, on the objects that held 0 to 2.
    for (int index = first; index < first + objects; ++index)
        if (index < before || index >= before + objects) ShowItem(index);
}

void ReuseTable::RefreshAllItem() {
    // May run past the count, as UpdateItem skips what GetItem doesn't find.
    for (int i = 0; i < static_cast<int>(m_CellItems.size()); ++i) UpdateItem(m_FirstIndex + i);
}

void ReuseTable::UpdateItem(int index) {
    if (RectNode* item = GetItem(index)) OnItemUpdate(index, item);
}

RectNode* ReuseTable::GetItem(int index) const {
    const int end = std::min(m_FirstIndex + static_cast<int>(m_CellItems.size()), m_Count);
    // Also catches an empty pool, before the remainder would divide by 0.
    if (index < m_FirstIndex || index >= end) return nullptr;
    return m_CellItems[static_cast<size_t>(index) % m_CellItems.size()].Get();
}

void ReuseTable::Describe(engine::TypeBuilder<ReuseTable>& type) {
    type.Field<&ReuseTable::m_ItemPrefab>()
        .Field<&ReuseTable::m_ScrollView>()
        .Field<&ReuseTable::m_Direction>()
        .Field<&ReuseTable::m_Space>()
        .Field<&ReuseTable::m_BasicNumber>()
        .Field<&ReuseTable::m_CellSize>()
        .Property<&ReuseTable::Count, &ReuseTable::SetCount>("Count")
        .Property<&ReuseTable::ItemUpdates>("OnItemUpdate")
        .Property<&ReuseTable::CacheRectTransform>()
        .Method<&ReuseTable::AddItemUpdateListener>()
        .Method<&ReuseTable::RemoveItemUpdateListener>()
        .Method<&ReuseTable::SetNormalized>()
        .Method<&ReuseTable::RefreshAllItem>()
        .Method<&ReuseTable::UpdateItem>()
        .Method<&ReuseTable::GetItem>();
}

void ScrollUtil::SetNormalized(engine::ScrollView& view, float horizontal, float vertical) {
    // A second call during the two frames replaces the goal and starts the count again, without
    // another helper.
    auto& util = view.Owner().GetOrAdd<ScrollUtil>();
    util.m_view = view;
    util.m_position = {horizontal, vertical};
    util.m_frames = 0;
}

void ScrollUtil::SetHorizontalNormalized(engine::ScrollView& view, float value) {
    // The other axis is held where it is now.
    SetNormalized(view, value, view.NormalizedPosition().y);
}

void ScrollUtil::SetVerticalNormalized(engine::ScrollView& view, float value) {
    SetNormalized(view, view.NormalizedPosition().x, value);
}

void ScrollUtil::FrameStep() {
    m_view->StopMovement();
    m_view->SetNormalizedPosition(m_position);
    // Must stay last, as the component is gone afterwards.
    if (++m_frames == 2) engine::DestroyNow(*this);
}

void ScrollUtil::Describe(engine::TypeBuilder<ScrollUtil>& type) {
    type.Method<&ScrollUtil::SetNormalized>()
        .Method<&ScrollUtil::SetHorizontalNormalized>()
        .Method<&ScrollUtil::SetVerticalNormalized>();
}

}  // namespace Orvex
