#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/World.h"
#include "engine/input/Key.h"
#include "engine/resource/Asset.h"

namespace engine {

enum class TouchPhase { Began, Moved, Resting, Ended, Cancelled };

/// A finger on the screen. The mouse with its first button down counts as one.
struct Touch {
    int finger = 0;    // the lowest number that was free when it came down
    Vec2 position{0};  // pixels from the lower left corner
    Vec2 delta{0};     // since the last frame
    TouchPhase phase = TouchPhase::Began;

    static void Describe(TypeBuilder<Touch>& type);
};

/// One step of what is typed into a text field.
struct Typed {
    /// A key, a finished text, or what an input method has put together so far: nothing when it gave that up.
    enum class Kind { Key, Text, Composition };

    Kind kind = Kind::Key;
    Key key = Key::None;
    bool shift = false, control = false;  // held with the key
    std::string text;                     // UTF-8
};

/// Touches, mouse and keys as they stand in this frame. What is fed between frames or in the stage of input counts for
/// the whole frame, and changes of one frame are gone in the next. A key belongs to the game or to a text field, from
/// its press to its release.
class Input final : public WorldModule {
public:
    explicit Input(World& world);

    /// In the order in which the fingers came down.
    static const std::vector<Touch>& Touches();

    /// Went down in this frame.
    static bool KeyDown(Key key);
    static bool KeyHeld(Key key);
    static bool KeyUp(Key key);
    /// Went down in this frame or repeats because it is held.
    static bool KeyTyped(Key key);

    /// While a text field is selected: keys go there from now on.
    static void SetTyping(bool on);
    static bool IsTyping();
    /// What was typed since the last call, in its order.
    static std::vector<Typed> TakeTyped();
    /// Whoever has the key.
    static bool IsShiftDown();
    /// The field took the text as it stands, so the input method begins anew.
    static void EndComposition(std::string text);
    /// Where the text is typed, in pixels from the lower left corner: there the input method shows its choices.
    static void SetTypingPlace(Rect place);
    struct TextInput {
        bool on = false;
        Rect place;
        int endedCompositions = 0;
        bool operator==(const TextInput&) const = default;
    };
    static const TextInput& CurrentTextInput();

    /// The mouse or, where fingers touch, the first of them.
    static Vec2 Pointer();
    /// 0 is the first button and the first finger, 1 the second, 2 the middle one.
    static bool ButtonDown(int button);
    static bool ButtonHeld(int button);
    static bool ButtonUp(int button);
    /// Steps of the mouse wheel in this frame, positive away from the user.
    static float Wheel();

    /// The pointer's image; none for the system's own. The hot spot is counted from the image's upper left corner.
    static void SetCursor(AssetPtr<Asset> image, Vec2 hotSpot = {0, 0});
    struct Cursor {
        AssetPtr<Asset> image;
        Vec2 hotSpot{0};
        int changes = 0;  // grows with each SetCursor
    };
    static const Cursor& CurrentCursor();

    // For the window's event pump and for tests. `device` tells the fingers of the device apart, by any numbers.
    static void FeedTouch(int64_t device, TouchPhase phase, Vec2 position);
    static void FeedMouse(Vec2 position);
    static void FeedButton(int button, bool down);
    static void FeedWheel(float steps);
    static void FeedKey(Key key, bool down);
    static void FeedText(std::string_view text);
    static void FeedComposition(std::string_view text);
    /// The window lost the user's attention: touches are cancelled, keys and buttons come up.
    static void ReleaseAll();

    static void Describe(TypeBuilder<Input>& type);

private:
    enum Flag : uint8_t { Down = 1, Held = 2, Up = 4, Repeated = 8, InField = 16 };
    struct TouchEvent {
        int64_t device;
        TouchPhase phase;
        Vec2 position;
    };

    static Input& Get();
    void NoteEnded(std::string composition);
    static void Change(uint8_t& state, bool down);
    uint8_t ButtonState(int button) const;
    void Apply(const TouchEvent& event);
    void EndFrame();

    std::vector<Touch> m_touches;
    std::vector<int64_t> m_devices;     // of the touches, by index
    std::vector<TouchEvent> m_waiting;  // for the next frame: one phase a frame
    Vec2 m_pointer{0};
    uint8_t m_keys[static_cast<size_t>(Key::Count)] = {};
    uint8_t m_buttons[3] = {};
    float m_wheel = 0;
    std::vector<Typed> m_typed;
    TextInput m_textInput;
    std::string m_composition;  // of the input method, as last fed
    // One that the field has taken already: the input method may still send it.
    std::string m_ended;
    double m_endedAt = 0;
    bool m_skipText = false;  // a key that the game holds repeats its character
    Cursor m_cursor;
};

}  // namespace engine
