#pragma once
#include <string>
#include <string_view>

// Text as people count it: in characters. Bytes that form no character read as U+FFFD and never stop anything.
namespace utf8 {

char32_t next(std::string_view& rest);  // takes the first character off a text that is not empty
std::u32string points(std::string_view text);
std::size_t count(std::string_view text);
std::string_view cut(std::string_view text, std::size_t count);  // the first so many characters
void append(std::string& text, char32_t point);
std::string repaired(std::string_view text);

bool isControl(char32_t point);  // also line breaks, and marks that turn the direction of writing
bool isBlank(char32_t point);    // spaces of any width, and characters that cannot be seen
bool isMark(char32_t point);     // an accent or the like, which is drawn over the character before it
// With a space in place of each control character. Longer runs of blanks are cut off, since enough of them fill a line
// as well and bring what follows onto the next one. So are longer runs of marks, which blot out a character.
std::string onOneLine(std::string_view text);
constexpr int longestBlank = 2, mostMarks = 3;

}  // namespace utf8
