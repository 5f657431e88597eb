#include <charconv>
#include <cstring>
#include <iostream>
#include <string>

#include "demo/EndSignal.h"
#include "demo/GameServer.h"

namespace {

constexpr const char* usage = "GameServer [--port N] [--content FOLDER]\n";

}  // namespace

int main(int count, char** arguments) {
    int port = 7081;
    std::string content = "content";
    for (int i = 1; i < count; i += 2) {
        const std::string name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        const char* end = value.data() + value.size();
        if (name == "--content" && !value.empty()) {
            content = value;
        } else if (name != "--port" || std::from_chars(value.data(), end, port).ptr != end || value.empty()) {
            std::cerr << usage;
            return 2;
        }
    }

    demo::EndSignal end;
    try {
        demo::GameServer server(content, port);
        std::cout << "Game server on 127.0.0.1:" << server.Port() << std::endl;
        end.Wait();
    } catch (const std::exception& e) {
        std::cerr << e.what() << std::endl;
        return 1;
    }
    return 0;
}
