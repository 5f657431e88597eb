#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/World.h"

namespace engine {

enum class Reachability { None, Wifi, Carrier };

enum class Orientation { Portrait, UpsideDown, LandscapeLeft, LandscapeRight };

/// The device as this machine stands in for it. Settings and tests change what it answers.
struct StandInDevice {
    int memoryMegabytes;  // at first what the machine has
    Reachability network = Reachability::Wifi;
    std::set<std::string> permissions;  // those given by now
    bool grantsPermissions = true;      // when it is asked
    std::string storeScheme = "market";
    std::function<bool(const std::string&)> openAddress;  // at first the system's browser
    std::function<int()> battery;  // how full, in percent; -1 without one. At first the machine's
};

/// The running program and the device under it, which answers as an Android phone.
class Application final : public WorldModule {
public:
    explicit Application(World&);

    /// After this frame.
    static void Quit();
    /// Quits, and the program is to start again.
    static void Restart();
    static bool RestartRequested();

    static bool IsAndroid() { return true; }
    static int MemoryMegabytes();
    static Reachability Network();
    static int BatteryPercent() { return Device().battery(); }
    static StandInDevice& Device();
    /// Random, for what must have no equal.
    static std::string NewId();
    /// Such an id under that name, which this installation keeps; a phone would have one of its own.
    static std::string KeptId(const std::string& name);

    /// Of what is drawn, in pixels.
    static int ScreenWidth();
    static int ScreenHeight();
    /// The device's own, whatever resolution was set.
    static int RealScreenWidth();
    static int RealScreenHeight();
    static void SetResolution(int width, int height, bool fullScreen);
    static bool IsFullScreen();

    /// Frames a second; 0 is the platform's default.
    static int TargetFrameRate();
    static void SetTargetFrameRate(int rate);
    /// The screen never goes dark by itself.
    static bool StaysAwake();
    static void SetStaysAwake(bool awake);
    /// None: all.
    static const std::vector<Orientation>& Orientations();
    static void SetOrientations(std::vector<Orientation> allowed);

    static bool HasPermission(const std::string& name);
    /// Asks the player; the answer comes in a later frame.
    static void RequestPermission(const std::string& name, Callback<void(bool granted)> answer);

    /// Hands the address to the system, as one argument. False, with a line in the log, unless it belongs to the web or
    /// the store, and when the system can't open it. Not for scripts, which may come from a server: a page opens only
    /// where the player has asked for it.
    static bool OpenAddress(const std::string& address);

    // For the window.
    /// The device's screen has that size.
    static void ReportScreen(int width, int height);
    /// Grows when the resolution, full screen, waking or the orientations were set.
    static int ScreenChanges();

    static void Describe(TypeBuilder<Application>& type);

private:
    static Application& Get();

    StandInDevice m_device;
    int m_realWidth = 1136, m_realHeight = 640;
    double m_widthShare = 1, m_heightShare = 1;  // of it that is drawn, also when its size changes
    bool m_fullScreen = false;
    bool m_staysAwake = false;
    bool m_restart = false;
    int m_frameRate = 0;
    std::vector<Orientation> m_orientations;
    int m_screenChanges = 0;
};

/// Makes `Application` and `Input` known to scripts.
void RegisterDeviceTypes();

}  // namespace engine
