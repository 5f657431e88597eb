#pragma once

#include <string>
#include <vector>

#include "engine/core/SceneObject.h"

namespace Orvex {

/// The canvas under which a kind of widgets hangs: made at first use and kept through all scenes. Null while its
/// template is missing.
engine::Node* HudRoot(engine::Ref<engine::SceneObject>& root, const std::string& path);

/// The part of a WidgetPool that is the same for all widgets.
class WidgetPoolBase {
protected:
    explicit WidgetPoolBase(std::string path) : m_path(std::move(path)) {}

    engine::SceneObject* TakeObject(engine::Node* parent);
    void ReturnObject(engine::SceneObject& object);

private:
    std::string m_path;
    std::vector<engine::Ref<engine::SceneObject>> m_idle;  // the last one back goes first
};

/// Widgets that come and go over the world, out of one template. Who returns one ends all that was set off in it.
///
///     WidgetPool<FlyText> texts{"UI/Prefabs/FlyText/FlyText_Crit"};
///     if (FlyText* text = texts.Take(UiUtil::GetFlyRoot())) ...
template <class T>
class WidgetPool : WidgetPoolBase {
public:
    explicit WidgetPool(std::string path) : WidgetPoolBase(std::move(path)) {}

    /// Active, below the parent, and as its last user left it. Null without a parent or a template.
    T* Take(engine::Node* parent) {
        engine::SceneObject* object = TakeObject(parent);
        if (!object) return nullptr;
        T& widget = object->GetOrAdd<T>();
        m_used.emplace_back(widget);
        return &widget;
    }
    /// Nothing for one that is back already.
    void Return(T& widget) {
        if (std::erase(m_used, &widget)) ReturnObject(widget.Owner());
    }
    void ReturnAll() {
        ReturnIf([](T&) { return true; });
    }
    /// Each one that is in use is asked, in the order in which they were taken.
    template <class F>
    void ReturnIf(F isOver) {
        for (size_t i = 0; i < m_used.size();) {
            const engine::Ref<T> widget = m_used[i];
            if (!widget)
                m_used.erase(m_used.begin() + static_cast<std::ptrdiff_t>(i));
            else if (isOver(*widget))
                Return(*widget);
            else
                ++i;
        }
    }
    const std::vector<engine::Ref<T>>& Used() const { return m_used; }

private:
    std::vector<engine::Ref<T>> m_used;
};

}  // namespace Orvex
