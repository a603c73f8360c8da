/*
 * Checks that text is counted, cut and repaired by whole characters rather than bytes, even where
 * the bytes are not valid UTF-8.
 */
#include <gtest/gtest.h>

#include "engine/Utf8.h"

TEST(Utf8, Utf8CharactersAreCountedAndCutWhole) {
    struct {
        std::string_view text;
        std::size_t count;
        std::string_view firstTwo;
    } const cases[] = {
        {"", 0, ""},
        {"a", 1, "a"},
        {"令狐冲", 3, "令狐"},
        {"é😀x", 3, "é😀"},
        {"令\xE5\x86", 2, "令\xE5\x86"},  // The text ends within a character.
        {"\x86\x86z", 3, "\x86\x86"},     // No character begins with these bytes.
        {"\xFF令", 2, "\xFF令"},
    };
    // A cut-off character counts as one, but stray bytes count singly, so \x86\x86z gives 3.
    for (const auto& c : cases) {
        EXPECT_EQ(utf8::characterCount(c.text), c.count) << c.text;
        EXPECT_EQ(utf8::firstCharacters(c.text, 2), c.firstTwo) << c.text;
        EXPECT_EQ(utf8::firstCharacters(c.text, 99), c.text);
    }
}

TEST(Utf8, InvalidUtf8IsReplaced) {
    EXPECT_EQ(utf8::toValidUtf8("aé令😀"), "aé令😀");
    EXPECT_EQ(utf8::toCodePoints("é😀"), U"é😀");
    // U+FFFD takes three bytes in UTF-8, so substr(0, 3) compares just the first replacement.
    for (const char* broken : {"\xC0\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xF8", "\xE5\x86"})
        EXPECT_EQ(utf8::toValidUtf8(broken).substr(0, 3), "\uFFFD") << "invalid bytes of every kind must be replaced";
}
