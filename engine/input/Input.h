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

/// Touches, mouse and keys as they stand in this frame. What is fed between frames or in the stage of input counts for
/// the whole frame, and changes of one frame are gone in the next.
class Input final : public WorldModule {
public:
    explicit Input(World& world);

    /// In the order in which the fingers came down.
    static const std::vector<Touch>& Touches();

    /// Went down in this frame.
    static bool KeyDown(Key key);
    static bool KeyHeld(Key key);
    static bool KeyUp(Key key);
    /// Went down in this frame or repeats because it is held, as in a text field.
    static bool KeyTyped(Key key);
    /// UTF-8.
    static const std::string& TypedText();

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
    /// The window lost the user's attention: touches are cancelled, keys and buttons come up.
    static void ReleaseAll();

    static void Describe(TypeBuilder<Input>& type);

private:
    enum Flag : uint8_t { Down = 1, Held = 2, Up = 4, Repeated = 8 };
    struct TouchEvent {
        int64_t device;
        TouchPhase phase;
        Vec2 position;
    };

    static Input& Get();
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
    std::string m_text;
    Cursor m_cursor;
};

}  // namespace engine
