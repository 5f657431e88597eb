/*
 * Checks digests, Base64 and signatures against fixed expected values, and the digests of files
 * against those of the same bytes in memory. Input that can't be used gives an empty result or
 * false, except that signing with a key of the wrong size throws.
 */
#include "engine/io/Digest.h"

#include <gtest/gtest.h>

#include "tests/support/engine/TestFolder.h"

using namespace engine;

namespace {

// Takes two digits at a time, so "4ccd" becomes 0x4C, 0xCD. It expects an even number of digits,
// without spaces.
Bytes FromHex(std::string_view text) {
    Bytes bytes;
    for (size_t i = 0; i < text.size(); i += 2)
        bytes.push_back(static_cast<uint8_t>(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
    return bytes;
}

}  // namespace

TEST(DigestTest, KnownDigestsOfBytesAndFiles) {
    EXPECT_EQ(Md5(AsBytes("abc")), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(Sha256(AsBytes("abc")), "BA7816BF8F01CFEA414140DE5DAE2223B00361A396177A9CB410FF61F20015AD");
    TestFolder folder;
    std::string large(200000, 'x');
    files::WriteText(folder.Path("large"), large);
    files::WriteText(folder.Path("empty"), "");
    EXPECT_EQ(Md5OfFile(folder.Path("large")), Md5(AsBytes(large)));
    EXPECT_EQ(Sha256OfFile(folder.Path("empty")), Sha256({}));
    EXPECT_EQ(Md5OfFile(folder.Path("missing")), std::nullopt);
    // The path of the folder itself: it exists but isn't a file, and is treated like a missing
    // one.
    EXPECT_EQ(Md5OfFile(folder.Path()), std::nullopt);
}

TEST(DigestTest, Base64BothWays) {
    // The last pair yields the sextets 62, 63, 61, 62 and so covers both '+' and '/'.
    for (auto [plain, text] :
         {std::pair{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFB\xFF~", "+/9+"}}) {
        EXPECT_EQ(EncodeBase64(AsBytes(plain)), text);
        auto decoded = DecodeBase64(text);
        ASSERT_TRUE(decoded) << text;
        EXPECT_EQ(AsText(*decoded), plain);
    }
    EXPECT_EQ(AsText(*DecodeBase64(" Zm\r\n9v\n")), "foo");
    // Wrong padding, text after the padding, a foreign character and the '-' and '_' of the
    // alphabet for URLs are refused, while the white space above is skipped.
    for (const char* damaged : {"Z", "Zg", "Zg=", "Zg===", "=", "Zm9v=", "Zg==Zg==", "Zm9*", "Zm-_"})
        EXPECT_FALSE(DecodeBase64(damaged)) << damaged;
}

TEST(DigestTest, OnlyTheKeysOwnSignatureIsValid) {
    Bytes key = FromHex("4ccd089b28ff96da9db6c346ec114e0f5b8a319f35aba624da8cf6ed4fb8a6fb");
    Bytes publicKey = PublicKeyOf(key);
    EXPECT_EQ(publicKey, FromHex("3d4017c3e843895a92b70aa74d1b7ebc9c982ccf2ec4968cc0cd55f12af4660c"));
    Bytes message = {0x72}, signature = Sign(message, key);
    // The same key and message give the same signature every time, so it can be compared byte by
    // byte.
    EXPECT_EQ(signature, FromHex("92a009a9f0d4cab8720e820b5f642540a2b27b5416503f8fb3762223ebdb69da"
                                 "085ac1e43e15996e458f3613d0f11d8c387b2eaeb4302aeeb00d291612bb0c00"));
    EXPECT_TRUE(VerifySignature(message, signature, publicKey));
    EXPECT_FALSE(VerifySignature(Bytes{0x73}, signature, publicKey));
    // One byte short of the 64; a wrong length is answered with false, not with an exception.
    EXPECT_FALSE(VerifySignature(message, ByteView(signature).first(63), publicKey));
    EXPECT_FALSE(VerifySignature(message, {}, publicKey));
    EXPECT_FALSE(VerifySignature(message, signature, {}));
    EXPECT_FALSE(VerifySignature(message, signature, PublicKeyOf(Bytes(32, 7))));
    EXPECT_THROW(Sign(message, Bytes(31)), std::invalid_argument);
}
