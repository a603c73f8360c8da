#pragma once
#include <string>
#include <string_view>

// Functions for UTF-8 texts that count in characters instead of bytes. Invalid bytes are read as U+FFFD.
namespace utf8 {

char32_t takeFirstCharacter(std::string_view& text);  // Removes it from `text`, which must not be empty.
std::u32string toCodePoints(std::string_view text);
std::size_t characterCount(std::string_view text);
std::string_view firstCharacters(std::string_view text, std::size_t count);
void appendCodePoint(std::string& text, char32_t codePoint);
std::string toValidUtf8(std::string_view text);

bool isControl(char32_t codePoint);           // Includes line breaks and characters that change the writing direction.
bool isSpaceOrInvisible(char32_t codePoint);  // Includes spaces of any width and invisible characters.
bool isInvisible(char32_t codePoint);         // Drawn as nothing and without a width, such as joiners and skin tones.
bool isCombiningMark(char32_t codePoint);  // Accents and similar marks, which are drawn over the character before them.
// Replaces control characters by spaces. Long runs of blanks are shortened, since they would wrap the text that follows
// onto the next line, and long runs of marks, since they would cover the text around them.
std::string toSanitizedSingleLine(std::string_view text);

// Counts the blanks and the marks in a row, to find those that `toSanitizedSingleLine` removes.
class BlankAndMarkRunCounter {
public:
    void add(char32_t codePoint);
    bool isBeyondLimit() const;

private:
    int blankCount_ = 0, markCount_ = 0;
};

}  // namespace utf8
