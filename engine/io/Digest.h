#pragma once

#include <optional>
#include <string>

#include "engine/io/Bytes.h"

namespace engine {

/// 32 upper-case hexadecimal digits.
std::string Md5(ByteView bytes);
/// 64 upper-case hexadecimal digits.
std::string Sha256(ByteView bytes);
/// None when the file can't be read.
std::optional<std::string> Md5OfFile(const std::string& path);
std::optional<std::string> Sha256OfFile(const std::string& path);

/// With "+", "/" and padding.
std::string EncodeBase64(ByteView bytes);
/// Blanks and line ends between the characters are skipped; none for what is no such text.
std::optional<Bytes> DecodeBase64(std::string_view text);

/// Ed25519. A public key has 32 bytes, a signature 64; anything else is no valid signature.
bool VerifySignature(ByteView message, ByteView signature, ByteView publicKey);
/// For the tools that publish: the private key is any 32 random bytes. Throws std::invalid_argument for another length.
Bytes Sign(ByteView message, ByteView privateKey);
Bytes PublicKeyOf(ByteView privateKey);

}  // namespace engine
