#include "engine/device/Application.h"

#include <SDL2/SDL_misc.h>
#include <SDL2/SDL_power.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/io/Settings.h"
#include "engine/text/Format.h"
#include "engine/text/Words.h"

namespace engine {

namespace {

// Pages / 1024 times kilobytes per page gives megabytes: 2097152 pages of 4096 bytes are 2048 * 4
// = 8192. A failed sysconf gives -1, which divides to 0.
int MachineMegabytes() { return static_cast<int>(sysconf(_SC_PHYS_PAGES) / 1024 * (sysconf(_SC_PAGESIZE) / 1024)); }

int MachineBattery() {
    int percent = -1;
    SDL_GetPowerInfo(nullptr, &percent);
    return percent;
}

// At least one pixel, however small the share: 1136 * 0.5 is 568, while 1136 * 0.0001 rounds to 0
// and becomes 1.
int PartOf(int length, double share) { return std::max(static_cast<int>(std::lround(length * share)), 1); }

bool MayOpen(const std::string& address, const std::string& storeScheme) {
    size_t end = address.find("://");
    if (end == std::string::npos || end + 3 == address.size()) return false;
    // Refuses spaces and control characters anywhere. The unsigned char matters: as negative
    // chars, bytes above 0x7F would count as smaller than a space.
    if (std::any_of(address.begin(), address.end(), [](unsigned char c) { return c <= ' ' || c == 0x7F; }))
        return false;
    std::string scheme = Lower(address.substr(0, end));
    return scheme == "http" || scheme == "https" || scheme == storeScheme;
}

}  // namespace

Application::Application(World&) {
    m_device.memoryMegabytes = MachineMegabytes();
    m_device.openAddress = [](const std::string& address) { return SDL_OpenURL(address.c_str()) == 0; };
    // The function is stored, not its result, so the battery is read at every question; the memory
    // above is read once.
    m_device.battery = MachineBattery;
}

Application& Application::Get() { return World::Current().Module<Application>(); }

void Application::Quit() { World::Current().RequestQuit(); }

void Application::Restart() {
    // Set before quitting, so that whoever sees the program end can ask RestartRequested().
    Get().m_restart = true;
    Quit();
}

bool Application::RestartRequested() { return Get().m_restart; }

int Application::MemoryMegabytes() { return Get().m_device.memoryMegabytes; }
Reachability Application::Network() { return Get().m_device.network; }
StandInDevice& Application::Device() { return Get().m_device; }

std::string Application::NewId() {
    std::random_device random;
    // The largest 32-bit number, 4294967295, has ten digits, so ten places hold either half.
    const uint32_t first = random(), second = random();
    return Format("{0:D10}{1:D10}", first, second);
}

std::string Application::KeptId(const std::string& name) {
    Settings& settings = Settings::Current();
    std::string id = settings.GetText(name);
    // An empty text counts as no id yet, and a new one is made and stored.
    if (!id.empty()) return id;
    settings.SetText(name, id = NewId());
    settings.Save();  // whoever knows the player by it has to do so after a crash, too
    return id;
}

int Application::ScreenWidth() { return PartOf(Get().m_realWidth, Get().m_widthShare); }
int Application::ScreenHeight() { return PartOf(Get().m_realHeight, Get().m_heightShare); }
int Application::RealScreenWidth() { return Get().m_realWidth; }
int Application::RealScreenHeight() { return Get().m_realHeight; }

void Application::SetResolution(int width, int height, bool fullScreen) {
    Application& application = Get();
    // Kept as a share, not in pixels: 568 of 1136 is 0.5, and if the device's screen later becomes
    // 2272 wide, 1136 are drawn. The cast prevents an integer division, which would give 0 here.
    application.m_widthShare = static_cast<double>(width) / application.m_realWidth;
    application.m_heightShare = static_cast<double>(height) / application.m_realHeight;
    application.m_fullScreen = fullScreen;
    ++application.m_screenChanges;
}

bool Application::IsFullScreen() { return Get().m_fullScreen; }

int Application::TargetFrameRate() { return Get().m_frameRate; }
void Application::SetTargetFrameRate(int rate) { Get().m_frameRate = std::max(rate, 0); }

bool Application::StaysAwake() { return Get().m_staysAwake; }
void Application::SetStaysAwake(bool awake) {
    Get().m_staysAwake = awake;
    ++Get().m_screenChanges;
}

const std::vector<Orientation>& Application::Orientations() { return Get().m_orientations; }
void Application::SetOrientations(std::vector<Orientation> allowed) {
    Get().m_orientations = std::move(allowed);
    ++Get().m_screenChanges;
}

bool Application::HasPermission(const std::string& name) { return Get().m_device.permissions.contains(name); }

void Application::RequestPermission(const std::string& name, Callback<void(bool granted)> answer) {
    // Name and answer are moved or copied into the posted call, as the caller's arguments are gone
    // by then. Whether the device grants is looked up only when the call runs; a refusal doesn't
    // take away a permission given before.
    Post([name, answer = std::move(answer)] {
        if (Device().grantsPermissions) Device().permissions.insert(name);
        if (answer) answer(HasPermission(name));
    });
}

bool Application::OpenAddress(const std::string& address) {
    StandInDevice& device = Device();
    if (!MayOpen(address, device.storeScheme)) {
        log::Warning("Not an address of the web or the store: " + address.substr(0, 200));
        return false;
    }
    if (device.openAddress(address)) return true;
    log::Warning("The system can't open " + address);
    return false;
}

void Application::ReportScreen(int width, int height) {
    // At least 1, because SetResolution() divides by these sizes. The change counter stays as it
    // is: it tells of settings, not of the device's own size.
    Get().m_realWidth = std::max(width, 1);
    Get().m_realHeight = std::max(height, 1);
}

int Application::ScreenChanges() { return Get().m_screenChanges; }

void Application::Describe(TypeBuilder<Application>& type) {
    type.Property<&Application::ScreenWidth>("screenWidth")
        .Property<&Application::ScreenHeight>("screenHeight")
        .Property<&Application::TargetFrameRate, &Application::SetTargetFrameRate>("targetFrameRate")
        .Property<&Application::Network>("network")
        .Method<&Application::Quit>();
}

void RegisterDeviceTypes() { RegisterTypes<Application, Input, Settings, Touch>(); }

}  // namespace engine
