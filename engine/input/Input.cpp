/*
 * Turns the window's raw events into touches, pointer, buttons, keys and typed text that can be
 * read frame by frame. The static functions work on the Input module of the current World: the
 * Feed functions change it, the getters read it, and EndFrame, run as a step of Stage::End, drops
 * what belonged to the frame. Fingers and the mouse's first button share Apply, which parks events
 * in m_waiting when a device has a phase to show first; EndFrame plays them again. A key pressed
 * while typing is on goes to the queue m_typed, otherwise to the game's flags through Change.
 */
#include "engine/input/Input.h"

#include <algorithm>

#include "engine/core/Describe.h"

namespace engine {

namespace {

constexpr int64_t mouseDevice = INT64_MIN;
constexpr double longestDelay = 1;  // seconds, of a text that an input method sends after its end

bool IsOver(const Touch& touch) { return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled; }

}  // namespace

Input::Input(World& world) {
    world.AddStep(Stage::End, "input", [this](float) { EndFrame(); });
}

Input& Input::Get() { return World::Current().Module<Input>(); }

const std::vector<Touch>& Input::Touches() { return Get().m_touches; }

// The key is used as an index into m_keys without a check, so it has to be below Key::Count.
bool Input::KeyDown(Key key) { return Get().m_keys[static_cast<size_t>(key)] & Down; }
bool Input::KeyHeld(Key key) { return Get().m_keys[static_cast<size_t>(key)] & Held; }
bool Input::KeyUp(Key key) { return Get().m_keys[static_cast<size_t>(key)] & Up; }
bool Input::KeyTyped(Key key) { return Get().m_keys[static_cast<size_t>(key)] & (Down | Repeated); }

void Input::SetTyping(bool on) { Get().m_textInput.on = on; }
bool Input::IsTyping() { return Get().m_textInput.on; }
// Leaves an empty queue, so a second caller in the same frame gets only what was fed in between.
// EndFrame drops what nobody took.
std::vector<Typed> Input::TakeTyped() { return std::exchange(Get().m_typed, {}); }
bool Input::IsShiftDown() { return Get().m_keys[static_cast<size_t>(Key::Shift)] & (Held | InField); }

void Input::EndComposition(std::string text) {
    Get().NoteEnded(std::move(text));
    // The count makes m_textInput differ from an earlier copy even when the field and its place
    // stay the same.
    ++Get().m_textInput.endedCompositions;
}

void Input::NoteEnded(std::string composition) {
    m_ended = std::move(composition);
    m_endedAt = World::Current().time.real;
    m_composition.clear();
}

void Input::SetTypingPlace(Rect place) { Get().m_textInput.place = place; }
const Input::TextInput& Input::CurrentTextInput() { return Get().m_textInput; }

Vec2 Input::Pointer() { return Get().m_pointer; }
bool Input::ButtonDown(int button) { return Get().ButtonState(button) & Down; }
bool Input::ButtonHeld(int button) { return Get().ButtonState(button) & Held; }
bool Input::ButtonUp(int button) { return Get().ButtonState(button) & Up; }
float Input::Wheel() { return Get().m_wheel; }

uint8_t Input::ButtonState(int button) const {
    return button >= 0 && button < 3 ? m_buttons[static_cast<size_t>(button)] : 0;
}

void Input::SetCursor(AssetPtr<Asset> image, Vec2 hotSpot) {
    Cursor& cursor = Get().m_cursor;
    cursor = {std::move(image), hotSpot, cursor.changes + 1};
}
const Input::Cursor& Input::CurrentCursor() { return Get().m_cursor; }

// From rest, a press gives Down | Held = 3, a repeat in the same frame adds Repeated = 11, and the
// release leaves 13: down and up in one frame, no longer held. A release without Held does
// nothing, so Up never comes without a press.
void Input::Change(uint8_t& state, bool down) {
    if (down)
        state |= state & Held ? Repeated : Down | Held;
    else if (state & Held)
        state = static_cast<uint8_t>((state & ~Held) | Up);
}

void Input::FeedTouch(int64_t device, TouchPhase phase, Vec2 position) { Get().Apply({device, phase, position}); }

void Input::FeedMouse(Vec2 position) {
    Input& input = Get();
    input.m_pointer = position;
    input.Apply({mouseDevice, TouchPhase::Moved, position});
}

void Input::FeedButton(int button, bool down) {
    Input& input = Get();
    // The first button is a touch: its flag is set by Apply, and only if that touch is finger 0.
    // The others have no phases, so their press and release can fall into one frame.
    if (button == 0)
        input.Apply({mouseDevice, down ? TouchPhase::Began : TouchPhase::Ended, input.m_pointer});
    else if (button > 0 && button < 3)
        Change(input.m_buttons[static_cast<size_t>(button)], down);
}

void Input::FeedWheel(float steps) { Get().m_wheel += steps; }

void Input::FeedKey(Key key, bool down) {
    if (key <= Key::None || key >= Key::Count) return;
    Input& input = Get();
    uint8_t& state = input.m_keys[static_cast<size_t>(key)];
    bool typing = IsTyping(), gameHolds = state & Held;
    // InField and Held exclude each other: whoever gets the press keeps the key until its release,
    // even if typing is switched on or off meanwhile.
    if (down && typing && !gameHolds) state |= InField;
    input.m_skipText = down && typing && gameHolds;
    if (!(state & InField)) return Change(state, down);
    if (!down) {
        state &= static_cast<uint8_t>(~InField);
    } else if (typing) {
        // The input method takes the keys that it composes with. One that reaches us ends the composition, whose text
        // comes only later.
        bool isModifier = key == Key::Shift || key == Key::Control || key == Key::Alt;
        if (!input.m_composition.empty() && !isModifier) {
            // The text is queued ahead of the key, so that a key such as a cursor movement acts on
            // the finished text.
            input.m_typed.push_back({.kind = Typed::Kind::Text, .text = input.m_composition});
            input.NoteEnded(std::move(input.m_composition));
        }
        bool control = input.m_keys[static_cast<size_t>(Key::Control)] & (Held | InField);
        input.m_typed.push_back({Typed::Kind::Key, key, IsShiftDown(), control, {}});
    }
}

void Input::FeedText(std::string_view text) {
    Input& input = Get();
    if (!IsTyping() || input.m_skipText) return;
    if (!input.m_ended.empty() && text == input.m_ended) {
        // Cleared before the time is looked at, so one ending swallows one text at most. With an
        // end at 10.0 seconds, the same text at 10.4 is dropped and at 11.5 is typed.
        input.m_ended.clear();
        if (World::Current().time.real - input.m_endedAt < longestDelay) return;
    }
    input.m_composition.clear();
    input.m_typed.push_back({.kind = Typed::Kind::Text, .text = std::string(text)});
}

void Input::FeedComposition(std::string_view text) {
    Input& input = Get();
    if (!IsTyping()) return;
    // A new composition means that the old text is no longer awaited. An empty one leaves m_ended
    // alone, as the late text may still follow it.
    if (!text.empty()) input.m_ended.clear();
    input.m_composition = text;
    input.m_typed.push_back({.kind = Typed::Kind::Composition, .text = std::string(text)});
}

void Input::ReleaseAll() {
    Input& input = Get();
    // Apply doesn't add or remove touches for a cancellation, so the indices hold. A finger that
    // came down in this frame has its cancellation parked for the next.
    for (size_t i = 0, count = input.m_touches.size(); i < count; ++i)
        input.Apply({input.m_devices[i], TouchPhase::Cancelled, input.m_touches[i].position});
    for (uint8_t& key : input.m_keys) {
        Change(key, false);
        // Change does nothing for a key of the text field, as it lacks Held; its mark is taken
        // away here, without an Up for the game.
        key &= static_cast<uint8_t>(~InField);
    }
    for (int button : {1, 2}) FeedButton(button, false);
}

void Input::Apply(const TouchEvent& event) {
    auto index = static_cast<size_t>(std::find(m_devices.begin(), m_devices.end(), event.device) - m_devices.begin());
    Touch* touch = index < m_touches.size() ? &m_touches[index] : nullptr;
    bool begins = event.phase == TouchPhase::Began;
    bool waits = std::any_of(m_waiting.begin(), m_waiting.end(), [&](auto& w) { return w.device == event.device; });
    // Moves of the mouse with no button down end here; FeedMouse has set the pointer already.
    if (!touch && !begins && !waits) return;
    if (touch && begins && !waits && touch->phase != TouchPhase::Began && !IsOver(*touch))
        Apply({event.device, TouchPhase::Ended, touch->position});  // the device has lost its end
    // A frame shows one phase of a finger: a tap that came and went within one frame lasts two.
    if (waits || (touch && (begins || touch->phase == TouchPhase::Began))) {
        // Once one event of a device waits, its later ones queue behind it, or an end could
        // overtake its beginning.
        m_waiting.push_back(event);
        return;
    }
    if (begins) {
        // An ended touch keeps its number until EndFrame removes it. With 0 and 2 in use, the next
        // finger becomes 1.
        int finger = 0;
        while (std::any_of(m_touches.begin(), m_touches.end(), [&](auto& t) { return t.finger == finger; })) ++finger;
        m_devices.push_back(event.device);
        touch = &m_touches.emplace_back(finger, event.position, Vec2(0), TouchPhase::Began);
    } else {
        if (IsOver(*touch) || (event.phase == TouchPhase::Moved && event.position == touch->position)) return;
        // Several moves add up: from x = 10 to 13 and then 18 gives a delta of 8 for the frame.
        touch->delta += event.position - touch->position;
        touch->position = event.position;
        touch->phase = event.phase;
    }
    if (touch->finger != 0) return;
    m_pointer = touch->position;
    if (begins || IsOver(*touch)) Change(m_buttons[0], begins);
}

void Input::EndFrame() {
    // Runs backwards because erasing shifts the later elements, and erases from both vectors,
    // whose indices must match.
    for (size_t i = m_touches.size(); i-- > 0;) {
        if (IsOver(m_touches[i])) {
            m_touches.erase(m_touches.begin() + static_cast<ptrdiff_t>(i));
            m_devices.erase(m_devices.begin() + static_cast<ptrdiff_t>(i));
        } else {
            m_touches[i].delta = Vec2(0);
            m_touches[i].phase = TouchPhase::Resting;
        }
    }
    for (uint8_t& key : m_keys) key &= Held | InField;
    for (uint8_t& button : m_buttons) button &= Held;
    m_wheel = 0;
    m_typed.clear();
    // Comes last, so that the replayed phases survive into the next frame. The list is moved out
    // first because Apply may put events back into m_waiting.
    for (const TouchEvent& event : std::exchange(m_waiting, {})) Apply(event);
}

void Touch::Describe(TypeBuilder<Touch>& type) {
    type.Property<&Touch::finger>()
        .Property<&Touch::position>()
        .Property<&Touch::delta>()
        .Property<&Touch::phase>()
        .Constants<TouchPhase>();
}

void Input::Describe(TypeBuilder<Input>& type) {
    type.Property<&Input::Touches>("touches")
        .Property<&Input::Pointer>("pointer")
        .Method<&Input::ButtonDown>()
        .Method<&Input::ButtonHeld>()
        .Method<&Input::ButtonUp>();
}

}  // namespace engine
