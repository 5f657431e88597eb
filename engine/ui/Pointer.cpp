/*
 * Turns the touches, the mouse and the arrow keys of a frame into calls on listener components.
 * For each touch, Update first finds what lies under it, then presses or drags, then releases; the
 * mouse and the selected object follow. An event goes to the nearest object at or above the hit
 * that takes its kind, which TakerOf finds. Press settles who gets the up, the click and the drag,
 * and Drag and Release work from that choice. Listeners may change the scene while they are
 * called, so objects are held as Ref and tested again.
 */
#include "engine/ui/Pointer.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/core/SceneObject.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Ui.h"

namespace engine {

namespace {

// The listeners are gathered before the first call, because a call may add or remove components of
// the object. Those that are gone by their turn are skipped.
template <class Call>
void ForListeners(SceneObject& object, uint32_t kind, Call&& call) {
    std::vector<Ref<Component>> listeners;
    for (Component* component : object.Components())
        if (auto* listener = dynamic_cast<PointerListener*>(component))
            if (component->IsActiveAndEnabled() && listener->TakenEvents() & kind) listeners.push_back(component);
    for (auto& component : listeners)
        if (component) call(*component, dynamic_cast<PointerListener&>(*component));
}

/// The object or the nearest above it that takes the kind of event.
SceneObject* TakerOf(SceneObject* object, uint32_t kind) {
    for (Node* node = object ? &object->GetNode() : nullptr; node; node = node->Parent()) {
        bool takes = false;
        // Asks through the same filter that Send uses, so an object whose listeners are all
        // disabled is passed over and the search goes on above it.
        ForListeners(node->Owner(), kind, [&](Component&, PointerListener&) { takes = true; });
        if (takes) return &node->Owner();
    }
    return nullptr;
}

// An empty object is let through without effect, so callers needn't test for a taker. The kind has
// to be the one that the hook belongs to, as it picks the listeners.
template <class Event>
void Send(const Ref<SceneObject>& object, uint32_t kind, const char* name, void (PointerListener::*hook)(const Event&),
          const Event& event) {
    if (!object) return;
    ForListeners(*object, kind, [&](Component& component, PointerListener& listener) {
        World::Guarded(World::Hook{component, name}, [&] { (listener.*hook)(event); });
    });
}

void Tell(const Ref<SceneObject>& object, const char* name, void (PointerListener::*hook)()) {
    if (!object) return;
    ForListeners(*object, PointerListener::Selection, [&](Component& component, PointerListener& listener) {
        World::Guarded(World::Hook{component, name}, [&] { (listener.*hook)(); });
    });
}

}  // namespace

// Press sets pressed, clicked and dragged, and Release clears them. The record itself stays for
// the finger's next touch.
struct Pointers::Pointer {
    PointerEvent event;
    bool down = false;
    Ref<SceneObject> pressed;  // took the press, or would take the click
    Ref<SceneObject> clicked;  // would take the click
    Ref<SceneObject> dragged;
    std::vector<Ref<SceneObject>> entered;  // the hit object and all above it
};

Pointers::Pointers(World& world) {
    world.Module<Input>();
    world.Module<Ui>();
    world.AddStep(Stage::Input, "pointers", [this](float) { Update(); });
}

// Defined here because destroying the unique_ptrs needs the complete Pointer type, which the
// header only declares.
Pointers::~Pointers() = default;

std::vector<PointerHit> Pointers::HitsAt(Vec2 screenPoint) { return Ui::Current().HitsAt(screenPoint); }

bool Pointers::IsOverUi(int finger) {
    // The hit is the one found when the finger was last moved; nothing is looked up anew.
    for (auto& pointer : Get().m_pointers)
        if (pointer->event.finger == finger && pointer->down) return static_cast<bool>(pointer->event.hit);
    return false;
}

bool Pointers::IsPointerOverUi() { return !HitsAt(Input::Pointer()).empty(); }

SceneObject* Pointers::Selected() { return Get().m_selected.Get(); }

// The new object is stored before anyone is told, so a listener may call Select itself. If A's
// OnDeselect selects C while B is being selected, C stays selected, and B gets no OnSelect
// afterwards.
void Pointers::Select(SceneObject* object) {
    Ref<SceneObject>& selected = Get().m_selected;
    if (selected == object) return;
    Ref<SceneObject> last = std::exchange(selected, object);
    Tell(last, "OnDeselect", &PointerListener::OnDeselect);
    if (object && selected == object) Tell(selected, "OnSelect", &PointerListener::OnSelect);
}

Pointers::Pointer& Pointers::Find(int finger) {
    for (auto& pointer : m_pointers)
        if (pointer->event.finger == finger) return *pointer;
    // Each record has its own allocation, so references to it hold when the vector grows.
    m_pointers.push_back(std::make_unique<Pointer>());
    m_pointers.back()->event.finger = finger;
    return *m_pointers.back();
}

void Pointers::Update() {
    for (const Touch& touch : std::vector(Input::Touches())) {
        Pointer& pointer = Find(touch.finger);
        bool ends = touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
        // A finger that is already down when the UI comes to life counts from its next press on.
        if (touch.phase != TouchPhase::Began && !pointer.down) continue;
        // Comes before Press, which takes the position and the hit of this frame as those of the
        // press.
        MoveTo(pointer, touch.position);
        pointer.event.delta = touch.delta;
        // A finger that goes up with a last movement still drags first, so the release comes after
        // the final OnDrag.
        if (touch.phase == TouchPhase::Began)
            Press(pointer);
        else if (touch.delta != Vec2(0))
            Drag(pointer);
        if (ends) Release(pointer, touch.phase == TouchPhase::Cancelled);
    }
    UpdateMouse();
    UpdateSelected();
}

void Pointers::UpdateMouse() {
    Vec2 mouse = Input::Pointer();
    // The position is stored in each frame, also while fingers are down, so what the mouse did
    // meanwhile isn't taken for a move once they are up.
    bool moved = mouse != std::exchange(m_mouse, mouse);
    if (float wheel = Input::Wheel(); wheel != 0) {
        PointerEvent event;
        event.position = mouse;
        event.wheel = wheel;
        auto hits = HitsAt(mouse);
        if (!hits.empty()) event.hit = hits.front().object;
        SceneObject* taker = TakerOf(event.hit.Get(), PointerListener::Wheel);
        if (taker) Send(*taker, PointerListener::Wheel, "OnScroll", &PointerListener::OnScroll, event);
    }
    // A lifted finger leaves nothing behind that could be over the UI; a mouse shows itself by moving.
    if (Input::Touches().empty() && moved) {
        // The mouse shares the record of finger 0. From here it causes only enter and exit.
        Pointer& pointer = Find(0);
        pointer.event.delta = Vec2(0);
        MoveTo(pointer, mouse);
    }
}

void Pointers::UpdateSelected() {
    if (!m_selected) return;
    // A hidden panel stays active.
    if (!m_selected->IsActiveInTree() || m_selected->layer == LayerIndex("outui")) return Select(nullptr);
    // This call may end the selection. The move below then goes nowhere, since Send ignores an
    // empty object.
    Tell(m_selected, "OnUpdateSelected", &PointerListener::OnUpdateSelected);
    // Opposite arrows cancel out: left and right together give 0, and without up or down no move
    // is sent.
    Vec2 way(Input::KeyTyped(Key::Right) - Input::KeyTyped(Key::Left),
             Input::KeyTyped(Key::Up) - Input::KeyTyped(Key::Down));
    if (way != Vec2(0))
        Send(m_selected, PointerListener::Selection, "OnMove", &PointerListener::OnMove, AxisEvent{way});
}

void Pointers::MoveTo(Pointer& pointer, Vec2 position) {
    pointer.event.position = position;
    auto hits = HitsAt(position);
    pointer.event.hit = hits.empty() ? nullptr : hits.front().object;
    // Follows the hit until the press and then stays, so a drag keeps the camera it began with
    // even over other objects.
    if (!pointer.down) pointer.event.pressCamera = hits.empty() ? nullptr : hits.front().camera;
    Enter(pointer, pointer.event.hit.Get());
}

void Pointers::Enter(Pointer& pointer, SceneObject* object) {
    if (!pointer.entered.empty() && object && pointer.entered.front() == object) return;
    std::vector<Ref<SceneObject>> entered;
    for (Node* node = object ? &object->GetNode() : nullptr; node; node = node->Parent())
        entered.push_back(node->Owner());
    // Parents shared by the old and the new hit hear nothing: from button A to button B in the
    // same panel, A gets the exit, B the enter, and the panel neither. Exits go out before enters.
    auto last = std::exchange(pointer.entered, entered);
    auto isIn = [](const std::vector<Ref<SceneObject>>& list, const Ref<SceneObject>& entry) {
        return std::find(list.begin(), list.end(), entry) != list.end();
    };
    for (auto& left : last)
        if (!isIn(entered, left))
            Send(left, PointerListener::Over, "OnPointerExit", &PointerListener::OnPointerExit, pointer.event);
    for (auto& reached : entered)
        if (!isIn(last, reached))
            Send(reached, PointerListener::Over, "OnPointerEnter", &PointerListener::OnPointerEnter, pointer.event);
}

void Pointers::Press(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    pointer.down = true;
    event.pressPosition = event.position;
    event.pressHit = event.hit;
    event.dragging = false;
    SceneObject* hit = event.hit.Get();
    Select(TakerOf(hit, PointerListener::Selection));
    // Read again, since the listeners told by Select may have destroyed the object.
    hit = event.hit.Get();
    pointer.clicked = TakerOf(hit, PointerListener::Click);
    pointer.pressed = TakerOf(hit, PointerListener::Down);
    pointer.dragged = TakerOf(hit, PointerListener::Drag);
    // Matters to Drag: an object that takes clicks and drags but not Down counts as pressed, and
    // so keeps its click when it is dragged itself.
    if (!pointer.pressed) pointer.pressed = pointer.clicked;
    Send(pointer.pressed, PointerListener::Down, "OnPointerDown", &PointerListener::OnPointerDown, event);
    Send(pointer.dragged, PointerListener::Drag, "OnDragPress", &PointerListener::OnDragPress, event);
}

void Pointers::Drag(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    if (!pointer.dragged) return;
    if (!event.dragging) {
        const Canvas* canvas = pointer.dragged->GetInParents<Canvas>();
        // With a dragDistance of 10 and a canvas scale of 2, the drag begins at 20 pixels.
        float pixels = dragDistance * (canvas ? canvas->ScaleFactor() : 1);
        if (glm::distance(event.position, event.pressPosition) < pixels) return;
        event.dragging = true;
        // When a list is dragged by a button in it, the button gets its up now and is forgotten,
        // so Release sends it neither a second up nor a click.
        if (pointer.pressed != pointer.dragged) {
            Send(pointer.pressed, PointerListener::Down, "OnPointerUp", &PointerListener::OnPointerUp, event);
            pointer.pressed = pointer.clicked = nullptr;
        }
        Send(pointer.dragged, PointerListener::Drag, "OnBeginDrag", &PointerListener::OnBeginDrag, event);
    }
    Send(pointer.dragged, PointerListener::Drag, "OnDrag", &PointerListener::OnDrag, event);
}

void Pointers::Release(Pointer& pointer, bool cancelled) {
    PointerEvent& event = pointer.event;
    // A cancelled touch still sends the up and the end of a drag, but no click or drop. Otherwise
    // the click needs the same taker at press and release: down on a button's label and up on its
    // icon is a click on the button.
    SceneObject* click = cancelled ? nullptr : TakerOf(event.hit.Get(), PointerListener::Click);
    Ref<SceneObject> clicked = click && pointer.clicked == click ? click : nullptr;
    Send(pointer.pressed, PointerListener::Down, "OnPointerUp", &PointerListener::OnPointerUp, event);
    Send(clicked, PointerListener::Click, "OnPointerClick", &PointerListener::OnPointerClick, event);
    if (event.dragging) {
        SceneObject* drop = cancelled ? nullptr : TakerOf(event.hit.Get(), PointerListener::Drop);
        if (drop) Send(*drop, PointerListener::Drop, "OnDrop", &PointerListener::OnDrop, event);
        Send(pointer.dragged, PointerListener::Drag, "OnEndDrag", &PointerListener::OnEndDrag, event);
    }
    event.dragging = pointer.down = false;
    pointer.pressed = pointer.clicked = pointer.dragged = nullptr;
    Enter(pointer, nullptr);
}

void PointerEvent::Describe(TypeBuilder<PointerEvent>& type) {
    type.Property<&PointerEvent::finger>()
        .Property<&PointerEvent::position>()
        .Property<&PointerEvent::delta>()
        .Property<&PointerEvent::hit>()
        .Property<&PointerEvent::pressPosition>()
        .Property<&PointerEvent::pressHit>()
        .Property<&PointerEvent::pressCamera>()
        .Property<&PointerEvent::dragging>()
        .Property<&PointerEvent::wheel>();
}

void AxisEvent::Describe(TypeBuilder<AxisEvent>& type) { type.Property<&AxisEvent::direction>(); }

void Pointers::Describe(TypeBuilder<Pointers>& type) {
    type.Method<&Pointers::IsOverUi>()
        .Method<&Pointers::IsPointerOverUi>()
        .Property<&Pointers::Selected>("selected")
        .Method<&Pointers::Select>();
}

}  // namespace engine
