/*
 * Brings a server folder up to date with a content folder and, with --code, then signs and
 * publishes a file of game code and prints the public half of its key. Wrong arguments end with 2,
 * failures with 1.
 */
#include <iostream>
#include <random>
#include <string>

#include "demo/ContentPacker.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"

namespace {

constexpr const char* usage =
    "PackContent CONTENT SERVER [--code FILE VERSION KEY]\n"
    "Publishes the folder CONTENT in the folder SERVER, for ContentServer: what has changed since the last time "
    "becomes an\n"
    "update. A file of game code is signed with the private key in the file KEY, which is made when it is missing.\n";

// A new key is written before it is returned, and a failed write throws, so no code is signed with
// a key that would be lost.
engine::Bytes PrivateKey(const std::string& path) {
    if (auto key = engine::files::Read(path)) return *key;
    engine::Bytes key(32);
    std::random_device random;
    for (uint8_t& byte : key) byte = static_cast<uint8_t>(random());
    if (!engine::files::Write(path, key)) throw std::runtime_error(path + " can't be written");
    return key;
}

}  // namespace

int main(int count, char** arguments) {
    // Seven counts the program's name, the two folders, --code and its three values.
    bool withCode = count == 7 && std::string(arguments[3]) == "--code";
    if (count != 3 && !withCode) {
        std::cerr << usage;
        return 2;
    }
    try {
        demo::ContentPacker packer(arguments[1], arguments[2]);
        int packets = packer.Run();
        std::cout << (packets == 0 ? "Nothing has changed" : std::to_string(packets) + " new packets") << "\n";
        if (withCode) {
            engine::Bytes key = PrivateKey(arguments[6]);
            packer.PublishCode(arguments[4], arguments[5], key);
            std::cout << "DllPublicKey = " << engine::EncodeBase64(engine::PublicKeyOf(key)) << "\n";
        }
    } catch (const std::exception& e) {
        std::cerr << e.what() << "\n";
        return 1;
    }
}
