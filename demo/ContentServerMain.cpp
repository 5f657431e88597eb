/*
 * Runs a ContentServer from the command line. The arguments are read completely before the server
 * starts; then the collected faults are added, the address is printed and the program waits for
 * the end signal. It returns 2 for arguments it doesn't understand and 1 when an exception ends
 * it.
 */
#include <charconv>
#include <iostream>

#include "demo/ContentServer.h"
#include "demo/EndSignal.h"

namespace {

constexpr const char* usage =
    "ContentServer FOLDER [--port N] [--slow BYTES_PER_SECOND] [--cut BYTES] [--silent BYTES] [--error STATUS] "
    "[--damage] [--only TEXT]\n"
    "Serves a folder that PackContent has made. The faults hit every packet, or those with the text in their name:\n"
    "\"-1-\" is what players fetch while they play.\n";

// The whole text has to be a number from 0 up: "12x", "-1" and values too large for an int are
// refused.
bool ReadNumber(const std::string& text, int& number) {
    auto end = text.data() + text.size();
    auto read = std::from_chars(text.data(), end, number);
    return read.ec == std::errc() && read.ptr == end && number >= 0;
}

}  // namespace

int main(int count, char** arguments) {
    using demo::ContentServer;
    int port = 0;
    std::vector<ContentServer::Fault> faults;
    // Faults hit packets unless "--only" says otherwise, so lists and the version file still
    // arrive whole.
    std::string hit = ".zip";
    bool understood = count >= 2 && arguments[1][0] != '-';
    for (int i = 2; i < count && understood; ++i) {
        std::string name = arguments[i];
        if (name == "--damage") {
            faults.push_back(ContentServer::Damaged());
            continue;
        }
        if (name == "--only" && i + 1 < count) {
            hit = arguments[++i];
            continue;
        }
        int number = 0;
        // The value is read before the name is checked. An "--only" without a text also ends up
        // here and is refused, as no argument follows.
        understood = ++i < count && ReadNumber(arguments[i], number);
        if (name == "--port")
            port = number;
        else if (name == "--slow")
            faults.push_back(ContentServer::Slow(number));
        else if (name == "--cut")
            faults.push_back(ContentServer::Cut(number));
        else if (name == "--silent")
            faults.push_back(ContentServer::Silent(number));
        else if (name == "--error")
            faults.push_back(ContentServer::Error(number));
        else
            understood = false;
    }
    if (!understood) {
        std::cerr << usage;
        return 2;
    }

    demo::EndSignal end;
    try {
        ContentServer server(arguments[1], port);
        // Done after all arguments are read, so "--only" applies to faults named before it too.
        for (auto& fault : faults) server.Disturb(hit, fault);
        // Flushed because the program now waits, and a reader behind a pipe would not see the
        // address until the end.
        std::cout << server.Url() << "\n" << std::flush;
        end.Wait();
    } catch (const std::exception& e) {
        std::cerr << e.what() << "\n";
        return 1;
    }
}
