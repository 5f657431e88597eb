#pragma once

#include <algorithm>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/ui/ScrollView.h"

namespace Orvex {

enum class ScrollDirection { Horizontal, Vertical };

/// On the content of a scroll view: shows any number of items with no more objects than can be seen at once, in one row
/// or column or in several.
class ReuseTable final : public engine::Component {
public:
    /// What each item is a copy of. It may lie in the content itself, and is switched off.
    engine::Ref<engine::SceneObject> m_ItemPrefab;
    engine::Ref<engine::ScrollView> m_ScrollView;
    ScrollDirection m_Direction = ScrollDirection::Horizontal;
    float m_Space = 0;      // before the first row and behind the last
    int m_BasicNumber = 1;  // items in a row, or in a column of a horizontal table
    engine::Vec2 m_CellSize{50};

    /// Told the index of an item, from 0, and the object that shows it from now on.
    engine::Listeners<void(int, engine::RectNode*)> OnItemUpdate;

    int Count() const { return m_Count; }
    /// Shows all anew from the start, also when the number is the same.
    void SetCount(int count);
    /// 1 is the upper end of a vertical table, 0 the left end of a horizontal one.
    void SetNormalized(float value);
    /// Tells of all items that are shown.
    void RefreshAllItem();
    void UpdateItem(int index);
    /// None for an item that isn't shown.
    engine::RectNode* GetItem(int index) const;
    engine::RectNode* CacheRectTransform() const;

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<ReuseTable>& type);

private:
    using Update = engine::Delegate<void(int, engine::RectNode*)>;

    void AddItemUpdateListener(const Update& call) { OnItemUpdate.Add(call); }
    void RemoveItemUpdateListener(const Update& call) { OnItemUpdate.Remove(call); }
    engine::Listeners<void(int, engine::RectNode*)> ItemUpdates() const { return OnItemUpdate; }

    int Axis() const { return m_Direction == ScrollDirection::Vertical; }
    float Pitch() const { return std::max(m_CellSize[Axis()], 1.0f); }
    int PerRow() const { return std::max(m_BasicNumber, 1); }
    int RowCount() const { return (m_Count + PerRow() - 1) / PerRow(); }
    engine::Vec2 GetPosition(int index) const;
    void MakeItems();
    void OnScrolled(engine::Vec2);
    /// The first item of the foremost row in sight.
    int FindFirst() const;
    void ShowItem(int index);

    int m_Count = 0;
    int m_FirstIndex = 0;  // the objects show this item and those after it
    /// Each shows the items whose number leaves its own, divided by how many there are.
    std::vector<engine::Ref<engine::RectNode>> m_CellItems;
};

/// Holds a scroll view at a place for two frames, until its content has its final size.
class ScrollUtil final : public engine::Component {
public:
    /// From 0 to 1, with 1 at the right and at the top.
    static void SetNormalized(engine::ScrollView& view, float horizontal, float vertical);
    static void SetHorizontalNormalized(engine::ScrollView& view, float value);
    static void SetVerticalNormalized(engine::ScrollView& view, float value);

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<ScrollUtil>& type);

private:
    engine::Ref<engine::ScrollView> m_view;
    engine::Vec2 m_position{0};
    int m_frames = 0;
};

}  // namespace Orvex
