/*
 * Runs the client from its options to its end. Read fills the options, and Run builds the world,
 * copies account, tour and show into static values, registers the types, loads the scene Start and
 * lets RunFrames step the world until somebody quits or the time is up. Then it saves the picture
 * and quits the world. The types must be known before the scene is loaded. ReadShow, SavePicture
 * and Touch are for scripts and share show, which is empty without --show.
 */
#include "client/start/Program.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <nlohmann/json.hpp>
#include <thread>

#include "client/assets/settings/UpSetting.h"
#include "client/core/LogMgr.h"
#include "client/platform/StandIns.h"
#include "client/ui/panels/UIUpdate.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/core/World.h"
#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/io/Files.h"
#include "engine/lua/Stack.h"
#include "engine/render/Picture.h"
#include "engine/resource/Resources.h"

namespace Orvex {

using Clock = std::chrono::steady_clock;

namespace {

constexpr int usualFrameRate = 60;
constexpr float longestFrame = 0.25f;  // seconds; what a halt of the program adds to the game's time

double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

}  // namespace

// Three names stand alone; each other one takes the next argument as its value, whatever that
// looks like: --picture --tour would save a picture named --tour. After false, the options read so
// far stay set.
bool Program::Options::Read(const std::vector<std::string>& arguments) {
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string& name = arguments[i];
        if (name == "--headless") {
            headless = true;
            continue;
        }
        if (name == "--tour") {
            tour = true;
            continue;
        }
        if (name == "--service") {
            service = true;
            continue;
        }
        if (i + 1 == arguments.size()) return false;
        const std::string& value = arguments[++i];
        if (name == "--seconds") {
            auto end = value.data() + value.size();
            // The whole text must be a number: 5s stops at the s and is refused.
            if (auto read = std::from_chars(value.data(), end, seconds); read.ec != std::errc() || read.ptr != end)
                return false;
            // Zero is refused because in the options it means that no limit was given.
            if (seconds <= 0) return false;
        } else if (name == "--picture") {
            picture = value;
        } else if (name == "--account") {
            account = value;
        } else if (name == "--show") {
            show = value;
        } else if (name == "--content") {
            content = value;
        } else if (name == "--data") {
            data = value;
        } else {
            return false;
        }
    }
    return true;
}

void Program::NameLayers() {
    auto text = engine::Resources::Current().Load<engine::TextAsset>("Layers");
    if (!text) return;
    engine::World::Guarded("The names of the layers", [&] {
        engine::NameLayers(nlohmann::json::parse(text->Bytes()).get<std::vector<std::string>>());
    });
}

// Also false when the picture can't be saved, though the game has run by then.
bool Program::Run() {
    if (!m_options.data.empty()) engine::files::SetDataFolder(m_options.data);
    engine::World world;
    account = m_options.account;
    tour = m_options.tour;
    show = m_options.show;
    RegisterTypes();
    auto& resources = world.Module<engine::Resources>();
    resources.SetFolder(m_options.content);
    // The first path that isn't there has all files listed: now, so that no frame waits for it.
    resources.Load<engine::TextAsset>("No such file");
    NameLayers();

    auto& picture = world.Module<engine::Picture>();
    bool hidden = m_options.headless || (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY"));
    // Nobody can close a hidden window, so it gets an end; --seconds 30 stays 30.
    if (hidden && m_options.seconds == 0) m_options.seconds = 10;
    UIUpdate::AsksPlayer = !hidden && m_options.account.empty();
    if (m_options.service) UpSetting::Instance().Set("useThirdPartyLogin", "1");
    StandIns::Install(m_options.account, UIUpdate::AsksPlayer);
    picture.Open({.title = "Orvex", .hidden = hidden});
    if (!hidden) engine::Audio::OpenSpeakers();
    if (!resources.LoadScene("Start")) return false;
    RunFrames(world);
    // Without --picture nothing is saved, and that counts as success. This comes before Quit,
    // while the world still has its last frame.
    bool saved = m_options.picture.empty() || picture.Save(m_options.picture);
    if (!saved) engine::log::Error("The picture can't be saved as " + m_options.picture);
    world.Quit();
    m_restarts = engine::Application::RestartRequested();
    return saved;
}

void Program::RunFrames(engine::World& world) {
    std::vector<double> taken;
    auto start = Clock::now(), last = start;
    while (!world.QuitRequested() && (m_options.seconds == 0 || SecondsSince(start) < m_options.seconds)) {
        auto begin = Clock::now();
        // Counts from the start of the previous frame, sleep included: the first frame gets almost
        // 0, and a halt of 2 s counts as 0.25.
        world.Frame(std::min(std::chrono::duration<float>(begin - last).count(), longestFrame));
        last = begin;
        // Taken before the sleep, so the report shows the work of a frame, not the spacing of
        // frames.
        taken.push_back(SecondsSince(begin));
        int rate = engine::Application::TargetFrameRate();
        // Waits from the frame's start: at 30 frames per second one that took 12 ms sleeps about
        // 21 ms, and one that took 40 ms doesn't sleep. A rate of 0 or less means 60.
        std::this_thread::sleep_until(begin + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(
                                                  1.0 / (rate > 0 ? rate : usualFrameRate))));
    }
    ReportFrames(std::move(taken));
}

void Program::ReportFrames(std::vector<double> seconds) const {
    if (seconds.empty()) return;
    std::sort(seconds.begin(), seconds.end());
    auto milliseconds = [&](double part) {
        // Rounds down: of 200 frames the median is at index 99, the 99 % value at 197 and the
        // maximum at 199. The check for an empty list keeps size() - 1 from wrapping around.
        auto index = static_cast<size_t>(part * static_cast<double>(seconds.size() - 1));
        return engine::Format("{0:0.00} ms", seconds[index] * 1000);
    };
    std::cout << seconds.size() << " frames: median " << milliseconds(0.5) << ", 99 % " << milliseconds(0.99)
              << ", maximum " << milliseconds(1) << "\n"
              << std::flush;
}

std::string Program::ReadShow() {
    const std::string& path = show;
    if (path.empty()) return {};
    std::ifstream file(path, std::ios::binary);
    // The stream then yields no characters, so the caller gets empty text.
    if (!file) engine::log::Error("There is no script " + path);
    return {std::istreambuf_iterator<char>(file), {}};
}

void Program::SavePicture(const std::string& file) {
    namespace fs = std::filesystem;
    const std::string& script = show;
    if (script.empty()) throw engine::lua::BadValue("only a show takes pictures");
    const fs::path folders[] = {fs::current_path(), fs::absolute(script).parent_path()};
    // An absolute name replaces the working folder here, so a place beside the script can be given
    // in full. Links and .. are resolved before the comparison.
    const fs::path path = fs::weakly_canonical(folders[0] / file);
    const bool isAllowed = std::ranges::any_of(folders, [&](const fs::path& folder) {
        // From /a/b the name ../x.png becomes /a/x.png, which relative to /a/b begins with .. and
        // so is allowed only if the script lies in /a or above it.
        const fs::path inside = path.lexically_relative(fs::weakly_canonical(folder));
        return !inside.empty() && *inside.begin() != "..";
    });
    // The system would end the name at a zero.
    if (!isAllowed || path.extension() != ".png" || file.find('\0') != std::string::npos)
        throw engine::lua::BadValue("no picture may be saved as " + file);
    if (!engine::Picture::Current().Save(path.string()))
        engine::log::Error("The picture can't be saved as " + path.string());
}

void Program::Touch(int finger, engine::TouchPhase phase, engine::Vec2 place) {
    const std::string& script = show;
    if (script.empty()) throw engine::lua::BadValue("only a show has fingers");
    engine::Post([=] { engine::Input::FeedTouch(finger, phase, place); });
}

void Program::Describe(engine::TypeBuilder<Program>& type) {
    type.Property<&Program::account>().Property<&Program::tour>();
    type.Method<&Program::ReadShow>().Method<&Program::SavePicture>().Method<&Program::Touch>();
}

}  // namespace Orvex
