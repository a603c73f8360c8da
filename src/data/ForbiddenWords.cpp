/*
 * Searches and masks words from two sources: a table of blocked words and a saved file of watched
 * words. Names are checked against both, chat texts are masked with the table and the channel's
 * extra words. The file is read anew at each check, so newly saved words count at once.
 */
#include "data/ForbiddenWords.h"

#include <sstream>

#include "data/FileWithDigest.h"
#include "data/Tables.h"
#include "engine/Files.h"
#include "engine/Utf8.h"

namespace {

constexpr std::string_view watchedWordsFile = "chatPingbi.json";

bool contains(const std::string& text, const std::string& word) {
    // `find` reports an empty word in any text, so one blank entry would otherwise forbid
    // everything.
    return !word.empty() && text.find(word) != text.npos;
}

// Includes the characters that join or colour emoji. Stars, arrows and similar symbols count as letters.
bool isEmoji(char32_t c) {
    // Both ends belong to a block. The gaps matter: 0x2605 and 0x2606 (★☆) and 0x2640 to 0x2642
    // (♀♁♂) stay allowed.
    static constexpr std::pair<char32_t, char32_t> blocks[] = {
        {0x200d, 0x200d}, {0x20e3, 0x20e3}, {0x231a, 0x23ff}, {0x2600, 0x2604},   {0x2607, 0x263f},  {0x2643, 0x27bf},
        {0x2b05, 0x2b55}, {0xe000, 0xf8ff}, {0xfe00, 0xfe0f}, {0x1f000, 0x1ffff}, {0xe0000, 0xe007f}};
    return std::ranges::any_of(blocks, [c](const auto& block) { return c >= block.first && c <= block.second; });
}

void mask(std::string& text, const std::string& word) {
    // One star for each character, not each byte: a word of two Chinese characters, six bytes in
    // UTF-8, becomes "**".
    const std::string stars(utf8::characterCount(word), '*');
    // The search goes on behind the new stars, so it ends even if the word itself consists of
    // stars. An empty word must be ruled out first, as it would be found forever without moving
    // on.
    for (std::size_t at = 0; !word.empty() && (at = text.find(word, at)) != text.npos; at += stars.size())
        text.replace(at, word.size(), stars);
}

}  // namespace

bool isBlankOrHasBlockedWord(const std::string& text) {
    std::string bare;
    for (const char32_t c : utf8::toCodePoints(text))
        if (!utf8::isSpaceOrInvisible(c) && !utf8::isControl(c)) utf8::appendCodePoint(bare, c);
    const Json& rows = table("data_pingbi_pingbi").rows();
    return bare.empty() || std::any_of(rows.begin(), rows.end(),
                                       [&](const Json& row) { return contains(bare, row["words"].toString()); });
}

bool isForbiddenInNames(const std::string& text) {
    // Watched words are sought in the text as written, blocked ones after blanks are taken out.
    return hasWatchedWord(text) || isBlankOrHasBlockedWord(text);
}

bool hasEmoji(const std::string& text) {
    return std::ranges::any_of(utf8::toCodePoints(text), isEmoji);
}

std::string withBlockedWordsMasked(std::string text, const Json& extraWordRecords) {
    for (const Json& row : table("data_pingbi_pingbi").rows()) mask(text, row["words"].toString());
    // These run on text that already has stars, so an extra word that overlaps a masked one is no
    // longer found. Their column is `content`, not `words`.
    for (const Json& row : extraWordRecords) mask(text, row["content"].toString());
    return text;
}

bool hasWatchedWord(const std::string& text) {
    // A missing or damaged file gives no rows, and so no watched words.
    for (const Json& row : readIfDigestMatches(watchedWordsFile)) {
        std::istringstream lines(row["content"].toString());
        for (std::string word; std::getline(lines, word);) {
            // `getline` splits at \n only. A \r left from Windows line ends would become part of
            // the word and prevent a match.
            std::erase(word, '\r');
            if (contains(text, word)) return true;
        }
    }
    return false;
}

void saveWatchedWords(const Json& wordLists) {
    writeWithDigest(watchedWordsFile, wordLists);
}

bool hasSavedWatchedWords() {
    return !readIfDigestMatches(watchedWordsFile).isNull();
}
