/*
 * Connects the game to an SDL window with an OpenGL ES context, or lets it run without one. Open
 * creates the window and the device once and applies new settings on later calls. Pump passes
 * SDL's events on to Input and reports the screen's size, ApplyWishes hands SDL what the game
 * wants of screen, cursor and text input, and Present shows the finished picture. They share the
 * variables below without a lock, so they belong on one thread. SDL counts y from the top and the
 * engine from the bottom, so places are turned over on the way in and out.
 */
#include "engine/render/Window.h"

#define SDL_MAIN_HANDLED
#include <SDL2/SDL.h>
#include <epoxy/gl.h>

#include <cstring>
#include <map>
#include <utility>

#include "engine/core/Log.h"
#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/render/Device.h"

namespace engine::window {

namespace {

SDL_Window* window = nullptr;
bool isHidden = true;
bool wasTried = false;
bool isMinimized = false;
// What SDL was last given. ApplyWishes compares it with the current wishes and calls SDL only
// where they differ.
int appliedScreen = -1, appliedCursor = 0;
Input::TextInput appliedTextInput;
std::string ownClipboard;
SDL_Cursor* cursor = nullptr;

Key KeyOf(SDL_Keycode code) {
    // Keeps the distance from the first key of a run: SDLK_c is 2 after SDLK_a and becomes Key::A
    // + 2. So letters, digits, F1 to F12 and Keypad1 to 9 must stay consecutive in Key. SDL puts
    // the keypad's 0 after its 9, which is why it stands in the table.
    auto from = [code](SDL_Keycode first, Key key) { return static_cast<Key>(static_cast<int>(key) + code - first); };
    if (code >= SDLK_a && code <= SDLK_z) return from(SDLK_a, Key::A);
    if (code >= SDLK_0 && code <= SDLK_9) return from(SDLK_0, Key::Digit0);
    if (code >= SDLK_F1 && code <= SDLK_F12) return from(SDLK_F1, Key::F1);
    if (code >= SDLK_KP_1 && code <= SDLK_KP_9) return from(SDLK_KP_1, Key::Keypad1);
    static const std::map<SDL_Keycode, Key> others{
        {SDLK_ESCAPE, Key::Escape},
        {SDLK_AC_BACK, Key::Back},
        {SDLK_RETURN, Key::Return},
        {SDLK_TAB, Key::Tab},
        {SDLK_SPACE, Key::Space},
        {SDLK_BACKSPACE, Key::Backspace},
        {SDLK_DELETE, Key::Delete},
        {SDLK_LEFT, Key::Left},
        {SDLK_RIGHT, Key::Right},
        {SDLK_UP, Key::Up},
        {SDLK_DOWN, Key::Down},
        {SDLK_HOME, Key::Home},
        {SDLK_END, Key::End},
        {SDLK_PAGEUP, Key::PageUp},
        {SDLK_PAGEDOWN, Key::PageDown},
        {SDLK_LSHIFT, Key::Shift},
        {SDLK_RSHIFT, Key::Shift},
        {SDLK_LCTRL, Key::Control},
        {SDLK_RCTRL, Key::Control},
        {SDLK_LALT, Key::Alt},
        {SDLK_RALT, Key::Alt},
        {SDLK_KP_0, Key::Keypad0},
        {SDLK_KP_PLUS, Key::KeypadPlus},
        {SDLK_KP_MINUS, Key::KeypadMinus},
        {SDLK_KP_MULTIPLY, Key::KeypadMultiply},
        {SDLK_KP_DIVIDE, Key::KeypadDivide},
        {SDLK_KP_ENTER, Key::KeypadEnter},
    };
    auto found = others.find(code);
    return found == others.end() ? Key::None : found->second;
}

/// From the middle of one of the window's points, counted from the upper left, to the picture's pixels, counted from
/// the lower left.
Vec2 ToPicture(int x, int y) {
    // Window points and picture pixels may differ in number. With 400 x 300 points and 800 x 600
    // pixels, the point (0, 0) becomes (1, 599).
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    Vec2 part = (Vec2(x, y) + 0.5f) / Vec2(width, height);
    return Vec2(part.x, 1 - part.y) * Vec2(Application::ScreenWidth(), Application::ScreenHeight());
}

void Minimize(World& world, bool minimized) {
    // A window is also said to be restored from its largest size.
    if (std::exchange(isMinimized, minimized) != minimized) world.Pause(minimized);
}

void Handle(const SDL_Event& event, World& world) {
    switch (event.type) {
        case SDL_QUIT:
            Application::Quit();
            break;
        case SDL_MOUSEMOTION:
            // SDL also makes mouse events out of touches. The finger events below report those
            // already, so they would count twice.
            if (event.motion.which == SDL_TOUCH_MOUSEID) break;
            Input::FeedMouse(ToPicture(event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            if (event.button.which == SDL_TOUCH_MOUSEID) break;
            int button = event.button.button == SDL_BUTTON_LEFT ? 0 : event.button.button == SDL_BUTTON_RIGHT ? 1 : 2;
            // The place goes first, so that the button changes where the click was, even if no
            // motion came before it.
            Input::FeedMouse(ToPicture(event.button.x, event.button.y));
            Input::FeedButton(button, event.type == SDL_MOUSEBUTTONDOWN);
            break;
        }
        case SDL_MOUSEWHEEL:
            Input::FeedWheel(event.wheel.preciseY);
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            TouchPhase phase = event.type == SDL_FINGERDOWN ? TouchPhase::Began
                               : event.type == SDL_FINGERUP ? TouchPhase::Ended
                                                            : TouchPhase::Moved;
            // Fingers come as fractions of the window from its upper left: (0.25, 0.25) on a
            // screen of 800 x 600 becomes (200, 450).
            Vec2 part(event.tfinger.x, 1 - event.tfinger.y);
            Input::FeedTouch(event.tfinger.fingerId, phase,
                             part * Vec2(Application::ScreenWidth(), Application::ScreenHeight()));
            break;
        }
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            // SDL repeats SDL_KEYDOWN while a key is held, and the repeats are fed as well.
            if (Key key = KeyOf(event.key.keysym.sym); key != Key::None) Input::FeedKey(key, event.type == SDL_KEYDOWN);
            break;
        case SDL_TEXTINPUT:
            Input::FeedText(event.text.text);
            break;
        case SDL_TEXTEDITING:
            Input::FeedComposition(event.edit.text);
            break;
        case SDL_TEXTEDITING_EXT:
            Input::FeedComposition(event.editExt.text);
            // For this event SDL leaves the text to the receiver, who has to free it.
            SDL_free(event.editExt.text);
            break;
        case SDL_WINDOWEVENT:
            // Keys and buttons held now may be let go over another window, and that release might
            // not be reported here.
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) Input::ReleaseAll();
            if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) Minimize(world, true);
            if (event.window.event == SDL_WINDOWEVENT_RESTORED) Minimize(world, false);
            break;
        default:
            break;
    }
}

void ApplyTextInput(const Input::TextInput& wanted) {
    const Input::TextInput last = std::exchange(appliedTextInput, wanted);
    // The input method forgets what it had only when the text input ends.
    if (last.on && (!wanted.on || wanted.endedCompositions != last.endedCompositions)) SDL_StopTextInput();
    // Also starts again what was stopped just above to end a composition while the text input
    // stays on.
    if (wanted.on && !SDL_IsTextInputActive()) SDL_StartTextInput();
    if (!wanted.on || wanted.place == last.place) return;
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    Vec2 scale = Vec2(width, height) / Vec2(Application::ScreenWidth(), Application::ScreenHeight());
    const Rect& from = wanted.place;
    // From the picture's pixels, counted from below, to window points, counted from above. With
    // 800 x 600 pixels on 400 x 300 points, the rectangle {100, 40, 200, 60} has its top at 300 -
    // (40 + 60) * 0.5 = 250 and becomes {50, 250, 100, 30}.
    SDL_Rect place{static_cast<int>(from.x * scale.x), height - static_cast<int>((from.y + from.height) * scale.y),
                   static_cast<int>(from.width * scale.x), static_cast<int>(from.height * scale.y)};
    SDL_SetTextInputRect(&place);
}

void ApplyCursor(const Input::Cursor& wanted) {
    appliedCursor = wanted.changes;
    if (cursor) SDL_FreeCursor(cursor);
    cursor = nullptr;
    if (auto image = std::dynamic_pointer_cast<Texture>(wanted.image)) {
        SDL_Surface* surface =
            SDL_CreateRGBSurfaceWithFormat(0, image->Width(), image->Height(), 32, SDL_PIXELFORMAT_RGBA32);
        auto pixels = image->Pixels();
        size_t row = static_cast<size_t>(image->Width()) * 4;
        // Texture rows run from the lowest up and surface rows from the top down, so they are
        // copied in reverse. A surface row may be longer than its pixels, hence the pitch.
        for (int y = 0; surface && image->GetFormat() == Texture::Format::Color && y < image->Height(); ++y)
            std::memcpy(static_cast<uint8_t*>(surface->pixels) + y * surface->pitch,
                        &pixels[static_cast<size_t>(image->Height() - 1 - y) * row], row);
        cursor = SDL_CreateColorCursor(surface, static_cast<int>(wanted.hotSpot.x), static_cast<int>(wanted.hotSpot.y));
        SDL_FreeSurface(surface);
    }
    // The default serves when no image is wanted or SDL couldn't make a cursor of it.
    SDL_SetCursor(cursor ? cursor : SDL_GetDefaultCursor());
}

bool Create(const Picture::Settings& settings) {
    // Hints and SDL_SetMainReady must come before the video starts, and the GL attributes before
    // the window is created, or they have no effect on it.
    if (settings.hidden) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // else long compositions are cut
    SDL_SetMainReady();
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    Uint32 flags = SDL_WINDOW_OPENGL | (settings.hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE);
    window = SDL_CreateWindow(settings.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, settings.width,
                              settings.height, flags);
    // When only the context fails, window stays set and Open destroys it. SDL makes a new context
    // current at once.
    return window && SDL_GL_CreateContext(window);
}

}  // namespace

bool Open(const Picture::Settings& settings) {
    if (!Device::Current() && !wasTried) {
        // Set before the attempt, so that after a failure later calls return false without trying
        // again.
        wasTried = true;
        if (Create(settings)) {
            Device::Create();
        } else {
            // Logged before the window is destroyed, as that could replace SDL's error text.
            log::Warning(std::string("There is no picture, the game runs without: ") + SDL_GetError());
            if (window) SDL_DestroyWindow(window);
            window = nullptr;
        }
    }
    if (!Device::Current()) return false;
    isHidden = settings.hidden;
    // Makes the next ApplyWishes hand over the screen settings again, even if the game changed
    // none since.
    appliedScreen = -1;
    if (!isHidden) {
        SDL_SetWindowTitle(window, settings.title.c_str());
        SDL_SetWindowSize(window, settings.width, settings.height);
        SDL_ShowWindow(window);
        SDL_GL_SetSwapInterval(1);
        // SDL may begin with text input switched on. Stopping it makes SDL agree with the empty
        // state that is noted next.
        SDL_StopTextInput();
        appliedTextInput = {};
    }
    // A hidden window keeps this size; for a visible one Pump reports the real number of pixels
    // later.
    Application::ReportScreen(settings.width, settings.height);
    return true;
}

void Pump(World& world) {
    if (!window) return;
    for (SDL_Event event; SDL_PollEvent(&event);) Handle(event, world);
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    // A size of zero is passed over, so the last usable one stays.
    if (!isHidden && width > 0 && height > 0) Application::ReportScreen(width, height);
}

void ApplyWishes() {
    if (!window || isHidden) return;
    if (appliedScreen != Application::ScreenChanges()) {
        // The window is the device's whole screen: a game that wants all of it has it.
        appliedScreen = Application::ScreenChanges();
        Application::StaysAwake() ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
        // Heeded where a screen can be turned.
        constexpr const char* names[] = {"Portrait ", "PortraitUpsideDown ", "LandscapeLeft ", "LandscapeRight "};
        std::string allowed;
        // The enum's value is the index, so the names must keep the order of Orientation. SDL
        // expects them separated by spaces, which each name brings along.
        for (Orientation orientation : Application::Orientations()) allowed += names[static_cast<size_t>(orientation)];
        SDL_SetHint(SDL_HINT_ORIENTATIONS, allowed.c_str());
    }
    if (appliedCursor != Input::CurrentCursor().changes) ApplyCursor(Input::CurrentCursor());
    if (appliedTextInput != Input::CurrentTextInput()) ApplyTextInput(Input::CurrentTextInput());
}

std::string Clipboard() {
    if (!window) return ownClipboard;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    // The text belongs to the caller, and SDL_free accepts null.
    SDL_free(text);
    return copy;
}

void SetClipboard(const std::string& text) {
    if (window)
        SDL_SetClipboardText(text.c_str());
    else
        ownClipboard = text;
}

bool IsMinimized() { return isMinimized; }

/// Nothing is shown, so nothing holds back a game that draws faster than the card: the driver would keep all those
/// frames. At most one waits.
static void WaitForLastFrame() {
    constexpr GLuint64 longest = 1'000'000'000;  // nanoseconds
    static GLsync last = nullptr;
    if (last) {
        // Waits for the fence set after the previous frame. The flush bit sends that fence to the
        // card if it is still queued, as otherwise the wait could run its full length. After a
        // second the game goes on regardless.
        glClientWaitSync(last, GL_SYNC_FLUSH_COMMANDS_BIT, longest);
        glDeleteSync(last);
    }
    last = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

void Present(const Texture& picture) {
    if (!window) return;
    // Nothing is copied or swapped for a hidden window; the wait alone sets the pace.
    if (isHidden) return WaitForLastFrame();
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    Device::Current()->Present(picture, width, height);
    SDL_GL_SwapWindow(window);
}

}  // namespace engine::window
