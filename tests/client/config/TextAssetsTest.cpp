/*
 * Covers the small conversions under the client's assets and events: XOR scrambling of texts and
 * scripts with keys from the content's keys file, strings cut out of byte fields, and strict
 * conversion of an Any to a 32-bit integer. The key tests write the keys file first, because
 * CommonTools takes its text key from there.
 */
#include <gtest/gtest.h>

#include "client/core/EventParameter.h"
#include "client/core/Keys.h"
#include "client/core/tools/CommonTools.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Any;
using engine::Bytes;

namespace {

class TextAssetsTest : public testing::Test, public ClientWorld {};

}  // namespace

TEST_F(TextAssetsTest, TextsAreScrambledWithTheKeyOfTheContent) {
    Put("keys",
        "luaKey = 0x101\ntextEncode = 1\nEncryptKey = 1 2 3 4 5 6 7 8 9 0 1 2 3 4 5 6 7 8 9 0 1 2 3 4 5 6 7 8 9 255");
    // The low byte of 0x101 is 1, and each byte is XORed with it, the zero included. Decoding
    // twice therefore restores the text.
    EXPECT_EQ(CommonTools::TextDecode({'a', 'b', 0}), (Bytes{'a' ^ 1, 'b' ^ 1, 1}));
    CommonTools::SetluaKey(2);
    EXPECT_EQ(CommonTools::codeKey(), 0x101);
    EXPECT_EQ(CommonTools::TextDecode(CommonTools::TextDecode({'a', 'b'})), (Bytes{'a', 'b'}));
    CommonTools::SettextEncode(false);
    EXPECT_EQ(CommonTools::TextDecode({'a', 'b'}), (Bytes{'a', 'b'}));
    // Scripts use the key given to SetluaKey, here 2, and ignore the switch that has just turned
    // text scrambling off.
    EXPECT_EQ(CommonTools::ScriptDecode({'a'}), (Bytes{'a' ^ 2}));
}

TEST_F(TextAssetsTest, ADamagedKeysFileLeavesTextsPlainAndIsLogged) {
    // Even the well-formed luaKey = 5 is refused when it stands alone.
    for (const char* keys : {"luaKey = x", "luaKey 5", "EncryptKey = 1 2 3", "EncryptKey = 300", "luaKey = 5"}) {
        ClientFolders other;
        engine::files::WriteText(other.content.Path("keys"), keys);
        EXPECT_THROW(Keys::Read(other.content.Path("keys")), std::runtime_error) << keys;
    }
    Put("keys", "nonsense = ");
    EXPECT_EQ(CommonTools::TextDecode({'a'}), (Bytes{'a'}));
    EXPECT_EQ(log.Count({"keys", "plain"}), 1) << log.All();
}

TEST_F(TextAssetsTest, FieldsOfBytesEndAtTheirFirstZero) {
    EXPECT_EQ(CommonTools::BytesToString(Bytes{'A', 'B', 0, 'C'}), "AB");
    EXPECT_EQ(CommonTools::BytesToString(Bytes{'A', 'B'}), "AB");
    EXPECT_EQ(CommonTools::BytesToString(Bytes{0, 'A'}), "");
    Bytes field{'x', 'A', 'B', 'C', 'D', 'E'};
    EXPECT_EQ(CommonTools::BytesToString2(field, 1, 4), "ABCD");
    // A length past the end is cut to what is there; a start past the end gives an empty string.
    EXPECT_EQ(CommonTools::BytesToString2(field, 4, 100), "DE");
    EXPECT_EQ(CommonTools::BytesToString2(field, 9, 4), "");
    EXPECT_EQ(CommonTools::BytesToString2(field, 1, 0), "");
    EXPECT_EQ(CommonTools::Md5Sum("abc"), "900150983CD24FB0D6963F7D28E17F72");
}

TEST_F(TextAssetsTest, WhatIsNoNumberIsRefused) {
    EXPECT_EQ(CommonTools::ToInt32(Any()), 0);
    EXPECT_EQ(CommonTools::ToInt32(Any(" -12 ")), -12);
    // Halves go to the even neighbour: 2.5 becomes 2, 3.5 becomes 4.
    EXPECT_EQ(CommonTools::ToInt32(Any(2.5)), 2);
    EXPECT_EQ(CommonTools::ToInt32(Any(3.5)), 4);
    EXPECT_EQ(CommonTools::ToInt32(Any(true)), 1);
    // An empty string is refused although an empty Any is 0; 3e9 and 2^40 exceed the 32-bit range.
    for (const Any& wrong :
         {Any("12a"), Any(""), Any(3e9), Any(int64_t{1} << 40), Any(std::make_shared<EventParameter>())})
        EXPECT_THROW(CommonTools::ToInt32(wrong), std::invalid_argument);
    EventParameter parameter;
    parameter.intParameter = 3;
    EXPECT_TRUE(CommonTools::IsEventMsgNull(nullptr));
    EXPECT_TRUE(CommonTools::IsEventMsgNull(&parameter));
}
