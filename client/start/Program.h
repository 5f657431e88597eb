#pragma once

#include <string>
#include <vector>

#include "engine/core/WorldValue.h"
#include "engine/input/Input.h"

namespace engine {
template <class T>
class TypeBuilder;
class World;
}  // namespace engine

namespace Orvex {

/// One run of the client: a world with its window, the first scene, and frames until somebody quits.
class Program {
public:
    struct Options {
        static constexpr const char* usage =
            "[--headless] [--seconds N] [--picture FILE.png] [--account NAME] [--tour] [--service] "
            "[--show FILE.lua] [--content FOLDER] [--data FOLDER]";

        bool headless = false;
        double seconds = 0;    // 0: until the player quits; without a display 10
        std::string picture;   // where the last frame is saved
        std::string account;   // logs in under that name by itself
        bool tour = false;     // tries what the game server offers, leaves the game and comes back
        bool service = false;  // the player logs in through the publisher's service
        std::string show;      // a script that acts for the player in the first map
        std::string content = "content";
        std::string data;  // where downloads and settings are kept

        /// False for what isn't in the usage line.
        bool Read(const std::vector<std::string>& arguments);
    };

    explicit Program(Options options) : m_options(std::move(options)) {}
    /// False when the client could not start.
    bool Run();
    /// Whether the program is to start again, for example with new code.
    bool Restarts() const { return m_restarts; }

    /// For the scripts: who logs in without being asked; empty where the player does it.
    inline static engine::WorldValue<std::string> account;
    inline static engine::WorldValue<bool> tour;
    /// The script that acts for the player, as text; empty without one.
    static std::string ReadShow();
    /// Saves what the player sees, as a PNG file below the working folder or beside the script. For a show alone: a
    /// published script could fill the disk.
    static void SavePicture(const std::string& file);
    /// As if a finger did that on the screen, from the next frame on. For a show alone: else a published script could
    /// answer for the player.
    static void Touch(int finger, engine::TouchPhase phase, engine::Vec2 place);

    /// Gives the layers the names of the content's list.
    static void NameLayers();

    static void Describe(engine::TypeBuilder<Program>& type);

private:
    void RunFrames(engine::World& world);
    void ReportFrames(std::vector<double> seconds) const;

    inline static engine::WorldValue<std::string> show;

    Options m_options;
    bool m_restarts = false;
};

/// Makes all types of engine and client known to scene files and scripts.
void RegisterTypes();

}  // namespace Orvex
