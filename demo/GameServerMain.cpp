/*
 * Reads the command line, builds the game server with its world and features, then waits for the
 * signal to end. The world needs the server and the features need both, which fixes the order of
 * construction; the objects are destroyed in reverse. The exit code is 0 after a normal end, 1
 * after an exception and 2 for bad arguments.
 */
#include <charconv>
#include <cstring>
#include <iostream>
#include <optional>
#include <string>

#include "demo/EndSignal.h"
#include "demo/Fights.h"
#include "demo/GameServer.h"
#include "demo/People.h"
#include "demo/Quests.h"
#include "demo/SceneWorld.h"
#include "demo/Sparring.h"

namespace {

constexpr const char* usage = "GameServer [--port N] [--content FOLDER] [--sparring SECONDS]\n";

}  // namespace

int main(int count, char** arguments) {
    int port = 7081, sparring = 0;
    std::string content = "content";
    for (int i = 1; i < count; i += 2) {
        // A name at the end without a value gets an empty one, which the checks below answer with
        // the usage text.
        const std::string name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        const char* end = value.data() + value.size();
        int* number = name == "--port" ? &port : name == "--sparring" ? &sparring : nullptr;
        if (name == "--content" && !value.empty()) {
            content = value;
        } else if (!number || std::from_chars(value.data(), end, *number).ptr != end || value.empty()) {
            std::cerr << usage;
            return 2;
        }
    }

    demo::EndSignal end;
    try {
        demo::GameServer server(content, port);
        demo::SceneWorld world(server, content);
        demo::AddFights(server, world);
        demo::AddQuests(server, world);
        demo::AddCommunity(server, world);
        demo::SceneWorld::Clock clock(world);
        std::optional<demo::Sparring> fight;
        if (sparring > 0) fight.emplace(server, static_cast<float>(sparring));
        // With `--port 0` only the server knows the port. Flushed, as the wait follows and a pipe
        // would hold the line back.
        std::cout << "Game server on 127.0.0.1:" << server.Port() << "\n" << std::flush;
        end.Wait();
    } catch (const std::exception& e) {
        std::cerr << e.what() << "\n";
        return 1;
    }
    return 0;
}
