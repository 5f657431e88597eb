/*
 * Covers filling patterns with values and converting between UTF-8 and UTF-16. Neither fails on
 * bad input: unknown placeholders stay as text, and broken characters become replacement
 * characters.
 */
#include "engine/text/Format.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(FormatTest, PutsValuesWhereThePatternNamesThem) {
    EXPECT_EQ(Format("{0}:{1:D2}:{2:D2}", 12, 5, 123), "12:05:123");
    EXPECT_EQ(Format("{1} {0} {1}", "a", std::string("b")), "b a b");
    EXPECT_EQ(Format("{0:D3} {1}", -5, uint64_t{18446744073709551615u}), "-005 18446744073709551615");
    EXPECT_EQ(Format("{0} {1} {2} {3}", 0.1f, 2.0, 1.5, true), "0.1 2 1.5 True");
    // Zeros before the point set the least number of digits and those after it the rounding:
    // 3.14159 becomes 03.142. The sign isn't counted, so -2.5 gives -02.5.
    EXPECT_EQ(Format("{0:00.000}|{0:0.0}|{1:00}|{2:00.0}", 3.14159f, 7, -2.5), "03.142|3.1|07|-02.5");
    EXPECT_EQ(Format("{{0}} {0}}}", 1), "{0} 1}");
}

TEST(FormatTest, LeavesWhatNamesNoValueAsItIs) {
    for (const char* text : {"{3}", "{", "}", "a{b}", "{0", "{-1}", "{99999999999999999999}", "{}"})
        EXPECT_EQ(Format(text, 1), text);
    EXPECT_EQ(Format("100% {0}"), "100% {0}");
    // The width is capped at 99 digits, so a pattern can't ask for a huge string.
    EXPECT_EQ(Format("{0:D999999999}", 1).size(), 99u);
}

TEST(FormatTest, CountsUtf16Units) {
    // One unit each for the first three characters and two for the emoji, which needs a surrogate
    // pair.
    EXPECT_EQ(Utf16Length("aé한😀"), 5);
    EXPECT_EQ(Utf16Length("\xFF\xC0\x80\xED\xA0\x80"), 6) << "each stray byte counts as one";
    EXPECT_EQ(Utf16Length("\xF0\x9F"), 2);
}

TEST(FormatTest, ConvertsBothWays) {
    std::string text = "aé한😀";
    EXPECT_EQ(ToUtf16(text), u"aé한😀");
    EXPECT_EQ(FromUtf16(ToUtf16(text)), text);
    EXPECT_EQ(ToUtf16("\xE4\xBD"
                      "x"),
              u"\uFFFD\uFFFDx");
    // A first half followed by a letter, and a second half with nothing before it: each becomes
    // one replacement character, and the letter survives.
    std::u16string halves = {0xD83D, u'x', 0xDE00};
    EXPECT_EQ(FromUtf16(halves), "\uFFFDx\uFFFD");
}
