#pragma once

#include <memory>
#include <vector>

#include "engine/core/World.h"
#include "engine/math/Math.h"
#include "engine/ui/CanvasContent.h"

namespace engine {

/// A finger, or the mouse, over the UI. Positions are pixels from the screen's lower left corner.
struct PointerEvent {
    int finger = 0;
    Vec2 position{0};
    Vec2 delta{0};         // since the last frame
    Ref<SceneObject> hit;  // the foremost object under the pointer
    // Where and on what it came down; no camera on the screen itself.
    Vec2 pressPosition{0};
    Ref<SceneObject> pressHit;
    Ref<Camera> pressCamera;
    bool dragging = false;
    float wheel = 0;

    static void Describe(TypeBuilder<PointerEvent>& type);
};

/// An arrow key, with the selected object.
struct AxisEvent {
    Vec2 direction{0};

    static void Describe(TypeBuilder<AxisEvent>& type);
};

/// A component that also derives from this hears of the pointers that meet its object, or an object below that doesn't
/// take that kind of event.
class PointerListener {
public:
    enum Kind : uint32_t {
        Down = 1,  // and up, wherever the pointer then is
        Over = 2,  // enter and exit
        Click = 4,
        Drag = 8,  // from the press on that may become one, to the end
        Drop = 16,
        Wheel = 32,
        Selection = 64,  // select, deselect, update-selected and move
        All = 127
    };

    virtual ~PointerListener() = default;
    /// The kinds that it takes.
    virtual uint32_t TakenEvents() const = 0;

    virtual void OnPointerDown(const PointerEvent&) {}
    virtual void OnPointerUp(const PointerEvent&) {}
    virtual void OnPointerEnter(const PointerEvent&) {}
    virtual void OnPointerExit(const PointerEvent&) {}
    /// Down and up on the same object, unless something else was dragged meanwhile.
    virtual void OnPointerClick(const PointerEvent&) {}
    virtual void OnDragPress(const PointerEvent&) {}
    virtual void OnBeginDrag(const PointerEvent&) {}
    /// Each time that the pointer moved.
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnEndDrag(const PointerEvent&) {}
    /// Something was let go over it.
    virtual void OnDrop(const PointerEvent&) {}
    virtual void OnScroll(const PointerEvent&) {}
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    /// Each frame while its object is selected.
    virtual void OnUpdateSelected() {}
    virtual void OnMove(const AxisEvent&) {}
};

/// Takes the events of its object: to derive from. Drags and the wheel pass on to the list that it may lie in, unless
/// the derived class wants them.
class EventTrigger : public Component, public PointerListener {
public:
    uint32_t TakenEvents() const override { return All & ~(Drag | Wheel); }
};

/// Leads the fingers and the mouse to the listeners, in the stage of input.
class Pointers final : public WorldModule {
public:
    explicit Pointers(World& world);
    ~Pointers() override;

    /// The foremost first.
    static std::vector<PointerHit> HitsAt(Vec2 screenPoint);
    /// False for a finger that isn't down.
    static bool IsOverUi(int finger);
    /// For the first finger or, without any, the mouse. Holds also in the frame in which the finger goes up.
    static bool IsPointerOverUi();

    /// The object that keys go to: the last that was pressed and takes such events. Null when there is none.
    static SceneObject* Selected();
    static void Select(SceneObject* object);

    /// A press that moved farther is a drag. In units of the canvas.
    static inline float dragDistance = 10;

    static void Describe(TypeBuilder<Pointers>& type);

private:
    struct Pointer;

    static Pointers& Get() { return World::Current().Module<Pointers>(); }
    void Update();
    void UpdateMouse();
    void UpdateSelected();
    Pointer& Find(int finger);
    void MoveTo(Pointer& pointer, Vec2 position);
    void Press(Pointer& pointer);
    void Drag(Pointer& pointer);
    void Release(Pointer& pointer, bool cancelled);
    void Enter(Pointer& pointer, SceneObject* object);

    std::vector<std::unique_ptr<Pointer>> m_pointers;
    Ref<SceneObject> m_selected;
    Vec2 m_mouse{0};  // where it was when last looked at
};

}  // namespace engine
