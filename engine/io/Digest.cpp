/*
 * Computes hashes and Ed25519 signatures with OpenSSL and converts bytes to and from Base64. Smart
 * pointers free the library's objects, also when Check throws. Hashing a buffer and hashing a file
 * piece by piece run through the same small class, which is started on construction, fed and then
 * finished once. A library failure throws when hashing or signing, while an unreadable file,
 * malformed Base64 or a signature that doesn't match comes back as an ordinary result.
 */
#include "engine/io/Digest.h"

#include <openssl/evp.h>

#include <array>
#include <fstream>
#include <memory>
#include <stdexcept>

namespace engine {

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Context = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

Context NewContext() { return {EVP_MD_CTX_new(), EVP_MD_CTX_free}; }

void Check(bool worked) {
    if (!worked) throw std::runtime_error("The cryptographic library failed");
}

class Hash {
public:
    explicit Hash(const EVP_MD* kind) { Check(m_context && EVP_DigestInit_ex(m_context.get(), kind, nullptr) == 1); }

    void Add(ByteView bytes) { Check(EVP_DigestUpdate(m_context.get(), bytes.data(), bytes.size()) == 1); }
    // Finishes the context, so nothing can be added afterwards. Each byte gives two digits, the
    // high half first: 0xAF becomes "AF".
    std::string Hex() {
        std::array<uint8_t, EVP_MAX_MD_SIZE> digest;
        unsigned length = 0;
        Check(EVP_DigestFinal_ex(m_context.get(), digest.data(), &length) == 1);
        std::string text;
        for (unsigned i = 0; i < length; ++i) {
            text += "0123456789ABCDEF"[digest[i] >> 4];
            text += "0123456789ABCDEF"[digest[i] & 15];
        }
        return text;
    }

private:
    Context m_context = NewContext();
};

std::string HashOf(const EVP_MD* kind, ByteView bytes) {
    Hash hash(kind);
    hash.Add(bytes);
    return hash.Hex();
}

std::optional<std::string> HashOfFile(const EVP_MD* kind, const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    Hash hash(kind);
    std::array<char, 65536> piece;
    // The last read usually falls short and sets the end-of-file and fail bits; its bytes are
    // still hashed, counted by gcount, before the loop ends.
    while (file) {
        file.read(piece.data(), piece.size());
        hash.Add(AsBytes({piece.data(), static_cast<size_t>(file.gcount())}));
    }
    // A file that never opened skips the loop without reaching its end, and a read error stops
    // before the end; both give none.
    if (!file.eof()) return std::nullopt;
    return hash.Hex();
}

Key PrivateKey(ByteView bytes) {
    if (bytes.size() != 32) throw std::invalid_argument("A private key has 32 bytes");
    Key key(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, bytes.data(), bytes.size()), EVP_PKEY_free);
    Check(key != nullptr);
    return key;
}

constexpr char base64[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

std::string Md5(ByteView bytes) { return HashOf(EVP_md5(), bytes); }
std::string Sha256(ByteView bytes) { return HashOf(EVP_sha256(), bytes); }
std::optional<std::string> Md5OfFile(const std::string& path) { return HashOfFile(EVP_md5(), path); }
std::optional<std::string> Sha256OfFile(const std::string& path) { return HashOfFile(EVP_sha256(), path); }

std::string EncodeBase64(ByteView bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        size_t count = std::min<size_t>(bytes.size() - i, 3);
        uint32_t bits = 0;
        // Missing bytes count as zero: 0x4D 0x61 gives 0x4D6100, whose six-bit groups 19, 22 and 4
        // make "TWE", and the fourth place becomes "=".
        for (size_t k = 0; k < 3; ++k) bits = bits << 8 | (k < count ? bytes[i + k] : 0);
        for (size_t k = 0; k < 4; ++k) text += k <= count ? base64[bits >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

std::optional<Bytes> DecodeBase64(std::string_view text) {
    static const auto values = [] {
        std::array<int8_t, 256> table;
        table.fill(-1);
        for (int8_t i = 0; i < 64; ++i) table[static_cast<uint8_t>(base64[i])] = i;
        return table;
    }();
    Bytes bytes;
    bytes.reserve(text.size() / 4 * 3);
    uint32_t bits = 0;
    size_t digits = 0, padding = 0;
    for (char c : text) {
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        int value = values[static_cast<uint8_t>(c)];
        // Refuses a third "=", a character outside the alphabet, and a digit after padding.
        if (c == '=' ? ++padding > 2 : value < 0 || padding > 0) return std::nullopt;
        if (c == '=') continue;
        bits = bits << 6 | static_cast<uint32_t>(value);
        // The first digit of four has only six bits; each of the next three completes a byte, with
        // shifts of 4, 2 and 0. Older bits drop out at the top, and the cast keeps the low eight.
        if (++digits % 4 != 1) bytes.push_back(static_cast<uint8_t>(bits >> (6 - 2 * ((digits - 1) % 4))));
    }
    if (digits % 4 == 1 || (digits + padding) % 4 != 0) return std::nullopt;
    return bytes;
}

bool VerifySignature(ByteView message, ByteView signature, ByteView publicKey) {
    Key key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, publicKey.data(), publicKey.size()), EVP_PKEY_free);
    Context context = NewContext();
    // A public key of the wrong length gives a null key, hence false. No digest is named, because
    // Ed25519 does its own hashing and takes the message in one call.
    return key && context && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), signature.data(), signature.size(), message.data(), message.size()) == 1;
}

Bytes Sign(ByteView message, ByteView privateKey) {
    Key key = PrivateKey(privateKey);
    Context context = NewContext();
    Bytes signature(64);
    size_t length = signature.size();
    Check(context && EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
          EVP_DigestSign(context.get(), signature.data(), &length, message.data(), message.size()) == 1);
    return signature;
}

Bytes PublicKeyOf(ByteView privateKey) {
    Bytes bytes(32);
    size_t length = bytes.size();
    Check(EVP_PKEY_get_raw_public_key(PrivateKey(privateKey).get(), bytes.data(), &length) == 1);
    return bytes;
}

}  // namespace engine
