#pragma once
#include <string>
#include <string_view>

// Text as people count it: in characters. Bytes that form no character read as U+FFFD and never stop anything.
namespace utf8 {

char32_t takeFirstCharacter(std::string_view& text);  // takes the first character off a text that is not empty
std::u32string toCodePoints(std::string_view text);
std::size_t characterCount(std::string_view text);
std::string_view firstCharacters(std::string_view text, std::size_t count);  // the first so many characters
void appendCodePoint(std::string& text, char32_t codePoint);
std::string toValidUtf8(std::string_view text);

bool isControl(char32_t codePoint);  // also line breaks, and marks that turn the direction of writing
bool isBlank(char32_t codePoint);    // spaces of any width, and characters that cannot be seen
bool isMark(char32_t codePoint);     // an accent or the like, which is drawn over the character before it
// With a space in place of each control character. Longer runs of blanks are cut off, since enough of them fill a line
// as well and bring what follows onto the next one. So are longer runs of marks, which blot out a character.
std::string toSingleLine(std::string_view text);
constexpr int maxBlankRun = 2, maxMarkRun = 3;

}  // namespace utf8
